// Two grids, for groups and for items of goods. The definition's SqlFieldGrp is the statement for the items of a group,
// with the name of the group's column between ";" where its value belongs. SqlField names the cells of the document's
// row that a picked item fills, and the item's columns for them: "row's column-…;item's column-…".
#include "actions/engines/rows/Column.h"
#include "forms/document/commands/LookUps.h"
#include "forms/document/goods/GoodsPane.h"
#include "forms/document/goods/RowOfItem.h"
#include "forms/document/goods/Scan.h"
#include "forms/document/goods/TouchButtons.h"
#include "forms/document/goods/TouchedItem.h"
#include "forms/document/goods/Weighing.h"
#include "forms/frame/FormFrame.h"
#include "toolkit/fields/Keys.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/values/Texts.h"

#include <QBoxLayout>
#include <QKeyEvent>

namespace {

constexpr int roomForScrollBar = 20;

// Puts a value into a statement: as text if the statement has opened an apostrophe before it, else as a number.
QString withValue(const QString& before, const QString& value, const QString& after) {
    const bool quoted = before.count(u'\'') % 2 == 1;
    return before + (quoted ? QString(value).replace(u'\'', "''") : u' ' + sqlNumber(value) + u' ') + after;
}

class GoodsGrids : public GoodsPane {
public:
    GoodsGrids(FormFrame& window, const TEventEdit& columnScripts)
        : GoodsPane(window), m_groups(new TZyStringGrid(this)), m_items(new TZyStringGrid(this)) {
        BuildRowHGridColumns(window.FormInfo, m_items->table(), &m_groups->table(), columnScripts);
        auto* both = new QHBoxLayout;
        both->setSpacing(tileGap);
        column().addLayout(both, 1);
        for (TZyStringGrid* list : {m_groups, m_items}) {
            GridTable& table = list->table();
            table.Readonly = true;
            table.AdvOptions = CanUpRow | CanDownRow | Highlight;
            int width = roomForScrollBar;
            for (const int index : table.screenColumns())
                if (index < table.columnCount()) width += table.column(index).Width;
            list->setFixedWidth(width);
            list->setDefaultRowHeight(touchHeight);
            list->installEventFilter(this);
            list->viewport()->installEventFilter(this);
            both->addWidget(list);
        }
        m_groups->setVisible(m_groups->table().columnCount() > 1);
    }

    void showGroups(TZyQuery& groups) override { fill(*m_groups, groups); }
    void showItems(TZyQuery& items) override { fill(*m_items, items); }

    void showItemsOfGroup() override {
        const Items parts = itemsOf(sale().FormInfo.SqlFieldGrp, u";");
        const GridTable& groups = m_groups->table();
        TZyQuery items =
            companyRecords(parts.size() < 2 ? parts[0]
                                            : withValue(parts[0], groups.GetByName(parts[1], groups.currentRow()),
                                                        parts.size() == 3 ? parts[2] : QString()));
        m_items->table().setRowCount(2);
        m_items->table().ClearAll();
        fill(*m_items, items);
    }

protected:
    bool eventFilter(QObject* watched, QEvent* event) override {
        TZyStringGrid& list = watched == m_groups || watched == m_groups->viewport() ? *m_groups : *m_items;
        const bool ofItems = &list == m_items, onRows = watched == list.viewport();
        const bool clicksTwice = event->type() == QEvent::MouseButtonDblClick;
        if ((event->type() == QEvent::Wheel || clicksTwice) && ofItems) m_skipsNextClick = true;
        if (event->type() == QEvent::KeyPress && !onRows) {
            if (!isEnterKey(static_cast<QKeyEvent*>(event)->key())) return false;
            choose(list);
            if (!ofItems) m_items->setFocus();
            return true;
        }
        if (event->type() == QEvent::MouseButtonRelease && onRows && endsOnCurrentRow(list, *event) &&
            !(ofItems && std::exchange(m_skipsNextClick, false))) {
            choose(list);
            if (ofItems) sale().grid().setFocus();  // after a click on an item, Enter goes on from its quantity
        }
        return false;
    }

private:
    static void fill(TZyStringGrid& list, TZyQuery& records) {
        if (records.atEnd()) return;
        list.table().FillGrid(records, false);
        list.table().Readonly = true;
        list.table().placeCursor(1, 1);
    }

    static bool endsOnCurrentRow(TZyStringGrid& list, const QEvent& event) {
        const auto& click = static_cast<const QMouseEvent&>(event);
        const QRect cell = list.cellRect(list.table().currentCol(), list.table().currentRow());
        return click.button() == Qt::LeftButton && click.position().y() >= cell.top() &&
               click.position().y() <= cell.bottom();
    }

    void choose(const TZyStringGrid& list) {
        perform([&](DocumentCall& call) { &list == m_items ? pickItem(call) : showItemsOfGroup(); });
    }

    void pickItem(DocumentCall& call) {
        const Items sides = itemsOf(call.form.SqlField, u";");
        const Items targets = itemsOf(sides[0], u"-"), sources = itemsOf(sides[1], u"-");
        const GridTable& items = m_items->table();
        QStringList values;
        for (qsizetype index = 0; index < targets.size(); ++index)
            values << items.GetByName(sources[index], items.currentRow());
        if (values.join(QString()).trimmed().isEmpty()) return;  // an empty list has one row, without an item
        if (!beginNextInvoice(call)) return;

        const Column item = Column::byName(call.grid(), targets[0]);
        const QString code = values[0].trimmed();
        const bool isTaken = takeTouched(call, item, isWeighed(code) ? rowOfItem(call, item, code) : 0, [&](int row) {
            for (qsizetype index = 0; index < targets.size(); ++index)
                call.grid().SetByName(targets[index], row, values[index]);
        });
        if (isTaken) runAfterPick(call);
    }

    TZyStringGrid *m_groups, *m_items;
    // True: the next release of the mouse button picks no item. Set by a turn of the wheel, and by the second press of
    // a double click.
    bool m_skipsNextClick = false;
};

}  // namespace

GoodsPane* newGoodsGrids(FormFrame& window, const TEventEdit& columnScripts) {
    return new GoodsGrids(window, columnScripts);
}
