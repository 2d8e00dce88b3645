#include "forms/FormKinds.h"

void registerFormKinds([[maybe_unused]] FormRegistry& registry) {
}

std::vector<const CommandTable*> formCommandTables() {
    return {
    };
}
