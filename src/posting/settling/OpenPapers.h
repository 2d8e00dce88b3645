// Open amounts of single invoices and returns.
//
// For sale invoices OpenInvoices.h tells what payments have settled. Payments for purchases and returns don't say what
// they are for, so it is assumed that the oldest were paid first: the account's balance belongs to the newest.
#pragma once

#include "sqlserver/Connection.h"
#include "toolkit/values/Amount.h"

#include <QHash>
#include <QStringList>

#include <optional>

class OpenPapers {
public:
    // Reads the invoices and returns of these accounts in a year. The walk-in customer is left out, since he pays at
    // once.
    OpenPapers(sqlserver::Connection& books, const QString& year, QStringList accounts);

    std::optional<Amount> find(const QString& account, int kind, const QString& number) const;
    Amount openOf(const QString& account, int kind) const;  // of all papers of this kind together
    // Balance (debits minus credits) without the year's open invoices and returns, and without differences from
    // currency rates.
    Amount fromBefore(const QString& account) const;

private:
    QHash<QString, Amount> m_open, m_fromBefore;
};
