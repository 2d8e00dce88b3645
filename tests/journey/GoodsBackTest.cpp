// Goods that come back, by chance: shops and suppliers are billed at changing prices, with and without a discount, and
// months later something of it comes back. It must be credited as it was paid, whatever the goods cost today; who never
// bought them, and the walk-in customer, get today's price; a typed price stays.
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

struct Billed {
    int count = 0;
    double amount = 0;  // less its share of the discount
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
        std::map<QString, Billed> rows;
        double goods = 0;
        she.opens(trade.bill).enters({party});
        for (const QString& item : dice.shuffled(m_items).mid(0, dice.between(1, 3))) {
            const int count = dice.between(1, 30), price = dice.between(50, 900);
            she.enters({"@MaterialCode", item, "@FCount", QString::number(count), "@Fi", QString::number(price)});
            rows[item] = {count, double(count) * price};
            goods += count * price;
            says(QString("%1 %2: %3 x %4 at %5").arg(trade.bill, party).arg(count).arg(item).arg(price));
        }
        const int discount = dice.percent(50) ? dice.below(qsizetype(goods / 4)) : 0;
        if (discount > 0) she.presses("F8").enters({QString::number(discount)});
        says(QString("  less %1").arg(discount));
        leaves();
        for (auto& [item, row] : rows) {
            row.amount *= 1 - discount / goods;
            if (party != walkIn) m_billed[party + item] = row;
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
        const auto billed = m_billed.find(party + item);
        const bool isKnown = billed != m_billed.end(), isWhole = isKnown && dice.percent(40),
                   isNamedLast = trade.kind == 9 && dice.percent(30), isTyped = dice.percent(15);
        const int most = isKnown ? billed->second.count : 20, count = isWhole ? most : dice.between(1, most),
                  typed = dice.between(10, 99);
        const int today =
            she.books("Select Cast(" + trade.todays + " As int) From Material Where MaterialCode='" + item + "'")[0]
                .toInt();
        she.opens(trade.back);
        if (!isNamedLast) she.enters({party});
        she.enters({"@MaterialCode", item, "@FCount", QString::number(count)});
        if (isTyped) she.enters({"@Fi", QString::number(typed)});
        if (isNamedLast) she.clicks("Master.SubjectCode").enters({party});
        leaves();
        m_credit = isTyped   ? count * typed
                   : isKnown ? billed->second.amount / billed->second.count * count
                             : count * today;
        m_isExact = isTyped || isWhole || !isKnown;
        m_kind = trade.kind + 1;
        says(QString("%1 %2: %3 x %4%5 = %6")
                 .arg(trade.back, party)
                 .arg(count)
                 .arg(item, isNamedLast ? ", named last" : "")
                 .arg(m_credit));
    }

    // Who brings a part of it may lose the fraction of a rial.
    void compares() override {
        const double credit = she.books(QString("Select SumFactor From Factor Where AType=%1 And FactorNum=%2")
                                            .arg(m_kind)
                                            .arg(lastNumber(m_kind)))[0]
                                  .toDouble();
        EXPECT_NEAR(credit, m_credit, m_isExact ? 0.51 : 3);
        endsIfTheBooksDiffer();
    }

    const QStringList m_items{"100001", "100002", "100003"};
    std::map<QString, Billed> m_billed;  // last, by party and item
    double m_credit = 0;
    bool m_isExact = false;
    int m_kind = 0;
};

TEST(GoodsBack, AreCreditedAsTheyWerePaid) {
    Bookkeeper::works({.language = 2}, [](Bookkeeper& she) {
        she.books("Update Dictionary Set DicValue='0' Where DicName='VatPercent'");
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
