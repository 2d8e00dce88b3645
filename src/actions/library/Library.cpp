#include "actions/library/Library.h"

CommandFamily flowCommands();
CommandFamily smallDialogCommands();

// clang-format off
static std::vector<CommandFamily> families() {
    return {
        flowCommands(),
        smallDialogCommands(),
    };
}
// clang-format on

const CommandTable& libraryCommands() {
    static const CommandTable table("Function library", In::Library, families());
    return table;
}

void RunAction(CommandWindow& window, const QString& name, const QString& p1, const QString& p2, const QString& p3,
               QString& result) {
    if (name.trimmed().isEmpty()) return;
    if (!libraryCommands().run(In::Library, window, name, p1, p2, p3, result)) logUnknownCommand(window, name);
}
