// The desktop's keyboard follows the field. Only X11 lets a program choose, and only among the layouts that the user
// has set up; everywhere else these do nothing.
#pragma once

#include <QString>

void SetFarsiKeyboard();
void SetEnglishKeyboard();

// English for a field of Latin texts, else Persian. Who works from left to right keeps his layout in the other fields.
void setKeyboardForField(bool isLatin);

// The place of the layout in use among those of the desktop.
unsigned keyboardGroup();

// What the same keys write on a Latin keyboard: Persian letters become Latin ones, all others stay.
QString latinKeys(const QString& typed);
