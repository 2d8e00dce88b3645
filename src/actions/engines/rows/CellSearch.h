// Stepping through the cells of a grid that hold a text. Each window keeps its own last search, so that searching in a
// window above it, or cancelling the dialog, doesn't change what "next" looks for.
#pragma once

#include "actions/Call.h"
#include "pickers/SearchSarfasl.h"

struct CellSearch {
    TFrmSearchSarfasl asked;  // the dialog as it was confirmed
    QStringList fields;       // of the columns to look in
};

class SearchedWindow {
public:
    virtual ~SearchedWindow() = default;
    virtual void showNotice(const QString& text) = 0;  // in the status bar, until the next key

    CellSearch lastSearch;  // last search that found a cell
    int LastCol = 1;        // the screen column of that cell
};

struct SearchRule {
    bool everyColumn = false;    // false: only columns that the user has ticked in the dialog
    bool tellsColumn = true;     // a hit is named in the status bar
    bool mayAskEnglish = false;  // when the definition's edit event has "Eng" as its first parameter
};

// Opens the dialog; the text is the command's result. Nothing when it is cancelled or left empty.
std::optional<CellSearch> askCellSearch(const Call& call, const SearchRule& rule = {});
void goToFirstHit(const Call& call, const CellSearch& search, const SearchRule& rule = {});
void goToNextHit(Call& call, const int& direction);  // 1 or -1, from the last hit's column in the current row
std::vector<int> rowsWithHit(const GridTable& grid, const CellSearch& search);
void sayNoHit();
