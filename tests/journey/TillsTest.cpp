// A day at a shop's tills and in its workshop, by chance. Cashiers stand in for each other, are handed notes and too
// few coins, lend each other change and count; customers come back for one more thing or with goods, at any till.
// Tables are sold before they are made, and their productions are corrected behind the sales. Each till must have what
// went into it.
#include "driver/ByChance.h"
#include "driver/Screen.h"
#include "session/Session.h"

#include <gtest/gtest.h>
#include <QTemporaryDir>

#include <algorithm>
#include <map>

namespace {

// Tills draws one deed after another, does it at the program, and reckons in m_moved, m_stock and
// m_onCard what the books must then have; compares() holds all three against them. A Sale
// remembers how it was paid and into which till, so that a later deed can take its entries back,
// change it and book it anew. Customers come back only for the last sale, while a production may
// be corrected wherever it stands in the row.
const QString walkIn = "103001", board = "100001", table = "100003";
const QStringList tills{"110001", "110005", "110006"};
// The recipe that opensTheShop() inserts, at its prices: 300 for boards and 16 for screws make
// 316. Both places must change together.
constexpr int costOfTable = 3 * 100 + 8 * 2;

// The cash may exceed the total when a customer with an account pays older debts as well. The
// count is that of the first line; rows counts all lines, and each one after the first is a single
// board.
struct Sale {
    QString party, till, day;  // of its cash
    int total = 0, cash = 0, card = 0, rows = 1, count = 0;
    QString item = {};
};

struct Made {
    int number, count, work;  // for each piece
};

class Tills : public WorkByChance {
public:
    Tills(Bookkeeper& bookkeeper, unsigned seed) : WorkByChance(bookkeeper, seed) {}

    void works(int steps) {
        static const QList<void (Tills::*)()> deeds{
            &Tills::sells,           &Tills::sells,         &Tills::sells,   &Tills::sells,     &Tills::sellsOneMore,
            &Tills::writesOnAccount, &Tills::paysOtherwise, &Tills::regrets, &Tills::takesBack, &Tills::makes,
            &Tills::corrects,        &Tills::corrects,      &Tills::unmakes, &Tills::lends,     &Tills::changesCashier};
        doesAndCompares(steps, [this] { (this->*dice.oneOf(deeds))(); });
    }

    // What a cashier counts against.
    void counts() {
        if (balanceOf(m_till) == 0) return;
        QStringList balances;
        she.chooses("The till today").isIn("The till today").presses("Ctrl+Enter").isIn("The till today");
        she.looks([&] { balances = rowsOnTop({"Mande"}); });
        // The last row has the balance after all entries. It is compared without its sign, since a
        // till that has lent more than it had is below 0.
        EXPECT_EQ(balances.value(balances.size() - 1).remove(u',').toInt(), std::abs(balanceOf(m_till)));
        she.presses("Esc").isInMainWindow();
    }

private:
    // Whoever has money on his account, or owes some, pays or gets the whole amount all the same.
    void keepsAsPaid() {
        // Whether the program asks depends on the customer's account, so the question is looked
        // for by its words. N leaves the payment as it was typed; without a question nothing is
        // pressed.
        bool isAsked = false;
        she.looks([&] {
            const QString words = wordsIn(topWindow());
            isAsked = words.contains("Were only") || words.contains("pay for all") || words.contains("come off that");
        });
        if (isAsked) she.isIn({}).presses("N").isIn({});
    }
    void saves() {
        she.presses("Ctrl+S");
        keepsAsPaid();
    }
    void leaves() {
        saves();
        she.presses("Esc").isInMainWindow();
    }

    void opensNextDay() {
        m_day = QString("1405/02/%1").arg(++m_days, 2, 10, QChar(u'0'));
        she.looks([this] { session().WorkingDate = m_day; });
        says("it is " + m_day);
    }

    void changesCashier() {
        if (dice.percent(30)) opensNextDay();
        m_till = dice.oneOf(tills);
        she.books("Update Dictionary Set DicValue='" + m_till + "' Where DicName='Sandogh'");
        says("now at " + m_till);
    }

