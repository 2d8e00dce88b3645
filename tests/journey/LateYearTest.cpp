// Last year's books get late papers, corrections and deletions when the new year is open already. Its opening follows
// them whenever it is opened, and nobody has to think of that.
#include "admin/update/Editions.h"
#include "admin/users/Users.h"
#include "catalog/DmHesab.h"
#include "driver/ByChance.h"
#include "driver/Colleague.h"
#include "driver/Screen.h"
#include "driver/Years.h"
#include "session/Session.h"
#include "support/QtPrinters.h"
#include "support/WholeProgram.h"
#include "toolkit/values/Texts.h"

#include <gtest/gtest.h>
#include <QTemporaryDir>

namespace {

// Both years are databases on one server: a bare table name reads the year that is open, the
// prefix VOKSimple1406.dbo reads the new one from either. The last text is the notice that
// follows() awaits and stays() must not find.
const QString oldBooks = "VOKSimple", newBooks = "VOKSimple1406", hasFollowed = "هماهنگ شد";

// Needs the supplier 301001 and the goods to be in the open books already; hasTwoYears adds them.
// It ends in the main window, so the next step can start from there.
void buys(Bookkeeper& she, int count, int price, const QString& item = "100001") {
    she.opens("فاکتور خرید")
        .enters({"301001", "@MaterialCode", item, QString::number(count), "@Fi", QString::number(price)})
        .presses("Ctrl+S Esc")
        .isInMainWindow();
}

// No price is given, so the expected sums rest on the 900 that hasTwoYears puts into M3: four pens
// make 3600 owed by the customer.
void sells(Bookkeeper& she, int count = 1, const QString& customer = "103002") {
    she.opens("فاکتور فروش")
        .enters({customer, "@MaterialCode", "100001", QString::number(count), "", ""})
        .presses("Ctrl+S Esc")
        .isInMainWindow();
}

// Common start of most tests. Stock closes at 500 - 4 = 496 pens and Reza owes 4 x 900 = 3600,
// which is what the opening of 1406 first holds. The program stays in 1405, so papers entered
// right afterwards are late ones.
void hasTwoYears(Bookkeeper& she) {
    she.books("Insert Into Material (MaterialCode,MaterialName,M3,ParentCode) Values ('100001','Pen',900,'10')");
    she.books(
        "Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('103002','Reza','103'),('301001','Mehr','301')");
    buys(she, 500, 700);
    sells(she, 4);
    carriesOver(she).reads("1406").presses("Enter");
}

// Keys of the voucher lines in the new year. An equal list before and after shows that no line was
// added, removed or written anew under another key; amounts are not compared.
QStringList linesOf(Bookkeeper& she) {
    return she.books("Select DocCode From VOKSimple1406.dbo.Documents Order By DocCode");
}

// To the new year, whose opening has followed by itself.
void follows(Bookkeeper& she) {
    // The order counts: changing the year is what renews the opening, and only then can the notice
    // and the figures be checked. The program is left in 1406, so a test that goes on with the old
    // books has to change back first.
    changesTo(she, "1406");
    she.notices(hasFollowed);
    opensAsTheOldYearClosed(she, oldBooks, newBooks);
}

// To the new year, whose opening stays as it is.
void stays(Bookkeeper& she) {
    // Read before the year is changed, because that change is the moment at which a renewal would
    // happen. This too ends in 1406.
    const QStringList lines = linesOf(she);
    changesTo(she, "1406");
    she.looks([] { EXPECT_FALSE(noticeOnTop().contains(hasFollowed)); });
    EXPECT_EQ(linesOf(she), lines);
}

// Looks in the year that is open, and gives an empty string if nobody has that name.
QString codeOf(Bookkeeper& she, const QString& name) {
    return she.books("Select SubjectCode From Subject Where SubjectName='" + name + "'").value(0);
}

// Takes the opening lines alone (AType=14), so sales of the new year do not count. It returns a
// list rather than a number: an opening written twice would give two entries and fail the
// comparison.
QStringList owedByReza(Bookkeeper& she) {
    return she.books("Select Bedehkar From VOKSimple1406.dbo.Documents Where SubjectCode='103002' And AType=14");
}

// What the new year has from the old one, without keys and times.
QStringList carriedOver(Bookkeeper& she) {
    QStringList rows;
    for (const QString rowsOf :
         {"SubjectCode,Bedehkar,Bestankar,F8,F10 From %1.Documents Where AType=14",
          "AType,FactorNum,MaterialCode,FCount,Fi From %1.FactorRow", "OtherFreeCode,TPrice,TMondeh From %1.Vam",
          "SubjectCode,DebtDate,Amount From %1.CarriedDebt",
          "SubjectCode,MaterialCode,Amount From %1.CarriedConsignment"})
        rows += she.books("Select " + rowsOf.arg(newBooks + ".dbo"));
    // The queries ask for no order, so the server may return rows in another order after a
    // renewal. Sorted lists differ only if the rows themselves do, and a doubled row still shows.
    rows.sort();
    return rows;
}

// Each step makes some changes in 1405, then compares() sets the opening that followed by itself
// against one carried over on command. Both start and end in 1405, which lets the steps be
// chained.
class LateYear : public WorkByChance {
public:
    using WorkByChance::WorkByChance;

