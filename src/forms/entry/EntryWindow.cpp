// Opening, showing and closing a data-entry window.
#include "forms/entry/EntryWindow.h"

#include "actions/engines/messages/Refusals.h"
#include "actions/engines/rows/LastRow.h"
#include "catalog/Options.h"
#include "dialogs/WaitNotices.h"
#include "dialogs/pictures/PictureWindows.h"
#include "formbuilder/editors/PanelWalk.h"
#include "formbuilder/layout/FormBackground.h"
#include "formbuilder/layout/FormPlacement.h"
#include "forms/entry/engines/EntryRows.h"
#include "forms/entry/engines/FirstRow.h"
#include "forms/entry/engines/LoadedState.h"
#include "forms/frame/ColumnTabs.h"
#include "forms/frame/SearchStrip.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/table/UntouchedRow.h"
#include "toolkit/values/Texts.h"

#include <QBoxLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QScopedValueRollback>
#include <QScreen>
#include <QTabBar>

namespace {

// In the order in which they were created; the constructor appends and the destructor removes, so
// no pointer outlives its window.
QList<EntryWindow*>& openWindows() {
    static QList<EntryWindow*> windows;
    return windows;
}

// Resets program-wide values, which another window may have left.
void startProgramState() {
    scriptState().ScriptContinue = true;
    scriptState().GoToLastRowOnShow = false;
    postingState().PostingYearMode = {};
    printState().PrintLineSpacing = QStringLiteral("-1");
}

// True if an editor took the focus. The walk stops at the first one that is visible, enabled and
// not read-only, and a stopped walk returns false.
bool focusFirstEditor(QWidget* panel) {
    return !forEachEditor(panel, [](ColumnEditor& editor) {
        const bool takes = editor.widget()->isVisible() && editor.widget()->isEnabled() && !editor.column().ReadOnly;
        if (takes) editor.widget()->setFocus(Qt::TabFocusReason);
        return !takes;
    });
}

}  // namespace

EntryWindow::EntryWindow(const EntryProfile& rules)
    : RowsFrame(rules),
      m_rules(rules),
      m_panelsAndPlan(FormFrame::panels()),
      m_balances(new QLabel(this)),
      m_background(new QLabel(this)),
      m_picture(new PictureView(this)) {
    // The panels are the frame's own plus the plan, which stands above the middle and stays hidden
    // until a layout uses it.
    column().insertWidget(column().indexOf(&middle()), m_panelsAndPlan.plan = new QWidget(this));
    m_panelsAndPlan.plan->hide();
    middle().addStretch();  // keeps the panels together where there is no grid
    m_balances->setTextFormat(Qt::RichText);
    toolStrip().layout()->addWidget(m_balances);
    addPictures();
    connectGrid();
    openWindows().append(this);
}

// The window leaves the list first, so newest() can't return one that is half destroyed. The gate
// is shut before the plan's controls go, so that their end starts no script.
EntryWindow::~EntryWindow() {
    openWindows().removeOne(this);
    FormInfo.ActionActive = false;
    DestroyChildControls(m_panelsAndPlan.plan);
}

EntryWindow* EntryWindow::newest() {
    return openWindows().isEmpty() ? nullptr : openWindows().last();
}

// Opened with "Execute" it only runs the lines of the second option. A load event may have shown it already.
QString EntryWindow::showForm(int objectId, const QString& option1, const QString& option2) {
    const QScopedValueRollback flags(documentFlags());
    // Set before the opening, because the load event may show the window itself and showing()
    // needs to know by then.
    m_onOtherCompany = option2.startsWith(u"***");
    // With IsSanadModal the opener shows the window, so it is left ready but unseen.
    if (!openUnseen(objectId, option1, option2) || state.IsSanadModal) return {};
    if (option1 == u"Execute" && !m_rules.hasTabs)
        withCall<EntryCall>([&](EntryCall& call) { call.run(option1, option2); });
    else if (state.IsShowModal && !m_wasShown && grid().table().rowCount() > 1)
        showEntry(showing());
    return {};
}

