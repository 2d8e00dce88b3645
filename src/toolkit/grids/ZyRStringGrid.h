// The transposed grid: one record as a list, every column of the table a row of title and value.
#pragma once

#include "toolkit/grids/ZyVelmoraGrid.h"

class TZyRStringGrid : public TZyVelmoraGrid {
    Q_OBJECT

public:
    explicit TZyRStringGrid(QWidget* parent = nullptr);
    explicit TZyRStringGrid(GridTable& table, QWidget* parent = nullptr);  // lives longer than the grid

    void setTitleWidth(int width);

protected:
    TZyColumn* columnAt(int col, int row) const override;
    QString textAt(int col, int row) const override;
    void arrange(GridGeometry& geometry) override;
    QColor rowFill(int row) const override;
    void drawFixedCell(QPainter& painter, int row, const QRect& cell) override;
    void drawStrips(QPainter& painter, const QRect& dirty) override;
    void columnResized(int col, int width) override;
    void cellChanged(int column, int row) override;

private:
    void drawTitle(QPainter& painter, const QRect& cell, const TZyColumn& column, bool selected);

    int m_titleWidth = 130;
};
