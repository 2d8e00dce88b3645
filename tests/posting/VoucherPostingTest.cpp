// Documents become vouchers, change, are refused, fail in the middle: the books stay right.
#include "posting/VoucherPosting.h"

#include "catalog/Definition.h"
#include "posting/Books.h"
#include "posting/StatementMirror.h"
#include "posting/vouchers/VoucherLocks.h"
#include "posting/vouchers/VoucherPicker.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

#include <QCoreApplication>
#include <QProcess>

namespace {

// NotUse is 1 on lines that a repost has retired; they stay in Documents, so a plain select would
// return them too.
const QString lines = QStringLiteral(
    "Select SanadNum,SanadOrder,SubjectCode,Bedehkar,Bestankar,MadrakNo From Documents "
    "Where IsNull(NotUse,'')<>'1' Order By SanadNum,SanadOrder");
const QString day = QStringLiteral("1405/01/16");

QStringList list(std::initializer_list<const char*> rows) {
    QStringList result;
    for (const char* row : rows) result << QString::fromUtf8(row);
    return result;
}

}  // namespace

struct VoucherPostingTest : testing::Test {
    Books books;

    ~VoucherPostingTest() override { EXPECT_EQ(books.faults(), QStringList()); }
};

TEST_F(VoucherPostingTest, ADocumentBecomesABalancedVoucherAndKeepsItsPlaceWhenSavedAgain) {
    SaleDocument first(1, day, 1000), second(2, day, 500);
    EXPECT_EQ(first.save(), u"Ok");
    EXPECT_EQ(second.save(), u"Ok");
    EXPECT_EQ(first.get("SanadNum"), u"1");
    EXPECT_EQ(books.services.alerts.value(0), QStringLiteral("Document ذخيره شد -  1"));
    // The discount lowers the amount on 103002: 1000 plus 100 tax minus 100 is 1000. C1 has to
    // change along with T0, or debit and credit would differ by 100.
    first.set("T0", "100");
    first.set("C1", "1000");
    EXPECT_EQ(first.save(), u"Ok");
    // The first sale grows from three lines to four and still begins at 1, so the second, which
    // had 4 to 6, moves to 5 to 7.
    EXPECT_EQ(books.all(lines), list({"1|1|103002|1000|0|1", "1|2|603|100|0|1", "1|3|601|0|1000|1", "1|4|304|0|100|1",
                                      "1|5|103002|550|0|2", "1|6|601|0|500|2", "1|7|304|0|50|2"}));
    EXPECT_EQ(books.ask("Select SanadDate,SanadState,UserName From Sanads"), day + QStringLiteral("|SAVE|مدیر"));
}

TEST_F(VoucherPostingTest, ARemoteCopyOutOfReachIsNoFailedPosting) {
    books.setOption("WSModel", "on");
    services().sendToMirror = [](const QString&) { throw std::runtime_error("no connection"); };
    SaleDocument sale(1, day, 1000);
    EXPECT_EQ(sale.save(), u"Ok");
    EXPECT_EQ(sale.get("SanadNum"), u"1");
    EXPECT_TRUE(books.services.messages.join('|').contains("no connection"));
    EXPECT_EQ(sale.save(), u"Ok");
    // Three lines and 1100, not six and 2200: the second save found the lines of the first and
    // replaced them.
    EXPECT_EQ(books.ask("Select Count(*),Sum(Bedehkar) From Documents Where IsNull(NotUse,'')<>'1'"), u"3|1100");

    // The box comes once, also if there was nothing to send meanwhile.
    const qsizetype boxes = books.services.messages.size();
    // A commit without statements sends nothing, so it proves nothing about the connection. Were
    // it taken for a success, the next failing save would show the box again.
    MirroredTransaction(*companyQuery().connection()).commit();
    EXPECT_EQ(sale.save(), u"Ok");
    EXPECT_EQ(books.services.messages.size(), boxes);
    services().sendToMirror = [](const QString&) {};
    EXPECT_EQ(sale.save(), u"Ok");
}

