// Order of events when the current cell of a grid changes: texts are stored, scripts of the left and of the entered
// cell run, footers follow, the keyboard switches. Scripts of every form depend on this order. The protocol works on
// the table alone; a window takes part through GridWindow, a test through a fake of it.
#pragma once

#include "toolkit/table/GridTable.h"

#include <optional>

class GridWindow {
public:
    virtual ~GridWindow() = default;
    virtual std::optional<QString> editorText() = 0;   // nothing: no editor is open in the current cell
    virtual void closeEditor() = 0;                    // the editor's text is stored already
    virtual void openEditor() = 0;                     // opened as soon as the cursor's move is over
    virtual void keepEditorOpen(bool on) = 0;          // cells with a list open their editor at once
    virtual void setKeyboard(TLanguage language) = 0;  // laEnglish or laFarsi
    virtual void showMessage(const QString& text) = 0;
    virtual bool hasRecords() const { return true; }  // false: a note tells that there are no rows
    virtual void showFault(const QString&) {}         // tells why the editor's text isn't taken: the editor stays open
};

// The cell whose exit script runs. Scripts run for cells that the cursor only passes, too.
struct LeftCell {
    bool changed = false;  // the user has changed the cell since its exit script last ran
    QString before = {};   // the cell's text before the user changed it
};
std::optional<LeftCell>& leftCell();  // none while no exit script runs
bool wasClickedPast();                // the user typed nothing in the left cell, and goes on by mouse

enum class KeyAnswer {
    Ignored,  // the cell takes no typing: drop the key
    Done,     // handled here
    Edit      // open the editor and give it the character
};

class SelectionProtocol {
public:
    SelectionProtocol(GridTable& table, GridWindow& window);  // selections of the table by code go through it too
    ~SelectionProtocol();
    SelectionProtocol(const SelectionProtocol&) = delete;
    SelectionProtocol& operator=(const SelectionProtocol&) = delete;

    // Moves the current cell with all its events. False when the cell refused to be left, or when a script closed the
    // form: then grid and protocol may be gone.
    bool select(int col, int row);

    // Enter: to the next field that can be filled; at the end of the row OnEndRow and the next row.
    void enter();
    KeyAnswer character(QChar& key);  // turns Arabic letters into Persian ones
    bool acceptsKeys() const;         // false in a locked row and a read-only column: only moving keys work
    bool canEdit() const;             // whether the current cell may open an editor
    bool canTick() const;             // whether it is a box that the user may tick or clear
    void toggleCheck();               // of the current cell, where that is allowed
    bool pressF2();      // runs the script of a long text, picture, combo or open editor; false: there is none
    void buttonClick();  // the cell's button
    void dropDown();     // a pick list is about to open: its script may fill it
    void focusLeft();    // completes the entry: after typing as Enter would

    void edited();                         // the editor's text changed
    void undone() { m_keyTyped = false; }  // Esc has undone the typing, so leaving the cell is no Enter
    void changeCell(const QString& text);  // the user chose this text: a pick list, a calendar, a paste
    void storeEditor();                    // the editor's text goes into the cell, nothing else happens
    bool finishEdit();                     // stores the editor, and runs a changed cell's exit script: before rows move
    bool hasEdit();  // stores the editor; whether the current cell was changed since its exit script ran
    bool hasFault() const { return !m_fault.isEmpty(); }  // the editor holds what its cell doesn't take

private:
    enum class Event { Enter, Exit, Button, DropDown };
    enum class Answer { Written, Discarded };
    struct Life;

    bool leaveCell(int col, int row);
    bool moveBack(int fromCol, int col, int row);
    bool moveOn(int fromCol, int col, int row);
    bool leaveRow(int row);
    bool arriveField(int row);
    bool mayLeave(int col);
    bool warnOfDuplicate();
    bool run(Event event, int place, int row, Answer answer = Answer::Written);
    void runOnCurrent(Event event);
    void prepareCell();
    void endRow(int enteredAt);
    void endLastRow(int enteredAt);
    bool fireEndRow(int enteredAt);
    void enterField();

    bool isRecord() const { return m_table.kind() != TableKind::Transposed; }
    int lastCol() const { return m_table.VisibleColumn() - 1; }
    TZyColumn* at(int place) const;  // of a screen column; in the transposed grid of a screen row
    TZyColumn* current() const;

    GridTable& m_table;
    GridWindow& m_window;
    std::weak_ptr<const void> m_tableLife;
    std::shared_ptr<const void> m_life;
    struct Cell {
        int column = -1, record = 0;  // index of the column, id of the row
        bool operator==(const Cell&) const = default;
    };
    Cell currentCell() const;
    void markEdited(const QString& before);
    bool staysWithFault();

    Cell m_edited;            // cell that was changed since its exit script ran
    QString m_before;         // former text of m_edited
    QString m_fault;          // why the editor's text isn't stored in the cell
    bool m_keyTyped = false;  // a key was typed since the last move
    int m_refused = -1;       // index of the column whose value was refused last
};

// What the editor of a column shows for a stored text, and stores for a shown one: combos of numbers store codes.
QString editorText(const TZyColumn& column, const QString& stored);
QString storedText(const TZyColumn& column, const QString& shown);
