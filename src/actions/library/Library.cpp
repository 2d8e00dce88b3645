#include "actions/library/Library.h"

#include "catalog/formulas/Scripts.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

extern const Commands databaseFunctions;
extern const Commands updateFunctions;
extern const Commands tableMoveFunctions;
extern const Commands fieldMoveFunctions;
extern const Commands refreshFunctions;
extern const Commands definitionFunctions;
extern const Commands fillFunctions;
extern const Commands barcodeFunctions;
extern const Commands commentFunctions;
extern const Commands columnFunctions;
extern const Commands rowFunctions;
extern const Commands yearFunctions;
extern const Commands deviceFunctions;
extern const Commands remoteCopyFunctions;
extern const Commands deskFunctions;
extern const Commands flowFunctions;
extern const Commands valueFunctions;
extern const Commands dueDateFunctions;
extern const Commands lookUpFunctions;
extern const Commands statementFunctions;
extern const Commands gridFunctions;
extern const Commands documentFunctions;
extern const Commands bookFunctions;
extern const Commands openingFunctions;
extern const Commands printSettingFunctions;
extern const Commands sheetFunctions;
extern const Commands shortMessageFunctions;
extern const Commands smallDialogFunctions;
extern const Commands labelFunctions;
extern const Commands lastPriceFunctions;
extern const Commands averageStockFunctions;
extern const Commands fifoStockFunctions;
extern const Commands renumberingFunctions;
extern const Commands tidyingFunctions;
extern const Commands bookCheckFunctions;
extern const Commands bookFaultFunctions;

// clang-format off
static std::vector<CommandFamily> families() {
    return {
        {"Databases", databaseFunctions},
        {"Updates", updateFunctions},
        {"Tables from another database", tableMoveFunctions},
        {"Options and fields from another table", fieldMoveFunctions},
        {"Refreshing the whole books", refreshFunctions},
        {"Stored definitions", definitionFunctions},
        {"Scripts and windows", flowFunctions},
        {"Values", valueFunctions},
        {"Due dates", dueDateFunctions},
        {"Finding codes", lookUpFunctions},
        {"Statements", statementFunctions},
        {"The grid", gridFunctions},
        {"Filling the grid", fillFunctions},
        {"Scanned barcodes", barcodeFunctions},
        {"Standard texts", commentFunctions},
        {"Columns of the grid", columnFunctions},
        {"Rows of the grid", rowFunctions},
        {"The fiscal year", yearFunctions},
        {"Documents and their vouchers", documentFunctions},
        {"Books and stock", bookFunctions},
        {"Charts, searches and the main window", openingFunctions},
        {"Print settings", printSettingFunctions},
        {"Spreadsheets and files", sheetFunctions},
        {"Devices", deviceFunctions},
        {"Remote copy of the books", remoteCopyFunctions},
        {"Short messages", shortMessageFunctions},
        {"Tools of the desk, colour and font", smallDialogFunctions},
        {"Barcode labels", labelFunctions},
        {"Keys, finding, upkeep", deskFunctions},
        {"Last prices", lastPriceFunctions},
        {"Stock at average cost", averageStockFunctions},
        {"Stock, first in first out", fifoStockFunctions},
        {"Voucher numbers", renumberingFunctions},
        {"Tidying the books", tidyingFunctions},
        {"Checks of the books", bookCheckFunctions},
        {"Faults in the books", bookFaultFunctions},
    };
}
// clang-format on

const CommandTable& libraryCommands() {
    static const CommandTable table("Function library", In::Library, families());
    return table;
}

void RunAction(CommandWindow& window, const QString& name, const QString& p1, const QString& p2, const QString& p3,
               QString& result) {
    if (name.trimmed().isEmpty()) return;
    if (!libraryCommands().run(In::Library, window, name, p1, p2, p3, result)) logUnknownCommand(window, name);
}

void RunMenuEvent(const QString& name, const QString& p1, const QString& p2, const QString& p3, QString& result) {
    CommandWindow none;
    if (const int menu = session().SelectMenuObjectId) none.UserAccess = DmLocal().GetUserAccess(menu);
    if (name != u"Reference") return RunAction(none, name, p1, p2, p3, result);
    RunAction(none, QStringLiteral("Functions"), sharedScript(p1), {}, {}, result);
}
