// The first six weeks of a bakery, a repair workshop and a wholesaler, by chance, as the help tells it. They sell from
// the first morning; customers leave advances and cheques, some bounce, suppliers are paid ahead, shelves are counted,
// and the openings are typed in the third week, as things are by then. The clerk is in a hurry: windows stay open
// between papers of a kind, the next one begins by Ctrl+N or is just typed on, some are saved twice or paid by the
// wrong key at first. The books have what there is, and ask nothing beyond what somebody must tell.
#include "driver/AnyPaper.h"
#include "driver/ByChance.h"
#include "driver/Screen.h"
#include "session/Session.h"

#include <gtest/gtest.h>
#include <QTemporaryDir>

#include <algorithm>
#include <map>

namespace {

// opens at the end adds only the customers, the suppliers and 108002. The accounts on this line
// have to come with a new installation.
const QString till = "110001", bank = "102002", walkIn = "103001", cheque = "104001", bounced = "104002";
const QStringList people{"103002", "103003", "103004"}, suppliers{"301002", "301003"};

using Figures = std::map<QString, int>;

// Cost and price are without VAT. They are multiples of 10, so price / 10 and price * 11 / 10 stay
// exact in int.
struct Item {
    QString name;
    int cost, price, there;  // no cost: it is made here, or work; no price: it isn't sold
    Figures madeOf = {};     // for one
};

// Keeps a model beside the program's books. Each paper is typed by keys and noted in the model
// through moves and books, and compares then asks the database for the same figures. Until the
// openings are typed the program knows only what papers have moved, so the model keeps each figure
// twice: as it really is, and as moved.
class Firm : public WorkByChance {
public:
    using Work = void (Firm::*)();
    // A work that is listed more than once is drawn more often. A trade with makes needs an item
    // with madeOf, and one with buys an item with a cost, because those two don't ask whether
    // itemThat found any.
    struct Trade {
        std::map<QString, Item> items;  // those of group 99 are work
        QList<Work> works;
    };

    // Balances are signed, with debits positive: the till holds 5000, and the firm owes its first
    // supplier 8000. The trade is kept by reference and has to outlive the firm.
    Firm(Bookkeeper& bookkeeper, unsigned seed, const Trade& trade)
        : WorkByChance(bookkeeper, seed),
          m_trade(trade),
          m_first{{till, 5000}, {bank, 90000}, {people[0], 3000}, {people[1], 12000}, {suppliers[0], -8000}} {
        for (const auto& [code, item] : trade.items)
            if (!isWork(code)) m_stock[code] = item.there;
        m_owes = m_first;
    }

    void works(int days, int papers) {
        for (int day = 1; day <= days; ++day) {
            // Day 32 becomes 1405/02/01, as 31 / 31 is 1 and 31 % 31 is 0. This fits the Persian
            // calendar for the first six months, which have 31 days each, so for up to 186 days.
            m_day = QString("1405/%1/%2")
                        .arg(1 + (day - 1) / 31, 2, 10, QChar('0'))
                        .arg(1 + (day - 1) % 31, 2, 10, QChar('0'));
            // The window is closed before the date changes, so that the first paper of a day is
            // opened under its own date.
            leavesWindow();
            she.looks([this] { session().WorkingDate = m_day; });
            says("-- " + m_day);
            doesAndCompares(papers, [this] { (this->*dice.oneOf(m_trade.works))(); });
            // Half way through, after the other papers of that day: day 2 of 4, or day 21 of 42.
            // So compares gets to work both without and with the openings.
            if (day == (days + 1) / 2) doesAndCompares(1, [this] { typesOpenings(); });
        }
        leavesWindow();
        seesWhoOwes();
        seesProfit();
    }

    // What was ordered is taken on account, or paid at once, less what he has left before.
    void sells() {
        const QString customer = dice.oneOf(people);
        // Before the openings, the books take what he has paid of last year's debts for an advance, too.
        const bool mayPay = m_isOpened || !m_first.contains(customer) || aheadOf(customer) == 0;
        // If 103002, who owed 3000, pays 5000, he is 2000 ahead, but books without openings have
        // him 5000 ahead. Until they are typed, he then buys on account only.
        sellsTo(customer, mayPay ? dice.oneOf<QString>({"", "", "F4", "F4", "F5"}) : QString());
    }
    // Some way of paying is always drawn here, so the balance of the walk-in customer stays 0.
    void sellsAtCounter() { sellsTo(walkIn, dice.oneOf<QString>({"F4", "F4", "F5"})); }

