// Texts that the code itself shows, in Persian, English and Arabic, beside the code that shows them.
#pragma once

#include <QString>

struct Phrase {
    const char16_t* persian;
    const char16_t* english = nullptr;  // null: text() gives the Persian text
    const char16_t* arabic = nullptr;

    QString text() const;  // in the language of the session
    operator QString() const { return text(); }
};

QString phraseIn(int language, const Phrase& phrase);  // in that of the books, say

QString messageText(int number);  // text N of the message table
