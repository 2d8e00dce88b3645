// Stored words were typed on Persian and on Arabic keyboards, whose Yeh and Kaf look alike and are different letters.
#pragma once

#include "sqlserver/Collation.h"
#include "toolkit/values/Texts.h"

inline bool sameWords(QStringView a, QStringView b) {
    return std::ranges::equal(a.trimmed(), b.trimmed(), {}, sqlserver::persianLetter, sqlserver::persianLetter);
}

// Texts from elsewhere also differ in line breaks and capitals.
inline QString comparableText(const QString& text) {
    return persianLetters(text).replace(u'ی', u'ي').simplified().toCaseFolded();
}
