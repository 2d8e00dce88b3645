/*
 * Narrows a grid to the rows that match a typed text while a full copy of the list waits in
 * memory. The first search copies the grid; each later one first carries the grid's edits,
 * additions and deletions into that copy, then picks rows from it and shows them. Grid rows are
 * traced back to the copy by their running ids, through m_shown and m_firstId, so the changes must
 * be taken before the grid is filled again. An empty text shows all rows left and drops the copy.
 */
#include "forms/list/QuickSearch.h"

#include "actions/engines/rows/KeepRows.h"
#include "catalog/OwnQueries.h"
#include "forms/list/ListRows.h"
#include "sqlserver/Collation.h"
#include "toolkit/table/GridStore.h"
#include "toolkit/table/SelectionProtocol.h"
#include "toolkit/values/Texts.h"
#include "toolkit/values/TypedNumber.h"

#include <map>
#include <numeric>

namespace {

// By the database's rules, so that the box finds what a filter finds. The answer lies in `room`.
QStringView folded(QStringView text, std::u16string& room) {
    // The room only grows, so that one buffer serves many cells. The result holds until the next
    // call with the same room; whoever needs it longer must copy it, as the constructor of Words
    // does.
    if (room.size() < size_t(text.size())) room.resize(size_t(text.size()));
    char16_t* end = room.data();
    for (const QChar letter : text)
        if (const char32_t weight = sqlserver::collationWeight(letter.unicode()))
            *end++ = weight == u'\n' ? u' ' : char16_t(weight);
    return {room.data(), end};
}

// An amount that was typed with separators, with those that amounts have on the screen.
QString asOnScreen(const QString& typed) {
    const QString word = latinDigits(typed), number = readTypedNumber(word, {.isMoney = true}).text;
    // A number that reads back just as it was typed stays ungrouped: "1234" remains "1234", and
    // amounts are then compared without separators.
    return number.isEmpty() || number == word ? word : FormatThousands(number);
}

// The typed words, which must all stand in the same cell of a shown column.
class Words {
public:
    Words(const QString& typed, const GridTable& grid) {
        for (const QString& word : SplitText(typed, u"+")) {
            if (word.isEmpty()) continue;
            const QString amount = asOnScreen(word);
            // One grouped word is enough to have amounts compared in grouped form, and one with a
            // point to have their cents shown.
            m_isGrouped |= amount.contains(numberFormat().thousands);
            m_hasCents |= amount.contains(u'.');
            m_amounts << folded(amount, m_room).toString();
            m_words << folded(word, m_room).toString();
            m_longest = std::max(m_longest, m_words.last().size());
        }
        for (const int index : grid.screenColumns()) {
            if (index <= 0) continue;
            const TZyColumn& column = grid.column(index);
            // The pointer leads into the grid's columns, so these words must not outlive them.
            m_columns.push_back({index, column.ColumnType == EtCurency, column.isCombo() ? &column : nullptr});
        }
    }

    bool isEmpty() const { return m_words.isEmpty(); }

    bool standIn(const GridTable& rows, int row) {
        const auto hit = std::ranges::find_if(m_columns, [&](Searched column) {
            const QString cell = rows.cell(column.index, row);
            // A column with choices is searched by the text that its editor shows for the cell.
            if (column.choices) return standIn(editorText(*column.choices, cell), m_words);
            return column.isAmount ? standInAmount(cell) : standIn(cell, m_words);
        });
        if (hit == m_columns.end()) return false;
        // This changes the order of m_columns, which therefore says nothing about the order on the
        // screen.
        std::iter_swap(m_columns.begin(), hit);  // the next row's hit is likely to be there too
        return true;
    }

private:
    struct Searched {
        int index;
        bool isAmount;
        const TZyColumn* choices;  // a column that may keep codes and show their names
    };

    bool standIn(const QString& text, const QStringList& words) {
        // Folding can't lengthen a text, so a cell shorter than the longest word can't hold it,
        // and needs no folding.
        if (text.size() < m_longest) return false;
        const QStringView cell = folded(text, m_room);
        return std::ranges::all_of(words, [&](const QString& word) { return cell.contains(word); });
    }

