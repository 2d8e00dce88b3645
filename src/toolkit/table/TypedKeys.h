// What the keyboard gave the current cell or field since typing in it began, letter by letter: a number drops letters
// and leading zeros, and a barcode has both.
#pragma once

#include "session/Session.h"
#include "toolkit/values/Texts.h"

#include <QString>

#include <algorithm>

struct TypedKeys {
    QString text;
    QString entered = {};    // what a field outside the grid held when the cursor came
    bool isPasted = false;   // a whole value, which keeps its sign
    QString refused = {};    // what stood there, and a message has told him to mend, until he typed over it
    bool isMisread = false;  // the keys are no number, in a cell that takes numbers: they may be a scan
    bool taken = false;      // a command has taken them out of the cell, and has put the cursor where typing goes on
};

inline TypedKeys& typedKeys() {
    static TypedKeys keys;
    return keys;
}

inline constexpr int enterKey = 13, escapeKey = 27;  // as ScriptState::LastKey has them

// Typed letters as they are stored. Arabic tells a final Yeh without dots from one with them: "مصطفى" stays as it is.
inline QChar typedLetter(QChar letter) {
    const bool isArabic = session().CurrentLanguageId == 3;
    return isArabic && letter == u'ى' ? letter : persianLetter(letter);
}

inline QString typedLetters(QString text) {
    for (QChar& letter : text) letter = typedLetter(letter);
    return text;
}