bool EntryWindow::openUnseen(int objectId, const QString& option1, const QString& option2) {
    return m_rules.hasTabs ? openTabs(objectId) : openDefinition(objectId, option1, option2);
}

// The options are copies, since takeTableEnding gets them before prepare does. Every tab passes
// through here again, so what an earlier one left is reset first.
bool EntryWindow::openDefinition(int objectId, QString option1, QString option2) {
    startProgramState();
    FormInfo.filter.NoBroughtForward = false;  // the filter of another tab doesn't hold here
    FormInfo.filter.FilterUpperDate.clear();
    FormInfo.SetValue("Variable.LastCodeInCombo", "0");
    m_onActivePeriod = takeTableEnding(state, option1, option2);
    // A window on the active period needs the ending of its table's name; without one the opening
    // fails before anything is read.
    if (m_onActivePeriod && state.AnalyzeTable.isEmpty()) return false;
    // Set before the load event, after which load() reads it to decide whether rows may be added.
    FormInfo.GridInsert = true;
    return prepare(objectId, option1, option2) && load();
}

void EntryWindow::adjustContext() {
    // Table "Docs" with the ending "02" becomes "Docs02". Queries built later use the joined name.
    FormInfo.TableName = FormInfo.TableName.trimmed() + state.AnalyzeTable;
    state.FirstCaption = FormInfo.Caption;
    // The caption "Wages+key" shows "Wages" for now; composeTitle later works out the key from
    // FirstCaption.
    state.LblLogo = FormInfo.Caption.section(u'+', 0, 0).trimmed();
    if (Option1.contains(u',')) state.NewShart = Option1;
}

FormLayout EntryWindow::buildLayout() {
    const bool hasPlan = !FormInfo.Pelan.trimmed().isEmpty(), plain = !hasPlan && !m_rules.hasTabs;
    if (hasPlan && !isVisible()) {  // a plan's picture and fields are placed once, by the window's width
        // The place is kept under the name of the definition with the tabs, so the name is
        // exchanged for this one call and comes back by itself.
        const QScopedValueRollback name(FormInfo.Name, m_tabs ? m_tabsName : FormInfo.Name);
        SyncFormPlacement(*this, FormInfo, Placement::Restore, screen()->availableSize());
    }
    // The simple layout serves windows that have neither a plan nor tabs.
    return (plain ? BuildFormLayout : BuildDataEntryLayout)(FormInfo, panels(), columnHandler());
}

void EntryWindow::built() {
    GridTable& rows = grid().table();
    rows.AdvOptions |= CanUpRow | CanDownRow | EnterNext | DualColor | ShowGroup | ShowImportant;
    rows.AdvOptions &= ~(CanExtend | ShowTwoLine);
    rows.NoExitColumn = rows.Readonly = false;
    ShowFormBackground(m_background, m_background, FormInfo.BackgroundKind, FormInfo.Background);
    if (auto* insert = panels().plan->findChild<QPushButton*>("BtnInsert"))
        connect(insert, &QPushButton::clicked, this, [this] { takePlanRecord(); });
    // The definition's own keyword wins over that of the tab.
    if (FormInfo.HelpKeyword.isEmpty()) FormInfo.HelpKeyword = m_keyword;
    // The first row is filled before the cells are listened to, so its values don't count as
    // typing.
    withCall<EntryCall>(startFirstRow);
    hearCells(rows);
    if (m_rules.hasTools) {
        addOwnTools();
        if (optionIs(u"ShowDefault", u"yes"))
            withCall<EntryCall>([this](EntryCall& call) { readAllowedDefaults(call, call.grid(), FormInfo.ObjectId); });
        m_columnTabs = makeColumnTabs(FormInfo, grid());
        if (m_columnTabs) column().insertWidget(column().indexOf(&middle()), m_columnTabs);
    }
    m_searchStrip->setVisible(m_rules.hasQuickSearch && sameName(FormInfo.BaseTable.trimmed(), u"search"));
    // In the window with a picture pane a positive number in OnlineSaveField is the pane's width;
    // text or 0 leaves the default.
    if (const int width = FormInfo.OnlineSaveField.trimmed().toInt(); m_rules.hasPicturePane && width > 0)
        m_picture->setFixedWidth(width);
    m_look.begin();
}

