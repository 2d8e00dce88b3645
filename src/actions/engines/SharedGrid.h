// The rows of a document as it hands them to the lists and pickers that it opens. They are gone when its window is.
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
