#include "actions/common/CommonCommands.h"

CommandFamily exportCommands();
CommandFamily printingCommands();
CommandFamily rowFilterCommands();
CommandFamily commonSearchAndSortCommands();
CommandFamily commonWholeColumnCommands();
CommandFamily priceWriteBackCommands();

// clang-format off
std::vector<CommandFamily> commonFamilies() {
    return {
        exportCommands(),
        printingCommands(),
        rowFilterCommands(),
        commonSearchAndSortCommands(),
        commonWholeColumnCommands(),
        priceWriteBackCommands(),
    };
}
