// The rows of a stored document as its window read them. Fields without a column in the form stay in hidden columns, so
// that formulas find them and a save writes them back. A save leaves untouched rows as they were.
#pragma once

#include "toolkit/table/GridTable.h"
#include "toolkit/values/Amount.h"

class StoredRows {
public:
    // Columns of goods that name the order, invoice or notes that a row comes from, with what these have of it.
    static inline const QStringList origins{"FC17", "FC20", "FC14", "FC15", "NoteParts"};

    // `perRow`: number of records that became a row of the grid. Values that a record shares with its header follow the
    // header.
    void read(GridTable& grid, const QString& table, const TZyQuery& header, const TZyQuery& records, int perRow);

    void note(const GridTable& grid);  // behind a save: the window needn't read its document again

    bool isNew(const GridTable& grid, int row) const { return !m_cells.contains(grid.rowId(row)); }
    bool isUntouched(const GridTable& grid, int row) const;
    enum class Change { None, OnlyAdded, Other };
    Change changeOf(const GridTable& grid) const;  // in what can be typed: the others may follow the header
    QString storedCell(const GridTable& grid, int row, int column) const;  // as it was read; "" in a new row
    QString storedItem(const GridTable& grid, int row) const;              // "" for a new row
    void dropOfOtherItem(GridTable& grid, int row) const;  // once another item was typed over the stored one
    static void addTo(TDualList& record, const GridTable& grid, int row);  // what the form has no column for
    static void keep(GridTable& grid, int row, const QString& field, const QString& number);  // such a value
    static void drop(GridTable& grid, int row);                                               // all of them

    // Gives rows of the same item lasting numbers (LineId), since each save writes all rows anew, and documents that
    // take from a row name it by that number. A row that was deleted and typed again is recognised by its price.
    void numberLines(GridTable& grid);

    // Records that no row shows, such as that of a product, keep what their save doesn't write. `stored` are the old
    // ones.
    static void addToUnseen(std::vector<TDualList>& records, const QString& itemField, const QString& table,
                            TZyQuery& stored);

private:
    struct Line {
        QString item;
        Amount price;
    };
    static Line lineIn(const GridTable& grid, int row);

    bool isAsTyped(const GridTable& grid, int row) const;

    QHash<int, QStringList> m_cells;  // of each column, by the row's id
    QMap<int, Line> m_lines;          // item and price by LineId, also of rows that were deleted
};
