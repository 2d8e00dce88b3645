// Two years of a workshop that pays by the hour, by chance: days are typed, corrected and taken out, people leave in
// the middle of a month, borrow, get a rise or a monthly wage, are paid in any order, and one turns out to have two
// accounts; and the old year is corrected when the new one has begun. What leave is left, what was worked, paid and
// repaid is reckoned here, too.
#include "driver/AnyPaper.h"
#include "driver/ByChance.h"
#include "driver/Screen.h"
#include "driver/Years.h"
#include "session/Session.h"

#include <gtest/gtest.h>
#include <QClipboard>
#include <QGuiApplication>
#include <QTemporaryDir>

#include <algorithm>
#include <map>
#include <set>
#include <utility>

namespace {

// Keeps the books of a small workshop twice, in the real program through the keys that Bookkeeper
// presses and in figures reckoned here, and compares the two. Each action of Workshop changes both
// sides, so a change to one needs its counterpart in the other. Year holds the reckoning of one
// year, and now() picks it by m_year, which worksFor() sets; the other public methods act on the
// year last worked in. takesOver() carries balances and loans into the following year and can be
// repeated after the old one was corrected.
constexpr int lastMonth = 3, wholeDay = 24 * 60, monthlyWage = 90000;
const QString twin = "108004", itsTwin = "108001", watchman = "108003", onLeave = "مرخصی", gone = "ترک کار";

// arrival holds a time or a word such as the one for leave. The minutes are written out by hand,
// so the program's reckoning isn't checked against itself.
struct Day {
    QString arrival, leaving = {};
    int minutes = 0;

    // Also true for 07:58 to 07:58, which has no minutes of its own; pays() rules out the
    // watchman, for whom that is a whole day.
    bool hasOneTime() const { return !arrival.isEmpty() && arrival[0].isDigit() && minutes == 0; }
};
// Leave stands twice so that it is drawn more often. 22:00 to 06:00 runs over midnight and gives
// 480 minutes, 07:05 to 12:00 gives 295.
const QList<Day> kinds{{onLeave},
                       {onLeave},
                       {"غیبت"},
                       {"تعطیل"},
                       {"08:00", "16:30", 510},
                       {"22:00", "06:00", 480},
                       {"16:00", "24:00", 480},
                       {"07:05", "12:00", 295},
                       {"07:58", "07:58"},
                       {"09:00"}};

struct Date {
    int month, day;
    // Compares month, then day, as they are declared; code below takes the last entry of a map for
    // the latest day.
    auto operator<=>(const Date&) const = default;
};

struct Loan {
    QString person;
    int total, first, later, year, month;
    std::map<std::pair<int, int>, int> taken = {};  // by year and month

    int repaid() const {
        int sum = 0;
        for (const auto& [when, amount] : taken) sum += amount;
        return sum;
    }
    // A month already paid keeps its sum, so paying it again changes nothing. Otherwise the month
    // paid first, not the earliest, takes first, the others take later, and the last one only the
    // rest: 2001 with 1700 and 1000 gives 1700, 301 and 0.
    int due(int ofYear, int ofMonth) const {
        if (const auto its = taken.find({ofYear, ofMonth}); its != taken.end()) return its->second;
        if (std::pair(year, month) > std::pair(ofYear, ofMonth)) return 0;
        return std::clamp(total - repaid(), 0, repaid() > 0 ? later : first);
    }
};

struct Year {
    std::map<QString, int> payOfHour;              // 0: paid by the month
    std::map<QString, std::map<Date, Day>> days;   // of each person
    std::map<int, std::map<QString, int>> sheets;  // the wages of each month
    QList<Loan> loans;
    std::map<QString, double> leaveBefore;  // from the year before
    std::map<QString, int> owedBefore;
    bool areMerged = false;
    std::set<int> doubleSheets;  // months on whose sheets somebody has two rows since then

