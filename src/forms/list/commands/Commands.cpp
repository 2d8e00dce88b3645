// The families of the lists' commands.
#include "forms/list/ListProfile.h"

CommandFamily listReportCommands();
CommandFamily listLoadingCommands();
CommandFamily listRowMovingCommands();
CommandFamily listDayCacheCommands();
CommandFamily listSwitchCommands();

// clang-format off
const CommandTable& listCommands() {
    static const CommandTable table("Lists and reports", In::Lists, {
        listReportCommands(),
        listLoadingCommands(),
        listRowMovingCommands(),
        listDayCacheCommands(),
        listSwitchCommands(),
    });
    return table;
}
