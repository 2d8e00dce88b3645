// The readings of a transformer station: the peak or trough of each day into the work table TmpRara, and how those
// are distributed.
#include "forms/list/commands/charts/LoadAnalysis.h"

#include "actions/Command.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/KeepRows.h"
#include "catalog/DmHesab.h"
#include "catalog/OwnQueries.h"
#include "catalog/formulas/Formula.h"
#include "forms/list/ListCall.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

#include <cmath>

namespace {

// Reduces a load query to one extreme reading per day in TmpRara, counts those values in classes,
// and does similar work on list rows with tags and bands. Rated power, the MathQry switch and the
// class width are set by small commands of their own and have to be in place before the command
// that uses them. keepDailyExtremes refills TmpRara, and distribute reads it afterwards. Classes
// and bands end up in the one object behind loadAnalysis, where the chart commands pick them up.
constexpr Phrase noPower{u"توان ظاهری دستگاه صفر می باشد لطفا توان را اصلاح نمائید",
                         u"The station's apparent power is zero; please correct it",
                         u"القدرة الظاهرية للمحطة صفر، يرجى تصحيحها"};
// Where the fixed classes stop: hour classes at 24 times 60 minutes, step classes at a load of
// 300.
constexpr double minutesOfDay = 1440, highestLoad = 300;

enum class Extreme { Largest, Smallest };

// Of each run of equal keys the first place with the extreme value.
template <class KeyAt, class ValueAt>
std::vector<int> extremesOfRuns(int first, int end, Extreme extreme, KeyAt keyAt, ValueAt valueAt) {
    std::vector<int> places;
    for (int at = first; at < end; ++at) {
        if (at == first || keyAt(at) != keyAt(at - 1))
            places.push_back(at);
        else if (extreme == Extreme::Largest ? valueAt(at) > valueAt(places.back())
                                             : valueAt(at) < valueAt(places.back()))
            places.back() = at;
    }
    return places;
}

Items trimmedItems(const QString& text) {
    return itemsOf(commaItems(text).all().join(u','), u",");
}

void readRatedPower(ListCall& call) {
    const Items items = commaItems(call.p1);
    QString code = call.form.filter.FilterCheckedCodes.trimmed();
    if (code.endsWith(u';')) code.chop(1);
    // Strips one pair of quotes, so '12'; becomes 12. The length test keeps a lone quote, which
    // both begins and ends the text, from being cut.
    if (code.size() > 1 && code.startsWith(u'\'') && code.endsWith(u'\'')) code = code.mid(1, code.size() - 2);
    TZyQuery query = companyRecords(sql("Select %c From %c Where %c=%u", items[2], items[0], items[1], code));
    call.state.RaraPostTavan = CleanTextToReal(query.text(0));
    if (call.state.RaraPostTavan == 0) ShowInfoBox(noPower);
    // Written in both cases: zero power turns the list actions off, and a later reading with a
    // valid power turns them on again.
    scriptState().ListActionsEnabled = call.state.RaraPostTavan != 0;
}

QString clockText(qint64 minutes) {
    // Pads both parts to two digits, so 125 minutes give 02:05 and 1440 give 24:00; the remainder
    // by 100 keeps the hours from growing wider.
    return QString::asprintf("%02lld:%02lld", minutes / 60 % 100, minutes % 60);
}

// Empties TmpRara and writes one record for each run of the same day in the loaded query, so that
// query must come ordered by day. Delete and refill share a transaction, as the old content is
// gone once the work starts.
void keepDailyExtremes(ListCall& call, const Extreme& extreme) {
    const Items items = trimmedItems(call.p1), source = itemsOf(items[1], u"-"), target = itemsOf(items[2], u"-");
    TZyQuery& readings = call.state.QryShowData;
    const auto textAt = [&](int record, const QString& field) {
        return readings.rows().text(record, readings.fieldIndex(field)).trimmed();
    };
    const auto valueAt = [&](int record) { return CleanTextToReal(textAt(record, source[0])); };
    const auto dayAt = [&](int record) { return textAt(record, items[0]); };

    sqlserver::Transaction transaction(DmHesab().connection());
    TZyQuery work = companyQuery();
    work.RunSQL(QStringLiteral("Delete From TmpRara"));
    work.ExecSQL(QStringLiteral("Select * From TmpRara"));
    for (const int record : extremesOfRuns(0, readings.recordCount(), extreme, dayAt, valueAt)) {
        work.append();
        work.setField(u"Qt", numberText(CleanTextToReal(textAt(record, "Qt"))));
        // Only the stored peak is rounded; the search for it compared the exact readings.
        work.setField(target[0],
                      numberText(extreme == Extreme::Largest ? std::nearbyint(valueAt(record)) : valueAt(record)));
        work.setField(items[0], dayAt(record));
        work.setField(u"Time1", textAt(record, "Time1"));
        // Reads F1 and Qt back from the record being built, so both have to be set by now; F1 gets
        // there when the call names it as target. With F1 300, Qt 400 and a rated power of 1000
        // the result is 500 / 1000 * 100 = 50.
        if (const double rated = call.state.RaraPostTavan; CleanTextToInt64(call.state.MathQry) == 1)
            work.setField(
                u"S", numberText(rated == 0 ? 0 : std::hypot(work.number(u"F1"), work.number(u"Qt")) / rated * 100));
        const QStringList clock = SplitText(source.size() > 1 ? textAt(record, source[1]) : QString(), u":");
        // 7:30 gives 450 minutes, and a time without a colon counts as full hours. Going through
        // minutes also brings the stored clock text into one form, here 07:30.
        const qint64 minutes = CleanTextToInt64(clock[0]) * 60 + CleanTextToInt64(clock.value(1));
        if (target.size() > 1) work.setField(target[1], source.size() > 1 ? clockText(minutes) : QString());
        if (target.size() == 3) work.setField(target[2], QString::number(minutes));
        work.post();
    }
    transaction.commit();
}

std::vector<int> tagExtremeRows(ListCall& call, const Items& items, Extreme extreme) {
    GridTable& table = call.memory();
    const Column key = Column::byField(table, items[0]), value = Column::byField(table, items[1]),
                 tag = Column::byField(table, u"Tag");
    // Starts at 1 because row 0 isn't a data row, and rowCount is the end that is no longer
    // included.
    const std::vector<int> rows = extremesOfRuns(
        1, table.rowCount(), extreme, [&](int row) { return key.text(row); },
        [&](int row) { return value.amount(row); });
    // Every data row gets a tag, 1 or 0, so marks of an earlier run don't remain.
    for (const int row : table.dataRows()) tag.set(row, QString::number(std::ranges::binary_search(rows, row)));
    return rows;
}

void keepSmallestRows(ListCall& call) {
    const std::vector<int> rows = tagExtremeRows(call, commaItems(call.p1), Extreme::Smallest);
    keepRows(call.memory(), [&](int row) { return std::ranges::binary_search(rows, row); });
}

void countPeaks(ListCall& call) {
    const Items items = commaItems(call.p1);
    const QString expression = items[3].trimmed();
    const Column target = Column::byField(call.memory(), items[2]);
    // Clears the bands of the previous count and keeps a reference to the shared ones, so the
    // increments below land where the chart reads them.
    auto& bands = loadAnalysis().bands = {};
    for (const int row : tagExtremeRows(call, items, Extreme::Largest)) {
        const double percent = EvalRamTableExpression(expression, row, call.memory());
        target.set(row, FormatRoundNumber(WithDecimals, percent));
        // 37.5 falls into band 3. A result below 0 or from 100 upwards is still written to its row
        // but counted nowhere, as 100 would already point past the tenth band.
        if (percent >= 0 && percent < 100) ++bands[size_t(percent / 10)];
    }
}

// Classes of a fixed width from 0 on, or classes that each begin at a value.
class Distribution {
public:
    enum class Mode { Hours, Steps, FromValues };
    Distribution(Mode mode, double step, bool clockLabels)
        : m_mode(mode), m_step(mode == Mode::FromValues ? step : std::max(step, 1.0)), m_clock(clockLabels) {}

