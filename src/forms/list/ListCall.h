// The call of a list's commands. Three names reach the rows, and engines/Column.h their cells:
//
//     call.grid()      the rows on show          call.memory()   the memory table, which is call.rows() too
//     call.active()    the one in use: the grid while RDataBreak is on
#pragma once

#include "actions/Call.h"
#include "forms/list/ListProfile.h"
#include "forms/list/ListState.h"

enum class RowLook;

// What a command may ask of a list beyond its state.
class ListHost {
public:
    virtual ~ListHost() = default;

    ListState state;
    virtual const ListProfile& rules() const = 0;

    virtual void rowsReplaced() = 0;    // the grid got other rows: what the search box had put aside is dropped
    virtual void narrowToSearch() = 0;  // by the text of the search box
    // For rows that are the same ones with other values: sorting, search and cursor stay. Where the load would lose
    // ticks, typed values or what a command has made of the rows, the user is told instead.
    virtual void replaceRows(const std::function<void()>& load) = 0;
    // ReplaceRows(), but ticks and typed texts stay. Does nothing if the rows can't be loaded again or told apart.
    virtual void renewRows(const std::function<void()>& load) = 0;
    virtual void showList(bool onTop) = 0;  // returns when it is closed; a list on show stays as it is
    virtual void composeTitle() = 0;        // LblLogo from FirstCaption and the filter's values
    virtual void focusGrid() = 0;
    virtual QString pictureField() const = 0;  // "" without a picture column
    // Shows these rows in a second grid that covers the first; without rows the second grid closes.
    virtual void showFoundRows(const std::vector<int>& rows, const QString& searched) = 0;

    // For printing
    virtual const GridTable* foundRows() const = 0;  // of that second grid; null while it isn't on show
    virtual RowLook lookOfRow(int row) const = 0;
    virtual QList<FilterWords> filterInWords() const = 0;  // all that narrows the rows on show
};

struct ListCall : Call {
    explicit ListCall(Call& call);

    ListHost& list;
    ListState& state;

    TRamTable& memory() const { return state.RData; }
    GridTable& active() const { return state.RDataBreak ? grid() : state.RData; }
    void stopAll() const;  // closes both gates: the scripts round the running one end, too
};

bool switchValue(const QString& text);  // "True", "False" or a number; any other text is an error
