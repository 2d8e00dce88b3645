// Checks over all rows: values that must not repeat, rows that must be complete, and how many there may be.
#include "actions/Command.h"
#include "actions/engines/messages/SharedPhrases.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/LastRow.h"
#include "forms/entry/commands/checks/CellGuard.h"
#include "forms/entry/engines/EntryQueue.h"
#include "forms/entry/engines/EntryRows.h"
#include "forms/entry/engines/Splits.h"
#include "session/MessageNumbers.h"
#include "session/Session.h"
#include "toolkit/table/SelectionProtocol.h"
#include "toolkit/values/SameWords.h"
#include "toolkit/values/Texts.h"
#include "toolkit/values/TypedNumber.h"

namespace {

// Checks grid rows for scripts: repeated codes, numbers and notes, incomplete rows, circular
// recipes, loose tax brackets and row counts. A command function looks up its columns from the
// call's parameters, compares their cells, and either returns quietly or hands a phrase to reject
// or rejectRow. The checks that use rejectRow end at the first bad row and pass its number and a
// field along with the text. A few commands also set call.result, so the script has a value to go
// on with. Two commands refuse nothing: one empties unfinished dates, the other stores a row limit
// in the call's state.
constexpr int languageWithoutAlerts = 5;
// The wordings stand in the order Persian, English, Arabic. The callers fill %1 and %2 through
// arg, so a placeholder has to stand in all three wordings of its phrase.
constexpr Phrase codeRepeats{u"کد وارد شده تکراری می باشد", u"The code was entered before", u"الرمز المدخل مكرر"},
    numberRepeats{u"شماره چک وارد شده تکراری میباشد\nشماره ردیف %1 و %2",
                  u"The cheque number was entered twice\nRows %1 and %2", u"رقم الشيك مكرر\nالسطران %1 و %2"},
    noteRepeats{u"شرح وارد شده تکراری میباشد", u"The description was entered before", u"الشرح المدخل مكرر"},
    isNoName{u"«%1» عدد است و نام نیست", u"\"%1\" is a number, not a name", u"«%1» رقم وليس اسما"},
    numberIsMissing{u"لطفا شماره چک را وارد نمائید. ردیف شماره %1", u"Please enter the cheque number in row %1",
                    u"يرجى إدخال رقم الشيك في السطر %1"},
    madeOfItself{u"«%1» ماده‌ای از خودش می‌شود (ردیف %2)",
                 u"\"%1\" would be a material of itself (row %2)", u"«%1» يصبح مكونا لنفسه (السطر %2)"},
    bracketsOverlap{
        u"پله‌ها روی هم افتاده‌اند. هر پله باید از پایان پله قبل شروع شود",
        u"Two brackets overlap. Each must begin where the one before ends",
        u"تتداخل الشرائح. يجب أن تبدأ كل شريحة حيث تنتهي سابقتها"},
    bracketIsMissing{u"بین دو پله جای خالی هست. هر پله باید از پایان پله قبل شروع شود",
                     u"There is a gap between two brackets. Each must begin where the one before ends",
                     u"بين شريحتين فجوة. يجب أن تبدأ كل شريحة حيث تنتهي سابقتها"},
    problemInRow{u"اشکال در ردیف شماره   %1", u"Problem in Row Number   %1", u"خطأ في السطر رقم   %1"};

// The current row is left out of the comparison, since it holds the code itself and would
// otherwise count as its own repetition. The code comes from a value (p1) and is looked for in a
// column (p2), so the two parameters may name different things.
void refuseRepeatedCode(EntryCall& call) {
    const Column codes = Column::byField(call.grid(), call.p2);
    const QString code = call.value(call.p1);
    guardCell(call, codeRepeats, [&](int row) { return row != call.row() && sameWords(codes.text(row), code); });
}

// Refuses repeated numbers. Each row is named with the next row that has the same number.
void refuseRepeatedNumbers(EntryCall& call) {
    // The guard is opened before the search, and the pairs found below are then rejected one by
    // one.
    openCellGuard(call);
    const Column numbers = Column::byField(call.grid(), call.p2);
    // Maps a number to the last row where it was seen. A number not met before yields 0, which
    // can't be a data row because row 0 is the heading, so the test below takes 0 as "no earlier
    // row". The letters are unified first, so that two spellings of one text share a key.
    QHash<QString, int> lastRows;
    // Keyed by the earlier row and sorted, so the messages come from top to bottom. The same
    // number in rows 2, 5 and 7 gives the pairs 2 and 5, then 5 and 7, but not 2 and 7.
    std::map<int, int> pairs;
    for (const int row : call.grid().dataRows())
        if (const int before = std::exchange(lastRows[sqlserver::withPersianLetters(numbers.text(row))], row))
            pairs[before] = row;
    for (const auto& [first, second] : pairs)
        reject(call, Refuse::chequeState, {.text = numberRepeats.text().arg(first).arg(second), .field = call.p2});
}

// A number that is typed as a name was meant for another cell, so the former name comes back.
void refuseNumberAsName(EntryCall& call) {
    // The typed text is the result unless it turns out to be a number, so a proper name passes
    // through unchanged.
    call.result = call.value(call.p1);
    const QString typed = call.result.trimmed();
    // An empty fault means that the text could be read as a number. With takesMinus, "-5" counts
    // as a number as well. Blank input is left to other checks.
    if (typed.isEmpty() || !readTypedNumber(typed, {.takesMinus = true}).fault.isEmpty()) return;
    // The result goes back to what the cell held before, or to nothing where no left cell is
    // known. The message still shows the typed text, which was kept separately for that purpose.
    call.result = leftCell() ? leftCell()->before : QString();
    reject(call, {.stops = true, .holdsCaret = true, .dropsValue = call.result.trimmed().isEmpty()},
           {isNoName.text().arg(typed)});
}

// Uses p1 twice: as the value that was entered and as the column in which it is looked for. The
// result is set before the check, so the script gets the text whether or not it is refused.
void refuseRepeatedNote(EntryCall& call) {
    GridTable& grid = call.grid();
    if (TZyColumn* current = grid.ColumnByCol(grid.currentCol())) current->IsMove = true;
    call.result = call.value(call.p1);
    const Column notes = Column::byField(grid, call.p1);
    int count = 0;
    for (const int row : grid.dataRows()) count += sameWords(notes.text(row), call.result);
    // The count includes the row that is being edited, so 1 is the normal case and a repetition
    // starts at 2.
    if (count > 1) reject(call, Refuse::holdOnly, {noteRepeats});
}

// Ends at the first row that lacks a number although its kind is in the list of p3. Rows that
// could not be saved anyway are passed over here.
void demandChequeNumbers(EntryCall& call) {
    GridTable& grid = call.grid();
    const Column kinds = Column::byName(grid, call.p1), numbers = Column::byName(grid, call.p2);
    for (int row = 1, last = lastRowInUse(grid); row <= last; ++row)
        if (numbers.text(row).isEmpty() && kindIsIn(call.p3, kinds.text(row)) && grid.CanSaveRow(row))
            return rejectRow(call, Refuse::saveCheck, numberIsMissing.text().arg(row), row, call.p2.trimmed());
}

// What sets the two commands apart that share demandCompleteRows. With onlyWithKey, a row without
// a key, or with nothing but given values, counts as unused and may stay incomplete.
struct CompleteRule {
    bool onlyWithKey = false;
    bool leavesQueue = false;  // the window leaves the queue of those who save
};

// Finds the first row that can't be saved or lacks a value in the extra column of p2, and rejects
// it with the name of the field to fill.
void demandCompleteRows(EntryCall& call, const CompleteRule& rule) {
    GridTable& grid = call.grid();
    const Column keys = Column::byField(grid, call.p1), typed = Column::byField(grid, call.p2);
    for (const int row : grid.dataRows()) {
        // Tests the text and not the amount, so a typed 0 is a value here. Without such a column
        // the extra demand falls away.
        const bool lacksTyped = typed.exists() && typed.text(row).isEmpty();
        if (grid.CanSaveRow(row) && !lacksTyped) continue;
        if (rule.onlyWithKey && (keys.text(row).isEmpty() || holdsOnlyGivenValues(call, row))) continue;
        // This window gives up its place in the save queue before the row is rejected, since the
        // save it queued for won't take place now.
        if (rule.leavesQueue && isInSaveQueue(call.form)) call.run("ControlNetWork", "Off");
        if (lacksTyped)
            return rejectRow(call, Refuse::saveCheck, lacksValueText(grid.column(typed.index())), row, call.p2);
        // May be null when no single column can be named; the row is then rejected with an empty
        // field name.
        const TZyColumn* missing = missingColumn(grid, row);
        const QString text = messageText(messages::requiredFields).trimmed() + u' ' + problemInRow.text().arg(row);
        // In the language without alerts just the text is dropped. The row is refused all the same
        // and the script stops as in the others.
        return rejectRow(call, Refuse::saveCheck,
                         session().CurrentLanguageId == languageWithoutAlerts ? QString() : text, row,
                         missing ? missing->FieldName : QString());
    }
}

// Refuses a product that is a material of itself, also through the recipes of other products.
void refuseOwnMaterials(EntryCall& call) {
    const Column products = Column::byField(call.grid(), call.p1), materials = Column::byField(call.grid(), call.p2);
    // The recipes come from the rows of this grid, one entry for a product and one of its
    // materials. Rows without a product are left out, so an empty material leads nowhere in the
    // walk below.
    QMultiHash<QString, QString> recipes;
    for (const int row : call.grid().dataRows())
        if (!products.text(row).isEmpty()) recipes.insert(products.text(row), materials.text(row));
    for (const int row : call.grid().dataRows()) {
        const QString product = products.text(row);
        // Materials whose recipes were already opened for this row. Without this set, a circle
        // that doesn't pass through the product, such as B from C and C from B under product A,
        // would never end.
        QSet<QString> known;
        QStringList open{materials.text(row)};
        // Walks from the row's material down through the recipes. With the rows A from B, B from C
        // and C from A, the first row opens B, then C, then meets A again and is refused.
        while (!product.isEmpty() && !open.isEmpty()) {
            const QString material = open.takeLast();
            if (material == product)
                return rejectRow(call, Refuse::saveCheck, madeOfItself.text().arg(product).arg(row), row, call.p2);
            if (known.contains(material)) continue;
            known << material;
            open << recipes.values(material);
        }
    }
}

// Refuses tax brackets that overlap or leave gaps, since wages there would be taxed wrongly. A bracket may begin one
// above the end of the one before.
void refuseLooseBrackets(EntryCall& call) {
    const Column starts = Column::byField(call.grid(), call.p1), ends = Column::byField(call.grid(), call.p2);
    std::vector<int> rows;
    for (const int row : call.grid().dataRows())
        if (!ends.amount(row).isZero()) rows.push_back(row);
    // Puts the brackets in order of their beginnings, whatever their order in the grid; those
    // whose end is zero were left out above. The row numbers are sorted, not the grid, so the
    // message can still name the real row.
    std::ranges::stable_sort(rows, {}, [&](int row) { return starts.amount(row); });
    for (size_t at = 1; at < rows.size(); ++at) {
        // After a bracket that ends at 100, a beginning at 100 or 101 passes (gap 0 or 1), 99
        // overlaps (gap -1) and 102 leaves a hole (gap 2). The later of the two brackets is the
        // one rejected.
        const Amount gap = starts.amount(rows[at]) - ends.amount(rows[at - 1]);
        if (gap < Amount() || gap > Amount(1))
            return rejectRow(call, Refuse::saveCheck, (gap < Amount() ? bracketsOverlap : bracketIsMissing).text(),
                             rows[at], call.p1);
    }
}

// Empty rows count too: "ControlCountRow" keeps the grid from growing past the last number.
void checkSerialCount(EntryCall& call) {
    // Cleared first, so that an earlier result can't pass for an answer of this check.
    call.result.clear();
    const Column serials = Column::byName(call.grid(), u"SerialNo");
    // Without the heading row.
    const int rows = call.grid().rowCount() - 1;
    bool hasSerials = false;
    for (int row = 1; row <= rows && !hasSerials; ++row) hasSerials = !serials.text(row).isEmpty();
    // Sheets without serial numbers are not held to the count; a single filled SerialNo is enough
    // to demand it.
    if (!hasSerials || CleanTextToInt64(call.value(call.p1)) == rows) return;
    reject(call, Refuse::info, {phrases::wrongSerialCount});
    call.result = QStringLiteral("Cancel");
}

// The test looks at the last two characters, so "1402/05/00" is emptied and "1402/05/10" stays.
void emptyUnfinishedDates(Call& call) {
    for (const QString& name : dashItems(call.p1)) {
        const Column dates = Column::byName(call.grid(), name);
        for (const int row : call.grid().dataRows())
            if (dates.text(row).endsWith(u"00")) dates.set(row, {});
    }
}

}  // namespace