    // The sale backwards: at a price of 700, 602 is charged with 700 and 304 with 70, and the
    // customer is credited with 770. If the till or the bank pays him out, his account is as
    // before.
    void takesBack() {
        const QString item = itemThat([](const Item& each) { return each.price > 0; });
        const QString customer = dice.oneOf(people);
        if (item.isEmpty()) return;
        const int price = m_trade.items.at(item).price;
        says(customer + " brings back " + item);
        begins("Sales return", customer);
        types({"@MaterialCode", item, "@FCount", "1"});
        const QString way = dice.oneOf<QString>({"", "F4", "F5"});
        // These have to follow begins, which sets m_answers anew.
        m_answers["come off"] = m_answers["Were only"] = "N";  // he gets his money, also when he owes some
        paysBy(way);
        saves();
        moves(item, 1);
        books("602", customer, price);
        books("304", customer, price / 10);
        if (!way.isEmpty()) books(customer, way == "F5" ? bank : till, price * 11 / 10);
    }

    // 30 flour at 20 are 600, with VAT 660. If that is paid at once with 200 ahead, the till gives
    // 460. With 1000 ahead it gives nothing, and 340 stay ahead.
    void buys() {
        const QString item = itemThat([](const Item& each) { return each.cost > 0; });
        const QString supplier = dice.oneOf(suppliers);
        const int count = dice.between(1, 5) * 10, cost = m_trade.items.at(item).cost, price = count * cost * 11 / 10;
        const int ahead = std::max(m_owes[supplier], 0);
        const bool isPaid = dice.percent(30) && (m_isOpened || !m_first.contains(supplier) || ahead == 0);
        says(QString("%1 brings %2 x %3 for %4%5")
                 .arg(supplier)
                 .arg(count)
                 .arg(item)
                 .arg(price)
                 .arg(isPaid ? ", paid" : ""));
        begins("Purchase invoice", supplier);
        types({"@MaterialCode", item, "@FCount", QString::number(count), "@Fi", QString::number(cost)});
        if (isPaid) paysBy("F4");
        if (isPaid) isAskedAhead(ahead);
        saves();
        moves(item, count);
        books("701", supplier, count * cost);
        books("107", supplier, price - count * cost);
        if (isPaid) books(supplier, till, std::max(price - ahead, 0));
    }

    void takesMoney() {
        const QString customer = dice.oneOf(people);
        const int amount = dice.between(1, 20) * 100;
        says(QString("%1 pays %2").arg(customer).arg(amount));
        begins("Cash received", customer);
        types({"@Price", QString::number(amount)});
        saves();
        books(till, customer, amount);
    }

    // Nothing here asks what the till holds, so it can go below zero, and typesOpenings has to
    // manage a credit balance there as well.
    void pays() {
        const QString party = dice.oneOf<QString>({suppliers[0], suppliers[1], "803", "804", "502", bank, "108002"});
        const int amount = dice.between(1, 20) * 100;
        says(QString("%1 gets %2").arg(party).arg(amount));
        begins("Payments and expenses", party);
        types({"@Price", QString::number(amount)});
        saves();
        books(party, till, amount);
    }

    // Only the stock moves and no account is booked. The loss comes up in seesProfit, by the worth
    // of what has gone.
    void spoils() {
        const QString item = itemThat([](const Item&) { return true; }, 1);
        if (item.isEmpty()) return;
        says(item + " is broken or spoiled");
        opens("Stock issue");
        types({"@MaterialCode", item, "@FCount", "1"});
        saves();
        moves(item, -1);
    }