    // Several papers may come before one comparison, so a single renewal has to take in all of
    // them, also when a later one corrects or deletes an earlier one.
    void worksOn(int steps) {
        doesAndCompares(steps, [this] {
            for (int papers = dice.between(1, 4); papers > 0; --papers) changesOldYear();
        });
    }

private:
    // One draw picks one kind of change. Every path has to end in the main window: purchases,
    // sales and deletions get there by themselves, the others through leaves() at the end.
    void changesOldYear() {
        const int what = dice.below(10);
        says("late " + QString::number(what));
        // Both are drawn before the kind is known, whether it needs them or not. The counter grows
        // with each call, so no two cheques get the same number: the seventh change would give 557
        // or 777.
        const QString amount = QString::number(dice.between(1, 90) * 10), number = QString::number(++m_papers);
        if (what == 0) buys(she, dice.between(1, 30), dice.between(500, 900));
        if (what == 1) sells(she, dice.between(1, 5));
        if (what == 2)
            she.opens("فاکتور خرید").presses("Ctrl+End").enters({"@Fi", QString::number(dice.between(500, 900))});
        if (what == 3) she.opens("دریافت چک").enters({"103002", "@FC16", "55" + number, "14060210", "", "", amount});
        if (what == 4) she.opens("صدور چک").enters({"301001", "@FC16", "77" + number, "14060220", "", "", amount});
        if (what == 5) she.opens("دریافت نقد").enters({"103002", "@Price", amount});
        if (what == 6) {
            ++m_loans;
            she.opens("وام کارکنان").enters({"108", QString::number(9000000 + m_loans), "4000000", "2500000", "1"});
        }
        // There must be a loan to correct. The sum depends on the growing counter, so it is new
        // each time: 8001200 at the twelfth change. A repeated sum would be no change to follow.
        if (what == 7 && m_loans > 0)
            she.opens("وام کارکنان").enters({"@TPrice", QString::number(8000000 + 100 * m_papers)});
        // These have nothing left to close: purchases and sales are back in the main window
        // already, and a correction without a loan has opened no window.
        if (what < 2 || (what == 7 && m_loans == 0)) return;
        if (what == 8) {
            const QString paper = dice.oneOf(QStringList{"فاکتور فروش", "دریافت نقد", "دریافت چک"} + m_withoutVoucher);
            she.opens(paper).presses("Ctrl+End");
            // Chance may have picked a kind of paper of which none is stored. Deleting is tried
            // only if the window shows a row; otherwise Esc is all that is left to do.
            bool isStored = false;
            she.looks([&] { isStored = !rowsOnTop({"Price"}).isEmpty(); });
            if (isStored) she.presses("Shift+Del").reads("حذف").presses("Y").isIn(paper);
            return void(she.presses("Esc").isInMainWindow());
        }
        if (what == 9)
            she.opens(dice.oneOf(m_withoutVoucher))
                .enters({"103002", "@MaterialCode", "100001", "@FCount", QString::number(dice.between(40, 99))});
        leaves();
    }

