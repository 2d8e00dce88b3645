#include "toolkit/table/PastedRows.h"

#include "toolkit/table/FittingText.h"
#include "toolkit/table/OtherNames.h"
#include "toolkit/table/PastedColumns.h"
#include "toolkit/table/UntouchedRow.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/WrittenNumber.h"

#include <algorithm>
#include <ranges>

PastedRows::PastedRows(GridTable& table, const std::vector<QStringList>& lines, const PastedColumns& columns,
                       const PastedCodes& codes, const RowsOfWindow& window)
    : m_table(table),
      m_lines(lines),
      m_columns(columns),
      m_codes(codes),
      m_areGiven(isKnownText(table.ColumnByCol(columns.firstColumn()))),
      m_start(table.currentRow()),
      m_areSaved(window.areSaved) {
    if (lines.empty() || lines.front().size() < 2) return;
    findKeys(window.keys);
    if (!m_keys.empty()) findRows();
}

QString PastedRows::textAt(int col, int row) const {
    return bareName(m_table.cell(m_table.RealToColumn(col), row));
}

void PastedRows::findKeys(const std::vector<int>& columns) {
    const auto placeOf = [&](int col) {
        for (int across = 0; across < int(m_lines.front().size()); ++across)
            if (m_columns.likelyPlace(across) == col) return across;
        return -1;
    };
    std::vector<int> cols;
    for (const int index : columns) cols.push_back(m_table.realCol(index));
    if (cols.empty() && m_areGiven && isKnownText(m_table.ColumnByCol(1))) cols = {1};
    for (const int col : cols) {
        const bool hasName = isKnownText(m_table.ColumnByCol(col + 1));
        m_keys.push_back({col, placeOf(col), hasName ? placeOf(col + 1) : -1});
        if (col == 0 || (m_keys.back().code < 0 && m_keys.back().name < 0)) return m_keys.clear();
    }
}

// Finds the rows that lines may name. Where several have one name, as two people may, the list must have all of them.
void PastedRows::findRows() {
    QHash<QString, int> lines;
    for (const QStringList& texts : m_lines) ++lines[nameOf(texts)];
    for (const int row : m_table.dataRows()) {
        if (m_table.rowState(row).Hidden || waitsForTyping(m_table, row)) continue;
        QStringList codes, names;
        for (const Key& key : m_keys) {
            codes << textAt(key.col, row);
            names << (isKnownText(m_table.ColumnByCol(key.col + 1)) ? textAt(key.col + 1, row) : codes.back());
        }
        m_byCode[codes.join(u'\t')] << row;
        if (names != codes) m_byName[names.join(u'\t')] << row;
    }
    for (QHash<QString, QList<int>>* rows : {&m_byCode, &m_byName})
        rows->removeIf(
            [&](const auto& found) { return found->size() > 1 && found->size() != lines.value(found.key()); });
}

// Name of a line's row: codes, or names where it has no codes. "": the line has neither.
QString PastedRows::nameOf(const QStringList& texts) const {
    QStringList names;
    for (const Key& key : m_keys) {
        const QString code = bareName(texts.value(key.code));
        names << (code.isEmpty() ? bareName(texts.value(key.name)) : key.code == 0 ? m_codes.value(code, code) : code);
    }
    return names.join(QString()).isEmpty() ? QString() : names.join(u'\t');
}

// Row that the line names; 0: none. In given rows the list's last word counts. Elsewhere a second line for a row is one
// too many, which its window refuses: a count may have found the item in two places.
int PastedRows::named(const QStringList& texts) {
    const QString name = nameOf(texts);
    for (QHash<QString, QList<int>>* rows : {&m_byCode, &m_byName}) {
        const auto found = name.isEmpty() ? rows->end() : rows->find(name);
        if (found == rows->end() || found->isEmpty()) continue;
        return m_areGiven && found->size() == 1 ? found->front() : found->takeFirst();
    }
    return 0;
}

std::optional<int> PastedRows::next(const QStringList& texts) {
    m_isFound = false;
    if (m_keys.empty()) return below(texts);
    if (isBlank(texts)) return {};
    if (const int row = named(texts)) {
        m_isFound = true;
        m_takesPlace = !m_areGiven;
        return row;
    }
    if (m_areGiven) return {};
    return m_lines.size() == 1 ? below(texts) : std::optional(rowBelowAll());
}

bool PastedRows::isFoundBy(int col) const {
    return m_isFound && std::ranges::find(m_keys, col, &Key::col) != m_keys.end();
}

bool PastedRows::beginsAnew(const RowsOfWindow& window) {
    const bool isCorrection = std::exchange(m_areSaved, window.areSaved) && !m_areSaved && !m_takesPlace;
    if (!isCorrection || !m_keys.empty() || !m_row || *m_row <= m_start) return false;
    const int last = *std::exchange(m_row, {});
    if (firstRow() == m_start) return true;
    m_row = last;
    return false;
}

// Row below the last line's. Blank lines between others clear their rows, but add none.
std::optional<int> PastedRows::below(const QStringList& texts) {
    const int last = m_row ? *m_row : firstRow() - 1;
    int row = last + 1;
    while (m_table.rowState(row).Hidden) ++row;  // no row is hidden behind the last one
    m_row = last;
    if (isBlank(texts) && (m_areGiven || row == m_table.rowCount() || waitsForTyping(m_table, row))) return {};
    m_row = row;
    return isOfOtherRow(texts, row) ? std::nullopt : m_row;
}

int PastedRows::rowBelowAll() const {
    const int last = m_table.rowCount() - 1;
    return waitsForTyping(m_table, last) ? last : last + 1;
}

