// Runs the triggers of a statement over the rows it changed.
#include "sqlserver/language/Interpreter.h"

#include "sqlserver/engine/SqliteError.h"

#include <sqlite3.h>

namespace sqlserver {

using namespace ast;

// Takes the triggers the session noted and runs each body in a Frame of its own, with two
// temporary tables that hold the changed rows. A body runs statements that overwrite the row
// count, the identities and the result, so these are set aside first and put back at the end.
void Interpreter::runTriggers(const QString& catalog) {
    const qint64 rowCount = m_session.rowCount;
    // The bodies start with an empty scope identity, and the caller gets its own back.
    const auto identity = m_session.identity, scopeIdentity = std::exchange(m_session.scopeIdentity, {});
    const qint64 affected = m_result.rowsAffected, resultIdentity = m_result.identity;
    const bool paused = std::exchange(m_session.triggerRows.paused, !m_engine.isStrict());
    // Runs on every way out, an Error from a body included, so the counts of the firing statement
    // survive its triggers.
    const auto restore = qScopeGuard([&] {
        m_session.triggerRows.paused = paused;
        m_session.triggerRows.clear();
        m_session.rowCount = rowCount;
        m_session.identity = identity;
        m_session.scopeIdentity = scopeIdentity;
        m_result.rowsAffected = affected;
        m_result.identity = resultIdentity;
    });
    for (const TriggerRows::Noted& noted : m_session.triggerRows.take()) {
        const auto source = m_engine.source(catalog, QStringLiteral("trigger"), noted.trigger);
        if (!source)
            throw Error(ErrorKind::Name, QStringLiteral("The text of the trigger %1 is missing.").arg(noted.trigger));
        Literals literals;
        const std::shared_ptr<Program> program = m_session.programOf(catalog, *source, literals);
        // Needs a stored text whose first statement creates the trigger: std::get throws
        // std::bad_variant_access for any other node.
        const auto& trigger = std::get<CreateTrigger>(program->batches.front().front().node);
        // The frame holds bare pointers to literals and program, so both are declared before it
        // and outlive it. The guard below comes after it and so resets m_frame before the frame is
        // gone.
        Frame frame;
        frame.text = *source;
        frame.literals = &literals;
        frame.program = program.get();
        Frame* const outer = std::exchange(m_frame, &frame);
        const QString before = m_connection.catalog();
        m_session.triggerRows.running += noted.trigger;
        const auto leave = qScopeGuard([&] {
            m_session.triggerRows.running.removeLast();
            m_frame = outer;
            if (m_connection.catalog() != before) m_connection.use(before);
        });
        // The switch comes before the table is looked up, as fillPseudoTable also asks for the
        // connection's current catalog.
        if (before.compare(catalog, Qt::CaseInsensitive) != 0) m_connection.use(catalog);
        const TableInfo table = Translator(environment()).table(trigger.table);
        const QStringList columns = triggerColumns(table, *source);
        for (const bool isNew : {true, false}) {
            // The hash of the column names is part of the name, so a table left from an earlier
            // run is reused only for the same columns, barring a collision.
            const QString name = QStringLiteral("#%1 %2 %3")
                                     .arg(isNew ? QStringLiteral("inserted") : QStringLiteral("deleted"), noted.trigger,
                                          QString::number(qHash(columns.join(u',')), 36));
            frame.pseudoTables.insert(isNew ? QStringLiteral("inserted") : QStringLiteral("deleted"), name);
            fillPseudoTable(name, table, columns, isNew ? noted.inserted : noted.deleted);
        }
        try {
            run(*trigger.body);
        } catch (Error& error) {
            // Located in the trigger's text first, because line() goes into the new message.
            error.locate(*source);
            throw Error(error.kind(), QStringLiteral("Trigger %1, line %2: %3")
                                          .arg(noted.trigger, QString::number(error.line()), error.message()));
        }
    }
}

// The values lie row after row: with 3 columns, 6 values are two rows and values[3] opens the
// second.
void Interpreter::fillPseudoTable(const QString& name, const TableInfo& table, const QStringList& columns,
                                  const std::vector<sqlite3_value*>& values) {
    if (m_engine.table(m_connection.catalog(), name)) {
        m_engine.execute(QStringLiteral("DELETE FROM temp.") + quoted(name));
    } else {
        // Nullable and without identity, so the noted values go in as they are.
        TableDefinition definition;
        for (const QString& column : columns)
            definition.fields.push_back({.name = column,
                                         .type = table.columns[size_t(table.columnIndex(column))].declaredType,
                                         .notNull = false,
                                         .identity = false});
        m_engine.execute(definition.createText(QStringLiteral("temp.") + quoted(name)));
    }
    if (values.empty()) return;
    QString places;
    for (qsizetype i = 0; i < columns.size(); ++i) places += i ? QStringLiteral(",?") : QStringLiteral("?");
    sqlserver::Statement insert =
        m_engine.prepare(QStringLiteral("INSERT INTO temp.%1 VALUES(%2)").arg(quoted(name), places));
    for (size_t row = 0; row + size_t(columns.size()) <= values.size(); row += size_t(columns.size())) {
        for (int i = 0; i < int(columns.size()); ++i)
            sqlite3_bind_value(insert.handle(), i + 1, values[row + size_t(i)]);
        insert.step();
        // SQLite refuses new bindings on a stepped statement until it is reset.
        sqlite3_reset(insert.handle());
    }
}

}  // namespace sqlserver
