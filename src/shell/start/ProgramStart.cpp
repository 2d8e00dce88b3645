#include "shell/start/ProgramStart.h"

#include "admin/backup/BackupPrompts.h"
#include "admin/backup/MainCatalogCopy.h"
#include "admin/years/CompanyDatabases.h"
#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "catalog/Languages.h"
#include "catalog/users/Administration.h"
#include "designer/forms/FormWizard.h"
#include "designer/reports/ReportWizard.h"
#include "dialogs/FrmDate.h"
#include "dialogs/keyboard/OpeningKeys.h"
#include "forms/FormKinds.h"
#include "session/Markers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "session/SettingsFile.h"
#include "session/Texts.h"
#include "shell/ShellCommands.h"
#include "shell/company/MenuForm.h"
#include "shell/company/SelectWindow.h"
#include "shell/company/wizard/CompanyRegister.h"
#include "shell/company/wizard/MainWizard.h"
#include "shell/desk/HotButtons.h"
#include "shell/start/FirstStart.h"
#include "shell/start/LanguageWindow.h"
#include "shell/start/Login.h"
#include "shell/start/LoginWindow.h"
#include "shell/start/ServerHost.h"
#include "shell/start/Splash.h"
#include "shell/window/BlankPage.h"
#include "shell/window/MainWindow.h"
#include "toolkit/look/Fonts.h"
#include "toolkit/values/Dates.h"

#include <QApplication>
#include <QLibraryInfo>
#include <QProcess>
#include <QScreen>
#include <QTimer>
#include <QToolTip>
#include <QTranslator>

