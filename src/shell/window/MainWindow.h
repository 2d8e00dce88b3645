// The main window: menus, tiles and the form docked in it. It opens and closes companies, and runs the commands that
// menus and scripts give to it by name.
#pragma once

#include "catalog/menus/MenuActions.h"
#include "session/Services.h"
#include "shell/Dispatcher.h"
#include "shell/company/Companies.h"

#include <QPointer>
#include <QWidget>

class AlertService;
class BottomBar;
class Dashboard;
class FastSelection;
class FormWindow;
class HelpWindow;
class HotButtons;
class MenuList;
class NewDay;
class QMenu;
class QMenuBar;
class RibbonBar;
class TFormInfo;
class TileBoard;

class MainWindow : public QWidget, public Definitions {
public:
    explicit MainWindow(FormRegistry& registry, QWidget* parent = nullptr);
    ~MainWindow() override;

    // The window's own commands; any other name goes to the function library.
    QString ActionForm(const QString& name, const QString& p1, const QString& p2, const QString& p3);

    void startWork();  // after the log-in: the company choice
    void startCommand(
        const QStringList& command);  // an action with its parameters instead; closing the company ends it
    void openCompany(const CompanyEntry& company);
    bool OpenDataBase(const QString& catalog);
    void CloseDataBase();
    void chooseCompany(const CompanyFilter& filter = {});  // one match opens at once, several are offered
    void chooseYear();
    void execute(const QString& form, const QString& catalog);
    void popUpStartMenu();
    void selectCompany(const QString& openPage, const QString& module);

    void showMenuOf(int objectId);  // fills ribbon or menu bar, tiles and start menu from a definition's menus
    void dock(QWidget* form);
    void setCompanyBanner(const QString& name, const QString& behindDay = {});  // the name may be an option: "[X]"
    void updateCaption();
    void openMenuBar();  // where it stands in place of the ribbon
    void showHelp(const QString& name, bool firstNote);
    void leaveWithoutQuestion() { m_leaving = true; }

    RibbonBar* ribbon() const { return m_ribbon; }
    TileBoard* board() const { return m_board; }
    Dashboard* dashboard() const { return m_dashboard; }  // null while the tiles are on show
    HotButtons* hotButtons() const { return m_hotButtons; }
    BottomBar* bottomBar() const { return m_bottom; }
    TFormInfo* formInfo() const { return m_form.get(); }  // of the definition "Main", while a company is open
    QMenu* ownMenu() const { return m_ownMenu; }
    QMenu* startMenu() const { return m_startMenu; }
    Dispatcher& dispatcher() { return m_dispatcher; }

    // Definitions, as the rest of the program asks for them
    QString open(const QString& name, const QString& option1, const QString& option2, const Opening& opening) override;
    QString open(int objectId, const QString& option1, const QString& option2, const Opening& opening) override;
    QString run(const QString& action, const QString& p1, const QString& p2, const QString& p3) override;

protected:
    void closeEvent(QCloseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void offer(const std::vector<CompanyEntry>& companies);
    void fillCompanies(QMenu* menu, const std::vector<CompanyEntry>& companies);
    void addCompany(QMenu* menu, const CompanyEntry& company, const std::function<void()>& choose);
    void findBooks(const QString& typed);
    bool enterCompany(const CompanyEntry& company);
    void renewOpening(const CompanyEntry& company);
    void showNoCompany();
    void loadOwnMenu();
    void popUp(QMenu* menu);
    MenuList& menuList();
    void showDashboard(const std::vector<MenuEntry>& entries);
    void clearMenus();
    void followReminders();
    void followOldYear();
    void orderFocus();
    bool mayClose();
    void leaveCompany();

    FormRegistry& m_registry;
    Dispatcher m_dispatcher;
    QMenuBar* m_menuBar;
    RibbonBar* m_ribbon;
    TileBoard* m_board;
    Dashboard* m_dashboard = nullptr;
    HotButtons* m_hotButtons;
    BottomBar* m_bottom;
    QMenu* m_startMenu;
    QMenu* m_yearMenu;
    QMenu* m_typedBooks;                  // what typing in a menu of companies or years searches
    std::vector<CompanyEntry> m_offered;  // there, those of all years in a menu of years
    QMenu* m_ownMenu;
    FastSelection* m_fastSelection;
    std::unique_ptr<MenuActions> m_actions, m_ownActions;
    std::unique_ptr<TFormInfo> m_form;
    std::unique_ptr<AlertService> m_alerts;
    std::unique_ptr<NewDay> m_newDay;  // null in a start that nobody sits before
    QPointer<QWidget> m_docked;
    std::unique_ptr<HelpWindow> m_help;
    MenuList* m_list = nullptr;
    std::pair<QString, QString> m_banner;
    int m_recentCode = 0, m_knownReminders = 0;
    bool m_leaving = false, m_onlyCommand = false;
};
