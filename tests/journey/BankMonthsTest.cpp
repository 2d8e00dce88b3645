// Months of a bank account by chance, and a new year among them. The bank pays cheques weeks later, sums up what came
// by card, and takes fees. Papers are typed wrong or twice and put right behind the month's statement, and some
// statements are done again. A sheet has a month, or all since the day that the last one ended with. What
// each statement says of the bank must be the bank's own balance.
#include "driver/AnyPaper.h"
#include "driver/BankSheet.h"
#include "driver/ByChance.h"
#include "driver/Screen.h"
#include "driver/Years.h"
#include "forms/reconcile/ReconcileWindow.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"

#include <gtest/gtest.h>
#include <QTemporaryDir>

#include <algorithm>

namespace {

// Plays a clerk and her bank side by side: m_bank holds what moved on the account, m_papers what
// was typed into the books together with the right amount. A month of random work fills both,
// matches() writes the bank's side into a statement file and lets the window reconcile it, and
// putsRight() mends the books one paper at a time. Mending comes behind the statement, so the
// window meets the mistakes first. Between two years the old one is carried over, perhaps twice,
// before the work moves on. A differing balance ends the test with an exception that tells what
// was done.
const QString bankWindow = "تطبیق با صورت‌حساب بانک", cashIn = "دریافت نقد",
              cashOut = "پرداخت و هزینه";

struct Movement {
    QString day;
    int amount;      // below 0: paid by the bank
    int number = 0;  // once a sheet has told it
};
// Wrong as long as typed.amount and right differ, which is what putsRight() looks for: 3000 typed
// for 300 has right 300, a second copy has right 0.
struct Paper {
    int year, number;
    Movement typed;
    int right;  // amount; 0: there should be none
};

class Clerk {
public:
    Clerk(Bookkeeper& bookkeeper, unsigned seed, bool printsSinceLast)
        : she(bookkeeper), dice(seed), m_printsSinceLast(printsSinceLast) {}

    void works(int months) {
        for (; months > 0; --months) {
            for (int count = dice.between(5, 8); count > 0; --count) (this->*dice.oneOf(kinds))();
            // Goes into m_bank alone and not into m_unbooked, so no paper is typed for it. On the
            // 28th it still falls within a sheet that ends with printDay.
            m_bank << Movement{dayOf(m_month, 28), 5};  // interest
            matches(m_month);
            for (int count = dice.between(0, 3); count > 0; --count) putsRight();
            if (dice.percent(30)) matches(m_month);
            if (++m_month % 12 == 0) opensNextYear();
        }
    }

private:
    static constexpr int firstYear = 1405;
    // Months count on from the first year's first: month 13, day 5 gives 1405 + 13 / 12 = 1406 and
    // 13 % 12 + 1 = 2, so 1406/02/05. The padding lets days be compared as strings.
    static QString dayOf(int month, int day) {
        return QString("%1/%2/%3")
            .arg(firstYear + month / 12)
            .arg(month % 12 + 1, 2, 10, QChar(u'0'))
            .arg(day, 2, 10, QChar(u'0'));
    }
    static constexpr int printDay = 28;
    // Sheets since the last one share a day: month 11 begins with 1405/11/28, where month 10
    // ended, so what moved on that day is told twice.
    QString firstDayOf(int month) const {
        if (!m_printsSinceLast || month == firstMonth) return dayOf(month, 1);
        return dayOf(month - 1, month % 12 == 0 ? printDay + 1 : printDay);  // the new year's first goes on behind it
    }
    QString lastDayOf(int month) const {
        return dayOf(month, m_printsSinceLast ? printDay : month % 12 < 6 ? 31 : month % 12 < 11 ? 30 : 29);
    }
    int year() const { return firstYear + m_month / 12; }
    // Stops at 29, which even the shortest month has.
    QString anyDay() { return dayOf(m_month, dice.between(1, 29)); }
    void says(const QString& what) { m_done += what + '\n'; }

