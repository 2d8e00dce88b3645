// Stored words were typed on Persian and on Arabic keyboards, whose Yeh and Kaf look alike and are different letters.
#pragma once

#include "toolkit/values/Texts.h"

inline bool sameWords(const QString& a, const QString& b) {
    const auto plain = [](const QString& text) { return persianLetters(text.trimmed()).replace(u'ی', u'ي'); };
    return plain(a) == plain(b);
}
