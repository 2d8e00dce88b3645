/*
 * Turns attendance sheets into the totals of one person's month, and reads the calendar and
 * options that steer the counting. ofActiveMonth() supplies rules, and countMonth() runs a
 * MonthCounter that lives for a single call. The counter fixes the standard day first, then walks
 * the days in order, sorts them by their arrival text and hands worked days to either the shift
 * rules or the fixed-hours rules. Both add to the same WorkMonth. Full holidays worked by shift
 * are held back until the walk is over, because they are weighed against the month's leave days.
 */
#include "forms/list/commands/payroll/WorkMonth.h"

#include "actions/ScriptError.h"
#include "actions/engines/messages/SharedPhrases.h"
#include "catalog/FiscalYear.h"
#include "catalog/FormInfo.h"
#include "catalog/OwnQueries.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "sqlserver/Collation.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

#include <QTime>

#include <cmath>

namespace {

constexpr int minutesOfDay = 24 * 60, nightBegins = 22 * 60, nightEnds = 6 * 60;
constexpr QStringView nightShift = u"شب";

// Takes the part after the last space and drops seconds, so "07:30:15" gives 450. "24:00" is
// handled first because QTime has no such hour; text that is no time throws.
int minuteOf(const QString& text) {
    const QString clock = latinDigits(text.trimmed().section(u' ', -1));  // without a date before it
    if (clock == u"24:00") return minutesOfDay;
    const QTime time = QTime::fromString(clock.section(u':', 0, 1), QStringLiteral("h:m"));
    if (!time.isValid()) throw ScriptError(phrases::noTime.text().arg(text));
    return time.hour() * 60 + time.minute();
}

// Adding a whole day before the remainder keeps an end past midnight positive: 22:00 to 06:00 is
// (360 - 1320 + 1440) % 1440 = 480. Equal times give 0, and so do 00:00 and 24:00.
int span(int from, int to) {
    return (to - from + minutesOfDay) % minutesOfDay;
}

struct Day {
    size_t number;
    QString arrival, leaving, shift;
};

class MonthCounter {
public:
    // Needs at least one sheet, since the fields for the whole month come from the front one. Both
    // arguments are kept by reference and must outlive the counter.
    MonthCounter(const std::vector<TZyQuery>& sheets, const WorkRules& rules) : m_sheets(sheets), m_rules(rules) {
        m_month.standardDay = rules.byShifts ? CleanTextToReal(word("S68")) : minutesBetween(word("S45"), word("S46"));
        m_paidMonthly = !rules.byShifts && word(rules.payKindField) == u"ماهانه";
    }

    WorkMonth count() {
        for (size_t number = 1; number <= 31; ++number) {
            const QString column = u'r' + QString::number(number);
            const auto hasDay = [&](const TZyQuery& sheet) { return !sheet.text(QString(column + u't')).isEmpty(); };
            const auto found = std::ranges::find_if(m_sheets, hasDay);
            const TZyQuery& sheet = found == m_sheets.end() ? m_sheets.front() : *found;
            const auto cell = [&](QChar letter) { return word(column + letter, sheet); };
            // Dates are compared as text. The skip comes ahead of the end test, so a blank day
            // before S31 can't end the month.
            if (cell(u't') < word("S31")) continue;
            const Day day{number, cell(u'i'), cell(u'o'), cell(u'n')};
            if (endsMonth(day.arrival)) break;
            countDay(day);
        }
        settleWorkedHolidays();
        return m_month;
    }

private:
    static QString word(const QString& field, const TZyQuery& sheet) {
        return sqlserver::withPersianLetters(sheet.text(field).trimmed());
    }
    QString word(const QString& field) const { return word(field, m_sheets.front()); }

    bool endsMonth(const QString& arrival) const {
        return arrival == u"خاتمه" || arrival == u"ترک کار" || (arrival.isEmpty() && m_rules.blankDayEndsMonth);
    }

    // Who goes on leave at noon has a word in place of his second time.
    bool wasAtWork(const Day& day) const {
        const auto isBlank = [](const QString& time) {
            return time.isEmpty() || time == u"--" || time.front().isLetter();
        };
        if (isBlank(day.arrival) || isBlank(day.leaving) || day.arrival == u"00:00") return false;
        return m_rules.blankDayEndsMonth || day.leaving != u"00:00";
    }

    void countDay(const Day& day) {
        // Stands before the sorting by arrival, so under fixed hours a leave day that carries the
        // night shift counts here too.
        m_month.nightShifts += !m_rules.byShifts && day.shift == nightShift;
        if (day.arrival == u"مرخصی") {
            ++m_month.leaveDays;
        } else if (day.arrival == u"غیبت") {
            ++m_month.absences;
        } else if (day.arrival == u"تعطیل") {
            m_month.closedDays += !m_rules.byShifts;
            m_month.holidays += m_rules.byShifts || m_paidMonthly;
        } else if (wasAtWork(day)) {
            int minutes = minutesBetween(day.arrival, day.leaving);
            // A remainder of 0 can mean no time or a full 24 hours; only the standard day tells
            // which.
            if (minutes == 0 && m_month.standardDay == minutesOfDay) minutes = minutesOfDay;  // a watchman's whole day
            // Provisional: the holiday branches of countShift() and countFixedHours() may take the
            // day back.
            ++m_month.workDays;
            m_month.worked += minutes;
            m_rules.byShifts ? countShift(day, minutes) : countFixedHours(day, minutes);
        }
    }

