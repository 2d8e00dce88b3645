#include "forms/FormKinds.h"

#include "forms/ReportForm.h"

// clang-format off
void registerFormKinds([[maybe_unused]] FormRegistry& registry) {
    registry.add(QStringLiteral("FrmReports"), [] { return new ReportForm; });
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
