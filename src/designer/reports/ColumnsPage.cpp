/*
 * Lists the printable columns of a form's draft, lets the user tick, order and edit them, and lays
 * out the first page again after each change. The items of the list hold no data of their own but
 * the index of their row in the draft; columnOf leads from an item to its record, and ticks and
 * moves are written there at once. The list must therefore be rebuilt with showDraft when the
 * draft's rows are replaced, added or removed. The sheet follows the current item, and its edits
 * come back through its edited callback.
 */
#include "designer/reports/ColumnsPage.h"

#include "actions/engines/rows/PrintColumns.h"
#include "designer/forms/pages/Pages.h"
#include "designer/reports/DraftPrints.h"
#include "designer/reports/ReportProperties.h"
#include "dialogs/DialogFrame.h"
#include "reports/windows/PageView.h"
#include "session/Prompts.h"
#include "toolkit/values/Texts.h"

#include <QApplication>
#include <QBoxLayout>
#include <QLabel>
#include <QPushButton>
#include <QTreeWidget>

namespace {

// indexRole holds a column's index in design.rows, which stays right when the list is reordered,
// since a move changes PrintOrder and not the rows. Only page 0 is shown, so the job is limited to
// 40 rows.
constexpr int listWidth = 330, sheetHeight = 236, rowsOnFirstPage = 40, indexRole = Qt::UserRole;
constexpr Phrase columnKeys{u"کلید فاصله: چاپ شود یا نشود", u"Space: printed or not", u"المسافة: يطبع أو لا"};

QString captionOf(const TDualList& column) {
    return shownCaption(column, "RowCaption", "RowCaption2", "RowCaption3");
}

// Columns that only scripts read have no caption by which anybody could tell them.
bool isPrintable(const TDualList& row) {
    // Hidden means neither on the screen nor on paper. A nameless column that is off the screen
    // thus stays listed while it is ticked, and after unticking is gone at the next showDraft.
    const bool isHidden = !isTrue(row.ByName(u"RowVisible")) && !isTrue(row.ByName(u"PrintVisible"));
    return row.ByName(u"ClassName").trimmed() == u"Row" && row.ByName(u"RowTops").toInt() == 0 && !onlyFilters(row) &&
           !(isHidden && captionOf(row).isEmpty());
}

}  // namespace

ColumnsPage::ColumnsPage(Draft& draft, const ButtonMaker& makeButton)
    : m_draft(draft),
      m_list(recordList({Said::caption, Said::width, Phrase{u"جمع", u"Total", u"المجموع"}})),
      m_sheet(new PropertySheet(draft, printColumnProperties())),
      m_paper(new PageView),
      m_problem(fieldLabel({})) {
    m_list->setColumnWidth(0, 185);
    m_list->setColumnWidth(1, 55);
    m_list->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    m_list->setFixedWidth(listWidth);
    m_sheet->setFixedSize(listWidth, sheetHeight);
    m_paper->setZoom(PageView::pageWidth);
    // Keeps the keyboard between the list and the sheet, the two places that enter and escape
    // know.
    m_paper->setFocusPolicy(Qt::NoFocus);
    // Ignoring the width of the text keeps a long error message from widening the window.
    m_problem->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);

    auto* panes = new QHBoxLayout;
    auto* columns = new QVBoxLayout;
    auto* buttons = new QHBoxLayout;
    auto* all = new QVBoxLayout(this);
    all->setContentsMargins(0, 0, 0, 0);
    all->addLayout(panes, 1);
    all->addLayout(buttons);
    panes->addLayout(columns);
    panes->addWidget(m_paper, 1);
    columns->addWidget(m_list, 1);
    columns->addWidget(m_sheet);
    buttons->addWidget(makeButton(Phrase{u"بالا", u"Up", u"أعلى"}, "Ctrl+Up", [this] { move(-1); }));
    buttons->addWidget(makeButton(Phrase{u"پایین", u"Down", u"أسفل"}, "Ctrl+Down", [this] { move(1); }));
    buttons->addWidget(m_problem, 1);

    // Without a current item columnOf gives null, which is how the sheet is emptied.
    connect(m_list, &QTreeWidget::currentItemChanged, this,
            [this](QTreeWidgetItem* item) { m_sheet->showRecord(columnOf(item)); });
    // This signal also comes when showCells writes to an item in the list; tick tells the two
    // cases apart.
    connect(m_list, &QTreeWidget::itemChanged, this, [this](QTreeWidgetItem* item) { tick(*item); });
    m_sheet->edited = [this] { showCells(*m_list->currentItem()), showPaper(); };
}

