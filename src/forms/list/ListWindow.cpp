// Opening and closing a list. What happens while it is on show is in ListWindowEvents.cpp.
#include "forms/list/ListWindow.h"

#include "actions/engines/messages/SharedPhrases.h"
#include "catalog/Definition.h"
#include "catalog/Options.h"
#include "dialogs/pictures/PictureWindows.h"
#include "forms/frame/ColumnTabs.h"
#include "forms/frame/FormTitles.h"
#include "forms/frame/SearchStrip.h"
#include "forms/list/engines/DayCache.h"
#include "forms/list/panes/ColumnStyleMenu.h"
#include "forms/list/panes/DetailPane.h"
#include "pickers/filter/FilterTags.h"
#include "session/Heap.h"
#include "session/Services.h"
#include "session/Session.h"
#include "sqlserver/LongReading.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/values/Texts.h"

#include <QApplication>
#include <QBoxLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QScopeGuard>
#include <QTabBar>
#include <QTimer>

namespace {

constexpr int pictureSize = 160;

constexpr Phrase notOpened{u"خواندن متوقف شد؛ فهرست باز نشد.", u"The reading was stopped. The list wasn't opened.",
                           u"أوقفت القراءة، ولم تفتح القائمة."};

// Outlives the single window: showForm() reads it at the start and writes it on leaving.
int lastLoadedList = 0;  // opened again, its filter remembers the last entries

}  // namespace

ListWindow::ListWindow(const ListProfile& rules) : RowsFrame(rules), m_rules(rules) {
    new ColumnStyleMenu(grid());
    connect(m_filterValues, &FilterTags::chosen, this, [this](const QString& field) { askFilterAt(field); });
    connect(&grid(), &TZyVelmoraGrid::doubleClicked, this, [this] {  // does what Enter does
        // Both halves of the key stroke are posted, as a real key would send them. They arrive
        // after the double click has been dealt with, and Qt's event queue deletes them.
        for (const QEvent::Type type : {QEvent::KeyPress, QEvent::KeyRelease})
            QApplication::postEvent(&grid(), new QKeyEvent(type, Qt::Key_Return, Qt::NoModifier));
    });
}

void ListWindow::openedFrom(const Opening& opening) {
    FormFrame::openedFrom(opening);
    if (m_rules.takesOverHiddenZeros) FormInfo.filter.FilterHideZeroBalance = opening.openers.FilterHideZeroBalance;
}

// Runs the whole life of a list. The load event may show the window itself; the call of showList()
// here is for a load without a result. As the window is modal, Answer is read after it has closed.
QString ListWindow::showForm(int objectId, const QString& option1, const QString& option2) {
    // Runs on each way out, also when the reading is given up or prepare() refuses, so the next
    // opening compares with this list.
    const auto leaving = qScopeGuard([this] { lastLoadedList = state.LastObjectID; });
    session().ActiveMarkaz.clear();
    postingState().PostingYearMode.clear();
    scriptState().ListActionsEnabled = true;
    // Cleared before load(), so that a wish left by an earlier list doesn't move the cursor in
    // shown().
    if (m_rules.obeysLastRowFlag) scriptState().GoToLastRowOnShow = false;
    state.LastObjectID = lastLoadedList;
    try {
        if (prepare(objectId, option1, option2) && load()) showList(false);
    } catch (const sqlserver::GivenUp&) {
        ShowAlert(notOpened);
    }
    return Answer;
}

void ListWindow::adjustContext() {
    state.ShowFormAnalyze = takeTableEnding(state, Option1, Option2);
    if (!state.AnalyzeTable.isEmpty()) FormInfo.TableName = FormInfo.TableName.trimmed() + state.AnalyzeTable;
    // A caption "Sales+Day#Total" gives FirstCaption "Sales+Day", LblTed "Total" and LblLogo
    // "Sales". Only the first # divides: whatever follows it, further # included, goes to LblTed.
    state.FirstCaption = FormInfo.Caption.section(u'#', 0, 0).trimmed();
    state.LblTed = FormInfo.Caption.section(u'#', 1).trimmed();
    state.LblLogo = state.FirstCaption.section(u'+', 0, 0).trimmed();
}

