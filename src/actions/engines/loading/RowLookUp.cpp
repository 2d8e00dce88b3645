/*
 * Builds one SQL statement from the keys of a grid's rows, then answers row by row from the
 * records it brought. The keys are gathered in the constructor, while each later call reads the
 * row's key cell again, so a key entered in between may find nothing. Both steps go through the
 * same spellings, or the statement would leave out what the rows ask for.
 */
#include "actions/engines/loading/RowLookUp.h"

#include "actions/engines/rows/BulkWrite.h"
#include "toolkit/values/Texts.h"

#include <set>

namespace {

constexpr size_t mostNamedKeys = 400;

// How the table may have written a key. Numbers go in quotes too: a column of texts takes no bare one.
QStringList spellings(const QString& key, bool numeric, bool findsKeyless) {
    if (key.isEmpty()) return findsKeyless ? QStringList{key} : QStringList();
    if (!numeric) return {key};
    const std::optional<Amount> number = Amount::parse(key);
    if (!number) return {};
    // "007" gives "007" and "7". The key as it stands comes first, and keyOf() takes the first
    // spelling that has records.
    return {key, number->text()};
}

QString keyCondition(const GridTable& rows, const Column& key, const LookUp& lookUp) {
    std::set<QString> keys;
    for (const int row : rows.dataRows()) {
        for (const QString& spelling : spellings(key.text(row), lookUp.numericKey, lookUp.findsKeyless))
            keys.insert(spelling);
        // Past the limit the keys no longer narrow the statement; only the look-up's own condition
        // still does.
        if (keys.size() > mostNamedKeys) return QStringLiteral("1=1");
    }
    QStringList values;
    for (const QString& value : keys) values << sql("%u", value);
    // Without any key, "1=2" keeps the statement valid and brings no record, whereas an empty In
    // () is a syntax error.
    return keys.empty() ? QStringLiteral("1=2") : sql("%c In (%c)", lookUp.keyField, values.join(u','));
}

QString statementOf(const GridTable& rows, const Column& key, const LookUp& lookUp) {
    // The brackets around the condition keep an Or in it from bypassing the keys.
    return sql("Select %c As LookUpKey, %c From %c Where %c And (%c)%c%c", lookUp.keyField, lookUp.fields, lookUp.table,
               keyCondition(rows, key, lookUp), conditionOrAll(lookUp.condition),
               lookUp.grouped ? sql(" Group By %c", lookUp.keyField) : QString(),
               lookUp.order.isEmpty() ? QString() : sql(" Order By %c", lookUp.order));
}

}  // namespace

RowLookUp::RowLookUp(const GridTable& rows, const Column& key, const LookUp& lookUp)
    : m_key(key),
      m_numericKey(lookUp.numericKey),
      m_findsKeyless(lookUp.findsKeyless),
      m_records(statementOf(rows, key, lookUp), u"LookUpKey", lookUp.connection) {}

std::optional<QString> RowLookUp::keyOf(int row) {
    for (const QString& spelling : spellings(m_key.text(row), m_numericKey, m_findsKeyless))
        if (m_records.first(spelling)) return spelling;
    return {};
}

const TZyQuery* RowLookUp::first(int row) {
    const auto key = keyOf(row);
    return key ? m_records.first(*key) : nullptr;
}

void copyLookedUpFields(GridTable& rows, const Column& key, LookUp lookUp, const QStringList& fields) {
    lookUp.fields = fields.join(u',');
    RowLookUp records(rows, key, lookUp);
    std::vector<Column> targets;
    for (const QString& field : fields) targets.push_back(Column::byField(rows, field));
    const BulkWrite writing(rows);
    // Column 0 of a record is LookUpKey, so the fields start at 1, in the order in which they were
    // joined above.
    for (const int row : rows.dataRows())
        if (const TZyQuery* record = records.first(row))
            for (int field = 1; const Column& target : targets) target.set(row, record->text(field++));
}

QString conditionOrAll(const QString& condition) {
    return condition.trimmed().isEmpty() ? QStringLiteral("1=1") : condition;
}
