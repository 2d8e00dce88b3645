// What the user is in the midst of, and so what he means by typing over something. Whoever types from paper doesn't
// look at the screen: behind a command he goes on with the next row, behind a save with the next paper. Where he went
// himself, by arrow, click, F2 or a field's key, he corrects what stands there. Where the end of a row has led him, he
// goes on.
#pragma once

#include "toolkit/values/Amount.h"

#include <functional>

class GridTable;
class QKeyEvent;
class TZyStringGrid;
class TZyColumn;

class Typist {
public:
    Typist(TZyStringGrid& grid, std::function<void()> addRow);  // behind the last one

    // While it lives, a command runs, or the script of a cell or field. What starts inside it is a part of it.
    class Running {
    public:
        enum Kind { Command, Cell };
        Running(Typist& typist, Kind kind);
        ~Running();

    private:
        Typist& m_typist;
        const bool m_isCommand;
    };

    // Who put the cursor where it stands
    void opened();  // the window, with the cursor in its place
    // A message or a search is about to place the cursor in `row`. The user has read why, so he corrects that row.
    void messageMovesCursor(int row);
    void scanned();  // the item's row may have others below it, to which Enter leads
    // One more of an item was scanned or touched. A quantity typed there next stands for these alone.
    void countedOneMore(int row, const Amount& before);
    Amount takeCountedBefore(int row);  // by the row; 0: nothing, or he corrects it
    void userMovedCursor() {
        m_isPlacedByProgram = m_pastes = m_hasPicked = false, m_isOwnRow = true, m_spareEnters = 0;
    }
    void hear(const QKeyEvent& key);  // each key, before the grid or field has it

    bool cursorWasPlacedByProgram() const { return m_isPlacedByProgram && !m_isScanned; }
    bool beginsRow(const QKeyEvent& key) const;  // a code, party or number over one that stands there
    void tellReplaced(const QKeyEvent& key);     // else: the row that it takes the place of, where he may be typing on
    bool goToNewRow();                           // to the same cell of the one at the end; false: there is none
    bool goPastLastRow(const QKeyEvent& key);    // by Down or PgDn, which begin a new row there as Enter does
    void rowEndedEarly(int col, int row);        // in this cell, one before its end
    void pickedEarly() { m_hasPicked = true; }   // from a list, by its first Enter: others are answered by the second
    bool stepsBackToEarlyEnd(const QKeyEvent& key);
    bool isSpare(const QKeyEvent& key);  // an Enter that was meant for a row or list that is left: it does nothing

    // The paper on show
    // Listed: a new one whose last rows were fetched or pasted. Saved: by this window, since it was fetched or begun.
    enum class Paper { New, Listed, Fetched, Saved };
    Paper paper = Paper::Fetched;
    void begins();   // a new one
    void fetched();  // a stored one
    bool isSaved() const { return paper == Paper::Saved; }
    bool isStored() const { return paper == Paper::Saved || paper == Paper::Fetched; }
    bool corrects = false;    // he was asked, and said so: it holds until the next save
    bool hadChanges = false;  // besides its day, before what is being typed now
    void saved();
    void sheetSaved() { m_saves = true; }
    void sheetWasRead() { m_readsAnew = m_saves; }  // anew, by the command that saved it
    int entersBefore() const { return m_enters; }   // what is being typed
    // Its save was refused, or he was asked whether its changes may go, and keeps them. Whoever hasn't read that types
    // the next paper now.
    void keepsChanges();
    bool hasForgottenSave() const { return m_hasForgottenSave; }  // so it may be, by what is being typed

    // False: the user didn't mean it. He is asked where he may not know which row that is; neighbours go without a
    // word.
    bool goToRowToDelete();

private:
    struct Place {
        int row = 0, id = 0, above = 0, count = 0, filled = 0;  // filled: but for one that waits at the end
        bool isFilled = false;
    };
    Place here() const;
    bool awaitsValue(bool hasPicked) const;
    bool isInNamingCell() const;
    bool typesOverRow(const QKeyEvent& key) const;
    void commandStarts();  // what the user typed is stored already
    void commandEnded();
    void compare();
    void noteCell();
    void waitInNewRow();
    void typesOn();

    TZyStringGrid& m_grid;
    const std::function<void()> m_addRow;
    Place m_before;
    std::pair<int, int> m_cell;      // row and column that the last key or command left
    std::pair<int, int> m_earlyEnd;  // id of the row, and column
    int m_ownRow = 0;                // id of the one that he went to or typed in last
    int m_renamedRow = 0;            // id of the one that got another code last
    bool m_isOwnRow = false;         // it is where the next key finds him
    bool m_isPlacedByProgram = false, m_isScanned = false, m_pastes = false, m_isMoving = false, m_hasPicked = false;
    bool m_isMovedByMessage = false;
    bool m_isInField = false, m_isSavedFromField = false;
    bool m_deletes = false, m_followsDeletion = false;  // the running command, or the one before it
    bool m_saves = false, m_readsAnew = false;          // the running command
    bool m_keepsChanges = false, m_hasForgottenSave = false;
    std::pair<int, Amount> m_counted;  // id of the row, and what it had
    int m_running = 0, m_enters = 0, m_spareEnters = 0;
};

// What a row stands for: its first cell that can be typed, unless that only adds to what stands before it.
const TZyColumn* namingColumn(const GridTable& rows);

// Whoever ends a row with Enter, and then deletes it or wants one more of it, doesn't mean the empty one that waits.
int rowMeant(const GridTable& rows);
bool confirmDeletion(const GridTable& rows, int row);  // names it
