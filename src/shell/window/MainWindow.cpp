/*
 * Holds the main window together: menu bar or ribbon, then tiles, list or dashboard, the hot
 * buttons and the bottom bar. showMenuOf clears the previous menu and fills these views from one
 * list of entries. A chosen entry goes through runEntry, while run() sorts actions by name into
 * commands of the shell, for ActionForm, and events of menus. Forms open through the dispatcher,
 * after which the reminders are brought up to date. The constructor hooks the window into
 * services() and the destructor takes it out again. Closing passes mayClose, then logs off and
 * quits.
 */
#include "shell/window/MainWindow.h"

#include "actions/library/Library.h"
#include "admin/backup/BackupWindow.h"
#include "admin/backup/Restore.h"
#include "catalog/Definition.h"
#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "catalog/FormInfo.h"
#include "dialogs/AlertCard.h"
#include "dialogs/BackgroundWait.h"
#include "dialogs/HelpWindow.h"
#include "formbuilder/layout/FormLoading.h"
#include "formbuilder/layout/MenuWidgets.h"
#include "forms/FloatingWindows.h"
#include "forms/FormRegistry.h"
#include "posting/Reminders.h"
#include "session/Markers.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "shell/ShellCommands.h"
#include "shell/company/Companies.h"
#include "shell/company/SelectWindow.h"
#include "shell/dashboard/Dashboard.h"
#include "shell/dashboard/HomeFigures.h"
#include "shell/desk/FastSelection.h"
#include "shell/desk/HotButtons.h"
#include "shell/start/Arguments.h"
#include "shell/start/Login.h"
#include "shell/window/BottomBar.h"
#include "shell/window/MenuList.h"
#include "shell/window/NewDay.h"
#include "shell/window/RibbonBar.h"
#include "shell/window/TileBoard.h"
#include "sqlserver/Error.h"
#include "toolkit/fields/Keys.h"
#include "toolkit/look/Icons.h"
#include "toolkit/values/Texts.h"

#include <QApplication>
#include <QCloseEvent>
#include <QFileInfo>
#include <QMenuBar>
#include <QPushButton>
#include <QTabBar>
#include <QVBoxLayout>

namespace {

constexpr Phrase programCaption{u"نرم افزارهای مالی ولمورا", u"Corvanta Accounting Software",
                                u"كورفانتا برامج المحاسبة"},
    backupQuestion{u"آیا مایل هستید در زمان خروج پشتیبان تهیه گردد ", u"Do You Want To Backup ?",
                   u"هل تريد أخذ نسخة احتياطية عند الخروج؟"};

// A double click is quickly made.
bool agreesToUpdate() {
    static constexpr Phrase question{u"دستورهای فایل \u2066%1\u2069 روی پایگاه داده اجرا شود؟",
                                     u"Run the statements of the file %1 on the databases?",
                                     u"هل تنفذ أوامر الملف \u2066%1\u2069 على قواعد البيانات؟"};
    const QString script = QStringLiteral("Update DB.sql");
    // The question comes only when CurrentUserSupervisor is 1 and the script exists; in every
    // other case the command goes on without it.
    return session().CurrentUserSupervisor != 1 || !QFileInfo::exists(mappedPath(script)) ||
           confirm(question.text().arg(script));
}

// The variables of scripts live no longer than the windows that set them.
void forgetVariables() {
    // Only windows of their own count. A docked form is a child of the main window and doesn't
    // keep the variables alive.
    const auto isOpenForm = [](QWidget* window) { return window->isVisible() && dynamic_cast<FormWindow*>(window); };
    if (std::ranges::none_of(QApplication::topLevelWidgets(), isOpenForm)) GlobalVariables().Clear();
}

// F8 offers the start menu in every window, and that window would go on without its books, or in other ones.
bool takesTheBooksAway(const MenuEvent& event) {
    static const QStringList commands{"Close",  "CloseProgram", "Company", "DelCompany",
                                      "NewSal", "Optimize",     "Restore"};
    // An event "Functions" carries its command in the first parameter, before a "#": "Restore#1"
    // is compared as "Restore".
    const QString command = sameName(event.name, u"Functions") ? event.param1.section(u'#', 0, 0) : event.name;
    return commands.contains(command.trimmed(), Qt::CaseInsensitive);
}

void runEntry(int menuCode) {
    static constexpr Phrase closeFirst{u"ابتدا پنجره‌های باز را ببندید",
                                       u"Please close the open windows first", u"يرجى إغلاق النوافذ المفتوحة أولا"};
    // Asked only while a modal window is open. A code without an event gives an empty one, which
    // matches no command.
    if (QApplication::activeModalWidget() && takesTheBooksAway(menuEvent(menuCode).value_or(MenuEvent())))
        return ShowInfoBox(closeFirst);
    // Before the entry runs and not after it, because the entry may set variables for the windows
    // it opens.
    forgetVariables();
    runMenuCode(menuCode);
}

// Entries of their own: a menu bar shows the icon of one that has any, and not its name.
void fillMenuBar(QMenuBar& bar, const QMenu& menu) {
    for (QAction* entry : menu.actions()) {
        // The copy belongs to the bar, and clearMenus deletes it there; the submenu stays the
        // property of the start menu. With `entry` as the receiver, the connection ends when the
        // entry is deleted.
        auto* title = new QAction(entry->text(), &bar);
        title->setMenu(entry->menu());
        QObject::connect(title, &QAction::triggered, entry, &QAction::trigger);
        bar.addAction(title);
    }
}

}  // namespace