    // Equal times are 1440 minutes for the watchman and none for others. A word never equals its
    // leaving time, which is empty.
    static int minutesOf(const QString& person, const Day& day) {
        return person == watchman && day.arrival == day.leaving ? wholeDay : day.minutes;
    }
    // The present pay counts for the whole month, so a raise also changes months already paid. 510
    // minutes and a day of leave at 6000 give (510 + 480) * 6000 / 60 = 99000. Whoever is paid by
    // the month gets 0 here.
    int wage(const QString& person, int month) {
        int minutes = 0;
        for (const auto& [date, day] : days[person])
            if (date.month == month)
                minutes += day.arrival != onLeave ? minutesOf(person, day) : person == watchman ? wholeDay : 8 * 60;
        return minutes * payOfHour[person] / 60;
    }
    int leaveTaken(const QString& person) {
        return int(std::ranges::count_if(days[person], [](const auto& day) { return day.second.arrival == onLeave; }));
    }
    double leaveEarned(const QString& person) {
        std::set<int> months;
        for (const auto& [date, day] : days[person]) months.insert(date.month);
        return 2.5 * double(months.size());
    }
    double leaveLeft(const QString& person) { return leaveBefore[person] + leaveEarned(person) - leaveTaken(person); }
    // Instalments don't lower this sum. Reading wages[person] adds a 0 for whoever isn't on a
    // sheet; pays() removes these before it asks who is on it.
    int owed(const QString& person) {
        int sum = owedBefore[person];
        for (auto& [month, wages] : sheets) sum += wages[person];
        return sum;
    }
};

class Workshop {
public:
    Workshop(Bookkeeper& bookkeeper, unsigned seed) : she(bookkeeper), m_dice(seed) {
        for (const QString& person : m_people) m_years[1405].payOfHour[person] = 6000;
    }

    // Of twelve kinds two lend, three pay, one raises the pay and six keep days. The full
    // comparison comes after the last step; the trace names the step if something fails earlier.
    void worksFor(int steps, int year) {
        m_year = year;
        she.looks([&] { session().WorkingDate = QString("%1/01/05").arg(year); });
        for (int step = 0; step < steps; ++step) {
            const int month = m_dice.between(1, lastMonth), kind = m_dice.below(12);
            SCOPED_TRACE(QString("step %1, month %2 of %3").arg(step).arg(month).arg(year).toStdString());
            if (kind < 2)
                lends();
            else if (kind < 5)
                pays(month);
            else if (kind == 5)
                raisesPay();
            else
                keepsDays(month);
        }
        comparesLists();
        for (int month = 1; month <= lastMonth; ++month) comparesHours(month);
    }

    // What he was paid so far stays, and what he has worked since then the foreman pays by hand.
    void paysByTheMonth(const QString& person) {
        // Pay 0 marks him as paid by the month: he gets no more days or raises, and pays() keeps
        // his stored wage or types a fixed one.
        she.opens("کارکنان ساعتی").goesTo("SubjectCode", person).enters({"@S7"});
        she.presses("Delete Enter Delete Enter Ctrl+S Esc").isInMainWindow();
        now().payOfHour[person] = 0;
    }

    // One man was entered twice. The account that loses all stays.
    void mergesTwins() {
        she.opens("حساب‌ها").presses("Enter Enter").goesTo("SubjectCode", "108").presses("Enter");
        she.goesTo("SubjectCode", twin).presses("F9 Up Up Enter").isIn("انتقال").enters({itsTwin});
        she.reads("تکراری").presses("Y").isIn("حساب‌ها").presses("Esc").isInMainWindow();
        Year& year = now();
        // merge() would leave behind a date that both accounts have; mayWork() looks at both, so
        // there is none.
        year.days[itsTwin].merge(year.days[twin]);
        for (Loan& loan : year.loans)
            if (loan.person == twin) loan.person = itsTwin;
        for (auto& [month, wages] : year.sheets) {
            if (wages.contains(twin) && wages.contains(itsTwin)) year.doubleSheets.insert(month);
            if (const int wage = wages[twin]) wages[itsTwin] += wage;
            wages.erase(twin);
        }
        year.leaveBefore[itsTwin] += std::exchange(year.leaveBefore[twin], 0);
        year.owedBefore[itsTwin] += std::exchange(year.owedBefore[twin], 0);
        year.areMerged = true;
        comparesLists();
    }

