#include "actions/common/CommonCommands.h"

CommandFamily rowFilterCommands();

// clang-format off
std::vector<CommandFamily> commonFamilies() {
    return {
        rowFilterCommands(),
    };
}