    // False: the classes ended before the values did.
    bool count(const std::vector<double>& values) {
        const bool fixed = m_mode != Mode::FromValues;
        m_low = fixed || values.empty() ? 0 : values.front();
        // Hour classes end one below the next start, so a step of 60 gives 0 to 59, then 60 to
        // 119. Step classes include their upper bound: a step of 10 gives 0-10, then 11-20.
        m_high = m_low + m_step - (m_mode == Mode::Hours);
        for (const double value : values) {
            // Needs ascending values in the fixed modes, as the bounds never move back. A jump
            // closes each class on the way, so empty ones are recorded with a count of 0.
            while (fixed && value >= m_high + 1) {
                close(m_high + 1, m_high + m_step);
                // Checked after each class is filed, so hour classes of 60 stop after the 24th.
                // The value at hand and those after it are then not counted.
                if (m_low >= (m_mode == Mode::Hours ? minutesOfDay : highestLoad)) return false;
            }
            // Here a class begins at the value that doesn't fit the open one. With a step of 5,
            // the values 10, 12 and 16 give 10-15 with two and 16-21 with one; descending values
            // work too, because one below the class also opens a new one.
            if (!fixed && value != m_low && (value < m_low || value > m_high)) close(value, value + m_step);
            ++m_count;
        }
        // Files the class still open. Fixed classes get at least one even without values, the
        // others none.
        if (fixed || m_count > 0) close(0, 0);
        return true;
    }

private:
    QString bound(double value) const { return m_clock ? clockText(qint64(std::nearbyint(value))) : numberText(value); }