namespace {

constexpr int languageWithoutDateDialog = 5;
constexpr QLatin1String noDate("1393/01/01");  // typed as the working date it leaves the program, like Esc

constexpr Phrase attachFailed{u"خطا در الحاق بانکهاي اطلاعاتي", u"The databases could not be attached",
                              u"تعذر إلحاق قواعد البيانات"},
    serverUnreachable{u"اتصال به سرور پایگاه داده «%1» برقرار نشد.",
                      u"There is no connection to the database server \"%1\".",
                      u"تعذر الاتصال بخادم قاعدة البيانات «%1»."},
    serverIsEmpty{
        u"پایگاه‌های دادهٔ برنامه هنوز روی سرور «%1» نیست. مدیر سیستم آن‌ها را با makedata --server می‌سازد.",
        u"The server \"%1\" doesn't hold this program's databases yet. The administrator puts them there with makedata --server.",
        u"قواعد بيانات البرنامج ليست على الخادم «%1» بعد. يضعها مدير النظام بواسطة makedata --server."},
    uncheckedServer{
        u"گواهی سرور پایگاه داده شناخته نشد؛ هر کس در شبکه می‌تواند خود را به جای آن جا بزند. راه‌حل در راهنمای operating.md است (certificate=).",
        u"Nobody vouches for the database server's certificate: anybody in the network could pass for it. See \"certificate=\" in operating.md.",
        u"شهادة خادم قاعدة البيانات غير موثوقة، وقد ينتحل أي شخص في الشبكة صفته. انظر certificate= في operating.md."},
    dateTitle{u"تاريخ روز ( ثبت عمليات ) را وارد نمائيد", u"Enter the working date", u"أدخل تاريخ اليوم"};

// Each window class is made when a definition of its kind opens for the first time.
void registerForms(FormRegistry& registry, MainWindow& window) {
    registerFormKinds(registry);
    registerFormDesigner(registry, shellCommands(), [&window] {  // after the menu entry that led here has ended
        QTimer::singleShot(0, &window, [&window] {
            const bool hadHotButtons = !window.hotButtons()->isHidden();
            window.showMenuOf(session().SelectMenuObjectId);
            window.hotButtons()->setVisible(hadHotButtons);
        });
    });
    registerReportDesigner(registry);
    registry.add(QStringLiteral("FrmSelectMenu"), [&window] { return new MenuForm(window); });
    registry.add(QStringLiteral("FrmClear"), [&window] { return new BlankPage(window); });
    registry.add(QStringLiteral("FrmMainWizard"), [&window] { return new MainWizardForm(window); });
    registry.add(QStringLiteral("FrmSelect"), [&window] { return new SelectWindow(window); });
}

std::unique_ptr<sqlserver::Server> embeddedServer() {
    std::unique_ptr<FileLock> firstRun = ServerHost::lockFirstRun();
    auto server = ServerHost::openDatabases(firstRun != nullptr);
    if (ServerHost::attachStarterDatabases(*server)) return server;
    firstRun.reset();
    ShowInfoBox(attachFailed);
    return {};
}

// Whether the authorities that this machine trusts vouch for the server.
bool isVouchedFor(sqlserver::NetworkAddress address) {
    address.certificate = QStringLiteral("system");
    try {
        sqlserver::Server(address).catalogs();
        return true;
    } catch (const sqlserver::Error&) {
        return false;
    }
}

// No form fits a narrower one. The mode lasts until the desktop ends; only X11 lets a program choose it.
void widenNarrowScreen() {
    const QScreen* screen = QApplication::primaryScreen();
    if (QApplication::platformName() == u"xcb" && screen->size().width() * screen->devicePixelRatio() < 1000)
        QProcess::execute(QStringLiteral("xrandr"), {QStringLiteral("--size"), QStringLiteral("1024x768")});
}

// What Qt says itself: the print dialog, the menu of a text field. Names of keys stay as the program writes them, and
// errors of files in English, since lacksRoom() and the advice on errors know them by their words.
class LibraryTexts : public QTranslator {
public:
    QString translate(const char* context, const char* text, const char* note, int count) const override {
        const bool isKept = qstrcmp(context, "QShortcut") == 0 || qstrcmp(context, "QIODevice") == 0;
        return isKept ? QString() : QTranslator::translate(context, text, note, count);
    }
};

void translateLibraryTexts() {
    static LibraryTexts texts;
    QCoreApplication::removeTranslator(&texts);
    const Phrase file{u"qtbase_fa", u"qtbase_en", u"qtbase_ar"};
    if (texts.load(file, QLibraryInfo::path(QLibraryInfo::TranslationsPath)))
        QCoreApplication::installTranslator(&texts);
}

// The font of Persian windows writes every digit in Persian.
void followLanguage() {
    translateLibraryTexts();
    const bool leftToRight = session().BiDiModeText == QLatin1String("LeftToRight");
    QApplication::setLayoutDirection(leftToRight ? Qt::LeftToRight : Qt::RightToLeft);
    QApplication::setFont(textFont());
    QToolTip::setFont(textFont());
}

}  // namespace

ProgramStart::ProgramStart(const QStringList& commands) : m_commands(commands) {}

ProgramStart::~ProgramStart() {
    m_window.reset();
    closeAdministration(false);
    installDmHesab(nullptr);
    installDmLocal(nullptr);
}

// Servers come with a certificate that they sign themselves, so an installation that doesn't say who vouches for its
// server goes on without; the first checked login decides it for good.
std::unique_ptr<sqlserver::Server> ProgramStart::networkServer(sqlserver::NetworkAddress address) {
    if (address.encrypted && address.certificate.isEmpty()) {
        m_serverIsUnchecked = !isVouchedFor(address);
        address.certificate = m_serverIsUnchecked ? QStringLiteral("any") : QStringLiteral("system");
        if (!m_serverIsUnchecked)
            setSetting(QStringLiteral("server"), QStringLiteral("certificate"), address.certificate);
    }
    auto server = std::make_unique<sqlserver::Server>(address);
    try {
        if (server->hasCatalog(QStringLiteral("VOK"))) return server;
        ShowInfoBox(serverIsEmpty.text().arg(address.server));
    } catch (const sqlserver::Error& error) {
        ShowInfoBox(serverUnreachable.text().arg(address.server) + u"\n\n"_qs + error.message());
    }
    return {};
}

