// What is left of the documents on show.
#include "actions/Command.h"
#include "catalog/DmHesab.h"
#include "forms/list/engines/RowWalk.h"
#include "posting/settling/OpenInvoices.h"
#include "session/Session.h"

namespace {

constexpr int sale = 9;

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
    const auto isSale = [&kind = kind](int row) { return kind.amount(row) == Amount(sale); };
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

}  // namespace

extern const Commands listOpenAmountCommands = {
    {"OpenAmounts", In::PlainLists, "columns of customer, number, kind, open amount",
     "Writes what is open today of each sale invoice; of more than 50 customers the column is hidden",
     writeOpenAmounts},
};