    // The year's end as the next one takes it over, also when it was corrected since.
    void takesOver() {
        // m_year must still be the old year, so this comes before worksFor() of the next one.
        // Adding a year to the map doesn't invalidate the reference to the old.
        Year &old = now(), &next = m_years[m_year + 1];
        // Pay is copied only the first time, so raises of the new year survive a second takeover,
        // while the balances are rebuilt from nothing.
        if (next.payOfHour.empty()) next.payOfHour = old.payOfHour;
        next.leaveBefore.clear();
        next.owedBefore.clear();
        // If the twins were merged in the new year only, the old one still has both accounts.
        // Their balances meet in itsTwin, hence the += below.
        const auto nowIn = [&](const QString& person) { return next.areMerged && person == twin ? itsTwin : person; };
        for (const QString& person : m_people) {
            next.leaveBefore[nowIn(person)] += old.leaveLeft(person);
            next.owedBefore[nowIn(person)] += old.owed(person);
        }
        // Loans are matched by position, those of the old year first. With three carried and two
        // lent in the new year, a fourth of the old year goes in at index 3 and the two move to 4
        // and 5. Repayments of the new year are kept.
        for (qsizetype number = 0; number < old.loans.size(); ++number) {
            if (number >= m_carriedLoans) next.loans.insert(number, old.loans[number]);
            next.loans[number].person = nowIn(old.loans[number].person);
            auto& taken = next.loans[number].taken;
            std::erase_if(taken, [&](const auto& its) { return its.first.first <= m_year; });
            taken.insert(old.loans[number].taken.begin(), old.loans[number].taken.end());
        }
        m_carriedLoans = old.loans.size();
    }

private:
    Year& now() { return m_years[m_year]; }

    QString textOf(Date date) const {
        return QString("%1/%2/%3").arg(m_year).arg(date.month, 2, 10, QChar(u'0')).arg(date.day, 2, 10, QChar(u'0'));
    }

    // Neither the order nor the thousands separators count: 51,000 equals 51000. rows is a copy,
    // as it gets sorted.
    void lists(const QString& fields, QStringList rows) {
        QStringList listed;
        she.looks([&] { listed = rowsOnTop(fields.split(" | ")).replaceInStrings(u",", u""); });
        listed.sort();
        rows.sort();
        EXPECT_EQ(listed.join(u'\n').toStdString(), rows.join(u'\n').toStdString()) << fields.toStdString();
    }

    void comparesLists() {
        Year& year = now();
        QStringList leave, loans, owed;
        for (const QString& person : m_people) {
            const double before = year.leaveBefore[person], earned = year.leaveEarned(person);
            if (before != 0 || earned != 0)
                leave << QStringList{person, QString::number(before), QString::number(earned),
                                     QString::number(year.leaveTaken(person)), QString::number(year.leaveLeft(person))}
                             .join(" | ");
            if (const int sum = year.owed(person)) owed << QString("%1 | %2").arg(person).arg(sum);
        }
        for (const Loan& loan : year.loans)
            if (loan.repaid() < loan.total)
                loans << QString("%1 | %2 | %3").arg(loan.person).arg(loan.total).arg(loan.repaid());
        if (!leave.isEmpty()) {
            she.opens("مانده مرخصی");
            lists("SubjectCode | Carried | Allowed | LeaveDays | Rest", leave);
            she.presses("Esc").isInMainWindow();
        }
        she.opens("وام کارکنان");
        lists("OtherFreeCode | TPrice | TMondeh", loans);
        she.presses("Esc").isInMainWindow();
        // Compared unsorted: the query orders by code, so m_people has to stay in that order.
        EXPECT_EQ(she.books(QString("Select SubjectCode,Sum(Bestankar-Bedehkar) From Documents Where SanadYear=%1 And "
                                    "SubjectCode Like '108%' Group By SubjectCode Having Sum(Bestankar-Bedehkar)<>0 "
                                    "Order By SubjectCode")
                                .arg(m_year)),
                  owed);
    }

