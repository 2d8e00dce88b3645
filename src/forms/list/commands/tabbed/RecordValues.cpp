// The tabbed list's records and their history: values between them and the variables, their cursors, the panes.
#include "actions/Command.h"
#include "actions/engines/handover/MemorisedRecords.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/rows/Column.h"
#include "forms/list/commands/tabbed/RecordChanges.h"
#include "forms/list/tabbed/ChequeColumns.h"
#include "forms/list/tabbed/HistoryWidths.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

// The defaults write to the current record without any condition.
struct WriteRule {
    bool everyTicked = false;
    bool needsNumber = false;  // the first item is a field that must be above 0
};

// Serves three commands that differ only in their rule. Rights are checked once for the whole run,
// and all records change in one transaction.
void writeValues(TabbedCall& call, const WriteRule& rule) {
    QStringList pairs = commaItems(call.p1).all();
    // takeFirst also removes the field, so only pairs remain: "F30, State:x" tests F30 and then
    // writes State. At 0 or below the command ends without a message.
    if (rule.needsNumber && call.records.number(pairs.takeFirst()) <= 0) return;
    if (!mayChange(call, Right::Edit)) return;
    const int row = call.records.row();
    // The row passed in is ignored: set and valuesToWrite work on the current record, so this
    // relies on forTicked moving the cursor to each ticked one.
    const auto write = [&](int) { call.records.set(valuesToWrite(call, pairs)); };
    changeRecords(call, [&] {
        // forTicked returns false when nothing is ticked, and then the current record is written
        // instead.
        if (!rule.everyTicked || !call.records.forTicked(write)) write(row);
    });
    // The walk over the ticks has moved the cursor, so it is put back.
    call.records.goTo(row);
}

// The target stands first, the other way round from writeValues: "Price:F5" puts the field F5 into
// the value Price. The caller picks the records or the history as the source.
void readValues(const Call& call, RecordGrid& from) {
    for (const QString& pair : commaItems(call.p1)) {
        // Skips what a doubled or trailing comma leaves behind.
        if (pair.trimmed().isEmpty()) continue;
        const Items names = itemsOf(pair, u":");
        call.setValue(names[0], from.text(names[1]));
    }
}

// The order matters. The old rows go before their columns are replaced, the widths are recalled
// once the new columns stand, and the history is read last to fill them. The widths are looked up
// by BankHistory, so the caller must set that name first.
void useLayout(TabbedCall& call, HistoryLayout layout) {
    call.tabs.ShowChk = true;
    call.history.clear();
    setHistoryColumns(call.history.grid(), layout);
    recallHistoryWidths(call.history.grid(), call.tabs.BankHistory);
    call.host.ShowHistory();
}

void layOutCheques(TabbedCall& call) {
    if (!call.host.hasHistoryPane()) return;
    call.tabs.FlagKindChk = int(CleanTextToInt64(call.p1));
    // Any number other than 1 means issued cheques. The names and the layout all follow this one
    // flag, so they can't disagree.
    const bool received = call.tabs.FlagKindChk == 1;
    call.tabs.BankHistory = received ? "HCheck" : "HPCheck";
    call.tabs.BankRHistory = received ? "RCheck" : "RPCheck";
    useLayout(call, received ? HistoryLayout::Received : HistoryLayout::Issued);
}

void layOutPettyCash(TabbedCall& call) {
    if (!call.host.hasHistoryPane()) return;
    // The same field holds the kind for cheques, where 1 means received ones. BankHistory tells
    // the two apart: "HCheck" there, "HDTankhah" here.
    call.tabs.FlagKindChk = int(CleanTextToInt64(call.p1));
    if (call.tabs.FlagKindChk == 1) call.tabs.BankHistory = "HDTankhah";
    useLayout(call, call.tabs.FlagKindChk == 1 ? HistoryLayout::PettyCash : HistoryLayout::None);
}

void layOutAsStored(TabbedCall& call) {
    // Undoes what useLayout has set, before the history is read again.
    call.tabs.ShowChk = false;
    call.host.useStoredHistoryColumns();
    call.host.ShowHistory();
}

void returnToRecord(TabbedCall& call) {
    // 0, when no place was remembered, becomes 1, and the reference writes that back to the tab's
    // state.
    int& row = call.tabs.RecNoVar = std::max(call.tabs.RecNoVar, 1);
    // Records may have gone since: with 12 remembered and 8 left the cursor goes to 1, while the
    // remembered 12 stays.
    call.records.goTo(row <= call.records.count() ? row : 1);
    call.host.followRecord();
}

void returnToOperation(TabbedCall& call) {
    // 0 means that no place is remembered. With five operations the cursor goes to the fifth, and
    // 5 is then kept for later calls until a report or a run over ticked records sets it back to
    // 0.
    if (call.tabs.RecNoVarR == 0) call.tabs.RecNoVarR = call.history.count();
    call.history.goTo(call.tabs.RecNoVarR);
}

void numberRows(TabbedCall& call) {
    const Column column = Column::byName(call.grid(), call.p1);
    // Record 3 gets the text "3 ...".
    for (int row = 1; row <= call.records.count(); ++row) column.set(row, QStringLiteral("%1 ...").arg(row));
}

