// Opening the tabbed list, its tabs and its records. The history below them is in TabbedHistory.cpp.
#include "forms/list/tabbed/TabbedWindow.h"

#include "actions/engines/messages/SharedPhrases.h"
#include "actions/engines/rows/Column.h"
#include "admin/users/Users.h"
#include "catalog/Definition.h"
#include "catalog/OwnQueries.h"
#include "forms/list/ListRows.h"
#include "forms/list/engines/ListLoaders.h"
#include "forms/list/engines/ListStatement.h"
#include "forms/list/tabbed/HistoryWidths.h"
#include "forms/list/tabbed/OperationsPanel.h"
#include "session/Markers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/values/Texts.h"

#include <QApplication>
#include <QBoxLayout>
#include <QKeyEvent>
#include <QMenu>
#include <QScopedValueRollback>
#include <QTabBar>

namespace {

const ListProfile& tabbedProfile() {
    static const ListProfile row{{.profile = In::TabbedList,
                                  .commands = listCommands,
                                  .scripts = &listScripts,
                                  .icon = "table",
                                  .logText = u"نمایش اطلاعات"}};
    return row;
}

QString captionOfTab(const TDualList& row) {
    // For language 2 this reads RowCaption2. An empty translation falls back to RowCaption, and so
    // does every tab while the marker FirstLanguageCaptions is set.
    const QString translated = row.ByName(QStringLiteral("RowCaption%1").arg(session().CurrentLanguageId)).trimmed();
    return translated.isEmpty() || isSet(Marker::FirstLanguageCaptions) ? row.ByName(u"RowCaption").trimmed()
                                                                        : translated;
}

// A calculated column SubjectName shows the name of the row's account.
void nameAccounts(GridTable& grid) {
    const Column code = Column::byField(grid, u"SubjectCode"), name = Column::byField(grid, u"SubjectName");
    // A column of kind fkData is filled by the statement itself and must not be overwritten.
    if (!code.exists() || !name.exists() || grid.column(name.index()).FieldKind == fkData) return;
    TZyQuery query = companyQuery();
    QHash<QString, QString> names;
    const BulkWrite writing(grid);
    for (int row = 1, last = dataRowCount(grid); row <= last; ++row) {
        const QString account = code.text(row);
        // Each account is asked for once: 100 rows on 3 accounts cost 3 queries. A name that comes
        // back empty is remembered, too.
        if (!names.contains(account))
            names[account] = query.ExecSQLScaler(sql("Select SubjectName From Subject Where SubjectCode=%s", account),
                                                 "SubjectName");
        name.set(row, names[account]);
    }
}

}  // namespace

TabbedWindow::TabbedWindow()
    : ListWindow(tabbedProfile()),
      m_tabBar(new QTabBar(this)),
      m_historyGrid(new TZyStringGrid(this)),
      m_operations(new OperationsPanel(this)),
      m_records(grid().table()),
      m_history(m_historyGrid->table()) {
    m_tabBar->setExpanding(false);
    // A click on a tab must not take the keyboard away from the grid.
    m_tabBar->setFocusPolicy(Qt::NoFocus);
    const int rowsAt = column().indexOf(&middle());
    column().setStretch(rowsAt, 2);
    // The history goes in below the rows first; the tab bar then takes the rows' place and pushes
    // both down. With the rows at 1, the order becomes bar 1, rows 2, history 3. The stretches
    // share the height 2 to 1.
    column().insertWidget(rowsAt + 1, m_historyGrid, 1);
    column().insertWidget(rowsAt, m_tabBar);
    m_historyGrid->hide();
    m_operations->hide();
    connect(&grid(), &TZyVelmoraGrid::currentChanged, this, [this] { guarded([this] { followRecord(); }); });
    // This cuts every connection of that signal to this window, so it has to stand before the next
    // connect, which would otherwise be cut as well.
    disconnect(&grid(), &TZyVelmoraGrid::doubleClicked, this, nullptr);  // a double click isn't Enter here
    connect(&grid(), &TZyVelmoraGrid::doubleClicked, this, [this] { guarded([this] { showParts(); }); });
    connect(m_historyGrid, &TZyVelmoraGrid::doubleClicked, this,
            [this] { guarded([this] { showPartsOfOperation(); }); });
    // Slots run in the order they were connected. This one looks for a menu that is already open,
    // so it depends on the slot that opens the menu having been connected earlier.
    connect(&grid(), &QWidget::customContextMenuRequested, this, [this] {
        const auto* menu = qobject_cast<QMenu*>(QApplication::activePopupWidget());
        if (!menu || m_records.count() == 0) return;
        m_records.hasMenuOpen = true;
        // Called once the command has ended.
        const auto closed = Qt::ConnectionType(Qt::QueuedConnection | Qt::SingleShotConnection);
        // QMenu hides before it triggers the chosen action. A direct call would clear the flag too
        // early, and ticked() would give the command all ticked rows instead of none.
        connect(menu, &QMenu::aboutToHide, this, [this] { m_records.hasMenuOpen = false; }, closed);
    });
}

