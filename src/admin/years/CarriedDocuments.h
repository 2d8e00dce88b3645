// What is still open of the old year's orders, notes and instalment plans, in the next year's books. Orders and notes
// come with what is left as their quantities, plans whole. What was delivered, paid or corrected there stays, however
// often they come.
#pragma once

#include "sqlserver/Connection.h"

struct OpenOrders {
    QString kind, deliveryKind;  // AType of the orders, and of the invoices that deliver them
};

void carryOrders(sqlserver::Connection& newBooks, const QString& year, const QString& date, const OpenOrders& orders);
// Delivery notes and receipts of which something is left to bill.
void carryNotes(sqlserver::Connection& newBooks, const QString& year, const QString& date, const QStringList& kinds);
void carryPlans(sqlserver::Connection& newBooks, const QString& year, const QString& kind);

// The days of the customers' open debts, so that their aging goes on. Their amounts are in the opening voucher.
void carryDebts(sqlserver::Connection& newBooks, const QString& year);
