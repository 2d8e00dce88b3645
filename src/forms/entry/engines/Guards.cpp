/*
 * Carries out a refusal by the flags of its rule: first the message, then the cursor, the held
 * column and the emptied result, and the stop of the script at the end. Each flag works on its
 * own, so a new kind of refusal needs only a new rule. Incomplete rows arrive through
 * rejectIncompleteRow, which finds the column to name.
 */
#include "forms/entry/engines/Guards.h"

#include "dialogs/WaitNotices.h"
#include "forms/entry/engines/EntryQueue.h"
#include "forms/entry/engines/EntryRows.h"

namespace {

constexpr Phrase rowNumber{u"شماره ردیف %1", u"Row number %1", u"رقم السطر %1"},
    incomplete{u"اطلاعات ردیف کامل نیست", u"The row is not complete", u"السطر غير مكتمل"};

void tell(const EntryCall& call, const RefusalRule& rule, const Refusal& refusal) {
    const QString text = refusal.row > 0 ? refusal.text + u'\n' + rowNumber.text().arg(refusal.row) : refusal.text;
    if (rule.stops) {
        closeWaitBoxes();
        leaveSaveQueue(call.form);  // nobody waits for the user to read the message
    }
    ShowDialogBox(refusal.title, text, rule.icon, BoxButtons::One);
    call.window.showProblem(text);
}

// The script of a key holds only a column that it names: nothing would ever release the one that the cursor stands in.
TZyColumn* heldColumn(const EntryCall& call, const QString& name) {
    GridTable& grid = call.grid();
    // The name may be a field or a display name, and the field is tried first. A name that fits
    // neither falls back to the column of the event; if there is none, nothing is held.
    if (TZyColumn* named = name.isEmpty() ? nullptr : grid.ColumnByField(name)) return named;
    if (TZyColumn* named = name.isEmpty() ? nullptr : grid.ColumnByName(name)) return named;
    return call.entry.eventColumn();
}

}  // namespace

void reject(const EntryCall& call, const RefusalRule& rule, const Refusal& refusal) {
    if (!refusal.text.isEmpty()) tell(call, rule, refusal);
    if (refusal.row > 0 && !call.entry.eventColumn()) call.window.focusCell(refusal.field, refusal.row);
    if (TZyColumn* held = rule.holdsCaret ? heldColumn(call, refusal.field) : nullptr) held->IsMove = false;
    // A guard in an exit script has to set its result before it calls reject. A result assigned
    // afterwards would undo the emptying.
    if (rule.dropsValue) {
        call.result.clear();
        call.state.ValueRefused = true;
    }
    if (rule.keepsHidden) call.state.ShowModalOff = true;
    if (rule.shutsGate) call.form.ActionActive = false;
    if (rule.stops) call.stop();
}

void rejectIncompleteRow(const EntryCall& call, int row) {
    // This can be null although the row can't be saved, because a 0 satisfies missingColumn but
    // not the saving test. The message then speaks of the row as a whole and names no field.
    const TZyColumn* column = missingColumn(call.grid(), row);
    reject(call, Refuse::saveCheck,
           column ? Refusal{lacksValueText(*column), column->FieldName, row} : Refusal{incomplete, {}, row});
}

bool rowsCanBeSaved(const EntryCall& call) {
    const int row = firstUnsavableRow(call.grid());
    if (row != 0) rejectIncompleteRow(call, row);
    return row == 0;
}
