// Days of a repairer and of a guest house by chance, whose customers leave money ahead and pay the rest in cash, by
// card, typed or later. Till, bank and customers' accounts hold what was really paid.
#include "driver/AnyPaper.h"
#include "driver/ByChance.h"
#include "driver/Screen.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <map>

namespace {

const QStringList people{"103002", "103003", "103004"};
const QString sale = "Sale invoice", till = "110001", bank = "102002";

struct Job {
    QString customer;
    int price, paid;
    QString into;  // till or bank
};

// Compares what people owe, and what was paid, with the books.
class Shop : public WorkByChance {
public:
    using WorkByChance::WorkByChance;

protected:
    int ahead(const QString& customer) { return std::max(-m_balances[customer], 0); }

    // He leaves it besides whatever else he has paid, also when that was as much.
    int receivesFrom(const QString& customer) {
        const int amount = 100 * dice.between(1, 9);
        says(QString("%1 leaves %2").arg(customer).arg(amount));
        she.opens("Cash received").enters({customer, "@Price", QString::number(amount)}).presses("Ctrl+S");
        bool isAsked = false;
        she.looks([&] { isAsked = messageOnTop().has_value(); });
        if (isAsked) she.reads("count twice").presses("Y");
        she.isIn("Cash received").presses("Esc").isInMainWindow();
        return amount;
    }

    std::map<QString, int> m_balances;

private:
    void compares() override {
        QStringList expected;
        for (const auto& [account, balance] : m_balances)
            if (balance != 0) expected << QString("%1 | %2").arg(account).arg(balance);
        EXPECT_EQ(she.books("Select SubjectCode,Sum(Bedehkar-Bestankar) From Documents Where SubjectCode<'2' And "
                            "IsNull(NotUse,'')<>'1' Group By SubjectCode Having Sum(Bedehkar-Bestankar)<>0 Order By 1"),
                  expected);
        endsIfTheBooksDiffer();
    }
};

// People fetch their things, and take a trifle along that they pay. Jobs are corrected, deleted, and put under the
// right name. Each question is answered with Enter, but for the trifles.
class Repairer : public Shop {
public:
    using Shop::Shop;

    void works(int times) {
        using Work = void (Repairer::*)();
        const QList<Work> all{&Repairer::takesMoney, &Repairer::takesMoney, &Repairer::givesBack,
                              &Repairer::givesBack,  &Repairer::givesBack,  &Repairer::mistakesOne,
                              &Repairer::worksMore,  &Repairer::deletesOne, &Repairer::sellsTrifle};
        doesAndCompares(times, [&] { (this->*dice.oneOf(all))(); });
    }

private:
    void books(const Job& job, int sign = 1) {
        m_balances[job.customer] += sign * (job.price - job.paid);
        m_balances[job.into] += sign * job.paid;
    }

    void takesMoney() {
        const QString customer = dice.oneOf(people);
        books({customer, 0, receivesFrom(customer), till});
    }

    void types(const QString& customer, int price) {
        she.opens(sale).enters({customer, "@MaterialCode", "990001", "1", QString::number(price)});
    }

    void saves(bool isAsked) {
        she.presses("Ctrl+S");
        if (isAsked) she.reads("ahead").presses("Enter");
        she.isIn(sale).presses("Esc").isInMainWindow();
    }

    void givesBack() {
        const QString customer = dice.oneOf(people), way = dice.oneOf<QString>({"F4", "F5", "typed", "later"});
        const int price = 100 * dice.between(1, 9), due = std::max(price - ahead(customer), 0);
        says(QString("%1 fetches %2, %3").arg(customer).arg(price).arg(way));
        types(customer, price);
        if (way.startsWith('F')) she.presses(way);
        if (way == "typed") she.clicks("Master.C2").enters({QString::number(due)});
        saves(way.startsWith('F') && ahead(customer) > 0);
        m_jobs << Job{customer, price, way == "later" ? 0 : due, way == "F5" ? bank : till};
        books(m_jobs.last());
    }

