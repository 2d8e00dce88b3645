#include "forms/document/DocumentProfile.h"

CommandFamily documentDeletingCommands();
CommandFamily documentPrintingCommands();
CommandFamily documentSavingCommands();
CommandFamily documentScriptCommands();

// clang-format off
static std::vector<CommandFamily> families() {
    return {
        documentDeletingCommands(),
        documentPrintingCommands(),
        documentSavingCommands(),
        documentScriptCommands(),
    };
}
// clang-format on

const CommandTable& documentCommands() {
    static const CommandTable table("Document windows", In::Documents, families());
    return table;
}
