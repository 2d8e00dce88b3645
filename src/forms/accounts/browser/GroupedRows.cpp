/*
 * Builds a tree from the grid's visible rows. The constructor fixes the columns, groupBy gathers
 * the rows, and addGroups calls itself with one grouping column less each time, until the rows
 * themselves are the leaves. A line keeps the number of a grid row as data, and choosing the line
 * places the grid's cursor there. These numbers are a snapshot: after the grid's rows change,
 * groupBy has to run again.
 */
#include "forms/accounts/browser/GroupedRows.h"

#include "toolkit/grids/CellPainter.h"
#include "toolkit/look/Theme.h"
#include "toolkit/table/GridTable.h"
#include "toolkit/values/AmountRules.h"

#include <QHeaderView>

namespace {

constexpr int gridRow = Qt::UserRole, headingWidth = 260;

QString totalOf(const GridTable& grid, int column, const QList<int>& rows) {
    Amount total;
    for (const int row : rows) total += amountOrZero(grid.cell(column, row));
    return total.text();
}

}  // namespace

GroupedRows::GroupedRows(GridTable& grid, QWidget* parent) : QTreeWidget(parent), m_grid(grid) {
    QStringList titles;
    for (const int column : grid.screenColumns()) {
        // From here on a "place" is an index into m_shown and a column of the tree, while a
        // "column" is one of the grid. They differ, as column 0 is left out.
        if (column == 0) continue;
        m_shown << column;
        titles << grid.column(column).Title;
    }
    setHeaderLabels(titles);
    header()->setStretchLastSection(false);
    for (int place = 0; place < m_shown.size(); ++place)
        setColumnWidth(place, place == 0 ? headingWidth : grid.column(m_shown[place]).Width);
    setUniformRowHeights(true);
    connect(this, &QTreeWidget::currentItemChanged, this, [this](const QTreeWidgetItem* item) {
        if (item) m_grid.placeCursor(1, item->data(0, gridRow).toInt());
    });
}

void GroupedRows::groupBy(const QList<int>& columns) {
    QList<int> rows;
    for (const int row : m_grid.dataRows())
        if (!m_grid.rowState(row).Hidden && !m_grid.cell(m_shown.first(), row).isEmpty()) rows << row;
    {
        const QSignalBlocker quiet(this);
        clear();
    }
    addGroups(invisibleRootItem(), rows, columns);
    expandAll();
    // Signals are no longer blocked, so this also moves the grid's cursor. Without rows the item
    // is null, which the connected lambda passes over.
    setCurrentItem(topLevelItem(0));
}

void GroupedRows::addGroups(QTreeWidgetItem* parent, const QList<int>& rows, const QList<int>& columns) {
    if (columns.isEmpty()) {
        for (const int row : rows)
            addLine(parent, [&](int column) { return m_grid.cell(column, row); })->setData(0, gridRow, row);
        return;
    }
    // The hash has no order, so the list keeps the values as they first appear: A, B, A gives "A
    // (2)", then "B (1)".
    QStringList values;
    QHash<QString, QList<int>> members;
    for (const int row : rows) {
        const QString value = m_grid.cell(columns.first(), row).trimmed();
        if (!members.contains(value)) values << value;
        members[value] << row;
    }
    for (const QString& value : values) {
        const QList<int> group = members.value(value);
        QTreeWidgetItem* heading = addLine(parent, [&](int column) {
            if (column == m_shown.first()) return QStringLiteral("%1 (%2)").arg(value, QString::number(group.size()));
            return m_grid.column(column).FooterKind == fkSum ? totalOf(m_grid, column, group) : QString();
        });
        // A heading stands for the first row of its group, so that choosing it also puts the
        // cursor on a real row.
        heading->setData(0, gridRow, group.first());
        QFont bold = font();
        bold.setBold(true);
        for (int place = 0; place < m_shown.size(); ++place) heading->setFont(place, bold);
        addGroups(heading, group, columns.mid(1));
    }
}

QTreeWidgetItem* GroupedRows::addLine(QTreeWidgetItem* parent, const std::function<QString(int column)>& textOf) {
    QStringList cells;
    for (const int column : m_shown) cells << shownText(m_grid.column(column), textOf(column));
    auto* line = new QTreeWidgetItem(parent, cells);
    line->setSizeHint(0, {0, Measure::row});
    return line;
}
