// Rows with the totals of an account, above its rows. A group is a run of neighbouring rows whose codes begin alike;
// debit and credit are never netted. All is added up before the first cell is written.
#include "actions/engines/accounts/CodeLevels.h"
#include "actions/engines/rows/KeepRows.h"
#include "catalog/SourceQueries.h"
#include "forms/list/engines/Reading.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"

namespace {

// The rows a group can get: one for debit and one for credit, or a single row with both.
enum class Side { Debit, Credit, Both };

// One number of a subtotal row.
struct Figure {
    Column source, target;
    Side side = Side::Debit;                   // row for the figure, where debit and credit have subtotals of their own
    std::function<bool(int row)> counts = {};  // chooses the rows of the sum; empty: all summed rows
    bool callsForRow = true;                   // a group gets a row when such a figure isn't 0
    bool zeroOnOtherSide = true;               // false: the other side's row keeps its default
    bool carried = false;                      // no sum: the topmost value
};
using Totals = std::vector<Amount>;

// What a subtotal row is made of. A Totals has one amount for each entry of `list`, at the same
// index, so the list must not change once adding has begun. Entries 0 and 1 from debitAndCredit()
// are the debit and the credit, and figuresOf() relies on that.
struct Figures {
    std::vector<Figure> list;
    std::vector<Column> zeroed = {};  // the amounts of the rows themselves, so that a second pass adds nothing twice
    bool lenient = false;             // a cell that is no number counts as 0
    SideDecimals decimals = SideDecimals::General;

    // Rows come from the bottom up.
    void add(Totals& totals, int row) const {
        for (size_t at = 0; at < list.size(); ++at) {
            const Figure& figure = list[at];
            // Empty cells are passed over before they are read as numbers. A carried figure
            // therefore keeps the topmost filled cell: from the bottom up, 7, 5 and an empty cell
            // leave 5.
            const QString text = figure.source.text(row);
            if (text.isEmpty() || (figure.counts && !figure.counts(row))) continue;
            const Amount value = lenient ? figure.source.amount(row) : amountOrError(text);
            totals[at] = figure.carried ? value : totals[at] + value;
        }
    }

    // With Side::Both one nonzero amount on either side is enough. Figures with callsForRow off
    // are ignored; they are written when another figure has called for the row.
    bool callForRow(const Totals& totals, Side side) const {
        for (size_t at = 0; at < list.size(); ++at)
            if (list[at].callsForRow && (side == Side::Both || side == list[at].side) && !totals[at].isZero())
                return true;
        return false;
    }