    // Everyone is expected, even with 0 days and 00:00. Leave counts as days and adds no hours,
    // and the hours run past 24: 510 + 295 + 1440 = 2245 minutes read 37:25.
    void comparesHours(int month) {
        QStringList hours;
        for (const QString& person : m_people) {
            int minutes = 0, leave = 0;
            for (const auto& [date, day] : now().days[person]) {
                if (date.month != month) continue;
                minutes += Year::minutesOf(person, day);
                leave += day.arrival == onLeave;
            }
            hours << QString("%1 | %2 | %3:%4")
                         .arg(person)
                         .arg(leave)
                         .arg(minutes / 60, 2, 10, QChar(u'0'))
                         .arg(minutes % 60, 2, 10, QChar(u'0'));
        }
        opensSheet(month).presses("Ctrl+S Esc").isIn("حضور و مرخصی").presses("F5").isIn("کارکرد ماه");
        lists("OtherFreeCode | F28 | F9", hours);
        she.presses("Esc Esc").isInMainWindow();
    }

    Bookkeeper& opensSheet(int month) {
        she.opens("حضور و مرخصی").goesTo("PayMonth", QString::number(month));
        return she.presses("F4").isIn("ورود و خروج ماه");
    }

    // Some days more, and one that is corrected or goes.
    void keepsDays(int month) {
        opensSheet(month);
        QStringList block;
        for (const QString& person : m_people) {
            for (int count = m_dice.below(4); count > 0; --count) {
                const Date date{month, m_dice.between(1, 29)};
                if (!mayWork(person, date)) continue;
                // He may leave only after the last day of both accounts, so that this entry stays
                // the last, where mayWork() looks for it.
                const bool isLast = std::ranges::all_of(accountsOf(person), [&](const QString& account) {
                    const auto& days = now().days[account];
                    return days.empty() || days.rbegin()->first < date;
                });
                const Day& day = now().days[person][date] =
                    isLast && m_dice.percent(5) ? Day{gone} : m_dice.oneOf(kinds);
                block << QStringList{person, "", textOf(date), day.arrival, day.leaving}.join(u'\t');
            }
        }
        if (!block.isEmpty()) {
            she.looks([&] { QGuiApplication::clipboard()->setText(block.join(u'\n')); });
            she.presses("Ctrl+V");
            takesList(she, "Correct the same ones");
            she.isIn({}).presses("Ctrl+S");
        }
        if (m_dice.percent(50)) corrects(month, m_dice.oneOf(m_people));
        she.presses("Esc Esc").isInMainWindow();
    }

    // The twins are one man, before the merge too, so a date or a departure in one account binds
    // the other.
    static QStringList accountsOf(const QString& person) {
        return person == twin || person == itsTwin ? QStringList{twin, itsTwin} : QStringList{person};
    }

    // Refuses a merged twin, whoever is paid by the month or has left, and dates already used. If
    // corrects() deletes the departure, he may work again.
    bool mayWork(const QString& person, Date date) {
        if ((now().areMerged && person == twin) || now().payOfHour[person] == 0) return false;
        for (const QString& account : accountsOf(person)) {
            const auto& days = now().days[account];
            if (days.contains(date) || (!days.empty() && days.rbegin()->second.arrival == gone)) return false;
        }
        return true;
    }

    void corrects(int month, const QString& person) {
        auto& days = now().days[person];
        const auto its = std::ranges::find_if(days, [&](const auto& day) { return day.first.month == month; });
        if (its == days.end()) return;
        auto& [date, day] = *its;
        // The row is found by its whole text, such as "108002 1405/01/05 08:00 16:30"; trimmed()
        // drops the blank left by a missing leaving time.
        she.goesTo("DayText", QStringList{person, textOf(date), day.arrival, day.leaving}.join(u' ').trimmed());
        if (day.leaving.isEmpty()) {
            she.presses("Ctrl+Del");
            // date and day refer to the erased entry and mustn't be used after this.
            days.erase(its);
        } else {
            she.enters({"@Arrival", "09:00", "17:00"});
            day = {"09:00", "17:00", 480};
        }
        she.presses("Ctrl+S");
    }

