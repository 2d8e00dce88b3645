#include "actions/engines/rows/FormulaColumns.h"

#include "actions/Parameters.h"
#include "catalog/FormInfo.h"
#include "session/NumberFormat.h"

#include <QRegularExpression>

namespace {

QString withBrackets(QString expression) {
    static const QRegularExpression name(QStringLiteral(R"(([A-Za-z][\w.]*))"));
    return expression.contains(u'[') ? expression : expression.replace(name, QStringLiteral(R"([\1])"));
}

struct Assignment {
    int target;
    RowFormula formula;
    std::optional<RowFormula> fallback = {};
    int totalColumn = -1;
    bool carriesRest = false;
    Amount total = {}, rest = {};
};

Assignment readAssignment(const GridTable& table, const QString& text, const FormulaRule& rule) {
    const Items items = commaItems(text);
    const auto column = [&](const QString& name) {
        return rule.byField ? table.fieldIndex(name.trimmed()) : shownOrFieldIndex(table, name);
    };
    Assignment assignment{column(items[0]), RowFormula(table, items[1])};
    const int footer = rule.footers ? rule.footers->fieldIndex(items[0].trimmed()) : -1;
    assignment.carriesRest = footer > 0 && rule.footers->column(footer).FooterKind == fkSum;
    if (rule.thirdIsFallback)
        assignment.fallback.emplace(table, items[2]);
    else if (items.size() == 3 && !items[2].trimmed().isEmpty())
        assignment.totalColumn = column(items[2]);
    return assignment;
}

Amount resultOf(const FormulaRule& rule, const Amount& value) {
    return rule.asBooked ? value.rounded(numberFormat().roundSanad) : roundedResult(value, rule.wholeNumbers);
}

void computeCell(GridTable& table, int row, Assignment& assignment, const FormulaRule& rule) {
    Amount value = assignment.formula.EvalGridRowExpression(row);
    if (value.isZero() && assignment.fallback) value = assignment.fallback->EvalGridRowExpression(row);
    const bool carries = assignment.carriesRest && value != resultOf(rule, value);
    if (carries) value += assignment.rest;
    const Amount written = resultOf(rule, value);
    if (carries) assignment.rest = value - written;
    assignment.total += rule.totalsRounded ? written : value;
    const QString before = table.cell(assignment.target, row), text = written.text();
    // A list's row takes memory of its own once a cell of it is written.
    if (text != before && (!rule.keepsFilledCells || before.isEmpty())) table.setCell(assignment.target, row, text);
}

}  // namespace

RowFormula::RowFormula(const GridTable& table, const QString& expression)
    : m_table(&table), m_formula(withBrackets(expression.trimmed())) {}

Amount RowFormula::EvalGridRowExpression(int row) const {
    return m_formula.exactValue([this, row](const QString& name) { return operand(name, row); });
}

QString RowFormula::operand(const QString& name, int row) const {
    auto column = m_columns.constFind(name);
    if (column == m_columns.constEnd()) column = m_columns.insert(name, m_table->fieldIndex(name));
    if (*column >= 0) return m_table->cell(*column, row);
    const qsizetype point = m_table->kind() == TableKind::RamTable ? -1 : name.indexOf(u'.');
    return point < 0 ? QString() : GlobalVariables().ByName(QStringView(name).mid(point + 1));
}

int shownOrFieldIndex(const GridTable& table, QStringView name) {
    const int index = table.nameIndex(name.trimmed());
    return index >= 0 ? index : table.fieldIndex(name.trimmed());
}

Amount roundedResult(Amount value, bool whole) {
    return value.rounded(whole ? 0 : numberFormat().roundNumber);
}

void computeColumns(GridTable& table, int lastRow, const QString& text, const FormulaRule& given) {
    FormulaRule rule = given;
    if (text.contains(u';')) rule.keepsFilledCells = rule.thirdIsFallback = false;
    std::vector<Assignment> assignments;
    for (const QString& one : itemsOf(text, u";"))
        if (!one.isEmpty()) assignments.push_back(readAssignment(table, one, rule));

    for (int row = 1; row <= lastRow; ++row)
        for (Assignment& assignment : assignments) computeCell(table, row, assignment, rule);
    for (const Assignment& assignment : assignments) {
        if (assignment.totalColumn < 0) continue;
        const QString total = resultOf(rule, assignment.total).text();
        for (int row = 1; row <= lastRow; ++row) table.setCell(assignment.totalColumn, row, total);
    }
}
