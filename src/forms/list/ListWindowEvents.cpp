// A list on show: what follows the current row, sorting by titles, the search box, keys.
#include "actions/engines/rows/Ticks.h"
#include "dialogs/pictures/PictureWindows.h"
#include "formbuilder/editors/PanelWalk.h"
#include "formbuilder/rows/GridSort.h"
#include "forms/frame/SearchStrip.h"
#include "forms/list/ListRows.h"
#include "forms/list/ListWindow.h"
#include "forms/list/UsersMarks.h"
#include "forms/list/panes/DetailPane.h"
#include "forms/list/panes/FoundPane.h"
#include "pickers/filter/FilterTags.h"
#include "pickers/filter/FilterView.h"
#include "session/Services.h"
#include "session/Session.h"
#include "sqlserver/LongReading.h"
#include "toolkit/fields/Keys.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/values/Texts.h"

#include <QBoxLayout>
#include <QKeyEvent>
#include <QLineEdit>
#include <QScopeGuard>
#include <QToolButton>

namespace {

constexpr Phrase noRows{u"ردیفی برای نمایش نیست", u"There are no rows to show", u"لا توجد أسطر للعرض"};
constexpr Phrase widenFilter{u"با %1 فیلتر را تغییر دهید", u"%1 changes the filter", u"غيّر التصفية بـ %1"};
constexpr Phrase outOfDate{
    u"این فهرست هنوز تغییرات را نشان نمی‌دهد؛ %1 آن را دوباره می‌خواند",
    u"This list doesn't show the changes yet; %1 loads it again",
    u"لا تعرض هذه القائمة التغييرات بعد؛ %1 يحمّلها من جديد"};
constexpr Phrase noMatch{u"ردیفی با این عبارت پیدا نشد", u"No row holds this text", u"لا يوجد سطر بهذا النص"};
constexpr Phrase asItWas{u"خواندن متوقف شد؛ فهرست همان است که بود.", u"The reading was stopped. The list is as it was.",
                         u"أوقفت القراءة، والقائمة كما كانت."};
constexpr Phrase leaveSearch{u"با Esc همهٔ ردیف‌ها برمی‌گردند", u"Esc brings all rows back",
                             u"Esc يعيد جميع الأسطر"};

// The list's own key that asks its filter again.
std::optional<MenuEvent> filterKey(const TFormInfo& form) {
    // Goes through the form's key buttons in order and returns the first whose event has
    // "ShowFilter" in its first parameter. An empty result means that the list has no such key,
    // and callers then show no hint and open no filter.
    for (const MenuEntry& entry : keyButtons(form))
        if (auto event = menuEvent(form, entry.MenuCode); event && event->param1.contains(u"ShowFilter")) return event;
    return {};
}

// What brings rows into an empty list: the window that its key opens, whatever the row, or else another filter.
QString wayToRows(const TFormInfo& form) {
    // A ShowObject event with an empty second parameter comes first; the hint then reads as
    // shortcut, colon, caption. Without one, the filter key's shortcut goes into %1, and without
    // that the hint stays empty.
    for (const MenuEntry& entry : keyButtons(form))
        if (const auto event = menuEvent(form, entry.MenuCode);
            event && event->name == u"ShowObject" && event->param2.isEmpty())
            return event->ShortCut + ": " + event->Caption;
    const std::optional<MenuEvent> key = filterKey(form);
    return key ? widenFilter.text().arg(key->ShortCut) : QString();
}

// Recognises a row after the list was loaded again: by its document, else by its stored texts. Amounts don't count,
// since they may have changed.
QStringList identityOf(const GridTable& rows, int row) {
    // A document number other than zero is enough by itself. Otherwise the stored, non-amount
    // cells from column 1 on are compared together.
    if (const QString document = rows.GetByName(u"RasidNum", row); CleanTextToInt64(document) != 0) return {document};
    QStringList texts;
    for (int index = 1; index < rows.columnCount(); ++index) {
        const TZyColumn& column = rows.column(index);
        if (column.FieldKind == fkData && !isAmount(column)) texts << rows.cell(index, row);
    }
    return texts;
}

// The nearest one to its old place, as a document may have several; that place when it is gone.
int findAgain(const GridTable& rows, const QStringList& identity, int place) {
    // Searches outwards from the old place. With five rows and place 3 it tries 3, then 2 and 4,
    // then 1 and 5, so the row above wins a tie. The place is first cut to the last row, as the
    // new list may be shorter.
    const int last = std::max(1, rows.rowCount() - 1);
    place = std::min(place, last);
    for (int distance = 0; distance < last; ++distance)
        for (const int row : {place - distance, place + distance})
            if (row > 0 && row <= last && identityOf(rows, row) == identity) return row;
    return place;
}

int hiddenRows(const GridTable& grid, int lastRow) {
    int count = 0;
    for (int row = 1; row <= lastRow; ++row) count += grid.rowState(row).Hidden;
    return count;
}

}  // namespace