TEST_F(VoucherPostingTest, AFinalVoucherIsNamedOnceItsLinesChange) {
    // Without this the sale's second save would be answered Busy, as
    // WhatStopsAPostingLeavesEverythingAsItWas expects for a final voucher.
    session().CurrentUserSupervisor = 1;
    SaleDocument sale(1, day, 1000), gift(2, day, 0);
    sale.save();
    books.run("Update Sanads Set SanadKind=3");
    // An amount of 0 adds no line, so the final voucher is not touched and the message names none.
    EXPECT_EQ(gift.save(), u"Ok");
    EXPECT_EQ(books.services.alerts.last(), QStringLiteral("Document ذخيره شد"));
    EXPECT_EQ(sale.save(), u"Ok");
    EXPECT_EQ(books.services.alerts.last(), QStringLiteral("Document ذخيره شد - ") + nameOfChanged(1, true));
}

// A purchase on account with discount and tax: the accounts, amounts and texts that the accountant expects.
TEST_F(VoucherPostingTest, APurchaseIsBookedAsItsRulesSay) {
    Document purchase(5102, 1, 11,
                      {"FactorNum", "SubjectCode", "SubjectName", "FactorNote", "C1", "C2", "C3", "T0", "SumFactor",
                       "SumArzesh", "RasidNum", "F41", "F42", "F43", "SanadNum"},
                      {"MaterialCode"});
    books.run("Insert Into Subject (SubjectCode,SubjectName) Values ('301001',N'پخش مهر')");
    // The values go into the master columns by position, so they have to follow the order of the
    // field list above; SanadNum, the last field, gets none. The amounts balance: 166000000 +
    // 16500000 in debit equals 1000000 + 181500000 in credit.
    const QStringList values{"1",       "301001",    "پخش مهر",  "",  "181500000", "0",   "0",
                             "1000000", "166000000", "16500000", "0", "701",       "703", "107"};
    for (int i = 0; i < values.size(); ++i) purchase.form.MasterColumn.column(i).setValue(values[i]);
    ASSERT_EQ(purchase.post({{}, {}, "1-MadrakNo"}, "1405/01/15"), u"Ok");
    EXPECT_EQ(
        books.all("Select SubjectCode,SubjectName,Bedehkar,Bestankar,DocNote From Documents Order By SanadOrder"),
        list({"701|خرید|166000000|0|فاکتور خرید 1 - پخش مهر",
              "107|مالیات ارزش افزوده خرید|16500000|0|ارزش افزوده فاکتور خرید 1",
              "703|تخفیفات خرید|0|1000000|تخفیف فاکتور خرید 1", "301001|پخش مهر|0|181500000|فاکتور خرید 1 - پخش مهر"}));
}

TEST_F(VoucherPostingTest, AnotherDateAsksForAVoucherOfItsOwn) {
    SaleDocument first(1, day, 1000), second(2, day, 500);
    first.save();
    second.save();
    second.set("FactorDate", "1405/01/17");
    // The new date differs from that of voucher 1, so the save asks. After No the sale stays in
    // voucher 1 and the next save asks again; Yes then gives it voucher 2.
    books.services.answers = {AnswerNo, AnswerYes};
    EXPECT_EQ(second.save(), u"Ok");
    EXPECT_EQ(second.get("SanadNum"), u"1");
    EXPECT_EQ(second.save(), u"Ok");
    EXPECT_EQ(second.get("SanadNum"), u"2");
    EXPECT_EQ(books.ask("Select Count(*),Min(SanadDate) From Documents Where SanadNum=2"), u"3|1405/01/17");
}

