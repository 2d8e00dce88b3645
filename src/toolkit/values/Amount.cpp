/*
 * Holds a number as a 128-bit count of units of 10^-12 and converts it from and to text and
 * double. Parsing and writing go digit by digit in whole numbers; doubles take a short way if few
 * decimals or none are involved, and otherwise go through the text.
 */
#include "toolkit/values/Amount.h"

#include "toolkit/values/Texts.h"

#include <QVarLengthArray>

#include <algorithm>
#include <cmath>

namespace {
// Must agree with `one` in the header, by which the operators multiply and divide.
constexpr int Decimals = 12;
// 25 + 12 = 37 digits stay below 2^127, about 1.7 × 10^38.
constexpr int MaxWholeDigits = 25;  // what 127 bits hold beside twelve decimals

constexpr __int128 powerOfTen(int exponent) {
    __int128 result = 1;
    while (exponent-- > 0) result *= 10;
    return result;
}
constexpr __int128 One = powerOfTen(Decimals);
}  // namespace

Amount::Amount(double value) {
    // Most amounts have few decimals. When the nearest such number reads back as the same value, it is the one meant.
    constexpr double fewDecimals = 1e4, exactBelow = 1e15;
    const double scaled = std::round(value * fewDecimals);
    // 0.1 gives scaled = 1000, which reads back as 0.1, so the units are 1000 × 10^8 = 10^11
    // exactly.
    if (std::abs(scaled) < exactBelow && scaled / fewDecimals == value) {
        m_units = __int128(qint64(scaled)) * (One / qint64(fewDecimals));
        return;
    }
    // If the text can't be read as an amount, the value stays 0.
    if (const auto amount = parse(numberText(value))) *this = *amount;
}

std::optional<Amount> Amount::parse(QStringView text) {
    text = text.trimmed();
    if (text.isEmpty()) return std::nullopt;
    const bool negative = text.front() == u'-';
    if (negative || text.front() == u'+') text = text.mid(1);

    __int128 units = 0;
    int whole = 0, decimals = -1;  // -1: the point hasn't come yet
    bool digits = false, roundUp = false;
    for (const QChar letter : text) {
        const int digit = letter.unicode() - u'0';
        if (letter == u'.' && decimals < 0) {
            decimals = 0;
        } else if (digit < 0 || digit > 9) {
            return std::nullopt;
        } else {
            digits = true;
            if (decimals >= Decimals) {
                // The thirteenth decimal alone decides the rounding; later ones are skipped, but
                // must still be digits.
                if (decimals++ == Decimals) roundUp = digit >= 5;
                continue;
            }
            units = units * 10 + digit;
            // Leading zeros aren't counted, since units is still 0: "000123" has three whole
            // digits. A 26th one refuses the text.
            if (decimals >= 0)
                ++decimals;
            else if (units != 0 && ++whole > MaxWholeDigits)
                return std::nullopt;
        }
    }
    if (!digits) return std::nullopt;
    // "1.5" has units 15 and one decimal: 15 × 10^11. Without a point, -1 is clamped to 0. The
    // sign comes afterwards, so rounding leads away from zero.
    units = units * powerOfTen(Decimals - std::clamp(decimals, 0, Decimals)) + (roundUp ? 1 : 0);
    return fromUnits(negative ? -units : units);
}

std::optional<Amount> Amount::parseGrouped(QStringView text) {
    if (const auto plain = parse(text)) return plain;
    QVarLengthArray<QChar, 64> letters;
    for (const QChar letter : text)
        if (letter != numberFormat().thousands && letter != u'/') letters.append(letter);
    return parse(QStringView(letters.data(), letters.size()));
}

double Amount::toDouble() const {
    if (m_units % One == 0) return double(m_units / One);
    return text().toDouble();
}

QString Amount::text() const {
    if (m_units == 0) return QStringLiteral("0");
    // Most amounts are whole, and dividing 128 bits digit by digit is slow.
    if (const auto whole = qint64(m_units / One); whole * One == m_units) return QString::number(whole);
    __int128 units = m_units < 0 ? -m_units : m_units;
    char16_t buffer[48];
    char16_t* const end = buffer + 48;
    char16_t* first = end;
    bool zeros = true;  // zeros at the end of the decimals aren't written
    for (int i = 0; i < Decimals; ++i, units /= 10) {
        const int digit = int(units % 10);
        if (zeros && digit == 0) continue;
        zeros = false;
        *--first = char16_t(u'0' + digit);
    }
    if (!zeros) *--first = u'.';
    // Runs at least once, which writes the 0 before the point in "-0.25".
    do {
        *--first = char16_t(u'0' + int(units % 10));
        units /= 10;
    } while (units != 0);
    if (m_units < 0) *--first = u'-';
    return QString::fromUtf16(first, end - first);
}

Amount Amount::rounded(int decimals) const {
    if (decimals >= Decimals) return *this;
    const __int128 step = powerOfTen(Decimals - std::max(decimals, 0));
    const __int128 half = m_units < 0 ? -step / 2 : step / 2;
    // Division cuts towards zero, so half a step is added first, with the amount's sign: 1.005 to
    // two decimals is (1005 + 5) × 10^9 units, cut to 1.01.
    return fromUnits((m_units + half) / step * step);
}

Amount Amount::truncated() const {
    return fromUnits(m_units / One * One);
}
