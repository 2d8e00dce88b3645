// INSERT, UPDATE and DELETE texts from a record list. Values are written by the type of their item; the key item only
// names the row.
#include "toolkit/query/FieldError.h"
#include "toolkit/query/RowsTogether.h"
#include "toolkit/query/ZyQuery.h"
#include "toolkit/values/Amount.h"
#include "toolkit/values/Texts.h"

#include "sqlserver/Server.h"

#include <span>

namespace {

// refuseMisfit passes the column's name first, then the limit that was passed or, for noNumber,
// the rejected text. Each phrase holds its Persian, English and Arabic wording in that order.
constexpr Phrase tooLong{u"«%1» برای بیش از %2 حرف جا ندارد.", u"\"%1\" has room for %2 letters only.",
                         u"أقصى عدد أحرف في «%1»: %2"},
    tooLarge{u"«%1» عددی بزرگتر از %2 نمی‌پذیرد.", u"\"%1\" takes no number above %2.",
             u"لا يقبل «%1» رقما أكبر من %2."},
    noNumber{u"«%1» فقط عدد می‌پذیرد، نه «%2».", u"\"%1\" takes numbers only, not \"%2\".",
             u"لا يقبل «%1» إلا الأرقام، وليس «%2»."};

// These types go into a statement without quotes, so their text must first be turned into a
// number.
bool isBare(TFieldType type) {
    return type == ftInteger || type == ftCurrency || type == ftBoolean;
}

bool isUnicode(const QString& charSetId) {
    return charSetId == u"RUSSIAN_CHARSET" || charSetId == u"English_CHARSET";
}

// For a boolean only the empty value means false: every other text, whatever it says, writes 1.
// Numbers go through sqlNumber, and the charset matters for the remaining types alone.
QString rendered(const TDualItem& item, const QString& charSetId) {
    if (item.FieldType == ftBoolean) return item.Value.isEmpty() ? QStringLiteral("0") : QStringLiteral("1");
    if (isBare(item.FieldType)) return sqlNumber(item.Value);
    return isUnicode(charSetId) ? sqlserver::unicodeLiteral(item.Value) : sqlserver::literal(item.Value);
}

// As it stands, without the prefix: a key was read from the database before.
QString renderedKey(const TDualItem& item) {
    // Only a value that reads as a number goes in bare, as in Code=15. Other text in a numeric key
    // is quoted, so that it stays a single literal.
    const bool isNumber = isBare(item.FieldType) && textToNumber(item.Value).has_value();
    return isNumber ? item.Value : sqlserver::literal(item.Value);
}

// When a name occurs more than once, the last item wins. The null pointer for an unknown name is
// what lets proUpdateWS refuse to build a statement.
const TDualItem* lastItem(const TDualList& record, const QString& name) {
    const TDualItem* found = nullptr;
    for (const TDualItem& item : record)
        if (sameName(item.Name, name)) found = &item;
    return found;
}

// A key given as "^Code" names the column "Code"; a key without the caret passes unchanged.
QString withoutCaret(const QString& key) {
    return key.contains(u'^') ? key.mid(1) : key;
}

// The server refuses a record without saying which of its values is to blame, so each is measured against its column.
void refuseMisfits(sqlserver::Connection& database, const QString& table, const TDualList& record) {
    // The condition is false for every row, so this brings back the column descriptions and no
    // data.
    const sqlserver::ResultSet columns = database.select(sql("Select * From %c Where 1=0", table));
    for (const TDualItem& item : record) {
        const int index = columns.columnIndex(item.Name);
        // Items that match no column are skipped, as there is nothing to measure them against.
        // Booleans are skipped because rendered() writes 0 or 1 whatever their text is.
        if (index >= 0 && item.FieldType != ftBoolean) refuseMisfit(columns.column(index), item.Value);
    }
}

template <class Write>
auto written(sqlserver::Connection& database, const QString& table, std::span<const TDualList> records,
             const Write& write) {
    try {
        // The statement runs unchecked first, so a write that succeeds costs no extra query for
        // the columns.
        return write();
    } catch (const sqlserver::Error& error) {
        // A FieldError thrown by this check leaves the handler in place of the server's error. If
        // all values fit, the server's own error goes on to the caller. Other kinds of error
        // aren't examined.
        if (error.kind() == sqlserver::ErrorKind::Conversion)
            for (const TDualList& record : records) refuseMisfits(database, table, record);
        throw;
    }
}

}  // namespace

void refuseMisfit(const sqlserver::Column& column, const QString& value) {
    constexpr int largest = std::numeric_limits<qint32>::max();
    if (column.type == sqlserver::Type::Text) {
        // "nvarchar(50)" is cut to "50)" and then to "50", so a text of 50 characters passes and
        // one of 51 is refused. A type without brackets gives 0 as well and sets no limit.
        const int room = column.declaredType.section(u'(', 1).section(u')', 0, 0).toInt();  // 0: "max", without a limit
        if (room > 0 && value.size() > room) throw FieldError(column.name, tooLong, QString::number(room));
    } else if (column.type == sqlserver::Type::Integer || column.type == sqlserver::Type::Float) {
        // Thousands separators and outer blanks are taken off first, so a number typed in groups
        // isn't mistaken for text. An empty value counts as zero and passes.
        const QString typed = StripSeparators(value).trimmed();
        const std::optional<Amount> number = typed.isEmpty() ? Amount() : Amount::parse(typed);
        // The message quotes at most 40 characters, so a long text pasted into a number field
        // doesn't flood it.
        if (!number) throw FieldError(column.name, noNumber, value.left(40));
        const bool isInt = column.type == sqlserver::Type::Integer && column.declaredType != u"bigint";
        // Comparing the larger of the number and its negative measures the size without the sign.
        // Bigint and float columns are exempt, since they hold numbers beyond 2147483647.
        if (isInt && std::max(*number, -*number) > Amount(largest))
            throw FieldError(column.name, tooLarge, FormatThousands(QString::number(largest)));
    }
}

