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
CommandFamily listNetCommands();
CommandFamily listRunningBalanceCommands();
CommandFamily listHeadingRowCommands();
CommandFamily listSubtotalCommands();
CommandFamily listFromTableCommands();
CommandFamily listFieldLookUpCommands();
CommandFamily listStockCardCommands();
CommandFamily listKeySumCommands();
CommandFamily listLastPostingCommands();
CommandFamily listSalesSummaryCommands();
CommandFamily listSummaryListCommands();
CommandFamily listNumberGapCommands();
CommandFamily listShareCommands();
CommandFamily listScoreCommands();
CommandFamily listRunMarkCommands();
CommandFamily listRunTotalCommands();
CommandFamily listInvoiceTotalCommands();
CommandFamily listCollapsingCommands();
CommandFamily listRelatedRowCommands();
CommandFamily listAccountBalanceCommands();
CommandFamily listRowCheckCommands();
CommandFamily listMergedLineCommands();
CommandFamily listChequeHistoryCommands();
CommandFamily listDebtCommands();
CommandFamily listInvoiceLineCommands();
CommandFamily listProfitCommands();
CommandFamily listDropByValueCommands();
CommandFamily listDropByKindCommands();
CommandFamily listRepeatCommands();
CommandFamily listReorderCommands();
CommandFamily listRowLookCommands();
CommandFamily listStockCostCommands();
CommandFamily listPricedCardCommands();
CommandFamily listStockSummaryCommands();
CommandFamily listRecentPriceCommands();
CommandFamily listItemProfitCommands();
CommandFamily listUnitProfitCommands();
CommandFamily listStockOnHandCommands();
CommandFamily listNetStockCommands();
CommandFamily listValueCommands();
CommandFamily listFormulaCommands();
CommandFamily listRewriteCommands();
CommandFamily listTransferCommands();
CommandFamily listSettlementCommands();
CommandFamily listPayCommands();
CommandFamily listAttendanceCommands();
CommandFamily listTitleCommands();
CommandFamily listPrintingCommands();
CommandFamily listTaxClientCommands();
CommandFamily listRowSavingCommands();
CommandFamily listRecordUpdateCommands();
CommandFamily listPostingCommands();
CommandFamily tabbedRecordSavingCommands();
CommandFamily listDetailRowCommands();
CommandFamily listHandOverCommands();
CommandFamily listInvoiceMoveCommands();
CommandFamily listSendingCommands();
CommandFamily listReminderCommands();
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
        listNetCommands(),
        listRunningBalanceCommands(),
        listHeadingRowCommands(),
        listSubtotalCommands(),
        listFromTableCommands(),
        listFieldLookUpCommands(),
        listStockCardCommands(),
        listKeySumCommands(),
        listLastPostingCommands(),
        listSalesSummaryCommands(),
        listSummaryListCommands(),
        listNumberGapCommands(),
        listShareCommands(),
        listScoreCommands(),
        listRunMarkCommands(),
        listRunTotalCommands(),
        listInvoiceTotalCommands(),
        listCollapsingCommands(),
        listRelatedRowCommands(),
        listAccountBalanceCommands(),
        listRowCheckCommands(),
        listMergedLineCommands(),
        listChequeHistoryCommands(),
        listDebtCommands(),
        listInvoiceLineCommands(),
        listProfitCommands(),
        listDropByValueCommands(),
        listDropByKindCommands(),
        listRepeatCommands(),
        listReorderCommands(),
        listRowLookCommands(),
        listStockCostCommands(),
        listPricedCardCommands(),
        listStockSummaryCommands(),
        listRecentPriceCommands(),
        listItemProfitCommands(),
        listUnitProfitCommands(),
        listStockOnHandCommands(),
        listNetStockCommands(),
        listValueCommands(),
        listFormulaCommands(),
        listRewriteCommands(),
        listTransferCommands(),
        listSettlementCommands(),
        listPayCommands(),
        listAttendanceCommands(),
        listTitleCommands(),
        listPrintingCommands(),
        listTaxClientCommands(),
        listRowSavingCommands(),
        listRecordUpdateCommands(),
        listPostingCommands(),
        tabbedRecordSavingCommands(),
        listDetailRowCommands(),
        listHandOverCommands(),
        listInvoiceMoveCommands(),
        listSendingCommands(),
        listReminderCommands(),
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
