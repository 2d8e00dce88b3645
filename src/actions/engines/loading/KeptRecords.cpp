#include "actions/engines/loading/KeptRecords.h"

#include "actions/engines/rows/EditMark.h"
#include "session/Services.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

#include <QHash>

namespace {

constexpr int mostNamed = 10;
constexpr Phrase leftOut{
    u"این پنجره ردیف تازه نمی‌گیرد. این‌ها در آن نبود و وارد نشد:",
    u"This window takes no new rows. These weren't in it and were left out:",
    u"هذه النافذة لا تقبل سطورا جديدة. لم تكن هذه فيها ولم تستورد:"};

}  // namespace

KeptRecords::KeptRecords(GridTable& grid) : m_grid(grid) {
    Columns all, fixed;
    for (int index = 1; index < grid.columnCount(); ++index) {
        const TZyColumn& column = grid.column(index);
        if (column.FieldKind != fkData || column.FieldName.isEmpty()) continue;
        if (!column.Visible()) {
            if (column.Title.trimmed().isEmpty()) m_kept += index;
            continue;
        }
        // What he can't type a sheet can't change either, and some programs write its letters in another way.
        if (column.ReadOnly && !column.isNumber()) m_kept += index;
        const bool isName = !column.IsNull && !column.isNumber();
        all += index;
        if (isName) m_names += index;
        if (isName || column.ReadOnly) fixed += index;
        m_namesAreFixed = m_namesAreFixed || (isName && column.ReadOnly);
    }
    m_tellTale = {all, fixed, m_names};
    for (const int row : grid.dataRows()) {
        if (grid.IsEmptyRow(row)) continue;
        Record record;
        for (const Columns& columns : m_tellTale) record.keys += keyOf(columns, row);
        for (const int index : m_kept) record.kept += grid.cell(index, row);
        m_records += record;
    }
}

// Sheets write some Persian letters in another way, and numbers without separators.
QString KeptRecords::keyOf(const Columns& columns, int row) const {
    QStringList texts;
    for (const int index : columns) {
        const QString text = m_grid.cell(index, row).trimmed();
        texts += m_grid.column(index).isNumber() ? amountOrZero(text).text()
                                                 : persianLetters(text).replace(u'ی', u'ي').simplified();
    }
    return texts.join(QChar(0x1F));
}

void KeptRecords::giveBack() const {
    if (m_kept.isEmpty() || m_records.isEmpty()) return;
    QList<int> waiting;
    for (const int row : m_grid.dataRows())
        if (!m_grid.IsEmptyRow(row)) waiting += row;
    QList<bool> isTaken(m_records.size(), false);
    for (qsizetype how = 0; how < m_tellTale.size(); ++how) {
        QHash<QString, QList<qsizetype>> free;
        for (qsizetype record = 0; record < m_records.size(); ++record)
            if (!isTaken[record]) free[m_records[record].keys[how]] += record;
        waiting.removeIf([&](int row) {
            QList<qsizetype>& records = free[keyOf(m_tellTale[how], row)];
            if (records.isEmpty()) return false;
            const qsizetype record = records.takeFirst();
            isTaken[record] = true;
            for (qsizetype at = 0; at < m_kept.size(); ++at)
                m_grid.setCell(m_kept[at], row, m_records[record].kept[at]);
            if (how > 0) markEdited(m_grid, row);
            return true;
        });
    }
    for (const int row : waiting) markEdited(m_grid, row);
    if (m_namesAreFixed && !waiting.isEmpty()) leaveOut(waiting);
}

void KeptRecords::leaveOut(QList<int> rows) const {
    QStringList names;
    for (const int row : rows.first(std::min<qsizetype>(rows.size(), mostNamed))) {
        QStringList texts;
        for (const int index : m_names) texts += m_grid.cell(index, row).trimmed();
        names += texts.join(u' ');
    }
    if (rows.size() > mostNamed) names += QStringLiteral("…");
    while (!rows.isEmpty()) m_grid.DelRow(rows.takeLast());
    ShowInfoBox(leftOut + u'\n' + names.join(u'\n'));
}
