// Opening, showing and closing. Keys, menus and events are in FormFrameEvents.cpp.
#include "forms/frame/FormFrame.h"

#include "actions/library/Library.h"
#include "admin/users/Users.h"
#include "catalog/Definition.h"
#include "catalog/NewOptions.h"
#include "catalog/Options.h"
#include "catalog/users/ActionLog.h"
#include "dialogs/DialogLook.h"
#include "dialogs/HelpWindow.h"
#include "formbuilder/editors/PanelWalk.h"
#include "formbuilder/layout/FormBackground.h"
#include "formbuilder/layout/FormLoading.h"
#include "formbuilder/layout/FormPlacement.h"
#include "session/Services.h"
#include "session/Session.h"
#include "sheets/GridExport.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/look/WindowCare.h"

#include <QApplication>
#include <QBoxLayout>
#include <QCloseEvent>
#include <QEventLoop>
#include <QLabel>
#include <QMenu>
#include <QScopedValueRollback>
#include <QScreen>
#include <QToolButton>
#include <QWindow>

const ToolButton Tools::find{"search", {u"جستجو", u"Find", u"بحث"}, {"FirstSearchAll"}};
const ToolButton Tools::findNext{"chevron-down", {u"جستجوي بعدي", u"Find Next", u"البحث التالي"}, {"NextSearchAll"}};
const ToolButton Tools::findPrior{"chevron-up", {u"جستجوي قبلي", u"Find Prior", u"البحث السابق"}, {"PrevSearchAll"}};
const ToolButton Tools::help{"question-circle", {u"راهنما", u"Help", u"المساعدة"}, {"Help"}};
const ToolButton Tools::hotKeys{"keyboard",
                                {u"تغيير کليدهاي ميانبر", u"Change Shortcut keys", u"تغيير مفاتيح الاختصار"},
                                {"ShowHotkey"},
                                u"ShowHotkey"};

namespace {

constexpr int backgroundSize = 96;

// The screen without the areas that the system keeps for itself, such as a task bar.
QSize workArea(const QWidget& window) {
    return window.screen()->availableSize();
}

// The fields are made after the grid, but Tab and Enter go from top to bottom.
void orderFields(const FormPanels& panels) {
    QWidget* before = nullptr;
    const auto follow = [&](QWidget* next) {
        // Qt's setTabOrder() links two widgets at a time, so each one is tied to the one before
        // it, across the borders of the panels.
        if (before) QWidget::setTabOrder(before, next);
        before = next;
        return true;
    };
    for (QWidget* part : {panels.masterTop, panels.gridTop, panels.grid, panels.gridBottom, panels.masterBottom}) {
        if (part == panels.grid)
            follow(part);
        else
            forEachEditor(part, [&](ColumnEditor& editor) { return follow(editor.widget()); });
    }
}

// An amount that goes into a voucher as it was typed has no more decimals than vouchers have: they would be cut off.
void limitBookedAmounts(TFormInfo& form) {
    const auto design = designOf(form);
    if (!design || !form.Grid) return;
    for (const TDualList& rule : design->rules) {
        for (const QStringView side : {u"Bedehkar", u"Bestankar"}) {
            // "Master.Sum" means the column Sum of the header; a name without this prefix is
            // sought in the grid.
            const QString name = rule.ByName(side).trimmed();
            const bool isInHeader = name.startsWith(u"Master.");
            GridTable& fields = isInHeader ? form.MasterColumn : *form.Grid;
            TZyColumn* column = fields.ColumnByName(isInHeader ? name.section(u'.', 1) : name);
            // A mask that already has a 0 stays as it is, so a second run over the same columns
            // adds nothing.
            if (column && column->ColumnType == EtCurency && !column->Editmask.contains(u'0')) column->Editmask += u'0';
        }
    }
}

}  // namespace

