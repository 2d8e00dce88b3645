// The record grid: one record a row, titles and their groups above, totals below. Set up columns, rows and events on
// its table (GridTable); switch table().FirstShow on once they are loaded, from then on the scripts of the cells run.
//
//     TZyStringGrid grid(context.table, panel);      // or TZyStringGrid grid(panel) with a table of its own
//     grid.table().AdvOptions |= EnterNext | ShowImportant;
//
// Keys: typing starts an entry, F2 opens it or its picker, Enter goes on, Esc takes back, Shift with arrows marks a
// block, Ctrl+C and Ctrl+V exchange it with a spreadsheet.
#pragma once

#include "toolkit/grids/ZyVelmoraGrid.h"
#include "toolkit/table/GridClipboard.h"
#include "toolkit/table/PastedInto.h"

// How a row of a list stands out from its data: brought forward from before, the sum of the rows above it, or a code
// that has others below it.
enum class RowLook { Data, BroughtForward, Subtotal, Group };

class TZyStringGrid : public TZyVelmoraGrid {
    Q_OBJECT

public:
    explicit TZyStringGrid(QWidget* parent = nullptr);
    explicit TZyStringGrid(GridTable& table, QWidget* parent = nullptr);  // lives longer than the grid

    // The footer strip shows itself once a column has a footer kind, unless this says otherwise.
    void setFooterShown(bool shown);

    void setRowLook(std::function<RowLook(int row)> lookOfRow);
    // A few names and figures that are read across: the names end behind the longest one, and of the figures below zero
    // only results are red.
    void showAsStatement(std::function<bool(int row)> isResult);

    int titlesHeight() const;
    int footerHeight() const;
    QRect block() const;  // marked cells as columns and rows; the current cell when nothing is marked
    void copyBlock() const;
    void pasteBlock();
    bool takesLists() const;                  // somebody types rows here
    void enterList(const CopiedCells& list);  // as if pasted
    void setPastedInto(std::function<PastedInto()> window) { m_pastedInto = std::move(window); }

protected:
    TZyColumn* columnAt(int col, int row) const override;
    QString textAt(int col, int row) const override;
    void arrange(GridGeometry& geometry) override;
    QColor rowFill(int row) const override;
    bool fillsCells(int row) const override;
    bool hasRecords() const override;
    void adjustText(int row, CellStyle& style) const override;
    void drawFixedCell(QPainter& painter, int row, const QRect& cell) override;
    void drawStrips(QPainter& painter, const QRect& dirty) override;
    bool gridKey(QKeyEvent& event) override;
    void titleClicked(int col) override;
    void mouseReleased() override;
    void columnResized(int col, int width) override;
    void columnsChanged() override;
    void footerChanged(TZyColumn& column) override;
    bool inBlock(int col, int row) const override;
    void blockDragged(int col, int row) override;
    void cellChanged(int column, int row) override;
    void measureChanged(GridGeometry& geometry) override;
    void cursorMoved() override;

private:
    int groupsHeight() const;
    int rowHeightOf(int row) const;
    int widestText() const;  // screen column; -1: no column shows texts
    int longestText(int col) const;
    int totalWidth(int col) const;
    bool isTyped() const;
    void narrowTexts(std::vector<int>& widths, int missing) const;
    void spread(std::vector<int>& widths, int room) const;
    void drawTitle(QPainter& painter, int col);
    void FillGroupHeaderGrid(QPainter& painter);
    QString totalText(int col) const;
    QRect totalPlace(int col, int textWidth);
    void FillFooterGrid(QPainter& painter);
    void drawSeparator(QPainter& painter, const QRect& strip) const;
    int countColumn() const;
    void setBlockEnd(int col, int row);
    void unmark();

    std::optional<bool> m_footer;
    std::function<RowLook(int row)> m_rowLook;
    std::function<bool(int row)> m_isResult;
    QPoint m_blockEnd{-1, -1};
    std::function<PastedInto()> m_pastedInto = [] { return PastedInto(); };
    int m_widened = -1;                            // screen column
    std::optional<std::pair<int, int>> m_dragged;  // the dragged column's own and shown width, before the mouse moved
    std::vector<int> m_chosen;       // all widths since the user dragged one; they hold while the grid keeps its own
    int m_chosenFor = 0;             // the grid's width when the user dragged
    std::vector<int> m_changedRows;  // rows whose height may have changed
};
