// A list as a picker: its rows, the records behind them or their codes go to the window that opened it.
#include "forms/list/commands/handover/HandOver.h"
#include "actions/Command.h"
#include "actions/engines/handover/NewestEntry.h"
#include "actions/engines/handover/SharedGrid.h"
#include "actions/engines/loading/AppendRecords.h"
#include "actions/engines/rows/EditMark.h"
#include "actions/engines/rows/LastRow.h"
#include "catalog/OwnQueries.h"
#include "forms/list/engines/RowWalk.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

using ColumnPairs = std::vector<std::pair<Column, Column>>;  // target, source

// Writes into the target's last row, whatever it holds, so the caller decides beforehand whether
// that row may be overwritten. Cells of columns that aren't in the pairs keep their contents.
void copyRow(GridTable& target, const ColumnPairs& columns, int source) {
    const int row = target.rowCount() - 1;
    for (const auto& [to, from] : columns) to.set(row, from.text(source));
    markEdited(target, row);
}

// The last row is filled while it waits or is half typed; a complete one stays as it is.
void appendCopies(GridTable& target, const ColumnPairs& columns, const std::vector<int>& rows) {
    // Nothing to copy means no new row and no noted change in the target.
    if (rows.empty()) return;
    const int last = target.rowCount() - 1;
    if (!isUntouched(target, last) && target.CanSaveRow(last)) target.AppendRow();
    for (const int row : rows) {
        // Each copy is followed by a fresh row, which takes the next copy and in the end waits for
        // input. Three copies into a grid with one waiting row leave four rows.
        copyRow(target, columns, row);
        target.AppendRow();
    }
    noteChange(target);
}

// A document names no prefix: the one that stands was left by another window, so there it is only tried first.
ColumnPairs sameColumns(GridTable& target, GridTable& source, const QString& prefix, bool toDocument,
                        const QString& only) {
    // Without a "-" the text doesn't count as a list, and an empty list lets every column through:
    // "-A-B-" limits the copy to A and B, while "A" alone limits nothing.
    const QStringList wanted = only.contains(u'-') ? SplitText(only, u"-") : QStringList();
    ColumnPairs columns;
    for (int index = 1; index < source.columnCount(); ++index) {
        const TZyColumn& column = source.column(index);
        const QString name = column.DisplayName.trimmed();
        // Only columns with stored or calculated data are copied; other kinds of field are passed
        // over.
        if (column.FieldKind != fkData && column.FieldKind != fkCalculated) continue;
        if (name.isEmpty() || !(wanted.isEmpty() || wanted.contains(name, Qt::CaseInsensitive))) continue;
        // The account columns lose "Subject" before the prefix is added: with the prefix X,
        // SubjectCode goes to XCode and SubjectName to XName, while Amount goes to XAmount.
        const QString ending = sameName(name, u"SubjectCode") ? "Code" : sameName(name, u"SubjectName") ? "Name" : name;
        // If the document has no XCode, the value goes to Code instead. Other targets get no such
        // second try.
        const bool bare = toDocument && target.nameIndex(QString(prefix + ending)) < 0;
        columns.emplace_back(Column::byName(target, bare ? ending : QString(prefix + ending)),
                             Column::byName(source, name));
    }
    return columns;
}

// The defaults append every ticked row without a prefix, so a command names only what differs.
struct CopyRule {
    bool intoOneRow = false;
    bool takesPrefix = false;    // column names get the prefix of the window that shared its grid
    bool knowsDocuments = true;  // the first parameter "0" copies into the document's rows
};

