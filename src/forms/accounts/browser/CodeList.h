// Which rows of its table a browser shows: the children of a code, a whole level, all of them, or what a search found.
// It remembers the first listing, to which an emptied search line returns, and the last one, to repeat it after a
// change.
#pragma once

#include "forms/accounts/browser/BrowserProfile.h"
#include "forms/accounts/browser/LateFigures.h"

struct Listing {
    CodeRight right = CodeRight::See;
    bool allWhenTopIsEmpty = true;
};

void addHiddenField(GridTable& grid, const QString& field);  // unless the grid has it

class CodeList {
public:
    CodeList(TFormInfo& form, const BrowserProfile& profile);

    const CodedTable table;
    LateFigures figures;
    std::function<void()> onFilled;
    std::function<void(const QString& path)> onLevel;  // what follows the caption in the title

    enum class View { Children, AllCodes, OneLevel };
    View view = View::Children;
    QString ShowLevelKhas;                    // the condition of OneLevel
    QString condition;                        // condition of the script that opened the window
    QString SelectFieldGrid, OrderBySubject;  // select list and order of every statement
    QString SqlSubject;                       // of the rows on show, without the order
    QString ParentCode;                       // whose children are on show; empty after a search
    QString SearchFromSanad;                  // the text with which the window was opened
    bool FoundInf = true, NotFoundCode = false;

    void ShowChildSubject(const QString& code, const Listing& listing = {});
    void SearchSubjectText(const QString& text, CodeRight right = CodeRight::See);
    void SearchSubjectDetail(const QString& text, const QString& parentPrefix, const QString& order);
    void showWhere(const QString& where);  // of the rows that the user may see

    // These answer false and leave the grid as it is when they find no row.
    bool tryStatement(const QString& statement);
    bool searchLine(const QString& text);  // keeps to the children of the first listing's code
    bool showFirstListing();
    QString lineStatement(const QString& text) const;

    void finishOpening();
    void leaveLevel() { m_first.clear(); }  // the next listing counts as the first
    void drop(int row);                     // the other rows stay as found and sorted
    void repeat(const QString& parent);     // the last listing; if there was none, the children of `parent`

    QString ordered(const QString& statement) const;
    QString statementWhere(const QString& where, CodeRight right = CodeRight::See) const;
    QString codeColumn() const;  // of the grid
    QString codeAt(int row) const;
    bool isGroup(int row) const;
    QString currentCode() const;
    QString currentParent() const;  // of the row under the cursor; without one, the level's
    bool goTo(const QString& code);
    void goToNamed(const QString& typed);  // the row that was most likely meant; a group only without any other

private:
    QString childCondition(const QString& code) const;
    QString lineCondition(const QString& found) const;
    void show(const QString& statement, TZyQuery& rows);
    void fill(TZyQuery& rows, const QString& statement = {});
    void announceLevel(const QString& code);
    QString quick(const QString& statement) const;
    TZyQuery read(const QString& statement) const;

    GridTable& m_grid;
    const BrowserProfile& m_profile;
    QString m_first, m_firstParent, m_opening;
    std::function<void()> m_last;
};
