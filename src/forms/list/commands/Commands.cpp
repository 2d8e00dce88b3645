// The families of the lists' commands.
#include "forms/list/ListProfile.h"

// These lines only declare the families; each is defined elsewhere under exactly this name, and
// one that is used below without a definition fails at linking. A new family needs two entries, a
// declaration here and a line with its title in listCommands(). The declaration alone adds no
// command, and no error tells of the missing line. Both lists keep the same order, so that a gap
// shows when they are compared.
extern const Commands listReportCommands;
extern const Commands listLoadingCommands;
extern const Commands listRowMovingCommands;
extern const Commands listDayCacheCommands;
extern const Commands listSwitchCommands;
extern const Commands listSearchAndSortCommands;
extern const Commands listTickCommands;
extern const Commands listSerialCommands;
extern const Commands listFilterCommands;
extern const Commands listScriptCommands;
extern const Commands listJumpCommands;
extern const Commands listPeriodCommands;
// Four families have balances in their names and are easily confused: this one is titled as
// balances brought forward, listNetCommands as balances of rows, listRunningBalanceCommands as
// running balances and totals, and listAccountBalanceCommands as balances from the books. All are
// of one type, so the compiler does not notice when two are exchanged.
extern const Commands listBalanceCommands;
extern const Commands listNetCommands;
extern const Commands listRunningBalanceCommands;
extern const Commands listHeadingRowCommands;
extern const Commands listSubtotalCommands;
extern const Commands listFromTableCommands;
extern const Commands listFieldLookUpCommands;
extern const Commands listStockCardCommands;
extern const Commands listKeySumCommands;
extern const Commands listLastPostingCommands;
extern const Commands listSalesSummaryCommands;
extern const Commands listSummaryListCommands;
extern const Commands listNumberGapCommands;
extern const Commands listShareCommands;
extern const Commands listScoreCommands;
extern const Commands listRunMarkCommands;
// Totals of runs; those by kind of invoice are the next family, and sums by key are
// listKeySumCommands.
extern const Commands listRunTotalCommands;
extern const Commands listInvoiceTotalCommands;
extern const Commands listCollapsingCommands;
extern const Commands listRelatedRowCommands;
extern const Commands listAccountBalanceCommands;
extern const Commands listRowCheckCommands;
extern const Commands listMergedLineCommands;
extern const Commands listChequeHistoryCommands;
extern const Commands listDebtCommands;
extern const Commands listInvoiceLineCommands;
// Profit and loss as a whole. Profit by item, by invoice and by unit have families of their own
// further down, after those of stock and prices.
extern const Commands listProfitCommands;
extern const Commands listDropByValueCommands;
extern const Commands listDropByKindCommands;
extern const Commands listRepeatCommands;
extern const Commands listReorderCommands;
extern const Commands listOrderTurnCommands;
extern const Commands listOpenAmountCommands;
extern const Commands listRowLookCommands;
// Stock is spread over several families, from here to listNetStockCommands, with the profit
// families in between; look at the titles below before adding a command to one of them.
extern const Commands listStockCostCommands;
extern const Commands listPricedCardCommands;
extern const Commands listStockSummaryCommands;
extern const Commands listRecentPriceCommands;
extern const Commands listItemProfitCommands;
extern const Commands listInvoiceProfitCommands;
extern const Commands listUnitProfitCommands;
extern const Commands listStockOnHandCommands;
extern const Commands listNetStockCommands;
extern const Commands listValueCommands;
extern const Commands listFormulaCommands;
extern const Commands listRewriteCommands;
extern const Commands listTransferCommands;
// The first of three neighbours whose titles begin with "Payroll:"; listPayCommands and
// listAttendanceCommands are the others.
extern const Commands listSettlementCommands;
extern const Commands listPayCommands;
extern const Commands listAttendanceCommands;
extern const Commands listTitleCommands;
extern const Commands listPrintingCommands;
extern const Commands listTaxClientCommands;
extern const Commands listRowSavingCommands;
extern const Commands listRecordUpdateCommands;
extern const Commands listPostingCommands;
// The first of the six families named tabbed, whose titles begin with "Tabbed list:". They stand
// among the others because the declarations follow the order of the table, not the kind of list.
extern const Commands tabbedRecordSavingCommands;
extern const Commands listDetailRowCommands;
extern const Commands listHandOverCommands;
extern const Commands listInvoiceMoveCommands;
extern const Commands listSendingCommands;
extern const Commands listReminderCommands;
extern const Commands tabbedLoadingCommands;
extern const Commands listChartCommands;
extern const Commands listLoadAnalysisCommands;
extern const Commands tabbedRecordCommands;
// Titled for changing a cheque's history, whereas listChequeHistoryCommands is titled for the
// histories themselves.
extern const Commands tabbedChequeCommands;
// The counterpart for tabbed lists of listPostingCommands; listLastPostingCommands is a different
// family, titled for the last postings.
extern const Commands tabbedPostingCommands;
extern const Commands tabbedInvoiceCommands;

