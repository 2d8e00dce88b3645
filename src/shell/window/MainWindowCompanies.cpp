// The main window's choice of year and company. Title, menus and session always speak of the same books: a company
// that can't be reached changes nothing, and one that fails half-way leaves none open.
#include "admin/update/BooksUpdate.h"
#include "admin/update/UpdateIcon.h"
#include "admin/years/CarriedServices.h"
#include "admin/years/CompanyWindows.h"
#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "catalog/OwnQueries.h"
#include "forms/FloatingWindows.h"
#include "posting/RuleNotes.h"
#include "session/MessageNumbers.h"
#include "session/Session.h"
#include "shell/company/MenuForm.h"
#include "shell/company/OpeningOfYear.h"
#include "shell/desk/FastSelection.h"
#include "shell/window/BottomBar.h"
#include "shell/window/MainWindow.h"
#include "shell/window/MenuList.h"
#include "shell/window/NewDay.h"
#include "shell/window/TileBoard.h"
#include "toolkit/fields/Keys.h"
#include "toolkit/look/Icons.h"
#include "toolkit/values/Texts.h"

#include <QApplication>
#include <QKeyEvent>
#include <QMenu>

namespace {

constexpr Phrase welcome{u"به نرم افزارهاي مالي ولمورا خوش آمديد", u"Welcome", u"أهلا وسهلا"},
    yearTitle{u"سال مالي دلخواه را انتخاب نمائيد", u"Choose the fiscal year", u"اختر السنة المالية"},
    yearOrName{u"سال مالی را انتخاب کنید یا نام شرکت را بنویسید", u"Choose the fiscal year, or type a company's name",
               u"اختر السنة المالية أو اكتب اسم الشركة"},
    relatedYears{u"سال هاي مالي مرتبط", u"Related fiscal years", u"السنوات المالية المرتبطة"},
    noCompany{u"شرکتی برای این کاربر تعریف نشده است", u"No company is defined for this user",
              u"لا توجد شركة لهذا المستخدم"},
    noMatch{u"شرکتی با این نام پیدا نشد", u"No company has such a name", u"لا توجد شركة بهذا الاسم"},
    notHisCompany{u"این شرکت برای این کاربر تعریف نشده است: ", u"This company is not open to this user: ",
                  u"هذه الشركة غير متاحة لهذا المستخدم: "},
    otherCompany{u"شرکت «%1» باز است. شرکت «%2» به جای آن باز شود؟",
                 u"The books of %1 are open. Change to those of %2?",
                 u"شركة «%1» مفتوحة. هل تريد فتح شركة «%2» بدلا منها؟"};

constexpr int mostNames = 3;

// Asks before a choice among years opens another company, which the user may not have noticed.
bool mayLeaveFor(const CompanyEntry& company) {
    const QString now = session().ActiveCompanyTitle, next = company.Company.trimmed();
    if (!DmHesab().isOpen() || now == next) return true;
    return confirm(otherCompany.text().arg(now, next));
}

// Where the user has several companies, a year names those that it leads to.
QString yearWithNames(const QString& year, QStringList companies, bool names) {
    if (!names) return year;
    if (companies.size() > mostNames) companies = companies.mid(0, mostNames) << QStringLiteral("…");
    return year + QStringLiteral("  ") + companies.join(QStringLiteral(" / ")).replace(u'&', QStringLiteral("&&"));
}

}  // namespace

// Begins with the choice of a year if there are several and the option FormSelect is empty, else with the companies.
void MainWindow::startWork() {
    m_bottom->refresh();
    scriptState().EventScriptsEnabled = true;
    m_newDay = std::make_unique<NewDay>();
    m_newDay->dateChanged = [this] {
        m_bottom->refresh();
        for (QWidget* part : QApplication::allWidgets()) part->update();  // open windows show the date, too
    };
    m_newDay->begun = [this] {
        m_board->showToday();
        beginDay();
    };
    if (DmLocal().GetOption(QStringLiteral("FormSelect")).isEmpty() && listYears().size() > 1) return chooseYear();
    chooseCompany();
}

