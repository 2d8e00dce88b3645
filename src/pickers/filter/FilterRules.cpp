/*
 * Turns rows of column, comparison and value into an SQL condition, into readable words and into a
 * test of grid rows, and keeps such rows as JSON text in the table Filters. The constructor lists
 * the usable columns of a grid, the caller fills the public rules, and each of the three outputs
 * goes through complete() first, which leaves out rows that can't take effect. The SQL and the
 * test in memory are built separately from one table of comparisons, so a changed meaning has to
 * reach both conditionOf and passes.
 */
#include "pickers/filter/FilterRules.h"

#include "catalog/DmLocal.h"
#include "catalog/OwnQueries.h"
#include "pickers/TypedText.h"
#include "pickers/filter/FilterModel.h"
#include "session/Session.h"
#include "toolkit/table/GridTable.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

namespace {

struct ComparisonRow {
    // Goes into the saved JSON and is looked up there again: after a change of this word,
    // storedRules drops the rules saved under the old one.
    const char* stored;
    Phrase name;
    const char* sign = nullptr;  // SQL's sign of a comparison by order; null: the comparison is by text
    // Whether a cell that sorts before, level with or after the value passes; read only where sign
    // is set.
    bool below = false, same = false, above = false;
};
// Must keep the order of the enum: rowOf uses the enum's number as the index, and storedRules
// turns an index back into the enum.
constexpr ComparisonRow comparisons[comparisonCount] = {
    {"contains", {u"شامل", u"contains", u"يحتوي على"}},
    {"=", {u"برابر", u"equals", u"يساوي"}, "=", false, true, false},
    {"<>", {u"مخالف", u"differs from", u"لا يساوي"}, "<>", true, false, true},
    {">", {u"بیشتر از", u"is more than", u"أكبر من"}, ">", false, false, true},
    {">=", {u"دست‌کم", u"is at least", u"على الأقل"}, ">=", false, true, true},
    {"<", {u"کمتر از", u"is less than", u"أصغر من"}, "<", true, false, false},
    {"<=", {u"حداکثر", u"is at most", u"على الأكثر"}, "<=", true, true, false},
    {"starts", {u"شروع با", u"starts with", u"يبدأ بـ"}},
    {"lacks", {u"بدون", u"doesn't contain", u"لا يحتوي على"}},
    {"empty", {u"خالی", u"is empty", u"فارغ"}},
    {"filled", {u"پر", u"isn't empty", u"غير فارغ"}},
};

const ComparisonRow& rowOf(Comparison comparison) {
    return comparisons[int(comparison)];
}

// Flags are compared as the amounts 1 and 0, so an unset flag is "empty" just as a 0 is.
bool countsAsNumber(const RuleColumn& column) {
    return isFigure(column.value) || column.value == FilterValue::Flag;
}

// Parts of a date or number are looked for as they were typed.
QString valueOf(const FilterRule& rule, const RuleColumn& column) {
    if (rowOf(rule.comparison).sign) return plainValue(column.value, rule.value);
    return countsAsNumber(column) ? ungroupedDigits(rule.value) : tidyTyped(rule.value);
}

Amount amountIn(const QString& cell, const RuleColumn& column) {
    if (column.value == FilterValue::Flag) return Amount(cell == u"-" || isTrue(cell) ? 1.0 : 0.0);
    return amountOrZero(cell);
}

// Tests one cell as it is shown. The value must already have gone through valueOf, as it isn't
// tidied again here.
bool passes(QString cell, Comparison comparison, const QString& value, const RuleColumn& column) {
    // A date that was never filled in may show as a blank pattern; cleared, it passes "is empty"
    // and sorts as an empty text.
    if (column.value == FilterValue::Date && (cell == emptySolarDate.trimmed() || cell == emptyGregorianDate.trimmed()))
        cell.clear();
    const bool number = countsAsNumber(column);
    if (const ComparisonRow& row = rowOf(comparison); row.sign) {
        const auto order =
            number ? amountIn(cell, column) <=> amountIn(value, column) : compareTyped(cell, value) <=> 0;
        // For ">=" with 5 in the cell and 3 as the value the order is greater, so above decides
        // and the cell passes; with 2 below decides and it fails.
        return order < 0 ? row.below : order > 0 ? row.above : row.same;
    }
    // The last comparison turns the result round for "isn't empty": a cell of 0 is zero, which
    // equals true for Empty and differs from false for NotEmpty.
    if (!needsValue(comparison))
        return (number ? amountIn(cell, column).isZero() : cell.isEmpty()) == (comparison == Comparison::Empty);
    // The search runs over the text of the amount, not over the cell's own formatting, to suit a
    // value whose digits valueOf has ungrouped.
    if (number) cell = amountIn(cell, column).text();
    if (comparison == Comparison::StartsWith) return startsWithTyped(cell, value);
    return containsTyped(cell, value) == (comparison == Comparison::Contains);
}

// The names that pass decide which codes do; a code without a name fares like a cell that holds none of them.
QString conditionOnNames(const FilterRule& rule, const RuleColumn& column, const QString& value) {
    // The answer for an empty name serves all codes that aren't listed. "Contains x" fails on it,
    // so the codes of matching names go into In (...); "doesn't contain x" passes, so the codes of
    // names with x go into Not In (...).
    const bool others = passes({}, rule.comparison, value, column);
    QStringList codes;
    for (qsizetype i = 0; i < std::min(column.choiceNames.size(), column.choiceValues.size()); ++i)
        if (passes(column.choiceNames[i], rule.comparison, value, column) != others)
            codes += sqlNumber(column.choiceValues[i]);
    // No name differs from the empty one, so all rows fare alike. An empty In () wouldn't be valid
    // SQL.
    if (codes.isEmpty()) return others ? QStringLiteral("1=1") : QStringLiteral("1=2");
    return sql("IsNull(%c,0)%c In (%c)", column.name, QString(others ? " Not" : ""), codes.join(u','));
}

// A missing value is 0 or the empty text, as the grid shows it.
QString conditionOf(const FilterRule& rule, const RuleColumn& column) {
    if (!column.choiceNames.isEmpty()) return conditionOnNames(rule, column, valueOf(rule, column));
    const QString nothing = countsAsNumber(column) ? QStringLiteral("0") : QStringLiteral("''");
    const QString cell = sql("IsNull(%c,%c)", column.name, nothing), value = valueOf(rule, column);
    if (const char* sign = rowOf(rule.comparison).sign) return cell + sign + valueSql(column.value, value);
    // Compared with the same literal that stands in for Null, so a Null passes "is empty" and
    // fails "isn't empty".
    if (!needsValue(rule.comparison)) return cell + (rule.comparison == Comparison::Empty ? "=" : "<>") + nothing;
    // The value is escaped before the wildcards are joined on, so that these stay wildcards. For
    // ab, "starts with" gives ab% while "contains" and "doesn't contain" give %ab%.
    const QString pattern = (rule.comparison == Comparison::StartsWith ? "" : "%") + likeEscaped(value) + u'%';
    return cell + (rule.comparison == Comparison::Lacks ? " Not Like " : " Like ") + quotedText(pattern);
}

QString storedText(const QList<FilterRule>& rules) {
    QJsonArray list;
    for (const FilterRule& rule : rules)
        list += QJsonObject{{"column", rule.column},
                            {"comparison", rowOf(rule.comparison).stored},
                            {"value", rule.value},
                            {"or", rule.orBefore}};
    return QString::fromUtf8(QJsonDocument(list).toJson(QJsonDocument::Compact));
}

// Text that isn't a JSON array gives no rules, and a rule with an unknown comparison is passed
// over. Missing members read as empty text or false.
QList<FilterRule> storedRules(const QString& text) {
    QList<FilterRule> rules;
    for (const QJsonValue rule : QJsonDocument::fromJson(text.toUtf8()).array())
        for (int i = 0; i < comparisonCount; ++i)
            if (rule[u"comparison"].toString() == QLatin1String(comparisons[i].stored))
                rules += {rule[u"column"].toString(), Comparison(i), rule[u"value"].toString(), rule[u"or"].toBool()};
    return rules;
}

}  // namespace

