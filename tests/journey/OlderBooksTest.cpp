// Books that an older program made are opened by this one.
#include "admin/update/BooksUpdate.h"
#include "admin/update/Editions.h"
#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "support/WholeProgram.h"
#include "toolkit/values/Texts.h"

#include <gtest/gtest.h>

namespace {

// They look older: without some views and a table, with a narrower index, and with things of the customer's own, some
// of them under names that this program needs.
constexpr char age[] =
    "Drop View ChequesMoved Drop View ChequeSteps "
    "Drop Index MaterialPer.UX_MaterialPer Create Unique Index UX_MaterialPer On MaterialPer (MaterialCode)\ngo\n"
    "Create View OwnList As Select SubjectCode From Subject\ngo\n"
    "Create View OwnCheques As Select F8 From ChkDList\ngo\n"
    "Create Procedure ChequeSteps As Select 5\ngo\n"
    "Alter View KindWords As Select 'own' As Words\ngo\n"
    "Update Dictionary Set DicValue='7' Where DicName='VatPercent' "
    "Delete From Dictionary Where DicName In ('WageCode','ChkPAT') Or DicParent=2 And DicCode=1600 "
    "Delete From Subject Where SubjectCode='902' "
    "Update Dictionary Set DicParent=1, DicValue='905' Where DicName='WageTaxCode' "
    "Update Dictionary Set DicValue='10-11-14' Where DicName='InputType' "
    "Update Dictionary Set DicParent=1100, DicValue='no' Where DicName='AlarmNeed' "
    "Update Subject Set SubjectName='Main bank',NLevel2='Main bank',ParentName='Banks' Where SubjectCode='102002' "
    "Update Subject Set SubjectName='Till' Where SubjectCode='110001' "
    "Insert Into Serial (SerialNo,ATypeF,ATypeTextF) Values ('SN-1',12,'Purchase return') ";

// Their program had another table in this one's place, and fewer columns.
constexpr char lack[] =
    "Drop Table LoanInstalment Alter Table Serial Drop Column UserLock Alter Table Tax Drop Column IsSample\ngo\n"
    "Create View LoanInstalment As Select SubjectCode From Subject\ngo\n";

// Far above the edition that this program notes, as the last test shows. It's used with both
// signs, since a negative number means that the tables are done and the indexes are still to come.
constexpr int newer = 1'000'000;  // a number that this program doesn't reach

// Each test gets books that age has already made older. The program is declared before the
// connection, so it exists first, and the connection closes before the program goes.
struct OlderBooks : testing::Test {
    WholeProgram program;
    std::unique_ptr<sqlserver::Connection> books = DmLocal().server().connect("VOKSimple");

