// Two years of a small shop by chance. Customers buy, bring something back, pay in cash and by cheque; cheques are
// collected, passed on, given back and bounce. Goods often sell out, and come back when there are no others. The old
// year gets late papers and corrections when the new one is at work. Whoever looks up a debt, a cheque or the profit
// finds the same in every list, and that is what is reckoned here.
#include "driver/ByChance.h"
#include "driver/Screen.h"
#include "driver/Years.h"
#include "toolkit/values/AmountRules.h"

#include <gtest/gtest.h>

#include <map>

namespace {

const QStringList customers{"103002", "103003", "103004"}, goods{"100001", "100002"};
// All are accounts but the last: `drawer` stands for whoever gave the cheque, and movesCheque()
// puts his account in its place.
const QString supplier = "301001", box = "104001", bank = "102002", bounced = "104002", drawer = "drawer";

using Sums = std::map<QString, int>;

struct Books {
    // `owed` is positive when the party owes the shop and negative when the shop owes him, as it
    // mostly does the supplier. `stock` counts pieces.
    Sums owed = {}, stock = {};
    std::map<int, QString> cheques = {};  // where each is, by its number
};

struct Cheque {
    QString giver;
    int amount;
};

// `from` names the places where a cheque must be for this paper, `to` the place where it is
// afterwards.
struct ChequePaper {
    QString entry, to;
    QStringList from;
};
const QList<ChequePaper> chequePapers{{"وصول چک", bank, {box, bounced}},
                                      {"خرج چک", supplier, {box}},
                                      {"پس دادن چک", drawer, {box, bounced}},
                                      {"برگشت خوردن چک", bounced, {box, bank, supplier}}};

// Keeps books of its own beside the program's. Each work types a paper into a window and then
// reckons the same into m_years through moves() and owes(); compares() reads the program's lists
// and holds them against that.
class Shop : public WorkByChance {
public:
    using WorkByChance::WorkByChance;

    void works(int papers) {
        using Work = void (Shop::*)();
        // Sales and moves of cheques stand here twice, which doubles their chance.
        static const QList<Work> works{&Shop::buysAny,     &Shop::sells,       &Shop::sells,
                                       &Shop::takesBack,   &Shop::isPaid,      &Shop::getsCheque,
                                       &Shop::movesCheque, &Shop::movesCheque, &Shop::corrects};
        doesAndCompares(papers, [&] { (this->*dice.oneOf(works))(); });
    }

    // Goods that never came have no cost, and a list of profits leaves them out.
    void begins() {
        for (const QString& item : goods) buys(item);
    }

    // A year met for the first time starts with a copy of the latest one's debts, stock and
    // cheques; going back to a known year copies nothing. The program must have the year already,
    // so the test carries over before it calls this.
    void changesToYear(int year) {
        if (!m_years.contains(year)) m_years[year] = m_years.rbegin()->second;
        m_year = year;
        says("in " + QString::number(year));
        changesTo(she, QString::number(year));
    }

private:
    Books& now() { return m_years[m_year]; }

    // What happens in a year, its balances carry into those behind it.
    void changes(const std::function<void(Books&)>& how) {
        // A payment of 100 booked in 1405 lowers the debt in 1405 and in 1406, if that is there;
        // one booked in 1406 leaves 1405 as it was.
        for (auto books = m_years.find(m_year); books != m_years.end(); ++books) how(books->second);
    }
    void moves(const QString& item, int count) {
        changes([&](Books& books) { books.stock[item] += count; });
    }
    void owes(const QString& party, int amount) {
        changes([&](Books& books) { books.owed[party] += amount; });
    }

    void trades(const QString& entry, const QString& party, const QString& item, int count, int price) {
        says(QString("%1: %2, %3 × %4 at %5").arg(entry, party, item).arg(count).arg(price));
        she.opens(entry).enters({party, "@MaterialCode", item, "@FCount", QString::number(count), "@Fi",
                                 QString::number(price), "@MaterialCode"});
        leaves();
    }

    void buysAny() { buys(dice.oneOf(goods)); }

    void buys(const QString& item) {
        const int count = dice.between(1, 3), price = dice.between(50, 90);
        trades("فاکتور خرید", supplier, item, count, price);
        moves(item, count);
        // The shop's own debt, hence the minus: 3 pieces at 60 move the supplier's balance by
        // -180.
        owes(supplier, -count * price);
    }

    void sells() {
        const QString customer = dice.oneOf(customers), item = dice.oneOf(goods);
        // Sells all that may go, so that goods run out often; with nothing to sell it buys the
        // same goods instead.
        const int count = leastStock(item), price = dice.between(100, 190);
        if (count < 1) return buys(item);
        trades("فاکتور فروش", customer, item, count, price);
        moves(item, -count);
        owes(customer, count * price);
    }

