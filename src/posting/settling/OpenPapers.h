// What is open today of invoices and returns. Whatever shows or asks for such a rest of one paper does it here.
//
// A customer's sale invoices are settled (OpenInvoices.h). Elsewhere nothing says what a payment is for: an account's
// newest papers make up its balance, each with no more than it left open, less what came back of it.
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

private:
    QHash<QString, Amount> m_open;
};
