// Columns and the texts of their rows, without a widget: the store behind the record grid, the transposed grid, the
// header fields of a form and the in-memory table. One value, one place; the kind tells the few differences.
// Rows count as on the screen: row 0 is the title row, data rows are 1 to rowCount()-1. Column 0 holds the row state.
#pragma once

#include "toolkit/ZyColumn.h"

#include <memory>
#include <vector>

class TZyQuery;

enum class TableKind { RecordGrid, Transposed, ColumnList, RamTable };

// The row-state text of column 0, read and written by its parts.
struct RowState;

class GridTable {
public:
    explicit GridTable(TableKind kind);
    ~GridTable();
    GridTable(const GridTable&) = delete;
    GridTable& operator=(const GridTable&) = delete;

    TableKind kind() const { return m_kind; }

    // Columns. References stay valid while the column exists.
    int columnCount() const;
    TZyColumn& column(int index);
    const TZyColumn& column(int index) const;
    TZyColumn& addColumn();
    void removeColumn(int index);
    void clearColumns();
    TZyColumn* ColumnByField(QStringView fieldName);
    TZyColumn* ColumnByName(QStringView displayName);
    TZyColumn* ColumnByCol(int screenColumn);
    int fieldIndex(QStringView fieldName) const;  // -1 when there is none
    int nameIndex(QStringView displayName) const;
    const std::vector<int>& screenColumns() const;  // column indexes in the order shown, the row-state column first
    void columnsChanged();                          // a name, visibility or place changed

    std::vector<TGroupColumn> Groups;

    // Rows
    int rowCount() const;
    void setRowCount(int count);
    int currentRow() const { return m_currentRow; }
    void setCurrentRow(int row);
    void AppRow(int row);
    void AppendRow();
    void DelRow(int row);
    void MoveRow(int from, int to);
    void Clear(int row);
    void Clear();
    void ClearAll();

    // Cells: setCell trims and wraps in two-line mode, setShown stores what was typed.
    QString cell(int column, int row) const;
    void setCell(int column, int row, const QString& value);
    void setShown(int column, int row, const QString& value);
    QString GetByField(QStringView fieldName, int row) const;
    void SetByField(QStringView fieldName, int row, const QString& value);
    QString GetByName(QStringView displayName, int row) const;
    void SetByName(QStringView displayName, int row, const QString& value);

    RowState rowState(int row) const;
    void setRowState(int row, const RowState& state);

    // Records and the database
    TDualList ToDualList(int row, bool calculated) const;
    void setDualList(int row, const TDualList& record);
    void FillGrid(TZyQuery& query, bool readOnly);
    void DataBaseToRow(TZyQuery& query, int row);
    bool IsEmptyRow(int row) const;
    bool CanSaveRow(int row) const;

    // Footers and order
    void CalculateFooter(TZyColumn& column);
    void CalCulateFooter();
    void Sort(int column);

    bool Modify = false;

private:
    struct Store;
    TableKind m_kind;
    int m_currentRow = 0;
    std::unique_ptr<Store> m_store;
};
