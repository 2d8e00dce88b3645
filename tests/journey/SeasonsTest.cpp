// Seasons of a packhouse by chance, first in first out and at the average. Fruit and boxes come in at 0 or at a guess;
// the fruit is sorted, boxed and made into gift baskets in two stores, some of it is sold or goes back, and what it
// cost is only agreed at the end: invoice by invoice, with discounts and charges, some typed anew behind all that was
// made of it. The test reckons apart what the stock is worth then, what the growers get, and the profit.
#include "driver/ByChance.h"
#include "driver/Screen.h"
#include "driver/Years.h"
#include "posting/costing/StockValue.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"

#include <gtest/gtest.h>
#include <QTemporaryDir>

#include <algorithm>
#include <deque>
#include <map>
#include <span>

namespace {

const QString fruit = "100001", box = "100002", sorted = "100011", boxed = "100012", basket = "100013";
// Materials stand before what is made of them. makesAllOf goes through the goods in this order and
// would reckon with unfinished costs in another.
const QStringList goods{fruit, box, sorted, boxed, basket};
// The value of FiExecute for the moving average. The tests hand the same number to
// opensThePackhouse and to Season, so that the program and the test's own reckoning follow one
// method.
constexpr int movingAverage = 3;

struct Lot {
    double count, price;
};

// What an item's stock consists of.
class Shelf {
public:
    void comes(Lot lot) { m_lots.push_back(lot); }
    // Takes count pieces off the shelf and returns their cost. With 10 at 100 and 30 at 200, 20
    // pieces cost 3500 at the average of 175, but 3000 when the oldest go first. No more may be
    // asked for than is there: an empty shelf has no average and no oldest lot.
    double leaves(double count, bool atAverage) {
        if (atAverage) {
            // Both figures are taken from the old lots before assign replaces them with a single
            // one. The parameter hides the method of the same name, hence this->count().
            const Lot all{this->count() - count, value() / this->count()};
            m_lots.assign(1, all);
            return count * all.price;
        }
        double cost = 0;
        // Counts are floating point, so a remainder below 1e-9 is taken as nothing, here and for
        // the lot below. Otherwise a trace left by rounding could ask for one lot more.
        while (count > 1e-9) {
            Lot& oldest = m_lots.front();
            const double taken = std::min(count, oldest.count);
            cost += taken * oldest.price;
            count -= taken;
            oldest.count -= taken;
            if (oldest.count < 1e-9) m_lots.pop_front();
        }
        return cost;
    }
    // Lowers the last lot at its own price, whichever valuation is chosen. This is right only
    // while nothing else has moved since that purchase, which buys ensures by calling sendsBack at
    // once.
    void goesBack(double count) { m_lots.back().count -= count; }  // of the newest purchase
    double count() const {
        return sum([](const Lot& lot) { return lot.count; });
    }
    double value() const {
        return sum([](const Lot& lot) { return lot.count * lot.price; });
    }

private:
    template <class Part>
    double sum(Part part) const {
        double all = 0;
        for (const Lot& lot : m_lots) all += part(lot);
        return all;
    }
    std::deque<Lot> m_lots;
};

// Types papers into the program by chance and notes each in m_papers, in the order of their days.
// Prices are kept apart in m_purchases, where agreesOnPrice changes them at the end. compares then
// goes through the papers from the start with the agreed prices, as if these had been known all
// along, and holds the result against the books.
class Season : public WorkByChance {
public:
    Season(Bookkeeper& bookkeeper, int valuation, unsigned seed)
        : WorkByChance(bookkeeper, seed), m_isAverage(valuation == movingAverage) {}

