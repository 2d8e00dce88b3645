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
    // Built once, on first use. The words must be in lower case, as isReserved lowers what it
    // looks up. A word added here can no longer be a plain name where takeName reads it, only a
    // bracketed one.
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

bool isReserved(QStringView word) {
    return reservedWords().contains(word.toString().toLower());
}

// Counts raw characters up to the first wildcard: "abc%" has 3 and is a ShortPrefix, "abcd%" is a
// LongPrefix, "%abc" and an empty pattern are NoPrefix. A pattern without wildcards counts in
// full.
Pin::Kind prefixOf(const Literal& pattern) {
    constexpr qsizetype few = 3;  // as many as a group of accounts has: too many lines begin with them
    qsizetype letters = 0;
    while (letters < pattern.raw.size() && !QStringView(u"%_[").contains(pattern.raw[letters])) ++letters;
    return letters == 0 ? Pin::NoPrefix : letters <= few ? Pin::ShortPrefix : Pin::LongPrefix;
}

// For 12.50 the point is at 2, which gives 5 - 2 - 1 = 2 decimals; 12 and "12." have 0.
int decimalsOf(const Literal& number) {
    if (number.raw.contains(u'e', Qt::CaseInsensitive)) return -1;
    const qsizetype point = number.raw.indexOf(u'.');
    return point < 0 ? 0 : int(number.raw.size() - point - 1);
}

// 2147483647 still fits, 2147483648 doesn't. The lexer keeps Integer literals to 18 digits, so
// toLongLong can't overflow for them.
Pin::Kind sizeOf(const Literal& whole) {
    return whole.raw.toLongLong() <= std::numeric_limits<qint32>::max() ? Pin::FitsInt : Pin::ExceedsInt;
}

void addPin(std::vector<Pin>& pins, Pin pin) {
    if (std::ranges::find(pins, pin) == pins.end()) pins.push_back(std::move(pin));
}

// Tests the literal with the same number in another text. The index is only right when that text
// has the same skeleton as the one the pin was made for.
bool Pin::holds(const Literals& literals) const {
    if (kind == FitsInt || kind == ExceedsInt) return sizeOf(literals[literal]) == kind;
    const Literal& now = literals[literal];
    // The pinned value has its doubled quotes undone, so raw can be compared directly only when it
    // has none.
    if (kind == Value) return now.doubled ? now.value() == value : now.raw == value;
    // Here value holds a count: a pin of "2" made for 12.50 holds for 3.75 but not for 3.7.
    if (kind == Decimals) return decimalsOf(now) == value.toInt();
    // Only the three prefix kinds get here; a new kind needs its own test above.
    return prefixOf(now) == kind;
}

// 400 levels pass and the next one fails. The count is taken back by hand, because the destructor
// doesn't run when the constructor throws.
Depth::Depth(Parser& parser) : m_parser(parser) {
    if (++parser.m_depth > deepestNesting) {
        --parser.m_depth;
        parser.fail(QStringLiteral("The statement is nested too deeply"));
    }
}

// tokensOf fills m_literals while m_tokens is initialized, so the class must declare m_literals
// before m_tokens. The tokens are views into the text, which the caller has to keep alive.
Parser::Parser(QStringView text) : m_text(text), m_tokens(tokensOf(text, m_literals)) {}

Program Parser::parse() {
    Program program;
    for (;;) {
        // block() stops on a "go" or the end without passing it. An empty text gives one empty
        // batch, and a "go" at the very end adds another.
        program.batches.push_back(block());
        if (current().kind == TokenKind::End) break;
        ++m_at;  // go
        if (current().kind == TokenKind::Number) unsupported(QStringLiteral("GO with a count"));
    }
    // Moves the pins out, so a parser is good for one parse.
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

QString Parser::currentText() const {
    const Token& token = current();
    if (token.kind == TokenKind::End) return QStringLiteral("the end");
    // Taken from the batch and not from token.text, so that quotes and brackets show in the
    // message as written.
    return m_text.mid(token.start, std::min(40, token.end - token.start)).toString();
}

void Parser::fail(const QString& message) const {
    // Reports the current token, so a caller must fail before it moves past the culprit.
    throw Error(ErrorKind::Syntax, QStringLiteral("%1 at \"%2\".").arg(message, currentText()), current().start);
}

void Parser::unsupported(const QString& what) const {
    throw Error(ErrorKind::Unsupported, QStringLiteral("%1 is not supported.").arg(what), current().start);
}

// Brackets lift the reservation: [order] is a name, order is not.
bool Parser::atName() const {
    if (current().kind == TokenKind::Quoted) return true;
    return current().kind == TokenKind::Name && !isReserved(current().text);
}

QString Parser::takeName(const char* what) {
    if (!atName()) fail(QStringLiteral("%1 is missing").arg(QString::fromUtf8(what)));
    return takeAnyWord();
}

// Unlike takeName this accepts reserved words too, for places where only a name can stand, such as
// behind a dot.
QString Parser::takeAnyWord() {
    if (current().kind != TokenKind::Name && current().kind != TokenKind::Quoted)
        fail(QStringLiteral("A name is missing"));
    return m_tokens[m_at++].name();
}

// For a literal that goes into the tree itself. varchar(10) and varchar(20) have equal skeletons,
// and the pin keeps a tree made for one from serving the other.
QString Parser::takePinned() {
    if (current().literal < 0) fail(QStringLiteral("A literal is missing"));
    const int literal = current().literal;
    const QString value = m_literals[literal].value();
    addPin(m_pins, {literal, value});
    ++m_at;
    return value;
}

// Expects to stand on the opening parenthesis; on any other token it passes just that one. For
// (a(b)) the depth goes 1, 2, 1, 0.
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
        // In a do-while, continue goes to the condition, so an option without a value still looks
        // for the comma.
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
    // Parts are taken from the back, so a single one is the name. db..t gives the parts db, empty
    // and t: the owner stays empty and the catalog is db.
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
        // Rebuilds the type in one spelling: Decimal( 10, 2 ) becomes decimal(10,2). The comma is
        // left out only right behind the parenthesis.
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
    // Remembered before semicolons are skipped, so a call without EXEC is recognized only as the
    // very first token. ENABLE and DISABLE open statements but aren't reserved, hence the look
    // ahead for TRIGGER.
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
    // Statements nest through body(), so the depth is counted here and given back on return or
    // throw.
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
    // Comes before the lookup by word, since a parenthesis is a symbol and has no entry there.
    if (atSymbol(u"(") && opensQuery()) {
        result.node = select();
        return result;
    }
    // An unknown word gives a null pointer. A bracketed word is never looked up, so [select]
    // starts no query.
    const Method method = current().kind == TokenKind::Name ? statements.value(word) : nullptr;
    if (!method) {
        // A reserved word without a method, such as MERGE, is reported as unsupported; everything
        // else is a syntax error.
        if (current().kind == TokenKind::Name && reservedWords().contains(word)) unsupported(word.toUpper());
        throw Error(ErrorKind::Syntax, QStringLiteral("\"%1\" starts no statement.").arg(currentText()),
                    current().start);
    }
    // The keyword is still the current token, which lets BREAK, CONTINUE and RETURN share one
    // method.
    result.node = (this->*method)();
    return result;
}

Block Parser::body() {
    while (acceptSymbol(u";")) {
    }
    Block result;
    Statement only = statement();
    // Unwraps a compound statement, so the caller gets a plain Block whether one statement or
    // several were written.
    if (auto* compound = std::get_if<Compound>(&only.node)) return std::move(compound->body);
    result.push_back(std::move(only));
    return result;
}

}  // namespace sqlserver