// Work started by a signal has no caller that could catch its error, and an exception must not
// pass through Qt's event loop. It is shown to the user instead.
void TabbedWindow::guarded(const std::function<void()>& work) {
    try {
        work();
    } catch (const std::exception& error) {
        showError(error);
    }
}

QString TabbedWindow::showForm(int objectId, const QString& option1, const QString&) {
    if (!mayOpenWindow(objectId)) return {};
    // With "notab" the definition is itself the list. Otherwise it only describes the tabs, and
    // the list to load is another one that readTabs() finds; 0 means that there is none.
    const int loaded = sameName(option1.trimmed(), u"notab") ? objectId : readTabs(objectId);
    if (loaded == 0)
        showError(phrases::formNotDefined.text());
    else
        ListWindow::showForm(loaded, {}, {});
    return {};
}

int TabbedWindow::readTabs(int objectId) {
    const auto tabbed = definition(objectId);
    if (!tabbed) return 0;
    QString lastName;
    tabs.showsRecords = true;
    for (const TDualList& row : tabbed->rows) {
        if (!sameName(row.ByName(u"ClassName").trimmed(), u"Row")) continue;
        // A single row named showgrid switches the whole window to plain rows, not just its own
        // tab.
        if (sameName(row.ByName(u"FieldName").trimmed(), u"showgrid")) tabs.showsRecords = false;
        m_tabs.push_back({captionOfTab(row), row.ByName(u"DefaultRow")});
        // Overwritten by each tab, so the last one names the definition of the list. If that name
        // is empty, the result is 0.
        lastName = row.ByName(u"RowName").trimmed();
    }
    const auto list = lastName.isEmpty() ? nullptr : definition(lastName);
    return list ? list->ObjectId : 0;
}

// What follows "&" in the caption is a second title. The "+word" that completes the first may stand behind either.
void TabbedWindow::adjustContext() {
    // "A&B+C" gives FirstCaption "A+C", LblTed "B" and LblLogo "A". With "A+C&B" the three come
    // out the same.
    const QString second = FormInfo.Caption.section(u'&', 1);
    state.FirstCaption = FormInfo.Caption.section(u'&', 0, 0).trimmed();
    if (const qsizetype word = second.indexOf(u'+'); word >= 0) state.FirstCaption += second.mid(word);
    state.LblTed = second.section(u'+', 0, 0).trimmed();
    state.LblLogo = state.FirstCaption.section(u'+', 0, 0).trimmed();
    state.ShowDetail = true;
    for (Tab& tab : m_tabs) {
        tab.statement = FormInfo.ExpandSqlText(tab.statement, true).trimmed();
        m_tabBar->addTab(tab.caption);
    }
    // The list starts on its last tab, the one whose definition readTabs() chose.
    m_tabBar->setCurrentIndex(m_tabBar->count() - 1);
    m_tabBar->setHidden(m_tabs.empty());
}