    // Whatever follows by itself is all that "New fiscal year" would bring.
    void compares() override {
        // Going to 1406 must come first, as it makes the opening follow. What it brought is
        // recorded before the carrying over on command can replace it.
        changesTo(she, "1406");
        opensAsTheOldYearClosed(she, oldBooks, newBooks);
        // A sale of the new year itself. carriedOver reads FactorRow whatever its AType, so this
        // row must also outlive the second carrying over.
        sells(she);
        const QStringList bySelf = carriedOver(she);
        changesTo(she, "1405");
        carriesOverAgain(she).reads("1406").presses("Enter");
        EXPECT_EQ(carriedOver(she), bySelf);
        // Nothing has changed since the opening was carried over on command, so going to the new
        // year must not renew it once more.
        stays(she);
        changesTo(she, "1405");
        endsIfTheBooksDiffer();
    }

    // One draw stores such a paper and another may delete one, so the opening has to follow both.
    // Of the counters, the first keeps numbers and sums distinct and the second tells whether a
    // loan exists.
    const QStringList m_withoutVoucher{"سفارش فروش", "حواله تحویل", "امانی به مشتری"};
    int m_papers = 0, m_loans = 0;
};

// SUITE_LATE_STEPS and SUITE_LATE_SEED let it go on for longer, and otherwise.
TEST(LateYear, TheOpeningFollowsWhateverTheOldYearGetsOrLoses) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        she.books("Update Dictionary Set DicValue='yes' Where DicName In ('UseDocumentLinks','UseConsignment')");
        hasTwoYears(she);
        changesTo(she, "1406");
        changesTo(she, "1405");  // with the menu entries of these options
        // The same seed gives the same draws, so a run that failed can be repeated. Without the
        // variables it is seed 1 and 8 steps of at most four changes, 32 in all.
        LateYear(she, unsigned(wanted("SUITE_LATE_SEED", 1))).worksOn(wanted("SUITE_LATE_STEPS", 8));
    });
}

TEST(LateYear, AFinalOpeningIsAskedAboutOnceForEachChangeUnlessOnlyItsAgeHasClosedIt) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        hasTwoYears(she);
        // Makes the vouchers of the new year final without touching KindBefore. This is the case
        // that needs the user's consent.
        she.books("Update VOKSimple1406.dbo.Sanads Set SanadKind=3");
        sells(she);
        leavesFor(she, "1406");
        she.reads("قطعی").presses("Enter").isInMainWindow();
        // Enter declines: the old year now closes with 3600 + 900 = 4500, but the opening keeps
        // 3600. The stays() below shows that the same change is not asked about again.
        EXPECT_EQ(owedByReza(she), QStringList{"3600"});
        changesTo(she, "1405");
        stays(she);
        changesTo(she, "1405");
        // Another sale is another change, so the question comes back, and Y lets the opening
        // follow both sales.
        sells(she);
        leavesFor(she, "1406");
        she.reads("قطعی").presses("Y").isInMainWindow().notices(hasFollowed);
        opensAsTheOldYearClosed(she, oldBooks, newBooks);

        // With KindBefore at 0 the vouchers count as closed by age alone, and follows() meets no
        // question.
        she.books("Update VOKSimple1406.dbo.Sanads Set SanadKind=3,KindBefore=0");
        changesTo(she, "1405");
        sells(she);
        follows(she);
    });
}

