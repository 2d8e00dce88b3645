// Variables, control of flow, messages and transactions.
#include "sqlserver/language/Interpreter.h"

#include "sqlserver/language/TableCopy.h"

#include <QRegularExpression>

namespace sqlserver {

using namespace ast;

// ---- Variables

void Interpreter::assign(const QString& name, const QVariant& value, int token) {
    const auto variable = m_frame->variables.find(name);
    if (variable == m_frame->variables.end())
        throw TokenError{ErrorKind::Name, QStringLiteral("The variable %1 is not declared.").arg(name), token};
    // The value is converted on each assignment, so a variable keeps its declared type whatever
    // type the expression yields.
    variable->value = convertedTo(variable->type, value);
}

Interpreter::Flow Interpreter::execute(const Declare& declare, const ast::Statement& statement) {
    for (const Parameter& each : declare.variables) {
        if (each.table) {
            // A table variable that is declared in a loop keeps its rows.
            if (m_frame->pseudoTables.contains(each.name)) continue;
            // The call depth is part of the name: @t at depth 2 becomes "#@t 2", so a procedure
            // that calls itself gets a separate table at each level.
            const QString name = QStringLiteral("#%1 %2").arg(each.name, QString::number(m_depth));
            createTable(QStringLiteral("temp"), name, definitionOf(*each.table), statement.token);
            m_frame->pseudoTables.insert(each.name, name);
            m_frame->ownTables += name;
            // Being listed here is what lets the table's rows outlive a ROLLBACK; see
            // rollBackButTableVariables.
            m_tableVariables += name;
            continue;
        }
        // A DECLARE without a value that runs again, as in a loop, leaves the variable alone. The
        // same declaration is recognised by the address of its node. With a value, it is evaluated
        // and assigned on each pass.
        if (!each.value && m_frame->variables.value(each.name).declaration == &each) continue;
        const auto type = parseType(each.type.text);
        if (!type)
            throw TokenError{ErrorKind::Name, QStringLiteral("There is no type %1.").arg(each.type.text),
                             each.type.token};
        DeclaredType declared = *type;
        // Text declared without a length is one character long: DECLARE @s varchar gets length 1.
        // Types written with parentheses keep what parseType found, and bases ending in "text"
        // have no such limit.
        if (declared.type == Type::Text && declared.length < 0 && !each.type.text.contains(u'(') &&
            !declared.base.endsWith(u"text"))
            declared.length = 1;
        const QVariant value = each.value ? evaluate(*each.value, declared.type) : QVariant();
        m_frame->variables.insert(each.name, {declared, convertedTo(declared, value), &each});
    }
    return Flow::Next;
}

Interpreter::Flow Interpreter::execute(const SetVariable& set, const ast::Statement& statement) {
    const auto variable = m_frame->variables.constFind(set.name);
    // The variable's type goes to evaluate as the wanted type. For an undeclared name there is
    // none, and assign then throws.
    const auto target = variable == m_frame->variables.constEnd() ? std::nullopt : std::optional(variable->type.type);
    assign(set.name, evaluate(*set.value, statement, target), statement.token);
    return Flow::Next;
}

Interpreter::Flow Interpreter::execute(const SetOption& set, const ast::Statement&) {
    // Options other than IDENTITY_INSERT are accepted and have no effect.
    if (set.option != u"identity_insert") return Flow::Next;
    QString catalog;
    const TableInfo table = Translator(environment()).table(set.table, &catalog);
    // The key is database and table in lower case, so differences in spelling between statements
    // don't matter.
    const QString key = (catalog + u'.' + table.name).toLower();
    if (set.on)
        m_session.identityInsert.insert(key);
    else
        m_session.identityInsert.remove(key);
    return Flow::Next;
}

// ---- Control of flow

Interpreter::Flow Interpreter::execute(const If& statement, const ast::Statement& outer) {
    // The branch's flow is handed on unchanged, so a BREAK or RETURN inside IF reaches the loop or
    // body around it.
    return run(isTrue(*statement.condition, outer) ? statement.then : statement.otherwise);
}

Interpreter::Flow Interpreter::execute(const While& loop, const ast::Statement& statement) {
    while (isTrue(*loop.condition, statement)) {
        const Flow flow = run(loop.body);
        // BREAK ends here and isn't passed on, so it leaves the innermost loop only. RETURN has to
        // travel further, and CONTINUE, like a normal end, just leads to the next test of the
        // condition.
        if (flow == Flow::Break) break;
        if (flow == Flow::Return) return flow;
    }
    return Flow::Next;
}

Interpreter::Flow Interpreter::execute(const Compound& compound, const ast::Statement&) {
    return run(compound.body);
}

Interpreter::Flow Interpreter::execute(const TryCatch& tryCatch, const ast::Statement&) {
    try {
        return run(tryCatch.body);
    } catch (Error& error) {
        error.locate(m_frame->text.toString());
        // The handler sees the caught error in m_error, which a THROW without a number raises
        // again. The earlier one comes back afterwards, so a TRY nested in a CATCH block doesn't
        // make the outer handler lose its error.
        const std::optional<Error> before = std::exchange(m_error, error);
        const Flow flow = run(tryCatch.handler);
        m_error = before;
        return flow;
    }
}

Interpreter::Flow Interpreter::execute(const Jump& jump, const ast::Statement&) {
    if (jump.kind == Jump::Break) return Flow::Break;
    if (jump.kind == Jump::Continue) return Flow::Continue;
    // The value waits in the frame until callProcedure collects it; the flow itself carries none.
    if (jump.value) m_frame->returned = evaluate(*jump.value);
    return Flow::Return;
}

Interpreter::Flow Interpreter::execute(const Print& print, const ast::Statement&) {
    m_result.messages += textOf(evaluate(*print.value, Type::Text));
    return Flow::Next;
}

// RAISERROR('text %s %d', severity, state, arguments): below severity 11 it is a message.
Interpreter::Flow Interpreter::execute(const RaiseError& raise, const ast::Statement& statement) {
    if (raise.rethrow) {
        if (!m_error)
            throw TokenError{ErrorKind::Syntax, QStringLiteral("THROW without a number stands in CATCH only."),
                             statement.token};
        throw *m_error;
    }
    QString message = textOf(evaluate(*raise.arguments.front()));
    // Arguments after the state fill the text from the left, each replacing the first placeholder
    // found: 'row %d of %s' with 5 and 'T' becomes 'row 5 of T'. Arguments without a placeholder
    // left are not evaluated.
    for (size_t i = 3; i < raise.arguments.size(); ++i) {
        static const QRegularExpression place(QStringLiteral("%[-+0 #]*\\d*(?:\\.\\d+)?l?[sdiuxX]"));
        const QRegularExpressionMatch match = place.match(message);
        if (match.hasMatch())
            message.replace(match.capturedStart(), match.capturedLength(), textOf(evaluate(*raise.arguments[i])));
    }
    // Without a severity it counts as 16 and raises; a NULL one becomes 0 and gives a message.
    const int severity = raise.arguments.size() > 1 ? evaluate(*raise.arguments[1]).toInt() : 16;
    if (severity > 10) throw TokenError{ErrorKind::Raised, message, statement.token};
    m_result.messages += message;
    return Flow::Next;
}

Interpreter::Flow Interpreter::execute(const Transact& transact, const ast::Statement&) {
    if (transact.kind == Transact::Begin)
        m_engine.begin();
    else if (transact.kind == Transact::Commit)
        m_engine.commit();
    else
        rollBackButTableVariables();
    return Flow::Next;
}

// Table variables belong to no transaction, but they are temporary tables here: they are copied out and put back.
void Interpreter::rollBackButTableVariables() {
    std::vector<TableCopy> copies;
    // Names whose table no longer exists are skipped. The copies have to be complete before the
    // rollback, which undoes changes to temporary tables too.
    for (const QString& name : std::as_const(m_tableVariables))
        if (const TableInfo* table = m_engine.table(m_connection.catalog(), name))
            copies.emplace_back(m_engine, *table);
    m_engine.rollback();
    for (const TableCopy& copy : copies) copy.putBack(m_engine);
}

}  // namespace sqlserver
