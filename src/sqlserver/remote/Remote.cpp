#include "sqlserver/remote/Remote.h"

#include "sqlserver/LongReading.h"

#include <QDeadlineTimer>
#include <QRegularExpression>
#include <QThread>

namespace sqlserver {
namespace {

constexpr QStringView sessionOptions =
    u"SET ANSI_NULLS, ANSI_PADDING, ANSI_WARNINGS, ANSI_NULL_DFLT_ON, CONCAT_NULL_YIELDS_NULL, QUOTED_IDENTIFIER, "
    u"ARITHABORT, XACT_ABORT ON; SET DATEFORMAT ymd; SET TEXTSIZE 2147483647; SET LOCK_TIMEOUT %1";

constexpr QStringView identityColumn = u"drawn identity";

Error transactionFailed() {
    return {ErrorKind::Storage, u"The transaction has failed; nothing of it was saved."_qs};
}

// A line that is lost while the server makes a write lasting leaves open whether it did. Whoever took that for a
// plain failure would enter the same thing again.
Error withOutcomeUnknown(const Error& lostLine) {
    return {lostLine.kind(), lostLine.message() +
                                 u" What was being saved may have been saved all the same: look "
                                 u"whether it is there before you save it again."_qs};
}

int startOfLine(const QString& source, int from, int line) {
    while (--line > 0 && source.indexOf(u'\n', from) >= 0) from = int(source.indexOf(u'\n', from)) + 1;
    return from;
}

}  // namespace

Remote::Remote(const NetworkAddress& address, const Settings& settings)
    : m_address(address), m_lockMilliseconds(settings.busyTimeout.count()) {}

std::unique_ptr<TdsLine> Remote::connect() const {
    auto fresh = std::make_unique<TdsLine>(m_address);
    BatchResult none;
    if (const auto failure = fresh->send(sessionOptions.toString().arg(m_lockMilliseconds), none))
        throw Error(ErrorKind::Unreachable, failure->message);
    return fresh;
}

TdsLine& Remote::line() {
    if (!m_line || m_line->isLost()) {
        m_line.reset();
        m_line = connect();
    }
    return *m_line;
}

BatchResult Remote::send(const QString& text) {
    BatchResult result;
    if (const auto failure = line().send(text, result)) fail(*failure);
    return result;
}

std::optional<TdsFailure> Remote::ask(const QString& text, const QString& catalog, BatchResult& result,
                                      const QString& table) {
    const size_t answered = result.sets.size();
    const bool isLeftBehind = m_openTransactions > 0 || text.contains(u'#');  // a temporary table goes with its line
    for (bool isLast = isLeftBehind || !m_line;; isLast = true) {
        const bool isThere = catalog.isEmpty() || line().catalog().compare(catalog, Qt::CaseInsensitive) == 0;
        auto failure = line().send(
            isThere ? text : u"USE %1; "_qs.arg(identifier(catalog)) + text, result, table,
            m_openTransactions == 0 && !catalog.isEmpty() ? TdsLine::Work::OnlyReads : TdsLine::Work::Changes);
        if (!failure || isLast || !m_line->isLost()) return failure;
        m_line.reset();
        result.sets.erase(result.sets.begin() + qsizetype(answered), result.sets.end());
    }
}

// An error ends the server's whole transaction. Here it counts as failed until its outermost begin() is undone.
void Remote::fail(const TdsFailure& failure, int position, bool mayHaveLasted) {
    const bool lost = m_line->isLost();
    m_transactionFailed = m_openTransactions > 0;
    undoOnServer();
    if (!lost) throw Error(failure.kind, failure.message, position);
    const Error error(ErrorKind::Unreachable, u"The line to the database server %1 was lost."_qs.arg(m_address.server));
    throw mayHaveLasted ? withOutcomeUnknown(error) : error;
}

// A line that is closed takes its transaction along.
void Remote::undoOnServer() {
    BatchResult none;
    if (m_line && (m_line->isLost() || m_line->send(u"IF @@TRANCOUNT > 0 ROLLBACK TRANSACTION"_qs, none)))
        m_line.reset();
}

// ---- Catalogs

QStringList Remote::catalogs() {
    requireFreeLine();
    const std::lock_guard lock(m_mutex);
    const BatchResult result = send(u"SELECT name FROM sys.databases ORDER BY name"_qs);
    m_catalogs.clear();
    for (const ResultSet& names : result.sets)
        for (int row = 0; row < names.rowCount(); ++row) m_catalogs += names.text(row, 0);
    return m_catalogs;
}

bool Remote::hasCatalog(const QString& name) {
    const std::lock_guard lock(m_mutex);
    return m_catalogs.contains(name, Qt::CaseInsensitive) || catalogs().contains(name, Qt::CaseInsensitive);
}

void Remote::registerProcedure(const QString& name, const QStringList&, ProcedureBody) {
    throw Error(ErrorKind::Unsupported, u"A server in the network can't call %1 in this program."_qs.arg(name));
}

// ---- Statements

BatchResult Remote::run(Connection& connection, const QString& source) {
    const std::lock_guard lock(m_mutex);
    BatchResult result;
    try {
        for (const RemoteBatch& batch : remoteBatches(source, m_lockMilliseconds))
            runBatch(connection, batch, source, result);
    } catch (Error& error) {
        error.locate(source);
        throw;
    }
    return result;
}

void Remote::runBatch(Connection& connection, const RemoteBatch& batch, const QString& source, BatchResult& result) {
    if (m_transactionFailed && !batch.onlyReads) throw transactionFailed();
    if (batch.touchesCatalogs) m_catalogs.clear();
    if (!batch.onlyReads) ++changingBatches;
    const QString catalog = connection.catalog();
    QString text = batch.text;
    // USE is sent by itself: if it fails, nothing may be written into the catalog before.
    if (!batch.onlyReads && line().catalog().compare(catalog, Qt::CaseInsensitive) != 0)
        send(u"USE "_qs + identifier(catalog));
    if (batch.inserts) text += u"\n;SELECT SCOPE_IDENTITY() AS "_qs + identifier(identityColumn);

    const QString table = batch.onlyReads ? tableRead(batch.text, catalog) : QString();
    if (const auto failure = batch.onlyReads ? ask(text, catalog, result, table) : line().send(text, result, table))
        fail(*failure, failure->line > 0 ? startOfLine(source, batch.start, failure->line) : -1,
             !batch.onlyReads && m_openTransactions == 0);

    // Without this setting readers of the new catalog would wait for writers.
    static const QRegularExpression creation(uR"(^\s*CREATE\s+DATABASE\s+(\[(?:[^]]|\]\])+\]|\w+))"_qs,
                                             QRegularExpression::CaseInsensitiveOption);
    if (const auto created = creation.match(batch.text); created.hasMatch())
        send(u"ALTER DATABASE %1 SET READ_COMMITTED_SNAPSHOT ON"_qs.arg(created.captured(1)));

    if (batch.inserts && !result.sets.empty() && result.sets.back().columnIndex(identityColumn) == 0) {
        if (result.rowsAffected > 0) result.identity = result.sets.back().text(0, 0).toLongLong();
        result.sets.pop_back();
    }
    const QString now = line().catalog();
    if (now.compare(catalog, Qt::CaseInsensitive) != 0) connection.use(now);
    if (!batch.onlyReads && m_openTransactions > 0) m_changedCatalog = now;
}

// ---- Transactions

void Remote::begin() {
    const std::lock_guard lock(m_mutex);
    if (m_transactionFailed) throw transactionFailed();
    if (m_openTransactions == 0) {
        ++changingBatches;  // from here on Esc ends nothing
        BatchResult answer;
        if (const auto failure = ask(
                u"BEGIN TRANSACTION; %1; SELECT @granted"_qs.arg(lockStatements(u"@granted"_qs, m_lockMilliseconds)),
                {}, answer))
            fail(*failure);
        if (answer.sets.empty() || answer.sets.back().number(0, 0) < 0)
            fail({ErrorKind::Busy, u"The database is busy: another program is writing to it. Try again"_qs});
        m_changedCatalog.clear();
    }
    ++m_openTransactions;
}

// Goes along with the commit, so it's there exactly if all the rest is.
QString Remote::noteOfCommit() const {
    return u"USE %1; IF OBJECT_ID(N'dbo.LastCommits') IS NOT NULL BEGIN "
           u"DELETE FROM dbo.LastCommits WHERE Program = N'%2' "
           u"INSERT INTO dbo.LastCommits (Program, Number, Since) VALUES (N'%2', %3, GETDATE()) END; "_qs
               .arg(identifier(m_changedCatalog), m_program)
               .arg(m_commits);
}

// The server may still be at work on the lost commit when a new line asks. Behind the writers' lock it has ended, and
// this program's note tells how: an older note means that the commit was undone. No answer: the server is away, or has
// no note of this program.
std::optional<bool> Remote::wasCommitted() const {
    constexpr int pause = 300;
    const QString question =
        u"USE %1; BEGIN TRANSACTION; %2; IF OBJECT_ID(N'dbo.LastCommits') IS NOT NULL "
        u"SELECT @granted, Number FROM dbo.LastCommits WHERE Program = N'%3'; COMMIT TRANSACTION"_qs.arg(
            identifier(m_changedCatalog), lockStatements(u"@granted"_qs, m_lockMilliseconds), m_program);
    const QDeadlineTimer patience(m_lockMilliseconds);
    for (;; QThread::msleep(pause)) {
        try {
            BatchResult answer;
            if (!connect()->send(question, answer)) {
                if (answer.sets.empty() || answer.sets.back().rowCount() == 0) return {};
                if (answer.sets.back().number(0, 1) == m_commits) return true;
                if (answer.sets.back().number(0, 0) >= 0) return false;
            }
        } catch (const Error&) {  // the server is being started anew, or the cable isn't back yet
        }
        if (patience.hasExpired()) return {};
    }
}

// With a first note, so that whoever can't write it learns that here, and not from the next save that it would undo: a
// login with few rights does without. The notes of programs that ended long ago go.
void Remote::prepareNotes() {
    if (m_keepsNotes.contains(m_changedCatalog)) return;
    BatchResult none;
    const auto failure = m_line->send(
        u"USE %1; IF OBJECT_ID(N'dbo.LastCommits') IS NULL CREATE TABLE dbo.LastCommits "
        u"(Program nvarchar(36) NOT NULL PRIMARY KEY, Number int NOT NULL, Since datetime NOT NULL); "
        u"DELETE FROM dbo.LastCommits WHERE Program = N'%2' OR Since < DATEADD(day, -30, GETDATE()) "
        u"INSERT INTO dbo.LastCommits (Program, Number, Since) VALUES (N'%2', %3, GETDATE())"_qs
            .arg(identifier(m_changedCatalog), m_program)
            .arg(m_commits),
        none);
    if (!m_line->isLost()) m_keepsNotes[m_changedCatalog] = !failure;
}

void Remote::commit() {
    const std::lock_guard lock(m_mutex);
    if (m_transactionFailed) throw transactionFailed();
    if (m_openTransactions == 1) {
        ++m_commits;
        const bool hasChanges = !m_changedCatalog.isEmpty(), hasNote = m_keepsNotes.value(m_changedCatalog);
        BatchResult none;
        if (const auto failure = line().send((hasNote ? noteOfCommit() : QString()) + u"COMMIT TRANSACTION"_qs, none)) {
            std::optional<bool> isSaved = !hasChanges;
            if (!m_line->isLost()) {
                isSaved = false;
                m_keepsNotes.remove(m_changedCatalog);  // the note may be what failed, and must not undo the next save
            } else if (hasChanges) {
                isSaved = hasNote ? wasCommitted() : std::nullopt;
            }
            if (isSaved != true) fail(*failure, -1, !isSaved);
        } else if (hasChanges) {
            prepareNotes();
        }
    }
    --m_openTransactions;
}

void Remote::rollback() {
    const std::lock_guard lock(m_mutex);
    if (!m_transactionFailed) undoOnServer();
    m_transactionFailed = --m_openTransactions > 0;
}

}  // namespace sqlserver