void copyTicked(Call& call, const CopyRule& rule) {
    const bool toDocument = rule.knowsDocuments && call.p1 == u"0";
    // Two different grids can receive the rows: the document's, or the one that SaveBodyGrid has
    // shared. When the chosen one isn't there, the command ends without a message.
    GridTable* target = (toDocument ? SharedBodyGrid() : selectionGrid().SelSgGrid).get();
    if (!target) return;
    const std::vector<int> rows = tickedRows(call.grid());
    // The message from the third parameter appears only for a document; elsewhere an empty
    // selection ends silently.
    if (rows.empty() && toDocument && !call.p3.trimmed().isEmpty()) ShowInfoBox(call.p3);
    if (rows.empty()) return;
    // The column list in the second parameter counts only for a document. Any other target gets
    // all data columns.
    const ColumnPairs columns = sameColumns(*target, call.grid(), rule.takesPrefix ? selectionGrid().SelOption : "",
                                            toDocument, toDocument ? call.p2 : QString());
    if (!rule.intoOneRow) return appendCopies(*target, columns, rows);
    // Of several ticked rows only the last is copied. It overwrites the target's last row even
    // when that is complete, and no new row follows.
    copyRow(*target, columns, rows.back());
    noteChange(*target);
}

void copyAllRows(Call& call) {
    GridTable* target = SharedBodyGrid().get();
    if (!target) return;
    const Items sources = itemsOf(call.p2, u"-");
    // Targets and sources are paired by position. The number of pairs so far is the index of the
    // next source, so "A-B" with "X-Y" fills A from X and B from Y.
    ColumnPairs columns;
    for (const QString& name : itemsOf(call.p1, u"-"))
        columns.emplace_back(Column::byName(*target, name), Column::byName(call.grid(), sources[std::ssize(columns)]));
    std::vector<int> rows(size_t(dataRowCount(call.grid())));
    // Data rows are numbered from 1, so five of them give 1 to 5; ticks play no part here.
    std::iota(rows.begin(), rows.end(), 1);
    appendCopies(*target, columns, rows);
}

void copyToEntryWindow(Call& call) {
    const CommandWindow* entry = newestEntryWindow();
    GridTable* target = receiver(call, entry ? entry->FormInfo.Grid : nullptr);
    if (!target) return;
    ColumnPairs columns;
    // The target stands before the colon: "A:B" writes this list's B into the other window's A.
    for (const QString& pair : itemsOf(call.p1, u",")) {
        const Items names = itemsOf(pair, u":");
        columns.emplace_back(Column::byName(*target, names[0]), Column::byName(call.grid(), names[1]));
    }
    appendCopies(*target, columns, tickedRows(call.grid()));
}

// Builds the query from the table, the condition and the key field in the command's three
// parameters. The command's own condition is bracketed, so it may contain an Or; the one that the
// caller passes isn't, so it must not have one at its top level.
TZyQuery recordsOfKey(const Call& call, const QString& key, const QString& condition) {
    TZyQuery records =
        companyRecords(sql("Select * From %c Where (%c) And %c And %c=%u Order By 1", call.p1,
                           call.p2.trimmed().isEmpty() ? QStringLiteral("1=1") : call.p2, condition, call.p3, key));
    return records;
}

void attachRecords(Call& call) {
    const QString key = call.value(call.p3.trimmed()).trimmed();
    // The receiver is asked for only when the current row has a key.
    GridTable* target = key.isEmpty() ? nullptr : receiver(call, services().documents->onShow());
    if (!target) return;
    // Only records of the active year are attached here, whereas attachRecordsOfTicked passes 1=1
    // and takes all years.
    TZyQuery records = recordsOfKey(call, key, sql("SanadYear=%n", session().ActiveYear));
    if (records.atEnd()) return ShowInfoBox(messageText(messages::nothingFound));
    appendRecords(*target, records, {.asLoaded = true});
}

void attachRecordsOfTicked(Call& call) {
    const Column tick = Column::byField(call.grid(), u"Selected"), key = Column::byField(call.grid(), call.p3);
    // All queries are made before the first record is appended, so the ticks are read while the
    // grids are still unchanged. If no ticked row has a key, no receiver is asked for.
    std::vector<TZyQuery> found;
    for (const int row : call.grid().dataRows())
        if (!tick.text(row).isEmpty() && !key.text(row).isEmpty())
            found.push_back(recordsOfKey(call, key.text(row), "1=1"));
    GridTable* target = found.empty() ? nullptr : receiver(call, selectionGrid().SelSgGrid.get());
    if (!target) return;
    for (TZyQuery& records : found) appendRecords(*target, records, {.asLoaded = true});
}

