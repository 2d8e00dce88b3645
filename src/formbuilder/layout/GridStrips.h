// Strips that follow the columns of a table over a query: totals below it, names of column groups above it. The record
// grid paints its own strips and needs none of this.
#pragma once

#include "toolkit/table/GridTable.h"

#include <QWidget>

struct StripCell {
    QString text;
    int width = 0;
    TAlignment alignment = taCenter;
    int printWidth = 0;
    int furtherColumns = 0;  // that a group spans beside its first one
};

// One cell for each column shown; empty when no column has a footer. `sum` answers the total of a screen column.
std::vector<StripCell> FillFooterGrid(GridTable& columns);
std::vector<StripCell> FillFooterGridFromDBGrid(const GridTable& columns, const std::function<double(int)>& sum);
// Runs of neighbouring columns with one group, from the first scrolled column on; empty without groups.
std::vector<StripCell> FillGroupHeaderGrid(const GridTable& columns, int firstScrolled);

class GridStrip : public QWidget {
    Q_OBJECT

public:
    enum class Kind { Footer, Groups };
    GridStrip(Kind kind, QWidget* parent);
    void setCells(std::vector<StripCell> cells);  // hides itself without any

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    Kind m_kind;
    std::vector<StripCell> m_cells;
};
