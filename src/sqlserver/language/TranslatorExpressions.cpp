// Translates values: constants, columns and functions, each with its type.
#include "sqlserver/Server.h"
#include "sqlserver/engine/SqliteError.h"
#include "sqlserver/language/Translator.h"

namespace sqlserver {

using namespace ast;

// Turns one value of the syntax tree into an Operand: SQL text for SQLite, or a constant not yet
// written, together with its type. Each value enters through operand(), which picks the path for
// sorted or grouped selections; both paths reach ofKind(), which hands the node to the method for
// its kind, and those call operand() again for nested values. A constant stays a Binding until
// text() asks for it, so a caller can still flip its sign or choose the form it is bound in.
// Parameter numbers come from positions in m_bindings, so entries must keep their places.
Translator::Operand Translator::operand(const Expression& expression) {
    return m_accumulating && m_scope->sortedValues ? sortedOperand(expression) : groupedOperand(expression);
}

Translator::Operand Translator::ofKind(const Expression& expression) {
    switch (expression.kind) {
        case ExpressionKind::Literal:
            return literal(expression);
        case ExpressionKind::Null:
            // Typeless lets NULL fit beside any type: converted() passes it on unchanged and
            // collated() adds no collation.
            return {.sql = QStringLiteral("NULL"), .typeless = true};
        case ExpressionKind::Variable:
            return variable(expression);
        case ExpressionKind::Column:
            return column(expression);
        case ExpressionKind::Star:
            return {.sql = QStringLiteral("*"), .type = Type::Integer};
        case ExpressionKind::Call:
            return call(expression);
        case ExpressionKind::Window:
            return window(expression);
        case ExpressionKind::Cast:
            return cast(expression);
        case ExpressionKind::Sign:
            return sign(expression);
        case ExpressionKind::Arithmetic:
            return arithmetic(expression);
        case ExpressionKind::Case:
            return caseOf(expression);
        case ExpressionKind::Subquery:
            return subquery(expression);
        default:
            break;
    }
    // Comparisons and other conditions end here, so callers that expect one must use truth()
    // instead of operand().
    fail(ErrorKind::Syntax, QStringLiteral("A condition stands where a value belongs."), expression.token);
}

// ---- Constants

Translator::Operand Translator::literal(const Expression& expression) {
    // Indexed by Literal::Kind, so the order must follow that enum: text, integer, float, binary.
    static constexpr Type types[] = {Type::Text, Type::Integer, Type::Float, Type::Binary};
    const Literal::Kind kind = literalAt(expression.literal).kind;
    return {.nature = Operand::Constant, .type = types[kind], .constant = {.literal = expression.literal}};
}

Translator::Operand Translator::variable(const Expression& expression) {
    // Names of pseudo tables are tested first, so one used as a value gets this message and not
    // the one about an undeclared variable.
    if (const auto pseudo = m_environment.pseudoTables.constFind(expression.name);
        pseudo != m_environment.pseudoTables.constEnd()) {
        fail(ErrorKind::Syntax, QStringLiteral("%1 is a table.").arg(expression.name), expression.token);
    }
    const auto type = m_environment.variableType(expression.name);
    if (!type)
        fail(ErrorKind::Name, QStringLiteral("The variable %1 is not declared.").arg(expression.name),
             expression.token);
    Operand result{.type = type->type};
    // Money and dates keep their base name, while a scaled type is spelled out again: length 10
    // and scale 2 give decimal(10,2), and a negative length, meaning none was given, counts as 18.
    if (type->isMoney() || type->type == Type::DateTime)
        result.declaredType = type->base;
    else if (type->hasScale())
        result.declaredType =
            QStringLiteral("decimal(%1,%2)").arg(type->length < 0 ? 18 : type->length).arg(type->scale);
    // A variable that the running select assigns changes from row to row, so it is read by a
    // function call at run time; a bound value would stay the same for all rows. sortedOperand()
    // looks for exactly this call in the text, so the spelling must match there.
    if (m_accumulating && m_accumulated.contains(expression.name)) {
        result.sql = QStringLiteral("\"variable\"(%1)").arg(sqlserver::literal(expression.name));
    } else {
        result.nature = Operand::Constant;
        result.constant.variable = expression.name;
    }
    return result;
}

// Gives the value of a literal and, if the environment collects pins, records it with its index.
// isGroup() uses this because its answer depends on the value itself and not only on the place of
// a parameter.
QString Translator::pinned(int literal) {
    const QString value = literalAt(literal).value();
    if (m_environment.pins) addPin(*m_environment.pins, {literal, value});
    return value;
}

// Returns the placeholder for a binding and reuses the number of an equal one among the last 50.
// With 120 bindings the search starts at index 70, and a match at index 100 gives ?101. An equal
// binding further back gets a second number, so equal values don't guarantee equal placeholders.
QString Translator::parameter(Binding binding) {
    if (m_environment.inlineLiterals) return inlined(binding);
    // Who needs a literal twice needs it at once: a list of thousands isn't searched from its beginning.
    const size_t recent = m_bindings.size() - std::min<size_t>(m_bindings.size(), 50);
    auto known = std::find(m_bindings.begin() + std::ptrdiff_t(recent), m_bindings.end(), binding);
    if (known == m_bindings.end()) {
        m_bindings.push_back(std::move(binding));
        // Adding an element can invalidate the iterator, so it is taken anew before the position
        // is computed.
        known = std::prev(m_bindings.end());
    }
    return QStringLiteral("?%1").arg(known - m_bindings.begin() + 1);
}

QString Translator::inlined(const Binding& binding) const {
    ValueBuffer buffer;
    const BoundValue value = valueOf(binding, literalAt(binding.literal), buffer);
    switch (value.kind) {
        case BoundValue::Integer:
            return QString::number(value.integer);
        case BoundValue::Float:
            // Seventeen significant digits are enough to restore any double exactly; 0.1 becomes
            // 0.10000000000000001.
            return QString::number(value.number, 'g', 17);
        case BoundValue::Text:
            return sqlserver::literal(QString::fromUtf8(value.text.data(), qsizetype(value.text.size())));
        case BoundValue::Blob:
            return QStringLiteral("x'%1'").arg(
                QString::fromLatin1(QByteArray(value.text.data(), qsizetype(value.text.size())).toHex()));
        case BoundValue::Null:
            break;
    }
    return QStringLiteral("NULL");
}

// ---- Texts of operands

QString Translator::text(const Operand& operand, Binding::As as) {
    if (operand.nature != Operand::Constant) return operand.sql;
    // The change is made on a copy, so the same operand can be written again in another form.
    Binding binding = operand.constant;
    binding.as = as;
    return parameter(std::move(binding));
}

QString Translator::collated(const Operand& operand) {
    const QString sql = text(operand);
    // A stored column stays bare because SQLite applies the collation of its definition. A
    // parameter or a function result has none and would be compared byte by byte, so text of that
    // sort gets the collation here.
    if (operand.type != Type::Text || operand.nature == Operand::StoredColumn || operand.typeless) return sql;
    return QStringLiteral("%1 COLLATE %2").arg(sql, QLatin1String(textCollation));
}

QString Translator::number(const Operand& operand) {
    if (operand.type != Type::Text || operand.typeless) return text(operand);
    // A text constant is bound as a float straight away; text known only at run time needs the
    // conversion function below.
    if (operand.nature == Operand::Constant) return text(operand, Binding::Float);
    return QStringLiteral("\"to_float\"(%1)").arg(operand.sql);
}

// SQLite keeps 7.00 of a decimal column as the whole number 7, and a CASE gives whatever its branch has.
QString Translator::real(const Operand& operand) {
    // number() comes first, so text goes through its conversion and not through SQLite's CAST,
    // which would read '12abc' as 12.0.
    return QStringLiteral("CAST(%1 AS REAL)").arg(number(operand));
}

// Brings an operand to the wanted type by the first rule that fits. A pair of types without a rule
// falls through to the plain text, so the order of the tests matters.
QString Translator::converted(const Operand& given, Type type) {
    if (given.typeless || given.type == type) return text(given);
    const Operand operand = readyFor(given, type);
    if (type == Type::DateTime) return QStringLiteral("\"to_date\"(%1)").arg(text(operand));
    // This must precede the general number case, which would pass a float on with its fraction.
    if (type == Type::Integer && operand.type == Type::Float)
        return QStringLiteral("\"to_int\"(%1, 'bigint')").arg(text(operand));
    if (isNumber(type)) return number(operand);
    if (type != Type::Text || !isNumber(operand.type)) return text(operand);
    // A numeric constant is bound as text at once, which saves a call for each row.
    if (operand.nature == Operand::Constant) return text(operand, Binding::Text);
    return QStringLiteral("\"to_text\"(%1)").arg(operand.sql);
}

// ---- Columns

Translator::Operand Translator::column(const Expression& expression) {
    // The path is read from its end: db.dbo.orders.id gives column id, table orders and catalog
    // db. The schema is ignored, and dbo.orders.id sets no catalog.
    const QString& name = expression.path.last();
    const QString table = expression.path.size() > 1 ? expression.path[expression.path.size() - 2] : QString();
    const QString catalog = expression.path.size() > 3 ? expression.path.first() : QString();
    // Goes from the innermost selection outwards and stops at the first one that knows the name,
    // so an inner column hides an outer one. Only two matches within the same selection are
    // ambiguous.
    for (Scope* scope = m_scope; scope; scope = scope->outer) {
        const Relation* found = nullptr;
        const Column* foundColumn = nullptr;
        for (const Relation& relation : scope->relations) {
            if (!table.isEmpty() && !same(relation.name, table)) continue;
            if (!catalog.isEmpty() && !same(relation.catalog, catalog)) continue;
            const auto match =
                std::ranges::find_if(relation.columns, [&](const Column& c) { return same(c.name, name); });
            if (match == relation.columns.end()) continue;
            if (found)
                fail(ErrorKind::Name, QStringLiteral("The column name %1 is ambiguous.").arg(name), expression.token);
            found = &relation;
            foundColumn = &*match;
        }
        if (found) {
            // The text uses the relation's SQL name and the column's stored name, not the spelling
            // in the query. Different spellings thus give one text, which the comparison with
            // GROUP BY relies on. A column of an optional relation doesn't count as an identity.
            const Operand result{.nature = Operand::StoredColumn,
                                 .sql = quoted(found->sqlName) + u'.' + quoted(foundColumn->name),
                                 .type = foundColumn->type,
                                 .declaredType = foundColumn->declaredType,
                                 .identity = foundColumn->identity && !found->optional};
            // Must run for the scope that owns the column: it updates lastRead, by which
            // aggregate() finds the selection a sum belongs to, and notes columns that aren't
            // grouped.
            noteColumn(*scope, result, expression);
            return result;
        }
        // Reached only when no declared column matched, so a real column called rowid wins. With
        // several relations a bare rowid would not say whose it is.
        if (table.isEmpty() && scope->relations.size() == 1 && scope->relations.front().hasRowId &&
            same(name, QStringLiteral("rowid")))
            return {.nature = Operand::StoredColumn,
                    .sql = quoted(scope->relations.front().sqlName) + QStringLiteral(".rowid"),
                    .type = Type::Integer};
        if (!scope->outputs || !table.isEmpty()) continue;
        for (const Output& output : *scope->outputs) {  // ORDER BY may use an alias inside an expression
            if (same(output.column.name, name))
                return {.sql = output.sql, .type = output.column.type, .typeless = output.typeless};
        }
    }
    // Tried after all scopes, so a column named true or false takes precedence. A strict engine
    // gets the error below instead.
    const bool truthWord = same(name, QStringLiteral("true")) || same(name, QStringLiteral("false"));
    if (table.isEmpty() && truthWord && !m_environment.engine.isStrict()) {
        return {.sql = same(name, QStringLiteral("true")) ? QStringLiteral("1") : QStringLiteral("0"),
                .type = Type::Bit,
                .truth = true};
    }
    fail(ErrorKind::Name, QStringLiteral("There is no column %1.").arg(expression.path.join(u'.')), expression.token);
}

// ---- Computing

Translator::Operand Translator::sign(const Expression& expression) {
    Operand value = operand(*expression.arguments[0]);
    if (expression.name == u"+") return value;
    // SQLite's ~ works on whole integers and would turn 1 into -2. Comparing with 0 turns 1 into 0
    // and 0 into 1, and NULL stays NULL.
    if (expression.name == u"~" && value.type == Type::Bit)
        return {.sql = QStringLiteral("(%1 = 0)").arg(text(value)), .type = Type::Bit};
    if (expression.name == u"~") return {.sql = QStringLiteral("(~%1)").arg(number(value)), .type = Type::Integer};
    // The minus moves into the binding, so -5 is one constant and -(-5) flips back to 5. Variables
    // have no literal index and go on to the expression below, as does text, which must become a
    // number first.
    if (value.nature == Operand::Constant && value.constant.literal >= 0 && value.type != Type::Text) {
        value.constant.negative = !value.constant.negative;
        return value;
    }
    return {.sql = QStringLiteral("(-%1)").arg(number(value)),
            .type = value.type == Type::Integer ? Type::Integer : Type::Float,
            .declaredType = exactType(value.declaredType)};
}

Translator::Operand Translator::caseOf(const Expression& expression) {
    std::optional<Operand> subject;
    if (expression.subject) subject = operand(*expression.subject);
    std::vector<QString> conditions;
    std::vector<Operand> results;
    // Arguments come in pairs, WHEN at even and THEN at odd positions. All results must be
    // translated before the first is written, because unified() needs every one to settle the
    // common type.
    for (size_t i = 0; i + 1 < expression.arguments.size(); i += 2) {
        const Expression& when = *expression.arguments[i];
        conditions.push_back(subject ? compare(QStringLiteral("="), *subject, operand(when)) : truth(when));
        results.push_back(operand(*expression.arguments[i + 1]));
    }
    // ELSE has to be the last result: the loop over the conditions leaves it out, and
    // results.back() fetches it.
    if (expression.otherwise) results.push_back(operand(*expression.otherwise));
    Operand result = unified(results);
    result.sql = QStringLiteral("CASE");
    // Both texts go into one arg() call, which replaces the marks in a single pass. Chained calls
    // would also replace a %2 that happens to stand inside the condition.
    for (size_t i = 0; i < conditions.size(); ++i)
        result.sql += QStringLiteral(" WHEN %1 THEN %2").arg(conditions[i], converted(results[i], result.type));
    if (expression.otherwise) result.sql += QStringLiteral(" ELSE ") + converted(results.back(), result.type);
    result.sql += QStringLiteral(" END");
    return result;
}

Translator::Operand Translator::cast(const Expression& expression) {
    const auto type = parseType(expression.type.text);
    if (!type)
        fail(ErrorKind::Name, QStringLiteral("There is no type %1.").arg(expression.type.text), expression.type.token);
    const Operand value = operand(*expression.arguments[0]);
    DeclaredType target = *type;
    // The bracket test leaves out types whose length is written, such as nvarchar(max), and names
    // ending in text have no such limit.
    if (target.type == Type::Text && target.length < 0 && !expression.type.text.contains(u'(') &&
        !target.base.endsWith(u"text")) {
        target.length = 30;  // nvarchar without a length
    }
    QString style = expression.arguments.size() > 1 ? text(operand(*expression.arguments[1])) : QString();
    const Operand ready = readyFor(value, target.type, style);
    // The style has already served readyFor(). For a text result it matters only if the value is a
    // date, so it is dropped for others; the test uses ready because its type may differ from that
    // of the value.
    if (target.type == Type::Text && ready.type != Type::DateTime) style.clear();
    return {
        .sql = castExpression(text(ready), target, style), .type = target.type, .declaredType = expression.type.text};
}

Translator::Operand Translator::subquery(const Expression& expression) {
    const SelectText select = query(*expression.query);
    if (select.outputs.size() != 1)
        fail(ErrorKind::Syntax, QStringLiteral("A sub-select that stands for a value must have one column."),
             expression.token);
    const Output& output = select.outputs.front();
    // SQLite would give the first of several rows.
    const QString checked = QStringLiteral("(WITH \"one row\"(v) AS (%1) SELECT \"only\"(v) FROM \"one row\")");
    // A select known to give one row goes in directly. Any other is wrapped so that all its rows
    // reach the function "only" and none is dropped silently.
    return {.sql = select.oneRow ? u'(' + select.sql + u')' : checked.arg(select.sql),
            .type = output.column.type,
            .typeless = output.typeless,
            .declaredType = output.column.declaredType};
}

}  // namespace sqlserver
