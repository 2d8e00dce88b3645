// What is under way between two accounts waits in their twins below the option PendingCode. They are opened on first
// use, with the accounts above them. Codes have levels of 1, 2, 3 and 4 characters.
#include "actions/Command.h"
#include "catalog/DmHesab.h"
#include "forms/entry/EntryCall.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

// Where each level ends, counted from the start of the code: 1234567890 falls into 1, 23, 456 and
// 7890.
constexpr int levelEnds[] = {1, 3, 6, 10};

// Adds one account unless its code exists; an existing one keeps its name and parent. The level
// counts from 0 and must be 1 to 3 here, because the parent's code is cut at the end of the level
// above.
void openAccount(TZyQuery& books, const QString& code, int level, const QString& name) {
    if (books.ExistRecord("Subject", "SubjectCode", sql("%s", code))) return;
    TDualList account;
    account.AddItem("ParentCode", code.left(levelEnds[level - 1]));
    account.AddItem("SubjectCode", code);
    account.AddItem("SubjectName", name);
    account.AddItem("SubjectType", QString::number(level));
    // Levels below the account's own get "0". For 123456 at level 2 the parts are 1, 23, 456 and
    // 0, written to Level0 to Level3 and again to cLevel0 to cLevel3.
    for (int at = 0, start = 0; at < 4; start = levelEnds[at++])
        for (const QString column : {"Level", "cLevel"})
            account.AddItem(column + QString::number(at),
                            at <= level ? code.mid(start, levelEnds[at] - start) : QStringLiteral("0"));
    books.ProInsert(session().CharsetText, "Subject", account, {});
    // Where a local copy of the accounts is kept, it receives the same record.
    if (sqlserver::Connection* copy = DmHesab().localCopy())
        TZyQuery(copy).ProInsert(session().CharsetText, "Subject", account, {});
}

void openPendingAccounts(EntryCall& call) {
    static constexpr Phrase tooShort{u"طول کد باید بالای 1 کاراکتر باشد", u"The account code is too short",
                                     u"رمز الحساب قصير جدا"};
    GridTable& grid = call.grid();
    const Items columns = itemsOf(call.p1, u"-");
    const QString prefix = placeholderNamed(u"PendingCode").trimmed();
    const auto cell = [&](QStringView name) { return grid.GetByName(name, call.row()).trimmed(); };
    // Both codes are tested before the first write, so a short one leaves the row and the accounts
    // as they were.
    if (cell(columns[0]).size() < 4 || cell(columns[1]).size() < 4) return ShowInfoBox(tooShort);
    TZyQuery books = call.books();
    sqlserver::Transaction transaction(*books.connection());
    for (const int side : {0, 1}) {
        // The prefix replaces as many leading characters as it has: with 912 the account
        // 1234567890 gets the twin 9124567890.
        const QString code = prefix + cell(columns[side]).mid(prefix.size());
        grid.SetByName(columns[side + 2], call.row(), code);
        // Only 1 and 3 characters end on a level. With a prefix of another length the targets are
        // filled but no account is opened.
        if (prefix.size() != 1 && prefix.size() != 3) continue;
        const bool isLowest = code.size() == levelEnds[3];
        // Accounts are opened from the top down, so a parent is there before its child. A prefix
        // of 3 characters is itself the account of level 1 and isn't opened here.
        if (prefix.size() == 1) openAccount(books, code.left(levelEnds[1]), 1, "---");
        if (isLowest) openAccount(books, code.left(levelEnds[2]), 2, "---");
        // A code of 10 characters is opened at level 3; one of any other length is taken as level
        // 2.
        openAccount(books, code, isLowest ? 3 : 2, " Pending " + cell(side == 0 ? u"BedF5" : u"BedF16"));
    }
    transaction.commit();
}

}  // namespace

extern const Commands entryPendingCommands = {
    {"Pending", In::Entry, "account column-account column-target-target",
     "The targets take the pending twins of the row's accounts, which are opened when missing", openPendingAccounts},
};
