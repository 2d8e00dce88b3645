// The browser's window as its commands see it, and the state that they share.
#pragma once

#include "actions/Command.h"
#include "forms/accounts/browser/CodeList.h"
#include "forms/accounts/codes/CodeNodes.h"

struct BrowserState {
    QString BaseCode = topCode;   // code at which the window was opened
    QStringList documentsGroups;  // groups from which the document's fields choose
    bool CanSelect = true;        // false: the window only browses, and choosing a row doesn't close it
    int Tolevel = 0;              // from this level on a row is picked even when it has children; 0: leaves only
    bool FlagSortFirst = false;
    int SelNumber = 0;  // goods that the user has chosen singly
    // While links between codes are edited: the codes that were ticked when the level on show was listed.
    QStringList linkedCodes;
    bool FlagRelation = false;                                // the code that was opened is ticked; so are new children
    QString MaterialCodeNew, MaterialNameNew, ParentCodeNew;  // the code that the step before created or deleted

    void forgetChange() { MaterialCodeNew = MaterialNameNew = ParentCodeNew = QString(); }
};

class BrowserView {
public:
    virtual ~BrowserView() = default;
    virtual CodeList& list() = 0;
    virtual BrowserState& state() = 0;

    virtual QString searchText() const = 0;
    virtual void setSearchText(const QString& text) = 0;  // without searching
    virtual void focusRows() = 0;
    virtual void pickRow() = 0;  // closes the window; its close event gives the answer

    virtual void toggleDetail() = 0;
    virtual void showHistory() = 0;
    virtual GridTable* history() = 0;  // the voucher lines of the current row; null until they are shown

    virtual void showTree(const CodeNodes& nodes) = 0;  // in place of the grid
    virtual TreeFace* tree() = 0;                       // null while the grid is on show
};

struct BrowserCall : Call {
    explicit BrowserCall(Call& call)
        : Call(call), view(dynamic_cast<BrowserView&>(call.window)), list(view.list()), state(view.state()) {}

    QString cell(QStringView field) const { return grid().GetByField(field.trimmed(), grid().currentRow()).trimmed(); }
    void openLevel(const QString& code) const;    // empties the search line, whose text belonged to the former level
    void listAgain(const QString& parent) const;  // repeats the last search, or lists the level below `parent`
    bool hasOldRow() const;  // the row's code is another record's by now: the user was told, and the list is read anew

    BrowserView& view;
    CodeList& list;
    BrowserState& state;
};

inline void BrowserCall::openLevel(const QString& code) const {
    list.leaveLevel();
    view.setSearchText({});
    list.ShowChildSubject(code);
}

// The user, in the group of the current row.
bool mayChangeHere(const CodeList& list, const BrowserState& state,
                   bool TUserAccess::* right = &TUserAccess::CanInsert);

inline constexpr In BrowserAndPicker = In::Browser | In::Picker;
