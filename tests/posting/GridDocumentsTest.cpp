// Rows of a grid that become documents, and voucher lines that come back into an open grid.
#include "posting/GridDocuments.h"

#include "posting/Books.h"
#include "posting/costing/StockValue.h"
#include "posting/vouchers/VoucherGrid.h"
#include "session/Session.h"

struct GridDocumentsTest : testing::Test {
    Books books;
    Document consignment{0, 1, 1, {}, {"SubjectCode", "SubjectFreeCode", "MaterialCode", "FCount", "Fi"}};

    // The rows differ only in their count; account, item and the price of 12.5 are shared, so
    // expected amounts are the count times 12.5.
    void rows(std::initializer_list<const char*> counts) {
        for (const char* count : counts) consignment.addRow({"103002", "100001", "200001", count, "12.5"});
    }
};

// Positive counts go to the first document and negative ones to the second, where the count is
// stored as 2 and the sign kept in FCountSignRH. The zero row gives nothing. Amounts are
// 5*12.5=62.5, 3*12.5=37.5 and 2*12.5=25.
TEST_F(GridDocumentsTest, NeighbouringRowsOfAnAccountShareADocument) {
    rows({"5", "3", "0", "-2"});
    for (int i = 0; i < 2; ++i)
        SaveGridToAmaniFactorNew(consignment.rows, {"1405", "1", "28"}, {"1405", "1", "42"});  // the second replaces
    EXPECT_EQ(
        books.all("Select f.AType,f.FactorNum,r.FCount,r.FCountSignRH,r.Price From Factor f Inner Join FactorRow r On "
                  "r.FactorId=f.FactorId Order By r.FacCode"),
        QStringList({"28|1|5|5|62.5", "28|1|3|3|37.5", "42|1|2|-2|25"}));
}

TEST_F(GridDocumentsTest, APriceOfTwelveAndAHalfIsTwelveAndAHalf) {
    rows({"4", "-2"});
    SaveGridToAmaniFactor(consignment.rows, {"1405", "1", "28"}, {"1405", "1", "42"});
    EXPECT_EQ(books.all("Select AType,C1 From Factor"), QStringList({"28|50", "42|25"}));
    EXPECT_EQ(books.all("Select Distinct FactorDate,SubjectCode From FactorRow"), QStringList{"1405/02/01|103002"});
}

TEST_F(GridDocumentsTest, StockKeepsOneDocumentForEachAccount) {
    rows({"4", "6"});
    // Saved twice on purpose: one document with two rows and a count of 10 shows that the second
    // save replaced the first.
    for (int i = 0; i < 2; ++i) SaveGridToFactor(consignment.rows, {"1405", "23", "14"}, "0", {});
    EXPECT_EQ(books.ask("Select Count(*) From Factor"), u"1");
    EXPECT_EQ(books.ask("Select Count(*),Sum(FCount) From FactorRow"), u"2|10");
    EXPECT_EQ(books.all("Select Distinct FactorDate,SubjectCode From FactorRow"), QStringList{"1405/02/01|103002"});
    const StockValue stock = GetStockFifoValue("200001", "1405/02/01", 0, {});
    EXPECT_EQ(stock.count, Amount(10));
    EXPECT_EQ(stock.value, Amount(125));
    // The same rows under type 12 take the 10 out again, as FCountSign shows, while the document
    // of type 14 stays.
    SaveGridToFactor(consignment.rows, {"1405", "1", "12"}, "0", {});
    EXPECT_EQ(books.all("Select AType,Sum(FCountSign) From FactorRow Group By AType Order By AType"),
              QStringList({"12|-10", "14|10"}));
}

// The grid's two rows with RasidNum 8, B and C, give way to the three lines stored under 20. The
// rows around them stay, and D moves from order 4 to 5 because one line more has come in.
TEST_F(GridDocumentsTest, ASavedDocumentTakesItsPlaceInTheOpenVoucher) {
    Document voucher(0, 0, 0, {}, {"SanadOrder", "RasidNum", "ObjectNum", "SubjectCode"});
    for (const char* row : {"1,7,5,A", "2,8,5,B", "3,8,5,C", "4,9,5,D"}) voucher.addRow(QString(row).split(u','));
    // The current row is one of those that are replaced.
    voucher.rows.setCurrentRow(3);
    books.run(
        "Insert Into Documents (SanadYear,SanadNum,SanadOrder,RasidNum,ObjectNum,SubjectCode) Values "
        "(1405,1,2,20,5,'X'),(1405,1,3,20,5,'Y'),(1405,1,4,20,5,'Z')");
    RefreshGridFromDocument(5, 8, 20, 1, &voucher.rows);
    QString accounts;
    for (int row = 1; row < voucher.rows.rowCount(); ++row)
        accounts += voucher.rows.GetByField(u"SanadOrder", row) + voucher.rows.GetByField(u"SubjectCode", row);
    EXPECT_EQ(accounts, u"1A2X3Y4Z5D");
}