    // Each amount goes in twice with opposite signs, so a day sums up to 0. A key such as
    // "1405/02/01 | 110001" looks like the rows that compares() reads.
    void books(const QString& debit, const QString& credit, int amount, const QString& day) {
        m_moved[day + " | " + debit] += amount;
        m_moved[day + " | " + credit] -= amount;
    }
    // A sale must be taken back with -1 while it still has its old party, till and amounts, and
    // booked with 1 after the change. One of 900, with 500 in cash and 400 by card, leaves its
    // party at 0.
    void books(const Sale& sale, int sign) {
        books(sale.party, "601", sign * sale.total, sale.day);
        books(sale.till, sale.party, sign * sale.cash, sale.day);
        books("102002", sale.party, sign * sale.card, sale.day);
    }
    int balanceOf(const QString& account) const {
        int sum = 0;
        for (const auto& [place, moved] : m_moved)
            if (place.endsWith(account)) sum += moved;
        return sum;
    }

    void sells() {
        Sale sale{.party = dice.percent(60) ? walkIn : "103002", .till = m_till, .day = m_day};
        const QString item = dice.percent(50) ? board : table;
        const int count = sale.count = dice.between(1, 3);
        sale.item = item;
        sale.total = count * (item == board ? 150 : 900);
        const bool isTouched = sale.party == walkIn && item == board && dice.percent(50);
        if (isTouched) {
            she.opens("Touch sale").enters({item, QString::number(count)});
            // The smallest total is 150, so 40 is a part of it: the sale is paid in cash, in both
            // ways or by card alone.
            sale.card = dice.oneOf<int>({0, 40, sale.total});
            if (sale.card > 0) she.presses("F8").enters({QString::number(sale.card)});
            sale.cash = sale.total - sale.card;
        } else {
            she.opens("Sale invoice").enters({sale.party, "@MaterialCode", item, "@FCount", QString::number(count)});
            if (count > std::max(m_stock[item], 0)) she.reads("stock").presses("Y").isIn("Sale invoice");
            // isPaid() asks for the customer's balance, so it has to come before this sale is
            // booked.
            isPaid(sale);
        }
        leaves();
        says(QString("%1 buys %2 x %3: %4 in cash and %5 by card of %6")
                 .arg(sale.party)
                 .arg(count)
                 .arg(item)
                 .arg(sale.cash)
                 .arg(sale.card)
                 .arg(sale.total));
        m_stock[item] -= count;
        books(sale, 1);
        m_sales.push_back(sale);
    }

    void typesCash(int amount) { she.presses("F8").enters({"@Master.C2", QString::number(amount)}); }

    void isPaid(Sale& sale) {
        const int way = dice.below(5), note = sale.total + dice.between(1, 2000);
        const bool isWalkIn = sale.party == walkIn;
        // A walk-in customer is expected to pay in full, so whatever is not paid by card counts as
        // cash. In the last of the five ways nothing is typed, and a customer with an account then
        // owes it all.
        if (isWalkIn) sale.cash = sale.total;
        if (way == 0) {
            sale.card = dice.between(1, sale.total);
            if (isWalkIn) sale.cash -= sale.card;
            she.presses("F8").enters({"@Master.C3", QString::number(sale.card)});
        } else if (way == 1) {
            sale.cash = sale.total;
            she.presses("F4");
        } else if (way == 2) {
            const int coins = dice.between(1, sale.total - 1);
            typesCash(coins);
            if (!isWalkIn) {
                sale.cash = coins;
                const int ahead = std::max(-balanceOf(sale.party), 0);  // from goods that he brought back
                // With 400 to his credit, a sale of 900 leaves 500 to pay; 600 in coins is more
                // than that, and the program asks.
                if (coins > std::max(sale.total - ahead, 0))
                    she.presses("Ctrl+S").reads("as change").presses("N").isIn("Sale invoice");
                return;
            }
            she.presses("Ctrl+S").reads("Nothing stays open");
            // Either answer ends with the whole total in cash: Y takes it as paid, N goes back to
            // the amount, where the total is typed.
            if (dice.percent(50)) return void(she.presses("Y").isIn("Sale invoice"));
            she.presses("N").isIn("Sale invoice").isAt("Master.C2").enters({QString::number(sale.total)});
        } else if (way == 3) {
            typesCash(note);
            if (isWalkIn) return;
            // The note pays this sale first and then older debts. Of 2000 for a sale of 900 with
            // 300 owed, 800 is change: if it is given, 1200 stays in the till, otherwise 2000.
            const int change = note - sale.total - std::max(balanceOf(sale.party), 0);
            sale.cash = note;
            if (change <= 0) return;
            const bool isGiven = dice.percent(50);
            saves();
            she.reads("as change").presses(isGiven ? "Y" : "N").isIn("Sale invoice");
            if (isGiven) sale.cash -= change;
        }
    }

