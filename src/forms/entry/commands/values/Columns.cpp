// Commands that fill a column in all rows: with a value, a number, or values of other columns.
#include "actions/Command.h"
#include "actions/engines/loading/RecordsByKey.h"
#include "actions/engines/rows/BulkWrite.h"
#include "actions/engines/rows/PanelDefaults.h"
#include "catalog/DocumentKinds.h"
#include "forms/entry/EntryCall.h"
#include "forms/entry/engines/EntryRows.h"
#include "forms/entry/engines/Splits.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

// The last row is worked out once, before the first visit, so a visit that fills cells can't move
// the end of the loop. The cursor isn't touched: this suits visits that read cells by row number,
// not by value names.
template <class Visit>
void forRows(const EntryCall& call, Visit visit) {
    for (int row = 1, last = lastRowToFill(call); row <= last; ++row) visit(row);
}

// Makes each row the current one in turn, since value names read the current row. The last row stays current.
template <class Visit>
void standOnEachRow(const EntryCall& call, Visit visit) {
    GridTable& grid = call.grid();
    // Lives until the function returns, so it spans the cursor moves as well as the writes.
    const BulkWrite writing(grid);
    // The cursor walks on to the end of the grid although visits stop at the last row to fill.
    // With a rowCount of 10 and 7 as the last row to fill, rows 1 to 7 are visited, 8 and 9 are
    // only stood on, and the cursor ends on 9.
    for (int row = 1, last = lastRowToFill(call); row < grid.rowCount(); ++row) {
        grid.placeCursor(grid.currentCol(), row);
        if (row <= last) visit(row);
    }
}

struct CopyRule {
    bool plainFormCopiesCells = false;  // unless it names the header; the cursor then stays where it is
};

// A comma in the first parameter selects the packed form, which holds all names itself; otherwise
// field and value come from the first two parameters. Only the packed form can have a third item.
void valueIntoRows(EntryCall& call, const CopyRule& rule) {
    const bool isPacked = call.p1.contains(u',');
    const Items items = isPacked ? itemsOf(call.p1, u",") : Items({call.p1.trimmed(), call.p2.trimmed()});
    // Read before any cell changes and before the cursor moves, so the result belongs to the row
    // where the command was started.
    if (items.size() == 3) call.result = call.value(items[2]);
    // The prefix is dropped only to find a column: "Main.Price" looks for "Price". The value below
    // is still asked for under its full name.
    const auto bare = [](const QString& name) { return name.startsWith(u"Main.") ? name.mid(5) : name; };
    const Column target = Column::byField(call.grid(), bare(items[0])),
                 source = Column::byField(call.grid(), bare(items[1]));
    // A source that is a column of the grid can be copied row by row. Any other name has to be
    // evaluated with the cursor on each row, which also leaves the cursor on the last one.
    if (rule.plainFormCopiesCells && !isPacked && source.exists())
        forRows(call, [&](int row) { target.set(row, source.text(row)); });
    else
        standOnEachRow(call, [&](int row) { target.set(row, call.value(items[1])); });
}

void valueIntoRowsBeforeFirstSale(EntryCall& call) {
    static constexpr Phrase sold{u"این عمل بدلیل ثبت فاکتور فروش کنسل میگردد",
                                 u"Not done: there are sales in this year already", u"ألغيت العملية لوجود فواتير بيع"};
    // One sale line of the active year is enough to refuse, hence Top 1. The check comes before
    // the first write, so a refusal leaves the rows as they were.
    if (call.books().ExecSQL(sql("Select Top 1 FacCode From FactorRow Where AType=%n And SanadYear=%n", saleKind,
                                 session().ActiveYear)) > 0)
        return ShowInfoBox(sold);
    // The default rule evaluates the value in each row even for the plain form, so here the cursor
    // always ends on the last row.
    valueIntoRows(call, {});
}

