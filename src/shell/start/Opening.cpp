/*
 * Leads the program from its start to the main window in four steps: databases, log-in, working
 * date, window. run() chains them so that the first step to answer false ends the program.
 * prepareServer() has to come first, because it makes the server and the two data modules and
 * installs those for general use. The later steps hand language, user and dates to each other
 * through session(). Commands shorten the way: they skip the language question and the date
 * dialog, and can log in without a window.
 */
#include "shell/start/Opening.h"

#include "admin/backup/BackupPrompts.h"
#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "dialogs/FrmDate.h"
#include "dialogs/tools/About.h"
#include "forms/FormKinds.h"
#include "session/Markers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "session/SettingsFile.h"
#include "shell/company/MenuForm.h"
#include "shell/company/SelectWindow.h"
#include "shell/start/FirstStart.h"
#include "shell/start/LanguageWindow.h"
#include "shell/start/Login.h"
#include "shell/start/LoginWindow.h"
#include "shell/start/ServerHost.h"
#include "shell/window/BlankPage.h"
#include "shell/window/MainWindow.h"
#include "toolkit/look/Fonts.h"
#include "toolkit/values/Dates.h"

#include <QApplication>
#include <QScreen>
#include <QToolTip>

namespace {

constexpr int languageWithoutDateDialog = 5;
constexpr QLatin1String noDate("1393/01/01");  // typed as the working date it leaves the program, like Esc

constexpr Phrase attachFailed{u"خطا در الحاق بانکهاي اطلاعاتي", u"The databases could not be attached",
                              u"تعذر إلحاق قواعد البيانات"},
    dateTitle{u"تاريخ روز ( ثبت عمليات ) را وارد نمائيد", u"Enter the working date", u"أدخل تاريخ اليوم"};

// Lets the registry open the about dialog like other forms; the arguments are ignored and the
// answer is empty.
struct AboutForm : FormWindow {
    QString showForm(int, const QString&, const QString&) override {
        TFrmAbout().ShowForm();
        return {};
    }
};

// Each window class is made when a definition of its kind opens for the first time.
void registerForms(FormRegistry& registry, MainWindow& window) {
    registerFormKinds(registry);
    // These makers keep a reference to the main window, so they may run only while it lives.
    registry.add(QStringLiteral("FrmSelectMenu"), [&window] { return new MenuForm(window); });
    registry.add(QStringLiteral("FrmClear"), [&window] { return new BlankPage(window); });
    registry.add(QStringLiteral("FrmSelect"), [&window] { return new SelectWindow(window); });
    registry.add(QStringLiteral("FrmAbout"), [] { return new AboutForm; });
}

// The font of Persian windows writes every digit in Persian.
void followLanguage() {
    // Only this exact text gives left to right; another one, even an empty one, gives right to
    // left.
    const bool leftToRight = session().BiDiModeText == QLatin1String("LeftToRight");
    QApplication::setLayoutDirection(leftToRight ? Qt::LeftToRight : Qt::RightToLeft);
    QApplication::setFont(textFont());
    QToolTip::setFont(textFont());
}

}  // namespace

Opening::Opening(const QStringList& commands) : m_commands(commands) {}

Opening::~Opening() {
    // The window goes while the data modules are still installed. The installed pointers are then
    // cleared before the members that own the modules are destroyed.
    m_window.reset();
    installDmHesab(nullptr);
    installDmLocal(nullptr);
}

bool Opening::prepareServer() {
    if (const QString reason = ServerHost::otherServer(); !reason.isEmpty()) {
        ShowInfoBox(reason);
        return false;
    }
    // Held until the databases are attached and let go before the message, so that another start
    // needn't wait until this user has read it.
    std::unique_ptr<QLockFile> firstRun = ServerHost::lockFirstRun();
    m_server =
        std::make_unique<sqlserver::Server>(ServerHost::databaseFolder(), sqlserver::Settings{.locate = mappedPath});
    const bool attached = ServerHost::attachStarterDatabases(*m_server);
    firstRun.reset();
    if (!attached) {
        ShowInfoBox(attachFailed);
        return false;
    }
    m_local = std::make_unique<TDmLocal>(*m_server);
    installDmLocal(m_local.get());
    m_books = std::make_unique<TDmHesab>(*m_server);
    installDmHesab(m_books.get());
    return true;
}

// Started with commands, the program works as the user whom the installation names for that, with his rights.
bool Opening::logInUnattended() {
    if (m_commands.isEmpty()) return false;
    const std::optional<int> user = findUser(setting(Setting::UnattendedUser));
    // Without a known user logIn() isn't tried. On false, logInUser() goes on to the log-in
    // window, even for a start with commands.
    m_unattended = user && logIn(*user);
    return m_unattended;
}

bool Opening::logInUser() {
    if (logInUnattended()) return true;
    if (m_commands.isEmpty() && !chooseLanguageAtStart()) return false;
    followLanguage();
    if (!anyUserHasPassword() && !FirstStartWindow().ask()) return false;
    return LoginWindow().logInUser();
}

bool Opening::askWorkingDate() {
    Session& now = session();
    const QDate today = QDate::currentDate();
    now.GregorianDateMode = isSet(Marker::GregorianDates);
    now.TodayPersianDate = dateText(shamsiDay(today));
    const bool rightToLeft = now.BiDiModeText != QLatin1String("LeftToRight");
    now.WorkingDate = rightToLeft ? now.TodayPersianDate : today.toString(QStringLiteral("yyyy/MM/dd"));
    // The date set above stands when no dialog is shown; otherwise the answer replaces it, and
    // blanks alone count as no date.
    if (m_commands.isEmpty() && now.CurrentLanguageId != languageWithoutDateDialog) {
        TFrmDate window;
        window.setHeading(dateTitle);
        now.WorkingDate = window.ShowForm(now.TodayPersianDate, true).trimmed();
        if (now.WorkingDate == noDate) now.WorkingDate.clear();
    }
    now.StartWorkingDate = now.WorkingDate;
    // The user is already logged in by now, so leaving at this question has to log him off.
    if (now.WorkingDate.isEmpty()) logOff();
    return !now.WorkingDate.isEmpty();
}

void Opening::openMainWindow() {
    // Needed again here: an unattended log-in returns before logInUser() gets to its own call.
    followLanguage();
    m_window = std::make_unique<MainWindow>(m_forms);
    m_backupPrompts = std::make_unique<BackupPrompts>();
    registerForms(m_forms, *m_window);
    services().definitions = m_window.get();
    m_window->setGeometry(QGuiApplication::primaryScreen()->availableGeometry());  // for desktops that maximise nothing
    m_window->showMaximized();
    if (m_commands.isEmpty()) return m_window->startWork();
    // Only for the unattended user; somebody who logged in at the window keeps the question, even
    // with commands.
    if (m_unattended) m_window->leaveWithoutQuestion();
    m_window->startCommand(m_commands);
}

void Opening::run() {
    if (prepareServer() && logInUser() && askWorkingDate()) return openMainWindow();
    // quit() does nothing before the event loop runs, so run() has to be called from within it.
    QCoreApplication::quit();
}
