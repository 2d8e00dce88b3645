#include "sqlserver/Backend.h"
#include "sqlserver/LongReading.h"

namespace sqlserver {

Transaction::Transaction(Connection& connection) : m_connection(connection) {
    requireFreeLine();
    connection.server().backend().begin();
}

// An inner one that wasn't committed undoes everything; the commit() of the outer one then reports it.
Transaction::~Transaction() {
    if (!m_open) return;
    try {
        m_connection.server().backend().rollback();
    } catch (const Error&) {  // nothing is left to undo
    }
}

void Transaction::commit() {
    m_connection.server().backend().commit();
    m_open = false;
}

}  // namespace sqlserver
