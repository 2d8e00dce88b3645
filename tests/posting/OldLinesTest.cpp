// A document that is posted again: among other stations, other documents, final vouchers and vouchers of stores.
#include "posting/Books.h"
#include "posting/VoucherPosting.h"
#include "posting/vouchers/VoucherPicker.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

// Posts documents a second time after their vouchers or lines have changed, and reads the books
// with SQL to see where the lines ended up. A test prepares books and cash, changes the tables
// directly or through whileChoosing, saves again and compares the answer, such as Ok or Busy, with
// the rows. The destructor first clears voucherDialog, because a function left there holds a
// pointer to this fixture, and then requires that books reports no faults, whatever the test
// itself checked.
struct OldLinesTest : testing::Test {
    Books books;
    Document cash{cashList, 6, 2, {"RasidNum", "SanadNum"}, {"SubjectCode", "Price", "FC3"}};
    const QString day = "1405/01/16";

    OldLinesTest() { cash.addRow({"803", "700", "rent"}); }
    ~OldLinesTest() override {
        services().voucherDialog = {};
        EXPECT_EQ(books.faults(), QStringList());
    }

    QString totals() { return books.ask("Select Sum(Bedehkar),Sum(Bestankar) From Documents"); }

    // What another station does while the user of this one chooses the voucher.
    void whileChoosing(std::function<void()> otherStation) {
        // SanAuto at No makes the posting open the picker. The dialog sets it back to Yes before
        // otherStation runs, or a posting made in there would come to this same dialog again.
        books.setOption("SanAuto", "No");
        services().voucherDialog = [this, otherStation](VoucherPicker& picker) {
            books.setOption("SanAuto", "Yes");
            otherStation();
            return picker.accept(VoucherPicker::LastVoucher, {}, {}, {}) ? 2 : 1;
        };
    }
};

TEST_F(OldLinesTest, TwoStationsPostOneDocumentOnce) {
    // The inner posting finishes while the outer one still waits in the picker, so the outer one
    // has to notice that it was overtaken.
    whileChoosing([this] { EXPECT_EQ(cash.post({{}, "MadrakNo", "5"}), u"Ok"); });
    EXPECT_EQ(cash.post({{}, "MadrakNo", "5"}), u"Busy");
    EXPECT_EQ(totals(), u"700|700");
}

TEST_F(OldLinesTest, AVoucherMadeFinalMeanwhileKeepsItsLines) {
    SaleDocument sale(1, day, 1000);
    ASSERT_EQ(sale.save(), u"Ok");
    // Without a new date the sale would stay in its voucher and the picker would not come up.
    sale.set("FactorDate", "1405/01/20");
    whileChoosing([this] { books.run("Update Sanads Set SanadKind=3"); });
    EXPECT_EQ(sale.save(), u"Busy");
    EXPECT_EQ(books.all("Select Distinct SanadNum From Documents"), QStringList{"1"});
}

TEST_F(OldLinesTest, AnIdThatAnotherSaveReplacedIsNotPostedAgain) {
    ASSERT_EQ(cash.post({{}, {}, "5-MadrakNo"}), u"Ok");
    const QString staleId = cash.get("RasidNum");
    // This posting replaces the lines of the first one, and staleId then belongs to no line.
    ASSERT_EQ(cash.post({{}, {}, "5-MadrakNo"}), u"Ok");
    cash.set("RasidNum", staleId);
    EXPECT_EQ(cash.repost({{}, {}, "5"}), u"Busy");
    EXPECT_EQ(totals(), u"700|700");
    books.run("Delete From Documents");
    EXPECT_EQ(cash.repost({{}, {}, "5"}), u"Ok");  // lines deleted by hand come back
}

