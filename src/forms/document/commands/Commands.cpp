/*
 * Collects the command groups of the document windows into one CommandTable. The groups are
 * constants that other source files define, such as CountCosts.cpp, Currencies.cpp and
 * CurrentRow.cpp, and here they are only declared. families() pairs each of them with a heading,
 * and documentCommands() hands these pairs to the table when it is first called, then gives every
 * caller the same table. No group registers itself: it gets into this table by its line in
 * families() alone.
 */
#include "forms/document/DocumentProfile.h"

// A new group takes two steps: a declaration here and a line in families(). With the declaration
// alone the program still builds, but the group's commands don't reach this table. A name that is
// listed there but defined nowhere stops the build at the linker. The definitions have to say
// extern too, since a const object at namespace scope is otherwise visible only in its own source
// file.
extern const Commands documentDeletingCommands;
extern const Commands documentHeaderWriteCommands;
extern const Commands documentTransferCommands;
extern const Commands documentCompletionCommands;
extern const Commands documentArchiveCommands;
extern const Commands documentBatchCommands;
extern const Commands documentFrameCommands;
extern const Commands documentBillCommands;
extern const Commands documentInstalmentCommands;
extern const Commands documentMemberCommands;
extern const Commands documentPrintingCommands;
extern const Commands documentSavingCommands;
extern const Commands documentScriptCommands;
extern const Commands documentBranchCommands;
extern const Commands documentNavigationCommands;
extern const Commands documentJumpCommands;
extern const Commands documentHeaderCommands;
extern const Commands documentRowCommands;
extern const Commands documentStoredRecordCommands;
extern const Commands documentSingleValueCommands;
// One group can mix handlers that take a Call with handlers that take a DocumentCall. In this one
// insertRow needs the document's own state and takes a DocumentCall, while its neighbours make do
// with a Call.
extern const Commands documentCurrentRowCommands;
extern const Commands documentColumnSumCommands;
extern const Commands documentWholeGridCommands;
extern const Commands documentSurroundingCommands;
extern const Commands documentBalanceCommands;
// The order of these declarations has no effect. The table receives the groups in the order of
// families(), where the stock on hand comes before these counts.
extern const Commands documentCountCostCommands;
extern const Commands documentStockCommands;
extern const Commands documentRowCheckCommands;
extern const Commands documentScanningCommands;
extern const Commands documentStockLimitCommands;
extern const Commands documentAccountCheckCommands;
extern const Commands documentCurrencyCommands;
extern const Commands documentListPriceCommands;
extern const Commands documentPercentageCommands;
extern const Commands documentFetchedRowCommands;
extern const Commands documentAppendingCommands;
extern const Commands documentOrderCommands;
extern const Commands documentOriginCommands;
extern const Commands documentInvoiceShareCommands;
extern const Commands documentSmallLookUpCommands;
extern const Commands documentCounterDeviceCommands;
extern const Commands documentGoodsCommands;
extern const Commands documentSerialUnitCommands;
extern const Commands documentSerialUpkeepCommands;
extern const Commands documentNewGoodsCommands;
extern const Commands documentLastMovementCommands;
extern const Commands documentRecomputingCommands;
extern const Commands documentSaleKindCommands;
extern const Commands documentProfitCommands;
extern const Commands documentEarlierDocumentCommands;
extern const Commands documentRestCommands;
extern const Commands documentPaidQuestionCommands;
extern const Commands documentGoodsAgainCommands;
extern const Commands documentMoneyAgainCommands;
extern const Commands documentCardPaymentCommands;
extern const Commands documentPurchasePriceCommands;
extern const Commands documentBilledPriceCommands;
extern const Commands documentCustomerPriceCommands;
extern const Commands documentLowPriceCommands;
extern const Commands documentChequeCommands;

