// Numbers, headers, locks and the choice of a voucher.
#include "posting/vouchers/VoucherNumbers.h"

#include "catalog/DmHesab.h"
#include "posting/Books.h"
#include "posting/StatementMirror.h"
#include "posting/vouchers/VoucherChoice.h"
#include "posting/vouchers/VoucherHeaders.h"
#include "posting/vouchers/VoucherLocks.h"
#include "posting/vouchers/VoucherPicker.h"
#include "posting/vouchers/VoucherRows.h"
#include "session/Services.h"
#include "session/Session.h"

namespace {

// Takes voucher numbers, writes headers and lines, and checks what other users, dates, rights and
// options change about it. line() builds a record for the tests that write; the fixture's write()
// completes it and then stores it, while take() reserves a number and its header. A number counts
// as used once lines exist for it, so many tests add lines between two calls of take(). Books
// supplies the database, the signed-in user and the recorded messages, and options set there take
// effect at the next call.
TDualList line(const QString& debit, const QString& credit) {
    TDualList record;
    record.AddItem("SanadYear", "1405", ftInteger);
    record.AddItem("SanadNum", "1", ftInteger);
    record.AddItem("SubjectCode", "803");
    record.AddItem("Bedehkar", debit, ftInteger);
    record.AddItem("Bestankar", credit, ftInteger);
    record.AddItem("AType", "0", ftInteger);
    record.AddItem("MadrakNo", "", ftInteger);
    record.AddItem("DocNote", "it's rent");
    return record;
}

}  // namespace

struct VoucherNumbersTest : testing::Test {
    Books books;

    // Adds bare lines and no header, which is enough to make a number count as used or to fill a
    // voucher.
    void lines(int voucher, int count) {
        for (int i = 0; i < count; ++i)
            books.run(QStringLiteral("Insert Into Documents (SanadYear,SanadNum) Values (1405,%1)").arg(voucher));
    }
    // Answers the key of the stored line, or an empty text when the row is refused. The notices
    // are shown in both cases, so a test can count them as messages. The record is changed in
    // place and can be written again.
    static QString write(TDualList& record, TFormMode mode = FmNewMode, bool evenWithoutAmounts = false) {
        const RowVerdict verdict = completeVoucherRow(record, RowTarget::Company, evenWithoutAmounts, stampOfNow());
        showNotices(verdict.notices);
        return verdict.accepted ? InsertDocument("Documents", record, mode, RowTarget::Company) : QString();
    }
    // Number 0 asks for the next free one. The answer is the number really taken, which can be
    // higher than the one asked for, or 0 when the date is refused.
    static int take(int number, const QString& date = {}) { return NewSanad(activeVouchers(), number, date); }
};

TEST_F(VoucherNumbersTest, TheNextNumberFollowsTheLinesAndBringsItsHeader) {
    EXPECT_EQ(take(0), 1);
    EXPECT_EQ(take(0), 1);  // nothing was written into it yet
    lines(41, 1);
    // The highest number among the lines decides, so 42 follows 41 although 41 has no header and
    // header 1 is still unused.
    EXPECT_EQ(take(0), 42);
    EXPECT_EQ(books.all("Select SanadNum,SanadDate From Sanads"), QStringList({"1|1405/02/01", "42|1405/02/01"}));
}

TEST_F(VoucherNumbersTest, AHeaderWithoutLinesIsUsedAgainUnderTheNewDate) {
    for (const char* date : {"1405/01/05", "1405/01/20"}) {
        // No lines are added between the rounds, so the second one finds header 1 unused and just
        // moves it to 1405/01/20.
        EXPECT_EQ(take(0, date), 1);
    }
    EXPECT_EQ(books.all("Select SanadDate From Sanads"), QStringList{"1405/01/20"});
    books.run("Update Sanads Set SanadKind=3");
    EXPECT_EQ(take(0), 2);  // closed before it had any
}