    bool standInAmount(
        const QString& stored) {  // amounts may be typed with or without separators, and as they are seen
        const QString text = m_hasCents ? moneyOnScreen(stored) : stored;
        // With a comma as separator, a typed "34,567" finds the stored 1234567, because that is
        // compared as "1,234,567".
        if (m_isGrouped) return standIn(FormatThousands(StripSeparators(text)), m_amounts);
        return text.size() >= m_longest && standIn(StripSeparators(text), m_amounts);
    }

    bool m_isGrouped = false, m_hasCents = false;
    QStringList m_words, m_amounts;
    qsizetype m_longest = 0;
    std::vector<Searched> m_columns;
    std::u16string m_room;
};

// One more letter mostly takes rows away, and then nothing needs to be copied. In `shown` a row that went is 0.
// False: the grid lacks one of the wanted rows, or has them in another order.
bool narrowInPlace(GridTable& grid, const std::vector<int>& wanted, std::vector<int>& shown, int firstId) {
    // An id below the first one wraps round to a huge number, so the single test against the size
    // of `shown` rejects foreign rows on both sides.
    const auto placeOf = [&](int row) { return size_t(grid.rowId(row) - firstId); };
    std::vector<int> staying(shown.size());
    auto next = wanted.begin();
    for (int row = 1; row < grid.rowCount() && next != wanted.end(); ++row)
        if (const size_t place = placeOf(row); place < shown.size() && shown[place] == *next) staying[place] = *next++;
    // Up to here neither the grid nor `shown` has been touched, so the caller can still copy all
    // rows instead.
    if (next != wanted.end()) return false;
    shown = std::move(staying);
    keepRows(grid, [&](int row) { return placeOf(row) < shown.size() && shown[placeOf(row)] != 0; });
    return true;
}

}  // namespace

QuickSearch::Found QuickSearch::narrow(GridTable& grid, const QString& typed, bool listsGoods) {
    Words words(typed, grid);
    // An empty box over an untouched list needs neither a copy nor a new cursor place.
    if (words.isEmpty() && !m_whole) return Found::All;
    // Changes have to be taken before show() replaces the grid's rows, or they would be lost.
    m_whole ? takeChanges(grid) : putAside(grid, listsGoods);

    std::vector<int> rows;
    const auto find = [&](const auto& matches) {
        for (const int row : m_whole->dataRows())
            if (!m_deleted[size_t(row)] && matches(row)) rows.push_back(row);
    };
    // The whole typed text must equal an abbreviation. The table is empty unless the list was put
    // aside as one of goods.
    if (const QStringList codes = m_codesByAbbreviation.values(typed.trimmed()); !codes.isEmpty()) {
        const int code = m_whole->fieldIndex(u"MaterialCode");
        find([&](int row) { return codes.contains(m_whole->cell(code, row)); });
    }
    // An abbreviation whose item isn't in this list leaves `rows` empty, and the text is then
    // searched as words.
    const Found found = words.isEmpty() ? Found::All : rows.empty() ? Found::ByWords : Found::ByAbbreviation;
    if (found == Found::All) find([](int) { return true; });
    if (found == Found::ByWords) find([&](int row) { return words.standIn(*m_whole, row); });
    show(grid, rows);
    // Only after show(), which still reads from the copy.
    if (found == Found::All) forget();
    return found;
}

bool QuickSearch::keepsAside(NeededRows rows) const {
    const QSet<int> shown(m_shown.begin(), m_shown.end());
    // With nothing put aside m_deleted is empty, so the loop doesn't run and the answer is false.
    for (int row = 1; row < int(m_deleted.size()); ++row)
        if (!m_deleted[size_t(row)] && !shown.contains(row) && (rows == NeededRows::All || m_changed.contains(row)))
            return true;
    return false;
}

QStringList QuickSearch::wholeColumn(const GridTable& grid, int index) const {
    // Keyed by the row in the whole list, so the column comes out in that order. Shown rows are
    // taken out and read again from the grid, which brings their edits and leaves out those
    // deleted there.
    std::map<int, QString> texts;
    for (int row = 1; row < int(m_deleted.size()); ++row)
        if (!m_deleted[size_t(row)]) texts[row] = m_whole->cell(index, row);
    for (const int row : m_shown) texts.erase(row);
    for (int row = 1, last = dataRowCount(grid); row <= last; ++row) {
        const int kept = wholeRowOf(grid, row);
        // Rows added since get keys behind all kept ones: with a row count of 6 in the copy, a new
        // row 2 of the grid gets 8.
        texts[kept > 0 ? kept : m_whole->rowCount() + row] = grid.cell(index, row);
    }
    QStringList column;
    for (const auto& [row, text] : texts) column << text.trimmed();
    return column;
}

