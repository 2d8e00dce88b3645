#include "actions/library/Library.h"

#include "catalog/OwnQueries.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

CommandFamily databaseFunctions();
CommandFamily updateFunctions();
CommandFamily tableMoveFunctions();
CommandFamily fieldMoveFunctions();
CommandFamily refreshFunctions();
CommandFamily definitionFunctions();
CommandFamily fillFunctions();
CommandFamily barcodeFunctions();
CommandFamily commentFunctions();
CommandFamily columnFunctions();
CommandFamily rowFunctions();
CommandFamily yearFunctions();
CommandFamily deviceFunctions();
CommandFamily remoteCopyFunctions();
CommandFamily deskFunctions();
CommandFamily flowFunctions();
CommandFamily valueFunctions();
CommandFamily lookUpFunctions();
CommandFamily statementFunctions();
CommandFamily gridFunctions();
CommandFamily documentFunctions();
CommandFamily bookFunctions();
CommandFamily openingFunctions();
CommandFamily printSettingFunctions();
CommandFamily sheetFunctions();
CommandFamily shortMessageFunctions();
CommandFamily smallDialogFunctions();
CommandFamily labelFunctions();
CommandFamily lastPriceFunctions();
CommandFamily averageStockFunctions();
CommandFamily fifoStockFunctions();
CommandFamily renumberingFunctions();
CommandFamily tidyingFunctions();
CommandFamily bookCheckFunctions();

// clang-format off
static std::vector<CommandFamily> families() {
    return {
        databaseFunctions(),
        updateFunctions(),
        tableMoveFunctions(),
        fieldMoveFunctions(),
        refreshFunctions(),
        definitionFunctions(),
        flowFunctions(),
        valueFunctions(),
        lookUpFunctions(),
        statementFunctions(),
        gridFunctions(),
        fillFunctions(),
        barcodeFunctions(),
        commentFunctions(),
        columnFunctions(),
        rowFunctions(),
        yearFunctions(),
        documentFunctions(),
        bookFunctions(),
        openingFunctions(),
        printSettingFunctions(),
        sheetFunctions(),
        deviceFunctions(),
        remoteCopyFunctions(),
        shortMessageFunctions(),
        smallDialogFunctions(),
        labelFunctions(),
        deskFunctions(),
        lastPriceFunctions(),
        averageStockFunctions(),
        fifoStockFunctions(),
        renumberingFunctions(),
        tidyingFunctions(),
        bookCheckFunctions(),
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
    const QString script = mainQuery().ExecSQLScaler(
        sql("Select OnExitParam1 From Reference Where ReferenceName=%u", p1.trimmed()), QStringLiteral("OnExitParam1"));
    RunAction(none, QStringLiteral("Functions"), script, {}, {}, result);
}