void storeCodes(Call& call) {
    const Column code = Column::byName(call.grid(), call.p1), level = Column::byName(call.grid(), call.p2);
    QStringList tests;
    // The list begins and ends with a semicolon, so every code in it stands between two: 101 and
    // 205 give ";101;205;". Without ticked rows it is just ";".
    QString codes = QStringLiteral(";");
    for (const int row : tickedRows(call.grid())) {
        // Each code is tested against the column of its own level, so codes of levels 1 and 2 give
        // a test on SLevel1 and one on SLevel2, joined by Or.
        tests << sql("SLevel%n=%s", CleanTextToInt64(level.text(row)), code.text(row));
        codes += code.text(row) + u';';
    }
    const QString name = "Variable." + call.p3.trimmed();
    call.form.SetSqlValue(name + "Value", tests.join(u" Or "));
    call.setValue(name + "Select", codes);
}

void tickStoredCodes(Call& call) {
    const TDualItem* stored = GlobalVariables().ItemByName(QString(call.p2.trimmed() + "Select"));
    // If nothing is stored under this name, the ticks stay as they are.
    if (!stored) return;
    // The outer semicolons would otherwise yield empty codes, and rows without a code would be
    // ticked.
    const QStringList list = stored->Value.split(u';', Qt::SkipEmptyParts);
    const QSet<QString> codes(list.begin(), list.end());
    const Column code = Column::byName(call.grid(), call.p1), tick = Column::byName(call.grid(), u"Selected");
    // Every row is written, so earlier ticks on other codes disappear; a stored ";" clears them
    // all.
    forRows(call.grid(), [&](int row) { tick.set(row, codes.contains(code.text(row)) ? "*" : ""); });
}

constexpr Unpack twoTrimmed{2, 2, true};
constexpr auto copyItems = "0 for the document; -column-column-; message when none is ticked";

}  // namespace

// clang-format off
extern const Commands listHandOverCommands = {
    {"SaveBodyGrid", In::Lists, "", "The rows that are handed over from now on go into this list",
     [](Call& call) { selectionGrid().SelSgGrid.share(call.grid()); }},
    {"ReplaceSelect", In::List, copyItems, "Copies the ticked rows into the shared grid, its prefix before their column names",
     with(copyTicked, {.takesPrefix = true}), twoTrimmed},
    {"ReplaceSelect", In::List2, copyItems, "Copies the ticked rows into the shared grid", with(copyTicked, {}), twoTrimmed},
    {"ReplaceSelect", In::TabbedList, "", "Copies the ticked rows into the shared grid",
     with(copyTicked, {.knowsDocuments = false})},
    {"ReplaceSelectOne", In::List, copyItems,
     "Copies the last ticked row into the last row of the shared grid, its prefix before the column names",
     with(copyTicked, {.intoOneRow = true, .takesPrefix = true}), twoTrimmed},
    {"ReplaceSelectOne", In::List2, copyItems, "Copies the last ticked row into the last row of the shared grid",
     with(copyTicked, {.intoOneRow = true}), twoTrimmed},
    {"MoveKala", In::List, "target[-target…]; source[-source…]", "Copies these columns of every row into the document",
     copyAllRows, twoTrimmed},
    {"MoveRelation", In::PlainLists, "target:source, ...", "Copies these columns of the ticked rows into the data-entry window",
     copyToEntryWindow},
    {"Elhagh", In::PlainLists, "table; condition; key field",
     "The year's records with the current row's key become rows of the open document", attachRecords},
    {"SelectDarkhast", In::Lists, "table; condition; key field",
     "The records with the keys of the ticked rows become rows of the shared grid", attachRecordsOfTicked},
    {"CreateCode", In::PlainLists, "code column; level column; name",
     "Keeps the ticked codes in two variables: a condition in …Value, a list in …Select", storeCodes, Unpack{3, 3, true}},
    {"RestoreCode", In::PlainLists, "code column; name", "Ticks the codes that CreateCode has kept, and no others",
     tickStoredCodes, twoTrimmed},
};
// clang-format on
