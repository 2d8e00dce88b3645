/*
 * Remembers the texts of a grid's unsaved rows and puts them back after a sheet has been entered.
 * The object must be made before the sheet replaces the rows, and the grid must outlive it with
 * the same columns, since texts are matched to columns by position.
 */
#include "actions/engines/loading/UnsavedRows.h"

#include "actions/engines/messages/Refusals.h"
#include "session/Texts.h"
#include "toolkit/table/GridTable.h"
#include "toolkit/table/UntouchedRow.h"

#include <QSet>

namespace {

constexpr Phrase dropThem{
    u"%1 ردیف این پنجره هنوز ذخیره نشده است. حذف شود؟ با «خیر» زیر ردیف‌های فایل می‌ماند",
    u"Rows of this window that aren't saved yet: %1. Drop them? With No they stay, below those of the sheet",
    u"سطور في هذه النافذة لم تحفظ بعد: %1. هل تحذف؟ مع «لا» تبقى تحت سطور الملف"};

}  // namespace

UnsavedRows::UnsavedRows(GridTable& grid) : m_grid(grid) {
    for (const int row : grid.dataRows())
        if (!isUntouched(grid, row)) m_rows += textsOf(row);
}

QStringList UnsavedRows::textsOf(int row) const {
    QStringList texts;
    // A skipped column still adds an empty text, so that the text of column 3 is always at index
    // 2. It also can't make two rows differ.
    for (int index = 1; index < m_grid.columnCount(); ++index)
        texts += m_grid.column(index).RowTops() == 0 ? m_grid.cell(index, row).trimmed() : QString();
    return texts;
}

void UnsavedRows::keepBelowSheet() const {
    QList<QStringList> inSheet, left = m_rows;
    for (const int row : m_grid.dataRows()) inSheet += textsOf(row);
    const QSet<QStringList> known(inSheet.begin(), inSheet.end());
    left.removeIf([&](const QStringList& texts) { return known.contains(texts); });
    // "Yes" drops the rows, so only "No" goes on to append them.
    if (left.isEmpty() || confirm(dropThem.text().arg(left.size()))) return;
    for (const QStringList& texts : left) {
        m_grid.AppendRow();
        const int row = m_grid.rowCount() - 1;
        for (int index = 1; index < m_grid.columnCount(); ++index)
            if (m_grid.column(index).RowTops() == 0) m_grid.setCell(index, row, texts[index - 1]);
    }
    m_grid.refresh();
}