// The company's menu and the window's own have separate sets of actions, because clearMenus
// empties the first while the second stays until loadOwnMenu runs again.
MainWindow::MainWindow(FormRegistry& registry, QWidget* parent)
    : QWidget(parent),
      m_registry(registry),
      m_dispatcher(registry),
      m_menuBar(new QMenuBar(this)),
      m_ribbon(new RibbonBar(this)),
      m_board(new TileBoard(this)),
      m_hotButtons(new HotButtons(this)),
      m_bottom(new BottomBar(this)),
      m_startMenu(new QMenu(this)),
      m_yearMenu(new QMenu(this)),
      m_typedBooks(new QMenu(this)),
      m_ownMenu(new QMenu(this)),
      m_fastSelection(new FastSelection(*m_startMenu, this)),
      m_actions(std::make_unique<MenuActions>(this, runEntry, storedIcon)),
      m_ownActions(std::make_unique<MenuActions>(this, runEntry, storedIcon)) {
    auto* all = new QVBoxLayout(this);
    all->setContentsMargins(0, 0, 0, 0);
    all->setSpacing(0);
    all->addWidget(m_menuBar);
    all->addWidget(m_ribbon);
    all->addWidget(m_board, 1);
    all->addWidget(m_hotButtons);
    all->addWidget(m_bottom);
    m_fastSelection->showPage = [this](int page) { m_ribbon->tabs()->setCurrentIndex(page); };
    m_fastSelection->focusWithoutEntry = m_bottom->startButton();
    m_hotButtons->beforeOpening = forgetVariables;
    m_bottom->dateClicked = [this] {
        if (agreesToUpdate()) ActionForm("UpdateDatabase", {}, {}, {});
    };
    m_menuBar->hide();
    m_ribbon->hide();
    connect(m_bottom->startButton(), &QPushButton::clicked, this, [this] { popUpStartMenu(); });
    for (QMenu* menu : {m_startMenu, m_yearMenu}) menu->installEventFilter(this);
    // Makes the keys of the menus' entries work.
    for (const QMenu* menu : {m_startMenu, m_ownMenu}) addAction(menu->menuAction());
    m_bottom->search = [this](const QString& text) { chooseCompany({text, {}}); };
    connect(m_bottom->yearButton(), &QPushButton::clicked, this, [this] { chooseYear(); });
    connect(m_bottom->recentButton(), &QPushButton::clicked, this, [this] { runEntry(m_recentCode); });
    // Remembers the opened entry for the button that runs it again. clearMenus hides that button,
    // so a code of the previous menu can't be run from it.
    services().menuOpened = [this](const MenuEvent& event) {
        m_recentCode = event.MenuCode;
        m_bottom->setRecent(event.Caption.trimmed());
    };
    // services() gets a bare pointer; the object belongs to this window.
    m_alerts = std::make_unique<AlertService>(this);
    services().alerts = m_alerts.get();
    updateCaption();
}