bool ProgramStart::prepareServer() {
    useLanguageOfLastStart();
    followLanguage();
    const std::optional<sqlserver::NetworkAddress> address = ServerHost::networkServer();
    m_server = address ? networkServer(*address) : embeddedServer();
    if (!m_server) return false;
    m_local = std::make_unique<TDmLocal>(*m_server);
    installDmLocal(m_local.get());
    if (!address) secureMainCatalog();
    m_books = std::make_unique<TDmHesab>(*m_server);
    installDmHesab(m_books.get());
    finishBooks();
    finishFolders();
    return true;
}

// A program that is started with commands works as the user whom the installation's settings name. Anybody who can
// write that file can name a user, so a supervisor loses his rights here.
bool ProgramStart::logInUnattended() {
    if (m_commands.isEmpty()) return false;
    const std::optional<int> user = findUser(setting(Setting::UnattendedUser));
    m_unattended = user && logIn(*user);
    if (m_unattended) session().CurrentUserSupervisor = 0;
    closeAdministration(m_unattended);
    return m_unattended;
}

bool ProgramStart::logInUser() {
    if (const auto languages = programLanguages(); !m_commands.isEmpty() && !languages.isEmpty())
        useLanguage(languages[offeredLanguage(languages)]);  // a start with a command asks for none
    if (logInUnattended()) return true;
    if (m_commands.isEmpty() && !chooseLanguageAtStart()) return false;
    followLanguage();
    if (!anyUserHasPassword()) {
        if (!FirstStartWindow().ask()) return false;
        renewMainCatalogCopy();
    }
    return LoginWindow().logInUser();
}

bool ProgramStart::askWorkingDate() {
    Session& now = session();
    const QDate today = QDate::currentDate();
    now.GregorianDateMode = isSet(Marker::GregorianDates);
    now.TodayPersianDate = dateText(shamsiDay(today));
    const bool knowsBothCalendars = now.CurrentLanguageId != languageWithoutDateDialog;
    const bool isSolar = now.BiDiModeText != QLatin1String("LeftToRight") ||
                         (knowsBothCalendars && !now.GregorianDateMode);  // as the dialog offers it
    now.WorkingDate = isSolar ? now.TodayPersianDate : today.toString(QStringLiteral("yyyy/MM/dd"));
    if (m_commands.isEmpty() && knowsBothCalendars) {
        TFrmDate window;
        window.setHeading(dateTitle);
        window.mayConfirm = [&] {
            keepKeysForNextWindow(window);
            return true;
        };
        now.WorkingDate = window.ShowForm(now.TodayPersianDate, true).trimmed();
        if (now.WorkingDate == noDate) now.WorkingDate.clear();
    }
    now.StartWorkingDate = now.WorkingDate;
    if (now.WorkingDate.isEmpty()) logOff();
    return !now.WorkingDate.isEmpty();
}

void ProgramStart::openMainWindow() {
    followLanguage();
    m_window = std::make_unique<MainWindow>(m_forms);
    m_backupPrompts = std::make_unique<BackupPrompts>();
    registerForms(m_forms, *m_window);
    services().definitions = m_window.get();
    m_window->setGeometry(QGuiApplication::primaryScreen()->availableGeometry());  // for desktops that maximise nothing
    m_window->showMaximized();
    if (m_serverIsUnchecked && session().CurrentUserSupervisor == 1) ShowAlertErr(uncheckedServer);
    if (m_commands.isEmpty()) return m_window->startWork();
    if (m_unattended) m_window->leaveWithoutQuestion();
    m_window->startCommand(m_commands);
}

void ProgramStart::run() {
    widenNarrowScreen();
    std::optional<Splash> splash(std::in_place);
    const bool prepared = prepareServer();
    splash.reset();
    if (prepared && logInUser() && askWorkingDate()) return openMainWindow();
    QCoreApplication::quit();
}
