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

    double toDouble() const;
    QString text() const;  // the shortest: "1500", "-0.25"

    Amount operator-() const { return fromUnits(-m_units); }
    Amount operator+(Amount other) const { return fromUnits(m_units + other.m_units); }
    Amount operator-(Amount other) const { return fromUnits(m_units - other.m_units); }
    Amount& operator+=(Amount other) { return *this = *this + other; }
    Amount& operator-=(Amount other) { return *this = *this - other; }
    bool isZero() const { return m_units == 0; }
    auto operator<=>(const Amount&) const = default;

private:
    static constexpr Amount fromUnits(__int128 units) {
        Amount result;
        result.m_units = units;
        return result;
    }
    __int128 m_units = 0;
};