TEST(LateYear, AnOldYearThatIsNotFinishedIsNamedOnceAndFollowedWhenItIs) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        hasTwoYears(she);
        // Voucher 9 gets a debit of 50 and no credit, so the old year does not balance. The
        // message has to name this number, and the new year opens nevertheless.
        she.books("Insert Into Documents(SanadYear,SanadNum,SubjectCode,Bedehkar) Values(1405,9,'103002',50)");
        leavesFor(she, "1406");
        she.reads("تراز نیستند: 9").presses("Enter").isInMainWindow();
        she.looks([] { EXPECT_EQ(session().ActiveYear, "1406"); });
        changesTo(she, "1405");
        stays(she);
        changesTo(she, "1405");
        // The missing credit of 50 balances voucher 9, and from then on the opening can follow.
        she.books("Insert Into Documents(SanadYear,SanadNum,SubjectCode,Bestankar) Values(1405,9,'110001',50)");
        follows(she);
    });
}

TEST(LateYear, AnOlderBackupTakesNothingBackUnlessTheUserWantsIt) {
    const QTemporaryDir place;
    Bookkeeper::works({}, [&](Bookkeeper& she) {
        hasTwoYears(she);
        // Made while Reza owes 3600. The sale after it brings the opening to 4500, so restoring it
        // puts the old books behind their own opening.
        const QString backup = backsUp(she, place.path());
        sells(she);
        follows(she);
        changesTo(she, "1405");
        restores(she, backup);
        leavesFor(she, "1406");
        she.reads("پشتیبان").presses("Enter").isInMainWindow();
        EXPECT_EQ(owedByReza(she), QStringList{"4500"});
        changesTo(she, "1405");
        stays(she);
        changesTo(she, "1405");
        // After this the number of papers is the same as before the restoring. Counting them would
        // not reveal the older backup, yet the question must come.
        buys(she, 1, 700);  // as many papers as it has lost
        leavesFor(she, "1406");
        she.reads("پشتیبان").presses("Y").isInMainWindow().notices(hasFollowed);
        opensAsTheOldYearClosed(she, oldBooks, newBooks);
    });
}

TEST(LateYear, ABackupOfTheNewYearFollowsWhatWasCorrectedBehindIt) {
    const QTemporaryDir place;
    Bookkeeper::works({}, [&](Bookkeeper& she) {
        hasTwoYears(she);
        changesTo(she, "1406");
        // This backup holds an opening of 3600, while the old year goes on to 4500. The check
        // stands straight after the restoring, with no change of year between, so the restored
        // books must have caught up by then.
        const QString backup = backsUp(she, place.path());
        changesTo(she, "1405");
        sells(she);
        follows(she);
        restores(she, backup);
        opensAsTheOldYearClosed(she, oldBooks, newBooks);
    });
}

TEST(LateYear, AnOlderBackupOfBooksWithVouchersAloneIsKnownByTheVoucherThatItHasLost) {
    const QTemporaryDir place;
    Bookkeeper::works({}, [&](Bookkeeper& she) {
        // One voucher of two lines, debit on 103002 and credit on 110001 with the same amount, so
        // the books always balance. No invoice is involved in this test.
        const auto lends = [&](const QString& amount) {
            she.opens("سند حسابداری").enters({"@SubjectCode", "103002", "x", amount});
            she.enters({"@SubjectCode", "110001", "x", "@Bestankar", amount}).presses("Ctrl+S Esc").isInMainWindow();
        };
        she.books("Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('103002','Reza','103')");
        lends("100");
        carriesOver(she).reads("1406").presses("Enter");
        const QString backup = backsUp(she, place.path());
        lends("20");
        she.books("Update Sanads Set UserTime='00:00:01' Where SanadNum=2");  // this test types faster than in a second
        follows(she);
        changesTo(she, "1405");
        restores(she, backup);
        lends("3");  // as many lines as the books have lost
        leavesFor(she, "1406");
        she.reads("پشتیبان").presses("Enter").isInMainWindow();
        // The opening keeps 100 + 20 = 120. Had it followed the restored books it would be 100 + 3
        // = 103, from just as many vouchers and lines.
        EXPECT_EQ(owedByReza(she), QStringList{"120"});
    });
}

