/*
 * Reads the rows waiting in a db-lib process into a ResultSet of texts. The columns are described
 * first, each with a spelling looked up once by database and column name. Then the rows are
 * fetched one by one, and each value that isn't NULL is turned into text by its db-lib type,
 * respelled and written. Values point into the row db-lib holds at the moment, so they must become
 * text before the next row is fetched.
 */
#include "sqlserver/remote/TdsRows.h"

#include "sqlserver/Number.h"
#include "sqlserver/ResultWriter.h"
#include "sqlserver/engine/Functions.h"
#include "sqlserver/remote/ArabicLetters.h"

#include <sybdb.h>

#include <cstring>
#include <vector>

namespace sqlserver {
namespace {

Column columnOf(DBPROCESS* process, int number) {
    DBCOL2 described{};
    // The size must be set before the call: by it db-lib knows that the larger DBCOL2, with the
    // type declaration, stands behind the DBCOL pointer.
    described.SizeOfStruct = sizeof described;
    dbtablecolinfo(process, number, reinterpret_cast<DBCOL*>(&described));
    const QString declared = QString::fromLatin1(described.ServerTypeDeclaration).toLower();
    const auto type = parseType(declared);
    return {QString::fromUtf8(dbcolname(process, number)), type ? type->type : Type::Text, declared,
            described.Identity == TRUE};
}

struct Value {
    DBPROCESS* process;
    int type;
    const BYTE* data;
    DBINT length;

    template <class T>
    T as(int target) const {
        T result{};
        dbconvert(process, type, data, length, target, reinterpret_cast<BYTE*>(&result), sizeof result);
        return result;
    }

    std::string spelled() const {
        std::array<BYTE, 128> text{};
        // With -1 db-lib ends the text with a zero byte and returns the length without it. A
        // failed conversion returns -1, which becomes an empty text.
        const DBINT size = dbconvert(process, type, data, length, SYBCHAR, text.data(), -1);
        return {reinterpret_cast<const char*>(text.data()), size_t(std::max(size, 0))};
    }
};

// "12.500" becomes "12.5" and "12.000" becomes "12"; "100" has no point and must keep its zeros.
std::string withoutLastZeros(std::string decimal) {
    if (decimal.find('.') == decimal.npos) return decimal;
    decimal.erase(decimal.find_last_not_of('0') + 1);
    if (decimal.back() == '.') decimal.pop_back();
    return decimal;
}

std::string moneyText(const Value& value) {
    const auto money = value.as<DBMONEY>(SYBMONEY);
    // Money counts ten-thousandths in two halves. The low one is unsigned and must not spread a
    // sign: high -1 and low 4294954796 give -12500, which ends as "-1.25".
    const auto units = qint64(quint64(quint32(money.mnyhigh)) << 32 | money.mnylow);
    const quint64 size = units < 0 ? 0 - quint64(units) : quint64(units);
    return withoutLastZeros(
        QString::asprintf("%s%llu.%04llu", units < 0 ? "-" : "", size / 10000, size % 10000).toStdString());
}

std::string momentText(const Value& value) {
    DBDATEREC2 parts{};
    dbanydatecrack(value.process, &parts, value.type, value.data);
    const QString day = QString::asprintf("%04d-%02d-%02d", parts.dateyear, parts.datemonth, parts.datedmonth);
    // Nanoseconds are rounded to milliseconds: 996666667 gives 997. 999999999 would give 1000, so
    // 999 is the limit and nothing has to carry into the seconds.
    const QString time = QString::asprintf("%02d:%02d:%02d.%03d", parts.datehour, parts.dateminute, parts.datesecond,
                                           std::min((parts.datensecond + 500000) / 1000000, 999));
    return (value.type == SYBMSDATE ? day : value.type == SYBMSTIME ? time : day + u' ' + time).toStdString();
}

std::string textOf(const Value& value) {
    const auto* bytes = reinterpret_cast<const char*>(value.data);
    NumberBuffer buffer;
    switch (value.type) {
        case SYBCHAR:
        case SYBVARCHAR:
        case SYBTEXT:
        case SYBNTEXT:
            return {bytes, size_t(value.length)};
        case SYBBIT:
            return *value.data ? "True" : "False";
        case SYBFLT8:
            return std::string(formatNumber(value.as<DBFLT8>(SYBFLT8), buffer));
        case SYBREAL:  // 0.1, not what its 24 bits are as a double
            return QByteArray::number(value.as<DBFLT8>(SYBFLT8), 'g', 7).toStdString();
        case SYBMONEY:
        case SYBMONEY4:
            return moneyText(value);
        case SYBDECIMAL:
        case SYBNUMERIC:
            return withoutLastZeros(value.spelled());
        case SYBDATETIME:
        case SYBDATETIME4:
        case SYBMSDATE:
        case SYBMSTIME:
        case SYBMSDATETIME2:
        case SYBMSDATETIMEOFFSET:
            return momentText(value);
        case SYBBINARY:
        case SYBVARBINARY:
        case SYBIMAGE:
            // The raw array only borrows db-lib's bytes; toHex makes a new one, so nothing points
            // there afterwards.
            return QByteArray::fromRawData(bytes, value.length).toHex().toStdString();
        default:
            return value.spelled();
    }
}

}  // namespace

ResultSet readTdsRows(DBPROCESS* process, const QString& table, const std::function<void()>& betweenRows) {
    ResultShape shape{{}, table};
    const int count = dbnumcols(process);
    std::vector<Spelling> spellings;
    for (int number = 1; number <= count; ++number) {
        shape.columns += columnOf(process, number);
        spellings.push_back(spellingOf(QString::fromUtf8(dbname(process)), shape.columns.last().name));
    }
    ResultWriter writer(shape);
    // Whatever isn't a regular row ends the loop, a failure as well as the end of the rows.
    for (int row = 0; dbnextrow(process) == REG_ROW; ++row) {
        betweenRows();
        writer.appendRow(0);
        for (int number = 1; number <= count; ++number) {
            const Value value{process, dbcoltype(process, number), dbdata(process, number), dbdatlen(process, number)};
            // NULL has no data pointer. The cell stays as appendRow made it, and textOf may rely
            // on a pointer.
            if (!value.data) continue;
            std::string text = textOf(value);
            spell(text, spellings[size_t(number) - 1]);
            writer.setText(row, number - 1, text);
        }
    }
    return writer.finish();
}

}  // namespace sqlserver
