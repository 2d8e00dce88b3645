/*
 * Shows the ledger's lines and the bank's statement as two grids in a splitter and moves between
 * them. The frame's own grid holds the ledger, m_bank the statement. buildLayout must have given
 * both their columns before built sets each one up with the other as its partner; load then runs
 * the form's script, whose commands reach this window through its ReconcileHost methods. A change
 * of the current row in one grid moves the cursor of the other, with m_following stopping the
 * echo. Closing asks first if either table has its Modify flag set.
 */
#include "forms/reconcile/ReconcileWindow.h"

#include "actions/engines/messages/Refusals.h"
#include "actions/engines/rows/BulkWrite.h"
#include "dialogs/DialogLook.h"
#include "formbuilder/rows/GridSort.h"
#include "forms/frame/FormTitles.h"
#include "forms/reconcile/Matching.h"
#include "pickers/filter/FilterTags.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/table/GridClipboard.h"

#include <QApplication>
#include <QBoxLayout>
#include <QClipboard>
#include <QKeyEvent>
#include <QLabel>
#include <QScopedValueRollback>
#include <QSplitter>

namespace {

constexpr Phrase ledgerCaption{u"دفتر", u"Our books", u"الدفتر"},
    bankCaption{u"صورت‌حساب بانک", u"Bank statement", u"كشف البنك"},
    noLedgerRows{u"در این بازه ردیفی در دفتر نیست", u"The books have no lines here", u"لا توجد أسطر في الدفتر"},
    noBankRows{u"صورت‌حساب بانک هنوز خوانده نشده است", u"No statement has been read yet",
               u"لم يُقرأ كشف البنك بعد"},
    comparedBy{u"عبارتهاي مغايرت گيري: %1", u"Compared by: %1", u"المقارنة حسب: %1"},
    leaveStatement{
        u"صورت‌حساب بانک و علامت‌های تطبیق با بستن این پنجره از بین می‌روند. بسته شود؟",
        u"The bank's statement and the marks are gone once this window closes. Close it?",
        u"يزول كشف البنك وعلامات المطابقة بإغلاق هذه النافذة. هل تغلقها؟"},
    readsFiles{
        u"صورت‌حساب بانک از فایل اکسل خوانده می‌شود (Ctrl+O)؛ آنچه کپی کرده‌اید در یک فایل اکسل ذخیره کنید",
        u"The bank's statement is read from an Excel file (Ctrl+O). Save what you have copied in such a file",
        u"يُقرأ كشف البنك من ملف Excel (Ctrl+O)؛ احفظ ما نسخته في ملف كهذا"},
    otherSide{u"طرف دیگر", u"Other side", u"الجانب الآخر"},
    exportHint{u"خروجي گزارش به اکسل", u"Export to Excel", u"تصدير إلى Excel"};

const ScriptPolicy reconcileScripts{.sharesStepResult = false};
const FormProfile reconcileProfile{.profile = In::Reconcile,
                                   .commands = reconcileCommands,
                                   .scripts = &reconcileScripts,
                                   .icon = "bank",
                                   .logText = u"نمایش اطلاعات",
                                   .asksLibrary = false};

// The pane has no parent yet. Its layout makes the title and the rows its children, so whoever
// calls this must put the pane into a widget that owns it.
QWidget* paneOf(const QString& caption, QWidget* rows) {
    auto* pane = new QWidget;
    auto* title = new QLabel(caption);
    QFont bold = title->font();
    bold.setBold(true);
    title->setFont(bold);
    title->setAlignment(Qt::Alignment(leadingEdge(rows->layoutDirection())));
    title->setContentsMargins(12, 6, 12, 6);
    auto* lines = new QVBoxLayout(pane);
    lines->setContentsMargins(0, 0, 0, 0);
    lines->setSpacing(0);
    // The title has to stay at index 0: the constructor inserts the note on left-out rows at index
    // 1, between the title and the rows.
    lines->addWidget(title);
    lines->addWidget(rows, 1);
    return pane;
}

int widthOfColumns(const GridTable& rows) {
    int width = 0;
    for (const int index : rows.screenColumns()) width += rows.column(index).Width;
    return width;
}

}  // namespace