    // Who has paid the walk-in customer's sale pays that, too, into the till that has the rest.
    void sellsOneMore() {
        if (m_sales.empty()) return;
        Sale& sale = m_sales.back();
        opensLine("Sale invoice", 9, lastNumber(9), sale.rows++);
        she.enters({board, "@FCount", "1"});
        if (sale.party == walkIn && sale.cash > 0 && sale.till != m_till)
            she.presses("Ctrl+S").notices("not in your till");
        leaves();
        says("and one more board");
        // Still has the old total and till here, so what is taken back is what was booked before
        // the new line.
        books(sale, -1);
        --m_stock[board];
        sale.total += 150;
        if (sale.party == walkIn) {
            // A sale paid by card alone has no cash in any till yet, so its first cash goes into
            // the one in use now.
            if (sale.cash == 0) sale.till = m_till;
            sale.cash += 150;
        }
        books(sale, 1);
    }

    // "Put it on my account", says who was sold to as a walk-in customer.
    void writesOnAccount() {
        if (m_sales.empty() || m_sales.back().party != walkIn) return;
        Sale& sale = m_sales.back();
        opens("Sale invoice", 9, lastNumber(9));
        // Has to come before the party changes, or the entries would be taken off the wrong
        // account.
        books(sale, -1);
        sale.party = "103002";
        she.enters({sale.party});
        // Only cash is in question: if it was not paid, it becomes his debt, while what went by
        // card stands.
        if (sale.cash > 0) {
            const bool isPaid = dice.percent(50);
            she.presses("Ctrl+S").reads("really paid").presses(isPaid ? "Y" : "N");
            keepsAsPaid();
            if (!isPaid) sale.cash = 0;
        }
        leaves();
        says("he wants it on his account");
        books(sale, 1);
    }

    void paysOtherwise() {
        if (m_sales.empty() || m_sales.back().cash + m_sales.back().card < m_sales.back().total) return;
        Sale& sale = m_sales.back();
        const bool isInCash = dice.percent(50);
        opens("Sale invoice", 9, lastNumber(9));
        books(sale, -1);
        she.presses(isInCash ? "F4" : "F5");
        // The key fills up what the other way of paying leaves open: of 900 with 400 by card, F4
        // makes 500 in cash. If the other way covers everything, it gives way: 900 by card become
        // 900 in cash and nothing by card.
        const int other = isInCash ? sale.card : sale.cash,
                  rest = other >= sale.total ? sale.total : sale.total - other;
        if (other >= sale.total) (isInCash ? sale.card : sale.cash) = 0;
        // Decided before the next line sets the cash: only a sale that had none moves to the till
        // in use.
        if (isInCash && sale.cash == 0) sale.till = m_till;
        (isInCash ? sale.cash : sale.card) = rest;
        leaves();
        says(isInCash ? "he pays in cash" : "he pays by card");
        books(sale, 1);
    }

    void regrets() {
        if (m_sales.empty()) return;
        opens("Sale invoice", 9, lastNumber(9));
        she.presses("Shift+Del").reads("?").presses("Y Esc").isInMainWindow();
        books(m_sales.back(), -1);
        m_stock[m_sales.back().item] += m_sales.back().count;
        m_stock[board] += m_sales.back().rows - 1;
        m_sales.pop_back();
        says("he wants none of it");
    }

