#include "forms/FormKinds.h"

#include "forms/document/DocumentKind.h"

// clang-format off
void registerFormKinds([[maybe_unused]] FormRegistry& registry) {
    registerDocumentWindows(registry);
}

std::vector<const CommandTable*> formCommandTables() {
    return {
        &documentCommands(),
    };
}
