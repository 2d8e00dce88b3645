/*
 * Builds a server's reply as one growing string of bytes: the public calls append complete tokens
 * to m_bytes in the order in which the client reads them, and nothing is changed afterwards. For a
 * result, wireType() looks through the whole column before anything of it is written, because the
 * description of the columns goes ahead of the rows. The WireType it gives then encodes the
 * column's values. No call closes the answer by itself: the caller ends a log-in, a result or an
 * error with done().
 */
#include "support/network/TdsAnswer.h"

#include "sqlserver/engine/Functions.h"

#include <QDateTime>

#include <cmath>

using sqlserver::ResultSet;
using sqlserver::Type;

namespace {

const QByteArray collation = QByteArray::fromHex("0904d00034");

// The type of the argument sets the width, so the casts at the callers matter: quint16(5) gives
// two bytes, quint32(5) four.
template <class T>
QByteArray little(T value) {
    return {reinterpret_cast<const char*>(&value), sizeof value};
}

QByteArray wide(const QString& text) {
    return {reinterpret_cast<const char*>(text.utf16()), text.size() * 2};
}

// The leading byte counts UTF-16 units, not bytes: "Code" gives 4 and then eight bytes. The cut at
// 128 keeps the count within that byte.
QByteArray shortText(const QString& text) {
    return char(text.left(128).size()) + wide(text.left(128));
}

QByteArray withSize(const QByteArray& value) {
    return char(value.size()) + value;
}

// The total in eight bytes, the piece behind its own four-byte size, then a zero size as the end.
// An empty value has no piece, since its zero size would already be the end and the next four
// bytes would be read as something else.
QByteArray inOnePiece(const QByteArray& value) {
    const QByteArray piece = value.isEmpty() ? QByteArray() : little(quint32(value.size())) + value;
    return little(quint64(value.size())) + piece + little(quint32(0));
}

// The number without its point, the fraction filled up or cut to the scale, not rounded: "12.5" at
// scale 4 gives 125000, "-0.5" at scale 2 gives -50.
qint64 units(const QString& number, int scale) {
    return (number.section(u'.', 0, 0) + number.section(u'.', 1).leftJustified(scale, u'0', true)).toLongLong();
}

// Days since 1900, negative before it, and the time in 300ths of a second: one second is 1000 ms *
// 0.3 = 300.
QByteArray moment(const QString& text) {
    const QDate day = QDate::fromString(text.left(10), Qt::ISODate);
    const QTime time = QTime::fromString(text.mid(11), Qt::ISODateWithMs);
    const auto ticks = quint32(std::lround(std::max(time.msecsSinceStartOfDay(), 0) * 0.3));
    return withSize(little(qint32(QDate(1900, 1, 1).daysTo(day))) + little(ticks));
}

// The null is the complete encoding, a zero size by default; types whose size takes two or eight
// bytes must bring their own.
struct WireType {
    QByteArray description;
    std::function<QByteArray(const QString&)> value;
    QByteArray null = QByteArray(1, 0);
};

// A sign byte, 1 from zero upwards, and the magnitude in eight bytes: "-12.5" at scale 2 travels
// as 0 and 1250.
WireType decimalType(int scale) {
    return {QByteArray::fromHex("6a0913") + char(scale), [scale](const QString& text) {
                const qint64 number = units(text, scale);
                return withSize(char(number >= 0) + little(std::abs(number)));
            }};
}

// A computed column may hold what its type doesn't promise: it then travels as text.
bool holdsOnly(const ResultSet& set, int column, const std::function<bool(const QString&)>& fits) {
    // Nulls are passed over, so a column without values fits whatever is asked.
    for (int row = 0; row < set.rowCount(); ++row)
        if (!set.isNull(row, column) && !fits(set.text(row, column))) return false;
    return true;
}

// The way there and back also turns down "007", "+5" and what overflows 64 bits.
bool isWhole(const QString& text) {
    return QString::number(text.toLongLong()) == text;
}

bool isNumber(const QString& text) {
    bool reads = false;
    text.toDouble(&reads);
    return reads;
}

// The first match wins, so the order counts: money stands before the other decimals, and a column
// whose values fail their test falls through to text at the end.
WireType wireType(const ResultSet& set, int column) {
    const Type type = set.column(column).type;
    const auto declared = sqlserver::parseType(set.column(column).declaredType).value_or(sqlserver::DeclaredType{});
    const auto hex = [](const char* digits) { return QByteArray::fromHex(digits); };
    if (type == Type::Bit) return {hex("6801"), [](const QString& t) { return withSize(QByteArray(1, t == u"True")); }};
    if (type == Type::Integer && holdsOnly(set, column, isWhole)) {
        if (declared.base == u"int") return {hex("2604"), [](const QString& t) { return withSize(little(t.toInt())); }};
        return {hex("2608"), [](const QString& t) { return withSize(little(t.toLongLong())); }};
    }
    if (type == Type::Float && declared.isMoney())
        return {hex("6e08"), [](const QString& t) {
                    // Money is a count of ten-thousandths with its upper half sent first: 1.5
                    // gives 0, then 15000.
                    return withSize(little(qint32(units(t, 4) >> 32)) + little(quint32(units(t, 4))));
                }};
    if (type == Type::Float && declared.hasScale() && declared.scale <= 4) return decimalType(declared.scale);
    if (type == Type::Float && holdsOnly(set, column, isNumber))
        return {hex("6d08"), [](const QString& t) { return withSize(little(t.toDouble())); }};
    if (type == Type::DateTime && holdsOnly(set, column, [](const QString& t) { return t.size() == 23; }))
        return {hex("6f08"), moment};
    if (type == Type::Binary)
        return {hex("a5ffff"), [](const QString& t) { return inOnePiece(QByteArray::fromHex(t.toLatin1())); },
                QByteArray(8, '\xff')};
    // The size counts bytes, at most 4000 * 2 = 8000, so 0xFFFF is free to mean null, and an empty
    // text stays apart from it. A text longer than declared sends the column on to the unlimited
    // type below.
    if (declared.length > 0 && declared.length <= 4000 &&
        holdsOnly(set, column, [&](const QString& t) { return t.size() <= declared.length; }))
        return {hex("e7") + little(quint16(declared.length * 2)) + collation,
                [](const QString& t) { return little(quint16(t.size() * 2)) + wide(t); }, QByteArray(2, '\xff')};
    return {hex("e7ffff") + collation, [](const QString& t) { return inOnePiece(wide(t)); }, QByteArray(8, '\xff')};
}

}  // namespace