QString comparisonName(Comparison comparison) {
    return rowOf(comparison).name;
}

bool needsValue(Comparison comparison) {
    return comparison != Comparison::Empty && comparison != Comparison::NotEmpty;
}

QList<FilterRule> keptRules(const QList<FilterRule>& rules, const std::function<bool(const FilterRule&)>& keeps) {
    QList<FilterRule> result;
    bool orPending = false;
    for (FilterRule rule : rules) {
        // Collects the Or of each row, left out or not, until a kept row takes it. From A, Or B,
        // And C without B comes A Or C, not A And C.
        orPending = orPending || rule.orBefore;
        if (!keeps(rule)) continue;
        // The exchange stands first so that the pending Or is used up even by the first kept row,
        // which itself never carries one.
        rule.orBefore = std::exchange(orPending, false) && !result.isEmpty();
        result += rule;
    }
    return result;
}

// Takes the columns from index 1 on that are visible and have a field name, without the column
// Selected.
FilterRules::FilterRules(const GridTable& grid, Scope scope) {
    for (int index = 1; index < grid.columnCount(); ++index) {
        const TZyColumn& each = grid.column(index);
        if (!each.Visible() || each.Hiden || each.FieldName.isEmpty() || sameName(each.FieldName, u"Selected"))
            continue;
        if (scope == StoredColumns && each.FieldKind == fkCalculated) continue;
        // Names and codes are paired by position, so they're used only when both lists are equally
        // long. Such a column then counts as text, since its rules compare names and not the
        // numbers stored.
        const bool showsNames = !each.PickList.isEmpty() && each.IndexList.size() == each.PickList.size();
        if (each.ColumnType == EtNumber && each.isCombo() && showsNames)
            m_columns += {each.FieldName, each.Title, FilterValue::Text, each.PickList, each.IndexList};
        else
            m_columns += {each.FieldName, each.Title, filterValueOf(each)};
    }
}

