// What the keyboard gave the current cell or field since typing in it began, letter by letter: a number drops letters
// and leading zeros, and a barcode has both.
#pragma once

#include <QString>

struct TypedKeys {
    QString text;
    QString entered = {};  // what a field outside the grid held when the cursor came
    bool taken = false;    // a command has taken them out of the cell, and has put the cursor where typing goes on
};

inline TypedKeys& typedKeys() {
    static TypedKeys keys;
    return keys;
}
