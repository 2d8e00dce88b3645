/*
 * Reads amounts from text in two attempts: exactly, digit by digit, and if that fails, as a double
 * with an exponent. The two public readers differ in what they do when both fail: one gives 0, the
 * other throws.
 */
#include "toolkit/values/AmountRules.h"

#include "session/Texts.h"
#include "toolkit/values/Texts.h"

#include <cmath>

namespace {

// With an exponent spreadsheets write large numbers, and the server what fractions leave of a sum that should be 0.
std::optional<Amount> withExponent(QStringView text) {
    constexpr double leastWritten = 1e-9;
    // Without an exponent, a text that the exact reading has refused gets no second chance here.
    if (!text.contains(u'e', Qt::CaseInsensitive)) return std::nullopt;
    const std::optional<double> number = textToNumber(StripSeparators(text));
    if (!number) return std::nullopt;
    // "1.25E+6" becomes 1250000, while "-3e-10" counts as 0.
    return std::abs(*number) < leastWritten ? Amount() : Amount(*number);
}

std::optional<Amount> amountIn(QStringView text) {
    const std::optional<Amount> exact = Amount::parseGrouped(text);
    return exact ? exact : withExponent(text);
}

}  // namespace

Amount amountOrZero(QStringView text) {
    return amountIn(text).value_or(Amount());
}

Amount amountOrError(const QString& text, int row) {
    if (text.isEmpty()) return {};
    if (const std::optional<Amount> amount = amountIn(text)) return *amount;
    throw notANumber(text, row);
}

ConversionError notANumber(const QString& text, int row) {
    static constexpr Phrase reason{u"«%1» عدد نیست", u"\"%1\" is not a number", u"«%1» ليس رقما"},
        reasonInRow{u"«%1» در ردیف %2 عدد نیست", u"\"%1\" in row %2 is not a number", u"«%1» في السطر %2 ليس رقما"};
    // Both places are filled in one call, so a "%2" within the text itself isn't replaced.
    return ConversionError(row == 0 ? reason.text().arg(text) : reasonInRow.text().arg(text, QString::number(row)));
}