    void types(const Movement& movement, int right) {
        const bool isIn = movement.amount > 0;
        // No day is typed into the window, so the working date has to be set before it opens.
        she.looks([&] { session().WorkingDate = movement.day; });
        she.opens(isIn ? cashIn : cashOut).enters({isIn ? "103002" : "301001", "@FC7", "102002"});
        she.enters({"@Price", QString::number(std::abs(movement.amount))}).presses("Ctrl+S");
        answers(she);  // what is typed twice stays so, until the bank's statement tells
        she.isIn(isIn ? cashIn : cashOut).presses("Esc").isInMainWindow();
        const int number =
            she.books(QString("Select Max(FactorNum) From Factor Where AType=%1").arg(isIn ? 1 : 2))[0].toInt();
        m_papers << Paper{year(), number, movement, right};
        says(QString("%1 typed %2 for %3").arg(movement.day).arg(movement.amount).arg(right));
    }

    // The bank moves the right amount once, whatever is typed. Now and then the books get a zero
    // too many, or a second paper that putsRight() has to delete.
    void isPaid() {
        const Movement paid{anyDay(), dice.oneOf<int>({300, 500, 700, -200, -500})};
        types({paid.day, paid.amount * (dice.percent(15) ? 10 : 1)}, paid.amount);
        if (dice.percent(15)) types(paid, 0);
        m_bank << paid;
    }
    void writesCheque() {
        const int day = dice.between(1, 29), later = day + dice.between(1, 40), amount = -dice.oneOf<int>({200, 900});
        types({dayOf(m_month, day), amount}, amount);
        // Reckons in months of 30 days: written on the 25th and cashed 10 days later makes 35, one
        // month on and day 5. A remainder of 0, as with 30 or 60, becomes the 1st.
        m_bank << Movement{dayOf(m_month + later / 30, later % 30 + (later % 30 == 0)), amount};
    }
    // Two or three papers reach the bank as one sum, 20, 35 and 41 as 96, which partsOf() has to
    // take apart again.
    void sellsByCard() {
        const QString day = anyDay();
        int sum = 0;
        for (int sale = dice.between(2, 3); sale > 0; --sale) {
            const int amount = dice.between(11, 60);
            types({day, amount}, amount);
            sum += amount;
        }
        m_bank << Movement{day, sum};
    }
    // Nobody knows of it before the statement comes.
    void paysFee() {
        m_bank << Movement{anyDay(), -dice.between(2, 9)};
        m_unbooked << m_bank.last();
    }

    void putsRight() {
        if (!m_unbooked.isEmpty() && dice.percent(50)) {
            const Movement fee = m_unbooked.takeFirst();
            // A fee of another year has left the list by now and is not typed any more; the bank's
            // balance still holds it.
            if (fee.day.startsWith(QString::number(year()))) types(fee, fee.amount);
            return;
        }
        for (Paper& paper : m_papers) {
            if (paper.typed.amount == paper.right || paper.year != year()) continue;
            const bool isIn = paper.typed.amount > 0;
            she.opens(isIn ? cashIn : cashOut).presses("Ctrl+End");
            // From the last paper it is one step back for each later one. They are counted in the
            // books, so gaps left by deleted papers do no harm: with 7, 8 and 10 there, paper 7 is
            // 2 steps away.
            const int later = she.books(QString("Select Count(*) From Factor Where AType=%1 And FactorNum>%2")
                                            .arg(isIn ? 1 : 2)
                                            .arg(paper.number))[0]
                                  .toInt();
            for (int step = 0; step < later; ++step) she.presses("Ctrl+PgUp");
            she.sees("Master.FactorNum", QString::number(paper.number));
            says(QString("%1: %2 becomes %3").arg(paper.typed.day).arg(paper.typed.amount).arg(paper.right));
            // Makes the two equal, so that the next search passes this paper by, even a deleted
            // one.
            paper.typed.amount = paper.right;
            if (paper.right == 0)
                she.presses("Shift+Del").reads("حذف").presses("Y");
            else
                she.enters({"@FC7", "@Price", QString::number(std::abs(paper.right))}).presses("Ctrl+S");
            answers(she);  // now he may have paid the same twice
            she.presses("Esc").isInMainWindow();
            return;
        }
    }

