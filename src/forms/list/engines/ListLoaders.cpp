/*
 * Runs a list's statement and puts its records into the grid or the memory table. Except for
 * cheques and appended rows, the rows brought forward come first; StartLine holds their number,
 * and the records follow them. Each loader also records whether the list is empty, both in its
 * state and for scripts.
 */
#include "forms/list/engines/ListLoaders.h"

#include "forms/list/ListRows.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

#include <QRegularExpression>

namespace {

// Gives the currency a condition asks for, with doubled quotes made single, or an empty text if it
// names none.
QString currencyOf(const QString& condition) {
    static const QRegularExpression named(R"(\[?ExchangeName\]?\s*=\s*N?'((?:[^']|'')*)')",
                                          QRegularExpression::CaseInsensitiveOption);
    return named.match(condition).captured(1).replace(QLatin1String("''"), QLatin1String("'"));
}

// Returns how many rows were written, which the loaders keep as StartLine. The currency narrows
// these rows only if Flag2HereAfg is 1 and RDataBreak is set.
int bringForward(const ListCall& call, GridTable& rows) {
    ListState& state = call.state;
    QStringList narrowedBy{state.ownCondition, state.SqlCommandFilterP};
    if (state.Flag2HereAfg == 1 && state.RDataBreak)
        narrowedBy << sql("ExchangeName=%u", currencyOf(state.SqlCommandFilter));
    return writeForwardRows(rows, forwardRows(state, call.form, {.narrowedBy = narrowedBy}));
}

}  // namespace

void noteWhetherEmpty(ListState& state, bool empty) {
    state.TableIsEmpty = empty;
    scriptState().ListTableEmptyFlag = empty;
}

bool FillGridSql(const ListCall& call, const QString& statement) {
    ListState& state = call.state;
    GridTable& grid = call.grid();
    const TZyQuery query = readRecords(state, call.form, statement, storedFields(grid));
    RecordWriter writer(grid, query);

    call.list.rowsReplaced();
    // Only the records are missing here; rows brought forward may still be written afterwards.
    if (query.recordCount() == 0) emptyGrid(grid);
    const BulkWrite writing(grid);
    state.StartLine = bringForward(call, grid);
    // Rows brought forward count too: with one of them and no records the list isn't empty. With
    // two, the records begin at row 3.
    noteWhetherEmpty(state, query.recordCount() + state.StartLine == 0);
    if (!state.TableIsEmpty) writer.showAll(state.StartLine + 1);
    return !state.TableIsEmpty;
}

bool FillRDataSql(const ListCall& call, const QString& statement) {
    ListState& state = call.state;
    TRamTable& rows = call.memory();
    // Appending keeps the rows already there and brings nothing forward; StartLine is then the
    // number of those rows.
    if (state.appendsRows) {
        state.StartLine = dataRowCount(rows);
    } else {
        rows.Assign(call.grid());
        state.StartLine = bringForward(call, rows);
    }
    // A first answer, needed because the load may end at the next line without reading records. It
    // is replaced once they are loaded.
    noteWhetherEmpty(state, state.StartLine == 0);
    if (!state.RamDataFlag) return true;

    const bool rounds = call.list.rules().profile != In::TabbedList;
    const int count =
        loadMemoryRows(state, call.form, statement, rows, {.rowsAreTotals = state.FlagTaraz, .rounds = rounds});
    noteWhetherEmpty(state, dataRowCount(rows) == 0);
    // Answers for the records alone, whereas TableIsEmpty also takes in rows that stood there
    // before them.
    return count > 0;
}

// Of cheques in one state, a row a cheque.
bool FillGridLastState(const ListCall& call, const QString& statement) {
    // The rules of the list are copied into state.cheques before lastMovements reads them.
    ListState& state = call.state;
    state.StartLine = 0;
    state.cheques.duesByWorkingDate = call.list.rules().duesByWorkingDate;
    state.cheques.bankIsParentItself = call.list.rules().bankIsParentItself;
    TZyQuery query = readRecords(state, call.form, statement);
    const std::vector<int> listed = lastMovements(query, state.cheques);

    GridTable& grid = call.grid();
    RecordWriter writer(grid, query);
    call.list.rowsReplaced();
    noteWhetherEmpty(state, listed.empty());
    if (listed.empty()) return emptyGrid(grid), false;
    const BulkWrite writing(grid);
    // A place counts through the chosen cheques, and listed turns it into the number of the record
    // to write.
    writeRecords(state, grid, int(listed.size()),
                 [&](int place, int row) { writer.write(listed[size_t(place)], row); });
    return true;
}
