// Five months of a bank account whose statements are on paper. She marks what the paper has, at once or in several
// looks, and what the bank does later is still open then. "Balance at the bank" must be what the paper ends with.
#include "driver/ByChance.h"
#include "driver/Screen.h"
#include "toolkit/table/GridTable.h"
#include "toolkit/values/AmountRules.h"

#include <gtest/gtest.h>
#include <QTemporaryDir>

#include <algorithm>

namespace {

// Days of her statements: the month alone, all since New Year, or all since the last day of the one before.
enum class Since { Month, NewYear, LastDay };

class Clerk : WorkByChance {
public:
    Clerk(Bookkeeper& bookkeeper, unsigned seed, Since since) : WorkByChance(bookkeeper, seed), m_since(since) {}

    void works(int months) {
        for (m_month = 1; m_month <= months; ++m_month) {
            for (int count = dice.between(3, 7); count > 0; --count) books(dice.between(1, 31));
            doesAndCompares(dice.between(1, 3), [&] { looksAtThePaper(dice.between(1, 9)); });
            m_isLastLook = true;
            doesAndCompares(1, [&] { looksAtThePaper(1000); });
            m_isLastLook = false;
            if (dice.percent(40)) books(dice.between(1, 31));  // of the month that she has just done
        }
    }

private:
    struct Line {
        int amount, paidIn;  // the month in which the bank has it
        bool isMarked = false;
    };

    static QString dayOf(int month, int day) { return QString("1405/0%1/%2").arg(month).arg(day, 2, 10, QChar(u'0')); }
    QString lastDay() const { return dayOf(m_month, 31); }
    QString firstDay() const {
        if (m_since == Since::Month || m_month == 1) return dayOf(m_month, 1);
        return m_since == Since::NewYear ? dayOf(1, 1) : dayOf(m_month - 1, 31);
    }

    void books(int day) {
        const int amount = dice.oneOf<int>({100, 200, 200, 350, -50, -70, -120});
        const int later = amount > 0 ? 0 : dice.below(4);  // suppliers bring their cheques to the bank some day
        m_lines << Line{amount, m_month + later};
        says(QString("%1 %2, at the bank in month %3").arg(dayOf(m_month, day)).arg(amount).arg(m_month + later));
        she.books(QString("Insert Into Documents (SanadYear,SanadNum,SanadDate,SubjectCode,Bedehkar,Bestankar,DocNote) "
                          "Values (1405,%1,'%2','102002',%3,%4,'%5')")
                      .arg(m_lines.size())
                      .arg(dayOf(m_month, day))
                      .arg(std::max(amount, 0))
                      .arg(std::max(-amount, 0))
                      .arg(amount > 0 ? "takings" : "cheque"));
    }

    // Marks so many lines. Equal amounts are alike to her.
    void looksAtThePaper(int most) {
        const QString window = "تطبیق با صورت‌حساب بانک";
        she.opens(window).enters({"102002", firstDay(), lastDay()}).presses("Ctrl+Enter").isIn(window);
        QStringList rows;
        she.looks([&] { rows = rowsOnTop({"Tag", "Deposit", "Withdrawal"}).replaceInStrings(",", ""); });
        for (int row = 0; row < rows.size() && most > 0; ++row) {
            const QStringList cells = rows[row].split(" | ");
            const int amount = int((amountOrZero(cells[1]) - amountOrZero(cells[2])).toDouble());
            const auto line = std::ranges::find_if(m_lines, [&](const Line& one) {
                return !one.isMarked && one.paidIn <= m_month && one.amount == amount;
            });
            if (!cells[0].isEmpty() || line == m_lines.end()) continue;
            she.looks([&] { gridOnTop().placeCursor(gridOnTop().ColumnByField(u"Tag")->RealCol(), row + 1); });
            she.types("x").presses("Enter");
            line->isMarked = true;
            says(QString("marked %1 in month %2").arg(amount).arg(m_month));
            --most;
        }
        she.presses("F5 Esc").isInMainWindow();  // nothing is lost, so nobody asks
    }

    void compares() override {
        int balance = 0;
        for (const Line& line : std::as_const(m_lines)) {
            if (line.isMarked) balance += line.amount;
            EXPECT_TRUE(line.isMarked || line.paidIn > m_month || !m_isLastLook)
                << line.amount << " isn't there to be marked";
        }
        EXPECT_EQ(she.books("Select SumPrice From Verify Order By Id").last().remove(u',').toInt(), balance);
        endsIfTheBooksDiffer();
    }

    const Since m_since;
    QList<Line> m_lines;
    int m_month = 1;
    bool m_isLastLook = false;
};

class PaperStatements : public testing::TestWithParam<Since> {};

// SUITE_PAPER_SEEDS lets more accounts follow.
TEST_P(PaperStatements, EndWithTheBanksBalance) {
    for (int seed = 1; seed <= wanted("SUITE_PAPER_SEEDS", 1) && !HasFailure(); ++seed) {
        const QTemporaryDir folder;
        Bookkeeper::works({folder.path()}, [&](Bookkeeper& she) { Clerk(she, unsigned(seed), GetParam()).works(5); });
    }
}

INSTANTIATE_TEST_SUITE_P(Of, PaperStatements, testing::Values(Since::Month, Since::NewYear, Since::LastDay),
                         [](const auto& days) {
                             return std::string(days.param == Since::Month     ? "TheMonth"
                                                : days.param == Since::NewYear ? "TheYear"
                                                                               : "TheDaysSinceTheLastOne");
                         });

}  // namespace
