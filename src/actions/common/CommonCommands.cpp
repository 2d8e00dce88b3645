#include "actions/common/CommonCommands.h"

CommandFamily printingCommands();
CommandFamily rowFilterCommands();

// clang-format off
std::vector<CommandFamily> commonFamilies() {
    return {
        printingCommands(),
        rowFilterCommands(),
    };
}
