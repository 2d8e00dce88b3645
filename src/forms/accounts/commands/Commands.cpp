/*
 * Gathers the command lists of the browser, the picker and the tree into one table, each list
 * under a title. accountCommands builds the table at its first call and returns the same one
 * afterwards.
 */
#include "forms/accounts/AccountsKind.h"
#include "forms/accounts/browser/BrowserCall.h"

// A constant at namespace level is private to its file unless it is declared extern, so the
// definitions carry the word as well. A new list needs a declaration here and an entry in
// families().
extern const Commands codeLevelCommands;
extern const Commands codeSearchCommands;
extern const Commands codeWindowCommands;
extern const Commands codeRecordCommands;
extern const Commands codeFigureCommands;
extern const Commands codeMoveCommands;
extern const Commands codeRelationCommands;
extern const Commands codeMarkCommands;
extern const Commands codeSummaryCommands;
extern const Commands tickedGoodsCommands;
extern const Commands idlePickerCommands;
extern const Commands treeRecordCommands;

// clang-format off
static std::vector<CommandFamily> families() {
    return {
        {"Levels and picking", codeLevelCommands},
        {"Searching codes", codeSearchCommands},
        {"Scripts, panes and tree", codeWindowCommands},
        {"Creating, editing and deleting codes", codeRecordCommands},
        {"Balances and stock", codeFigureCommands},
        {"Moving codes", codeMoveCommands},
        {"Links between codes", codeRelationCommands},
        {"Marked rows", codeMarkCommands},
        {"Summaries", codeSummaryCommands},
        {"Ticked rows and goods", tickedGoodsCommands},
        {"Passed over", idlePickerCommands},
        {"Records of a tree, and settings", treeRecordCommands},
    };
}
// clang-format on

const CommandTable& accountCommands() {
    // Built at the first call and not at program start, when the lists from other files might not
    // be constructed yet.
    static const CommandTable table("Accounts and items", BrowserAndPicker | In::Tree, families());
    return table;
}
