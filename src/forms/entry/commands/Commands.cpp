// The families of the data-entry windows' commands.
#include "forms/entry/EntryProfile.h"

CommandFamily entryScriptCommands();
CommandFamily entryFilterRunCommands();
CommandFamily entrySwitchCommands();
CommandFamily entryLoadCommands();
CommandFamily entryLoadedRowCommands();
CommandFamily entryRowSavingCommands();
CommandFamily entryDocumentSavingCommands();
CommandFamily entryPostingCommands();
CommandFamily entrySeriesNumberCommands();
CommandFamily entryRowNumberCommands();
CommandFamily entryDuplicateCommands();
CommandFamily entryReceiptCommands();
CommandFamily entryCardCommands();
CommandFamily entryVoucherLineCommands();
CommandFamily entryChequeStateCommands();
CommandFamily entryRowCheckCommands();
CommandFamily entryConditionCommands();
CommandFamily entryMergedRecordCommands();
CommandFamily entryFromBooksCommands();
CommandFamily entryDirectSaveCommands();
CommandFamily entryAttendanceCommands();
CommandFamily entryFromOutsideCommands();
CommandFamily entryRowCommands();
CommandFamily entryTileCommands();
CommandFamily entryAssignmentCommands();
CommandFamily entryColumnCommands();
CommandFamily entryKindCommands();
CommandFamily entryReplaceCommands();
CommandFamily entryColumnSettingCommands();
CommandFamily entryPrintingCommands();
CommandFamily entryDerivedTableCommands();
CommandFamily entryPendingCommands();
CommandFamily entryCurrencyListCommands();
CommandFamily entryRateCommands();
CommandFamily entryDealCommands();
CommandFamily entryBalanceCommands();
CommandFamily entryBalanceRowCommands();
CommandFamily entryCodeUpkeepCommands();
CommandFamily entryArithmeticCommands();
CommandFamily entryTimeCommands();
CommandFamily entryStockCommands();
CommandFamily entryTickCommands();
CommandFamily entrySettlementCommands();

// clang-format off
const CommandTable& entryCommands() {
    static const CommandTable table("Data-entry windows", In::Entries, {
        entryScriptCommands(),
        entryFilterRunCommands(),
        entrySwitchCommands(),
        entryLoadCommands(),
        entryLoadedRowCommands(),
        entryRowSavingCommands(),
        entryDocumentSavingCommands(),
        entryPostingCommands(),
        entrySeriesNumberCommands(),
        entryRowNumberCommands(),
        entryDuplicateCommands(),
        entryReceiptCommands(),
        entryCardCommands(),
        entryVoucherLineCommands(),
        entryChequeStateCommands(),
        entryRowCheckCommands(),
        entryConditionCommands(),
        entryMergedRecordCommands(),
        entryFromBooksCommands(),
        entryDirectSaveCommands(),
        entryAttendanceCommands(),
        entryFromOutsideCommands(),
        entryRowCommands(),
        entryTileCommands(),
        entryAssignmentCommands(),
        entryColumnCommands(),
        entryKindCommands(),
        entryReplaceCommands(),
        entryColumnSettingCommands(),
        entryPrintingCommands(),
        entryDerivedTableCommands(),
        entryPendingCommands(),
        entryCurrencyListCommands(),
        entryRateCommands(),
        entryDealCommands(),
        entryBalanceCommands(),
        entryBalanceRowCommands(),
        entryCodeUpkeepCommands(),
        entryArithmeticCommands(),
        entryTimeCommands(),
        entryStockCommands(),
        entryTickCommands(),
        entrySettlementCommands(),
    });
    return table;
}
