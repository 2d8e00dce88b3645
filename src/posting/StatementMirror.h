// Sends each voucher statement to a remote copy of the books, too, while the option WSModel is on. The service
// services().sendToMirror carries it there.
#pragma once

#include "sqlserver/Connection.h"

#include <QString>

#include <functional>

// `statement` is only called while the option is on, so that no SQL text is built for nothing.
void mirrorStatement(const std::function<QString()>& statement);

// Sends statements to the remote copy after the books are written. A failure is reported but not thrown: taken for a
// failed save, it would make the user save twice.
void sendCopies(const std::function<void()>& send);

// Transaction whose statements are sent to the remote copy once it is committed.
class MirroredTransaction {
public:
    explicit MirroredTransaction(sqlserver::Connection& books);
    ~MirroredTransaction();
    void commit();

private:
    sqlserver::Transaction m_transaction;
};
