// Commands for the buttons or grids of goods beside the rows of a quick sale, and for the keys that sell one more or
// one less.
#include "actions/Command.h"
#include "actions/Script.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/LastRow.h"
#include "actions/engines/rows/LeaveCell.h"
#include "forms/document/commands/LookUps.h"
#include "forms/document/goods/GoodsPane.h"
#include "forms/document/goods/TouchedItem.h"
#include "forms/document/goods/Weighing.h"
#include "forms/frame/Typist.h"
#include "session/Session.h"

namespace {

void listGroups(Call& call) {
    TZyQuery groups = companyRecords(call.p1);
    GoodsPane::of(call.window).showGroups(groups);
}

void listItems(DocumentCall& call) {
    call.state.ParamVar = call.p3;
    GoodsPane& pane = GoodsPane::of(call.window);
    if (call.p2.trimmed() == u"1") return pane.showItemsOfGroup();
    TZyQuery items = companyRecords(call.p1);
    pane.showItems(items);
}

void changeCount(Call& call) {
    const Column count = Column::byName(call.grid(), call.p1);
    const int row = rowMeant(call.grid());
    call.grid().placeCursor(call.grid().currentCol(), row);
    const Amount one(1), now = count.amount(row);
    const QString step = call.p2.trimmed();
    // A row without a quantity may have goods that are sold by weight. They take what lies on the scale, and not one
    // more.
    if (step == u"U" && count.text(row).isEmpty() &&
        (countTaken(call.grid(), row) != Weighed::Counted || !count.text(row).isEmpty()))
        return;
    if (call.p3 == u"delete" && step == u"D" && now <= one) {
        if (!isUntouched(call.grid(), row)) call.run("DelRow");
        return;
    }
    count.set(row, step == u"U" ? (now + one).text() : step == u"D" ? (now > one ? now - one : one).text() : call.p2);
    call.grid().Modify = true;
}

// Weighs an item only when it comes into its row. If the user passes the cell again, the weighed or typed quantity
// stays.
void weighItem(DocumentCall& call) {
    if (scriptState().ItemChangedFlag != 1) return;
    GridTable& grid = call.grid();
    const Weighed weighed = countTaken(grid, grid.currentRow());
    const TZyColumn* count = grid.ColumnByField(u"FCount");
    if (weighed == Weighed::Awaited && count) goOnIn(grid, count->RealCol(), grid.currentRow());
    if (weighed != Weighed::SameBag) return;
    addUp(call);  // the row may have had an item before, whose amount must leave the totals
    documentFlags().ClearScriptResult = true;
    holdCursorAndStop(call);
}

}  // namespace

extern const Commands documentGoodsCommands = {
    {"FillGridGrp", In::QuickSale, "statement", "Lists the groups of goods beside the rows", listGroups},
    {"FillGridKala", In::QuickSale, "statement; 1: those of the current group; command=parameter$…",
     "Lists items in the grid beside the rows; the commands run after each item that is picked", listItems},
    {"ReplaceCount", In::QuickSale, "column; U: one more, D: one less, else the new value; delete",
     "Changes a quantity of the current row; one less never goes down to 0, but with \"delete\" asks whether the row goes",
     changeCount},
    {"WeighItem", In::QuickSale, "",
     "An item that is sold by weight takes what lies on the scale, while the option CommPort names one", weighItem},
};
