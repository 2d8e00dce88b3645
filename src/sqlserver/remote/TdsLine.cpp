/*
 * Holds one connection to a SQL Server through db-lib and runs batches on it. The constructor logs
 * in with a configuration file written for the occasion; send() then passes a batch on, waits at
 * the socket until the answer begins, and reads results until there are no more. Errors and
 * printed texts don't come back from these calls but through two callbacks, which put them into
 * the Reports that the constructor or send() has set for its thread. While waiting, a statement
 * that only reads can be cancelled, which leaves send() by the exception GivenUp.
 */
#include "sqlserver/remote/TdsLine.h"

#include "sqlserver/LongReading.h"
#include "sqlserver/remote/TdsRows.h"

#include <sybdb.h>
#include <syberror.h>

#include <QElapsedTimer>
#include <QScopedValueRollback>
#include <QTemporaryFile>

#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>

#include <condition_variable>
#include <mutex>
#include <thread>

namespace sqlserver {
namespace {

constexpr int loginSeconds = 10;
constexpr int silentSeconds = 30;  // without an acknowledgement: a pulled cable would hold the program for 15 minutes
constexpr int highestNoticeSeverity = 10;
// Both the wait for the first byte and the reading of rows ask about the user at this interval.
constexpr int questionMilliseconds = 50;
// So long may the server take to confirm a cancel before the socket is shut down.
constexpr std::chrono::seconds cancelPatience(3);

struct NumberedKind {
    std::vector<int> numbers;
    ErrorKind kind;
};

// The table goes first, then the number, then the severity: 2627 is a Constraint whatever its
// severity, 50000 with severity 18 is still Raised, and an unlisted number below 50000 is Storage
// from severity 17 on, else Syntax.
ErrorKind kindOf(int number, int severity) {
    static const NumberedKind kinds[] = {
        {{207, 208, 209, 137, 911, 2714, 2812, 3701, 4104, 4902}, ErrorKind::Name},
        {{220, 232, 235, 241, 242, 245, 248, 512, 2628, 8114, 8115, 8134, 8152}, ErrorKind::Conversion},
        {{515, 544, 547, 1505, 2601, 2627}, ErrorKind::Constraint},
        {{1205, 1222, 3101, 3702, 5061}, ErrorKind::Busy},
        {{823, 824, 1101, 1105, 3013, 3201, 3241, 5120, 9002}, ErrorKind::Storage},
        {{4060, 18452, 18456, 18486, 18487, 18488}, ErrorKind::Unreachable},
    };
    for (const NumberedKind& known : kinds)
        if (std::ranges::count(known.numbers, number) > 0) return known.kind;
    return number >= 50000 ? ErrorKind::Raised : severity >= 17 ? ErrorKind::Storage : ErrorKind::Syntax;
}

// db-lib reports to functions of the process, while one of its calls runs in this thread.
struct Reports {
    std::optional<TdsFailure> ofServer, ofLibrary;  // first failure that each of them reports
    QStringList printed;
};
// Null outside the constructor and send(); the callbacks then drop what they hear.
thread_local Reports* reports = nullptr;

int onServerMessage(DBPROCESS*, DBINT number, int, int severity, char* text, char*, char* procedure, int line) {
    if (!reports) return 0;
    // Inside a procedure the line counts from the procedure's start and would point to a wrong
    // place in the batch, so 0 stands for no line. PRINT arrives with number 0; other notices,
    // such as the one about a changed database, are dropped.
    if (severity > highestNoticeSeverity && !reports->ofServer)
        reports->ofServer = {kindOf(number, severity), QString::fromUtf8(text), procedure && *procedure ? 0 : line};
    else if (number == 0)
        reports->printed += QString::fromUtf8(text);
    return 0;
}

int onLibraryError(DBPROCESS*, int severity, int number, int, char* text, char*) {
    // SYBESMSG only says that the server has sent a message, which onServerMessage() gets itself.
    // Kept here, it would look like a failure of the library and end the reading in send().
    if (reports && !reports->ofLibrary && number != SYBESMSG && severity != EXINFO)
        reports->ofLibrary = {ErrorKind::Conversion, QString::fromUtf8(text)};
    // Makes the db-lib call that failed return FAIL to its caller.
    return INT_CANCEL;
}

// The library takes the demand for encryption from a file only.
QByteArray configuration(const NetworkAddress& address) {
    // A port wins over an instance: "db1\sales, 1500" gives host db1 and port 1500, "db1\sales"
    // gives host db1 and instance sales, and "db1" alone gives port 1433.
    const QString name = address.server.simplified();
    const QString port = name.section(u',', 1).trimmed(), instance = name.section(u',', 0, 0).section(u'\\', 1);
    const QString place = !port.isEmpty()      ? u"port = "_qs + port
                          : instance.isEmpty() ? u"port = 1433"_qs
                                               : u"instance = "_qs + instance;
    const bool checked = !address.certificate.isEmpty() && address.certificate != u"any";
    return u"[books]\nhost = %1\n%2\ntds version = 7.4\nclient charset = UTF-8\nencryption = %3\n%4"_qs
        .arg(name.section(u',', 0, 0).section(u'\\', 0, 0), place, address.encrypted ? u"require"_qs : u"request"_qs,
             checked ? u"ca file = %1\ncheck certificate hostname = yes\n"_qs.arg(address.certificate) : QString())
        .toUtf8();
}

DBPROCESS* logIn(const NetworkAddress& address) {
    static std::mutex oneAtATime;  // the name of the file is the whole process's
    const std::lock_guard lock(oneAtATime);
    static const bool ready = dbinit() == SUCCEED;
    QTemporaryFile file;
    // The library opens the file by its name, so the content must be flushed before. The file goes
    // when this function returns, after the login has read it.
    if (!ready || !file.open() || file.write(configuration(address)) < 0 || !file.flush()) return nullptr;
    dberrhandle(onLibraryError);
    dbmsghandle(onServerMessage);
    dbsetlogintime(loginSeconds);
    dbsetifile(QFile::encodeName(file.fileName()).data());
    const std::unique_ptr<LOGINREC, void (*)(LOGINREC*)> login(dblogin(), dbloginfree);
    DBSETLUSER(login.get(), address.login.toUtf8().constData());
    DBSETLPWD(login.get(), address.password.toUtf8().constData());
    DBSETLAPP(login.get(), "business-suite");
    DBSETLCHARSET(login.get(), "UTF-8");
    DBSETLUTF16(login.get(), TRUE);
    // "books" is the section that configuration() writes, not the name of a server.
    return tdsdbopen(login.get(), "books", 1);
}

// A long statement is no silence: the server's machine answers the probes meanwhile.
void limitSilence(int socket) {
    // The first probe goes out after 10 seconds and (30 - 10) / 5 = 4 probes follow at most, 5
    // seconds apart, which makes 30 seconds. Probes are for an idle line; TCP_USER_TIMEOUT, in
    // milliseconds, sets the same limit for data sent but not acknowledged.
    constexpr int idle = 10, interval = 5;
    const std::tuple<int, int, int> options[] = {{SOL_SOCKET, SO_KEEPALIVE, 1},
                                                 {IPPROTO_TCP, TCP_KEEPIDLE, idle},
                                                 {IPPROTO_TCP, TCP_KEEPINTVL, interval},
                                                 {IPPROTO_TCP, TCP_KEEPCNT, (silentSeconds - idle) / interval},
                                                 {IPPROTO_TCP, TCP_USER_TIMEOUT, silentSeconds * 1000}};
    for (const auto& [level, name, value] : options) setsockopt(socket, level, name, &value, sizeof value);
}

}  // namespace

TdsLine::TdsLine(const NetworkAddress& address) {
    Reports heard;
    const QScopedValueRollback listen(reports, &heard);
    m_process = logIn(address);
    if (m_process) {
        limitSilence(dbiordesc(m_process));
        return;
    }
    // Only a server that was reached can send a message, so without one the cause lies before the
    // login. Both ways throw, so an object that exists has a process.
    if (heard.ofServer)
        throw Error(ErrorKind::Unreachable,
                    u"The database server %1 refuses the login: %2"_qs.arg(address.server, heard.ofServer->message));
    throw Error(
        ErrorKind::Unreachable,
        (address.encrypted
             ? u"The database server %1 doesn't answer, can't encrypt the line, or its certificate isn't trusted."_qs
             : u"The database server %1 doesn't answer."_qs)
            .arg(address.server));
}

TdsLine::~TdsLine() {
    dbclose(m_process);
}

// The server works until the first byte comes. The user sees that he waits for a write, too, but can't end that.
void TdsLine::awaitAnswer(Work work) {
    pollfd answer{dbiordesc(m_process), POLLIN, 0};
    // Only a timeout gives 0. Data, a closed line or an error of poll() ends the loop, and
    // dbsqlok() finds out which it was.
    while (poll(&answer, 1, questionMilliseconds) == 0) {
        if (work == Work::OnlyReads)
            endIfGivenUp();
        else
            readsOn();
    }
}

// Has the server give up the statement once the user no longer waits. A dead line never confirms that, so it is closed.
void TdsLine::endIfGivenUp() {
    if (readsOn()) return;
    // dbcancel() blocks until the server confirms, so a second thread watches the time and shuts
    // the socket down to wake it. Leaving this function, by the throw too, stops and joins that
    // thread.
    const std::jthread limit([socket = dbiordesc(m_process)](const std::stop_token& stopped) {
        std::mutex mutex;
        std::unique_lock lock(mutex);
        std::condition_variable_any answer;
        answer.wait_for(lock, stopped, cancelPatience, [] { return false; });
        // Without this test a cancel confirmed in time would cost the line as well.
        if (!stopped.stop_requested()) shutdown(socket, SHUT_RDWR);
    });
    dbcancel(m_process);
    throw GivenUp();
}

std::optional<TdsFailure> TdsLine::send(const QString& batch, BatchResult& result, const QString& table, Work work) {
    Reports heard;
    const QScopedValueRollback listen(reports, &heard);
    // dbcmd() takes a C string and would send only the part before the null character.
    if (batch.contains(QChar::Null)) return TdsFailure{ErrorKind::Syntax, u"The statement holds a null character."_qs};
    bool failed = dbcmd(m_process, batch.toUtf8().constData()) == FAIL || dbsqlsend(m_process) == FAIL;
    if (!failed) awaitAnswer(work);
    failed = failed || dbsqlok(m_process) == FAIL;
    // Results are read even after an error: the batch may have gone on, and must end before the next batch.
    for (RETCODE next; !isLost() && (next = dbresults(m_process)) != NO_MORE_RESULTS;) {
        if (next == FAIL) {
            failed = true;
            // After a failure of the library itself the results aren't read on; the dbcancel()
            // below discards the rest, so that the next batch can be sent.
            if (heard.ofLibrary) break;
        } else if (dbnumcols(m_process) > 0) {
            QElapsedTimer sinceAsked;
            sinceAsked.start();
            result.sets.push_back(readTdsRows(m_process, table, [&] {
                if (work != Work::OnlyReads || !sinceAsked.hasExpired(questionMilliseconds)) return;
                endIfGivenUp();
                sinceAsked.start();
            }));
        } else if (dbiscount(m_process)) {
            // Each count replaces the one before, so the last statement that has one decides.
            result.rowsAffected = dbcount(m_process);
        }
    }
    result.messages += heard.printed;
    // The server's message names the cause, so it goes before the library's.
    if (heard.ofServer) return heard.ofServer;
    if (heard.ofLibrary && !isLost()) dbcancel(m_process);
    if (heard.ofLibrary) return heard.ofLibrary;
    if (failed || isLost()) return TdsFailure{ErrorKind::Syntax, u"The database server refused the statement."_qs};
    return {};
}

// Tells what earlier calls have found and asks nothing, so a break shows only after a call has met
// it.
bool TdsLine::isLost() const {
    return dbdead(m_process);
}

// The library follows the server's notices of a changed database, so this is right after a USE
// within a batch, without a question to the server.
QString TdsLine::catalog() const {
    return QString::fromUtf8(dbname(m_process));
}

}  // namespace sqlserver