    void lends() {
        // With later 1000, factor 2 and the first loan, total is 2001 and first 1700. The running
        // number leaves an uneven rest and helps to tell loans apart.
        const int later = m_dice.between(1, 4) * 1000;
        const Loan loan{
            m_dice.oneOf(m_people),      later * m_dice.between(2, 4) + ++m_loans, later + 700, later, m_year,
            m_dice.between(1, lastMonth)};
        she.opens("وام کارکنان").enters({loan.person});
        for (const int number : {loan.total, loan.first, loan.later, loan.month}) she.enters({QString::number(number)});
        she.presses("Ctrl+S Esc").isInMainWindow();
        now().loans << loan;
    }

    void raisesPay() {
        const QString person = m_dice.oneOf(m_people);
        int& pay = now().payOfHour[person];
        if (pay == 0) return;
        // Pay stays a multiple of 600, so minutes * pay / 60 has no remainder to round.
        pay += 600;
        she.opens("کارکنان ساعتی").goesTo("SubjectCode", person).enters({"@S7", QString::number(pay)});
        she.presses("Ctrl+S Esc").isInMainWindow();
    }

    // A stored sheet takes the hours anew; one on which somebody has none any more, or stands twice, is deleted first.
    void pays(int month) {
        std::map<QString, int> wages;
        bool someHaveOneTime = false, someHaveNoPay = false;
        for (const QString& person : m_people) {
            if (const int wage = now().wage(person, month)) wages[person] = wage;
            for (const auto& [date, day] : now().days[person]) {
                if (date.month != month) continue;
                const int minutes = Year::minutesOf(person, day);
                someHaveOneTime |= day.hasOneTime() && minutes == 0;
                someHaveNoPay |= now().payOfHour[person] == 0 && (minutes > 0 || day.arrival == onLeave);
            }
        }
        // Without wages from hours no sheet is opened, even if somebody is paid by the month.
        if (wages.empty()) return;
        std::map<QString, int>& sheet = now().sheets[month];
        // Removes the zeros that owed() added; left in, they would pass for people who lost their
        // hours, and the sheet would be deleted without need.
        std::erase_if(sheet, [](const auto& row) { return row.second == 0; });
        for (const auto& [person, wage] : sheet)
            if (now().payOfHour[person] == 0) wages[person] = wage;
        const QString day = textOf({month, 28}).remove(u'/');
        she.opens("لیست حقوق ماهانه").presses("Ctrl+N").enters({day});
        // erase() returns how many entries it removed, so it asks for a doubled row and clears the
        // mark at once.
        if (now().doubleSheets.erase(month) ||
            std::ranges::any_of(sheet, [&](const auto& row) { return !wages.contains(row.first); })) {
            she.presses("Shift+Del").reads("حذف").presses("Y").isIn("لیست حقوق").enters({day});
            for (Loan& loan : now().loans) loan.taken.erase({m_year, month});
            sheet.clear();
        }
        // sheet is empty only if it is new or was just deleted. Then a wage of 90000 is typed for
        // whoever is paid by the month, which also replaces one kept above.
        for (const QString& person : m_people) {
            if (!sheet.empty() || now().payOfHour[person] > 0) continue;
            she.enters({"@SubjectCode", person, "@Wage", QString::number(monthlyWage)});
            wages[person] = monthlyWage;
        }
        she.presses("F5");
        // The question is expected only if a stored wage changes, for example after a raise, so
        // sheet must keep the old wages until the end.
        if (std::ranges::any_of(sheet, [&](const auto& row) { return wages[row.first] != row.second; }))
            she.reads("به جای").presses("Y");
        if (someHaveOneTime)
            she.reads("فقط ساعت ورود").presses("Enter");
        else if (someHaveNoPay)
            she.reads("دستمزد ساعت ندارد").presses("Enter");
        she.isIn("لیست حقوق").presses("Ctrl+S");
        std::map<QString, int> instalments;
        // The inner assignment notes due in the loan before it is added, so several loans of one
        // person sum up. A wage of 51000 with an instalment of 1700 leaves 49300.
        for (Loan& loan : now().loans)
            if (const int due = loan.due(m_year, month); due > 0 && wages.contains(loan.person))
                instalments[loan.person] += loan.taken[{m_year, month}] = due;
        QStringList rows;
        for (const auto& [person, wage] : wages) {
            const int instalment = instalments[person];
            rows << QString("%1 | %2 | %3 | %4").arg(person).arg(wage).arg(instalment).arg(wage - instalment);
        }
        lists("SubjectCode | Wage | Loan | Net", rows);
        she.presses("Esc").isInMainWindow();
        sheet = wages;
    }

