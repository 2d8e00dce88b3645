// Costs and stock values over stored goods documents.
#include "posting/costing/StockValue.h"

#include "posting/Balances.h"
#include "posting/Books.h"
#include "toolkit/values/Texts.h"

// Stores goods rows in a test database and checks which unit cost and which stock value come out
// of them. The constructor lays down one material with an opening stock, a purchase, an issue, a
// return and a purchase dated after 1405/01/15, the day the questions are asked for. Tests use
// these rows or delete them and add their own. Costs come from itemCost or costOfIssue, the worth
// of what is left from value(), and some tests hold the two against each other. Rows outlive a
// round of a loop, so the loops delete what they added.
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
        // The direction is kept in FCountSign alone: an issue of 12 is stored with FCount 12 and
        // FCountSign -12. A leaving kind that is missing from this list would be stored as an
        // arrival.
        const bool leaves = kind == 9 || kind == 12 || kind == material || kind == missing;
        books.run(
            sql("Insert Into FactorRow (SanadYear,FactorNum,FactorDate,AType,SType,MaterialCode,FCount,FCountSign,Fi,"
                "Price,FiKharid,AnbarColCode,ATypeText) Values (1405,%n,%s,%n,%n,'200001',%n,%n,%n,%n,%n,'101',%s)",
                ++m_number, date, kind, subKind, count, leaves ? -count : count, price, count * price, cost,
                QString::number(kind)));
    }

    static CostQuestion question(const CostRule& rule, double count = 10) {
        return {.rule = rule,
                .item = "200001",
                .date = "1405/01/15",
                .inputs = KindList(u"10-11-14"),
                .outputs = KindList(u"9-12"),
                .count = Amount(count),
                .purchaseKind = "10"};
    }
    static constexpr int material = 70, missing = 123;  // kinds that leave
    static constexpr int receipt = 122;

    // Joins count and value into one text, so that "10;80" means ten pieces worth 80 together. The
    // day is fixed, and rows dated later matter only where goods left before they were bought.
    static QString value(int priceKind = 0) {
        const StockValue stock = GetStockFifoValue("200001", "1405/01/15", priceKind, {});
        return stock.count.text() + u';' + stock.value.text();
    }

private:
    int m_number = 0;
};

TEST_F(StockCostTest, EveryRuleAnswersItsPrice) {
    const auto cost = [](const CostRule& rule, double count = 10) { return itemCost(question(rule, count)).unitCost; };
    // By that day 22 pieces came and 12 left. The two returned ones cancel two of the issue, so
    // the other ten use up the opening batch and the ten bought at 8 stay whole.
    EXPECT_EQ(cost(fifoCosting), 8);
    EXPECT_NEAR(*cost(fifoCosting, 12), (10 * 8 + 2 * 9) / 12.0, 1e-9);  // two more than there are: the next arrival
    // Here the issue takes the opening ten and two at 8, and the return stays as a batch at its
    // own cost of 6: (8 * 8 + 2 * 6) / 10 = 7.6.
    EXPECT_EQ(cost(fifoOfAllInputs), 7.6);                               // returns are batches, too
    EXPECT_EQ(cost(latestCosting), 6);
    // The opening stock and the first purchase make (10 * 5 + 10 * 8) / 20 = 6.5.
    EXPECT_EQ(cost(averageCosting), 6.5);
    EXPECT_EQ(cost(newestCosting), 10);
    EXPECT_EQ(cost(storedPriceCosting), 7);
    EXPECT_EQ(cost({}), std::nullopt);

    CostQuestion emptyStore = question(fifoCosting);
    // All rows lie in store 101, so this store has no batch to take a price from.
    emptyStore.store = "102";
    EXPECT_EQ(itemCost(emptyStore).unitCost, 7);  // the stored price
}

