// Translates selections that are grouped or sorted. SQLite reads a column that is neither grouped nor summed from any
// row of the group; here it is an error, as on a server in the network.
#include "sqlserver/engine/SqliteError.h"
#include "sqlserver/language/Translator.h"

#include <QRegularExpression>
#include <QScopedValueRollback>

namespace sqlserver {

using namespace ast;

namespace {

const QRegularExpression& parameterMark() {
    static const QRegularExpression mark(QStringLiteral("\\?(\\d+)"));
    return mark;
}

QString ungroupedMessage(const QString& column) {
    return QStringLiteral("The column %1 is neither in GROUP BY nor inside an aggregate.").arg(column);
}

}  // namespace

void Translator::noteColumn(Scope& owner, const Operand& column, const Expression& expression) {
    owner.lastRead = ++m_columnsRead;
    if (!owner.behindGrouping || owner.groups.contains(column.sql)) return;
    for (const Scope* scope = m_scope; scope != owner.outer; scope = scope->outer)
        if (scope->inAggregate) return;
    owner.ungrouped.push_back(&expression);
}

// The columns inside an expression that stands in GROUP BY are grouped there.
Translator::Operand Translator::groupedOperand(const Expression& expression) {
    Scope* scope = m_scope;
    while (scope && scope->groups.isEmpty()) scope = scope->outer;
    if (!scope) return ofKind(expression);
    const size_t before = scope->ungrouped.size();
    Operand result = ofKind(expression);
    if (scope->ungrouped.size() > before && isGroup(*scope, result.sql)) scope->ungrouped.resize(before);
    return result;
}

// Equal texts but for the numbers of their parameters, which have equal values.
bool Translator::isGroup(const Scope& scope, const QString& sql) {
    const auto valuesIn = [this](const QString& text) {
        QStringList values;
        for (const QRegularExpressionMatch& match : parameterMark().globalMatch(text)) {
            const size_t index = match.captured(1).toULongLong() - 1;
            if (index >= m_bindings.size()) continue;  // a question mark in a name
            const Binding& binding = m_bindings[index];
            values +=
                binding.literal < 0 ? binding.variable : QString::number(binding.negative) + pinned(binding.literal);
        }
        return values;
    };
    const QStringList pieces = sql.split(parameterMark());
    return std::ranges::any_of(scope.groups, [&](const QString& group) {
        return group.split(parameterMark()) == pieces && valuesIn(group) == valuesIn(sql);
    });
}

void Translator::checkGroups(const Selection& part, bool starCounts) {
    if (!m_scope->aggregates && part.groupBy.empty() && !part.having) return;
    if (!m_scope->ungrouped.empty()) {
        const Expression& column = *m_scope->ungrouped.front();
        fail(ErrorKind::Syntax, ungroupedMessage(column.path.join(u'.')), column.token);
    }
    for (const SelectItem& item : part.items) {
        if (item.expression || !starCounts) continue;
        for (const Relation& relation : m_scope->relations) {
            if (!item.starTable.isEmpty() && !same(item.starTable, relation.name)) continue;
            for (const Column& column : relation.columns)
                if (!m_scope->groups.contains(quoted(relation.sqlName) + u'.' + quoted(column.name)))
                    fail(ErrorKind::Syntax, ungroupedMessage(column.name), item.token);
        }
    }
}

// SELECT @a = @a + x … ORDER BY: SQLite computes each row before it sorts. So an inner select sorts, with all values
// that don't depend on the variables, and an outer select assigns the variables.
Translator::Operand Translator::sortedOperand(const Expression& expression) {
    Operand value;
    {
        const QScopedValueRollback asItStands(m_scope->sortedValues, std::optional<QStringList>());
        value = groupedOperand(expression);
    }
    if (value.nature == Operand::Constant || value.typeless || value.truth) return value;
    if (value.sql.contains(u"\"variable\"(")) return groupedOperand(expression);  // piece by piece
    const QString name = QStringLiteral("\"sorted %1\"").arg(m_scope->sortedValues->size());
    *m_scope->sortedValues += value.sql + QStringLiteral(" AS ") + name;
    return {.sql = name, .type = value.type, .declaredType = value.declaredType};
}

}  // namespace sqlserver