    void takesCheque() {
        const QString customer = dice.oneOf(people);
        receivesCheque(customer, customer, dice.between(5, 30) * 100);
    }
    // Takes the oldest cheque that isn't settled. One that has bounced therefore comes up again,
    // before any later one has its turn, and is then paid for.
    void followsCheque() {
        const auto next = std::ranges::find_if(m_cheques, [](const Cheque& each) { return !each.isGone; });
        if (next == m_cheques.end()) return;
        if (next->isBounced)
            isPaidFor(*next);
        else if (dice.percent(50))
            bounces(*next);
        else
            collects(*next);
    }

    // Sometimes one is missing.
    void counts() {
        const QString item = itemThat([](const Item&) { return true; }, 1);
        // The order of the tests matters: exchange notes the day, so it may run only when the item
        // can be counted. A second count on the same day is skipped. Before the openings the
        // program's stock is not what stands on the shelf, so a count would not fit.
        if (!m_isOpened || item.isEmpty() || std::exchange(m_countedOn[item], m_day) == m_day) return;
        const int missing = dice.below(2);
        says(QString("%1 is counted, %2 missing").arg(item).arg(missing));
        opens("Count of the stock");
        types({"@MaterialCode", item, "@Eini", QString::number(m_stock[item] - missing)});
        saves();
        moves(item, -missing);
    }

    void makes() {
        const QString product = itemThat([](const Item& each) { return !each.madeOf.empty(); });
        const Figures& materials = m_trade.items.at(product).madeOf;
        int count = dice.between(1, 9);
        // The scarcest material sets the limit. A cake needs 2 flour and 3 butter, so 900 flour
        // and 20 butter are enough for min(450, 6) = 6 cakes.
        for (const auto& [material, each] : materials) count = std::min(count, m_stock[material] / each);
        if (count <= 0) return;
        says(QString("%1 x %2 are made").arg(count).arg(product));
        begins("Make goods", product);
        types({QString::number(count)});
        presses("F3");
        saves();
        moves(product, count);
        for (const auto& [material, each] : materials) moves(material, -count * each);
    }

private:
    // The customer is the one who owes the money if the cheque bounces. With isOfBefore it was
    // booked against 950 and not against his account.
    struct Cheque {
        QString number, customer;
        int amount;
        bool isOfBefore, isBounced = false, isGone = false;
    };

    static bool isWork(const QString& item) { return item.startsWith(u"99"); }

    // Draws among the goods that fit and of which at least that many are there, but never work.
    // The result is empty if there are none.
    QString itemThat(const std::function<bool(const Item&)>& fits, int least = 0) {
        QStringList there;
        for (const auto& [code, item] : m_trade.items)
            if (!isWork(code) && fits(item) && m_stock[code] >= least) there << code;
        return there.isEmpty() ? QString() : dice.oneOf(there);
    }

    // This clears the answers, so what a paper may be asked has to be set after opens or begins.
    void opens(const QString& entry) {
        mayBeAsked({});
        leavesWindow();
        she.chooses(entry).isIn({});
        m_window = entry;
    }
    // In a window that is still open, the next paper starts by Ctrl+N or by typing over the last
    // one. Only the second way may bring the question whether to begin the next, so only there is
    // it answered.
    void begins(const QString& entry, const QString& party) {
        if (m_window != entry) {
            opens(entry);
        } else if (dice.percent(50)) {
            presses("Ctrl+N");
            mayBeAsked({});
        } else {
            mayBeAsked({{"begin the next one", "Enter"}});
        }
        types({party});
    }
    // The model never gives out more than m_stock has, so a warning is in order only while the
    // program doesn't know the opening stock: the 40 coffees on the shelf are 0 in its books.
    void mayBeAsked(const std::map<QString, QString>& answers) {
        m_answers = answers;
        if (!m_isOpened) m_answers["exceeds the stock"] = "Y";
    }
    void leavesWindow() {
        if (!m_window.isEmpty()) she.isIn({}).presses("Esc").isInMainWindow();
        m_window.clear();
    }
    // A question may come after any text, so each one is followed by hears before the next is
    // typed.
    void types(const QStringList& texts) {
        for (const QString& text : texts) {
            she.isIn({}).enters({text});
            hears();
        }
    }
    void presses(const QString& keys) {
        she.isIn({}).presses(keys);
        hears();
    }
    // The model books a paper once, so one that a second Ctrl+S posts again shows in compares.
    void saves() {
        presses("Ctrl+S");
        if (dice.percent(25)) presses("Ctrl+S");
    }