    Bookkeeper& she;
    Dice m_dice;
    const QStringList m_people{itsTwin, "108002", watchman, twin, "1080050001"};  // the last one below a department
    int m_year = 1405, m_loans = 0;
    std::map<int, Year> m_years;
    qsizetype m_carriedLoans = 0;
};

// SUITE_STAFF_STEPS and SUITE_STAFF_SEED let it go on for longer, and otherwise.
TEST(StaffYears, LeaveHoursPayAndLoansAreAsReckoned) {
    const int steps = wanted("SUITE_STAFF_STEPS", 10), seed = wanted("SUITE_STAFF_SEED", 1);
    const QTemporaryDir folder;
    Bookkeeper::works({folder.path()}, [](Bookkeeper& she) {
        she.books("Update Dictionary Set DicValue='yes' Where DicName='UseAttendance'");
        // S7 has to equal the pay that Workshop starts with, and S8 the hours that Year::wage()
        // gives for a day of leave: 24 for the watchman, 8 for others.
        she.books(
            "Insert Into Subject (SubjectCode,SubjectName,ParentCode,SubjectType,Nsub,S7,S8) Values "
            "('108001','Ali','108',2,0,'6000','8'),('108002','Omid','108',2,0,'6000','8'),"
            "('108003','Sara','108',2,0,'6000','24'),('108004','Ali R.','108',2,0,'6000','8'),"
            "('108005','workshop','108',2,1,null,null),('1080050001','Reza','108005',3,0,'6000','8')");
        she.books("Update Subject Set CLevel0='1',CLevel1='108',CLevel2=SubjectCode Where SubjectCode Like '108_%'");
    });
    Bookkeeper::works({folder.path()}, [&](Bookkeeper& she) {
        Workshop workshop(she, unsigned(seed));
        workshop.worksFor(steps, 1405);
        workshop.paysByTheMonth("108002");
        // An even seed merges the twins before the takeover, an odd one in 1406, so that a
        // corrected 1405 with two accounts has to flow into one.
        if (seed % 2 == 0) workshop.mergesTwins();
        workshop.worksFor(steps, 1405);
        carriesOver(she).reads("1406").presses("Enter");
        workshop.takesOver();
        changesTo(she, "1406");
        she.opens("جدول مالیات حقوق").enters({"", "900000000", ""}).presses("Ctrl+S Esc").isInMainWindow();
        workshop.worksFor(steps, 1406);
        if (seed % 2 == 1) workshop.mergesTwins();
        changesTo(she, "1405");
        workshop.worksFor(steps, 1405);
        // Repeated on both sides because 1405 was changed after 1406 had begun; raises, loans and
        // repayments of 1406 have to survive it.
        carriesOverAgain(she).reads("1406").presses("Enter");
        workshop.takesOver();
        changesTo(she, "1406");
        workshop.worksFor(steps, 1406);
    });
}

}  // namespace