    // Who has left nothing pays all, and then it was somebody else.
    void mistakesOne() {
        const QStringList wrong{people[0], people[1]}, right{people[1], people[2]};
        const int which = dice.below(2), price = 100 * dice.between(1, 9);
        if (ahead(wrong[which]) > 0) return;
        const QString& customer = right[which];
        says(QString("%1 fetches %2 as %3").arg(customer).arg(price).arg(wrong[which]));
        types(wrong[which], price);
        she.presses("F4");
        saves(false);
        she.opens(sale).presses("Ctrl+End Up").enters({"", customer});
        saves(ahead(customer) > 0);
        m_jobs << Job{customer, price, std::max(price - ahead(customer), 0), till};
        books(m_jobs.last());
    }

    // He pays what it costs more, and there is nothing that he has left.
    void worksMore() {
        if (m_jobs.isEmpty() || ahead(m_jobs.last().customer) > 0 || m_jobs.last().into != till) return;
        Job& job = m_jobs.last();
        says("it costs 50 more");
        books(job, -1);
        job.price += 50;
        job.paid += 50;
        books(job);
        she.opens(sale).presses("Ctrl+End").enters({"@Fi", QString::number(job.price)});
        she.clicks("Master.C2").enters({QString::number(job.paid)});
        saves(false);
    }

    // He pays it at once, and his money stays for the job.
    void sellsTrifle() {
        const QString customer = dice.oneOf(people), way = dice.oneOf<QString>({"F4", "F5"});
        const int price = 10 * dice.between(1, 9);
        says(QString("%1 takes a trifle of %2 along, %3").arg(customer).arg(price).arg(way));
        types(customer, price);
        she.presses(way).presses("Ctrl+S");
        if (ahead(customer) > 0) she.reads("ahead").presses("N");
        she.isIn(sale).presses("Esc").isInMainWindow();
        m_jobs << Job{customer, price, price, way == "F5" ? bank : till};
        books(m_jobs.last());
    }

    void deletesOne() {
        if (m_jobs.isEmpty()) return;
        says("and is deleted");
        she.opens(sale).presses("Ctrl+End Shift+Del").reads("Delete this document").presses("Y");
        she.isIn(sale).presses("Esc").isInMainWindow();
        books(m_jobs.takeLast(), -1);
    }

    QList<Job> m_jobs;
};

// A guest house: a dinner on account, money ahead, a bill, a receipt, two more nights, and guests who leave early. Each
// is paid by another key, in the window that still stands open or on a later day, and the guest pays what he owes by
// then. All questions are answered with Enter.
class Host : public Shop {
public:
    using Shop::Shop;

    void works(int guests) {
        doesAndCompares(guests, [this] { hasGuest(); });
    }

private:
    void hasGuest() {
        m_guest = dice.oneOf(people);
        m_price = m_paid = 0;
        const bool owes = dice.percent(30);
        if (owes) eatsOnAccount();
        if (dice.percent(60)) leavesMoney();
        stays(owes ? "typed" : dice.oneOf<QString>({"F4", "F5", "typed", "later"}));
        if (dice.percent(50)) leavesMoney();
        stays(dice.oneOf<QString>({"F4", "F5"}));
        if (dice.percent(40) && m_balances[m_guest] == 0) leavesEarly(dice.oneOf<QString>({"F4", "F5"}));
        stays(dice.oneOf<QString>({"F4", "F5"}));
        leavesWindow();
    }

    void leavesMoney() {
        leavesWindow();
        books(till, receivesFrom(m_guest));
    }

    // He pays it with the first night.
    void eatsOnAccount() {
        const int price = 10 * dice.between(1, 9);
        says(QString("%1 eats for %2, on account").arg(m_guest).arg(price));
        she.opens(sale).enters({m_guest, "@MaterialCode", "990001", "1", QString::number(price)}).presses("Ctrl+S");
        she.presses("Esc").isInMainWindow();
        m_balances[m_guest] += price;
    }

