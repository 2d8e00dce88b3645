// The rows that a search found, in a grid of their own that stands in the list's place until Ctrl+F12.
#pragma once

#include <QWidget>

class GridTable;
class QLabel;
class QToolButton;
class TZyStringGrid;

class FoundPane : public QWidget {
public:
    explicit FoundPane(QWidget* parent);
    void fill(const GridTable& list, const std::vector<int>& rows, const QString& searched);

    QToolButton* const showAll;
    TZyStringGrid* const SgMainT;

private:
    QLabel* m_searched;
};
