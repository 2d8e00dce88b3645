// Functions. Most are one row of the table in Functions.h; here are those whose text differs.
#include "sqlserver/Server.h"
#include "sqlserver/language/Translator.h"

#include <QScopedValueRollback>

namespace sqlserver {

using namespace ast;

namespace {

// Functions that answer from what the batch did: their values are kept like variables.
const QHash<QString, QString>& stateFunctions() {
    // The lookup is exact, so function names must arrive in lower case, like these keys. Each
    // value must be a variable the environment knows, or variable() reports it as undeclared.
    static const QHash<QString, QString> functions = {
        {QStringLiteral("scope_identity"), QStringLiteral("@@scope_identity")},
        {QStringLiteral("error_message"), QStringLiteral("@@error_message")},
        {QStringLiteral("error_number"), QStringLiteral("@@error_number")},
        {QStringLiteral("error_line"), QStringLiteral("@@error_line")},
        {QStringLiteral("error_severity"), QStringLiteral("@@error_severity")},
        {QStringLiteral("error_state"), QStringLiteral("@@error_state")},
    };
    return functions;
}

}  // namespace

// Chooses the way a function is written. State functions become variables; then the name and the
// number of arguments are checked; then special forms, aggregates and functions with a date part
// go to their own methods. What remains is written as a call of an SQL function with the same
// name. The order matters, since later steps rely on earlier ones having returned.
Translator::Operand Translator::call(const Expression& expression) {
    using Method = Operand (Translator::*)(const Expression&);
    static const QHash<QString, Method> special = {
        {QStringLiteral("isnull"), &Translator::firstOf},
        {QStringLiteral("coalesce"), &Translator::firstOf},
        {QStringLiteral("nullif"), &Translator::nullIf},
        {QStringLiteral("iif"), &Translator::conditional},
    };
    const FunctionInfo* function = findFunction(expression.name);
    const int count = int(expression.arguments.size());
    if (const auto state = stateFunctions().constFind(expression.name); state != stateFunctions().constEnd()) {
        // A made-up variable node takes the usual path, so type and binding are settled in one
        // place. The token is kept so that an error points at the call.
        Expression value;
        value.kind = ExpressionKind::Variable;
        value.name = *state;
        value.token = expression.token;
        return variable(value);
    }
    // Special forms need no row in the table, so function may still be null after this test.
    if (!function && !special.contains(expression.name))
        fail(ErrorKind::Unsupported, QStringLiteral("There is no function %1.").arg(expression.name), expression.token);
    // A negative maximum means there is no upper limit.
    if (function && (count < function->minArguments || (function->maxArguments >= 0 && count > function->maxArguments)))
        fail(ErrorKind::Syntax,
             QStringLiteral("The function %1 can't take %2 arguments.").arg(expression.name).arg(count),
             expression.token);
    // value() gives a null pointer for a name that isn't special. Past this line function can't be
    // null, because a name without a row was either rejected above or is handled here.
    if (const Method method = special.value(expression.name)) return (this->*method)(expression);
    if (function->aggregate) return aggregate(expression, *function);
    // With more than one argument these functions take a bare word like day first, which operand()
    // would look up as a column. A single argument is an ordinary value.
    if (expression.name.startsWith(u"date") && count > 1) return datePart(expression, *function);

    std::vector<QString> arguments;
    Type first = Type::Integer;
    QString declared;
    const bool keepsType = function->returns == Returns::LikeFirstArgument;
    // The schema goes in front as an extra argument that the query didn't write, so it isn't part
    // of count.
    if (function->needsCatalog)
        arguments.push_back(sqlserver::literal(m_environment.engine.schemaOf(m_environment.catalog)));
    for (int i = 0; i < count; ++i) {
        const Operand argument = operand(*expression.arguments[i]);
        // Text and NULL count as float here, since a function typed like its first argument
        // computes with numbers. The type matters only if keepsType is set.
        if (i == 0) first = argument.type == Type::Text || argument.typeless ? Type::Float : argument.type;
        if (i == 0 && (expression.name == u"abs" || expression.name == u"round"))
            declared = exactType(argument.declaredType);
        // CONCAT takes each argument as text. Elsewhere only a float in first place that also sets
        // the result type is forced to REAL, because SQLite may hold its 7.00 as the integer 7.
        if (expression.name == u"concat")
            arguments.push_back(converted(argument, Type::Text));
        else
            arguments.push_back(i == 0 && keepsType && argument.type == Type::Float ? real(argument) : text(argument));
    }
    // Indexed by Returns, so the order must match that enum. LikeFirstArgument has no entry and
    // must be caught by keepsType.
    static constexpr Type results[] = {Type::Text, Type::Integer, Type::Float, Type::Bit, Type::DateTime};
    const Type type = keepsType ? first : results[int(function->returns)];
    return {.sql = QStringLiteral("\"%1\"(%2)").arg(expression.name, joined(arguments, QStringLiteral(","))),
            .type = type,
            .declaredType = declared};
}

// Writes an aggregate and decides which selection it belongs to. With OVER it doesn't group;
// without, it marks its owner, and checkGroups() then demands that the other columns be grouped.
Translator::Operand Translator::aggregate(const Expression& expression, const FunctionInfo& function) {
    if (!m_scope)
        fail(ErrorKind::Syntax, QStringLiteral("%1 needs rows.").arg(expression.name.toUpper()), expression.token);
    // The flag is read and cleared in one step, so an aggregate nested in the argument is not
    // taken for a windowed one.
    const bool groups = !std::exchange(m_windowed, false);
    // While this is set, noteColumn() accepts columns that aren't grouped. A windowed aggregate
    // leaves it as it was, so its columns must still be grouped; the old value returns on every
    // exit, even after an error.
    const QScopedValueRollback inside(m_scope->inAggregate, m_scope->inAggregate || groups);
    const bool counts = expression.name == u"count" || expression.name == u"count_big";
    if (expression.arguments.empty())
        fail(ErrorKind::Syntax, QStringLiteral("%1 of what?").arg(expression.name), expression.token);
    // Marks the column counter before the argument is translated. Any scope whose lastRead is
    // higher afterwards was read by this argument.
    const int before = m_columnsRead;
    const Operand argument = operand(*expression.arguments[0]);
    // A strict engine refuses an argument that reads an outer column and makes at least two reads
    // in all. With before at 4, one outer column brings the counter to 5 and passes; a second read
    // makes it 6 and fails.
    for (const Scope* outer = m_scope->outer; outer && m_environment.engine.isStrict(); outer = outer->outer)
        if (outer->lastRead > before && m_columnsRead > before + 1)
            fail(ErrorKind::Syntax,
                 QStringLiteral("%1 reads a column of an outer query beside others.").arg(expression.name.toUpper()),
                 expression.token);
    Scope* owner = m_scope;  // the innermost selection whose columns it reads
    while (owner && owner->lastRead <= before) owner = owner->outer;
    // COUNT(*) reads no column and finds no owner, so it belongs to the current selection, as does
    // every windowed aggregate.
    if (!owner || !groups) owner = m_scope;
    owner->aggregates = owner->aggregates || groups;
    // Every selection between this place and the owner is told that it contains a sum computed
    // further out.
    for (Scope* scope = m_scope; scope != owner; scope = scope->outer) scope->readsOuterSum = true;
    const bool picks = expression.name == u"min" || expression.name == u"max";
    const bool averagesFloats = expression.name == u"avg" && argument.type == Type::Float;
    const QString inner = (expression.distinct ? QStringLiteral("DISTINCT ") : QString()) +
                          (averagesFloats ? real(argument) : collated(argument));
    // MIN and MAX keep the type of their argument. The other aggregates count bits as integers and
    // text as floats, and a function declared to return an integer does so for any argument.
    Type type = argument.type;
    if (function.returns == Returns::Integer)
        type = Type::Integer;
    else if (!picks && type == Type::Bit)
        type = Type::Integer;
    else if (!picks && type == Type::Text)
        type = Type::Float;
    const QString sql = QStringLiteral("\"%1\"(%2)").arg(counts ? QStringLiteral("count") : expression.name, inner);
    const QString exact = type == Type::DateTime ? argument.declaredType : exactType(argument.declaredType);
    // window() appends OVER directly to the returned text, so only an average without a window is
    // cut to money here.
    if (averagesFloats && groups && exact == u"money") return cutToMoney(sql);
    return {.sql = sql, .type = type, .declaredType = picks || expression.name == u"sum" ? exact : QString()};
}

Translator::Operand Translator::window(const Expression& expression) {
    static const QStringList ranking = {QStringLiteral("row_number"), QStringLiteral("rank"),
                                        QStringLiteral("dense_rank")};
    const Expression& inner = *expression.arguments[0];
    Operand result;
    if (ranking.contains(inner.name)) {
        result = {.sql = inner.name + QStringLiteral("()"), .type = Type::Integer};
    } else if (inner.name == u"lead" && inner.arguments.size() == 1) {
        // The operand is reused as the result, so lead keeps the type and declared type of its
        // value.
        result = operand(*inner.arguments[0]);
        result.sql = QStringLiteral("lead(%1)").arg(result.sql);
    } else {
        // Tells aggregate() that OVER follows. The block ends before the partition and order terms
        // are translated, so an aggregate among them groups as usual.
        const QScopedValueRollback windowed(m_windowed, true);
        result = call(inner);
    }
    // Text terms get the collation, so that partitions and order treat letters as comparisons
    // elsewhere do.
    std::vector<QString> parts, order;
    for (size_t i = 1; i < expression.arguments.size(); ++i)
        parts.push_back(collated(operand(*expression.arguments[i])));
    for (const OrderTerm& term : expression.order)
        order.push_back(collated(operand(*term.expression)) + (term.descending ? QStringLiteral(" DESC") : QString()));
    // Two terms give OVER (PARTITION BY a ORDER BY b DESC); without any, OVER () covers all rows.
    QString over;
    if (!parts.empty()) over += QStringLiteral("PARTITION BY ") + joined(parts, QStringLiteral(","));
    if (!order.empty()) over += QStringLiteral(" ORDER BY ") + joined(order, QStringLiteral(","));
    result.sql += QStringLiteral(" OVER (%1)").arg(over);
    return result;
}

// ISNULL has the type of its first argument: ISNULL(amount, '') is a number.
Translator::Operand Translator::firstOf(const Expression& expression) {
    std::vector<Operand> operands;
    for (const ExpressionPtr& argument : expression.arguments) operands.push_back(operand(*argument));
    // SQLite's coalesce also refuses fewer than two arguments, so the error is raised here with a
    // position.
    if (operands.size() < 2)
        fail(ErrorKind::Syntax, QStringLiteral("%1 needs two values.").arg(expression.name.toUpper()),
             expression.token);
    Operand result = unified(operands);
    // A bare NULL in first place has no type to give, so the common type stays.
    if (expression.name == u"isnull" && !operands[0].typeless) {
        result.type = operands[0].type;
        result.declaredType = operands[0].declaredType;
        // The replacement is fitted to the exact type as in an assignment, so it gets that type's
        // scale. Marking it as float keeps it from being treated as text afterwards.
        if (!exactType(result.declaredType).isEmpty())
            operands[1] = {.sql = assignExpression(text(operands[1]), *parseType(result.declaredType)),
                           .type = Type::Float};
    }
    std::vector<QString> texts;
    for (const Operand& each : operands) texts.push_back(converted(each, result.type));
    result.sql = QStringLiteral("coalesce(%1)").arg(joined(texts, QStringLiteral(",")));
    return result;
}

Translator::Operand Translator::nullIf(const Expression& expression) {
    const Operand value = operand(*expression.arguments[0]);
    const Operand other = operand(*expression.arguments[1]);
    const QString sql = text(value);
    // Equality comes from compare(), as in CASE x WHEN y, so both follow the same rules for mixed
    // types. The result takes its type from the first value alone.
    return {
        .sql =
            QStringLiteral("CASE WHEN %1 THEN NULL ELSE %2 END").arg(compare(QStringLiteral("="), value, other), sql),
        .type = value.type,
        .typeless = value.typeless,
        .declaredType = value.declaredType};
}

Translator::Operand Translator::conditional(const Expression& expression) {
    if (expression.arguments.size() != 3)
        fail(ErrorKind::Syntax, QStringLiteral("IIF needs a condition and two values."), expression.token);
    // The first argument is a condition and goes through truth(), since operand() rejects
    // comparisons.
    const QString condition = truth(*expression.arguments[0]);
    std::vector<Operand> operands;
    operands.push_back(operand(*expression.arguments[1]));
    operands.push_back(operand(*expression.arguments[2]));
    Operand result = unified(operands);
    result.sql = QStringLiteral("CASE WHEN %1 THEN %2 ELSE %3 END")
                     .arg(condition, converted(operands[0], result.type), converted(operands[1], result.type));
    return result;
}

// DATEDIFF(day, a, b): the part is a bare word.
Translator::Operand Translator::datePart(const Expression& expression, const FunctionInfo& function) {
    // The parser delivers the bare word as a column with a one-part path. It is never looked up,
    // only passed on as a lower-case string, so DAY becomes 'day'.
    const Expression& part = *expression.arguments[0];
    if (part.kind != ExpressionKind::Column || part.path.size() != 1)
        fail(ErrorKind::Syntax, QStringLiteral("%1 needs a part of a date, like day.").arg(expression.name.toUpper()),
             expression.token);
    std::vector<QString> arguments{sqlserver::literal(part.path.first().toLower())};
    // Starts at 1 because the part is already in the list.
    for (size_t i = 1; i < expression.arguments.size(); ++i)
        arguments.push_back(text(operand(*expression.arguments[i])));
    static constexpr Type results[] = {Type::Text, Type::Integer, Type::Float, Type::Bit, Type::DateTime};
    return {.sql = QStringLiteral("\"%1\"(%2)").arg(expression.name, joined(arguments, QStringLiteral(","))),
            .type = results[int(function.returns)]};
}

}  // namespace sqlserver
