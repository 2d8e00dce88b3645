// Settles debts with payments, and sorts debts by age. Only later payments settle a debt: first payments that name its
// document, then payments that name none.
#include "actions/engines/loading/RowLookUp.h"
#include "actions/engines/rows/KeepRows.h"
#include "actions/engines/rows/RowRuns.h"
#include "actions/engines/rows/Sides.h"
#include "catalog/OwnQueries.h"
#include "forms/list/engines/Figures.h"
#include "forms/list/engines/RowWalk.h"
#include "session/Services.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/values/Dates.h"

#include <set>

namespace {

// Settles the debts of one account with payments from rows further down, and separately spreads
// amounts over columns by age. Settlement gathers the payments first, then walks the rows from the
// top; each debt pulls payments and gets new rows for them. Those rows are placed after the walk,
// so row numbers stay the old ones until then, while the keep flags already follow the final
// order. Then rows are dropped, leftovers marked and totals published. spreadByAge shares no state
// with this.
constexpr TColor settledColor = 0xC4FFC4, overdueColor = 0xC4C4FF, openColor = 0xFFCCCC;
constexpr Phrase settledText{u"تسویه شده", u"Settled", u"مسدَّد"}, openText{u"اقلام باز", u"Open item", u"بند مفتوح"};
constexpr Phrase overdueDebt{u"بدهی معوق", u"Overdue payable", u"دين متأخر"};
constexpr Phrase overdueClaim{u"طلب معوق", u"Overdue receivable", u"مطالبة متأخرة"};
constexpr Phrase partOf{u"قسمتی از ", u"Part of ", u"جزء من "};

// One object serves one run: totals, group numbers, waiting sets and flags start empty and are not
// reset.
class Settlement {
public:
    explicit Settlement(const ListCall& call) : m_call(call), m_items(commaItems(call.p1)) {}

    void run() {
        // Read before rows are dropped, since row 1 may be one of them.
        const QString account = column("SubjectCode").text(1);
        const int last = m_rows.rowCount() - 1;
        m_paidOut.resize(size_t(last + 1));
        // All payments must be on offer before the first debt is settled, because a debt looks for
        // them further down.
        for (int row = 1; row <= last; ++row) offer(row);
        for (int row = 1; row <= last; ++row) {
            // Only debts above a payment can take it, so its paid-out flag is final when the walk
            // gets here.
            if (m_debt.amount(row).isZero())
                m_stays.push_back(!m_paidOut[size_t(row)]);
            else
                settle(row);
        }
        m_new.place();
        // Data rows count from 1, the flags from 0. The flags include the new rows, so this has to
        // follow place().
        keepRows(m_rows, [this](int row) { return bool(m_stays[size_t(row - 1)]); });
        markOpenItems();
        publish(account);
    }

private:
    using Waiting = std::set<int>;

    Column column(const QString& name) const { return Column::byField(m_rows, name); }

    // The tab after each part keeps the parts apart: "1" and "23" give another key than "12" and
    // "3".
    static QString keyOf(const std::vector<Column>& columns, int row) {
        QString key;
        for (const Column& part : columns) key += part.text(row) + u'\t';
        return key;
    }

    void offer(int row) {
        if (m_payment.amount(row).isZero() || m_kind.text(row) == m_items[0].trimmed()) return;
        m_naming[keyOf(m_named, row)].insert(row);
        if (m_matched.amount(row).isZero() && m_named[0].amount(row).isZero()) m_free.insert(row);
    }

    // Finds the set through the row's present key, so it must run before a field of m_named
    // changes.
    void withdraw(int row) {
        m_naming[keyOf(m_named, row)].erase(row);
        m_free.erase(row);
    }

    void join(int row) const {
        m_matched.set(row, "1");
        m_group.set(row, QString::number(m_groups));
    }

    // A new row under the debt takes as much of the payment as is still owed.
    int take(int payment, int debt, Amount& owed, bool named) {
        // Example: a payment of 100 against 60 owed gives a new row of 60, leaves 40 on the
        // payment and brings owed to 0. A payment of 60 against 100 is used up and 40 stays owed.
        // Either way the payment leaves its sets or nothing is owed, which ends the loop in
        // settle().
        const int moved = m_new.before(debt + 1);
        for (const Column& copied : m_copied) copied.set(moved, copied.text(payment));
        join(moved);
        const Amount paid = m_payment.amount(payment), taken = std::min(paid, owed);
        owed -= taken;
        m_payment.set(moved, taken.text());
        m_payment.set(payment, (paid - taken).text());
        if (taken == paid) {
            withdraw(payment);
            m_paidOut[size_t(payment)] = true;
            return moved;
        }
        // The prefix goes before DocNoteTmp, not DocNote, so a payment that is split twice doesn't
        // get it twice.
        for (const int row : {moved, payment}) m_note.set(row, partOf.text() + m_wholeNote.text(payment));
        // The rest of a payment that named this document is filed again without a name, so that
        // later debts can use it. It's withdrawn first, while its old key still stands.
        if (named) {
            withdraw(payment);
            m_named[0].set(payment, zeroText);
            offer(payment);
        }
        return moved;
    }