// The first option wins over the event's own parameter, unless it is "Execute"; with the second it is the other way.
bool EntryWindow::load() {
    const FarBooksNotice notice;
    const TEvents event = FormInfo.OnLoadForm;
    // With "3" in the event and "5" as first option "5" is used; with no option or "Execute" it is
    // "3". For the second, the event's value is used unless it is empty.
    const bool ownFirst =
        !event.Param1.isEmpty() && (Option1.trimmed().isEmpty() || sameName(Option1.trimmed(), u"execute"));
    QString ignored;
    ActionForm(event.EventName, ownFirst ? event.Param1 : Option1, event.Param2.isEmpty() ? Option2 : event.Param2,
               event.Param3, ignored);
    // Rows can be added if GridInsert still holds after the event and the window doesn't list
    // known codes.
    grid().table().AdvOptions.setFlag(CanExtend, FormInfo.GridInsert && !withCall<EntryCall>(listsKnownCodes));
    // The event asked for the window to stay hidden, so the opening counts as failed and the steps
    // below are left out.
    if (state.ShowModalOff) return false;

    loadPendingKey();
    if (TZyColumn* first = grid().table().ColumnByCol(1)) takeComboDefault(*first);
    state.Shomarandeh = nextTickNumber(grid().table());
    refreshEditors();
    // Comes last, so that the default and the numbers set above don't count as unsaved changes.
    markSaved();
    return true;
}

// Loads the product chosen beforehand. It is due when the window is on the active period, when
// LoadDataSwitch is 1 or when no period is active; without a key nothing runs.
void EntryWindow::loadPendingKey() {
    const QString key = scriptState().LoadDataKey, period = session().ActiveDorehCode;
    const bool due = m_onActivePeriod || scriptState().LoadDataSwitch == 1 || period.trimmed().isEmpty();
    if (m_rules.loadsPendingKey && due && !key.isEmpty())
        withCall<EntryCall>([&](EntryCall& call) { call.run(QStringLiteral("LoadData"), key, period); });
}

bool EntryWindow::runLoadEvent() {
    const TEvents event = FormInfo.OnLoadForm;
    withCall<EntryCall>([&](EntryCall& call) { call.run(event.EventName, event.Param1, event.Param2, event.Param3); });
    return scriptState().ScriptContinue;
}

// Another company is open only until the opening returns, so a window on its books never floats.
FormFrame::Showing EntryWindow::showing() const {
    if (m_rules.hasTabs || m_onOtherCompany) return Showing::Modal;
    // The two are compared as yes and no: where they differ the window floats, where they agree it
    // is modal. So the option turns the habit of each profile round.
    return optionIs(u"FactorFNormal", u"on") != m_rules.floatsUnlessAsked ? Showing::OnTop : Showing::Modal;
}

// May be called more than once, by a step of the load event and again by showForm. A window that
// is visible gets its title renewed and nothing else.
void EntryWindow::showEntry(Showing showing) {
    composeTitle();  // another filter may have brought rows for another title
    if (isVisible()) return;
    closeWaitBoxes();
    m_wasShown = true;
    if (showing == Showing::OnTop) setWindowFlag(Qt::WindowMinimizeButtonHint);
    // The open tab's name waits in m_tabName, from which shown() puts it back once the window has
    // its place.
    if (m_tabs) m_tabName = std::exchange(FormInfo.Name, m_tabsName);  // the place on the screen is that of all tabs
    const QScopedValueRollback commands(m_commands, 0);  // a step of the load event may be showing the window
    showWindow(showing);
}

// Starts the typing anew each time the window appears or a tab was changed.
void EntryWindow::shown() {
    if (m_tabs) FormInfo.Name = m_tabName;
    GridTable& rows = grid().table();
    state.CtrlSave = 0;
    state.VSaveSanad = true;
    state.balances.clear();
    m_skips = Skips::Nothing;
    // Rows that are there at the start get an X in SaveOnline. If the table has no such column the
    // index is negative and the loop doesn't run.
    for (int row = 1, online = rows.fieldIndex(u"SaveOnline"); online >= 0 && row < rows.rowCount(); ++row)
        rows.setCell(online, row, QStringLiteral("X"));
    // The cursor goes first, because the panels that are filled next read the current row.
    placeCursor();
    refreshEditors();
    followRow();
}

