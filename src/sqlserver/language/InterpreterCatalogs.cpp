// Statements about whole catalogs.
#include "sqlserver/engine/SqliteError.h"
#include "sqlserver/language/Interpreter.h"

namespace sqlserver {

using namespace ast;

Interpreter::Flow Interpreter::execute(const Use& use, const ast::Statement& statement) {
    // Tested first, so a failing USE leaves the connection where it was. After the switch,
    // translations made for the former catalog no longer match in translated() and are made anew.
    if (!m_engine.hasCatalog(use.catalog))
        throw TokenError{ErrorKind::Name, QStringLiteral("There is no database %1.").arg(use.catalog), statement.token};
    m_connection.use(use.catalog);
    return Flow::Next;
}

Interpreter::Flow Interpreter::execute(const CreateDatabase& create, const ast::Statement&) {
    m_engine.createCatalog(create.catalog);
    return Flow::Next;
}

Interpreter::Flow Interpreter::execute(const AlterDatabase& alter, const ast::Statement& statement) {
    if (!m_engine.hasCatalog(alter.catalog))
        throw TokenError{ErrorKind::Name, QStringLiteral("There is no database %1.").arg(alter.catalog),
                         statement.token};
    if (alter.action == AlterDatabase::Rename) m_engine.renameCatalog(alter.catalog, alter.newName);
    if (alter.action == AlterDatabase::Online || alter.action == AlterDatabase::Offline)
        m_engine.setOnline(alter.catalog, alter.action == AlterDatabase::Online);
    return Flow::Next;
}

Interpreter::Flow Interpreter::execute(const Backup& backup, const ast::Statement&) {
    m_engine.backup(backup.catalog, evaluate(*backup.file).toString());
    return Flow::Next;
}

Interpreter::Flow Interpreter::execute(const Restore& restore, const ast::Statement&) {
    // Maps logical names to new files. The expressions are evaluated before the restore starts, so
    // one that fails stops it early; of two entries with the same logical name the later wins.
    QHash<QString, QString> moves;
    for (const auto& [logical, file] : restore.moves)
        moves.insert(evaluate(*logical).toString(), evaluate(*file).toString());
    m_engine.restore(restore.catalog, evaluate(*restore.file).toString(), moves);
    return Flow::Next;
}

Interpreter::Flow Interpreter::execute(const Dbcc& dbcc, const ast::Statement& statement) {
    // Commands are compared in lower case. The number of arguments is part of the test: CHECKIDENT
    // with two of them ends in the error at the bottom.
    if (dbcc.command == u"shrinkdatabase" && !dbcc.arguments.isEmpty()) {
        m_engine.shrink(dbcc.arguments.front());
    } else if (dbcc.command == u"shrinkfile") {
        // Whatever file is named, the current catalog is shrunk as a whole.
        m_engine.shrink(m_connection.catalog());
    } else if (dbcc.command == u"checkident" && dbcc.arguments.size() == 3) {
        ObjectName name;
        name.name = dbcc.arguments[0];
        name.token = statement.token;
        const TableInfo table = Translator(environment()).table(name);
        const QString schema = quoted(table.schema), tableName = table.name;
        // sqlite_sequence has no unique key on the name, so the old row is deleted before the new
        // one goes in. With 100 as third argument the next identity is 101, unless the table holds
        // a higher one.
        for (const QString& text :
             {QStringLiteral("DELETE FROM %1.sqlite_sequence WHERE name = ?1").arg(schema),
              QStringLiteral("INSERT INTO %1.sqlite_sequence(name, seq) VALUES(?1, ?2)").arg(schema)}) {
            sqlserver::Statement change = m_engine.prepare(text);
            change.bind(1, tableName);
            // The DELETE has no ?2, and SQLite refuses to bind a parameter that isn't there.
            if (text.startsWith(u"INSERT")) change.bind(2, dbcc.arguments[2].toLongLong());
            change.step();
        }
    } else {
        throw TokenError{ErrorKind::Unsupported, QStringLiteral("DBCC %1 is not supported.").arg(dbcc.command),
                         statement.token};
    }
    return Flow::Next;
}

}  // namespace sqlserver
