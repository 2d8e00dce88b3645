// The families of the data-entry windows' commands.
#include "forms/entry/EntryProfile.h"

CommandFamily entryScriptCommands();
CommandFamily entryFilterRunCommands();
CommandFamily entrySwitchCommands();
CommandFamily entryLoadCommands();
CommandFamily entryLoadedRowCommands();
CommandFamily entryRowSavingCommands();
CommandFamily entryDocumentSavingCommands();
CommandFamily entryPostingCommands();

// clang-format off
const CommandTable& entryCommands() {
    static const CommandTable table("Data-entry windows", In::Entries, {
        entryScriptCommands(),
        entryFilterRunCommands(),
        entrySwitchCommands(),
        entryLoadCommands(),
        entryLoadedRowCommands(),
        entryRowSavingCommands(),
        entryDocumentSavingCommands(),
        entryPostingCommands(),
    });
    return table;
}
