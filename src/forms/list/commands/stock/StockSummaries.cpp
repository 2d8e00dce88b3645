// Lists of stock that are summed from the documents: by store, by item, and the profit stored on their rows.
#include "forms/list/commands/stock/StockRow.h"
#include "forms/list/engines/ListLoaders.h"
#include "toolkit/values/AmountRules.h"

namespace {

// Gives null when the grid has no column of that number. Screen and print are switched together,
// so that a printed list has the same stores as the one on show.
TZyColumn* titleStoreColumn(GridTable& grid, int number, const QString& title, bool shown) {
    TZyColumn* column = grid.ColumnByName(QStringLiteral("Anb%1").arg(number));
    if (!column) return nullptr;
    column->Title = title;
    column->setVisible(shown);
    column->PrintVisible = shown;
    return column;
}

// Turns a text such as 1-3--5 into AType In (1,3,5); blank parts are dropped. With no kind left
// the condition is 1=0, which matches no row, where an empty In () would be a syntax error.
QString kindsInSql(const QString& joinedByDashes) {
    QStringList kinds;
    for (const QString& kind : SplitText(joinedByDashes, u"-"))
        if (!kind.trimmed().isEmpty()) kinds << sql(u"%n", kind.trimmed());
    return kinds.isEmpty() ? QStringLiteral("1=0") : sql(u"AType In (%c)", kinds.join(u','));
}

// The stores, sorted by code, take the columns Anb1, Anb2 and so on by their position. The rows of
// the list must be loaded already: this only fills in one more figure per store.
void stockByStore(ListCall& call) {
    const Items items = commaItems(call.p1);
    // Hides the numbered columns first, so that a column whose store has gone since the last run
    // doesn't stay on show with its old title.
    for (int number = 1; number <= CleanTextToInt64(items[2]); ++number)
        titleStoreColumn(call.grid(), number, QStringLiteral("انبار%1").arg(number), false);
    TZyQuery store = companyRecords("Select AnbarColCode,AnbarColName From AnbarCol Order By AnbarColCode");
    for (; !store.atEnd(); store.next()) {
        const TZyColumn* column = titleStoreColumn(call.grid(), store.recNo(), store.text(1).trimmed(), true);
        // There are more stores than columns: a store without one is passed over.
        if (!column) continue;
        // The title and visibility are also written to the form's stored settings, beside the grid
        // that is on show.
        mainQuery().RunSQL(
            sql(u"Update ObjectRows Set RowVisible=1,PrintVisible=1,RowCaption=%u Where ObjectID=%n And FieldName=%s",
                column->Title, call.form.ObjectId, column->FieldName));
        // Codes are put in lower case here and again at the lookup, so that spellings that differ
        // in case add up under one key. An item without documents in this store gets the default
        // amount.
        QHash<QString, Amount> stock;
        // In kinds count up and out kinds count down within one pass: arrivals of 10 and 5 and a
        // sale of 3 give 12. Rows of other kinds add 0 to both sums.
        TZyQuery sums = companyRecords(sql(
            u"Select MaterialCode,Sum(Case When %c Then FCount Else 0 End-Case When %c Then FCount Else 0 End) As Rest "
            u"From FactorRow Where SanadYear=%n And AnbarColCode=%s Group By MaterialCode",
            kindsInSql(items[0]), kindsInSql(items[1]), session().ActiveYear, store.text(0).trimmed()));
        for (; !sums.atEnd(); sums.next()) stock[sums.text(0).trimmed().toLower()] += amountOrZero(sums.text(1));
        forEachStockRow(call.memory(),
                        [&](const StockRow& row) { row.set(column->FieldName, stock.value(row.item().toLower())); });
    }
    call.grid().columnsChanged();
}

// Writes a row for each run of records with the same item, store and group. The inner loop moves
// the query on, and the outer loop only moves on the row, so the sort order of the statement must
// begin with the same three fields as the key; otherwise a group would fall into several rows.
void listStockOfStores(ListCall& call) {
    const Items items = commaItems(call.p1);
    const StockKinds kinds{KindList(items[0]), KindList(items[1])};
    call.state.RDataBreak = true;
    TZyQuery move = companyRecords(sql(u"Select * From %c Where %c Order By MaterialCode,AnbarColCode,AnbarGroupCode",
                                       call.form.TableName, call.form.ExpandSqlText(items[2], true)));
    const auto key = [&] {
        return QStringList{move.text(u"MaterialCode").trimmed(), move.text(u"AnbarColCode").trimmed(),
                           move.text(u"AnbarGroupCode").trimmed()};
    };
    const BulkWrite writing(call.grid());
    for (StockRow row{call.grid(), 1}; !move.atEnd(); ++row.number) {
        // Row 0 isn't used for data, so the count must be one more than the number of the row: row
        // 3 needs four rows.
        if (row.number >= row.table.rowCount()) row.table.setRowCount(row.number + 1);
        // These texts come from the first record of the group and have to be read before the inner
        // loop moves past it.
        for (const char16_t* field :
             {u"MaterialCode", u"AnbarColCode", u"AnbarGroupCode", u"MaterialName", u"AnbarColName", u"AnbarGroupName"})
            row.set(field, move.text(field).trimmed());
        row.set(u"M1", move.text(u"MaterialUnit").trimmed());
        Amount stock, arrived, cost;
        // The key is copied before the loop starts, since key() reads the current record. The end
        // is tested first, so that no field is read after the last record.
        for (const QStringList group = key(); !move.atEnd() && key() == group; move.next()) {
            stock += kinds.signedCount(move.integer(u"AType"), amountOrZero(move.text(u"FCount")));
            // Kinds that aren't arrivals change the stock but not the average price.
            if (!kinds.in.contains(move.integer(u"AType"))) continue;
            arrived += amountOrZero(move.text(u"FCount"));
            cost += amountOrZero(move.text(u"Price"));
        }
        row.set(u"FCount", stock);
        // Price is summed as it stands and not multiplied by the count: 10 units for 100 and 5
        // units for 80 give 180 / 15 = 12.
        row.set(u"M2", cost / arrived);
    }
}

// Both sums are inner joins, so an item is listed only when it has rows of both kinds that pass
// the filter. With 20 units of the first and 7 of the second it shows 13.
void listNetQuantities(ListCall& call) {
    constexpr Phrase twoItems{u"تعداد پارامترهای اسکریپت FillGridSum باید دقیقا دو مورد باشد.",
                              u"FillGridSum takes exactly two items.", u"يأخذ FillGridSum عنصرين بالضبط."};
    const Items items = commaItems(call.p1);
    if (items.size() != 2) return ShowInfoBox(twoItems);
    const QString filter = call.state.SqlCommandFilter.trimmed(), order = call.state.OrderByField.trimmed();
    const auto sums = [&](const QString& kinds) {
        // A blank filter becomes 1=1, so that the And after it still has a condition on its left.
        return sql(
            u"Select MaterialCode,Sum(fr.FCount) As Units,Max(fr.FactorDate) As LastDate From %c fr "
            u"Where (%c) And %c Group By MaterialCode",
            call.form.TableName, filter.isEmpty() ? QStringLiteral("1=1") : filter, kindsInSql(kinds));
    };
    FillRDataSql(
        call, sql(u"Select mm.*,IsNull(t1.Units,0)-IsNull(t2.Units,0) As SumFCount,"
                  u"Case When t1.LastDate>IsNull(t2.LastDate,'') Then t1.LastDate Else t2.LastDate End As FactorDate "
                  u"From MaterialMojodi mm Join (%c) t1 On t1.MaterialCode=mm.MaterialCode "
                  u"Join (%c) t2 On t2.MaterialCode=mm.MaterialCode Order By %c",
                  sums(items[0]), sums(items[1]), order.isEmpty() ? QStringLiteral("mm.MaterialCode") : order));
}

// Item 1 names three columns of the documents' rows; item 2 a value for the first and the list's columns for the
// others.
void storedProfit(ListCall& call, const bool& ofItem) {
    // The names are paired by position. With fields A-B-C and keys '2'-X-Y the condition is A=2
    // And B=(text of X) And C=(text of Y), the values being quoted by the statement builder.
    const Items items = commaItems(call.p1), fields = itemsOf(items[1], u"-"), keys = itemsOf(items[2], u"-");
    forEachStockRow(call.active(), [&](const StockRow& row) {
        // Rows without the third key belong to no document to look up. The variants by item still
        // go on with them unless the list was loaded with RDataBreak.
        if (row.text(keys[2]).isEmpty() && (call.state.RDataBreak || !ofItem)) return;
        const auto has = [&](QStringView name) { return Column::byField(row.table, name).exists(); };
        // The first key is taken from the row if the list has a column of that name; otherwise it
        // is itself the value, stripped of its quotes.
        QString condition =
            sql(u"%i=%s And %i=%s And %i=%s", fields[0], has(keys[0]) ? row.text(keys[0]) : StripChar(keys[0], u"'"),
                fields[1], row.text(keys[1]), fields[2], row.text(keys[2]));
        // The condition is narrowed only by columns that this list has, so the same command serves
        // lists with and without item or year.
        if (ofItem && has(u"MaterialCode")) condition += sql(u" And MaterialCode=%s", row.item());
        if (has(u"SanadYear")) condition += sql(u" And SanadYear=%n", row.text(u"SanadYear"));
        // A sum over no rows is null in SQL and is taken as zero. There is one query for each row,
        // which makes long lists slow.
        const Amount profit = amountOrZero(
            companyRecords("Select Sum(SoodKala) As Profit From FactorRow Where " + condition).text(u"Profit"));
        row.set(items[3], profit);
        // The total is worked out from the base column and not from its own former value, so
        // running the command again doesn't add the profit twice, as long as the two are different
        // columns.
        row.set(items[4], row.amount(items[0]) + profit);
    });
}

constexpr auto profitColumns = "base column, field-field-field, value-column-column, profit column, total column";

}  // namespace

extern const Commands listStockSummaryCommands = {
    {"MojodiAnbar", In::PlainLists, "in kinds, out kinds, number of columns",
     "Shows a column for each store with the items' stock in it", stockByStore},
    {"MojodiTAnbar", In::PlainLists, "in kinds, out kinds, condition",
     "Lists stock and average price by item and store", listStockOfStores},
    {"FillGridSum", In::List, "kinds, kinds",
     "Loads the items that have rows of both: the first quantity less the second, and the last date",
     listNetQuantities},
    {"Zian", In::PlainLists, profitColumns, "Writes the profit stored on the item's rows", with(storedProfit, true)},
    {"Zian1", In::List, profitColumns, "Writes the profit stored on the item's rows", with(storedProfit, true)},
    {"Zian2", In::List, profitColumns, "Writes the profit stored on all rows of the document",
     with(storedProfit, false)},
};
