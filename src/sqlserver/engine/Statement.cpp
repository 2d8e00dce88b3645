// One run of a prepared statement. Whoever steps through it must end before the catalog can be let go.
#include "sqlserver/ResultWriter.h"
#include "sqlserver/engine/Engine.h"
#include "sqlserver/engine/Functions.h"
#include "sqlserver/engine/SqliteError.h"
#include "sqlserver/engine/StatementCache.h"

#include <sqlite3.h>

namespace sqlserver {
namespace {

// Computed columns have no declared type in SQLite. Their declaredType stays empty, and the type
// keeps its default unless parseType knows the text.
ResultShape describe(sqlite3_stmt* statement) {
    ResultShape shape;
    for (int i = 0; i < sqlite3_column_count(statement); ++i) {
        Column column;
        column.name = QString::fromUtf8(sqlite3_column_name(statement, i));
        column.declaredType = QString::fromUtf8(sqlite3_column_decltype(statement, i));
        if (const auto type = parseType(column.declaredType)) column.type = type->type;
        shape.columns.push_back(column);
    }
    return shape;
}

// Reading a cell is cheaper while the database's own lock is held for all of them.
class Locked {
public:
    explicit Locked(sqlite3_stmt* statement) : m_mutex(sqlite3_db_mutex(sqlite3_db_handle(statement))) {
        // SQLite's connection mutex is recursive, so the calls that read a cell can enter it again
        // on this thread.
        sqlite3_mutex_enter(m_mutex);
    }
    ~Locked() { sqlite3_mutex_leave(m_mutex); }
    // A copy would leave the mutex a second time.
    Locked(const Locked&) = delete;
    Locked& operator=(const Locked&) = delete;

private:
    sqlite3_mutex* m_mutex;
};

}  // namespace

Statement::Statement(PreparedStatement* prepared, Engine* engine) : m_prepared(prepared), m_engine(engine) {}
// The source is left without a statement, so that its destructor gives nothing back and the
// statement is released once.
Statement::Statement(Statement&& other) noexcept
    : m_prepared(std::exchange(other.m_prepared, nullptr)), m_engine(other.m_engine) {}
Statement::~Statement() {
    if (m_prepared) m_engine->release(m_prepared);
}

sqlite3_stmt* Statement::handle() const {
    return m_prepared->handle;
}

// Indexes start at 1, as in SQLite. Bind before the first step: SQLite refuses new values while a
// statement is under way.
void Statement::bind(int index, const QVariant& value) {
    sqlite3_stmt* const statement = handle();
    int code = SQLITE_OK;
    // A null variant binds NULL even when it carries a type.
    switch (value.isNull() ? QMetaType::UnknownType : value.typeId()) {
        case QMetaType::UnknownType:
            code = sqlite3_bind_null(statement, index);
            break;
        case QMetaType::Bool:
        case QMetaType::Int:
        case QMetaType::UInt:
        case QMetaType::LongLong:
            code = sqlite3_bind_int64(statement, index, value.toLongLong());
            break;
        case QMetaType::Double:
        case QMetaType::Float:
            code = sqlite3_bind_double(statement, index, value.toDouble());
            break;
        case QMetaType::QByteArray: {
            const QByteArray bytes = value.toByteArray();
            // SQLITE_TRANSIENT makes SQLite copy the bytes, which are gone at the end of this
            // block. An empty array is still a blob of length 0 and not NULL, since constData()
            // gives a valid pointer.
            code = sqlite3_bind_blob64(statement, index, bytes.constData(), quint64(bytes.size()), SQLITE_TRANSIENT);
            break;
        }
        // Whatever isn't listed above goes in as the text that QVariant makes of it.
        default: {
            const QByteArray text = value.toString().toUtf8();
            code = sqlite3_bind_text64(statement, index, text.constData(), quint64(text.size()), SQLITE_TRANSIENT,
                                       SQLITE_UTF8);
        }
    }
    if (code != SQLITE_OK) throwSqliteError(sqlite3_db_handle(statement), code, true);
}

// True while there is a row to read. A statement must be stepped to its end for a change of the
// schema to be noted.
bool Statement::step() {
    const int code = sqlite3_step(handle());
    if (code == SQLITE_ROW) return true;
    if (code != SQLITE_DONE) m_engine->fail(code);
    if (m_prepared->changesSchema) m_engine->noteSchemaChange();
    return false;
}

QString Statement::text(int column) const {
    // Copied, because SQLite's pointer holds only until the next step or conversion. NULL becomes
    // a null string.
    return QString::fromUtf8(reinterpret_cast<const char*>(sqlite3_column_text(handle(), column)));
}

qint64 Statement::integer(int column) const {
    // NULL reads as 0.
    return sqlite3_column_int64(handle(), column);
}

ResultSet Statement::readAll(const ResultShape& shape) {
    ResultWriter writer(shape);
    while (step()) {
        // Held for the cells of one row and let go before the next step, so another thread can get
        // at the connection in between.
        const Locked lock(handle());
        writer.readRow(handle());
    }
    return writer.finish();
}

ResultSet Statement::readAll() {
    // The shape stays with the prepared statement and serves later runs. SQLite can compile a
    // statement anew after a schema change, and SELECT * may then have another number of columns.
    // The number is all that is compared.
    if (!m_prepared->shape || m_prepared->shape->columns.size() != sqlite3_column_count(handle())) {
        m_prepared->shape = describe(handle());
    }
    return readAll(*m_prepared->shape);
}

}  // namespace sqlserver
