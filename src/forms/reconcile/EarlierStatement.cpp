#include "forms/reconcile/EarlierStatement.h"

#include "admin/update/BooksUpdate.h"
#include "catalog/FiscalYear.h"
#include "catalog/OwnQueries.h"
#include "catalog/codes/AccountNow.h"
#include "catalog/tokens/DateParts.h"
#include "forms/reconcile/AccountBalance.h"
#include "session/Texts.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase changedSince{u"تغییر دفتر پس از صورت‌حساب %1",
                              u"Our books changed after the statement of %1", u"تغير الدفتر بعد كشف %1"};

// Books of the account's last statement: the year's first statement follows one in last year's books. Null: these are
// the open books.
std::unique_ptr<sqlserver::Connection> booksOfLastStatement(const QString& earlier) {
    if (companyQuery().ExecSQL(
            sql("Select Top 1 Id From VerifyOpen Where %c And DateTo>=%s", earlier, storedYear().from)) > 0)
        return {};
    return lastYearsUpdatedBooks();
}

// Adds the change of our books in the days of a statement: what was entered, corrected or deleted after the statement
// was made. Without this item the bank's balance would be wrong by the change.
void addChange(std::vector<OpenItem>& items, const QString& account, const QString& day, Amount balanceThen) {
    const Amount change = (balanceOn(account, day) - balanceThen).rounded(6);
    if (change.isZero()) return;
    const QString amount = magnitude(change).text();
    const bool isDebit = change > Amount();
    items.push_back({{"SanadDate", day},
                     {"DocNote", changedSince.text().arg(day)},
                     {isDebit ? "Bedehkar" : "Bestankar", amount},
                     {isDebit ? "Deposit" : "Withdrawal", amount}});
}

// Adds our lines of days for which no statement was read, and returns their sum. They are open, since the bank has
// confirmed none of them.
Amount addUnread(OpenItemList& items, TZyQuery lines, const QString& account, const QString& after,
                 const QString& before) {
    lines.ExecSQL(
        sql("Select * From BankMoves Where SubjectCode=%s And SanadDate>%s And SanadDate<%s Order By "
            "SanadDate,DocCode",
            account, after, before));
    Amount sum;
    for (; !lines.atEnd(); lines.next()) {
        OpenItem& item = items.emplace_back();
        for (const QString& field : itemFields) item[field] = lines.text(field);
        sum += amountOrZero(item["Bedehkar"]) - amountOrZero(item["Bestankar"]);
    }
    return sum;
}

QString statementsBefore(const AccountPeriod& period, const QString& account) {
    return sql("SubjectCode=%s And DateFrom<%s", account, period.from);
}

// Adds the open items of the last statement before the period. `account`: the account's code in the books of that
// statement.
void addEarlier(EarlierStatement& found, const AccountPeriod& period, const QString& account,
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
    bool keptDays = false;  // statements of earlier versions kept none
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
        if (side == Statement) {  // merged accounts have a balance each
            found.balance += amountOrZero(open.text(u"Balance"));
        } else if (open.text(u"SanadDate") < period.from) {
            OpenItem& item = items[size_t(side)].emplace_back();
            for (const QString& field : itemFields) item[field] = open.text(field);
        }
    }
    if (keptDays)  // the days that are read again count in this statement
        for (QString* day : {&found.lastDay, &readUntil}) *day = std::min(*day, dayBefore(period.from));
    if (lastYear)  // last year's lines are in the opening balance
        found.balance += addUnread(items[OurBooks], TZyQuery(lastYear), account, readUntil, storedYear().from);
    found.readUntil = std::max(found.readUntil, readUntil);
}

}  // namespace

// Last year's books may know the account by another code, or by several codes if accounts were merged since.
EarlierStatement earlierStatement(const AccountPeriod& period, Amount lostBefore) {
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
