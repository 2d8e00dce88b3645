/*
 * Lends out compiled statements and keeps them for the next run of the same text. m_statements
 * owns them with the last used in front, and m_byText points into that list, which works because
 * list iterators survive insertions and moves. take marks a statement as running, and giveBack
 * must follow once for each take. While it runs, neither dropOldest nor clear touches it, so the
 * pointer handed out stays valid.
 */
#include "sqlserver/engine/StatementCache.h"

#include "sqlserver/engine/SqliteError.h"

#include <sqlite3.h>

namespace sqlserver {
namespace {

constexpr qsizetype keptStatements = 500;

bool changesSchema(const QString& text) {
    static const char* const words[] = {"create", "drop", "alter"};
    const QStringView begin = QStringView(text).trimmed();
    return std::any_of(std::begin(words), std::end(words),
                       [&](const char* word) { return begin.startsWith(QLatin1String(word), Qt::CaseInsensitive); });
}

sqlite3_stmt* compile(sqlite3* database, const QString& text) {
    const QByteArray bytes = text.toUtf8();
    sqlite3_stmt* statement = nullptr;
    const char* rest = nullptr;
    const int code =
        sqlite3_prepare_v3(database, bytes, int(bytes.size()) + 1, SQLITE_PREPARE_PERSISTENT, &statement, &rest);
    if (code != SQLITE_OK) throwSqliteError(database, code, false);
    // SQLite reports success without a statement for blanks or a mere comment.
    if (!statement) throw Error(ErrorKind::Syntax, QStringLiteral("The statement is empty"));
    if (!QByteArray(rest).trimmed().isEmpty()) {
        // Before the throw, as nobody else holds the handle yet.
        sqlite3_finalize(statement);
        throw Error(ErrorKind::Syntax, QStringLiteral("The text holds more than one statement"));
    }
    return statement;
}

}  // namespace

PreparedStatement* StatementCache::take(const QString& text) {
    const auto known = m_byText.constFind(text);
    if (known != m_byText.constEnd() && !(*known)->running) {
        // Moves the node to the front without copying it, so the iterator in m_byText still fits.
        m_statements.splice(m_statements.begin(), m_statements, *known);
        (*known)->running = true;
        return &**known;
    }
    const bool running = known != m_byText.constEnd();
    // If compiling throws, the list hasn't changed yet.
    m_statements.push_front({.text = text,
                             .handle = compile(m_database, text),
                             .running = true,
                             .cached = !running,
                             .changesSchema = changesSchema(text),
                             .shape = {}});
    if (!running) m_byText.insert(text, m_statements.begin());
    // The new statement is running already and can't be the one dropped.
    if (m_byText.size() > keptStatements) dropOldest();
    return &m_statements.front();
}

void StatementCache::giveBack(PreparedStatement* statement) {
    sqlite3_reset(statement->handle);
    // A reset keeps the bound values, and the next user of the text would inherit them.
    sqlite3_clear_bindings(statement->handle);
    statement->running = false;
    if (statement->cached && !statement->changesSchema) return;
    sqlite3_finalize(statement->handle);
    // A second copy has no entry of its own. The one under its text belongs to the statement that
    // was there first.
    if (statement->cached) m_byText.remove(statement->text);
    // By address, since two statements may share a text.
    m_statements.remove_if([&](const PreparedStatement& other) { return &other == statement; });
}

void StatementCache::dropOldest() {
    // Copies outside the cache are in the list only while they run, so what is found here has an
    // entry in m_byText.
    const auto oldest = std::find_if(m_statements.rbegin(), m_statements.rend(),
                                     [](const PreparedStatement& statement) { return !statement.running; });
    if (oldest == m_statements.rend()) return;
    sqlite3_finalize(oldest->handle);
    m_byText.remove(oldest->text);
    // A reverse iterator's base lies one element behind it, hence the step before the conversion.
    m_statements.erase(std::next(oldest).base());
}

void StatementCache::clear() {
    for (auto statement = m_statements.begin(); statement != m_statements.end();) {
        if (statement->running) {
            ++statement;
            continue;
        }
        sqlite3_finalize(statement->handle);
        m_byText.remove(statement->text);
        statement = m_statements.erase(statement);
    }
}

}  // namespace sqlserver
