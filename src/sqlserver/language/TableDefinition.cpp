/*
 * Reads a table's columns and keys from SQLite, turns them back into a CREATE TABLE text, and
 * swaps a table for one of a changed shape. read() yields a definition that a caller can edit;
 * createText() writes it out, and replace() builds the new table from it, moves the rows over and
 * restores indexes and triggers. An identity column is written as SQLite's INTEGER PRIMARY KEY
 * AUTOINCREMENT, which shapes how the keys are written as well.
 */
#include "sqlserver/language/TableDefinition.h"

#include "sqlserver/engine/Functions.h"
#include "sqlserver/engine/SqliteError.h"

#include <QRegularExpression>

#include <sqlite3.h>

namespace sqlserver {
namespace {

QString quotedList(const QStringList& names) {
    QStringList result;
    for (const QString& name : names) result += quoted(name);
    return result.join(u',');
}

// The indexes SQLite makes for keys have no sql text; they are left out because createText()
// brings them back with the keys.
QStringList statementsOf(Engine& engine, const TableInfo& table) {
    Statement rows = engine.prepare(
        QStringLiteral(
            "SELECT sql FROM %1.sqlite_master WHERE tbl_name = ?1 AND type IN ('index', 'trigger') AND sql IS NOT NULL")
            .arg(quoted(table.schema)));
    rows.bind(1, table.name);
    QStringList result;
    while (rows.step()) result += rows.text(0);
    return result;
}

}  // namespace

// A column without a declared type, such as a computed one, gets a type by its kind. The list is
// indexed by the enum, so its order has to follow that of Type.
QString storableType(const Column& column) {
    if (!column.declaredType.isEmpty()) return column.declaredType;
    static const QString types[] = {QStringLiteral("nvarchar(max)"), QStringLiteral("int"),
                                    QStringLiteral("float"),         QStringLiteral("bit"),
                                    QStringLiteral("datetime"),      QStringLiteral("image")};
    return types[int(column.type)];
}

QString TableDefinition::Field::text() const {
    // This form is complete in itself: the declared type, NOT NULL and DEFAULT are not written for
    // an identity.
    if (identity) return quoted(name) + QStringLiteral(" INTEGER PRIMARY KEY AUTOINCREMENT");
    // SQLite reads numbers only in a type's brackets.
    QString result = quoted(name) + u' ' + QString(type).replace(QStringLiteral("max"), QStringLiteral("-1"));
    // Only types that parse as text get the collation; a type that does not parse is written as it
    // stands.
    const auto declared = parseType(type);
    if (declared && declared->type == Type::Text) result += QStringLiteral(" COLLATE ") + QLatin1String(textCollation);
    if (notNull) result += QStringLiteral(" NOT NULL");
    if (!defaultValue.isEmpty()) result += QStringLiteral(" DEFAULT (") + defaultValue + u')';
    return result;
}

QString TableDefinition::createText(const QString& fullName) const {
    QStringList parts;
    QString identity;
    for (const Field& field : fields) {
        parts += field.text();
        if (field.identity) identity = field.name;
    }
    for (const Key& key : keys) {
        // A key on the identity alone is dropped, since the column's own PRIMARY KEY already
        // covers it. Without an identity the name compared is empty and no key is skipped.
        if (key.columns.size() == 1 && key.columns.front().compare(identity, Qt::CaseInsensitive) == 0) continue;
        // SQLite has one primary key, and the identity is it.
        parts += (key.primary && identity.isEmpty() ? QStringLiteral("PRIMARY KEY(") : QStringLiteral("UNIQUE(")) +
                 quotedList(key.columns) + u')';
    }
    return QStringLiteral("CREATE TABLE ") + fullName + u'(' + parts.join(u',') + u')';
}

TableDefinition TableDefinition::read(Engine& engine, const TableInfo& table) {
    TableDefinition definition;
    Statement rows =
        engine.prepare(QStringLiteral("PRAGMA %1.table_info(%2)").arg(quoted(table.schema), quoted(table.name)));
    // Relies on table.columns having the same columns in the same order as table_info. Field 3 of
    // a row is the NOT NULL flag, field 4 the text of the default.
    for (int i = 0; rows.step(); ++i) {
        const Column& column = table.columns[size_t(i)];
        definition.fields.push_back(
            {column.name, column.declaredType, rows.integer(3) != 0, column.identity, rows.text(4)});
    }
    Statement indexes =
        engine.prepare(QStringLiteral("PRAGMA %1.index_list(%2)").arg(quoted(table.schema), quoted(table.name)));
    while (indexes.step()) {
        // The origin is "pk" for a primary key, "u" for UNIQUE and "c" for CREATE INDEX.
        const QString origin = indexes.text(3);
        if (origin == u"c") continue;  // CREATE INDEX made this index, no key
        Key key;
        key.primary = origin == u"pk";
        Statement columns = engine.prepare(
            QStringLiteral("PRAGMA %1.index_info(%2)").arg(quoted(table.schema), quoted(indexes.text(1))));
        while (columns.step()) key.columns += columns.text(2);
        definition.keys.insert(definition.keys.begin(), std::move(key));  // SQLite lists the last key first
    }
    return definition;
}

// Builds the new table beside the old one, copies the rows, drops the old table and takes over its
// name. It opens no transaction itself, so a caller that wants all or nothing has to hold one.
void TableDefinition::replace(Engine& engine, const TableInfo& table) const {
    const QString schema = quoted(table.schema);
    const QString oldName = table.name;
    const QString newName = table.name + QStringLiteral(" new");
    // Has to be read before the DROP below, which deletes the table's indexes and triggers along
    // with it.
    const QStringList statements = statementsOf(engine, table);
    QStringList kept;
    // Only columns that both shapes share are copied. An added column gets its default, and one
    // that was removed is left behind with the old table.
    for (const Field& field : fields)
        if (table.columnIndex(field.name) >= 0) kept += field.name;
    engine.execute(createText(schema + u'.' + quoted(newName)));
    engine.execute(QStringLiteral("INSERT INTO %1.%2(%3) SELECT %3 FROM %1.%4")
                       .arg(schema, quoted(newName), quotedList(kept), quoted(oldName)));
    engine.execute(QStringLiteral("DROP TABLE %1.%2").arg(schema, quoted(oldName)));
    // Views that name the table stay as they are.
    engine.execute(QStringLiteral("PRAGMA legacy_alter_table=ON"));
    engine.execute(QStringLiteral("ALTER TABLE %1.%2 RENAME TO %3").arg(schema, quoted(newName), quoted(oldName)));
    // The setting belongs to the connection, so it is switched back for the statements that
    // follow.
    engine.execute(QStringLiteral("PRAGMA legacy_alter_table=OFF"));
    for (const QString& statement : statements) {
        // SQLite keeps "CREATE INDEX name …" without the schema, which must stand before the name.
        static const QRegularExpression head(QStringLiteral("^(CREATE\\s+(?:UNIQUE\\s+)?(?:INDEX|TRIGGER)\\s+)"),
                                             QRegularExpression::CaseInsensitiveOption);
        QString text = statement;
        const QRegularExpressionMatch match = head.match(text);
        // For "CREATE INDEX i ON t(a)" the match ends at 13, so the schema and a dot go in just
        // before "i".
        engine.execute(text.insert(match.capturedEnd(1), schema + u'.'));
    }
}

}  // namespace sqlserver
