/*
 * Holds the constant profiles that tell the kinds of document windows apart, and picks one of them
 * by the number of a form's type. Each profile names its commands and a script policy, whose hooks
 * run at the start and at the end of a script. Both hooks set the window's last voucher number to
 * 0, so one run can't hand it to the next.
 */
#include "forms/document/DocumentProfile.h"

#include "catalog/WindowTypes.h"
#include "forms/document/DocumentCall.h"
#include "session/Session.h"

namespace {

void forgetLastVoucher(CommandWindow& window) {
    // The cast to a reference throws std::bad_cast for a window that isn't a DocumentView, so
    // these policies fit only such windows.
    dynamic_cast<DocumentView&>(window).LastSanadNum() = 0;
}

void endScript(CommandWindow& window) {
    forgetLastVoucher(window);
    postingState().PostingDate.clear();
    dynamic_cast<DocumentView&>(window).scriptEnded();
}

const ScriptPolicy documentScripts{.stopsByDocumentFlags = true,
                                   .referenceSteps = true,
                                   .holdsForJump = true,
                                   .atStart = forgetLastVoucher,
                                   .atEnd = endScript};
const ScriptPolicy saleScripts{
    .stopsByDocumentFlags = true, .holdsForJump = true, .atStart = forgetLastVoucher, .atEnd = endScript};

const DocumentProfile invoice{
    .frame = {In::Document, documentCommands, &documentScripts, "receipt"},
    .kindsFromOption = true,
    .freesStaleLocks = true,
    .relinksByToolStrip = true,
    .newRowScript = NewRowScript::OnlyAutoNumber,
    .loadsOwnNumbers = true,
    .warnsOfMissingVoucher = true,
    .firstRecordWins = true,
};

const DocumentProfile secondDocument{
    .frame = {In::Document2, documentCommands, &documentScripts, "receipt"},
    .newRowScript = NewRowScript::AllButAutoNumber,
    .keepsFirstRowKey = true,
    .postsIntoLastVoucher = true,
};

const DocumentProfile saleByButtons{
    .frame = {In::QuickSale, documentCommands, &saleScripts, "cart"},
    .goods = GoodsPicker::Buttons,
    .mostWindows = 2,
    .rowHeight = 24,
    .hasEditingTools = false,
    .relinksByToolStrip = true,
    .keepsColumnWidths = false,
    .exportFile = u"C:\\MyExcelFile.xls",
    .zeroIsMissing = false,
    .leavesInFirstColumn = true,
    .carriesAcrossYears = true,
    .findsRelatedKinds = false,
    .knowsAllLayouts = false,
};

// Must stand below saleByButtons, which it copies when it is initialized. Whatever isn't set here,
// such as exportFile or carriesAcrossYears, follows that profile.
const DocumentProfile saleByGrids = [] {
    DocumentProfile row = saleByButtons;
    row.goods = GoodsPicker::Grids;
    row.mostWindows = 1;
    row.rowHeight = 0;
    row.mayStayOnTop = row.relinksByToolStrip = false;
    row.keepsColumnWidths = true;
    return row;
}();

}  // namespace

// Types 19, 25 and 27 have profiles of their own; any other type that passes isDocument() gets
// invoice.
const DocumentProfile* documentProfile(int type) {
    if (!isDocument(type)) return nullptr;
    return type == 19 ? &secondDocument : type == 25 ? &saleByGrids : type == 27 ? &saleByButtons : &invoice;
}
