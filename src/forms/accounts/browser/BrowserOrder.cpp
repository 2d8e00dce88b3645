// The order of the rows on show. A click on a title sorts by it, the next one the other way round. Where the window
// groups rows, a click with Ctrl adds a further column, and the columns that sort are those that group.
#include "formbuilder/rows/GridSort.h"
#include "forms/accounts/browser/BrowserWindow.h"
#include "forms/accounts/browser/GroupedRows.h"
#include "session/Prompts.h"
#include "toolkit/grids/ZyStringGrid.h"

#include <QBoxLayout>
#include <QGuiApplication>
#include <QToolButton>

namespace {

constexpr Phrase groupHint{u"گروه‌بندی بر پایه ستون‌های مرتب‌شده (Alt+G)",
                           u"Group by the sorted columns (Alt+G)", u"التجميع حسب الأعمدة المرتبة (Alt+G)"};

}  // namespace

void BrowserWindow::sortBy(TZyColumn& column) {
    if (column.FieldName.trimmed().isEmpty()) return;
    GridTable& rows = grid().table();
    m_list->figures.readAll();
    const auto isClicked = [&](const SortKey& key) { return key.column == column.index(); };
    const bool adds = m_traits.groupsRows && QGuiApplication::keyboardModifiers().testFlag(Qt::ControlModifier);
    if (!adds) m_sortKeys.removeIf(std::not_fn(isClicked));
    if (const auto known = std::ranges::find_if(m_sortKeys, isClicked); known != m_sortKeys.end())
        known->upwards = !known->upwards;
    else
        m_sortKeys << SortKey{column.index(), true};

    for (int index = 1; index < rows.columnCount(); ++index) rows.column(index).SortIndex = 0;
    for (int place = int(m_sortKeys.size()); place > 0; --place) {  // each pass keeps the order of equal rows
        const SortKey& key = m_sortKeys[place - 1];
        rows.column(key.column).SortIndex = place;
        rows.SortKind = key.upwards ? 0 : 1;
        SortGridByColumn(rows, rows.column(key.column).RealCol(), key.upwards);
    }
    if (m_traits.keepsFirstList) hideRowsWithout(searchText());
    showCurrentRow();
}

void BrowserWindow::addGroupButton() {
    m_groupButton = toolStrip().addButton("list-ul", groupHint);
    m_groupButton->setCheckable(true);
    connect(m_groupButton, &QToolButton::toggled, this, [this](bool on) {
        if (m_tree) return;
        delete std::exchange(m_groups, nullptr);
        if (on) middle().insertWidget(0, m_groups = new GroupedRows(grid().table(), this), 1);
        grid().setVisible(!on);
        showGroups();
        focusRows();
    });
}

// Before the first click on a title, the goods stand under their groups.
void BrowserWindow::showGroups() {
    if (!m_groups) return;
    try {
        m_list->figures.readAll();
    } catch (const std::exception& error) {
        showProblem(reasonOf(error));
    }
    QList<int> columns;
    for (const SortKey& key : m_sortKeys) columns << key.column;
    m_groups->groupBy(columns.isEmpty() ? QList<int>{grid().table().fieldIndex(u"ParentName")} : columns);
}