    void write(const Totals& totals, Side side, int row) const {
        // Zeroing comes first: if a total goes into the very column of its amount, it then
        // overwrites the zero. The other way round the total would be lost.
        for (const Column& column : zeroed) column.set(row, zeroText);
        for (size_t at = 0; at < list.size(); ++at) {
            // Debit 500 and credit 200 give a debit row with 500 and 0 and a credit row with 0 and
            // 200, or one row with both amounts.
            if (side == Side::Both || side == list[at].side)
                list[at].target.set(row, amountText(totals[at], decimals));
            else if (list[at].zeroOnOtherSide)
                list[at].target.set(row, zeroText);
        }
    }
};

Figures debitAndCredit(const std::array<Column, 4>& columns) {
    const auto& [debit, debitTotal, credit, creditTotal] = columns;
    return {{{debit, debitTotal}, {credit, creditTotal, Side::Credit}}, {debit, credit}};
}

std::vector<Side> sidesOfRows(bool oneRow) {
    return oneRow ? std::vector{Side::Both} : std::vector{Side::Debit, Side::Credit};
}

constexpr QStringView summedTag = u"2";

// Other tags stay as they are, so dropping the summed rows later spares subtotals of earlier
// commands (Tag 1) and the opening row (Tag 5).
void markSummed(const Column& tag, int row) {
    if (tag.text(row) == zeroText) tag.set(row, summedTag.toString());
}

enum class Amounts { DebitAndCredit, UpToTwoDates, BeforeAndFromDate, WithTenMore };

// Settings that are fixed for a command; what its script can choose is in Request.
struct SubtotalRule {
    Amounts amounts = Amounts::DebitAndCredit;
    bool onShow = false;            // subtotals stand in the grid, and take the F2 of the row below
    int deepestTestedLevel = 2;     // down to it a script can leave out the codes that lie two levels deeper
    bool knowsTrialBalance = true;  // in a trial balance only the codes of the next level count
    bool splitsByBedFlag = false;
    bool spreadsFirstDate = true;    // every row ends with the date of the first one
    bool dropsUnderTwoKeys = false;  // false: with two keys summed rows are only marked
    bool rowForZeros = false;
};

// Throws on a text that isn't a whole number, an empty one included, so a script must give the
// level and both switches.
int checkedInteger(const QString& text) {
    bool isNumber = false;
    const int number = text.trimmed().toInt(&isNumber);
    if (!isNumber) throw notANumber(text);
    return number;
}

struct Request {
    // `from`: where the level stands; the items behind it are the same for all commands.
    Request(const Items& items, int from, const QString& secondKey)
        : OneField(items[0]),
          TwoField(secondKey.trimmed()),
          SLevel(checkedInteger(items[from])),
          KindSum(checkedInteger(items[from + 1]) != 0),
          KindDel(checkedInteger(items[from + 2]) != 0),
          FWhere(items[from + 3].trimmed()),
          OWhere(items[from + 4].trimmed()),
          AWhere(items[from + 5]),
          CFlag(items[from + 6] == u"True"),
          NotSum(items[from + 7] == u"True") {}

    QString OneField, TwoField;
    int SLevel;
    bool KindSum, KindDel;           // a single row for both sides; summed rows are dropped
    QString FWhere, OWhere, AWhere;  // column, one of ":<>", value
    bool CFlag, NotSum;              // the length of codes is tested; the footer leaves subtotals out
};

// insert() does the work: groups() collects the groups with their totals, shareRows() may merge
// those of one code, write() fills the subtotal rows, and summed rows are dropped last. Call,
// rows, request and rule are held by reference and must outlive the object; the figures are its
// own copy.
class Subtotals {
public:
    Subtotals(const ListCall& call, GridTable& rows, const Request& request, const SubtotalRule& rule, Figures figures)
        : m_call(call), m_rows(rows), m_request(request), m_rule(rule), m_figures(std::move(figures)) {}

    void insert() {
        std::vector<Group> found = groups();
        // Sharing needs a single row for both sides, one key, a filter, and a Tag column by which
        // older subtotal rows are found.
        if (m_request.KindSum && !twoKeys() && !m_request.FWhere.isEmpty() && m_tag.exists()) shareRows(found);
        NewRows added(m_rows, m_call.grid());
        // Without an ownRow a group gets a new row above its first one. With two sides the debit
        // row is asked for first, then the credit row, both before the same row.
        for (const Group& group : found)
            for (const Side side : sidesOfRows(m_request.KindSum))
                if (m_rule.rowForZeros || m_figures.callForRow(group.totals, side))
                    write(group, side, group.ownRow ? group.ownRow : added.before(group.first));
        added.place();
        // Dropping comes last, because the row numbers in `found` and `added` refer to the rows as
        // they were counted before.
        if (m_request.KindDel && (!twoKeys() || m_rule.dropsUnderTwoKeys)) dropTagged(m_rows, summedTag);
    }

private:
    // A stretch of rows under one code, which is already cut to the level's length; `first` is its
    // topmost row.
    struct Group {
        QString code;
        int first = 0;
        Totals totals;
        int ownRow = 0;  // a subtotal row that an earlier command made
    };

    Column column(const QString& name) const { return Column::byName(m_rows, name); }
    bool twoKeys() const { return !m_request.TwoField.isEmpty(); }