    struct Row {
        bool ofBank;
        int row, amount;
        QString mark;
    };
    // Puts both grids into one list, with deposits above 0 and withdrawals below, as in m_bank.
    // Row numbers count within their own grid, so only ofBank and row together tell a row.
    QList<Row> rows() {
        QList<Row> found;
        she.looks([&] {
            GridTable& bank = dynamic_cast<ReconcileWindow&>(topWindow()).bankRows();
            for (GridTable* rows : {&gridOnTop(), &bank}) {
                const bool ofBank = rows == &bank;
                const auto amount = [&](const char16_t* field, int row) {
                    return int(amountOrZero(rows->GetByField(field, row).remove(u',')).toDouble());
                };
                for (const int row : rows->dataRows())
                    found << Row{ofBank, row, amount(u"Deposit", row) - amount(u"Withdrawal", row),
                                 rows->GetByField(u"Tag", row)};
            }
        });
        return found;
    }

    // Expects the cursor in the books' grid and leaves it there; without the second Tab the next
    // mark would go to the wrong grid.
    void marks(const Row& row, const QString& mark) {
        if (row.ofBank) she.presses("Tab");
        she.looks([&] {
            GridTable& rows = row.ofBank ? dynamic_cast<ReconcileWindow&>(topWindow()).bankRows() : gridOnTop();
            rows.placeCursor(rows.ColumnByField(u"Tag")->RealCol(), row.row);
        });
        she.types(mark).presses("Enter");
        if (row.ofBank) she.presses("Tab");
    }

    // The bank's row has the day of one line, and was another one.
    void knowsBetter() {
        const QList<Row> all = rows();
        for (const Row& theirs : all)
            for (const Row& ours : all)
                if (theirs.ofBank && theirs.mark.toInt() > 0 && !ours.ofBank && ours.mark.isEmpty() &&
                    ours.amount == theirs.amount) {
                    marks(theirs, "y");
                    marks(ours, "y");
                    return void(she.presses("F5"));
                }
    }

    // What belongs to a row of the bank, as far as the sum tells: one line of the books, or several.
    void marksByHand() {
        if (dice.percent(50)) knowsBetter();
        // Read only now, since knowsBetter() may have changed marks and pressed F5.
        QList<Row> open = rows();
        open.removeIf([](const Row& row) { return !row.mark.isEmpty(); });
        int group = 0;
        while (true) {
            const auto bank = std::ranges::find_if(open, &Row::ofBank);
            if (bank == open.end()) return;
            // Taken out whether or not lines are found for it, and this is what ends the loop.
            const Row theirs = open.takeAt(bank - open.begin());
            const QList<Row> ours = partsOf(theirs.amount, open, 0, 3);
            if (ours.isEmpty()) continue;
            const QString mark = dice.percent(50) ? "x" : QString::number(++group);
            marks(theirs, mark);
            for (const Row& line : ours) {
                marks(line, mark);
                open.removeIf([&](const Row& other) { return !other.ofBank && other.row == line.row; });
            }
        }
    }
    // Tries the lines in order, each with up to most - 1 later ones. For 96 out of 20, 35 and 41
    // it takes 20, seeks 76, takes 35, seeks 41 and finds it. A sum that begins earlier wins over
    // a single fitting line further down; an empty list means that nothing fits.
    static QList<Row> partsOf(int amount, const QList<Row>& open, qsizetype from, int most) {
        for (; from < open.size() && most > 0; ++from) {
            if (open[from].ofBank) continue;
            if (open[from].amount == amount) return {open[from]};
            if (const auto rest = partsOf(amount - open[from].amount, open, from + 1, most - 1); !rest.isEmpty())
                return QList<Row>{open[from]} + rest;
        }
        return {};
    }

