// The rows that a search found, in a grid of their own that stands in the list's place until Ctrl+F12.
#pragma once

#include <QHash>
#include <QWidget>

class GridTable;
class QLabel;
class QToolButton;
class TZyStringGrid;

class FoundPane : public QWidget {
public:
    explicit FoundPane(QWidget* parent);
    void fill(const GridTable& list, const std::vector<int>& rows, const QString& searched);
    int currentRowOfList() const;
    int rowsInList() const { return m_rowsInList; }  // when it was searched

    QToolButton* const showAll;
    TZyStringGrid* const SgMainT;

private:
    QLabel* m_searched;
    int m_rowsInList = 0;
    QHash<int, int> m_rows;  // of the list, by the ids of the found ones, which may be sorted
};
