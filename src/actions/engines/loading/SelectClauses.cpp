/*
 * Cuts and joins SQL by searching its text for keywords, without parsing it. The search finds a
 * keyword of the outer statement and otherwise gives the text's length, so that a cut there leaves
 * the whole text in front and nothing behind.
 */
#include "actions/engines/loading/SelectClauses.h"

#include "toolkit/query/ZyQuery.h"
#include "toolkit/values/Texts.h"

#include <QRegularExpression>

namespace {

const QRegularExpression& orderBy() {
    static const QRegularExpression words(R"(\bOrder\s+By\b)", QRegularExpression::CaseInsensitiveOption);
    return words;
}

}  // namespace

Clauses clausesOf(const QString& text, const QString& orderFields, const QString& direction) {
    static const QRegularExpression where(R"(\bWhere\b)");
    const qsizetype orderAt = placeOf(orderBy(), text);
    // "Goods Where a=1 Order By b" with the field "c" and the direction " Desc" gives "Goods " and
    // "Order By b,c Desc". The direction brings its own blank and applies to the last field only.
    Clauses clauses{text.left(std::min(orderAt, placeOf(where, text))), text.mid(orderAt).trimmed()};
    if (const QString fields = orderFields.trimmed(); !fields.isEmpty())
        clauses.order += QLatin1String(clauses.order.isEmpty() ? "Order By " : ",") + fields + direction;
    return clauses;
}

QString bareTable(const QString& table) {
    return clausesOf(table, {}).select.trimmed();
}

bool limitsNothing(const QString& condition) {
    return condition.trimmed().isEmpty() || condition.trimmed() == u"1=1";
}

QString whereOfAll(QStringList conditions) {
    conditions.removeIf(limitsNothing);
    if (conditions.isEmpty()) return {};
    // The brackets keep an Or within one condition from reaching into the others.
    return conditions.size() == 1 ? " Where " + conditions[0]
                                  : " Where (" + conditions.join(QStringLiteral(") And (")) + u')';
}

QString withOnly(const QStringList& fields, const QString& table, const QString& statement) {
    static const QRegularExpression plainName(R"(^[\w.\[\]]+\z)");
    const QString all = QStringLiteral("Select * From %1 ").arg(table);
    // Only a select from one plainly named table is narrowed. In a Union the other half would keep
    // its columns, and their numbers would no longer match.
    if (fields.isEmpty() || !statement.startsWith(all) || !plainName.match(table.trimmed()).hasMatch() ||
        statement.contains(u"Union", Qt::CaseInsensitive))
        return statement;
    QStringList names;
    for (const QString& field : fields)
        if (const QString name = sql("%i", field.trimmed()); !names.contains(name, Qt::CaseInsensitive)) names << name;
    return sql("Select %c From %c %c", names.join(u','), table, statement.mid(all.size()));
}

qsizetype placeOf(const QRegularExpression& keyword, const QString& text) {
    for (const QRegularExpressionMatch& match : keyword.globalMatch(text)) {
        const QStringView before = QStringView(text).left(match.capturedStart());
        // In "(Select a Order By b) x Order By c" the first match has an open bracket before it
        // and is passed over. An odd number of quotes means that the match lies within a text; a
        // doubled quote leaves the parity as it was.
        const bool closed = before.count(u'(') == before.count(u')') && before.count(u'[') == before.count(u']');
        if (closed && before.count(u'\'') % 2 == 0) return match.capturedStart();
    }
    return text.size();
}

QString withoutOrder(const QString& statement) {
    return statement.left(placeOf(orderBy(), statement));
}
