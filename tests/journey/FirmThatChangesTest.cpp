// A shop begins in the middle of a year, opens a second one, and closes it again in the next year, when some of its
// goods are still there. What it buys, sells and moves meanwhile, by chance, must be in the books, also once papers of
// former times are corrected.
#include "driver/ByChance.h"
#include "driver/Years.h"
#include "shell/company/Companies.h"

#include <gtest/gtest.h>
#include <QTemporaryDir>

#include <map>

namespace {

// The number is known only after the paper is saved, and corrects() needs it to open the sale
// again.
struct Sale {
    int number;
    QString customer, item, store;
    int count;
};

// Must equal the M3 of the goods that the test inserts: sells() types no price, so the program's
// own has to lead to the same amounts.
const std::map<QString, int> prices{{"100001", 900}, {"100002", 250}};
const QString shop = "101", secondShop = "102";

// What the books of one year should say, kept apart from the program. Customers' keys are codes
// such as "103002", goods have item and store, "100001 101".
struct Year {
    std::map<QString, int> opening = {}, others = {};  // by customer, by item and store; others: what sales don't tell
    QList<Sale> sales = {};

    // Worked out anew from the sales at each call, so correcting a sale needs no more than its new
    // count. From 500 of "100001 101", a sale of 3 to 103002 leaves 497 there and adds 2700 to the
    // customer.
    std::map<QString, int> sums() const {
        std::map<QString, int> sums = opening;
        for (const auto& [what, amount] : others) sums[what] += amount;
        for (const Sale& sale : sales) {
            sums[sale.customer] += sale.count * prices.at(sale.item);
            sums[sale.item + ' ' + sale.store] -= sale.count;
        }
        return sums;
    }
};

// Does a paper in the program and notes the same in the Year, which it only refers to. Several
// firms can thus carry on one year in turn, and correct each other's sales.
class Firm : public WorkByChance {
public:
    Firm(Bookkeeper& bookkeeper, unsigned seed, Year& year, bool hasSecondShop)
        : WorkByChance(bookkeeper, seed), m_year(year), m_hasSecondShop(hasSecondShop) {}

    void works(int papers) {
        doesAndCompares(papers, [&] {
            const int chance = dice.below(10);
            // Of ten chances, two buy, three sell, three correct and two move goods or take cash.
            // While there are no sales, every chance from 2 up sells, so corrects() never picks
            // from an empty list.
            if (chance < 2)
                buys();
            else if (chance < 5 || m_year.sales.isEmpty())
                sells();
            else if (chance < 8)
                corrects();
            else if (m_hasSecondShop)
                moves();
            else
                takesCash();
        });
    }

    void compares() override {
        std::map<QString, int> found;
        for (
            const QString& row : she.books(
                "Select SubjectCode,Cast(Sum(Bedehkar-Bestankar) As int) From Documents Where SubjectCode Like "
                "'103%' Group By SubjectCode Union All Select MaterialCode+' '+AnbarColCode,"
                "Cast(Sum(FCountSign) As int) From FactorRow Where MaterialCode<>'' Group By MaterialCode,AnbarColCode"))
            found[row.section(" | ", 0, 0)] = row.section(" | ", 1).toInt();
        // The exchange sets each sum that was expected to 0 in found, so whatever is left there
        // was not expected. A key that the books lack is read as 0, which suits goods and
        // customers whose sum is 0.
        for (const auto& [what, sum] : m_year.sums()) EXPECT_EQ(std::exchange(found[what], 0), sum) << qPrintable(what);
        for (const auto& [what, sum] : found) EXPECT_EQ(sum, 0) << qPrintable(what);
        endsIfTheBooksDiffer();
    }

    // All goods go, also those that were left in the second shop.
    void ends() {
        for (const auto& [item, price] : prices) {
            const std::map<QString, int> left = m_year.sums();
            // The whole rest is sold from the first shop, whatever the store it lies in. With 300
            // in 101 and 200 in 102, the sale is of 500 and leaves -200 and 200, together nothing.
            // Both keys must exist, or at() throws.
            Sale sale{0, customer(), item, shop, left.at(item + " 101") + left.at(item + " 102")};
            she.opens("فاکتور فروش")
                .enters({sale.customer, "@MaterialCode", item, "@FCount", QString::number(sale.count)});
            leaves();
            m_year.sales << sale;
            compares();
        }
    }

private:
    QString customer() { return dice.oneOf<QString>({"103002", "103003"}); }
    QString item() { return dice.oneOf<QString>({"100001", "100002"}); }
    // Without a second shop no dice are thrown, and the goods belong to 101.
    QString store() { return m_hasSecondShop && dice.percent(50) ? secondShop : shop; }

    void types(const QString& item, const QString& store, int count) {
        she.enters({"@MaterialCode", item});
        // The store is typed only while there are two. Otherwise the Year expects the paper in
        // 101.
        if (m_hasSecondShop) she.enters({"@AnbarColCode", store});
        she.enters({"@FCount", QString::number(count)});
    }

    void buys() {
        const QString bought = item(), into = store();
        const int count = dice.between(20, 60);
        she.opens("فاکتور خرید").enters({"301001"});
        types(bought, into, count);
        she.enters({"@Fi", "100"});
        leaves();
        // The supplier's account isn't among those compared, so only the goods are noted.
        m_year.others[bought + ' ' + into] += count;
        says(QString("bought %1 of %2 into %3").arg(count).arg(bought, into));
    }