    // The first key is drawn by chance and the second is the right one, which has to replace what
    // the first filled in. After F4 and then F5, nothing may be left in the till.
    void paysBy(const QString& way) {
        if (way.isEmpty()) return;
        presses(dice.oneOf<QString>({"F4", "F5"}));
        presses(way);
    }

    // Without openings the books can see an advance where there is none: 103003 owed 12000 and
    // pays 1500, so they have him 1500 ahead while he still owes 10500. That offer is declined.
    // Once the openings are in and nothing is ahead, the question itself is an error.
    void isAskedAhead(int ahead) {
        if (ahead > 0 || !m_isOpened) m_answers["ahead"] = ahead > 0 ? "Enter" : "N";
    }
    // Goes on until no message is left, since one answer may bring up the next. A message with
    // none of the expected words ends the run by an exception, as no key would be known to be
    // right.
    void hears() {
        for (std::optional<ReadMessage> message;;) {
            she.looks([&] { message = messageOnTop(); });
            if (!message) return;
            const auto answer =
                std::ranges::find_if(m_answers, [&](const auto& each) { return message->words.contains(each.first); });
            if (answer == m_answers.end())
                throw std::runtime_error("nobody needs to be told: " + message->words.toStdString());
            she.isIn({}).presses(answer->second);
        }
    }

    void moves(const QString& item, int count) { m_stock[item] += count, m_stockMoved[item] += count; }
    // Debit and credit change by the same amount, so m_moved adds up to 0 over all accounts.
    void books(const QString& debit, const QString& credit, int amount) {
        m_owes[debit] += amount, m_moved[debit] += amount;
        m_owes[credit] -= amount, m_moved[credit] -= amount;
    }

    int unpaidCheques(const QString& customer) {
        int unpaid = 0;
        for (const Cheque& each : m_cheques)
            if (each.customer == customer && each.isBounced && !each.isGone) unpaid += each.amount;
        return unpaid;
    }
    // A bounced cheque stays credited to the customer while 104002 carries it, so it has to come
    // off again here: with a balance of -3000 and 2000 bounced, he is 1000 ahead.
    int aheadOf(const QString& customer) {
        return customer == walkIn ? 0 : std::max(-m_owes[customer] - unpaidCheques(customer), 0);
    }

    // Two breads at 50 and a coffee at 500 are 600, with VAT 660. If the customer is 200 ahead and
    // pays in cash, the till gets 460 and his balance goes from -200 to 0. An empty way leaves the
    // whole 660 on his account.
    void sellsTo(const QString& customer, const QString& way) {
        Figures counts;
        for (const auto& [code, item] : m_trade.items) {
            // Work has no stock and is sold once at most. Goods are limited to what is there,
            // which keeps m_stock from going below zero.
            const int most = isWork(code) ? 1 : std::min(m_stock[code], 9);
            if (item.price > 0 && most > 0 && counts.size() < 3 && dice.percent(40))
                counts[code] = dice.between(1, most);
        }
        if (counts.empty()) return;
        begins("Sale invoice", customer);
        int net = 0;
        for (const auto& [item, count] : counts) {
            says(QString("%1 buys %2 x %3").arg(customer).arg(count).arg(item));
            types({"@MaterialCode", item, "@FCount", QString::number(count)});
            net += count * m_trade.items.at(item).price;
            if (!isWork(item)) moves(item, -count);
        }
        // The advance has to be read before books changes the balance it comes from.
        const int price = net * 11 / 10, ahead = aheadOf(customer);
        says(QString("   for %1, %2, %3 ahead").arg(price).arg(way).arg(ahead));
        paysBy(way);
        // Set after the payment keys and before saving, so a question about the advance is
        // expected only from here on.
        if (!way.isEmpty()) isAskedAhead(ahead);
        saves();
        books(customer, "601", net);
        books(customer, "304", price - net);
        if (!way.isEmpty()) books(way == "F5" ? bank : till, customer, std::max(price - ahead, 0));
    }

