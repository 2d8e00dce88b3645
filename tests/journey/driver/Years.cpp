/*
 * Moves a Bookkeeper between sets of books, carries a year over, makes and restores backups, and
 * compares the opening of a new year with the close of the old. Most of this goes through menus
 * and windows, but backsUp calls the backup directly and the comparison reads both databases by
 * SQL. picks is the shared step: it expects the menu of books to be open, so startsIn and
 * leavesFor open it first.
 */
#include "Years.h"

#include "Screen.h"
#include "admin/backup/Backup.h"
#include "toolkit/values/Texts.h"

#include <gtest/gtest.h>
#include <QApplication>
#include <QMenu>

namespace {

// In the menu of companies and years.
void picks(Bookkeeper& she, const QString& books) {
    // Presses Down until the highlighted caption ends with `books`, then Enter. The number of
    // entries bounds the search: with 3 entries it looks at steps 0 to 3 and throws at step 4.
    // Without an open menu it throws at once.
    for (int steps = 0;; ++steps) {
        bool isThere = false;
        she.looks([&] {
            const auto* menu = qobject_cast<QMenu*>(QApplication::activePopupWidget());
            if (!menu || steps > menu->actions().size()) throw std::runtime_error("these books aren't offered");
            isThere = menu->activeAction() && menu->activeAction()->text().endsWith(books);
        });
        she.presses(isThere ? "Enter" : "Down");
        if (isThere) return;
    }
}

}  // namespace

void startsIn(Bookkeeper& she, const QString& books) {
    she.isInMainWindow().presses("F4");
    picks(she, books);
    she.isInMainWindow();
}

void leavesFor(Bookkeeper& she, const QString& books) {
    she.chooses("تعویض شرکت یا سال").isIn("پشتیبان").presses("Esc");
    picks(she, books);
}

void changesTo(Bookkeeper& she, const QString& books) {
    leavesFor(she, books);
    she.isInMainWindow();
}

Bookkeeper& carriesOver(Bookkeeper& she) {
    // The menu entry and the window title spell the same words with different letters for ye, so
    // one string can't serve for both.
    return she.chooses("سال مالی جدید").isIn("سال مالي جديد").presses("Ctrl+Enter");
}

Bookkeeper& carriesOverAgain(Bookkeeper& she) {
    return carriesOver(she).reads("قبلاً").presses("Y");
}

QString backsUp(Bookkeeper& she, const QString& folder) {
    QString file;
    she.looks([&] { file = BackupCompanyDatabase(folder).file; });
    return file;
}

QFileInfo lastBackup() {
    // Sorted newest first; with no backup in the folder this gives an empty QFileInfo.
    return QDir(chosenBackupFolder()).entryInfoList({"*.Vok"}, QDir::Files, QDir::Time).value(0);
}

Bookkeeper& choosesBackup(Bookkeeper& she, const QString& backup) {
    return she.chooses("بازگرداندن پشتیبان").isIn("انتخاب فایل پشتیبان").presses("Ctrl+A").enters({backup});
}

void restores(Bookkeeper& she, const QString& backup) {
    choosesBackup(she, backup).reads("به جای").presses("Y").isInMainWindow();
}

void opensAsTheOldYearClosed(Bookkeeper& she, const QString& old, const QString& next) {
    // Balances of -1000 on an account under 6 and 400 on one under 114 come out as "result -600",
    // and so does an opening of -600 on 503. Sums up to 0.5 are dropped.
    const auto balancesOf = [&](const QString& books, const char* condition) {
        return she.books(sql(
            "Select Code+' '+Cast(Cast(Sum(Amount) As bigint) As nvarchar(20)) From (Select Case When Left(SubjectCode,1) "
            "In ('6','7','8') Or Left(SubjectCode,3) In ('114','115','503','950','952') Then 'result' Else SubjectCode End "
            "As Code, Bedehkar-Bestankar As Amount From %i.dbo.Documents Where IsNull(NotUse,'')<>'1' And %c) t "
            "Group By Code Having Abs(Sum(Amount))>0.5 Order By Code",
            books, condition));
    };
    const auto cheques = [&](const QString& books, const QString& view, const char* condition) {
        return she.books(sql("Select F8, Price From %i.dbo.%i Where %c Order By F8", books, view, condition));
    };
    EXPECT_EQ(balancesOf(old, "1=1"), balancesOf(next, "AType=14"));
    // Lists the vouchers of the new books that are more than 0.01 out of balance or carry two
    // dates; there must be none.
    EXPECT_EQ(she.books(sql("Select SanadNum From %i.dbo.Documents Group By SanadNum Having "
                            "Abs(Sum(Bedehkar-Bestankar))>0.01 Or Count(Distinct SanadDate)>1",
                            next)),
              QStringList());
    const auto loans = [&](const QString& books) {
        return she.books(sql("Select OtherFreeCode, TPrice, TMondeh From %i.dbo.Vam Order By TPrice", books));
    };
    EXPECT_EQ(loans(old), loans(next));
    EXPECT_EQ(cheques(old, "ChequeRows", "1=1"),
              she.books(sql("Select F8, Bedehkar From %i.dbo.Documents Where AType=14 And SType=3 Order By F8", next)));
    const auto stock = [&](const QString& books, const char* condition) {
        return she.books(
            sql("Select MaterialCode, Round(Sum(FCountSign),3) From %i.dbo.FactorRow Where %c Group By "
                "MaterialCode Having Abs(Sum(FCountSign))>0.0005 Order By MaterialCode",
                books, condition));
    };
    EXPECT_EQ(stock(old, "1=1"), stock(next, "AType=14"));
}