// Binds the script names to the functions above. GridIsEmpty and GridIsEmptyForce run the same
// function: the first passes over rows without a key and leaves the queue, the second stops at an
// incomplete row whether it has a key or not.
extern const Commands entryRowCheckCommands = {
    {"ControlCode", In::PlainEntries, "value of the code; code column; value that is the result",
     "Refuses a code that another row has", refuseRepeatedCode},
    {"ControlSerial", In::PlainEntries, "any value,number column,value that is the result",
     "Refuses cheque numbers that stand twice, and names each pair of rows", refuseRepeatedNumbers, threeTrimmed},
    {"ControlName", In::Entry, "field", "Refuses a number in place of a name; the cell keeps what it had",
     refuseNumberAsName},
    {"ControlShr", In::Entries, "field", "Refuses a text that another row has; the script goes on", refuseRepeatedNote},
    {"ControlNCheck", In::PlainEntries, "kind column; number column; kind[-kind…]",
     "Stops the script at a complete row of these kinds that has no cheque number", demandChequeNumbers, threePacked},
    {"GridIsEmpty", In::Entries, "key field; [column]",
     "Stops the script at a row that has the key and lacks a required value, or one of this column, where a typed 0 counts",
     with(demandCompleteRows, {.onlyWithKey = true, .leavesQueue = true})},
    {"GridIsEmptyForce", In::PlainEntries, "", "Stops the script at any row that lacks a required value",
     with(demandCompleteRows, {})},
    {"ControlMaterials", In::PlainEntries, "product column; material column",
     "Refuses rows that make a product a material of itself, also through others", refuseOwnMaterials},
    {"ControlBrackets", In::PlainEntries, "column of the beginning; column of the end",
     "Refuses brackets that overlap or leave a gap, in whatever order they stand", refuseLooseBrackets},
    {"ControlTikCount", In::PlainEntries, "value with the expected count",
     "Where SerialNo is filled, stops the script with the result \"Cancel\" unless there are so many rows",
     checkSerialCount},
    {"ControlCountRow", In::PlainEntries, "value with the limit", "Enter adds no rows past so many; 0: no limit",
     [](EntryCall& call) { call.state.CountRow = int(CleanTextToInt64(call.value(call.p1))); }},
    {"CtrlDateEmp", In::PlainEntries, "column[-column…]", "Empties the dates whose day is 00", emptyUnfinishedDates},
};
