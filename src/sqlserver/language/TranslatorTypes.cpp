// Arithmetic, and the type that comes of two others. SQLite knows whole numbers, floats and texts only: that a value is
// a decimal, money or a date is known here alone, so whatever depends on it is written into the statement.
#include "sqlserver/language/Translator.h"

namespace sqlserver {

using namespace ast;

namespace {

constexpr int mostDecimals = 38;

QString decimalType(int scale) {
    return QStringLiteral("decimal(%1,%2)").arg(mostDecimals).arg(std::min(scale, mostDecimals));
}

bool isWhole(Type type) {
    return type == Type::Integer || type == Type::Bit;
}

bool isMoney(const QString& declared) {
    return declared.endsWith(u"money", Qt::CaseInsensitive);
}

bool staysMoney(Type type, const QString& declared) {
    return isWhole(type) || isMoney(declared);
}

int declaredScale(Type type, const QString& declared) {
    if (isWhole(type)) return 0;
    const auto parsed = parseType(declared);
    return parsed && parsed->hasScale() ? parsed->scale : -1;
}

int precedence(Type type) {
    static constexpr Type rising[] = {Type::Bit, Type::Integer, Type::Float, Type::DateTime};
    const auto place = std::ranges::find(rising, type);
    return place == std::end(rising) ? -1 : int(place - std::begin(rising));
}

}  // namespace

// ---- Common types

QString Translator::exactType(const QString& declared) {
    if (isMoney(declared)) return QStringLiteral("money");
    const int scale = declaredScale(Type::Float, declared);
    return scale < 0 ? QString() : decimalType(scale);
}

int Translator::scaleOf(const Operand& operand) {
    const int index = operand.constant.literal;
    if (operand.nature != Operand::Constant || operand.type != Type::Float || index < 0)
        return declaredScale(operand.type, operand.declaredType);
    const int decimals = decimalsOf(literalAt(index));
    if (m_environment.pins) addPin(*m_environment.pins, {index, QString::number(decimals), Pin::Decimals});
    return decimals;
}

// Makes `column` able to hold the values of `other`, too.
void Translator::widen(Column& column, const Column& other) {
    if (column.type == other.type && (column.declaredType == other.declaredType || precedence(column.type) < 0)) return;
    const int scale = declaredScale(column.type, column.declaredType);
    const int otherScale = declaredScale(other.type, other.declaredType);
    const bool money =
        (isMoney(column.declaredType) && isWhole(other.type)) || (isMoney(other.declaredType) && isWhole(column.type));
    if (precedence(other.type) > precedence(column.type)) column.type = other.type;
    column.declaredType.clear();
    if (column.type == Type::Float && scale >= 0 && otherScale >= 0)
        column.declaredType = money ? QStringLiteral("money") : decimalType(std::max(scale, otherScale));
}

// Numbers win over texts: CASE WHEN x THEN 0 ELSE '' END is a number.
Translator::Operand Translator::unified(std::vector<Operand>& operands) {
    std::optional<Column> common;
    bool readsText = false;
    for (const Operand& operand : operands) {
        if (operand.typeless) continue;
        const Column column{.name = {}, .type = operand.type, .declaredType = operand.declaredType};
        if (common)
            widen(*common, column);
        else
            common = column;
        readsText = readsText || (operand.type == Type::Text && operand.nature != Operand::Constant);
    }
    if (!common) return {.typeless = true};
    return {.type = isNumber(common->type) && readsText ? Type::Float : common->type,
            .declaredType = common->declaredType};
}

// The part of a conversion that depends on where the value comes from: money is rounded to a whole number, not cut; a
// decimal shows all its places; a date counts days.
Translator::Operand Translator::readyFor(const Operand& operand, Type type, const QString& style) {
    if (operand.typeless || operand.type == type) return operand;
    const auto through = [&](const char* pattern, Type result) -> Operand {
        return {.sql = QString::fromLatin1(pattern).arg(text(operand)), .type = result};
    };
    if (operand.type == Type::DateTime) {
        if (type == Type::Integer) return through("to_decimal(day_number(%1), 0)", Type::Float);
        if (type == Type::Float) return through("day_number(%1)", Type::Float);
        if (type != Type::Text || !style.isEmpty()) return operand;
        if (same(operand.declaredType, QStringLiteral("date"))) return through("substr(%1, 1, 10)", Type::Text);
        return operand.declaredType.startsWith(u"time", Qt::CaseInsensitive) ? through("substr(%1, 12)", Type::Text)
                                                                             : operand;
    }
    const int scale = operand.type == Type::Float ? declaredScale(operand.type, operand.declaredType) : -1;
    const bool isFloat = operand.type == Type::Float && operand.nature != Operand::Constant;
    if (scale < 0 && isFloat && type == Type::Text && m_environment.engine.isStrict())
        return through("six_digits(%1)", Type::Text);
    if (scale < 0) return operand;
    const bool money = isMoney(operand.declaredType);
    if (money && type == Type::Integer) return through("to_decimal(%1, 0)", Type::Float);
    if (type != Type::Text) return operand;
    if (money)
        return {
            .sql =
                QStringLiteral("money_text(%1, %2)").arg(text(operand), style.isEmpty() ? QStringLiteral("0") : style)};
    return {.sql = QStringLiteral("decimal_text(%1, %2)").arg(text(operand), QString::number(scale))};
}

Translator::Operand Translator::readyForVariable(const Operand& operand, const QString& name) {
    const auto variable = m_environment.variableType(name);
    return variable ? readyFor(operand, variable->type) : operand;
}

// ---- Arithmetic

// A whole number that is too large for int is a decimal: 3000000000 / 7 keeps its fraction.
Translator::Operand Translator::term(const Expression& expression) {
    Operand value = operand(expression);
    const int index = value.constant.literal;
    if (value.nature != Operand::Constant || value.type != Type::Integer || index < 0) return value;
    const Pin::Kind size = sizeOf(literalAt(index));
    if (m_environment.pins) addPin(*m_environment.pins, {index, {}, size});
    if (size == Pin::ExceedsInt) value.type = Type::Float;
    return value;
}

Translator::Operand Translator::arithmetic(const Expression& expression) {
    const QString& sign = expression.name;
    const Operand left = term(*expression.arguments[0]);
    const Operand right = term(*expression.arguments[1]);
    if (left.type == Type::DateTime || right.type == Type::DateTime) {
        if (sign == u"+" || sign == u"-") return dateArithmetic(sign, left, right);
        fail(ErrorKind::Syntax, QStringLiteral("A date can't be computed with %1.").arg(sign), expression.token);
    }
    if (sign == u"+" && (left.type == Type::Text || left.typeless) && (right.type == Type::Text || right.typeless)) {
        const QString terms = (left.chain == u'|' ? left.terms : text(left)) + QStringLiteral(" || ") + text(right);
        return {.sql = u'(' + terms + u')', .chain = u'|', .terms = terms};
    }
    if (sign == u"/") return quotient(left, right);
    const Type type = isWhole(left.type) && isWhole(right.type) ? Type::Integer : Type::Float;
    if (sign == u"%")
        return {.sql = QStringLiteral("\"modulo\"(%1,%2)").arg(number(left), number(right)), .type = type};
    if (sign == u"^") {
        const QString a = number(left), b = number(right);
        return {.sql = QStringLiteral("((%1 | %2) - (%1 & %2))").arg(a, b), .type = Type::Integer};
    }
    return computed(sign, left, right);
}

// Money stays money, cut behind its four places. Quotients of decimals are floats.
Translator::Operand Translator::quotient(const Operand& left, const Operand& right) {
    const bool whole = isWhole(left.type) && isWhole(right.type);
    const QString sql = QStringLiteral("\"divide\"(%1,%2)").arg(whole ? number(left) : real(left), number(right));
    if (whole || !staysMoney(left.type, left.declaredType) || !staysMoney(right.type, right.declaredType))
        return {.sql = sql, .type = whole ? Type::Integer : Type::Float};
    return cutToMoney(sql);
}

Translator::Operand Translator::cutToMoney(const QString& sql) {
    return {.sql = QStringLiteral("\"round\"(%1,4,1)").arg(sql),
            .type = Type::Float,
            .declaredType = QStringLiteral("money")};
}

// Sums and products of decimals are exact: they are rounded to the places that they can have.
Translator::Operand Translator::computed(const QString& sign, const Operand& left, const Operand& right) {
    Operand result{.type = isWhole(left.type) && isWhole(right.type) ? Type::Integer : Type::Float};
    result.chain = sign == u"+" || sign == u"-" ? u'+' : sign == u"*" ? u'*' : u'\0';
    // "(a + b) + c" needs no inner parentheses, and SQLite's parser takes no more than a hundred of them.
    const QString first = result.chain != 0 && left.chain == result.chain ? left.terms : number(left);
    result.terms = first + u' ' + sign + u' ' + number(right);
    result.sql = u'(' + result.terms + u')';
    const auto mayBeExact = [](const Operand& o) {
        return declaredScale(o.type, o.declaredType) >= 0 || (o.type == Type::Float && o.constant.literal >= 0);
    };
    if (result.type == Type::Integer || result.chain == 0 || !mayBeExact(left) || !mayBeExact(right)) return result;
    const int leftScale = scaleOf(left), rightScale = scaleOf(right);
    if (leftScale < 0 || rightScale < 0) return result;
    const bool money = staysMoney(left.type, left.declaredType) && staysMoney(right.type, right.declaredType);
    const int scale = result.chain == u'*' ? leftScale + rightScale : std::max(leftScale, rightScale);
    result.declaredType = money ? QStringLiteral("money") : decimalType(scale);
    // Whole numbers need no rounding, and the largest would lose digits on the way through a float.
    if (scale > 0) result.sql = assignExpression(result.terms, *parseType(result.declaredType));
    return result;
}

// Numbers are days; a text is a date.
Translator::Operand Translator::dateArithmetic(const QString& sign, const Operand& left, const Operand& right) {
    const auto days = [this](const Operand& o) {
        return isNumber(o.type) ? text(o) : QStringLiteral("day_number(%1)").arg(text(o));
    };
    return {.sql = QStringLiteral("to_date(%1 %2 %3)").arg(days(left), sign, days(right)), .type = Type::DateTime};
}

}  // namespace sqlserver
