// Columns and the texts of their rows, without a widget. The record grid, the transposed grid, a form's header fields
// and the in-memory table all keep their values here. Rows count as on the screen: row 0 has the titles, data rows are
// 1 to rowCount()-1. Column 0 holds the row's state.
#pragma once

#include "toolkit/table/RowState.h"
#include "toolkit/table/ZyColumn.h"

#include <QFlags>
#include <QHash>

#include <iterator>
#include <memory>
#include <vector>

class TZyQuery;
class Amount;
struct FooterPart;
struct FooterRule;
struct FooterTotal;
namespace sqlserver {
class ResultSet;
}

enum class TableKind { RecordGrid, Transposed, ColumnList, RamTable };

// clang-format off
enum TAdvOption {
    CanExtend = 1 << 0, CanInsert = 1 << 1, CanDelete = 1 << 2, CanUpRow = 1 << 3, CanDownRow = 1 << 4,
    EnterNext = 1 << 5, DualColor = 1 << 6, Highlight = 1 << 7, ShowGroup = 1 << 8, GradientShow = 1 << 9,
    ShowImportant = 1 << 10, AoFixWidth = 1 << 11, CanShowTumb = 1 << 12, ShowTwoLine = 1 << 13
};
// clang-format on
Q_DECLARE_FLAGS(TAdvOptions, TAdvOption)
Q_DECLARE_OPERATORS_FOR_FLAGS(TAdvOptions)

// Told of every change, so that a window can show it. Calls may come from inside its own event handlers.
class TableFace {
public:
    virtual ~TableFace() = default;
    virtual void cellChanged(int column, int row) = 0;  // column index; for a row's state column 0
    virtual void rowsChanged() = 0;                     // their number or order, or many cells at once
    virtual void columnsChanged() = 0;
    virtual void cursorMoved() = 0;
    virtual void footerChanged(TZyColumn&) {}
    // Rows or columns are about to change: stores the text of an open editor (with the events due) or drops it.
    virtual void closeEditor(bool /*store*/) {}
};

struct GroupSpan {  // neighbouring screen columns with one group name, and the caption above them
    int firstCol = 0, lastCol = 0;
    int width = 0;
    QString title;
    const TGroupColumn* group = nullptr;  // null: a gap without caption
};

class GridTable;

// for (const int row : table.dataRows()): what the loop itself adds or takes out counts at once.
struct DataRows {
    const GridTable& table;

    struct Place {
        int row;
        const GridTable& table;
        int operator*() const { return row; }
        Place& operator++() { return ++row, *this; }
        bool operator!=(std::default_sentinel_t) const;
    };
    Place begin() const { return {1, table}; }
    std::default_sentinel_t end() const { return {}; }
};

class GridTable {
public:
    explicit GridTable(TableKind kind);
    virtual ~GridTable();
    GridTable(const GridTable&) = delete;
    GridTable& operator=(const GridTable&) = delete;

    TableKind kind() const { return m_kind; }
    void setFace(TableFace* face) { m_face = face; }
    TableFace* face() const { return m_face; }
    std::weak_ptr<const void> life() const { return m_life; }  // expired once an event closed the form

    // Columns. References stay valid while the column exists.
    int columnCount() const { return int(m_columns.size()); }
    TZyColumn& column(int index) { return *m_columns[size_t(index)]; }
    const TZyColumn& column(int index) const { return *m_columns[size_t(index)]; }
    TZyColumn& addColumn();
    void removeColumn(int index);
    void clearColumns();
    void moveColumn(int from, int to);  // with its values
    TZyColumn* ColumnByField(QStringView fieldName);
    TZyColumn* ColumnByName(QStringView displayName);
    TZyColumn* ColumnByCol(int screenColumn);     // null for the row-state column
    int fieldIndex(QStringView fieldName) const;  // -1 when there is none
    int nameIndex(QStringView displayName) const;
    bool LocateField(QStringView fieldName) const;
    const std::vector<int>& screenColumns() const;  // column indexes in the order shown, the row-state column first
    int VisibleColumn() const { return int(screenColumns().size()); }
    int RealToColumn(int screenColumn) const;  // 0: no such screen column
    int realCol(int column) const;             // the column's place on the screen; 0: it is hidden
    void columnsChanged();                     // a name, visibility or place changed

    std::vector<TGroupColumn> Groups;
    const TGroupColumn* GroupByName(QStringView name) const;
    std::vector<GroupSpan> groupSpans(int firstScrolledCol) const;  // empty while no group is used

    // Settings and events
    bool Readonly = false, Moveonly = false, Modify = false, Resizing = false;
    bool FirstShow = false;     // the events of leaving and entering cells run only while it is on
    bool NoExitColumn = false;  // no events when the row changes
    TAdvOptions AdvOptions;
    TLanguage Language = LaParent;
    int SortKind = 0;  // direction of the arrow in sorted titles: 0 up
    int DefaultBreak = 30;
    TColor AColor = 0xFFFFFF, BColor = 0xF0FBFF, HighColor = 0xFF0000;
    FontSpec HighFont;
    TColor StateColor[10] = {};
    TEventEdit OnEndRow, OnChangeFooter, OnTitleClick, OnShowDetail;
    std::function<void(int from, int to)> OnRowMoved;
    std::function<void()> OnResizeColumn;
    // Width of a text in a column's font: set by the window that can measure, else no text is wrapped.
    std::function<int(const TZyColumn& column, QStringView text)> measureText;

