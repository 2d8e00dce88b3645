// A document's rows, shared with the lists and pickers that its window opens. They end with the window.
#pragma once

#include "toolkit/table/GridTable.h"

class SharedGrid {
public:
    void share(GridTable& grid) {
        m_grid = &grid;
        m_life = grid.life();
    }
    GridTable* get() const { return m_life.expired() ? nullptr : m_grid; }

private:
    GridTable* m_grid = nullptr;
    std::weak_ptr<const void> m_life;
};

inline SharedGrid& SavedSgMain() {  // by "SaveSgMain"
    static SharedGrid grid;
    return grid;
}

inline SharedGrid& SharedBodyGrid() {  // by "SaveBodyGrid" of a document or a quick sale
    static SharedGrid grid;
    return grid;
}

struct SelectionGrid {  // by "SaveBodyGrid" of the other windows, for the steps of a list that copy or tick rows
    SharedGrid SelSgGrid;
    QString SelOption;  // stands before the names of the columns that are written
};
inline SelectionGrid& selectionGrid() {
    static SelectionGrid kept;
    return kept;
}