void nameInvoices(EntryCall& call) {
    if (!call.p1.contains(u',')) {
        const Column note = Column::byField(call.grid(), call.p1);
        return standOnEachRow(call, [&](int row) {
            // Appends to what the cell already holds, so a second run adds the text a second time.
            note.set(row, note.text(row) + QStringLiteral(" ، ") + call.value(call.p2) + QStringLiteral("فاکتور "));
        });
    }
    const Items names = itemsOf(call.p1, u",");
    // The tick's value in the row that is current at the start; the walk below changes the current
    // row.
    call.result = call.value(names[2]);
    QString ticked;
    standOnEachRow(call, [&](int) {
        // Any text that isn't blank counts as a tick. Each piece brings its own separator, so two
        // invoices read like "T12 - T15 - ", with the separator at the end as well.
        if (!call.value(names[2]).trimmed().isEmpty())
            ticked += call.value("AtypeText") + call.value(names[1]) + QStringLiteral(" - ");
    });
    // Written once, after the walk. Without a ticked row the target becomes empty.
    call.setValue(names[0], ticked);
}

void fillEmptyCells(EntryCall& call) {
    if (!call.p3.isEmpty()) call.result = call.value(call.p3);
    // Targets and sources pair up by position: "A-B" with "C-D" fills A from C and B from D. There
    // must be at least as many sources as targets.
    const Items targets = dashItems(call.p1), sources = dashItems(call.p2);
    forRows(call, [&](int row) {
        // Pairs are worked in order within a row, so a later pair can read a cell that an earlier
        // one has just filled: "A-B" with "C-A" can carry C through A into B. Cells with only
        // spaces count as empty.
        for (qsizetype at = 0; at < targets.size(); ++at)
            if (call.grid().GetByName(targets[at], row).trimmed().isEmpty())
                call.grid().SetByName(targets[at], row, call.grid().GetByName(sources[at], row));
    });
}

void takeBySide(EntryCall& call) {
    GridTable& grid = call.grid();
    const Items names = itemsOf(call.p1, u",");
    const Column ofDebit = Column::byName(grid, names[0]), ofCredit = Column::byName(grid, names[1]),
                 target = Column::byName(grid, names[2]);
    const Column debit = Column::byName(grid, u"BedehkarEx"), credit = Column::byName(grid, u"BestankarEx");
    forRows(call, [&](int row) {
        // The two tests are independent. If both amounts are set, the credit column wins because
        // it is written last; if both are zero, the target keeps its text.
        if (!debit.amount(row).isZero()) target.set(row, ofDebit.text(row));
        if (!credit.amount(row).isZero()) target.set(row, ofCredit.text(row));
        // Comes after the copies and applies to rows without an amount too, so a target that
        // contains "Bed", in this letter case, ends empty wherever the text came from.
        if (target.text(row).contains(u"Bed")) target.set(row, {});
    });
}

void codesForNames(EntryCall& call) {
    // The whole list of accounts is set up once and searched in memory by name, instead of asking
    // the database for each row.
    RecordsByKey accounts(QStringLiteral("Select SubjectCode,SubjectName From Subject Order By SubjectCode"),
                          u"SubjectName");
    const Column name = Column::byName(call.grid(), call.p1), code = Column::byName(call.grid(), call.p2);
    forRows(call, [&](int row) {
        // An empty name isn't looked up. It gives the same empty answer as an unknown name, and
        // both leave the row's code as it is.
        const QString found =
            name.text(row).isEmpty() ? QString() : accounts.text(name.text(row), u"SubjectCode").trimmed();
        if (!found.isEmpty()) code.set(row, found);
    });
}

void numberRows(EntryCall& call) {
    const Column column = Column::byName(call.grid(), call.p1);
    forRows(call, [&](int row) { column.set(row, QString::number(row)); });
}

void emptyColumns(EntryCall& call) {
    for (const QString& name : dashItems(call.p1))
        forRows(call, [&](int row) { call.grid().SetByName(name, row, {}); });
    // Must follow the loop, so that the panel is loaded from columns that are already empty.
    call.entry.loadTopPanel();
}

