/*
 * Recognizes words for sums in English, Persian and Arabic, after persianLetters and the folding
 * of spaces. The three tests differ in strictness: the whole text, its beginning, or a word
 * anywhere in it.
 */
#include "sheets/TotalWord.h"

#include "toolkit/values/Texts.h"

#include <QRegularExpression>

bool namesTotal(const QString& text) {
    // Anchored at both ends with only signs around the words: "Grand total:" matches, "Total cost"
    // doesn't.
    static const QRegularExpression words(
        QStringLiteral(
            R"(\A\W*(((grand|page|overall)\s+)?(sub\W?)?totals?|sum|(جمع|مجموع)(\s+(کل[یي]?|نها[یي][یي]|صفحه|روز|ماه|گروه|بخش))?|(ال)?(مجموع|[إا]جمال[یي])(\s+(الکل[یي]|الفرع[یي]))?)\W*\z)"),
        QRegularExpression::CaseInsensitiveOption | QRegularExpression::UseUnicodePropertiesOption);
    return words.match(persianLetters(text).simplified()).hasMatch();
}

bool beginsWithTotal(const QString& text) {
    // The first two words are tested together, so "Grand total 2024" passes as "Grand total".
    return namesTotal(text) || namesTotal(text.simplified().section(u' ', 0, 1));
}

bool mentionsTotal(const QString& text) {
    // The word boundaries keep "summary" from matching as "sum".
    static const QRegularExpression words(
        QStringLiteral(
            R"(\b((sub)?totals?|sum|turnover|balance|(brought|carried)\s+(forward|down|over)|جمع|مجموع|گردش|مانده|نقل|منقول|(ال)?(مجموع|[إا]جمال[یي]|رص[یي]د|حرک[ةه]))\b)"),
        QRegularExpression::CaseInsensitiveOption | QRegularExpression::UseUnicodePropertiesOption);
    return words.match(persianLetters(text).simplified()).hasMatch();
}
