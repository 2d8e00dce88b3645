// Open amounts of single invoices and returns as of today, for everything that shows or needs them.
//
// A customer's sale invoices are settled (OpenInvoices.h). Payments for purchases and returns don't say what they are
// for, so an account's balance is taken to come from its newest papers. Each paper counts with no more than it left
// open, less the goods that were returned of it.
#pragma once

#include "sqlserver/Connection.h"
#include "toolkit/values/Amount.h"

#include <QHash>
#include <QStringList>

#include <optional>

class OpenPapers {
public:
    // Open papers of the accounts in this year, without the walk-in customer's, who pays at once.
    OpenPapers(sqlserver::Connection& books, const QString& year, QStringList accounts);

    std::optional<Amount> find(const QString& account, int kind, const QString& number) const;
    Amount fromBefore(const QString& account) const;  // balance beside this year's papers; above 0: the account owes it

private:
    QHash<QString, Amount> m_open, m_fromBefore;
};