void MainWindow::chooseCompany(const CompanyFilter& filter) {
    const std::vector<CompanyEntry> companies = listCompanies(filter);
    if (companies.size() == 1) {
        if (filter.year.isEmpty() || mayLeaveFor(companies.front())) openCompany(companies.front());
        return;
    }
    if (companies.empty()) return ShowInfoBox(filter.text.isEmpty() ? noCompany : noMatch);
    offer(companies);
}

// While a company is open the start menu holds its entries, so the offer takes the place of the years.
void MainWindow::offer(const std::vector<CompanyEntry>& companies) {
    QMenu* menu = DmHesab().isOpen() ? m_yearMenu : m_startMenu;
    fillCompanies(menu, companies);
    popUp(menu);
}

void MainWindow::fillCompanies(QMenu* menu, const std::vector<CompanyEntry>& companies) {
    m_offered = companies;
    menu->clear();
    for (const CompanyEntry& company : companies) {
        if (company.isSeparator())
            menu->addSeparator();
        else
            addCompany(menu, company, [this, company] { openCompany(company); });
    }
}

void MainWindow::addCompany(QMenu* menu, const CompanyEntry& company, const std::function<void()>& choose) {
    // "name#price": the part behind the sign stands in a column of its own
    const QString caption = company.caption().replace(u'#', u'\t').replace(u'&', QStringLiteral("&&"));
    QAction* entry = menu->addAction(
        company.AppImage > 0 ? storedIcon(company.AppImage) : icon(QStringLiteral("building")), caption);
    entry->setShortcut(QKeySequence(company.ShortCut));
    entry->setFont(menuFont(company.look));
    entry->setProperty("menuColor", company.look.Color);
    entry->setProperty("year", company.YearName.trimmed());
    connect(entry, &QAction::triggered, this, choose);
}

// Whoever types a year alone means that of the open company; else the proposed year comes first. "14" may be meant as
// 1404 and find Client 14, so the question names him.
void MainWindow::findBooks(const QString& typed) {
    std::ranges::stable_sort(m_offered, std::ranges::greater(),
                             [now = session().ActiveCompanyTitle, year = proposedYear()](const CompanyEntry& company) {
                                 return std::pair(company.Company.trimmed() == now, company.YearName.trimmed() == year);
                             });
    m_typedBooks->clear();
    for (const CompanyEntry& company : m_offered)
        if (!company.AppPath.trimmed().isEmpty())
            addCompany(m_typedBooks, company, [this, company] {
                if (mayLeaveFor(company)) openCompany(company);
            });
    m_fastSelection->start(typed, m_typedBooks);
}

// A letter or digit in a menu of companies or years begins a name.
bool MainWindow::eventFilter(QObject* watched, QEvent* event) {
    const bool listsBooks = watched == m_yearMenu || !DmHesab().isOpen();
    if (event->type() != QEvent::KeyPress || !listsBooks || !typesLetter(*static_cast<QKeyEvent*>(event))) return false;
    static_cast<QMenu*>(watched)->close();
    findBooks(static_cast<QKeyEvent*>(event)->text());
    return true;
}

void MainWindow::chooseYear() {
    m_yearMenu->clear();
    const auto years = listYears();
    QStringList companies;
    for (const auto& [year, names] : years) companies += names;
    companies.removeDuplicates();
    m_yearMenu->addAction(companies.size() > 1 ? yearOrName : yearTitle)->setEnabled(false);
    for (const auto& [year, names] : years) {
        QAction* entry =
            m_yearMenu->addAction(icon(QStringLiteral("calendar3")), yearWithNames(year, names, companies.size() > 1));
        entry->setProperty("year", year);
        connect(
            entry, &QAction::triggered, this, [this, year = year] { chooseCompany({{}, year}); }, Qt::QueuedConnection);
    }
    const QString start = session().StartFormName;
    if (!start.isEmpty() && DmLocal().GetOption(QStringLiteral("ShowBtnYear")).toLower() == QLatin1String("yes")) {
        m_yearMenu->addSeparator();
        QAction* related = m_yearMenu->addAction(icon(QStringLiteral("calendar-event")), relatedYears);
        connect(
            related, &QAction::triggered, this, [this, start] { offer(listCompanies({start, {}})); },
            Qt::QueuedConnection);
    }
    m_offered = listCompanies();
    if (!DmHesab().isOpen()) fillCompanies(m_startMenu, m_offered);
    popUp(m_yearMenu);
}

