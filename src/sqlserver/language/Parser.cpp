// Tokens, names, types, and the statements that write rows or steer a batch.
#include "sqlserver/language/Parser.h"

#include "sqlserver/Error.h"

#include <QSet>

namespace sqlserver {

using namespace ast;

namespace {

constexpr int deepestNesting = 400;

// Words that end an expression or a list of tables when they stand where an alias could.
const QSet<QString>& reservedWords() {
    static const QSet<QString> words = [] {
        QSet<QString> result;
        const auto list = QStringLiteral(
            "select from where group order having union except intersect inner left right full cross join on and or "
            "not in "
            "like between is as into set insert update delete drop create alter exec execute if else while begin end "
            "declare return print truncate when then case with use backup restore dbcc commit rollback raiserror throw "
            "break continue null exists asc desc top distinct by values default escape collate over for option merge "
            "grant revoke deny goto waitfor fetch open close deallocate save offset");
        for (const QString& word : list.split(u' ')) result.insert(word);
        return result;
    }();
    return words;
}

}  // namespace

bool startsWithLetter(const Literal& pattern) {
    return pattern.kind != Literal::Text ||
           (!pattern.raw.isEmpty() && !QStringView(u"%_[").contains(pattern.raw.front()));
}

bool Pin::holds(const Literals& literals) const {
    const Literal& now = literals[literal];
    if (kind == Value) return now.doubled ? now.value() == value : now.raw == value;
    return startsWithLetter(now) == (kind == StartsWithLetter);
}

Depth::Depth(Parser& parser) : m_parser(parser) {
    if (++parser.m_depth > deepestNesting) {
        --parser.m_depth;
        parser.fail(QStringLiteral("The statement is nested too deeply"));
    }
}

Parser::Parser(QStringView text) : m_text(text), m_tokens(tokensOf(text, m_literals)) {}

Program Parser::parse() {
    Program program;
    for (;;) {
        program.batches.push_back(block());
        if (current().kind == TokenKind::End) break;
        ++m_at;  // go
        if (current().kind == TokenKind::Number) unsupported(QStringLiteral("GO with a count"));
    }
    program.pins = std::move(m_pins);
    return program;
}

// ---- Tokens

bool Parser::accept(QStringView word) {
    if (!at(word)) return false;
    ++m_at;
    return true;
}

bool Parser::acceptSymbol(QStringView symbol) {
    if (!atSymbol(symbol)) return false;
    ++m_at;
    return true;
}

void Parser::expect(QStringView word) {
    if (!accept(word)) fail(QStringLiteral("%1 is missing").arg(word.toString().toUpper()));
}

void Parser::expectSymbol(QStringView symbol) {
    if (!acceptSymbol(symbol)) fail(QStringLiteral("\"%1\" is missing").arg(symbol));
}

QString Parser::here() const {
    const Token& token = current();
    if (token.kind == TokenKind::End) return QStringLiteral("the end");
    return m_text.mid(token.start, std::min(40, token.end - token.start)).toString();
}

void Parser::fail(const QString& message) const {
    throw Error(ErrorKind::Syntax, QStringLiteral("%1 at \"%2\".").arg(message, here()), current().start);
}

void Parser::unsupported(const QString& what) const {
    throw Error(ErrorKind::Unsupported, QStringLiteral("%1 is not supported.").arg(what), current().start);
}

bool Parser::atName() const {
    if (current().kind == TokenKind::Quoted) return true;
    return current().kind == TokenKind::Name && !reservedWords().contains(current().text.toString().toLower());
}

QString Parser::takeName(const char* what) {
    if (!atName()) fail(QStringLiteral("%1 is missing").arg(QString::fromUtf8(what)));
    return takeAnyWord();
}

QString Parser::takeAnyWord() {
    if (current().kind != TokenKind::Name && current().kind != TokenKind::Quoted)
        fail(QStringLiteral("A name is missing"));
    return m_tokens[m_at++].name();
}

QString Parser::takePinned() {
    if (current().literal < 0) fail(QStringLiteral("A literal is missing"));
    const int literal = current().literal;
    const QString value = m_literals[literal].value();
    m_pins.push_back({literal, value});
    ++m_at;
    return value;
}

void Parser::skipParentheses() {
    int depth = 0;
    do {
        if (current().kind == TokenKind::End) fail(QStringLiteral("\")\" is missing"));
        if (atSymbol(u"(")) ++depth;
        if (atSymbol(u")")) --depth;
        ++m_at;
    } while (depth > 0);
}

void Parser::skipOptions() {
    do {
        takeAnyWord();
        if (!acceptSymbol(u"=")) continue;
        ++m_at;
        accept(u"percent");
    } while (acceptSymbol(u","));
}

ObjectName Parser::objectName() {
    ObjectName result;
    result.token = token();
    QStringList parts{takeAnyWord()};
    while (acceptSymbol(u".")) parts += atSymbol(u".") ? QString() : takeAnyWord();
    if (parts.size() > 3) fail(QStringLiteral("A table's name has at most three parts"));
    result.name = parts.takeLast();
    if (!parts.isEmpty()) result.owner = parts.takeLast();
    if (!parts.isEmpty()) result.catalog = parts.takeLast();
    return result;
}

TypeName Parser::typeName() {
    TypeName result;
    result.token = token();
    result.text = takeAnyWord().toLower();
    if (acceptSymbol(u".")) result.text = takeAnyWord().toLower();  // [dbo].[nvarchar]
    if (result.text == u"double") accept(u"precision");
    if (!acceptSymbol(u"(")) return result;
    result.text += u'(';
    do {
        if (!result.text.endsWith(u'(')) result.text += u',';
        result.text += accept(u"max") ? QStringLiteral("max") : takePinned();
    } while (acceptSymbol(u","));
    expectSymbol(u")");
    result.text += u')';
    return result;
}

QStringList Parser::nameList() {
    QStringList names;
    expectSymbol(u"(");
    do names += takeAnyWord();
    while (acceptSymbol(u","));
    expectSymbol(u")");
    return names;
}

// ---- Statements

Block Parser::block() {
    Block result;
    const size_t start = m_at;
    for (;;) {
        while (acceptSymbol(u";")) {
        }
        if (current().kind == TokenKind::End || current().kind == TokenKind::BatchEnd) return result;
        // The first statement of a batch may be a procedure without EXEC.
        if (m_at == start && atName() && !ahead().is(u"trigger")) {
            Statement call;
            call.token = token();
            call.node = implicitExecute();
            result.push_back(std::move(call));
        } else {
            result.push_back(statement());
        }
    }
}

Statement Parser::statement() {
    const Depth depth(*this);
    using Method = Statement::Node (Parser::*)();
    static const QHash<QString, Method> statements = {
        {QStringLiteral("select"), &Parser::select},
        {QStringLiteral("with"), &Parser::select},
        {QStringLiteral("insert"), &Parser::insert},
        {QStringLiteral("update"), &Parser::update},
        {QStringLiteral("delete"), &Parser::deleteRows},
        {QStringLiteral("truncate"), &Parser::truncate},
        {QStringLiteral("declare"), &Parser::declare},
        {QStringLiteral("set"), &Parser::set},
        {QStringLiteral("if"), &Parser::ifThen},
        {QStringLiteral("while"), &Parser::whileLoop},
        {QStringLiteral("begin"), &Parser::begin},
        {QStringLiteral("break"), &Parser::jump},
        {QStringLiteral("continue"), &Parser::jump},
        {QStringLiteral("return"), &Parser::jump},
        {QStringLiteral("print"), &Parser::print},
        {QStringLiteral("raiserror"), &Parser::raiseError},
        {QStringLiteral("throw"), &Parser::throwError},
        {QStringLiteral("exec"), &Parser::execute},
        {QStringLiteral("execute"), &Parser::execute},
        {QStringLiteral("commit"), &Parser::transact},
        {QStringLiteral("rollback"), &Parser::transact},
        {QStringLiteral("save"), &Parser::transact},
        {QStringLiteral("use"), &Parser::use},
        {QStringLiteral("create"), &Parser::create},
        {QStringLiteral("alter"), &Parser::alter},
        {QStringLiteral("drop"), &Parser::drop},
        {QStringLiteral("enable"), &Parser::switchTrigger},
        {QStringLiteral("disable"), &Parser::switchTrigger},
        {QStringLiteral("backup"), &Parser::backup},
        {QStringLiteral("restore"), &Parser::restore},
        {QStringLiteral("dbcc"), &Parser::dbcc},
    };
    Statement result;
    result.token = token();
    const QString word = current().text.toString().toLower();
    if (atSymbol(u"(") && opensQuery()) {
        result.node = select();
        return result;
    }
    const Method method = current().kind == TokenKind::Name ? statements.value(word) : nullptr;
    if (!method) {
        if (current().kind == TokenKind::Name && reservedWords().contains(word)) unsupported(word.toUpper());
        throw Error(ErrorKind::Syntax, QStringLiteral("\"%1\" starts no statement.").arg(here()), current().start);
    }
    result.node = (this->*method)();
    return result;
}

Block Parser::body() {
    while (acceptSymbol(u";")) {
    }
    Block result;
    Statement only = statement();
    if (auto* compound = std::get_if<Compound>(&only.node)) return std::move(compound->body);
    result.push_back(std::move(only));
    return result;
}

Statement::Node Parser::select() {
    return Select{query()};
}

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
    if (atSymbol(u"(") && !opensQuery()) {
        expectSymbol(u"(");
        do {
            result.columnTokens.push_back(token());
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
            do row.push_back(accept(u"default") ? nullptr : value());
            while (acceptSymbol(u","));
            expectSymbol(u")");
            result.rows.push_back(std::move(row));
        } while (acceptSymbol(u","));
        return result;
    }
    if (at(u"exec") || at(u"execute")) {
        result.execute = std::make_unique<Statement>(statement());
        return result;
    }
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
    if (at(u"statistics")) unsupported(QStringLiteral("UPDATE STATISTICS"));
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
            assignment.variable = m_tokens[m_at++].text.toString().toLower();
            expectSymbol(u"=");
            if ((atName()) && ahead().isSymbol(u"=")) unsupported(QStringLiteral("SET @variable = column = value"));
            assignment.value = value();
        } else {
            assignment.path += takeAnyWord();
            while (acceptSymbol(u".")) assignment.path += atSymbol(u".") ? QString() : takeAnyWord();
            const QString symbol = current().text.toString();
            if (symbol.size() == 2 && symbol[1] == u'=' && QStringView(u"+-*/").contains(symbol[0])) {  // a += 1
                assignment.value = make(ExpressionKind::Arithmetic);
                assignment.value->name = symbol.left(1);
                ExpressionPtr old = make(ExpressionKind::Column);
                old->path = assignment.path;
                ++m_at;
                assignment.value->arguments.push_back(std::move(old));
                assignment.value->arguments.push_back(value());
            } else {
                expectSymbol(u"=");
                assignment.isDefault = accept(u"default");
                if (!assignment.isDefault) assignment.value = value();
            }
        }
        result.assignments.push_back(std::move(assignment));
    } while (acceptSymbol(u","));
    if (at(u"output")) unsupported(QStringLiteral("OUTPUT"));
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

