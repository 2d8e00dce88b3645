// Small savers with statements of their own, beside those of the definition's rows, and the percentages that are kept
// for each item. Each writes all or nothing, and passes over the row that waits for typing.
#include "actions/Command.h"
#include "actions/engines/messages/SharedPhrases.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/LastRow.h"
#include "actions/engines/saving/WriteRows.h"
#include "forms/entry/EntryCall.h"
#include "forms/entry/commands/filling/RecordCells.h"
#include "toolkit/values/Texts.h"

namespace {

// Writes what an entry form shows straight into the database, with SQL put together here from the
// script's parameters and the grid's cells. The savers with their own statements read names and
// values first and ask for the right to write, so a refusal comes before the first statement that
// changes a record. Markers and percentages cover many rows and run inside one transaction. The
// percentages work as a pair: loading puts them and the account into the rows, and saving reads
// both back from there.
constexpr Phrase keyIsEmpty{u"«%1» خالی است؛ چیزی ذخیره نشد.", u"\"%1\" is empty; nothing was saved.",
                            u"«%1» فارغ؛ لم يحفظ شيء."};

// The column decides through valueToStore how the cell's text is written, so two cells that look
// alike may be stored differently.
QString storedCell(GridTable& grid, const QString& name, int row) {
    return valueToStore(grid.ColumnByName(name), grid.GetByName(name, row));
}

// Leaves out just the rows that are both untouched and not savable. A half-typed row is handed to
// writeRows with the others, not dropped unseen.
void insertAllRows(Call& call) {
    const GridTable& grid = call.grid();
    std::vector<int> rows;
    for (const int row : grid.dataRows())
        if (isSavable(grid, row) || !isUntouched(grid, row)) rows.push_back(row);
    writeRows(call, rows, {.table = call.form.TableName});
}

// Both key fields are read from the first row and joined by And. With the keys Code and Month and
// 12 and 7 in that row, the Update reaches the record with Code 12 and Month 7. An empty key stops
// the command, since the condition would then aim at another record.
void updateWorkRecord(EntryCall& call) {
    const Items keys = commaItems(call.p1);
    GridTable& grid = call.grid();
    QStringList tests, assignments;
    for (const QString& key : {keys[0].trimmed(), keys[1].trimmed()}) {
        const QString value = valueToStore(grid.ColumnByField(key), grid.GetByField(key, 1));
        if (value.isEmpty()) return refuse(call, {keyIsEmpty.text().arg(key)});
        tests << sql("%c=%s", key, value);
    }
    // Panel fields have their value in the column itself, not in a cell of a row, hence Value().
    // Other kinds than fkData are skipped because their values aren't fields of the record.
    for (int index = 1; index < grid.columnCount(); ++index)
        if (const TZyColumn& column = grid.column(index); column.RowTops() > 0 && column.FieldKind == fkData)
            assignments << sql("%i=%u", column.FieldName, valueToStore(&column, column.Value()));
    // Without a panel field the Set list would be empty and the statement invalid, so it ends here
    // before asking for the right.
    if (assignments.isEmpty() || !mayWrite(call, "Karkerd", Right::Edit)) return;
    call.source().RunSQL(sql("Update Karkerd Set %c Where %c", assignments.join(u','), tests.join(u" And ")));
}

// The names in p1 and p2 serve twice, to find the cells in the grid and as columns in the
// statement, so the grid must call them as the table does.
void updateOneField(EntryCall& call) {
    if (!mayChange(call, Right::Edit)) return;
    const QString key = call.p1.trimmed(), field = call.p2.trimmed();
    if (!call.grid().ColumnByName(field)) return refuse(call, {phrases::noSuchColumn.text().arg(field)});
    const QString keyValue = storedCell(call.grid(), key, 1);
    // An empty key would turn the Update on records whose key is empty.
    if (keyValue.isEmpty()) return refuse(call, {keyIsEmpty.text().arg(key)});
    call.books().RunSQL(sql("Update %c Set %c=%u Where %c=%u", call.form.TableName, field,
                            storedCell(call.grid(), field, 1), key, keyValue));
    call.entry.markSaved();
}

// Both accounts of a row get the same value: 1 if the tick cell holds text, 0 if it's empty.
void markBankAccounts(EntryCall& call) {
    if (!mayWrite(call, "Subject", Right::Edit)) return;
    GridTable& grid = call.grid();
    const Column ticks = Column::byName(grid, call.p1);
    const Column accounts[] = {Column::byName(grid, call.p2), Column::byName(grid, call.p3)};
    TZyQuery books = call.books();
    sqlserver::Transaction transaction(*books.connection());
    // Statements run in the order of the rows, so for an account that stands twice the later row
    // decides: ticked in row 2 and not in row 5, it ends with 0.
    for (const int row : grid.dataRows())
        for (const Column& account : accounts)
            if (!account.text(row).isEmpty())
                books.RunSQL(sql("Update Subject Set BankSelect=%n Where SubjectCode=%s",
                                 ticks.text(row).isEmpty() ? 0 : 1, account.text(row)));
    transaction.commit();
}

// The names are used both for the grid's columns and for the record's fields. An empty rule, {},
// means Per alone.
struct PercentRule {
    QStringList fields = {"Per"};
};
const PercentRule fivePercents{{"Per", "Per2", "Per3", "Per4", "Per5"}};

// The script's condition ends in "MaterialCode=".
QString selectUpToCode(const Call& call) {
    // The variables of the condition are expanded once for the whole grid, so it can't depend on a
    // row. What differs is the code that the callers append: "Kind=2 And MaterialCode=" and item
    // 15 select the record of item 15 with Kind 2.
    return sql("Select * From %c Where %c", call.p1, call.form.ExpandSqlText(call.p2, true));
}

void loadPercents(EntryCall& call, const PercentRule& rule) {
    GridTable& grid = call.grid();
    const QString select = selectUpToCode(call), account = call.value("Variable.SubjectCode");
    const Column codes = Column::byName(grid, u"MaterialCode");
    TZyQuery record = call.books();
    for (int row = 1, last = lastRowInUse(grid); row <= last; ++row) {
        record.ExecSQL(sql("%c%s", select, codes.text(row)));
        for (const QString& field : rule.fields) grid.SetByName(field, row, record.text(field));
        // Set whether or not the item has a record, because savePercents takes the account from
        // the row when it adds one.
        grid.SetByName(u"SubjectCode", row, account);
    }
}

void savePercents(EntryCall& call, const PercentRule& rule) {
    GridTable& grid = call.grid();
    const QString select = selectUpToCode(call);
    const Column codes = Column::byName(grid, u"MaterialCode");
    TZyQuery record = call.books();
    // Does two things: the count says whether the item has a record, and the query it leaves open
    // is the one that edit, append and setField then work on.
    const auto isStored = [&](int row) { return record.ExecSQL(sql("%c%s", select, codes.text(row))) > 0; };
    std::vector<int> rows;
    for (const int row : grid.dataRows())
        if (!codes.text(row).isEmpty()) rows.push_back(row);
    if (!mayWrite(call, call.p1, Right::Edit)) return;
    // The right to insert is needed just when some item has no record yet. Asking before the
    // transaction means that a refusal leaves no part of the rows written.
    if (!std::ranges::all_of(rows, isStored) && !mayWrite(call, call.p1, Right::Insert)) return;
    sqlserver::Transaction transaction(*record.connection());
    for (const int row : rows) {
        // Must run again for each row, since the check above left the query at another item. It
        // also finds what this loop has added: if item 15 stands in rows 1 and 3 and is new, row 1
        // appends it and row 3 edits the same record, provided the condition fits it.
        if (isStored(row)) {
            record.edit();
        } else {
            // Item and account are set in a new record alone; an existing one keeps its own.
            record.append();
            record.setField(u"MaterialCode", codes.text(row));
            record.setField(u"SubjectCode", grid.GetByName(u"SubjectCode", row));
        }
        for (const QString& field : rule.fields) record.setField(field, storedCell(grid, field, row));
        record.post();
    }
    transaction.commit();
    call.entry.markSaved();
}

constexpr auto percentItems = "table; condition that ends in \"MaterialCode=\"";

}  // namespace