TEST_F(OldLinesTest, AVoucherThatADocumentLeavesClosesTheGap) {
    SaleDocument moved(1, day, 1000), emptied(2, day, 500), staying(3, day, 200);
    for (SaleDocument* sale : {&moved, &emptied, &staying}) ASSERT_EQ(sale->save(), u"Ok");
    moved.set("FactorDate", "1405/01/17");
    ASSERT_EQ(moved.save(), u"Ok");
    EXPECT_EQ(books.faults(), QStringList());
    for (const char* field : {"SumFactor", "SumArzesh", "C1"}) emptied.set(field, "0");
    ASSERT_EQ(emptied.save(), u"Ok");
    // The three sales had three lines each, 1 to 9. With moved and emptied gone, the lines of
    // staying must be numbered 1 to 3.
    EXPECT_EQ(books.ask("Select Count(*),Max(SanadOrder) From Documents Where SanadNum=1"), u"3|3");
}

TEST_F(OldLinesTest, ARepostThatMovesOnLeavesNoLock) {
    books.setOption("SoftwareKind", "network");
    ASSERT_EQ(cash.post({{}, "MadrakNo", "4"}), u"Ok");
    books.run("Update Sanads Set SanadKind=3");
    ASSERT_EQ(cash.repost({{}, {}, "5"}), u"Ok");
    EXPECT_EQ(books.all("Select SanadNum,UserLock From Sanads"), QStringList({"1|0", "2|0"}));

    // Voucher 2 has lost its lines but its header is final, so the repost has to pass over it and
    // take 3.
    books.run("Update Sanads Set SanadKind=3 Delete From Documents Where SanadNum=2");  // final, and next in turn
    ASSERT_EQ(cash.repost({{}, {}, "5"}), u"Ok");
    EXPECT_EQ(cash.get("SanadNum"), u"3");
}

TEST_F(OldLinesTest, RepeatedOpeningEntriesLeaveNoLock) {
    books.setOption("SoftwareKind", "network");
    DmHesab().openNewDataBase("VOKSimple");
    session().NewYearValue = "1406";
    for (int i = 0; i < 2; ++i) ASSERT_EQ(cash.post({{}, "AvalDoreh-3", "15", true}), u"Ok");
    EXPECT_EQ(books.ask("Select SanadYear,UserLock From Sanads"), u"1406|0");
}

TEST_F(OldLinesTest, AStoresVoucherOfTheSameNumberIsLeftAlone) {
    books.run(
        "Insert Into Sanads (SanadYear,SanadNum,SanadDate,AnbarColCode,SanadNumNew) Values "
        "(1405,1,'1405/01/05','101',1)");
    const QString ofStore = "Select * From Sanads Where AnbarColCode='101'";
    const QStringList before = books.all(ofStore);
    // The store's voucher already has number 1 of this year, yet this posting gets number 1 too:
    // AnbarColCode keeps the two apart.
    ASSERT_EQ(cash.post({{}, {}, "5-MadrakNo"}, day), u"Ok");
    ASSERT_EQ(cash.repost({{}, {}, "5"}), u"Ok");
    EXPECT_EQ(books.all(ofStore), before);
    books.run("Delete From Sanads Where AnbarColCode='101'");
    EXPECT_EQ(books.all("Select SanadNum,SanadDate From Sanads"), QStringList{"1|" + day});
}

TEST_F(OldLinesTest, RepostedOpeningEntriesKeepTheirPlace) {
    for (const char* number : {"5", "6"}) ASSERT_EQ(cash.post({{}, "MadrakNo", number, true}), u"Ok");
    // Unlike a repost without the last argument, which appends its lines, this one puts them back
    // before those of 6.
    ASSERT_EQ(cash.repost({{}, "MadrakNo", "5", true}), u"Ok");
    EXPECT_EQ(books.all("Select MadrakNo From Documents Order By SanadOrder"), QStringList({"5", "5", "6", "6"}));
}

TEST_F(OldLinesTest, AGivenNumberTakesTheLines) {
    ASSERT_EQ(cash.post({{}, "MadrakNo", "5", true}), u"Ok");
    PostingRequest request({}, "MadrakNo", "5", true);
    request.NewYearSanadNum = 9;
    ASSERT_EQ(cash.repost(request), u"Ok");
    EXPECT_EQ(books.all("Select Distinct SanadNum From Documents"), QStringList{"9"});
}
