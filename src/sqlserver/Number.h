// Numbers as texts and back, the same in results, conversions and comparisons.
#pragma once

#include <QtGlobal>

#include <array>
#include <optional>
#include <string_view>

namespace sqlserver {

using NumberBuffer = std::array<char, 48>;

// The shortest text that means the number, without exponent in the range of amounts. What only the last binary digits
// of a computation add (0.1 + 0.2 is 0.30000000000000004) isn't shown: a sixteenth digit stays only within the
// `amountDecimals` places that an amount can have.
std::string_view formatNumber(double number, NumberBuffer& buffer, int amountDecimals = 2);
std::string_view formatNumber(qint64 number, NumberBuffer& buffer);

// Blanks around and Persian digits are fine; anything else that isn't a number gives nothing, the empty text too.
std::optional<double> parseNumber(std::string_view text);
std::optional<qint64> parseInteger(std::string_view text);  // "12.0" is one, "12.5" none

// Half away from zero, by the decimal digits that formatNumber shows: 2.675 to two decimals is 2.68.
double roundDecimal(double number, int decimals);
double truncateDecimal(double number, int decimals);

// The whole number that a computation missed by its last binary digits (1.15 * 100 is a little less than 115); any
// other number as it is.
double snappedToWhole(double number);

bool isBlank(std::string_view text);

}  // namespace sqlserver
