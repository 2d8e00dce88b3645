#include "forms/FormKinds.h"

// clang-format off
void registerFormKinds([[maybe_unused]] FormRegistry& registry) {
}

std::vector<const CommandTable*> formCommandTables() {
    return {
    };
}
