// Sends each voucher statement to a remote copy of the books, too, while the option WSModel is on. The service
// services().sendToMirror carries it there.
#pragma once

#include "sqlserver/Connection.h"

#include <QString>

#include <functional>

// Takes the statement only where one is wanted, so that its text isn't built for nothing.
void mirrorStatement(const std::function<QString()>& statement);

// The books are written by now: a copy out of reach is told, but whoever took it for a failed save would save twice.
void sendCopies(const std::function<void()>& send);

// Its statements reach the copy when it has been committed, or never.
class MirroredTransaction {
public:
    explicit MirroredTransaction(sqlserver::Connection& books);
    ~MirroredTransaction();
    void commit();

private:
    sqlserver::Transaction m_transaction;
};