    bool passes(int row) const {
        if (m_request.FWhere.isEmpty()) return true;
        // Texts are compared, not numbers, so "10" is less than "9". With the value 5 and the sign
        // >, a cell "7" gives a positive order and passes.
        const int order = m_filtered.text(row).compare(m_request.AWhere);
        return m_request.OWhere == (order == 0 ? u':' : order > 0 ? u'>' : u'<');
    }

    bool isSummed(int row) const {
        if (!m_request.CFlag) return true;
        const qsizetype length = m_code.text(row).size();
        // Counting the codes of one length alone keeps the amounts of an account and of its
        // sub-accounts from being added together.
        if (!twoKeys() && m_rule.knowsTrialBalance && m_call.state.FlagTaraz) return length == m_childLength;
        const int deepest = twoKeys() ? 2 : m_rule.deepestTestedLevel;
        // If level 2 codes had 4 characters and level 3 codes 7, then at level 2 rows of length 4
        // and 7 would count and one of length 10 wouldn't. A level below 1 or beyond `deepest`
        // isn't tested, and all rows count.
        return m_request.SLevel < 1 || m_request.SLevel > deepest || length == m_length || length == m_childLength;
    }

    // From the bottom up. A row that is filtered out, or whose code is shorter than the level, belongs to none.
    std::vector<Group> groups() const {
        std::vector<Group> found;
        for (int row = dataRowCount(m_rows); row >= 1; --row) {
            // Cutting puts sub-accounts into the group of their parent: at length 2 both 1201 and
            // 1202 become 12.
            const QString code = m_code.text(row).left(m_length);
            if (code.size() < m_length || !passes(row)) continue;
            // A gap, another code or another second key starts a new group. A row skipped above
            // doesn't move `first`, so its neighbours on both sides end up in two groups. Row + 1
            // is read last, when it is known to belong to the group.
            if (found.empty() || found.back().first != row + 1 || found.back().code != code ||
                m_secondKey.text(row) != m_secondKey.text(row + 1))
                found.push_back({code, row, Totals(m_figures.list.size())});
            found.back().first = row;
            // Such a row still extends the group, so the subtotal stands above it, but it adds
            // nothing and isn't marked, and therefore isn't dropped.
            if (!isSummed(row)) continue;
            m_figures.add(found.back().totals, row);
            if (m_request.KindDel) markSummed(m_tag, row);
        }
        return found;
    }

    // Under a filter a code has one subtotal row, above all of its rows, however often other rows part them.
    void shareRows(std::vector<Group>& groups) const {
        QHash<QString, int> oldRows;
        // Going up, a later insert replaces the earlier one, so the topmost Tag 1 row of a code is
        // kept.
        for (int row = dataRowCount(m_rows); row >= 1; --row)
            if (m_tag.text(row) == oneText) oldRows.insert(m_code.text(row), row);
        std::vector<Group> shared;
        QHash<QString, size_t> places;
        for (Group& group : groups) {
            // A stretch without a figure that calls for a row is left out before merging, so it
            // doesn't move the place of the subtotal either.
            if (!m_rule.rowForZeros && !m_figures.callForRow(group.totals, Side::Both)) continue;
            if (!places.contains(group.code)) {
                places.insert(group.code, shared.size());
                // If there is no older row this gives 0, which insert() takes as a request for a
                // new one.
                group.ownRow = oldRows.value(group.code.trimmed());
                shared.push_back(std::move(group));
                continue;
            }
            Group& whole = shared[places[group.code]];
            // Stretches come from the bottom up, so this one lies higher: its first row becomes
            // the place, its sums are added, and its carried values replace those from below. Sums
            // of 300 and 200 give 500; rates of 7 below and 5 above leave 5.
            whole.first = group.first;
            Totals& totals = whole.totals;
            for (size_t at = 0; at < totals.size(); ++at)
                totals[at] = m_figures.list[at].carried ? group.totals[at] : totals[at] + group.totals[at];
        }
        groups = std::move(shared);
    }