TEST(LateYear, AClosingThatIsTypedLateIsAskedAboutAndDoesNotEmptyTheOpening) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        hasTwoYears(she);
        const QStringList owed = owedByReza(she);
        // Voucher 50 books each account's sums on the opposite side: Reza's debit of 3600 gets a
        // credit of 3600. All balances become zero, and an opening that simply followed them would
        // be empty.
        she.books(
            "Insert Into Documents(SanadYear,SanadNum,SanadDate,SubjectCode,Bedehkar,Bestankar) Select 1405,50,'1405/12/29',"
            "SubjectCode,Sum(Bestankar),Sum(Bedehkar) From Documents Group By SubjectCode");
        leavesFor(she, "1406");
        she.reads("سال را می‌بندند").presses("Y").isInMainWindow();
        EXPECT_EQ(owedByReza(she), owed);

        changesTo(she, "1405");  // stock that was written off is no closing, and is asked about once
        // This voucher balances as well, 70 against 70, but moves only two accounts and leaves the
        // rest as they are. After N, the later sale must be followed without the question being
        // put again.
        she.books(
            "Insert Into Documents(SanadYear,SanadNum,SanadDate,SubjectCode,Bedehkar,Bestankar) "
            "Values(1405,51,'1405/12/29','804',70,0),(1405,51,'1405/12/29','114',0,70)");
        leavesFor(she, "1406");
        she.reads("ضایعات").presses("N").isInMainWindow();
        changesTo(she, "1405");
        sells(she);
        changesTo(she, "1406");
        she.notices(hasFollowed);
    });
}

TEST(LateYear, WhatWasTypedInTheNewYearStaysWithoutAQuestion) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        hasTwoYears(she);
        changesTo(she, "1406");
        // The user replaces the carried stock of 496 pens by 490 and then enters 250 on 110001.
        // Both are corrections to the opening itself, the very thing that a renewal writes.
        she.opens("موجودی اول دوره").goesTo("MaterialCode", "100001").enters({""}).isAt("FCount").enters({"490"});
        she.presses("Ctrl+S Esc").isInMainWindow();
        she.opens("مانده‌های اول دوره")
            .goesTo("SubjectCode", "114")
            .enters({"@Bestankar", "@SubjectCode", "110001", "250"});
        she.presses("Ctrl+S Esc").isInMainWindow();
        changesTo(she, "1405");
        sells(she);
        she.opens("دریافت نقد").enters({"103002", "@Price", "300"}).presses("Ctrl+S Esc").isInMainWindow();
        changesTo(she, "1406");
        she.notices(hasFollowed);
        // Reza's line was not touched by hand and follows: 3600 + 900 - 300 = 4200. The stock
        // would be 500 - 4 - 1 = 495 by the old books, but the typed 490 stays, as does the 250.
        EXPECT_EQ(owedByReza(she), QStringList{"4200"});
        EXPECT_EQ(she.books("Select FCount From FactorRow Where AType=14"), QStringList{"490"});
        EXPECT_EQ(she.books("Select Bedehkar From Documents Where SubjectCode='110001'"), QStringList{"250"});
    });
}

TEST(LateYear, ARenewalThatFailsLeavesAllAsItWasAndIsTriedAgain) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        hasTwoYears(she);
        changesTo(she, "1406");
        // The trigger lets every insert into CarriedDebt fail, so the renewal breaks off midway.
        // It is created while 1406 is open because it belongs to that database.
        she.books("Create Trigger Full On CarriedDebt After Insert As RAISERROR('disk full',16,1)");
        changesTo(she, "1405");
        sells(she);
        const QStringList lines = linesOf(she);
        // The second round shows that a failure is not taken for done: the message comes again.
        // Each time the user still gets into the new year, and its lines are the old ones. The
        // trigger is dropped before leaving 1406, so the renewal after the loop succeeds.
        for (int opening = 0; opening < 2; ++opening) {
            leavesFor(she, "1406");
            she.reads("هماهنگ نشد").reads("disk full").presses("Enter").isInMainWindow();
            she.looks([] { EXPECT_EQ(DmHesab().ServerDatabase, newBooks); });
            EXPECT_EQ(linesOf(she), lines);
            if (opening == 1) she.books("Drop Trigger Full");
            changesTo(she, "1405");
        }
        follows(she);
    });
}