    void countDifference(double minutes) { (minutes > 0 ? m_month.overtime : m_month.shortfall) += std::abs(minutes); }

    // What lies behind 22:00, as far as the standard day reaches.
    double nightPart(const Day& day, int minutes) const {
        const int arrival = minuteOf(day.arrival);
        // Minutes worked before 22:00, none for an arrival within the night. From 20:00 to 06:00
        // with a standard day of 480, the night part is min(480, 600) - 120 = 360.
        const int before = arrival > nightBegins || arrival < nightEnds ? 0 : nightBegins - arrival;
        return std::max(0.0, std::min<double>(m_month.standardDay, minutes) - before);
    }

    void countShift(const Day& day, int minutes) {
        const bool atNight = day.shift == nightShift;
        if (atNight && word("S63") == u"شب کار") m_month.nightMinutes += nightPart(day, minutes);
        m_month.mornings += day.shift == u"صبح";
        m_month.evenings += day.shift == u"عصر";
        m_month.nights += atNight;
        const double rest = atNight ? m_rules.nightRest : m_rules.dayRest;
        m_month.rested += rest;
        // With a standard day of 440 and a rest of 30, 480 minutes leave 10 of overtime.
        double difference = minutes - m_month.standardDay - rest;
        if (std::abs(difference) < 1) difference = 0;

        if (!m_rules.holidays[day.number]) return countDifference(difference);
        // Held for settleWorkedHolidays(). A shorter holiday is no work day: it counts as a
        // holiday and all its minutes are overtime.
        if (minutes >= m_month.standardDay || difference == 0) return m_workedHolidays.push_back(minutes);
        --m_month.workDays;
        ++m_month.holidays;
        m_month.overtime += minutes;
    }

    void countFixedHours(const Day& day, int minutes) {
        if (!m_rules.holidays[day.number] || !m_paidMonthly) return countDifference(minutes - m_month.standardDay);
        if (m_rules.presenceOnHolidays) {
            const double asked = m_rules.fridays[day.number] ? m_rules.fridayPresence : m_rules.holidayPresence;
            // With 240 minutes asked, 300 give a holiday and 60 of overtime, while 200 give no
            // holiday and 200 of overtime.
            m_month.holidays += minutes >= asked;
            m_month.overtime += minutes >= asked ? minutes - asked : minutes;
            return;
        }
        --m_month.workDays;
        ++m_month.closedDays;
        ++m_month.holidays;
        m_month.holidayMinutes += minutes;
        m_month.longHolidays += minutes > m_rules.longHoliday;
    }

    // Each day of leave is paid back by a worked holiday; when there are enough of those, the remainder is overtime.
    void settleWorkedHolidays() {
        const int count = int(m_workedHolidays.size());
        m_month.holidaysAgainstLeave = std::min(count, m_month.leaveDays);
        // Worked holidays that don't cover the leave add no overtime. Three of 500 minutes against
        // two leave days of 440 give 1500 - 880 = 620.
        if (count < m_month.leaveDays) return;
        for (const int minutes : m_workedHolidays) m_month.overtime += minutes;
        m_month.overtime -= m_month.leaveDays * m_month.standardDay;
    }

    const std::vector<TZyQuery>& m_sheets;
    const WorkRules& m_rules;
    bool m_paidMonthly = false;
    WorkMonth m_month;
    std::vector<int> m_workedHolidays;
};

// Of a Persian month. Elsewhere another day may be the free one.
std::bitset<32> fridaysOf(int month) {
    std::bitset<32> fridays;
    const auto first = readDateText(monthRange(month).from);
    for (int day = 1; first && first->year < 1900 && day <= 31; ++day)
        fridays[size_t(day)] = EncodeShamsiDate(first->year, month, day).dayOfWeek() == Qt::Friday;
    return fridays;
}

}  // namespace

WorkRules WorkRules::ofActiveMonth() {
    const auto option = [](QStringView name) { return CleanTextToReal(placeholderNamed(name)); };
    const QString month = placeholderNamed(u"ActiveMonth");
    TZyQuery calendar = companyQuery();
    const bool hasMonth =
        calendar.ExecSQL(sql("Select * From Taghvim Where Year=%n And Month=%n", session().ActiveYear, month)) > 0;
    const QStringList fridays = SplitText(calendar.text(u"Friday"), u"-");

    WorkRules rules;
    // Without a calendar row the computed Fridays serve as holidays, and the loop below is skipped
    // so that it can't clear them.
    if (!hasMonth) rules.holidays = rules.fridays = fridaysOf(month.toInt());
    for (size_t day = 1; hasMonth && day <= 31; ++day) {
        rules.holidays[day] = isTrue(calendar.text(QStringLiteral("Rooz%1").arg(day)));
        rules.fridays[day] = fridays.contains(QString::number(day));
    }
    if (const qint64 days = CleanTextToInt64(calendar.text(u"Friday"))) rules.daysOfFlatMonth = days;
    rules.dayRest = option(u"SleepTime");
    rules.nightRest = option(u"SleepTimeN");
    rules.fridayPresence = option(u"HozorF");
    rules.holidayPresence = option(u"HozorTatil");
    // Scaled because countFixedHours() compares it with minutes: 4 becomes 240.
    rules.longHoliday = option(u"FETime") * 60;
    return rules;
}

WorkMonth countMonth(const std::vector<TZyQuery>& sheets, const WorkRules& rules) {
    return MonthCounter(sheets, rules).count();
}

int minutesBetween(const QString& from, const QString& to) {
    return span(minuteOf(from), minuteOf(to));
}