// Whatever stops a posting, the document's old voucher lines are the ones of before.
TEST_F(VoucherPostingTest, WhatStopsAPostingLeavesEverythingAsItWas) {
    SaleDocument sale(1, day, 1000);
    ASSERT_EQ(sale.save(), u"Ok");
    const QStringList before = books.all("Select * From Documents") + books.all("Select * From Sanads");
    const QString rasidNum = sale.get("RasidNum");
    // 900 plus the tax of 100 makes the 1000 in C1, so the changed sale still balances and is not
    // refused for its amounts. A line that slipped through would differ from before.
    sale.set("SumFactor", "900");
    sale.set("C1", "1000");
    const auto unchanged = [&] {
        EXPECT_EQ(books.all("Select * From Documents") + books.all("Select * From Sanads"), before);
        EXPECT_EQ(sale.get("RasidNum"), rasidNum);
        EXPECT_EQ(session().ActiveYear, u"1405");
    };

    books.run("Update Sanads Set SanadKind=3");
    EXPECT_EQ(sale.save(), u"Busy");  // the voucher is final
    // The kind has to go back before the comparison, since SanadKind is part of the rows in
    // before.
    books.run("Update Sanads Set SanadKind=0");
    unchanged();

    // Another date together with SanAuto at No brings up the picker. What the dialog function
    // returns decides how the posting goes on: here 5 ends in Ignore and 3 in Abort.
    sale.set("FactorDate", "1405/01/20");
    books.setOption("SanAuto", "No");
    services().voucherDialog = [](VoucherPicker&) { return 5; };
    EXPECT_EQ(sale.save(), u"Ignore");  // the user closed the picker
    unchanged();
    services().voucherDialog = [](VoucherPicker&) { return 3; };
    EXPECT_EQ(sale.save(), u"Abort");
    unchanged();
    services().voucherDialog = [this](VoucherPicker& picker) {
        // Stands for a save by another station, which gives the lines a new id. The picker is then
        // answered normally, so the posting itself has to notice the change.
        books.run("Update Documents Set RasidNum=RasidNum+1");
        return picker.accept(VoucherPicker::LastVoucher, {}, {}, {}) ? 2 : 1;
    };
    EXPECT_EQ(sale.save(), u"Busy");  // saved by somebody else while the picker was open
    books.run("Update Documents Set RasidNum=RasidNum-1");
    services().voucherDialog = nullptr;
    books.setOption("SanAuto", "Yes");
    unchanged();

    // The trigger makes each insert into Documents fail, in the middle of the posting's own
    // writing. The rollback has to restore the rows, and the form must still show the old
    // RasidNum.
    books.run("CREATE TRIGGER fails ON Documents AFTER INSERT AS BEGIN RAISERROR('disk full',16,1) END");
    EXPECT_THROW(sale.save(), sqlserver::Error);
    books.run("DROP TRIGGER fails");
    unchanged();
}

TEST_F(VoucherPostingTest, TheCallersStepStandsOrFallsWithThePosting) {
    books.run("Insert Into Factor (FactorNum,RasidNum) Values (1,0)");
    SaleDocument sale(1, day, 1000);
    // SaveToSanad calls this inside its transaction, when the numbers are known but nothing is
    // committed yet; that is why the update of Factor can be undone together with the lines.
    const auto store = [this](const PostedDocument& posted) {
        books.run(sql("Update Factor Set RasidNum=%n,SanadNum=%n", posted.rasidNum, posted.sanadNum));
    };
    const auto storeAndFail = [&](const PostedDocument& posted) {
        store(posted);
        throw std::runtime_error("cut off");
    };
    const PostingRequest request({}, {}, "1-MadrakNo");
    EXPECT_THROW(SaveToSanad(sale.form, request, storeAndFail), std::runtime_error);
    // Factor had already been updated when the exception came, so its 0 shows the rollback, just
    // as the missing lines do.
    EXPECT_EQ(books.ask("Select RasidNum,(Select Count(*) From Documents) From Factor"), u"0|0");
    EXPECT_EQ(sale.get("RasidNum"), u"0");

    const PostingResult result = SaveToSanad(sale.form, request, store);
    ASSERT_EQ(result.answer, u"Ok");
    EXPECT_EQ(books.all("Select RasidNum,SanadNum From Factor"),
              books.all("Select Distinct RasidNum,SanadNum From Documents"));
    EXPECT_EQ(QString::number(result.posted.rasidNum), books.ask("Select RasidNum From Factor"));
}