bool PastedRows::replaces(int row) const {
    return m_takesPlace && m_lines.size() > 1 && isFilled(row);
}

bool PastedRows::isFilled(int row) const {
    return row < m_table.rowCount() && !waitsForTyping(m_table, row);
}

// Codes or names of the list's lines as they would stand here, alone and with each figure of the line, or "" if it has
// none.
QSet<QString> PastedRows::ownWords() const {
    QSet<QString> words;
    for (const QStringList& texts : m_lines) {
        const QString first = bareName(texts.front());
        QStringList figures;
        for (const QString& text : texts.sliced(1))
            if (const Amount figure = amountOrZero(writtenNumber(latinDigits(text)).value_or(QString()));
                !figure.isZero())
                figures << figure.text();
        if (figures.isEmpty()) figures << QString();
        for (const QString& key : {first, m_codes.value(first, first)}) {
            words << key;
            for (const QString& figure : figures) words << key + u'\t' + figure;
        }
    }
    return words;
}

// True: half of the rows that the list would go over, or more, are its own lines. It was corrected in the spreadsheet,
// and comes again. The next page of a bank's list names the same accounts, but with other amounts.
bool PastedRows::hasOwnLines(int row) const {
    const QSet<QString> words = ownWords();
    // In the last row only the code was typed, and the figures come now. A single line corrects the row of its code.
    const bool isCodeEnough = row == m_table.rowCount() - 1 || m_lines.size() == 1;
    const auto isOwn = [&](int col) {
        const QString key = textAt(col, row);
        if (!words.contains(key)) return false;
        if (words.contains(key + u'\t') || isCodeEnough) return true;
        return std::ranges::any_of(m_table.screenColumns() | std::views::drop(1), [&](int index) {
            return m_table.column(index).isNumber() && !m_table.column(index).ReadOnly &&
                   words.contains(key + u'\t' + amountOrZero(m_table.cell(index, row)).text());
        });
    };
    const int col = m_columns.firstColumn();
    size_t covered = 0, own = 0;
    for (; row < m_table.rowCount() && covered < m_lines.size(); ++row) {
        if (m_table.rowState(row).Hidden || waitsForTyping(m_table, row)) continue;
        ++covered;
        own += isOwn(col) || isOwn(col + 1);  // the code, or the name beside it
    }
    return 2 * own >= covered;
}

// True: each row needs a text or a day of its own, as in vouchers. There the next list may name the same accounts.
bool PastedRows::needOwnWords() const {
    return std::ranges::any_of(m_table.screenColumns() | std::views::drop(1), [&](int index) {
        const TZyColumn& column = m_table.column(index);
        const bool isWord = column.isDate() || (column.ColumnType == EtText && !column.FieldName.endsWith(u"Code"));
        return isWord && !column.IsNull && !column.ReadOnly && column.RealCol() != m_columns.firstColumn() &&
               column.Default.isEmpty();
    });
}

// True: the rows from this one on have the names of the list's lines, one by one.
bool PastedRows::areNamed(int row) const {
    const int col = m_columns.firstColumn();
    return std::ranges::all_of(m_lines, [&](const QStringList& texts) {
        if (isBlank(texts)) return true;
        while (m_table.rowState(row).Hidden) ++row;
        const QString name = bareName(texts.front()), code = m_codes.value(name, name);
        const QString own = isFilled(row) ? textAt(col, row) : QString();
        const bool isNamed = !own.isEmpty() && (own == code || textAt(col + 1, row) == name);
        ++row;
        return isNamed;
    });
}

// Row of the list's first line. A list with titles may begin in front of the cursor, and after a paste the cursor
// stands on the first pasted row. Rows with other codes stay there, and the list goes below all rows: it may be the
// bill's next page. A single line takes another row's place only where the user has gone to that row.
int PastedRows::firstRow() {
    const int row = m_start, col = m_columns.firstColumn();
    const TZyColumn* key = m_table.ColumnByCol(col);
    if (m_areGiven || m_lines.empty() || !key || key->isNumber()) return row;
    const auto isTyped = [this](int at) { return m_table.ColumnByCol(at) && !m_table.ColumnByCol(at)->ReadOnly; };
    const bool mayGoOn = m_lines.size() > 1 || textAt(col, row) == m_codes.value(lastPasted),
               areWholeRows =
                   mayGoOn && m_lines.front().size() > 1 && std::ranges::none_of(std::views::iota(1, col), isTyped);
    if (col >= m_table.currentCol() && !areWholeRows) return row;
    if (m_table.cell(key->index(), row).trimmed().isEmpty()) return row;
    m_takesPlace = hasOwnLines(row) || (!m_areSaved && !needOwnWords() && areNamed(row));
    return m_takesPlace ? row : rowBelowAll();
}

// True: the line belongs to another row. A list that was sorted in a spreadsheet would give an item the figures of
// another one.
bool PastedRows::isOfOtherRow(const QStringList& texts, int row) const {
    for (int across = 0; across < texts.size(); ++across) {
        const TZyColumn* key = m_table.ColumnByCol(m_columns.likelyPlace(across));
        if (!key || key->isNumber() || (key->IsNull && !key->ReadOnly)) continue;
        if (!key->ReadOnly) return false;  // the pasted key replaces the row's
        const QString known = bareName(m_table.cell(key->index(), row)), pasted = texts[across].trimmed();
        if (!known.isEmpty() && !pasted.isEmpty()) return bareName(fittingText(*key, pasted).value_or(pasted)) != known;
    }
    return false;
}
