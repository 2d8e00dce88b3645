// Stands in for a SQL Server on the loopback: speaks its protocol to the real client library, and lets the strict
// embedded server work on the catalogs of a folder, one for each client. It can't encrypt.
#pragma once

#include "sqlserver/Server.h"

#include <atomic>
#include <mutex>
#include <thread>

class ServerPeer {
public:
    explicit ServerPeer(const QString& folder);
    ~ServerPeer();

    sqlserver::NetworkAddress address() const;

    QStringList batches() const;             // all that came, of all clients
    int logins() const { return m_logins; }  // number of log-ins with a password, right or wrong
    void addLogin(const QString& name, const QString& password);

    // Where the line breaks, once: the batch never comes; it comes and runs, but nothing is answered, or half of the
    // answer; it is still running when the program asks again.
    enum class Cut { No, Before, After, InAnswer, Meanwhile, Silence };
    // At the n-th batch that holds the words.
    void cutLineAt(const QString& words, Cut cut = Cut::Before, int occurrence = 1);
    QString lastCut() const;                                  // the batch
    void answerLate(const QString& words, int milliseconds);  // for each batch that holds the words
    void refuseLogins(bool refusing) { m_isRefusing = refusing; }
    void keepSilentAt(const QString& words) { cutLineAt(words, Cut::Silence); }  // until the client cancels that batch

private:
    class Client;
    Cut note(const QString& batch);
    std::chrono::milliseconds delayOf(const QString& batch) const;
    QString knownPassword(const QString& login) const;
    QString administered(const QString& batch);  // the part of the batch that is left for the embedded server

    QString m_folder;
    int m_listener;
    quint16 m_port = 0;
    std::thread m_acceptor;
    std::vector<std::pair<int, std::thread>> m_clients;  // socket, and who serves it
    std::atomic<int> m_logins = 0;
    std::atomic<bool> m_isRefusing = false;
    mutable std::mutex m_mutex;
    QStringList m_batches;
    QHash<QString, QString> m_passwords{{QStringLiteral("sa"), QStringLiteral("stand-in")}};
    QString m_cutWords, m_lastCut;
    int m_occurrence = 0;
    QString m_lateWords;
    int m_late = 0;
    Cut m_cut = Cut::No;
};