TEST_F(VoucherNumbersTest, EachClassOfUsersIsOfferedItsOwnVoucherOfTheDay) {
    books.setOption("UserDocNumber", "yes");
    const auto suggested = [](const char* date) { return VoucherPicker(activeVouchers(), date, 0, 0).number; };
    session().CurrentUserVoucherLevel = 1;
    for (const char* date : {"1405/01/05", "1405/01/06"}) {
        const int number = suggested(date).toInt();
        EXPECT_EQ(take(number, date), number);
        SaveSanad(activeVouchers(), number, FmEditMode, "10:00");
    }
    EXPECT_EQ(suggested("1405/01/05"), u"1");
    // Vouchers 1 and 2 were saved by level 1. Level 2 has none for that day and is offered the
    // next number instead of 1.
    session().CurrentUserVoucherLevel = 2;
    EXPECT_EQ(suggested("1405/01/05"), u"3");
}

TEST_F(VoucherNumbersTest, ATypedDateMustBeOne) {
    VoucherPicker picker(activeVouchers(), {}, 0, 0);
    for (const char* date : {"    /  /  ", "1405/13/01", "1405/ 1/32"}) {
        // accept answers true when it refuses. AppendToDate reads the last argument, Append the
        // number and the date next to it.
        EXPECT_TRUE(picker.accept(VoucherPicker::AppendToDate, {}, {}, date)) << date;
        EXPECT_TRUE(picker.accept(VoucherPicker::Append, "5", date, {})) << date;
    }
    // Persian digits and a blank for the leading zero are accepted and stored as 1405/01/20, so
    // what was wrong with "1405/ 1/32" is its day.
    EXPECT_FALSE(picker.accept(VoucherPicker::AppendToDate, {}, {}, QStringLiteral("۱۴۰۵/ ۱/۲۰")));
    EXPECT_EQ(picker.sanadDate(), u"1405/01/20");
    EXPECT_FALSE(picker.accept(VoucherPicker::Append, QStringLiteral("۱۲"), "1405/01/20", {}));
    EXPECT_EQ(picker.sanadNum(), 12);
}

TEST_F(VoucherNumbersTest, WhatAnotherUserHoldsIsPassedOver) {
    // The odd case and the blank at the end are deliberate: the option must be recognized in spite
    // of them, or no locks would be kept.
    books.setOption("SoftwareKind", "NetWork ");
    ASSERT_EQ(take(7), 7);
    session().CurrentUserId = 102;
    // True means that someone else holds it: take(7) had locked it for user 101.
    EXPECT_TRUE(StateLock(activeVouchers(), 7));
    EXPECT_FALSE(LockSanad(activeVouchers(), 7, false));
    EXPECT_TRUE(books.services.messages.value(0).contains(u"7"));
    // Asking for a locked number gives the next one and locks that for the caller, so 102 can lock
    // 8 again below.
    EXPECT_EQ(take(7), 8);
    EXPECT_EQ(books.all("Select SanadNum,UserLock From Sanads"), QStringList({"7|101", "8|102"}));
    EXPECT_TRUE(LockSanad(activeVouchers(), 8, false));
}

TEST_F(VoucherNumbersTest, AStoresVoucherIsLockedApartFromTheLedgersOfTheSameNumber) {
    books.setOption("SoftwareKind", "network");
    books.run("Insert Into Sanads (SanadYear,SanadNum,AnbarColCode,SanadKind,UserLock) Values (1405,7,'01',3,102)");
    books.run("Insert Into Sanads (SanadYear,SanadNum) Values (1405,7)");
    // The ledger's 7 is neither locked nor final, although the store's 7 is both. A query that
    // left out the store would mix them up.
    EXPECT_FALSE(StateLock(activeVouchers(), 7));
    EXPECT_TRUE(StateKind(activeVouchers(), 7));
    EXPECT_EQ(NewSanad({.year = "1405", .store = "01", .ofStore = true}, 7, {}), 8);
    books.run("Update Sanads Set UserLock=0");
    EXPECT_TRUE(LockSanad(activeVouchers(), 7, true));
    // In the order of their Ids, the store's header comes first and stays free; the lock went to
    // the ledger's.
    EXPECT_EQ(books.all("Select UserLock From Sanads Where SanadNum=7 Order By SanadId"), QStringList({"0", "101"}));
}

