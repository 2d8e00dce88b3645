#include "forms/document/DocumentProfile.h"

CommandFamily documentScriptCommands();
CommandFamily documentBranchCommands();
CommandFamily documentNavigationCommands();
CommandFamily documentJumpCommands();
CommandFamily documentHeaderCommands();
CommandFamily documentRowCommands();
CommandFamily documentSurroundingCommands();

// clang-format off
static std::vector<CommandFamily> families() {
    return {
        documentScriptCommands(),
        documentBranchCommands(),
        documentNavigationCommands(),
        documentJumpCommands(),
        documentHeaderCommands(),
        documentRowCommands(),
        documentSurroundingCommands(),
    };
}
// clang-format on

const CommandTable& documentCommands() {
    static const CommandTable table("Document windows", In::Documents, families());
    return table;
}
