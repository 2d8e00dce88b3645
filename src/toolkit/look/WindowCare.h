// What every window needs when it opens, whoever made it: a place on the screen, names for screen readers, and no click
// that was meant for the window before it.
#pragma once

#include <QRect>

class QScreen;
class QWidget;

void careForWindow(QWidget* window);  // once, before it is shown; the style does it

QScreen* screenOfWork(const QWidget& opened);  // where the window lies from which this one is opened
QRect roomFor(const QWidget& window);          // of its screen, what its frame leaves of it
void keepOnScreen(QWidget& window);