ReconcileWindow::ReconcileWindow()
    : FormFrame(reconcileProfile),
      m_bank(new TZyStringGrid(this)),
      m_leftOut(new QLabel(this)),
      m_filterValues(new FilterTags(this)) {
    column().insertWidget(column().indexOf(&toolStrip()) + 1, m_filterValues);
    // The tags never take the focus, which changeSide reads to find out the side in use.
    m_filterValues->setFocusPolicy(Qt::NoFocus);
    auto* sides = new QSplitter(this);
    sides->setChildrenCollapsible(false);
    // The frame has already laid out its grid. It leaves that layout first and then moves into the
    // pane, as a widget belongs in one layout at a time.
    middle().removeWidget(&grid());
    sides->addWidget(paneOf(ledgerCaption, &grid()));
    QWidget* bank = paneOf(bankCaption, m_bank);
    m_leftOut->setWordWrap(true);
    m_leftOut->setContentsMargins(12, 0, 12, 6);
    m_leftOut->hide();
    // The cast holds because paneOf builds each pane on a QVBoxLayout.
    static_cast<QBoxLayout*>(bank->layout())->insertWidget(1, m_leftOut);
    sides->addWidget(bank);
    middle().addWidget(sides, 1);
}

// The grids outlive this part of the window, which their signals call.
ReconcileWindow::~ReconcileWindow() {
    bankRows().FirstShow = false;
    for (const TZyStringGrid* side : {&grid(), m_bank}) side->disconnect(this);
}

void ReconcileWindow::showLeftOut(const QString& text) {
    const QString before = text.isEmpty() || m_leftOut->text().isEmpty() ? QString() : m_leftOut->text() + u'\n';
    m_leftOut->setText(before + text);
    m_leftOut->setVisible(!text.isEmpty());
}

GridTable& ReconcileWindow::bankRows() {
    return m_bank->table();
}

FormLayout ReconcileWindow::buildLayout() {
    // Fills the columns of both tables in one go, which is why the layout returned below is empty.
    // The text that comes back names what is compared and goes into the tool strip's note, unless
    // it is empty.
    const QString compared = BuildVerifyGridColumns(grid().table(), bankRows(), FormInfo, columnHandler());
    if (!compared.isEmpty()) toolStrip().setNote(comparedBy.text().arg(compared));
    return {};
}

void ReconcileWindow::built() {
    setUpSide(grid(), *m_bank);
    setUpSide(*m_bank, grid());
    grid().setEmptyNote(noLedgerRows, {});
    m_bank->setEmptyNote(noBankRows, {});
    // The splitter fits these sizes to its real width, so their ratio is what counts: columns of
    // 600 and 300 in all give the ledger about two thirds.
    findChild<QSplitter*>()->setSizes({2 * widthOfColumns(grid().table()), 2 * widthOfColumns(bankRows())});
    addBackground();
    keyStrip().addKey(QStringLiteral("Tab"), otherSide, [this] { changeSide(); });
    addTool("file-earmark-spreadsheet", exportHint, [this] { exportRows(); });
}

// Called once for each side with the roles swapped. The lambdas keep references to both tables, so
// neither grid may be replaced while the window lives.
void ReconcileWindow::setUpSide(TZyStringGrid& side, TZyStringGrid& other) {
    GridTable& rows = side.table();
    emptyGrid(rows);
    colourRows(rows, chosenStyleColors());
    rows.AdvOptions &= ~(CanExtend | CanInsert | CanDelete);
    rows.AdvOptions |= EnterNext;  // marks are typed down the sheet
    for (int index = 1; index < rows.columnCount(); ++index)
        rows.column(index).Default.clear();  // a preset day would count as a movement
    rows.OnTitleClick = [this](TZyColumn& column, int, int) { return sortBy(column), QString(); };
    side.setDefaultRowHeight(FormInfo.RowHeight);
    connect(&side, &TZyVelmoraGrid::currentChanged, this, [this, &rows, &other] { showPartner(rows, other.table()); });
}

// Here the first option wins over the event's own parameter.
bool ReconcileWindow::load() {
    const TEvents event = FormInfo.OnLoadForm;
    QString ignored;
    // The two parameters have opposite priorities. With the options A and B and the event's
    // parameters x and y the script gets A and y; Option2 counts only if the event's second
    // parameter is empty, Option1 unless it is blank.
    ActionForm(event.EventName, Option1.trimmed().isEmpty() ? event.Param1 : Option1,
               event.Param2.isEmpty() ? Option2 : event.Param2, event.Param3, ignored);
    return false;
}

void ReconcileWindow::showRows() {
    setTitle(composedTitle(FormInfo.Caption, FormInfo, {}));
    showWindow();
}

void ReconcileWindow::shown() {
    bankRows().FirstShow = true;
    grid().setFocus();
}

