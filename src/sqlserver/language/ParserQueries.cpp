// SELECT and expressions.
#include "sqlserver/language/Parser.h"

namespace sqlserver {

using namespace ast;

// The node takes its token at the moment of the call, so callers make it while the token it
// belongs to is still current, before they move m_at on.
ExpressionPtr Parser::make(ExpressionKind kind) const {
    auto expression = std::make_unique<Expression>();
    expression->kind = kind;
    expression->token = token();
    return expression;
}

// ---- Queries

// "((select …) union …" does, "((select …) < 5 and …" opens a condition.
bool Parser::opensQuery() const {
    // Only looks ahead; m_at stays where it is. All opening brackets are skipped to find the first
    // word behind them.
    size_t i = m_at;
    while (m_tokens[i].isSymbol(u"(")) ++i;
    // A bare WITH does not count, since it may open a table hint; it needs at least one bracket
    // before it. Callers that also accept a bare WITH test for it themselves, as insert() does.
    const bool isQuery = m_tokens[i].is(u"select") || (i > m_at && m_tokens[i].is(u"with"));
    // With no bracket or just one the answer is settled. From two on, the outer bracket may
    // enclose either a query or a condition that starts with a subquery.
    if (!isQuery || i < m_at + 2) return isQuery;

    // Finds the partner of the second bracket; what follows it decides. In "((select 1) < 5" the
    // scan starts at index 1, depth falls to 0 at the first ")", and the next token "<" means a
    // condition.
    size_t end = m_at + 1;
    for (int depth = 0; m_tokens[end].kind != TokenKind::End; ++end) {
        if (m_tokens[end].isSymbol(u"(")) ++depth;
        if (m_tokens[end].isSymbol(u")") && --depth == 0) break;
    }
    // An unclosed bracket counts as a query. Returning here also keeps end + 1 from reading past
    // the End token.
    if (m_tokens[end].kind == TokenKind::End) return true;
    const Token& next = m_tokens[end + 1];
    return next.isSymbol(u")") || next.is(u"union") || next.is(u"except") || next.is(u"intersect") ||
           next.is(u"order") || next.is(u"offset");
}

// Reads optional common tables, then one or more parts joined by set operators. ORDER BY and
// OFFSET are read after the last part, so they belong to the whole result and not to the last
// SELECT.
QueryPtr Parser::query() {
    const Depth depth(*this);
    auto result = std::make_unique<Query>();
    result->token = token();
    if (accept(u"with")) {
        do {
            CommonTable table;
            table.name = takeName("the name of a common table");
            if (atSymbol(u"(")) table.columns = nameList();
            expect(u"as");
            expectSymbol(u"(");
            table.query = query();
            expectSymbol(u")");
            result->with.push_back(std::move(table));
        } while (acceptSymbol(u","));
    }
    // Parts and operators stay flat in written order: operators[i] stands between parts[i] and
    // parts[i + 1]. Only brackets nest, through a part whose `nested` is set.
    for (;;) {
        if (acceptSymbol(u"(")) {
            Selection part;
            part.nested = query();
            expectSymbol(u")");
            result->parts.push_back(std::move(part));
        } else {
            result->parts.push_back(selection());
        }
        if (accept(u"union"))
            result->operators += accept(u"all") ? QStringLiteral("UNION ALL") : QStringLiteral("UNION");
        else if (accept(u"except"))
            result->operators += QStringLiteral("EXCEPT");
        else if (accept(u"intersect"))
            result->operators += QStringLiteral("INTERSECT");
        else
            break;
    }
    if (at(u"order") && ahead().is(u"by")) result->orderBy = orderTerms();
    if (accept(u"offset")) {
        result->offset = value();
        if (!accept(u"rows")) expect(u"row");
        // FETCH is looked for only after an OFFSET. ROW and ROWS, like FIRST and NEXT, are
        // interchangeable.
        if (accept(u"fetch")) {
            if (!accept(u"next")) expect(u"first");
            result->fetch = value();
            if (!accept(u"rows")) expect(u"row");
            expect(u"only");
        }
    }
    if (at(u"for") && (ahead().is(u"xml") || ahead().is(u"json"))) unsupported(QStringLiteral("FOR XML"));
    return result;
}

Selection Parser::selection() {
    Selection result;
    expect(u"select");
    if (accept(u"distinct"))
        result.distinct = true;
    else
        accept(u"all");
    // TOP may also be a column: "select top, a", "select top.a" and "select top from t" leave the
    // word for selectItem().
    if (at(u"top") && !ahead().isSymbol(u",") && !ahead().isSymbol(u".") && !ahead().is(u"from")) {
        accept(u"top");
        if (acceptSymbol(u"(")) {
            result.top = value();
            expectSymbol(u")");
        } else {
            // Without brackets only a primary is read. A full value() would take the star in "top
            // 10 * from t" for a multiplication.
            result.top = primary();
        }
        result.topPercent = accept(u"percent");
        if (at(u"with") && ahead().is(u"ties")) unsupported(QStringLiteral("TOP … WITH TIES"));
    }
    do result.items.push_back(selectItem());
    while (acceptSymbol(u","));
    if (accept(u"into")) result.into = objectName();
    if (accept(u"from")) result.from = tableSources();
    if (accept(u"where")) result.where = condition();
    if (at(u"group") && ahead().is(u"by")) {
        accept(u"group");
        accept(u"by");
        do result.groupBy.push_back(value());
        while (acceptSymbol(u","));
    }
    if (accept(u"having")) result.having = condition();
    return result;
}

// The special forms come first and are recognised by lookahead, before value() consumes anything.
// Otherwise "total = a + b" would be read as an expression that starts with the column total, and
// the alias would be lost.
SelectItem Parser::selectItem() {
    SelectItem item;
    item.token = token();
    if (acceptSymbol(u"*")) return item;
    if (current().kind == TokenKind::Variable && ahead().isSymbol(u"=")) {
        item.variable = current().text.toString();
        m_at += 2;
        item.expression = value();
        return item;
    }
    const bool named = current().kind == TokenKind::Quoted || atName() || current().kind == TokenKind::Text;
    if (named && ahead().isSymbol(u"=")) {  // alias = expression
        item.alias = current().kind == TokenKind::Text ? takePinned() : takeAnyWord();
        expectSymbol(u"=");
        item.expression = value();
        return item;
    }
    // t.* and catalog.dbo.t.*
    size_t end = m_at;
    // Runs over names and dots to see whether a star ends them. For "dbo.t.*" `end` stops at index
    // 4, the star; index 3 is a dot, so index 2, "t", is the table. In "t * 2" no dot precedes the
    // star, so it stays a multiplication.
    while (m_tokens[end].kind == TokenKind::Name || m_tokens[end].kind == TokenKind::Quoted ||
           m_tokens[end].isSymbol(u"."))
        ++end;
    if (end > m_at + 1 && m_tokens[end].isSymbol(u"*") && m_tokens[end - 1].isSymbol(u".")) {
        item.starTable = m_tokens[end - 2].name();
        m_at = end + 1;
        return item;
    }
    item.expression = value();
    item.alias = alias(true);
    return item;
}

// After AS a name is required; without it an alias is taken only if atName() agrees, and the
// result is empty if there is none. `textToo` also admits a quoted text as the alias, which select
// items allow and table sources do not.
QString Parser::alias(bool textToo) {
    if (accept(u"as")) {
        if (textToo && current().kind == TokenKind::Text) return takePinned();
        return takeAnyWord();
    }
    if (textToo && current().kind == TokenKind::Text) return takePinned();
    return atName() ? takeAnyWord() : QString();
}

std::vector<OrderTerm> Parser::orderTerms() {
    expect(u"order");
    expect(u"by");
    std::vector<OrderTerm> terms;
    do {
        OrderTerm term;
        term.expression = value();
        term.descending = accept(u"desc");
        if (!term.descending) accept(u"asc");
        terms.push_back(std::move(term));
    } while (acceptSymbol(u","));
    return terms;
}

// Each comma starts a new entry. Joins fold to the left: "a join b on … join c on …" becomes a
// join whose left side is the join of a and b.
std::vector<TableSource> Parser::tableSources() {
    std::vector<TableSource> sources;
    do {
        TableSource source = tableSource();
        while (!joinKind().isEmpty()) source = joinOnto(std::move(source));
        sources.push_back(std::move(source));
    } while (acceptSymbol(u","));
    return sources;
}

// Reads one source without the joins that follow it; tableSources() and joinOnto() attach those.
// Joins inside brackets are folded here, since the bracket closes them off.
TableSource Parser::tableSource() {
    const Depth depth(*this);
    TableSource source;
    source.token = token();
    // Must be tested before the branch below, which takes whatever bracket is left for a derived
    // table.
    if (atSymbol(u"(") && !opensQuery()) {  // (a join b on …)
        expectSymbol(u"(");
        source = tableSource();
        while (!joinKind().isEmpty()) source = joinOnto(std::move(source));
        expectSymbol(u")");
        return source;
    }
    if (acceptSymbol(u"(")) {
        source.kind = TableSource::Derived;
        source.query = query();
        expectSymbol(u")");
        source.alias = alias(false);
        if (atSymbol(u"(")) source.columnAliases = nameList();
        return source;
    }
    if (current().kind == TokenKind::Variable) {
        source.name.token = token();
        source.name.name = current().text.toString();
        ++m_at;
    } else {
        source.name = objectName();
        // A bracket straight after the name is either an old style hint such as "t (nolock)" or
        // the arguments of a table function.
        if (atSymbol(u"(") && !ahead().is(u"nolock") && !ahead().is(u"index") && !ahead().is(u"readpast"))
            unsupported(QStringLiteral("The function %1 as a table").arg(source.name.name));
    }
    // Hints may stand on either side of the alias: "t with (nolock) a" and "t a with (nolock)".
    tableHints();
    source.alias = alias(false);
    tableHints();
    return source;
}

// Locks are SQLite's, so hints about them change no result.
void Parser::tableHints() {
    // The bracket is required because a WITH without one may open a query: in "insert into t with
    // x as (…) select …" the word has to stay for query().
    if (at(u"with") && ahead().isSymbol(u"(")) {
        ++m_at;
        skipParentheses();
    } else if (atSymbol(u"(") && (ahead().is(u"nolock") || ahead().is(u"readpast"))) {
        skipParentheses();
    }
}

// Only looks: the result is empty if no join starts here, which is what ends the loops of the
// callers. joinOnto() consumes the words.
QString Parser::joinKind() {
    static const std::pair<QStringView, QString> kinds[] = {
        {u"join", QStringLiteral("INNER JOIN")}, {u"inner", QStringLiteral("INNER JOIN")},
        {u"left", QStringLiteral("LEFT JOIN")},  {u"right", QStringLiteral("RIGHT JOIN")},
        {u"full", QStringLiteral("FULL JOIN")},  {u"cross", QStringLiteral("CROSS JOIN")},
    };
    for (const auto& [word, kind] : kinds)
        if (at(word)) return kind;
    return {};
}

TableSource Parser::joinOnto(TableSource left) {
    const Depth depth(*this);
    TableSource result;
    result.kind = TableSource::Join;
    result.token = token();
    result.join = joinKind();
    if (!accept(u"join")) {
        // Steps over INNER, LEFT, RIGHT, FULL or CROSS; a plain JOIN was consumed by the condition
        // above.
        ++m_at;
        accept(u"outer");
        if (at(u"apply")) unsupported(QStringLiteral("APPLY"));
        expect(u"join");
    }
    TableSource right = tableSource();
    // An ON belongs to the nearest open join. In "a join b join c on x on y" no ON follows b, so b
    // and c are joined on x first, and y joins a to that result. CROSS JOIN has no ON and takes
    // just the one source.
    if (result.join != QStringLiteral("CROSS JOIN")) {
        while (!at(u"on") && !joinKind().isEmpty()) right = joinOnto(std::move(right));
        expect(u"on");
        result.on = condition();
    }
    result.left = std::make_unique<TableSource>(std::move(left));
    result.right = std::make_unique<TableSource>(std::move(right));
    return result;
}

}  // namespace sqlserver
