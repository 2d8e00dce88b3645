#include "forms/FormKinds.h"

#include "forms/FixedWindows.h"

// clang-format off
void registerFormKinds(FormRegistry& registry) {
    registerFixedWindows(registry);
}

std::vector<const CommandTable*> formCommandTables() {
    return {
    };
}