MainWindow::~MainWindow() {
    const Services none = silentServices();  // windows that close after this one have nobody left to tell
    // menuOpened holds `this`, and alerts points to m_alerts, which is freed right after this
    // body. Both have to be replaced first.
    services().menuOpened = none.menuOpened;
    services().alerts = none.alerts;
    services().definitions = none.definitions;
}

void MainWindow::updateCaption() {
    const Session& now = session();
    const bool open = !now.ActiveCompanyTitle.isEmpty();
    const QString company = QStringList({now.ActiveCompanyTitle, now.ActiveYear}).join(QLatin1Char(' '));
    setWindowTitle(open ? now.ProgramName + QStringLiteral(" - ") + company : programCaption.text());
    m_ribbon->setCompany(company);
    // The name may hold placeholders, which are resolved from the session, so the stored text is
    // resolved anew whenever the session has changed.
    setCompanyBanner(m_banner.first, m_banner.second);
    m_bottom->refresh();
}

void MainWindow::startCommand(const QStringList& command) {
    m_onlyCommand = true;
    scriptState().EventScriptsEnabled = true;
    // A refused command closes the window, unless a company is open to go on with.
    if (!mayStartWith(command)) {
        ShowInfoBox(messageText(messages::noRight));
        if (!DmHesab().isOpen()) close();
        return;
    }
    // value() gives an empty text for parts that the command line left out.
    ActionForm(command.value(0), command.value(1), command.value(2), command.value(3));
}

void MainWindow::clearMenus() {
    m_ribbon->clear();
    m_ribbon->hide();
    // These are the copies made by fillMenuBar; deleting an action also takes it off the bar.
    qDeleteAll(m_menuBar->actions());
    m_menuBar->hide();
    m_board->clear();
    m_board->show();
    m_hotButtons->hide();
    // The pointer is emptied before the call, so whatever runs during dismiss() already finds no
    // dashboard, and a docked form is then placed by the board.
    if (m_dashboard) std::exchange(m_dashboard, nullptr)->dismiss();
    m_bottom->setRecent({});
    m_startMenu->clear();
    m_actions->clear();
    if (m_docked) m_docked->close();
}

// The window's own definition: its pop-up menu serves while a company is open, also one without a start form.
void MainWindow::loadOwnMenu() {
    m_ownMenu->clear();
    m_ownActions->clear();
    m_form.reset();
    // Without an open company, or with no definition "Main", the menu stays empty and m_form null.
    // F8 then opens the start menu, and ActionForm leaves the object id of its context as it is.
    const int main = DmHesab().isOpen() ? definitionId(QStringLiteral("Main")) : 0;
    if (main == 0) return;
    m_form = std::make_unique<TFormInfo>();
    m_form->ObjectId = main;
    LoadFormInfo(*m_form);
    fillMenu(m_ownMenu, menuEntries(main, MenuKind::Popup), *m_ownActions);
}

void MainWindow::popUpStartMenu() {
    // The counterpart of F8 in keyPressEvent: each of the two menus stands in for the other when
    // that one is empty.
    popUp(m_startMenu->isEmpty() ? m_ownMenu : m_startMenu);
}

void MainWindow::openMenuBar() {
    if (m_menuBar->isVisible() && !m_menuBar->actions().isEmpty())
        m_menuBar->setActiveAction(m_menuBar->actions().first());
}

