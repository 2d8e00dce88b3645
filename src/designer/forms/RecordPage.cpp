/*
 * Shows a flat vector of records as a tree of sections and keeps both in step. Each record's item
 * carries an index into the vector, and choosing an item hands that record to the sheet. Adding,
 * dragging and moving place the item in the tree first; settle() then carries the new order into
 * the vector, and showDraft() builds the tree anew. remove() erases from the vector and rebuilds
 * likewise. Indices and record pointers go stale whenever the vector changes, so the sheet is
 * emptied before and the tree rebuilt after.
 */
#include "designer/forms/RecordPage.h"

#include <QBoxLayout>
#include <QDropEvent>
#include <QPushButton>
#include <QTreeWidget>

namespace {

constexpr int sheetWidth = 370, recordRole = Qt::UserRole;

int indexOf(const QTreeWidgetItem* item) {  // index of the item's record; -1: the item is a section
    return item && item->parent() ? item->data(0, recordRole).toInt() : -1;
}

QList<QTreeWidgetItem*> allBelow(QTreeWidgetItem& top) {  // in the order of the screen
    QList<QTreeWidgetItem*> items;
    for (int place = 0; place < top.childCount(); ++place) items << top.child(place) << allBelow(*top.child(place));
    return items;
}

}  // namespace

class RecordPage::Tree : public QTreeWidget {
public:
    std::function<void(QTreeWidgetItem* moved, bool hasNewParent)> dropped;

    QList<QTreeWidgetItem*> items() { return allBelow(*invisibleRootItem()); }

private:
    void dropEvent(QDropEvent* event) override {
        // Read before the base class moves the row, to tell afterwards whether the parent changed.
        // A section has no parent and is not reported.
        QTreeWidgetItem* moved = currentItem();
        const QTreeWidgetItem* before = moved ? moved->parent() : nullptr;
        QTreeWidget::dropEvent(event);
        if (!before) return;
        // Queued, since the view still works on the rows that it dragged.
        QMetaObject::invokeMethod(this, [=, this] { dropped(moved, moved->parent() != before); }, Qt::QueuedConnection);
    }
};

// The rule is kept by reference and must outlive the page.
RecordPage::RecordPage(Draft& draft, const PageRule& rule, const ButtonMaker& makeButton)
    : m_draft(draft),
      m_rule(rule),
      m_tree(new Tree),
      m_sheet(new PropertySheet(draft, rule.properties)),
      m_buttons(new QHBoxLayout) {
    QStringList titles;
    for (const auto& column : rule.columns) titles += column.first;
    dressList(*m_tree, titles);
    for (int column = 0; column < titles.size(); ++column) m_tree->setColumnWidth(column, rule.columns[column].second);
    m_tree->setDragDropMode(QAbstractItemView::InternalMove);
    // The root takes no drops, so a record can't land beside the sections. settle() relies on
    // every moved item having a parent.
    m_tree->invisibleRootItem()->setFlags(Qt::ItemIsEnabled);
    m_tree->dropped = [this](QTreeWidgetItem* moved, bool hasNewParent) { settle(moved, hasNewParent); };
    m_sheet->setFixedWidth(sheetWidth);

    auto* panes = new QHBoxLayout;
    auto* all = new QVBoxLayout(this);
    all->setContentsMargins(0, 0, 0, 0);
    all->addLayout(panes, 1);
    all->addLayout(m_buttons);
    panes->addWidget(m_tree, 1);
    panes->addWidget(m_sheet);
    const auto button = [&](const Phrase& caption, const char* key, std::function<void()> action) {
        m_buttons->addWidget(makeButton(caption, key, std::move(action)));
    };
    button({u"افزودن", u"Add", u"إضافة"}, "Ins", [this] { add(Place::Beside); });
    if (!rule.parentColumn.isEmpty())
        button({u"زیرمنو", u"Add below", u"قائمة فرعية"}, "Ctrl+Ins", [this] { add(Place::Below); });
    button({u"حذف", u"Remove", u"حذف"}, "Ctrl+D", [this] { remove(); });
    button({u"بالا", u"Up", u"أعلى"}, "Ctrl+Up", [this] { move(-1); });
    button({u"پایین", u"Down", u"أسفل"}, "Ctrl+Down", [this] { move(1); });
    m_buttons->addStretch();

    connect(m_tree, &QTreeWidget::currentItemChanged, this,
            [this](QTreeWidgetItem* item) { m_sheet->showRecord(recordOf(item)); });
    // The sheet calls this after a write, so a record is shown and the current item is its row.
    // The rule's hook goes first because it may change columns that the cells show.
    m_sheet->edited = [this] {
        if (m_rule.edited) m_rule.edited(*recordOf(m_tree->currentItem()));
        showCells(*m_tree->currentItem());
    };
}

