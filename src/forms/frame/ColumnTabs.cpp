/*
 * Builds a tab bar from the column groups of a definition and shows on each tab the fields it
 * names. Each tab carries its list of fields as data, which showColumns() applies, at first for
 * tab 0 and then at each change. The handler keeps the number of the tab on show, so that it can
 * go back if the cell's text isn't accepted.
 */
#include "forms/frame/ColumnTabs.h"

#include "catalog/Definition.h"
#include "catalog/FormInfo.h"
#include "session/Session.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/values/Texts.h"

#include <QTabBar>

namespace {

// The cursor keeps its column where that stays, else it goes to the first.
void showColumns(GridTable& rows, const QString& fieldNames) {
    // A tab without field names leaves the columns as they are.
    if (fieldNames.isEmpty()) return;
    const TZyColumn* current = rows.ColumnByCol(rows.currentCol());
    const QStringList names = fieldNames.split(u',');
    // Columns 0 and 1 are not touched. Names are compared as split, so the list must have no
    // blanks around its commas.
    for (int index = 2; index < rows.columnCount(); ++index)
        rows.column(index).setVisible(names.contains(rows.column(index).FieldName.trimmed(), Qt::CaseInsensitive));
    if (current) rows.placeCursor(std::max(1, current->RealCol()), rows.currentRow());
}

QString captionOf(const TDualList& group) {
    const QString translated = group.ByName(QStringLiteral("RowCaption%1").arg(session().CurrentLanguageId));
    // "x**Price" gives "Price". A translation without "**" is passed over in favour of RowCaption,
    // which has it.
    return (translated.contains(u"**") ? translated : group.ByName(u"RowCaption")).section(QStringLiteral("**"), 1);
}

}  // namespace

QTabBar* makeColumnTabs(const TFormInfo& form, TZyStringGrid& grid) {
    QTabBar* tabs = nullptr;
    const auto stored = designOf(form);
    for (const TDualList& row : stored->rows) {
        if (!sameName(row.ByName(u"ClassName").trimmed(), u"Group") || !row.ByName(u"RowCaption").contains(u"**"))
            continue;
        if (!tabs) tabs = new QTabBar(grid.window());
        tabs->setTabData(tabs->addTab(captionOf(row)), row.ByName(u"DefaultRow").trimmed());
    }
    if (!tabs) return nullptr;
    tabs->setExpanding(false);
    showColumns(grid.table(), tabs->tabData(0).toString());

    // The typed text is stored before the tab changes, since another column stands at that place afterwards.
    QObject::connect(tabs, &QTabBar::currentChanged, tabs, [tabs, &grid, shown = 0](int tab) mutable {
        // Going back with setCurrentIndex() raises the signal again; this ends that second call.
        if (tab == shown) return;
        if (!grid.finishEdit()) return tabs->setCurrentIndex(shown);
        showColumns(grid.table(), tabs->tabData(shown = tab).toString());
    });
    return tabs;
}
