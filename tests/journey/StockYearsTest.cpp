// Random months of a shop that buys, sells, makes, counts and moves goods, with each valuation of its stock. What a
// document says that goods cost is what their value loses or gains by it; profit and loss, profit by item, the stock's
// value and what the next year opens with tell the same.
#include "actions/library/books/BookFaults.h"
#include "driver/Bookkeeper.h"
#include "driver/Screen.h"
#include "driver/Years.h"
#include "monkey/Dice.h"
#include "posting/costing/StockValue.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"

#include <gtest/gtest.h>
#include <QTemporaryDir>

#include <map>

namespace {

const QStringList materials{"100001", "100002", "100003"}, products{"100011", "100012"};
const QStringList goods = materials + products;

void hasGoodsAndRecipes(Bookkeeper& she, int valuation) {
    she.books(QString("Update Dictionary Set DicValue='%1' Where DicName='FiExecute'").arg(valuation));
    she.books(
        "Update Dictionary Set DicValue='yes' Where DicName In ('UseProduction','UseStockCount','MultiAnbar','LimitFroosh')");
    she.books("Insert Into AnbarCol (AnbarColCode,AnbarColName) Values ('102','depot')");
    she.books(
        "Insert Into Material (MaterialCode,MaterialName,M1,M2,M3,ParentCode) Values ('100001','wood','kg',0,90,'10'),"
        "('100002','iron','kg',0,90,'10'),('100003','glue','kg',0,90,'10'),('100011','table','pcs',0,900,'10'),"
        "('100012','chair','pcs',0,900,'10')");
    she.books(
        "Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('103002','Reza','103'),('301001','Mehr','301')");
    she.books(
        "Insert Into Analyze (SanadYear,FactorNum,MahsoulCode,MahsoulName,MaterialCode,MaterialName,FCount) Values "
        "(1405,0,'100011','table','100001','wood',3),(1405,0,'100011','table','100002','iron',1.5),"
        "(1405,0,'100012','chair','100001','wood',1),(1405,0,'100012','chair','100003','glue',0.25)");
}

std::map<QString, Amount> valuesAt(const QString& day) {
    std::map<QString, Amount> values;
    for (const QString& item : goods) values[item] = GetStockFifoValue(item, day, chosenPriceKind(), {}).value;
    return values;
}

class Shop {
public:
    Shop(Bookkeeper& bookkeeper, int valuation, unsigned seed)
        : she(bookkeeper), m_valuation(valuation), m_dice(seed) {}

    void worksFor(int papers, int year) {
        m_year = year;
        for (const QString& item : materials) trades("فاکتور خرید", "301001", item, "40", "70");
        // Else a month can pass without a profit to list.
        trades("فاکتور فروش", "103002", materials.first(), "1", "900");
        for (int paper = 0; paper < papers; ++paper) {
            const QString day = QString("%1/01/%2").arg(m_year).arg(m_dice.between(5, 28), 2, 10, QChar(u'0'));
            she.looks([&] { session().WorkingDate = day; });
            m_day = day;
            m_window.clear();
            const auto before = valuesNow();
            writes();
            if (!m_window.isEmpty() && m_dice.percent(20)) regrets(before);
        }
    }

    // Of the whole year, in the windows.
    void comparesReports() {
        const Amount value = totalOf("ارزش موجودی", "Arzesh"), profit = totalOf("سود کالاها", "S1");
        const std::map<int, Amount> lines = profitAndLoss();
        SCOPED_TRACE(m_listed.join(u'\n').toStdString());
        expectNear(-lines.at(closingStock), value, "closing stock");
        expectNear(lines.at(grossProfit), profit, "gross profit");
        m_closing = value;
    }

    void seesTheOldYearsStock() { expectNear(profitAndLoss().at(openingStock), m_closing, "opening stock"); }

private:
    enum Line { openingStock = 5, closingStock = 11, grossProfit = 13 };

    static void expectNear(Amount one, Amount other, const char* what) {
        EXPECT_NEAR(one.toDouble(), other.toDouble(), 5) << what;
    }

