// Costs and stock values asked as scripts ask them, over stored goods documents.
#include "posting/costing/StockCost.h"

#include "posting/Balances.h"
#include "posting/Books.h"
#include "posting/costing/StockValue.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

struct Asked {
    const char *selection, *output;
    double count;
    const char* answer;
};

void PrintTo(const Asked& asked, std::ostream* out) {
    *out << asked.selection << " " << asked.output << " " << asked.count;
}

}  // namespace

struct StockCostTest : testing::Test {
    Books books;

    StockCostTest() {
        books.run("Insert Into Material (MaterialCode,MaterialName,M2) Values ('200001',N'کاغذ',7)");
        add(14, 23, "1405/01/01", 10, 5);
        add(11, 1, "1405/01/05", 10, 8);
        add(9, 1, "1405/01/10", 12, 20);
        add(10, 1, "1405/01/12", 2, 20, 6);
        add(11, 1, "1405/02/01", 10, 9);
        numberFormat().roundNumber = 2;
    }

    void add(int kind, int subKind, const char* date, double count, double price, double cost = 0) {
        const bool leaves = kind == 9 || kind == 12;
        books.run(
            sql("Insert Into FactorRow (SanadYear,FactorNum,FactorDate,AType,SType,MaterialCode,FCount,FCountSign,Fi,"
                "Price,FiKharid,AnbarColCode,ATypeText) Values (1405,%n,%s,%n,%n,'200001',%n,%n,%n,%n,%n,'101',%s)",
                ++m_number, date, kind, subKind, count, leaves ? -count : count, price, count * price, cost,
                QString::number(kind)));
    }

    static QString cost(const Asked& asked) {
        return CalcFifoCost(asked.selection, "1405/01/15", "200001", "10-11-14", "9-12", asked.count, asked.output);
    }

private:
    int m_number = 0;
};

TEST_F(StockCostTest, EveryModeAnswersItsPrice) {
    const Asked cases[] = {
        {"1", "*Fi*10", 10, "8"},
        {"1", "*Fi*10", 12, "8.16666666666667"},  // two more than there are: the next arrival
        {"1@102", "", 1, "7"},                    // nothing in that store: the stored price
        {"1#AnbarColCode=102", "", 1, "7"},
        {"5", "*Fi*10", 10, "7.6"},  // returns are batches, too
        {"2", "*Fi*10", 0, "6"},
        {"3", "", 0, "6.5"},
        {"4", "", 0, "10"},
        {"6", "", 0, "7"},
        {"8", "", 0, ""},
        {"1", "c:cost-n:FactorNum-d:FactorDate", 3, "8-2-1405/01/05"},
        {"1", ">c:cost-n:FactorNum", 3, "8-11-2-1405/01/05-3-8-"},
    };
    for (const Asked& asked : cases)
        EXPECT_EQ(cost(asked), QString::fromUtf8(asked.answer)) << testing::PrintToString(asked);
}

TEST_F(StockCostTest, StockIsCountedAndValued) {
    EXPECT_EQ(GetStockFifoValue("200001", "1405/01/15", 0), u"10;80");
    EXPECT_EQ(GetStockFifoValue("200001", "1405/01/15", 3), u"10;65");
    EXPECT_EQ(GetStockFifoValueAllStores("200001", "1405/01/15", 0), u"10;8");
    EXPECT_EQ(GetStockFifoValueBeforeDate("200001", "0000/00/00", 0), u"10;50");
    EXPECT_EQ(GetStockAgeForCount({}, "200001", "1405/01/15", "10", "10-11-14", "9-12", 0), u"10");
    // A price that is corrected later, and a purchase that was forgotten, count from then on.
    books.run("Update FactorRow Set Fi=8.5 Where FactorDate='1405/01/05'");
    EXPECT_EQ(GetStockFifoValue("200001", "1405/01/15", 0), u"10;85");
    add(11, 1, "1405/01/06", 4, 10);
    EXPECT_EQ(GetStockFifoValue("200001", "1405/01/15", 0), u"14;125");
}

TEST_F(StockCostTest, ABatchWithoutADateHasAPriceAndNoAge) {
    for (const char* date : {"", "0000/00/00", "13  /  /"}) {
        books.run("Delete From FactorRow");
        add(14, 23, date, 10, 5);
        add(11, 1, "1405/01/05", 10, 10);
        add(9, 1, "1405/01/10", 5, 20);
        for (const char* mode : {"1", "5"}) {
            EXPECT_EQ(cost({mode, "", 10, ""}), u"7.5") << date << mode;
            EXPECT_EQ(postingState().FifoStorageDays, 10) << date << mode;
        }
    }
}

TEST_F(StockCostTest, ReturnsOfLastYearsSalesLeaveTheOldestBatchWhole) {
    books.run("Delete From FactorRow");
    add(14, 23, "1405/01/01", 100, 10);
    add(10, 1, "1405/01/02", 1, 20);
    EXPECT_EQ(GetStockFifoValue("200001", "1405/01/15", 0), u"101;1010");
    add(11, 1, "1405/01/03", 1, 50);
    EXPECT_EQ(GetStockFifoValue("200001", "1405/01/15", 0), u"102;1060.4");
}

TEST_F(StockCostTest, BalancesIncludeAllCodesBelow) {
    books.run(
        "Insert Into Documents (SanadYear,SanadNum,SubjectCode,Bedehkar,Bestankar) Values "
        "(1405,1,'110001',0.1,0),(1405,1,'110001',0.2,0),(1405,1,'110002',0,0.5)");
    berooz();
    EXPECT_EQ(
        books.all(
            "Select SubjectCode,SubjectBed,SubjectBes From Subject Where SubjectCode Like '110%' Or SubjectCode='1' "
            "Order By SubjectCode"),
        QStringList({"1|0|0.2", "110|0|0.2", "110001|0.3|0", "110002|0|0.5"}));
    beroozKala();
    EXPECT_EQ(books.ask("Select MaterialCount From Material Where MaterialCode='200001'"), u"20");
}