    // The first night begins the bill, and others are added to it.
    void stays(const QString& way) {
        const int more = 100 * dice.between(1, 9);
        changesBill(more, way, std::max(m_balances[m_guest] + more, 0));
    }

    // The key says how the difference comes back, but only of what was paid with the bill: money that was left before
    // stays on his account, and pays for the next night. Right behind the save, "All by card" would say that all of it
    // is paid so, and not in cash.
    void leavesEarly(const QString& way) {
        if (way == "F5") leavesWindow();
        const int less = 10 * dice.between(1, 9);
        changesBill(-less, way, -std::min(less, m_paid));
    }

    void changesBill(int more, const QString& way, int due) {
        if (dice.percent(50)) leavesWindow();
        says(QString("%1 stays for %2, %3%4").arg(m_guest).arg(more).arg(way, m_isOpen ? ", in the open window" : ""));
        if (!m_isOpen) she.opens(sale);
        m_isOpen = true;
        if (m_price == 0)
            she.enters({m_guest, "@MaterialCode", "990001", "1"});
        else
            she.presses("Ctrl+End");
        m_price += more;
        hears();
        she.clicks("Fi", 1).enters({QString::number(m_price)});
        if (way == "typed") she.clicks("Master.C2").enters({QString::number(due)});
        if (way.startsWith('F')) she.presses(way);
        hears();
        she.presses("Ctrl+S");
        hears();
        m_balances[m_guest] += more;
        if (way == "later") return;
        books(way == "F5" ? bank : till, due);
        m_paid += due;
    }

    void hears() {
        for (std::optional<ReadMessage> message;;) {
            she.looks([&] { message = messageOnTop(); });
            if (!message) return;
            says("   " + message->words);
            she.isIn({}).presses("Enter");
        }
    }

    void leavesWindow() {
        if (std::exchange(m_isOpen, false)) she.isIn(sale).presses("Esc").isInMainWindow();
    }

    void books(const QString& into, int amount) {
        m_balances[m_guest] -= amount;
        m_balances[into] += amount;
    }

    QString m_guest;
    int m_price = 0, m_paid = 0;  // of the bill
    bool m_isOpen = false;
};

// A tailor's customers. One leaves a deposit or something old in part exchange, pays his curtains in parts on several
// days, in cash and by card, with the invoice or by a receipt, and may bring some of them back. What he has paid and
// owes is reckoned before anything is typed. Questions are answered with Enter, or as they are meant.
class Tailor : public Shop {
public:
    Tailor(Bookkeeper& bookkeeper, unsigned seed, bool isAttentive)
        : Shop(bookkeeper, seed), m_isAttentive(isAttentive) {}

    void works(int customers) {
        she.books(
            "Insert Into Material (MaterialCode,MaterialName,M1,M2,M3,ParentCode) Values "
            "('100001','curtain','pcs',50,200,'10'),('100002','old curtain','pcs',0,40,'10')");
        she.books(
            "Insert Into FactorRow (SanadYear,SType,AType,FactorNum,AnbarColCode,MaterialCode,FCount,FCountSign) "
            "Values (1405,1,114,1,'101','100001',99999,99999)");
        doesAndCompares(customers, [this] { hasCustomer(); });
    }

private:
    void hasCustomer() {
        m_customer = QString::number(103100 + ++m_customers);
        she.books(QString("Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('%1','C%1','103')")
                      .arg(m_customer));
        m_inCash = m_byCard = 0;
        const int deposit = dice.percent(40) ? 10 * dice.between(1, 30) : 0;
        if (deposit > 0) pays(deposit, dice.percent(50));
        const int old = deposit == 0 && dice.percent(40) ? 10 * dice.between(1, 20) : 0;
        if (old > 0) givesInExchange(old);
        m_price = 10 * dice.between(25, 90);
        m_pieces = dice.between(1, 5);
        bills(old);
        for (int parts = dice.between(0, 3); parts > 0 && owed() > 10; --parts) paysPart();
        if (m_isAttentive && m_inCash > 1 && dice.percent(30)) wasMistyped();
        if (dice.percent(40)) bringsBack(dice.between(1, m_pieces));
        if (owed() > 10 && dice.percent(50)) paysPart();
    }

