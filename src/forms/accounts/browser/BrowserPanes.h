// What stands round the grid of a browser: the search line above, the details beside it, the voucher lines below.
#pragma once

#include "toolkit/grids/ZyStringGrid.h"

class PictureView;
class TFormInfo;
class TZyRStringGrid;

class CodeDetailPane : public QWidget {
public:
    explicit CodeDetailPane(QWidget* parent);
    void showCode(const TFormInfo& form, const QString& code);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;  // a double click enlarges the picture

private:
    TZyRStringGrid* m_fields;
    PictureView* m_picture;
};

class HistoryPane : public TZyStringGrid {
public:
    explicit HistoryPane(QWidget* parent);
    void showLinesOf(const GridTable& accounts);  // lines of the account in the current row, with running balances
};

void addStockColumns(GridTable& grid);  // code, group, name and the two stocks of an item