bool ListWindow::offersDesign(const char16_t* option) const {
    return m_rules.designNeedsOptions ? optionIs(option, u"yes") : session().BiDiModeText != u"LeftToRight";
}

std::vector<ToolButton> ListWindow::toolButtons() const {
    std::vector<ToolButton> tools{
        Tools::find,      Tools::findNext,
        Tools::findPrior, {"printer", {u"چاپ", u"Print", u"طباعة"}, {"Print", FormInfo.PrintName}},
        Tools::hotKeys,
    };
    // Position 3 is right behind the three search buttons and before the printer; it has to change
    // with the order of the list above.
    if (session().HelpButtonFlag) tools.insert(tools.begin() + 3, Tools::help);
    if (offersDesign(u"PrintSetting"))
        tools.push_back({"sliders",
                         phrases::printSettings,
                         {"Execute", "SaveObjectId=\rSaveBodyGrid=\rShowObject=TanzimatChap\rPageSizeLoad="}});
    return tools;
}

void ListWindow::addOwnTools() {
    if (optionIs(u"ExportExcel", u"yes"))
        addTool("file-earmark-spreadsheet", phrases::exportToSheet, [this] { exportRows(); });
    if (offersDesign(u"DesignFormKey"))
        m_look.addButton(
            {u"تغییر فونت/سایز/رنگ", u"Change Font and Color of the Form", u"تغيير اللون / الخط / الحجم"},
            {u"كاربر محترم ، برای تغییر فونت یا رنگ برروی ستون مورد نظر قرار گرفته کلید موس را بفشارید.",
             u"Click the title of a column to change its font or colour.", u"انقر عنوان العمود لتغيير خطه أو لونه."});
    if (m_rules.hasReportRobot && offersDesign(u"DesignFormKey"))
        addTool("layout-three-columns", {u"ستون‌های چاپ", u"Printed columns", u"أعمدة الطباعة"}, [this] {
            ShowInfoBox(Phrase{
                u"استفاده از این ابزار بسیار حساس میباشد ، پیشنهاد میگردد قبل از استفاده از این ابزار در دوره آموزشی روباتیک شرکت حضور بهم رسانید",
                u"This tool needs care; we suggest the company's course on it before you use it.",
                u"هذه الأداة حساسة جدا؛ ننصح بحضور دورة الشركة قبل استعمالها."});
            // Runs after the box has been shown, whatever the user thinks of its advice: the box
            // offers no choice.
            runEvent({"ShowFormReport", FormInfo.Name});
        });
}

void ListWindow::built() {
    setUpGrid();
    addOwnTools();
    addSidePanes();
    // Without column tabs in the profile, or if none are made for this form, nothing is inserted.
    // Otherwise they go directly above the grid's part of the window.
    if (QWidget* tabs = m_rules.hasColumnTabs ? makeColumnTabs(FormInfo, grid()) : nullptr)
        column().insertWidget(column().indexOf(&middle()), tabs);
    // BaseTable serves as a switch here: the words "not search", in any case, hide the search
    // strip even if the form knows the SearchKhas command.
    m_searchStrip->setHidden(!knows(QStringLiteral("SearchKhas")) ||
                             FormInfo.BaseTable.trimmed().toLower() == u"not search");
    // The memory table takes its columns from the grid, so this follows setUpGrid(). Cutting it to
    // row 0 leaves it without data until the load.
    state.RData.Assign(grid().table());
    state.RData.setRowCount(1);
    m_look.begin();
}

void ListWindow::setUpGrid() {
    GridTable& rows = grid().table();
    rows.AdvOptions.setFlag(Highlight, !optionIs(u"HighLight", u"no"));
    // The comma calls titleClicked(), which returns nothing, and then yields the empty text that
    // the handler has to return.
    rows.OnTitleClick = [this](TZyColumn& column, int, int) { return titleClicked(column), QString(); };
    grid().setRowLook([this](int row) { return lookOfRow(row); });
    // A list with computed lines is a profit statement, in which computed costs keep their sign.
    if (rows.fieldIndex(u"Mohasebeh") >= 0)
        grid().showAsStatement([&rows](int row) {
            // A line counts as computed if Mohasebeh is filled, and as one of these costs if AType
            // is "1" as well. `rows` refers to the grid's own table, so the capture stays valid
            // after this method ends.
            return !rows.GetByField(u"Mohasebeh", row).isEmpty() && rows.GetByField(u"AType", row) == u"1";
        });
    connect(&grid(), &TZyVelmoraGrid::currentChanged, this, [this](int col) {
        // When a running event moves the cursor, its status text stays; a move by the user clears
        // it.
        if (!isRunningEvent()) state.StatusText.clear();
        LastCol = col;
        followRow();
    });
}