TEST_F(VoucherNumbersTest, DatesAreCheckedForUsersWithoutRights) {
    books.setOption("UserAccess", "yEs");
    books.run("Insert Into Documents (SanadYear,SanadNum,SanadDate) Values (1405,1,'1405/01/20')");
    // The first day lies before that of the last line, the second after 1405/02/01, which is the
    // date a header gets when none is given.
    for (const char* date : {"1405/01/19", "1405/02/02"}) {
        EXPECT_EQ(take(0, date), 0) << date;
    }
    // A refused date must not leave an empty header behind.
    EXPECT_EQ(books.ask("Select Count(*) From Sanads"), u"0");
    EXPECT_EQ(take(0, "1405/01/20"), 2);
}

TEST_F(VoucherNumbersTest, HeadersRememberWhoMadeAndWhoChangedThem) {
    take(1);
    SaveSanad(activeVouchers(), 1, FmEditMode, "10:00");
    session().CurrentUserFullName = "second";
    SaveSanad(activeVouchers(), 1, FmEditMode, "11:00");
    // The time of the first save stays in UserTime; the second save fills the columns for changes,
    // though both came in edit mode.
    EXPECT_EQ(books.ask("Select UserTime,UserEdit,TimeEdit,SanadNumNew From Sanads"), u"10:00|second|11:00|1");
}

TEST_F(VoucherNumbersTest, OnlyThisYearsVoucherDecidesWhetherItIsFinal) {
    books.run("Insert Into Sanads (SanadYear,SanadNum,SanadKind) Values (1404,5,3),(1405,5,1),(1405,6,3)");
    // True means that lines may still be added. Kind 3 closes a voucher, and the closed 5 of 1404
    // must not count for 1405.
    EXPECT_TRUE(StateKind(activeVouchers(), 5));
    EXPECT_FALSE(StateKind(activeVouchers(), 6));
    session().CurrentUserSupervisor = 1;
    books.setOption("UserAccess", "YES");
    // A supervisor may still write into voucher 6, which was refused to him before he became one.
    EXPECT_TRUE(StateKind(activeVouchers(), 6));
    EXPECT_TRUE(mayChange(3));
    session().CurrentUserVoucherLevel = 3;
    // He is still a supervisor, but voucher level 3 now refuses even kind 2, while kind 3 was
    // allowed a moment ago.
    EXPECT_FALSE(mayChange(2));
}

TEST_F(VoucherNumbersTest, LinesChangeSidesInsteadOfGoingBelowZero) {
    TDualList negative = line("-500", "0"), empty = line("0", "0");
    // -500 in debit becomes 500 in credit. The refused row after it uses up no key, so the next
    // stored one gets 2.
    EXPECT_EQ(write(negative), u"1");
    EXPECT_EQ(write(empty), u"");
    EXPECT_EQ(write(empty, FmNewMode, true), u"2");
    EXPECT_EQ(books.all("Select Bedehkar,Bestankar,Mablagh,SubjectName,DocNote From Documents"),
              QStringList({"0|500|500|اجاره|it's rent", "0|0|0|اجاره|it's rent"}));
}

TEST_F(VoucherNumbersTest, TheRemoteCopyFindsAChangedLineByItsKey) {
    books.setOption("WSModel", "on");
    QStringList sent;
    services().sendToMirror = [&](const QString& statement) { sent << statement; };
    TDualList rent = line("500", "0");
    const QString key = write(rent);
    rent.SetByName(u"Bedehkar", "700");
    // The same record goes in again and no key is passed, so the one from the first write must
    // have stayed in it.
    write(rent, FmEditMode);
    ASSERT_EQ(sent.size(), 2);
    EXPECT_TRUE(sent[1].contains("Bedehkar=700") && sent[1].contains("(DocCode=" + key + ')')) << sent[1].toStdString();
}

