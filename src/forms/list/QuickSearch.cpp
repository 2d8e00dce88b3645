#include "forms/list/QuickSearch.h"

#include "actions/engines/KeepRows.h"
#include "catalog/DmHesab.h"
#include "forms/list/ListRows.h"
#include "sqlserver/Collation.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr QChar cellEnd = u'\n';

// By the database's rules, so that the box finds what a filter finds.
void appendFolded(QString& folded, const QString& text) {
    for (const QChar letter : text)
        if (const char32_t weight = sqlserver::collationWeight(letter.unicode()))
            folded += weight == cellEnd.unicode() ? QChar(u' ') : QChar(char16_t(weight));
}

QString foldedRow(const GridTable& grid, int row) {
    QString folded;
    for (const int index : grid.screenColumns()) {
        if (index == 0) continue;
        const bool isAmount = grid.column(index).ColumnType == EtCurency;  // may be typed with or without separators
        const QString text = isAmount ? StripSeparators(grid.cell(index, row)) : grid.cell(index, row);
        appendFolded(folded, text);
        folded += cellEnd;
        if (!isAmount || text.size() <= 3) continue;
        appendFolded(folded, FormatThousands(text));
        folded += cellEnd;
    }
    return folded;
}

QStringList foldedWords(const QString& typed) {
    QStringList words;
    for (const QString& word : SplitText(typed, u"+")) appendFolded(words.emplace_back(), word);
    words.removeAll(QString());
    return words;
}

bool oneCellHoldsAll(QStringView cells, const QStringList& words) {
    for (qsizetype at = cells.indexOf(words[0]); at >= 0; at = cells.indexOf(words[0], at)) {
        if (words.size() == 1) return true;
        const qsizetype start = cells.left(at).lastIndexOf(cellEnd) + 1;
        at = cells.indexOf(cellEnd, at);
        const QStringView cell = cells.mid(start, at - start);
        if (std::ranges::all_of(words, [&](const QString& word) { return cell.contains(word); })) return true;
    }
    return false;
}

// One more letter mostly takes rows away, and then nothing needs to be copied. In `shown` a row that went is 0.
// False: the grid lacks one of the wanted rows, or has them in another order.
bool narrowInPlace(GridTable& grid, const std::vector<int>& wanted, std::vector<int>& shown, int firstId) {
    const auto placeOf = [&](int row) { return size_t(grid.rowId(row) - firstId); };
    std::vector<int> staying(shown.size());
    auto next = wanted.begin();
    for (int row = 1; row < grid.rowCount() && next != wanted.end(); ++row)
        if (const size_t place = placeOf(row); place < shown.size() && shown[place] == *next) staying[place] = *next++;
    if (wanted.empty() || next != wanted.end()) return false;
    shown = std::move(staying);
    keepRows(grid, [&](int row) { return placeOf(row) < shown.size() && shown[placeOf(row)] != 0; });
    return true;
}

}  // namespace

QuickSearch::Found QuickSearch::narrow(GridTable& grid, const QString& typed, bool listsGoods) {
    const QStringList words = foldedWords(typed);
    if (words.isEmpty() && !m_whole) return Found::All;
    m_whole ? takeChanges(grid) : putAside(grid, listsGoods);

    std::vector<int> rows;
    const auto find = [&](const auto& matches) {
        for (int row = 1; row < m_whole->rowCount(); ++row)
            if (!m_deleted[size_t(row)] && matches(row)) rows.push_back(row);
    };
    if (const QStringList codes = m_codesByAbbreviation.values(typed.trimmed()); !codes.isEmpty()) {
        const int code = m_whole->fieldIndex(u"MaterialCode");
        find([&](int row) { return codes.contains(m_whole->cell(code, row)); });
    }
    const Found found = words.isEmpty() ? Found::All : rows.empty() ? Found::ByWords : Found::ByAbbreviation;
    if (found == Found::All) find([](int) { return true; });
    if (found == Found::ByWords) find([&](int row) { return oneCellHoldsAll(m_texts[size_t(row)], words); });
    show(grid, rows);
    if (found == Found::All) forget();
    return found;
}

bool QuickSearch::keepsAside(NeededRows rows) const {
    const QSet<int> shown(m_shown.begin(), m_shown.end());
    for (int row = 1; row < int(m_deleted.size()); ++row)
        if (!m_deleted[size_t(row)] && !shown.contains(row) && (rows == NeededRows::All || m_changed.contains(row)))
            return true;
    return false;
}

void QuickSearch::forget() {
    *this = {};
}

void QuickSearch::putAside(const GridTable& grid, bool listsGoods) {
    m_whole = std::make_unique<TRamTable>();
    m_whole->Assign(grid);
    m_count = dataRows(grid);
    m_whole->setRowCount(m_count + 1);
    m_deleted.assign(size_t(m_count) + 1, false);
    m_texts.resize(size_t(m_count) + 1);
    for (int row = 1; row <= m_count; ++row) {
        m_whole->setRowState(row, grid.rowState(row));
        m_whole->setRowHidden(row, false);  // the grid's filter may have other rules when the row comes back
        m_texts[size_t(row)] = foldedRow(grid, row);
    }
    if (listsGoods) readAbbreviations();
}

void QuickSearch::readAbbreviations() {
    TZyQuery query(&DmHesab().connection());
    query.ExecSQL(
        QStringLiteral("Select MaterialCode,Mokhafaf,Mokhafaf1,Mokhafaf2,Mokhafaf3,Mokhafaf4,Mokhafaf5,"
                       "Mokhafaf6 From Material Where MaterialCode<>''"));
    for (; !query.atEnd(); query.next())
        for (int field = 1; field < query.fieldCount(); ++field)
            if (const QString word = query.text(field).trimmed(); !word.isEmpty())
                m_codesByAbbreviation.insert(word, query.text(0).trimmed());
}

void QuickSearch::takeChanges(const GridTable& grid) {
    for (const int row : m_shown) m_deleted[size_t(row)] = true;
    m_count += dataRows(grid) - int(std::ranges::count_if(m_shown, [](int row) { return row != 0; }));
    for (int row = 1, last = dataRows(grid); row <= last; ++row) {
        const size_t place = size_t(grid.rowId(row) - m_firstId);
        const int kept = place < m_shown.size() ? m_shown[place] : m_whole->rowCount();
        if (kept == m_whole->rowCount()) {  // a script added it
            m_whole->setRowCount(kept + 1);
            m_deleted.emplace_back();
            m_texts.emplace_back();
        }
        m_deleted[size_t(kept)] = false;
        bool changed = false;
        for (int index = 1; index < grid.columnCount() && !changed; ++index)
            changed = grid.cell(index, row) != m_whole->cell(index, kept);
        if (!changed) continue;
        m_changed << kept;
        copyRow(grid, row, *m_whole, kept);
        m_texts[size_t(kept)] = foldedRow(grid, row);
    }
}

void QuickSearch::show(GridTable& grid, const std::vector<int>& rows) {
    const BulkWrite writing(grid);
    if (!narrowInPlace(grid, rows, m_shown, m_firstId)) {
        grid.setRowCount(1);
        grid.setRowCount(std::max(2, int(rows.size()) + 1));  // new rows get running ids
        m_firstId = grid.rowId(1);
        m_shown = rows;
        for (int row = 1; row <= int(rows.size()); ++row) copyRow(*m_whole, rows[size_t(row - 1)], grid, row);
    }
    for (int row = 1; row <= int(rows.size()); ++row) grid.setRowState(row, m_whole->rowState(rows[size_t(row - 1)]));
    grid.placeCursor(1, 1);
}