// Both panes are optional. Their pointers stay null without a ShowDetail event or a picture
// column, so code that uses them has to test them first.
void ListWindow::addSidePanes() {
    if (FormInfo.OnDetail.EventName.trimmed() == u"ShowDetail")
        middle().addWidget(m_detail = new DetailPane(FormInfo, this));
    if (!pictureField().isEmpty()) {
        middle().addWidget(m_rowPicture = new PictureView(this), 0, Qt::AlignTop);
        m_rowPicture->setFixedSize(pictureSize, pictureSize);
        m_rowPicture->hide();
    }
    addBackground();
}

bool ListWindow::load() {
    const TEvents event = FormInfo.OnLoadForm;
    QString result;
    // The two options rank differently: Option1 goes before the event's first parameter unless it
    // is blank, while Option2 is used only if the event's second parameter is empty.
    ActionForm(event.EventName, Option1.trimmed().isEmpty() ? event.Param1 : Option1,
               event.Param2.isEmpty() ? Option2 : event.Param2, event.Param3, result);
    // "Nothing" leaves Answer as it was. It is a result all the same, so the method returns false
    // and the window isn't shown.
    if (event.EventName == u"FunctionsSelect" && result != u"Nothing") Answer = result;  // a list as a picker
    return result.isEmpty();
}

// Replaces the LblLogo that adjustContext() cut from the caption. showList() calls it before each
// showing, when the filter's values are known.
void ListWindow::composeTitle() {
    state.LblLogo = composedTitle(state.FirstCaption, FormInfo, state.titleValues);
}

void ListWindow::showList(bool onTop) {
    // Keeps the reset below from touching a list on show, whose last search and current column
    // would be lost.
    if (isVisible()) return;
    state.loadsPage = false;
    CloseWaitBox();
    composeTitle();
    state.TableIsEmpty = false;
    state.TitleReport = state.SqlCommandFilterP = {};
    LastCol = 1;
    lastSearch = {};
    if (onTop) setWindowFlag(Qt::WindowMinimizeButtonHint);
    // Returns once the window is closed. The gates below are therefore opened after the window's
    // own scripts, which may have shut them.
    showWindow(onTop ? Showing::ModalOnTop : Showing::Modal);
    scriptState().ScriptContinue = scriptState().ListActionsEnabled =
        true;  // a refusal in this window doesn't end the script that opened the window
}

void ListWindow::shown() {
    GridTable& rows = grid().table();
    // Rows count from 0, so a table of 5 rows has its last one at 4. The flag can be set by the
    // load event, as showForm() clears it before that.
    if (m_rules.obeysLastRowFlag && scriptState().GoToLastRowOnShow) rows.placeCursor(1, rows.rowCount() - 1);
    grid().setFocus();
}

// The gate is opened twice: first so that a command that shut it doesn't stop the exit event, then
// because the exit event may have shut it itself. Any result but listStaysOpen lets the window
// close.
bool ListWindow::mayClose() {
    scriptState().ListActionsEnabled = true;
    const QString result = runExitEvent();
    scriptState().ListActionsEnabled = true;
    return result != listStaysOpen;
}

void ListWindow::closed() {
    constexpr int unusuallyMany = 200'000;  // the room of fewer rows is kept for the next list
    if (grid().table().rowCount() > unusuallyMany)
        QTimer::singleShot(0, qApp, giveBackFreedMemory);  // once the rows are gone
    // The timer above is bound to the application and not to the window, so it still fires if the
    // window is gone by then.
    closePictureWindow();
    m_searchStrip->EdtSearch->clear();
    finishDayCache(state, FormInfo);
    m_look.store(state.FlagSorting);
}