TEST_F(StockCostTest, StockIsCountedAndValued) {
    EXPECT_EQ(value(), u"10;80");
    // Price kind 3 values the same ten pieces at the average: 10 * 6.5.
    EXPECT_EQ(value(3), u"10;65");
    // Before this date just the opening row counts, ten pieces at 5, although it has a date of its
    // own.
    const StockValue opening = GetStockFifoValueBeforeDate("200001", "0000/00/00", 0, {});
    EXPECT_EQ(opening.count, Amount(10));
    EXPECT_EQ(opening.value, Amount(50));
    // A price that is corrected later, and a purchase that was forgotten, count from then on.
    books.run("Update FactorRow Set Fi=8.5 Where FactorDate='1405/01/05'");
    EXPECT_EQ(value(), u"10;85");
    add(11, 1, "1405/01/06", 4, 10);
    // The forgotten purchase adds 4 * 10 to the 85. The ten pieces that left still come from the
    // opening batch.
    EXPECT_EQ(value(), u"14;125");
}

TEST_F(StockCostTest, ABatchWithoutADateHasAPriceAndNoAge) {
    for (const char* date : {"", "0000/00/00", "13  /  /"}) {
        books.run("Delete From FactorRow");
        add(14, 23, date, 10, 5);
        add(11, 1, "1405/01/05", 10, 10);
        add(9, 1, "1405/01/10", 5, 20);
        for (const CostRule& rule : {fifoCosting, fifoOfAllInputs}) {
            const ItemCost cost = itemCost(question(rule));
            // The undated batch is used first: five of its ten are left at 5, and five more come
            // from the purchase at 10, which makes (25 + 50) / 10.
            EXPECT_EQ(cost.unitCost, 7.5) << date;
            // Counted from the purchase of 1405/01/05 to 1405/01/15; the undated half neither adds
            // to the age nor lowers it.
            EXPECT_EQ(cost.ageInDays, 10) << date;
        }
    }
}

TEST_F(StockCostTest, ReturnsOfLastYearsSalesLeaveTheOldestBatchWhole) {
    books.run("Delete From FactorRow");
    add(14, 23, "1405/01/01", 100, 10);
    add(10, 1, "1405/01/02", 1, 20);
    // The return carries no cost, so it takes the 10 of the oldest batch, not its selling price of
    // 20.
    EXPECT_EQ(value(), u"101;1010");
    add(11, 1, "1405/01/03", 1, 50);
    EXPECT_EQ(value(), u"102;1060");
}

TEST_F(StockCostTest, WhatComesBackWithoutAPurchaseEarnsNothingWhateverItsReceiptSays) {
    for (const int priceKind : {0, 3, 9}) {
        books.run("Delete From FactorRow");
        add(11, 1, "1405/01/02", 90, 100);
        add(11, 1, "1405/01/03", 10, 300);
        const QString before = value(priceKind);
        add(missing, 1, "1405/01/04", 50, 0);
        add(receipt, 1, "1405/01/05", 50, 500);
        // Fifty go missing and fifty come back, so count and value must both be as before. Taking
        // the receipt at its word would bring in 50 * 500.
        EXPECT_EQ(value(priceKind), before) << priceKind;
    }
}

TEST_F(StockCostTest, GoodsAreWorthWhatTheirReceiptSaysUntilTheyAreBought) {
    for (const int priceKind : {0, 3, 9}) {
        books.run("Delete From FactorRow");
        add(receipt, 1, "1405/01/05", 50, 70);
        add(receipt, 1, "1405/01/06", 2, 0);  // what a count found has no price
        // The two pieces without a price take that of the other receipt: 52 * 70 = 3640.
        EXPECT_EQ(value(priceKind), u"52;3640") << priceKind;
        add(11, 1, "1405/01/07", 8, 100);
        // The first purchase replaces the receipts' prices also for what was there before it: 60 *
        // 100.
        EXPECT_EQ(value(priceKind), u"60;6000") << priceKind;
    }
}

// Found by a count, or back from last year's customers: what leaves costs what the stock's value loses by it.
TEST_F(StockCostTest, WhatNoPurchaseBroughtLeavesAtTheOldestPriceFirst) {
    books.run("Delete From FactorRow");
    add(14, 23, "1405/01/01", 10, 10);
    add(11, 1, "1405/01/02", 10, 40);
    add(10, 1, "1405/01/03", 4, 90);
    EXPECT_EQ(value(), u"24;540");
    // Fourteen pieces are worth 10, the four returned ones included, and ten are worth 40. Taking
    // 20 uses 14 * 10 + 6 * 40 = 380 and leaves 4 * 40 = 160.
    for (const auto& [count, rest] : {std::pair(3, "21;510"), {6, "18;480"}, {20, "4;160"}}) {
        // The cost has to be asked before the issue is stored, or the issue would already have
        // used up the batches it is priced from.
        const double cost = count * costOfIssue("200001", "1405/01/15", Amount(count), material);
        add(9, 1, "1405/01/04", count, 90);
        EXPECT_EQ(value(), rest);
        EXPECT_NEAR(cost, 540 - QString(rest).section(u';', 1).toInt(), 0.01) << count;
        books.run("Delete From FactorRow Where AType=9");
    }
}

