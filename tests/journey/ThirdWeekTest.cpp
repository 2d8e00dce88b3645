// A shop sells from its first morning, and types its openings in the third week: what lies on the shelf and in the till
// by then, and what the notebook says of customers and suppliers. Somebody in a hurry does it, by chance, and says Yes.
// The books must then have what there is, and go on having it. The papers themselves are asked nothing.
#include "driver/ByChance.h"

#include <gtest/gtest.h>

#include <map>

namespace {

// A Shop trades by chance before and after its openings are typed, and keeps two reckonings: what
// there really is, and what papers alone have moved in the books. typesOpenings() enters what
// there is at that moment, and uses the other reckoning to know when the program will ask about
// earlier papers. From then on each comparison expects the books to show what there is; before
// that it checks nothing.
const QStringList items{"100001", "100002", "100003"}, customers{"103002", "103003"}, suppliers{"301001", "301002"};
const QString till = "110001";
constexpr int cost = 70, price = 100;

using Figures = std::map<QString, int>;

class Shop : public WorkByChance {
public:
    Shop(Bookkeeper& bookkeeper, unsigned seed) : WorkByChance(bookkeeper, seed) {
        for (const QString& item : items) m_shelf[item] = dice.between(0, 60);
        for (const QString& customer : customers) m_owes[customer] = dice.between(1, 9) * 1000;
        // Accounts are signed: what customers owe and what the till has is positive, what the shop
        // owes a supplier is negative.
        for (const QString& supplier : suppliers) m_owes[supplier] = -dice.between(1, 9) * 1000;
        m_owes[till] = 50'000;
    }

    void trades(int papers) {
        doesAndCompares(papers, [this] { dice.percent(70) ? sells() : buys(); });
    }

    void typesOpenings() {
        she.opens("Opening stock");
        for (const QString& item : items)
            she.enters({"@MaterialCode", item, QString::number(m_shelf[item]), QString::number(cost)});
        she.presses("Ctrl+S");
        // Only the net movement counts: an item of which five were bought and five sold is at 0,
        // and brings no question by itself.
        if (std::ranges::any_of(items, [this](const QString& item) { return m_booked[item] != 0; }))
            she.reads("moved since the first day").presses("Y");
        she.isIn("Opening stock").presses("Esc").isInMainWindow();

        she.opens("Opening balances");
        // What a supplier is owed goes into the second amount, past an empty first one: -3000 is
        // typed as "" and "3000".
        for (const auto& [account, balance] : m_owes)
            balance < 0 ? she.enters({account, "", QString::number(-balance)})
                        : she.enters({account, QString::number(balance)});
        she.presses("Ctrl+S");
        // One question for each kind of account that has moved, in this order, so there may be
        // three in a row.
        for (const QStringList& kind : {customers, suppliers, {till}})
            if (std::ranges::any_of(kind, [this](const QString& account) { return m_booked[account] != 0; }))
                she.reads("moved since the first day").presses("Y");
        she.isIn("Opening balances").presses("Esc").isInMainWindow();
        // Has to be set before compares(), which returns at once without it.
        m_isOpened = true;
        compares();
    }

private:
    void sells() {
        const QString item = dice.oneOf(items), customer = dice.oneOf(customers);
        if (m_shelf[item] == 0) return;
        // Not more than lies on the shelf, so m_shelf cannot fall below 0. The books may say less:
        // before the openings they know only the papers, so selling 2 of an item that was not
        // bought yet brings the question.
        const int count = dice.between(1, std::min(m_shelf[item], 9)),
                  inBooks = m_isOpened ? m_shelf[item] : m_booked[item];
        const bool isPaid = dice.percent(50);
        she.opens("Sale invoice").enters({customer, "@MaterialCode", item, "@FCount", QString::number(count)});
        if (count > std::max(inBooks, 0)) she.reads("exceeds the stock").presses("Y").isIn("Sale invoice");
        if (isPaid) she.presses("F4");
        leaves();
        says(QString("%1 buys %2 x %3%4").arg(customer).arg(count).arg(item, isPaid ? ", paid" : ""));
        moves(m_shelf, item, -count);
        moves(m_owes, isPaid ? till : customer, count * price);
    }

    void buys() {
        const QString item = dice.oneOf(items), supplier = dice.oneOf(suppliers);
        const int count = dice.between(1, 20);
        she.opens("Purchase invoice")
            .enters({supplier, "@MaterialCode", item, "@FCount", QString::number(count), "@Fi", QString::number(cost)});
        leaves();
        says(QString("%1 x %2 come from %3").arg(count).arg(item, supplier));
        moves(m_shelf, item, count);
        moves(m_owes, supplier, -count * cost);
    }

    // Both figures take the same step, so their difference stays what there was before the first
    // paper.
    void moves(Figures& there, const QString& code, int amount) { there[code] += amount, m_booked[code] += amount; }

    void compares() override {
        if (!m_isOpened) return;
        const auto isAs = [this](const Figures& there, const QString& statement) {
            for (const auto& [code, figure] : there)
                EXPECT_EQ(she.books(statement.arg(code)).value(0).toInt(), figure) << qUtf8Printable(code);
        };
        isAs(m_shelf, "Select Sum(FCountSign) From FactorRow Where MaterialCode='%1'");
        isAs(m_owes, "Select Sum(Bedehkar-Bestankar) From Documents Where SubjectCode='%1'");
        endsIfTheBooksDiffer();
    }

    Figures m_shelf, m_owes;  // what there is
    Figures m_booked;         // what of it papers have moved
    bool m_isOpened = false;
};

}  // namespace

TEST(ThirdWeek, BringsWhatThereIsByThen) {
    const auto opening = [](Bookkeeper& she) {
        she.isInMainWindow();
        // sells() types no price, so M3 must be the same as the constant price, here 100, for the
        // balances to agree.
        she.books(
            "Insert Into Material (MaterialCode,MaterialName,M1,M2,M3,ParentCode) Values "
            "('100001','pen','x',70,100,'10'),('100002','ink','x',70,100,'10'),('100003','pad','x',70,100,'10')");
        she.books(
            "Insert Into Subject (SubjectCode,SubjectName,ParentCode,SubjectType) Values ('103002','Sara','103',2),"
            "('103003','Reza','103',2),('301001','Mill','301',2),('301002','Maker','301',2)");
    };
    const int papers = wanted("SUITE_THIRD_WEEK_PAPERS", 8);
    Bookkeeper::works({.language = 2}, [&](Bookkeeper& she) {
        opening(she);
        Shop shop(she, unsigned(wanted("SUITE_THIRD_WEEK_SEED", 1)));
        shop.trades(papers);
        shop.typesOpenings();
        shop.trades(papers);
    });
}
