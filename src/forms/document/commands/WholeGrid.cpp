// Commands over document rows: fill a column, fit its sum to a total, change prices, tick or drop rows.
#include "actions/Command.h"
#include "actions/engines/handover/SharedGrid.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/KeepRows.h"
#include "actions/engines/rows/ProposedRow.h"
#include "catalog/formulas/Formula.h"
#include "forms/document/commands/LookUps.h"
#include "session/Prompts.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

// A "." in the second parameter, as in "Top.AnbarColCode", marks a value, which is read once and
// put into every row. Without it the parameter is a column, and each row copies its own cell.
void fillColumn(DocumentCall& call) {
    const Column target = Column::byName(call.grid(), call.p1), source = Column::byName(call.grid(), call.p2);
    const bool isValue = call.p2.contains(u'.');
    const QString value = isValue ? call.value(call.p2) : QString();
    // Names are kept in lower case here, so whoever searches this list must use lower case too.
    call.state.typed.columns << call.p1.toLower();
    for (const int row : call.grid().dataRows()) {
        // Has to be asked before the cell is set, because setting it changes the very row that is
        // judged. The row is remembered by its id, which doesn't depend on its position.
        if (isValue && holdsOnlyProposals(call.grid(), row)) call.state.filledByKey << call.grid().rowId(row);
        target.set(row, isValue ? value : source.text(row));
    }
}

// "a,b" copies b into a. Unlike fillColumn, it records nothing in the call's state.
void copyColumn(Call& call) {
    const Items fields = commaItems(call.p1);
    const Column target = Column::byField(call.grid(), fields[0]), source = Column::byField(call.grid(), fields[1]);
    for (const int row : call.grid().dataRows()) target.set(row, source.text(row));
}

// Adds what the column lacks of the total, the first parameter, to the last row. If that row is empty, the one above it
// takes the difference, since an empty row isn't saved.
void balanceColumn(Call& call) {
    GridTable& grid = call.grid();
    const Column column = Column::byName(grid, call.p2);
    Amount difference = amountOf(call, call.p1);
    // What remains is the total less the column's sum: for 100 and three rows of 30 it is 10, and
    // the last filled row goes from 30 to 40. A sum above the total gives a negative difference
    // and lowers that row.
    for (const int row : grid.dataRows()) difference -= column.amount(row);
    if (difference.isZero()) return;
    int last = grid.rowCount() - 1;
    // Data rows start at 1, so "last > 1" makes sure that a single row is never passed over for
    // the heading. The column's own amount is tested as well, so a row that holds a figure there
    // keeps its place as the last one.
    if (last > 1 && grid.IsEmptyRow(last) && column.amount(last).isZero()) --last;
    column.set(last, (column.amount(last) + difference).text());
    grid.updateTotals();
}

void changePrices(Call& call) {
    static constexpr Phrase title{u"تغییر قیمت در فاکتور", u"Change the prices", u"تغيير الأسعار في الفاتورة"},
        label{u"درصد را وارد نمائید", u"Percentage", u"أدخل النسبة المئوية"},
        noPercentage{u"درصد وارد شده صحیح نمی باشد", u"That is not a percentage", u"النسبة المدخلة غير صحيحة"};
    // Digits typed in Persian or Arabic are turned into Latin ones before they are parsed.
    const QString answer = latinDigits(askValue(title, label)).trimmed();
    const std::optional<Amount> percent = Amount::parse(answer);
    // No answer stops the call silently, while an answer that isn't a number is first explained to
    // the user. No price has been touched in either case.
    if (answer.isEmpty()) return call.stop();
    if (!percent) {
        ShowInfoBox(noPercentage);
        return call.stop();
    }
    GridTable& grid = call.grid();
    const Column price = Column::byField(grid, call.p1);
    for (const int row : grid.dataRows()) {
        if (price.text(row).isEmpty()) continue;  // a price of 0 would make the empty last row count as filled
        // The percentage is added to the row's own price: 10 turns 250 into 275, and -10 turns it
        // into 225. Running the command twice therefore compounds the change.
        const Amount changed = price.amount(row) + price.amount(row) * *percent / Amount(100);
        price.set(row, FormatRoundNumber(WithDecimals, changed.toDouble()));
    }
    grid.Modify = true;
    grid.updateTotals();
}

// Sets the tick of every row anew, so ticks from an earlier run vanish where the text doesn't
// match.
void tickForPrinting(Call& call) {
    const QString key = ResolvePlaceholder(call.p1);
    const Column mark = Column::byField(call.grid(), u"FC20"), tick = Column::byField(call.grid(), u"Selected");
    // This text stands for "nothing to print" until a row matches, and the first match clears it.
    // It must be set before the loop, or it would undo that.
    printState().PrintModeText = QStringLiteral("Print Nashe");
    for (const int row : call.grid().dataRows()) {
        // Without the test for an empty key, every row with an empty FC20 would match.
        const bool matches = !key.isEmpty() && mark.text(row) == key;
        tick.set(row, matches ? QStringLiteral("True") : QString());
        if (matches) printState().PrintModeText.clear();
    }
}