    void settle(int debt) {
        ++m_groups;
        join(debt);
        Amount owed = m_debt.amount(debt);
        std::vector<int> payments;
        const auto takeFrom = [&](const Waiting& waiting, bool named) {
            // A take may erase the current element, so the next one is searched anew and not
            // reached by an increment.
            for (auto next = waiting.upper_bound(debt); next != waiting.end() && !owed.isZero();
                 next = waiting.upper_bound(debt))
                payments.push_back(take(*next, debt, owed, named));
        };
        // takeFrom() holds this set by reference while offer() may add keys to the map;
        // unordered_map keeps such references valid.
        if (const auto naming = m_naming.find(keyOf(m_document, debt)); naming != m_naming.end())
            takeFrom(naming->second, true);
        takeFrom(m_free, false);

        // This refers to the form's own filter, so the far date stays there and publish() stores
        // it. The dates compare as text because the year comes first.
        QString& periodEnd = m_call.form.filter.FilterUpperDate;
        if (periodEnd.trimmed().isEmpty()) periodEnd = QStringLiteral("9999/99/99");
        const bool inPeriod = m_lineDate.text(debt) <= periodEnd;
        // One flag for the debt and one for each new row under it. A return before this would
        // shift the flags of the rows that follow. A debt after the period still uses up payments,
        // but adds nothing to the totals.
        m_stays.insert(m_stays.end(), payments.size() + 1, inPeriod);
        if (!inPeriod) return;
        writeState(debt, owed);
        writeDelay(debt, payments);
    }

    void writeState(int debt, Amount owed) {
        m_overdue += owed;
        m_rows.setColor(debt, owed.isZero() ? settledColor : overdueColor);
        m_remainder.set(debt, owed.isZero() ? QString() : roundedText(owed));
        if (owed.isZero()) return m_state.set(debt, settledText);
        // The wording follows the column that holds the debts; with another column name an unpaid
        // debt keeps the state it had.
        if (m_items[1] == u"Bedehkar") m_state.set(debt, overdueDebt);
        if (m_items[1] == u"Bestankar") m_state.set(debt, overdueClaim);
    }

    // The payments' dates, weighted by their amounts. The earliest counts as one day after itself, unless it's alone.
    std::optional<QDate> settlementDay(const std::vector<int>& payments) const {
        if (payments.empty() || m_date.text(payments[0]).isEmpty()) return {};
        const int earliest = std::ranges::min(payments, {}, [this](int row) { return m_date.text(row); });
        const QDate first = dayOf(m_date.text(earliest));
        Amount weightedDays, weights;
        for (const int row : payments) {
            const qint64 days = row == earliest ? 1 : std::abs(first.daysTo(dayOf(m_date.text(row))));
            weightedDays += Amount(double(days)) * m_weight.amount(row);
            weights += m_weight.amount(row);
        }
        if (weights.isZero()) return {};
        // Example: weights of 100 on the first day and 300 ten days later give (1*100 + 10*300) /
        // 400 = 7.75, cut to 7 days after the first. Equal sums, as with a single payment, give
        // the first day itself.
        return weightedDays == weights ? first : first.addDays(qint64((weightedDays / weights).truncated().toDouble()));
    }

    void writeDelay(int debt, const std::vector<int>& payments) {
        const std::optional<QDate> settled = settlementDay(payments);
        if (!settled) return;
        m_date.set(debt, DateToCalendarText(*settled));
        // Below 0 when the debt was settled before it was due; without a due date the delay is 0.
        const qint64 delay = CleanTextToReal(m_due.text(debt)) == 0 ? 0 : dayOf(m_due.text(debt)).daysTo(*settled);
        m_delay.set(debt, QString::number(delay));
        m_delayDays += double(delay);
        // Delays of 0 stay out of the average: 10, -4 and 0 days give 6 / 2 = 3.
        m_delays += delay != 0;
    }

    void markOpenItems() {
        for (const int row : m_rows.dataRows()) {
            // Each debt has been joined to a group by now, paid or not, so this finds rows such as
            // the unused rest of a payment.
            if (!m_matched.amount(row).isZero()) continue;
            m_rows.setColor(row, openColor);
            m_state.set(row, openText);
            m_remainder.set(row, {});
        }
    }

    void publish(const QString& account) const {
        m_call.setValue("Variable.OverdueTotal", m_overdue.text());
        m_call.setValue("Variable.Takhir", FormatRoundNumber(WithDecimals, m_delays == 0 ? 0 : m_delayDays / m_delays));
        const bool overdue = !m_overdue.isZero();
        // Runs with nothing overdue too: flag and amount become 0 and the date empty, which clears
        // an earlier mark.
        companyQuery().RunSQL(sql("Update Subject Set FMoavagh=%n,PMoavagh=%n,DMoavagh=%s Where SubjectCode=%s",
                                  int(overdue), roundedText(m_overdue),
                                  overdue ? m_call.form.filter.FilterUpperDate : QString(), account));
    }

