// Who put the cursor where it stands? Behind a load, a save, a deletion or a pasted block the program leaves it on a
// row that is filled, and whoever types on without looking means the next one: there a code begins a new row. Where the
// user went himself, by arrow, click or F2, it replaces what stands there.
#pragma once

#include <functional>

class GridTable;
class QKeyEvent;
class TZyStringGrid;

class PlacedCursor {
public:
    explicit PlacedCursor(TZyStringGrid& grid) : m_grid(grid) {}

    void commandStarts();  // what the user typed is stored already
    void commandEnded();
    void opened();            // the window, with the cursor in its place
    void pointsOut(int row);  // a message or a search does, before the cursor is there: he knows what he types over
    void hear(const QKeyEvent& key);  // each key, before the grid has it
    void scanned();                   // the item's row may have others below it, to which Enter leads
    void userWent() { m_isPlaced = m_pastes = false; }

    bool isPlaced() const { return m_isPlaced && !m_isScanned; }  // by the program, on a filled row
    // The key begins a code, party or number over one that stands there.
    bool replacesCode(const QKeyEvent& key) const;
    // False: the user didn't mean it. He is asked where he may not know which row that is; neighbours go without a
    // word.
    bool goToRowToDelete();

private:
    struct Place {
        int rowId = 0;
        bool isFilled = false;
        bool operator==(const Place&) const = default;
    };
    Place here() const;
    void compare();
    void noteCell();

    TZyStringGrid& m_grid;
    Place m_before;
    std::pair<int, int> m_cell;  // row and column that the last key or command left
    bool m_isPlaced = false, m_isScanned = false, m_pastes = false, m_isMoving = false;
    bool m_isPointedOut = false;
    bool m_deletes = false, m_followsDeletion = false;  // the running command, or the one before it
};

// Whoever ends a row with Enter and deletes it means that one, not the empty one in which the cursor waits.
int rowToDelete(const GridTable& rows);
bool confirmDeletion(const GridTable& rows, int row);  // names it

// The cursor goes to the same cell of the row at the end; `endRow` adds one where that is in use. False: there is none.
bool goToNewRow(TZyStringGrid& grid, const std::function<void()>& endRow);
