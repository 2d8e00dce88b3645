// Open amounts of the documents on show, and their customers' debts.
#include "actions/Command.h"
#include "actions/engines/rows/KeepRows.h"
#include "catalog/DmHesab.h"
#include "catalog/DocumentKinds.h"
#include "catalog/NewOptions.h"
#include "catalog/Options.h"
#include "catalog/OwnQueries.h"
#include "forms/list/engines/RowWalk.h"
#include "posting/settling/OpenInvoices.h"
#include "posting/settling/OpenPapers.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

// Asked of more customers, a large book would think for seconds: there the column stays away. The list of open invoices
// has them all.
constexpr qsizetype mostCustomers = 50;
constexpr Phrase inListOfInvoices{u"مانده هر فاکتور: «فاکتورهای تسویه‌نشده»",
                                  u"What is open: see Open invoices", u"المتبقي من كل فاتورة: «الفواتير المفتوحة»"};

QStringList accountsOnShow(GridTable& rows, const Column& account, const std::function<bool(int)>& counts) {
    QSet<QString> accounts;
    for (const int row : rows.dataRows())
        if (counts(row)) accounts << account.text(row);
    return accounts.values();
}

void setShown(GridTable& rows, const Column& column, bool shown) {
    TZyColumn& shownOne = rows.column(column.index());
    // The user may have hidden the column himself.
    if (shown == !shownOne.Hiden || (!shown && !shownOne.Visible())) return;
    shownOne.Hiden = !shown;
    shownOne.setVisible(shown);
}

// Writes the open amounts of the papers. Papers that post nothing to the account keep their cell.
void writeOpenAmounts(ListCall& call) {
    GridTable& rows = call.grid();
    const auto [account, number, kind, open] = fieldsOf<4>(rows, commaItems(call.p1));
    if (!open.exists()) return;
    const auto isSale = [&kind = kind](int row) { return kind.amount(row) == Amount(saleKind); };
    const bool isQuick = accountsOnShow(rows, account, isSale).size() <= mostCustomers;
    setShown(rows, open, isQuick);
    call.state.LblMondeh = isQuick ? QString() : inListOfInvoices.text();
    if (!isQuick) return;
    const OpenPapers papers(DmHesab().connection(), session().ActiveYear,
                            accountsOnShow(rows, account, [](int) { return true; }));
    const int decimals = decimalsOfOptions().vouchers;
    forRows(rows, [&, &account = account, &number = number, &kind = kind, &open = open](int row) {
        if (const auto rest = papers.find(account.text(row), kind.text(row).toInt(), number.text(row)))
            open.set(row, rest->rounded(decimals).text());
    });
}

// Customers who trade in foreign currencies. Their payments count at the rate of the invoice that they were for.
QStringList customersWithRates() {
    if (!optionIs(u"UseCurrencies", u"yes")) return {};
    return companyQuery().ExecSQL(
        "Select SubjectCode From Documents Where ExchangeName>'' And SubjectCode Like '103%' Union Select SubjectCode "
        "From CarriedInvoice Where ExchangeName>''",
        "SubjectCode");
}

// Debts for bounced cheques by customer. Only this view knows of money that was received from the cheques' own account.
QHash<QString, Amount> bouncedCheques() {
    QHash<QString, Amount> owed;
    for (TZyQuery cheques = companyRecords(QStringLiteral(
             "Select SubjectCode,Sum(Bounced) As Owed From BouncedCheques Where SubjectCode>'' Group By SubjectCode"));
         !cheques.atEnd(); cheques.next())
        owed[cheques.text(0).trimmed()] = amountOrZero(cheques.text(u"Owed"));
    return owed;
}

void writeDebts(ListCall& call) {
    GridTable& rows = call.grid();
    const auto [customer, balance, text] = fieldsOf<3>(rows, commaItems(call.p1));
    QHash<QString, Amount> owed;
    if (const QStringList customers = customersWithRates(); !customers.isEmpty()) {
        const QHash<QString, Amount> bounced = bouncedCheques();
        for (const auto& [code, account] : saleInvoices(DmHesab().connection(), session().ActiveYear, customers))
            owed[code] = (account.balance() + bounced.value(code)).rounded(decimalsOfOptions().vouchers);
    }
    forRows(rows, [&, &customer = customer, &balance = balance, &text = text](int row) {
        const Amount debt = owed.value(customer.text(row).trimmed(), balance.amount(row));
        balance.set(row, debt.text());
        QString money = FormatThousandsComma(debt.text());
        if (money.right(2).startsWith(u'.')) money += u'0';
        text.set(row, text.text(row).replace("[Balance]", money));
    });
    const int shown = dataRowCount(rows);
    call.state.TableIsEmpty =
        keepRows(rows, [&balance = balance](int row) { return balance.amount(row) > Amount(); }) >= shown;
}

}  // namespace

extern const Commands listOpenAmountCommands = {
    {"OpenAmounts", In::PlainLists, "columns of customer, number, kind, open amount",
     "Writes what is open today of each invoice and return; with sales to more than 50 customers the column is hidden, and a note names the list that has them",
     writeOpenAmounts},
    {"OwedByInvoices", In::PlainLists, "columns of customer, balance, text",
     "Writes what customers owe who pay in currencies, each payment at the rate of its invoice; all balances into the "
     "texts at \"[Balance]\"; drops who owes nothing",
     writeDebts},
};