FormLayout TabbedWindow::buildLayout() {
    if (!tabs.showsRecords) return ListWindow::buildLayout();
    const FormLayout layout = BuildTabFormLayout(FormInfo, panels(), columnHandler());
    grid().table().column(0).Width = Family::form.rowNumberWidth;
    // The definition's direction becomes the starting one; orderClause() uses it until the user
    // sorts by a title.
    tabs.descending = layout.descending;
    grid().table().SortKind = tabs.descending;
    return layout;
}

void TabbedWindow::built() {
    ListWindow::built();
    GridTable& rows = grid().table();
    // The handler set before is kept and runs first, because keepOrder() reads LastOrderField and
    // LastOrder to learn how the rows were sorted.
    rows.OnTitleClick = [this, sort = rows.OnTitleClick](TZyColumn& column, int col, int row) {
        sort(column, col, row);
        guarded([&] { keepOrder(column); });
        return QString();
    };
    connect(m_tabBar, &QTabBar::currentChanged, this, [this] { guarded([this] { changeTab(); }); });
}

// Whatever its load event answers, the list is shown: unless that has shown it, found nothing, or was cancelled.
bool TabbedWindow::load() {
    const TEvents event = FormInfo.OnLoadForm;
    state.filterCancelled = false;
    QString ignored;
    // The event may show the window itself. shown() then sets m_wasShown, and the answer below is
    // false so that the list isn't shown a second time.
    ActionForm(event.EventName, event.Param1, event.Param2, event.Param3, ignored);
    return !m_wasShown && !state.TableIsEmpty && !state.filterCancelled;
}

void TabbedWindow::shown() {
    m_wasShown = true;
    scriptState().ScriptContinue = scriptState().ListActionsEnabled = true;
    tabs.CallSave = 0;
    // With tabs, the first load happens here. A list without tabs has only what its load event
    // brought.
    if (hasTabs()) guarded([this] { changeTab(); });
    ListWindow::shown();
}

void TabbedWindow::closed() {
    hideOperations();
    ListWindow::closed();
    // Without a pane there are no widths to keep. The history of cheques and petty cash is kept
    // under its table's name, the definition's own under the ObjectId.
    if (!hasHistoryPane()) return;
    if (tabs.ShowChk)
        rememberHistoryWidths(m_history.grid(), tabs.BankHistory);
    else
        storeHistoryWidths(m_history.grid(), FormInfo.ObjectId);
}

TabbedWindow::Tab& TabbedWindow::currentTab() {
    // A list without tabs uses m_withoutTabs, so its statement, row and record are remembered in
    // the same way.
    return hasTabs() ? m_tabs[size_t(m_tabBar->currentIndex())] : m_withoutTabs;
}

void TabbedWindow::composeTitle() {
    ListWindow::composeTitle();
    if (hasTabs()) state.LblLogo += u'/' + currentTab().caption;
}

void TabbedWindow::changeTab() {
    // The panel was offered for cheques of the tab being left.
    hideOperations();
    composeTitle();
    // Both ways of reloading read SqlCommandRam, so it has to be built first.
    BuildSqlCommandRam(FormInfo, state, tabs, tabText());
    if (tabs.showsRecords)
        reloadRecords();
    else
        reloadRows();
    refreshEditors();
    grid().setFocus();
}

void TabbedWindow::rowsReplaced() {
    ListWindow::rowsReplaced();
    // The old records no longer belong to the rows. Once closed, count() is 0, and setAt() and
    // remove() do nothing.
    m_records.close();
}

void TabbedWindow::reloadRecords() {
    // The assignment is meant: during a walk over the ticks the reload is only noted in
    // RefreshAdoV, and at any other time the note is cleared because the reload happens now.
    if ((tabs.RefreshAdoV = tabs.walksRecords) || state.SqlCommandRam.isEmpty()) return;
    {
        // open() puts the cursor on row 1, and the grid's signal would lead to followRecord(),
        // which would overwrite the remembered row and record before they are used below.
        const QScopedValueRollback loading(m_loading, true);
        rowsReplaced();
        state.RDataBreak = true;
        state.TableIsEmpty = false;
        m_records.open(sourceQuery(FormInfo).connection(), state.SqlCommandRam);
        // Equal rows, such as cheques of one day, may come in another order: the next key is meant for the same record.
        const Tab& tab = currentTab();
        // If the remembered record was on row 4 and is now on 6, the cursor goes to 6. If it is
        // gone, row 4 is used; with only 3 records left, the cursor stays on the first row.
        if (const int row = m_records.rowOf(tab.record, tab.row); row <= m_records.count()) m_records.goTo(row);
        grid().table().updateTotals();
    }
    // The history is read once, for the final row, not for each move of the cursor during the
    // load.
    ShowHistory();
}