// Null for no item, for a section and for an index beyond the records. The pointer holds until the
// vector changes.
TDualList* RecordPage::recordOf(const QTreeWidgetItem* item) {
    const int index = indexOf(item);
    return index < 0 || index >= std::ssize(records()) ? nullptr : &records()[size_t(index)];
}

// Of the sections whose tests all fit, the one with the most tests wins, and the earlier one in a
// tie. A MainRow with RowTops "1" fits the panel with two tests and the plain MainRow section with
// one, so it goes to the panel. -1: no section fits.
int RecordPage::sectionOf(const TDualList& record) const {
    int best = -1;
    for (int section = 0; section < std::ssize(m_rule.sections); ++section) {
        const PageSection::Values& tested = m_rule.sections[size_t(section)].tested;
        const bool fits = std::ranges::all_of(
            tested, [&](const auto& test) { return record.ByName(test.first).trimmed() == test.second; });
        if (fits && (best < 0 || tested.size() > m_rule.sections[size_t(best)].tested.size())) best = section;
    }
    return best;
}

void RecordPage::showCells(QTreeWidgetItem& item) {
    const QStringList cells = m_rule.cells(records()[item.data(0, recordRole).toUInt()]);
    for (int column = 0; column < cells.size(); ++column) item.setText(column, cells[column]);
}

// The record must be in the vector already, since its cells are read here. Only pages with a
// parent column let one record be dropped on another.
QTreeWidgetItem* RecordPage::makeItem(int index) {
    auto* item = new QTreeWidgetItem;
    item->setData(0, recordRole, index);
    const Qt::ItemFlags flags = Qt::ItemIsEnabled | Qt::ItemIsSelectable | Qt::ItemIsDragEnabled;
    item->setFlags(m_rule.parentColumn.isEmpty() ? flags : flags | Qt::ItemIsDropEnabled);
    showCells(*item);
    return item;
}

void RecordPage::addChildren(QTreeWidgetItem& parent, int index, const QMultiHash<QString, int>& byParent) {
    QTreeWidgetItem* item = makeItem(index);
    parent.addChild(item);
    QList<int> children = byParent.values(records()[size_t(index)].ByName(m_rule.codeColumn));
    // A multi-hash gives its values in no useful order; sorted indices restore the order of the
    // draft.
    std::ranges::sort(children);
    for (const int child : std::as_const(children)) addChildren(*item, child, byParent);
}

void RecordPage::showDraft() {
    // Counted over all rows, sections included; -1 without a current item. If the last of eight
    // rows was removed, place 7 is cut to 6 below and the new last row is chosen.
    const qsizetype place = m_tree->items().indexOf(m_tree->currentItem());
    // Makes the sheet let go of its record before the rows are cleared.
    m_tree->setCurrentItem(nullptr);
    m_tree->clear();
    for (const PageSection& section : m_rule.sections) {
        addSection(*m_tree, section.title)->setFlags(Qt::ItemIsEnabled | Qt::ItemIsSelectable | Qt::ItemIsDropEnabled);
    }
    QSet<QString> codes;
    for (const TDualList& record : records()) codes += record.ByName(m_rule.codeColumn);
    QMultiHash<QString, int> byParent;
    QList<int> tops;
    for (int index = 0; index < std::ssize(records()); ++index) {
        const QString parent = records()[size_t(index)].ByName(m_rule.parentColumn);
        // A record whose parent code is found nowhere becomes a top entry, so it stays within
        // reach.
        !parent.isEmpty() && codes.contains(parent) ? void(byParent.insert(parent, index)) : tops.append(index);
    }
    for (const int index : std::as_const(tops)) {
        // A record that fits no section gets no row but stays in the draft.
        if (const int section = sectionOf(records()[size_t(index)]); section >= 0)
            addChildren(*m_tree->topLevelItem(section), index, byParent);
    }
    m_tree->expandAll();
    const QList<QTreeWidgetItem*> items = m_tree->items();
    const auto firstRecord = std::ranges::find_if(items, [](const QTreeWidgetItem* item) { return item->parent(); });
    m_tree->setCurrentItem(place >= 0                   ? items[std::min(place, items.size() - 1)]
                           : firstRecord != items.end() ? *firstRecord
                                                        : items[0]);
}

void RecordPage::forgetPlace() {
    // Without a current item the next showDraft() starts at the first record.
    m_tree->setCurrentItem(nullptr);
}

void RecordPage::focusList() {
    m_tree->setFocus();
}

bool RecordPage::enter() {
    if (!m_tree->hasFocus()) return false;
    // With a section chosen the focus stays in the list, yet the call still returns true.
    if (recordOf(m_tree->currentItem())) m_sheet->focusFirst();
    return true;
}