Parameter Parser::parameter() {
    Parameter result;
    if (current().kind != TokenKind::Variable) fail(QStringLiteral("A variable is missing"));
    result.name = m_tokens[m_at++].text.toString().toLower();
    accept(u"as");
    if (accept(u"table")) {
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
    if (current().kind == TokenKind::Name && ahead().is(u"cursor")) unsupported(QStringLiteral("A cursor"));
    do result.variables.push_back(parameter());
    while (acceptSymbol(u","));
    return result;
}

Statement::Node Parser::set() {
    static const QStringList withoutEffect = {QStringLiteral("nocount"),
                                              QStringLiteral("ansi_nulls"),
                                              QStringLiteral("quoted_identifier"),
                                              QStringLiteral("ansi_warnings"),
                                              QStringLiteral("ansi_padding"),
                                              QStringLiteral("arithabort"),
                                              QStringLiteral("xact_abort"),
                                              QStringLiteral("ansi_null_dflt_on"),
                                              QStringLiteral("concat_null_yields_null"),
                                              QStringLiteral("numeric_roundabort")};
    expect(u"set");
    if (current().kind == TokenKind::Variable) {
        SetVariable result;
        result.name = m_tokens[m_at++].text.toString().toLower();
        const QString symbol = current().text.toString();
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
    SetOption result;
    result.option = current().text.toString().toLower();
    if (accept(u"identity_insert")) {
        result.table = objectName();
    } else if (accept(u"transaction")) {
        expect(u"isolation");
        expect(u"level");
        while (at(u"read") || at(u"uncommitted") || at(u"committed") || at(u"repeatable") || at(u"serializable") ||
               at(u"snapshot"))
            ++m_at;
        return result;  // one connection, serial transactions: stricter than any level
    } else if (withoutEffect.contains(result.option)) {
        do ++m_at;
        while (acceptSymbol(u","));
    } else {
        unsupported(QStringLiteral("SET %1").arg(here()));
    }
    result.on = accept(u"on");
    if (!result.on) expect(u"off");
    return result;
}

Statement::Node Parser::ifThen() {
    If result;
    expect(u"if");
    result.condition = condition();
    result.then = body();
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

Statement::Node Parser::begin() {
    expect(u"begin");
    if (at(u"tran") || at(u"transaction")) {
        ++m_at;
        if (atName()) ++m_at;  // its name
        return Transact{Transact::Begin};
    }
    const auto enclosed = [this](QStringView closing) {
        Block statements;
        for (;;) {
            while (acceptSymbol(u";")) {
            }
            if (at(u"end")) break;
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
    if (current().kind != TokenKind::Number && current().kind != TokenKind::Variable) {
        result.rethrow = true;
        return result;
    }
    value();  // its number
    expectSymbol(u",");
    result.arguments.push_back(value());
    expectSymbol(u",");
    value();  // its state
    return result;
}

std::vector<Argument> Parser::arguments() {
    std::vector<Argument> result;
    const auto startsArgument = [this] {
        const TokenKind kind = current().kind;
        return kind == TokenKind::Text || kind == TokenKind::Number || kind == TokenKind::Variable || atSymbol(u"-") ||
               at(u"null") || at(u"default") || atName();
    };
    if (!startsArgument()) return result;
    do {
        Argument argument;
        if (current().kind == TokenKind::Variable && ahead().isSymbol(u"=")) {
            argument.name = current().text.toString().toLower();
            m_at += 2;
        }
        if (!startsArgument()) fail(QStringLiteral("An argument is missing"));
        if (atName()) {  // a bare word is a text
            argument.value = column();
        } else if (!accept(u"default")) {
            argument.value = sign();
        }
        argument.output = accept(u"output") || accept(u"out");
        result.push_back(std::move(argument));
    } while (acceptSymbol(u","));
    return result;
}

Statement::Node Parser::execute() {
    if (!accept(u"exec")) expect(u"execute");
    if (atSymbol(u"(")) {
        Execute result;
        expectSymbol(u"(");
        result.text = value();
        expectSymbol(u")");
        return result;
    }
    QString variable;
    if (current().kind == TokenKind::Variable && ahead().isSymbol(u"=")) {
        variable = current().text.toString().toLower();
        m_at += 2;
    }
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
