/*
 * Joins the kinds of form window: it enters them in the registry, gathers their command tables and
 * finds the newest document of a definition. Some kinds register through a function of their own,
 * others are added here by name. The registry is given factories, so no window is made until its
 * name is asked for. Names must differ across all kinds, or the registry throws.
 */
#include "forms/FormKinds.h"

#include "actions/library/Library.h"
#include "catalog/Definition.h"
#include "forms/FixedWindows.h"
#include "forms/ReportForm.h"
#include "forms/accounts/AccountsKind.h"
#include "forms/document/DocumentKind.h"
#include "forms/entry/EntryKind.h"
#include "forms/frame/FormFrame.h"
#include "forms/list/ListWindow.h"
#include "forms/list/chart/ChartWindow.h"
#include "forms/list/tabbed/TabbedWindow.h"
#include "forms/pick/PickWindow.h"
#include "forms/reconcile/ReconcileWindow.h"
#include "forms/voucher/VoucherKind.h"

#include <algorithm>

// clang-format off
void registerFormKinds(FormRegistry& registry) {
    registry.add(QStringLiteral("FrmReports"), [] { return new ReportForm; });
    registerDocumentWindows(registry);
    registerEntryWindows(registry);
    registerFixedWindows(registry);
    registry.add(QStringLiteral("FrmShowData"), [] { return new ListWindow(listProfile); });
    registry.add(QStringLiteral("FrmShowData1"), [] { return new ListWindow(secondListProfile); });
    registry.add(QStringLiteral("FrmShowDataTab"), [] { return new TabbedWindow; });
    registry.add(QStringLiteral("FrmShowChart"), [] { return new ChartWindow; });
    registerVoucherWindow(registry);
    registerPickWindows(registry);
    registry.add(QStringLiteral("FrmVerifyData"), [] { return new ReconcileWindow; });
    registerAccountWindows(registry);
}

std::vector<const CommandTable*> formCommandTables() {
    return {
        &voucherCommands(),
        &pickCommands(),
        &reconcileCommands(),
        &accountCommands(),
        &documentCommands(),
        &entryCommands(),
        &listCommands(),
        &chartCommands(),
    };
}

// Each table is searched across all of its own profiles, so a true answer doesn't tell which
// window has the command.
bool isCommandOfAnyWindow(const QString& name) {
    std::vector<const CommandTable*> tables = formCommandTables();
    tables.push_back(&libraryCommands());
    return std::ranges::any_of(tables, [&](const CommandTable* table) { return table->find(table->profiles(), name); });
}

// A definition that isn't found counts as type -1. Document profiles are asked before entry
// profiles, and a type that has neither gives null.
std::unique_ptr<FormFrame> newestDocument(int objectId) {
    const std::shared_ptr<const Definition> stored = definition(objectId);
    const int type = stored ? stored->object.ByName(u"Type").toInt() : -1;
    if (const DocumentProfile* profile = documentProfile(type)) return newestDocument(objectId, *profile);
    if (const EntryProfile* profile = entryProfileOf(type)) return newestPostedRows(objectId, *profile);
    return nullptr;
}
