// What a statement leaves open stands in the next one of its account until it is matched. The table VerifyOpen keeps
// that for each statement, so that a month can be done again.
#include "actions/Command.h"
#include "actions/engines/codes/CodeGate.h"
#include "actions/engines/rows/BulkWrite.h"
#include "actions/engines/rows/KeepRows.h"
#include "actions/engines/rows/RowRuns.h"
#include "admin/update/BooksUpdate.h"
#include "catalog/DmHesab.h"
#include "catalog/FiscalYear.h"
#include "catalog/OwnQueries.h"
#include "catalog/codes/AccountNow.h"
#include "catalog/tokens/DateParts.h"
#include "forms/reconcile/AccountBalance.h"
#include "forms/reconcile/Matching.h"
#include "forms/reconcile/ReconcileCall.h"
#include "session/Services.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/values/Texts.h"
#include "toolkit/values/WrittenNumber.h"

#include <ranges>

namespace {

enum Side { OurBooks, Bank, Statement, OursByHand, BankByHand, Day };
const QStringList itemTexts{"SanadDate", "F8", "DocNote"},
    itemAmounts{"Bedehkar", "Bestankar", "Withdrawal", "Deposit"}, itemFields = itemTexts + itemAmounts;
constexpr Phrase changedSince{u"تغییر دفتر پس از صورت‌حساب %1",
                              u"Our books changed after the statement of %1", u"تغير الدفتر بعد كشف %1"},
    broughtForward{u"مانده منتقل‌شده", u"Brought forward", u"الرصيد السابق"},
    isOfLaterDays{
        u"همه ردیف‌های این صورت‌حساب بعد از %1 است و نگه داشته نشد؛ تاریخ خود آن را انتخاب کنید (Ctrl+F)",
        u"All rows of this statement are later than %1, so it wasn't kept. Choose its own dates (Ctrl+F)",
        u"كل أسطر هذا الكشف بعد %1 فلم يُحفظ؛ اختر تواريخه (Ctrl+F)"};

StatementPeriod periodOf(const FilterAnswer& filter) {
    StatementPeriod period{filter.SubjectLimit.trimmed(), filter.FilterDate1.trimmed(), filter.FilterDate2.trimmed()};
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

using Item = QHash<QString, QString>;

// Above the others, in place of those that came there before. Answers the last one, 0 without any.
int putOnTop(GridTable& rows, std::vector<int>& carried, const std::vector<Item>& items) {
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
        const Item& item = items[size_t(row - 1)];
        for (const QString& field : itemFields) Column::byField(rows, field).set(row, item[field]);
        carried.push_back(rows.rowId(row));
    }
    rows.updateTotals();
    return count;
}

// The year's first statement goes on from last year's books, where they are others.
std::unique_ptr<sqlserver::Connection> booksOfLastStatement(const QString& earlier) {
    if (companyQuery().ExecSQL(
            sql("Select Top 1 Id From VerifyOpen Where %c And DateTo>=%s", earlier, storedYear().from)) > 0)
        return {};
    auto books = lastYearsBooks();
    if (books) updateBooks(books->catalog());  // nobody may have opened them with this program
    return books;
}

// What was entered, corrected or deleted since then in the days of a statement. Without it the bank's balance would be
// wrong by that.
void addChange(std::vector<Item>& items, const QString& account, const QString& day, Amount balanceThen) {
    const Amount change = (balanceOn(account, day) - balanceThen).rounded(6);
    if (change.isZero()) return;
    const QString amount = magnitude(change).text();
    const bool isDebit = change > Amount();
    items.push_back({{"SanadDate", day},
                     {"DocNote", changedSince.text().arg(day)},
                     {isDebit ? "Bedehkar" : "Bestankar", amount},
                     {isDebit ? "Deposit" : "Withdrawal", amount}});
}

using OpenItemList = std::vector<Item>;

// What no statement was read for is open: a month that was left out is none that the bank agreed to.
Amount addUnread(OpenItemList& items, TZyQuery lines, const QString& account, const QString& after,
                 const QString& before) {
    lines.ExecSQL(
        sql("Select * From BankMoves Where SubjectCode=%s And SanadDate>%s And SanadDate<%s Order By "
            "SanadDate,DocCode",
            account, after, before));
    Amount sum;
    for (; !lines.atEnd(); lines.next()) {
        Item& item = items.emplace_back();
        for (const QString& field : itemFields) item[field] = lines.text(field);
        sum += amountOrZero(item["Bedehkar"]) - amountOrZero(item["Bestankar"]);
    }
    return sum;
}

struct EarlierStatement {
    QString lastDay = {}, readUntil = {};    // "" without one
    Amount balance = {};                     // of our books, as far as they were read or are among the items
    std::array<OpenItemList, 2> items = {};  // by side
};

QString statementsBefore(const StatementPeriod& period, const QString& account) {
    return sql("SubjectCode=%s And DateFrom<%s", account, period.from);
}

// `account` is its code in the books of the statement.
void addEarlier(EarlierStatement& found, const StatementPeriod& period, const QString& account,
                sqlserver::Connection* lastYear) {
    const QString earlier = statementsBefore(period, account);
    TZyQuery open = lastYear ? TZyQuery(lastYear) : companyQuery();
    open.ExecSQL(
        sql("Select * From VerifyOpen Where %c And DateFrom=(Select Max(DateFrom) From VerifyOpen Where %c) "
            "Order By Side,SanadDate,Id",
            earlier, earlier));
    if (open.atEnd()) return;
    std::array<OpenItemList, 2>& items = found.items;
    QString readUntil;
    bool keptDays = false;  // statements of earlier versions didn't
    for (; !open.atEnd(); open.next()) {
        const int side = open.integer(u"Side");
        const QString lastDay = open.text(u"DateTo");
        found.lastDay = std::max(found.lastDay, lastDay);
        readUntil = std::max({readUntil, lastDay, open.text(u"DateFrom")});
        if (side == Day) {
            keptDays = true;
            if (open.text(u"SanadDate") >= period.from) found.balance -= amountOrZero(open.text(u"Balance"));
        }
        if (side > Statement) continue;
        if (side == Statement) {  // accounts that were merged since have one each
            found.balance += amountOrZero(open.text(u"Balance"));
        } else if (open.text(u"SanadDate") < period.from) {
            Item& item = items[size_t(side)].emplace_back();
            for (const QString& field : itemFields) item[field] = open.text(field);
        }
    }
    if (keptDays)  // the days that are read again count in this statement
        for (QString* day : {&found.lastDay, &readUntil}) *day = std::min(*day, dayBefore(period.from));
    if (lastYear)  // whose lines are in the opening balance
        found.balance += addUnread(items[OurBooks], TZyQuery(lastYear), account, readUntil, storedYear().from);
    found.readUntil = std::max(found.readUntil, readUntil);
}

QString lookOf(const std::function<QString(const QString& field)>& text) {
    QStringList look;
    for (const QString& field : itemTexts) look << text(field).trimmed();
    for (const QString& field : itemAmounts) look << amountOrZero(StripSeparators(text(field))).text();
    return look.join(u'\t');
}

Amount amountOf(const std::function<QString(const QString& field)>& text) {
    return amountOrZero(StripSeparators(text("Deposit"))) - amountOrZero(StripSeparators(text("Withdrawal")));
}

Amount amountIn(GridTable& rows, int row) {
    return amountOf([&](const QString& field) { return Column::byField(rows, field).text(row); });
}

QString lookOf(GridTable& rows, int row) {
    return lookOf([&](const QString& field) { return Column::byField(rows, field).text(row); });
}

using Marks = QMultiHash<QString, Amount>;  // by the look of their row

Marks marksByHand(const StatementPeriod& period, Side side, const QString& condition) {
    TZyQuery marked = companyRecords(
        sql("Select * From VerifyOpen Where SubjectCode=%s And Side=%n And %c", period.account, int(side), condition));
    Marks marks;
    for (; !marked.atEnd(); marked.next()) {
        const auto text = [&](const QString& field) { return marked.text(field); };
        marks.insert(lookOf(text), amountOf(text));
    }
    return marks;
}

// What earlier statements made among the days of this one. It is theirs: one that is done again may open it.
Marks earlierMarks(const StatementPeriod& period, Side side) {
    return marksByHand(period, side, sql("DateFrom<%s And SanadDate>=%s", period.from, period.from));
}

bool takeFrom(Marks& marks, const QString& look) {
    const auto found = marks.find(look);
    return found != marks.end() && (marks.erase(found), true);
}

// Of our lines that an earlier statement had matched by hand, among the days of this one, and that aren't there any more.
// What the bank had for them is open again: in its rows of these days, else in what our books have changed since.
struct LostLines {
    QList<Amount> inTheseDays = {};
    Amount before = {};
};

LostLines lostLines(const StatementPeriod& period, GridTable& ledger) {
    const QString to = period.to.isEmpty() ? QStringLiteral("9") : period.to;  // later lines may well be there
    Marks ours = marksByHand(period, OursByHand,
                             sql("DateFrom<%s And SanadDate Between %s And %s", period.from, period.from, to));
    for (int row = 1; row <= dataRowCount(ledger) && !ours.isEmpty(); ++row) takeFrom(ours, lookOf(ledger, row));
    QList<Amount> theirs = earlierMarks(period, BankByHand).values();
    LostLines lost;
    for (const Amount& amount : std::as_const(ours))
        if (theirs.removeOne(amount))
            lost.inTheseDays << amount;
        else
            lost.before += amount;
    return lost;
}

// Last year's books may know the account by another code; where several were merged since, by each of theirs.
EarlierStatement earlierStatement(const StatementPeriod& period, Amount lostBefore) {
    const auto lastYear = booksOfLastStatement(statementsBefore(period, period.account));
    const QStringList accounts =
        lastYear ? companyQuery().ExecSQL(sql("Select Distinct l.SubjectCode From %i.dbo.VerifyOpen l Where %c=%s",
                                              lastYear->catalog(), accountNow("l.SubjectCode"), period.account),
                                          "SubjectCode")
                 : QStringList(period.account);
    EarlierStatement found;
    for (const QString& account : accounts) addEarlier(found, period, account, lastYear.get());
    const bool isOfTheseBooks = lastYear ? !found.lastDay.isEmpty() : found.lastDay >= storedYear().from;
    if (isOfTheseBooks && found.lastDay < period.from)
        addChange(found.items[OurBooks], period.account, found.lastDay, found.balance + lostBefore);
    if (!found.readUntil.isEmpty())
        addUnread(found.items[OurBooks], companyQuery(), period.account, found.readUntil, period.from);
    return found;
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

// Also those of the same statement, when it was done before. Answers the amounts of its rows that aren't there any
// more.
QList<Amount> takeMarksByHand(ReconcileCall& call, Side side, GridTable& rows, const QList<Amount>& open = {}) {
    const StatementPeriod& period = call.state.period;
    Marks own = marksByHand(period, side, sql("DateFrom=%s", period.from)), earlier = earlierMarks(period, side);
    for (const Amount& amount : open)
        if (const auto partner = std::ranges::find(earlier, amount); partner != earlier.end()) earlier.erase(partner);
    const Column mark = marksOf(rows);
    for (int row = 1; row <= dataRowCount(rows) && !(own.isEmpty() && earlier.isEmpty()); ++row) {
        const QString look = lookOf(rows, row);
        const bool isOwn = takeFrom(own, look);
        if (!isOwn && !takeFrom(earlier, look)) continue;
        if (!isOwn) call.state.matchedBefore.emplace(&rows, rows.rowId(row));
        if (mark.text(row).isEmpty()) markByHand(rows, row, keptMark);
    }
    return own.values();
}

// Of that amount; or all, since what is gone was one of several.
void reopenPartner(ReconcileCall& call, GridTable& rows, const Amount& amount) {
    const auto isPartner = [&](int row) { return marksOf(rows).text(row) == keptMark && amountIn(rows, row) == amount; };
    const auto all = std::views::iota(1, rows.rowCount());
    if (const auto partner = std::ranges::find_if(all, isPartner); partner != all.end())
        return marksOf(rows).set(*partner, {});
    for (GridTable* side : {&call.ledger, &call.bank})
        for (int row = 1; row < side->rowCount(); ++row)
            if (const Column mark = marksOf(*side); mark.text(row) == keptMark) mark.set(row, {});
}

// A row that was corrected since leaves what it was matched with open.
void reopenPartners(ReconcileCall& call, const QList<Amount>& ours, QList<Amount> theirs) {
    for (const Amount& amount : ours)
        if (!theirs.removeOne(amount)) reopenPartner(call, call.bank, amount);
    for (const Amount& amount : std::as_const(theirs)) reopenPartner(call, call.ledger, amount);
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
QString lastDayOf(const StatementPeriod& period) {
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
    const StatementPeriod before = std::exchange(state.period, periodOf(call.form.filter));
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
        if (!hasLines) items[OurBooks].push_back(Item{{"DocNote", broughtForward.text()}});
        const int last = putOnTop(call.ledger, state.carriedLedger, items[OurBooks]);
        if (!hasLines) showBalance(call, last);
    }
    const QList<Amount> ours = takeMarksByHand(call, OursByHand, call.ledger),
                        theirs = takeMarksByHand(call, BankByHand, call.bank, lost.inTheseDays);
    if (theirs.isEmpty() || isOfPeriod(daysOfStatement(call), lastDayOf(state.period)))
        reopenPartners(call, ours, theirs);
}

void keepItems(const StatementPeriod& period, Side side, GridTable& rows, const std::vector<int>& which) {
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
void keepDays(const StatementPeriod& period, const QMap<QString, Amount>& moved) {
    QStringList rows;
    for (const auto& [day, amount] : moved.asKeyValueRange())
        rows << sql("(%s,%s,%s,%n,%s,%n)", period.account, period.from, period.to, int(Day), day, amount.toDouble());
    companyQuery().RunSQL(sql("Insert Into VerifyOpen (SubjectCode,DateFrom,DateTo,Side,SanadDate,Balance) Values %c",
                              rows.join(u',')));
}

// Whoever only looks, without the bank's rows, must not open again what was matched, nor begin with all that ever was.
bool isWithoutMovements(const StatementPeriod& period) {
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
    StatementPeriod period = call.state.period;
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
    const auto keepMarks = [&](Side side, GridTable& rows, GridTable& others) {
        std::vector<int> marked = rowsMarkedByHand(call.ledger, rows, others);
        Marks earlier = earlierMarks(period, side);
        std::erase_if(marked, [&](int row) {  // nor what was brought forward
            return amountIn(rows, row).isZero() || takeFrom(earlier, lookOf(rows, row));
        });
        keepItems(period, side, rows, marked);
    };
    keepMarks(OursByHand, call.ledger, call.bank);
    keepMarks(BankByHand, call.bank, call.ledger);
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
