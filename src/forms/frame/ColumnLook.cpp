/*
 * Tracks changes to the look of the columns and stores them by kind. begin() must run once the
 * stored widths are applied, since store() compares against them; takesClick() notes changes made
 * in the dialog.
 */
#include "forms/frame/ColumnLook.h"

#include "catalog/OwnQueries.h"
#include "catalog/menus/Menus.h"
#include "dialogs/tools/LookChoice.h"
#include "forms/frame/FormFrame.h"
#include "session/Services.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/values/Texts.h"

#include <QToolButton>

void ColumnLook::addButton(const Phrase& hint, const Phrase& instruction) {
    // Whoever may not change the look for all gets no button, so m_choosing stays false and clicks
    // on titles sort.
    if (!mayChangeForAll()) return;
    QToolButton* button = m_window.toolStrip().addButton("type-bold", hint);
    button->setCheckable(true);
    QObject::connect(button, &QToolButton::toggled, &m_window, [this, instruction](bool on) {
        m_choosing = on;
        if (on) ShowInfoBox(instruction);
    });
}

bool ColumnLook::takesClick(TZyColumn& column) {
    if (!m_choosing || column.Grid() != &m_window.grid().table()) return false;
    // A later dialog without a change doesn't clear the mark of an earlier one.
    m_changed |= TFrmChangeFC(&m_window).ShowForm(column, m_window.FormInfo.SkinName);
    return true;
}

void ColumnLook::begin() {
    m_widths = widths();
}

void ColumnLook::store(bool sorted) {
    const TFormInfo& form = m_window.FormInfo;
    const GridTable& columns = m_window.grid().table();
    // exchange() hands back the old widths while m_widths already holds the new ones. A second
    // call therefore saves widths only if they have changed again.
    if (std::exchange(m_widths, widths()) != m_widths) DmLocal().SaveColumnGrid(columns, form.ObjectId, form.RowHeight);
    if (std::exchange(m_changed, false)) {
        mainQuery().RunSQL(sql("Update Objects Set SkinName=%s Where ObjectID=%n", form.SkinName, form.ObjectId));
        DmLocal().SaveGridColumns(columns, form.ObjectId);  // the order, too
    } else if (sorted) {
        DmLocal().SaveGridColumnsSort(columns, form.ObjectId);
    }
}

std::vector<int> ColumnLook::widths() const {
    const GridTable& columns = m_window.grid().table();
    std::vector<int> result;
    for (int index = 0; index < columns.columnCount(); ++index)  // a stored paper can bring hidden columns of its own
        if (columns.column(index).Visible()) result.push_back(columns.column(index).Width);
    return result;
}
