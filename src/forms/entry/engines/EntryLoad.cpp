/*
 * Fills a data-entry grid with the records of a statement, through one of four loaders that the
 * window's state and the source select. The loaders read their records before they clear any rows,
 * and put the rows brought forward ahead of the records. StartLine in the shared state carries the
 * end of those forward rows from the loader to the closing steps. One loader fills a work table in
 * memory instead of the grid. Totals and the final step follow whichever loader ran.
 */
#include "forms/entry/engines/EntryLoad.h"

#include "actions/engines/rows/BulkWrite.h"
#include "comm/web/RemoteSql.h"
#include "forms/entry/engines/EntryRows.h"
#include "forms/entry/engines/LoadedState.h"
#include "forms/frame/RowsLoading.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

// Marks and computed cells belong to the rows that go, not to those that take their places.
template <class Write>
void replaceRows(const EntryCall& call, const ForwardRows& forward, int count, Write write) {
    GridTable& grid = call.grid();
    // Announced while the old rows are still there; after that the grid is cut down to its header
    // and filled from the top.
    call.entry.rowsReplaced();
    const BulkWrite writing(grid);
    grid.Modify = false;
    grid.setRowCount(1);
    // Must come before the records are written, since they follow the forward rows.
    call.state.StartLine = writeForwardRows(grid, forward);
    noteForwardRows(call, call.state.StartLine);
    writeRecords(call.state, grid, count, write);
    if (grid.rowCount() == 1) grid.setRowCount(2);  // an empty grid keeps a row for typing
}

ForwardRows bringForward(const EntryCall& call, Currencies currencies) {
    return forwardRows(call.state, call.form, {.currencies = currencies, .tagged = false});
}

// Answers how many records there were.
int loadGrid(const EntryCall& call, const QString& statement) {
    const ForwardRows forward = bringForward(call, Currencies::Each);
    noteNewestLine(call);
    const TZyQuery query = readRecords(call.state, call.form, statement, storedFields(call.grid()));
    RecordWriter writer(call.grid(), query);
    // Stands for the case in which nothing is replaced; otherwise replaceRows sets it anew.
    call.state.StartLine = 0;
    // With neither records nor forward rows the grid keeps the rows it has. Forward rows alone are
    // enough to replace them.
    if (query.recordCount() > 0 || !forward.empty())
        replaceRows(call, forward, query.recordCount(), [&](int record, int row) { writer.write(record, row); });
    return query.recordCount();
}

// The service ends each field with "^" and each record with a line break.
QList<QStringList> answeredRecords(QStringView answer, qsizetype fieldCount) {
    QList<QStringList> records;
    for (qsizetype end; (end = answer.indexOf(u'^')) >= 0;) {
        // A record is full by its number of fields, not by the line break: with 2 fields, "a^b^",
        // a line break and "c^d^" give [a, b] and [c, d]. Text behind the last "^" is dropped.
        if (records.isEmpty() || records.last().size() == fieldCount) records.emplace_back();
        records.last() << answer.left(end).toString();
        answer = answer.mid(end + 1);
        if (answer.startsWith(u"\r\n")) answer = answer.mid(2);
    }
    return records;
}

// Ticks and dates come from the record at the same place in the books here, all other cells from the service.
int loadFromService(const EntryCall& call, const QString& statement) {
    GridTable& grid = call.grid();
    // The columns that the service fills, in grid order. A field's place in an answered record is
    // its place in this list, so both orders must agree.
    std::vector<int> answered;
    for (int index = 1; index < grid.columnCount(); ++index)
        if (const TZyColumn& column = grid.column(index);
            isStored(column) && column.ColumnType != EtBoolean && !column.isDate())
            answered.push_back(index);
    const ForwardRows forward = bringForward(call, Currencies::OfFilter);
    const TZyQuery query = readRecords(call.state, call.form, statement, storedFields(grid));
    RecordWriter writer(grid, query);
    const QList<QStringList> records =
        answeredRecords(GetVelmoraWebService().SqlExec(statement), qsizetype(answered.size()));
    // If the service has no column to fill, the local records decide how many rows there are.
    const int count = answered.empty() ? query.recordCount() : int(records.size());
    replaceRows(call, forward, count, [&](int record, int row) {
        // The local record goes first, so that the service's cells overwrite it where both have a
        // value. Rows beyond the local records get only the service's cells.
        if (record < query.recordCount()) writer.write(record, row);
        // A last record that is cut short gives empty texts for its missing fields.
        for (size_t place = 0; place < answered.size(); ++place)
            grid.setCell(answered[place], row, records[record].value(qsizetype(place)));
    });
    return count;
}

int loadWorkTable(const EntryCall& call, const QString& statement) {
    const ForwardRows forward = forwardRows(call.state, call.form, {});
    TRamTable& rows = entryWorkTable();
    // Takes over the grid's layout and then drops all rows but the header. The grid itself isn't
    // changed here.
    rows.Assign(call.grid());
    rows.setRowCount(1);
    call.state.StartLine = writeForwardRows(rows, forward);
    scriptState().ListTableEmptyFlag = 0;
    const int count =
        loadMemoryRows(call.state, call.form, statement, rows, {.sideOfBalance = false, .computesRest = false});
    if (rows.rowCount() == 1) rows.setRowCount(2);
    return count;
}

int loadLatestStates(const EntryCall& call, const QString& statement) {
    TZyQuery query = readRecords(call.state, call.form, statement);
    call.state.StartLine = 0;
    scriptState().ListTableEmptyFlag = query.recordCount() == 0;
    if (query.recordCount() == 0) return 0;
    // Holds places in the query, not records: row after row, the writer is sent to the record that
    // stands at that place.
    const std::vector<int> listed = lastMovements(query, call.state.cheques);
    RecordWriter writer(call.grid(), query);
    replaceRows(call, {}, int(listed.size()), [&](int place, int row) { writer.write(listed[size_t(place)], row); });
    // The number of records read, not of rows shown: 5 records that come down to 2 rows answer 5.
    return query.recordCount();
}

}  // namespace

bool FillSGrid(const EntryCall& call, const QString& condition, LoadedFrom source) {
    EntryState& state = call.state;
    const bool remote = source == LoadedFrom::WebService;
    // Has to be read, and the statement built, before the list is cleared below. A load from the
    // service leaves the list in place.
    const bool showsRecords = state.SelectList.isEmpty();  // false: some cells are computed from the records
    const QString statement = rowsStatement(state, call.form, state.SelectList, {condition});
    if (!remote) state.SelectList.clear();
    call.grid().AdvOptions |= ShowTwoLine;
    // The order is a ranking: the flag for latest states beats the one for the work table, and
    // both beat the source. A load from the service with either flag set therefore doesn't go
    // through loadFromService.
    const auto load = state.FillGridFlag ? loadLatestStates
                      : state.RDataBreak ? loadWorkTable
                      : remote           ? loadFromService
                                         : loadGrid;
    const int count = load(call, statement);
    // Only plain records loaded straight into the grid are noted as stored. Computed cells, or
    // cells from other loaders, needn't match what the books hold.
    if (count > 0 && load == loadGrid && showsRecords) noteStoredRows(call, savableRows(call.grid()));
    // Forward rows don't count as records, so a load that brings only those is never titled.
    const bool titled = count > 0 && state.SubjectTitleView;
    call.grid().updateTotals();
    finishLoad(state, call.form, call.grid(), titled, state.StartLine);
    return titled;
}
