/*
 * Turns a stored statement and a condition into the rows of a report, and cell values into the
 * words that go on paper. readData builds the statement with withCondition, runs it and copies the
 * values as trimmed texts, with flags per column for amounts and money. The functions that take
 * statements apart share cutFrom, which removes everything from a clause to the end, so clauses
 * have to be cut from the last to the first.
 */
#include "reports/layout/ReportData.h"

#include "catalog/FormInfo.h"
#include "catalog/OwnQueries.h"
#include "toolkit/grids/CellPainter.h"
#include "toolkit/table/SelectionProtocol.h"
#include "toolkit/values/Texts.h"

#include <QRegularExpression>

namespace {

// Where one of the words stands outside brackets and quotes; the length of the text when nowhere.
qsizetype findClause(const QString& text, const char* words) {
    // Quoted texts and bracketed names are swallowed as whole pieces, so a word in them isn't
    // tested; parentheses only move depth, which hides the clauses of subqueries.
    const QRegularExpression piece(
        QStringLiteral(R"('[^']*'|"[^"]*"|\[(?:[^\]]|\]\])*\]|[()]|\b(%1)\b)").arg(QLatin1String(words)),
        QRegularExpression::CaseInsensitiveOption);
    int depth = 0;
    for (auto pieces = piece.globalMatch(text); pieces.hasNext();) {
        const auto found = pieces.next();
        if (found.capturedView() == u"(") ++depth;
        if (found.capturedView() == u")") --depth;
        if (depth == 0 && found.capturedStart(1) >= 0) return found.capturedStart();
    }
    return text.size();
}

bool isMoneyIn(TFormInfo& window, const QString& field) {
    // The view FactorPrint names C3 by the way in which it was paid.
    const bool isPayment = sameName(field, u"ByCard") || sameName(field, u"ByBank");
    const QString shown = isPayment ? QStringLiteral("C3") : field;
    GridTable* const parts[] = {&window.MasterColumn, window.Grid};
    return std::ranges::any_of(parts, [&](GridTable* part) {
        const TZyColumn* column = part ? part->ColumnByField(shown) : nullptr;
        return column && column->ColumnType == EtCurency;
    });
}

// Where the clause is missing, the tail is empty and the text is only trimmed.
QString cutFrom(QString& text, const char* words) {
    const QString tail = text.mid(findClause(text, words));
    text = text.chopped(tail.size()).trimmed();
    return tail.trimmed();
}

}  // namespace

void ReportData::addField(const QString& name, bool amount) {
    // Of two columns with one name the first stays in the lookup, but the flags get an entry for
    // each, so that their indexes remain column numbers.
    if (column(name) < 0) fields.insert(name.toLower(), int(isAmount.size()));
    isAmount.push_back(amount);
    isMoney.push_back(false);
}

QString withCondition(const QString& statement, const QString& condition) {
    static const QRegularExpression lead(QStringLiteral(R"(^\s*(where|and)\b)"),
                                         QRegularExpression::CaseInsensitiveOption);
    QString added = QString(condition).remove(lead), select = statement;
    const QString newOrder = cutFrom(added, R"(order\s+by)"), order = cutFrom(select, R"(order\s+by)");
    // A union has to become one derived table first, or the condition would reach only its last
    // select. Its order is already cut off by then, since SQL Server takes no bare Order By in a
    // derived table.
    if (findClause(select, "union") < select.size()) select = sql("Select * From (%c) Report", select);
    const QString grouping = cutFrom(select, R"(group\s+by|having)");
    if (!added.isEmpty()) {
        const QString own = cutFrom(select, "where").mid(5).trimmed();
        // The brackets keep an Or on either side from escaping: B=1 Or C=2 with the condition "and
        // D=3" gives where (B=1 Or C=2) And (D=3).
        select += own.isEmpty() ? sql(" where (%c)", added) : sql(" where (%c) And (%c)", own, added);
    }
    QStringList parts{select, grouping, newOrder.isEmpty() ? order : newOrder};
    parts.removeAll(QString());
    return parts.join(u' ');
}

QString withoutOrder(QString statement) {
    cutFrom(statement, R"(order\s+by)");
    return statement;
}

ReportData readData(const ReportLayout& layout, const QString& condition, TFormInfo* window) {
    ReportData data;
    if (layout.statement.isEmpty()) return data;
    TZyQuery query = companyRecords(withCondition(layout.statement, condition));
    const sqlserver::ResultSet& records = query.rows();
    for (int column = 0; column < records.columnCount(); ++column) {
        const QString& name = records.column(column).name;
        data.addField(name, records.column(column).type == sqlserver::Type::Float);
        data.isMoney.back() = window && data.isAmount.back() && isMoneyIn(*window, name);
    }
    data.rows.resize(size_t(records.rowCount()));
    for (int row = 0; row < records.rowCount(); ++row)
        for (int column = 0; column < records.columnCount(); ++column)
            data.rows[size_t(row)].cells << records.text(row, column).trimmed();
    return data;
}

bool isPrintedAsText(const TZyColumn& column) {
    const bool shown = column.isNumber() || column.isDate() || column.ColumnType == EtText ||
                       column.ColumnType == EtTime || column.ColumnType == EtBoolean;
    return shown && column.ColumnModel != EmPassPic;
}

QString printedText(const TZyColumn& column, const QString& stored) {
    if (column.ColumnType == EtBoolean)
        return stored.isEmpty() || stored == u"0" || sameName(stored, u"False") ? QString() : QStringLiteral("✓");
    // A date mask with a blank middle part counts as no date and prints nothing.
    if (column.isDate()) return stored.contains(u"/  /") ? QString() : shownText(column, stored.trimmed());
    return editorText(column, stored).trimmed();
}
