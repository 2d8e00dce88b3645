/*
 * Remembers, per window and command parameter, what a script has inserted before posting.
 * notePostingStarts() marks all of it as refused beforehand and notePosted() clears it, so a
 * posting that fails needs no call of its own: the mark simply stays.
 */
#include "forms/entry/engines/UnpostedSave.h"

#include "forms/entry/engines/EntryRows.h"

namespace {

struct Save {
    std::vector<InsertedRecord> records = {};
    QList<int> rowIds = {};
    bool wasRefused = false;
};
struct Saves {
    QHash<QString, Save> byParameter;
    bool endedSave = false;
};

}  // namespace

void noteInserted(const EntryCall& call, const std::vector<InsertedRecord>& records) {
    Save save{.records = records};
    for (const int row : savableRows(call.grid())) save.rowIds << call.grid().rowId(row);
    call.form.own<Saves>().byParameter[call.p1] = save;
}

std::vector<InsertedRecord> refusedRecords(const EntryCall& call) {
    const Save save = call.form.own<Saves>().byParameter.value(call.p1);
    for (int row = 1; save.wasRefused && row < call.grid().rowCount(); ++row)
        if (save.rowIds.contains(call.grid().rowId(row))) return save.records;
    return {};
}

void noteSaved(const EntryCall& call) {
    call.form.own<Saves>().endedSave = true;
}

void notePostingStarts(const EntryCall& call) {
    Saves& saves = call.form.own<Saves>();
    for (Save& save : saves.byParameter) save.wasRefused = true;
    // The flag is used up here, so a save marks the grid as changed once.
    if (std::exchange(saves.endedSave, false)) call.grid().Modify = true;
}

void notePosted(const EntryCall& call) {
    call.form.own<Saves>() = {};
}