TEST(LateYear, WhatIsNewInBothYearsIsKnownWithoutAQuestion) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        // Adds a customer through the windows and returns the code that the program chose, so the
        // test need not assume one.
        const auto adds = [&](const QString& name) {
            she.opens("حساب‌ها").presses("Enter Enter").goesTo("SubjectCode", "103").presses("Enter Insert");
            she.isIn("مشخصات حساب")
                .types(name)
                .presses("Ctrl+S")
                .isIn("حساب‌ها")
                .presses("Esc")
                .isInMainWindow();
            return codeOf(she, name);
        };
        hasTwoYears(she);
        changesTo(she, "1406");
        adds("Bahar");
        // Kaveh's code is kept from the new year. He is added to the old year as well, and the
        // opening has to put his 900 under the code he has here, known by his name.
        const QString kaveh = adds("Kaveh");
        changesTo(she, "1405");
        const QString ali = adds("Ali");
        sells(she, 2, ali);
        sells(she, 1, adds("Kaveh"));
        // Bahar and Ali now share the same note, which must not make them one person: Ali's 2 x
        // 900 = 1800 has to stand under his own code and name.
        for (const QString note : {"VOKSimple1406.dbo.Subject Set Mokhafaf1='A' Where SubjectName='Bahar'",
                                   "Subject Set Mokhafaf1='A' Where SubjectName='Ali'"})
            she.books("Update " + note);  // a note of the shop's own, and no barcode
        changesTo(she, "1406");
        she.notices(hasFollowed);
        EXPECT_EQ(she.books("Select SubjectCode,Bedehkar From Documents Where AType=14 And SubjectCode Like '103%' "
                            "And SubjectCode<>'103002' Order By Bedehkar"),
                  (QStringList{kaveh + " | 900", ali + " | 1800"}));
        EXPECT_EQ(she.books("Select SubjectName From Subject Where SubjectCode='" + ali + "'"), QStringList{"Ali"});

        const QString goods = "Material (MaterialCode,MaterialName,Mokhafaf1,ParentCode) Values ";
        // Here the shared value does mean the same goods, though code and name differ: the 3 pens
        // bought as 100006 must open as 100005.
        she.books("Insert Into " + goods + "('100005','Blue pen','62600017','10')");
        changesTo(she, "1405");
        she.books("Insert Into " + goods + "('100006','Pen, blue','62600017','10')");
        buys(she, 3, 700, "100006");
        changesTo(she, "1406");
        EXPECT_EQ(she.books("Select MaterialCode,FCount From FactorRow Where AType=14 And MaterialCode<>'100001'"),
                  QStringList{"100005 | 3"});
    });
}