    void receivesCheque(const QString& party, const QString& customer, int amount) {
        // Settled cheques stay in the list, so its size gives each a number of its own: 5000, 5001
        // and so on.
        const QString number = QString::number(5000 + m_cheques.size());
        says(QString("%1 gives cheque %2 of %3").arg(party, number).arg(amount));
        begins("Cheque received", party);
        types({"@FC16", number, "1405/03/01", "@Price", QString::number(amount)});
        saves();
        books(cheque, party, amount);
        m_cheques << Cheque{number, customer, amount, party != customer};
    }
    void collects(Cheque& it) {
        says("the bank collects cheque " + it.number);
        opens("Cheque collected");
        types({it.number});
        saves();
        books(bank, cheque, it.amount);
        it.isGone = true;
    }
    // Of those that the firm held before it began, the books know no customer.
    void bounces(Cheque& it) {
        // A cheque usually goes from 104001 to 104002 and waits there for isPaidFor. One from
        // before is charged to the customer's own account and is settled with that, which is why
        // it counts as gone at once.
        says("cheque " + it.number + " bounces");
        opens("Cheque bounced");
        types({it.number});
        if (it.isOfBefore) {
            she.clicks("Master.SubjectCode").presses("Ctrl+A");
            types({it.customer});
        }
        saves();
        books(it.isOfBefore ? it.customer : bounced, cheque, it.amount);
        it.isBounced = true;
        it.isGone = it.isOfBefore;
    }
    // Takes two papers. For 2000 the first credits the customer and the second charges him again,
    // so his balance is as before, while the till has gained 2000 and 104002 has lost it.
    void isPaidFor(Cheque& it) {
        says("cheque " + it.number + " is paid in cash and given back");
        begins("Cash received", it.customer);
        types({"@Price", QString::number(it.amount)});
        saves();
        opens("Cheque given back");
        types({it.customer, it.number});
        saves();
        books(till, it.customer, it.amount);
        books(it.customer, bounced, it.amount);
        it.isGone = true;
    }

    // Types today's counts and balances and confirms that things have moved since the first day.
    // If 300 of 900 flour are used up, 600 is typed, and the program has to show 600 afterwards,
    // not 300.
    void typesOpenings() {
        says("openings");
        opens("Opening stock");
        mayBeAsked({{"moved since the first day", "Y"}});
        // An item that has come down to 0 is typed too. Left out, it would stand in the books at
        // minus what has moved.
        for (const auto& [item, count] : m_stock)
            if (count != 0 || m_stockMoved[item] != 0)
                types({"@MaterialCode", item, QString::number(count), QString::number(worthOf(item))});
        saves();
        opens("Opening balances");
        mayBeAsked({{"moved since the first day", "Y"}});
        for (const QString& account : QStringList{till, bank} + people + suppliers)  // also who has come this year
            if (const int balance = m_owes[account]; balance < 0)
                types({account, "", QString::number(-balance)});
            else if (balance > 0)
                types({account, QString::number(balance)});
            else if (m_moved[account] != 0)
                types({account, "0", ""});
        saves();
        // Set as soon as both openings are saved, because the papers below are already answered by
        // the new rules.
        m_isOpened = true;

        const int held = 4000;
        receivesCheque("950", people[1], held);
        // The capital is what the firm had on the first day: the old cheque, the balances, and the
        // stock without what has moved since. For the bakery that is 4000 + 102000 + 100000 =
        // 206000.
        int capital = held;
        for (const auto& [account, balance] : m_first) capital += balance;
        for (const auto& [item, count] : m_stock) capital += (count - m_stockMoved[item]) * worthOf(item);
        opens("Voucher");
        types({"@SubjectCode", "950", "capital", "@Bedehkar", QString::number(capital)});
        types({"@SubjectCode", "501", "capital", "@Bestankar", QString::number(capital)});
        saves();
        // The openings and the old cheque have 950 on their other side, and the voucher has to
        // clear it. Both figures are set outright, since the model has not followed what the
        // openings put on 950.
        m_owes["501"] = -capital;
        m_owes["950"] = 0;
    }

