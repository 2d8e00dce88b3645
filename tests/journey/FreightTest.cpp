// Twins by chance: whatever happens to one item happens to the other. The suppliers of the first bill its goods alone,
// and the carrier's bill is typed into their purchase: at once, weeks later, or wrong at first. The prices of the
// second include it. So both must be worth the same in stock, cost the same when they are sold, and so must what is
// made of them.
#include "driver/AnyPaper.h"
#include "driver/ByChance.h"
#include "driver/Screen.h"
#include "posting/costing/StockValue.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"

#include <gtest/gtest.h>
#include <QTemporaryDir>

#include <map>

namespace {

// Prices are drawn in tens, so a tenth of them is a whole number and both twins come out equal
// without rounding: 10 pieces at 200 are 2000 and 200 of freight, and 10 of the twin at 220 are
// 2200.
constexpr int freightPercent = 10;

struct Twin {
    QString item, product;
    bool hasFreightInPrices;
};
// The order counts: stock is asked of the first twin alone, and only its bills are opened again
// for the carrier's amount.
const QList<Twin> twins{{"100001", "100011", false}, {"100002", "100012", true}};

class Shop : WorkByChance {
public:
    using WorkByChance::WorkByChance;

    // Two purchases and a production come first, so that there is something to sell, to send back
    // and to compare. Each round ends with the carriers' bills, because the twins can only be
    // equal once no freight is missing or wrong.
    void worksFor(int papers) {
        for (int start = 0; start < 2; ++start) buys();
        makes();
        for (int month = 0; month < 3; ++month)
            doesAndCompares(1, [&] {
                for (int paper = 0; paper < papers; ++paper) writes();
                carriersSendTheirBills();
            });
    }

private:
    struct Purchase {
        std::map<QString, int> numbers = {};  // by item
        int count = 0, price = 0, freight = 0;
        // The first says that the right freight stands on the bill, the second that some of the
        // goods went back, which happens once at most to a purchase.
        bool isComplete = false, isBack = false;
    };

    void writes() {
        switch (dice.below(8)) {
            case 0:
            case 1:
                return buys();
            case 2:
                return sendsBack();
            case 3:
                return makes();
            case 4:
                return moves("برگشت از فروش", {"103002"}, 1);
            case 5:
                return moves("حواله انبار", {}, 1);
            default:
                return moves("فاکتور فروش", {"103002"}, dice.between(1, 6));
        }
    }

    // Each piece of work gets a day of its own, and both twins share it. Months are cut at 28
    // days, which every month has: day 27 gives 1405/01/28 and day 28 gives 1405/02/01.
    void begins(const QString& what) {
        ++m_day;
        const QString day =
            QString("1405/%1/%2").arg(m_day / 28 + 1, 2, 10, QChar(u'0')).arg(m_day % 28 + 1, 2, 10, QChar(u'0'));
        says(day + ": " + what);
        she.looks([&] { session().WorkingDate = day; });
    }
    void saves() {
        she.presses("Ctrl+S");
        answers(she);
        she.presses("Esc").isInMainWindow();
    }

    // The first twin answers for both, since each paper moves the same count of either. An item
    // without rows counts as 0.
    bool areThere(int count, bool isProduct) {
        const QString stock = "Select IsNull(Sum(FCountSign),0) From FactorRow Where MaterialCode='%1'";
        return she.books(stock.arg(isProduct ? twins[0].product : twins[0].item))[0].toDouble() >= count;
    }

    void typesFreight(int amount) { she.clicks("Master.Hazineh").enters({QString::number(amount)}); }

    void buys() {
        Purchase bought{.count = dice.between(8, 20), .price = dice.between(5, 40) * 10};
        bought.freight = bought.count * bought.price * freightPercent / 100;
        // Nothing yet, the right amount or ten times as much. For 10 pieces at 200 that is 0, 200
        // or 2000. The right freight is at least 40 (8 pieces at 50), so 0 is never taken for
        // complete.
        const int firstFreight = dice.oneOf<int>({0, bought.freight, bought.freight * 10});
        bought.isComplete = firstFreight == bought.freight;
        begins(QString("%1 bought for %2, freight %3").arg(bought.count).arg(bought.price).arg(firstFreight));
        for (const Twin& twin : twins) {
            const int price = bought.price * (twin.hasFreightInPrices ? 100 + freightPercent : 100) / 100;
            she.opens("فاکتور خرید")
                .enters({"301001", "@MaterialCode", twin.item, "@FCount", QString::number(bought.count)});
            she.enters({"@Fi", QString::number(price), "@MaterialCode"});
            if (!twin.hasFreightInPrices && firstFreight != 0) typesFreight(firstFreight);
            saves();
            // Must be read before the other twin is billed, as it is the number of the latest
            // purchase.
            bought.numbers[twin.item] = lastNumber(11);
        }
        m_purchases << bought;
    }

    void carriersSendTheirBills() {
        for (Purchase& bought : m_purchases) {
            // Skips what is right already and marks the rest as done in one go, so a bill is put
            // right only once. By then its goods may have been sold or made into products, whose
            // cost has to follow.
            if (std::exchange(bought.isComplete, true)) continue;
            opens("فاکتور خرید", 11, bought.numbers[twins[0].item]);
            // The whole amount is typed, not the difference, so it has to take the place of a
            // wrong one.
            typesFreight(bought.freight);
            saves();
        }
    }