// Behind the chosen record; at the end where a section is chosen or the record goes below another.
void RecordPage::add(Place place) {
    QTreeWidgetItem* current = m_tree->currentItem();
    TDualList record = newRecord(m_rule.table);
    if (m_rule.prepare) m_rule.prepare(record, m_draft.design);
    // push_back() may move the whole vector, and the sheet would be left with a dangling pointer.
    m_sheet->showRecord(nullptr);
    records().push_back(record);
    QTreeWidgetItem* item = makeItem(int(records().size()) - 1);
    if (place == Place::Beside && current->parent())
        current->parent()->insertChild(current->parent()->indexOfChild(current) + 1, item);
    else
        current->addChild(item);
    // Counts as a new parent, so that the record takes the values of its section. The tree is
    // rebuilt in there, and item must not be used afterwards.
    settle(item, true);
    m_sheet->focusFirst();
}

void RecordPage::remove() {
    QTreeWidgetItem* item = m_tree->currentItem();
    if (!recordOf(item)) return;
    QList<int> gone{indexOf(item)};
    for (const QTreeWidgetItem* below : allBelow(*item)) gone += indexOf(below);
    // Erased from the back, so that the indices still to come stay right: 5, then 3, then 2.
    std::ranges::sort(gone, std::greater());
    m_tree->setFocus();
    m_sheet->showRecord(nullptr);
    for (const int index : std::as_const(gone)) records().erase(records().begin() + index);
    if (m_rule.arranged) m_rule.arranged(m_draft.design);
    m_draft.isChanged = true;
    showDraft();
}

// From the end of a section it goes on into the next, from the end of a submenu out of it.
void RecordPage::move(int steps) {
    QTreeWidgetItem* item = m_tree->currentItem();
    if (!recordOf(item)) return;
    QTreeWidgetItem *before = item->parent(), *parent = before;
    int place = before->indexOfChild(item) + steps;
    if (place < 0 || place >= before->childCount()) {
        // Beyond the first or last section topLevelItem() gives null, and nothing moves.
        parent =
            before->parent() ? before->parent() : m_tree->topLevelItem(m_tree->indexOfTopLevelItem(before) + steps);
        if (!parent) return;
        // Out of a submenu whose entry stands at 2, down leads to place 3 and up to place 2, ahead
        // of that entry. Between sections, down leads to the top of the next and up to the end of
        // the previous.
        place = before->parent() ? parent->indexOfChild(before) + (steps > 0) : steps > 0 ? 0 : parent->childCount();
    }
    m_tree->setFocus();
    before->removeChild(item);
    parent->insertChild(place, item);
    settle(item, parent != before);
}

// Gives the record the values its new section tests for; without them the next showDraft() would
// put it back where it was. The records below it lie in that section too and are treated the same
// way.
void RecordPage::adopt(QTreeWidgetItem& item) {
    QTreeWidgetItem* top = &item;
    while (top->parent()) top = top->parent();
    const PageSection& section = m_rule.sections[size_t(m_tree->indexOfTopLevelItem(top))];
    TDualList& record = *recordOf(&item);
    for (const auto& [column, value] : section.tested + section.given) setValue(record, column, value);
    if (const TDualList* parent = recordOf(item.parent()))
        setValue(record, m_rule.parentColumn, parent->ByName(m_rule.codeColumn));
    for (int child = 0; child < item.childCount(); ++child) adopt(*item.child(child));
}

// The records follow the tree: the siblings of the moved one trade their places in the draft and are numbered again.
void RecordPage::settle(QTreeWidgetItem* moved, bool hasNewParent) {
    m_sheet->showRecord(nullptr);
    if (hasNewParent) adopt(*moved);
    QList<int> places;
    std::vector<TDualList> siblings;
    for (int child = 0; child < moved->parent()->childCount(); ++child) {
        places += indexOf(moved->parent()->child(child));
        siblings.push_back(records()[size_t(places.last())]);
        if (!m_rule.orderColumn.isEmpty()) setValue(siblings.back(), m_rule.orderColumn, QString::number(child + 1));
    }
    // The siblings share out the slots they already had. If the tree now shows those of slots 9, 4
    // and 7, they go to 4, 7 and 9 in that order, and records under other parents don't move.
    // Copies are needed because the slots are overwritten one by one.
    std::ranges::sort(places);
    for (size_t sibling = 0; sibling < siblings.size(); ++sibling)
        records()[size_t(places[qsizetype(sibling)])] = siblings[sibling];
    // Called once the new order stands, since a rule may lay out the records by it.
    if (m_rule.arranged) m_rule.arranged(m_draft.design);
    m_draft.isChanged = true;
    // showDraft() keeps the place of the current item, so the moved record stays chosen after the
    // rebuild.
    m_tree->setCurrentItem(moved);
    showDraft();
}