    void works(int papers) {
        // Both purchases are needed before the dice decide: makes looks at the last paper, and
        // compares reads a purchase for every paper, even for one that has none of its own.
        buys(fruit);
        buys(box);
        for (int paper = 0; paper < papers; ++paper) {
            // Of ten throws, 0 to 2 buy, 3 to 7 make and 8 or 9 sell. Making and selling write
            // nothing when the store holds too little, so a season can have fewer papers than
            // asked for.
            const int deed = dice.below(10);
            if (deed < 3)
                buys(dice.percent(60) ? fruit : box);
            else if (deed < 8)
                makes();
            else
                sells();
        }
        for (const size_t purchase : pricesInAnyOrder()) agreesOnPrice(purchase);
        compares();
    }

private:
    struct Purchase {
        QString item, store, day;
        int number, count, back = 0;
        double price, discount = 0;
    };
    struct Part {
        QString item;
        int count;
    };
    // Refers to its purchase by index, as m_purchases grows and its elements may move. The amount
    // is the cost of work for goods made, and the proceeds for goods sold.
    struct Paper {
        enum { Bought, WentBack, Made, Sold } what;
        QString day;
        size_t purchase = 0;
        Part product = {};  // or what was sold
        std::vector<Part> materials = {};
        double amount = 0;
    };

    void opensNextDay() {
        ++m_days;
        // Counts 30 days to each month: day 1 is 1405/02/02 and day 30 is 1405/03/01. Day 328 is
        // 1405/12/29, the date for which compares asks the stock's value, so a season must not
        // take longer.
        m_day = QString("1405/%1/%2").arg(2 + m_days / 30, 2, 10, QChar(u'0')).arg(1 + m_days % 30, 2, 10, QChar(u'0'));
        worksOn(m_day);
    }
    void worksOn(const QString& day) {
        she.looks([&] { session().WorkingDate = day; });
    }

    // Serves for a new purchase and for one typed anew. The number is written back into the
    // purchase, because agreesOnPrice and sendsBack find the invoice by it.
    void types(Purchase& purchase) {
        she.opens("Purchase invoice")
            .enters({"301001", "@MaterialCode", purchase.item, "@AnbarColCode", purchase.store});
        she.enters(
            {"@FCount", QString::number(purchase.count), "@Fi", QString::number(purchase.price), "@MaterialCode"});
        if (purchase.discount > 0) she.presses("F8").enters({QString::number(purchase.discount)});
        leaves();
        // Asked for only after the invoice was left, when it is the last one in the books.
        purchase.number = lastNumber(11);
        says(QString("%1: %2 x %3 come into %4 at %5 (number %6)")
                 .arg(purchase.day)
                 .arg(purchase.count)
                 .arg(purchase.item, purchase.store)
                 .arg(purchase.price)
                 .arg(purchase.number));
    }

    void buys(const QString& item) {
        opensNextDay();
        // The count is a multiple of ten from 40 to 300, so that sendsBack can take whole tenths.
        // Half of the prices are 0, the others a guess from 100 to 900.
        Purchase bought{.item = item,
                        .store = dice.oneOf<QString>({"101", "102"}),
                        .day = m_day,
                        .number = 0,
                        .count = 10 * dice.between(4, 30),
                        .price = dice.percent(50) ? 0.0 : 100.0 * dice.between(1, 9)};
        types(bought);
        m_held[{bought.store, item}] += bought.count;
        // The size is the index that the purchase gets in the next line, so the paper has to be
        // noted first.
        m_papers.push_back({.what = Paper::Bought, .day = m_day, .purchase = m_purchases.size()});
        m_purchases.push_back(bought);
        if (dice.percent(20)) sendsBack();
    }

    // A part of what has just come.
    void sendsBack() {
        opensNextDay();
        Purchase& bought = m_purchases.back();
        // One to four tenths: of 120 pieces, 12, 24, 36 or 48. The lot on the shelf therefore
        // cannot fall below zero.
        bought.back = bought.count / 10 * dice.between(1, 4);
        she.opens("Return of a purchase").presses("F3").isIn("").enters({QString::number(bought.number)});
        she.isIn("Return of a purchase").enters({"@FCount", QString::number(bought.back)});
        leaves();
        says(QString("%1: %2 of them go back").arg(m_day).arg(bought.back));
        // Reckoned now, at the price of the day, since agreesOnPrice will overwrite it.
        m_returned += bought.back * bought.price;  // the return itself keeps what it says
        m_held[{bought.store, bought.item}] -= bought.back;
        m_papers.push_back({.what = Paper::WentBack, .day = m_day, .purchase = m_purchases.size() - 1});
    }

