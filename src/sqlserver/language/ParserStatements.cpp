// Statements that write rows or steer a batch.
#include "sqlserver/language/Parser.h"

#include "sqlserver/Error.h"

namespace sqlserver {

using namespace ast;

Statement::Node Parser::select() {
    return Select{query()};
}

// The rows come from exactly one of DEFAULT VALUES, a VALUES list, an EXEC or a query, tried in
// this order. Whichever matches fills its own field of the result and leaves the others at their
// defaults.
Statement::Node Parser::insert() {
    Insert result;
    expect(u"insert");
    if (at(u"top")) unsupported(QStringLiteral("INSERT TOP"));
    accept(u"into");
    if (current().kind == TokenKind::Variable) {
        result.table.token = token();
        result.table.name = m_tokens[m_at++].text.toString();
    } else {
        result.table = objectName();
    }
    tableHints();
    // A bracket here is the column list unless it opens a query, as in "insert into t (select …)".
    if (atSymbol(u"(") && !opensQuery()) {
        expectSymbol(u"(");
        do {
            result.columnTokens.push_back(token());
            // One entry per column, matching columnTokens. Each further part overwrites the one
            // before, so "dbo.t.a" ends as "a".
            result.columns += takeAnyWord();
            while (acceptSymbol(u".")) result.columns.last() = takeAnyWord();  // table.column
        } while (acceptSymbol(u","));
        expectSymbol(u")");
    }
    if (at(u"output")) unsupported(QStringLiteral("OUTPUT"));
    if (accept(u"default")) {
        expect(u"values");
        result.defaultValues = true;
        return result;
    }
    if (accept(u"values")) {
        do {
            std::vector<ExpressionPtr> row;
            expectSymbol(u"(");
            // A null pointer in a row stands for DEFAULT, so whoever walks the rows has to check
            // before using a value.
            do row.push_back(accept(u"default") ? nullptr : value());
            while (acceptSymbol(u","));
            expectSymbol(u")");
            result.rows.push_back(std::move(row));
        } while (acceptSymbol(u","));
        return result;
    }
    if (at(u"exec") || at(u"execute")) {
        // The whole EXEC is parsed by statement() and kept as a nested statement, whose result
        // supplies the rows.
        result.execute = std::make_unique<Statement>(statement());
        return result;
    }
    // WITH is tested separately because opensQuery() does not accept it without a bracket before
    // it.
    if (!at(u"with") && !opensQuery()) fail(QStringLiteral("VALUES or SELECT is missing"));
    result.query = query();
    return result;
}

Statement::Node Parser::update() {
    Update result;
    expect(u"update");
    if (accept(u"top")) {
        expectSymbol(u"(");
        result.top = value();
        expectSymbol(u")");
    }
    // "update statistics set a = 1" updates a table called statistics; only another word after it
    // makes this UPDATE STATISTICS.
    if (at(u"statistics") && ahead().kind != TokenKind::End && !ahead().is(u"set")) {
        ++m_at;
        return UpdateStatistics{objectName()};
    }
    if (current().kind == TokenKind::Variable) {
        result.target.token = token();
        result.target.name = m_tokens[m_at++].text.toString();
    } else {
        result.target = objectName();
    }
    tableHints();
    expect(u"set");
    do {
        Assignment assignment;
        assignment.token = token();
        if (current().kind == TokenKind::Variable) {
            // Variable names are folded to small letters, as parameter() does when it declares
            // them, so that @Total and @total are the same variable.
            assignment.variable = m_tokens[m_at++].text.toString().toLower();
            expectSymbol(u"=");
            if ((atName()) && ahead().isSymbol(u"=")) unsupported(QStringLiteral("SET @variable = column = value"));
            assignment.value = value();
        } else {
            // A part left out becomes an empty string and keeps its place: "db..t.a" gives "db",
            // "", "t", "a".
            assignment.path += takeAnyWord();
            while (acceptSymbol(u".")) assignment.path += atSymbol(u".") ? QString() : takeAnyWord();
            const QString symbol = current().text.toString();
            // The operator arrives as a single token of two characters. "a *= 2 + 3" becomes a
            // multiplication with the arguments a and 2 + 3; the right side is read whole, so it
            // needs no brackets. The size check comes first because symbol[1] is read after it.
            if (symbol.size() == 2 && symbol[1] == u'=' && QStringView(u"+-*/").contains(symbol[0])) {  // a += 1
                assignment.value = make(ExpressionKind::Arithmetic);
                assignment.value->name = symbol.left(1);
                ExpressionPtr old = make(ExpressionKind::Column);
                old->path = assignment.path;
                // Moves past the operator only after both nodes have been made, so they carry its
                // token.
                ++m_at;
                assignment.value->arguments.push_back(std::move(old));
                assignment.value->arguments.push_back(value());
            } else {
                expectSymbol(u"=");
                // With DEFAULT the flag is set and `value` stays null.
                assignment.isDefault = accept(u"default");
                if (!assignment.isDefault) assignment.value = value();
            }
        }
        result.assignments.push_back(std::move(assignment));
    } while (acceptSymbol(u","));
    if (at(u"output")) unsupported(QStringLiteral("OUTPUT"));
    // The optional FROM names further sources; the target itself was read before SET.
    if (accept(u"from")) result.from = tableSources();
    if (accept(u"where")) result.where = condition();
    return result;
}

Statement::Node Parser::deleteRows() {
    Delete result;
    expect(u"delete");
    if (accept(u"top")) {
        expectSymbol(u"(");
        result.top = value();
        expectSymbol(u")");
    }
    // The first FROM is optional and only introduces the target. A second one lists sources to
    // join, as in "delete from a from t a join u on …".
    accept(u"from");
    if (current().kind == TokenKind::Variable) {
        result.target.token = token();
        result.target.name = m_tokens[m_at++].text.toString();
    } else {
        result.target = objectName();
    }
    tableHints();
    if (at(u"output")) unsupported(QStringLiteral("OUTPUT"));
    if (accept(u"from")) result.from = tableSources();
    if (accept(u"where")) result.where = condition();
    return result;
}

Statement::Node Parser::truncate() {
    expect(u"truncate");
    expect(u"table");
    return Truncate{objectName()};
}

// Reads one variable with its type, an optional value after "=" and an optional OUTPUT. declare()
// calls it once for each variable in its list.
Parameter Parser::parameter() {
    Parameter result;
    if (current().kind != TokenKind::Variable) fail(QStringLiteral("A variable is missing"));
    result.name = m_tokens[m_at++].text.toString().toLower();
    accept(u"as");
    if (accept(u"table")) {
        // A table variable is described by a CreateTable that bears the variable's own name, so
        // its columns go through tableElements().
        result.table = std::make_shared<CreateTable>();
        result.table->table.name = result.name;
        tableElements(*result.table);
        return result;
    }
    if (at(u"cursor")) unsupported(QStringLiteral("A cursor"));
    result.type = typeName();
    if (acceptSymbol(u"=")) result.value = value();
    result.output = accept(u"output") || accept(u"out");
    return result;
}

Statement::Node Parser::declare() {
    Declare result;
    expect(u"declare");
    // A cursor's name is a plain word without "@", so it has to be caught here, before parameter()
    // complains that a variable is missing.
    if (current().kind == TokenKind::Name && ahead().is(u"cursor")) unsupported(QStringLiteral("A cursor"));
    do result.variables.push_back(parameter());
    while (acceptSymbol(u","));
    return result;
}

Statement::Node Parser::set() {
    expect(u"set");
    if (current().kind == TokenKind::Variable) {
        SetVariable result;
        result.name = m_tokens[m_at++].text.toString().toLower();
        const QString symbol = current().text.toString();
        // Rewritten to a plain assignment, as update() does for columns: "SET @a -= 2 + 3" stores
        // @a minus the whole of 2 + 3.
        if (symbol.size() == 2 && symbol[1] == u'=' && QStringView(u"+-*/").contains(symbol[0])) {  // SET @a += 1
            result.value = make(ExpressionKind::Arithmetic);
            result.value->name = symbol.left(1);
            ExpressionPtr old = make(ExpressionKind::Variable);
            old->name = result.name;
            ++m_at;
            result.value->arguments.push_back(std::move(old));
            result.value->arguments.push_back(value());
            return result;
        }
        expectSymbol(u"=");
        result.value = value();
        return result;
    }
    return setOption();
}

// Options that take a list or a table fall through to the ON or OFF at the end; those with a value
// of another kind return early. An option that is not listed is refused rather than ignored, since
// ignoring it could change results silently.
SetOption Parser::setOption() {
    // These two may be switched ON but not OFF. The longer list below includes them; its other
    // members are accepted either way.
    static const QStringList alwaysOn = QStringLiteral("ansi_nulls concat_null_yields_null").split(u' ');
    static const QStringList withoutEffect =
        alwaysOn + QStringLiteral(
                       "nocount quoted_identifier ansi_warnings ansi_padding arithabort xact_abort ansi_null_dflt_on "
                       "numeric_roundabort")
                       .split(u' ');
    QString mustBeOn;
    SetOption result;
    result.option = current().text.toString().toLower();
    if (accept(u"identity_insert")) {
        result.table = objectName();
    } else if (accept(u"transaction")) {
        expect(u"isolation");
        expect(u"level");
        // Skips the words of the level in whatever combination they come, such as READ COMMITTED
        // or REPEATABLE READ, without storing them.
        while (at(u"read") || at(u"uncommitted") || at(u"committed") || at(u"repeatable") || at(u"serializable") ||
               at(u"snapshot"))
            ++m_at;
        return result;  // transactions run one after the other here, which is stricter than any isolation level
    } else if (accept(u"textsize") || accept(u"lock_timeout")) {
        ++m_at;  // texts come whole, and the time to wait is a setting of the server
        return result;
    } else if (accept(u"dateformat")) {
        expect(u"ymd");
        return result;
    } else if (withoutEffect.contains(result.option)) {
        do {
            const QString option = takeAnyWord();
            // Several options may share one ON or OFF, so this is remembered until that word is
            // read: "set nocount, ansi_nulls off" is refused because of ANSI_NULLS.
            if (alwaysOn.contains(option, Qt::CaseInsensitive)) mustBeOn = option.toUpper();
        } while (acceptSymbol(u","));
    } else {
        unsupported(QStringLiteral("SET %1").arg(currentText()));
    }
    result.on = accept(u"on");
    // Has to come before OFF is accepted, or an option that must stay on would be switched off
    // without a word.
    if (!result.on && !mustBeOn.isEmpty()) unsupported(QStringLiteral("SET %1 OFF").arg(mustBeOn));
    if (!result.on) expect(u"off");
    return result;
}

Statement::Node Parser::ifThen() {
    If result;
    expect(u"if");
    result.condition = condition();
    result.then = body();
    // Semicolons may stand between the first branch and ELSE, so they are skipped on trial. If no
    // ELSE follows, m_at goes back, and the semicolons are left to the caller as the end of the
    // whole IF.
    const size_t before = m_at;
    while (acceptSymbol(u";")) {
    }
    if (accept(u"else"))
        result.otherwise = body();
    else
        m_at = before;
    return result;
}

Statement::Node Parser::whileLoop() {
    While result;
    expect(u"while");
    result.condition = condition();
    result.body = body();
    return result;
}

// BEGIN opens a transaction, a TRY with its CATCH, or a plain block; the next word tells which.
Statement::Node Parser::begin() {
    expect(u"begin");
    if (at(u"tran") || at(u"transaction")) {
        ++m_at;
        if (atName()) ++m_at;  // its name
        return Transact{Transact::Begin};
    }
    // Reads statements up to END and then the closing word, TRY or CATCH; a plain block passes an
    // empty one. END is tested before statement() so that it is not taken for a statement, and an
    // empty block is allowed.
    const auto enclosed = [this](QStringView closing) {
        Block statements;
        for (;;) {
            while (acceptSymbol(u";")) {
            }
            if (at(u"end")) break;
            // A block cannot reach past its batch, so the end of a batch is as much an error here
            // as the end of the text. Without this test the loop would run on into statements that
            // do not belong to the block.
            if (current().kind == TokenKind::End || current().kind == TokenKind::BatchEnd)
                fail(QStringLiteral("END is missing"));
            statements.push_back(statement());
        }
        expect(u"end");
        if (!closing.isEmpty()) expect(closing);
        return statements;
    };
    if (accept(u"try")) {
        TryCatch result;
        result.body = enclosed(u"try");
        while (acceptSymbol(u";")) {
        }
        // A TRY needs its CATCH: once semicolons are skipped, no other statement may come between
        // them.
        expect(u"begin");
        expect(u"catch");
        result.handler = enclosed(u"catch");
        return result;
    }
    return Compound{enclosed({})};
}

Statement::Node Parser::jump() {
    if (accept(u"break")) return Jump{Jump::Break, nullptr};
    if (accept(u"continue")) return Jump{Jump::Continue, nullptr};
    expect(u"return");
    Jump result{Jump::Return, nullptr};
    // Nothing marks the end of a RETURN, so a value is read only if the next token can start one.
    // In "return select 1" the SELECT is left as the next statement.
    const TokenKind kind = current().kind;
    if (kind == TokenKind::Number || kind == TokenKind::Variable || atSymbol(u"(") || atSymbol(u"-"))
        result.value = value();
    return result;
}

Statement::Node Parser::print() {
    expect(u"print");
    return Print{value()};
}

Statement::Node Parser::raiseError() {
    RaiseError result;
    expect(u"raiserror");
    const bool enclosed = acceptSymbol(u"(");
    do result.arguments.push_back(value());
    while (acceptSymbol(u","));
    // The form without brackets puts the number first. Moving it to the end puts the text first,
    // as in the bracketed form: 50001, 'x' becomes 'x', 50001. With a single argument the middle
    // equals the beginning and nothing moves.
    if (enclosed)
        expectSymbol(u")");
    else
        std::rotate(result.arguments.begin(), result.arguments.begin() + (result.arguments.size() > 1),
                    result.arguments.end());
    if (accept(u"with")) skipOptions();
    return result;
}

Statement::Node Parser::throwError() {
    RaiseError result;
    expect(u"throw");
    // A THROW without arguments raises the caught error again.
    if (current().kind != TokenKind::Number && current().kind != TokenKind::Variable) {
        result.rethrow = true;
        return result;
    }
    value();  // its number
    expectSymbol(u",");
    // Only the message is kept. The number and the state are parsed to get past them, and their
    // expressions are dropped.
    result.arguments.push_back(value());
    expectSymbol(u",");
    value();  // its state
    return result;
}

std::vector<Argument> Parser::arguments() {
    std::vector<Argument> result;
    // Used twice with different outcomes: before the first argument a mismatch means there are
    // none, while after a comma or after "@p =" it is an error.
    const auto startsArgument = [this] {
        const TokenKind kind = current().kind;
        return kind == TokenKind::Text || kind == TokenKind::Number || kind == TokenKind::Variable || atSymbol(u"-") ||
               at(u"null") || at(u"default") || atName();
    };
    if (!startsArgument()) return result;
    do {
        Argument argument;
        // "@p = 5" names the parameter, while "@v" alone passes the variable; the "=" behind it
        // decides. The name is folded like that of other variables.
        if (current().kind == TokenKind::Variable && ahead().isSymbol(u"=")) {
            argument.name = current().text.toString().toLower();
            m_at += 2;
        }
        if (!startsArgument()) fail(QStringLiteral("An argument is missing"));
        if (atName()) {  // a bare word is a text
            argument.value = column();
        } else if (!accept(u"default")) {
            // With DEFAULT the value stays null. Otherwise sign() reads a constant or a variable,
            // with a minus if there is one.
            argument.value = sign();
        }
        argument.output = accept(u"output") || accept(u"out");
        result.push_back(std::move(argument));
    } while (acceptSymbol(u","));
    return result;
}

Statement::Node Parser::execute() {
    if (!accept(u"exec")) expect(u"execute");
    // A bracket means the argument is a text to run, not a procedure; the text goes into `text`
    // and `procedure` stays unset.
    if (atSymbol(u"(")) {
        Execute result;
        expectSymbol(u"(");
        result.text = value();
        expectSymbol(u")");
        return result;
    }
    QString variable;
    // In "exec @r = p 1" the variable gets the procedure's return value; without one its name
    // stays empty.
    if (current().kind == TokenKind::Variable && ahead().isSymbol(u"=")) {
        variable = current().text.toString().toLower();
        m_at += 2;
    }
    // Shares the parsing of a call that has no EXEC before it. That method returns an Execute on
    // every path, which the std::get below relies on.
    Statement::Node node = implicitExecute();
    std::get<Execute>(node).result = variable;
    return node;
}

Statement::Node Parser::implicitExecute() {
    Execute result;
    result.procedure = objectName();
    result.arguments = arguments();
    return result;
}

Statement::Node Parser::transact() {
    Transact result{Transact::Commit};
    if (accept(u"rollback"))
        result.kind = Transact::Rollback;
    else if (at(u"save"))
        unsupported(QStringLiteral("SAVE TRANSACTION"));
    else
        expect(u"commit");
    // A name after TRAN is skipped, not stored, so COMMIT and ROLLBACK cannot tell named
    // transactions apart. WORK may stand in place of TRAN.
    if (accept(u"tran") || accept(u"transaction")) {
        if (atName()) ++m_at;
    } else {
        accept(u"work");
    }
    return result;
}

Statement::Node Parser::use() {
    expect(u"use");
    return Use{takeAnyWord()};
}

}  // namespace sqlserver
