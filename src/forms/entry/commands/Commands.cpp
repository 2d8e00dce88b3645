// The families of the data-entry windows' commands.
#include "forms/entry/EntryProfile.h"

// Gathers the command families of the data-entry windows into one table and hands it out by
// reference. The families are constants defined outside this file, so each is declared here by
// name and then listed in the table beside the heading it goes under. Declarations and table
// entries match one to one and stand in the same order, which makes a forgotten family easy to
// spot. A new family needs both: without the declaration its entry doesn't compile, and with the
// declaration alone everything builds but the table lacks its commands. The word extern has to
// stay, since a const at namespace scope is otherwise private to its own source file and the
// linker couldn't join the two.
extern const Commands entryScriptCommands;
extern const Commands entryFilterRunCommands;
extern const Commands entrySwitchCommands;
extern const Commands entryLoadCommands;
extern const Commands entryLoadedRowCommands;
extern const Commands entryRowSavingCommands;
extern const Commands entryNewCodeCommands;
extern const Commands entryDocumentSavingCommands;
extern const Commands entryPostingCommands;
extern const Commands entrySeriesNumberCommands;
extern const Commands entryRowNumberCommands;
extern const Commands entryDuplicateCommands;
extern const Commands entryReceiptCommands;
extern const Commands entryNextReceiptCommands;
extern const Commands entryMoneyAgainCommands;
extern const Commands entryCardCommands;
extern const Commands entryVoucherLineCommands;
extern const Commands entryChequeStateCommands;
extern const Commands entryRowCheckCommands;
extern const Commands entryConditionCommands;
extern const Commands entryMergedRecordCommands;
extern const Commands entryFromBooksCommands;
extern const Commands entryDirectSaveCommands;
extern const Commands entryAttendanceCommands;
extern const Commands entryFromOutsideCommands;
extern const Commands entryRowCommands;
extern const Commands entryTileCommands;
extern const Commands entryAssignmentCommands;
extern const Commands entryColumnCommands;
extern const Commands entryKindCommands;
extern const Commands entryReplaceCommands;
extern const Commands entryColumnSettingCommands;
extern const Commands entryPrintingCommands;
extern const Commands entryDerivedTableCommands;
extern const Commands entryPendingCommands;
extern const Commands entryCurrencyListCommands;
extern const Commands entryRateCommands;
extern const Commands entryDealCommands;
extern const Commands entryBalanceCommands;
extern const Commands entryBalanceRowCommands;
extern const Commands entryCodeUpkeepCommands;
extern const Commands entryArithmeticCommands;
extern const Commands entryTimeCommands;
extern const Commands entryStockCommands;
extern const Commands entryTickCommands;
extern const Commands entrySettlementCommands;

// clang-format off
const CommandTable& entryCommands() {
    // Built when the function is first called, not at program start: the families are globals of
    // other source files, and C++ sets no order between the start-up of such files, so a global
    // table here might read a family that isn't constructed yet. The same holds for callers, so a
    // global's initialiser elsewhere shouldn't call this function. Later calls skip the
    // construction, and threads that arrive together during the first one wait for it to finish.
    // Should the construction throw, the next call tries again.
    static const CommandTable table("Data-entry windows", In::Entries, {
        {"Scripts and other definitions", entryScriptCommands},
        {"Loading by the filter", entryFilterRunCommands},
        {"The window", entrySwitchCommands},
        {"Loading", entryLoadCommands},
        {"Balances and colours of loaded rows", entryLoadedRowCommands},
        {"Saving rows", entryRowSavingCommands},
        {"New goods and accounts", entryNewCodeCommands},
        {"Saving documents with a header", entryDocumentSavingCommands},
        {"Posting", entryPostingCommands},
        {"Numbers of a series", entrySeriesNumberCommands},
        {"Numbers of rows and receipts", entryRowNumberCommands},
        {"Numbers that exist already", entryDuplicateCommands},
        {"Receipts", entryReceiptCommands},
        {"The next receipt, typed over the last one", entryNextReceiptCommands},
        {"Money that was received before", entryMoneyAgainCommands},
        {"One numbered card at a time", entryCardCommands},
        {"Documents behind voucher lines", entryVoucherLineCommands},
        {"States of cheques", entryChequeStateCommands},
        {"Checks of the rows", entryRowCheckCommands},
        {"Conditions and credit limits", entryConditionCommands},
        {"Records as rows", entryMergedRecordCommands},
        {"Columns from the books", entryFromBooksCommands},
        {"Direct saves and percentages", entryDirectSaveCommands},
        {"Attendance sheets", entryAttendanceCommands},
        {"Rows from the clipboard, sheets and lists", entryFromOutsideCommands},
        {"Rows", entryRowCommands},
        {"Tiles", entryTileCommands},
        {"Single values", entryAssignmentCommands},
        {"Whole columns", entryColumnCommands},
        {"Values by the row's kind", entryKindCommands},
        {"Replacing", entryReplaceCommands},
        {"Settings of another form's columns", entryColumnSettingCommands},
        {"Printing", entryPrintingCommands},
        {"Tables made from other data", entryDerivedTableCommands},
        {"Pending accounts", entryPendingCommands},
        {"The list of currencies", entryCurrencyListCommands},
        {"Rates of exchange", entryRateCommands},
        {"Deals of an exchange office", entryDealCommands},
        {"The balance of the row's account", entryBalanceCommands},
        {"Balances of all rows", entryBalanceRowCommands},
        {"Upkeep of codes", entryCodeUpkeepCommands},
        {"Arithmetic", entryArithmeticCommands},
        {"Working time", entryTimeCommands},
        {"Stock", entryStockCommands},
        {"Ticks and due dates", entryTickCommands},
        {"Settling invoices", entrySettlementCommands},
    });
    // Every caller gets the same object, which lives until the program ends, so the reference may
    // be kept but must not be deleted. It is const because a change would show in all the windows
    // that use it.
    return table;
}