    // Several things on one day, also of what was made that day.
    void makes() {
        static const std::map<QString, QStringList> recipes{
            {sorted, {fruit}}, {boxed, {sorted, box}}, {basket, {boxed, sorted, box}}};
        const QString product = dice.oneOf<QString>({sorted, sorted, boxed, boxed, basket}),
                      store = dice.oneOf<QString>({"101", "102"});
        std::vector<Part> materials;
        for (const QString& item : recipes.at(product)) {
            // Only what lies in the chosen store can be used. If one material is short, nothing
            // has been typed or noted yet, and the deed is dropped.
            const int there = m_held[{store, item}];
            if (there < 4) return;
            // Fruit may be used up, of the other goods at most a third goes into one paper: of 100
            // boxes 33.
            materials.push_back({item, dice.between(1, std::max(1, there / (item == fruit ? 1 : 3)))});
        }
        // Only goods made can share a day, and only with others made just before. compares relies
        // on it: it takes all papers of a day for one kind.
        if (m_papers.back().what != Paper::Made || dice.percent(60)) opensNextDay();
        // Between half and all of the first material's count, rounded down: 30 at seven tenths
        // give 21. At least 1 is made, as makesAllOf divides by it.
        const int count = std::max(1, materials[0].count * dice.between(5, 10) / 10), work = 10 * dice.below(20);
        she.opens("Make goods").presses("Up").enters({store});
        she.enters({product, QString::number(count)});
        for (const Part& material : materials) {
            she.enters({"@MaterialCode", material.item, "@AnbarColCode", store});
            she.enters({"@FCount", QString::number(material.count), "@MaterialCode"});
            m_held[{store, material.item}] -= material.count;
        }
        she.clicks("Master.H0").enters({QString::number(work)});
        leaves();
        QStringList used;
        for (const Part& material : materials) used << QString("%1 x %2").arg(material.count).arg(material.item);
        says(QString("%1: %2 x %3 are made of %4 and work for %5 in %6")
                 .arg(m_day)
                 .arg(count)
                 .arg(product, used.join(", "))
                 .arg(work)
                 .arg(store));
        m_held[{store, product}] += count;
        m_papers.push_back({.what = Paper::Made,
                            .day = m_day,
                            .product = {product, count},
                            .materials = materials,
                            .amount = double(work)});
    }

    void sells() {
        const QString item = dice.oneOf(goods), store = dice.oneOf<QString>({"101", "102"});
        const int there = m_held[{store, item}];
        // With at least 2 there, half of them is at least 1, and the dice have a valid range.
        if (there < 2) return;
        opensNextDay();
        const int count = dice.between(1, there / 2);
        she.opens("Sale invoice").enters({"103002", "@MaterialCode", item, "@AnbarColCode", store});
        she.enters({"@FCount", QString::number(count), "@Fi", "5000", "@MaterialCode"});
        leaves();
        says(QString("%1: %2 x %3 are sold in %4").arg(m_day).arg(count).arg(item, store));
        m_held[{store, item}] -= count;
        m_papers.push_back({.what = Paper::Sold, .day = m_day, .product = {item, count}, .amount = 5000.0 * count});
    }

    QList<size_t> pricesInAnyOrder() {
        QList<size_t> all;
        for (size_t purchase = 0; purchase < m_purchases.size(); ++purchase) all << purchase;
        return dice.shuffled(all);
    }

    void agreesOnPrice(size_t index) {
        Purchase& purchase = m_purchases[index];
        purchase.price = 50.0 * dice.between(10, 60);
        // The discount is for the whole invoice and comes to 10 to 50 a piece. With a price of at
        // least 500, what remains is always above zero.
        if (dice.percent(30)) purchase.discount = 10.0 * purchase.count * dice.between(1, 5);
        opens("Purchase invoice", 11, purchase.number);
        // An invoice with a return stays, because the return was drawn from it by its number.
        const bool isTypedAnew = purchase.back == 0 && dice.percent(30);
        if (isTypedAnew) {
            she.presses("Shift+Del").reads("Delete this document").presses("Y");
            saysYesIfAsked();
            she.isIn("Purchase invoice").presses("Esc").isInMainWindow();
            // The new invoice must bear the old day, or it would no longer stand where m_papers
            // has it. Price and discount were set above, so types enters them at once.
            worksOn(purchase.day);
            types(purchase);
            return;
        }
        she.enters({"@MaterialCode", "@Fi", QString::number(purchase.price)});
        if (purchase.discount > 0) she.presses("F8").enters({QString::number(purchase.discount)});
        she.presses("Ctrl+S");
        saysYesIfAsked();
        she.presses("Esc").isInMainWindow();
        says(QString("number %1 costs %2 less %3").arg(purchase.number).arg(purchase.price).arg(purchase.discount));
    }

