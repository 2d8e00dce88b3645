// Open items of a statement, which stand in the account's next statements until they are matched. The table VerifyOpen
// keeps the open items of each statement, so that a month can be done again.
#include "actions/Command.h"
#include "actions/engines/codes/CodeGate.h"
#include "actions/engines/rows/BulkWrite.h"
#include "actions/engines/rows/KeepRows.h"
#include "actions/engines/rows/RowRuns.h"
#include "catalog/DmHesab.h"
#include "catalog/FiscalYear.h"
#include "catalog/OwnQueries.h"
#include "forms/reconcile/AccountBalance.h"
#include "forms/reconcile/EarlierStatement.h"
#include "forms/reconcile/HandMarks.h"
#include "forms/reconcile/Matching.h"
#include "session/Services.h"
#include "session/Texts.h"
#include "toolkit/values/Texts.h"
#include "toolkit/values/WrittenNumber.h"

#include <ranges>

namespace {

constexpr Phrase broughtForward{u"مانده منتقل‌شده", u"Brought forward", u"الرصيد السابق"},
    isOfLaterDays{
        u"همه ردیف‌های این صورت‌حساب بعد از %1 است و نگه داشته نشد؛ تاریخ خود آن را انتخاب کنید (Ctrl+F)",
        u"All rows of this statement are later than %1, so it wasn't kept. Choose its own dates (Ctrl+F)",
        u"كل أسطر هذا الكشف بعد %1 فلم يُحفظ؛ اختر تواريخه (Ctrl+F)"},
    isOfEarlierDays{u"%1 سطر پیش از %2 کنار گذاشته شد", u"Rows left out, since they are earlier than %2: %1",
                    u"أسطر تُركت لأنها قبل %2: %1"};

AccountPeriod periodOf(const FilterAnswer& filter) {
    AccountPeriod period{filter.SubjectLimit.trimmed(), filter.FilterDate1.trimmed(), filter.FilterDate2.trimmed()};
    if (period.from.isEmpty()) period.from = storedYear().from;
    return period;
}

// True: the row was carried from an earlier statement. Rows that were loaded anew have other ids.
bool isCarried(const GridTable& rows, int row, const std::vector<int>& carried) {
    return std::ranges::find(carried, rows.rowId(row)) != carried.end();
}

bool areThere(const GridTable& rows, const std::vector<int>& carried) {
    return std::ranges::any_of(std::views::iota(1, rows.rowCount()),
                               [&](int row) { return isCarried(rows, row, carried); });
}

// Replaces the carried rows at the top. Returns the last carried row; 0: there is none.
int putOnTop(GridTable& rows, std::vector<int>& carried, const std::vector<OpenItem>& items) {
    if (!carried.empty()) keepRows(rows, [&](int row) { return !isCarried(rows, row, carried); });
    carried.clear();
    if (items.empty()) return 0;
    const BulkWrite writing(rows);
    const int count = int(items.size());
    if (dataRowCount(rows) == 0) {
        rows.setRowCount(count + 1);
    } else {
        NewRows added(rows, rows);
        for (int item = 0; item < count; ++item) added.before(1);
        added.place();
    }
    for (int row = 1; row <= count; ++row) {
        const OpenItem& item = items[size_t(row - 1)];
        for (const QString& field : itemFields) Column::byField(rows, field).set(row, item[field]);
        carried.push_back(rows.rowId(row));
    }
    rows.updateTotals();
    return count;
}

// Shows the balance of a period without movements. The row gets a mark, since there is nothing to match.
void showBalance(ReconcileCall& call, int row) {
    marksOf(call.ledger).set(row, QStringLiteral("-"));
    BalanceColumns(call.ledger).write(row, balanceOn(call.state.period.account, call.state.period.to));
    call.state.closingRowId = call.ledger.rowId(row);
}

// Drops the bank's rows of days before the period: their lines are in the balance with which it begins. The earlier
// statement, if there is one, carries those that are open.
void dropEarlierRows(const ReconcileCall& call) {
    const Column date = Column::byField(call.bank, u"SanadDate");
    const QString& from = call.state.period.from;
    const int dropped = keepRows(call.bank, [&](int row) {
        const auto day = writtenDate(date.text(row));  // an unreadable day may be of this period
        return !day || *day >= from || isCarried(call.bank, row, call.state.carriedBank);
    });
    if (dropped > 0) call.host.showLeftOut(isOfEarlierDays.text().arg(dropped).arg(from));
}

// Days of the bank's rows, but for carried rows; "" for a day that can't be read.
QStringList daysOfStatement(const ReconcileCall& call) {
    const Column date = Column::byField(call.bank, u"SanadDate");
    QStringList days;
    for (int row = 1; row <= dataRowCount(call.bank); ++row)
        if (!isCarried(call.bank, row, call.state.carriedBank)) days << writtenDate(date.text(row)).value_or(QString());
    return days;
}

std::pair<QString, QString> sheetDays(const ReconcileCall& call) {
    const AccountPeriod& period = call.state.period;
    QStringList days = daysOfStatement(call);
    erase_if(days, [&](const QString& day) { return day < period.from || (!period.to.isEmpty() && day > period.to); });
    if (days.isEmpty()) return {};
    const auto [first, last] = std::ranges::minmax(days);
    return {first, last};
}

// Last day of the statement that was kept for the same first day, else of the period.
QString lastDayOf(const AccountPeriod& period) {
    const QString kept = companyRecords(sql("Select Max(DateTo) From VerifyOpen Where SubjectCode=%s And DateFrom=%s",
                                            period.account, period.from))
                             .text(0);
    return kept.isEmpty() ? period.to : kept;
}

// True: the bank's rows belong to the period. Rows of later days alone are another month's, and would open matched rows
// again.
bool isOfPeriod(const QStringList& days, const QString& lastDay) {
    return std::ranges::any_of(days, [&](const QString& day) { return lastDay.isEmpty() || day <= lastDay; });
}

void takeOpenItems(ReconcileCall& call) {
    ReconcileState& state = call.state;
    const AccountPeriod before = std::exchange(state.period, periodOf(call.form.filter));
    if (!before.account.isEmpty() && before.account != state.period.account) {
        emptyGrid(call.bank);
        call.host.showLeftOut({});
    }
    if (state.period.account.isEmpty()) return;
    const bool isSame = before.account == state.period.account && before.from == state.period.from;
    state.sheetDays = sheetDays(call);
    const LostLines lost = lostLines(call);
    EarlierStatement earlier = earlierStatement(state.period, lost.before);
    std::array<OpenItemList, 2>& items = earlier.items;
    dropEarlierRows(call);
    if (!isSame || !areThere(call.bank, state.carriedBank)) putOnTop(call.bank, state.carriedBank, items[Bank]);
    if (!isSame || !areThere(call.ledger, state.carriedLedger)) {
        const bool hasLines = dataRowCount(call.ledger) > 0;
        if (!hasLines) items[OurBooks].push_back(OpenItem{{"DocNote", broughtForward.text()}});
        const int last = putOnTop(call.ledger, state.carriedLedger, items[OurBooks]);
        if (!hasLines) showBalance(call, last);
    }
    state.matchedBefore.clear();  // the bank's rows may have stayed, while the days are others
    const QList<Amount> ours = takeMarksByHand(call, OursByHand, call.ledger),
                        theirs = takeMarksByHand(call, BankByHand, call.bank, lost.inTheseDays);
    if (theirs.isEmpty() || isOfPeriod(daysOfStatement(call), lastDayOf(state.period)))
        reopenPartners(call, ours, theirs);
}

void keepItems(const AccountPeriod& period, KeptSide side, GridTable& rows, const std::vector<int>& which) {
    for (const int row : which) {
        QStringList values;
        for (const QString& field : itemTexts) values << sql("%u", Column::byField(rows, field).text(row));
        for (const QString& field : itemAmounts)
            values << sql("%s", StripSeparators(Column::byField(rows, field).text(row)));
        companyQuery().RunSQL(
            sql("Insert Into VerifyOpen (SubjectCode,DateFrom,DateTo,Side,%c) Values (%s,%s,%s,%n,%c)",
                itemFields.join(u','), period.account, period.from, period.to, int(side), values.join(u',')));
    }
}

// Keeps the sums of our books' movements by day, since the next statement may read some days again. The last day is
// kept even without movements.
void keepDays(const AccountPeriod& period, const QMap<QString, Amount>& moved) {
    QStringList rows;
    for (const auto& [day, amount] : moved.asKeyValueRange())
        rows << sql("(%s,%s,%s,%n,%s,%n)", period.account, period.from, period.to, int(Day), day, amount.toDouble());
    companyQuery().RunSQL(
        sql("Insert Into VerifyOpen (SubjectCode,DateFrom,DateTo,Side,SanadDate,Balance) Values %c", rows.join(u',')));
}

// True: what was marked without rows of the bank is a statement, too: the user has marked our lines beside its paper,
// or the account had no movements since an earlier statement. Else he only looks at the books, and nothing may be kept:
// lines that a sheet had matched would be open again.
bool isStatementOnPaper(const ReconcileCall& call) {
    const AccountPeriod& period = call.state.period;
    const auto isStored = [&](const char* relation) {
        return companyQuery().ExecSQL(sql("Select Top 1 Id From VerifyOpen Where SubjectCode=%s And DateFrom%c%s",
                                          period.account, relation, period.from)) > 0;
    };
    if (isStored("=")) return wasOnPaper(period);
    return isStored("<") || !ownRowsMarkedByHand(call, call.ledger, call.bank).empty();
}

// Last day of a statement for which none was given: that of the last bank row or matched line. Later lines of the books
// are left to the next statement.
QString lastMatchedDay(const ReconcileCall& call, const QStringList& days) {
    const Column date = Column::byField(call.ledger, u"SanadDate"), mark = marksOf(call.ledger);
    QString last;
    for (const QString& day : days) last = std::max(last, day);
    for (const int row : call.ledger.dataRows())
        if (days.isEmpty() || !mark.text(row).isEmpty()) last = std::max(last, date.text(row));
    return last;
}

void keepOpenItems(ReconcileCall& call) {
    AccountPeriod period = call.state.period;
    const QStringList days = daysOfStatement(call);
    const bool isOnPaper = days.isEmpty();
    if (period.account.isEmpty() || (isOnPaper && !isStatementOnPaper(call))) return;
    if (const QString lastDay = lastDayOf(period); !isOnPaper && !isOfPeriod(days, lastDay))
        return ShowAlertErr(isOfLaterDays.text().arg(lastDay));
    const CodesToSave account{{.table = "Subject", .code = period.account, .field = {}, .takesGroups = true}};
    if (const auto moved = findRefusedCode(account, [](const CodeToSave&) { return false; }))
        return ShowInfoBox(moved->text);  // under an old account code, the next statement wouldn't find this statement
    if (period.to.isEmpty()) period.to = lastMatchedDay(call, days);
    const Column date = Column::byField(call.ledger, u"SanadDate");
    const auto isLater = [&](int row) { return date.text(row) > period.to; };
    std::vector<int> open = openRows(call.ledger);
    std::erase_if(open, isLater);
    // The balance comes from the loaded lines. Lines that others have entered since count as a change after this
    // statement.
    Amount balance = Column::byField(call.ledger, u"Mande").amount(call.closingRow());
    if (!call.closesInDebit()) balance = -balance;
    QMap<QString, Amount> moved{{period.to, {}}};
    for (const int row : call.ledger.dataRows())
        if (isLater(row))
            balance -= amountIn(call.ledger, row);
        else if (!isCarried(call.ledger, row, call.state.carriedLedger))
            moved[date.text(row)] += amountIn(call.ledger, row);
    sqlserver::Transaction whole(DmHesab().connection());
    companyQuery().RunSQL(
        sql("Delete From VerifyOpen Where SubjectCode=%s And DateFrom=%s", period.account, period.from));
    const auto keepRow = [&](KeptSide side, Amount ofSide) {
        companyQuery().RunSQL(
            sql("Insert Into VerifyOpen (SubjectCode,DateFrom,DateTo,Side,Balance) Values (%s,%s,%s,%n,%n)",
                period.account, period.from, period.to, int(side), ofSide.toDouble()));
    };
    keepRow(Statement, balance);
    if (isOnPaper) keepRow(OnPaper, {});
    keepDays(period, moved);
    keepItems(period, OurBooks, call.ledger, open);
    keepItems(period, Bank, call.bank, openRows(call.bank));
    keepItems(period, OursByHand, call.ledger, ownRowsMarkedByHand(call, call.ledger, call.bank));
    keepItems(period, BankByHand, call.bank, ownRowsMarkedByHand(call, call.bank, call.ledger));
    whole.commit();
    // The marks are kept, so other dates may be read without a question. Closing the window still asks, since the
    // bank's rows aren't stored.
    if (std::exchange(call.ledger.Modify, false) && !isOnPaper) call.bank.Modify = true;
}

}  // namespace

extern const Commands reconcileOpenItemCommands = {
    {"TakeOpenItems", In::Reconcile, "",
     "What the account's last statement before this period left open comes above the rows, with all lines since then; marks "
     "that were made by hand come back; another account's bank rows go",
     takeOpenItems},
    {"KeepOpenItems", In::Reconcile, "",
     "Keeps the open rows of both sides for the account's next statement, once the bank has rows of its days, or our lines "
     "are marked beside its paper",
     keepOpenItems},
};
