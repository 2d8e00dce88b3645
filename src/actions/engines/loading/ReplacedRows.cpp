/*
 * Remembers a window's rows before a sheet takes their place and settles what becomes of those
 * that the sheet doesn't bring back. The constructor has to run while the old rows still stand in
 * the grid, findInSheet() and keepBelowSheet() once the sheet's rows do. Matching strikes rows off
 * m_rows and notes the ids of the sheet's rows in m_taken, so a further call only pairs what is
 * left. What remains is dropped or appended at the end.
 */
#include "actions/engines/loading/ReplacedRows.h"

#include "actions/engines/messages/Refusals.h"
#include "session/Texts.h"
#include "sheets/GridImport.h"
#include "toolkit/table/GridTable.h"
#include "toolkit/table/UntouchedRow.h"
#include "toolkit/values/SameWords.h"

#include <QHash>
#include <QMap>

namespace {

constexpr Phrase dropThem{
    u"%1 ردیف این پنجره در فایل نیست: %2\nحذف شود؟ با «خیر» زیر ردیف‌های فایل می‌ماند",
    u"Rows of this window that the sheet lacks (%1): %2\nDelete them? With No they stay, below those of the sheet",
    u"سطور هذه النافذة التي ليست في الملف (%1): %2\nهل تحذف؟ مع «لا» تبقى تحت سطور الملف"};
constexpr QStringView codeFields[] = {u"MaterialCode", u"SubjectCode"},
                      nameFields[] = {u"MaterialName", u"SubjectName"};

QStringList textsOf(const GridTable& grid, int row) {
    QStringList texts;
    // Columns with other RowTops give an empty text, so an index in the list is still the column's
    // index.
    for (int index = 0; index < grid.columnCount(); ++index)
        texts += grid.column(index).RowTops() == 0 ? grid.cell(index, row).trimmed() : QString();
    return texts;
}

QString textOnShow(const GridTable& grid, QStringList texts) {
    for (int index = 0; index < grid.columnCount(); ++index)
        if (!grid.column(index).Visible()) texts[index].clear();
    return texts.join(u' ').simplified();
}

// The first of these columns that holds something.
QString firstOf(const GridTable& grid, const QStringList& texts, const auto& fields) {
    for (const QStringView field : fields)
        if (const QString text = texts.value(grid.fieldIndex(field)); !text.isEmpty()) return text;
    return {};
}

}  // namespace

ReplacedRows::ReplacedRows(GridTable& grid, const std::function<bool(int row)>& staysStored) : m_grid(grid) {
    for (const int row : grid.dataRows())
        if (!isUntouched(grid, row) && !waitsForTyping(grid, row) && !staysStored(row))
            m_rows += {textsOf(grid, row), grid.isLocked(row)};
}

// Finds the row that each row of the sheet replaces: by code first, then by name. An item may lie in several stores; a
// sheet without stores means any of them.
void ReplacedRows::findInSheet() {
    QMap<int, QStringList> sheet;
    // An id stays out once it is taken: a later call mustn't let the same row of the sheet replace
    // a second one, even if its code has changed since.
    for (const int row : m_grid.dataRows())
        if (const int id = m_grid.rowId(row); !m_taken.contains(id)) sheet[id] = textsOf(m_grid, row);
    const auto code = [&](const QStringList& texts) { return firstOf(m_grid, texts, codeFields); };
    const auto name = [&](const QStringList& texts) { return comparableText(firstOf(m_grid, texts, nameFields)); };
    const auto all = [](const QStringList& texts) { return texts.join(u'\t'); };
    const auto dropBy = [&](const auto& key, bool inAnyStore) {
        const auto store = [&](const QStringList& texts) {
            return u'\n' + texts.value(m_grid.fieldIndex(u"AnbarColCode"));
        };
        QHash<QString, QList<int>> ids;
        for (const auto& [id, texts] : sheet.asKeyValueRange())
            if (const QString text = key(texts); !text.isEmpty()) ids[text + store(texts)] << id;
        m_rows.removeIf([&](const Row& row) {
            // A row with code 10 in store 2 is looked up as "10", a line break and "2". With
            // inAnyStore only "10" and the line break are looked up, which finds sheet rows whose
            // store is empty.
            const auto found = ids.find(key(row.texts) + (inAnyStore ? QStringLiteral("\n") : store(row.texts)));
            if (found == ids.end() || found->isEmpty()) return false;
            // A row of the sheet replaces one row only: with code 10 twice in the window and once
            // in the sheet, the second stays in m_rows.
            m_taken << found->first();
            sheet.remove(found->takeFirst());
            return true;
        });
    };
    // The same store goes first, so that a sheet row without a store is used only where no row
    // with the right one is left. Comparing all texts comes last and also pairs rows that have
    // neither code nor name.
    for (const bool inAnyStore : {false, true}) dropBy(code, inAnyStore);
    for (const bool inAnyStore : {false, true}) dropBy(name, inAnyStore);
    dropBy(all, false);
}

void ReplacedRows::keepBelowSheet() {
    findInSheet();
    QStringList open;
    for (const Row& row : std::as_const(m_rows)) {
        const QString name = firstOf(m_grid, row.texts, nameFields), code = firstOf(m_grid, row.texts, codeFields);
        // Locked rows aren't asked about and stay whatever the answer is.
        if (!row.isLocked) open += !name.isEmpty() ? name : !code.isEmpty() ? code : textOnShow(m_grid, row.texts);
    }
    if (!open.isEmpty() && confirm(dropThem.text().arg(QString::number(open.size()), namesOfRows(open))))
        m_rows.removeIf([](const Row& row) { return !row.isLocked; });
    for (const Row& row : std::as_const(m_rows)) {
        m_grid.AppendRow();
        for (int index = 1; index < m_grid.columnCount(); ++index)
            if (m_grid.column(index).RowTops() == 0) m_grid.setCell(index, m_grid.rowCount() - 1, row.texts[index]);
    }
    if (!m_rows.isEmpty()) m_grid.refresh();
}
