#include "toolkit/table/PastedRows.h"

#include "session/Services.h"
#include "session/Texts.h"
#include "toolkit/table/FittingText.h"
#include "toolkit/table/OtherNames.h"
#include "toolkit/table/PastedColumns.h"
#include "toolkit/table/UntouchedRow.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/ShownLines.h"
#include "toolkit/values/Texts.h"
#include "toolkit/values/WrittenNumber.h"

#include <algorithm>
#include <ranges>

namespace {

QStringList figuresOf(const QStringList& texts) {  // those behind the line's name, without zeros
    QStringList figures;
    for (const QString& text : texts.sliced(1))
        if (const Amount figure = amountOrZero(writtenNumber(latinDigits(text)).value_or(QString())); !figure.isZero())
            figures << figure.text();
    return figures;
}

// True: all figures that were typed into the row are among these.
bool hasOnly(const QStringList& figures, const GridTable& table, int row) {
    return std::ranges::all_of(table.screenColumns(), [&](int index) {
        const TZyColumn& column = table.column(index);
        if (index == 0 || !column.isNumber() || column.ReadOnly) return true;
        const Amount typed = amountOrZero(table.cell(index, row));
        return typed.isZero() || figures.contains(typed.text());
    });
}

}  // namespace

PastedRows::PastedRows(GridTable& table, const std::vector<QStringList>& lines, const PastedColumns& columns,
                       const PastedBefore& before, const RowsOfWindow& window)
    : m_table(table),
      m_lines(lines),
      m_columns(columns),
      m_before(before),
      m_areGiven(isKnownText(table.ColumnByCol(columns.firstColumn()))),
      m_start(table.currentRow()),
      m_areSaved(window.areSaved),
      m_asksForNext(window.asksForNext),
      m_isRatherNext(window.isRatherNext) {
    if (lines.empty() || lines.front().size() < 2) return;
    findKeys(window.keys);
    if (!m_keys.empty()) findRows(1, table.rowCount());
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

// Finds the rows above `end` that lines may name. Where several have one name, as two people may, the list must have
// all of them, unless it corrects rows of its own.
void PastedRows::findRows(int first, int end) {
    m_byCode.clear();
    m_byName.clear();
    m_named.clear();
    QHash<QString, int> lines;
    for (const QStringList& texts : m_lines) ++lines[nameOf(texts)];
    for (int row = first; row < end; ++row) {
        if (m_table.rowState(row).Hidden || waitsForTyping(m_table, row)) continue;
        QStringList codes, names;
        for (const Key& key : m_keys) {
            codes << textAt(key.col, row);
            names << (isKnownText(m_table.ColumnByCol(key.col + 1)) ? textAt(key.col + 1, row) : codes.back());
        }
        m_byCode[codes.join(u'\t')] << row;
        if (names != codes) m_byName[names.join(u'\t')] << row;
    }
    if (m_takesPlace) return;
    for (QHash<QString, QList<int>>* rows : {&m_byCode, &m_byName})
        rows->removeIf(
            [&](const auto& found) { return found->size() > 1 && found->size() != lines.value(found.key()); });
}

// Name of a line's row: codes, or names where it has no codes. "": the line has neither.
QString PastedRows::nameOf(const QStringList& texts) const {
    QStringList names;
    for (const Key& key : m_keys) {
        const QString code = bareName(texts.value(key.code));
        names << (code.isEmpty() ? bareName(texts.value(key.name)) : key.code == 0 ? m_before.codeOf(code) : code);
    }
    return names.join(QString()).isEmpty() ? QString() : names.join(u'\t');
}

// Row that the line names; 0: none. In given rows the list's last word counts. Elsewhere a second line for a row is one
// too many, which its window refuses: a count may have found the item in two places.
int PastedRows::named(const QStringList& texts) {
    const QString name = nameOf(texts);
    for (QHash<QString, QList<int>>* rows : {&m_byCode, &m_byName}) {
        const auto found = name.isEmpty() ? rows->end() : rows->find(name);
        if (found == rows->end()) continue;
        while (!found->isEmpty() && m_named.contains(found->front())) found->removeFirst();
        if (found->isEmpty()) continue;
        if (!m_areGiven || found->size() > 1) m_named << found->front();
        return found->front();
    }
    return 0;
}

std::optional<int> PastedRows::next(const QStringList& texts) {
    m_isFound = false;
    if (m_keys.empty() && lacksCode(texts)) return {};
    if (m_keys.empty() && !m_row) m_row = firstRow() - 1;
    if (!m_keys.empty()) {
        if (isBlank(texts)) return {};
        if (const int row = named(texts)) {
            m_isFound = true;
            m_takesPlace = !m_areGiven;
            return row;
        }
        if (m_areGiven) return {};
    }
    if (lacksCode(texts)) return {};
    return m_keys.empty() || m_lines.size() == 1 ? below(texts) : std::optional(rowBelowAll());
}

// True: the line has figures or texts but no code, in a window whose rows need one. It is a sum without a word, a
// second line of titles or a remark.
bool PastedRows::lacksCode(const QStringList& texts) const {
    const TZyColumn* codes = m_table.ColumnByCol(m_columns.firstColumn());
    return codes && !codes->IsNull && !codes->ReadOnly && codes->FieldName.endsWith(u"Code") &&
           texts.front().trimmed().isEmpty() && !isBlank(texts);
}

bool PastedRows::isFoundBy(int col) const {
    return m_isFound && std::ranges::find(m_keys, col, &Key::col) != m_keys.end();
}

bool PastedRows::beginsAnew(const RowsOfWindow& window) {
    const bool isCorrection = std::exchange(m_areSaved, window.areSaved) && !m_areSaved && !m_takesPlace;
    if (!isCorrection || !m_keys.empty() || !m_row || needOwnWords()) return false;
    m_words = ownWords();
    const int first = firstNamed(*m_row);
    if (first == 0) return false;
    m_formerEnd = *m_row;
    m_row = takePlace(first, *m_row) - 1;
    return true;
}

// The list takes the place of its rows, from `first` on and above `end`. If it was sorted in the spreadsheet, each line
// finds its row by its name: one below the other, they would take the rows of others. So it does `byName`, where the
// user has read which rows are corrected. Answers `first`.
int PastedRows::takePlace(int first, int end, bool byName) {
    m_takesPlace = true;
    if (m_lines.size() == 1) return first;
    findOwnRows(first, end);
    bool isSorted = byName;
    for (int above = 0; const QStringList& texts : m_lines) {
        const int row = isBlank(texts) ? 0 : named(texts);
        isSorted = isSorted || (row > 0 && row < above);
        if (row > 0) above = row;
    }
    isSorted ? findRows(first, end) : forgetKeys();
    return first;
}

void PastedRows::findOwnRows(int first, int end) {
    findKeys({m_table.RealToColumn(m_columns.firstColumn())});
    findRows(first, end);
}

void PastedRows::forgetKeys() {
    m_keys.clear();
    m_named.clear();
}

// Row below the last line's. Blank lines between others clear their rows, but add none.
std::optional<int> PastedRows::below(const QStringList& texts) {
    const int last = m_row ? *m_row : firstRow() - 1;
    int row = last + 1;
    while (m_table.rowState(row).Hidden) ++row;  // no row is hidden behind the last one
    m_row = last;
    if (isBlank(texts) && (m_areGiven || row == m_table.rowCount() || waitsForTyping(m_table, row))) return {};
    m_row = row = passMissing(texts, row);
    return isOfOtherRow(texts, row) ? std::nullopt : m_row;
}

// Passes rows whose lines were taken out of the list in the spreadsheet, if the line's own row follows them. Else all
// further lines would stand one row too high, and the last one twice.
int PastedRows::passMissing(const QStringList& texts, int row) {
    if (!m_takesPlace || isBlank(texts)) return row;
    const auto isMissing = [&](int at) { return m_table.rowState(at).Hidden || !isInList(at); };
    if (m_inList < row)
        for (m_inList = row; isFilled(m_inList) && isMissing(m_inList);) ++m_inList;
    if (m_inList == row || !isNamedBy(texts, m_inList)) return row;
    for (; row < m_inList; ++row)
        if (!m_table.rowState(row).Hidden) m_passed << row;
    return row;
}

int PastedRows::rowBelowAll() const {
    const int last = m_table.rowCount() - 1;
    return waitsForTyping(m_table, last) ? last : last + 1;
}

bool PastedRows::replaces(int row) const {
    return m_takesPlace && m_lines.size() > 1 && isFilled(row) && hasFigures(row);
}

bool PastedRows::hasFigures(int row) const {
    return std::ranges::any_of(m_table.screenColumns(), [&](int index) {
        const TZyColumn& column = m_table.column(index);
        return index > 0 && column.isNumber() && !column.ReadOnly && !amountOrZero(m_table.cell(index, row)).isZero();
    });
}

QStringList PastedRows::missing(int lastRow) const {
    QList<int> rows = m_passed;
    if (m_keys.empty()) {
        for (int row = lastRow + 1; row < m_formerEnd; ++row) rows << row;
    } else {
        for (const QList<int>& named : m_byCode) rows << named;
        std::ranges::sort(rows);
    }
    QStringList names;
    for (const int row : rows) {
        if (m_named.contains(row) || !isFilled(row) || m_table.rowState(row).Hidden || !hasFigures(row)) continue;
        const int col = m_keys.empty() ? m_columns.firstColumn() : m_keys.front().col;
        const int named = isKnownText(m_table.ColumnByCol(col + 1)) ? col + 1 : col;
        names << m_table.cell(m_table.RealToColumn(named), row).simplified();
    }
    return names;
}

bool PastedRows::isFilled(int row) const {
    return row < m_table.rowCount() && !waitsForTyping(m_table, row);
}

// Codes or names of the list's lines, as they would stand here.
QSet<QString> PastedRows::ownWords() const {
    QSet<QString> words;
    for (const QStringList& texts : m_lines)
        words << bareName(texts.front()) << m_before.codeOf(bareName(texts.front()));
    return words;
}

// True: the list was corrected in the spreadsheet, and comes again. Half of its lines or more, or half of the rows, are
// as they were. In a paper that isn't saved yet it is enough that each line has a row of its name. The next page of a
// bill may have an item of the first one, but with another quantity.
bool PastedRows::isCorrected(int first, int end) {
    const bool isSingle = m_lines.size() == 1;
    // A single line corrects the row of its code. In the last row only the code was typed, and the figures come now.
    const bool isCodeEnough = isSingle || first == m_table.rowCount() - 1;
    findOwnRows(first, isSingle ? first + 1 : end);
    int lines = 0, found = 0, own = 0;
    for (const QStringList& texts : m_lines) {
        if (isBlank(texts)) continue;
        ++lines;
        const int row = named(texts);
        if (row == 0) continue;
        ++found;
        own += isCodeEnough || hasOnly(figuresOf(texts), m_table, row);
    }
    forgetKeys();
    int rows = 0;
    for (int row = first; row < end; ++row) rows += isFilled(row) && !m_table.rowState(row).Hidden;
    const bool isMostlySame = own > 0 && 2 * own >= std::min(lines, rows);
    return isMostlySame || (found > 0 && found == lines && !m_areSaved && !needOwnWords());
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

bool PastedRows::isNamedBy(const QStringList& texts, int row) const {
    const int col = m_columns.firstColumn();
    const QString name = bareName(texts.front()), own = isFilled(row) ? textAt(col, row) : QString();
    return !own.isEmpty() && (own == m_before.codeOf(name) || textAt(col + 1, row) == name);
}

// True: a line of the list has the row's code or name.
bool PastedRows::isInList(int row) const {
    const int col = m_columns.firstColumn();
    return m_words.contains(textAt(col, row)) || m_words.contains(textAt(col + 1, row));
}

// First of the rows above `end` that the list names. Between it and the last one it names half of the rows or more, and
// they are half of its lines or more: a corrected list may have lines that the former one lacked. 0: there is none.
int PastedRows::firstNamed(int end) const {
    int first = 0, last = 0, named = 0;
    for (int row = 1; row < end; ++row) {
        if (m_table.rowState(row).Hidden || !isFilled(row) || !isInList(row)) continue;
        if (first == 0) first = row;
        last = row;
        ++named;
    }
    return 2 * named >= std::max(last - first + 1, int(m_lines.size())) ? first : 0;
}

// Asks whether the list corrects the saved rows that it names, in a window that doesn't ask for the next paper.
bool PastedRows::correctsSaved(int first, int end) const {
    static constexpr Phrase question{
        u"این‌ها در همین برگه ذخیره شده است:\n%1\nآیا این فهرست همان‌ها را اصلاح می‌کند؟ «خیر» آن را زیر آن‌ها می‌افزاید.",
        u"These are saved in this document already:\n%1\nDoes the list correct them? \"No\" adds it below them.",
        u"هذه محفوظة في هذا المستند من قبل:\n%1\nهل تصححها هذه القائمة؟ «لا» تضيفها تحتها."};
    const int col = m_columns.firstColumn(), named = isKnownText(m_table.ColumnByCol(col + 1)) ? col + 1 : col;
    QStringList names;
    for (int row = first; row < end; ++row)
        if (isFilled(row) && isInList(row)) names << m_table.cell(m_table.RealToColumn(named), row).simplified();
    const QString text = question.text().arg(shownLines(names));
    return m_isRatherNext ? confirm(text) : confirmUsual(text);
}

// True: these rows are the very lines that were pasted last, and they come again.
bool PastedRows::isPastedAgain(int first, int end) {
    if (m_before.rows != std::ssize(m_lines)) return false;
    findOwnRows(first, end);
    const bool isAgain = std::ranges::all_of(m_lines, [&](const QStringList& texts) {
        const int row = named(texts);
        return row > 0 && hasOnly(figuresOf(texts), m_table, row);
    });
    forgetKeys();
    return isAgain;
}

// Row of the list's first line. A list with titles may begin in front of the cursor, and after a paste the cursor
// stands on the first pasted row. Rows with other codes stay there, and the list goes below all rows: it may be the
// bill's next page. A single line takes another row's place only where the user has gone to that row.
int PastedRows::firstRow() {
    const int row = m_start, col = m_columns.firstColumn();
    const TZyColumn* key = m_table.ColumnByCol(col);
    if (m_areGiven || m_lines.empty() || !key || key->isNumber()) return row;
    const auto isTyped = [this](int at) { return m_table.ColumnByCol(at) && !m_table.ColumnByCol(at)->ReadOnly; };
    const bool mayGoOn = m_lines.size() > 1 || textAt(col, row) == m_before.first,
               areWholeRows =
                   mayGoOn && m_lines.front().size() > 1 && std::ranges::none_of(std::views::iota(1, col), isTyped);
    if (col >= m_table.currentCol() && !areWholeRows) return row;
    m_words = ownWords();
    // The cursor may wait below the rows that the list names, or stand in one of them.
    const bool isBelow = m_table.cell(key->index(), row).trimmed().isEmpty(), isOpen = !needOwnWords();
    const int end = isBelow ? row : rowBelowAll(), named = firstNamed(end),
              first = m_lines.size() == 1 || named == 0 || isNamedBy(m_lines.front(), row) ? row : named;
    if (textAt(col, first) == m_before.first) m_formerEnd = first + m_before.rows;
    if (!isBelow && !m_isRatherNext && isCorrected(first, end)) return takePlace(first, end);
    // In the new row that waits below, no window asks whether the next paper begins.
    const bool mayCorrect =
        named > 0 && isOpen && (isBelow ? !m_table.Modify : (m_areSaved || m_isRatherNext) && !m_asksForNext);
    const int last = end - m_before.rows,  // where the list that was pasted last begins, if it stands below all others
        saved = last > 0 && isNamedBy(m_lines.front(), last) ? last : named;
    const bool isAgain = mayCorrect && !m_isRatherNext && isPastedAgain(saved, end);
    if (!mayCorrect || !(isAgain || correctsSaved(saved, end))) return end;
    m_formerEnd = end;
    return takePlace(saved, end, !isAgain);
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
