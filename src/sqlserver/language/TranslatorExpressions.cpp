// Values: constants, columns, functions. Every one comes with its type.
#include "sqlserver/Server.h"
#include "sqlserver/SqliteError.h"
#include "sqlserver/language/Translator.h"

namespace sqlserver {

using namespace ast;

namespace {

bool isNumber(Type type) {
    return type == Type::Integer || type == Type::Float || type == Type::Bit;
}

}  // namespace

Translator::Operand Translator::operand(const Expression& expression) {
    switch (expression.kind) {
        case ExpressionKind::Literal:
            return literal(expression);
        case ExpressionKind::Null:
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
    fail(ErrorKind::Syntax, QStringLiteral("A condition stands where a value belongs."), expression.token);
}

// ---- Constants

Translator::Operand Translator::literal(const Expression& expression) {
    static constexpr Type types[] = {Type::Text, Type::Integer, Type::Float, Type::Binary};
    const Literal::Kind kind = literalAt(expression.literal).kind;
    return {.nature = Operand::Constant, .type = types[kind], .constant = {.literal = expression.literal}};
}

Translator::Operand Translator::variable(const Expression& expression) {
    if (const auto pseudo = m_environment.pseudoTables.constFind(expression.name);
        pseudo != m_environment.pseudoTables.constEnd()) {
        fail(ErrorKind::Syntax, QStringLiteral("%1 is a table.").arg(expression.name), expression.token);
    }
    const auto type = m_environment.variableType(expression.name);
    if (!type)
        fail(ErrorKind::Name, QStringLiteral("The variable %1 is not declared.").arg(expression.name),
             expression.token);
    if (m_accumulated.contains(expression.name))
        return {.sql = QStringLiteral("\"variable\"(%1)").arg(sqlserver::literal(expression.name)), .type = type->type};
    return {.nature = Operand::Constant, .type = type->type, .constant = {.variable = expression.name}};
}

QString Translator::pinned(int literal) {
    const QString value = literalAt(literal).value();
    if (m_environment.pins) addPin(*m_environment.pins, {literal, value});
    return value;
}

QString Translator::parameter(Binding binding) {
    if (m_environment.inlineLiterals) return inlined(binding);
    // Who needs a literal twice needs it at once: a list of thousands isn't searched from its beginning.
    const size_t recent = m_bindings.size() - std::min<size_t>(m_bindings.size(), 50);
    auto known = std::find(m_bindings.begin() + std::ptrdiff_t(recent), m_bindings.end(), binding);
    if (known == m_bindings.end()) {
        m_bindings.push_back(std::move(binding));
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
    Binding binding = operand.constant;
    binding.as = as;
    return parameter(std::move(binding));
}

QString Translator::collated(const Operand& operand) {
    const QString sql = text(operand);
    if (operand.type != Type::Text || operand.nature == Operand::StoredColumn || operand.typeless) return sql;
    return QStringLiteral("%1 COLLATE %2").arg(sql, QLatin1String(textCollation));
}

QString Translator::number(const Operand& operand) {
    if (operand.type != Type::Text || operand.typeless) return text(operand);
    if (operand.nature == Operand::Constant) return text(operand, Binding::Float);
    return QStringLiteral("\"to_float\"(%1)").arg(operand.sql);
}

QString Translator::converted(const Operand& operand, Type type) {
    if (operand.typeless || operand.type == type) return text(operand);
    if (isNumber(type)) return number(operand);
    if (type != Type::Text || !isNumber(operand.type)) return text(operand);
    if (operand.nature == Operand::Constant) return text(operand, Binding::Text);
    return QStringLiteral("\"to_text\"(%1)").arg(operand.sql);
}

// ---- Columns

Translator::Operand Translator::column(const Expression& expression) {
    const QString& name = expression.path.last();
    const QString table = expression.path.size() > 1 ? expression.path[expression.path.size() - 2] : QString();
    const QString catalog = expression.path.size() > 3 ? expression.path.first() : QString();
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
            return {.nature = Operand::StoredColumn,
                    .sql = quoted(found->sqlName) + u'.' + quoted(foundColumn->name),
                    .type = foundColumn->type,
                    .declaredType = foundColumn->declaredType,
                    .identity = foundColumn->identity && !found->optional};
        }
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
    if (table.isEmpty() && (same(name, QStringLiteral("true")) || same(name, QStringLiteral("false")))) {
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
    if (expression.name == u"~") return {.sql = QStringLiteral("(~%1)").arg(number(value)), .type = Type::Integer};
    if (value.nature == Operand::Constant && value.constant.literal >= 0 && value.type != Type::Text) {
        value.constant.negative = !value.constant.negative;
        return value;
    }
    return {.sql = QStringLiteral("(-%1)").arg(number(value)),
            .type = value.type == Type::Integer ? Type::Integer : Type::Float};
}

// "(a + b) + c" needs no inner parentheses, and SQLite's parser takes no more than a hundred of them.
QString Translator::continued(const Operand& left, QString sql, char16_t chain) {
    return chain != 0 && left.chain == chain && sql == left.sql ? sql.mid(1, sql.size() - 2) : sql;
}

Translator::Operand Translator::arithmetic(const Expression& expression) {
    const Operand left = operand(*expression.arguments[0]);
    const Operand right = operand(*expression.arguments[1]);
    const bool leftText = left.type == Type::Text || left.type == Type::DateTime;
    const bool rightText = right.type == Type::Text || right.type == Type::DateTime;
    const bool joins = expression.name == u"+" && (leftText || left.typeless) && (rightText || right.typeless);
    if (joins)
        return {.sql = QStringLiteral("(%1 || %2)").arg(continued(left, text(left), u'|'), text(right)), .chain = u'|'};
    const bool whole =
        (isNumber(left.type) && left.type != Type::Float) && (isNumber(right.type) && right.type != Type::Float);
    const Type type = whole ? Type::Integer : Type::Float;
    if (expression.name == u"/" || expression.name == u"%") {
        const QString function = expression.name == u"/" ? QStringLiteral("divide") : QStringLiteral("modulo");
        return {.sql = QStringLiteral("\"%1\"(%2,%3)").arg(function, number(left), number(right)), .type = type};
    }
    if (expression.name == u"^") {
        const QString a = number(left), b = number(right);
        return {.sql = QStringLiteral("((%1 | %2) - (%1 & %2))").arg(a, b), .type = Type::Integer};
    }
    const char16_t chain = expression.name == u"+" || expression.name == u"-" ? u'+'
                           : expression.name == u"*"                          ? u'*'
                                                                              : 0;
    return {
        .sql = QStringLiteral("(%1 %2 %3)").arg(continued(left, number(left), chain), expression.name, number(right)),
        .type = type,
        .chain = chain};
}

// Numbers win over texts: CASE WHEN x THEN 0 ELSE '' END is a number.
Translator::Operand Translator::unified(std::vector<Operand>& operands) {
    Operand result;
    result.typeless = true;
    for (const Operand& operand : operands) {
        if (operand.typeless) continue;
        const bool wins = result.typeless || (isNumber(operand.type) && !isNumber(result.type)) ||
                          (operand.type == Type::Float && isNumber(result.type)) ||
                          (operand.type == Type::Integer && result.type == Type::Bit);
        if (wins) {
            result.type = operand.type;
            result.declaredType = operand.declaredType;
        }
        result.typeless = false;
    }
    for (const Operand& operand : operands)
        if (operand.type != result.type) result.declaredType.clear();
    if (isNumber(result.type) && std::ranges::any_of(operands, [](const Operand& o) {
            return o.type == Type::Text && !o.typeless && o.nature != Operand::Constant;
        }))
        result.type = Type::Float;
    return result;
}

Translator::Operand Translator::caseOf(const Expression& expression) {
    std::optional<Operand> subject;
    if (expression.subject) subject = operand(*expression.subject);
    std::vector<QString> conditions;
    std::vector<Operand> results;
    for (size_t i = 0; i + 1 < expression.arguments.size(); i += 2) {
        const Expression& when = *expression.arguments[i];
        conditions.push_back(subject ? compare(QStringLiteral("="), *subject, operand(when)) : truth(when));
        results.push_back(operand(*expression.arguments[i + 1]));
    }
    if (expression.otherwise) results.push_back(operand(*expression.otherwise));
    Operand result = unified(results);
    result.sql = QStringLiteral("CASE");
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
    if (target.type == Type::Text && target.length < 0 && !expression.type.text.contains(u'(') &&
        !target.base.endsWith(u"text")) {
        target.length = 30;  // nvarchar without a length
    }
    const QString style = expression.arguments.size() > 1 ? text(operand(*expression.arguments[1])) : QString();
    return {
        .sql = castExpression(text(value), target, style), .type = target.type, .declaredType = expression.type.text};
}

Translator::Operand Translator::subquery(const Expression& expression) {
    const SelectText select = query(*expression.query);
    if (select.outputs.size() != 1)
        fail(ErrorKind::Syntax, QStringLiteral("A sub-select that stands for a value must have one column."),
             expression.token);
    const Output& output = select.outputs.front();
    return {.sql = u'(' + select.sql + u')',
            .type = output.column.type,
            .typeless = output.typeless,
            .declaredType = output.column.declaredType};
}

}  // namespace sqlserver
