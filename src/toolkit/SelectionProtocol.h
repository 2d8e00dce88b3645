// What happens, in which order, when the current cell of a grid changes: texts are stored, scripts of the cell left and
// of the cell entered run, footers follow, the keyboard switches. Scripts of every form depend on this order.
// The protocol works on the table alone; a window takes part through GridWindow, a test through a fake of it.
#pragma once

#include "toolkit/GridTable.h"

#include <optional>

class GridWindow {
public:
    virtual ~GridWindow() = default;
    virtual std::optional<QString> editorText() = 0;   // of the editor open in the current cell
    virtual void closeEditor() = 0;                    // its text is stored already
    virtual void openEditor() = 0;                     // later, when the move is over
    virtual void keepEditorOpen(bool on) = 0;          // combo cells show theirs at once
    virtual void setKeyboard(TLanguage language) = 0;  // laEnglish or laFarsi
    virtual void showMessage(const QString& text) = 0;
};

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

    // Moves the current cell with all its events. False when the cell refused to be left, or the form closed meanwhile.
    bool select(int col, int row);

    // Enter: to the next field that can be filled; at the end of the row OnEndRow and the next row.
    void enter();
    KeyAnswer character(QChar& key);  // turns Arabic letters into Persian ones
    bool acceptsKeys() const;         // false in a locked row and a read-only column: only moving keys work
    bool canEdit() const;             // whether the current cell may open an editor
    void toggleCheck(int col, int row);
    void buttonClick();  // F2 or the cell's button
    void dropDown();     // a pick list is about to open: its script may fill it
    void focusLeft();    // after typing, as Enter would

    void edited();  // the editor's text changed
    void editCancelled();
    void storeEditor();  // the editor's text goes into the cell, nothing else happens

private:
    enum class Event { Enter, Exit, Button, DropDown };

    bool run(Event event, int col, int row, bool writeResult = true);
    bool selectRecord(int col, int row);
    bool selectField(int row);
    bool leaveBackward(int col, int row);
    bool leaveForward(int col, int row);
    bool leaveRow(int row);
    bool mayLeave(TZyColumn& column);
    void warnOfDuplicate();
    void fillEntered(TZyColumn& column, int row);
    void arrive(int col, int row);
    void endRow(int enteredAt);
    void enterField();
    TZyColumn* at(int screenColumn) const;
    bool alive() const { return !m_tableLife.expired() && m_alive; }

    GridTable& m_table;
    GridWindow& m_window;
    std::weak_ptr<const void> m_tableLife;
    std::shared_ptr<bool> m_life;
    bool m_alive = true;
    bool m_edited = false;    // the current cell was changed and its exit event hasn't run since
    bool m_keyTyped = false;  // since the last move
};

// What the editor of a column shows for a stored text, and stores for a shown one: combos of numbers store codes.
QString editorText(const TZyColumn& column, const QString& stored);
QString storedText(const TZyColumn& column, const QString& shown);
