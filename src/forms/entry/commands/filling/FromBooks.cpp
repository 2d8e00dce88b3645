// Columns, or the whole grid, filled from this year's invoice rows and voucher lines, from the goods or from any table.
// A map "column=field-column=field" says what goes where; a row without a record is left with empty cells.
#include "actions/Command.h"
#include "actions/engines/loading/RecordWriter.h"
#include "actions/engines/loading/RecordsByKey.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/LastRow.h"
#include "dialogs/WaitNotices.h"
#include "forms/entry/EntryCall.h"
#include "forms/entry/commands/filling/RecordCells.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

#include <QScopeGuard>

namespace {

// Fills grid columns from database records, or replaces the rows by them. In a map's pair the
// first name is the grid's column and the second the field of the record. Filling keeps the rows
// and finds a record for each: through keys read beforehand with one statement, or with a
// statement per row where the condition depends on the row. Replacing hands the result of a query
// to FillGrid, after telling the entry that its rows change. The column named here is special: it
// can take the date of the first record found, even in rows that have no record.
constexpr QStringView dateColumn = u"BedF27";

// The last row is settled once, for the gauge and the loop alike, so rows that visit might add are
// not visited.
template <class Visit>
void forRowsWithGauge(const GridTable& grid, Visit visit) {
    const int last = lastRowInUse(grid);
    services().waiting->startRows(last);
    for (int row = 1; row <= last; ++row) {
        services().waiting->stepRows(row);
        visit(row);
    }
}

// The default table holds for commands bound with {} and for loadInvoiceRows.
struct InvoiceRule {
    const char* table = "FactorInfo";
};

struct InvoiceSource {
    QString table, key;
};

// Both signs are needed, the form's table name and the grid's column. They outrank the rule: a
// command bound to FactorRow reads a_FactorInfo in such a form. The key returned names the field
// of the records and the column of the grid.
InvoiceSource invoiceSource(const Call& call, const InvoiceRule& rule) {
    if (call.form.TableName.contains(u"a_") && call.grid().ColumnByName(u"a_MaterialCode"))
        return {"a_FactorInfo", "a_MaterialCode"};
    return {rule.table, "MaterialCode"};
}

TZyQuery invoiceRows(const EntryCall& call, const InvoiceSource& source, QStringList fields) {
    const Items items = commaItems(call.p1);
    // A field asked for twice would stand twice in the result, so the map adds just what is
    // missing, whatever its case. MaterialCode and FactorDate with the map "a=Amount-b=factordate"
    // select MaterialCode, FactorDate and Amount.
    for (const NamePair& pair : columnMap(items[1]))
        if (!fields.contains(pair.second, Qt::CaseInsensitive)) fields << pair.second;
    TZyQuery records = call.books();
    records.ExecSQL(sql("Select %c From %c Where %c Order By %c", fields.join(u','), source.table,
                        recordCondition(call, items[0]), source.key));
    return records;
}

// Rows and records are walked in step, so that an item that stands twice in both gets both of its records.
void fillFromInvoices(EntryCall& call, const InvoiceRule& rule) {
    const InvoiceSource source = invoiceSource(call, rule);
    const auto map = columnMap(commaItems(call.p1)[1]);
    TZyQuery records = invoiceRows(call, source, {source.key, "FactorDate"});
    // Must be read before the loop below moves on. The records are sorted by item, so this is the
    // date of the first item's record, not the earliest date.
    const QString firstDate = records.text(u"FactorDate");
    QStringList recordKeys;
    QHash<QString, int> firstOfKey;
    // Position n-1 of recordKeys belongs to record n. firstOfKey keeps the lowest record number of
    // a key, for rows that are out of step.
    for (; !records.atEnd(); records.next()) {
        recordKeys << records.text(source.key).trimmed();
        if (!firstOfKey.contains(recordKeys.last())) firstOfKey[recordKeys.last()] = records.recNo();
    }
    GridTable& grid = call.grid();
    const Column keys = Column::byName(grid, source.key);
    const bool hasDate =
        std::ranges::any_of(map, [](const NamePair& pair) { return sameName(pair.first, dateColumn); });
    // The record expected for the coming row. With records A, A, B the rows A, A, B take 1, 2, 3.
    // Rows B, A, A take 3, then 1 through firstOfKey, then 2 in step again. One more A finds B
    // next and falls back to 1.
    int next = 1;
    forRowsWithGauge(grid, [&](int row) {
        const bool inStep = next <= recordKeys.size() && recordKeys[next - 1] == keys.text(row);
        // A key without a record gives 0, which is free to mean "none" because record numbers
        // start at 1. Such a row leaves next as it was, so the following rows stay in step.
        const int found = inStep ? next : firstOfKey.value(keys.text(row));
        if (found) records.setRecNo(found);
        if (found) next = found + 1;
        takeFields(grid, row, map, found ? &records : nullptr);
        // Comes after takeFields, which has just emptied the mapped cells of this row. A row with
        // a record keeps what the map gave it.
        if (!found && hasDate) grid.SetByField(dateColumn, row, firstDate);
    });
    closeWaitBoxes();
}

void loadInvoiceRows(EntryCall& call) {
    const InvoiceSource source = invoiceSource(call, {});
    const auto map = columnMap(commaItems(call.p1)[1]);
    const auto sourceOf = [&](const QString& field) {
        const auto pair = std::ranges::find_if(map, [&](const NamePair& it) { return sameName(it.first, field); });
        return pair == map.end() ? QString("''") : pair->second;
    };
    GridTable& grid = call.grid();
    TZyQuery records = call.books();
    // Brings no rows but the names of the table's fields, which hasField needs below.
    records.ExecSQL(sql("Select * From %c Where 1=0", source.table));
    QStringList fields;
    // A field the table has is read by its own name, even if the map names it too. Another is read
    // from its mapped field under the grid's name, or as an empty text if unmapped. With the map
    // "a=Qty" and a table without a and note, the list is MaterialCode, Qty As a, '' As note.
    for (const QString& field : storedFields(grid))
        if (!fields.contains(field, Qt::CaseInsensitive))
            fields << (records.hasField(field) ? field : sql("%c As %i", sourceOf(field), field));
    records = invoiceRows(call, source, fields);
    call.entry.rowsReplaced();
    grid.FillGrid(records, false);
    grid.placeCursor(grid.currentCol(), 1);
    scriptState().PendingOrderBy.clear();
    closeWaitBoxes();
}

void fillFromVouchers(EntryCall& call) {
    // "total" sets no condition of its own, and the map then stands in p2 instead of behind a
    // comma in p1.
    const Items items = call.p1 == u"total" ? Items({"1=1", call.p2}) : commaItems(call.p1);
    const auto map = columnMap(items[1]);
    // Shared by both statements, so the date comes from the same lines in the same order. Sorting
    // by DocCode settles which line of an account is its first.
    const QString lines = sql("From Documents Where %c Order By DocCode", recordCondition(call, items[0]));
    RecordsByKey records("Select * " + lines, u"SubjectCode");
    // Counts just at the end of the map; elsewhere the column is filled like the others.
    const bool endsInDate = !map.empty() && sameName(map.back().first, dateColumn);
    const QString firstDate =
        endsInDate ? call.books().ExecSQLScaler("Select Top 1 SanadDate " + lines, "SanadDate") : QString();
    GridTable& grid = call.grid();
    const Column accounts = Column::byName(grid, u"SubjectCode");
    forRowsWithGauge(grid, [&](int row) {
        takeFields(grid, row, map, records.first(accounts.text(row)));
        // Unlike with invoices, the common date also replaces the one that a row's own line gave.
        if (endsInDate) grid.SetByField(dateColumn, row, firstDate);
    });
}

// The condition names values of the row, so each row has its own statement.
void fillRowByRow(EntryCall& call, const QString& table) {
    const Items items = commaItems(call.p1);
    const auto map = columnMap(items[1]);
    QStringList fields;
    for (const NamePair& pair : map) fields << pair.second;
    GridTable& grid = call.grid();
    // Holds the row from before the loop and puts the cursor back however the function is left, by
    // an exception too.
    const QScopeGuard back([&grid, row = grid.currentRow()] { grid.placeCursor(grid.currentCol(), row); });
    TZyQuery record = call.books();
    forRowsWithGauge(grid, [&](int row) {
        // The condition is built from the row under the cursor, so the cursor must move before
        // recordCondition runs.
        grid.placeCursor(grid.currentCol(), row);
        record.ExecSQL(
            sql("Select Top 1 %c From %c Where %c", fields.join(u','), table, recordCondition(call, items[0])));
        takeFields(grid, row, map, &record);
    });
}

void fillFromGoods(EntryCall& call) {
    GridTable& grid = call.grid();
    const Column codes = Column::byField(grid, call.p1);
    // One statement reads the goods for the whole grid. The alias gives the lookup a fixed name,
    // whatever field the script asks for.
    RecordsByKey goods(sql("Select MaterialCode, %c As Wanted From Material", call.p3), u"MaterialCode");
    for (int row = 1; row <= lastRowInUse(grid); ++row)
        takeStored(grid, grid.fieldIndex(call.p2), row, goods.text(codes.text(row), u"Wanted"));
}

void loadByKey(EntryCall& call) {
    // "Code-Row" looks for the key in Code and sorts by Row; without a dash there is no sorting.
    const NamePair fields = pairOf(call.p3, u'-');
    QString key = call.value(call.p1).trimmed();
    // The length is checked because a single quote mark both starts and ends with one.
    if (key.size() > 1 && key.startsWith(u'\'') && key.endsWith(u'\'')) key = key.mid(1).chopped(1);  // a script's text
    const QString order = fields.second.isEmpty() ? QString() : " Order By " + fields.second;
    TZyQuery records = call.books();
    records.ExecSQL(sql("Select * From %c Where %c=%u%c", call.p2, fields.first, key, order));
    GridTable& grid = call.grid();
    call.entry.rowsReplaced();
    grid.FillGrid(records, false);
    // Back to the first record after FillGrid, since the panel's values are taken from it.
    records.first();
    for (int index = 1; index < grid.columnCount(); ++index) {
        const TZyColumn& column = grid.column(index);
        // Columns with RowTops 1 belong to the panel above. The first record's value goes into
        // each row except the last: with a rowCount of 6 that is rows 1 to 4, and row 5 stays
        // free.
        if (column.RowTops() != 1 || !records.hasField(column.FieldName)) continue;
        for (int row = 1; row < grid.rowCount() - 1; ++row)
            takeStored(grid, index, row, records.text(column.FieldName));
    }
    call.entry.loadTopPanel();
}

constexpr auto mapItems = "condition,column=field[-column=field…]";

}  // namespace