TEST_F(VoucherPostingTest, ARefusedLineNeverLeavesHalfAVoucher) {
    SaleDocument sale(77, day, 1000);
    // The note of this rule loses the invoice number, so the line on 601 is refused. The lines of
    // the other rules and the voucher header then have to stay out as well.
    DmLocal().connection().run(
        "Update ObjectDoc Set DocNote='no number' Where ObjectID=5101 And SubjectCode='Master.F41'");
    EXPECT_EQ(sale.save(), u"Busy");  // a sale line must name its invoice
    EXPECT_TRUE(books.services.messages.join(u' ').contains(u"601"));
    EXPECT_EQ(books.ask("Select Count(*) From Documents"), u"0");
    EXPECT_EQ(books.ask("Select Count(*) From Sanads"), u"0");
}

TEST_F(VoucherPostingTest, ARepostRetiresOldLinesWithoutCountingThemTwice) {
    Document cash(cashList, 6, 2, {"RasidNum", "SanadNum", "ObjectNum"}, {"SubjectCode", "Price", "FC3", "DocCode"});
    cash.addRow({"803", "700", "rent"});
    cash.addRow({"103002", "12.5", "refund"});
    numberFormat().roundSanad = 2;
    ASSERT_EQ(cash.post({{}, {}, "5-MadrakNo"}), u"Ok");
    EXPECT_EQ(books.all(lines), list({"1|1|803|700|0|5", "1|2|103002|12.5|0|5", "1|3|110001|0|712.5|5"}));
    const QString oldId = cash.get("RasidNum");
    cash.rows.SetByField(u"Price", 1, "800");
    ASSERT_EQ(cash.repost({{}, {}, "5"}), u"Ok");
    // A repost appends instead of reusing places: the old lines had 1 to 3, the new ones take 4 to
    // 6.
    EXPECT_EQ(books.all(lines), list({"1|4|803|800|0|5", "1|5|103002|12.5|0|5", "1|6|110001|0|812.5|5"}));
    // Six rows are there, but the sum is that of the three new ones: retired lines no longer count
    // in Documents, and their former amounts, 712.5, are found in AllDocuments.
    EXPECT_EQ(books.ask("Select Count(*),Sum(Bedehkar) From Documents"), u"6|812.5");
    EXPECT_EQ(books.ask("Select Count(*),Sum(Bedehkar) From AllDocuments"), u"3|712.5");
    cash.set("RasidNum", oldId);
    EXPECT_EQ(cash.repost({{}, {}, "5"}), u"Busy");  // a window that still shows the old state
}