void MainWindow::openCompany(const CompanyEntry& company) {
    const QString start = company.AppForm.trimmed();
    if (start.compare(QLatin1String("close"), Qt::CaseInsensitive) == 0) {
        close();
        return;
    }
    if (sameName(start, u"DelCompany")) {
        if (showDeleteCompanyWindow()) close();
        return;
    }
    if (!enterCompany(company)) return;
    const QString openingNews = followLastYear(start);
    m_dispatcher.open(start, {}, {});
    const QString greeting = messageText(messages::welcome).trimmed();
    ShowAlert(greeting.isEmpty() ? welcome.text() : greeting);
    if (!openingNews.isEmpty()) ShowAlert(openingNews);
    tellOfOtherYear(session().WorkingDate);
    tellOfNewerForms();
    tellOfRules();
    renewOpening(company);
}

// The opening of restored books may be older than the old year's last correction.
void MainWindow::followOldYear() {
    const QString openingNews = followLastYear(session().StartFormName);
    if (!openingNews.isEmpty()) ShowAlert(openingNews);
}

// Last year's books are open meanwhile.
void MainWindow::renewOpening(const CompanyEntry& company) {
    const auto lastYear = lastYearsBooks();
    if (!lastYear) return;
    const std::optional<CompanyEntry> before = companyOf(lastYear->catalog());
    TZyQuery entry = mainQuery();
    entry.ExecSQL(sql("Select MenuEventP1, MenuEventP2 From MenuDesign Where MenuEvent='NewSal' And ObjectID=%n",
                      session().SelectMenuObjectId));
    if (!tellOfCarriedServices(before && !entry.atEnd()) || !enterCompany(*before)) return;
    run("NewSal", entry.text(0), entry.text(1), {});
    openCompany(company);
}

void MainWindow::execute(const QString& form, const QString& catalog) {
    const std::optional<CompanyEntry> company = companyOf(catalog);
    if (!company) ShowInfoBox(notHisCompany.text() + catalog);
    if (company && enterCompany(*company))
        m_dispatcher.open(form, {}, {});
    else if (m_onlyCommand && !DmHesab().isOpen())
        close();
}

bool MainWindow::enterCompany(const CompanyEntry& chosen) {
    if (!closeFloatingWindows()) return false;
    CompanyEntry company = chosen;
    if (!reachBooks(company)) {
        if (!DmHesab().isOpen()) showNoCompany();
        return false;
    }
    if (session().ActiveMenuNum != QString::number(company.MenuNum) || !DmHesab().isOpen()) clearMenus();
    rememberCompany(company);
    return OpenDataBase(company.AppPath.trimmed());
}

bool MainWindow::OpenDataBase(const QString& catalog) {
    try {
        openBooks(catalog);
    } catch (const std::exception&) {
        DmHesab().CloseDataBase();
        showNoCompany();
        throw;
    }
    loadOwnMenu();
    updateCaption();
    showUpdateIcon(*this);
    return true;
}

void MainWindow::CloseDataBase() {
    if (!closeFloatingWindows()) return;
    closeBooks();
    if (m_onlyCommand) {
        close();
        return;
    }
    showNoCompany();
    popUp(m_startMenu);  // the menu lets the user choose, even if the company just left is the only one
}

void MainWindow::showNoCompany() {
    Session& now = session();
    for (QString* value : {&now.ActiveCompanyTitle, &now.ActiveYear, &now.ActiveAppPath, &now.ActiveMenuNum})
        value->clear();
    clearMenus();
    loadOwnMenu();
    updateCaption();
    m_bottom->setPeriod({});
    m_board->showUsers(false);
    setCompanyBanner({});
    menuList().showModules();
    dock(&menuList());
    fillCompanies(m_startMenu, listCompanies());
}
