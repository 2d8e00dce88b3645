#include "forms/FormKinds.h"

#include "forms/FixedWindows.h"
#include "forms/accounts/AccountsKind.h"

// clang-format off
void registerFormKinds(FormRegistry& registry) {
    registerFixedWindows(registry);
    registerAccountWindows(registry);
}

std::vector<const CommandTable*> formCommandTables() {
    return {
        &accountCommands(),
    };
}