FormFrame::FormFrame(const FormProfile& profile)
    : FormWindow(nullptr, Qt::Dialog | Qt::WindowMaximizeButtonHint | Qt::WindowCloseButtonHint),
      m_profile(profile),
      m_column(new QVBoxLayout(this)),
      m_middle(new QHBoxLayout),
      m_title(new TitleStrip(QString::fromLatin1(profile.icon), this)),
      m_tools(new ToolStrip(this)),
      m_grid(new TZyStringGrid(this)),
      m_typist(*m_grid, [this] { addRow(); }),
      m_unheard(*m_grid),
      m_menu(new QMenu(this)),
      m_gridMenu(new QMenu(this)) {
    m_panels.masterTop = new QWidget(this);
    m_panels.gridTop = new QWidget(this);
    m_panels.grid = m_grid;
    m_panels.gridBottom = new QWidget(this);
    m_panels.masterBottom = new QWidget(this);
    m_keys = new KeyStrip(this);
    m_status = new StatusStrip(this);
    FormInfo.Grid = &m_grid->table();
    FormInfo.setWindowCaption = [this](const QString& title) { setTitle(title); };

    m_column->setContentsMargins(0, 0, 0, 0);
    m_column->setSpacing(0);
    m_middle->addWidget(m_grid, 1);
    for (QWidget* above : std::array<QWidget*, 4>{m_title, m_tools, m_panels.masterTop, m_panels.gridTop})
        m_column->addWidget(above);
    m_column->addLayout(m_middle, 1);
    for (QWidget* below : std::array<QWidget*, 4>{m_panels.gridBottom, m_panels.masterBottom, m_keys, m_status})
        m_column->addWidget(below);
    // The field panels start hidden, though they already have their places in the layout above and
    // below the grid.
    for (QWidget* panel : fieldPanels()) panel->hide();

    m_grid->setPastedInto([this] { return pastedInto(); });
    connect(m_tools->menuButton(), &QToolButton::clicked, this, [this] { popUpMenu(); });
    connect(m_grid, &QWidget::customContextMenuRequested, this,
            [this](const QPoint& place) { m_gridMenu->popup(m_grid->viewport()->mapToGlobal(place)); });
    m_repeats.callOnTimeout(this, [this] {
        // A tick that comes while the window is busy or behind another one is dropped, not kept
        // for later.
        if (isInFront() && !isBusy()) runEvent(m_repeated);
    });
}

// The editors are bound to columns of the context, which goes before the widgets would.
FormFrame::~FormFrame() {
    disconnect(m_grid, nullptr, this, nullptr);  // Qt's own readers of the screen listen, too
    FormInfo.ActionActive = false;
    m_grid->table().FirstShow = false;
    for (QWidget* panel : fieldPanels()) DestroyChildControls(panel);
}

std::array<QWidget*, 4> FormFrame::fieldPanels() const {
    return {m_panels.masterTop, m_panels.gridTop, m_panels.gridBottom, m_panels.masterBottom};
}

void FormFrame::openedFrom(const Opening& opening) {
    FormInfo.openedFor = opening;
    FormInfo.filter.FilterDate1 = opening.openers.FilterDate1;
    FormInfo.filter.FilterDate2 = opening.openers.FilterDate2;
}

// Opens the window and gives back Answer, which is also returned if the window was refused or
// closed itself while loading. For a modal window the call lasts until it closes.
QString FormFrame::showForm(int objectId, const QString& option1, const QString& option2) {
    // A stop in the load event must not stop the script that opens the window.
    const QScopedValueRollback flags(documentFlags());
    if (prepare(objectId, option1, option2) && load()) showWindow(showing());
    return Answer;
}