    void write(const Group& group, Side side, int row) const {
        m_code.set(row, group.code);
        if (twoKeys()) m_secondKey.set(row, m_secondKey.text(group.first));
        m_figures.write(group.totals, side, row);
        // BedFlag tells the two rows of a group apart: 1 on the credit row, 0 on the debit row and
        // on a single row for both.
        m_bedFlag.set(row, side == Side::Credit ? oneText : zeroText);
        // By this Tag shareRows() finds the row again in a later command, and markSummed() leaves
        // it alone.
        m_tag.set(row, oneText);
        if (m_request.NotSum && m_notSum.exists() && HasChildRows(m_accounts, group.code))
            m_notSum.set(row, notSummedMark.toString());
        // F2 is copied when the row above the group passes the filter too, or when there is none.
        // A reused row already stands in the grid, so the row below it is ownRow + 1; a new one
        // will stand above group.first.
        if (m_rule.onShow && m_request.KindSum && !twoKeys() && (group.first == 1 || passes(group.first - 1)))
            copyCells({column("F2")}, group.ownRow ? group.ownRow + 1 : group.first, row);
    }

    const ListCall& m_call;
    GridTable& m_rows;
    const Request& m_request;
    const SubtotalRule& m_rule;
    const Figures m_figures;
    const QString m_accounts = m_request.OneField.contains(u"Free") ? "SubjectFree" : "Subject";
    // At least 1, so that a row with an empty code belongs to no group.
    const int m_length = std::max(1, codeLength(m_accounts, m_request.SLevel));
    const int m_childLength = std::max(1, codeLength(m_accounts, m_request.SLevel + 1));
    const Column m_code = column(m_request.OneField), m_filtered = column(m_request.FWhere);
    const Column m_tag = column("Tag"), m_bedFlag = column("BedFlag"), m_notSum = column("NotSum");
    // Splitting by BedFlag borrows the comparison of second keys in groups(), but twoKeys() stays
    // false, so the request is otherwise handled as one with a single key. m_bedFlag must stay
    // declared above this line.
    const Column m_secondKey = !twoKeys() && m_rule.splitsByBedFlag ? m_bedFlag : column(m_request.TwoField);
};

// `items` 2 to 5 name debit, its total, credit, its total. Columns behind a "-" are totalled in their own place.
Figures figuresOf(GridTable& rows, const Items& items, Amounts amounts, const FilterAnswer& filter) {
    const auto column = [&](const QString& name) { return Column::byName(rows, name); };
    const Items debits = itemsOf(items[2], u"-"), credits = itemsOf(items[4], u"-");
    const Column debit = column(debits[0]), credit = column(credits[0]), date = column("SanadDate");
    Figures figures = debitAndCredit({debit, column(items[3]), credit, column(items[5])});
    std::vector<Figure>& list = figures.list;
    const QString first = filter.FilterDate1, second = filter.FilterDate2;
    if (amounts == Amounts::DebitAndCredit) {
        for (const QString& name : debits.all().mid(1)) list.push_back({column(name), column(name)});
        for (const QString& name : credits.all().mid(1)) list.push_back({column(name), column(name), Side::Credit});
    } else if (amounts == Amounts::UpToTwoDates) {
        // The lambdas copy the column and the dates, because the figures live on after this
        // function has returned.
        list[0].counts = list[1].counts = [=](int row) { return date.text(row) <= first; };
        const auto upToSecond = [=](int row) { return date.text(row) <= second; };
        // With a later second date these totals include the first ones: 100 up to the first date
        // and 50 between the two give 100 and 150.
        list.push_back({debit, column(items[3].trimmed() + u'1'), Side::Debit, upToSecond});
        list.push_back({credit, column(items[5].trimmed() + u'1'), Side::Credit, upToSecond});
    } else if (amounts == Amounts::BeforeAndFromDate) {
        list[0].counts = list[1].counts = [=](int row) { return date.text(row) >= first; };
        const auto before = [=](int row) { return date.text(row) < first; };
        list.push_back({.source = debit, .target = column("BedehkarPre"), .counts = before, .zeroOnOtherSide = false});
        list.push_back({.source = credit,
                        .target = column("BestankarPre"),
                        .side = Side::Credit,
                        .counts = before,
                        .zeroOnOtherSide = false});
    } else if (amounts == Amounts::WithTenMore) {
        // Entry 0 is the debit itself. Of the ten behind it, odd ones are summed and even ones
        // carried from the topmost filled row; they don't call for a row by themselves.
        for (int item = 1; item <= 10; ++item) {
            const Column more = column(debits[item]);
            list.push_back({.source = more, .target = more, .callsForRow = false, .carried = item % 2 == 0});
        }
    }
    return figures;
}

bool beginsWithOpeningRow(GridTable& rows) {
    return Column::byName(rows, u"Tag").text(1) == u"5";
}

void subtotalDebitAndCredit(ListCall& call, const SubtotalRule& rule) {
    GridTable& rows = rule.onShow ? call.grid() : call.memory();
    const Items items = paddedItems(call.p1, 14);
    // The level is item 6 here and item 2 in subtotalColumns(). Request reads eight items from
    // there on, hence the padding to 14 and 10.
    const Request request(items, 6, items[1]);
    const Figures figures = figuresOf(rows, items, rule.amounts, call.form.filter);
    Subtotals subtotals(call, rows, request, rule, figures);
    const Column date = Column::byName(rows, u"SanadDate");
    // Read before the opening row loses its date, since this date may be written into all rows at
    // the end, the new ones included.
    const QString firstDate = date.text(1);
    const BulkWrite writing(rows);
    // The opening row has its debit copied into the total column. Its blank date compares as less
    // than a filled filter date, so by date it falls under both totals of UpToTwoDates and into
    // the Pre columns of BeforeAndFromDate.
    if (beginsWithOpeningRow(rows)) {
        figures.list[0].target.set(1, figures.list[0].source.text(1));
        date.set(1, {});
    }
    subtotals.insert();
    if (rule.spreadsFirstDate && date.exists()) forRows(rows, [&](int row) { date.set(row, firstDate); });
}

void subtotalColumns(ListCall& call) {
    static constexpr SubtotalRule rule{.knowsTrialBalance = false, .rowForZeros = true};
    TRamTable& rows = call.memory();
    const Items items = paddedItems(call.p1, 10);
    Request request(items, 2, {});
    // The figures here have the side Debit and rowForZeros is on, so with two rows each group
    // would get a credit row of zeros. The script's number is read but overruled.
    request.KindSum = true;
    Figures figures{.list = {}, .lenient = true};
    for (const Column& column : joinedFields(rows, items[1])) figures.list.push_back({column, column});
    if (beginsWithOpeningRow(rows)) Column::byField(rows, u"SanadDate").set(1, {});
    Subtotals(call, rows, request, rule, figures).insert();
}

// How the two variants of SummingSanad differ.
struct KeyTotalRule {
    bool sparesBroughtForward = true;
    SideDecimals decimals = SideDecimals::General;
};

void subtotalByKey(ListCall& call, const KeyTotalRule& rule) {
    TRamTable& rows = call.memory();
    const Items items = paddedItems(call.p1, 7);
    const auto [key, debit, debitTotal, credit, creditTotal] = fieldsOf<5>(rows, items);
    const Column tag = Column::byField(rows, u"Tag");
    const bool oneRow = CleanTextToInt64(items[5]) != 0, drops = CleanTextToInt64(items[6]) != 0;
    Figures figures = debitAndCredit({debit, debitTotal, credit, creditTotal});
    figures.decimals = rule.decimals;
    NewRows added(rows, call.grid());
    std::vector<std::pair<RowRun, Totals>> groups;
    for (RowRun run : rowRuns({key}, dataRowCount(rows))) {
        // The brought-forward row stays outside the sums and above the new row. If it was alone in
        // its run, the run is now empty, its totals are 0 and no row is made.
        if (run.first == 1 && rule.sparesBroughtForward && tag.text(1) == broughtForwardTag) ++run.first;
        // The reference holds until the next emplace_back, so it may be used in this turn of the
        // loop only.
        Totals& totals = groups.emplace_back(run, Totals(figures.list.size())).second;
        // From the bottom up, as Figures::add expects.
        for (int row = run.last; row >= run.first; --row) {
            figures.add(totals, row);
            if (drops) markSummed(tag, row);
        }
    }
    for (const auto& [run, totals] : groups) {
        for (const Side side : sidesOfRows(oneRow)) {
            if (!figures.callForRow(totals, side)) continue;
            const int row = added.before(run.first);
            key.set(row, key.text(run.first));
            figures.write(totals, side, row);
            tag.set(row, oneText);
        }
    }
    added.place();
    // After place(), as the runs count rows by the numbers they had before.
    if (drops) dropTagged(rows, summedTag);
}

constexpr const char* byLevel =
    "code column, second key, debit[-more], its total, credit[-more], its total, level, 1: one row, 1: drop the summed rows, "
    "filter column, : < or >, value, True: only this level and the next[, True: not in the footer]";
constexpr const char* byKey = "key column, debit, its total, credit, its total, 1: one row, 1: drop the summed rows";

}  // namespace

