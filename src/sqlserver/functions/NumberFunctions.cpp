// Functions and operators on numbers. Two whole numbers give a whole number, as everywhere in T-SQL.
#include "sqlserver/functions/Call.h"

#include <QRandomGenerator>

namespace sqlserver {
namespace {

// Whole numbers stay whole numbers.
template <class Whole, class Any>
void keepWhole(Call& call, Whole whole, Any any) {
    // A whole number never passes through a double here, since a double holds whole numbers
    // exactly only up to 2^53 and larger ones would lose digits.
    if (call.isInteger(0)) return call.returnInteger(whole(call.integer(0)));
    call.returnNumber(any(call.number(0)));
}

void absolute(Call& call) {
    keepWhole(call, [](qint64 n) { return n < 0 ? -n : n; }, [](double n) { return std::fabs(n); });
}
void ceiling(Call& call) {
    keepWhole(call, [](qint64 n) { return n; }, [](double n) { return std::ceil(snappedToWhole(n)); });
}
void floorNumber(Call& call) {
    keepWhole(call, [](qint64 n) { return n; }, [](double n) { return std::floor(snappedToWhole(n)); });
}
void sign(Call& call) {
    // The difference of two comparisons gives 1, 0 or -1: for -5 it is 0 - 1.
    keepWhole(call, [](qint64 n) { return (n > 0) - (n < 0); }, [](double n) { return (n > 0) - (n < 0); });
}

void roundNumber(Call& call) {
    // The clamp comes before the narrowing to int, so a huge count can't wrap round to another
    // one.
    const int decimals = int(std::clamp<qint64>(call.integer(1), -30, 30));
    // With no decimals to drop, a whole number goes back untouched. Only a negative count, as in
    // round(1234, -2), takes it through the double arithmetic below.
    if (call.isInteger(0) && decimals >= 0) return call.returnArgument(0);
    // A third argument other than 0 cuts the digits off instead of rounding them.
    const bool cut = call.count() > 2 && call.integer(2) != 0;
    const double result = (cut ? truncateDecimal : roundDecimal)(call.number(0), decimals);
    if (call.isInteger(0)) return call.returnInteger(qint64(result));
    call.returnNumber(result);
}

// Turns infinity and NaN into an error for the query. So sqrt(-1), log(0) and exp(1000) all end
// here instead of handing on a value that isn't a number.
double checked(double result) {
    if (std::isfinite(result)) return result;
    throw Error(ErrorKind::Conversion, QStringLiteral("The result is no number that can be stored"));
}

// The function is a template argument, so each one gets a handler of its own with the plain
// signature that the table needs. The parameter type also picks the double overload of std::sqrt
// and the like.
template <double (*function)(double)>
void ofOne(Call& call) {
    call.returnNumber(checked(function(call.number(0))));
}

double square(double n) {
    return n * n;
}
double radians(double degrees) {
    return degrees * M_PI / 180;
}

void logarithm(Call& call) {
    // Without a base the divisor is 1, which leaves the natural logarithm. log(8, 2) is 2.079 /
    // 0.693, about 3. A base of 1 has the logarithm 0, so the division gives no finite number and
    // checked() throws.
    const double base = call.count() > 1 ? std::log(call.number(1)) : 1;
    call.returnNumber(checked(std::log(call.number(0)) / base));
}
void power(Call& call) {
    const double result = checked(std::pow(call.number(0), call.number(1)));
    // A whole base gives a whole result with the decimals cut off: power(2, -1) is 0.5 and becomes
    // 0. The limit lies just below 2^53, up to which a double holds each whole number exactly;
    // larger results stay floats.
    if (call.isInteger(0) && std::fabs(result) < 9e15) return call.returnInteger(qint64(result));
    call.returnNumber(result);
}
void pi(Call& call) {
    call.returnNumber(M_PI);
}
void random(Call& call) {
    call.returnNumber(QRandomGenerator::global()->generateDouble());
}

void isnumeric(Call& call) {
    // The test is whether parseNumber has a result, not what it is, so '0' counts as numeric. NULL
    // gives 0, not NULL.
    const bool numeric = !call.isNull(0) && (!call.isText(0) || parseNumber(call.text(0)));
    call.returnInteger(numeric);
}

// ISNUMERIC of a server in the network also accepts "-", "." and "1,000", which it can't convert.
void looksNumeric(Call& call) {
    if (!call.isText(0)) return isnumeric(call);
    std::string text(call.text(0));
    // '1,000' is tested as '1000'. A text of nothing but commas becomes empty, which the test for
    // blanks below turns into 0.
    std::erase(text, ',');
    const bool isSign = text == "-" || text == "+" || text == ".";
    call.returnInteger(isSign || (!isBlank(text) && parseNumber(text)));
}

void numberOf(Call& call) {
    if (!call.isText(0)) return call.returnArgument(0);
    const std::string_view text = call.text(0);
    // The order matters: a blank text is 0, as in a T-SQL conversion, then a whole number is tried
    // before a float so that '12' stays an integer. A text that is neither goes back unchanged.
    if (isBlank(text)) return call.returnInteger(0);
    if (const auto whole = parseInteger(text)) return call.returnInteger(*whole);
    if (const auto number = parseNumber(text)) return call.returnNumber(*number);
    call.returnArgument(0);
}

void bitOf(Call& call) {
    const std::optional<bool> word = call.truthWord(0);
    // Whatever truthWord has no answer for is converted by the rules of numberOf.
    word ? call.returnInteger(*word) : numberOf(call);
}

void numberText(Call& call) {
    if (!call.isText(0)) return call.returnText(call.text(0));
    const auto number = parseNumber(call.text(0));
    NumberBuffer buffer;
    // A text that is a number is written anew in the form of formatNumber; other texts stay as
    // they are.
    number ? call.returnText(formatNumber(*number, buffer)) : call.returnArgument(0);
}

void blankIfZero(Call& call) {
    // An empty optional never equals 0.0, so 'abc' isn't taken for zero, while '0.00' and a blank
    // text are. The result is either an empty text or NULL, never the number itself.
    const bool zero = call.isText(0) ? parseNumber(call.text(0)) == 0.0 || isBlank(call.text(0)) : call.number(0) == 0;
    zero ? call.returnText(std::string_view{}) : call.returnNull();
}

// a + b where only the values tell whether texts are joined or numbers added.
void add(Call& call) {
    // Only two texts are joined. A text beside a number falls through to the addition at the end.
    if (call.isText(0) && call.isText(1)) return call.returnText(std::string(call.text(0)).append(call.text(1)));
    if (call.isInteger(0) && call.isInteger(1)) return call.returnInteger(call.integer(0) + call.integer(1));
    call.returnNumber(call.number(0) + call.number(1));
}

// Must run before either way of dividing: a whole division by zero would be undefined behaviour in
// C++, not an error that the query can report.
double divisorOf(Call& call) {
    const double divisor = call.number(1);
    if (divisor == 0) throw Error(ErrorKind::Conversion, QStringLiteral("Divide by zero error encountered"));
    return divisor;
}

// The translator hands over as a float what is one by its type. By -1 the processor can't divide the smallest number.
bool dividesWhole(const Call& call) {
    // The smallest number is kept out whatever the divisor is, and is then divided as a float.
    return call.isInteger(0) && call.isInteger(1) && call.integer(0) != std::numeric_limits<qint64>::min();
}

void divide(Call& call) {
    const double divisor = divisorOf(call);
    // C++ cuts towards zero: 7 / 2 is 3 and -7 / 2 is -3.
    if (dividesWhole(call)) return call.returnInteger(call.integer(0) / call.integer(1));
    call.returnNumber(call.number(0) / divisor);
}

// SQLite's own % cuts the decimals off first.
void modulo(Call& call) {
    const double divisor = divisorOf(call);
    // The remainder has the sign of the first number: -7 % 3 is -1.
    if (dividesWhole(call)) return call.returnInteger(call.integer(0) % call.integer(1));
    const double number = call.number(0);
    const double times = truncateDecimal(number / divisor, 0);  // 12.3 / 0.1 is 123, not a little less
    // For 5.5 % 2 the quotient 2.75 is cut to 2, and 5.5 - 4 leaves 1.5. Rounding to six decimals
    // takes away the noise of the subtraction.
    call.returnNumber(roundDecimal(number - times * divisor, 6));
}

// The two numbers after a name are the fewest and the most arguments, and a handler may read an
// optional one only after asking count(). Rows with nullptr describe a function without giving a
// handler for it.
constexpr FunctionRow rows[] = {
    {{"abs", 1, 1, Returns::LikeFirstArgument}, absolute},
    {{"ceiling", 1, 1, Returns::LikeFirstArgument}, ceiling},
    {{"floor", 1, 1, Returns::LikeFirstArgument}, floorNumber},
    {{"sign", 1, 1, Returns::LikeFirstArgument}, sign},
    {{"round", 2, 3, Returns::LikeFirstArgument}, roundNumber},
    {{"sqrt", 1, 1, Returns::Float}, ofOne<std::sqrt>},
    {{"square", 1, 1, Returns::Float}, ofOne<square>},
    {{"exp", 1, 1, Returns::Float}, ofOne<std::exp>},
    {{"log", 1, 2, Returns::Float}, logarithm},
    {{"log10", 1, 1, Returns::Float}, ofOne<std::log10>},
    {{"sin", 1, 1, Returns::Float}, ofOne<std::sin>},
    {{"cos", 1, 1, Returns::Float}, ofOne<std::cos>},
    {{"tan", 1, 1, Returns::Float}, ofOne<std::tan>},
    {{"radians", 1, 1, Returns::Float}, ofOne<radians>},
    {{"power", 2, 2, Returns::LikeFirstArgument}, power},
    {{"pi", 0, 0, Returns::Float}, pi},
    {{"rand", 0, 1, Returns::Float}, random, Nulls::Count},
    {{"isnumeric", 1, 1, Returns::Integer}, isnumeric, Nulls::Count},
    {{"isnumeric", 1, 1, Returns::Integer, false, false, true}, looksNumeric, Nulls::Count},
    {{"min", 1, 1, Returns::LikeFirstArgument, true}, nullptr},
    {{"max", 1, 1, Returns::LikeFirstArgument, true}, nullptr},
    {{"count", 0, 1, Returns::Integer, true}, nullptr},
    {{"count_big", 0, 1, Returns::Integer, true}, nullptr},
    {{"sum", 1, 1, Returns::LikeFirstArgument, true}, nullptr},
    {{"avg", 1, 1, Returns::LikeFirstArgument, true}, nullptr},
    {{"as_number", 1, 1, Returns::Float}, numberOf},
    {{"as_bit", 1, 1, Returns::Bit}, bitOf},
    {{"number_text", 1, 1, Returns::Text}, numberText},
    {{"blank_if_zero", 1, 1, Returns::Text}, blankIfZero},
    {{"plus", 2, 2, Returns::LikeFirstArgument}, add},
    {{"divide", 2, 2, Returns::LikeFirstArgument}, divide},
    {{"modulo", 2, 2, Returns::LikeFirstArgument}, modulo},
};

}  // namespace

std::span<const FunctionRow> numberFunctions() {
    return rows;
}

}  // namespace sqlserver
