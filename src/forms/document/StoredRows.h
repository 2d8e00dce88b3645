// The rows of a stored document as its window read or saved them. Fields for which the form has no column stay in
// hidden columns, so that formulas find them and a save writes them back.
#pragma once

#include "catalog/PaperFields.h"
#include "toolkit/table/GridTable.h"
#include "toolkit/values/Amount.h"

class StoredRows {
public:
    // Columns of invoices and returns, about the order, invoice or notes that a row's goods come from.
    static inline const QStringList origins{goodsFrom::order, goodsFrom::papers, orderLine::ordered,
                                            orderLine::delivered, "NoteParts"};

    // Notes the rows on show, and fills their hidden columns. `perRow`: stored records in each row of the grid. Date
    // and party of a row aren't kept if the header has the same, so that they follow the header.
    void read(GridTable& grid, const QString& table, const TZyQuery& header, const TZyQuery& records, int perRow);

    void note(const GridTable& grid);  // notes the rows as they were just saved

    bool isNew(const GridTable& grid, int row) const { return !m_cells.contains(grid.rowId(row)); }
    bool isUntouched(const GridTable& grid, int row) const;
    enum class Change { None, OnlyAdded, Other };
    // What has changed in the rows since they were read or saved. Only cells that the user can type in count, since
    // others may follow the header.
    Change changeOf(const GridTable& grid) const;
    // Whether each item that was read or saved still stands in a stored row, and not only in a list's new ones.
    bool keepsItems(const GridTable& grid) const;
    // Text of the cell when the row was read or saved; "" in a new row.
    QString storedCell(const GridTable& grid, int row, int column) const;
    QString storedItem(const GridTable& grid, int row) const;  // item of the row when it was read or saved; "": new row
    QStringList storedItems(const GridTable& grid) const;      // items of all rows as they were read or saved
    // Text of the cell in the first row that had an item when the rows were read or saved.
    QString cellOfFirstItem(const GridTable& grid, int column) const;
    // Sum of the column in the rows of the same item that stood above this one when they were read or saved, also in
    // rows deleted since.
    Amount storedAbove(const GridTable& grid, int row, int column) const;
    // Empties a stored row's hidden columns if the row has got another item.
    void dropOfOtherItem(GridTable& grid, int row) const;
    // Adds the row's hidden columns to the record that a save writes.
    static void addTo(TDualList& record, const GridTable& grid, int row);
    // Gives a field of the row a number, if need be in a hidden column.
    static void keep(GridTable& grid, int row, const QString& field, const QString& number);
    static void drop(GridTable& grid, int row);  // forgets the fields that the row keeps in hidden columns

    // Gives each of several rows with the same item a number of its own (LineId). Returns and deliveries name their row
    // by this number, since each save writes all rows anew. A row deleted and typed again before the save keeps its
    // number.
    void numberLines(GridTable& grid);

    // Completes new records that no row shows, such as that of the product in a production's header: fields that the
    // save doesn't write come from the old records, `stored`.
    static void addToUnseen(std::vector<TDualList>& records, const QString& itemField, const QString& table,
                            TZyQuery& stored);

private:
    struct Line {
        QString item;
        Amount price;
    };
    static Line lineIn(const GridTable& grid, int row);

    bool isAsTyped(const GridTable& grid, int row) const;

    QHash<int, QStringList> m_cells;  // each row's cells when last read or saved, by GridTable::rowId()
    QList<int> m_order;               // these rows from top to bottom
    // item and price of rows with a LineId, by LineId; also of rows deleted since the document was read
    QMap<int, Line> m_lines;
};