    void matches(int month) {
        const QString from = firstDayOf(month), to = lastDayOf(month);
        QStringList sheet;
        int balance = opening;
        // Cheques were added with days still to come, and the running balance needs them in order.
        // Being stable, the sort keeps movements of one day as they were on a sheet done again.
        std::ranges::stable_sort(m_bank, {}, &Movement::day);
        for (auto& [day, amount, number] : m_bank) {
            if (day > to) continue;
            // Counts what lies before the sheet's first day too, because the balance goes on from
            // the opening and not from the sheet: 50000 + 300 - 200 is 50100.
            balance += amount;
            // Kept in m_bank, so a movement has the same number on a sheet done again or on two
            // that overlap.
            if (number == 0) number = ++m_lastNumber;
            if (day >= from)
                sheet << QString("%1 | %2 | %3 | %4 | text | %5")
                             .arg(day)
                             .arg(number)
                             .arg(amount < 0 ? QString::number(-amount) : QString(),
                                  amount > 0 ? QString::number(amount) : QString())
                             .arg(balance);
        }
        const QString file = writesStatement(she, m_folder.path(), sheet);
        she.opens(bankWindow).enters({"102002", from, to}).presses("Ctrl+Enter").isIn(bankWindow);
        readsStatement(she, file);
        she.isIn(bankWindow);
        marksByHand();
        she.presses("F5").isIn(bankWindow);
        const QString said = she.books("Select SumPrice From Verify Order By Id").last().remove(u',');
        says(QString("%1 matched: %2").arg(from, said));
        if (said != QString::number(balance))
            throw std::runtime_error(
                QString("the bank has %1:\n%2%3").arg(balance).arg(m_done, sheet.join('\n')).toStdString());
        she.presses("Esc").reads("از بین می‌روند").presses("Y").isInMainWindow();
    }

    void opensNextYear() {
        carriesOver(she).reads(QString::number(year())).presses("Enter");
        if (dice.percent(50)) {
            // m_month is in the new year already, but the old one stays open until changesTo(),
            // and putsRight() takes only papers of year(). One month back makes the two agree.
            --m_month;
            putsRight();
            ++m_month;
            carriesOverAgain(she).reads(QString::number(year())).presses("Enter");
        }
        changesTo(she, QString::number(year()));
        says("a new year");
    }

    // The same 50000 that the test books on 102002. Starting with month 10, a run of 4 months
    // meets the new year after two.
    static constexpr int opening = 50000, firstMonth = 10;  // from the first year's first
    using Work = void (Clerk::*)();
    // Repeated to weigh them: 3 of 7 are payments, 2 cheques, 1 card sales and 1 a fee.
    const QList<Work> kinds{&Clerk::isPaid,       &Clerk::isPaid,      &Clerk::isPaid, &Clerk::writesCheque,
                            &Clerk::writesCheque, &Clerk::sellsByCard, &Clerk::paysFee};
    Bookkeeper& she;
    Dice dice;
    QTemporaryDir m_folder;
    QList<Movement> m_bank, m_unbooked;
    QList<Paper> m_papers;
    int m_month = firstMonth, m_lastNumber = 90000;
    const bool m_printsSinceLast;
    QString m_done;
};

class BankMonths : public testing::TestWithParam<std::tuple<int, bool>> {};

// SUITE_BANK_MONTHS and SUITE_BANK_SEED let it go on for longer, and otherwise.
TEST_P(BankMonths, EndInTheBanksOwnBalance) {
    // Both runs get this folder: the first lays down the parties and the opening balance that the
    // second works with.
    const QTemporaryDir folder;
    Bookkeeper::works({folder.path()}, [](Bookkeeper& she) {
        she.books(
            "Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('103002','Reza','103'),('301001','Mehr','301')");
        she.books(
            "Insert Into Documents (SanadYear,SanadNum,SanadDate,SubjectCode,Bedehkar,Bestankar,AvalDoreh) Values "
            "(1405,1,'1405/01/01','102002',50000,0,'15'),(1405,1,'1405/01/01','501',0,50000,'15')");
    });
    Bookkeeper::works({folder.path()}, [](Bookkeeper& she) {
        const auto [seed, printsSinceLast] = GetParam();
        Clerk(she, unsigned(seed), printsSinceLast).works(wanted("SUITE_BANK_MONTHS", 4));
    });
}

const int firstSeed = wanted("SUITE_BANK_SEED", 1);
// Range leaves out its end, so a first seed of 1 gives 1 and 2, and with both kinds of sheet four
// tests.
INSTANTIATE_TEST_SUITE_P(Seeds, BankMonths,
                         testing::Combine(testing::Range(firstSeed, firstSeed + 2), testing::Bool()));

}  // namespace
