// A field or cell whose text was refused takes the cursor back. It may take it out of another one in which typing has
// gone on, and whose text can't be read either: if that one refused in its turn, the two would take the cursor from
// each other without end.
#pragma once

class QWidget;

void takeCursorBack(QWidget& refused);
bool isCursorTakenBack();  // asked by the one that loses it