    int owed() { return m_balances[m_customer]; }

    // Saved papers are of an earlier day from now on.
    void comesToNextDay() {
        she.books(
            "Update Factor Set UserDate='1405/01/01',DateEdit=Case When IsNull(DateEdit,'')='' Then '' Else "
            "'1405/01/01' End");
    }

    void books(int amount, bool isByCard) {
        m_balances[m_customer] -= amount;
        m_balances[isByCard ? bank : till] += amount;
    }

    void pays(int amount, bool isByCard) {
        says(QString("%1 pays %2%3 by a receipt").arg(m_customer).arg(amount).arg(isByCard ? " by card" : ""));
        she.opens("Cash received").enters({m_customer, "@Price", QString::number(amount)});
        if (isByCard) she.presses("F5");
        saves("Cash received");
        books(amount, isByCard);
    }

    // Without a name, or from him and paid with F4. What it is worth counts as cash that he pays.
    void givesInExchange(int worth) {
        const bool hasName = dice.percent(50);
        says(QString("%1 gives something old for %2%3").arg(m_customer).arg(worth).arg(hasName ? "" : ", unnamed"));
        she.opens("Purchase invoice").enters({hasName ? m_customer : "103001", "@MaterialCode", "100002", "1"});
        she.enters({"@Fi", QString::number(worth)});
        if (hasName) she.presses("F4");
        saves("Purchase invoice");
        m_balances[till] -= worth;
    }

    void bills(int old) {
        const int total = m_price * m_pieces, due = owed() + total;
        const QString way = old > 0 ? dice.oneOf<QString>({"F4", "card and F4"})
                                    : dice.oneOf<QString>({"F4", "F5", "C2", "C2", "C3", "C3", "both", "later"});
        says(QString("%1 buys %2 at %3, %4").arg(m_customer).arg(m_pieces).arg(m_price).arg(way));
        she.opens(sale).enters({m_customer, "@MaterialCode", "100001", "@FCount", QString::number(m_pieces)});
        she.enters({"@Fi", QString::number(m_price)});
        m_balances[m_customer] += total;
        if (way == "card and F4") {
            types(m_byCard, std::max(due - old, 0), true);
            she.presses("F4");
            books(owed(), false);
        } else if (way.startsWith('F')) {
            she.presses(way);
            (way == "F5" ? m_byCard : m_inCash) = std::max(due, 0);
            books(std::max(due, 0), way == "F5");
        } else if (due > 20) {
            if (way == "C2" || way == "both") types(m_inCash, dice.between(1, due / 2), false);
            if (way == "C3" || way == "both") types(m_byCard, dice.between(1, due / 2), true);
        }
        saves(sale);
    }

    void types(int& field, int amount, bool isByCard) {
        says(QString("  types %1%2 over %3").arg(amount).arg(isByCard ? " by card" : "").arg(field));
        she.clicks(isByCard ? "Master.C3" : "Master.C2").enters({QString::number(amount)});
        field += amount;
        books(amount, isByCard);
    }

    void paysPart() {
        comesToNextDay();
        const bool isByCard = dice.percent(50);
        const int part = dice.percent(30) ? owed() : dice.between(1, owed());
        if (dice.percent(25)) return pays(part, isByCard);
        she.opens(sale).presses("Ctrl+End");
        int& field = isByCard ? m_byCard : m_inCash;
        if (dice.percent(25)) {
            says(QString("%1 pays the rest%2").arg(m_customer, isByCard ? " by card" : ""));
            she.presses(isByCard ? "F5" : "F4");
            hears();
            field += owed();
            books(owed(), isByCard);
        } else {
            const bool isEqual = field > 0 && field <= owed() && dice.percent(40);
            types(field, isEqual ? field : part, isByCard);
        }
        saves(sale);
    }

