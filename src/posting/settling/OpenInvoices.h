// What is left of customers' sale invoices. Whatever shows, says, checks or carries over such a rest asks here.
//
// All that credits a customer's account pays the invoice that it names, then those of its group, then his others, first
// due first. A cheque that came back pays nothing, and other debits lower what there is to pay with: nobody has an open
// invoice and an advance at once. The walk-in customer pays at once, and is nobody.
#pragma once

#include "sqlserver/Connection.h"
#include "toolkit/values/Amount.h"

#include <QStringList>

#include <map>
#include <vector>

struct SaleInvoice {
    QString number;  // one of an earlier year has that in front: 1405/17
    QString group, date, dueDate, currency;
    Amount total, foreignTotal;  // the second in its currency
    Amount open, foreignOpen;
    Amount overpaid;  // by what names it
};

struct ReceivedCheque {
    QString number, dueDate, bank, account;
    Amount amount;
    QString date = {}, invoice = {}, group = {};  // when it came, and what it pays
};

struct CustomerInvoices {
    QString name;
    std::vector<SaleInvoice> invoices;             // by due date, also those that are paid
    std::vector<ReceivedCheque> cheques;           // those that were left out
    Amount rest, foreignRest;                      // beside them; above 0 he has it to his credit
    QString restCurrency;                          // "" while the rest is in several
    Amount bounced;                                // by cheques that his account wasn't debited with
    std::map<QString, Amount> paidWithoutInvoice;  // by a number that he has no invoice of

    Amount balance() const;  // of his account, but for what a changed rate left there
};

using InvoicesByCustomer = std::map<QString, CustomerInvoices>;

// Without codes: of all customers. Cheques that are left out pay nothing here, nor does it count that they came back.
InvoicesByCustomer saleInvoices(sqlserver::Connection& books, const QString& year, const QStringList& customers = {},
                                const std::map<QString, std::vector<ReceivedCheque>>& withoutCheques = {});
