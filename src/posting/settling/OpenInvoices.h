// Open amounts of customers' sale invoices.
//
// A payment settles the invoice that it names, then the other invoices of that invoice's group, then the customer's
// others, the first due first. A payment may also name just a group. Debits that are no invoices use up payments, too,
// so that nobody has an open invoice and an advance at once. The walk-in customer is left out, since he pays at once.
#pragma once

#include "sqlserver/Connection.h"
#include "toolkit/values/Amount.h"

#include <QStringList>

#include <map>
#include <vector>

struct SaleInvoice {
    QString number;  // invoices of former years have the year in front: 1405/17
    QString group, date, dueDate, currency;
    // Total in the books' currency, and in the invoice's own; of a former year's invoice, the amount carried over.
    Amount total, foreignTotal;
    Amount open, foreignOpen;
    // By how much payments that name this invoice exceed its total, else 0; below 0: the customer got back more than he
    // had paid.
    Amount overpaid;
};

struct ReceivedCheque {
    QString number, dueDate, bank, account;
    Amount amount;
    QString date = {}, invoice = {}, group = {};  // day of the receipt; invoice and group that the cheque pays
};

struct CustomerInvoices {
    std::vector<SaleInvoice> invoices;    // open and paid invoices, by due date
    std::vector<ReceivedCheque> cheques;  // received cheques that pay nothing, since the caller has left them out
    Amount rest, foreignRest;             // money that no invoice has used; below 0: a debt besides the invoices
    QString restCurrency;                 // currency of foreignRest; "": the rest is in the books' own, or in several
    Amount bounced;                       // amount of bounced cheques with which the account wasn't debited
    std::map<QString, Amount> paidWithoutInvoice;  // payments for invoices that `invoices` lacks, by invoice number

    // What the customer owes by his account, without differences from changed rates. Wrong if cheques were left out.
    Amount balance() const;
};

using InvoicesByCustomer = std::map<QString, CustomerInvoices>;

// Invoices by customer, for the codes in `customers` or for all. `withoutCheques`: received cheques by customer that
// are to pay nothing, as if they had never come.
InvoicesByCustomer saleInvoices(sqlserver::Connection& books, const QString& year, const QStringList& customers = {},
                                const std::map<QString, std::vector<ReceivedCheque>>& withoutCheques = {});
