// One logged-in line to a SQL Server, through the db-lib of FreeTDS. Sends a batch and reads all that comes back.
#pragma once

#include "sqlserver/Server.h"

#include <optional>

struct tds_dblib_dbprocess;

namespace sqlserver {

// What the server or the library complained of.
struct TdsFailure {
    ErrorKind kind;
    QString message;
    int line = 0;  // of the batch, from 1; 0 unknown
};

class TdsLine {
public:
    explicit TdsLine(const NetworkAddress& address);  // throws Error
    ~TdsLine();
    TdsLine(const TdsLine&) = delete;
    TdsLine& operator=(const TdsLine&) = delete;

    // Adds what the batch returns to `result`; its rows are those of `table` when that isn't empty. The user may end
    // one that only reads: throws GivenUp.
    enum class Work { Changes, OnlyReads };
    std::optional<TdsFailure> send(const QString& batch, BatchResult& result, const QString& table = {},
                                   Work work = Work::Changes);

    bool isLost() const;
    QString catalog() const;  // the server's current catalog, to which unqualified names belong

private:
    void awaitAnswer(Work work);
    void endIfGivenUp();

    tds_dblib_dbprocess* m_process = nullptr;
};

}  // namespace sqlserver
