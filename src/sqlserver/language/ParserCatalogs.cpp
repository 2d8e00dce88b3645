// Statements about whole catalogs.
#include "sqlserver/language/Parser.h"

namespace sqlserver {

using namespace ast;

// Parses CREATE and ALTER DATABASE, BACKUP, RESTORE and DBCC into syntax nodes; nothing is
// executed here. Each method moves m_at forward over the words it matches and returns one filled
// node. createDatabase() and alterDatabase() start at DATABASE, because create() and alter() have
// already read the first word, while the other three read their own. Several options, such as a
// collation, are read and dropped so that the statement still parses to its end, and other forms
// go to unsupported().
Statement::Node Parser::createDatabase() {
    expect(u"database");
    CreateDatabase result{takeAnyWord()};
    if (at(u"on")) unsupported(QStringLiteral("CREATE DATABASE … ON"));
    if (accept(u"collate")) takeAnyWord();
    return result;
}

Statement::Node Parser::alterDatabase() {
    // The action stays Option for COLLATE and for the settings in withoutEffect; just the catalog
    // is filled in then.
    AlterDatabase result{AlterDatabase::Option, {}, {}};
    expect(u"database");
    result.catalog = takeAnyWord();
    if (accept(u"modify")) {
        if (accept(u"name")) {
            expectSymbol(u"=");
            result.action = AlterDatabase::Rename;
            result.newName = takeAnyWord();
            return result;
        }
        expect(u"file");  // logical names of files: nothing asks for them
        result.action = AlterDatabase::RenameFile;
        skipParentheses();
        return result;
    }
    if (accept(u"collate")) {
        takeAnyWord();
        return result;
    }
    expect(u"set");
    if (accept(u"offline"))
        result.action = AlterDatabase::Offline;
    else if (accept(u"online"))
        result.action = AlterDatabase::Online;
    else {
        static const QStringList withoutEffect = {QStringLiteral("multi_user"),
                                                  QStringLiteral("single_user"),
                                                  QStringLiteral("recovery"),
                                                  QStringLiteral("read_write"),
                                                  QStringLiteral("auto_close"),
                                                  QStringLiteral("auto_shrink"),
                                                  QStringLiteral("read_committed_snapshot")};
        if (!withoutEffect.contains(currentText().toLower()))
            unsupported(QStringLiteral("ALTER DATABASE … SET %1").arg(currentText()));
        // Steps over the setting, then over its value if one follows: SET RECOVERY SIMPLE takes
        // both steps, SET MULTI_USER just the first.
        ++m_at;
        if (at(u"simple") || at(u"full") || at(u"bulk_logged") || at(u"on") || at(u"off")) ++m_at;
    }
    // How open connections are to be treated is checked for its syntax but leaves no trace in the
    // node.
    if (accept(u"with")) {
        if (accept(u"rollback"))
            expect(u"immediate");
        else
            expect(u"no_wait");
    }
    return result;
}

Statement::Node Parser::backup() {
    Backup result;
    expect(u"backup");
    if (at(u"log")) unsupported(QStringLiteral("BACKUP LOG"));
    expect(u"database");
    result.catalog = takeAnyWord();
    expect(u"to");
    expect(u"disk");
    expectSymbol(u"=");
    result.file = sign();
    if (accept(u"with")) skipOptions();
    return result;
}

Statement::Node Parser::restore() {
    Restore result;
    expect(u"restore");
    if (accept(u"database"))
        result.catalog = takeAnyWord();
    else if (!accept(u"verifyonly"))  // names no catalog
        unsupported(QStringLiteral("RESTORE %1").arg(currentText().toUpper()));
    expect(u"from");
    expect(u"disk");
    expectSymbol(u"=");
    result.file = sign();
    if (!accept(u"with")) return result;
    do {
        if (accept(u"move")) {
            // sign() reads one operand without binary operators, so a string and a variable both
            // work as a file name.
            ExpressionPtr logical = sign();
            expect(u"to");
            result.moves.emplace_back(std::move(logical), sign());
            // In a do loop, continue jumps to the condition, so the comma before the next option
            // is still consumed.
            continue;
        }
        takeAnyWord();  // REPLACE, RECOVERY, STATS = 10
        if (acceptSymbol(u"=")) ++m_at;
    } while (acceptSymbol(u","));
    return result;
}

Statement::Node Parser::dbcc() {
    Dbcc result;
    expect(u"dbcc");
    result.command = takeAnyWord().toLower();
    if (acceptSymbol(u"(")) {
        // Literals and bare words both become strings, in the order written; empty parentheses
        // give no arguments.
        while (!atSymbol(u")")) {
            if (current().literal >= 0)
                result.arguments += takePinned();
            else
                result.arguments += takeAnyWord();
            if (!acceptSymbol(u",")) break;
        }
        expectSymbol(u")");
    }
    if (accept(u"with")) skipOptions();
    return result;
}

}  // namespace sqlserver
