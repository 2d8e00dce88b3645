/*
 * Writes numbers as short texts, reads them back, and rounds decimals so that the gaps of their
 * binary form don't show. Reading brings a text into plain ASCII first and accepts it only as a
 * whole. Formatting writes into the caller's buffer, and the returned view is good only while that
 * buffer is left alone. Rounding, truncating and snapping share one tolerance, missing().
 */
#include "sqlserver/Number.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>

namespace sqlserver {
namespace {

constexpr int reliableDigits = 15;  // a decimal text of so many digits survives the way through a double

std::string_view trimmed(std::string_view text) {
    const size_t first = text.find_first_not_of(" \t\r\n");
    if (first == text.npos) return {};
    return text.substr(first, text.find_last_not_of(" \t\r\n") - first + 1);
}

// Zeros count only once another digit follows them, so leading and trailing ones drop out:
// "0.0500" has 1, "1050" has 3. An exponent is not counted.
int significantDigits(std::string_view text) {
    int digits = 0, zeros = 0;
    for (char c : text) {
        if (c == 'e') break;
        if (c < '0' || c > '9') continue;
        if (c == '0') {
            if (digits > 0) ++zeros;
            continue;
        }
        digits += zeros + 1;
        zeros = 0;
    }
    return digits;
}

// Persian and Arabic digits are two bytes each: DB B0…B9 and D9 A0…A9. False when the text holds other letters.
bool toAsciiDigits(std::string_view& text, NumberBuffer& buffer) {
    size_t length = 0;
    for (size_t i = 0; i < text.size(); ++i) {
        if (length == buffer.size()) return false;
        const unsigned char byte = text[i];
        if (byte < 0x80) {
            buffer[length++] = text[i];
            continue;
        }
        if (++i == text.size()) return false;
        // Subtracting 0x100 makes the result negative for any other first byte, so it is refused
        // below. DB B5 gives 5.
        const int digit = static_cast<unsigned char>(text[i]) - (byte == 0xDB ? 0xB0 : byte == 0xD9 ? 0xA0 : 0x100);
        if (digit < 0 || digit > 9) return false;
        buffer[length++] = char('0' + digit);
    }
    text = {buffer.data(), length};
    return true;
}

bool hasOtherLetters(std::string_view text) {
    for (char c : text)
        if (static_cast<unsigned char>(c) >= 0x80) return true;
    return false;
}

// Without blanks and plus sign, in ASCII; empty when it can't be a number.
std::string_view prepared(std::string_view text, NumberBuffer& buffer) {
    text = trimmed(text);
    if (hasOtherLetters(text) && !toAsciiDigits(text, buffer)) return {};
    // from_chars takes no plus sign. Once it is gone, "+-5" would pass as -5, hence the second
    // check.
    if (text.starts_with('+')) {
        text.remove_prefix(1);
        if (text.starts_with('-')) return {};
    }
    // Looks at the first character behind a single minus. This keeps out "inf" and "nan", which
    // from_chars would read as numbers.
    const char first = text.empty() ? 0 : text[text.size() > 1 && text[0] == '-' ? 1 : 0];
    return (first >= '0' && first <= '9') || first == '.' ? text : std::string_view{};
}

double powerOfTen(int exponent) {
    return std::pow(10.0, exponent);
}

// What a decimal's binary form may lack: 1.005 is a little less. With large numbers the last places carry nothing any
// more, and taking that for a missing bit would add one to them.
double missing(double scaled) {
    return std::min(std::fabs(scaled) * 4 * std::numeric_limits<double>::epsilon(), 0.01);
}

}  // namespace

std::string_view formatNumber(qint64 number, NumberBuffer& buffer) {
    const auto end = std::to_chars(buffer.data(), buffer.data() + buffer.size(), number).ptr;
    return {buffer.data(), size_t(end - buffer.data())};
}

std::string_view formatNumber(double number, NumberBuffer& buffer, int amountDecimals) {
    const double size = std::fabs(number);
    // Below 2^53 every whole double fits a qint64 exactly: 114.0 becomes "114", and a negative
    // zero "0".
    if (size < 9007199254740992.0 && number == std::trunc(number)) return formatNumber(qint64(number), buffer);
    if (!std::isfinite(number)) return {};
    char* const begin = buffer.data();
    char* const limit = begin + buffer.size();
    const bool plain = size >= 1e-9 && size < 1e21;
    auto end = plain ? std::to_chars(begin, limit, number, std::chars_format::fixed).ptr
                     : std::to_chars(begin, limit, number).ptr;
    const std::string_view shortest(begin, size_t(end - begin));
    const int digits = significantDigits(shortest);
    if (size >= 1e15 || digits <= reliableDigits) return shortest;
    // An amount may need a 16th digit: 12345678901234.56 stays as it is when amountDecimals is 2,
    // and isn't cut to 15 digits.
    if (plain && digits == reliableDigits + 1 && end - std::find(begin, end, '.') - 1 <= amountDecimals)
        return shortest;
    if (!plain) {
        end = std::to_chars(begin, limit, number, std::chars_format::general, reliableDigits).ptr;
        return {begin, size_t(end - begin)};
    }
    // Leaves 15 significant digits. 0.1 + 0.2 is 0.30000000000000004 at its shortest; the
    // logarithm rounds down to -1, which gives 15 decimals, and without the trailing zeros "0.3"
    // remains.
    const int decimals = std::max(0, reliableDigits - 1 - int(std::floor(std::log10(size))));
    end = std::to_chars(begin, limit, number, std::chars_format::fixed, decimals).ptr;
    while (decimals > 0 && end[-1] == '0') --end;
    if (end[-1] == '.') --end;
    return {begin, size_t(end - begin)};
}

std::optional<double> parseNumber(std::string_view text) {
    NumberBuffer buffer;
    text = prepared(text, buffer);
    double number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    // Left-over characters as in "12a" and values beyond a double's range give no number.
    if (text.empty() || error != std::errc{} || end != text.data() + text.size()) return {};
    return number;
}

std::optional<qint64> parseInteger(std::string_view text) {
    NumberBuffer buffer;
    text = prepared(text, buffer);
    qint64 number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (text.empty()) return {};
    if (error == std::errc{} && end == text.data() + text.size()) return number;
    // Whole numbers written in another way get a second chance as a double: "12.0" is 12 and "1e3"
    // is 1000, but "12.5" is nothing. The limit of 9.2e18 keeps the cast within qint64.
    const std::optional<double> withPoint = parseNumber(text);
    if (!withPoint || *withPoint != std::trunc(*withPoint) || std::fabs(*withPoint) >= 9.2e18) return {};
    return qint64(*withPoint);
}

// Halves go away from zero, so -2.5 becomes -3. Negative decimals round before the point: 1250
// with -2 is scaled to 12.5, goes up to 13 and comes back as 1300.
double roundDecimal(double number, int decimals) {
    if (!std::isfinite(number) || decimals > 300) return number;
    const double power = powerOfTen(std::abs(decimals));
    const double scaled = decimals < 0 ? number / power : number * power;
    // From here on a double has no digit left behind the point.
    if (std::fabs(scaled) >= 4503599627370496.0) return number;
    double whole = std::trunc(scaled);
    const double rest = std::fabs(scaled - whole);
    // 1.005 with two decimals is scaled to 100.49999999999999. The rest is short of a half by less
    // than the tolerance, so it counts as one and the result is 1.01.
    if (rest >= 0.5 - missing(scaled)) whole += std::copysign(1.0, scaled);
    return decimals < 0 ? whole * power : whole / power;
}

double truncateDecimal(double number, int decimals) {
    if (!std::isfinite(number) || decimals > 300) return number;
    const double power = powerOfTen(std::abs(decimals));
    const double scaled = decimals < 0 ? number / power : number * power;
    if (std::fabs(scaled) >= 4503599627370496.0) return number;
    // The tolerance is added away from zero before cutting: 0.29 * 100 is 28.999999999999996 and
    // would otherwise end as 0.28.
    const double whole = std::trunc(scaled + std::copysign(missing(scaled), scaled));
    return decimals < 0 ? whole * power : whole / power;
}

double snappedToWhole(double number) {
    const double whole = std::nearbyint(number);
    // 2.9999999999999996 becomes 3, while 2.999 is too far off and stays.
    return std::fabs(whole - number) <= missing(number) ? whole : number;
}

// True for an empty text too. Only spaces count here, whereas the parsers also skip tabs and line
// ends.
bool isBlank(std::string_view text) {
    return text.find_first_not_of(' ') == text.npos;
}

}  // namespace sqlserver