    void unmakes() {
        if (m_made.empty()) return;
        she.opens("Make goods").presses("Ctrl+End Shift+Del").reads("?").presses("Y");
        const Made made = m_made.back();
        m_made.pop_back();
        m_stock[table] -= made.count;
        m_stock[board] += 3 * made.count;
        if (m_stock[table] < 0) she.reads("stock").presses("Y");
        she.isIn("Make goods").presses("Esc").isInMainWindow();
        says("the last production is deleted");
        // The card goes back to the newest production that is left. When none is left, it returns
        // to the price before the first, but only if nobody has set another: after work of 20 it
        // must still say 336.
        if (!m_made.empty())
            m_onCard = costOfTable + m_made.back().work;
        else if (m_onCard == costOfTable + made.work)
            m_onCard = m_onCardBefore;
    }

    void takesBack() {
        const QString party = dice.percent(50) ? walkIn : "103002";
        const int count = dice.between(1, 3);
        she.opens("Sales return").enters({party, "@MaterialCode", board, "@FCount", QString::number(count)});
        // A walk-in customer gets his money at once. Another may leave it on his account, where
        // isPaid() counts it as paid ahead.
        const bool isPaidOut = party == walkIn || dice.percent(50);
        if (isPaidOut) she.presses("F4");
        leaves();
        says(QString("%1 brings %2 boards back").arg(party).arg(count));
        m_stock[board] += count;
        books("602", party, count * 150, m_day);
        if (isPaidOut) books(party, m_till, count * 150, m_day);
    }

    // Change to another till, or what is missing when it is counted.
    void lends() {
        // 819 stands here twice, so two draws of five go there and not to a till.
        const QString to = dice.oneOf(tills + QStringList{"819", "819"});
        if (to == m_till) return;
        const int amount = dice.between(1, 500);
        she.opens("Payments and expenses").enters({to, "@Price", QString::number(amount)});
        leaves();
        says(QString("%1 gives %2 to %3").arg(m_till).arg(amount).arg(to));
        books(to, m_till, amount, m_day);
    }

    void makes() {
        const Made made{int(m_made.size()) + 1, dice.between(1, 4), dice.below(3) * 10};
        she.opens("Make goods").enters({table, QString::number(made.count)}).presses("F3");
        addsWork(made);
        leaves();
        says(QString("%1 tables are made").arg(made.count));
        m_stock[table] += made.count;
        m_stock[board] -= 3 * made.count;
        // Kept only while there is no production, so that it stays the price from before them all,
        // to which unmakes() returns.
        if (m_made.empty()) m_onCardBefore = m_onCard;
        m_made.push_back(made);
        m_onCard = costOfTable + made.work;
    }
    // The field takes the work of all pieces together: 20 for each of 3 tables is 60.
    void addsWork(const Made& made) { she.clicks("Master.H0").enters({QString::number(made.work * made.count)}); }

    // The card follows what the newest tables cost, unless somebody has set a price since.
    void corrects() {
        if (m_made.empty()) return;
        Made& made = m_made[size_t(dice.below(int(m_made.size())))];
        if (dice.percent(30)) {
            m_onCard = dice.between(200, 900);
            she.books(QString("Update Material Set M2=%1 Where MaterialCode='%2'").arg(m_onCard).arg(table));
            says(QString("their card says %1").arg(m_onCard));
        }
        she.opens("Make goods").presses("Ctrl+End");
        // Goes back from the last production one at a time: of 4, number 2 takes two steps.
        for (size_t later = m_made.size(); later > size_t(made.number); --later) she.presses("Ctrl+PgUp");
        const Made before = made;
        if (dice.percent(70)) {
            made.count = dice.between(1, 4);
            made.work = dice.below(3) * 10;
            she.enters({table, QString::number(made.count)});
            if (made.count != before.count && dice.percent(30))
                she.presses("Ctrl+S").reads("brought for").presses("N").isAt("Master.C4");
            she.presses("F3");
            addsWork(made);
        }
        m_stock[table] += made.count - before.count;
        m_stock[board] -= 3 * (made.count - before.count);
        // Expected only when the correction takes away tables that are already sold; making more
        // brings no question, even if the stock is still below 0.
        if (made.count < before.count && m_stock[table] < 0)
            she.presses("Ctrl+S").reads("stock").presses("Y").isIn("Make goods");
        leaves();
        says(QString("production %1 was of %2").arg(made.number).arg(made.count));
        // Another count leaves the cost of one piece as it was, and an older production does not
        // reach the card.
        if (&made == &m_made.back() && made.work != before.work) m_onCard = costOfTable + made.work;
    }