    // The least stock from this year on. With 3 pieces in 1405 and 1 in 1406, a late sale in 1405
    // may take 1, or 1406 would fall below zero. changes() serves just to walk through the years
    // here.
    int leastStock(const QString& item) {
        int least = now().stock[item];
        changes([&](Books& books) { least = std::min(least, books.stock[item]); });
        return least;
    }

    void takesBack() {
        const QString customer = dice.oneOf(customers), item = dice.oneOf(goods);
        const int price = dice.between(100, 190);
        trades("برگشت از فروش", customer, item, 1, price);
        moves(item, 1);
        owes(customer, -price);
    }

    void isPaid() {
        const QString customer = dice.oneOf(customers);
        // May be more than he owes; his balance then turns negative, and the list shows it in its
        // other column.
        const int amount = dice.between(1, 400);
        says(QString("%1 pays %2").arg(customer).arg(amount));
        she.opens("دریافت نقد").enters({customer, "@Price", QString::number(amount)});
        leaves();
        owes(customer, -amount);
    }

    void getsCheque() {
        const Cheque cheque{dice.oneOf(customers), dice.between(1, 400)};
        // Cheques are never taken out of m_cheques, so its size gives a new number each time:
        // 5001, then 5002.
        const int number = 5001 + int(m_cheques.size());
        says(QString("%1 gives cheque %2 of %3").arg(cheque.giver).arg(number).arg(cheque.amount));
        she.opens("دریافت چک")
            .enters(
                {cheque.giver, "@FC16", QString::number(number), "14070210", "@Price", QString::number(cheque.amount)});
        leaves();
        m_cheques[number] = cheque;
        changes([&](Books& books) { books.cheques[number] = box; });
        // The debt falls when the cheque comes in, not when it is collected.
        owes(cheque.giver, -cheque.amount);
    }

    void movesCheque() {
        const ChequePaper paper = dice.oneOf(chequePapers);
        QList<int> there;
        // The second condition leaves out cheques that a later year has already moved: one in the
        // box in 1405 but collected in 1406 can't be moved in 1405 any more. In the latest year it
        // always holds.
        for (const auto& [number, place] : now().cheques)
            if (paper.from.contains(place) && place == m_years.rbegin()->second.cheques[number]) there << number;
        if (there.isEmpty()) return getsCheque();
        const int number = dice.oneOf(there);
        const Cheque& cheque = m_cheques[number];
        // Read before changes() overwrites the place. `to` is the account that is typed and
        // booked, while the place kept for a cheque given back stays `drawer`.
        const QString from = now().cheques[number], to = paper.to == drawer ? cheque.giver : paper.to;
        says(QString("%1: %2, from %3 to %4").arg(paper.entry).arg(number).arg(from, to));
        she.opens(paper.entry);
        // These two papers ask for the party before the cheque; the others take its number at
        // once.
        if (paper.to == supplier || paper.to == drawer) she.enters({to, "@Master.ChequeNo"});
        she.enters({QString::number(number)});
        leaves();
        changes([&](Books& books) { books.cheques[number] = paper.to; });
        // Passing on a cheque of 200 brings the supplier from -500 to -300, and its bouncing
        // brings him back to -500. A customer's balance doesn't change when his cheque bounces,
        // only when he gets it back.
        if (from == supplier) owes(supplier, -cheque.amount);
        if (paper.to == supplier || paper.to == drawer) owes(to, cheque.amount);
    }

    // The last sale of the year was dearer.
    void corrects() {
        // Each sale here has a single row, so the row with the highest number is the paper that
        // Ctrl+End shows below. Without a sale in this year there is nothing to correct, and it
        // sells instead.
        const QStringList last = she.books(
            QString("Select Top 1 SubjectCode,FCount,Fi From FactorRow Where AType=9 And SanadYear=%1 And FactorId>0 "
                    "Order By FactorNum Desc")
                .arg(m_year));
        if (last.isEmpty()) return sells();
        const QStringList sale = last[0].split(" | ");
        says("the last sale was 10 dearer");
        she.opens("فاکتور فروش")
            .presses("Ctrl+End")
            .enters({"@MaterialCode", "@Fi", QString::number(sale[2].toInt() + 10)});
        leaves();
        // Count times 10: three pieces add 30 to the customer's debt, in later years too.
        owes(sale[0], 10 * sale[1].toInt());
    }

