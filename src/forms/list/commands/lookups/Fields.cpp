// Cells that a row takes from a record of another table, and marks that compare a row with such a record.
#include "forms/list/engines/Figures.h"
#include "toolkit/values/AmountRules.h"

namespace {

// Fills cells of a list's rows from records found by a key in the row, or classes a row against
// such a record. Most of these functions read their column, table and field names by position from
// the comma-separated p1; markPastEndOfWork takes them from p1, p2 and p3 instead. Columns are
// resolved and the lookup is set up before the walk over the rows, so the walk itself only finds a
// record and writes cells. The table at the end ties command names to the functions and states the
// order of the items, which must stay in step with the indexes used here.
void replaceFields(ListCall& call) {
    const Items items = commaItems(call.p1);
    copyLookedUpFields(call.memory(), Column::byField(call.memory(), items[1]),
                       {.table = items[2], .keyField = items[1], .fields = {}}, SplitText(items[0], u"-"));
}

// The first item is itself a list split at semicolons: in "A;B;C,T,X;Y", A is the key field in
// table T, B the key column in the rows, C the condition, and X and Y are the fields to copy.
void copyDetails(ListCall& call) {
    const Items items = commaItems(call.p1), key = itemsOf(items[0], u";");
    copyLookedUpFields(call.memory(), Column::byField(call.memory(), key[1]),
                       {.table = items[1], .keyField = key[0], .fields = {}, .condition = key[2], .numericKey = true},
                       SplitText(items[2], u";"));
}

// Every beginning of an item's code, with the first record that has it.
QHash<QString, int> recordsByCodeStart(TZyQuery& record) {
    // A code "AB12" enters "ab12", "ab1", "ab" and "a". The inner loop may stop at the first start
    // already present, because whoever entered it went on to enter its shorter starts too. A later
    // "AB13" therefore adds just "ab13".
    QHash<QString, int> numbers;
    for (; !record.atEnd(); record.next())
        for (QString start = record.text(u"MaterialCode").trimmed().toLower();
             !start.isEmpty() && !numbers.contains(start); start.chop(1))
            numbers.insert(start, record.recNo());
    return numbers;
}

// A row whose item has no record keeps all its cells. Otherwise the named fields are copied first,
// and then the target column gets the chosen price.
void fillChosenPrices(ListCall& call) {
    constexpr int priceCount = 6;
    TRamTable& rows = call.memory();
    const Items items = commaItems(call.p1), copied = itemsOf(items[3], u"-");
    const Column key = Column::byField(rows, items[1]), target = Column::byField(rows, items[4]);
    TZyQuery record =
        companyRecords(sql("Select * From %c Where %c", items[2], call.form.ExpandSqlText(items[0], true)));
    // Building the index runs the query to its end, so a row has to move to its record by number
    // before it reads from it.
    const QHash<QString, int> numbers = recordsByCodeStart(record);
    forRows(rows, [&](int row) {
        // The hash gives 0 for an unknown code, which stands for no record. The row's text is
        // lowered to match the index, whose entries are in lower case.
        const int number = numbers.value(key.text(row).toLower());
        if (number == 0) return;
        record.setRecNo(number);
        for (const QString& field : copied) rows.SetByField(field, row, record.text(field));
        // A field that the record lacks is read from the row's own column of that name, so the
        // choice and the prices may come from either side.
        const auto textOf = [&](const QString& name) {
            return (record.hasField(name) ? record.text(name) : rows.GetByField(name, row)).trimmed();
        };
        // The first price marked True wins and ends the row. Price 1 is read from F3, price 2 from
        // F5 and price 6 from F13. With none marked the target keeps its content.
        for (int price = 1; price <= priceCount; ++price)
            if (sameName(textOf(QStringLiteral("Selected%1").arg(price)), u"True"))
                return target.set(row, textOf(QStringLiteral("F%1").arg(2 * price + 1)));
    });
}

// The bounds are strict. With mean 10 and spread 3 they are 19 and 11: 20 gives 1, 10.5 gives 2,
// and 11, 15 and 19 give 0.
int classOf(Amount value, Amount mean, Amount spread) {
    if (value > mean + spread * Amount(3)) return 1;
    if (value < mean + spread / Amount(3)) return 2;
    if (value == mean) return 3;
    return value < mean ? 4 : 0;
}

void classifyAgainstMean(ListCall& call) {
    GridTable& grid = call.grid();
    const Items items = commaItems(call.p1);
    const Column value = Column::byField(grid, items[2]), result = Column::byField(grid, items[3]);
    // The key's name serves both as column of the grid and as field of the form's own table. The
    // mean gets a fixed alias, so the walk can read it whatever field the call names.
    RowLookUp means(grid, Column::byField(grid, items[0]),
                    {call.form.TableName, items[0], sql("%c As Mean, AvgCode", items[1])});
    forRows(grid, [&](int row) {
        const TZyQuery* record = means.first(row);
        // Without a record, mean and spread both count as 0: a value of 5 is then classed 1, -5 is
        // classed 2, and 0 is classed 3.
        const auto figure = [&](QStringView field) { return record ? amountOrZero(record->text(field)) : Amount(); };
        result.set(row, QString::number(classOf(value.amount(row), figure(u"Mean"), figure(u"AvgCode"))));
    });
}

void markPastEndOfWork(ListCall& call) {
    TRamTable& rows = call.memory();
    const Column date = Column::byField(rows, call.p3), tag = Column::byField(rows, u"Tag");
    // The descending month puts the latest one first among a person's records, and first() relies
    // on that order.
    RowLookUp months(
        rows, Column::byField(rows, call.p1),
        {call.p2, "OtherFreeCode", "S32, S48", sql("ActiveYear=%n", session().ActiveYear), "ActiveMonth Desc"});
    forRows(rows, [&](int row) {
        const TZyQuery* latest = months.first(row);
        const QString end = latest ? latest->text(u"S32").trimmed() : QString();
        const QString left = latest ? latest->text(u"S48").trimmed() : QString();
        // Dates are compared as texts. The end date itself still counts as work, while the date in
        // S48 is already past. An empty S48 has to be excluded, since any text is >= an empty one.
        // Without a record the end is empty, so any row with a date is tagged.
        const bool isPast = date.text(row) > end || (!left.isEmpty() && date.text(row) >= left);
        tag.set(row, isPast ? oneText : zeroText);
    });
}

}  // namespace

// ScanEndTark separates its parts by semicolons and reads them as p1 to p3, so it asks for exactly
// three. The other commands split p1 at commas themselves.
extern const Commands listFieldLookUpCommands = {
    {"ReplaceField", In::Lists, "field-field, key column, table",
     "Copies these fields from the record with the row's key", replaceFields},
    {"SearchDetail", In::Lists, "key field;key column;condition, table, field;field",
     "Copies these fields from the record with the row's number that meets the condition", copyDetails},
    {"FillEstBaha", In::PlainLists, "condition, item column, table, field-field, target column",
     "Copies an item's fields, and the one of its six prices that is chosen", fillChosenPrices},
    {"HighLow", In::PlainLists, "key column, field of the mean, value column, result column",
     "Classes each value against its stored mean and spread: 1 is too high, 2 too low", classifyAgainstMean},
    {"ScanEndTark",
     In::PlainLists,
     "code column; table; date column",
     "Tags the rows whose date lies behind the end of work in the person's latest month",
     markPastEndOfWork,
     {.least = 3, .most = 3, .trims = true}},
};