QString TZyQuery::ProInsertWS(const QString& charSetId, const QString& table, const TDualList& record,
                              const QString& key) {
    // The key is compared without its caret, because the items carry plain column names. Columns
    // and values grow in step, so the two lists stay in the same order.
    const QString keyName = withoutCaret(key);
    QStringList columns, values;
    for (const TDualItem& item : record) {
        if (sameName(item.Name, keyName)) continue;
        columns.append(item.Name);
        // This column is written as a number even when its item has a text type. The comparison is
        // exact, including letter case.
        values.append(item.Name == u"SanadOrder" ? sqlNumber(item.Value) : rendered(item, charSetId));
    }
    return sql("Insert into %c(%c) Values (", table, columns.join(u',')) + values.join(u',') + u')';
}

QString TZyQuery::proUpdateWS(const QString& charSetId, const QString& table, const TDualList& record,
                              const QString& key, const QString& yearCondition) {
    // The key item only selects the row: each item of that name is left out of the assignments,
    // and the last one supplies the value of the condition.
    const TDualItem* keyItem = lastItem(record, key);
    if (!keyItem) return QString();  // never every row of the table
    QStringList assignments;
    for (const TDualItem& item : record)
        if (!sameName(item.Name, key)) assignments.append(item.Name + u'=' + rendered(item, charSetId));
    QString condition = keyItem->Name + u'=' + renderedKey(*keyItem);
    // The brackets keep an "or" inside yearCondition from reaching past the key. The result reads
    // (Code=5) and (...), so the key must match in any case.
    if (!yearCondition.isEmpty()) condition = u'(' + condition + ") and (" + yearCondition + u')';
    return sql("UPDATE %c SET %c  where %c", table, assignments.join(u','), condition);
}

QString TZyQuery::ProDeleteWS(const QString& table, const TDualList& record, const QString& key) {
    // An item with an empty value is passed over, so a record without a usable key deletes
    // nothing. A boolean counts even when empty, because empty is how it says 0.
    const TDualItem* keyItem = nullptr;
    for (const TDualItem& item : record)
        if (sameName(item.Name, key) && (!item.Value.isEmpty() || item.FieldType == ftBoolean)) keyItem = &item;
    if (!keyItem) return QString();
    // Without a charset rendered() writes a text key as a plain literal, not a Unicode one.
    return sql("DELETE FROM %c  where (%c=%c)", table, keyItem->Name, rendered(*keyItem, {}));
}

int TZyQuery::ProInsert(const QString& charSetId, const QString& table, const TDualList& record, const QString& key) {
    close();
    const sqlserver::BatchResult result = written(
        database(), table, {&record, 1}, [&] { return database().run(ProInsertWS(charSetId, table, record, key)); });
    const QString keyName = withoutCaret(key);
    // Without a key name the caller gets the number of rows. With one, 0 means that nothing was
    // inserted.
    if (keyName.isEmpty() || result.rowsAffected == 0) return int(result.rowsAffected);
    // The key of this very insert; a table that doesn't number its rows itself answers its largest key.
    return result.identity != 0 ? int(result.identity) : MaxRecord(table, keyName) - 1;
}

void insertTogether(sqlserver::Connection& connection, const QString& charSetId, const QString& table,
                    const std::vector<TDualList>& records) {
    // The embedded server knows the statement of one row already, and would have to learn each number of them anew.
    const bool inNetwork = connection.server().dataFolder().isEmpty();
    // In a network 250 records go out as batches of 100, 100 and 50. When a batch fails, the ones
    // before it have already been sent.
    const size_t together = inNetwork ? 100 : 1;
    for (size_t first = 0; first < records.size(); first += together) {
        const std::span part = std::span(records).subspan(first, std::min(together, records.size() - first));
        QStringList statements;
        // No key is named here, so a record must not hold a column that the table numbers itself.
        for (const TDualList& record : part) statements << TZyQuery::ProInsertWS(charSetId, table, record, {});
        // Only the records of this batch are handed over for the check, so an error is looked for
        // among the rows that were just sent.
        written(connection, table, part, [&] { return connection.run(statements.join(u'\n')); });
    }
}

int TZyQuery::proUpdate(const QString& charSetId, const QString& table, const TDualList& record, const QString& key,
                        const QString& yearCondition) {
    // An empty text means that the record has no key item; then nothing runs and the answer is 0
    // rows.
    const QString sql = proUpdateWS(charSetId, table, record, key, yearCondition);
    return sql.isEmpty() ? 0 : written(database(), table, {&record, 1}, [&] { return RunSQL(sql); });
}

int TZyQuery::ProDelete(const QString& table, const TDualList& record, const QString& key) {
    const QString sql = ProDeleteWS(table, record, key);
    return sql.isEmpty() ? 0 : RunSQL(sql);
}
