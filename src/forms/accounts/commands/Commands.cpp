#include "forms/accounts/AccountsKind.h"
#include "forms/accounts/browser/BrowserCall.h"

CommandFamily codeLevelCommands();
CommandFamily codeSearchCommands();
CommandFamily codeWindowCommands();
CommandFamily codeRecordCommands();
CommandFamily codeFigureCommands();
CommandFamily codeMoveCommands();
CommandFamily codeRelationCommands();
CommandFamily codeMarkCommands();
CommandFamily codeSummaryCommands();
CommandFamily tickedGoodsCommands();
CommandFamily idlePickerCommands();
CommandFamily treeRecordCommands();

// clang-format off
static std::vector<CommandFamily> families() {
    return {
        codeLevelCommands(),
        codeSearchCommands(),
        codeWindowCommands(),
        codeRecordCommands(),
        codeFigureCommands(),
        codeMoveCommands(),
        codeRelationCommands(),
        codeMarkCommands(),
        codeSummaryCommands(),
        tickedGoodsCommands(),
        idlePickerCommands(),
        treeRecordCommands(),
    };
}
// clang-format on

const CommandTable& accountCommands() {
    static const CommandTable table("Accounts and items", BrowserAndPicker | In::Tree, families());
    return table;
}