TEST_F(VoucherPostingTest, OnlyEditedRowsGiveUpTheirLines) {
    Document transfer(transferList, 6, 2, {"RasidNum", "SanadNum"},
                      {"SubjectCode", "Price", "FC3", "CellEdit", "RasIdNum", "ColumnNum", "DocCode"});
    for (const char* price : {"10", "20", "30"}) transfer.addRow({"803", price, "rent"});
    ASSERT_EQ(transfer.post({{}, {}, "5-MadrakNo"}), u"Ok");
    const QString untouched = books.ask("Select DocCode From Documents Where Bedehkar=30");
    transfer.rows.SetByField(u"Price", 2, "25");
    transfer.rows.SetByField(u"CellEdit", 2, "*");
    PostingRequest edited({}, {}, "5-MadrakNo");
    // With this mark a posting replaces the lines of rows that have * in CellEdit and keeps the
    // others. A row here gives two lines, so the edited row 2 owns places 3 and 4 and gets them
    // back.
    edited.EditedRowsMark = true;
    ASSERT_EQ(transfer.post(edited), u"Ok");
    EXPECT_EQ(books.all("Select SanadOrder,Bedehkar,Bestankar From Documents Order By SanadOrder"),
              list({"1|10|0", "2|0|10", "3|25|0", "4|0|25", "5|30|0", "6|0|30"}));
    EXPECT_EQ(books.ask("Select DocCode From Documents Where Bedehkar=30"), untouched);
    // Kept and newly written lines have to share one id, or the document would fall into two.
    EXPECT_EQ(books.ask("Select Count(Distinct RasidNum) From Documents"), u"1");

    transfer.addRow({"803", "40", "rent", "*"});
    ASSERT_EQ(transfer.post(edited), u"Ok");
    EXPECT_EQ(books.all("Select Bedehkar From Documents Where Bedehkar>0 Order By SanadOrder"),
              list({"10", "25", "30", "40"}));

    // A row that gives no line any more: its rules pass it over, or it was emptied.
    DmLocal().connection().run(sql("Update ObjectDoc Set NoSanadForLine='FC3' Where ObjectID=%n", transferList));
    takeDesign(transfer.form, definition(transferList));
    // FC3 is now the NoSanadForLine column, so a 1 makes the rules pass over row 1. The row needs
    // the edit mark too, or its old lines would be kept.
    transfer.rows.SetByField(u"FC3", 1, "1");
    transfer.rows.SetByField(u"CellEdit", 1, "*");
    // Row 4 counts as emptied once it has no SubjectCode. The lines of 10 and 40 go, and the rest
    // moves up to places 1 to 4.
    transfer.rows.ColumnByField(u"SubjectCode")->IsNull = false;
    transfer.rows.SetByField(u"SubjectCode", 4, "");
    ASSERT_EQ(transfer.post(edited), u"Ok");
    EXPECT_EQ(books.all("Select SanadOrder,Bedehkar,Bestankar From Documents Order By SanadOrder"),
              list({"1|25|0", "2|0|25", "3|30|0", "4|0|30"}));

    // Another row has by now got the number (ColumnNum) that the emptied one had.
    transfer.rows.SetByField(u"CellEdit", 2, "");
    // The living rows give 25 + 30 = 55. Less would mean that lines of one of them were taken for
    // those of the emptied row.
    ASSERT_EQ(transfer.post(edited), u"Ok");
    EXPECT_EQ(books.ask("Select Sum(Bedehkar) From Documents"), u"55");
}

TEST_F(VoucherPostingTest, EqualNeighboursBecomeOneLineWhenAsked) {
    Document cash(cashList, 6, 2, {"RasidNum", "SanadNum"}, {"SubjectCode", "Price", "FC3"});
    cash.form.TypeVar = 11;
    for (const char* note : {"rent", "rent", "heating"}) cash.addRow({"803", "100", note});
    // The two rent rows agree in account and text and are added up to 200; heating has the same
    // account but another text and stays a line of its own.
    books.setOption("SanadNotTekrari", "On");
    ASSERT_EQ(cash.post({{}, {}, "5-MadrakNo"}), u"Ok");
    EXPECT_EQ(books.all("Select Bedehkar,Bestankar,DocNote From Documents Order By SanadOrder"),
              list({"200|0|rent", "100|0|heating", "0|300|cash"}));
}

// Opening entries go into a given voucher of the next year's books; this year's stay alone.
TEST_F(VoucherPostingTest, OpeningEntriesReachTheNextYear) {
    DmHesab().openNewDataBase("VOKTmp");
    session().NewYearValue = "1406";
    Document opening(cashList, 0, 14, {"RasidNum", "SanadNum"}, {"SubjectCode", "Price", "FC3"});
    opening.addRow({"803", "100", "opening"});
    // AvalDoreh-3 with 15 writes 15 into the column AvalDoreh and puts the lines into voucher 3.
    for (int i = 0; i < 2; ++i)  // the second replaces the first
        ASSERT_EQ(opening.post({{}, "AvalDoreh-3", "15", true}), u"Ok");
    EXPECT_EQ(books.all("Select SanadYear,SanadNum,SanadOrder,AvalDoreh,Bedehkar,Bestankar From VOKTmp.dbo.Documents"),
              list({"1406|3|1|15|100|0", "1406|3|2|15|0|100"}));
    EXPECT_EQ(books.ask("Select SanadYear,SanadNum From VOKTmp.dbo.Sanads"), u"1406|3");
    EXPECT_EQ(books.ask("Select Count(*) From Documents"), u"0");
    EXPECT_EQ(session().ActiveYear, u"1405");
}