    const ListCall& m_call;
    const Items m_items;
    // Members are initialised in the order of declaration and column() reads m_rows, so m_items
    // and m_rows must stay above the columns.
    TRamTable& m_rows = m_call.memory();
    const Column m_debt = column(m_items[1]), m_payment = column(m_items[2]), m_due = column(m_items[3]),
                 m_delay = column(m_items[4]), m_weight = column(m_items[5]);
    const Column m_kind = column("AType"), m_matched = column("TagFactor"), m_group = column("RelationF"),
                 m_note = column("DocNote"), m_wholeNote = column("DocNoteTmp"), m_date = column("FC1"),
                 m_lineDate = column("F33"), m_state = column("Vaziat"), m_remainder = column("Mondeh");
    // Keys from m_document and m_named are compared with each other, so their fields must stand in
    // matching order. F2 must stay first, because m_named[0] tells whether a payment names a
    // document.
    const std::vector<Column> m_document = joinedFields(m_rows, "MadrakNo-AType-SType-VType"),
                              m_named = joinedFields(m_rows, "F2-ASType-VSType-VVType"),
                              m_copied = joinedFields(m_rows, "DocNote-SanadNum-SanadDate-DocNoteTmp-FC1");
    NewRows m_new{m_rows, m_call.grid()};

    std::unordered_map<QString, Waiting> m_naming;  // payments by the document that they name
    Waiting m_free;
    std::vector<bool> m_paidOut;  // by old row
    std::vector<bool> m_stays;    // in the order that the rows will have
    Amount m_overdue;
    double m_delayDays = 0;
    int m_groups = 0, m_delays = 0;
};

// Each limit is the last age in its bucket: up to 0 gives 0, 1 to 8 gives 1, 9 to 31 gives 2, 32
// to 61 gives 3, 62 to 91 gives 4, and older gives 5.
size_t bucketOf(qint64 age) {
    constexpr std::array oldestOfBucket{0, 8, 31, 61, 91};
    return size_t(std::ranges::lower_bound(oldestOfBucket, age) - oldestOfBucket.begin());
}

// Spreads debts over columns by age. Each row gets the sums of itself and the account's rows below it, so that the
// account's first row has the whole; the others get Tag 1. Older forms also show the account's balance, in "mm".
void spreadByAge(ListCall& call) {
    GridTable& grid = call.grid();
    const auto [account, name, date, amount, balance, tag] =
        fieldsOf<6>(grid, commaItems("SubjectCode,SubjectName,FactorBDate,C5,mm,Tag"));
    const auto buckets = fieldsOf<6>(grid, commaItems("BBB0,BBB1,BBB2,BBB3,BBB4,BBB5"));
    const QDate today = dayOf(session().WorkingDate);
    const int last = dataRowCount(grid);
    const BulkWrite writing(grid);
    const WaitBoxGuard waiting(last);
    std::optional<RowLookUp> balances;
    if (balance.exists()) balances.emplace(grid, account, LookUp{"SubjectMondeh", "SubjectCode", "Mondeh"});
    for (const RowRun run : rowRuns({account}, last)) {
        if (account.text(run.first).isEmpty()) continue;
        SetWaitDProgressText(run.first, QStringLiteral("%1<%2/%3>").arg(name.text(run.first)).arg(run.first).arg(last));
        const TZyQuery* stored = balances ? balances->first(run.first) : nullptr;
        const QString ofAccount = stored ? stored->text(u"Mondeh") : QString();
        std::array<std::optional<Amount>, 6> sums;
        // Example: amounts 10, 20 and 30 aged 5, 40 and 5 days give the last row BBB1 30, the
        // middle one BBB1 30 and BBB3 20, and the first BBB1 40 and BBB3 20. A bucket that has met
        // no row yet is not written, instead of showing 0.
        for (int row = run.last; row >= run.first; --row) {
            std::optional<Amount>& own = sums[bucketOf(dayOf(date.text(row)).daysTo(today))];
            own = own.value_or(Amount()) + amount.amount(row);
            for (size_t bucket = 0; bucket < sums.size(); ++bucket)
                if (sums[bucket]) buckets[bucket].set(row, sums[bucket]->text());
            balance.set(row, ofAccount);
            if (row > run.first) tag.set(row, "1");
        }
    }
}

}  // namespace

extern const Commands listDebtCommands = {
    {"Render", In::PlainLists, "kind that never pays, columns of debt, payment, due date, delay, weight",
     "Moves the payments of one account under the debts they settle; marks the account when some are overdue",
     [](ListCall& call) { Settlement(call).run(); }},
    {"RenderBedehi", In::List, "", "Spreads each account's C5 over BBB0 to BBB5 by the age of FactorBDate",
     spreadByAge},
};