void EntryWindow::placeCursor() {
    GridTable& rows = grid().table();
    {
        // The gate is shut while the cursor is placed, so no script of a column runs. It gets its
        // old value back at the end of the block, before the focus goes to a panel.
        const QScopedValueRollback quiet(FormInfo.ActionActive, false);
        const int row = scriptState().GoToLastRowOnShow ? rows.rowCount() - 1 : 1;
        // ColReal is 0 when no column was found to type in, and the cursor then goes to column 1.
        rows.placeCursor(std::max(1, state.ColReal), row);
        state.SgMainIsVisible ? grid().setFocus() : setFocus();
        // At the last row the user is to go on typing, so a row that is already filled gets an
        // empty one after it.
        if (scriptState().GoToLastRowOnShow && !isUntouched(rows, row)) endRow();
    }
    const FormPanels& all = panels();
    // The plan comes before the panel above the grid, and that before the master panel. A visible
    // grid keeps the focus unless the master panel has a marked editor.
    if (all.plan->isVisible())
        focusFirstEditor(all.plan);
    else if (all.gridTop->isVisible())
        FocusGridMarkedEditor(all.gridTop, QStringLiteral("0")) || focusFirstEditor(all.gridTop);
    else if (!FocusMarkedEditor(all.masterTop, QStringLiteral("0")) && !state.SgMainIsVisible)
        focusFirstEditor(all.masterTop);
}

bool EntryWindow::mayDropRows() {
    // Text in a cell that is still being typed in is stored first, or Modify wouldn't know of it
    // and it would be lost without a question.
    grid().protocol().storeEditor();
    const GridTable& rows = grid().table();
    if (!rows.Modify || state.IsClose || state.RunFromAmalkerd) return true;
    // A window that loads nothing has nothing to lose once its rows are gone.
    bool hasAny = !FormInfo.OnLoadForm.EventName.trimmed().isEmpty() || state.ResidMode != FmNewMode;
    // One data column that stands above the rows is enough for the question, whether it is filled
    // or not.
    for (int index = 1; index < rows.columnCount() && !hasAny; ++index)  // fields above the rows
        hasAny = rows.column(index).RowTops() != 0 && rows.column(index).FieldKind == fkData;
    // The last test looks for a row that was touched; the walk ends at the first.
    for (int row = 1; row < rows.rowCount() && !hasAny; ++row) hasAny = !isUntouched(rows, row);
    if (!hasAny) return true;
    return confirm(messageText(messages::leaveUnsaved), messageText(messages::attention), BoxIcon::Warning);
}

// The question comes first, and the exit event runs after the user has agreed to lose the rows.
// "Cancel" from the event keeps the window open and takes IsClose back, so that the next attempt
// asks again.
bool EntryWindow::mayClose() {
    const QScopedValueRollback leaving(m_skips, Skips::AllScripts);  // the question takes the focus from a field
    if (!mayDropRows()) return false;
    const QString result = runExitEvent();
    if (result == u"Cancel") state.IsClose = false;
    return result != u"Cancel";
}

void EntryWindow::closed() {
    // Stays set after this function, so that controls losing the focus while the window goes away
    // start no scripts. shown() clears it if the window appears again.
    m_skips = Skips::AllScripts;
    closePictureWindow();
    // A refusal in this window doesn't end the script that opened the window.
    scriptState().ScriptContinue = state.VSaveSanad;
    scriptState().PendingOrderBy = state.OrderByField = state.OrderByField1 = {};
    // A command that is still running reads FormInfo after the window has closed, so it is
    // forgotten when none is.
    if (m_commands == 0) FormInfo.forget();
    // Saved under the common name again, as in showEntry, while m_tabName keeps that of the tab.
    if (m_tabs) m_tabName = std::exchange(FormInfo.Name, m_tabsName);
    if (m_rules.hasTools) m_look.store(state.FlagSorting);
}
