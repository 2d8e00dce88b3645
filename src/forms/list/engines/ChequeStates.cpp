// Lists of cheques in one state, a row a cheque.
#include "actions/engines/accounts/LastMovements.h"
#include "forms/list/ListRows.h"
#include "forms/list/engines/ListLoaders.h"

// The statement brings the movements, and lastMovements picks the numbers of the records to show.
// Their order in that list becomes the order of the rows.
bool FillGridLastState(const ListCall& call, const QString& statement) {
    ListState& state = call.state;
    // No row is brought forward here, so a count left by an earlier load mustn't remain.
    state.StartLine = 0;
    state.SqlCommandRam = statement;
    TZyQuery query = sourceQuery(call.form);
    query.ExecSQL(statement);
    const std::vector<int> listed = lastMovements(query, {.state = state.SqlAx,
                                                          .issued = state.FillGridPChk,
                                                          .placeField = state.SqlAxLastField,
                                                          .place = state.SqlAxLast,
                                                          .duesByWorkingDate = call.list.rules().duesByWorkingDate,
                                                          .bankIsParentItself = call.list.rules().bankIsParentItself});

    GridTable& grid = call.grid();
    RecordWriter writer(grid, query);
    // Comes before the check for emptiness, so the list is told of the change even when the grid
    // ends up empty.
    call.list.rowsReplaced();
    noteWhetherEmpty(state, listed.empty());
    if (listed.empty()) return emptyGrid(grid), false;
    const BulkWrite writing(grid);
    // Row 0 isn't a data row: three cheques need four rows, and places 0 to 2 go to rows 1 to 3.
    grid.setRowCount(int(listed.size()) + 1);
    for (size_t place = 0; place < listed.size(); ++place) writer.write(listed[place], int(place) + 1);
    return true;
}
