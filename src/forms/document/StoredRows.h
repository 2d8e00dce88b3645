// The rows of a stored document as its window read them. Fields for which the form has no column stay in hidden
// columns, so that formulas find them and a save writes them back. A save leaves untouched rows as they were.
#pragma once

#include "toolkit/table/GridTable.h"
#include "toolkit/values/Amount.h"

class StoredRows {
public:
    // Columns that say from which order, invoice or notes a row of goods comes, and which part of these it takes.
    static inline const QStringList origins{"FC17", "FC20", "FC14", "FC15", "NoteParts"};

    // `perRow`: stored records in each row of the grid. A value that a record has in common with its header isn't kept,
    // so that it follows the header.
    void read(GridTable& grid, const QString& table, const TZyQuery& header, const TZyQuery& records, int perRow);

    void note(const GridTable& grid);  // notes the rows as they were just saved

    bool isNew(const GridTable& grid, int row) const { return !m_cells.contains(grid.rowId(row)); }
    bool isUntouched(const GridTable& grid, int row) const;
    enum class Change { None, OnlyAdded, Other };
    // Compares only cells that users type, since others may follow the header.
    Change changeOf(const GridTable& grid) const;
    // Text of the cell when the row was read; "" in a new row.
    QString storedCell(const GridTable& grid, int row, int column) const;
    QString storedItem(const GridTable& grid, int row) const;  // item of the row when it was read; "" in a new row
    void dropOfOtherItem(GridTable& grid, int row) const;  // clears the hidden columns if the row has got another item
    // Adds the fields that only hidden columns have to the record that a save writes.
    static void addTo(TDualList& record, const GridTable& grid, int row);
    // Puts a number into a hidden column.
    static void keep(GridTable& grid, int row, const QString& field, const QString& number);
    static void drop(GridTable& grid, int row);  // clears the row's hidden columns

    // Numbers rows with the same item (LineId). Each save writes all rows anew, but a return or delivery names its row
    // by this number. A row that was deleted and typed again is recognised by its price.
    void numberLines(GridTable& grid);

    // Completes the new records from the old ones, `stored`, with fields that the save doesn't write. This is for
    // records that no row shows, such as that of a product.
    static void addToUnseen(std::vector<TDualList>& records, const QString& itemField, const QString& table,
                            TZyQuery& stored);

private:
    struct Line {
        QString item;
        Amount price;
    };
    static Line lineIn(const GridTable& grid, int row);

    bool isAsTyped(const GridTable& grid, int row) const;

    QHash<int, QStringList> m_cells;  // cells of each row as stored, by the row's id
    QMap<int, Line> m_lines;          // item and price of each LineId, also of deleted rows
};