    // The cash was less than it says, and she answers that this came in its place.
    void wasMistyped() {
        comesToNextDay();
        const int right = dice.between(1, m_inCash - 1);
        says(QString("the cash of %1 was %2, not %3").arg(m_customer).arg(right).arg(m_inCash));
        she.opens(sale).presses("Ctrl+End").clicks("Master.C2").enters({QString::number(right)});
        books(right - std::exchange(m_inCash, right), false);
        m_isCorrecting = true;
        saves(sale);
        m_isCorrecting = false;
    }

    // What he owes is less by it, and he gets the rest.
    void bringsBack(int pieces) {
        comesToNextDay();
        const int worth = pieces * m_price, back = std::max(worth - std::max(owed(), 0), 0);
        const bool isByCard = dice.percent(50);
        says(QString("%1 brings %2 back and gets %3%4")
                 .arg(m_customer)
                 .arg(pieces)
                 .arg(back)
                 .arg(isByCard ? " by card" : ""));
        she.opens("Sales return").enters({m_customer, "@MaterialCode", "100001", "@FCount", QString::number(pieces)});
        she.enters({"@FC3"}).presses(isByCard ? "F5" : "F4");
        saves("Sales return");
        m_balances[m_customer] -= worth;
        books(-back, isByCard);
    }

    void saves(const QString& window) {
        she.presses("Ctrl+S");
        hears();
        she.isIn(window).presses("Esc").isInMainWindow();
    }

    void hears() {
        for (std::optional<ReadMessage> message;;) {
            she.looks([&] { message = messageOnTop(); });
            if (!message) return;
            says("   " + message->words);
            const bool isNo = m_isCorrecting && message->words.contains("besides that");
            she.isIn({}).presses(!m_isAttentive || !message->isQuestion ? "Enter" : isNo ? "N" : "Y");
        }
    }

    const bool m_isAttentive;
    bool m_isCorrecting = false;
    QString m_customer;
    int m_customers = 0, m_price = 0, m_pieces = 0;
    int m_inCash = 0, m_byCard = 0;  // paid with the invoice
};

class PaidAhead : public testing::TestWithParam<int> {};

template <class Person, class... Traits>
void worksByChance(unsigned seed, int times, Traits... traits) {
    Bookkeeper::works({.language = 2}, [=](Bookkeeper& she) {
        she.books(
            "Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('103002','Sara','103'),"
            "('103003','Omid','103'),('103004','Nina','103')");
        she.books(
            "Insert Into Material (MaterialCode,MaterialName,M1,M3,ParentCode) Values ('990001','repair','x',1,'99')");
        she.books("Update Dictionary Set DicValue='0' Where DicName='VatPercent'");
        Person(she, seed, traits...).works(times);
    });
}

TEST_P(PaidAhead, IsPaidOnce) {
    worksByChance<Repairer>(unsigned(GetParam()), wanted("SUITE_JOBS", 14));
}

TEST_P(PaidAhead, IsPaidOnceWhileTheBillGrows) {
    worksByChance<Host>(unsigned(GetParam()), wanted("SUITE_GUESTS", 6));
}

TEST_P(PaidAhead, IsPaidInParts) {
    worksByChance<Tailor>(unsigned(GetParam()), wanted("SUITE_TAILORS_CUSTOMERS", 5), false);
}

TEST_P(PaidAhead, IsPaidInPartsToWhoReads) {
    worksByChance<Tailor>(unsigned(GetParam()), wanted("SUITE_TAILORS_CUSTOMERS", 5), true);
}

INSTANTIATE_TEST_SUITE_P(Seeds, PaidAhead, testing::Range(1, 1 + wanted("SUITE_JOB_SEEDS", 3)));

}  // namespace