// Neither the statement nor the marks are stored anywhere.
bool ReconcileWindow::mayClose() {
    // Texts still in an editor are stored before the Modify flags are read, so that they count as
    // work too. An import sets the bank's flag itself, so a statement without a single mark is
    // asked about as well.
    for (TZyStringGrid* side : {&grid(), m_bank}) side->protocol().storeEditor();
    const bool holdsWork = grid().table().Modify || bankRows().Modify;
    return !holdsWork || confirm(leaveStatement, messageText(messages::attention), BoxIcon::Warning);
}

void ReconcileWindow::closed() {
    bankRows().FirstShow = false;
}

void ReconcileWindow::showFilter(const QList<FilterWords>& words) {
    m_filterValues->setWords(words);
}

// Finishes what is being typed into the bank's rows, since the frame only finishes the ledger's.
void ReconcileWindow::ActionForm(const QString& name, const QString& p1, const QString& p2, const QString& p3,
                                 QString& result) {
    // A command that a column event starts must not finish the edit that is just being handled,
    // hence m_inColumnEvent. Close goes through because mayClose stores the editors. If the bank's
    // edit can't be finished, the command doesn't run and result stays as it was.
    if (m_inColumnEvent || name == u"Close" || m_bank->finishEdit()) FormFrame::ActionForm(name, p1, p2, p3, result);
}

QString ReconcileWindow::runColumnEvent(TZyColumn& column, int col, int row) {
    // The old value comes back on each way out, exceptions included, so an event within an event
    // leaves the flag set for the outer one.
    const QScopedValueRollback running(m_inColumnEvent, true);
    return FormFrame::runColumnEvent(column, col, row);
}

// Pasted rows would become marks of other rows: nothing else is typed here.
bool ReconcileWindow::takeKey(const QKeyEvent& key) {
    // Only a block of cells is stopped; any other clipboard text goes on to the usual handling of
    // the key.
    if (key.matches(QKeySequence::Paste) && isBlock(QApplication::clipboard()->text()))
        return ShowInfoBox(readsFiles), true;
    // With two sides, forwards and backwards lead to the same place.
    if (key.key() != Qt::Key_Tab && key.key() != Qt::Key_Backtab) return false;
    changeSide();
    return true;
}

void ReconcileWindow::changeSide() {
    // An open editor inside the bank's grid counts as the bank too. If nothing has the focus, the
    // ledger is taken as the side in use.
    const bool inBank = m_bank->isAncestorOf(focusWidget());
    // The focus stays where it is if the edit can't be finished.
    if ((inBank ? *m_bank : grid()).finishEdit()) (inBank ? grid() : *m_bank).setFocus();
}

void ReconcileWindow::showPartner(GridTable& from, GridTable& other) {
    // Placing the other cursor reports a change of that grid's row, which would call this method
    // again with the sides swapped. Rows without a mark have no partner to look for.
    if (m_following || isRunningEvent() || marksOf(from).text(from.currentRow()).isEmpty()) return;
    const QScopedValueRollback following(m_following, true);
    const QString mark = marksOf(from).text(from.currentRow());
    const Column marks = marksOf(other);
    // The first row with the same mark wins, and its column stays the one the cursor was in.
    for (const int row : other.dataRows())
        if (marks.text(row) == mark) return other.placeCursor(other.currentCol(), row);
    // The matching row may have got a later mark.
    const MatchKeys ownKeys(grid().table(), from), keys(grid().table(), other);
    // Both key objects are built with the ledger's table first, so the keys of the two sides can
    // be compared. If no row has the same key, the other cursor stays.
    for (const int row : other.dataRows())
        if (keys(row) == ownKeys(from.currentRow())) return other.placeCursor(other.currentCol(), row);
}

// Sorts the rows of one side. Open rows stay red.
void ReconcileWindow::sortBy(TZyColumn& column) {
    if (column.FieldName.trimmed().isEmpty()) return;
    GridTable& rows = *column.Grid();
    // One pointer serves both sides. Clicking the same title again and again sorts up, down, up; a
    // click on another title in between, even on the other side, makes the next click sort up
    // again.
    const bool upwards = m_sortedUpBy != &column;
    m_sortedUpBy = upwards ? &column : nullptr;
    markSorted(rows, column, upwards);
    std::vector<int> order = rowsInOrder(rows, {column.index()}, Letters::Dictionary);
    // Reversing the finished order also turns round rows with equal values.
    if (!upwards) std::ranges::reverse(order);
    arrangeWholeRows(rows, order);
}
