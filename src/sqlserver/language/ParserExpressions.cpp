// Conditions and values, loosest operator first.
#include "sqlserver/language/Parser.h"

namespace sqlserver {

using namespace ast;

// Parses conditions and values by recursive descent, with one method per level of precedence.
// condition() calls conjunction(), negation() and predicate() for OR, AND, NOT and comparisons;
// predicate() calls value(), product() and sign() for arithmetic, down to primary(). There a
// parenthesis, a CASE or a function's arguments lead back up to the looser levels. Each method
// leaves m_at at the first token it can't use, so its caller can go on from there. Nodes own their
// operands, which are moved into arguments in the order they were read.
constexpr int longestChain = 900;  // SQLite takes expressions of a thousand levels, and every sign is one

// ---- Conditions

ExpressionPtr Parser::condition() {
    const Depth depth(*this);
    ExpressionPtr first = conjunction();
    if (!at(u"or")) return first;
    // A chain becomes one flat node: a OR b OR c has three arguments, so a long chain adds no
    // levels. A single operand is returned as it is, without a node around it.
    ExpressionPtr result = make(ExpressionKind::Or);
    result->arguments.push_back(std::move(first));
    while (accept(u"or")) result->arguments.push_back(conjunction());
    return result;
}

ExpressionPtr Parser::conjunction() {
    ExpressionPtr first = negation();
    if (!at(u"and")) return first;
    ExpressionPtr result = make(ExpressionKind::And);
    result->arguments.push_back(std::move(first));
    while (accept(u"and")) result->arguments.push_back(negation());
    return result;
}

// NOT binds more loosely than a comparison and tighter than AND: NOT a = 1 AND b = 2 negates just
// a = 1. NOT NOT a nests two nodes.
ExpressionPtr Parser::negation() {
    const Depth depth(*this);
    if (!at(u"not")) return predicate();
    ExpressionPtr result = make(ExpressionKind::Not);
    accept(u"not");
    result->arguments.push_back(negation());
    return result;
}

// Returns the operator at the current place in one of the six spellings in simple, or an empty
// string when there is none, which predicate() takes as a sign to try its other forms.
QString Parser::comparison() {
    static const QStringList simple = {QStringLiteral("="), QStringLiteral("<>"), QStringLiteral("<"),
                                       QStringLiteral(">"), QStringLiteral("<="), QStringLiteral(">=")};
    if (current().kind != TokenKind::Symbol) return {};
    QString symbol = current().text.toString();
    // "< >" and "> =" are one operator, too.
    if ((symbol == u"<" || symbol == u">" || symbol == u"!") && ahead().kind == TokenKind::Symbol &&
        (ahead().text == u"=" || ahead().text == u">" || (symbol == u"!" && ahead().text == u"<"))) {
        symbol += ahead().text;
        // Steps onto the second half; the step at the end then leaves the operator. So "< =" moves
        // m_at by two and "<=" by one.
        ++m_at;
    }
    // The other spellings are mapped to their equals, so a !< b arrives as a >= b and later code
    // needs no case for it.
    if (symbol == u"!=")
        symbol = QStringLiteral("<>");
    else if (symbol == u"!<")
        symbol = QStringLiteral(">=");
    else if (symbol == u"!>")
        symbol = QStringLiteral("<=");
    if (!simple.contains(symbol)) return {};
    ++m_at;
    return symbol;
}

ExpressionPtr Parser::predicate() {
    if (at(u"exists") && ahead().isSymbol(u"(")) {
        ExpressionPtr result = make(ExpressionKind::Exists);
        m_at += 2;
        result->query = query();
        expectSymbol(u")");
        return result;
    }
    ExpressionPtr left = value();
    // Kept because comparison() moves on: the node is to point at the operator, not at what
    // follows it.
    const int start = token();
    if (const QString symbol = comparison(); !symbol.isEmpty()) {
        ExpressionPtr result = make(ExpressionKind::Compare);
        result->token = start;
        result->name = symbol;
        const bool any = at(u"any") || at(u"some");
        if ((any || at(u"all")) && ahead().isSymbol(u"(")) {
            if (!any || symbol != u"=") unsupported(QStringLiteral("Comparing with %1").arg(currentText()));
            // x = ANY (SELECT …) means the same as x IN (SELECT …), so it takes that form, with x
            // as the one argument and the query beside it.
            result->kind = ExpressionKind::In;
            m_at += 2;
            result->query = query();
            expectSymbol(u")");
            result->arguments.push_back(std::move(left));
            return result;
        }
        result->arguments.push_back(std::move(left));
        result->arguments.push_back(value());
        return result;
    }
    if (at(u"is")) {
        ExpressionPtr result = make(ExpressionKind::IsNull);
        accept(u"is");
        result->negated = accept(u"not");
        expect(u"null");
        result->arguments.push_back(std::move(left));
        return result;
    }
    // NOT is taken here just when LIKE, IN or BETWEEN follows; otherwise it stays unread for the
    // caller.
    const bool negated = at(u"not") && (ahead().is(u"like") || ahead().is(u"in") || ahead().is(u"between"));
    if (negated) accept(u"not");
    // Starts as Like and is given another kind below for BETWEEN and IN; if none of the three
    // follows, it is thrown away.
    ExpressionPtr result = make(ExpressionKind::Like);
    result->negated = negated;
    if (accept(u"like")) {
        result->arguments.push_back(std::move(left));
        result->arguments.push_back(value());
        if (accept(u"escape")) result->arguments.push_back(value());
        return result;
    }
    if (accept(u"between")) {
        result->kind = ExpressionKind::Between;
        result->arguments.push_back(std::move(left));
        result->arguments.push_back(value());
        // value() never consumes AND, so in x BETWEEN 1 AND 5 AND y = 2 the first AND is found
        // here and the second is left to conjunction().
        expect(u"and");
        result->arguments.push_back(value());
        return result;
    }
    if (accept(u"in")) {
        result->arguments.push_back(std::move(left));
        listOrQuery(*result);
        return result;
    }
    // A bare value is passed through. primary() relies on this for (1 + 2), and call() for plain
    // arguments, as both ask for a condition.
    return left;
}

// Completes an IN whose tested value the caller has already put first in arguments. The result has
// either a query or the listed values behind that first one.
void Parser::listOrQuery(Expression& in) {
    in.kind = ExpressionKind::In;
    if (!atSymbol(u"(")) fail(QStringLiteral("After IN a list in parentheses must follow"));
    if (ahead().is(u"select") || ahead().isSymbol(u"(") || ahead().is(u"with")) {
        // A second parenthesis may open a query or just a value, as in ((1), 2), so the place is
        // kept and the list is read from the start if the query doesn't fill the parentheses.
        const size_t opening = m_at;
        ++m_at;
        if (opensQuery() || at(u"with")) {
            in.query = query();
            if (acceptSymbol(u")")) return;
            in.query.reset();  // ((select …), 5): a list after all
        }
        m_at = opening;
    }
    expectSymbol(u"(");
    do in.arguments.push_back(value());
    while (acceptSymbol(u","));
    expectSymbol(u")");
}

// ---- Values

ExpressionPtr Parser::value() {
    const Depth depth(*this);
    ExpressionPtr left = product();
    for (int terms = 1; atSymbol(u"+") || atSymbol(u"-") || atSymbol(u"&") || atSymbol(u"|") || atSymbol(u"^");
         ++terms) {
        // Each operator puts the chain so far one level deeper. terms counts the operands already
        // read, so 900 operands pass and the operator before the 901st fails.
        if (terms == longestChain) fail(QStringLiteral("The statement computes with too many values"));
        ExpressionPtr result = make(ExpressionKind::Arithmetic);
        result->name = current().text.toString();
        ++m_at;
        result->arguments.push_back(std::move(left));
        result->arguments.push_back(product());
        left = std::move(result);
    }
    return left;
}

ExpressionPtr Parser::product() {
    ExpressionPtr left = sign();
    for (int factors = 1; atSymbol(u"*") || atSymbol(u"/") || atSymbol(u"%"); ++factors) {
        // Counts its own chain, apart from the one in value().
        if (factors == longestChain) fail(QStringLiteral("The statement computes with too many values"));
        ExpressionPtr result = make(ExpressionKind::Arithmetic);
        result->name = current().text.toString();
        ++m_at;
        result->arguments.push_back(std::move(left));
        result->arguments.push_back(sign());
        left = std::move(result);
    }
    return left;
}

ExpressionPtr Parser::sign() {
    if (atSymbol(u"-") || atSymbol(u"+") || atSymbol(u"~")) {
        // Just this branch calls itself directly: - -5 becomes two Sign nodes around the literal
        // 5.
        const Depth depth(*this);
        ExpressionPtr result = make(ExpressionKind::Sign);
        result->name = current().text.toString();
        ++m_at;
        result->arguments.push_back(sign());
        return result;
    }
    ExpressionPtr result = primary();
    while (accept(u"collate")) {  // the server has a single collation, which ignores case
        const QString name = takeName("a collation");
        // Latin1_General_CI_AS passes and leaves no node behind. Latin1_General_CS_AS and
        // Latin1_General_BIN would compare by case, which a single collation can't do.
        if (name.contains(u"_CS", Qt::CaseInsensitive) || name.contains(u"_BIN", Qt::CaseInsensitive))
            unsupported(QStringLiteral("COLLATE %1").arg(name));
    }
    return result;
}

ExpressionPtr Parser::primary() {
    const Token& first = current();
    // Starts as a literal; the other cases change its kind or return a different node.
    ExpressionPtr result = make(ExpressionKind::Literal);
    switch (first.kind) {
        case TokenKind::Text:
        case TokenKind::Number:
            result->literal = first.literal;
            ++m_at;
            return result;
        case TokenKind::Variable:
            result->kind = ExpressionKind::Variable;
            result->name = first.text.toString().toLower();
            ++m_at;
            return result;
        case TokenKind::Symbol:
            if (first.text != u"(") break;
            if (opensQuery()) {
                result->kind = ExpressionKind::Subquery;
                expectSymbol(u"(");
                result->query = query();
            } else {
                expectSymbol(u"(");
                // A condition rather than a value, so that (a = 1 OR b = 2) is read as well as (1
                // + 2). The parentheses add no node, just a mark on the inner one.
                result = condition();
                result->parenthesised = true;
            }
            expectSymbol(u")");
            return result;
        case TokenKind::Quoted:
            return column();
        case TokenKind::Name: {
            if (at(u"null")) {
                ++m_at;
                result->kind = ExpressionKind::Null;
                return result;
            }
            if (at(u"case")) return caseExpression();
            if (ahead().isSymbol(u"(")) {
                // CAST, CONVERT and EXISTS look like calls, but hold a type or a query, so they
                // must be caught before call().
                if (at(u"cast") || at(u"try_cast")) return conversion(true);
                if (at(u"convert") || at(u"try_convert")) return conversion(false);
                // EXISTS and its parenthesis are both confirmed here, so predicate() takes its
                // first branch and doesn't come back through value().
                if (at(u"exists")) return predicate();
                return call(takeAnyWord().toLower());
            }
            if (at(u"current_timestamp")) {
                ++m_at;
                result->kind = ExpressionKind::Call;
                // Written without parentheses but equal to GETDATE(), so it becomes that call
                // without arguments.
                result->name = QStringLiteral("getdate");
                return result;
            }
            // A word that opens a clause stands here only by mistake, unless a point makes it a table.
            if (!atName() && !ahead().isSymbol(u".")) break;
            return column();
        }
        case TokenKind::End:
        case TokenKind::BatchEnd:
            break;
    }
    fail(QStringLiteral("A value is missing"));
}

ExpressionPtr Parser::column() {
    ExpressionPtr result = make(ExpressionKind::Column);
    // An omitted part is kept as an empty string, so the others hold their places: db..t.c gives
    // db, an empty part, t and c, which is just within the limit of four.
    result->path += takeAnyWord();
    while (acceptSymbol(u".")) result->path += atSymbol(u".") ? QString() : takeAnyWord();  // catalog..table
    if (result->path.size() > 4) fail(QStringLiteral("A name has at most four parts"));
    // The owner of a function is dropped: dbo.F(1) becomes a call of f, and the column node is
    // discarded.
    if (atSymbol(u"(")) return call(result->path.last().toLower());  // dbo.function(…)
    return result;
}

ExpressionPtr Parser::call(const QString& name) {
    const Depth depth(*this);
    ExpressionPtr result = make(ExpressionKind::Call);
    // The name is already consumed by the caller, so its token is the one before the parenthesis.
    result->token = std::max(0, token() - 1);
    result->name = name;
    expectSymbol(u"(");
    result->distinct = accept(u"distinct");
    // ALL is the default and leaves no trace.
    if (!result->distinct) accept(u"all");
    if (atSymbol(u"*")) {
        result->arguments.push_back(make(ExpressionKind::Star));
        ++m_at;
    } else if (!atSymbol(u")")) {
        do result->arguments.push_back(condition());  // IIF takes a condition
        while (acceptSymbol(u","));
    }
    expectSymbol(u")");
    if (!at(u"over") || !ahead().isSymbol(u"(")) return result;
    ExpressionPtr window = make(ExpressionKind::Window);
    m_at += 2;
    // The window wraps the call: ROW_NUMBER() OVER (PARTITION BY a, b ORDER BY c) has the call, a
    // and b as arguments, and c in order.
    window->arguments.push_back(std::move(result));
    if (accept(u"partition")) {
        expect(u"by");
        do window->arguments.push_back(value());
        while (acceptSymbol(u","));
    }
    if (at(u"order")) window->order = orderTerms();
    // Anything left before the closing parenthesis, such as ROWS BETWEEN, would change the result
    // and can't be dropped in silence.
    if (!atSymbol(u")")) unsupported(QStringLiteral("A frame of a window"));
    expectSymbol(u")");
    return window;
}

ExpressionPtr Parser::caseExpression() {
    const Depth depth(*this);
    ExpressionPtr result = make(ExpressionKind::Case);
    expect(u"case");
    if (!at(u"when")) result->subject = value();
    if (!at(u"when")) fail(QStringLiteral("WHEN is missing"));
    while (accept(u"when")) {
        // Tests and results alternate: CASE x WHEN 1 THEN 'a' WHEN 2 THEN 'b' END gives 1, 'a', 2,
        // 'b'. With a subject each test is a value to compare with it, without one a condition.
        result->arguments.push_back(result->subject ? value() : condition());
        expect(u"then");
        result->arguments.push_back(value());
    }
    // Without ELSE, otherwise stays unset.
    if (accept(u"else")) result->otherwise = value();
    expect(u"end");
    return result;
}

ExpressionPtr Parser::conversion(bool cast) {
    const Depth depth(*this);
    ExpressionPtr result = make(ExpressionKind::Cast);
    // Must come before the step below, while the name of the function is still the current token.
    if (current().text.startsWith(u"try_", Qt::CaseInsensitive)) unsupported(currentText());
    // Skips the name and the parenthesis, both already checked by primary().
    m_at += 2;
    if (cast) {
        result->arguments.push_back(value());
        expect(u"as");
        result->type = typeName();
    } else {
        result->type = typeName();
        expectSymbol(u",");
        result->arguments.push_back(value());
        // CAST(x AS int) and CONVERT(int, x) give the same node. A third operand of CONVERT, the
        // style, becomes the second argument.
        if (acceptSymbol(u",")) result->arguments.push_back(value());
    }
    expectSymbol(u")");
    return result;
}

}  // namespace sqlserver
