// CREATE, ALTER, DROP, and the statements about whole catalogs.
#include "sqlserver/language/Parser.h"

#include "sqlserver/Error.h"

namespace sqlserver {

using namespace ast;

// Parses CREATE, ALTER and DROP for tables, indexes, views, triggers and procedures into syntax
// nodes. create() and alter() look at the word behind the verb and hand over to one method per
// kind, which starts at that word. Tables are broken down into columns and keys by
// columnDefinition() and keyDefinition(), which CREATE TABLE and ALTER TABLE share. Views,
// triggers and procedures also record their first and last token, so the written text can be found
// again. All methods advance the same position m_at, and a few look ahead or set it back where one
// word does not decide the case.
Statement::Node Parser::create() {
    // Taken before CREATE is read, so that the token range of a view, trigger or procedure
    // includes that word.
    const int first = token();
    expect(u"create");
    const bool isAlter = at(u"or") && ahead().is(u"alter");
    if (isAlter) m_at += 2;
    if (at(u"table")) return createTable();
    if (at(u"view")) return createView(first, isAlter);
    if (at(u"trigger")) return createTrigger(first, isAlter);
    if (at(u"proc") || at(u"procedure")) return createProcedure(first, isAlter);
    if (at(u"database")) return createDatabase();
    // These words belong to CREATE INDEX, so they are read once the other kinds are ruled out.
    // Uniqueness is passed on, clustering is dropped.
    const bool unique = accept(u"unique");
    if (!accept(u"clustered")) accept(u"nonclustered");
    if (at(u"index")) return createIndex(unique);
    // This call must not return, since the method has no node to give back behind it.
    unsupported(QStringLiteral("CREATE %1").arg(currentText().toUpper()));
}

Statement::Node Parser::alter() {
    const int first = token();
    expect(u"alter");
    if (at(u"table")) return alterTable();
    // ALTER of a view, trigger or procedure repeats the whole definition, so the CREATE methods
    // parse it too, and the flag alone tells the two apart.
    if (at(u"view")) return createView(first, true);
    if (at(u"trigger")) return createTrigger(first, true);
    if (at(u"proc") || at(u"procedure")) return createProcedure(first, true);
    if (at(u"database")) return alterDatabase();
    unsupported(QStringLiteral("ALTER %1").arg(currentText().toUpper()));
}

Statement::Node Parser::drop() {
    static const QStringList kinds = {QStringLiteral("TABLE"),   QStringLiteral("VIEW"),  QStringLiteral("PROCEDURE"),
                                      QStringLiteral("TRIGGER"), QStringLiteral("INDEX"), QStringLiteral("DATABASE")};
    Drop result;
    expect(u"drop");
    result.kind = currentText().toUpper();
    // PROC is spelled out before the check, so that kinds needs one entry and readers of the node
    // see one spelling.
    if (result.kind == u"PROC") result.kind = QStringLiteral("PROCEDURE");
    if (!kinds.contains(result.kind)) unsupported(QStringLiteral("DROP %1").arg(result.kind));
    ++m_at;
    if (at(u"if") && ahead().is(u"exists")) {
        m_at += 2;
        result.ifExists = true;
    }
    do result.names.push_back(objectName());
    while (acceptSymbol(u","));
    if (result.kind == u"INDEX") {
        if (accept(u"on")) {
            result.table = objectName();
        } else {  // DROP INDEX table.index
            // objectName() reads t.i as owner t and name i. In this older form the owner is really
            // the table, so it moves to result.table along with the token.
            result.table.name = result.names.front().owner;
            result.table.token = result.names.front().token;
        }
    }
    return result;
}

// ENABLE TRIGGER a ON t
Statement::Node Parser::switchTrigger() {
    AlterTable result;
    // Fills the same node as ALTER TABLE t ENABLE TRIGGER a, so both spellings of the statement
    // end in one action.
    result.action = accept(u"enable") ? AlterTable::EnableTriggers : AlterTable::DisableTriggers;
    if (result.action == AlterTable::DisableTriggers) expect(u"disable");
    expect(u"trigger");
    do result.names += objectName().name;
    while (acceptSymbol(u","));
    expect(u"on");
    result.table = objectName();
    return result;
}

// ---- Tables

Statement::Node Parser::createTable() {
    CreateTable result;
    expect(u"table");
    result.table = objectName();
    tableElements(result);
    // File groups are skipped, since a catalog has only one file.
    while (at(u"on") || at(u"textimage_on")) {
        ++m_at;
        takeAnyWord();
    }
    return result;
}

void Parser::tableElements(CreateTable& table) {
    expectSymbol(u"(");
    do {
        if (atSymbol(u")")) break;  // a comma may stand behind the last column
        // The key is tried first because its opening words could otherwise be taken for a column
        // name. When keyDefinition() returns false it has consumed nothing, so columnDefinition()
        // starts at the same token.
        if (!keyDefinition(table.keys)) table.columns.push_back(columnDefinition());
    } while (acceptSymbol(u","));
    expectSymbol(u")");
}

// Reads a PRIMARY KEY or UNIQUE constraint that stands as its own element and appends it to keys.
// Returns false, with m_at unmoved, when a column stands here instead.
bool Parser::keyDefinition(std::vector<KeyDefinition>& keys) {
    KeyDefinition key;
    if (accept(u"constraint")) key.name = takeAnyWord();
    if (at(u"primary") && ahead().is(u"key")) {
        m_at += 2;
        key.primary = true;
    } else if (at(u"unique") && (ahead().isSymbol(u"(") || ahead().is(u"clustered") || ahead().is(u"nonclustered"))) {
        ++m_at;
    } else {
        // Once CONSTRAINT and a name are read, the element can't be a column any more, so an
        // unknown kind has to end in unsupported() rather than in false.
        if (at(u"foreign") || at(u"check") || !key.name.isEmpty())
            unsupported(QStringLiteral("The constraint %1").arg(currentText().toUpper()));
        return false;
    }
    if (!accept(u"clustered")) accept(u"nonclustered");
    expectSymbol(u"(");
    do {
        key.columns += takeAnyWord();
        // The direction of a key column is read and dropped; createIndex() is the one that keeps
        // it.
        if (!accept(u"asc")) accept(u"desc");
    } while (acceptSymbol(u","));
    expectSymbol(u")");
    if (at(u"with")) {
        ++m_at;
        // Both spellings occur: WITH (FILLFACTOR = 80) and the older WITH FILLFACTOR = 80.
        if (atSymbol(u"("))
            skipParentheses();
        else
            skipOptions();
    }
    if (accept(u"on")) takeAnyWord();
    keys.push_back(std::move(key));
    return true;
}

// Reads a name, a type and then the column's properties in whatever order they come. The loop ends
// at the first word it doesn't know, usually a comma or the closing parenthesis, and leaves that
// to the caller.
ColumnDefinition Parser::columnDefinition() {
    ColumnDefinition column;
    column.token = token();
    column.name = takeAnyWord();
    // A computed column has an expression in place of a type, and nothing behind the expression is
    // read here.
    if (accept(u"as")) {
        column.computed = value();
        return column;
    }
    column.type = typeName();
    for (;;) {
        if (accept(u"identity")) {
            column.identity = true;
            if (atSymbol(u"(")) {
                ++m_at;
                const QString seed = takePinned();
                expectSymbol(u",");
                const QString step = takePinned();
                expectSymbol(u")");
                // Numbering is accepted just from 1 in steps of 1: IDENTITY and IDENTITY (1,1)
                // pass, IDENTITY (100,1) does not.
                if (seed != u"1" || step != u"1") unsupported(QStringLiteral("IDENTITY (%1,%2)").arg(seed, step));
            }
        } else if (accept(u"not")) {
            // NOT opens two clauses: NOT FOR REPLICATION is dropped, NOT NULL sets the flag.
            if (accept(u"for"))
                expect(u"replication");
            else
                expect(u"null"), column.notNull = true;
        } else if (accept(u"null") || accept(u"rowguidcol")) {
        } else if (accept(u"collate") || accept(u"constraint")) {
            // The name of a constraint is dropped, and the next round of the loop reads the
            // constraint itself.
            takeAnyWord();
        } else if (accept(u"default")) {
            // value() stops before NOT, so in DEFAULT 0 NOT NULL the last two words are left for
            // the next round.
            column.defaultValue = value();
        } else if (at(u"with") && ahead().is(u"values")) {
            m_at += 2;
            column.withValues = true;
        } else if (at(u"primary") && ahead().is(u"key")) {
            m_at += 2;
            column.primaryKey = true;
            if (!accept(u"clustered")) accept(u"nonclustered");
        } else if (accept(u"unique")) {
            column.unique = true;
            if (!accept(u"clustered")) accept(u"nonclustered");
        } else if (at(u"references") || at(u"check") || at(u"foreign")) {
            unsupported(QStringLiteral("The constraint %1").arg(currentText().toUpper()));
        } else {
            return column;
        }
    }
}

Statement::Node Parser::alterTable() {
    AlterTable result;
    expect(u"table");
    result.table = objectName();
    if (accept(u"with")) {  // WITH CHECK ADD
        if (!accept(u"check")) expect(u"nocheck");
    }
    if (at(u"enable") || at(u"disable")) {
        result.action = accept(u"enable") ? AlterTable::EnableTriggers : AlterTable::DisableTriggers;
        if (result.action == AlterTable::DisableTriggers) accept(u"disable");
        expect(u"trigger");
        do result.names += takeAnyWord();
        while (acceptSymbol(u","));
        return result;
    }
    if (accept(u"drop")) {
        result.action = AlterTable::DropColumns;
        if (!accept(u"column")) {
            // The word CONSTRAINT is optional: DROP n and DROP CONSTRAINT n both drop a
            // constraint, while a column needs the word COLUMN.
            accept(u"constraint");
            result.action = AlterTable::DropConstraints;
        }
        do result.names += takeAnyWord();
        while (acceptSymbol(u","));
        return result;
    }
    if (accept(u"alter")) {
        result.action = AlterTable::AlterColumn;
        expect(u"column");
        result.columns.push_back(columnDefinition());
        return result;
    }
    expect(u"add");
    result.action = AlterTable::AddColumns;
    // Remembers the place behind ADD, since CONSTRAINT n can open a default as well as a key, and
    // the word after the name decides.
    const size_t start = m_at;
    if (accept(u"constraint")) takeAnyWord();
    if (accept(u"default")) {  // ADD CONSTRAINT n DEFAULT v FOR c
        result.action = AlterTable::AddDefault;
        // A default for an existing column travels as a column definition with just name, token
        // and value; its type stays unset.
        ColumnDefinition column;
        column.defaultValue = value();
        expect(u"for");
        column.token = token();
        column.name = takeAnyWord();
        result.columns.push_back(std::move(column));
        return result;
    }
    // Not a default, so the name is read again: for ADD CONSTRAINT n PRIMARY KEY (a),
    // keyDefinition() needs to see CONSTRAINT n itself to keep n.
    m_at = start;
    do {
        accept(u"column");
        if (keyDefinition(result.keys))
            result.action = AlterTable::AddKeys;
        else
            result.columns.push_back(columnDefinition());
    } while (acceptSymbol(u","));
    // The node has a single action, so it can't ask for new columns and new keys at once.
    if (!result.keys.empty() && !result.columns.empty())
        unsupported(QStringLiteral("Adding columns and keys in one statement"));
    return result;
}

Statement::Node Parser::createIndex(bool unique) {
    CreateIndex result;
    result.unique = unique;
    expect(u"index");
    result.name = takeAnyWord();
    expect(u"on");
    result.table = objectName();
    expectSymbol(u"(");
    do {
        result.columns += takeAnyWord();
        // columns and descending run in parallel, with one entry each per column: (a DESC, b)
        // gives a, b and true, false.
        result.descending.push_back(accept(u"desc"));
        accept(u"asc");
    } while (acceptSymbol(u","));
    expectSymbol(u")");
    if (accept(u"include")) skipParentheses();  // speeds some queries up elsewhere, changes no result
    if (accept(u"where")) {
        result.onlyColumn = takeAnyWord();
        if (acceptSymbol(u">") && current().kind == TokenKind::Text && takePinned().isEmpty())
            result.only = QStringLiteral("> ''");
        else if (accept(u"is"))
            result.only = accept(u"not") ? QStringLiteral("IS NOT NULL") : QStringLiteral("IS NULL");
        // The IS branch has read no further than IS or IS NOT, so NULL is still due here. A filter
        // of any other shape leaves only empty.
        if (result.only.isEmpty() || (result.only.startsWith(u'I') && !accept(u"null")))
            unsupported(QStringLiteral("An index with this WHERE"));
    }
    if (at(u"with")) {
        const size_t options = ++m_at;
        if (atSymbol(u"("))
            skipParentheses();
        else
            skipOptions();
        // The options were skipped unread, so their tokens are searched again for this one. In
        // DROP_EXISTING = OFF the value stands two tokens behind the name.
        for (size_t option = options; option < m_at; ++option)  // "= on" follows; without it the name stands alone
            if (m_tokens[option].is(u"drop_existing")) result.replaces = !m_tokens[option + 2].is(u"off");
    }
    if (accept(u"on")) takeAnyWord();
    return result;
}

// ---- Views, triggers, procedures: kept as they were written

Statement::Node Parser::createView(int first, bool isAlter) {
    CreateView result;
    result.alter = isAlter;
    result.firstToken = first;
    expect(u"view");
    result.view = objectName();
    if (atSymbol(u"(")) result.columns = nameList();
    if (accept(u"with")) skipOptions();
    expect(u"as");
    result.query = query();
    if (at(u"with") && ahead().is(u"check")) unsupported(QStringLiteral("WITH CHECK OPTION"));
    // token() is already at the first token behind the query, so the view ends one before it.
    result.lastToken = token() - 1;
    return result;
}

// The rest of the batch; when it is one block, that block alone.
std::shared_ptr<Block> Parser::routineBody() {
    while (acceptSymbol(u";")) {
    }
    // BEGIN TRAN and BEGIN TRY are statements of their own, not the block around a body, and go
    // through statement() below.
    if (at(u"begin") && !ahead().is(u"tran") && !ahead().is(u"transaction") && !ahead().is(u"try")) {
        return std::make_shared<Block>(body());
    }
    auto statements = std::make_shared<Block>();
    for (;;) {
        while (acceptSymbol(u";")) {
        }
        // Without an enclosing block nothing else marks the end of a routine, so each statement up
        // to the end of the batch belongs to it.
        if (current().kind == TokenKind::End || current().kind == TokenKind::BatchEnd) return statements;
        statements->push_back(statement());
    }
}

Statement::Node Parser::createTrigger(int first, bool isAlter) {
    CreateTrigger result;
    result.alter = isAlter;
    result.firstToken = first;
    expect(u"trigger");
    result.trigger = objectName();
    expect(u"on");
    result.table = objectName();
    if (accept(u"with")) skipOptions();
    if (accept(u"instead")) {
        expect(u"of");
        // FOR and AFTER mean the same in a trigger, so this flag is all that needs to be kept.
        result.insteadOf = true;
    } else if (!accept(u"for")) {
        expect(u"after");
    }
    do {
        if (!at(u"insert") && !at(u"update") && !at(u"delete"))
            fail(QStringLiteral("INSERT, UPDATE or DELETE is missing"));
        result.events += takeAnyWord().toUpper();
    } while (acceptSymbol(u","));
    if (at(u"not")) {
        m_at += 1;
        expect(u"for");
        expect(u"replication");
    }
    expect(u"as");
    result.body = routineBody();
    result.lastToken = token() - 1;
    return result;
}

Statement::Node Parser::createProcedure(int first, bool isAlter) {
    CreateProcedure result;
    result.alter = isAlter;
    result.firstToken = first;
    if (!accept(u"proc")) expect(u"procedure");
    result.procedure = objectName();
    // Parentheses around the parameters are optional, but an opening one must be closed. A
    // procedure without parameters leaves the list empty.
    const bool enclosed = acceptSymbol(u"(");
    if (current().kind == TokenKind::Variable) {
        do result.parameters.push_back(parameter());
        while (acceptSymbol(u","));
    }
    if (enclosed) expectSymbol(u")");
    if (accept(u"with")) skipOptions();
    expect(u"as");
    result.body = routineBody();
    result.lastToken = token() - 1;
    return result;
}

}  // namespace sqlserver