// What the programs do that the tests below start; on its own it has no books to post into.
TEST(VoucherPostingProcess, PostsDocuments) {
    // In an ordinary run the variable isn't set and the test passes at once;
    // PostingProgramsTest::start() sets it for the programs that it launches.
    if (!qEnvironmentVariableIsSet("SUITE_BOOKS")) return;
    Books books(qEnvironmentVariable("SUITE_BOOKS"));
    const int from = qEnvironmentVariableIntValue("SUITE_FROM");
    books.setOption("SoftwareKind", qEnvironmentVariable("SUITE_KIND"));
    session().CurrentUserId = from;
    for (int number = from; number < from + 500; ++number) {
        // The dates go round 20 days, 10 to 29, so programs running together post for the same
        // days. An amount like 10000 * 10 + 5 = 100005 has a tax of 10000.5, which brings rounding
        // in.
        SaleDocument sale(number, QStringLiteral("1405/01/%1").arg(10 + number % 20), number * 10 + 5);
        ASSERT_EQ(sale.save(), u"Ok") << books.services.messages.join(u'\n').toStdString();
    }
}

// Several programs work on the books of a running business.
struct PostingProgramsTest : testing::Test {
    Books books{3000};

    ~PostingProgramsTest() override { EXPECT_EQ(books.faults(), QStringList()); }

    void start(QProcess& poster, int from, const QString& kind) {
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        environment.insert("SUITE_BOOKS", books.folder());
        environment.insert("SUITE_FROM", QString::number(from));
        environment.insert("SUITE_KIND", kind);
        poster.setProcessEnvironment(environment);
        poster.setProcessChannelMode(QProcess::MergedChannels);
        // The same test program starts again, with a filter that leaves just the posting test.
        // Without it the child would run these tests too and start children of its own.
        poster.start(QCoreApplication::applicationFilePath(), {"--gtest_filter=VoucherPostingProcess.*"});
    }
};

TEST_F(PostingProgramsTest, TwoPostAtOnce) {
    for (const char* kind : {"single", "network"}) {
        // The ranges of 500 numbers don't overlap: they begin at 10000 and 20000 for single, 30000
        // and 40000 for network.
        const int first = *kind == 's' ? 10000 : 30000;
        QProcess posters[2];
        for (int i = 0; i < 2; ++i) start(posters[i], first + i * 10000, kind);
        for (QProcess& poster : posters) {
            ASSERT_TRUE(poster.waitForFinished(240'000));
            EXPECT_EQ(poster.exitCode(), 0) << poster.readAll().toStdString();
        }
        EXPECT_EQ(books.faults(), QStringList());
    }
    // Two kinds, two programs and 500 sales each make 2000 documents, with three lines each 6000.
    // A lost or doubled posting, or an id given twice, changes one of the counts.
    EXPECT_EQ(books.ask("Select Count(*),Count(Distinct MadrakNo),Count(Distinct RasidNum) From Documents Where "
                        "MadrakNo>=10000"),
              u"6000|2000|2000");
}

// Killed at any moment, a program leaves whole documents and nothing else.
TEST_F(PostingProgramsTest, AKilledOneLeavesWholeVouchers) {
    for (const int milliseconds : {400, 700, 1100}) {
        QProcess poster;
        // Numbers from 400000, 700000 and 1100000 keep the rounds apart, so none saves again what
        // an earlier one left.
        start(poster, milliseconds * 1000, QStringLiteral("single"));
        ASSERT_TRUE(poster.waitForStarted());
        // This wait is the time that the program gets, and running out is its expected end. The
        // wait after kill() makes sure that the process is gone before the books are read.
        poster.waitForFinished(milliseconds);
        poster.kill();
        poster.waitForFinished();
        EXPECT_EQ(books.faults(), QStringList());
        EXPECT_EQ(
            books.all("Select RasidNum From Documents Where MadrakNo>=10000 Group By RasidNum Having Count(*)<>3"),
            QStringList());
    }
}