// For the user who gives the list's next load up.
struct RowsOnShow {
    RowsState state;
    std::optional<LoadedPage> page;
    FilterAnswer filter;
    // The cursor's cell and the grid's SortKind at the time the action began.
    int col, row, titleArrow;
    std::unique_ptr<TRamTable> rows = {};  // once others are about to take their place
};

void ListWindow::ActionForm(const QString& name, const QString& p1, const QString& p2, const QString& p3,
                            QString& result) {
    if (!scriptState().ListActionsEnabled) return;
    // An action that starts while another runs takes no snapshot of its own: GivenUp then passes
    // up to the outer call, which restores the state from before everything.
    if (!isVisible() || m_onShow) return FormFrame::ActionForm(name, p1, p2, p3, result);
    const GridTable& rows = grid().table();
    // Notes just the state here. The rows themselves are copied by keepRowsOnShow() once a load is
    // about to replace them, so an action that loads nothing costs no copy.
    m_onShow.reset(
        new RowsOnShow{state, state.loadedPage, FormInfo.filter, rows.currentCol(), rows.currentRow(), rows.SortKind});
    // Drops the snapshot on every way out, also when some other exception leaves, since a leftover
    // one would make later actions count as nested.
    const auto ending = qScopeGuard([this] { m_onShow.reset(); });
    try {
        FormFrame::ActionForm(name, p1, p2, p3, result);
    } catch (const sqlserver::GivenUp&) {
        showKeptRowsAgain();
        ShowAlert(asItWas);
    }
}

void ListWindow::keepRowsOnShow() {
    // A second load within the same action must not overwrite the copy: the first one holds what
    // the user saw when the action began.
    if (!m_onShow || m_onShow->rows) return;
    GridTable& rows = grid().table();
    // An empty search text puts back the rows set aside, so the copy holds the whole list and not
    // just the rows found.
    m_search.narrow(rows, {}, false);  // all of them
    m_onShow->rows = std::make_unique<TRamTable>();
    m_onShow->rows->Assign(rows);
    m_onShow->rows->copyRows(rows, true);
}

void ListWindow::showKeptRowsAgain() {
    // Assigns the RowsState part of the state alone; the members outside it, such as loadedPage,
    // need their own line.
    static_cast<RowsState&>(state) = m_onShow->state;
    state.loadedPage = m_onShow->page;
    FormInfo.filter = m_onShow->filter;
    state.RData.setRowCount(1);
    GridTable& rows = grid().table();
    rows.SortKind = m_onShow->titleArrow;
    // No copy means that rowsReplaced() was not reached: the grid still has its rows, and only the
    // state had to go back.
    if (!m_onShow->rows) return;
    m_onShow->rows->copyTo(rows);
    rows.updateTotals();
    rows.placeCursor(m_onShow->col, m_onShow->row);
}

// The script's result is of no use to a list: the cell keeps what it holds.
QString ListWindow::runColumnEvent(TZyColumn& column, int col, int row) {
    FormFrame::runColumnEvent(column, col, row);
    // Both flags go back to true after each column event. ActionForm() ignores every action while
    // ListActionsEnabled is false, so a script that turned it off would otherwise leave the list
    // without actions.
    scriptState().ScriptContinue = scriptState().ListActionsEnabled = true;
    return column.Value();
}

