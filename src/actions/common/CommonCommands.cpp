#include "actions/common/CommonCommands.h"

CommandFamily exportCommands();
CommandFamily printingCommands();
CommandFamily rowFilterCommands();
CommandFamily commonSearchAndSortCommands();

// clang-format off
std::vector<CommandFamily> commonFamilies() {
    return {
        exportCommands(),
        printingCommands(),
        rowFilterCommands(),
        commonSearchAndSortCommands(),
    };
}
