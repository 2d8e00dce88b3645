#include "forms/list/engines/ListLoaders.h"

#include "actions/engines/loading/CalculatedColumns.h"
#include "actions/engines/loading/SelectClauses.h"
#include "forms/list/ListRows.h"
#include "session/Session.h"

namespace {

TZyQuery readRecords(const ListCall& call, const QString& statement, const QStringList& fields) {
    call.state.SqlCommandRam = statement;
    TZyQuery query = sourceQuery(call.form);
    query.ExecSQL(withOnly(fields, call.form.TableName, statement));
    return query;
}

}  // namespace

void noteWhetherEmpty(ListState& state, bool empty) {
    state.TableIsEmpty = empty;
    scriptState().ListTableEmptyFlag = empty;
}

bool FillGridSql(const ListCall& call, const QString& statement) {
    GridTable& grid = call.grid();
    const TZyQuery query = readRecords(call, statement, storedFields(grid));
    RecordWriter writer(grid, query);

    call.list.rowsReplaced();
    if (query.recordCount() == 0) emptyGrid(grid);
    const BulkWrite writing(grid);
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
    if (state.appendsRows) {
        state.StartLine = dataRowCount(rows);
    } else {
        rows.Assign(call.grid());
        state.StartLine = writeBroughtForward(call, rows);
    }
    noteWhetherEmpty(state, state.StartLine == 0);
    if (!state.RamDataFlag) return true;

    const bool rounds = call.list.rules().profile != In::TabbedList;
    MemoryRowWriter writer(call.grid(), rows, {.rowsAreTotals = state.FlagTaraz, .rounds = rounds});
    const TZyQuery query = readRecords(call, statement, writer.fields());
    writer.bind(query);
    rows.setRowCount(query.recordCount() + state.StartLine + 1);
    forEachRecord(query.recordCount(), [&](int record) { writer.write(record, record + state.StartLine + 1); });
    noteWhetherEmpty(state, dataRowCount(rows) == 0);
    return query.recordCount() > 0;
}