void TabbedWindow::reloadRows() {
    if (state.SqlCommandRam.isEmpty()) return;
    QString ignored;
    Call call{*this, FormInfo, {}, {}, {}, ignored};
    state.RDataBreak = true;
    // The statement is handed over as a copy, so a change of SqlCommandRam during the load can't
    // touch the one being run.
    FillGridSql(ListCall(call), QString(state.SqlCommandRam));
    nameAccounts(grid().table());
    grid().table().placeCursor(1, 1);
    grid().table().updateTotals();
}

void TabbedWindow::refreshEditors() {
    followRecord();
    ListWindow::refreshEditors();
}

void TabbedWindow::followRecord() {
    if (m_loading || !m_records.isOpen()) return;
    // Kept for the tab on show, so that coming back to it or reloading finds the same record.
    currentTab().row = m_records.row();
    currentTab().record = m_records.numberOfRecord();
    // Row ids are compared, not row numbers: sorting that leaves the cursor on the same record
    // doesn't read the history again.
    if (m_followed != m_records.rowId()) ShowHistory();
}

// The rows on show are sorted already, with their ticks; every later load comes in the same order.
void TabbedWindow::keepOrder(TZyColumn& column) {
    const QString field = column.FieldName.trimmed();
    // An order that the statement can't follow is not kept: a calculated column's field isn't in
    // the records, and Order By on it would fail at the next load.
    if (state.LastOrderField != field || !m_records.isOpen() || !m_records.has(field)) return;
    tabs.descending = state.LastOrder == 0;
    column.SortIndex = tabs.descending ? 2 : 1;
    state.OrderByField = sql("%i", field);
    // Reloading this tab uses the changed statement; other tabs get the order from OrderByField
    // when theirs is built.
    state.SqlCommandRam = withoutOrder(state.SqlCommandRam) + u' ' + orderClause(state, tabs);
    // After sorting, another record may be under the cursor, and its history has to be shown.
    followRecord();
}

bool TabbedWindow::takeKey(const QKeyEvent& event) {
    // The open panel gets the keys first, so Esc closes it and not the list. A key that it doesn't
    // take goes on as usual.
    if (m_operations->isVisible() && m_operations->takeKey(event)) return true;
    if (event.modifiers() == Qt::AltModifier && takeTabKey(event.key())) return true;
    if (event.modifiers() || !m_records.isOpen()) return ListWindow::takeKey(event);
    // While a cell is being edited, Space is text and goes to the list's own handling.
    if (event.key() == Qt::Key_Space && grid().hasKeyboard() && !grid().isEditing()) {
        m_records.tick(m_records.row(), !m_records.isTicked(m_records.row()));
    } else if (event.key() == Qt::Key_Tab && hasHistoryPane()) {
        (m_historyGrid->hasKeyboard() ? &grid() : m_historyGrid)->setFocus(Qt::TabFocusReason);
    } else {
        return ListWindow::takeKey(event);
    }
    return true;
}

// Right leads to the next tab as far as the last; Left to the one before, and from the first round to the last.
bool TabbedWindow::takeTabKey(int key) {
    if (!hasTabs() || (key != Qt::Key_Right && key != Qt::Key_Left)) return false;
    const int at = m_tabBar->currentIndex(), last = m_tabBar->count() - 1;
    // Right on the last tab sets the index that is already current. QTabBar then sends no signal,
    // so nothing is loaded again, yet the key still counts as taken.
    m_tabBar->setCurrentIndex(key == Qt::Key_Right ? std::min(at + 1, last) : at == 0 ? last : at - 1);
    return true;
}