void TdsAnswer::sized(quint8 token, const QByteArray& content) {
    m_bytes += char(token) + little(quint16(content.size())) + content;
}

void TdsAnswer::loginAccepted() {
    catalogIs(QStringLiteral("master"));
    sized(0xE3, '\x07' + withSize(collation) + '\0');
    sized(0xAD, QByteArray::fromHex("0174000004") + shortText(QStringLiteral("Microsoft SQL Server")) +
                    QByteArray::fromHex("0f000000"));
}

void TdsAnswer::catalogIs(const QString& catalog) {
    sized(0xE3, '\x01' + shortText(catalog) + shortText({}));
}

// The text is cut where it is counted and where it is written; both cuts must stay alike, or the
// client loses its place. They also keep the content within the two-byte size that sized() writes.
void TdsAnswer::message(quint8 token, int number, quint8 severity, const QString& text, int line) {
    sized(token, little(number) + '\x01' + char(severity) + little(quint16(text.left(2000).size())) +
                     wide(text.left(2000)) + shortText({}) + shortText({}) + little(line));
}

void TdsAnswer::error(int number, const QString& text, int line) {
    message(0xAA, number, 16, text, line);
}

void TdsAnswer::printed(const QString& text) {
    message(0xAB, 0, 0, text, 1);
}

void TdsAnswer::rows(const ResultSet& set) {
    std::vector<WireType> types;
    m_bytes += '\x81' + little(quint16(set.columnCount()));
    for (int column = 0; column < set.columnCount(); ++column) {
        types.push_back(wireType(set, column));
        // An identity column is marked as such, any other as one that may hold nulls.
        const quint16 flags = set.column(column).identity ? 0x10 : 0x01;
        m_bytes += little(quint32(0)) + little(flags) + types.back().description + shortText(set.column(column).name);
    }
    for (int row = 0; row < set.rowCount(); ++row) {
        m_bytes += '\xD1';
        for (int column = 0; column < set.columnCount(); ++column) {
            const WireType& type = types[size_t(column)];
            m_bytes += set.isNull(row, column) ? type.null : type.value(set.text(row, column));
        }
    }
}

// The client heeds the count when the status has Counted, and reads on after this token when it
// has More.
void TdsAnswer::done(quint16 status, qint64 count) {
    m_bytes += '\xFD' + little(status) + little(quint16(0)) + little(count);
}
