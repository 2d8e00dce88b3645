// The Latin letter or digit of the pressed key, also while the keyboard writes Persian: "Y" answers yes in both.
#pragma once

class QKeyEvent;

int latinKey(const QKeyEvent& event);  // Qt::Key_A …, Key_1 …, other keys as they are