    // Goods that were used already are missing for a while, and a return has the former amount.
    void saysYesIfAsked() {
        QString question;
        she.looks([&] { question = wordsIn(topWindow()); });
        if (question.contains(u'?')) she.reads("?").presses("Y");
    }

    // What is made on a day comes before any of it leaves: who uses it then takes from all of it.
    void makesAllOf(std::span<const Paper> papers, std::map<QString, Shelf>& shelves) const {
        std::vector<double> costs;
        // Each paper's cost begins with its work, and the materials are added below as their turn
        // comes.
        for (const Paper& paper : papers) costs.push_back(paper.amount);
        for (const QString& item : goods) {  // materials before what is made of them
            // When an item's turn comes, all its materials have had theirs, so its cost is
            // complete. Fruit for 2000 and work of 100 make 14 sorted at 150 each. All lots of the
            // item arrive before the second loop takes any, even if the paper that uses them was
            // typed first.
            for (size_t index = 0; index < papers.size(); ++index)
                if (const Part& made = papers[index].product; made.item == item)
                    shelves[item].comes({double(made.count), costs[index] / made.count});
            for (size_t index = 0; index < papers.size(); ++index)
                for (const Part& material : papers[index].materials)
                    if (material.item == item) costs[index] += shelves[item].leaves(material.count, m_isAverage);
        }
    }

    // Shelves are kept by item alone, both stores together, unlike m_held, which only decides what
    // can be typed.
    void compares() override {
        std::map<QString, Shelf> shelves;
        double bought = 0, soldFor = 0;
        for (size_t first = 0, next; first < m_papers.size(); first = next) {
            const Paper& paper = m_papers[first];
            // Finds the end of the day. Only goods made can have more than one paper in it, so the
            // other kinds need to look at the first alone.
            for (next = first + 1; next < m_papers.size() && m_papers[next].day == paper.day;) ++next;
            const Purchase& purchase = m_purchases[paper.purchase];
            // Spreads the discount over the pieces: 200 at 1000 less 6000 cost 970 each. For goods
            // made or sold this reads the first purchase and is not used.
            const double price = purchase.price - purchase.discount / purchase.count;
            if (paper.what == Paper::Made) {
                makesAllOf(std::span(m_papers).subspan(first, next - first), shelves);
            } else if (paper.what == Paper::Bought) {
                shelves[purchase.item].comes({double(purchase.count), price});
                bought += purchase.count * price;
            } else if (paper.what == Paper::WentBack) {
                shelves[purchase.item].goesBack(purchase.back);
            } else {
                shelves[paper.product.item].leaves(paper.product.count, m_isAverage);
                soldFor += paper.amount;
            }
        }
        double stock = 0;
        for (const QString& item : goods) {
            StockValue value;
            she.looks([&] { value = GetStockFifoValue(item, "1405/12/29", chosenPriceKind(), {}); });
            EXPECT_NEAR(value.count.toDouble(), shelves[item].count(), 0.001) << item.toStdString();
            EXPECT_NEAR(value.value.toDouble(), shelves[item].value(), 5) << item.toStdString();
            stock += shelves[item].value();
        }
        // Credit less debit is what the grower is still owed: purchases at the agreed prices, less
        // returns at the price they were typed with.
        EXPECT_NEAR(she.books("Select Sum(Bestankar-Bedehkar) From Documents Where SubjectCode='301001'")[0].toDouble(),
                    bought - m_returned, 1);
        // Sales and remaining stock, less net purchases: 1500 sold, 300 left and 1000 bought give
        // 800.
        EXPECT_NEAR(profit(), soldFor + stock - (bought - m_returned), 20);
        endsIfTheBooksDiffer();
    }

