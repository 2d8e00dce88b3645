// The list with tabs. The opened definition only names the tabs; columns, menus and scripts are those of the
// definition that its last tab names, and a tab changes nothing but the statement.
#pragma once

#include "forms/list/ListWindow.h"
#include "forms/list/tabbed/TabbedCall.h"

class OperationsPanel;
class QTabBar;

class TabbedWindow : public ListWindow, public TabbedHost {
public:
    TabbedWindow();

    QString showForm(int objectId, const QString& option1, const QString& option2) override;
    void refreshEditors() override;

    // ListHost
    void rowsReplaced() override;
    void composeTitle() override;

    // TabbedHost
    RecordGrid& records() override { return m_records; }
    RecordGrid& history() override { return m_history; }
    bool hasTabs() const override { return !m_tabs.empty(); }
    QString& tabText() override { return currentTab().statement; }
    void reloadRecords() override;
    void reloadRows() override;
    void showHistoryPane() override;
    bool hasHistoryPane() const override;
    void useStoredHistoryColumns() override;
    void ShowHistory() override;
    void followRecord() override;
    void showParts() override;
    void buildOperations() override;
    void offerOperations(const QList<int>& chequeStates) override;
    void hideOperations() override;

protected:
    void adjustContext() override;
    FormLayout buildLayout() override;
    void built() override;
    bool load() override;
    void shown() override;
    bool takeKey(const QKeyEvent& event) override;
    void closed() override;

private:
    struct Tab {
        QString caption, statement;
        int row = 0;          // where the cursor was
        QString record = {};  // the number of the record there
    };

    int readTabs(int objectId);  // answers the definition to load
    Tab& currentTab();
    void changeTab();
    void keepOrder(TZyColumn& column);
    QString historyStatement();
    void showPartsOfOperation();
    bool takeTabKey(int key);
    void guarded(const std::function<void()>& work);

    QTabBar* m_tabBar;
    TZyStringGrid* m_historyGrid;
    OperationsPanel* m_operations;
    RecordGrid m_records, m_history;
    std::vector<Tab> m_tabs;
    Tab m_withoutTabs;
    int m_followed = -1;  // the id of the row whose history is on show
    bool m_loading = false, m_wasShown = false;
};