extern const Commands entryDirectSaveCommands = {
    {"SaveDirect", In::PlainEntries, "", "Inserts every row into the definition's table", insertAllRows},
    {"SaveListHog", In::Entries, "key field,second key field",
     "Writes the fields of the panels into the record of Karkerd that the first row names", updateWorkRecord},
    {"SaveMaterial", In::PlainEntries, "key column; column",
     "Writes one cell of the first row into its record of the definition's table", updateOneField, twoPacked},
    {"ControlAsnad", In::PlainEntries, "tick column; account column; second account column",
     "Sets BankSelect of both accounts of each row by its tick", markBankAccounts, threePacked},
    {"LoadTable", In::PlainEntries, percentItems,
     "Reads Per for each row's item; SubjectCode is the variable of that name", with(loadPercents, {}), twoPacked},
    {"LoadTable5", In::Entry, percentItems,
     "Reads Per to Per5 for each row's item; SubjectCode is the variable of that name",
     with(loadPercents, fivePercents), twoPacked},
    {"SaveTable", In::PlainEntries, percentItems, "Writes Per for each row's item, in a new record where there is none",
     with(savePercents, {}), twoPacked},
    {"SaveTable5", In::Entry, percentItems,
     "Writes Per to Per5 for each row's item, in a new record where there is none", with(savePercents, fivePercents),
     twoPacked},
};
