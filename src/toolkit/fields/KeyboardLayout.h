// The desktop's keyboard follows the field. Only X11 lets a program choose, and only among the layouts that the user
// has set up; everywhere else these do nothing.
#pragma once

#include <QString>

void SetFarsiKeyboard();
void SetEnglishKeyboard();

// English for a field of Latin texts, else Persian. Who works from left to right keeps his layout in the other fields.
void setKeyboardForField(bool isLatin);

// The last one that the program made, not the user.
struct LayoutChange {
    unsigned group = 0;    // the layout's place among those of the desktop
    uint32_t request = 0;  // its number among what the program has asked of the X server; 0: there was none
};
const LayoutChange& lastLayoutChange();

QString latinKeys(const QString& typed);  // from the layout of now (toolkit/values/LatinKeys.h)

bool isBlank(const QString& typed);  // nothing to be seen: spaces, and what only joins Persian letters
