// The families of the data-entry windows' commands.
#include "forms/entry/EntryProfile.h"

CommandFamily entryScriptCommands();
CommandFamily entryFilterRunCommands();
CommandFamily entrySwitchCommands();
CommandFamily entryChequeStateCommands();
CommandFamily entryRowCheckCommands();
CommandFamily entryConditionCommands();

// clang-format off
const CommandTable& entryCommands() {
    static const CommandTable table("Data-entry windows", In::Entries, {
        entryScriptCommands(),
        entryFilterRunCommands(),
        entrySwitchCommands(),
        entryChequeStateCommands(),
        entryRowCheckCommands(),
        entryConditionCommands(),
    });
    return table;
}
