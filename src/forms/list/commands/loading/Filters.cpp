// The filters beside the one that starts a report: free conditions for the next load, one over the rows on show, and
// one that loads a list group by group.
#include "actions/Command.h"
#include "forms/list/ListRows.h"
#include "forms/list/engines/ListLoaders.h"
#include "forms/list/engines/ListStatement.h"
#include "pickers/filter/FilterView.h"
#include "session/Services.h"
#include "session/Session.h"

#include <QScopedValueRollback>

namespace {

// Cancelling gives no value, which empties the condition of an earlier call and stops the script.
// An empty condition that was accepted is still a value, so the script goes on without a limit.
void askFreeConditions(ListCall& call) {
    const auto condition = frmFilterView().ShowAdvancedFilter(call.grid(), call.form.ObjectId);
    call.state.SqlCommandFilterP = condition.value_or(QString());
    scriptState().ListActionsEnabled = condition.has_value();
}

// Answers the row behind the last one written.
int loadGroup(const ListCall& call, const QString& condition, const QString& extra, int row) {
    // Each group gets a query of its own, limited by the group's condition together with the extra
    // one that all groups share.
    TZyQuery query = sourceQuery(call.form);
    const int count = query.ExecSQL(listStatement(call, {condition, extra}));
    // A group without records leaves the next row where it was, so there are no gaps between
    // groups.
    if (count == 0) return row;
    const BulkWrite writing(call.grid());
    // Row 0 holds the titles, so the count is one more than the last data row. From row 1, five
    // records need 6 rows and fill 1 to 5; the answer 6 is where the next group starts, and three
    // more records make it 9.
    call.grid().setRowCount(row + count);
    RecordWriter writer(call.grid(), query);
    for (int record = 0; record < count; ++record) writer.write(record, row + record);
    return row + count;
}

// Asks for the groups first and touches the grid only after that. Then each condition is loaded
// behind the rows of the one before, with the next free row passed from call to call.
void loadByGroups(ListCall& call) {
    const QString found = QStringLiteral("Variable.SetFlag");
    const QString extra = call.form.ExpandSqlText(call.p3, true).trimmed();
    const auto groups =
        frmFilterView().ShowSimpleFilter({.form = call.form,
                                          .grid = call.grid(),
                                          .title = call.state.FirstCaption.section(u'+', 0, 0).trimmed(),
                                          .fromDefaults = call.form.ObjectId != call.state.LastObjectID,
                                          .groups = {.table = call.p1, .field = call.p2}});
    // Set before the check for a cancelled filter, so that the script finds "0" then too, and not
    // the answer of an earlier run.
    call.setValue(found, QStringLiteral("0"));
    // Cancelled: the rows on show and the title values stay as they are.
    if (!groups) return;
    // The old rows go once, before the loop. loadGroup only appends, so emptying the grid there
    // would lose the groups already loaded.
    call.list.rowsReplaced();
    emptyGrid(call.grid());
    call.state.titleValues = call.form.filter.words;
    const WaitBoxGuard waiting(int(groups->size()));
    int row = 1;
    for (int group = 0; const QString& condition : *groups) {
        StepWaitBox(group++);
        row = loadGroup(call, condition, extra, row);
    }
    // The row leaves 1 only when some group had records, so this gives "1" if anything was loaded
    // and "0" if every group was empty.
    call.setValue(found, QString::number(row > 1));
}

}  // namespace

extern const Commands listFilterCommands = {
    {"Filter", In::Lists, "", "Asks for free conditions that narrow the next load; stops the script when cancelled",
     askFreeConditions},
    {"SShowFilter", In::Lists, "", "Asks for conditions and hides the rows on show that don't meet them",
     [](ListCall& call) { call.state.rowFilter.ShowForm(call.grid()); }},
    {"ShowGroupFilter", In::PlainLists, "table; field; condition",
     "Asks the filter with a choice of the field's values, and loads the rows of one after the other", loadByGroups,
     threePacked},
};
