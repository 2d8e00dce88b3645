// Commands that show an item's stock, or bring it to 0. They may run for every row of an invoice, so most search by the
// item's code, which has an index. The joined keys of the stock views have none.
#include "actions/Command.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/LastRow.h"
#include "forms/document/commands/LookUps.h"
#include "forms/document/saving/StockSums.h"

#include <QScopedValueRollback>

namespace {

// In SQL a comparison with NULL is never true, so for an empty code the test goes through IsNull
// and finds both NULL and ''. Any other code is compared directly, without a function around the
// column, which leaves an index on it usable.
QString holdsCode(const char* column, const QString& code) {
    return code.isEmpty() ? sql("IsNull(%c,'')=''", column) : sql("%c=%s", column, code);
}

// Sum of a column, as text; "": there are no movements.
QString sumOf(const QString& column, const QString& table, const QString& condition) {
    return companyQuery().ExecSQLScaler(sql("Select Sum(%c) As Total From %c Where %c", column, table, condition),
                                        "Total");
}

// SQL for the quantity of a movement, if its kind is in the list, such as "11-14"; else 0.
QString countOfKinds(const QString& kinds) {
    // Entries that aren't numbers are dropped, so "11-x-14" gives "AType In (11,14)".
    QStringList numbers;
    for (const QString& kind : itemsOf(kinds, u"-"))
        if (textToNumber(kind)) numbers << sqlNumber(kind);
    // "In ()" is a syntax error in SQL. The constant 0 keeps the expression valid, so one side of
    // a difference may have no kinds at all.
    if (numbers.isEmpty()) return QStringLiteral("0");
    return sql("(Case When AType In (%c) Then IsNull(FCount,0) Else 0 End)", numbers.join(u','));
}

// Expects the kinds that add at index 0 and those that subtract at index 1. With "14-40-41" and
// "28-42", a movement of 5 counts as 5-0 for kind 14, as 0-5 for kind 28 and as 0 for a kind in
// neither list. A kind in both lists cancels out.
QString netCount(const Items& kinds) {
    return sql("%c-%c", countOfKinds(kinds[0]), countOfKinds(kinds[1]));
}

// The first parameter names two values, store and item, and the second takes the sum. If
// hasOneStore holds and the store isn't customersStore, the movements of every store but
// customersStore count, including those without a store code, which IsNull keeps in. Otherwise
// only the given store counts. Without movements the target gets an empty text.
void showSumInStore(const Call& call, const QString& column, const QString& table) {
    if (lookUpsAreOff()) return;
    const Items names = itemsOf(call.p1, u"-");
    const QString store = call.value(names[0]),
                  place = hasOneStore(call, names[0]) && store != customersStore
                              ? sql("IsNull(AnbarColCode,'')<>%s", customersStore)
                              : holdsCode("AnbarColCode", store),
                  item = sql("%c And MaterialCode=%s", place, call.value(names[1]));
    call.setValue(call.p2, sumOf(column, table, item));
}

// Shows the stock in all rows. The document doesn't count as changed by that.
void showStockOfRows(const Call& call) {
    const Items names = itemsOf(call.p1, u"-");
    GridTable& grid = call.grid();
    const Column store = Column::byField(grid, names[0]), item = Column::byField(grid, names[1]),
                 target = Column::byField(grid, call.p2);
    // Without a store column in the rows, the one store value of the document serves them all.
    const QString items = itemCodeList(call), common = store.exists() ? QString() : call.value(names[0]).trimmed();
    // An empty list of items would make the "In (%c)" below invalid SQL.
    if (lookUpsAreOff() || items.isEmpty()) return;
    const bool isOneStore = hasOneStore(call, names[0]);
    StockSums stock;
    // One query fetches the stock of all the items, instead of one for each row. The loop finds
    // its figure with placeOf, which must get the same isOneStore as this call.
    addGoods(stock, isOneStore, "FCountSign", sql("FactorRow Where MaterialCode In (%c)", items));
    // Puts Modify back to its former value when the function ends, also if an exception ends it.
    const QScopedValueRollback saved(grid.Modify);
    for (const int row : grid.dataRows()) {
        if (item.text(row).isEmpty()) continue;
        const auto known =
            stock.constFind(placeOf(isOneStore, store.exists() ? store.text(row) : common, item.text(row)));
        // An item without movements empties the cell, so that no figure from an earlier run stays
        // there.
        target.set(row, known == stock.cend() ? QString() : known->text());
    }
}

// "rows" is tested first and wins over "ResidHavale", the optional third part of the first
// parameter.
void showStockInStore(Call& call) {
    if (call.p3 == u"rows") return showStockOfRows(call);
    if (itemsOf(call.p1, u"-").value(2) != u"ResidHavale") return showSumInStore(call, "FCountSign", "FactorRowAnMa");
    showSumInStore(call, netCount(Items({"14-40-41", "28-42"})), "FactorRow");
    // Only this variant shows 0 for an item without movements. The switch is asked again because
    // showSumInStore leaves the target alone when look-ups are off, and a 0 would then pass for a
    // stock that was looked up.
    if (!lookUpsAreOff() && call.value(call.p2).isEmpty()) call.setValue(call.p2, "0");
}

// Cuts a text to eight characters, but a number never loses digits before its decimal point.
QString shortened(const QString& text) {
    // Digits are cut, not rounded: "1234.56789" becomes "1234.567". From seven characters before
    // the point on, only the whole part stays, since eight would leave "1234567." with a bare
    // point. A minus sign counts as one of the characters.
    if (!textToNumber(text)) return text.left(8);
    const qsizetype wholePart = text.section(u'.', 0, 0).size();
    return text.left(wholePart >= 7 ? wholePart : 8);
}

struct ItemStockRule {
    const char* column = "Mojodi";
    bool shortens = true;
    bool savedRowKeeps = true;  // a script's "source^target" fills nothing in a saved row
};

// The second parameter has two forms. "target-column" fills the target in any case, with the
// rule's column if none is named. "source^target" only tests the source and fills the target while
// the source is empty or "0".
void showItemStock(Call& call, const ItemStockRule& rule) {
    if (lookUpsAreOff()) return;
    const Items parts = itemsOf(call.p2, call.p2.contains(u'^') ? u"^" : u"-");
    QString target = parts[0], column = parts.value(1, rule.column), table = call.p3.trimmed();
    if (call.p2.contains(u'^')) {
        const QString shown = call.value(parts[0]).trimmed();
        if ((!shown.isEmpty() && shown != u"0") || (rule.savedRowKeeps && !storedRowKey(call).isEmpty())) return;
        target = parts[1];
        column = "Mojodi";
    }
    // The test is for the beginning of the name, so "Mojodig" is read from the view too.
    if (sameName(table, u"Material") && column.startsWith(u"Mojodi", Qt::CaseInsensitive))
        table = "MaterialMojodi";  // this view has the stock of the goods, which the table Material lacks
    const QString stock = codeTableValue(table, column, call.value(call.p1));
    call.setValue(target, rule.shortens ? shortened(stock) : stock);
}

// Condition on movements from a script's parameter: either a list of kinds, as in "AType:11-14", or SQL in which names
// in brackets stand for values. "": no movement counts.
QString movementCondition(const Call& call, const QString& text) {
    // "AType:11-14" becomes "AType In (11,14)", while "AType:" without kinds gives an empty
    // condition.
    if (text.contains(u'[')) return call.form.ExpandSqlText(text, false).trimmed();
    if (text.isEmpty()) return {};
    const Items parts = itemsOf(text, u":");
    return parts[1].isEmpty() ? QString() : sql("%c In (%c)", parts[0], SplitText(parts[1], u"-").join(u','));
}

// Shows the sum of the first side's movements less that of the second: 40 and 15 give 25. Without
// an item code, or with a "!" in its name, it returns before it shows anything, so the former
// figure stays.
void showMovedStock(DocumentCall& call) {
    const Items names = itemsOf(call.p1, u"-"), places = itemsOf(call.p2, u"-"), sides = itemsOf(call.p3, u",");
    const QString code = names[0].contains(u'!') ? QString() : call.value(names[0]);
    if (code.isEmpty()) return;
    const QString group = names.size() > 1 ? call.value(names[1]) : QString();
    const char* key = sameName(call.form.BaseTable.trimmed(), u"sahm") ? "sahamCode" : "MaterialCode";
    // Without a store group the code works as a prefix: "12" takes in "1201" and "125" as well.
    // With a group the code must match exactly.
    const QString item =
        group.isEmpty() ? sql("%c Like %s", key, code + u'%') : sql("%c=%s And AnbarGroupCode=%s", key, code, group);
    const auto moved = [&](const QString& side) {
        const QString condition = movementCondition(call, side);
        // A side without a usable condition counts as 0 and needs no query. "()" would be invalid
        // SQL.
        if (condition.isEmpty() || condition == u"()") return Amount();
        // The brackets keep an Or inside the script's condition from reaching past the restriction
        // to the item. The table is the form's own unless the second parameter names one after its
        // "-".
        return amountOrZero(sumOf("FCount", places.value(1, call.form.TableName), sql("(%c) And %c", condition, item)));
    };
    showFigure(call, places[0], Places::HeaderFields, moved(sides[0]) - moved(sides[1]), {});
}

void showStockOnShelf(Call& call) {
    const Items fields = itemsOf(call.p1, u"-"), kinds = itemsOf(call.p2, u",");
    const QString item = currentCell(call, fields[2]);
    // The key has to be joined in the order store, shelf, item to equal the view's AnMa.
    const QString key = currentCell(call, fields[0]) + u'-' + currentCell(call, fields[1]) + u'-' + item;
    QStringList issuing = SplitText(kinds[1], u"-");
    // A kind in both lists counts as received only. With "11-14,14-28" just 28 is left to
    // subtract; otherwise 14 would cancel itself out.
    for (const QString& receiving : itemsOf(kinds[0], u"-")) issuing.removeAll(receiving);
    // The key already ends with the item. The condition on MaterialCode repeats it so that the
    // search can start from that column's index.
    const QString stock = sumOf(netCount(Items({kinds[0], issuing.join(u'-')})), "FactorRowAnZiMa",
                                sql("%c And AnMa=%s", holdsCode("MaterialCode", item), key));
    call.setValue(call.p3, FormatRoundNumber(WholeNumber, CleanTextToReal(stock)));
}

void appendZeroingRows(Call& call) {
    // IsNull in the grouping makes one group of NULL and ''. Names and unit go through Max, so
    // that an item whose name was written differently over time still gives a single row.
    TZyQuery stock = companyRecords(
        sql("Select IsNull(AnbarGroupCode,'') As AnbarGroupCode,Max(AnbarGroupName) As AnbarGroupName,"
            "MaterialCode,Max(MaterialName) As MaterialName,Max(MaterialUnit) As MaterialUnit,Sum(%c) As Net "
            "From FactorFull Group By IsNull(AnbarGroupCode,''),MaterialCode Order By 1,3",
            netCount(itemsOf(call.p2, u","))));
    GridTable& grid = call.grid();
    for (; !stock.atEnd(); stock.next()) {
        const Amount net = amountOrZero(stock.text(u"Net"));
        // Has to come before takeRowAtEnd, or balanced items would take up rows too.
        if (net.isZero()) continue;
        const int row = takeRowAtEnd(grid);
        for (const auto field :
             {u"AnbarGroupCode", u"AnbarGroupName", u"MaterialCode", u"MaterialName", u"MaterialUnit"})
            grid.SetByField(field, row, stock.text(field));
        // The row carries the opposite of the net quantity: 12 in stock gives -12, and -3 gives 3.
        grid.SetByField(u"FCount", row, (-net).text());
        grid.Modify = true;
    }
    grid.CalCulateFooter();
}

constexpr auto itemForm = "item; target[-column], or source^target to fill only while the source is 0; table";

}  // namespace