// clang-format off
static std::vector<CommandFamily> families() {
    // The text is the group's heading and the constant beside it holds its commands. The compiler
    // can't tell whether the two belong together, since all the constants have the same type: a
    // heading beside the wrong constant would put those commands under a false title. Each
    // declared group stands here once.
    return {
        {"Deleting documents", documentDeletingCommands},
        {"Values stored in headers, issue notes", documentHeaderWriteCommands},
        {"The second document of a transfer", documentTransferCommands},
        {"Completion of an order", documentCompletionCommands},
        {"Archives of cancelled invoices", documentArchiveCommands},
        {"Runs over many documents, renumbering", documentBatchCommands},
        {"Picture frames", documentFrameCommands},
        {"Bills of materials", documentBillCommands},
        {"Instalments and steps of dates", documentInstalmentCommands},
        {"Reserved days and members' shares", documentMemberCommands},
        {"Printing documents", documentPrintingCommands},
        {"Saving and posting", documentSavingCommands},
        {"Scripts of documents", documentScriptCommands},
        {"Branches in documents", documentBranchCommands},
        {"From document to document", documentNavigationCommands},
        {"From a document to its voucher", documentJumpCommands},
        {"Values of the header", documentHeaderCommands},
        {"Rows and cursor of a document", documentRowCommands},
        {"Stored records beside a document", documentStoredRecordCommands},
        {"Single values of a document", documentSingleValueCommands},
        {"The current row of a document", documentCurrentRowCommands},
        {"Sums over the rows of a document", documentColumnSumCommands},
        {"All rows of a document", documentWholeGridCommands},
        {"Files and pictures of a document", documentSurroundingCommands},
        {"Balance of the document's account", documentBalanceCommands},
        {"Stock on hand", documentStockCommands},
        {"Counts of the stock", documentCountCostCommands},
        {"Checks of a row", documentRowCheckCommands},
        {"Barcodes typed into a row", documentScanningCommands},
        {"Goods that aren't there", documentStockLimitCommands},
        {"Checks of the account", documentAccountCheckCommands},
        {"Currency of the document", documentCurrencyCommands},
        {"Prices from the lists", documentListPriceCommands},
        {"Amounts typed as a percentage", documentPercentageCommands},
        {"Rows from other tables", documentFetchedRowCommands},
        {"Rows of other documents", documentAppendingCommands},
        {"Orders", documentOrderCommands},
        {"Where rows came from", documentOriginCommands},
        {"What comes back of an invoice", documentInvoiceShareCommands},
        {"Values from other tables", documentSmallLookUpCommands},
        {"Customer display, price cover, serial trials", documentCounterDeviceCommands},
        {"Goods of the quick sale", documentGoodsCommands},
        {"Serial numbers: scanning and deleting", documentSerialUnitCommands},
        {"Serial numbers: after a save", documentSerialUpkeepCommands},
        {"Goods made from rows", documentNewGoodsCommands},
        {"Last movements of goods", documentLastMovementCommands},
        {"Time charges and recomputing", documentRecomputingCommands},
        {"Sale kinds", documentSaleKindCommands},
        {"Profit", documentProfitCommands},
        {"Searches in earlier documents", documentEarlierDocumentCommands},
        {"All in cash, or all by card", documentRestCommands},
        {"Questions about what was paid", documentPaidQuestionCommands},
        {"Goods that count twice", documentGoodsAgainCommands},
        {"Money that counts twice", documentMoneyAgainCommands},
        {"Card payments", documentCardPaymentCommands},
        {"Purchase prices of goods", documentPurchasePriceCommands},
        {"Prices of goods that come back", documentBilledPriceCommands},
        {"Price lists for kinds of customers", documentCustomerPriceCommands},
        {"Sales below the price list", documentLowPriceCommands},
        {"Cheques", documentChequeCommands},
    };
}
// clang-format on

const CommandTable& documentCommands() {
    // Built at the first call and not at program start. The groups are global objects of other
    // source files, and C++ sets no order between files for constructing such objects, so a global
    // table here could read groups that don't exist yet. For the same reason documentCommands()
    // shouldn't be called from the constructor of a global object. If two threads make the first
    // call together, the language lets one build the table while the other waits.
    static const CommandTable table("Document windows", In::Documents, families());
    // The reference stays valid until the program ends, so callers can keep it. Later calls don't
    // run families() again.
    return table;
}