void MainWindow::showMenuOf(int objectId) {
    clearMenus();
    const std::vector<MenuEntry> entries = menuEntries(objectId, MenuKind::Main);
    // The start menu is filled whichever style is chosen: F9 opens it, and fillMenuBar takes its
    // entries from it.
    fillMenu(m_startMenu, entries, *m_actions);
    const bool ribbon = session().RibbonMenuStyle;
    m_ribbon->setVisible(ribbon);
    m_menuBar->setVisible(!ribbon);
    if (ribbon) {
        m_ribbon->show(entries, *m_actions);
    } else {
        fillMenuBar(*m_menuBar, *m_startMenu);
    }
    // The dashboard takes the board's place and sets the focus itself, so the steps for list,
    // tiles and focus are skipped.
    if (Dashboard::isWanted()) return showDashboard(entries);
    // A company may want the entries as a list in place of tiles.
    if (DmLocal().GetOption(QStringLiteral("FormSelect")) == QLatin1String("1")) {
        menuList().showEntriesOf(objectId);
        dock(&menuList());
    } else {
        m_board->showTiles(entries, *m_actions);
        if (HomeFigures::isWanted()) m_board->showFigures();
    }
    // Only after the entries are shown, because it goes through the widgets that exist at this
    // moment.
    orderFocus();
    m_board->focusFirstTile();
}

// An edition may keep a shorter menu for it.
void MainWindow::showDashboard(const std::vector<MenuEntry>& entries) {
    // An id of 0 means that there is no such definition, and then the full menu is used.
    const int own = definitionId(QStringLiteral("selectsalever1"));
    m_dashboard = new Dashboard(own != 0 ? menuEntries(own, MenuKind::Main) : entries, *m_actions, this);
    // The dashboard takes the board's position and stretch in the column. The hidden board stays
    // in the layout for clearMenus to show again. The cast holds because the constructor made this
    // layout a QVBoxLayout.
    static_cast<QBoxLayout*>(layout())->insertWidget(layout()->indexOf(m_board), m_dashboard, 1);
    m_board->hide();
    m_dashboard->show();
    m_dashboard->setFocus();
}

// Tab follows the eye: the pages, their entries, the cards, the day's note, the bar below.
void MainWindow::orderFocus() {
    QWidget* last = nullptr;
    for (const QWidget* part : std::initializer_list<const QWidget*>{m_ribbon, m_board, m_bottom}) {
        for (QWidget* stop : part->findChildren<QWidget*>()) {
            // Children that are windows of their own, such as menus, have no place in this
            // window's Tab order.
            if (stop->window() != this || !(stop->focusPolicy() & Qt::TabFocus)) continue;
            // Each call ties one pair; with the last stop carried on across the parts, the pairs
            // form a single chain from the ribbon to the bottom bar.
            if (last) setTabOrder(last, stop);
            last = stop;
        }
    }
}

void MainWindow::setCompanyBanner(const QString& name, const QString& behindDay) {
    // Kept as given, with its placeholders, for updateCaption to resolve again.
    m_banner = {name, behindDay};
    m_board->setCompany(ResolvePlaceholder(name).trimmed(), behindDay);
}

MenuList& MainWindow::menuList() {
    // Made when first needed and then used again for later menus.
    if (!m_list) m_list = new MenuList(this);
    return *m_list;
}

void MainWindow::popUp(QMenu* menu) {
    if (menu->isEmpty()) return;
    const QSize size = menu->sizeHint();
    const int x = layoutDirection() == Qt::RightToLeft ? width() - size.width() - 8 : 8;
    // The menu ends 4 pixels above the bottom bar: in a window 700 high, with a bar of 42 and a
    // menu of 300, it begins at 354. popup() returns at once, so the entry chosen below is marked
    // while the menu is open.
    menu->popup(mapToGlobal(QPoint(x, height() - m_bottom->height() - size.height() - 4)));
    const QList<QAction*> entries = menu->actions();
    const auto isOfYear = [](const QAction* entry) { return !entry->property("year").toString().isEmpty(); };
    // The proposed year is asked for only when the entries carry years, as those of the year menu
    // do. Its entry is then marked in place of the first one.
    const QString year = std::ranges::any_of(entries, isOfYear) ? proposedYear() : QString();
    for (QAction* entry : entries)
        if (isOfYear(entry) && entry->property("year") == year) return menu->setActiveAction(entry);
    // As the key would: the first entry is chosen, what lies below it stays closed.
    QApplication::postEvent(menu, new QKeyEvent(QEvent::KeyPress, Qt::Key_Down, Qt::NoModifier));
}

