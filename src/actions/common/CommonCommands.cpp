#include "actions/common/CommonCommands.h"

CommandFamily rowFilterCommands();

std::vector<CommandFamily> commonFamilies() {
    return {
        rowFilterCommands(),
    };
}