    double profit() {
        constexpr int netProfit = 18;
        QStringList rows;
        she.opens("Profit and loss").isIn("").presses("Ctrl+Enter").isIn("Profit and loss");
        she.looks([&] { rows = rowsOnTop({"Line", "Mondeh"}); });
        she.presses("Esc").isInMainWindow();
        for (const QString& row : rows)
            if (row.startsWith(QString::number(netProfit) + " | "))
                return amountOrZero(row.section(" | ", 1)).toDouble();
        return 0;
    }

    const bool m_isAverage;
    double m_returned = 0;
    int m_days = 0;
    QString m_day;
    std::vector<Purchase> m_purchases;
    std::vector<Paper> m_papers;
    std::map<std::pair<QString, QString>, int> m_held;
};

void opensThePackhouse(Bookkeeper& she, int valuation) {
    // Run in a call of works before the season's own, so that the program starts there with these
    // options. A VatPercent of 0 keeps tax out of the sums that compares expects.
    she.isInMainWindow().books(QString("Update Dictionary Set DicValue='%1' Where DicName='FiExecute'").arg(valuation));
    she.books(
        "Update Dictionary Set DicValue='yes' Where DicName In ('UseProduction','MultiAnbar','UseDocumentLinks') "
        "Update Dictionary Set DicValue='0' Where DicName='VatPercent' "
        "Insert Into AnbarCol (AnbarColCode,AnbarColName) Values ('102','cold store') "
        "Insert Into Material (MaterialCode,MaterialName,M1,M2,M3,ParentCode) Values ('100001','fruit','kg',0,0,'10'),"
        "('100002','box','pcs',0,0,'10'),('100011','first quality','kg',0,0,'10'),('100012','boxed fruit','pcs',0,0,'10'),"
        "('100013','gift basket','pcs',0,0,'10') "
        "Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('103002','Reza','103'),('301001','Karimi','301')");
}

class Seasons : public testing::TestWithParam<int> {};

// SUITE_SEASON_PAPERS and SUITE_SEASON_SEED let it go on for longer, and otherwise.
TEST_P(Seasons, CostInTheEndWhatWasAgreedThen) {
    const QTemporaryDir folder;
    const Workplace place{.folder = folder.path(), .language = 2};
    Bookkeeper::works(place, [](Bookkeeper& she) { opensThePackhouse(she, GetParam()); });
    Bookkeeper::works(place, [](Bookkeeper& she) {
        Season season(she, GetParam(), unsigned(wanted("SUITE_SEASON_SEED", 1)));
        season.works(wanted("SUITE_SEASON_PAPERS", 20));
    });
}

// What the new year took over gets its price in the old one, and some of it is boxed already.
TEST(SeasonOverNewYear, CostsWhatWasAgreedBehindIt) {
    const QTemporaryDir folder;
    Bookkeeper::works({folder.path()}, [](Bookkeeper& she) { opensThePackhouse(she, 0); });
    Bookkeeper::works({folder.path()}, [](Bookkeeper& she) {
        she.opens("فاکتور خرید").enters({"301001", "@MaterialCode", fruit, "@FCount", "100", "@Fi", "10"});
        she.enters({"@MaterialCode"}).presses("Ctrl+S Esc").isInMainWindow();
        carriesOver(she).reads("1406").presses("Enter");
        changesTo(she, "1406");
        she.opens("تولید کالا").enters({sorted, "50", "@MaterialCode", fruit, "@FCount", "100"});
        she.enters({"@MaterialCode"}).presses("Ctrl+S Esc").isInMainWindow();
        changesTo(she, "1405");
        she.opens("فاکتور خرید").presses("Ctrl+End").enters({"@MaterialCode", "@Fi", "30"}).presses("Ctrl+S Esc");
        // The old year's price was changed from 10 to 30 after 1406 had begun, and only this
        // second carrying over brings it there.
        carriesOverAgain(she.isInMainWindow()).reads("1406").presses("Enter");
        changesTo(she, "1406");
        // All 100 fruit went into the 50 sorted, so the material costs 100 x 30 = 3000, where the
        // first price would have left 1000.
        EXPECT_EQ(she.books("Select Price From FactorRow Where AType=113"), QStringList{"3000"});
    });
}

INSTANTIATE_TEST_SUITE_P(FirstInFirstOut, Seasons, testing::Values(0));
INSTANTIATE_TEST_SUITE_P(MovingAverage, Seasons, testing::Values(movingAverage));

}  // namespace
