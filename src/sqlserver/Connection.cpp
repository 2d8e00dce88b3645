#include "sqlserver/Connection.h"

#include "sqlserver/ResultWriter.h"
#include "sqlserver/language/Interpreter.h"

namespace sqlserver {

struct Connection::State {
    Server& server;
    std::shared_ptr<Session> session;
    QString catalog;
    int running = 0;  // nested runs: a procedure in C++ calls back
};

namespace {

std::shared_ptr<Session> sessionOf(Server::State& server) {
    if (!server.language) server.language = std::make_shared<Session>(server);
    return std::static_pointer_cast<Session>(server.language);
}

}  // namespace

Connection::Connection(Server& server, const QString& catalog)
    : m_state(new State{server, sessionOf(server.state()), QStringLiteral("master")}) {
    if (catalog.compare(m_state->catalog, Qt::CaseInsensitive) != 0) use(catalog);
}

Connection::~Connection() = default;

QString Connection::catalog() const {
    return m_state->catalog;
}
Server& Connection::server() const {
    return m_state->server;
}

void Connection::use(const QString& catalog) {
    if (!m_state->session->engine.hasCatalog(catalog))
        throw Error(ErrorKind::Name, QStringLiteral("There is no database %1.").arg(catalog));
    m_state->catalog = catalog;
}

BatchResult Connection::run(const QString& batch) {
    const std::lock_guard lock(m_state->session->mutex);
    Engine& engine = m_state->session->engine;
    const int depth = engine.transactionDepth();
    BatchResult result;
    try {
        Interpreter(*m_state->session, *this, result).run(batch);
    } catch (...) {
        // What the batch itself began must not stay open; what the caller began is the caller's.
        if (depth == 0) engine.rollback();
        while (engine.transactionDepth() > depth) engine.commit();
        throw;
    }
    return result;
}

ResultSet Connection::select(const QString& statement) {
    BatchResult result = run(statement);
    if (result.sets.empty()) throw Error(ErrorKind::Syntax, QStringLiteral("The statement returns no rows."));
    return std::move(result.sets.front());
}

// ---- Rows of a result

namespace {

QString valueText(const QVariant& value) {
    if (!value.isValid() || value.isNull()) return QStringLiteral("NULL");
    switch (value.typeId()) {
        case QMetaType::Bool:
            return value.toBool() ? QStringLiteral("1") : QStringLiteral("0");
        case QMetaType::Int:
        case QMetaType::LongLong:
            return value.toString();
        case QMetaType::Double:
            return QString::number(value.toDouble(), 'g', 17);
        default:
            return unicodeLiteral(value.toString());
    }
}

void requireEditable(const ResultSet& rows) {
    if (!rows.isEditable())
        throw Error(ErrorKind::Unsupported,
                    QStringLiteral("These rows come from more than one table and can't be changed."));
}

}  // namespace

void Connection::updateRow(ResultSet& rows, int row, const FieldValues& values) {
    requireEditable(rows);
    if (values.isEmpty()) return;
    QStringList assignments;
    for (const auto& [name, value] : values) assignments += identifier(name) + u'=' + valueText(value);
    const QString id = QString::number(rows.rowId(row));
    if (run(QStringLiteral("UPDATE ") + rows.tableName() + QStringLiteral(" SET ") + assignments.join(u',') +
            QStringLiteral(" WHERE rowid=") + id)
            .rowsAffected == 0)
        throw Error(ErrorKind::Constraint,
                    QStringLiteral("The row of %1 was deleted meanwhile.").arg(rows.tableName()));
    readAgain(rows, row, rows.rowId(row));
}

void Connection::appendRow(ResultSet& rows, const FieldValues& values) {
    requireEditable(rows);
    QStringList names, texts;
    for (const auto& [name, value] : values) {
        names += identifier(name);
        texts += valueText(value);
    }
    const QString table = rows.tableName();
    const QString list = names.isEmpty() ? QStringLiteral(" DEFAULT VALUES")
                                         : QStringLiteral("(%1) VALUES(%2)").arg(names.join(u','), texts.join(u','));
    run(QStringLiteral("INSERT INTO ") + table + list);
    const qint64 id = m_state->session->insertedRow;
    ResultWriter(rows).appendRow(id);
    readAgain(rows, rows.rowCount() - 1, id);
}

void Connection::deleteRow(ResultSet& rows, int row) {
    requireEditable(rows);
    run(QStringLiteral("DELETE FROM ") + rows.tableName() + QStringLiteral(" WHERE rowid=") +
        QString::number(rows.rowId(row)));
    ResultWriter(rows).removeRow(row);
}

// Defaults, identities and triggers may have written more than was asked for.
void Connection::readAgain(ResultSet& rows, int row, qint64 id) {
    const ResultSet fresh = select(QStringLiteral("SELECT * FROM ") + rows.tableName() +
                                   QStringLiteral(" WHERE rowid=") + QString::number(id));
    if (fresh.rowCount() == 0) return;
    ResultWriter writer(rows);
    for (int column = 0; column < rows.columnCount(); ++column) {
        const int source = fresh.columnIndex(rows.column(column).name);
        if (source < 0) continue;
        if (fresh.isNull(0, source))
            writer.setNull(row, column);
        else
            writer.setText(row, column, fresh.text(0, source).toUtf8().toStdString());
    }
}

}  // namespace sqlserver