void openForRecord(TabbedCall& call) {
    const Items items = itemsOf(call.p1, u",");
    // With "Resid,Id" and a current record whose Id is 17, the definition Resid opens under the
    // condition (Id=17). An empty list opens nothing.
    if (call.records.count() > 0)
        ShowObject(items[0], sql("(%c=%n)", items[1], call.records.text(items[1])), {}, call.form.filter);
}

void memorise(TabbedCall& call) {
    // Empties the shared store and then refers to it, so records kept by an earlier call are
    // dropped, not added to.
    MemorisedRecords& kept = memorisedRecords() = {};
    for (const int row : call.records.tickedOrCurrent())
        kept.records.emplace_back().FillDataBase(call.records.recordAt(row));
    // Tells whoever takes the records whether they come from ticks, since a single ticked record
    // would otherwise look the same as the current one.
    kept.wereTicked = !call.records.ticked().empty();
}

void offerOperations(TabbedCall& call) {
    QList<int> states;
    // One state for each record, with repeats kept: cheques in the states 3, 3 and 5 give the list
    // 3, 3, 5.
    for (const int row : call.records.tickedOrCurrent())
        states << int(CleanTextToInt64(call.records.textAt(row, call.p1)));
    call.host.offerOperations(states);
}

void stopWithoutNumber(TabbedCall& call) {
    if (CleanTextToInt64(GlobalVariables().ByName(call.p1.trimmed())) != 0) return;
    if (sameName(call.p2.trimmed(), u"state")) {
        // The number is noted before the stop. During a walk over ticked records it is only
        // collected, and runForTickedRecords reports all of them at the end; otherwise the user is
        // told at once.
        call.tabs.refusedCheques << chequeNumber(call);
        if (!call.tabs.walksRecords) tellRefusedCheques(call);
    }
    // While ticked records are walked this ends the steps of the current one only.
    call.stop();
}

}  // namespace

extern const Commands tabbedRecordCommands = {
    {"SetVariableAdo", In::TabbedList, "field:value name, ...", "Stores values in the current record",
     with(writeValues, {})},
    {"SetVariableAdoSelect", In::TabbedList, "field:value name, ...",
     "Stores values in every ticked record, else in the current one", with(writeValues, {.everyTicked = true})},
    {"SetVariableAdoSnd", In::TabbedList, "field, field:value name, ...",
     "Stores values in the current record when its first-named field is above 0",
     with(writeValues, {.needsNumber = true})},
    {"GetVariableAdoSelect", In::TabbedList, "value name:field, ...", "Reads fields of the current record",
     [](TabbedCall& call) { readValues(call, call.records); }},
    {"GetVariableAdoH", In::TabbedList, "value name:field, ...", "Reads fields of the history's current row",
     [](TabbedCall& call) { readValues(call, call.history); }},
    {"ControlEdit", In::TabbedList, "variable; [state]",
     "Stops the script unless the variable holds a whole number other than 0; with \"state\" it says that the cheque's state is why",
     stopWithoutNumber},
    {"VisibleHistory", In::TabbedList, "", "Shows the history below the records",
     [](TabbedCall& call) { call.host.showHistoryPane(); }},
    {"ShowHistory", In::TabbedList, "", "Reads the current record's history again",
     [](TabbedCall& call) { call.host.ShowHistory(); }},
    {"FillHistory", In::TabbedList, "1 for received cheques, else issued ones",
     "The history on show holds a cheque's operations", layOutCheques},
    {"FillTankhah", In::TabbedList, "1", "The history on show holds the lines of petty cash", layOutPettyCash},
    {"FillHSGrid", In::TabbedList, "",
     "Shows the definition's own history: its columns RowH and its statement SqlField", layOutAsStored},
    {"ShowRHistory", In::TabbedList, "", "Shows the parts of a split cheque or of petty cash",
     [](TabbedCall& call) { call.host.showParts(); }},
    {"GetRecNo", In::TabbedList, "", "Remembers the current record's place",
     [](TabbedCall& call) { call.tabs.RecNoVar = call.records.row(); }},
    {"GetRecNoR", In::TabbedList, "", "Remembers the place in the history",
     [](TabbedCall& call) { call.tabs.RecNoVarR = call.history.row(); }},
    {"GoRecNo", In::TabbedList, "", "Goes back to the remembered record, else to the first", returnToRecord},
    {"GoRecNoR", In::TabbedList, "", "Goes back to the remembered row of the history, else to the last",
     returnToOperation},
    {"CreatePanelCheck", In::TabbedList, "",
     "Makes the panel of operations from the entries of the rows' menu that have a code",
     [](TabbedCall& call) { call.host.buildOperations(); }},
    {"ShowPanelCheck", In::TabbedList, "field of the state",
     "Offers the operations that the state of a ticked cheque allows, or without ticks that of the current one",
     offerOperations},
    {"HidePanelCheck", In::TabbedList, "", "Takes the panel of operations away",
     [](TabbedCall& call) { call.host.hideOperations(); }},
    {"Test1", In::TabbedList, "column", "Numbers the records in a column of the grid", numberRows},
    {"PrintResid", In::TabbedList, "definition, key field", "Opens a definition for the current record", openForRecord},
    {"SaveMem", In::TabbedList, "", "Keeps the ticked records, else the current one, for ReplaceSelectTab", memorise},
};
