// The dialogs that change a grid's columns: order of the rows, what is shown and printed, widths, sizes, colours. Each
// answers 1 after OK and 2 after cancel, which changes nothing. The caller sorts by SortSQL (fields joined by ",").
#pragma once

#include <QString>

class GridTable;

// One sort column, stored in the definition.
class TFrmSortOption {
public:
    int ShowOption(GridTable& Grid, int FObjectId);
    QString SortSQL;
};

// A priority for each column, stored in the definition.
class TFrmSortOptionSp {
public:
    int ShowOption(GridTable& Grid, int FObjectId);
    QString SortSQL;
};

// OK changes the open grid; "save" also the definition, for every user.
class TfrmGridOption {
public:
    int ShowOption(GridTable& Grid, int ObjectId);
    QString SortSQL;
};

// Shown and hidden columns as two lists.
class TfrmGridOptionCol {
public:
    int ShowOption(GridTable& Grid, int FObjectId);
};

class TFrmPrintOption {
public:
    int ShowOption(GridTable& Grid, int ObjectId);
};