    QString label() {
        if (m_low == m_high) return bound(m_low);
        // Hour classes are named by their number, 00:00 for the first and 02:00 for the third.
        // Each call moves that number on, so a label may be made only once per class.
        if (m_mode == Mode::Hours) return clockText(60 * m_hour++);
        return m_mode == Mode::Steps ? numberText(m_low) + u'-' + numberText(m_high)
                                     : bound(m_low) + u'-' + bound(m_high);
    }

    void close(double nextLow, double nextHigh) {
        // The label is built from the old bounds, so this has to come before they are replaced.
        loadAnalysis().classes.append({label(), std::exchange(m_count, 0)});
        m_low = nextLow;
        m_high = nextHigh;
    }

    const Mode m_mode;
    const double m_step;
    const bool m_clock;
    double m_low = 0, m_high = 0;
    int m_count = 0, m_hour = 0;
};

void writeLoadFactors(const QString& field) {
    const auto& classes = loadAnalysis().classes;
    double area = 0;
    for (qsizetype index = 1; index < classes.size(); ++index)
        area += (classes[index - 1].second + classes[index].second) * 2;
    sqlserver::Transaction transaction(DmHesab().connection());
    for (TZyQuery work = companyRecords(QStringLiteral("Select * From TmpRara")); !work.atEnd(); work.next()) {
        const double value = work.number(field);
        work.edit();
        work.setField(u"LF",
                      value == 0 ? "0" : StripSeparators(FormatRoundNumber(WithDecimals, area / (value * 24) * 100)));
        work.post();
    }
    transaction.commit();
}

void distribute(ListCall& call) {
    using Mode = Distribution::Mode;
    const Items items = trimmedItems(call.p1);
    // The fourth item counts as the way only when there are exactly four. A call that ends in LF
    // has five, so its classes are formed from the values.
    const QString way = items.size() == 4 ? items[3] : QString();
    const Mode mode = way == u"0" ? Mode::Hours : way == u"1" || way == u"2" ? Mode::Steps : Mode::FromValues;
    TZyQuery query = companyQuery();
    std::vector<double> values;
    for (query.ExecSQL(sql("Select %c From TmpRara Order By %c %c", items[0], items[0], items[2])); !query.atEnd();
         query.next())
        values.push_back(CleanTextToReal(query.text(0)));
    // Overrides the direction asked for in the query.
    if (mode != Mode::FromValues) std::ranges::sort(values);  // these classes only go upwards
    double& step = call.form.filter.ChartStep;
    // The step is a share of the largest value, which stands last only because of the sort above:
    // 0.1 of 200 makes classes of 20. The variable refers to the filter's field, so the result is
    // kept there.
    if (way == u"2") step = std::nearbyint((values.empty() ? 0 : values.back()) * step);
    // Classes are only ever appended while counting, so those of the previous run must go first.
    loadAnalysis().classes.clear();
    const bool whole = Distribution(mode, step, !items[1].isEmpty()).count(values);
    if (whole && items.size() == 5 && items[4] == u"LF") writeLoadFactors(items[0]);
}

constexpr const char* dailyItems = "date field, value field[-time field], target[-time target[-minutes target]]";

}  // namespace

// The object is created at the first call and shared by all callers, so each new analysis replaces
// the one before it and a chart shows the latest.
LoadAnalysis& loadAnalysis() {
    static LoadAnalysis last;
    return last;
}

extern const Commands listLoadAnalysisCommands = {
    {"SearchPost", In::PlainLists, "table, key field, power field",
     "Reads the rated power of the station ticked in the filter; stops the script without one", readRatedPower},
    {"MathQry", In::PlainLists, "1", "DateMax and DateMin also work out the load in percent",
     [](ListCall& call) { call.state.MathQry = call.p1; }},
    {"StepChart", In::PlainLists, "width", "Sets the width of SendQry's classes",
     [](Call& call) { call.form.filter.ChartStep = double(CleanTextToInt64(call.p1)); }},
    {"DateMax", In::PlainLists, dailyItems, "Fills TmpRara with each day's highest reading, as a whole number",
     with(keepDailyExtremes, Extreme::Largest)},
    {"DateMin", In::PlainLists, dailyItems, "Fills TmpRara with each day's lowest reading",
     with(keepDailyExtremes, Extreme::Smallest)},
    {"DateMin__", In::PlainLists, "key column, value column",
     "Keeps of each run of equal keys the row with the least value", keepSmallestRows},
    {"ScanMax", In::PlainLists, "key column, value column, target column, formula",
     "Tags each run's highest row, works the formula out there and counts it in one of ten bands", countPeaks},
    {"SendQry", In::PlainLists, "field, any text for times, direction[, 0 hours or 1 steps or 2 shares][, LF]",
     "Counts the values of TmpRara in classes, for ChartRara; LF also stores the load factor", distribute},
};
