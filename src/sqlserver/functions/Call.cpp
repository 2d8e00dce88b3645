/*
 * Reads the arguments of an SQL function by their SQLite type and passes its result back to
 * SQLite. Numbers are taken directly, while texts go through a parser, where a blank text counts
 * as 0 and other unreadable text throws Error. Arguments are converted when a body asks for them,
 * so one that is never read can't fail. Texts are handed out as views, which stay bound to the
 * SQLite value or to a small ring of buffers in the call.
 */
#include "sqlserver/functions/Call.h"

#include <sqlite3.h>

namespace sqlserver {
namespace {

// The text must be fetched before its length, since fetching may convert the value to UTF-8 and so
// change the number of bytes.
std::string_view bytes(sqlite3_value* value) {
    const auto* data = reinterpret_cast<const char*>(sqlite3_value_text(value));
    return {data ? data : "", size_t(sqlite3_value_bytes(value))};
}

[[noreturn]] void failConversion(std::string_view text, const char* type) {
    throw Error(ErrorKind::Conversion,
                QStringLiteral("The text '%1' can't be converted to %2")
                    .arg(QString::fromUtf8(text.data(), qsizetype(text.size())), QLatin1String(type)));
}

}  // namespace

bool Call::isNull(int index) const {
    return sqlite3_value_type(m_values[index]) == SQLITE_NULL;
}
bool Call::isText(int index) const {
    return sqlite3_value_type(m_values[index]) == SQLITE_TEXT;
}
bool Call::isInteger(int index) const {
    return sqlite3_value_type(m_values[index]) == SQLITE_INTEGER;
}

std::string_view Call::text(int index) {
    sqlite3_value* value = m_values[index];
    if (sqlite3_value_type(value) != SQLITE_FLOAT) return bytes(value);
    // Three buffers take turns, so a view of a float's text holds until the third float read after
    // it.
    NumberBuffer& buffer = m_numbers[m_usedNumbers++ % m_numbers.size()];
    return formatNumber(sqlite3_value_double(value), buffer);
}

double Call::number(int index) const {
    if (!isText(index)) return sqlite3_value_double(m_values[index]);
    const std::string_view text = bytes(m_values[index]);
    if (const std::optional<double> number = parseNumber(text)) return *number;
    if (!isBlank(text)) failConversion(text, "float");
    return 0;
}

qint64 Call::integer(int index) const {
    sqlite3_value* value = m_values[index];
    switch (sqlite3_value_type(value)) {
        case SQLITE_INTEGER:
            return sqlite3_value_int64(value);
        case SQLITE_FLOAT: {
            const double number = sqlite3_value_double(value);
            // The limit lies just below 2^63, about 9.223e18, beyond which the cast to qint64
            // would be undefined.
            if (std::fabs(number) < 9.2e18) return qint64(snappedToWhole(number));
            throw Error(ErrorKind::Conversion, QStringLiteral("The number %1 is too large for int").arg(number));
        }
        default:
            break;
    }
    const std::string_view text = bytes(value);
    if (const std::optional<qint64> number = parseInteger(text)) return *number;
    if (!isBlank(text)) failConversion(text, "int");
    return 0;
}

// No value means that the argument isn't one of the two words; toBit then reads it as a number.
std::optional<bool> Call::truthWord(int index) const {
    if (!isText(index)) return {};
    const std::string_view text = bytes(m_values[index]);
    const QLatin1String word = QLatin1String(text.data(), qsizetype(text.size())).trimmed();
    if (word.compare(QLatin1String("true"), Qt::CaseInsensitive) == 0) return true;
    if (word.compare(QLatin1String("false"), Qt::CaseInsensitive) == 0) return false;
    return {};
}

void Call::returnNull() {
    sqlite3_result_null(m_context);
}
void Call::returnText(std::string_view text) {
    // A null pointer would make the result an SQL null, so an empty view is passed as an empty
    // text. SQLite has to copy the bytes, as they may belong to a temporary.
    sqlite3_result_text64(m_context, text.data() ? text.data() : "", text.size(), SQLITE_TRANSIENT, SQLITE_UTF8);
}
void Call::returnInteger(qint64 number) {
    sqlite3_result_int64(m_context, number);
}
void Call::returnNumber(double number) {
    sqlite3_result_double(m_context, number);
}
void Call::returnArgument(int index) {
    sqlite3_result_value(m_context, m_values[index]);
}

}  // namespace sqlserver
