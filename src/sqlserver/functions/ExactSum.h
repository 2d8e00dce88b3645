// A sum without the errors that binary fractions add up to: numbers of up to six decimals, so all amounts, are added
// as whole millionths; only others (a third of something) as floating point, with the lost digits carried along.
#pragma once

#include <QtGlobal>

#include <cmath>

namespace sqlserver {

class ExactSum {
public:
    void add(qint64 number) { m_whole += number; }
    void add(double number) { add(number, 1); }
    void remove(double number) { add(number, -1); }

    double value() const {
        constexpr Wide safe = Wide(1) << 53;
        const Wide total = m_whole * millionths + m_millionths;
        const bool small = total < safe && total > -safe;
        const double exact = small ? double(total) / millionths : double((long double)(total) / millionths);
        return exact + (m_rest + m_lost);
    }
    qint64 whole() const { return qint64(m_whole); }

private:
    // SQLite keeps the state of a sum in memory of its own, which lies at multiples of eight bytes.
    __extension__ typedef __int128 Wide __attribute__((aligned(8)));
    static constexpr int millionths = 1'000'000;

    void add(double number, int sign) {
        constexpr double safe = 9007199254740992.0;
        const double whole = std::trunc(number);
        if (whole == number && std::fabs(number) < 9e18) {
            m_whole += sign * qint64(number);
            return;
        }
        for (const int parts : {millionths, 10'000, 100, 10}) {  // the larger a number, the fewer decimals it can have
            const double scaled = std::nearbyint(number * parts);
            if (std::fabs(scaled) >= safe || scaled / parts != number) continue;
            m_millionths += sign * Wide(scaled) * (millionths / parts);
            return;
        }
        number *= sign;
        const double sum = m_rest + number;
        m_lost += std::fabs(m_rest) >= std::fabs(number) ? (m_rest - sum) + number : (number - sum) + m_rest;
        m_rest = sum;
    }

    Wide m_whole = 0;
    Wide m_millionths = 0;
    double m_rest = 0;
    double m_lost = 0;
};

}  // namespace sqlserver
