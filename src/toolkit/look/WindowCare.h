// What every window needs when it opens, whoever made it: a place on the screen, names for screen readers, and no click
// that was meant for the window before it.
#pragma once

#include <QRect>

class QWidget;

void careForWindow(QWidget* window);  // once, before it is shown; the style does it

QRect roomFor(const QWidget& window);  // of its screen, what its frame leaves of it
void keepOnScreen(QWidget& window);
