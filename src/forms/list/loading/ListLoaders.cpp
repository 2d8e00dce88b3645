/*
 * Loads the records of a list, either straight into its grid (FillGridSql) or into its memory rows
 * (FillRDataSql). Both send their statement through readRecords, which asks the source for the
 * needed fields alone where the statement allows it. StartLine counts the rows that stand before
 * the records, so record n, counted from 0, belongs to row n + StartLine + 1. noteWhetherEmpty
 * keeps the list's own state and the shared filter state in step.
 */
#include "forms/list/loading/ListLoaders.h"

#include "catalog/SourceQueries.h"
#include "forms/list/ListRows.h"
#include "forms/list/loading/CalculatedColumns.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

#include <QRegularExpression>

namespace {

// Tells which columns take their value from a record; one without a field name has nothing to ask
// the query for.
bool isStored(const TZyColumn& column) {
    return (column.FieldKind == fkData || column.FieldKind == fkInternalCalc) && !column.FieldName.trimmed().isEmpty();
}

// A view has many more columns than a list shows, and reading them is most of a load's time.
QString withOnly(QStringList fields, const QString& table, const QString& statement) {
    static const QRegularExpression plainName(R"(^[\w.\[\]]+\z)");
    const QString all = QStringLiteral("Select * From %1 ").arg(table);
    // The statement stays as it is unless it begins exactly with "Select * From", the table and a
    // space. A table that is more than a plain name, such as a subquery, is left alone too. In a
    // Union the other branches would keep their full set of columns, and the counts would no
    // longer match.
    if (fields.isEmpty() || !statement.startsWith(all) || !plainName.match(table.trimmed()).hasMatch() ||
        statement.contains(u"Union", Qt::CaseInsensitive))
        return statement;
    QStringList names;
    // Two columns may show the same field; SQL names are compared without regard to case, so it is
    // asked for once.
    for (const QString& field : fields)
        if (const QString name = sql("%i", field.trimmed()); !names.contains(name, Qt::CaseInsensitive)) names << name;
    return sql("Select %c From %c %c", names.join(u','), table, statement.mid(all.size()));
}

TZyQuery readRecords(const ListCall& call, const QString& statement, const QStringList& fields) {
    // The state keeps the statement as it was given, before the fields are narrowed.
    call.state.SqlCommandRam = statement;
    TZyQuery query = sourceQuery(call.form);
    query.ExecSQL(withOnly(fields, call.form.TableName, statement));
    return query;
}

// A gauge, for loads that take longer than a moment.
template <class Write>
void forEachRecord(int count, Write write) {
    constexpr int stride = 20'000;
    std::optional<WaitBoxGuard> waiting;
    // Up to 20,000 records no gauge appears. With 45,000 it moves at records 0, 20,000 and 40,000.
    if (count > stride) waiting.emplace(count);
    for (int record = 0; record < count; ++record) {
        if (waiting && record % stride == 0) StepWaitBox(record);
        write(record);
    }
}

}  // namespace

TZyQuery sourceQuery(const TFormInfo& form) {
    return TZyQuery(GetSourceQuery(form.SourceType).connection());
}

void noteWhetherEmpty(ListState& state, bool empty) {
    state.TableIsEmpty = empty;
    filterState().ListTableEmptyFlag = empty;
}

// Field names are looked up here once, not again for each record. The bindings point at the grid's
// columns, so none may be added or removed while the writer is in use.
RecordWriter::RecordWriter(GridTable& grid, const TZyQuery& query)
    : m_grid(grid), m_records(query.rows()), m_tick(grid.fieldIndex(u"Selected")) {
    for (int index = 1; index < grid.columnCount(); ++index)
        if (const TZyColumn& column = grid.column(index); isStored(column))
            m_bindings.push_back({&column, query.fieldIndex(column.FieldName.trimmed())});
}

void RecordWriter::write(int record, int row) {
    m_grid.setRowState(row, {});
    m_grid.setShown(m_tick, row, {});
    for (Binding& binding : m_bindings) {
        const TZyColumn& column = *binding.column;
        QString text = m_records.text(record, binding.field).trimmed();
        // A true value, "-" and "*" all become "-", the sign for a tick; anything else becomes
        // empty.
        if (column.ColumnType == EtBoolean)
            text = isTrue(text) || text == u"-" || text == u"*" ? QStringLiteral("-") : QString();
        else if (column.isDate())
            text = NormalizeMaskedDateText(text);
        if (text != binding.last) binding.last = std::move(text);  // equal neighbours share one text
        if (column.isCombo())
            m_grid.setCell(column.index(), row, binding.last);
        else
            m_grid.setShown(column.index(), row, binding.last);
    }
}

bool FillGridSql(const ListCall& call, const QString& statement) {
    GridTable& grid = call.grid();
    QStringList fields;
    for (int index = 1; index < grid.columnCount(); ++index)
        if (isStored(grid.column(index))) fields << grid.column(index).FieldName;
    // The query runs before the old rows are dropped, so an error thrown by it leaves them in
    // place.
    const TZyQuery query = readRecords(call, statement, fields);
    RecordWriter writer(grid, query);

    call.list.rowsReplaced();
    if (query.recordCount() == 0) emptyGrid(grid);
    const BulkWrite writing(grid);
    // With 3 rows brought forward and 10 records the grid gets 14 rows, title included; record 0
    // lands in row 4 and record 9 in row 13.
    const int before = call.state.StartLine = writeBroughtForward(call, grid);
    noteWhetherEmpty(call.state, query.recordCount() + before == 0);
    if (call.state.TableIsEmpty) return false;
    grid.setRowCount(query.recordCount() + before + 1);
    forEachRecord(query.recordCount(), [&](int record) { writer.write(record, record + before + 1); });
    return true;
}

bool FillRDataSql(const ListCall& call, const QString& statement) {
    ListState& state = call.state;
    TRamTable& rows = call.memory();
    // Appending keeps the rows already in memory and counts them as the start; otherwise the table
    // is set up anew from the grid.
    if (filterState().AppendLoadFlag == u"1") {
        state.StartLine = dataRows(rows);
    } else {
        rows.Assign(call.grid());
        state.StartLine = writeBroughtForward(call, rows);
    }
    noteWhetherEmpty(state, state.StartLine == 0);
    // Without RamDataFlag no query runs, and the result is true even though no record was read.
    if (!state.RamDataFlag) return true;

    MemoryRowWriter writer(call.grid(), rows, state.FlagTaraz);
    const TZyQuery query = readRecords(call, statement, writer.fields());
    // Binding has to wait for the query, while fields() is needed to build it.
    writer.bind(query);
    rows.setRowCount(query.recordCount() + state.StartLine + 1);
    forEachRecord(query.recordCount(), [&](int record) { writer.write(record, record + state.StartLine + 1); });
    // Counts again now that the records are written. Rows brought forward make the table non-empty
    // even when no record came and the result is false.
    noteWhetherEmpty(state, dataRows(rows) == 0);
    return query.recordCount() > 0;
}
