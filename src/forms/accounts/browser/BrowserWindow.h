// The browser of accounts, goods and every other table with a tree of codes. Opened with "True" as its second option it
// only browses; else it is a picker: Enter on a leaf closes it, and the definition's close event gives the answer.
#pragma once

#include "forms/accounts/browser/BrowserCall.h"
#include "forms/frame/ColumnLook.h"
#include "forms/frame/FormFrame.h"

#include <QTimer>

class CodeTree;
class CodeDetailPane;
class GroupedRows;
class HistoryPane;
class QToolButton;
class SearchStrip;

class BrowserWindow : public FormFrame, public BrowserView {
public:
    explicit BrowserWindow(const BrowserProfile& profile);
    ~BrowserWindow() override;

    // The first option is the code whose children are shown, a text to search for, or with "=" in it a condition.
    QString showForm(int objectId, const QString& option1, const QString& option2) override;

    void ActionForm(const QString& name, const QString& p1, const QString& p2, const QString& p3,
                    QString& result) override;

    CodeList& list() override { return *m_list; }
    BrowserState& state() override { return m_state; }
    QString searchText() const override;
    void setSearchText(const QString& text) override;
    void focusRows() override;
    void pickRow() override;
    void toggleDetail() override;
    void showHistory() override;
    GridTable* history() override;
    void showTree(const CodeNodes& nodes) override;
    TreeFace* tree() override;

protected:
    FormLayout buildLayout() override;
    std::vector<ToolButton> toolButtons() const override;
    void built() override;
    bool load() override;
    Showing showing() const override;
    void shown() override;
    bool takeKey(const QKeyEvent& event) override;
    void closed() override;
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void takeCondition();
    QStringList groupsOfOpener() const;
    void sayNothingFound();
    void followDocument();
    void readSomeFigures();
    void showCurrentRow();
    void exportToSheet();

    // BrowserKeys.cpp
    void connectSearchLine();
    void searchTyped();
    bool searchNow();
    void hideRowsWithout(const QString& text);
    bool takeSearchKey(const QKeyEvent& event);
    bool showsOnlyScanned(const QString& typed) const;
    bool showsOnlyTyped(const QString& code) const;
    bool takeRowsKey(const QKeyEvent& event);
    void focusSearchLine();
    void pressEnterKey();

    // BrowserOrder.cpp
    void sortBy(TZyColumn& column);
    void addGroupButton();
    void showGroups();

    const BrowserProfile& m_traits;
    std::optional<CodeList> m_list;
    BrowserState m_state;
    SearchStrip* m_search;
    CodeDetailPane* m_detail = nullptr;
    HistoryPane* m_history = nullptr;
    CodeTree* m_tree = nullptr;
    GroupedRows* m_groups = nullptr;  // in place of the grid while the button is down
    QToolButton* m_groupButton = nullptr;
    QTimer m_figuresDue;
    QTimer m_pause;      // in the typing
    QString m_searched;  // the text to which the rows on show belong
    struct SortKey {
        int column;
        bool upwards;
    };
    QList<SortKey> m_sortKeys;  // of the clicks on titles, the leading one first
    ColumnLook m_look{*this};
    bool m_picked = false;
};
