// CAST, CONVERT and what a value becomes when it is written into a column.
#include "sqlserver/functions/Call.h"
#include "sqlserver/functions/DateTime.h"

#include <sqlite3.h>

#include <QLocale>

namespace sqlserver {
namespace {

struct IntegerType {
    std::string_view name;
    qint64 from, to;
};

// Ranges by type name, both ends included. Names are compared exactly, so they have to arrive in
// lower case.
constexpr IntegerType integerTypes[] = {
    {"int", std::numeric_limits<qint32>::min(), std::numeric_limits<qint32>::max()},
    {"tinyint", 0, 255},
    {"smallint", -32768, 32767},
    {"bigint", std::numeric_limits<qint64>::min(), std::numeric_limits<qint64>::max()},
};

// The optional second argument names the type, "int" if left out. A name that isn't in the table
// sets no limit beyond that of qint64. For tinyint, 255 passes while 256 and -1 throw.
void toInt(Call& call) {
    const std::string_view name = call.count() > 1 ? call.text(1) : std::string_view("int");
    const auto type = std::find_if(std::begin(integerTypes), std::end(integerTypes),
                                   [&](const IntegerType& candidate) { return candidate.name == name; });
    const qint64 number = call.integer(0);
    if (type != std::end(integerTypes) && (number < type->from || number > type->to)) {
        throw Error(ErrorKind::Conversion,
                    QStringLiteral("The number %1 is too large for %2")
                        .arg(QString::number(number), QLatin1String(name.data(), int(name.size()))));
    }
    call.returnInteger(number);
}

void toFloat(Call& call) {
    call.returnNumber(call.number(0));
}

void toDecimal(Call& call) {
    call.returnNumber(roundDecimal(call.number(0), int(call.integer(1))));
}

// The words come first because number() would throw on them. Anything else is 1 unless it is zero:
// 'True' and -2 give 1, '0' and '' give 0, and 'yes' throws.
void toBit(Call& call) {
    const std::optional<bool> word = call.truthWord(0);
    call.returnInteger(word ? *word : call.number(0) != 0);
}

// Writes exactly the given count of decimals. With two of them, 2.5 is first "2.5" and then filled
// up to "2.50"; 3 gets its point before the zeros. Grouped, 1234.5 becomes "1,234.50".
QString fixedText(double number, int decimals, bool grouped) {
    const QLocale locale = grouped ? QLocale(QLocale::English, QLocale::UnitedStates) : QLocale::c();
    const double rounded = roundDecimal(number, decimals) + 0.0;  // no -0
    // Behind the digits that a double holds come zeros, not what its binary form goes on with.
    QString text = locale.toString(rounded, 'f', QLocale::FloatingPointShortest);
    // Has to come before the point is added, or whole numbers would end in one.
    if (decimals == 0) return text;
    if (!text.contains(u'.')) text += u'.';
    return text.leftJustified(text.indexOf(u'.') + 1 + decimals, u'0', true);
}

void decimalText(Call& call) {
    // The count is limited before it is narrowed to int, so a huge one can't wrap around.
    call.returnText(fixedText(call.number(0), int(std::clamp<qint64>(call.integer(1), 0, 38)), false));
}

// Style 1 groups the thousands; 2 and 126 show all four decimals.
void moneyText(Call& call) {
    // For 1234.5, style 0 gives "1234.50", 1 gives "1,234.50" and 2 gives "1234.5000". Other
    // styles are treated like 1.
    const qint64 style = call.integer(1);
    const bool allDecimals = style == 2 || style == 126;
    call.returnText(fixedText(call.number(0), allDecimals ? 4 : 2, style != 0 && !allDecimals));
}

// As a server in the network writes a float: 1234567 becomes 1.23457e+006.
void sixDigits(Call& call) {
    QString text = QString::number(call.number(0), 'g', 6);
    // Points behind the sign of the exponent. Without an "e" indexOf gives -1, the sum is 1 and
    // the text stays as it is. In "1.23457e+06" two digits follow, so one zero is put in to make
    // three.
    const qsizetype exponent = text.indexOf(u'e') + 2;
    if (exponent > 1) text.insert(exponent, QString(3 - (text.size() - exponent), u'0'));
    call.returnText(text);
}

// Fills up with blanks on the right; a text that is already longer isn't cut.
void padded(Call& call) {
    const std::string_view text = call.text(0);
    const qint64 length = std::clamp<qint64>(call.integer(1), 0, 8000);
    call.returnText(QString::fromUtf8(text.data(), qsizetype(text.size())).leftJustified(length));
}

// A style matters only if the value can be read as a date: '2024-03-20' with length 10 and style
// 104 gives "20.03.2024". Otherwise the style is ignored and the value is treated as plain text. A
// negative length means no limit.
void toText(Call& call) {
    if (call.count() > 2) {
        const std::string_view text = call.text(0);
        if (const auto date = parseDateTime(text)) {
            const QString formatted = formatDateTime(*date, int(call.integer(2)));
            const qint64 length = call.integer(1);
            return call.returnText(length < 0 ? formatted : formatted.left(length));
        }
    }
    const std::string_view text = call.text(0);
    const qint64 length = call.count() > 1 ? call.integer(1) : -1;
    // A text never has more characters than bytes, so if the bytes fit, nothing has to be counted.
    // A text argument then goes back untouched.
    if (length < 0 || qint64(text.size()) <= length) {
        return call.isText(0) ? call.returnArgument(0) : call.returnText(text);
    }
    // Counts characters by their first byte, as the others in UTF-8 begin with the bits 10. It
    // stops at the first byte of the character after the last one allowed, so none is split:
    // "Grün" cut to 3 keeps the four bytes of "Grü".
    size_t end = 0;
    for (qint64 characters = 0; end < text.size(); ++end)
        if ((static_cast<unsigned char>(text[end]) & 0xC0) != 0x80 && characters++ == length) break;
    call.returnText(text.substr(0, end));
}

// Blanks at the end are cut without a word.
void fitting(Call& call) {
    const std::string_view text = call.text(0), column = call.text(2);
    const QString value = QString::fromUtf8(text.data(), qsizetype(text.size()));
    const qint64 length = call.integer(1);
    if (value.size() <= length) return call.returnArgument(0);
    // Only blanks may be lost: for a length of 3, "ab" with two blanks keeps one of them, while
    // "abcd" throws.
    if (value.sliced(length).count(u' ') == value.size() - length) return call.returnText(value.left(length));
    throw Error(ErrorKind::Conversion,
                QStringLiteral("The text is too long for the column %1, which takes %2 characters")
                    .arg(QString::fromUtf8(column.data(), qsizetype(column.size())), QString::number(length)));
}

// Whatever form the date came in, it leaves in the stored form. Without a second argument, -1
// admits any usual form.
void toDate(Call& call) {
    call.returnText(storedDateTime(timeOf(call, 0, call.count() > 1 ? int(call.integer(1)) : -1)));
}

// '2024-03-20 13:45' becomes '2024-03-20 00:00:00.000'; time_only makes '1900-01-01 13:45:00.000'
// of it.
void dateOnly(Call& call) {
    call.returnText(storedDateTime(keptBy(u"date", timeOf(call, 0))));
}

void timeOnly(Call& call) {
    call.returnText(storedDateTime(keptBy(u"time", timeOf(call, 0))));
}

// The two numbers are the fewest and most arguments. Bodies read optional ones only after a look
// at count(). No row sets Nulls, so a null argument makes each of these results null.
constexpr FunctionRow rows[] = {
    {{"to_int", 1, 2, Returns::Integer}, toInt},        {{"to_float", 1, 1, Returns::Float}, toFloat},
    {{"to_decimal", 2, 2, Returns::Float}, toDecimal},  {{"to_bit", 1, 1, Returns::Bit}, toBit},
    {{"to_text", 1, 3, Returns::Text}, toText},         {{"fitting", 3, 3, Returns::Text}, fitting},
    {{"to_date", 1, 2, Returns::DateTime}, toDate},     {{"date_only", 1, 1, Returns::DateTime}, dateOnly},
    {{"time_only", 1, 1, Returns::DateTime}, timeOnly}, {{"decimal_text", 2, 2, Returns::Text}, decimalText},
    {{"six_digits", 1, 1, Returns::Text}, sixDigits},   {{"money_text", 2, 2, Returns::Text}, moneyText},
    {{"padded", 2, 2, Returns::Text}, padded},
};

}  // namespace

std::span<const FunctionRow> conversionFunctions() {
    return rows;
}

}  // namespace sqlserver
