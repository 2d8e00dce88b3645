// A repairer's days by chance: customers leave money ahead, fetch their things and pay the rest in cash, by card, typed
// or later. Jobs are corrected, deleted, and put under the right name. Till, bank and customers' accounts hold what was
// really paid, when each question is answered with Enter.
#include "driver/ByChance.h"
#include "driver/Screen.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <set>

namespace {

const QStringList people{"103002", "103003", "103004"};
const QString sale = "Sale invoice", till = "110001", bank = "102002";

struct Job {
    QString customer;
    int price, paid;
    QString into;  // till or bank
};

class Repairer : public WorkByChance {
public:
    using WorkByChance::WorkByChance;

    void works(int times) {
        using Work = void (Repairer::*)();
        const QList<Work> all{&Repairer::takesMoney, &Repairer::takesMoney, &Repairer::givesBack,
                              &Repairer::givesBack,  &Repairer::givesBack,  &Repairer::mistakesOne,
                              &Repairer::worksMore,  &Repairer::deletesOne};
        doesAndCompares(times, [&] { (this->*dice.oneOf(all))(); });
    }

private:
    int ahead(const QString& customer) { return std::max(-m_balances[customer], 0); }

    void books(const Job& job, int sign = 1) {
        m_balances[job.customer] += sign * (job.price - job.paid);
        m_balances[job.into] += sign * job.paid;
    }

    void takesMoney() {
        const QString customer = dice.oneOf(people);
        int amount = 100 * dice.between(1, 9);
        while (!m_left.insert({customer, amount}).second) amount += 100;  // the same once more may be a slip
        says(QString("%1 leaves %2").arg(customer).arg(amount));
        she.opens("Cash received").enters({customer, "@Price", QString::number(amount)});
        leaves();
        books({customer, 0, amount, till});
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

    void deletesOne() {
        if (m_jobs.isEmpty()) return;
        says("and is deleted");
        she.opens(sale).presses("Ctrl+End Shift+Del").reads("Delete this document").presses("Y");
        she.isIn(sale).presses("Esc").isInMainWindow();
        books(m_jobs.takeLast(), -1);
    }

    void compares() override {
        QStringList expected;
        for (const auto& [account, balance] : m_balances)
            if (balance != 0) expected << QString("%1 | %2").arg(account).arg(balance);
        EXPECT_EQ(she.books("Select SubjectCode,Sum(Bedehkar-Bestankar) From Documents Where SubjectCode<'2' And "
                            "IsNull(NotUse,'')<>'1' Group By SubjectCode Having Sum(Bedehkar-Bestankar)<>0 Order By 1"),
                  expected);
        endsIfTheBooksDiffer();
    }

    std::map<QString, int> m_balances;
    std::set<std::pair<QString, int>> m_left;  // ahead, by customer
    QList<Job> m_jobs;
};

class PaidAhead : public testing::TestWithParam<int> {};

TEST_P(PaidAhead, IsPaidOnce) {
    Bookkeeper::works({.language = 2}, [](Bookkeeper& she) {
        she.books(
            "Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('103002','Sara','103'),"
            "('103003','Omid','103'),('103004','Nina','103')");
        she.books(
            "Insert Into Material (MaterialCode,MaterialName,M1,M3,ParentCode) Values ('990001','repair','x',1,'99')");
        she.books("Update Dictionary Set DicValue='0' Where DicName='VatPercent'");
        Repairer(she, unsigned(GetParam())).works(wanted("SUITE_JOBS", 14));
    });
}

INSTANTIATE_TEST_SUITE_P(Seeds, PaidAhead, testing::Range(1, 1 + wanted("SUITE_JOB_SEEDS", 3)));

}  // namespace