TEST_F(StockCostTest, WhatLeftBeforeItsPurchaseCostsWhatThatPaid) {
    books.run("Delete From FactorRow");
    add(11, 1, "1405/01/20", 10, 30);
    add(11, 1, "1405/01/25", 10, 50);
    for (const int priceKind : {0, 3, 9}) {
        // costOfIssue takes no price kind; the option sets it, and value() is given the same one
        // below.
        books.setOption("FiExecute", QString::number(priceKind));
        EXPECT_EQ(costOfIssue("200001", "1405/01/15", Amount(4), material), 30) << priceKind;
        add(9, 1, "1405/01/14", 4, 90);
        // The stock goes below zero and is valued at the purchase still to come: -4 * 30.
        EXPECT_EQ(value(priceKind), u"-4;-120") << priceKind;
        books.run("Delete From FactorRow Where AType=9");
    }
}

TEST_F(StockCostTest, WhoeverTookGoodsAheadFirstGetsTheFirstPurchase) {
    books.run("Delete From FactorRow");
    add(9, 1, "1405/01/10", 4, 90);
    add(11, 1, "1405/01/20", 4, 30);
    add(11, 1, "1405/01/25", 10, 50);
    // The earlier issue has a claim to all four pieces bought at 30, so this one is priced from
    // the next purchase.
    EXPECT_EQ(costOfIssue("200001", "1405/01/15", Amount(4), material), 50);
}

// The rows of one day follow each other by their kinds.
TEST_F(StockCostTest, WhatLeavesOnADayOfArrivalsCostsWhatTheAverageLosesByIt) {
    books.run("Delete From FactorRow");
    books.setOption("FiExecute", "3");
    add(11, 1, "1405/01/02", 10, 100);
    add(113, 1, "1405/01/15", 10, 200);
    // Both arrivals together are worth 3000. Missing goods count before the arrival of their day
    // and cost 2 * 100; material counts after it and costs the average, 2 * 150. The order is
    // therefore not that of the kind numbers, as 123 comes before 113 and 70 after it.
    for (const auto& [kind, rest] : {std::pair(missing, "18;2800"), {material, "18;2700"}}) {
        const double cost = 2 * costOfIssue("200001", "1405/01/15", Amount(2), kind);
        add(kind, 1, "1405/01/15", 2, 0);
        EXPECT_EQ(value(3), rest);
        EXPECT_EQ(cost, 3000 - QString(rest).section(u';', 1).toInt()) << kind;
        books.run(sql("Delete From FactorRow Where AType=%n", kind));
    }
}

TEST_F(StockCostTest, BalancesIncludeAllCodesBelow) {
    books.run(
        "Insert Into Documents (SanadYear,SanadNum,SubjectCode,Bedehkar,Bestankar) Values "
        "(1405,1,'110001',0.1,0),(1405,1,'110001',0.2,0),(1405,1,'110002',0,0.5)");
    berooz();
    // A group holds the net of the codes below it on one side: 0.3 debit against 0.5 credit gives
    // 0.2 credit for 110 and for 1.
    EXPECT_EQ(
        books.all(
            "Select SubjectCode,SubjectBed,SubjectBes From Subject Where SubjectCode Like '110%' Or SubjectCode='1' "
            "Order By SubjectCode"),
        QStringList({"1|0|0.2", "110|0|0.2", "110001|0.3|0", "110002|0|0.5"}));
    beroozKala();
    // No date limits this count: 10 + 10 - 12 + 2 + 10 = 20, with the purchase of 1405/02/01.
    EXPECT_EQ(books.ask("Select MaterialCount From Material Where MaterialCode='200001'"), u"20");
}
