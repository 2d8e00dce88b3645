#include "forms/document/DocumentProfile.h"

CommandFamily documentDeletingCommands();
CommandFamily documentHeaderWriteCommands();
CommandFamily documentTransferCommands();
CommandFamily documentCompletionCommands();
CommandFamily documentArchiveCommands();
CommandFamily documentBatchCommands();
CommandFamily documentFrameCommands();
CommandFamily documentBillCommands();
CommandFamily documentInstalmentCommands();
CommandFamily documentMemberCommands();
CommandFamily documentPrintingCommands();
CommandFamily documentSavingCommands();
CommandFamily documentScriptCommands();
CommandFamily documentBranchCommands();
CommandFamily documentNavigationCommands();
CommandFamily documentJumpCommands();
CommandFamily documentHeaderCommands();
CommandFamily documentRowCommands();
CommandFamily documentStoredRecordCommands();
CommandFamily documentSingleValueCommands();
CommandFamily documentCurrentRowCommands();
CommandFamily documentColumnSumCommands();
CommandFamily documentWholeGridCommands();
CommandFamily documentSurroundingCommands();
CommandFamily documentBalanceCommands();
CommandFamily documentStockCommands();
CommandFamily documentRowCheckCommands();
CommandFamily documentAccountCheckCommands();
CommandFamily documentListPriceCommands();
CommandFamily documentFetchedRowCommands();
CommandFamily documentAppendingCommands();
CommandFamily documentOrderCommands();
CommandFamily documentSmallLookUpCommands();
CommandFamily documentCounterDeviceCommands();
CommandFamily documentGoodsCommands();
CommandFamily documentSerialUnitCommands();
CommandFamily documentSerialUpkeepCommands();
CommandFamily documentNewGoodsCommands();
CommandFamily documentLastMovementCommands();
CommandFamily documentRecomputingCommands();
CommandFamily documentSaleKindCommands();
CommandFamily documentProfitCommands();
CommandFamily documentEarlierDocumentCommands();

// clang-format off
static std::vector<CommandFamily> families() {
    return {
        documentDeletingCommands(),
        documentHeaderWriteCommands(),
        documentTransferCommands(),
        documentCompletionCommands(),
        documentArchiveCommands(),
        documentBatchCommands(),
        documentFrameCommands(),
        documentBillCommands(),
        documentInstalmentCommands(),
        documentMemberCommands(),
        documentPrintingCommands(),
        documentSavingCommands(),
        documentScriptCommands(),
        documentBranchCommands(),
        documentNavigationCommands(),
        documentJumpCommands(),
        documentHeaderCommands(),
        documentRowCommands(),
        documentStoredRecordCommands(),
        documentSingleValueCommands(),
        documentCurrentRowCommands(),
        documentColumnSumCommands(),
        documentWholeGridCommands(),
        documentSurroundingCommands(),
        documentBalanceCommands(),
        documentStockCommands(),
        documentRowCheckCommands(),
        documentAccountCheckCommands(),
        documentListPriceCommands(),
        documentFetchedRowCommands(),
        documentAppendingCommands(),
        documentOrderCommands(),
        documentSmallLookUpCommands(),
        documentCounterDeviceCommands(),
        documentGoodsCommands(),
        documentSerialUnitCommands(),
        documentSerialUpkeepCommands(),
        documentNewGoodsCommands(),
        documentLastMovementCommands(),
        documentRecomputingCommands(),
        documentSaleKindCommands(),
        documentProfitCommands(),
        documentEarlierDocumentCommands(),
    };
}
// clang-format on

const CommandTable& documentCommands() {
    static const CommandTable table("Document windows", In::Documents, families());
    return table;
}
