/*
 * Turns the literals and variables of a statement into the values that SQLite gets for its
 * parameters. Both forms of valueOf() follow the kind that the Binding asks for and give a
 * BoundValue: numbers lie in it directly, texts and bytes only as a view into the caller's buffer.
 * Literals arrive as source characters, variables as QVariant; the texts of both go through
 * converted(). The caller hands the result to bindValue() before using the buffer again, because
 * the next valueOf() with it overwrites the characters.
 */
#include "sqlserver/language/Translation.h"

#include "sqlserver/Number.h"

#include <sqlite3.h>

namespace sqlserver {
namespace {

// The view points into the buffer and lasts until that changes. A UTF-16 unit needs at most three
// bytes, so the first resize has room for any text and the loop writes without checks. The first
// character beyond ASCII drops the loop's work, and the whole text is converted anew.
std::string_view utf8(QStringView text, ValueBuffer& buffer) {
    const qsizetype size = text.size();
    buffer.resize(size * 3);
    char* const out = buffer.data();
    qsizetype i = 0;
    for (; i < size; ++i) {  // nearly always the whole way
        const char16_t c = text[i].unicode();
        if (c >= 0x80) break;
        out[i] = char(c);
    }
    if (i == size) return {out, size_t(size)};
    const QByteArray bytes = text.toUtf8();
    buffer.resize(bytes.size());
    std::copy(bytes.begin(), bytes.end(), buffer.begin());
    return {buffer.data(), size_t(bytes.size())};
}

BoundValue textValue(std::string_view text) {
    return {.kind = BoundValue::Text, .text = text};
}
BoundValue integerValue(qint64 number) {
    return {.kind = BoundValue::Integer, .integer = number};
}
BoundValue floatValue(double number) {
    return {.kind = BoundValue::Float, .number = number};
}

bool isWord(std::string_view text, std::string_view word) {
    return text.size() == word.size() && qstrnicmp(text.data(), word.data(), word.size()) == 0;
}

[[noreturn]] void failConversion(std::string_view text, const char* type) {
    throw Error(ErrorKind::Conversion,
                QStringLiteral("The text '%1' can't be converted to %2.")
                    .arg(QString::fromUtf8(text.data(), qsizetype(text.size())), QLatin1String(type)));
}

// The order matters: a blank is settled first, as 0 for each kind of number, then whole numbers,
// decimals and words. '12' for Number gives the integer 12, '1.5' for Float gives 1.5, '2' for Bit
// gives 1.
BoundValue converted(std::string_view text, Binding::As as) {
    if (as == Binding::Plain || as == Binding::Text) return textValue(text);
    if (isBlank(text)) return integerValue(0);
    if (as != Binding::Float) {
        if (const auto whole = parseInteger(text)) return integerValue(as == Binding::Bit ? *whole != 0 : *whole);
    }
    // Integer takes no decimals from a text: '1.5' passes this by and ends in the error below.
    if (as != Binding::Integer) {
        if (const auto number = parseNumber(text))
            return as == Binding::Bit ? integerValue(*number != 0) : floatValue(*number);
    }
    if (as == Binding::Number || as == Binding::Bit) {
        if (isWord(text, "true")) return integerValue(1);
        if (isWord(text, "false")) return integerValue(0);
    }
    if (as == Binding::Number) return textValue(text);
    failConversion(text, as == Binding::Integer ? "int" : as == Binding::Float ? "float" : "bit");
}

}  // namespace

BoundValue valueOf(const Binding& binding, const Literal& literal, ValueBuffer& buffer) {
    if (literal.kind == Literal::Text) {
        if (!literal.doubled) return converted(utf8(literal.raw, buffer), binding.as);
        return converted(utf8(literal.value(), buffer), binding.as);
    }
    const std::string_view digits = utf8(literal.raw, buffer);
    if (literal.kind == Literal::Binary) {  // 0x1F
        // An odd count of digits gets a 0 in front: 0x1F3 becomes 01F3, two bytes. The digits are
        // copied out first, because the bytes overwrite them in the buffer.
        QByteArray hex(digits.data() + 2, qsizetype(digits.size()) - 2);
        const QByteArray bytes = QByteArray::fromHex(hex.size() % 2 ? '0' + hex : hex);
        std::copy(bytes.begin(), bytes.end(), buffer.begin());
        return {.kind = BoundValue::Blob, .text = {buffer.data(), size_t(bytes.size())}};
    }
    // Keeps the digits as written: 1.50 for a text stays 1.50.
    if (binding.as == Binding::Text && !binding.negative) return textValue(digits);
    if (literal.kind == Literal::Integer) {
        qint64 number = *parseInteger(digits);
        if (binding.negative) number = -number;
        if (binding.as == Binding::Bit) number = number != 0;
        // Checked after the sign is applied: -2147483648 fits, 2147483648 doesn't.
        if (binding.as == Binding::Integer && number != qint32(number)) failConversion(digits, "int");
        if (binding.as != Binding::Text) return integerValue(number);
        buffer = {'-'};
        // The digits view points into the buffer that was just overwritten by the sign, so they
        // come from the source again.
        buffer.append(literal.raw.toLatin1().constData(), literal.raw.size());
        return textValue({buffer.data(), size_t(buffer.size())});
    }
    const double number = parseNumber(digits).value_or(0) * (binding.negative ? -1 : 1);
    if (binding.as == Binding::Bit) return integerValue(number != 0);
    if (binding.as == Binding::Integer) {
        if (std::fabs(number) > 2147483647.0) failConversion(digits, "int");
        // The cast cuts decimals off: 2.9 becomes 2 and -2.9 becomes -2.
        return integerValue(qint64(number));
    }
    if (binding.as != Binding::Text) return floatValue(number);
    NumberBuffer numberBuffer;
    const std::string_view shown = formatNumber(number, numberBuffer);
    buffer.resize(shown.size());
    std::copy(shown.begin(), shown.end(), buffer.begin());
    return textValue({buffer.data(), shown.size()});
}

BoundValue valueOf(const Binding& binding, const QVariant& variable, ValueBuffer& buffer) {
    if (!variable.isValid() || variable.isNull()) return {};
    switch (variable.typeId()) {
        case QMetaType::Bool:
        case QMetaType::Int:
        case QMetaType::LongLong:
            // Leaves the switch, so the number takes the way through toString() at the end.
            if (binding.as == Binding::Text) break;
            if (binding.as == Binding::Float) return floatValue(variable.toDouble());
            return integerValue(binding.as == Binding::Bit ? variable.toLongLong() != 0 : variable.toLongLong());
        case QMetaType::Double:
            if (binding.as == Binding::Integer) return integerValue(qint64(snappedToWhole(variable.toDouble())));
            if (binding.as == Binding::Bit) return integerValue(variable.toDouble() != 0);
            if (binding.as != Binding::Text) return floatValue(variable.toDouble());
            {
                NumberBuffer numberBuffer;
                const std::string_view shown = formatNumber(variable.toDouble(), numberBuffer);
                buffer.resize(shown.size());
                std::copy(shown.begin(), shown.end(), buffer.begin());
                return textValue({buffer.data(), shown.size()});
            }
        default:
            break;
    }
    return converted(utf8(variable.toString(), buffer), binding.as);
}

void bindValue(sqlite3_stmt* statement, int index, const BoundValue& value) {
    switch (value.kind) {
        case BoundValue::Null:
            sqlite3_bind_null(statement, index);
            return;
        case BoundValue::Integer:
            sqlite3_bind_int64(statement, index, value.integer);
            return;
        case BoundValue::Float:
            sqlite3_bind_double(statement, index, value.number);
            return;
        case BoundValue::Text:
            // SQLite binds a null pointer as NULL, so a view without data gets another pointer and
            // stays a text. SQLITE_TRANSIENT makes SQLite copy the characters, which frees the
            // buffer for the next value.
            sqlite3_bind_text64(statement, index, value.text.data() ? value.text.data() : "", value.text.size(),
                                SQLITE_TRANSIENT, SQLITE_UTF8);
            return;
        case BoundValue::Blob:
            sqlite3_bind_blob64(statement, index, value.text.data(), value.text.size(), SQLITE_TRANSIENT);
    }
}

}  // namespace sqlserver
