// The window of every list and report. Its load event usually is a whole report run, which asks the filter, fills the
// rows and shows the window once for each page; only a load event without a result leaves the showing to the window.
#pragma once

#include "actions/engines/rows/WholeRows.h"
#include "forms/frame/RowsFrame.h"
#include "forms/list/ListCall.h"
#include "forms/list/QuickSearch.h"

class DetailPane;
class FoundPane;
class PictureView;
struct RowsOnShow;

// Joins three roles: the frame calls the protected hooks while it opens, runs and closes the
// window, commands reach the list as a ListHost, and NarrowingWindow gives access to rows that the
// search has put aside.
class ListWindow : public RowsFrame, public ListHost, public NarrowingWindow {
public:
    explicit ListWindow(const ListProfile& rules);

    void openedFrom(const Opening& opening) override;
    // Blocks until the list is closed or its load ends without showing it. Returns Answer, which a
    // list used as a picker fills.
    QString showForm(int objectId, const QString& option1, const QString& option2) override;

    // CommandWindow
    void ActionForm(const QString& name, const QString& p1, const QString& p2, const QString& p3,
                    QString& result) override;
    // Points into the window's own state, so it mustn't be kept beyond the window. The table has
    // no data rows once the list has moved to the grid.
    GridTable* memoryRows() override { return &state.RData; }
    void refreshEditors() override;

    // ListHost
    const ListProfile& rules() const override { return m_rules; }
    void rowsReplaced() override;
    void narrowToSearch() override;
    void replaceRows(const std::function<void()>& load) override;
    void renewRows(const std::function<void()>& load) override;
    void showList(bool onTop) override;
    void composeTitle() override;
    void focusGrid() override;
    // Trimmed, so a field name of blanks counts as no picture column, and addSidePanes() makes no
    // picture view.
    QString pictureField() const override { return formLayout().pictureField.trimmed(); }
    void showFoundRows(const std::vector<int>& rows, const QString& searched) override;
    const GridTable* foundRows() const override;
    RowLook lookOfRow(int row) const override;
    QList<FilterWords> filterInWords() const override;

    // NarrowingWindow
    bool keepsAside(NeededRows rows) const override { return m_search.keepsAside(rows); }
    // Reads through the form's current grid, with the rows put aside by the search included.
    QStringList wholeColumn(int index) const override { return m_search.wholeColumn(*FormInfo.Grid, index); }

protected:
    void adjustContext() override;
    std::vector<ToolButton> toolButtons() const override;
    void built() override;
    // True if the load event gave no result; showForm() then shows the window.
    bool load() override;
    void shown() override;
    bool takeKey(const QKeyEvent& event) override;
    QString runColumnEvent(TZyColumn& column, int col, int row) override;
    // Runs the exit event, which can refuse the closing.
    bool mayClose() override;
    void closed() override;
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void loadInPlace(const std::function<void()>& load);
    void setUpGrid();
    void addSidePanes();
    void addOwnTools();
    bool offersDesign(const char16_t* option) const;

    QList<FilterWords> filterTags() const;
    void followRow();
    void showRowPicture();
    void titleClicked(TZyColumn& column);
    void sortAsBefore();
    void sortBy(TZyColumn& column, bool ascending);
    void askFilterAt(const QString& fieldName);
    void keepRowsOnShow();
    void showKeptRowsAgain();
    void goToFoundRow();

    // Not a copy: the profile has to outlive the window, as the global constants do.
    const ListProfile& m_rules;
    FoundPane* m_found = nullptr;
    DetailPane* m_detail = nullptr;
    PictureView* m_rowPicture = nullptr;
    QString m_pictureFile;
    QuickSearch m_search;
    // RowsOnShow is only declared above. A shared_ptr allows that, since it keeps the deleter from
    // where the object is made; a unique_ptr would need the full type wherever the window is
    // destroyed.
    std::shared_ptr<RowsOnShow> m_onShow;  // while an event runs
};
