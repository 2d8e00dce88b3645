// What a grid table keeps: rows as vectors of texts, so that inserting, deleting and sorting move handles, and footer
// totals that follow single changed rows instead of being added up again.
#pragma once

#include "toolkit/table/GridTable.h"
#include "toolkit/table/RowSource.h"
#include "toolkit/values/Amount.h"

#include <QHash>

struct TableRow {
    RowState state;
    int id = 0;
    int record = read;  // of the table's source, as long as nothing needed the row's own texts
    QStringList cells;  // by column index; [0] stays empty. A copied row shares them until one is written

    static constexpr int read = -1;
    void swapValues(TableRow& other) {
        std::swap(id, other.id);
        std::swap(record, other.record);
        cells.swap(other.cells);
    }
};

// A row's share in a column's footer.
struct FooterPart {
    Amount value;
    bool counts = false;
    bool operator==(const FooterPart&) const = default;
};

// Everything outside the rows that a total depends on: when it differs, the total is made anew.
struct FooterRule {
    TSummaryKind kind = fkNone;
    TVelmoraEditorType type = EtText;
    int valueColumn = -1, notSumColumn = -1;
    size_t requiredColumns = 0;
    std::optional<QString> headerValue;  // of a column outside the rows
    QChar thousands;
    bool operator==(const FooterRule&) const = default;
};

struct FooterTotal {
    FooterRule rule;
    int epoch = -1;
    size_t seen = 0;                // of the changed rows
    std::vector<FooterPart> parts;  // none in a long list, until one of its rows changes
    size_t bareRows = 0;            // so many, with the title row, were added up without them
    Amount sum, extreme;
    int count = 0;
    bool extremeKnown = false;
};

struct GridTable::Store {
    std::vector<TableRow> rows;
    std::shared_ptr<RowSource> source;  // of the rows with a record
    int sourceColumns = 0;
    int lastId = 0;
    std::vector<int> screen;    // column indexes by screen column
    std::vector<int> realCols;  // screen columns by column index
    bool screenKnown = false;

    // First column with a name, by the name's hash: a hint that is checked when used.
    QHash<size_t, int> fieldHints, nameHints;

    std::vector<FooterTotal> totals;  // by column index
    std::vector<int> changedRows;     // since the epoch began
    size_t followed = 0;              // number of changedRows that some total has taken over already
    int epoch = 0;

    void rowChanged(int row) {
        if (changedRows.size() > followed && changedRows.back() == row) return;
        if (changedRows.size() > rows.size())
            rowsMoved();
        else
            changedRows.push_back(row);
    }
    void rowsMoved() {
        ++epoch;
        changedRows.clear();
        followed = 0;
    }
    // Once every total has followed the changes, the list of them starts again.
    void forgetChanges() {
        for (const FooterTotal& total : totals)
            if (total.epoch == epoch && total.seen != changedRows.size()) return;
        for (FooterTotal& total : totals) total.seen = 0;
        changedRows.clear();
        followed = 0;
    }

    // Fetches cells and their texts into the processor's caches some rows ahead. A long list is far larger than these
    // caches, and a loop over its rows would wait for each single text.
    static constexpr size_t rowsAhead = 12;
    [[gnu::always_inline]] void readAhead(size_t row, int column) const {
        if (row + 2 * rowsAhead >= rows.size() || rows[row].record != TableRow::read) return;
        __builtin_prefetch(rows[row + 2 * rowsAhead].cells.constData() + column);
        const QStringList& cells = rows[row + rowsAhead].cells;
        if (column < cells.size()) fetchCounted(cells[column].constData());
    }
    // What a text or a list keeps before its items is read first when it is copied or let go.
    [[gnu::always_inline]] static void fetchCounted(const void* items) {
        __builtin_prefetch(items);
        __builtin_prefetch(reinterpret_cast<const void*>(quintptr(items) - sizeof(QArrayData)));
    }

    // Of its own: a row of the source gets them now.
    QStringList& cells(size_t row) {
        if (rows[row].record != TableRow::read) readRow(rows[row]);
        return rows[row].cells;
    }
    void readRow(TableRow& row);
    void readSource();  // reads all records that are still unread
    std::optional<double> unreadNumber(const FooterRule& rule, int row) const;
    static void show(GridTable& table, int firstRow, int records, std::shared_ptr<RowSource> from);

    void dropRowsFrom(size_t first) {
        for (size_t row = first; row < rows.size(); ++row) {
            for (int column = 0; column < rows[row].cells.size(); ++column) readAhead(row, column);
            rows[row].cells = {};
        }
        rows.resize(first);
        if (rows.size() <= 2) readSource();  // an emptied table lets go of it
        rowsMoved();
    }

    bool hasRow(int row) const { return row >= 0 && row < int(rows.size()); }

    static Store& of(const GridTable& table) { return *table.m_store; }
    friend void showSource(GridTable& table, int firstRow, int records, std::shared_ptr<RowSource> source) {
        show(table, firstRow, records, std::move(source));
    }
    friend bool sharesCells(const GridTable& table, int row, const GridTable& other, int otherRow) {
        const TableRow &one = of(table).rows[size_t(row)], &two = of(other).rows[size_t(otherRow)];
        if (one.record != two.record) return false;
        return one.record == TableRow::read ? one.cells.isSharedWith(two.cells) : of(table).source == of(other).source;
    }
};

// One is a copy of the other, and neither was written since.
bool sharesCells(const GridTable& table, int row, const GridTable& other, int otherRow);

// From this row on the table shows these records, and nothing behind them.
void showSource(GridTable& table, int firstRow, int records, std::shared_ptr<RowSource> source);