void ListWindow::refreshEditors() {
    // The row filter has to run first, because the counts and the empty note below depend on which
    // rows it hides.
    state.rowFilter.apply(grid().table());
    showTitles(state, (state.LblTed + QStringLiteral("     ") + state.LblMondeh).trimmed(),
               filterTags() + state.stamps);
    const int rows = dataRowCount(grid().table());
    const int hidden = hiddenRows(grid().table(), rows);
    // With 120 rows, 20 of them hidden and no search, the strip gets 100 and 120. During a search
    // the second number is the size of the whole list, and with neither search nor hidden rows it
    // is -1.
    m_searchStrip->setCount(rows - hidden, m_search.wholeCount() < 0 && hidden > 0 ? rows : m_search.wholeCount());
    if (m_search.wholeCount() > 0) {
        grid().setEmptyNote(noMatch, leaveSearch);
    } else {
        // The way to rows is offered for a list that is really empty. If the row filter hides all
        // rows, the note stands without a hint.
        grid().setEmptyNote(noRows, rows == 0 ? wayToRows(FormInfo) : QString());
    }
    for (QWidget* panel : {panels().masterTop, panels().masterBottom}) UpdatePanelEditors(panel);
    // Before the window is shown the top panel is filled here in any case; followRow() fills it
    // only if UpdateTop is set.
    if (!isVisible()) LoadPanelFromGrid(panels().gridTop, grid().table());
    followRow();
}

// On the screen the search stands in its own box.
QList<FilterWords> ListWindow::filterInWords() const {
    QList<FilterWords> words = filterTags();
    // A whole count of 0 or more means that a search is in force, even over an empty list; -1
    // means none.
    if (m_search.wholeCount() >= 0)
        words.append({Phrase{u"جستجو", u"Search", u"بحث"}, {}, m_searchStrip->EdtSearch->text().trimmed()});
    return words;
}

QList<FilterWords> ListWindow::filterTags() const {
    QList<FilterWords> words = state.titleValues;
    words.removeIf([](const FilterWords& value) { return value.text.isEmpty(); });
    if (const QString rules = state.rowFilter.words(grid().table()); !rules.isEmpty())
        words.append({Phrase{u"فقط", u"Only", u"فقط"}, {}, rules});
    return words;
}

// Null while the pane doesn't exist yet or isn't visible, so callers can use the result as a test,
// too.
const GridTable* ListWindow::foundRows() const {
    return m_found && m_found->isVisible() ? &m_found->SgMainT->table() : nullptr;
}

void ListWindow::followRow() {
    const GridTable& rows = grid().table();
    // A changed number of rows in the list shows that the pane no longer fits it.
    const bool wasDeleted = foundRows() && m_found->rowsInList() != rows.rowCount();
    if (wasDeleted) showFoundRows({}, {});  // else the next key would delete a row that nobody sees
    showPlace(state, dataRowCount(rows));
    if (state.UpdateTop) LoadPanelFromGrid(panels().gridTop, rows);
    LoadPanelFromGrid(panels().gridBottom, rows);
    if (m_detail) m_detail->followRow();
    if (m_rowPicture) showRowPicture();
}

void ListWindow::showRowPicture() {
    const GridTable& rows = grid().table();
    const QString file = state.ShowImageInForm ? rows.GetByField(pictureField(), rows.currentRow()) : QString();
    // Stores the new name and compares the old one with it in one step. Moving between rows that
    // share a picture thus doesn't set the file again.
    if (std::exchange(m_pictureFile, file) == file) return;
    m_rowPicture->setFile(file);
    m_rowPicture->setToolTip(file);
    // A null picture hides the label, so that a row without one leaves no empty frame.
    m_rowPicture->setVisible(!m_rowPicture->picture().isNull());
}

bool ListWindow::eventFilter(QObject* watched, QEvent* event) {
    if (watched != m_rowPicture || event->type() != QEvent::MouseButtonPress)
        return FormFrame::eventFilter(watched, event);
    ShowImagePreview(QPixmap::fromImage(m_rowPicture->picture()), m_pictureFile);
    // True ends the handling of the press here.
    return true;
}

