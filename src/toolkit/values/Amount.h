// A number with exactly twelve decimals: sums and comparisons of money never pass through floating point, so a total
// that is changed a thousand times still equals the sum of its rows.
#pragma once

#include <QString>

#include <compare>
#include <optional>

class Amount {
public:
    constexpr Amount() = default;
    explicit Amount(double value);

    // Blanks around the number are fine, group separators and other letters are not.
    static std::optional<Amount> parse(QStringView text);
    static std::optional<Amount> parseGrouped(QStringView text);  // "1,250,000": without regard to separators

    double toDouble() const;
    QString text() const;  // the shortest: "1500", "-0.25"

    Amount operator-() const { return fromUnits(-m_units); }
    Amount operator+(Amount other) const { return fromUnits(m_units + other.m_units); }
    Amount operator-(Amount other) const { return fromUnits(m_units - other.m_units); }
    constexpr Amount operator*(Amount other) const;  // products and quotients round half away from zero
    constexpr Amount operator/(Amount other) const;  // by zero is zero
    Amount& operator+=(Amount other) { return *this = *this + other; }
    Amount& operator-=(Amount other) { return *this = *this - other; }
    bool isZero() const { return m_units == 0; }
    Amount rounded(int decimals) const;  // half away from zero
    Amount truncated() const;
    auto operator<=>(const Amount&) const = default;

private:
    static constexpr __int128 one = 1'000'000'000'000;

    // The product of a part below one and any other, without leaving 128 bits.
    static constexpr __int128 roundedQuotient(__int128 dividend, __int128 divisor) {
        const __int128 half = (divisor < 0 ? -divisor : divisor) / 2;
        return (dividend + (dividend < 0 ? -half : half)) / divisor;
    }
    static constexpr Amount fromUnits(__int128 units) {
        Amount result;
        result.m_units = units;
        return result;
    }
    __int128 m_units = 0;
};

constexpr Amount Amount::operator*(Amount other) const {
    const __int128 whole = m_units / one, part = m_units % one;
    return fromUnits(whole * other.m_units + part * (other.m_units / one) +
                     roundedQuotient(part * (other.m_units % one), one));
}

constexpr Amount Amount::operator/(Amount other) const {
    if (other.m_units == 0) return {};
    const __int128 whole = m_units / other.m_units, rest = m_units % other.m_units;
    // Dividing by more than 10^14 needs no twelve digits of the divisor's fraction.
    const __int128 cut =
        other.m_units / one > 100'000'000'000'000 || other.m_units / one < -100'000'000'000'000 ? 1'000'000 : 1;
    return fromUnits(whole * one + roundedQuotient(rest / cut * one, other.m_units / cut));
}