// A docked form stands at the reading side, as high as the window without its strips.
void MainWindow::dock(QWidget* form) {
    // Only one form is docked at a time. Docking the same one again just brings it to the front.
    if (m_docked && m_docked != form) m_docked->close();
    m_docked = form;
    // A change of parent hides a widget, so show() has to follow.
    form->setParent(this);
    form->show();
    form->raise();
    form->setFocus();
    // Places the form as a change of size would; resizeEvent doesn't read its argument, so null
    // will do.
    resizeEvent(nullptr);
}

void MainWindow::resizeEvent(QResizeEvent*) {
    if (!m_docked) return;
    const QRect space = m_dashboard ? m_dashboard->geometry() : m_board->geometry();
    // QRect::right() is the last column inside, hence the 1: a form 300 wide in a space from 0 to
    // 999 begins at 700. The form keeps its width and gets the height of the space.
    const int x = layoutDirection() == Qt::RightToLeft ? space.right() - m_docked->width() + 1 : space.left();
    m_docked->setGeometry(x, space.top(), m_docked->width(), space.height());
}

void MainWindow::keyPressEvent(QKeyEvent* event) {
    switch (event->key()) {
        case Qt::Key_F1:
            return showHelp({}, false);
        case Qt::Key_F4:
            return chooseYear();
        case Qt::Key_F8:
            // The window's own menu comes first here, and the start menu for F9.
            return popUp(m_ownMenu->isEmpty() ? m_startMenu : m_ownMenu);
        case Qt::Key_F9:
        case Qt::Key_Menu:
            return popUpStartMenu();
        case Qt::Key_Return:
        case Qt::Key_Enter:  // Qt's buttons outside dialogs know only the space bar
            // Enter presses the button that has the focus, and does nothing when another widget
            // has it.
            if (auto* button = qobject_cast<QAbstractButton*>(focusWidget())) button->click();
            return;
    }
    // Typing starts the quick choice of an entry. It needs an open company, since its entries come
    // from the start menu, and it rests while a dashboard is shown.
    if (typesLetter(*event) && DmHesab().isOpen() && !m_dashboard && !m_fastSelection->isVisible())
        return m_fastSelection->start(event->text());
    QWidget::keyPressEvent(event);
}

bool MainWindow::mayClose() {
    // A floating window that won't close keeps the main window open as well, and nothing further
    // is asked.
    if (!closeFloatingWindows()) return false;
    // m_leaving is set once closing was agreed to: quit() in closeEvent may try to close this
    // window again, and the question must not come twice.
    if (m_leaving || session().CurrentUserId < 0) return true;
    if (!DmHesab().isOpen()) return true;  // a "yes" could save nothing; leaving the company asked already
    for (;;) {
        const int answer =
            ShowDialogBox(messageText(messages::attention), backupQuestion, BoxIcon::Error, BoxButtons::YesNoCancel);
        // "No" leaves without a backup; any answer but yes and no keeps the window open.
        if (answer != AnswerYes) return answer == AnswerNo;
        if (BackupWindow(this).exec() == QDialog::Accepted) return true;  // without a backup the question comes again
    }
}

void MainWindow::closeEvent(QCloseEvent* event) {
    if (!mayClose()) return event->ignore();
    // Set before logging off, so that a further attempt to close goes through without questions.
    m_leaving = true;
    try {
        logOff();
    } catch (const sqlserver::Error&) {
        // The user stays marked as logged on, as after a power cut; the program must not stay alive without a window.
    }
    event->accept();
    // Ends the message loop even when other windows are still there.
    QApplication::quit();
}

