// Repairs and additions to the tables of codes.
#include "actions/Command.h"
#include "actions/ScriptError.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/rows/Column.h"
#include "forms/entry/EntryCall.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/values/Texts.h"

namespace {

// An item's detail account is "5" and its code, whose levels have 2, 2 and 4 characters.
void openDetailsForGoods(EntryCall& call) {
    // The ends count the leading "5" as a level of its own: 1, then 1+2=3, 3+2=5 and 5+4=9. A
    // change of the item code's length has to be made in both constants.
    constexpr int itemCodeLength = 8, levelEnds[] = {1, 3, 5, 9};
    if (!mayChange(call, Right::Insert)) return;
    GridTable& grid = call.grid();
    const Column item = Column::byName(grid, u"MaterialCode"), account = Column::byName(grid, u"CodeHesab");
    TZyQuery books = call.books();
    for (const int row : grid.dataRows()) {
        // Rows that already have an account are passed over, so a second run takes only what is
        // left.
        if (item.text(row).isEmpty() || !account.text(row).isEmpty()) continue;
        const QString code = u'5' + item.text(row);
        // Only a code of full length is an item; shorter ones are treated as groups, with another
        // type and a parent one level higher.
        const bool isItem = item.text(row).size() == itemCodeLength;
        TDualList detail;
        detail.AddItem("SubjectFreeCode", code);
        detail.AddItem("SubjectFreeName", grid.GetByName(u"FullName", row));
        detail.AddItem("SubjectFreeType", isItem ? "3" : "2");
        detail.AddItem("ParentCode", code.left(levelEnds[isItem ? 2 : 1]));
        // The start of a level is the end of the one before. Item "12345678" gives the code
        // "512345678", with the levels 5, 12, 34 and 5678, the cLevels 5, 512, 51234 and
        // 512345678, and the parent 51234. Levels beyond a shorter code stay empty.
        for (int at = 0, start = 0; at < 4; start = levelEnds[at++]) {
            detail.AddItem(QStringLiteral("Level%1").arg(at), code.mid(start, levelEnds[at] - start));
            detail.AddItem(QStringLiteral("cLevel%1").arg(at), code.left(levelEnds[at]));
        }
        // A detail account that exists is not inserted again, but its code is still written into
        // an item's row below.
        if (!books.ExistRecord("SubjectFree", "SubjectFreeCode", sql("%s", code)))
            books.ProInsert(session().CharsetText, "SubjectFree", detail, {});
        // Groups get their record but no account in the row.
        if (isItem) account.set(row, code);
    }
}

// Each length stands for one level. With "2-4-6-9" the account 110203 has six characters, so it
// gets the parent 1102 and the type 2; an account whose length isn't listed keeps its parent and
// type.
void linkAccountsByLength(EntryCall& call) {
    static constexpr Phrase noLength{u"«%1» طول کد نیست", u"\"%1\" is not a valid length of a code",
                                     u"«%1» ليس طول رمز"};
    const Items lengths = itemsOf(call.p1, u"-");
    if (!mayChange(call, Right::Edit)) return;
    TZyQuery books = call.source();
    // The lengths are checked inside the loop, after earlier levels may have been written. The
    // transaction keeps the updates together, and an invalid length throws before commit is
    // reached.
    sqlserver::Transaction transaction(*books.connection());
    for (int level = 0; level < 4; ++level) {
        if (lengths[level].toInt() <= 0) throw ScriptError(noLength.text().arg(lengths[level]));
        // The top level has no shorter code to point to and takes '0' as its parent.
        const QString parent = level == 0 ? QStringLiteral("'0'") : sql("Left(SubjectCode,%n)", lengths[level - 1]);
        books.RunSQL(sql("Update Subject Set ParentCode=%c,SubjectType=%s Where Len(SubjectCode)=%n", parent, level,
                         lengths[level]));
    }
    books.RunSQL("Update Subject Set O1A=1,O1E=1,O1D=1,O1S=1,O1P=1");
    transaction.commit();
}

// p1 is the name of the mark's column. A mark goes only when it is '1' and both invoice numbers
// are 0; a NULL in either fails the comparison and keeps the mark.
void clearScanMarks(EntryCall& call) {
    call.books().RunSQL(
        sql("Update Serial Set %c='' Where %c='1' And FactorNumK=0 And FactorNumF=0", call.p1, call.p1));
}

}  // namespace

extern const Commands entryCodeUpkeepCommands = {
    {"SaveToSubjectFree", In::PlainEntries, "", "Goods without a CodeHesab get the detail account 5 and their code",
     openDetailsForGoods},
    {"FindBoy", In::PlainEntries, "four lengths of codes, joined by \"-\"",
     "Gives every account its parent and level by the length of its code", linkAccountsByLength},
    {"DelSerialGo", In::Entry, "mark column", "Clears the scan mark of the units that belong to no invoice",
     clearScanMarks},
};
