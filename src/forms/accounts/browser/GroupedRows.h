// The visible rows of a grid under headings, each with the number of its rows and their totals. The grid stays behind
// it and follows the chosen row, so that commands find their current one.
#pragma once

#include <QTreeWidget>

class GridTable;

class GroupedRows : public QTreeWidget {
public:
    GroupedRows(GridTable& grid, QWidget* parent);
    void groupBy(const QList<int>& columns);  // each column gives a level of headings

private:
    void addGroups(QTreeWidgetItem* parent, const QList<int>& rows, const QList<int>& columns);
    QTreeWidgetItem* addLine(QTreeWidgetItem* parent, const std::function<QString(int column)>& textOf);

    GridTable& m_grid;
    QList<int> m_shown;  // the grid's columns
};
