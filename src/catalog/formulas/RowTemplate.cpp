/*
 * Fills templates with the values of one record, as plain text or as SQL conditions.
 * ExpandRowTemplate() sends parts in braces to optionalPart() and single fields to tokenValue().
 * ExpandRowOption() first decides whether a text is a condition, and leaves the values of
 * conditions to expandSql(). anyTextOf() goes the other way and makes a pattern that recognizes
 * expanded texts.
 */
#include "catalog/formulas/RowTemplate.h"

#include "catalog/FormInfo.h"
#include "catalog/tokens/CalendarWords.h"
#include "catalog/tokens/SqlTokens.h"
#include "catalog/tokens/Tokens.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

namespace {

// Besides expanding the part, the callback gathers its values, since the fixed words must not
// count when deciding whether it vanishes. A part without a field gathers nothing and vanishes
// too. The result is trimmed, so a blank that must remain belongs outside the braces.
QString optionalPart(QStringView part, const TDualList& values) {
    QString joined;
    const QString text = expand(part, u"[", [&](const Token& token) {
        const QString value = values.ByName(token.name);
        joined += value;
        return value.trimmed();
    });
    const QString content = joined.trimmed();
    return content.isEmpty() || content == u"0" ? QString() : text.trimmed();
}

QString tokenValue(QStringView token, const TDualList& values, const QString& year = {}) {
    const QString name = token.toString().remove(u'[');
    // The calendar words are recognized in any case. They come before the record's values, so a
    // field of the same name is not reached.
    const QString key = name.toLower();
    if (key == u"activeyear") return ResolvePlaceholder("[ActiveYear]", noFilter, year).trimmed();
    if (key == u"activemonthname") return ResolvePlaceholder("[ActiveMonthName]").trimmed();
    if (key == u"activemonthn") return monthName(int(CleanTextToInt64(values.ByName(u"ActiveMonth"))));
    return values.ByName(name).trimmed();
}

QString conditionValue(const TZyColumn& column, const QString& value) {
    switch (column.FieldType()) {
        case ftInteger:
        case ftCurrency: {
            const QString number = StripSeparators(value);
            return number.isEmpty() ? QStringLiteral("0") : sqlNumber(number);
        }
        case ftBoolean:
            // Whatever text isn't empty means true.
            return value.isEmpty() ? QStringLiteral("'False'") : QStringLiteral("'True'");
        case ftDate:
            return sql("%s", IsValidDateText(value) ? value : QString());
        default:
            return sql("%s", value);
    }
}

}  // namespace

QString ExpandRowTemplate(const QString& text, const TDualList& values, const QString& year) {
    return expand(text, u"{[", [&](const Token& token) {
        return token.open == u'{' ? optionalPart(token.name, values) : tokenValue(token.name, values, year);
    });
}

QRegularExpression anyTextOf(const QString& text) {
    const QString value(QChar::ObjectReplacementCharacter);
    // Each field or part becomes one placeholder character before escaping, and ".*" replaces it
    // afterwards. In the other order the ".*" would itself be escaped and match only a dot and a
    // star.
    const QString fixed =
        QRegularExpression::escape(expand(text.trimmed(), u"{[", [&](const Token&) { return value; }));
    return QRegularExpression(QRegularExpression::anchoredPattern(QString(fixed).replace(u'\\' + value, ".*")));
}

QString ExpandRowOption(const QString& text, const TDualList& values) {
    static const QRegularExpression comparison(QStringLiteral(R"((?i)['=<>]|\b(like|between)\b|\bin\s*\()"));
    if (!text.contains(comparison)) return ExpandRowTemplate(text, values);
    // Braces are settled first, but a part that stays keeps its fields unexpanded. expandSql() can
    // then still tell the values from the text of the condition.
    const QString condition = expand(text, u"{", [&](const Token& part) {
        return optionalPart(part.name, values).isEmpty() ? QString() : part.name.toString();
    });
    return expandSql(condition, [&](QStringView name) { return TokenValue{tokenValue(name, values)}; });
}

QString BuildFieldCondition(const TZyColumn& column, const QString& value, bool exact) {
    if (!exact && column.ColumnType == EtText) return sql("(%c Like %s)", column.FieldName, u'%' + value + u'%');
    // conditionValue() returns finished SQL, so it goes in as it is: "1,250" for a number column
    // gives "(Qty=1250)".
    return sql("(%c=%c)", column.FieldName, conditionValue(column, value));
}
