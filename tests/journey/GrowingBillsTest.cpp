// A guest house by chance: money ahead, a bill, a receipt, and two more nights. Each is paid by another key, in the
// window that still stands open or on a later day, and the guest pays what he owes by then. Whatever the program asks
// is answered with Enter. Till, bank and the guest's account hold what was really paid.
#include "driver/AnyPaper.h"
#include "driver/ByChance.h"
#include "driver/Screen.h"

#include <gtest/gtest.h>

#include <map>

namespace {

const QString till = "110001", bank = "102002";

class Host : public WorkByChance {
public:
    using WorkByChance::WorkByChance;

    void works(int guests) {
        doesAndCompares(guests, [this] { hasGuest(); });
    }

private:
    void hasGuest() {
        m_guest = dice.oneOf<QString>({"103002", "103003", "103004"});
        m_price = 0;
        if (dice.percent(60)) leavesMoney();
        stays(dice.oneOf<QString>({"F4", "F5", "typed", "later"}));
        if (dice.percent(50)) leavesMoney();
        stays(dice.oneOf<QString>({"F4", "F5"}));
        stays(dice.oneOf<QString>({"F4", "F5"}));
        leavesWindow();
    }

    void leavesMoney() {
        const int amount = 100 * dice.between(1, 4);
        says(QString("%1 leaves %2").arg(m_guest).arg(amount));
        leavesWindow();
        she.opens("Cash received").enters({m_guest, "@Price", QString::number(amount)});
        leaves();
        books(till, amount);
    }

    // The first night begins the bill, and others are added to it.
    void stays(const QString& way) {
        const int more = 100 * dice.between(1, 9), due = std::max(m_balances[m_guest] + more, 0);
        if (dice.percent(50)) leavesWindow();
        says(QString("%1 stays for %2, %3%4").arg(m_guest).arg(more).arg(way, m_isOpen ? ", in the open window" : ""));
        if (!m_isOpen) she.opens("Sale invoice");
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
        if (std::exchange(m_isOpen, false)) she.isIn("Sale invoice").presses("Esc").isInMainWindow();
    }

    void books(const QString& into, int amount) {
        m_balances[m_guest] -= amount;
        m_balances[into] += amount;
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

    std::map<QString, int> m_balances;  // above 0 he owes it
    QString m_guest;
    int m_price = 0;
    bool m_isOpen = false;
};

class GrowingBills : public testing::TestWithParam<int> {};

TEST_P(GrowingBills, ArePaidOnce) {
    Bookkeeper::works({.language = 2}, [](Bookkeeper& she) {
        she.books(
            "Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('103002','Sara','103'),"
            "('103003','Omid','103'),('103004','Nina','103')");
        she.books(
            "Insert Into Material (MaterialCode,MaterialName,M1,M3,ParentCode) Values ('990001','room','x',1,'99')");
        she.books("Update Dictionary Set DicValue='0' Where DicName='VatPercent'");
        Host(she, unsigned(GetParam())).works(wanted("SUITE_GUESTS", 8));
    });
}

INSTANTIATE_TEST_SUITE_P(Seeds, GrowingBills, testing::Range(1, 1 + wanted("SUITE_GUEST_SEEDS", 2)));

}  // namespace
