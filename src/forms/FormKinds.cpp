#include "forms/FormKinds.h"

#include "forms/FixedWindows.h"
#include "forms/accounts/AccountsKind.h"
#include "forms/ReportForm.h"
#include "forms/document/DocumentKind.h"

// clang-format off
void registerFormKinds(FormRegistry& registry) {
    registry.add(QStringLiteral("FrmReports"), [] { return new ReportForm; });
    registerDocumentWindows(registry);
    registerFixedWindows(registry);
    registerAccountWindows(registry);
}

std::vector<const CommandTable*> formCommandTables() {
    return {
        &accountCommands(),
        &documentCommands(),
    };
}