    OlderBooks() { books->run(age); }
    // Writes the two texts of the edition's row as they are, past noteEdition, so a test can leave
    // what an older program would have left. It only updates: the row must be there already.
    void note(const QString& moment, const QString& content) {
        books->run(
            sql("Update Dictionary Set DicValue=%s, DicValue2=%s Where DicName='BooksEdition'", moment, content));
    }
    // Gives the first column of the first row as text, so numbers are compared as texts as well,
    // such as "0".
    QString value(const char* statement) { return books->select(QLatin1String(statement)).text(0, 0); }
    // The view was dropped by age, so finding it again means that an update has made this
    // program's views. Tests drop it once more to see whether another update runs.
    bool areUpdated() { return value("Select Count(*) From sysobjects Where name='ChequesMoved'") == "1"; }
};

// Goes from the oldest state to an opened company. What was missing must be back, and what the
// customer had set must have survived, even where its row moves to another parent.
TEST_F(OlderBooks, GetWhatThisProgramWorksWith) {
    books->run(lack);
    note("2026-01-01T00:00:00Z", "");
    program.openCompany();
    EXPECT_EQ(value("Select Count(*) From ChequesMoved"), "0");
    // The view that lack put under this name lists the accounts, of which there are some. Only an
    // empty table in its place gives 0.
    EXPECT_EQ(value("Select Count(*) From LoanInstalment"), "0");
    // Both rows have the same MaterialCode. The narrower index of age would refuse the second one,
    // and run would throw, so this passes only with an index over both columns.
    books->run("Insert Into MaterialPer(MaterialCode,SubjectCode) Values('200001','1'),('200001','2')");
    // The customer's own 7 stays, while the deleted WageCode comes back with the value that this
    // program brings.
    EXPECT_EQ(value("Select DicValue From Dictionary Where DicName='VatPercent'"), "7");
    EXPECT_EQ(value("Select DicValue From Dictionary Where DicName='WageCode'"), "801");
    EXPECT_EQ(value("Select DicValue From Dictionary Where DicName='ChkPAT'"), "");  // this shop has no such account
    EXPECT_EQ(value("Select Count(*) From Dictionary Where DicParent=2 And DicCode=1600"), "1");
    // The row was put under parent 1 with 905. The update moves it to 1400 and takes the value
    // along; AlarmNeed goes from 1100 to 1 in the same way.
    EXPECT_EQ(value("Select DicValue From Dictionary Where DicName='WageTaxCode' And DicParent=1400"), "905");
    EXPECT_EQ(value("Select DicValue From Dictionary Where DicName='AlarmNeed' And DicParent=1"), "no");  // not offered
    // The customer's 10-11-14 keeps its order, and the kind that was missing is added at the end.
    EXPECT_EQ(value("Select DicValue From Dictionary Where DicName='InputType'"), "10-11-14-113");
    // The three columns are joined without a space: Bank, Bank and Banks. The first two were "Main
    // bank" before, while the parent's name was already right.
    EXPECT_EQ(value("Select SubjectName+NLevel2+ParentName From Subject Where SubjectCode='102002'"), "BankBankBanks");
    EXPECT_EQ(value("Select SubjectName From Subject Where SubjectCode='110001'"), "Till");  // the shop's own name
    EXPECT_EQ(value("Select ATypeTextF From Serial"), "برگشت از خرید");
    EXPECT_EQ(value("Select Count(*) From Tax Where IsSample=1"), "4");  // nobody has entered the year's
}

// Views under names that this program doesn't need go on working. Objects that stood in its way
// are replaced, but their text is kept in ReplacedObjects.
TEST_F(OlderBooks, KeepWhatACustomerWrote) {
    books->run(lack);
    note("2026-01-01T00:00:00Z", "");
    program.openCompany();
    EXPECT_NE(value("Select Count(*) From OwnList"), "0");
    EXPECT_EQ(value("Select Count(*) From OwnCheques"), "0");
    const auto kept = books->select("Select Definition From ReplacedObjects Order By ObjectName");
    // The order by name gives ChequeSteps, KindWords and LoanInstalment. The test stops here if
    // the count differs, since the lines below read all three rows.
    ASSERT_EQ(kept.rowCount(), 3);
    EXPECT_TRUE(kept.text(0, 0).endsWith("Select 5"));
    EXPECT_TRUE(kept.text(1, 0).endsWith("'own' As Words"));
    EXPECT_TRUE(kept.text(2, 0).endsWith("From Subject"));
}

// One moment lies long before the other, and the same update must follow both, so the moment alone
// can't be what decides.
TEST_F(OlderBooks, AreUpdatedOnceWhateverTheClockOfTheirProgramSaid) {
    books->run(lack);
    for (const char* moment : {"2026-01-01T00:00:00Z", "2999-01-01T00:00:00Z"}) {
        note(moment, "6f2a90c4b1d3");
        updateBooks("VOKSimple");
        EXPECT_TRUE(areUpdated()) << moment;
        // The view is taken away behind the update's back. The second call leaves it missing,
        // which shows that it goes by the noted edition and doesn't look for missing objects. The
        // next round then starts without the view, too.
        books->run("Drop View ChequesMoved");
        updateBooks("VOKSimple");
        EXPECT_FALSE(areUpdated()) << moment;
    }
    // The column was dropped by lack, and the row that age inserted gets 0 in the new one.
    EXPECT_EQ(value("Select UserLock From Serial"), "0");
}

// Several desks start behind an update: those that have waited for the first one's tables don't make them once more.
TEST_F(OlderBooks, LackOnlyTheIndexesOnceAnotherDeskHasMadeTheTables) {
    note("2026-01-01T00:00:00Z", "");
    updateBooks("VOKSimple");
    // Taken from a finished update, so the test needn't know this program's number.
    const int edition = notedEdition(*books, Edition::Books);
    books->run("Drop View ChequesMoved Drop Index MaterialPer.UX_MaterialPer");
    // The negative number says that another desk has made the tables and views of this edition,
    // and that only the indexes are left.
    noteEdition(*books, Edition::Books, -edition);
    updateBooks("VOKSimple");
    // The view stays away because that part counts as done, while the index below must be back.
    EXPECT_FALSE(areUpdated());
    books->run("Insert Into MaterialPer(MaterialCode,SubjectCode) Values('200001','1')");
    // The same pair a second time is refused only if the unique index exists again.
    EXPECT_THROW(books->run("Insert Into MaterialPer(MaterialCode,SubjectCode) Values('200001','1')"),
                 sqlserver::Error);
    // The sign is turned back once the indexes are there, so the next desk finds the books
    // finished.
    EXPECT_EQ(notedEdition(*books, Edition::Books), edition);
}

TEST_F(OlderBooks, OfANewerProgramAreLeftAsTheyAre) {
    noteEdition(*books, Edition::Books, newer);
    program.openCompany();
    EXPECT_FALSE(areUpdated());
    // The sign mustn't hide that the number is a newer program's: compared without care, -1000000
    // would look older than any edition.
    noteEdition(*books, Edition::Books, -newer);  // it's still at the indexes
    updateBooks("VOKSimple");
    EXPECT_FALSE(areUpdated());
}

// A restore gives them this program's views. The newer program brings its own again.
TEST_F(OlderBooks, OfANewerProgramWaitForItAfterARestore) {
    noteEdition(*books, Edition::Books, newer);
    // Unlike updateBooks, this makes the views whatever number is noted, and puts a lower number
    // in its place. That lower number is what lets the newer program see that it has work to do.
    renewBooks(*books);
    EXPECT_TRUE(areUpdated());
    EXPECT_LT(notedEdition(*books, Edition::Books), newer);
}

}  // namespace
