// CAST, CONVERT and what a value becomes when it is written into a column.
#include "sqlserver/functions/Call.h"
#include "sqlserver/functions/DateTime.h"

#include <sqlite3.h>

namespace sqlserver {
namespace {

struct IntegerType {
    std::string_view name;
    qint64 from, to;
};

constexpr IntegerType integerTypes[] = {
    {"int", std::numeric_limits<qint32>::min(), std::numeric_limits<qint32>::max()},
    {"tinyint", 0, 255},
    {"smallint", -32768, 32767},
    {"bigint", std::numeric_limits<qint64>::min(), std::numeric_limits<qint64>::max()},
};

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

void toBit(Call& call) {
    if (call.isText(0)) {
        const std::string_view text = call.text(0);
        const auto is = [&](const char* word) {
            return text.size() == strlen(word) && qstrnicmp(text.data(), word, text.size()) == 0;
        };
        if (is("true")) return call.returnInteger(1);
        if (is("false")) return call.returnInteger(0);
    }
    call.returnInteger(call.number(0) != 0);
}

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
    if (length < 0 || qint64(text.size()) <= length) {
        return call.isText(0) ? call.returnArgument(0) : call.returnText(text);
    }
    size_t end = 0;
    for (qint64 characters = 0; end < text.size(); ++end)
        if ((static_cast<unsigned char>(text[end]) & 0xC0) != 0x80 && characters++ == length) break;
    call.returnText(text.substr(0, end));
}

void toDate(Call& call) {
    const auto date = parseDateTime(call.text(0), call.count() > 1 ? int(call.integer(1)) : -1);
    if (!date)
        throw Error(ErrorKind::Conversion, QStringLiteral("The text '%1' is no date")
                                               .arg(QString::fromUtf8(call.text(0).data(), int(call.text(0).size()))));
    call.returnText(storedDateTime(*date));
}

constexpr FunctionRow rows[] = {
    {{"to_int", 1, 2, Returns::Integer}, toInt},       {{"to_float", 1, 1, Returns::Float}, toFloat},
    {{"to_decimal", 2, 2, Returns::Float}, toDecimal}, {{"to_bit", 1, 1, Returns::Bit}, toBit},
    {{"to_text", 1, 3, Returns::Text}, toText},        {{"to_date", 1, 2, Returns::DateTime}, toDate},
};

}  // namespace

std::span<const FunctionRow> conversionFunctions() {
    return rows;
}

}  // namespace sqlserver