    std::map<int, Amount> profitAndLoss() {
        QStringList rows;
        she.opens("سود و زیان").isIn("").presses("Ctrl+Enter").isIn("سود و زیان").looks([&] {
            rows = rowsOnTop({"Line", "Mondeh"});
        });
        she.presses("Esc").isInMainWindow();
        std::map<int, Amount> lines;
        for (const QString& row : rows) lines[row.section(" | ", 0, 0).toInt()] = amountOrZero(row.section(" | ", 1));
        return lines;
    }

    Amount totalOf(const QString& list, const QString& column) {
        she.opens(list).isIn("").presses("Ctrl+Enter").isIn(list).looks([&] {
            m_listed = rowsOnTop({"MaterialCode", column});
        });
        she.presses("Esc").isInMainWindow();
        Amount total;
        for (const QString& row : m_listed) total += amountOrZero(row.section(" | ", 1));
        return total;
    }

    void writes() {
        const QString item = m_dice.oneOf(materials), any = m_dice.oneOf(goods);
        const QString few = m_dice.oneOf<QString>({"1", "2.5", "7"}),
                      many = m_dice.oneOf<QString>({"10", "33.3", "60"}),
                      cost = m_dice.oneOf<QString>({"60", "75", "100.5", "300"});
        const int kind = m_dice.below(9);
        if (kind < 2) return trades("فاکتور خرید", "301001", item, many, cost);
        // Of goods that never came nobody knows the cost, and a list of profits leaves them out.
        if (kind == 2 && cameBefore(any)) return trades("برگشت از فروش", "103002", any, few, "900");
        if (kind == 3 && cameBefore(any)) return counts(any, few);
        if (kind > 6) return makes(m_dice.oneOf(products), few);
        const bool areThere = held(kind == 4 ? any : item, "9", "101") >= amountOrZero(few);
        if (!areThere) return;  // else the window asks
        if (kind == 4) return trades("فاکتور فروش", "103002", any, few, "900");
        if (kind == 5) return trades("برگشت از خرید", "301001", item, few, cost);
        moves(item, few);
    }

    // A paper that was entered by mistake leaves nothing behind.
    void regrets(const std::map<QString, Amount>& before) {
        SCOPED_TRACE((m_day + u' ' + m_window).toStdString());
        she.opens(m_window).presses("Ctrl+End Shift+Del").reads("حذف").presses("Y").isIn(m_window).presses("Esc");
        she.isInMainWindow();
        EXPECT_EQ(valuesNow(), before);
    }

    bool cameBefore(const QString& item) {
        return she.books(QString("Select Count(*) From FactorRow Where AType In (11,14,113) And MaterialCode='%1' And "
                                 "FactorDate<='%2'")
                             .arg(item, m_day))[0] != "0";
    }

    // What is sold or comes back on the same day does so behind the productions and counts, at another cost then.
    bool othersFollow() {
        return she.books("Select Count(*) From FactorRow Where AType In (9,10,12) And FactorDate='" + m_day + "'")[0] !=
               "0";
    }

    Amount held(const QString& item, const QString& until = "9", const QString& store = "%") {
        return amountOrZero(
            she.books(QString("Select IsNull(Sum(FCountSign),0) From FactorRow Where MaterialCode='%1' And "
                              "FactorDate<='%2' And AnbarColCode Like '%3'")
                          .arg(item, until, store))[0]);
    }

    Bookkeeper& begins(const QString& window) { return she.opens(m_window = window); }
    void leaves() { she.presses("Ctrl+S Esc").isInMainWindow(); }

    void trades(const QString& entry, const QString& party, const QString& item, const QString& count,
                const QString& price) {
        begins(entry).enters({party, "@MaterialCode", item, "@FCount", count, "@Fi", price, "@MaterialCode"});
        leaves();
    }

    void moves(const QString& item, const QString& count) {
        const auto before = valuesNow();
        begins("انتقال بین انبارها").enters({"101", "102", "@MaterialCode", item, "@FCount", count, "@MaterialCode"});
        leaves();
        EXPECT_EQ(valuesNow(), before);
    }

