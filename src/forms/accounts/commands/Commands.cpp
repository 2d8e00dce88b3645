#include "forms/accounts/AccountsKind.h"
#include "forms/accounts/browser/BrowserCall.h"

CommandFamily codeLevelCommands();
CommandFamily codeSearchCommands();
CommandFamily codeWindowCommands();

// clang-format off
static std::vector<CommandFamily> families() {
    return {
        codeLevelCommands(),
        codeSearchCommands(),
        codeWindowCommands(),
    };
}
// clang-format on

const CommandTable& accountCommands() {
    static const CommandTable table("Accounts and items", BrowserAndPicker | In::Tree, families());
    return table;
}
