// The common part of the record grid and the transposed grid: a face of a GridTable that scrolls, paints its rows,
// edits in place and gives every key and click to the selection protocol. Code changes the table, never the grid.
#pragma once

#include "toolkit/grids/CellPainter.h"
#include "toolkit/grids/GridGeometry.h"
#include "toolkit/grids/SeenRows.h"
#include "toolkit/table/SelectionProtocol.h"

#include <QAbstractScrollArea>

class PickListPopup;
class TGridInplaceEdit;

class TZyVelmoraGrid : public QAbstractScrollArea, public TableFace, protected GridWindow {
    Q_OBJECT

public:
    ~TZyVelmoraGrid() override;

    GridTable& table() const { return m_table; }
    SelectionProtocol& protocol() { return *m_protocol; }

    int defaultRowHeight() const { return m_rowHeight; }
    void setDefaultRowHeight(int height);
    // Shown instead of the rows while there are none: one sentence and the key that helps.
    void setEmptyNote(const QString& sentence, const QString& help);

    bool isEditing() const;
    // Called before a command of the window reads the table or moves its rows: a changed cell is stored, its script
    // runs, and the editor closes, unless its text is no value. Keys do this by themselves; buttons that don't take the
    // focus need the call. False: the cell refused, or the window was closed.
    bool finishEdit();
    void showEditor();
    void dropDownList();
    QRect cellRect(int col, int row);  // on the viewport
    bool hasKeyboard() const;
    TLanguage keyboard() const { return m_keyboard; }

    // Tells which cells Enter and Tab pass, such as a price in currency for a bill without one. A user who goes to such
    // a cell himself types there as usual.
    std::function<bool(const TZyColumn& column)> passes;
    bool isPassed(const TZyColumn& column) const { return passes && passes(column); }

Q_SIGNALS:
    void currentChanged(int col, int row);
    void currentRowEdited(int column);  // a cell of the row with the cursor has another value; column index
    void doubleClicked(int col, int row);

protected:
    TZyVelmoraGrid(std::unique_ptr<GridTable> own, GridTable* shared, QWidget* parent);
    void start();  // by the constructor of the last class

    bool hasEmptyNote() const { return !m_emptySentence.isEmpty(); }

    // Differences between the usual and the transposed grid
    virtual TZyColumn* columnAt(int col, int row) const = 0;
    virtual QString textAt(int col, int row) const = 0;
    virtual void arrange(GridGeometry& geometry) = 0;  // columns, rows and strips
    virtual void measureChanged(GridGeometry&) {}      // measures rows anew whose cells have changed
    virtual void drawFixedCell(QPainter& painter, int row, const QRect& cell) = 0;
    virtual void drawStrips(QPainter& painter, const QRect& dirty) = 0;
    virtual QColor rowFill(int row) const = 0;
    virtual void adjustText(int, CellStyle&) const {}           // changes the style of a row's cell
    virtual bool fillsCells(int row) const { return row > 0; }  // a column's own colour shows in this row
    virtual bool gridKey(QKeyEvent&) { return false; }          // gets each key before the common keys are tried
    virtual void titleClicked(int) {}                           // by screen column
    virtual void mouseReleased() {}                             // any button, wherever
    virtual void columnResized(int col, int width) = 0;
    virtual bool inBlock(int, int) const { return false; }
    virtual void blockDragged(int, int) {}

    bool move(int col, int row);  // with all events
    GridGeometry& geometryNow();
    void updateRow(int row);
    void arrangeLater();
    void later();   // repaint, and settle() when the present event is over
    void settle();  // scroll bars, current cell in view, editor in place
    int nextRow(int row, int step) const;

    // TableFace
    void cellChanged(int column, int row) override;
    void rowsChanged() override;
    void columnsChanged() override;
    void cursorMoved() override;
    void footerChanged(TZyColumn& column) override;
    void closeEditor(bool store) override;
    // GridWindow
    std::optional<QString> editorText() override;
    void closeEditor() override;
    void openEditor() override;
    void keepEditorOpen(bool on) override;
    void setKeyboard(TLanguage language) override { m_keyboard = language; }
    void showMessage(const QString& text) override;
    void showFault(const QString& why) override;

    bool event(QEvent* event) override;
    bool viewportEvent(QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void scrollContentsBy(int dx, int dy) override;
    void keyPressEvent(QKeyEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    void changeEvent(QEvent* event) override;
    bool focusNextPrevChild(bool) override { return false; }  // Tab moves between cells

private:
    struct ColumnLook;
    enum class CellButton { None, List, Dots };

    bool bindEditor(bool typing);
    void placeEditor();
    void showList();
    QRect withoutLines(const QRect& cell) const;
    QRect placeOfText(const QRect& cell) const;
    void choose(int index, const QString& text);  // from the pick list
    void leave(Qt::FocusReason reason);
    CellButton cellButton() const;
    QRect cellButtonRect() const;
    int columnEdgeAt(const QPoint& position);
    bool isAimed(const QMouseEvent& click);
    void goNextField();
    void goOn();
    bool moveByKey(const QKeyEvent& event);
    bool moveByTab(int step);
    int textCell(int col, int row, int step) const;
    void beginRow(int col);
    bool pressKey(QKeyEvent& event);
    void leaveByTab(bool forward);
    bool pressF2();
    bool cancelEdit();

    ColumnLook lookOf(const TZyColumn* column) const;
    void drawRows(QPainter& painter, const QRect& dirty);
    void alignFigures(std::vector<ColumnLook>& looks, const std::vector<int>& cols, int row) const;
    void drawLines(QPainter& painter, const std::vector<int>& cols, int first, int last);
    void drawCell(QPainter& painter, int col, int row, const ColumnLook& look);
    void drawLinesOfText(QPainter& painter, const QRect& place, const TZyColumn& column, const QString& text,
                         const CellStyle& style);
    void drawCurrent(QPainter& painter);

    std::unique_ptr<GridTable> m_own;
    GridTable& m_table;
    std::unique_ptr<SelectionProtocol> m_protocol;
    GridGeometry m_geometry;
    SeenRows m_seen;
    TGridInplaceEdit* m_editor;
    QWidget *m_aboveBar, *m_belowBar;  // beside the strips, where the scroll bar has nothing to do
    PickListPopup* m_list = nullptr;
    QString m_emptySentence, m_emptyHelp;
    TLanguage m_keyboard = laFarsi;
    int m_rowHeight;
    int m_resizedCol = -1, m_resizeFrom = 0, m_resizeWidth = 0;
    QPoint m_pressed{-1, -1};  // column and row under the last mouse press
    QPoint m_shownCursor{-1, -1};
    bool m_pressedCurrent = false, m_totalsDue = false;
    bool m_arrangeDue = true, m_cursorDue = false, m_editorDue = false, m_editorStays = false, m_laterPosted = false;
};