// By what the row holds, so that the look follows it through sorting and searching.
RowLook ListWindow::lookOfRow(int row) const {
    const GridTable& rows = grid().table();
    // The subtotal mark is tested first and wins over the tests for a row brought forward.
    if (rows.GetByField(u"NotSum", row) == notSummedMark) return RowLook::Subtotal;
    // An empty SharhValue must not count, or each row with an empty note would match it.
    const bool hasItsNote =
        state.StartLine > 0 && !state.SharhValue.isEmpty() && rows.GetByName(state.SharhField, row) == state.SharhValue;
    return hasItsNote || rows.GetByField(u"Tag", row) == broughtForwardTag ? RowLook::BroughtForward : RowLook::Data;
}

void ListWindow::titleClicked(TZyColumn& column) {
    if (m_look.takesClick(column)) return;
    const QString field = column.FieldName.trimmed();
    // The found pane shares this handler, so the column may belong to its grid. Switched-off
    // sorting blocks the grid in FormInfo and no other.
    if (field.isEmpty() || (state.NoSorting == sortingOff && column.Grid() == FormInfo.Grid)) return;
    // Must come before sortBy(): the direction is read back from the state, where 1 stands for
    // ascending.
    orderBy(state, field);
    sortBy(column, state.LastOrder == 1);
    followRow();
}

void ListWindow::sortBy(TZyColumn& column, bool ascending) {
    // Works on the column's own grid, which may be the list or the found pane. The row filter is
    // applied again once the rows stand in their new order.
    GridTable& rows = *column.Grid();
    markSorted(rows, column, ascending);
    SortGridByColumn(rows, column.RealCol(), ascending);
    state.rowFilter.apply(rows);
}

void ListWindow::askFilterAt(const QString& fieldName) {
    const std::optional<MenuEvent> event = filterKey(FormInfo);
    if (!event) return;
    // The starting field has to be set before the event runs, since the event is what asks the
    // filter.
    frmFilterView().startAt(fieldName);
    runEvent({event->name, event->param1, event->param2, event->param3});
    focusGrid();
}

void ListWindow::focusGrid() {
    grid().setFocus();
}

void ListWindow::rowsReplaced() {
    // Must come first. It brings back the rows that the search has set aside, and forget() below
    // throws those away.
    keepRowsOnShow();
    grid().setEmptyNote({}, {});  // the note "no rows" would be wrong while rows are still being read
    // Without a page on record, replaceRows() and renewRows() refuse to load in place.
    if (!state.loadsPage) state.loadedPage.reset();
    // Clearing the box must not start a search over rows that are about to go.
    const QSignalBlocker silent(m_searchStrip->EdtSearch);
    m_searchStrip->EdtSearch->clear();
    m_search.forget();
    showFoundRows({}, {});
}

void ListWindow::narrowToSearch() {
    GridTable& rows = grid().table();
    const bool listsGoods = FormInfo.TableName.contains(u"material", Qt::CaseInsensitive);
    const QuickSearch::Found found = m_search.narrow(rows, m_searchStrip->EdtSearch->text(), listsGoods);
    // Rows set aside come back in the order they had when the search began, so the user's sorting
    // is applied again. Rows found by abbreviation stay in the order of the whole list.
    if (found != QuickSearch::Found::ByAbbreviation) sortAsBefore();
}

void ListWindow::sortAsBefore() {
    TZyColumn* sorted = state.LastOrderField.isEmpty() ? nullptr : grid().table().ColumnByField(state.LastOrderField);
    if (sorted) sortBy(*sorted, state.LastOrder == 1);
}

void ListWindow::replaceRows(const std::function<void()>& load) {
    GridTable& rows = grid().table();
    if (!isVisible()) return;
    const bool hasTicks = !tickedRows(rows, Ticked::AlsoHidden).empty();
    // A plain reload would lose typed texts and ticks, including those in hidden rows or rows set
    // aside. Such a list stays as it is, and the user is told which key loads it again, if there
    // is one.
    if (!state.loadedPage || rows.Modify || hasTicks || keepsAside(NeededRows::Changed)) {
        if (const auto key = filterKey(FormInfo)) ShowAlert(outOfDate.text().arg(key->ShortCut));
        return;
    }
    loadInPlace(load);
}

