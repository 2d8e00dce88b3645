// Conditions. The rules for a text that meets a number live in compare() alone.
#include "sqlserver/engine/SqliteError.h"
#include "sqlserver/language/Translator.h"

namespace sqlserver {

using namespace ast;

namespace {

// Everything else, DateTime included, counts as the other side when a text meets a value that is
// none.
bool isText(Type type) {
    return type == Type::Text;
}

// A text that meets a value of another type.
QString comparedWith(Type other, const QString& text) {
    // Integer and Float share as_number.
    const QString function = other == Type::Bit        ? QStringLiteral("as_bit")
                             : other == Type::DateTime ? QStringLiteral("to_date")
                                                       : QStringLiteral("as_number");
    return QStringLiteral("\"%1\"(%2)").arg(function, text);
}

// SQLite takes any range for a quarter of the table and would rather read all lines of a year.
QString rare(const QString& condition) {
    // likelihood() returns its first argument unchanged and only informs the query planner, so a
    // wrong guess costs time but never changes the rows.
    return QStringLiteral("likelihood(%1, 0.0001)").arg(condition);
}

// Patterns such as Subject.SubjectCode + '%', which find all codes below an account.
bool startsWithColumn(const Expression& pattern) {
    // Only the first part of the sum counts: '%' + Code begins with a literal and gives no range
    // to search.
    return pattern.kind == ExpressionKind::Arithmetic && pattern.name == u"+" &&
           pattern.arguments[0]->kind == ExpressionKind::Column;
}

}  // namespace

// Gives SQLite's text of a condition. Conditions nest through this method, while the values inside
// them go through operand(), whose constants stay open until compare() or another caller knows the
// type they meet.
QString Translator::truth(const Expression& expression) {
    switch (expression.kind) {
        case ExpressionKind::And:
            return chain(expression.arguments, 0, expression.arguments.size(), QStringLiteral(" AND "));
        case ExpressionKind::Or:
            return chain(expression.arguments, 0, expression.arguments.size(), QStringLiteral(" OR "));
        case ExpressionKind::Not:
            return QStringLiteral("(NOT %1)").arg(truth(*expression.arguments[0]));
        case ExpressionKind::Compare:
            return compare(expression.name, operand(*expression.arguments[0]), operand(*expression.arguments[1]));
        case ExpressionKind::Like:
            return like(expression);
        case ExpressionKind::In:
            return in(expression);
        case ExpressionKind::Between:
            return between(expression);
        case ExpressionKind::Exists:
            // Has to be set right before query(), because the flag holds for whichever selection
            // is translated next.
            m_onlyExists = true;
            return QStringLiteral("EXISTS (%1)").arg(query(*expression.query).sql);
        case ExpressionKind::IsNull:
            return QStringLiteral("(%1 %2)").arg(
                text(operand(*expression.arguments[0])),
                expression.negated ? QStringLiteral("IS NOT NULL") : QStringLiteral("IS NULL"));
        default:
            break;
    }
    // Of all plain values, only a bare True or False can stand as a condition; a column or a
    // number alone is an error.
    const Operand value = operand(expression);
    if (value.truth) return value.sql;
    fail(ErrorKind::Syntax, QStringLiteral("A value stands where a condition belongs."), expression.token);
}

// Balanced, because SQLite limits the depth of an expression and programs join thousands of codes with OR.
QString Translator::chain(const std::vector<ExpressionPtr>& parts, size_t from, size_t to, const QString& word) {
    // Works on the parts from "from" up to but not including "to", and needs at least one. Five
    // parts split into two and three: ((a AND b) AND (c AND (d AND e))). A thousand parts nest
    // about ten deep instead of 999. The left half gets its own statement so that the parts are
    // translated in their written order.
    if (to - from == 1) return truth(*parts[from]);
    const size_t middle = from + (to - from) / 2;
    const QString left = chain(parts, from, middle, word);
    return u'(' + left + word + chain(parts, middle, to, word) + u')';
}

// The cases are tried from the most special to the most general, and later ones rely on the
// earlier: once NULL, True and False against texts, dates, and pairs of the same sort are gone,
// exactly one side is a text and the other a number.
QString Translator::compare(const QString& sign, const Operand& left, const Operand& right) {
    const auto plain = [&sign](const QString& a, const QString& b) {
        return QStringLiteral("(%1 %2 %3)").arg(a, sign, b);
    };
    if (left.typeless || right.typeless) return plain(text(left), text(right));
    if (left.truth != right.truth && isText(left.truth ? right.type : left.type)) {  // text = True
        const Operand& other = left.truth ? right : left;
        const QString word =
            (left.truth ? left : right).sql == u"1" ? QStringLiteral("'True'") : QStringLiteral("'False'");
        return plain(collated(other), word);
    }
    // One date is enough to make both sides dates, so a text is compared by the day it means and
    // not by its letters.
    if (left.type == Type::DateTime || right.type == Type::DateTime) {
        return plain(converted(left, Type::DateTime), converted(right, Type::DateTime));
    }
    if (isText(left.type) && isText(right.type)) {
        // A stored column brings its own collation into SQLite's comparison, and left bare it can
        // use its index. With no column on either side, the left one must name the collation.
        const bool hasOrder = left.nature == Operand::StoredColumn || right.nature == Operand::StoredColumn;
        return plain(hasOrder ? text(left) : collated(left), text(right));
    }
    if (!isText(left.type) && !isText(right.type)) return plain(text(left), text(right));

    const Operand& asText = isText(left.type) ? left : right;
    const Operand& asNumber = isText(left.type) ? right : left;
    // A constant can change its type when it is bound, so the other side stays bare and keeps its
    // index: for a number column, '114' is bound as 114.
    if (asText.nature == Operand::Constant) {
        return isText(left.type) ? plain(text(left, Binding::Number), text(right))
                                 : plain(text(left), text(right, Binding::Number));
    }
    refuseWhenStrict(asText, asNumber);
    // Negative numbers take the general way below: a text such as '-0114' lies outside the range
    // from '0' to '1' that equalsNumber() searches for leading zeros.
    if (sign == u"=" && asText.nature == Operand::StoredColumn && asNumber.nature == Operand::Constant &&
        asNumber.type == Type::Integer && !asNumber.constant.negative) {
        return equalsNumber(asText, asNumber);
    }
    const QString number = comparedWith(asNumber.type, asText.sql);
    const QString result = isText(left.type) ? plain(number, text(right)) : plain(text(left), number);
    // To SQLite, a text that is no number is above all numbers.
    const bool above = isText(left.type) ? sign.startsWith(u'>') : sign.startsWith(u'<') && sign != u"<>";
    // SQLite sorts each number below any text, so comparing the converted value with a text tells
    // whether it became a number.
    return above ? QStringLiteral("(%1 AND %2 < '')").arg(result, number) : result;
}

// A server in the network would convert every text of the column, and fail at the first that is no int.
void Translator::refuseWhenStrict(const Operand& asText, const Operand& asNumber) const {
    // Computed texts and constants pass; only a stored column against a constant is refused.
    if (m_environment.engine.isStrict() && asText.nature == Operand::StoredColumn &&
        asNumber.nature == Operand::Constant)
        throw Error(ErrorKind::Conversion,
                    QStringLiteral("The text column %1 is compared with a bare number.").arg(asText.sql));
}

// A code column against a bare number. Each part can use an index of the column: the usual text of the number, a blank
// for 0, leading zeros, and decimals that say nothing (114.00).
QString Translator::equalsNumber(const Operand& column, const Operand& number) {
    // For 114 the parts find '114', then '0114' between '0' and '1', then '114.00' between '114.'
    // and '114/', as the slash follows the point in ASCII. The ranges only narrow the search:
    // '0115' lies in the first one too, and the test by as_number drops it. For 0, the first range
    // also finds '00' and '0.00'.
    const QString& c = column.sql;
    const QString n = text(number);
    const QString usual = QStringLiteral("\"number_text\"(%1)").arg(n);
    const QString same = QStringLiteral("\"as_number\"(%1) = %2").arg(c, n);
    const auto range = [&](const QString& from, const QString& to) {
        return QStringLiteral("(%1 AND %2 AND %3)")
            .arg(rare(c + QStringLiteral(" >= ") + from), rare(c + QStringLiteral(" < ") + to), same);
    };
    return QStringLiteral("(%1 = %2 OR %1 = \"blank_if_zero\"(%3) OR %4 OR %5)")
        .arg(c, usual, n, range(QStringLiteral("'0'"), QStringLiteral("'1'")),
             range(usual + QStringLiteral("||'.'"), usual + QStringLiteral("||'/'")));
}

QString Translator::like(const Expression& expression) {
    const Operand value = operand(*expression.arguments[0]);
    const Operand pattern = operand(*expression.arguments[1]);
    const QString left = converted(value, Type::Text);
    const QString right = converted(pattern, Type::Text);
    QString escape;
    if (expression.arguments.size() > 2) escape = text(operand(*expression.arguments[2]));
    const QString matches = QStringLiteral("%1 LIKE %2%3")
                                .arg(left, right, escape.isEmpty() ? QString() : QStringLiteral(" ESCAPE ") + escape);
    if (expression.negated) return QStringLiteral("(NOT %1)").arg(matches);
    // A range helps only where an index of a text column can serve it. With ESCAPE it is left out,
    // because like_from and like_to get the pattern but not the escape character.
    if (value.nature != Operand::StoredColumn || !isText(value.type) || !escape.isEmpty()) return u'(' + matches + u')';
    const QString from = QStringLiteral("%1 >= \"like_from\"(%2)").arg(left, right);
    const QString to = QStringLiteral("%1 < \"like_to\"(%2)").arg(left, right);
    const QString all = QStringLiteral("(%1 AND %2 AND %3)");
    // Such a pattern changes with each row, so there is no literal to pin and nothing to tell how
    // narrow the range is.
    if (startsWithColumn(*expression.arguments[1])) return all.arg(from, to, matches);
    const bool known = pattern.nature == Operand::Constant && pattern.constant.literal >= 0;
    if (!known || m_environment.inlineLiterals) return u'(' + matches + u')';
    // The letters before a pattern's first wildcard select a range of the index. The translation is kept for later
    // patterns, and fits only those that begin with none, few or many letters, as this one does.
    const Pin::Kind prefix = prefixOf(literalAt(pattern.constant.literal));
    // Comes before the return for patterns without a prefix, which need the pin as well: otherwise
    // a translation made for '%abc' would also serve 'abc%' and read the whole table.
    if (m_environment.pins) addPin(*m_environment.pins, {pattern.constant.literal, {}, prefix});
    if (prefix == Pin::NoPrefix) return u'(' + matches + u')';
    // A short prefix may match a large part of the table, so its range goes without the hint that
    // it is rare.
    return prefix == Pin::ShortPrefix ? all.arg(from, to, matches) : all.arg(rare(from), rare(to), matches);
}

QString Translator::between(const Expression& expression) {
    const Operand value = operand(*expression.arguments[0]);
    const Operand from = operand(*expression.arguments[1]);
    const Operand to = operand(*expression.arguments[2]);
    QString result;
    if (isText(value.type) && isText(from.type) && isText(to.type)) {
        result = QStringLiteral("(%1 BETWEEN %2 AND %3)").arg(collated(value), text(from), text(to));
    } else {
        // The two ends may differ in type, so each follows the rules of compare(). For a text
        // column between 100 and 200, the lower end also shuts out texts that are no numbers; at
        // the upper end they are too large anyway.
        result = QStringLiteral("(%1 AND %2)")
                     .arg(compare(QStringLiteral(">="), value, from), compare(QStringLiteral("<="), value, to));
    }
    return expression.negated ? QStringLiteral("(NOT %1)").arg(result) : result;
}

QString Translator::in(const Expression& expression) {
    const Operand value = operand(*expression.arguments[0]);
    const QString word = expression.negated ? QStringLiteral("NOT IN") : QStringLiteral("IN");
    if (expression.query) {
        const SelectText select = query(*expression.query);
        if (select.outputs.size() != 1)
            fail(ErrorKind::Syntax, QStringLiteral("The sub-select of IN must have one column."), expression.token);
        const Output& output = select.outputs.front();
        const bool mixed = !value.typeless && !output.typeless && isText(value.type) != isText(output.column.type);
        // SQLite compares IN by the collation of its left side, so it is enough to prepare the
        // value.
        if (!mixed) return QStringLiteral("(%1 %2 (%3))").arg(collated(value), word, select.sql);
        if (isText(value.type)) {
            const QString number = value.nature == Operand::Constant && output.column.type != Type::DateTime
                                       ? text(value, Binding::Number)
                                       : comparedWith(output.column.type, text(value));
            return QStringLiteral("(%1 %2 (%3))").arg(number, word, select.sql);
        }
        // Here the texts come from the sub-select, so it is wrapped and its column converted by
        // name: 5 IN (SELECT Code …) becomes 5 IN (SELECT "as_number"("Code") FROM (SELECT Code
        // …)).
        return QStringLiteral("(%1 %2 (SELECT %3 FROM (%4)))")
            .arg(text(value), word, comparedWith(value.type, quoted(output.column.name)), select.sql);
    }
    std::vector<Operand> list;
    for (size_t i = 1; i < expression.arguments.size(); ++i) list.push_back(operand(*expression.arguments[i]));
    // Tells which entries can stand in one plain list: NULL, values of the same sort, and constant
    // texts, which turn into numbers when they are bound.
    const auto fits = [&](const Operand& o) {
        return o.typeless || isText(o.type) == isText(value.type) || (o.nature == Operand::Constant && isText(o.type));
    };
    // A constant on the left has no type of its own yet, and a date needs its entries converted,
    // so both leave the list to compare().
    if (std::ranges::all_of(list, fits) && value.nature != Operand::Constant && value.type != Type::DateTime) {
        std::vector<QString> texts;
        for (const Operand& each : list)
            texts.push_back(text(each, isText(value.type) ? Binding::Plain : Binding::Number));
        return QStringLiteral("(%1 %2 (%3))").arg(collated(value), word, joined(texts, QStringLiteral(",")));
    }
    // Each comparison of a code with a number looks at four places of the index; for hundreds one pass is cheaper.
    const bool manyNumbers =
        isText(value.type) && value.nature == Operand::StoredColumn && list.size() > 200 &&
        std::ranges::all_of(list, [](const Operand& o) { return o.nature == Operand::Constant && !isText(o.type); });
    if (manyNumbers) {
        // This way goes around compare(), so the check has to be made here. One entry is enough,
        // as all are constants.
        refuseWhenStrict(value, list.front());
        std::vector<QString> numbers;
        for (const Operand& each : list) numbers.push_back(text(each));
        return QStringLiteral("(\"as_number\"(%1) %2 (%3))").arg(value.sql, word, joined(numbers, QStringLiteral(",")));
    }
    // Each entry follows its own rule: in Code IN ('114', 115) the first compares as a text, the
    // second as a number.
    std::vector<QString> comparisons;
    for (const Operand& each : list) comparisons.push_back(compare(QStringLiteral("="), value, each));
    while (comparisons.size() > 1) {  // balanced, as in chain()
        // Joins neighbours until one text is left, and an odd last one moves up unchanged: five
        // become three, then two, then one.
        std::vector<QString> pairs;
        for (size_t i = 0; i < comparisons.size(); i += 2)
            pairs.push_back(i + 1 < comparisons.size()
                                ? QStringLiteral("(%1 OR %2)").arg(comparisons[i], comparisons[i + 1])
                                : comparisons[i]);
        comparisons = std::move(pairs);
    }
    // Negating the whole keeps the meaning of NOT IN with a NULL in the list: the OR is then true
    // or unknown, so NOT never makes it true.
    return expression.negated ? QStringLiteral("(NOT %1)").arg(comparisons.front()) : comparisons.front();
}

}  // namespace sqlserver
