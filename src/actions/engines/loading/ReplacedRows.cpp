#include "actions/engines/loading/ReplacedRows.h"

#include "actions/engines/messages/Refusals.h"
#include "session/Texts.h"
#include "sheets/GridImport.h"
#include "toolkit/table/GridTable.h"
#include "toolkit/table/UntouchedRow.h"

#include <QHash>

namespace {

constexpr Phrase dropThem{
    u"%1 ردیف این پنجره در فایل نیست: %2\nحذف شود؟ با «خیر» زیر ردیف‌های فایل می‌ماند",
    u"Rows of this window that the sheet lacks (%1): %2\nDelete them? With No they stay, below those of the sheet",
    u"سطور هذه النافذة التي ليست في الملف (%1): %2\nهل تحذف؟ مع «لا» تبقى تحت سطور الملف"};
constexpr QStringView codeFields[] = {u"MaterialCode", u"SubjectCode"}, nameFields[] = {u"MaterialName", u"SubjectName"};

QStringList textsOf(const GridTable& grid, int row) {
    QStringList texts;
    for (int index = 0; index < grid.columnCount(); ++index)
        texts += grid.column(index).RowTops() == 0 ? grid.cell(index, row).trimmed() : QString();
    return texts;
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

// Each row of the sheet stands for one: first for that of its code, then for one of its name. Both may lie in several
// stores; a list that names none means any.
void ReplacedRows::dropFound(QList<Row>& rows) const {
    QList<QStringList> sheet;
    for (const int row : m_grid.dataRows()) sheet += textsOf(m_grid, row);
    const auto code = [&](const QStringList& texts) { return firstOf(m_grid, texts, codeFields); };
    const auto name = [&](const QStringList& texts) { return comparableText(firstOf(m_grid, texts, nameFields)); };
    const auto all = [](const QStringList& texts) { return texts.join(u'\t'); };
    const auto dropBy = [&](const auto& key, bool inAnyStore) {
        const auto store = [&](const QStringList& texts) {
            return u'\n' + texts.value(m_grid.fieldIndex(u"AnbarColCode"));
        };
        QHash<QString, QList<qsizetype>> places;
        for (qsizetype at = 0; at < sheet.size(); ++at)
            if (const QString text = key(sheet[at]); !text.isEmpty()) places[text + store(sheet[at])] << at;
        rows.removeIf([&](const Row& row) {
            const auto found = places.find(key(row.texts) + (inAnyStore ? QStringLiteral("\n") : store(row.texts)));
            if (found == places.end() || found->isEmpty()) return false;
            sheet[found->takeFirst()].clear();
            return true;
        });
    };
    for (const bool inAnyStore : {false, true}) dropBy(code, inAnyStore);
    for (const bool inAnyStore : {false, true}) dropBy(name, inAnyStore);
    dropBy(all, false);
}

void ReplacedRows::keepBelowSheet() const {
    QList<Row> left = m_rows;
    dropFound(left);
    QStringList open;
    for (const Row& row : std::as_const(left)) {
        const QString name = firstOf(m_grid, row.texts, nameFields), code = firstOf(m_grid, row.texts, codeFields);
        if (!row.isLocked) open += !name.isEmpty() ? name : !code.isEmpty() ? code : row.texts.join(u' ').simplified();
    }
    if (!open.isEmpty() && confirm(dropThem.text().arg(QString::number(open.size()), namesOfRows(open))))
        left.removeIf([](const Row& row) { return !row.isLocked; });
    for (const Row& row : std::as_const(left)) {
        m_grid.AppendRow();
        for (int index = 1; index < m_grid.columnCount(); ++index)
            if (m_grid.column(index).RowTops() == 0) m_grid.setCell(index, m_grid.rowCount() - 1, row.texts[index]);
    }
    if (!left.isEmpty()) m_grid.refresh();
}