// Makes everything that must stand before the load event: rights, definition, layout, menus and
// settings. It can run again in the same window for another tab, so the old settings are dropped,
// the timer is stopped, and the toolbar is built just the first time. False means that the user
// may not view the form, and nothing of it has been loaded.
bool FormFrame::prepare(int objectId, const QString& option1, const QString& option2) {
    Option1 = option1;
    Option2 = option2;
    UserAccess = DmLocal().GetUserAccess(objectId);
    if (!UserAccess.CanView) {
        if (m_profile.saysWhyNot) mayOpenWindow(objectId);  // says why not
        return false;
    }
    takeNewOptions(Taken::All);
    useDecimals(decimalsOfOptions());
    HelpWindow().ShowHelp(objectId, true);
    printState().ShowDateOnReports = false;
    // LoadFormInfo() gets nothing but the context, so the id must be in it first.
    FormInfo.ObjectId = objectId;
    LoadFormInfo(FormInfo);
    setTitle(FormInfo.Caption);
    adjustContext();

    m_settings = {};  // of another tab
    m_repeats.stop();
    m_layout = buildLayout();
    // Needs the editors, which buildLayout() has just made.
    orderFields(m_panels);
    limitBookedAmounts(FormInfo);
    // Problems of the layout are shown, but the window opens all the same.
    if (!m_layout.problems.isEmpty()) showProblem(m_layout.problems.join(QStringLiteral("; ")));
    colourRows(m_grid->table(), chosenStyleColors());
    buildMenus();
    if (!std::exchange(m_hasToolbar, true)) buildToolbar();
    m_settings.read(FormInfo);
    FormInfo.ActionActive = true;
    built();
    if (m_profile.logText) WriteActionLog(FormInfo, QString::fromUtf16(m_profile.logText));
    return true;
}

FormLayout FormFrame::buildLayout() {
    return BuildFormLayout(FormInfo, m_panels, columnHandler());
}

std::vector<ToolButton> FormFrame::toolButtons() const {
    return {Tools::find, Tools::help, Tools::hotKeys};
}

void FormFrame::buildToolbar() {
    for (const ToolButton& tool : toolButtons()) {
        // A button is left out if its step is unknown here, or if it hangs on an option that isn't
        // set to yes.
        if (!knows(tool.step.name) || (tool.option && !optionIs(tool.option, u"yes"))) continue;
        QToolButton* button = m_tools->addButton(QString::fromLatin1(tool.icon), tool.hint);
        // The step is captured by value, since the list of buttons is gone once the loop has
        // ended.
        connect(button, &QToolButton::clicked, this, [this, step = tool.step] { runEvent(step); });
        if (tool.step.name == Tools::find.step.name) m_magnifier = button;
    }
}

void FormFrame::addTool(const char* icon, const Phrase& hint, const std::function<void()>& run) {
    connect(m_tools->addButton(QString::fromLatin1(icon), hint), &QToolButton::clicked, this, [run] {
        // Qt doesn't support exceptions that leave a slot, so errors of the command are shown
        // here.
        try {
            run();
        } catch (const std::exception& error) {
            showError(error);
        }
    });
}

void FormFrame::exportRows(QString file) {
    // Text still in the editor must get into its cell first, or the file would lack it. If the
    // cell doesn't accept it, nothing is exported.
    if (!m_grid->finishEdit()) return;
    if (file.isEmpty()) GetNewExcelFileName(file);
    ExportGridToXlsChosen(FormInfo, m_grid->table(), file);
}

// The event's own parameters win over the options that the window was opened with.
bool FormFrame::load() {
    const TEvents event = FormInfo.OnLoadForm;
    QString ignored;
    ActionForm(event.EventName, event.Param1.isEmpty() ? Option1 : event.Param1,
               event.Param2.isEmpty() ? Option2 : event.Param2, event.Param3, ignored);
    // Whatever the event's action answers, the window goes on to be shown. A script that wants
    // otherwise calls closeWindow(), which showWindow() takes into account.
    return true;
}

void FormFrame::addBackground() {
    auto* picture = new QLabel(this);
    m_middle->addWidget(picture, 0, Qt::AlignTop);
    picture->setFixedSize(backgroundSize, backgroundSize);
    picture->setScaledContents(true);
    ShowFormBackground(picture, picture, FormInfo.BackgroundKind, FormInfo.Background);
}

