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
        m_price = 0;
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

    // The key says how the difference comes back. Right behind the save, "All by card" would say that all of it is paid
    // so, and not in cash.
    void leavesEarly(const QString& way) {
        if (way == "F5") leavesWindow();
        const int less = 10 * dice.between(1, 9);
        changesBill(-less, way, -less);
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
        if (way != "later") books(way == "F5" ? bank : till, due);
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
    int m_price = 0;
    bool m_isOpen = false;
};

class PaidAhead : public testing::TestWithParam<int> {};

template <class Person>
void worksByChance(unsigned seed, int times) {
    Bookkeeper::works({.language = 2}, [=](Bookkeeper& she) {
        she.books(
            "Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('103002','Sara','103'),"
            "('103003','Omid','103'),('103004','Nina','103')");
        she.books(
            "Insert Into Material (MaterialCode,MaterialName,M1,M3,ParentCode) Values ('990001','repair','x',1,'99')");
        she.books("Update Dictionary Set DicValue='0' Where DicName='VatPercent'");
        Person(she, seed).works(times);
    });
}

TEST_P(PaidAhead, IsPaidOnce) {
    worksByChance<Repairer>(unsigned(GetParam()), wanted("SUITE_JOBS", 14));
}

TEST_P(PaidAhead, IsPaidOnceWhileTheBillGrows) {
    worksByChance<Host>(unsigned(GetParam()), wanted("SUITE_GUESTS", 6));
}

INSTANTIATE_TEST_SUITE_P(Seeds, PaidAhead, testing::Range(1, 1 + wanted("SUITE_JOB_SEEDS", 3)));

}  // namespace
