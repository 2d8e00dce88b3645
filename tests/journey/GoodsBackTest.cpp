// Goods that come back, by chance: shops and suppliers are billed at changing prices, with free pieces, a second price,
// a discount, with VAT or without, and months later something of it comes back, all at once, in parts or miscounted. It
// must be credited as it was paid, the newest bill first, and never with more, whatever the goods cost today; who never
// bought them, and the walk-in customer, get today's price; a typed price stays.
#include "driver/AnyPaper.h"
#include "driver/ByChance.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <map>

namespace {

const QString walkIn = "103001";

struct Trade {
    QString bill, back;  // windows
    int kind;            // of the bill; that of the return comes behind it
    QString todays;      // the item's column
    QStringList parties;
};
const QList<Trade> trades{{"Sale invoice", "Sales return", 9, "M3", {"103002", "103003", walkIn}},
                          {"Purchase invoice", "Purchase return", 11, "M2", {"301002", "301003"}}};

constexpr int todaysRate = 10;

struct Billed {
    int count = 0;
    double amount = 0;  // less its share of the discount
    int rate = todaysRate;
    int back = 0;  // of `count`
    double each() const { return amount / count; }
};

class Shop : public WorkByChance {
public:
    using WorkByChance::WorkByChance;

    void lives(int histories) {
        doesAndCompares(histories, [this] {
            const Trade& trade = dice.oneOf(trades);
            for (int bills = dice.between(0, 2); bills > 0; --bills) this->bills(trade);
            prices();
            takesBack(trade);
        });
    }

private:
    void bills(const Trade& trade) {
        const QString party = dice.oneOf(trade.parties);
        const int rate = dice.oneOf<int>({0, todaysRate});
        std::map<QString, Billed> rows;
        double goods = 0;
        she.opens(trade.bill).enters({party});
        const auto types = [&](const QString& item, int count, int price) {
            she.enters({"@MaterialCode", item, "@FCount", QString::number(count), "@Fi", QString::number(price)});
            rows[item].count += count;
            rows[item].amount += double(count) * price;
            goods += count * price;
            says(QString("%1 %2: %3 x %4 at %5").arg(trade.bill, party).arg(count).arg(item).arg(price));
        };
        for (const QString& item : dice.shuffled(m_items).mid(0, dice.between(1, 3))) {
            types(item, dice.between(1, 30), dice.between(50, 900));
            if (dice.percent(25)) types(item, dice.between(1, 5), 0);
            if (dice.percent(25)) types(item, dice.between(1, 30), dice.between(50, 900));
        }
        const int discount = dice.percent(50) ? dice.below(qsizetype(goods / 4)) : 0;
        if (discount > 0) she.presses("F8").enters({QString::number(discount)});
        she.clicks("Master.ArzeshAfzoode").enters({QString::number(rate)});
        says(QString("  less %1, with %2 % VAT").arg(discount).arg(rate));
        leaves();
        for (auto& [item, row] : rows) {
            row.amount *= 1 - discount / goods;
            row.rate = rate;
            m_billed[party + item].push_back(row);
        }
    }

    void prices() {
        for (const QString& item : m_items)
            she.books(QString("Update Material Set M2=%1,M3=%2 Where MaterialCode='%3'")
                          .arg(dice.between(500, 900))
                          .arg(dice.between(1000, 2000))
                          .arg(item));
    }

    void takesBack(const Trade& trade) {
        const QString party = dice.oneOf(trade.parties), item = dice.oneOf(m_items);
        std::vector<Billed>& bills = m_billed[party + item];
        int there = 0, touched = 0;  // pieces that he still has; bills of which some have come back
        for (const Billed& bill : bills) {
            there += bill.count - bill.back;
            touched += bill.back > 0;
        }
        if (party == walkIn) there = 0;
        const bool isWhole = there > 0 && dice.percent(60);
        const int most = there > 0 ? there : 20, count = isWhole ? most : dice.between(1, most),
                  typed = dice.percent(15) ? dice.between(10, 99) : 0,
                  rate = bills.empty() ? todaysRate : bills.back().rate;
        const int today =
            she.books("Select Cast(" + trade.todays + " As int) From Material Where MaterialCode='" + item + "'")[0]
                .toInt();
        const double usual = party != walkIn && !bills.empty() ? bills.back().each() : today,
                     worth = there > 0 ? comesOff(bills, count) : usual * count;
        m_credit = (typed > 0 ? typed * count : worth) * (100 + rate) / 100;
        m_isExact = isWhole && touched == 0 && bills.size() == 1;
        m_bills = int(bills.size());
        m_kind = trade.kind + 1;
        m_before = credited();
        m_parts = 0;
        for (int left = count; left > 0; ++m_parts) {
            const int part = dice.percent(50) ? left : dice.between(1, left);
            brings(trade, party, item, part, typed);
            left -= part;
        }
        says(QString("  = %1").arg(m_credit));
    }

