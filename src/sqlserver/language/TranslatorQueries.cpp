// SELECT: columns, order and limits.
#include "sqlserver/Server.h"
#include "sqlserver/engine/SqliteError.h"
#include "sqlserver/language/Translator.h"

#include <QScopedValueRollback>

namespace sqlserver {

using namespace ast;

// Translates a parsed SELECT into SQLite's SQL, along with the columns it returns and the
// variables it sets. select() goes through query(), which translates the WITH tables first and
// then takes selection() for one plain part or compound() for several or nested ones. Each
// selection opens a Scope, which from() fills with relations before conditions, groups, outputs
// and order are translated against it. Bindings and catalogs pile up in the translator meanwhile,
// until finished() hands them over with the text, so it must run after the last operand is
// translated.
class Translator::ScopeGuard {
public:
    explicit ScopeGuard(Translator& translator) : m_translator(translator) {
        // The scope is a member of a guard on the stack and is linked to the one around it, so
        // guards must end in reverse order. The destructor also restores the outer scope when
        // fail() throws halfway.
        scope.outer = translator.m_scope;
        translator.m_scope = &scope;
    }
    ~ScopeGuard() { m_translator.m_scope = scope.outer; }

    Scope scope;

private:
    Translator& m_translator;
};

Translator::Translator(Environment environment) : m_environment(std::move(environment)) {}

// Doesn't return, so callers go on without an else: behind the check, the condition that led here
// can't hold.
void Translator::fail(ErrorKind kind, const QString& message, int token) {
    throw TokenError{kind, message, token};
}

QString Translator::joined(const std::vector<QString>& texts, const QString& separator) {
    QString result;
    for (const QString& text : texts) {
        // The separator depends on the text so far, not on the position: an empty text at the
        // start leaves no stray separator, but one further back does.
        if (!result.isEmpty()) result += separator;
        result += text;
    }
    return result;
}

Translation Translator::finished(QString sql) {
    Translation result;
    result.sql = std::move(sql);
    result.bindings = std::move(m_bindings);
    result.catalogs = std::move(m_catalogs);
    // A moved-from container has no promised content. Clearing makes the next translation start
    // empty, which select() needs when it translates the same query twice.
    m_bindings.clear();
    m_catalogs.clear();
    return result;
}

// ---- Columns of the result

std::vector<Translator::Output> Translator::outputs(const Selection& part) {
    std::vector<Output> result;
    for (const SelectItem& item : part.items) {
        // An item without an expression is a star, with or without a table in front of it.
        if (!item.expression) {
            bool found = false;
            for (const Relation& relation : m_scope->relations) {
                if (!item.starTable.isEmpty() && !same(item.starTable, relation.name)) continue;
                // Set by the relation, not by its columns, so a matching table without columns
                // isn't reported as missing.
                found = true;
                for (const Column& column : relation.columns) {
                    Output output;
                    output.column = column;
                    // On the optional side of an outer join the column can be NULL in rows without
                    // a match, so it no longer counts as an identity.
                    output.column.identity = column.identity && !relation.optional;
                    output.sql = quoted(relation.sqlName) + u'.' + quoted(column.name);
                    result.push_back(std::move(output));
                }
            }
            if (!found)
                fail(ErrorKind::Name,
                     QStringLiteral("There is no table for %1*.")
                         .arg(item.starTable.isEmpty() ? QString() : item.starTable + u'.'),
                     item.token);
            continue;
        }
        // Holds for this item's expression only and is put back even if the translation throws. An
        // outer item that is already accumulating keeps it on for the selections inside.
        const QScopedValueRollback accumulating(m_accumulating,
                                                m_accumulating || m_accumulated.contains(item.variable.toLower()));
        Operand value = operand(*item.expression);
        if (!item.variable.isEmpty()) value = readyForVariable(value, item.variable.toLower());
        Output output;
        output.column.type = value.type;
        output.column.declaredType = value.declaredType;
        output.column.identity = value.identity;
        output.column.name = item.alias;
        // An alias wins, a bare column keeps the last part of its path, and any other expression
        // stays nameless.
        if (item.alias.isEmpty() && item.expression->kind == ExpressionKind::Column)
            output.column.name = item.expression->path.last();
        output.typeless = value.typeless;
        output.sql = collated(value);
        if (!item.variable.isEmpty()) {
            // True only in the second pass that select() starts. The value is then handed over row
            // by row through "assign", so that the next row can read what this one left.
            if (m_accumulated.contains(item.variable.toLower()))
                output.sql =
                    QStringLiteral("\"assign\"(%1, %2)").arg(sqlserver::literal(item.variable.toLower()), text(value));
            output.variable = true;
            output.column.name = item.variable.toLower();
        }
        result.push_back(std::move(output));
    }
    return result;
}

// Runs the whole translation and keeps only the columns, so an error in the query is thrown from
// here, too.
std::vector<Column> Translator::columnsOf(const Query& query) {
    std::vector<Column> columns;
    for (const Output& output : this->query(query).outputs) columns.push_back(output.column);
    return columns;
}

// ---- Selections

void Translator::addCommonTables(const Query& query, QStringList& texts) {
    for (const CommonTable& common : query.with) {
        // Translated before its own name is registered: a common table sees those listed before
        // it, but not itself.
        const SelectText select = this->query(*common.query);
        std::vector<Column> columns;
        QStringList names;
        for (size_t i = 0; i < select.outputs.size(); ++i) {
            columns.push_back(select.outputs[i].column);
            // Names are given from the left, and columns beyond them keep their own: t(a) over
            // SELECT x, y has the columns a and y.
            if (i < size_t(common.columns.size())) columns.back().name = common.columns[qsizetype(i)];
            columns.back().identity = false;
            names += quoted(columns.back().name);
        }
        m_commonTables.insert(common.name.toLower(), columns);
        texts += QStringLiteral("%1(%2) AS (%3)").arg(quoted(common.name), names.join(u','), select.sql);
    }
}

// SQLite takes UNION, EXCEPT and INTERSECT from left to right; here INTERSECT binds closer.
Translator::SelectText Translator::compound(const Query& query) {
    // Operator i stands between parts i and i + 1. Behind the last part value() returns an empty
    // string, so the answer there is no, which closes an open parenthesis.
    const auto intersects = [&](qsizetype i) { return query.operators.value(i) == u"INTERSECT"; };
    SelectText result;
    bool enclosed = false;
    for (qsizetype i = 0; i < qsizetype(query.parts.size()); ++i) {
        const Selection& part = query.parts[size_t(i)];
        QString limit;
        SelectText text = part.nested ? this->query(*part.nested) : selection(part, nullptr, false, &limit);
        // SQLite allows neither parentheses around a part nor a LIMIT inside one, so such a part
        // becomes a sub-select of its own.
        if (part.nested || !limit.isEmpty()) text.sql = QStringLiteral("SELECT * FROM (") + text.sql + limit + u')';
        if (i == 0) {
            result = std::move(text);
            continue;
        }
        if (text.outputs.size() != result.outputs.size())
            fail(ErrorKind::Syntax,
                 QStringLiteral("Both sides of %1 must have the same number of columns.").arg(query.operators[i - 1]),
                 query.token);
        for (size_t c = 0; c < text.outputs.size(); ++c) {
            Output& output = result.outputs[c];
            const Output& other = text.outputs[c];
            output.column.identity = false;
            if (other.typeless) continue;
            // A column that had no type so far, such as a bare NULL, takes the type of the first
            // part that has one.
            if (std::exchange(output.typeless, false))
                output.column.type = other.column.type;
            else if (output.column.type == Type::Text && other.column.type != Type::Text)
                output.column.declaredType.clear();  // texts of the column aren't converted
            else
                widen(output.column, other.column);
        }
        result.oneRow = false;
        result.sql += u' ' + query.operators[i - 1] + u' ';
        // A UNION B INTERSECT C becomes A UNION SELECT * FROM (B INTERSECT C): the parenthesis
        // opens at B, as the operator behind it is INTERSECT and the one before it isn't. A run of
        // INTERSECT at the very start needs none, since SQLite goes from left to right anyway.
        if (intersects(i) && !intersects(i - 1)) {
            result.sql += QStringLiteral("SELECT * FROM (");
            enclosed = true;
        }
        result.sql += text.sql;
        if (!intersects(i) && std::exchange(enclosed, false)) result.sql += u')';
    }
    return result;
}

Translator::SelectText Translator::query(const Query& query, bool rowIds) {
    // Names from this WITH are visible inside this query only, so the outer set is put back at the
    // end.
    const QHash<QString, std::vector<Column>> outerTables = m_commonTables;
    QStringList with;
    addCommonTables(query, with);
    SelectText result;
    // A single part gets its ORDER BY and OFFSET inside selection(), while its scope is still open
    // and its tables can be named. Several parts can be sorted by columns of the result only.
    if (query.parts.size() == 1 && !query.parts.front().nested) {
        result = selection(query.parts.front(), &query, rowIds && with.isEmpty(), nullptr);
    } else {
        result = compound(query);
        if (!query.orderBy.empty())
            result.sql += QStringLiteral(" ORDER BY ") + orderBy(query.orderBy, result.outputs, true);
        // SQLite takes OFFSET only behind a LIMIT, and LIMIT -1 means no limit.
        if (query.fetch)
            result.sql += QStringLiteral(" LIMIT ") + text(operand(*query.fetch));
        else if (query.offset)
            result.sql += QStringLiteral(" LIMIT -1");
        if (query.offset) result.sql += QStringLiteral(" OFFSET ") + text(operand(*query.offset));
    }
    if (!with.isEmpty()) result.sql = QStringLiteral("WITH ") + with.join(QStringLiteral(", ")) + u' ' + result.sql;
    m_commonTables = outerTables;
    return result;
}

// `whole`: the query that has only this part, with its ORDER BY. `limit`: where TOP of one part among several goes.
Translator::SelectText Translator::selection(const Selection& part, const Query* whole, bool rowIds, QString* limit) {
    // Both flags are meant for this selection alone. They are taken and cleared before anything
    // else is translated, or the sub-selects inside would act on them.
    const bool exposeRowIds = std::exchange(m_exposeRowIds, false);
    const bool onlyExists = std::exchange(m_onlyExists, false);
    ScopeGuard guard(*this);
    SelectText result;
    guard.scope.where = part.where.get();
    // Has to come first, as it fills the relations in which everything below looks up its names.
    const QString tables = from(part.from);
    const QString where = part.where ? truth(*part.where) : QString();
    std::vector<QString> groups;
    for (const ExpressionPtr& group : part.groupBy) {
        const Operand value = operand(*group);
        guard.scope.groups += value.sql;
        groups.push_back(collated(value));
    }
    // Set once WHERE and the groups themselves are translated: outputs, HAVING and ORDER BY are
    // what follows the grouping.
    guard.scope.behindGrouping = true;
    // Variables that add up rows need them in order. The inner select then sorts and returns the
    // collected values, and the assignments move to a select around it. The leading 1 keeps the
    // inner list from being empty.
    if (whole && !whole->orderBy.empty() && m_accumulated.contains(part.items.front().variable.toLower()))
        guard.scope.sortedValues = QStringList{QStringLiteral("1")};
    result.outputs = outputs(part);
    const QString having = part.having ? truth(*part.having) : QString();

    const Relation* only = guard.scope.relations.size() == 1 ? &guard.scope.relations.front() : nullptr;
    // Rows can be edited only if each stands for one row of one table, which DISTINCT, groups,
    // aggregates and joins rule out. The pointer stays valid because from() is done and adds no
    // more relations to this scope.
    const bool editable = rowIds && only && only->hasRowId && part.from.front().kind == TableSource::Named &&
                          !part.distinct && groups.empty() && !part.having && !guard.scope.aggregates &&
                          !result.outputs.front().variable;

    if (rowIds && only && whole && whole->orderBy.empty() && !guard.scope.aggregates) refuseOrderOfView(*only);

    QString list;
    list.reserve(qsizetype(result.outputs.size()) * 32);
    for (const Output& output : result.outputs) {
        if (!list.isEmpty()) list += u',';
        list += output.sql;
        if (!rowIds && !output.column.name.isEmpty()) list += QStringLiteral(" AS ") + quoted(output.column.name);
    }
    if (exposeRowIds) {
        list += u',' + quoted(guard.scope.relations.front().sqlName) + QStringLiteral(".rowid");
    }
    if (editable) {
        // Follows the listed columns without an entry in outputs, so an editable result has one
        // column more than its shape names.
        list += u',' + quoted(only->sqlName) + QStringLiteral(".rowid");
        const QString table = identifier(only->tableName);
        result.editableTable =
            only->tableName.startsWith(u'#') ? table : identifier(only->catalog) + QStringLiteral(".dbo.") + table;
    }
    const std::optional<QStringList>& sorted = guard.scope.sortedValues;
    result.sql = (part.distinct ? QStringLiteral("SELECT DISTINCT ") : QStringLiteral("SELECT ")) +
                 (sorted ? sorted->join(u',') : list);
    if (!tables.isEmpty()) result.sql += QStringLiteral(" FROM ") + tables;
    if (!where.isEmpty()) result.sql += QStringLiteral(" WHERE ") + where;
    if (!groups.empty()) result.sql += QStringLiteral(" GROUP BY ") + joined(groups, QStringLiteral(","));
    if (!having.isEmpty()) result.sql += QStringLiteral(" HAVING ") + having;
    // Kept for TOP with PERCENT, which counts these rows. Sorting doesn't change their number, so
    // the copy is taken before ORDER BY.
    const QString unlimited = result.sql;
    if (whole && !whole->orderBy.empty()) {
        guard.scope.outputs = &result.outputs;
        result.sql += QStringLiteral(" ORDER BY ") + orderBy(whole->orderBy, result.outputs, false);
    }
    checkGroups(part, !onlyExists);
    // Means one row at most: without FROM, or with TOP 1, a condition can still leave none.
    result.oneRow =
        part.from.empty() || (guard.scope.aggregates && groups.empty()) || isTopOne(part) || guard.scope.readsOuterSum;
    const QString top = limitOf(part, unlimited);
    // Among several parts the caller puts the limit inside the parentheses that it adds around
    // this one.
    if (limit)
        *limit = top;
    else
        result.sql += top;
    if (whole && whole->offset) {
        result.sql += QStringLiteral(" LIMIT ") + (whole->fetch ? text(operand(*whole->fetch)) : QStringLiteral("-1"));
        result.sql += QStringLiteral(" OFFSET ") + text(operand(*whole->offset));
    }
    if (sorted) {  // an OFFSET keeps SQLite from making one select of the two
        // The order of the inner rows must survive into the outer select. A TOP 5 ends as LIMIT 5
        // OFFSET 0, and without a TOP it is LIMIT -1 OFFSET 0, which drops nothing.
        if (!whole->offset)
            result.sql += top.isEmpty() ? QStringLiteral(" LIMIT -1 OFFSET 0") : QStringLiteral(" OFFSET 0");
        result.sql = QStringLiteral("SELECT %1 FROM (%2)").arg(list, result.sql);
    }
    return result;
}

// Asked of inner selections only, so that the TOP of a whole statement stays a parameter.
bool Translator::isTopOne(const Selection& part) {
    // The outer scope is missing for a whole statement, and also for a derived table directly in
    // it, as derivedSource() hides the scope beside. The raw text is compared first, so pinned()
    // is reached only for a literal 1.
    return m_scope->outer && part.top && !part.topPercent && part.top->literal >= 0 &&
           literalAt(part.top->literal).raw == u"1" && pinned(part.top->literal) == u"1";
}

QString Translator::limitOf(const Selection& part, const QString& unlimited) {
    if (!part.top) return {};
    if (!part.topPercent) return QStringLiteral(" LIMIT ") + text(operand(*part.top), Binding::Integer);
    if (part.top->literal >= 0 && pinned(part.top->literal) == u"100") return {};
    // Adding 99 rounds up: 10 percent of 25 rows gives (250 + 99) / 100, cut to 3. The text and
    // the select are filled in by one arg() call, so a percent sign inside either isn't taken for
    // a placeholder.
    return QStringLiteral(" LIMIT (SELECT CAST((count(*) * %1 + 99) / 100 AS INTEGER) FROM (%2))")
        .arg(text(operand(*part.top)), unlimited);
}

QString Translator::orderBy(const std::vector<OrderTerm>& terms, const std::vector<Output>& outputs, bool compound) {
    std::vector<QString> texts;
    for (const OrderTerm& term : terms) {
        const Expression& expression = *term.expression;
        QString text;
        // A whole number is a position in the result and must stand in the text itself: as a
        // parameter SQLite would take it for a constant and not sort. With three outputs, 1 to 3
        // are accepted.
        if (expression.kind == ExpressionKind::Literal && literalAt(expression.literal).kind == Literal::Integer) {
            text = pinned(expression.literal);
            if (text.toInt() < 1 || text.toInt() > int(outputs.size()))
                fail(ErrorKind::Name, QStringLiteral("ORDER BY %1: there is no such column.").arg(text),
                     expression.token);
        } else if (expression.kind == ExpressionKind::Column && (expression.path.size() == 1 || compound)) {
            // Names of the result go before columns of the tables, and the first of several equal
            // names wins. ORDER BY b over SELECT a, b is written as 2.
            const auto match = std::ranges::find_if(
                outputs, [&](const Output& o) { return same(o.column.name, expression.path.last()); });
            if (match != outputs.end()) text = QString::number(match - outputs.begin() + 1);
        }
        if (text.isEmpty()) {
            if (compound)
                fail(ErrorKind::Syntax, QStringLiteral("ORDER BY behind UNION takes columns of the result only."),
                     expression.token);
            text = collated(operand(expression));
        }
        texts.push_back(term.descending ? text + QStringLiteral(" DESC") : text);
    }
    return joined(texts, QStringLiteral(","));
}

// ---- Whole statements

Translation Translator::select(const Query& query, bool rowIds) {
    SelectText select = this->query(query, rowIds);
    Translation result = finished(std::move(select.sql));
    result.returnsRows = true;
    result.shape.tableName = select.editableTable;
    for (const Output& output : select.outputs) {
        if (output.variable) result.variables += output.column.name;
        result.shape.columns.push_back(output.column);
    }
    const auto readsItself = [&](const Binding& b) {
        return !b.variable.isEmpty() && result.variables.contains(b.variable);
    };
    // SELECT @s = @s + name reads the variable that it sets, which shows only once the bindings
    // are known. The first translation is then dropped and the query translated again with
    // m_accumulated filled, which also ends the recursion.
    if (m_accumulated.isEmpty() && std::ranges::any_of(result.bindings, readsItself)) {
        if (!query.orderBy.empty() && (query.parts.size() > 1 || query.parts.front().nested))
            fail(ErrorKind::Unsupported,
                 QStringLiteral("Adding the rows of a sorted UNION up in a variable is not supported."), query.token);
        m_accumulated = result.variables;
        result = this->select(query, false);
        result.accumulates = true;
        return result;
    }
    // Either every output sets a variable or none does: two variables among three columns fail.
    if (!result.variables.isEmpty() && result.variables.size() != qsizetype(select.outputs.size()))
        fail(ErrorKind::Syntax, QStringLiteral("One SELECT can't both set variables and return rows."), query.token);
    return result;
}

Translation Translator::condition(const Expression& condition) {
    ScopeGuard guard(*this);
    // A condition that is NULL falls into ELSE and gives 0. truth() is evaluated before finished()
    // is entered, so its bindings are included.
    Translation result = finished(QStringLiteral("SELECT CASE WHEN %1 THEN 1 ELSE 0 END").arg(truth(condition)));
    result.shape.columns.push_back({.name = {}, .type = Type::Integer, .declaredType = {}});
    return result;
}

// Without a target the value keeps its own type. The guard opens a scope without relations, as
// there is no FROM to look names up in.
Translation Translator::value(const Expression& value, std::optional<Type> target) {
    ScopeGuard guard(*this);
    const Operand operand = target ? readyFor(this->operand(value), *target) : this->operand(value);
    Translation result = finished(QStringLiteral("SELECT ") + text(operand));
    result.shape.columns.push_back({.name = {}, .type = operand.type, .declaredType = operand.declaredType});
    return result;
}

}  // namespace sqlserver
