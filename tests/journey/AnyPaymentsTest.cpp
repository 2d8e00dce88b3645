// Invoices and returns of all kinds by chance, each paid at once, in parts or later, and corrected meanwhile, in the
// same window or on a later day. What was handed over is reckoned beside the books: each save must leave them so.
#include "driver/AnyPaper.h"
#include "driver/ByChance.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

struct Kind {
    QString window, group;  // of the parties
    bool hasWalkIns;
};

const QList<Kind> kinds{{"Sale invoice", "103", true},
                        {"Sales return", "103", true},
                        {"Purchase invoice", "301", false},
                        {"Purchase return", "301", false}};

class Cashier : public WorkByChance {
public:
    using WorkByChance::WorkByChance;

    void works(int papers) {
        doesAndCompares(papers, [this] { hasPaper(); });
    }

private:
    // Each has a party of its own, who owes nothing besides, or none.
    void hasPaper() {
        m_kind = dice.oneOf(kinds);
        m_isWalkIn = m_kind.hasWalkIns && dice.percent(40);
        const QString party = m_isWalkIn ? "103001" : m_kind.group + QString::number(100 + ++m_parties);
        if (!m_isWalkIn)
            she.books(QString("Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('%1','P%1','%2')")
                          .arg(party, m_kind.group));
        m_count = dice.between(1, 6);
        m_discount = m_cash = m_card = m_left = 0;
        says(QString("%1 of %2: %3 at 100").arg(m_kind.window, party).arg(m_count));
        she.opens(m_kind.window).enters({party, "@MaterialCode", "990001", "@FCount", QString::number(m_count)});
        she.enters({"@Fi", "100"});
        m_isOpen = true;
        m_key.clear();
        pays();
        for (int times = dice.between(1, 4); times > 0; --times) {
            if (dice.percent(60)) leavesWindow();
            if (!m_isOpen) opensAgain(dice.percent(40));
            if (dice.percent(65)) changesTotal();
            pays();
        }
        leavesWindow();
    }

    int total() const { return m_count * 100 - m_discount; }
    int open() const { return total() + m_left - m_cash - m_card; }

    void leavesWindow() {
        if (std::exchange(m_isOpen, false)) she.isIn(m_kind.window).presses("Esc").isInMainWindow();
    }

    void opensAgain(bool isLater) {
        says(isLater ? "a later day" : "opened again");
        if (isLater)
            she.books(
                "Update Factor Set UserDate='1405/01/01',DateEdit=Case When IsNull(DateEdit,'')='' Then '' Else "
                "'1405/01/01' End");
        she.opens(m_kind.window).presses("Ctrl+End");
        m_isOpen = true;
        m_isLater = isLater;
        m_key.clear();
    }

    void changesTotal() {
        const int before = total();
        if (dice.percent(60)) {
            m_count = dice.between(1, 8);
            she.clicks("FCount", 1).enters({QString::number(m_count)});
        } else {
            m_discount = dice.percent(30) ? 0 : 10 * dice.between(1, 9);
            she.presses("F8").enters({QString::number(m_discount)});
        }
        m_left = std::max(m_left - std::max(total() - before, 0), 0);
    }

