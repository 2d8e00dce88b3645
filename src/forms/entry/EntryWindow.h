// The window in which rows are typed, saved and posted: receipts, cheques, opening balances, rates, settings. It knows
// nothing of saving and loading; the definition's keys and events name the commands that do.
//
//     EntryWindow.cpp   opening and closing      EntryWindowEvents.cpp  keys, cells and rows
//     EntryTabs.cpp     definitions as tabs      EntrySurroundings.cpp  tools, titles, plan, pictures
#pragma once

#include "forms/entry/EntryCall.h"
#include "forms/frame/RowsFrame.h"

class PictureView;
class QLabel;
class QTabBar;

class EntryWindow : public RowsFrame, public EntryHost {
public:
    explicit EntryWindow(const EntryProfile& rules);
    ~EntryWindow() override;

    QString showForm(int objectId, const QString& option1, const QString& option2) override;
    // All but the showing, for those who fill the window themselves and then call showModally(). False: the user may
    // not view it, or its load event keeps it hidden.
    bool openUnseen(int objectId, const QString& option1 = {}, const QString& option2 = {});
    static EntryWindow* newest();  // null while none is open

    // CommandWindow
    void ActionForm(const QString& name, const QString& p1, const QString& p2, const QString& p3,
                    QString& result) override;
    const FormPanels& panels() const override { return m_panelsAndPlan; }
    void refreshEditors() override;

    // EntryHost
    const EntryProfile& rules() const override { return m_rules; }
    void loadTopPanel() override;
    void loadBottomPanel() override;
    void storeTopPanel() override;
    void composeTitle() override;
    TZyStringGrid& gridWidget() override { return grid(); }
    TZyColumn* eventColumn() const override { return m_eventColumn; }
    void focusGrid() override;
    void rowsReplaced() override;
    void narrowToSearch() override;
    void markSaved() override;
    bool endRow() override;
    Typist& typist() override { return FormFrame::typist(); }
    bool runLoadEvent() override;
    void showModally() override { showEntry(Showing::Modal); }
    QString pictureField() const override { return formLayout().pictureField.trimmed(); }
    void showPicture(const QString& file) override;

protected:
    void adjustContext() override;
    FormLayout buildLayout() override;
    std::vector<ToolButton> toolButtons() const override;
    void built() override;
    bool load() override;
    Showing showing() const override;
    void shown() override;
    bool takeKey(const QKeyEvent& event) override;
    void addRow() override { endRow(); }
    int untouchedFrom() const override;
    bool takeScan(const TZyColumn* column, const QString& keys) override;
    QString runColumnEvent(TZyColumn& column, int col, int row) override;
    bool mayClose() override;
    void closed() override;
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    bool openDefinition(int objectId, QString option1, QString option2);
    void loadPendingKey();
    void dropRows();
    void showEntry(Showing showing);
    void placeCursor();
    bool mayDropRows();

    bool openTabs(int objectId);
    bool openTab(int tab);
    void changeTab(int tab);

    void connectGrid();
    void cursorMoved(int col, int row);
    bool leaveHiddenRow();
    void markEditedRow();
    void titleClicked(TZyColumn& column);
    void toggleRowColor();

    void addOwnTools();
    void addPictures();
    void showBalances();
    void followRow();
    QString shownPictureField();
    void showRowPicture();
    void pictureClicked();
    void showPlanPageOfRow();
    void takePlanRecord();

    const EntryProfile& m_rules;
    FormPanels m_panelsAndPlan;
    QLabel *m_balances, *m_background;
    PictureView* m_picture;
    QString m_pictureFile;
    QString m_paneField;  // the last column with a file in which the cursor stood
    QTabBar *m_tabs = nullptr, *m_columnTabs = nullptr;
    QString m_tabsName, m_tabName;  // of the definition that holds the tabs, and of the open one
    QString m_keyword;              // the kinds that the open tab stands for
    int m_tab = -1;

    bool m_scanning = false;
    TZyColumn* m_eventColumn = nullptr;
    bool m_rowsAreNew = false;  // the rows were replaced since the outermost command began
    enum class Skips { Nothing, ExitScripts, AllScripts };
    Skips m_skips = Skips::Nothing;  // scripts that the last key skips
    struct SeenRow {
        int row = 0, id = 0;
        QStringList cells;
    };
    SeenRow m_seenRow;  // the current one before it was changed
    bool m_onActivePeriod = false, m_onOtherCompany = false, m_wasShown = false;
};
