#include "actions/common/CommonCommands.h"

CommandFamily exportCommands();
CommandFamily printingCommands();
CommandFamily rowFilterCommands();

// clang-format off
std::vector<CommandFamily> commonFamilies() {
    return {
        exportCommands(),
        printingCommands(),
        rowFilterCommands(),
    };
}