void joinedKeyIntoRows(EntryCall& call) {
    const Items items = commaItems(call.p1);
    QStringList values;
    // Values are read once, in the row that is current now, so all rows get the same text.
    // "Key,A-B" with 12 and 7 writes "12-7"; an empty value keeps its place, as in "12-".
    for (const QString& name : dashItems(items[1])) values << call.value(name).trimmed();
    const Column column = Column::byName(call.grid(), items[0]);
    forRows(call, [&](int row) { column.set(row, values.join(u'-')); });
}

void spreadOverGroup(EntryCall& call) {
    const Column code = Column::byName(call.grid(), u"MaterialCode"), share = Column::byName(call.grid(), u"per");
    // Both texts are copied before the loop, which writes into the current row as well.
    const QString group = code.text(call.row()), value = share.text(call.row());
    forRows(call, [&](int row) {
        // Belonging to the group means starting with its code: "12" covers "12" and "1205" but not
        // "31205". An empty code would be the start of every code and so overwrite the whole
        // column.
        if (group.isEmpty() || !code.text(row).startsWith(group)) return;
        share.set(row, value);
        markEdited(call.grid(), row);
    });
}

void rowsFromText(EntryCall& call) {
    const QString text = call.value(call.p1).trimmed();
    // Has to come before the grid is emptied, so that an empty text costs no rows.
    if (text.isEmpty()) return;
    const QStringList cells = SplitText(text, u"#");
    call.entry.rowsReplaced();
    emptyGrid(call.grid());
    // Row 0 is the header: three pieces need a row count of 4 and fill rows 1 to 3.
    call.grid().setRowCount(int(cells.size()) + 1);
    const Column column = Column::byName(call.grid(), call.p2);
    for (int row = 1; row <= cells.size(); ++row) column.set(row, cells[row - 1]);
}

constexpr auto copyParameters = "field; value, or: field,value[,value that is the result]";
constexpr auto copies = "Every row's field takes the value, as it reads in that row";

}  // namespace

// A name may stand twice if the windows differ. SetVariableGrid copies cells without moving the
// cursor in one kind of window and evaluates the value row by row in the others.
extern const Commands entryColumnCommands = {
    {"SetVariableGrid", In::Entry, copyParameters, copies, with(valueIntoRows, {.plainFormCopiesCells = true})},
    {"SetVariableGrid", In::Picture | In::Entry2, copyParameters, copies, with(valueIntoRows, {})},
    {"SetVariableGridNoFactorExist", In::Entry, copyParameters,
     "Every row's field takes the value, as it reads in that row, while the year has no sale",
     valueIntoRowsBeforeFirstSale},
    {"SetVariableGridTik", In::Entry, "target,number,tick; or: field; number",
     "A text that names the ticked invoices; or each row's behind its field", nameInvoices},
    {"SetVariableGridP", In::PlainEntries, "target[-target…]; source[-source…]; [value that is the result]",
     "Empty cells take those of other columns", fillEmptyCells},
    {"HavalBedBes", In::Entry, "column for debits,column for credits,target",
     "The target takes the column of the row's side", takeBySide},
    {"NametoCode", In::Entry, "column of names; column of codes", "Finds each row's account by its name",
     codesForNames},
    {"SetTop", In::Entries, "", "What the fields of the panels hold goes into every row",
     [](Call& call) { spreadPanelDefaults(call.grid(), call.grid(), call.grid().rowCount() - 1); }},
    {"Sorting", In::PlainEntries, "column", "Numbers the rows from 1", numberRows},
    {"ClearTxt", In::PlainEntries, "column[-column…]", "Empties the columns, and their fields above the grid",
     emptyColumns},
    {"UpdateJoinLink", In::PlainEntries, "column,value[-value…]", "Every row takes the values, joined by \"-\"",
     joinedKeyIntoRows},
    {"AddtoAllPer", In::PlainEntries, "", "The goods below the current row's MaterialCode take its per",
     spreadOverGroup},
    {"FillGridMemo", In::PlainEntries, "value; column", "One row for each piece of a text that is joined by \"#\"",
     rowsFromText, twoPacked},
};
