// The call of a data-entry window's commands. The rows are call.grid(), their cells engines/Column.h; totals below the
// grid follow by themselves. Guards refuse through engines/Guards.h, savers take their rows from engines/EntryRows.h.
#pragma once

#include "actions/Call.h"
#include "forms/entry/EntryProfile.h"
#include "forms/entry/EntryState.h"

class TZyStringGrid;
class Typist;

// What a command may ask of its window beyond the state.
class EntryHost {
public:
    virtual ~EntryHost() = default;

    EntryState state;
    virtual const EntryProfile& rules() const = 0;

    // Panels. Fields of the grid that stand on one have a value of their own beside the cells of their column.
    virtual void loadTopPanel() = 0;  // from the current row
    virtual void loadBottomPanel() = 0;
    virtual void storeTopPanel() = 0;  // into all rows
    virtual void composeTitle() = 0;   // LblLogo from FirstCaption

    // The grid
    virtual TZyStringGrid& gridWidget() = 0;     // for row height, footer strip and editor
    virtual TZyColumn* eventColumn() const = 0;  // whose script is running; null in those of keys and menus
    virtual void focusGrid() = 0;
    virtual void rowsReplaced() = 0;    // a loader brings other rows: the search box is emptied
    virtual void narrowToSearch() = 0;  // hides the rows that don't hold the text of the search box
    virtual void markSaved() = 0;       // the rows on show count as stored from now on
    virtual bool endRow() = 0;          // like Enter in the last cell; false: no row was added
    virtual Typist& typist() = 0;

    // The window
    virtual bool runLoadEvent() = 0;  // runs the load event again, with its own parameters; false: a step stopped it
    virtual void showModally() = 0;   // returns when the window is closed; does nothing if it shows already
    virtual QString pictureField() const = 0;
    virtual void showPicture(const QString& file) = 0;  // a missing file clears the picture
};

struct EntryCall : Call {
    explicit EntryCall(Call& call);

    EntryHost& entry;
    EntryState& state;

    int row() const { return grid().currentRow(); }
    QString field(QStringView name) const { return grid().GetByField(name, row()); }  // of the current row
    void setField(QStringView name, const QString& text) const { grid().SetByField(name, row(), text); }
    TZyQuery books() const;   // a new query on the company
    TZyQuery source() const;  // a new query on the database of the definition's table
};

// SQL for the year's records that meet the condition of a definition; an empty one is an error.
QString recordCondition(const Call& call, const QString& condition);