TEST(LateYear, TwoWhoWereTypedUnderOneCodeAreToldApartOnce) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        hasTwoYears(she);
        // One code, 103003, means Bahar in the new books and Ali in the old ones. The program has
        // to ask, as Ali's debt would otherwise land on Bahar's account.
        for (const QString added : {"VOKSimple1406.dbo.Subject %1'Bahar','103',2)", "Subject %1'Ali','103',2)"})
            she.books("Insert Into " + added.arg("(SubjectCode,SubjectName,ParentCode,SubjectType) Values ('103003',"));
        sells(she, 2, "103003");
        leavesFor(she, "1406");
        she.reads("Ali / Bahar").presses("Enter").isInMainWindow();
        // Entered in 1406, where 103003 is still Bahar. Moving her to 103009 takes these 900 along
        // and frees the code for Ali's 1800 from the old year.
        sells(she, 1, "103003");
        she.opens("حساب‌ها").presses("Enter Enter").goesTo("SubjectCode", "103").presses("Enter");
        she.goesTo("SubjectCode", "103003").presses("F9 Up Up Enter").isIn("انتقال").enters({"103009"});
        she.isIn("حساب‌ها").presses("Esc").isInMainWindow();
        changesTo(she, "1405");
        changesTo(she, "1406");
        she.notices(hasFollowed);
        EXPECT_EQ(she.books("Select SubjectCode,Sum(Bedehkar) From Documents Where SubjectCode In ('103003','103009') "
                            "Group By SubjectCode Order By SubjectCode"),
                  (QStringList{"103003 | 1800", "103009 | 900"}));
    });
}

TEST(LateYear, LeaveFollowsDaysThatNoVoucherTellsOf) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        hasTwoYears(she);
        she.books("Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('108001','Sara','108')");
        // No line of Documents or FactorRow changes with this record, so the renewal cannot depend
        // on those tables alone to notice it.
        she.books(
            "Insert Into OtherFree (OtherFreeCode,ActiveYear,ActiveMonth,OfAccount,r1t,r1i) "
            "Values ('108001',1405,12,1,'1405/12/01','مرخصی')");
        follows(she);
        EXPECT_EQ(she.books("Select SubjectCode,Days From CarriedLeave"), QStringList{"108001 | 1.5"});
    });
}

TEST(LateYear, SerialNumbersAndSettledInvoicesFollowThoughNoLineIsNew) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        she.books("Update Dictionary Set DicValue='yes' Where DicName='UseSettling'");
        hasTwoYears(she);
        sells(she, 2);
        she.opens("دریافت نقد").enters({"103002", "@Price", "1800"}).presses("Ctrl+S Esc").isInMainWindow();
        follows(she);
        // The cash of 1800 names no invoice and goes to the oldest: 3600 - 1800 leaves 1800 of the
        // first, and the second is open in full.
        EXPECT_EQ(she.books("Select InvoiceNum,Amount From CarriedInvoice Order By InvoiceNum"),
                  (QStringList{"1405/1 | 1800", "1405/2 | 1800"}));
        changesTo(she, "1405");
        // Ties the same cash to invoice 2, which is then paid. The first is open with its whole
        // 3600: the total is unchanged, only its division differs.
        she.books("Update FactorRow Set FC5='2' Where SType=2");
        follows(she);
        EXPECT_EQ(she.books("Select InvoiceNum,Amount From CarriedInvoice"), QStringList{"1405/1 | 3600"});
        changesTo(she, "1405");
        she.books("Insert Into Serial (SerialNo,MaterialCode,ActiveYear) Values ('62600017','100001',1405)");
        follows(she);
        EXPECT_EQ(she.books("Select SerialNo From Serial"), QStringList{"62600017"});
    });
}

TEST(LateYear, AYearOfAnEarlierProgramFollowsFromItsNextChangeOn) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        hasTwoYears(she);
        sells(she);
        // Takes away what the new year knows of its origin, then a column and the edition of the
        // old books. The sale before it is missing from the opening, which must stay as it is
        // until the old year changes again.
        she.books("Delete From VOKSimple1406.dbo.Dictionary Where DicName='CarriedFrom'");
        she.books("Alter Table Vam Drop Column FromYear");  // nobody has opened the old year since the update
        she.looks([] { noteEdition(DmHesab().connection(), Edition::Books, 1); });
        stays(she);
        changesTo(she, "1405");
        sells(she);
        follows(she);
    });
}

TEST(LateYear, BooksOfAnotherCompanyThatHaveItsNameAreNotLastYears) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        hasTwoYears(she);
        // The database name still fits, but the company entered for it no longer does. The new
        // year must open without question or message and without a changed line.
        she.books("Update VOK.dbo.MenuProgram Set Company='Other' Where AppPath='VOKSimple'");
        sells(she);
        const QStringList lines = linesOf(she);
        leavesFor(she, "1406");
        she.isInMainWindow();
        EXPECT_EQ(linesOf(she), lines);
    });
}

