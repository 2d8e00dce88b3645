// What is left of the documents on show, and what their customers owe for them.
#include "actions/Command.h"
#include "actions/engines/rows/KeepRows.h"
#include "catalog/DmHesab.h"
#include "catalog/DocumentKinds.h"
#include "catalog/NewOptions.h"
#include "catalog/Options.h"
#include "catalog/OwnQueries.h"
#include "forms/list/engines/RowWalk.h"
#include "posting/settling/OpenInvoices.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

// Asked of more customers, a large book would think for seconds: there the column stays away. The list of open invoices
// has them all.
constexpr qsizetype mostCustomers = 50;

QStringList customersOnShow(GridTable& rows, const Column& customer, const std::function<bool(int)>& isSale) {
    QSet<QString> customers;
    for (const int row : rows.dataRows()) {
        if (isSale(row)) customers << customer.text(row);
        if (customers.size() > mostCustomers) break;
    }
    return customers.values();
}

void setShown(GridTable& rows, const Column& column, bool shown) {
    TZyColumn& shownOne = rows.column(column.index());
    if (shown == !shownOne.Hiden || (!shown && !shownOne.Visible())) return;  // the user may have hidden it himself
    shownOne.Hiden = !shown;
    shownOne.setVisible(shown);
}

// Other kinds keep what they had.
void writeOpenAmounts(ListCall& call) {
    GridTable& rows = call.grid();
    const auto [customer, number, kind, open] = fieldsOf<4>(rows, commaItems(call.p1));
    if (!open.exists()) return;
    const auto isSale = [&kind = kind](int row) { return kind.amount(row) == Amount(documentKinds::sale); };
    const QStringList customers = customersOnShow(rows, customer, isSale);
    setShown(rows, open, customers.size() <= mostCustomers);
    if (customers.isEmpty() || customers.size() > mostCustomers) return;
    QHash<QString, Amount> rests;
    for (const auto& [code, account] : saleInvoices(DmHesab().connection(), session().ActiveYear, customers))
        for (const SaleInvoice& invoice : account.invoices) rests[code + u' ' + invoice.number] = invoice.open;
    forRows(rows, [&, &customer = customer, &number = number, &open = open](int row) {
        if (!isSale(row)) return;
        const auto rest = rests.constFind(customer.text(row) + u' ' + number.text(row));
        if (rest != rests.constEnd()) open.set(row, rest->text());
    });
}

// Those who trade in currencies: what they paid counts at the rate of the invoice that it was for.
QStringList customersWithRates() {
    if (!optionIs(u"UseCurrencies", u"yes")) return {};
    return companyQuery().ExecSQL(
        "Select SubjectCode From Documents Where ExchangeName>'' And SubjectCode Like '103%' Union Select SubjectCode "
        "From CarriedInvoice Where ExchangeName>''",
        "SubjectCode");
}

void writeDebts(ListCall& call) {
    GridTable& rows = call.grid();
    const auto [customer, balance, text] = fieldsOf<3>(rows, commaItems(call.p1));
    QHash<QString, Amount> owed;
    if (const QStringList customers = customersWithRates(); !customers.isEmpty())
        for (const auto& [code, account] : saleInvoices(DmHesab().connection(), session().ActiveYear, customers))
            owed[code] = account.balance().rounded(decimalsOfOptions().vouchers);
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
     "Writes what is open today of each sale invoice; of more than 50 customers the column is hidden",
     writeOpenAmounts},
    {"OwedByInvoices", In::PlainLists, "columns of customer, balance, text",
     "Writes what customers owe who pay in currencies, each payment at the rate of its invoice; all balances into the "
     "texts at \"[Balance]\"; drops who owes nothing",
     writeDebts},
};