extern const Commands listSubtotalCommands = {
    {"Summing", In::List, byLevel, "Puts the totals of each account of a level above its rows",
     with(subtotalDebitAndCredit, {.deepestTestedLevel = 3})},
    {"Summing", In::List2, byLevel, "Puts the totals of each account of a level above its rows",
     with(subtotalDebitAndCredit, {})},
    {"Summing", In::TabbedList, byLevel, "Puts the totals of each account of a level above its rows; dates stay",
     with(subtotalDebitAndCredit, {.knowsTrialBalance = false, .spreadsFirstDate = false, .dropsUnderTwoKeys = true})},
    {"SummingSgMain", In::List, byLevel, "Subtotals of a level in the grid",
     with(subtotalDebitAndCredit, {.onShow = true, .deepestTestedLevel = 3})},
    {"Summing2T", In::List, byLevel, "Subtotals up to each of the filter's two dates; the second pair's names end in 1",
     with(subtotalDebitAndCredit, {.amounts = Amounts::UpToTwoDates})},
    {"Summing6s", In::List, byLevel, "Subtotals from the filter's date on; what lies before it goes to the Pre columns",
     with(subtotalDebitAndCredit, {.amounts = Amounts::BeforeAndFromDate})},
    {"SummingSnd", In::PlainLists, byLevel, "Subtotals that keep rows of different BedFlag apart",
     with(subtotalDebitAndCredit, {.splitsByBedFlag = true})},
    {"SummingAfgTaraz", In::List, byLevel,
     "Subtotals whose debit is followed by five pairs \"-amount-rate\": amounts are summed, rates carried",
     with(subtotalDebitAndCredit, {.amounts = Amounts::WithTenMore})},
    {"MultiSumming", In::Lists,
     "code column, column-column, level, a number, 1: drop the summed rows, filter column, : < or >, value, "
     "True: only this level and the next[, True: not in the footer]",
     "Puts the totals of these columns above the rows of each account of a level", subtotalColumns},
    {"SummingSanad", In::PlainLists, byKey, "Puts debit and credit totals above each run of one key",
     with(subtotalByKey, {})},
    {"SummingSanad", In::TabbedList, byKey,
     "Puts debit and credit totals, not rounded, above each run of one key; a brought-forward row counts",
     with(subtotalByKey, {.sparesBroughtForward = false, .decimals = SideDecimals::All})},
    {"SummingItem", In::List, "", "Does nothing; stored scripts still name it", [](Call&) {}},
    {"MathAppend", In::List, "", "Does nothing; stored scripts still name it", [](Call&) {}},
};
