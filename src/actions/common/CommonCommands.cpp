#include "actions/common/CommonCommands.h"

CommandFamily copyValueCommands();
CommandFamily commonMessageCommands();
CommandFamily exportCommands();
CommandFamily printingCommands();
CommandFamily rowFilterCommands();
CommandFamily commonScanCommands();
CommandFamily commonAccountRowCommands();
CommandFamily commonSearchAndSortCommands();
CommandFamily commonWholeColumnCommands();
CommandFamily priceWriteBackCommands();
CommandFamily commonStoredRowCommands();

// clang-format off
std::vector<CommandFamily> commonFamilies() {
    return {
        copyValueCommands(),
        commonMessageCommands(),
        exportCommands(),
        printingCommands(),
        rowFilterCommands(),
        commonScanCommands(),
        commonAccountRowCommands(),
        commonSearchAndSortCommands(),
        commonWholeColumnCommands(),
        priceWriteBackCommands(),
        commonStoredRowCommands(),
    };
}