// Points into the vector of the draft, so the result must not be kept beyond a change to the
// number of rows.
TDualList* ColumnsPage::columnOf(const QTreeWidgetItem* item) {
    return item ? &m_draft.design.rows[item->data(0, indexRole).toUInt()] : nullptr;
}

void ColumnsPage::showCells(QTreeWidgetItem& item) {
    const TDualList& column = *columnOf(&item);
    const QString total = column.ByName(u"Footer");
    item.setCheckState(0, isTrue(column.ByName(u"PrintVisible")) ? Qt::Checked : Qt::Unchecked);
    item.setText(0, captionOf(column));
    // A column without a print width of its own shows its width on the screen: PrintWidth 0 and
    // RowWidth 120 gives 120.
    item.setText(1, column.ByName(column.ByName(u"PrintWidth").toInt() > 0 ? u"PrintWidth" : u"RowWidth"));
    item.setText(2, total == u"fkNone" ? QString() : memberCaption(total));
}

void ColumnsPage::showDraft() {
    // Read before the list is cleared, since the place is all that outlives the old items.
    const int place = m_list->indexOfTopLevelItem(m_list->currentItem());
    forgetPlace();
    m_list->clear();
    const std::vector<TDualList>& rows = m_draft.design.rows;
    QList<int> columns;
    for (int index = 0; index < std::ssize(rows); ++index) {
        if (isPrintable(rows[size_t(index)])) columns += index;
    }
    // Stable, so columns with the same PrintOrder, such as 0 where none was set, keep the order of
    // the definition.
    std::ranges::stable_sort(columns, {}, [&](int index) { return rows[size_t(index)].ByName(u"PrintOrder").toInt(); });
    for (const int index : std::as_const(columns)) {
        auto* item = new QTreeWidgetItem;
        item->setData(0, indexRole, index);
        showCells(*item);
        m_list->addTopLevelItem(item);
    }
    // Without an earlier place, -1, the first column is chosen. A place beyond the end finds no
    // item and leaves the sheet empty.
    m_list->setCurrentItem(m_list->topLevelItem(std::max(0, place)));
    showPaper();
}

void ColumnsPage::showPaper() {
    // The old page and the old message go first, so neither remains when the list is empty or the
    // layout fails. A failure takes the place of the key hint instead of passing through Qt's
    // signal handling.
    m_paper->setPage({});
    m_problem->setText(columnKeys);
    if (m_list->topLevelItemCount() == 0) return;
    try {
        const PrintJob job = columnsJob(m_draft.design, rowsOnFirstPage);
        m_paper->setPage(job.layOut(job.page)->page(0));
    } catch (const std::exception& error) {
        m_problem->setText(reasonOf(error));
    }
}

void ColumnsPage::forgetPlace() {
    m_list->setCurrentItem(nullptr);
}

void ColumnsPage::focusList() {
    m_list->setFocus();
}

bool ColumnsPage::enter() {
    if (!m_list->hasFocus()) return false;
    // With nothing chosen the focus stays where it is, but the key still counts as used.
    if (m_list->currentItem()) m_sheet->focusFirst();
    return true;
}

bool ColumnsPage::escape() {
    if (!m_sheet->isAncestorOf(QApplication::focusWidget())) return false;
    focusList();
    return true;
}

void ColumnsPage::tick(QTreeWidgetItem& item) {
    const bool isTicked = item.checkState(0) == Qt::Checked;
    // Stops the echo of showCells: text changes and ticks that already agree with the draft would
    // otherwise mark it as changed and lay out the page again.
    if (isTicked == isTrue(columnOf(&item)->ByName(u"PrintVisible"))) return;
    setValue(*columnOf(&item), "PrintVisible", isTicked ? "1" : "0");
    m_draft.isChanged = true;
    showPaper();
}

void ColumnsPage::move(int steps) {
    QTreeWidgetItem* item = m_list->currentItem();
    const int from = m_list->indexOfTopLevelItem(item), to = from + steps;
    // The test for an item is needed besides the range: with none, from is -1, and a step down
    // would give 0, which is in range.
    if (!item || to < 0 || to >= m_list->topLevelItemCount()) return;
    focusList();
    // The target counts without the moved item: in A B C, moving B down takes it out, leaving A C,
    // and inserts it at 2, giving A C B. Taking it out also moves the cursor, so it is set again.
    m_list->insertTopLevelItem(to, m_list->takeTopLevelItem(from));
    m_list->setCurrentItem(item);
    // All listed columns are numbered anew from 1, because exchanging two numbers would do nothing
    // where both are 0.
    for (int place = 0; place < m_list->topLevelItemCount(); ++place)
        setValue(*columnOf(m_list->topLevelItem(place)), "PrintOrder", QString::number(place + 1));
    m_draft.isChanged = true;
    showPaper();
}