    void compares() override {
        const auto reckoned = [](const std::map<QString, int>& sums) {
            QStringList rows;
            for (const auto& [code, sum] : sums)
                if (sum != 0) rows << QString("%1 | %2").arg(code).arg(sum);
            return rows.join('\n').toStdString();
        };
        const auto inBooks = [this](const QString& statement) { return she.books(statement).join('\n').toStdString(); };
        EXPECT_EQ(
            inBooks(
                "Select SanadDate,SubjectCode,Sum(Bedehkar-Bestankar) From Documents Group By SanadDate,SubjectCode Having "
                "Sum(Bedehkar-Bestankar)<>0 Order By SanadDate,SubjectCode"),
            reckoned(m_moved));
        // Screws are left out, as m_stock does not reckon them.
        EXPECT_EQ(inBooks("Select MaterialCode,Sum(FCountSign) From FactorRow Where MaterialCode<>'100002' Group By "
                          "MaterialCode Having Sum(FCountSign)<>0 Order By MaterialCode"),
                  reckoned(m_stock));
        EXPECT_EQ(inBooks("Select M2 From Material Where MaterialCode='" + table + "'"), std::to_string(m_onCard));
        endsIfTheBooksDiffer();
    }

    QString m_till = tills[0], m_day = "1405/01/31";
    int m_days = 0;
    std::vector<Sale> m_sales;
    std::vector<Made> m_made;
    // The boards start with the 9999 that opensTheShop() puts in. Tables start at nothing and may
    // fall below 0.
    std::map<QString, int> m_moved, m_stock{{board, 9999}};
    int m_onCard = 0, m_onCardBefore = 0;  // before the first one was made
};

void opensTheShop(Bookkeeper& she) {
    she.isInMainWindow().books(
        "Update Dictionary Set DicValue='yes' Where DicName='UseProduction' "
        "Insert Into Material (MaterialCode,MaterialName,M1,M2,M3,ParentCode) Values ('100001','board','pcs',100,150,'10'),"
        "('100002','screw','pcs',2,5,'10'),('100003','table','pcs',0,900,'10') "
        "Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('103002','Reza','103'),"
        "('110005','second till','110'),('110006','third till','110') "
        "Insert Into FactorRow (SanadYear,SType,AType,FactorNum,FactorDate,AnbarColCode,MaterialCode,FCount,FCountSign,Fi,Price) "
        "Select 1405,1,114,1,'1405/01/01','101',MaterialCode,9999,9999,M2,M2*9999 From Material Where MaterialCode In "
        "('100001','100002') "
        "Insert Into Analyze (SanadYear,FactorNum,MahsoulCode,MahsoulName,MaterialCode,MaterialName,FCount) Values "
        "(1405,0,'100003','table','100001','board',3),(1405,0,'100003','table','100002','screw',8)");
}

// SUITE_TILL_STEPS and SUITE_TILL_SEED let it go on for longer, and otherwise.
TEST(Tills, HaveWhatWentIntoThem) {
    const QTemporaryDir folder;
    const Workplace place{.folder = folder.path(), .language = 2};
    // The shop is set up in a run of its own, so that production is already switched on when the
    // program starts for the Tills.
    Bookkeeper::works(place, opensTheShop);
    Bookkeeper::works(place, [](Bookkeeper& she) {
        Tills shop(she, unsigned(wanted("SUITE_TILL_SEED", 1)));
        shop.works(wanted("SUITE_TILL_STEPS", 25));
        shop.counts();
    });
}

}  // namespace