    void compares() override {
        Sums owed, aged, sold, unpaid, cheques;
        for (const auto& [number, place] : now().cheques) {
            // A bounced cheque counts as unpaid by its giver, and like one in the box it is still
            // in hand.
            if (place == bounced) unpaid[m_cheques[number].giver] += m_cheques[number].amount;
            if (place == bounced || place == box) cheques[QString::number(number)] = m_cheques[number].amount;
        }
        for (const auto& [party, amount] : now().owed) {
            owed[party] = amount;
            // The list of aged debts counts bounced cheques in: a balance of 50 with a bounced
            // cheque of 200 makes 250. Whoever owes nothing by that reckoning isn't expected
            // there.
            if (party != supplier) sold[party] = amount + unpaid[party];
            if (party != supplier && sold[party] > 0) aged[party] = sold[party];
        }
        agree("مانده اشخاص", {"SubjectCode", "BedRest", "BesRest"}, owed);
        agree("مانده اشخاص", {"SubjectCode", "Bounced"}, unpaid);
        agree("سن بدهی‌ها", {"SubjectCode", "Balance"}, aged);
        agree("چک‌های در دست", {"FC16", "Price"}, cheques);
        int profit = 0;
        for (const auto& [item, amount] : listed("سود کالاها", {"MaterialCode", "S1"}, Opens::BehindFilter))
            profit += amount;
        // listed() drops the fraction of each figure, so the sum over the goods and the single
        // line may differ a little; hence the 2.
        EXPECT_NEAR(listed("سود و زیان", {"Line", "Mondeh"}, Opens::BehindFilter)["13"], profit, 2);
        endsIfTheBooksDiffer();
    }

    enum class Opens { AtOnce, BehindFilter };

    // By the first column: the second, less the third. A list without rows doesn't open.
    Sums listed(const QString& list, const QStringList& columns, Opens opens = Opens::AtOnce) {
        // Stays empty if the list doesn't open, which is what agree() expects when there is
        // nothing to show.
        Sums sums;
        she.chooses(list);
        if (opens == Opens::BehindFilter) she.isIn("").presses("Ctrl+Enter");
        bool isOpen = false;
        she.looks([&] { isOpen = topWindow().windowTitle().contains(list); });
        if (!isOpen) return sums;
        she.isIn(list).looks([&] {
            for (const QString& row : rowsOnTop(columns)) {
                const QStringList cells = row.split(" | ");
                // With two columns, value(2) gives an empty text and nothing is taken off. Rows
                // with the same first cell add up.
                sums[cells[0]] += int((amountOrZero(cells[1]) - amountOrZero(cells.value(2))).toDouble());
            }
        });
        she.presses("Esc").isInMainWindow();
        return sums;
    }

    void agree(const QString& list, const QStringList& columns, Sums expected) {
        Sums found = listed(list, columns);
        // Zeros go from both sides, so it doesn't matter whether a list shows settled parties or
        // leaves them out.
        for (Sums* sums : {&found, &expected}) std::erase_if(*sums, [](const auto& sum) { return sum.second == 0; });
        EXPECT_EQ(found, expected) << list.toStdString();
    }

    // Must hold a year from the start, since changesToYear() copies the last one.
    std::map<int, Books> m_years{{1405, {}}};
    // Giver and amount hold for all years; where a cheque is differs by year and is kept in Books.
    std::map<int, Cheque> m_cheques;
    int m_year = 1405;
};

class SameEverywhere : public testing::TestWithParam<int> {};

// SUITE_LISTS_PAPERS and SUITE_LISTS_SEED let it go on for longer, and otherwise.
TEST_P(SameEverywhere, DebtsChequesAndProfit) {
    // The years take turns: 1405, then 1406 after the carrying over, then late papers in 1405
    // whose effects must reach 1406, and at last 1406 again.
    Bookkeeper::works({}, [](Bookkeeper& she) {
        she.books(
            "Insert Into Material (MaterialCode,MaterialName,M3,ParentCode) Values ('100001','pen',150,'10'),"
            "('100002','ink',150,'10')");
        she.books(
            "Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('103002','Reza','103'),"
            "('103003','Sara','103'),('103004','Omid','103'),('301001','Mehr','301')");
        const int papers = wanted("SUITE_LISTS_PAPERS", 12);
        Shop shop(she, unsigned(GetParam()));
        shop.begins();
        shop.works(papers);
        carriesOver(she).reads("1406").presses("Enter");
        shop.changesToYear(1406);
        shop.works(papers);
        shop.changesToYear(1405);
        shop.works(papers / 2);
        shop.changesToYear(1406);
        shop.works(papers / 2);
    });
}

const int firstSeed = wanted("SUITE_LISTS_SEED", 1);
// Range leaves out its end, so two seeds run: the first and the one after it.
INSTANTIATE_TEST_SUITE_P(Seeds, SameEverywhere, testing::Range(firstSeed, firstSeed + 2));

}  // namespace
