// From voucher lines to the documents that posted them: into this window's grid, or in a window of their own.
#include "actions/Command.h"
#include "forms/entry/engines/PostedRows.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

#include <QScopedValueRollback>

namespace {

void loadLines(EntryCall& call) {
    const bool isCondition = call.p1.contains(u'[');
    LoadDocumentByCondition(call, isCondition ? call.form.ExpandSqlText(call.p1, true) : sql("AvalDoreh=%s", call.p1));
}

void loadOpeningLines(EntryCall& call) {
    LoadDocumentByCondition(call, sql("AvalDoreh=%s", CleanTextToInt64(call.p1.trimmed())));
}

// Posting the document again gives it another id, by which the row finds it the next time.
void editDocument(EntryCall& call) {
    GridTable& grid = call.grid();
    if (grid.GetByName(u"SubjectCode", call.row()).isEmpty()) return;
    const int row = call.row();
    const QString year = call.value(call.p1);
    const int& receipt = postingState().LastEditRasidNum = 0;
    const QScopedValueRollback deaf(call.form.ActionActive, false);
    services().vouchers->DocumentDetail({.Grid = &grid, .Row = row, .Sal = year});
    if (receipt != 0) grid.SetByName(u"RasidNum", row, QString::number(receipt));
    call.entry.focusGrid();
}

}  // namespace

extern const Commands entryVoucherLineCommands = {
    {"LoadDocumentChk", In::PlainEntries, "condition with a name in brackets, or a mark of opening entries",
     "Builds the rows from the year's voucher lines, by the posting rules", loadLines},
    {"LoadDocumentChk", In::TabbedEntry, "number of opening entries",
     "Builds the rows from the year's opening entries, by the posting rules", loadOpeningLines},
    {"EditDoc", In::PlainEntries, "value name of the fiscal year", "Opens the document that the row came from",
     editDocument},
};
