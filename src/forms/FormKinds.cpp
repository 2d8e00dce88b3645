#include "forms/FormKinds.h"

#include "forms/ReportForm.h"

// clang-format off
void registerFormKinds([[maybe_unused]] FormRegistry& registry) {
    registry.add(QStringLiteral("FrmReports"), [] { return new ReportForm; });
}

std::vector<const CommandTable*> formCommandTables() {
    return {
    };
}
