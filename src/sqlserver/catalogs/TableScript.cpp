/*
 * Builds CREATE TABLE and CREATE INDEX statements from a table's definition and from what SQLite
 * lists about its indexes. For each column, createTableText joins a name, a checked type and a
 * default that plainDefault has unwrapped, and then adds the keys. createIndexTexts reads the
 * indexes through the engine instead, because their order, direction and condition are found
 * there. Whatever doesn't fit the known patterns isn't copied: a type becomes nvarchar(max), a
 * default is dropped, an index is skipped.
 */
#include "sqlserver/catalogs/TableScript.h"

#include "sqlserver/engine/Functions.h"
#include "sqlserver/engine/SqliteError.h"

#include <QRegularExpression>

namespace sqlserver {
namespace {

QString typeText(const QString& declared) {
    // The pattern admits one word with an optional length and scale, such as decimal(18,2) or
    // nvarchar(-1), and parseType must know the word as well. An unlimited length of -1 is then
    // written as max.
    static const QRegularExpression plain(QStringLiteral("^\\w+(\\((-?\\d+|max)(,\\d+)?\\))?$"));
    if (!plain.match(declared).hasMatch() || !parseType(declared)) return u"nvarchar(max)"_qs;
    return QString(declared).replace(u"(-1)"_qs, u"(max)"_qs);
}

QString fieldText(const TableDefinition::Field& field) {
    const QString text = identifier(field.name) + u' ' + typeText(field.type);
    // An identity column is finished here: its key belongs to the column itself, and neither a
    // default nor NULL is written.
    if (field.identity) return text + u" IDENTITY(1,1) PRIMARY KEY"_qs;
    const QString value = plainDefault(field.defaultValue);
    // Whoever relied on a default that is lost could write no row any more.
    const bool needsValue = field.notNull && value.isEmpty() == field.defaultValue.isEmpty();
    // NOT NULL stays if the column had no default or if its default came through. With notNull set
    // and a default that plainDefault answered with an empty text, the column becomes NULL.
    return text + (needsValue ? u" NOT NULL"_qs : u" NULL"_qs) + (value.isEmpty() ? value : u" DEFAULT "_qs + value);
}

// The condition on an index's rows, if it is one of those that this server knows.
std::optional<QString> rowsOf(const QString& index) {
    // Anchored at the end of the index's text, with three possible conditions. The column's name
    // is captured with its quotes still doubled, so "a""b" must be turned back into a"b before
    // identifier() quotes it anew.
    static const QRegularExpression limit(QStringLiteral(" WHERE \"((?:[^\"]|\"\")+)\" (IS NULL|IS NOT NULL|> '')$"));
    const QRegularExpressionMatch match = limit.match(index);
    if (!match.hasMatch()) return {};
    return u" WHERE "_qs + identifier(match.captured(1).replace(u"\"\""_qs, u"\""_qs)) + u' ' + match.captured(2);
}

}  // namespace

// The translator has wrapped it into what the column's type asks for, and will do so again.
QString plainDefault(const QString& value) {
    // Skips any number of opening conversions, captures the plain value, and then lets their
    // further arguments and brackets pass: to_int(5, 'tinyint') gives 5. If the whole text doesn't
    // fit, the capture is empty, and so is the result.
    static const QRegularExpression wrapped(
        QStringLiteral("^(?:(?:to_[a-z]+|date_only|time_only)\\()*"
                       "(NULL|-?\\d+(?:\\.\\d+)?(?:e[+-]?\\d+)?|'(?:[^']|'')*+'|\"(?:getdate|newid)\"\\(\\))"
                       "(?:(?:, (?:-?\\d+|'[a-z]+'))*\\))*$"),
        QRegularExpression::CaseInsensitiveOption);
    QString plain = wrapped.match(value).captured(1);
    // The prefix N marks a Unicode text; without it Transact-SQL would squeeze the characters into
    // a code page.
    if (plain.startsWith(u'\'')) return u'N' + plain;
    return plain.remove(u'"');
}

QString nameList(const QStringList& names) {
    QStringList list;
    for (const QString& name : names) list += identifier(name);
    return list.join(u',');
}

QString createTableText(const QString& name, const TableDefinition& definition) {
    QStringList parts;
    for (const TableDefinition::Field& field : definition.fields) parts += fieldText(field);
    for (const TableDefinition::Key& key : definition.keys)
        parts += (key.primary ? u"PRIMARY KEY (%1)"_qs : u"UNIQUE (%1)"_qs).arg(nameList(key.columns));
    return u"CREATE TABLE "_qs + identifier(name) + u" ("_qs + parts.join(u',') + u')';
}

QStringList createIndexTexts(Engine& engine, const TableInfo& table) {
    const QString schema = literal(table.schema);
    QStringList created;
    // Origin 'c' stands for indexes made by CREATE INDEX. Those that SQLite makes for PRIMARY KEY
    // and UNIQUE are left out, since createTableText writes them as keys.
    Statement indexes = engine.prepare(
        u"SELECT l.name, l.\"unique\", l.partial, m.sql FROM pragma_index_list(%1, %2) l JOIN %3.sqlite_master m "
        "ON m.type = 'index' AND m.name = l.name WHERE l.origin = 'c' AND substr(l.name, 1, 7) <> 'server_' "
        "ORDER BY l.seq DESC"_qs.arg(literal(table.name), schema, quoted(table.schema)));
    while (indexes.step()) {
        const QString name = indexes.text(0), prefix = table.name + u'.';
        // Three outcomes: an empty text for an index on all rows, a WHERE for a known condition,
        // and no value for an unknown one, which makes the index not plain.
        const std::optional<QString> rows = indexes.integer(2) ? rowsOf(indexes.text(3)) : QString();
        QStringList columns;
        bool isPlain = rows.has_value();
        Statement keys = engine.prepare(
            u"SELECT name, \"desc\" FROM pragma_index_xinfo(%1, %2) WHERE key"_qs.arg(literal(name), schema));
        while (keys.step()) {
            // An indexed expression has no column name. One such key rules out the whole index, as
            // an index on the remaining columns would be a different one.
            isPlain = isPlain && !keys.text(0).isEmpty();
            columns += identifier(keys.text(0)) + (keys.integer(1) ? u" DESC"_qs : QString());
        }
        if (!isPlain) continue;
        // Index names are stored with the table in front: "orders.byDate" on the table orders
        // becomes byDate. Reading *rows is allowed here because isPlain began as rows.has_value().
        created += u"CREATE %1INDEX %2 ON %3 (%4)%5"_qs.arg(
            indexes.integer(1) ? u"UNIQUE "_qs : QString(),
            identifier(name.startsWith(prefix) ? name.sliced(prefix.size()) : name), identifier(table.name),
            columns.join(u','), *rows);
    }
    return created;
}

}  // namespace sqlserver