    void sells() {
        // Values in braces are evaluated from left to right, so the same seed gives the same sale.
        Sale sale{0, customer(), item(), store(), dice.between(1, 5)};
        she.opens("فاکتور فروش").enters({sale.customer});
        types(sale.item, sale.store, sale.count);
        leaves();
        sale.number = lastNumber(9);
        m_year.sales << sale;
        says(QString("sale %1: %2 of %3 from %4").arg(sale.number).arg(sale.count).arg(sale.item, sale.store));
    }

    void corrects() {
        // A reference, so that the new count lands in the Year itself.
        Sale& sale = m_year.sales[dice.below(m_year.sales.size())];
        sale.count = dice.between(1, 5);
        opens("فاکتور فروش", 9, sale.number);
        she.enters({"@FCount", QString::number(sale.count)});
        leaves();
        says(QString("sale %1 is of %2").arg(sale.number).arg(sale.count));
    }

    void moves() {
        const QString moved = item(), from = store(), to = from == shop ? secondShop : shop;
        const int count = dice.between(1, 9);
        she.opens("انتقال بین انبارها").enters({"@Master.F1", from, "@Master.F3", to, "@MaterialCode", moved});
        she.enters({"@FCount", QString::number(count)});
        leaves();
        // Both sides are noted, since the stores are compared one by one.
        m_year.others[moved + ' ' + from] -= count;
        m_year.others[moved + ' ' + to] += count;
        says(QString("moved %1 of %2 from %3").arg(count).arg(moved, from));
    }

    void takesCash() {
        const QString from = customer();
        she.opens("دریافت نقد").enters({from, "@Price", "300"});
        leaves();
        // The balance may fall below 0. It is compared with its sign.
        m_year.others[from] -= 300;
        says("cash of " + from);
    }

    Year& m_year;
    const bool m_hasSecondShop;
};

// Writes straight into the table, so the running program must begin a new session or change the
// year before it counts on the value.
void has(Bookkeeper& she, const char* option, const char* value) {
    she.books(QString("Update Dictionary Set DicValue='%1' Where DicName='%2'").arg(value, option));
}

TEST(FirmThatChanges, OpensASecondShopAndClosesIt) {
    // Each firm gets the seed plus a number of its own, so their papers differ and yet can be
    // repeated.
    const unsigned seed = unsigned(wanted("SUITE_FIRM_SEED", 1));
    const int papers = wanted("SUITE_FIRM_PAPERS", 8);
    const QTemporaryDir folder;
    // The books of 1405 and of 1406.
    Year last, now;
    Bookkeeper::works({folder.path()}, [&](Bookkeeper& she) {
        she.isInMainWindow().looks([] { workOn("1405/07/01"); });
        she.books(
            "Insert Into Material (MaterialCode,MaterialName,M3,ParentCode) Values ('100001','Pen',900,'10'),('100002','Ink',250,'10')"
            "Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('103002','Reza','103'),('103003','Mina','103'),('301001','Mehr','301')");
        she.opens("موجودی اول دوره").enters({"100001", "500", "700", "@MaterialCode", "100002", "500", "100"});
        she.presses("Ctrl+S Esc").isInMainWindow();
        last.opening = {{"100001 101", 500}, {"100002 101", 500}};
        Firm(she, seed, last, false).works(papers);
        has(she, "MultiAnbar", "yes");
        she.books("Insert Into AnbarCol (AnbarColCode,AnbarColName) Values ('102','شعبه')");
    });
    Bookkeeper::works({folder.path()}, [&](Bookkeeper& she) {
        she.isInMainWindow().looks([] { workOn("1405/08/01"); });
        she.opens("انتقال بین انبارها").enters({"@Master.F1", "101", "@Master.F3", "102"});
        for (const char* item : {"100001", "100002"}) she.enters({"@MaterialCode", item, "@FCount", "200"});
        she.presses("Ctrl+S Esc").isInMainWindow();
        for (const char* item : {"100001", "100002"}) {
            // This transfer was made by hand and not by moves(), so the opening takes it in.
            last.opening[QString(item) + " 101"] -= 200;
            last.opening[QString(item) + " 102"] += 200;
        }
        Firm(she, seed + 1, last, true).works(papers);
        carriesOver(she).reads("1406").presses("Enter");
        // The new year should begin with all sums of the old one, customers' balances as well as
        // goods by store.
        now.opening = last.sums();
        changesTo(she, "1406");
        Firm(she, seed + 2, now, true).works(papers);
        has(she, "MultiAnbar", "no");
    });
    Bookkeeper::works({folder.path()}, [&](Bookkeeper& she) {
        startsIn(she, "1406");
        // The second shop is closed from here on, but its goods still count under their own keys.
        Firm(she, seed + 3, now, false).works(papers);
        changesTo(she, "1405");
        has(she, "MultiAnbar", "no");
        changesTo(she, "1405");  // which reads it
        // More papers in 1405, among them corrections of old sales, make the opening of 1406
        // outdated until it is carried over again.
        Firm(she, seed + 4, last, false).works(papers);
        carriesOverAgain(she).reads("1406").presses("Enter");
        changesTo(she, "1406");
        // Only the opening is replaced. The sales and other papers of 1406 stay and count on top
        // of it.
        now.opening = last.sums();
        Firm(she, seed + 5, now, false).works(papers);
        Firm(she, seed + 6, now, false).ends();
    });
}

}  // namespace
