// Open amounts of customers' sale invoices. All windows, messages, checks and carry-overs take them from here.
//
// Each credit of a customer's account pays the invoice that it names, then the invoices of its group, then his others,
// the first due first. A returned cheque pays nothing. Other debits lower the credits, so nobody has an open invoice
// and an advance at once. The walk-in customer isn't regarded, since he pays at once.
#pragma once

#include "sqlserver/Connection.h"
#include "toolkit/values/Amount.h"

#include <QStringList>

#include <map>
#include <vector>

struct SaleInvoice {
    QString number;  // for invoices of former years with the year in front: 1405/17
    QString group, date, dueDate, currency;
    Amount total, foreignTotal;  // foreignTotal: in the invoice's currency
    Amount open, foreignOpen;
    Amount overpaid;  // paid beyond the total, by payments that name the invoice
};

struct ReceivedCheque {
    QString number, dueDate, bank, account;
    Amount amount;
    QString date = {}, invoice = {}, group = {};  // day of the receipt; invoice and group that the cheque pays
};

struct CustomerInvoices {
    QString name;
    std::vector<SaleInvoice> invoices;             // open and paid invoices, by due date
    std::vector<ReceivedCheque> cheques;           // cheques that the caller wants left out
    Amount rest, foreignRest;                      // balance beside the invoices; above 0: in the customer's favour
    QString restCurrency;                          // currency of the rest; "": the books' own, or several
    Amount bounced;                                // bounced cheques that the account wasn't debited with
    std::map<QString, Amount> paidWithoutInvoice;  // payments for unknown invoices, by the number that they name

    Amount balance() const;  // balance of the account, without differences from changed rates
};

using InvoicesByCustomer = std::map<QString, CustomerInvoices>;

// Invoices of the customers with these codes; without codes: of all customers. Cheques in `withoutCheques` pay nothing,
// and their return doesn't count either.
InvoicesByCustomer saleInvoices(sqlserver::Connection& books, const QString& year, const QStringList& customers = {},
                                const std::map<QString, std::vector<ReceivedCheque>>& withoutCheques = {});
