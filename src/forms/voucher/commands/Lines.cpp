// Inserting, deleting and carrying lines. Those of documents can be copied, and become lines typed by hand; they can't
// be taken out.
#include "actions/engines/messages/Refusals.h"
#include "forms/frame/Typist.h"
#include "forms/voucher/FrmSndAsTa.h"
#include "forms/voucher/VoucherCall.h"
#include "session/Texts.h"

namespace {

constexpr Phrase isPosted{
    u"این سطر از یک برگه آمده و فقط با اصلاح همان برگه حذف می‌شود",
    u"This line comes from a document and goes only when that is changed", u"هذا السطر من مستند ولا يُحذف إلا بتعديله"},
    nothingCopied{u"سطری کپی نشده است", u"No rows were copied", u"لم يتم نسخ أي سطر"};

std::vector<TDualList> copied;  // stays from one voucher and window to the next

// Both ends belong to the range. One posted line refuses the whole range before anything is
// deleted, so a cut never takes out only part of what was asked. The refusal names that row.
bool mayRemove(VoucherCall& call, int first, int last) {
    if (!mayEdit(call)) return false;
    for (int row = first; row <= last; ++row) {
        if (!call.sheet.isPosted(row)) continue;
        refuse(call, {isPosted, "SubjectCode", row});
        return false;
    }
    return true;
}

void insertLine(VoucherCall& call) {
    if (mayEdit(call)) call.sheet.insertLine(call.grid().currentRow());
}

void deleteLine(VoucherCall& call) {
    const int row = rowMeant(call.grid());
    // The row is fixed before goToRowToDelete runs, and the typist is only asked once the line may
    // go.
    if (mayRemove(call, row, row) && call.typist.goToRowToDelete()) call.grid().DelRow(row);
}

struct CarryRule {
    bool removes = false;
};

// Copying needs no right to edit; only cutting goes through mayRemove.
void copyLines(VoucherCall& call, const CarryRule& rule) {
    GridTable& lines = call.grid();
    const int meant = rowMeant(lines);
    TFrmSndAsTa range(meant, meant, lines.rowCount() - 1);
    if (range.exec() != QDialog::Accepted) return;
    if (rule.removes && !mayRemove(call, range.CopyLineAz, range.CopyLineTa)) return;
    // Cleared only after the dialog was accepted and the cut allowed, so a cancelled or refused
    // attempt leaves the earlier copy usable. If the range holds nothing to copy, the list ends up
    // empty and pasteLines says so.
    copied.clear();
    for (int row = range.CopyLineAz; row <= range.CopyLineTa; ++row)
        if (!call.sheet.isBlank(row) && call.sheet.text(u"NotUse", row) != u"1")
            copied.push_back(lines.ToDualList(row, true));
    // From the bottom up, because each DelRow moves the rows below it. Cutting 3 to 5 deletes 5,
    // 4, 3; going down, row 4 would already be the former 5.
    for (int row = range.CopyLineTa; rule.removes && row >= range.CopyLineAz; --row) lines.DelRow(row);
}

void pasteLines(VoucherCall& call) {
    if (copied.empty()) return call.window.showProblem(nothingCopied);
    if (!mayEdit(call)) return;
    int row = call.grid().currentRow();
    // Each line goes in under the one before, which keeps their order. With the cursor in row 4
    // and three copied lines they take rows 4, 5 and 6, and the cursor ends in 7, on the line that
    // was in row 4.
    for (const TDualList& line : copied) call.sheet.insertLine(row++, line);
    call.grid().placeCursor(1, row);
}

void repeatNote(VoucherCall& call) {
    const int row = call.grid().currentRow();
    if (!call.sheet.mayType(row)) return;
    // The editor is closed before the cell is set, so that no open editor stands over the new
    // text.
    call.grid().face()->closeEditor(false);
    call.grid().SetByField(
        u"DocNote", row,
        row > 1 ? call.sheet.text(u"DocNote", row - 1) : call.sheet.header().ItemByField(u"SanadNote"));
}

}  // namespace

// Pasted into another voucher, they would be booked twice.
void forgetTakenLines(const VoucherSheet& left) {
    // Starts with the codes of all stored lines and strikes out those still on the sheet. With 11,
    // 12 and 13 stored and 11 and 13 on the sheet, 12 is left: it was taken out but is still in
    // the books. Copies of 12 are dropped, while copies of 11 and 13, which were never cut, stay.
    // It must run before the sheet is emptied or loaded anew.
    QSet<QString> taken;
    for (TZyQuery stored = readVoucherLines(left.number()); !stored.atEnd(); stored.next())
        taken << stored.text(u"DocCode").trimmed();
    for (const int row : left.lines().dataRows()) taken.remove(left.text(u"DocCode", row));
    std::erase_if(copied, [&](const TDualList& line) { return taken.contains(line.ByName(u"DocCode").trimmed()); });
}

extern const Commands voucherLineCommands = {
    {"InsertLine", In::Voucher, "", "Opens an empty line above the current one", insertLine},
    {"DelRow", In::Voucher, "", "Takes the current line out", deleteLine},
    {"CopyLineAzTa", In::Voucher, "", "Asks for a range of lines and copies them", with(copyLines, {})},
    {"CutLineAzTa", In::Voucher, "", "Asks for a range of lines, copies them and takes them out",
     with(copyLines, {.removes = true})},
    {"PasteLine", In::Voucher, "", "Puts the copied lines above the current one", pasteLines},
    {"CopyNote", In::Voucher, "", "Gives the line the description of the one above, the first line the voucher's",
     repeatNote},
};
