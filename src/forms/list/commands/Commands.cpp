// The families of the lists' commands.
#include "forms/list/ListProfile.h"

CommandFamily listSwitchCommands();

// clang-format off
const CommandTable& listCommands() {
    static const CommandTable table("Lists and reports", In::Lists, {
        listSwitchCommands(),
    });
    return table;
}