TEST(LateYear, OnlyASupervisorRenewsTheOpeningAndWhoWritesVouchersIsTold) {
    const QTemporaryDir folder;
    int accountant = 0, seller = 0;
    Bookkeeper::works({folder.path()}, [&](Bookkeeper& she) {
        hasTwoYears(she);
        sells(she);
        she.looks([&] {
            // Starts from what readUser(0) gives and returns the number under which the user is
            // saved. The numbers are kept outside, as each later start of the program takes one.
            const auto add = [](const QString& name, RightsPattern pattern) {
                User user = readUser(0);
                user.name = name;
                user.newPassword = "s3cret78";
                user.rights = rightsOfPattern(pattern);
                return saveUser(user);
            };
            accountant = add("sara", RightsPattern::Accountant);
            seller = add("omid", RightsPattern::Seller);
        });
    });
    for (const int user : {seller, accountant})
        Bookkeeper::works({folder.path(), user}, [&](Bookkeeper& she) {
            startsIn(she, "1406");
            // The sale made the old year close at 4500, so the 3600 below is out of date for both
            // users. Only the accountant is warned not to enter vouchers.
            she.looks([&] { EXPECT_EQ(noticeOnTop().contains("سندی نزنید"), user == accountant); });
            EXPECT_EQ(owedByReza(she), QStringList{"3600"});
        });
}

TEST(LateYear, TwoWhoOpenTheNewYearInTheSameSecondRenewItOnceAndSellThere) {
    const QTemporaryDir folder;
    int sara = 0;
    Bookkeeper::works({folder.path()}, [&](Bookkeeper& she) {
        she.books("Update Dictionary Set DicValue='yes' Where DicName='SoftwareKind'");
        hasTwoYears(she);
        she.looks([&] {
            User user = readUser(0);
            user.name = "sara";
            user.newPassword = "s3cret78";
            user.supervisor = true;
            user.rights = readUser(WholeProgram::owner).rights;
            sara = saveUser(user);
        });
        sells(she);
    });
    {
        // The inner block destroys both colleagues before the books are opened again for the
        // checks.
        Colleague first(folder.path(), WholeProgram::owner), second(folder.path(), sara);
        // First waits until both are done, then gives both the same step. Waiting within the
        // second loop would let one get ahead, and the two would not meet at the renewal.
        const auto together = [&](const std::function<void(Colleague&)>& step) {
            for (Colleague* colleague : {&first, &second}) colleague->finishes();
            for (Colleague* colleague : {&first, &second}) step(*colleague);
        };
        together([](Colleague& he) { he.presses("F4"); });
        together([](Colleague& he) { he.presses("Down"); });
        together([](Colleague& he) { he.presses("Enter"); });
        for (int sale = 0; sale < 3; ++sale) {
            together([](Colleague& he) { he.chooses("فاکتور فروش"); });
            together([](Colleague& he) { he.enters({"103002", "@MaterialCode", "100001", "1", "", ""}); });
            together([](Colleague& he) { he.presses("Ctrl+S"); });
            together([](Colleague& he) { he.leaves(); });
        }
    }
    Bookkeeper::works({folder.path()}, [](Bookkeeper& she) {
        startsIn(she, "1406");
        opensAsTheOldYearClosed(she, oldBooks, newBooks);
        // Two people with three sales of one pen each make 6, so no sale was lost. The single
        // opening line for Reza below shows that the renewal was not written twice.
        EXPECT_EQ(she.books("Select Sum(FCount) From FactorRow Where AType=9"), QStringList{"6"});
        EXPECT_EQ(she.books("Select Count(*) From Documents Where AType=14 And SubjectCode='103002'"),
                  QStringList{"1"});
    });
}

}  // namespace
