#include "forms/FormKinds.h"

#include "forms/FixedWindows.h"
#include "forms/document/DocumentKind.h"

// clang-format off
void registerFormKinds(FormRegistry& registry) {
    registerDocumentWindows(registry);
    registerFixedWindows(registry);
}

std::vector<const CommandTable*> formCommandTables() {
    return {
        &documentCommands(),
    };
}