int QuickSearch::wholeRowOf(const GridTable& grid, int row) const {
    const size_t place = size_t(grid.rowId(row) - m_firstId);
    return place < m_shown.size() ? m_shown[place] : 0;
}

// Also empties the abbreviations, so the next search in a list of goods reads them again.
void QuickSearch::forget() {
    *this = {};
}

void QuickSearch::putAside(const GridTable& grid, bool listsGoods) {
    m_whole = std::make_unique<TRamTable>();
    m_whole->Assign(grid);
    m_count = dataRowCount(grid);
    // One more than the data rows, since row 0 isn't one of them.
    m_whole->setRowCount(m_count + 1);
    m_deleted.assign(size_t(m_count) + 1, false);
    const int tick = grid.nameIndex(u"Selected");
    for (int row = 1; row <= m_count; ++row) {
        // The grid only knows that something was typed, not in which row.
        if (grid.Modify || (tick >= 0 && !grid.cell(tick, row).isEmpty())) m_changed << row;
        m_whole->setRowState(row, grid.rowState(row));
        m_whole->setRowHidden(row, false);  // the grid's filter may have other rules when the row comes back
    }
    if (listsGoods) readAbbreviations();
}

void QuickSearch::readAbbreviations() {
    TZyQuery query =
        companyRecords(QStringLiteral("Select MaterialCode,Mokhafaf,Mokhafaf1,Mokhafaf2,Mokhafaf3,Mokhafaf4,Mokhafaf5,"
                                      "Mokhafaf6 From Material Where MaterialCode<>''"));
    for (; !query.atEnd(); query.next())
        for (int field = 1; field < query.fieldCount(); ++field)
            if (const QString word = query.text(field).trimmed(); !word.isEmpty())
                m_codesByAbbreviation.insert(word, query.text(0).trimmed());
}

void QuickSearch::takeChanges(const GridTable& grid) {
    // Each shown row counts as deleted until the loop below meets it in the grid. The zeros in
    // m_shown mark row 0, which is no data row.
    for (const int row : m_shown) m_deleted[size_t(row)] = true;
    // If 8 of 100 rows were shown and the grid has 7 now, the count becomes 99; with 9 it becomes
    // 101.
    m_count += dataRowCount(grid) - int(std::ranges::count_if(m_shown, [](int row) { return row != 0; }));
    for (int row = 1, last = dataRowCount(grid); row <= last; ++row) {
        int kept = wholeRowOf(grid, row);
        if (kept == 0) {
            // A row that isn't known is appended to the copy, and its texts follow below.
            kept = m_whole->rowCount();
            m_whole->setRowCount(kept + 1);
            m_deleted.emplace_back();
        }
        m_deleted[size_t(kept)] = false;
        // A row that still shares its cells with the copy can't differ from it, which saves
        // comparing them.
        if (sharesCells(grid, row, *m_whole, kept)) continue;
        bool changed = false;
        for (int index = 1; index < grid.columnCount() && !changed; ++index)
            changed = grid.cell(index, row) != m_whole->cell(index, kept);
        if (!changed) continue;
        m_changed << kept;
        copyRow(grid, row, *m_whole, kept);
    }
}

void QuickSearch::show(GridTable& grid, const std::vector<int>& rows) {
    const BulkWrite writing(grid);
    if (rows.empty()) {
        // Down to row 0 and up again, so that the one row left is blank. With m_shown empty, the
        // next search copies the rows anew.
        grid.setRowCount(1);
        grid.setRowCount(2);
        m_shown.clear();
    } else if (!narrowInPlace(grid, rows, m_shown, m_firstId)) {
        grid.copyRows(*m_whole, false);  // the rows share their cells, and get running ids
        m_firstId = grid.rowId(1);
        m_shown.resize(size_t(m_whole->rowCount() - 1));
        // At first each row of the copy is shown, numbered from 1, deleted ones too; the call
        // below then takes out what isn't wanted.
        std::iota(m_shown.begin(), m_shown.end(), 1);
        narrowInPlace(grid, rows, m_shown, m_firstId);
    }
    for (int row = 1; row <= int(rows.size()); ++row) grid.setRowState(row, m_whole->rowState(rows[size_t(row - 1)]));
    grid.placeCursor(1, 1);
}
