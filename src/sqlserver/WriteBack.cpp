// Writes single rows of a result back into their table. A row is found again by its identity or primary key; the
// embedded server also knows the rows of tables that have neither.
#include "sqlserver/Backend.h"
#include "sqlserver/ResultWriter.h"

namespace sqlserver {
namespace {

// Null and invalid values become NULL, numbers stand bare, and everything else is a quoted Unicode
// literal that the server converts to the column's type.
QString valueText(const QVariant& value) {
    if (!value.isValid() || value.isNull()) return QStringLiteral("NULL");
    switch (value.typeId()) {
        case QMetaType::Bool:
            return value.toBool() ? QStringLiteral("1") : QStringLiteral("0");
        case QMetaType::Int:
        case QMetaType::LongLong:
            return value.toString();
        case QMetaType::Double:
            // Seventeen significant digits bring every double back exactly; 0.1 is written as
            // 0.10000000000000001.
            return QString::number(value.toDouble(), 'g', 17);
        default:
            return unicodeLiteral(value.toString());
    }
}

void requireEditable(const ResultSet& rows) {
    if (!rows.isEditable())
        throw Error(ErrorKind::Unsupported,
                    QStringLiteral("These rows come from more than one table and can't be changed."));
}

// Takes a name such as [shop].dbo.[order lines] apart. The 6 skips ".dbo." and the opening
// bracket, chopped(1) the closing one, and doubled brackets become single again, since
// identifier() and the literals quote anew.
QStringList primaryKey(Connection& connection, const QString& table) {
    const qsizetype owner = table.indexOf(u".dbo.");
    if (owner < 0) return {};  // a temporary table
    const QString name = table.mid(owner + 6).chopped(1).replace(u"]]"_qs, u"]"_qs);
    const QString catalog = table.left(owner).mid(1).chopped(1).replace(u"]]"_qs, u"]"_qs);
    const ResultSet key = connection.select(u"EXEC %1.dbo.sp_pkeys %2, N'dbo', %3"_qs.arg(
        identifier(catalog), unicodeLiteral(name), unicodeLiteral(catalog)));
    QStringList columns;
    for (int row = 0; row < key.rowCount(); ++row) columns += key.text(row, key.columnIndex(u"COLUMN_NAME"));
    return columns;
}

// The columns of the result that name one row of its table.
QList<int> keyOf(Connection& connection, const ResultSet& rows) {
    // An identity names the row alone and saves asking the server for the primary key.
    for (int column = 0; column < rows.columnCount(); ++column)
        if (rows.column(column).identity) return {column};
    QList<int> key;
    for (const QString& name : primaryKey(connection, rows.tableName())) key += rows.columnIndex(name);
    // A key column that the SELECT left out gives -1. Testing only the remaining ones could hit
    // several rows, so the change is refused.
    if (key.isEmpty() || key.contains(-1))
        throw Error(ErrorKind::Unsupported,
                    QStringLiteral("Rows of %1 can't be changed: the table has no key or identity, or it wasn't read.")
                        .arg(rows.tableName()));
    return key;
}

QString byRowId(qint64 id) {
    return QStringLiteral("rowid=%1").arg(id);
}

// `row` -1 has only the values that were `written`.
QString byKey(const QList<int>& key, const ResultSet& rows, int row, const FieldValues& written = {}) {
    QStringList tests;
    for (const int column : key) {
        QVariant value = row < 0 ? QVariant() : QVariant(rows.text(row, column));
        // A value just written wins over the one in the result, which is still the old one.
        for (const auto& [name, newValue] : written)
            if (rows.columnIndex(name) == column) value = newValue;
        tests += identifier(rows.column(column).name) + u'=' + valueText(value);
    }
    return tests.join(u" AND ");
}

// Defaults, identities and triggers may have written more than was asked for.
void readAgain(Connection& connection, ResultSet& rows, int row, const QString& condition) {
    const ResultSet fresh = connection.select(u"SELECT * FROM "_qs + rows.tableName() + u" WHERE "_qs + condition);
    // A row that can't be found again keeps what the result has.
    if (fresh.rowCount() == 0) return;
    ResultWriter writer(rows);
    for (int column = 0; column < rows.columnCount(); ++column) {
        const int source = fresh.columnIndex(rows.column(column).name);
        // Columns are matched by name, because the result may have fewer than the table or another
        // order. One that the table doesn't have keeps its text.
        if (source < 0) continue;
        if (fresh.isNull(0, source))
            writer.setNull(row, column);
        else
            writer.setText(row, column, fresh.text(0, source).toUtf8().toStdString());
    }
}

}  // namespace

void Connection::updateRow(ResultSet& rows, int row, const FieldValues& values) {
    requireEditable(rows);
    if (values.isEmpty()) return;
    // With row ids the key stays empty, which below means: find the row by its id.
    const QList<int> key = m_server.backend().hasRowIds() ? QList<int>() : keyOf(*this, rows);
    const QString before = key.isEmpty() ? byRowId(rows.rowId(row)) : byKey(key, rows, row);
    QStringList assignments;
    for (const auto& [name, value] : values) assignments += identifier(name) + u'=' + valueText(value);
    const QString update = u"UPDATE %1 SET %2 WHERE %3"_qs.arg(rows.tableName(), assignments.join(u','), before);
    // No row with this id or key is left, so nothing was written and the result stays as it was.
    if (run(update).rowsAffected == 0)
        throw Error(ErrorKind::Constraint,
                    QStringLiteral("The row of %1 was deleted meanwhile.").arg(rows.tableName()));
    // The update may have changed the key itself: if A became B, the row was found by A but must
    // be read again by B.
    readAgain(*this, rows, row, key.isEmpty() ? before : byKey(key, rows, row, values));
}

// Inserts first and adds the row to the result only afterwards, so a refused INSERT leaves the
// result alone. The new row is all null until readAgain fills it.
void Connection::appendRow(ResultSet& rows, const FieldValues& values) {
    requireEditable(rows);
    const Backend& backend = m_server.backend();
    const QList<int> key = backend.hasRowIds() ? QList<int>() : keyOf(*this, rows);
    QStringList names, texts;
    for (const auto& [name, value] : values) {
        names += identifier(name);
        texts += valueText(value);
    }
    // An empty list of columns isn't valid SQL, hence the other form for a row of defaults.
    const QString list = names.isEmpty() ? QStringLiteral(" DEFAULT VALUES")
                                         : QStringLiteral("(%1) VALUES(%2)").arg(names.join(u','), texts.join(u','));
    const qint64 identity = run(u"INSERT INTO "_qs + rows.tableName() + list).identity;
    // Asked before any other statement runs, as it concerns the last insert.
    const qint64 id = backend.insertedRowId();
    FieldValues written = values;
    // The server drew the identity, so `values` lacks it. Without it the condition would be
    // "=NULL", which no row meets.
    if (!key.isEmpty() && rows.column(key.first()).identity) written.append({rows.column(key.first()).name, identity});
    ResultWriter(rows).appendRow(id);
    readAgain(*this, rows, rows.rowCount() - 1, key.isEmpty() ? byRowId(id) : byKey(key, rows, -1, written));
}

// The table comes first: if the DELETE throws, the result keeps its row. A row that someone else
// has deleted already leaves the result too, since the affected rows aren't counted.
void Connection::deleteRow(ResultSet& rows, int row) {
    requireEditable(rows);
    const bool hasRowIds = m_server.backend().hasRowIds();
    const QString condition = hasRowIds ? byRowId(rows.rowId(row)) : byKey(keyOf(*this, rows), rows, row);
    run(u"DELETE FROM "_qs + rows.tableName() + u" WHERE "_qs + condition);
    ResultWriter(rows).removeRow(row);
}

}  // namespace sqlserver
