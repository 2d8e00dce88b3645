// Narrows a grid to the rows that hold a typed text, and keeps the whole list meanwhile. What is ticked, typed or
// deleted in the narrowed list is still so when the others come back.
#pragma once

#include "actions/engines/rows/WholeRows.h"
#include "toolkit/table/RamTable.h"

#include <QSet>

class QuickSearch {
public:
    enum class Found { All, ByAbbreviation, ByWords };

    // Words joined by "+" must stand in one cell. In a list of goods an item's abbreviation finds that item alone.
    Found narrow(GridTable& grid, const QString& typed, bool listsGoods);
    void forget();
    int wholeCount() const { return m_whole ? m_count : -1; }  // -1 while nothing is put aside
    bool keepsAside(NeededRows rows) const;
    QStringList wholeColumn(const GridTable& grid, int index) const;  // only while rows are put aside

private:
    void putAside(const GridTable& grid, bool listsGoods);
    void takeChanges(const GridTable& grid);
    int wholeRowOf(const GridTable& grid, int row) const;  // 0: a script added it
    void readAbbreviations();
    void show(GridTable& grid, const std::vector<int>& rows);

    std::unique_ptr<TRamTable> m_whole;
    std::vector<bool> m_deleted;
    QSet<int> m_changed;       // rows changed since the list was saved, or ticked
    std::vector<int> m_shown;  // rows of the whole list, by their id in the grid less the first one's
    int m_firstId = 0, m_count = 0;
    QMultiHash<QString, QString> m_codesByAbbreviation;
};