    // Rows
    int rowCount() const;
    DataRows dataRows() const { return {*this}; }
    void setRowCount(int count);
    int rowId(int row) const;  // stays with the values of a row wherever it moves
    void AppRow(int row);
    void AppendRow();  // at the end, current, without column events
    void DelRow(int row);
    void DelRow1(int row);           // the last remaining row is emptied instead of taking its defaults
    void MoveRow(int from, int to);  // swaps the values; colours and flags stay
    void Clear(int row);             // to the defaults
    void Clear();
    void Clear1(int row);      // as Clear, but row 1 is emptied
    void SetDefualt(int row);  // the defaults of the columns on the screen only
    void ClearAll(int row);    // to ""
    void ClearAll();
    void ClearDefault();                                  // forgets the columns' defaults
    void copyRows(const GridTable& source, bool colors);  // the values of all data rows, by column index
    void refresh();                                       // many cells or colours changed: show them again

    // The current cell. Moving runs the column events once a window or a test has attached its protocol.
    int currentRow() const { return m_row; }
    int currentCol() const { return m_col; }
    void setCurrentRow(int row) { select(m_col, row); }
    void setCurrentCol(int col) { select(col, m_row); }
    bool select(int col, int row);       // false: the current cell refused to be left
    void placeCursor(int col, int row);  // without events
    void RowMove(int row);               // clamped
    void ColMove(int col);
    void CancelUpdate() { m_suspended = true; }  // no column events until EnableUpdate
    void EnableUpdate() { m_suspended = false; }
    bool eventsActive() const { return FirstShow && !m_suspended && !m_columns.empty(); }
    void setSelector(std::function<bool(int col, int row)> selector) { m_selector = std::move(selector); }

    // Cells by column index: setCell trims, setShown stores what was typed. Outside the table "" and no change.
    QString cell(int column, int row) const;
    void setCell(int column, int row, const QString& value);
    void setShown(int column, int row, const QString& value);
    QString GetByField(QStringView fieldName, int row) const;
    void SetByField(QStringView fieldName, int row, const QString& value);
    QString GetByName(QStringView displayName, int row) const;  // in the in-memory table by field name too
    void SetByName(QStringView displayName, int row, const QString& value);
    TCell Cell(int screenColumn, int row) { return TCell(*this, screenColumn, row); }
    // Stores the text on two lines, broken at the last blank within DefaultBreak characters.
    void BreakStr(const QString& text, int screenColumn, int row);
    void BreakStr(const QString& text, QStringView fieldName, int row);
    QString twoLines(int column, const QString& text) const;  // with a line break where two-line mode wraps it

    RowState rowState(int row) const;
    void setRowState(int row, const RowState& state);
    void setRowColor(int row, TColor color);  // 0 changes nothing
    void setRowCanEdit(int row, bool on);
    void setRowHidden(int row, bool on);
    bool isLocked(int row) const;  // its column "Lock" holds "-"

    // Records and the database
    TDualList ToDualList(int row, bool calculated) const;
    TDualList DualList(int row) const;  // every column with a field name, header fields with their value
    void FillGrid(TZyQuery& query, bool readOnly);
    void DataBaseToRow(TZyQuery& query, int row);
    void RowToDataBase(TZyQuery& query, int row) const;  // into the record that the query is editing
    bool IsEmptyRow(int row) const;                      // no required column holds anything
    bool CanSaveRow(int row) const;                      // every required column holds something, numbers not "0"

    // Footers and order
    void CalculateFooter(TZyColumn& column);
    void CalCulateFooter();
    void updateTotals();                        // the same without OnChangeFooter
    Amount sumOf(QStringView fieldName) const;  // of its amounts; a changed row costs that row
    void Sort(int column);
    void arrangeRows(const std::vector<int>& order);  // every data row once; colours and flags stay at their places

protected:
    int firstColumn() const { return m_kind == TableKind::ColumnList ? 0 : 1; }
    void insertRow(int row, RowState state);

private:
    friend class TZyColumn;
    struct Store;

    // Fields and transposed grids keep each value in its column.
    bool ownValues() const { return m_kind == TableKind::Transposed || m_kind == TableKind::ColumnList; }
    template <class NameOf>
    int findColumn(QHash<size_t, int>& hints, QStringView name, NameOf nameOf) const;
    void renumberColumns();
    void startRow(int row);
    int rowOfId(int id) const;
    void codeForName(const TZyColumn& column, QString& value) const;
    void removeRow(int row, bool keepDefaults);
    void clearRow(int row, bool toDefaults);
    void clearTable(bool toDefaults);
    std::vector<int> bindFields(const TZyQuery& query);
    void fillRow(const sqlserver::ResultSet& records, int record, int row, const std::vector<int>& bound);
    void fillRecord(TZyQuery& query, bool readOnly);
    FooterRule footerRule(const TZyColumn& column) const;
    FooterPart footerPart(const FooterRule& rule, int row) const;
    FooterTotal& footerTotal(int column, const FooterRule& rule) const;
    QString footerText(const TZyColumn& column);
    bool needsCompleteRows(const FooterRule& rule) const;
    bool closeEditor(bool store);                 // false: a script closed the form, and the table is gone
    int closeEditorKeeping(int row, bool store);  // where the row stands afterwards; 0: row or table are gone
    void notifyRows();

    TableKind m_kind;
    std::vector<std::unique_ptr<TZyColumn>> m_columns;
    std::unique_ptr<Store> m_store;
    TableFace* m_face = nullptr;
    std::function<bool(int, int)> m_selector;
    std::shared_ptr<const void> m_life;
    int m_row = 1, m_col = 1;
    bool m_suspended = false;
};

inline bool DataRows::Place::operator!=(std::default_sentinel_t) const {
    return row < table.rowCount();
}
