// What is left of the documents on show.
#include "actions/Command.h"
#include "catalog/DmHesab.h"
#include "forms/list/engines/RowWalk.h"
#include "posting/settling/OpenInvoices.h"
#include "session/Session.h"

namespace {

constexpr int sale = 9;

// Other kinds keep what they had. The server takes no list of a thousand customers.
void writeOpenAmounts(ListCall& call) {
    constexpr qsizetype few = 50;
    GridTable& rows = call.grid();
    const auto [customer, number, kind, open] = fieldsOf<4>(rows, commaItems(call.p1));
    const auto isSale = [&](int row) { return kind.amount(row) == Amount(sale); };
    QStringList customers;
    for (const int row : rows.dataRows()) {
        if (!isSale(row) || customers.contains(customer.text(row))) continue;
        customers << customer.text(row);
        if (customers.size() > few) break;
    }
    if (customers.isEmpty()) return;
    if (customers.size() > few) customers.clear();
    QHash<QString, Amount> rests;
    for (const auto& [code, account] : saleInvoices(DmHesab().connection(), session().ActiveYear, customers))
        for (const SaleInvoice& invoice : account.invoices) rests[code + u' ' + invoice.number] = invoice.open;
    forRows(rows, [&](int row) {
        if (!isSale(row)) return;
        const auto rest = rests.constFind(customer.text(row) + u' ' + number.text(row));
        if (rest != rests.constEnd()) open.set(row, rest->text());
    });
}

}  // namespace

extern const Commands listOpenAmountCommands = {
    {"OpenAmounts", In::PlainLists, "columns of customer, number, kind, open amount",
     "Writes what is open today of each sale invoice", writeOpenAmounts},
};