    void pays() {
        QString way = dice.oneOf<QString>({"F4", "F5", "F4", "F5", "Master.C2", "Master.C3", ""});
        int& typed = way == "Master.C2" ? m_cash : m_card;
        if (way.startsWith('M') && (open() < 20 || typed < 0 || m_isWalkIn)) way.clear();
        // Another key behind a save would say that all was paid so. The first one's payment goes on following the
        // total.
        if (!m_key.isEmpty() && (open() != 0 || way.startsWith('F'))) way = m_key;
        // Without a name, nobody gets the difference by card.
        if (m_isWalkIn && (m_card > total() || m_cash < 0 || (open() < 0 && m_cash >= total()))) way = "F4";
        says(QString("  %1, of which %2 in cash, %3 by card: %4").arg(total()).arg(m_cash).arg(m_card).arg(way));
        m_isPart = m_comesBack = false;
        if (way.startsWith('F'))
            pressesKey(way);
        else if (!way.isEmpty())
            types(way, typed);
        const int tooMuch = way.isEmpty() ? std::min(-open(), m_cash) : 0;
        saves();
        if (m_isWalkIn) m_cash = total() - m_card;
        if (tooMuch > 0 && !m_isWalkIn) (m_comesBack ? m_cash : m_left) += m_comesBack ? -tooMuch : tooMuch;
        m_left = std::min(m_left, std::max(m_cash, 0));
        compares();
        if (m_isPart || m_comesBack) leavesWindow();  // meanwhile the window still knows what it was before
        m_isLater = false;
    }

    // It pays what is open, or gives back what is too much. With nothing open, all was paid the other way. What only a
    // walk-in customer's save has counted as cash is open for "All by card".
    void pressesKey(const QString& key) {
        int &thisWay = key == "F4" ? m_cash : m_card, &otherWay = key == "F4" ? m_card : m_cash;
        if (m_isWalkIn && key == "F5" && m_key.isEmpty()) m_cash = std::min(m_cash, 0);
        const bool wasWrong = key != m_key && open() == 0 && thisWay == 0 && m_left == 0;
        if (wasWrong)
            std::swap(thisWay, otherWay);
        else
            thisWay += open();
        she.presses(key);
        hears();
        m_key = key;
    }

    // On a later day she types only what comes besides.
    void types(const QString& field, int& paid) {
        const int part = dice.percent(30) ? open() : 10 * dice.between(1, open() / 10 - 1);
        m_isPart = m_isLater && paid > 0;
        she.clicks(field).enters({QString::number(m_isPart ? part : paid + part)});
        paid += part;
        m_key.clear();
    }

    void saves() {
        she.presses("Ctrl+S");
        hears();
    }

    void hears() {
        for (std::optional<ReadMessage> message;;) {
            she.looks([&] { message = messageOnTop(); });
            if (!message) return;
            says("   " + message->words);
            bool isYes = message->words.contains("besides that") && m_isPart;
            if (message->words.contains("given back")) isYes = m_comesBack = dice.percent(50);
            she.isIn({}).presses(isYes ? "Y" : "N");
        }
    }

    void compares() override {
        EXPECT_EQ(she.books("Select Top 1 C1,IsNull(C2,0),IsNull(C3,0) From Factor Order By FactorId Desc").join(""),
                  QString("%1 | %2 | %3").arg(total()).arg(m_cash).arg(m_card));
        endsIfTheBooksDiffer();
    }

    Kind m_kind;
    int m_parties = 0, m_count = 0, m_discount = 0;
    int m_cash = 0, m_card = 0;
    int m_left = 0;  // cash beyond the total that stays on the account, and pays for what is added
    QString m_key;   // pressed last in this window
    bool m_isWalkIn = false, m_isOpen = false, m_isLater = false;
    bool m_isPart = false, m_comesBack = false;  // what she answers
};

class AnyPayments : public testing::TestWithParam<int> {};

TEST_P(AnyPayments, StandAsTheyWereMade) {
    Bookkeeper::works({.language = 2}, [](Bookkeeper& she) {
        she.books(
            "Insert Into Material (MaterialCode,MaterialName,M1,M2,M3,ParentCode) Values "
            "('990001','repair','x',100,100,'99')");
        she.books("Update Dictionary Set DicValue='0' Where DicName='VatPercent'");
        Cashier(she, unsigned(GetParam())).works(wanted("SUITE_PAYMENTS", 8));
    });
}

INSTANTIATE_TEST_SUITE_P(Seeds, AnyPayments, testing::Range(1, 1 + wanted("SUITE_PAYMENT_SEEDS", 3)));

}  // namespace