void ListWindow::renewRows(const std::function<void()>& load) {
    GridTable& rows = grid().table();
    if (!isVisible() || !state.loadedPage) return;
    m_search.narrow(rows, {}, false);  // rows that the search has put aside may be ticked, too
    // Copies the rows before the load, with all of them back in the grid. Unlike replaceRows(),
    // this way carries ticks and typed texts over.
    const UsersMarks marks(rows);
    // If two rows look the same, or one has no name, marks could land on the wrong row, so nothing
    // is loaded. The search is then narrowed again, since the call above has brought all rows
    // back.
    if (!marks.findRows()) return m_searchStrip->EdtSearch->text().isEmpty() ? void() : narrowToSearch();
    const bool isModified = rows.Modify;
    loadInPlace([&] {
        load();
        // Runs inside the load, before sorting and search are restored, so that the marks are
        // already in the rows when the search copies them.
        marks.writeTo(rows);
    });
    rows.Modify = isModified;
}

// Sorting, search and cursor stay.
void ListWindow::loadInPlace(const std::function<void()>& load) {
    GridTable& rows = grid().table();
    // Text, row, order and cursor are all taken before the load, which replaces the rows and may
    // go through rowsReplaced(), where the box is cleared.
    const QString search = m_searchStrip->EdtSearch->text();
    const QStringList current = identityOf(rows, rows.currentRow());
    const std::pair order(state.LastOrderField, state.LastOrder);
    const int col = rows.currentCol(), row = rows.currentRow();

    load();
    std::tie(state.LastOrderField, state.LastOrder) = order;  // the load has changed the order
    if (search.isEmpty()) {
        sortAsBefore();
    } else {
        // Setting the text would start a search by itself; the call below does it once.
        const QSignalBlocker silent(m_searchStrip->EdtSearch);
        m_searchStrip->EdtSearch->setText(search);
        narrowToSearch();
    }
    // Comes last, as sorting moves the rows and a search puts the cursor on row 1.
    rows.placeCursor(col, findAgain(rows, current, row));
}

void ListWindow::showFoundRows(const std::vector<int>& rows, const QString& searched) {
    if (rows.empty()) {
        // A pane that is already closed must not pull the focus into the grid: rowsReplaced()
        // calls this for each load.
        if (!m_found || m_found->isHidden()) return;
        // The grid is shown and gets the focus before the pane is hidden, because Qt hands the
        // focus of a hidden widget on to some other one.
        grid().show();
        grid().setFocus();
        return m_found->hide();
    }
    // Made at the first use and then kept, so the connections are made once.
    if (!m_found) {
        middle().insertWidget(0, m_found = new FoundPane(this), 1);
        m_found->SgMainT->table().OnTitleClick = grid().table().OnTitleClick;
        connect(m_found->showAll, &QToolButton::clicked, this, [this] { showFoundRows({}, {}); });
        connect(m_found->SgMainT, &TZyVelmoraGrid::currentChanged, this, [this] { goToFoundRow(); });
    }
    m_found->fill(grid().table(), rows, searched);
    // Moves the list's cursor at once, so that it agrees with the pane before the user has moved
    // in it.
    goToFoundRow();
    m_found->show();
    m_found->SgMainT->setFocus();
    grid().hide();
}

// Keys work on the current row of the list.
void ListWindow::goToFoundRow() {
    grid().table().placeCursor(grid().table().currentCol(), m_found->currentRowOfList());
}

bool ListWindow::takeKey(const QKeyEvent& event) {
    // True means that the key was used up here. This combination is tested before heldKeys(),
    // which sends keys back unhandled.
    if (event.key() == Qt::Key_F12 && event.modifiers() == Qt::ControlModifier && m_found && m_found->isVisible())
        return showFoundRows({}, {}), true;
    if (heldKeys(event)) return false;
    if (event.key() == Qt::Key_F10 && m_searchStrip->isHidden()) return focusGrid(), true;
    if (event.key() == Qt::Key_Up && focusWidget() != &grid()) return false;  // what is typed next belongs to the cell
    // Any other key goes to the search while its strip is shown; with the strip hidden it is left
    // to others.
    return !m_searchStrip->isHidden() && takeSearchKey(event);
}