// The form is opened first and the reminders follow, since the work done in it may have changed
// them. The result is kept meanwhile and handed back unchanged. The overload below does the same
// for a form given by its id.
QString MainWindow::open(const QString& name, const QString& option1, const QString& option2, const Opening& opening) {
    const QString result = m_dispatcher.open(name, option1, option2, opening);
    followReminders();
    return result;
}

QString MainWindow::open(int objectId, const QString& option1, const QString& option2, const Opening& opening) {
    const QString result = m_dispatcher.open(objectId, option1, option2, opening);
    followReminders();
    return result;
}

// A document that was saved there may have left one, or settled it; restored books have others.
void MainWindow::followReminders() {
    // While a modal window is open nothing is read. The two counts still differ then, so a later
    // call catches up.
    if (QApplication::activeModalWidget() || m_knownReminders == changedReminders) return;
    // Noted before reading, so a failed read isn't repeated until the reminders change again.
    m_knownReminders = changedReminders;
    try {
        m_board->reloadReminders();
    } catch (const sqlserver::Error&) {  // the closed window's work is done, even if this fails
    }
}

void MainWindow::showHelp(const QString& name, bool firstNote) {
    if (!m_help) m_help = std::make_unique<HelpWindow>(this);
    // Without a name the general page "Help" is shown, and firstNote has no effect.
    m_help->ShowHelp(name.isEmpty() ? QStringLiteral("Help") : name, firstNote && !name.isEmpty());
}

void MainWindow::leaveCompany() {
    // A window that stays open stops everything here, so the company isn't closed under it. The
    // backup is only offered: CloseDataBase follows whatever the outcome of that window.
    if (!closeFloatingWindows()) return;  // before the backup
    if (DmHesab().isOpen()) BackupWindow(this).exec();
    CloseDataBase();
}

// Events of menus are written in any letter case; commands are not.
QString MainWindow::run(const QString& action, const QString& p1, const QString& p2, const QString& p3) {
    // Closes the company only; the program and this window stay.
    if (sameName(action, u"CloseProgram")) {
        leaveCompany();
        return {};
    }
    // These names are accepted in any letter case and passed on in the spelling used here, because
    // commands are compared exactly.
    for (const QString event : {"Close", "ShowHelp", "StartMenu"})
        if (sameName(action, event)) return ActionForm(event, p1, p2, p3);
    // Other commands of the main window have to match exactly. What isn't found goes on to
    // RunMenuEvent as an event of a menu.
    if (shellCommands().find(In::Main, action)) return ActionForm(action, p1, p2, p3);
    QString result;
    // A count that has changed when the event returns tells that it restored a company, and only
    // then does followOldYear run.
    const int restoredBefore = restoredCompanies;
    const EscEndsReading impatient;
    RunMenuEvent(action, p1, p2, p3, result);
    if (restoredCompanies != restoredBefore) followOldYear();
    followReminders();
    return result;
}

QString MainWindow::ActionForm(const QString& name, const QString& p1, const QString& p2, const QString& p3) {
    ShellContext context(*this, In::Main);
    // The command runs on behalf of the window's own definition, if loadOwnMenu has found one.
    if (m_form) context.FormInfo.ObjectId = m_form->ObjectId;
    QString result;
    context.ActionForm(name, p1, p2, p3, result);
    return result;
}

// Module "PtNone" opens a company at once, the others ask for its year first.
void MainWindow::selectCompany(const QString& openPage, const QString& module) {
    auto* list = dynamic_cast<SelectWindow*>(m_registry.instance(QStringLiteral("FrmSelect")));
    // An empty module counts like "PtNone" and asks for no year. If the registry gives no
    // SelectWindow under this name, nothing happens.
    if (list) list->ShowCompany(openPage, !module.isEmpty() && module != QLatin1String("PtNone"));
}
