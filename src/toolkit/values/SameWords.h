// Stored words were typed on Persian and on Arabic keyboards, whose Yeh and Kaf look alike and are different letters.
#pragma once

#include "sqlserver/Collation.h"
#include "toolkit/values/Texts.h"

inline bool sameWords(const QString& a, const QString& b) {
    return sqlserver::withPersianLetters(a.trimmed()) == sqlserver::withPersianLetters(b.trimmed());
}
