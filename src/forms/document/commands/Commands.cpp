#include "forms/document/DocumentProfile.h"

CommandFamily documentScriptCommands();

// clang-format off
static std::vector<CommandFamily> families() {
    return {
        documentScriptCommands(),
    };
}
// clang-format on

const CommandTable& documentCommands() {
    static const CommandTable table("Document windows", In::Documents, families());
    return table;
}