// Where the parameter of "DeletedRow" has the second column, and where "and" or "or", counted from 0. Windows differ in
// this.
struct ItemOrder {
    int secondColumn = 2, join = 4;
};

// The column, its value and the second value stand at 0, 1 and 3 in both orders; only the other
// two places change. With the default order the parameter reads "column,value,second column,second
// value,and", with {4, 2} "column,value,and,second value,second column".
void dropMatchingRows(DocumentCall& call, const ItemOrder& order) {
    const Items items = commaItems(call.p1);
    const RowMatch match{.column = items[0],
                         .value = items[1],
                         .secondColumn = items[order.secondColumn],
                         .secondValue = items[3],
                         .join = items[order.join]};
    // If no row was dropped, the totals still hold.
    if (dropMatching(call.grid(), match) == 0) return;
    call.grid().updateTotals();
}

struct CountedRule {
    bool keepsSurplus = false;  // keeps the rows whose FC1 is above FC2; false: below
};

// Works in two passes: first every row gets its item's stock in the header's store, then keepRows
// thins out the rows. The stock is for display only; the choice rests on FC1 and FC2.
void keepCountDifferences(Call& call, const CountedRule& rule) {
    GridTable& grid = call.grid();
    const Items fields = commaItems(call.p1);
    const auto field = [&](QStringView name) { return Column::byField(grid, name); };
    const Column stock = field(fields[0]), item = field(fields[1]), first = field(u"FC1"), second = field(u"FC2"),
                 count = field(u"FCount"), price = field(u"Fi"), amount = field(u"Price");
    // An empty first row is taken to mean that there are no goods, and the grid stays as it is.
    if (field(u"MaterialCode").text(1).isEmpty()) return;
    const QString store = call.value("Top.AnbarColCode");
    TZyQuery sum = companyQuery();
    for (const int row : grid.dataRows()) {
        sum.ExecSQL(sql("Select Sum(FCountSign) As Mojodi From FactorRowAnMa Where AnbarColCode=%s And MaterialCode=%s",
                        store, item.text(row)));
        stock.set(row, numberText(sum.number(u"Mojodi")));
    }
    // The function both decides on a row and fills it. With FC1 at 7 and FC2 at 10, the default
    // rule keeps the row with a count of 3 and an amount of 3 times its price, while keepsSurplus
    // drops it. Equal counts are dropped under either rule.
    keepRows(grid, [&](int row) {
        const Amount surplus = first.amount(row) - second.amount(row), kept = rule.keepsSurplus ? surplus : -surplus;
        if (kept <= Amount()) return false;
        count.set(row, kept.text());
        amount.set(row, asInvoiced(magnitude(price.amount(row) * kept)).text());
        return true;
    });
    // The grid may have fewer rows now, so the cursor moves to the last one that exists, in the
    // same column.
    grid.placeCursor(grid.currentCol(), grid.rowCount() - 1);
    grid.updateTotals();
}

constexpr const char* dropsRows = "Takes out the rows that hold the value, or with a second column either or both";

}  // namespace

// "DeletedRow" is listed twice because its parameter is ordered differently in In::Document than
// in the other windows. A script moved from one to the other needs its items rearranged.
extern const Commands documentWholeGridCommands = {
    {"SetField", In::Documents, "column; value with a \".\", or column",
     "In every row the column takes the value, or the other column's cell", fillColumn},
    {"SSetVariableGrid", In::Document, "field, field", "In every row the first field takes the second", copyColumn},
    {"SSetVariableGridMojodi", In::Document, "field for the stock, field of the item",
     "Fills in the store's stock and keeps the rows whose FC1 is below FC2, with the difference as their count",
     with(keepCountDifferences, {})},
    {"SSetVariableGridMojodiMosbat", In::Document, "field for the stock, field of the item",
     "Fills in the store's stock and keeps the rows whose FC1 is above FC2, with the difference as their count",
     with(keepCountDifferences, {.keepsSurplus = true})},
    {"Balance", In::FullDocuments, "value of the total; column",
     "The last row takes up what the column's sum differs from the total", balanceColumn},
    {"ChangeFi",
     In::Documents,
     "field",
     "Asks for a percentage and changes the field of every row by it",
     changePrices,
     {.least = 1, .most = 3, .trims = true}},
    {"SetSelected", In::Document | In::QuickSale, "text or [placeholder]",
     "Ticks the rows whose FC20 holds it; without any the next Print is called off", tickForPrinting},
    {"DeletedRow", In::Document, "column, value, and|or, second value, second column", dropsRows,
     with(dropMatchingRows, {.secondColumn = 4, .join = 2})},
    {"DeletedRow", In::Document2 | In::QuickSale, "column, value, second column, second value, and|or", dropsRows,
     with(dropMatchingRows, {})},
    {"SaveBodyGrid", In::Documents, "", "The goods that are chosen in a browser from now on go into these rows",
     [](Call& call) { SharedBodyGrid().share(call.grid()); }},
};
