// The families of the lists' commands.
#include "forms/list/ListProfile.h"

CommandFamily listReportCommands();
CommandFamily listLoadingCommands();
CommandFamily listRowMovingCommands();
CommandFamily listDayCacheCommands();
CommandFamily listSwitchCommands();
CommandFamily listSearchAndSortCommands();
CommandFamily listTickCommands();
CommandFamily listSerialCommands();
CommandFamily listFilterCommands();
CommandFamily listScriptCommands();
CommandFamily listJumpCommands();
CommandFamily listPeriodCommands();
CommandFamily listBalanceCommands();
CommandFamily listStockCostCommands();
CommandFamily listValueCommands();
CommandFamily listTitleCommands();
CommandFamily listPrintingCommands();
CommandFamily listTaxClientCommands();
CommandFamily tabbedLoadingCommands();
CommandFamily listChartCommands();
CommandFamily listLoadAnalysisCommands();
CommandFamily tabbedRecordCommands();
CommandFamily tabbedChequeCommands();
CommandFamily tabbedPostingCommands();
CommandFamily tabbedInvoiceCommands();

// clang-format off
const CommandTable& listCommands() {
    static const CommandTable table("Lists and reports", In::Lists, {
        listReportCommands(),
        listLoadingCommands(),
        listRowMovingCommands(),
        listDayCacheCommands(),
        listSwitchCommands(),
        listSearchAndSortCommands(),
        listTickCommands(),
        listSerialCommands(),
        listFilterCommands(),
        listScriptCommands(),
        listJumpCommands(),
        listPeriodCommands(),
        listBalanceCommands(),
        listStockCostCommands(),
        listValueCommands(),
        listTitleCommands(),
        listPrintingCommands(),
        listTaxClientCommands(),
        tabbedLoadingCommands(),
        listChartCommands(),
        listLoadAnalysisCommands(),
        tabbedRecordCommands(),
        tabbedChequeCommands(),
        tabbedPostingCommands(),
        tabbedInvoiceCommands(),
    });
    return table;
}