    // A few more than the books have, or less.
    void counts(const QString& item, const QString& few) {
        const auto before = valuesNow();
        const Amount difference = m_dice.percent(50) ? amountOrZero(few) : -amountOrZero(few);
        begins("انبارگردانی").enters({"@MaterialCode", item, "@Eini"});
        she.enters({std::max(held(item, m_day, "101") + difference, Amount()).text()});
        leaves();
        const Amount missing =
            amountOrZero(she.books("Select IsNull(Sum(Price),0) From FactorRow Where AType=123 And FactorId=(Select "
                                   "Max(FactorId) From Factor)")[0]);
        if (!missing.isZero() && !othersFollow())
            expectNear(before.at(item) - valuesNow()[item], missing, "missing goods");
    }

    // The materials' value goes into the product; at the last price that may change what is there of it already.
    void makes(const QString& product, const QString& count) {
        for (const QString& need :
             she.books("Select MaterialCode,FCount From Analyze Where FactorNum=0 And MahsoulCode='" + product + "'"))
            if (held(need.section(" | ", 0, 0), "9", "101") <
                amountOrZero(need.section(" | ", 1)) * amountOrZero(count))
                return;
        SCOPED_TRACE((m_day + u' ' + product + u' ' + count).toStdString());
        const auto before = valuesNow();
        // Its first arrival prices what was sold or found before.
        const bool isFirst = !held(product, m_day).isZero() && before.at(product) <= Amount();
        she.chooses("تولید کالا").isIn("تولید").enters({product, count}).presses("F3");
        leaves();
        const auto after = valuesNow();
        Amount lost;
        bool isOwed = false;
        for (const QString& item : materials) {
            lost += before.at(item) - after.at(item);
            isOwed |= held(item, m_day) < Amount();
        }
        const QString cost = "Select SumFactor From Factor Where FactorId=(Select Max(FactorId) From Factor)";
        const bool isLast = !othersFollow();
        // The average of what hasn't come yet isn't known on that day.
        if (isLast && (m_valuation != 3 || !isOwed)) expectNear(lost, amountOrZero(she.books(cost)[0]), "materials");
        if (m_valuation != 9 && !isFirst && !isOwed && isLast)
            expectNear(after.at(product) - before.at(product), lost, "product");
        she.chooses("تولید کالا").isIn("تولید").presses("Ctrl+End");
        leaves();
        EXPECT_EQ(valuesNow(), after) << "saved untouched";
    }

    std::map<QString, Amount> valuesNow() {
        std::map<QString, Amount> values;
        she.looks([&] { values = valuesAt(m_day); });
        return values;
    }

    Bookkeeper& she;
    const int m_valuation;
    Dice m_dice;
    int m_year = 0;
    QString m_day, m_window;  // of the paper that was written last
    QStringList m_listed;
    Amount m_closing;  // of the year before
};

class StockYears : public testing::TestWithParam<int> {};

// SUITE_STOCK_PAPERS and SUITE_STOCK_SEED let it go on for longer, and otherwise.
TEST_P(StockYears, TellTheSameOfTheStockEverywhere) {
    const int papers = std::max(qEnvironmentVariableIntValue("SUITE_STOCK_PAPERS"), 10),
              seed = std::max(qEnvironmentVariableIntValue("SUITE_STOCK_SEED"), 1);
    const QTemporaryDir folder;
    Bookkeeper::works({folder.path()}, [](Bookkeeper& she) { hasGoodsAndRecipes(she, GetParam()); });
    Bookkeeper::works({folder.path()}, [&](Bookkeeper& she) {
        Shop shop(she, GetParam(), unsigned(seed));
        for (int year = 1405; year < 1407; ++year) {
            shop.worksFor(papers, year);
            shop.comparesReports();
            const QString next = QString::number(year + 1);
            carriesOver(she).reads(next).presses("Enter");
            changesTo(she, next);
            shop.seesTheOldYearsStock();
        }
        she.looks([] { EXPECT_EQ(bookFaults(), QStringList()); });
    });
}

INSTANTIATE_TEST_SUITE_P(FirstInFirstOut, StockYears, testing::Values(0));
INSTANTIATE_TEST_SUITE_P(MovingAverage, StockYears, testing::Values(3));
INSTANTIATE_TEST_SUITE_P(LastPurchase, StockYears, testing::Values(9));

}  // namespace
