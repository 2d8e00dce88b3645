// The right mouse button on a column's title offers sizes and colours for its cells and its title. They last as long as
// the window; the column dialog stores a layout.
#pragma once

#include <QObject>

class TZyColumn;
class TZyStringGrid;

class ColumnStyleMenu : public QObject {
public:
    explicit ColumnStyleMenu(TZyStringGrid& grid);  // the grid owns the menu

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void popUp(TZyColumn& column, QPoint place);

    TZyStringGrid& m_grid;
};
