/*
 * Fills a grid from a query, one row for each record, and sends changes and deletions back through
 * the same query. The link between the two is m_records, which maps a row's lasting id to the
 * record's number, so a row finds its record after sorting. Methods that read or write a record go
 * through recordAt(), which moves the query to it first. The ticks live in the grid alone and
 * steer which rows a script visits.
 */
#include "forms/list/tabbed/RecordGrid.h"

#include "actions/engines/rows/TickPass.h"
#include "forms/list/ListRows.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr int tickColumn = 1;

}  // namespace

void RecordGrid::open(sqlserver::Connection* connection, const QString& statement) {
    clear();
    m_query.setConnection(connection);
    const int records = m_query.ExecSQL(statement);
    for (int index = 1; index < m_grid.columnCount(); ++index) {
        TZyColumn& column = m_grid.column(index);
        // Calculated columns and those that the statement lacks get no binding, so show() leaves
        // them alone.
        if (column.FieldKind == fkCalculated || !has(column.FieldName.trimmed())) continue;
        m_bindings.push_back({index, m_query.fieldIndex(column.FieldName.trimmed())});
        column.ReadOnly = true;
    }
    const BulkWrite writing(m_grid);
    // One row for the titles and at least one below: 3 records make 4 rows, none makes 2. The
    // blank row gets no entry in m_records, so count() is still 0.
    m_grid.setRowCount(std::max(records, 1) + 1);
    for (int record = 1; record <= records; ++record) {
        m_records.insert(m_grid.rowId(record), record);
        show(record, record);
    }
    m_grid.placeCursor(m_grid.currentCol(), 1);
}

void RecordGrid::close() {
    m_query.close();
    m_bindings.clear();
    m_records.clear();
}

void RecordGrid::clear() {
    close();
    emptyGrid(m_grid);
}

void RecordGrid::show(int record, int row) {
    for (const auto [index, field] : m_bindings) {
        const TZyColumn& column = m_grid.column(index);
        // Records count from 1, but the rows of the result set from 0.
        QString text = m_query.rows().text(record - 1, field).trimmed();
        if (column.ColumnType == EtBoolean)
            text = isTrue(text) ? QStringLiteral("-") : QString();
        else if (column.isDate())
            text = NormalizeMaskedDateText(text);
        m_grid.setCell(index, row, text);
    }
}

void RecordGrid::goTo(int row) {
    m_grid.placeCursor(m_grid.currentCol(), std::clamp(row, 1, std::max(count(), 1)));
}

QString RecordGrid::numberOfRecord() {
    const int field = identityField();
    return count() == 0 || field < 0 ? QString() : record().text(field);
}

int RecordGrid::rowOf(const QString& numberOfRecord, int otherwise) {
    const int field = identityField();
    if (numberOfRecord.isEmpty() || field < 0) return otherwise;
    // The search moves the query from record to record. Call record() afterwards to be on the
    // current one again.
    for (int row = 1; row <= count(); ++row)
        if (recordAt(row).text(field) == numberOfRecord) return row;
    return otherwise;
}

int RecordGrid::identityField() const {
    const sqlserver::ResultSet& records = m_query.rows();
    for (int field = 0; field < records.columnCount(); ++field)
        if (records.column(field).identity) return field;
    return -1;
}

TZyQuery& RecordGrid::recordAt(int row) {
    if (row >= 1 && row < m_grid.rowCount())
        if (const int number = m_records.value(m_grid.rowId(row))) m_query.setRecNo(number);
    return m_query;
}

TZyQuery& RecordGrid::record() {
    return recordAt(row());
}

QString RecordGrid::textAt(int row, QStringView field) {
    return count() == 0 ? QString() : recordAt(row).text(field.trimmed());
}

qint64 RecordGrid::number(QStringView field) {
    return CleanTextToInt64(text(field));
}

void RecordGrid::setAt(int row, const FieldTexts& values) {
    if (count() == 0 || values.isEmpty()) return;
    TZyQuery& query = recordAt(row);
    query.edit();
    // All fields go in one post. If one fails, the edit is cancelled and the error passed on
    // before show() runs, so the grid keeps the old texts.
    try {
        for (const auto& [field, value] : values) query.setField(field.trimmed(), value);
        query.post();
    } catch (...) {
        query.cancel();
        throw;
    }
    show(query.recNo(), row);
}

void RecordGrid::remove() {
    if (count() == 0) return;
    const int at = row();
    // The record goes first: if that throws, the grid and m_records are still whole. The id must
    // be taken before DelRow1(), after which another row may stand at this place.
    record().deleteRecord();
    const int gone = m_records.take(m_grid.rowId(at));
    // Later records move up by one. With record 2 of 4 gone, 3 and 4 become 2 and 3.
    for (int& number : m_records) number -= number > gone;
    m_grid.DelRow1(at);
    goTo(at);
}

// Bindings are added in rising order of column, so the first one tells whether column 1 shows a
// field.
bool RecordGrid::hasTicks() const {
    return count() > 0 && m_grid.columnCount() > tickColumn &&
           (m_bindings.empty() || m_bindings.front().column != tickColumn);
}

// What the grid's filter hides counts as not ticked, and gets no tick: scripts would work on it unseen.
bool RecordGrid::isTicked(int row) const {
    return hasTicks() && !m_grid.rowState(row).Hidden && !m_grid.cell(tickColumn, row).trimmed().isEmpty();
}

void RecordGrid::tick(int row, bool on) {
    if (hasTicks() && !(on && m_grid.rowState(row).Hidden))
        m_grid.setCell(tickColumn, row, on ? QStringLiteral("-") : QString());
}

std::vector<int> RecordGrid::ticked() const {
    std::vector<int> rows;
    // The menu of an unticked row concerns that row alone, so tickedOrCurrent() then falls back to
    // it.
    if (hasMenuOpen && !isTicked(row())) return rows;
    for (int at = 1; at <= count(); ++at)
        if (isTicked(at)) rows.push_back(at);
    return rows;
}

std::vector<int> RecordGrid::tickedOrCurrent() const {
    std::vector<int> rows = ticked();
    if (rows.empty() && count() > 0) rows.push_back(row());
    return rows;
}

bool RecordGrid::forTicked(const std::function<void(int row)>& visit) {
    const std::vector<int> rows = ticked();
    const int countAtStart = count();
    TickPass pass(m_grid);
    for (const int rowAtStart : rows) {
        // Rows move up by as many as the visits have removed. With 2 and 5 ticked among 6 rows,
        // removing row 2 leaves 5 rows, and the former row 5 is found at 5 - (6 - 5) = 4.
        const int at = rowAtStart - (countAtStart - count());
        if (at < 1 || at > count() || !isTicked(at)) continue;  // a step loaded other rows
        goTo(at);
        visit(at);
    }
    // Tells whether there were ticks at the start, even if each of those rows was passed over
    // since.
    return !rows.empty();
}
