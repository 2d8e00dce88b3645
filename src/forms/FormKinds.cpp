#include "forms/FormKinds.h"

#include "forms/document/DocumentKind.h"

// clang-format off
void registerFormKinds([[maybe_unused]] FormRegistry& registry) {
    registerDocumentWindows(registry);
#include "forms/FixedWindows.h"

// clang-format off
void registerFormKinds(FormRegistry& registry) {
    registerFixedWindows(registry);
}

std::vector<const CommandTable*> formCommandTables() {
    return {
        &documentCommands(),
    };
}