// clang-format off
const CommandTable& listCommands() {
    // Built on the first call and once only, even if several threads call together. A table at
    // namespace scope would instead depend on the order in which the files' globals are
    // initialised, which the language leaves open between files. The whole table is declared for
    // In::Lists, the tabbed families included, while the commands inside carry their own, often
    // narrower, In. Each line pairs a title with a family, and the pairing is checked by nobody
    // but the reader.
    static const CommandTable table("Lists and reports", In::Lists, {
        {"Running a report", listReportCommands},
        {"Loading a list", listLoadingCommands},
        {"Rows into the grid", listRowMovingCommands},
        {"Stored days of a report", listDayCacheCommands},
        {"The list's window", listSwitchCommands},
        {"Searching and sorting a list", listSearchAndSortCommands},
        {"Ticking rows", listTickCommands},
        {"Serial numbers", listSerialCommands},
        {"Further filters", listFilterCommands},
        {"Scripts and other definitions", listScriptCommands},
        {"Vouchers and documents behind the rows", listJumpCommands},
        {"Choosing the period", listPeriodCommands},
        {"Balances brought forward", listBalanceCommands},
        {"Balances of rows", listNetCommands},
        {"Running balances and totals", listRunningBalanceCommands},
        {"Heading rows", listHeadingRowCommands},
        {"Subtotals", listSubtotalCommands},
        {"Currency sums and fields from a table", listFromTableCommands},
        {"Fields from other records", listFieldLookUpCommands},
        {"Columns of a stock card", listStockCardCommands},
        {"Sums by key", listKeySumCommands},
        {"Last postings", listLastPostingCommands},
        {"Sales and debtors in short", listSalesSummaryCommands},
        {"Lists made of sums", listSummaryListCommands},
        {"Missing numbers", listNumberGapCommands},
        {"Shares", listShareCommands},
        {"Scores, and figures from another definition", listScoreCommands},
        {"One row of each run", listRunMarkCommands},
        {"Totals of runs", listRunTotalCommands},
        {"Totals by kind of invoice", listInvoiceTotalCommands},
        {"Folding the grid by a key", listCollapsingCommands},
        {"Related rows", listRelatedRowCommands},
        {"Balances from the books", listAccountBalanceCommands},
        {"Checks of a statement's rows", listRowCheckCommands},
        {"Lines that become one", listMergedLineCommands},
        {"Histories of cheques", listChequeHistoryCommands},
        {"Settlement and age of debts", listDebtCommands},
        {"Invoices in a statement", listInvoiceLineCommands},
        {"Profit and loss", listProfitCommands},
        {"Dropping rows by value", listDropByValueCommands},
        {"Dropping rows by mark, level or state", listDropByKindCommands},
        {"Repeated rows", listRepeatCommands},
        {"Goods below their limit", listReorderCommands},
        {"Orders that can be fetched", listOrderTurnCommands},
        {"Open invoices", listOpenAmountCommands},
        {"Titles and marks of the rows on show", listRowLookCommands},
        {"Stock and its cost", listStockCostCommands},
        {"An item's card with costs", listPricedCardCommands},
        {"Stock summaries", listStockSummaryCommands},
        {"Stock and recent prices", listRecentPriceCommands},
        {"Profit by item", listItemProfitCommands},
        {"Profit by invoice", listInvoiceProfitCommands},
        {"Profit by unit", listUnitProfitCommands},
        {"Stock on hand", listStockOnHandCommands},
        {"Net stock of runs", listNetStockCommands},
        {"Values and marks", listValueCommands},
        {"Formulas and packing units", listFormulaCommands},
        {"Rewriting cells", listRewriteCommands},
        {"Values into rows and out of them", listTransferCommands},
        {"Payroll: settlement, loans and tax", listSettlementCommands},
        {"Payroll: pay and leave", listPayCommands},
        {"Payroll: attendance", listAttendanceCommands},
        {"Titles and stamps", listTitleCommands},
        {"Printing a list", listPrintingCommands},
        {"The tax client", listTaxClientCommands},
        {"Rows back into tables", listRowSavingCommands},
        {"Changing and deleting the records behind the rows", listRecordUpdateCommands},
        {"Posting a list", listPostingCommands},
        {"Tabbed list: copies of records", tabbedRecordSavingCommands},
        {"Detail rows and snapshots", listDetailRowCommands},
        {"Handing rows to another window", listHandOverCommands},
        {"Invoices into the open document", listInvoiceMoveCommands},
        {"Short messages to the ticked rows", listSendingCommands},
        {"Messages noted for later", listReminderCommands},
        {"Tabbed list: loading and scripts", tabbedLoadingCommands},
        {"Charts", listChartCommands},
        {"Analysing a station's load", listLoadAnalysisCommands},
        {"Tabbed list: records and their history", tabbedRecordCommands},
        {"Tabbed list: changing a cheque's history", tabbedChequeCommands},
        {"Tabbed list: posting", tabbedPostingCommands},
        {"Tabbed list: invoices and vouchers", tabbedInvoiceCommands},
    });
    // The reference stays good after the call because the table is static, so callers may keep it
    // and need not copy the table.
    return table;
}
