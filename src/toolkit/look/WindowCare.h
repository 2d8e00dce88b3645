// What every window needs when it opens, whoever made it: a place on the screen, names for screen readers, and no click
// that was meant for the window before it.
#pragma once

#include <QRect>

class QScreen;
class QWidget;

void careForWindow(QWidget* window);  // once, before it is shown; the style does it

QScreen* screenOfWork(const QWidget& opened);  // the screen of the window from which `opened` was opened
QRect roomFor(const QWidget& window);          // the screen's free area, less the window's frame
void keepOnScreen(QWidget& window);
