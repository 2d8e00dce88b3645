// What a grid table keeps: rows as vectors of texts, so that inserting, deleting and sorting move handles, and footer
// totals that follow single changed rows instead of being added up again.
#pragma once

#include "toolkit/table/GridTable.h"
#include "toolkit/values/Amount.h"

#include <QHash>

struct TableRow {
    RowState state;
    int id = 0;
    QStringList cells;  // by column index; [0] stays empty. A copied row shares them until one is written
};

// What one row adds to a footer.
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
    size_t seen = 0;  // of the changed rows
    std::vector<FooterPart> parts;
    Amount sum, extreme;
    int count = 0;
    bool extremeKnown = false;
};

struct GridTable::Store {
    std::vector<TableRow> rows;
    int lastId = 0;
    std::vector<int> screen;    // column indexes by screen column
    std::vector<int> realCols;  // screen columns by column index
    bool screenKnown = false;

    // First column with a name, by the name's hash: a hint that is checked when used.
    QHash<size_t, int> fieldHints, nameHints;

    std::vector<FooterTotal> totals;  // by column index
    std::vector<int> changedRows;     // since the epoch began
    size_t followed = 0;              // so many of them some total has taken over already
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
    bool hasRow(int row) const { return row >= 0 && row < int(rows.size()); }
};