// Where a name stands more than once, the In value tells the entries apart. LoadFactor thus reads
// FactorRow or FactorInfo, and in a TabbedEntry it works with a statement per row.
extern const Commands entryFromBooksCommands = {
    {"LoadFactor", In::Entry, mapItems, "Fills the columns from the record of FactorRow with the row's MaterialCode",
     with(fillFromInvoices, {.table = "FactorRow"})},
    {"LoadFactor", In::Picture | In::Entry2, mapItems,
     "Fills the columns from the record of FactorInfo with the row's MaterialCode", with(fillFromInvoices, {})},
    {"LoadFactor", In::TabbedEntry, mapItems,
     "Fills the columns from the first record of FactorRow that meets the condition with the row's values",
     with(fillRowByRow, "FactorRow")},
    {"LoadFactorNew", In::PlainEntries, mapItems, "Replaces the rows by this year's records of FactorInfo",
     loadInvoiceRows},
    {"LoadDocument", In::PlainEntries, "condition,column=field[-column=field…], or \"total\"; the map after \"total\"",
     "Fills the columns from the first voucher line with the row's SubjectCode", fillFromVouchers},
    {"LoadDocument", In::TabbedEntry, mapItems,
     "Fills the columns from the first voucher line that meets the condition with the row's values",
     with(fillRowByRow, "Documents")},
    {"CodeHesab", In::TabbedEntry, "code field,target field,field of Material",
     "Fills a column from the record of each row's item", fillFromGoods, threeTrimmed},
    {"FillMain", In::PlainEntries, "value of the key; table; key field[-order]",
     "Replaces the rows by the records with the key; the first one fills the panel above", loadByKey},
};