// Points into m_columns, so it's good as long as this object lives unchanged; null for an unknown
// name.
const RuleColumn* FilterRules::column(const QString& name) const {
    for (const RuleColumn& each : m_columns)
        if (sameName(each.name, name)) return &each;
    return nullptr;
}

// Every rule that comes out has a known column, which is why condition, words and passing
// dereference column() without a check.
QList<FilterRule> FilterRules::complete() const {
    return keptRules(rules, [this](const FilterRule& rule) {
        return column(rule.column) && !(needsValue(rule.comparison) && tidyTyped(rule.value).isEmpty());
    });
}

// Only comparisons by order need a well-formed value; "contains" and its like may look for part of
// a date or number. A flag's value is checked as a number.
QString FilterRules::problem(const FilterRule& rule) const {
    const RuleColumn* known = column(rule.column);
    if (!known || !rowOf(rule.comparison).sign) return {};
    return valueProblem(known->value == FilterValue::Flag ? FilterValue::Number : known->value, rule.value);
}

// Relies on SQL binding And before Or, so a, And b, Or c becomes ((a) And (b) Or (c)). The outer
// brackets let a caller join it to further conditions.
QString FilterRules::condition() const {
    QString text;
    for (const FilterRule& rule : complete()) {
        if (!text.isEmpty()) text += rule.orBefore ? " Or " : " And ";
        text += u'(' + conditionOf(rule, *column(rule.column)) + u')';
    }
    return text.isEmpty() ? text : u'(' + text + u')';
}

QString FilterRules::words() const {
    QString text;
    for (const FilterRule& rule : complete()) {
        if (!text.isEmpty())
            text += rule.orBefore ? Phrase{u"؛ یا ", u"; or ", u"؛ أو "} : Phrase{u" و ", u" and ", u" و "};
        const RuleColumn& known = *column(rule.column);
        text += known.title + u' ' + comparisonName(rule.comparison);
        if (needsValue(rule.comparison)) text += Phrase{u" «%1»", u" \"%1\""}.text().arg(valueOf(rule, known));
    }
    return text;
}

// Works through the rules column by column with two marks a row. Row 0 is never tested and comes
// out true, as do all rows when there is no complete rule.
std::vector<bool> FilterRules::passing(const GridTable& grid) const {
    const size_t rows = size_t(grid.rowCount());
    std::vector<bool> any(rows, false), all(rows, true);  // an earlier run of Ands held; the present one holds so far
    for (const FilterRule& rule : complete()) {
        const RuleColumn& known = *column(rule.column);
        const QString value = valueOf(rule, known);
        const int index = grid.fieldIndex(known.name);
        for (size_t row = 1; row < rows; ++row) {
            // An Or closes the run of Ands before it and keeps its result. The first rule mustn't
            // have one, as keptRules ensures: all starts as true, so every row would pass at once.
            if (rule.orBefore) any[row] = any[row] || all[row];
            // Skips rows that are already decided: an earlier run held, or the present one has
            // failed and only an Or can start another.
            if (any[row] || (!rule.orBefore && !all[row])) continue;
            const QString cell = grid.cell(index, int(row)).trimmed();
            // Turns a stored code into its name. Where no code matches, indexOf gives -1 and
            // value() falls back on the cell itself, which also covers columns without codes.
            const QString shown = known.choiceNames.value(known.choiceValues.indexOf(cell), cell);
            all[row] = passes(shown, rule.comparison, value, known);
        }
    }
    // The last run has no Or after it to close it, so it's added here.
    for (size_t row = 0; row < rows; ++row) any[row] = any[row] || all[row];
    return any;
}

QList<SavedFilter> savedFilters(int objectId) {
    TZyQuery query = mainQuery();
    QList<SavedFilter> filters;
    // The descending UserId puts the user's own filter before a shared one of the same name, whose
    // UserId is 0.
    query.ExecSQL(sql("Select * From Filters Where ObjectID=%n And UserId In (0,%n) Order By FilterName,UserId Desc",
                      objectId, session().CurrentUserId));
    for (; !query.atEnd(); query.next())
        filters += {query.integer(u"FilterId"), query.text(u"FilterName"), storedRules(query.text(u"FilterText")),
                    query.integer(u"UserId") == session().CurrentUserId};
    return filters;
}

void saveFilter(int objectId, const QString& name, const QList<FilterRule>& rules) {
    const int user = session().CurrentUserId;
    TZyQuery query = mainQuery();
    // Delete and insert share one commit, so the old filter of this name and its replacement
    // change over together.
    sqlserver::Transaction transaction(DmLocal().connection());
    query.RunSQL(sql("Delete From Filters Where ObjectID=%n And UserId=%n And FilterName=%u", objectId, user, name));
    query.RunSQL(sql("Insert Into Filters(ObjectID,UserId,FilterName,FilterText) Values(%n,%n,%u,%u)", objectId, user,
                     name, storedText(rules)));
    transaction.commit();
}

// The user's number is part of the condition, so the id of somebody else's filter matches no row
// and nothing is deleted.
void deleteFilter(int filterId) {
    mainQuery().RunSQL(sql("Delete From Filters Where FilterId=%n And UserId=%n", filterId, session().CurrentUserId));
}