// One name may stand here several times, for different windows. "RemainKalaP" with "source^target"
// leaves saved rows alone in In::Document and In::QuickSale but fills them in In::Document2, and
// only In::QuickSale shows the stock uncut.
extern const Commands documentStockCommands = {
    {"RemainKalaMa", In::Documents, "store-item[-ResidHavale]; target; \"rows\"",
     "The item's stock in the store; with \"ResidHavale\" by receipts and issue notes alone; with \"rows\" that of "
     "every row",
     showStockInStore},
    {"RemainKalaMaGha", In::Document, "store-item; target; view", "The item's stock in the store by the second count",
     [](Call& call) { showSumInStore(call, "FCountSignG", call.p3); }},
    {"RemainKalaP", In::Document, itemForm, "The item's stock in all stores, or another of its columns",
     with(showItemStock, {}), twoOrThreePacked},
    {"RemainKalaP", In::Document2, itemForm, "The item's stock in all stores, or another of its columns",
     with(showItemStock, {.savedRowKeeps = false}), twoOrThreePacked},
    {"RemainKalaP", In::QuickSale, itemForm, "The item's stock in all stores with all decimals, or another column",
     with(showItemStock, {.shortens = false}), twoOrThreePacked},
    {"RemainKalaPrev", In::Document, itemForm, "The item's stock in all stores, or another of its columns",
     with(showItemStock, {})},
    {"RemainKalaPGha", In::Document, itemForm, "The item's stock by the second count",
     with(showItemStock, {.column = "Mojodig"})},
    {"RemainKala", In::Documents,
     "item[-store group]; header fields: signed, emptied, unsigned, plain[-table]; column:kinds in, column:kinds out",
     "What came in less what went out; without a store group, of all items that begin with the code", showMovedStock},
    {"RemainAnZiMa", In::Documents, "store field-shelf field-item field; kinds in, kinds out; target",
     "The stock on one shelf, as a whole number", showStockOnShelf},
    {"RemainKalaZero", In::Documents, "(unused); kinds in, kinds out",
     "Adds a row for each item and store group that brings its stock to 0", appendZeroingRows},
};
