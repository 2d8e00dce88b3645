// Tells what the user means by typing over a cell or field, by what he did before. A user who types from paper doesn't
// look at the screen: after a command he goes on with the next row, after a save with the next paper. If he has moved
// the cursor himself, by arrow, click, F2 or a field's key, he corrects the text there. If Enter at the end of a row
// has moved the cursor, he goes on with new text.
#pragma once

#include "toolkit/values/Amount.h"

#include <functional>

class GridTable;
class QKeyEvent;
class TZyStringGrid;
class TZyColumn;

class Typist {
public:
    Typist(TZyStringGrid& grid, std::function<void()> addRow);  // `addRow` adds a row at the end

    // Lives while a command runs, or the script of a cell or field. Commands that start meanwhile are a part of the
    // first one.
    class Running {
    public:
        enum Kind { Command, Cell };
        Running(Typist& typist, Kind kind);
        ~Running();

    private:
        Typist& m_typist;
        const bool m_isCommand;
    };

    // Events that place the cursor
    void opened();  // the window was opened, and has placed the cursor
    // A message or a search is about to place the cursor in `row`. The user has read why, so he corrects that row.
    void messageMovesCursor(int row);
    void scanned();  // an item was scanned; Enter may lead from its row to rows below
    // One more unit of an item was scanned or touched. `before`: the row's quantity until then. A quantity that is
    // typed next only stands for the units counted since.
    void countedOneMore(int row, const Amount& before);
    Amount takeCountedBefore(int row);  // quantity `before`; 0: no unit was counted, or the user corrects the row
    void userMovedCursor() {
        m_isPlacedByProgram = m_pastes = m_hasPicked = m_hasSpareEnter = false, m_isOwnRow = true;
    }
    void hear(const QKeyEvent& key);  // gets each key before the grid or field does

    // True behind a save, and in a filled row of a paper that was opened, until the user clicks or moves: he types on
    // where the cursor waits.
    bool cursorWasPlacedByProgram() const { return m_isPlacedByProgram && !m_isScanned; }
    bool beginsRow(const QKeyEvent& key) const;  // a code, party or number is typed over another one
    void tellReplaced(const QKeyEvent& key);     // names the replaced row, if the user may have meant a new one
    bool goToNewRow();                           // to the same cell of the new row at the end; false: there is none
    void waitInNewRow();                         // in its first cell
    bool goPastLastRow(const QKeyEvent& key);    // Down and PgDn begin a new row there, as Enter does
    void rowEndedEarly(int col, int row);        // Enter ended the row in this cell, before the last one
    void pickedEarly() { m_hasPicked = true; }   // the first Enter picked from a list; other lists need a second
    bool stepsBackToEarlyEnd(const QKeyEvent& key);
    bool isSpare(const QKeyEvent& key);  // an Enter was meant for a row or list that is left already: it does nothing

    // The paper on show. Listed: a new paper whose last rows were fetched or pasted. Saved: this window has saved it.
    enum class Paper { New, Listed, Fetched, Saved };
    Paper paper = Paper::Fetched;
    void begins();  // a new paper begins
    // A stored paper was fetched. The last one that was saved still counts as just saved, also if an older one was put
    // right meanwhile.
    void fetched(qint64 id);
    bool isSaved() const { return paper == Paper::Saved; }
    bool isStored() const { return paper == Paper::Saved || paper == Paper::Fetched; }
    bool corrects = false;    // the user said that he corrects the paper; until the next save
    bool hadChanges = false;  // the paper had changes of its own before the text that is being typed
    void saved(qint64 id);
    void sheetSaved() { m_saves = true; }
    void sheetWasRead() { m_readsAnew = m_saves; }  // the saving command has read the sheet anew
    int entersBefore() const { return m_enters; }   // number of Enters before the present text
    // The paper keeps its changes: its save was refused, or the user was asked whether the changes may go, and said no.
    // A user who hasn't read the message now types the next paper.
    void keepsChanges();
    bool hasForgottenSave() const { return m_hasForgottenSave; }  // perhaps, by the typed text

    // Moves the cursor to the row that is to be deleted. The user is asked if he may not know which row that is, but
    // not again right after another deletion. False: he doesn't want to delete the row.
    bool goToRowToDelete();

private:
    struct Place {
        int row = 0, id = 0, above = 0, count = 0, filled = 0;  // filled: number of rows without an empty last one
        bool isFilled = false;
    };
    Place here() const;
    bool awaitsValue(bool hasPicked) const;
    bool waitsBehindSave() const;
    bool isInNamingCell() const;
    bool typesOverRow(const QKeyEvent& key) const;
    void commandStarts();  // what the user typed is stored already
    void commandEnded();
    void compare();
    void noteCell();
    void typesOn();

    TZyStringGrid& m_grid;
    const std::function<void()> m_addRow;
    Place m_before;
    std::pair<int, int> m_cell;      // row and column that the last key or command left
    std::pair<int, int> m_earlyEnd;  // row's id and column in which the row ended early
    int m_ownRow = 0;                // id of the row that the user went to or typed in last
    int m_renamedRow = 0;            // id of the row whose code was replaced last
    bool m_isOwnRow = false;         // m_ownRow becomes the row of the next key
    bool m_isPlacedByProgram = false, m_isScanned = false, m_pastes = false, m_isMoving = false, m_hasPicked = false;
    bool m_isMovedByMessage = false, m_hasSpareEnter = false;
    bool m_deletes = false, m_followsDeletion = false;  // the running command deletes, or the last one did
    bool m_saves = false, m_readsAnew = false;          // the running command saves a sheet, and reads it anew
    bool m_keepsChanges = false, m_hasForgottenSave = false;
    std::pair<int, Amount> m_counted;  // id of the row, and its quantity before
    qint64 m_savedId = 0;              // highest id that was saved; 0: a new paper has begun since
    int m_running = 0, m_enters = 0;
};

// Column that says what a row stands for, such as an item's code. It is the first column that can be typed, unless it
// only adds to a column before it.
const TZyColumn* namingColumn(const GridTable& rows);
QString nameOfRow(const GridTable& rows, int row);  // its first two texts, such as an item's code and name

// Row that a command is meant for. After Enter has ended a row, a command to delete it or to count one more means that
// row, not the empty row that waits below.
int rowMeant(const GridTable& rows);
bool confirmDeletion(const GridTable& rows, int row);  // asks the user, and names the row
