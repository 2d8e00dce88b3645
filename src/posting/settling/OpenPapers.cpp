/*
 * Works out once, in the constructor, how much of each invoice and return is still open; the other
 * methods only look up the results. The balances of the accounts are read first and then spread
 * over the papers from the newest back, and what no paper takes up stays as the amount from
 * before. Sale invoices come last: they get the open amounts that saleInvoices reports, and the
 * difference moves to the amount from before.
 */
#include "posting/settling/OpenPapers.h"

#include "catalog/DocumentKinds.h"
#include "catalog/Options.h"
#include "posting/settling/OpenInvoices.h"
#include "posting/vouchers/ClosingLines.h"
#include "toolkit/query/ZyQuery.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

// Account 1201, kind 9 and number 17 give "1201 9 17". openOf searches by the beginning of this
// text, so the order of the parts and the space after the kind must stay: without the space, kind
// 1 would also find kind 11.
QString keyOf(const QString& account, int kind, const QString& number) {
    return account + u' ' + QString::number(kind) + u' ' + number;
}

bool isDebit(int kind) {
    return kind == saleKind || kind == purchaseReturnKind;
}

// Such numbers have the year in front: 1405/17.
bool isOfFormerYear(const QString& number) {
    return number.contains(u'/');
}

struct Paper {
    QString account, key;
    bool isDebit;
};

}  // namespace

OpenPapers::OpenPapers(sqlserver::Connection& books, const QString& year, QStringList accounts) {
    accounts.removeAll(optionText(u"CashCustomer").trimmed());
    // An empty list would give the SQL "In ()", which the server rejects. The object then knows no
    // papers, and its sums are zero.
    if (accounts.isEmpty()) return;
    QStringList codes;
    for (const QString& account : accounts) codes += sql("%s", account);
    const QString ofAccounts = sql("SanadYear=%n And SubjectCode In (%c)", year, codes.join(u','));

    QHash<QString, Amount> balances;
    QStringList inCurrencies;
    TZyQuery rows(&books);
    for (rows.ExecSQL(
             sql("Select SubjectCode,Sum(Bedehkar),Sum(Bestankar),Max(ExchangeName) From Documents Where %c And "
                 "IsNull(NotUse,'')<>'1' And %c Group By SubjectCode",
                 ofAccounts, lineIsNoClosing));
         !rows.atEnd(); rows.next()) {
        balances[rows.text(0).trimmed()] = (amountOrZero(rows.text(1)) - amountOrZero(rows.text(2))).rounded(2);
        // Max skips Null, so one line with a currency name is enough to put the account on this
        // list.
        if (!rows.text(3).trimmed().isEmpty()) inCurrencies += sql("%s", rows.text(0));
    }
    // Differences from changed currency rates belong to no invoice, so the balance is taken without them.
    if (!inCurrencies.isEmpty())
        for (rows.ExecSQL(
                 sql("Select SubjectCode,Rest From RateRests Where SubjectCode In (%c)", inCurrencies.join(u',')));
             !rows.atEnd(); rows.next())
            balances[rows.text(0).trimmed()] -= amountOrZero(rows.text(1)).rounded(2);

    std::vector<Paper> newestFirst;
    // The Case has no Else, so Invoice is Null for everything but returns.
    for (rows.ExecSQL(sql("Select f.SubjectCode,f.AType,f.FactorNum,f.OnAccount,Case When f.AType In (%n,%n) Then "
                          "(Select Max(r.FC17) From FactorRow r Where r.FactorId=f.FactorId) End As Invoice From "
                          "InvoiceMoney f Where %c Order By f.FactorDate Desc,f.FactorId Desc",
                          saleReturnKind, purchaseReturnKind, ofAccounts));
         !rows.atEnd(); rows.next()) {
        const QString account = rows.text(0).trimmed();
        const int kind = rows.integer(u"AType");
        const Amount left = amountOrZero(rows.text(u"OnAccount"));
        newestFirst.push_back({account, keyOf(account, kind, rows.text(u"FactorNum")), isDebit(kind)});
        // Added rather than assigned: a return usually comes before its older invoice here, so the
        // invoice's entry may already hold the return's deduction.
        m_open[newestFirst.back().key] += left;
        if (const QString invoice = rows.text(u"Invoice").trimmed(); !invoice.isEmpty() && !isOfFormerYear(invoice))
            m_open[keyOf(account, kind - 1, invoice)] -= left;
    }
    // This needs the finished sums from the loop above. With a balance of 120 and sales of 100 and
    // 50, newest first, the first stays open with 100, the second with 20, and older ones with 0.
    // Credit papers use the negated balance, and a balance on the other side leaves a paper with
    // 0.
    for (const Paper& paper : newestFirst) {
        Amount& balance = balances[paper.account];
        Amount& open = m_open[paper.key];
        open = std::max(std::min(open, paper.isDebit ? balance : -balance), Amount());
        balance -= paper.isDebit ? open : -open;
    }
    m_fromBefore = balances;
    for (const auto& [code, customer] : saleInvoices(books, year, accounts)) {
        Amount& before = m_fromBefore[code];
        before += customer.bounced;  // such cheques leave their invoices open, and the balance as it was
        for (const SaleInvoice& invoice : customer.invoices) {
            Amount& open = m_open[keyOf(code, saleKind, invoice.number)];
            // Keeps the sum of both amounts: if 100 was assumed open and 40 really is, 60 moves to
            // the amount from before. An invoice of a former year is part of that amount already,
            // so nothing is moved for it.
            if (!isOfFormerYear(invoice.number)) before += open - invoice.open;
            open = invoice.open;
        }
    }
}

// No value means that the paper is unknown, while zero means that nothing of it is open.
std::optional<Amount> OpenPapers::find(const QString& account, int kind, const QString& number) const {
    const auto found = m_open.constFind(keyOf(account.trimmed(), kind, number.trimmed()));
    return found == m_open.constEnd() ? std::nullopt : std::optional(*found);
}

Amount OpenPapers::openOf(const QString& account, int kind) const {
    Amount sum;
    const QString ofKind = keyOf(account.trimmed(), kind, {});
    for (const auto& [key, open] : m_open.asKeyValueRange())
        if (key.startsWith(ofKind)) sum += open;
    return sum;
}

Amount OpenPapers::fromBefore(const QString& account) const {
    return m_fromBefore.value(account.trimmed());
}