// On the screen where the user works.
void FormFrame::place() {
    setScreen(screenOfWork(*this));
    if (m_profile.keepsPlacement)
        SyncFormPlacement(*this, FormInfo, Placement::Restore, workArea(*this));
    else
        move(screen()->availableGeometry().center() - rect().center());
    // The restored place may be on another screen. The window keeps its distance from the screen's
    // corner: at 2000,100 on a screen that begins at 1920,0 it moves to 80,100 on one that begins
    // at 0,0.
    if (const QScreen* stored = QGuiApplication::screenAt(geometry().center()); stored && stored != screen())
        move(pos() - stored->geometry().topLeft() + screen()->geometry().topLeft());
    keepOnScreen(*this);
}

void FormFrame::showWindow(Showing showing) {
    // A script may have closed the window during its load event, before it was visible. The mark
    // is used up here, so that a later call can show the window again.
    if (isVisible() || std::exchange(m_closedUnseen, false)) return;
    m_before = QApplication::activeWindow();
    place();
    refreshEditors();
    m_grid->table().FirstShow = true;
    // A modal window would block one that floats over it, and one that stays on top would hide a modal one.
    if (showing == Showing::OnTop && QApplication::activeModalWidget()) showing = Showing::ModalOnTop;
    // If the window in front stays on top, a plain modal one could open beneath it and block it
    // unseen.
    if (showing == Showing::Modal && m_before && m_before->windowFlags().testFlag(Qt::WindowStaysOnTopHint))
        showing = Showing::ModalOnTop;
    // Flags and modality are set before show(): Qt hides a window whose flags change, and a new
    // modality has no effect on a visible one.
    setWindowFlag(Qt::WindowStaysOnTopHint, showing != Showing::Modal);
    setWindowModality(showing == Showing::OnTop ? Qt::NonModal : Qt::ApplicationModal);
    // From here on the window sees the events of the whole application, until closeEvent() removes
    // the filter.
    qApp->installEventFilter(this);
    show();
    activateWindow();
    shown();
    m_typist.opened();
    // shown() and opened() may already have closed the window. The loop must not start then, as
    // the closeEvent() that would end it is over.
    if (showing == Showing::OnTop || !isVisible()) return;

    // Scripts that run while the window shows are no steps of the script that opened it, and don't stop that.
    const QScopedValueRollback flags(documentFlags(), {});
    const QScopedValueRollback<const ScriptPolicy*> script(runningScript, nullptr);
    QEventLoop loop;
    // closeEvent() ends the loop through m_loop. The earlier value comes back when this call
    // returns.
    const QScopedValueRollback running(m_loop, &loop);
    loop.exec(QEventLoop::DialogExec);
    // Keys typed in this window must not count as typed in the one that opened it.
    typedKeys() = m_keysBefore;
    if (m_before) m_before->activateWindow();
}

void FormFrame::shown() {
    // A marked field in the top panel takes the focus. Without one it goes to the window, and on
    // to the grid if that is visible.
    if (FocusMarkedEditor(m_panels.masterTop, QStringLiteral("0"))) return;
    setFocus();
    if (m_grid->isVisible()) m_grid->setFocus();
}

void FormFrame::setTitle(const QString& title) {
    m_title->setTitle(title);
    setWindowTitle(title);
}

// Before the window is visible there is nothing to close, so the wish is noted and showWindow()
// obeys it.
void FormFrame::closeWindow() {
    if (isVisible())
        close();
    else
        m_closedUnseen = true;
}

void FormFrame::closeEvent(QCloseEvent* event) {
    // A refusal comes before any step of the closing, so the window, its filter and its loop carry
    // on unchanged.
    if (!mayClose()) return event->ignore();
    event->accept();
    qApp->removeEventFilter(this);
    // quit() only asks the loop to end. The rest of this method still runs before showWindow()
    // goes on.
    if (m_loop) m_loop->quit();
    m_grid->table().FirstShow = false;  // hiding takes the focus away, which is no reason to run a script
    try {
        // If closed() fails, the placement isn't saved, but the event is accepted already and the
        // window closes.
        closed();
        if (m_profile.keepsPlacement) SyncFormPlacement(*this, FormInfo, Placement::Save, workArea(*this));
    } catch (const std::exception& error) {  // busy books must not keep the window open
        showError(error);
    }
}