    // A cake is worth 2 x 20 + 3 x 100 = 340. The method calls itself for each material, so a
    // recipe must not lead back to its own product.
    int worthOf(const QString& item) {
        int worth = m_trade.items.at(item).cost;
        for (const auto& [material, count] : m_trade.items.at(item).madeOf) worth += count * worthOf(material);
        return worth;
    }

    void seesWhoOwes() {
        QStringList owe;
        // The codes stand in the order of the names that opens gives them, from Dairy to Sara.
        // Whoever has neither a balance nor an unpaid cheque gets no line.
        for (const QString person : {"301003", "103003", "301002", "103004", "108002", "103002"}) {
            const int balance = m_owes[person], unpaid = unpaidCheques(person);
            if (balance != 0 || unpaid != 0)
                owe << QString("%1 | %2 | %3 | %4")
                           .arg(person)
                           .arg(std::max(balance, 0))
                           .arg(std::max(-balance, 0))
                           .arg(unpaid);
        }
        she.opens("Debtors and creditors").seesRows("SubjectCode | BedRest | BesRest | Bounced", owe);
        she.presses("Esc").isInMainWindow();
    }

    void seesProfit() {
        int profit = 0;
        for (const char* account : {"601", "602", "701", "803", "804"}) profit -= m_owes[account];
        // Goods in stock are no expense yet. 10 coffees bought at 300 are 3000 on 701 and 3000
        // more in stock, so the profit is 0. Selling one at 500 adds 500 and takes 300 off the
        // stock, which leaves 200. Costs never change within a trade, so an average comes to the
        // same.
        for (const auto& [item, count] : m_stock) profit += m_stockMoved[item] * worthOf(item);
        she.chooses("Profit and loss").isIn({}).presses("Ctrl+Enter").isIn("Profit and loss");
        QStringList lines;
        she.looks([&] { lines = rowsOnTop({"Sharh", "Mondeh"}); });
        // The report separates thousands by commas and the model's figure has none, so they are
        // removed first.
        EXPECT_EQ(lines.last().remove(','), QString("Net profit (loss) | %1").arg(profit));
        endsIfTheBooksDiffer();
        she.presses("Esc").isInMainWindow();
    }

    // Asks for each figure by its code. IsNull turns a code without rows into 0, so figures that
    // are 0 are checked like the others. Vouchers marked by NotUse don't count.
    void compares() override {
        const auto isAs = [this](const Figures& there, const QString& statement) {
            for (const auto& [code, figure] : there)
                EXPECT_EQ(she.books(statement.arg(code)).value(0).toInt(), figure) << qUtf8Printable(code);
        };
        isAs(m_isOpened ? m_stock : m_stockMoved,
             "Select IsNull(Sum(FCountSign),0) From FactorRow Where MaterialCode='%1'");
        isAs(
            m_isOpened ? m_owes : m_moved,
            "Select IsNull(Sum(Bedehkar-Bestankar),0) From Documents Where SubjectCode='%1' And IsNull(NotUse,'')<>'1'");
        endsIfTheBooksDiffer();
    }

