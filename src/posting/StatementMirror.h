// Sends statements that change vouchers, accounts or items to a remote copy of the books, too, while the option WSModel
// is on.
#pragma once

#include "sqlserver/Connection.h"

#include <QStringList>

#include <functional>

// Sends a statement to the remote copy, if there is one. `statement` makes its text, and is only called if the text is
// needed.
void mirrorStatement(const std::function<QString()>& statement);

// Sends statements to the remote copy at once, each by `send`: call it once the books are written. A failure is
// reported but not thrown: it would look like a failed save, and the user would save twice.
void sendCopies(const QStringList& statements, const std::function<void(const QString& statement)>& send);

// Transaction in the books. What mirrorStatement() gets meanwhile is sent to the remote copy after the commit.
class MirroredTransaction {
public:
    explicit MirroredTransaction(sqlserver::Connection& books);
    ~MirroredTransaction();
    void commit();

private:
    sqlserver::Transaction m_transaction;
};