TEST_F(VoucherNumbersTest, TheRemoteCopyGetsWhatTheOutermostTransactionHasCommitted) {
    books.setOption("WSModel", "on");
    QStringList sent;
    services().sendToMirror = [&](const QString& statement) { sent << statement; };
    for (const bool isDone : {false, true}) {
        MirroredTransaction whole(DmHesab().connection());
        TDualList rent = line("500", "0");
        write(rent);
        // This commit is inside the outer transaction, so nothing may be sent yet. In the second
        // round the list must still be empty, too, which shows that the first round's statements
        // were dropped with it.
        MirroredTransaction(DmHesab().connection()).commit();
        EXPECT_EQ(sent, QStringList());
        if (isDone) whole.commit();
    }
    // Both rounds wrote a line, but just the second was committed. The filter leaves out other
    // statements that may go along.
    EXPECT_EQ(sent.filter("Insert Into Documents", Qt::CaseInsensitive).size(), 1);
}

TEST_F(VoucherNumbersTest, EveryCurrencyHasItsOwnColumns) {
    session().MultiCurrency = true;
    session().CurrencyNames = {QStringLiteral("ریال"), QStringLiteral("يورو")};
    TDualList euros = line("0", "900");
    euros.AddItem("ExchangeName", QStringLiteral("یورو"));  // another Yeh than the one stored
    euros.AddItem("BestankarEx", "3", ftInteger);
    EXPECT_EQ(write(euros), u"1");
    // The place of the name in CurrencyNames picks the columns: the second currency puts 900 into
    // ArzMab2 and 3 into ArzMabEx2, and the first stays at 0.
    EXPECT_EQ(books.ask("Select ArzMab1,ArzMabEx1,ArzMab2,ArzMabEx2 From Documents"), u"0|0|900|3");
    TDualList unknown = line("5", "0");
    unknown.AddItem("ExchangeName", QStringLiteral("ین"));
    write(unknown);
    EXPECT_EQ(books.services.messages.size(), 1);
}

TEST_F(VoucherNumbersTest, NumbersAreChosenByTheRules) {
    const QString day = "1405/01/10";
    const auto automatic = [&] { return automaticVoucher("1405", day); };
    books.setOption("SanadStart", "1001");
    books.setOption("SanLines", "3");
    EXPECT_EQ(automatic(), 1001);
    take(1001, day);
    lines(1001, 2);
    // A voucher takes three lines by SanLines, so with two it is still offered for its day.
    EXPECT_EQ(automatic(), 1001);
    lines(1001, 1);
    EXPECT_EQ(automatic(), 1002);  // that one is full

    books.run(
        "Insert Into SanadsDate (AcTiveYear,SanadNum,SanadDate,ListKind) Values "
        "(1405,12,'1405/01/10',2),(1405,13,'1405/01/10',2)");
    // Plays the user in the dialog: 14 is refused because the list for that day has 12 and 13,
    // then 13 is taken. The 1 it returns confirms the choice.
    services().voucherDialog = [](VoucherPicker& picker) {
        EXPECT_EQ(picker.allowed, QStringList({"12", "13"}));
        EXPECT_TRUE(picker.accept(VoucherPicker::Append, "14", "1405/01/10", {}));
        EXPECT_FALSE(picker.accept(VoucherPicker::Append, "13", "1405/01/10", {}));
        return 1;
    };
    EXPECT_EQ(chooseVoucher(activeVouchers(), day, 1, 9).number, 13);
    services().voucherDialog = nullptr;
    // This day has no list, so a document of kind 9 gets no voucher at all instead of an automatic
    // one.
    EXPECT_EQ(chooseVoucher(activeVouchers(), "1405/01/11", 1, 9).outcome, VoucherChoice::RefusedOutcome);
    EXPECT_TRUE(chooseVoucher(activeVouchers(), "1405/01/11", 1, 11).automatic);  // other kinds have no list
}