    const Trade& m_trade;
    const Figures m_first;          // what was owed on the first day
    Figures m_stock, m_owes;        // what there is
    Figures m_stockMoved, m_moved;  // what of it papers have moved
    QList<Cheque> m_cheques;
    std::map<QString, QString> m_countedOn;
    // m_window is the menu entry of the window left open and is empty in the main window. begins
    // relies on it when it types on, so only opens and leavesWindow change it.
    QString m_day, m_window;
    std::map<QString, QString> m_answers;  // to what he may be asked now
    bool m_isOpened = false;
};

// The figures are cost, price and the count on the first day, and then what one piece takes. Three
// of the twelve works are makes, so about every fourth paper bakes.
const Firm::Trade bakery{
    {{"100001", {"flour", 20, 0, 900}},
     {"100002", {"butter", 100, 0, 700}},
     {"100003", {"coffee", 300, 500, 40}},
     {"100011", {"bread", 0, 50, 0, {{"100001", 1}}}},
     {"100012", {"cake", 0, 900, 0, {{"100001", 2}, {"100002", 3}}}},
     {"100013", {"roll", 0, 30, 0, {{"100001", 1}, {"100002", 1}}}}},
    {&Firm::sellsAtCounter, &Firm::sellsAtCounter, &Firm::sellsAtCounter, &Firm::sells, &Firm::makes, &Firm::makes,
     &Firm::makes, &Firm::buys, &Firm::takesMoney, &Firm::pays, &Firm::spoils, &Firm::counts}};

// Work never gets into m_stock, so its whole price counts as profit.
const Firm::Trade workshop{
    {{"100001", {"battery", 400, 700, 12}},
     {"100002", {"screen", 900, 1500, 8}},
     {"990001", {"repair", 0, 2000, 0}},
     {"990002", {"advice", 0, 300, 0}}},
    {&Firm::takesMoney, &Firm::takesMoney, &Firm::sells, &Firm::sells, &Firm::sells, &Firm::sellsAtCounter, &Firm::buys,
     &Firm::pays, &Firm::spoils, &Firm::counts, &Firm::takesBack}};

// The only trade with followsCheque, so only here can the cheque held from before be collected or
// bounce.
const Firm::Trade wholesaler{
    {{"100001", {"pens", 70, 100, 2000}}, {"100002", {"ink", 250, 400, 500}}, {"100003", {"pads", 30, 50, 900}}},
    {&Firm::sells, &Firm::sells, &Firm::sells, &Firm::takesCheque, &Firm::takesCheque, &Firm::followsCheque,
     &Firm::followsCheque, &Firm::followsCheque, &Firm::buys, &Firm::buys, &Firm::takesMoney, &Firm::pays,
     &Firm::takesBack, &Firm::counts}};

// Writes straight into the tables what the firm takes for granted: the settings, and the parties
// named by the constants at the top. A party added here also needs its place in seesWhoOwes, by
// name.
void opens(Bookkeeper& she, const Firm::Trade& trade) {
    she.isInMainWindow().books(
        "Update Dictionary Set DicValue='yes' Where DicName In ('UseProduction','UseStockCount') "
        "Update Dictionary Set DicValue='10' Where DicName='VatPercent' "
        "Insert Into Subject (SubjectCode,SubjectName,ParentCode,SubjectType) Values ('103002','Sara','103',2),"
        "('103003','Hotel','103',2),('103004','Nina','103',2),('301002','Mill','301',2),('301003','Dairy','301',2),"
        "('108002','Omid','108',2)");
    for (const auto& [code, item] : trade.items) {
        // Each arg fills the lowest places that are left, so the calls have to follow the order of
        // the columns. The group is the first two digits, 10 for goods and 99 for work.
        she.books(
            QString(
                "Insert Into Material (MaterialCode,MaterialName,M1,M2,M3,ParentCode) Values ('%1','%2','x',%3,%4,'%5')")
                .arg(code, item.name)
                .arg(item.cost)
                .arg(item.price)
                .arg(code.left(2)));
        // Recipes belong to a year, which has to be the 1405 that works puts into its dates.
        for (const auto& [material, count] : item.madeOf)
            she.books(
                QString("Insert Into Analyze (SanadYear,MahsoulCode,MahsoulName,MaterialCode,MaterialName,FCount) "
                        "Values (1405,'%1','%2','%3','%4',%5)")
                    .arg(code, item.name, material, trade.items.at(material).name)
                    .arg(count));
    }
}

void lives(const Firm::Trade& trade) {
    const QTemporaryDir folder;
    // Fills the tables in a session of its own, so that the one below starts with the settings and
    // goods in place. The folder has to outlive both.
    Bookkeeper::works({.folder = folder.path(), .language = 2}, [&](Bookkeeper& she) { opens(she, trade); });
    Bookkeeper::works({.folder = folder.path(), .language = 2}, [&](Bookkeeper& she) {
        she.isInMainWindow();
        Firm(she, unsigned(wanted("SUITE_WEEKS_SEED", 1)), trade)
            .works(wanted("SUITE_WEEKS_DAYS", 4), wanted("SUITE_WEEKS_PAPERS", 8));
    });
}

TEST(FirstWeeks, OfABakery) {
    lives(bakery);
}
TEST(FirstWeeks, OfAWorkshop) {
    lives(workshop);
}
TEST(FirstWeeks, OfAWholesaler) {
    lives(wholesaler);
}

}  // namespace
