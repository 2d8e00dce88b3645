// How texts compare, everywhere: in =, LIKE, ORDER BY, GROUP BY and indexes. Letter case, trailing blanks and the
// half-space count for nothing; both forms of Yeh, Kaf and the digits are one; letters follow the Persian alphabet.
// A change of any weight makes every index of every existing file wrong.
#pragma once

#include <QString>

#include <string>
#include <string_view>

namespace sqlserver {

// Below every other weight that counts: that makes "a" and "a " equal without trimming first.
inline constexpr char32_t blankWeight = ' ';

char32_t collationWeight(char32_t character);  // 0: counts for nothing

// Takes one character off the front of a UTF-8 text; never reads past its end, whatever the bytes are.
char32_t takeCharacter(std::string_view& text);

// The weights of a text that count, without trailing blanks: equal texts have equal ones.
void readWeights(std::string_view text, std::u32string& weights);

int compareTexts(std::string_view left, std::string_view right);  // < 0, 0, > 0

// Yeh and Kaf in their Persian forms. A server in the network keeps the Arabic ones apart from them, so it is only
// given these: whoever compares a stored word in C++ brings both sides into this form.
QString withPersianLetters(QStringView text);

constexpr QChar persianLetter(QChar letter) {
    return letter == u'ي' || letter == u'ى' ? QChar(u'ی') : letter == u'ك' ? QChar(u'ک') : letter;
}

}  // namespace sqlserver