    // The supplier gives his price back, not what the carrier got.
    void sendsBack() {
        Purchase& bought = m_purchases[dice.below(m_purchases.size())];
        // The stock is asked first: if there are too few, the purchase isn't marked and may still
        // go back another time.
        if (!areThere(2, false) || std::exchange(bought.isBack, true)) return;
        begins(QString("2 of those for %1 go back").arg(bought.price));
        for (const Twin& twin : twins) {
            const QString window = "برگشت از روی فاکتور خرید", number = QString::number(bought.numbers[twin.item]);
            she.opens(window).presses("F3").isIn("").enters({number}).isIn(window).enters({"@FCount", "2"});
            saves();
        }
        // At a price of 200 the first supplier gives back 400 for two pieces and the second 440.
        // The 40 between them stay with the first twin as a cost, and compares() allows for them.
        m_freightOfReturns += 2 * bought.price * freightPercent / 100;
    }

    void makes() {
        if (!areThere(4, false)) return;
        begins("3 made of 4");
        for (const Twin& twin : twins) {
            she.opens("تولید کالا").enters({twin.product, "3", "@MaterialCode", twin.item, "4"});
            saves();
        }
    }

    void moves(const QString& window, const QStringList& party, int count) {
        // Drawn once, before the twins are gone through, so that both move as items or both as
        // products.
        const bool isProduct = dice.percent(30);
        if (!areThere(count, isProduct)) return;
        begins(QString("%1: %2%3").arg(window).arg(count).arg(isProduct ? " products" : ""));
        for (const Twin& twin : twins) {
            she.opens(window).enters(party + QStringList{"@MaterialCode", isProduct ? twin.product : twin.item});
            she.enters({"@FCount", QString::number(count), "@MaterialCode"});
            saves();
        }
    }

    void compares() override {
        QStringList profits;
        she.opens("سود کالاها").isIn("").presses("Ctrl+Enter").isIn("سود کالاها");
        she.looks([&] { profits = rowsOnTop({"MaterialCode", "K1"}).replaceInStrings(",", ""); });
        she.presses("Esc").isInMainWindow();
        const auto costOf = [&](const QString& item) {
            // A row reads like "100001 | 1234" once the commas are out, and what is behind the bar
            // is the cost. An item without a row gives 0.
            return profits.filter(item).value(0).section(" | ", 1).toInt();
        };
        const auto worthOf = [](const QString& item) {
            return GetStockFifoValue(item, session().WorkingDate, chosenPriceKind(), {}).value.toDouble();
        };
        she.looks([&] {
            EXPECT_NEAR(worthOf(twins[0].item), worthOf(twins[1].item), 2);
            EXPECT_NEAR(worthOf(twins[0].product), worthOf(twins[1].product), 2);
            // Without this, two items worth nothing would pass as equal.
            EXPECT_GT(worthOf(twins[0].item), 0);
        });
        // The freight of all returns so far is added, for the costs too run from the first day.
        // The products need no such term: that freight is expected to stay with the item.
        EXPECT_NEAR(costOf(twins[0].item), costOf(twins[1].item) + m_freightOfReturns, 3);
        EXPECT_NEAR(costOf(twins[0].product), costOf(twins[1].product), 3);
        endsIfTheBooksDiffer();
    }

    QList<Purchase> m_purchases;
    int m_day = 0, m_freightOfReturns = 0;
};

class Freight : public testing::TestWithParam<int> {};

// SUITE_FREIGHT_PAPERS and SUITE_FREIGHT_SEED let it go on for longer, and otherwise.
TEST_P(Freight, IsAPartOfWhatGoodsCost) {
    // Both sessions below work in this folder, so the second finds the settings and goods that the
    // first has stored.
    const QTemporaryDir folder;
    Bookkeeper::works({folder.path()}, [](Bookkeeper& she) {
        she.books(QString("Update Dictionary Set DicValue='%1' Where DicName='FiExecute'").arg(GetParam()));
        // With VAT at 0 a bill is goods and freight alone, which the sums of the twins rely on.
        she.books("Update Dictionary Set DicValue='0' Where DicName='VatPercent'");
        she.books("Update Dictionary Set DicValue='yes' Where DicName In ('UseProduction','UseDocumentLinks')");
        she.books(
            "Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('103002','Reza','103'),('301001','Mehr','301')");
        she.books(
            "Insert Into Material (MaterialCode,MaterialName,M1,M3,ParentCode) Values ('100001','wood','kg',900,'10'),"
            "('100002','twin wood','kg',900,'10'),('100011','table','pcs',900,'10'),('100012','twin table','pcs',900,'10')");
    });
    Bookkeeper::works({folder.path()}, [](Bookkeeper& she) {
        Shop(she, unsigned(wanted("SUITE_FREIGHT_SEED", 1))).worksFor(wanted("SUITE_FREIGHT_PAPERS", 4));
    });
}

// The number goes into FiExecute. All three ways of costing start from the same seed.
INSTANTIATE_TEST_SUITE_P(FirstInFirstOut, Freight, testing::Values(0));
INSTANTIATE_TEST_SUITE_P(MovingAverage, Freight, testing::Values(3));
INSTANTIATE_TEST_SUITE_P(LastPurchase, Freight, testing::Values(9));

}  // namespace