    // What so many pieces came to, those of the newest bills first.
    static double comesOff(std::vector<Billed>& bills, int count) {
        double worth = 0;
        for (size_t each = bills.size(); each > 0; --each) {
            Billed& bill = bills[each - 1];
            const int part = std::min(bill.count - bill.back, count);
            bill.back += part;
            count -= part;
            worth += part * bill.each();
        }
        return worth;
    }

    void brings(const Trade& trade, const QString& party, const QString& item, int count, int typed) {
        const bool isNamedLast = trade.kind == 9 && dice.percent(30);
        const int miscounted = dice.percent(30) ? dice.between(1, count + 3) : count;  // put right behind the save
        she.opens(trade.back);
        if (!isNamedLast) she.enters({party});
        she.enters({"@MaterialCode", item, "@FCount", QString::number(miscounted)});
        if (typed > 0) she.enters({"@Fi", QString::number(typed)});
        if (isNamedLast) she.clicks("Master.SubjectCode").enters({party});
        says(QString("%1 %2: %3, then %4 x %5%6%7")
                 .arg(trade.back, party)
                 .arg(miscounted)
                 .arg(count)
                 .arg(item, isNamedLast ? ", named last" : "", typed > 0 ? QString(" at %1").arg(typed) : QString()));
        saves(trade.back);
        if (miscounted != count) {
            she.clicks("FCount", 1).enters({QString::number(count)});
            saves(trade.back);
        }
        she.presses("Esc").isInMainWindow();
    }

    void saves(const QString& window) {
        she.presses("Ctrl+S");
        bool isAsked = false;
        she.looks([&] { isAsked = messageOnTop().has_value(); });
        if (isAsked) she.reads("count twice").presses("Y");  // as many came back before
        she.isIn(window);
    }

    double credited() {
        return she.books(QString("Select IsNull(Sum(C1),0) From Factor Where AType=%1").arg(m_kind))[0].toDouble();
    }

    // Goods and VAT of each return lose the fraction of a rial. All of an item never comes to more than was billed; of
    // a part, the price of a piece may be rounded up, in each bill.
    void compares() override {
        const double credit = credited() - m_before;
        EXPECT_LE(credit, m_credit + (m_isExact ? 0.01 : 1.1 * std::max(m_bills, 1)));
        EXPECT_GE(credit, m_credit - 2.1 * m_parts - 1.1);
        endsIfTheBooksDiffer();
    }

    const QStringList m_items{"100001", "100002", "100003"};
    std::map<QString, std::vector<Billed>> m_billed;  // by party and item, the newest one last
    double m_credit = 0, m_before = 0;                // what the goods are worth; what had come back before them
    int m_kind = 0, m_parts = 0, m_bills = 0;
    bool m_isExact = false;  // all of the only bill comes back
};

TEST(GoodsBack, AreCreditedAsTheyWerePaid) {
    Bookkeeper::works({.language = 2}, [](Bookkeeper& she) {
        she.books(QString("Update Dictionary Set DicValue='%1' Where DicName='VatPercent'").arg(todaysRate));
        she.books(
            "Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('103002','Corner shop','103'),"
            "('103003','Bazaar','103'),('301002','Gulf Trade','301'),('301003','Toos','301')");
        she.books(
            "Insert Into Material (MaterialCode,MaterialName,M1,M2,M3,ParentCode) Values ('100001','pan','pcs',500,900,'10'),"
            "('100002','filter','pcs',100,300,'10'),('100003','lamp','pcs',100,300,'10')");
        she.books(
            "Insert Into FactorRow (SanadYear,SType,AType,FactorDate,AnbarColCode,MaterialCode,FCount,FCountSign) Select "
            "1405,1,14,'1405/01/01','101',MaterialCode,99999,99999 From Material Where MaterialCode In "
            "('100001','100002','100003')");
        Shop(she, unsigned(wanted("SUITE_RETURN_SEED", 1))).lives(wanted("SUITE_RETURNS", 15));
    });
}

}  // namespace
