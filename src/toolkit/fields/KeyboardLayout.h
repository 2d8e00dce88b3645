// The desktop's keyboard follows the field. Only X11 lets a program choose, and only among the layouts that the user
// has set up; everywhere else these do nothing.
#pragma once

#include <QString>

void SetFarsiKeyboard();
void SetEnglishKeyboard();

// Switches to the English layout for a field of Latin texts, else to the Persian one. In windows from left to right
// only Latin fields switch.
void setKeyboardForField(bool isLatin);

// The last change of layout that the program made, not the user.
struct LayoutChange {
    unsigned group = 0;    // the layout's place among those of the desktop
    uint32_t request = 0;  // sequence number of the program's request to the X server; 0: no change yet
};
const LayoutChange& lastLayoutChange();

QString latinKeys(const QString& typed);  // from the layout of now (toolkit/values/LatinKeys.h)

bool isBlank(const QString& typed);  // nothing to be seen: spaces, and what only joins Persian letters
