// What a statement leaves open stands in the next one of its account until it is matched. The table VerifyOpen keeps
// that for each statement, so that a month can be done again.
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
        u"كل أسطر هذا الكشف بعد %1 فلم يُحفظ؛ اختر تواريخه (Ctrl+F)"};

AccountPeriod periodOf(const FilterAnswer& filter) {
    AccountPeriod period{filter.SubjectLimit.trimmed(), filter.FilterDate1.trimmed(), filter.FilterDate2.trimmed()};
    if (period.from.isEmpty()) period.from = storedYear().from;
    return period;
}

// By their ids: rows that were loaded anew have others.
bool isCarried(const GridTable& rows, int row, const std::vector<int>& carried) {
    return std::ranges::find(carried, rows.rowId(row)) != carried.end();
}

bool areThere(const GridTable& rows, const std::vector<int>& carried) {
    return std::ranges::any_of(std::views::iota(1, rows.rowCount()),
                               [&](int row) { return isCarried(rows, row, carried); });
}

// Else the row that is always there would take the preset date, and count.
void keepOrEmpty(GridTable& rows, const std::function<bool(int row)>& keeps) {
    std::ranges::any_of(std::views::iota(1, rows.rowCount()), keeps) ? void(keepRows(rows, keeps)) : emptyGrid(rows);
}

// Above the others, in place of those that came there before. Answers the last one, 0 without any.
int putOnTop(GridTable& rows, std::vector<int>& carried, const std::vector<OpenItem>& items) {
    if (!carried.empty()) keepOrEmpty(rows, [&](int row) { return !isCarried(rows, row, carried); });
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

// For a period without movements, which ends with the balance that it began with. The row is nothing to match.
void showBalance(ReconcileCall& call, int row) {
    marksOf(call.ledger).set(row, QStringLiteral("-"));
    BalanceColumns(call.ledger).write(row, balanceOn(call.state.period.account, call.state.period.to));
    call.state.closingRowId = call.ledger.rowId(row);
}

// The earlier statement had them: what it left open comes from there.
void dropEarlierRows(const ReconcileCall& call) {
    const Column date = Column::byField(call.bank, u"SanadDate");
    keepOrEmpty(call.bank, [&](int row) {
        const auto day = writtenDate(date.text(row));  // none, or one of another order, may be of this period
        return !day || *day >= call.state.period.from || isCarried(call.bank, row, call.state.carriedBank);
    });
}

// Of the rows that were read; "" for a day that nobody can read.
QStringList daysOfStatement(const ReconcileCall& call) {
    const Column date = Column::byField(call.bank, u"SanadDate");
    QStringList days;
    for (int row = 1; row <= dataRowCount(call.bank); ++row)
        if (!isCarried(call.bank, row, call.state.carriedBank)) days << writtenDate(date.text(row)).value_or(QString());
    return days;
}

// Where the statement ends that was kept for the same first day, or the period.
QString lastDayOf(const AccountPeriod& period) {
    const QString kept = companyRecords(sql("Select Max(DateTo) From VerifyOpen Where SubjectCode=%s And DateFrom=%s",
                                            period.account, period.from))
                             .text(0);
    return kept.isEmpty() ? period.to : kept;
}

// Rows of later days alone are another month's. They would open again what was matched.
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
    const LostLines lost = lostLines(state.period, call.ledger);
    EarlierStatement earlier = earlierStatement(state.period, lost.before);
    std::array<OpenItemList, 2>& items = earlier.items;
    if (!earlier.readUntil.isEmpty()) dropEarlierRows(call);
    if (!isSame || !areThere(call.bank, state.carriedBank)) putOnTop(call.bank, state.carriedBank, items[Bank]);
    if (!isSame || !areThere(call.ledger, state.carriedLedger)) {
        const bool hasLines = dataRowCount(call.ledger) > 0;
        if (!hasLines) items[OurBooks].push_back(OpenItem{{"DocNote", broughtForward.text()}});
        const int last = putOnTop(call.ledger, state.carriedLedger, items[OurBooks]);
        if (!hasLines) showBalance(call, last);
    }
    state.matchedBefore.clear();  // the bank's rows may have stayed, and these are other days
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

// The next statement may read some of them again. The last one stands there in any case.
void keepDays(const AccountPeriod& period, const QMap<QString, Amount>& moved) {
    QStringList rows;
    for (const auto& [day, amount] : moved.asKeyValueRange())
        rows << sql("(%s,%s,%s,%n,%s,%n)", period.account, period.from, period.to, int(Day), day, amount.toDouble());
    companyQuery().RunSQL(
        sql("Insert Into VerifyOpen (SubjectCode,DateFrom,DateTo,Side,SanadDate,Balance) Values %c", rows.join(u',')));
}

// Whoever only looks, without the bank's rows, must not open again what was matched, nor begin with all that ever was.
bool isWithoutMovements(const AccountPeriod& period) {
    const auto isStored = [&](const char* relation) {
        return companyQuery().ExecSQL(sql("Select Top 1 Id From VerifyOpen Where SubjectCode=%s And DateFrom%c%s",
                                          period.account, relation, period.from)) > 0;
    };
    return isStored("<") && !isStored("=");
}

// Where a statement ends that has no last day. What the books have behind that is left to the next one.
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
    if (period.account.isEmpty() || (days.isEmpty() && !isWithoutMovements(period))) return;
    if (const QString lastDay = lastDayOf(period); !days.isEmpty() && !isOfPeriod(days, lastDay))
        return ShowAlertErr(isOfLaterDays.text().arg(lastDay));
    const CodesToSave account{{.table = "Subject", .code = period.account, .field = {}, .takesGroups = true}};
    if (const auto moved = findRefusedCode(account, [](const CodeToSave&) { return false; }))
        return ShowInfoBox(moved->text);  // its next statement would know nothing of this one
    if (period.to.isEmpty()) period.to = lastMatchedDay(call, days);
    const Column date = Column::byField(call.ledger, u"SanadDate");
    const auto isLater = [&](int row) { return date.text(row) > period.to; };
    std::vector<int> open = openRows(call.ledger);
    std::erase_if(open, isLater);
    // What others have entered since the lines were loaded is a change behind this statement.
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
    companyQuery().RunSQL(
        sql("Insert Into VerifyOpen (SubjectCode,DateFrom,DateTo,Side,Balance) Values (%s,%s,%s,%n,%n)", period.account,
            period.from, period.to, int(Statement), balance.toDouble()));
    keepDays(period, moved);
    keepItems(period, OurBooks, call.ledger, open);
    keepItems(period, Bank, call.bank, openRows(call.bank));
    keepItems(period, OursByHand, call.ledger, ownRowsMarkedByHand(call, call.ledger, call.bank));
    keepItems(period, BankByHand, call.bank, ownRowsMarkedByHand(call, call.bank, call.ledger));
    whole.commit();
    // Other dates may be read now without a question. Closing the window still asks: it holds the statement.
    if (std::exchange(call.ledger.Modify, false)) call.bank.Modify = true;
}

}  // namespace

extern const Commands reconcileOpenItemCommands = {
    {"TakeOpenItems", In::Reconcile, "",
     "What the account's last statement before this period left open comes above the rows, with all lines since then; marks "
     "that were made by hand come back; another account's bank rows go",
     takeOpenItems},
    {"KeepOpenItems", In::Reconcile, "",
     "Keeps the open rows of both sides for the account's next statement, once the bank has rows of its days",
     keepOpenItems},
};
