#include "toolkit/table/PastedRows.h"

#include "session/Services.h"
#include "session/Texts.h"
#include "toolkit/table/OtherNames.h"
#include "toolkit/table/PastedColumns.h"
#include "toolkit/table/PastedFigures.h"
#include "toolkit/table/UntouchedRow.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/ShownLines.h"
#include "toolkit/values/Texts.h"

#include <algorithm>
#include <ranges>

void settleLeftOut(GridTable& table, bool isNextPaper) {
    for (int row = table.rowCount() - 1; row > 0; --row) {
        if (!table.rowState(row).Hidden) continue;
        table.setRowHidden(row, false);
        if (isNextPaper) table.DelRow(row);
    }
}

PastedRows::PastedRows(GridTable& table, const std::vector<QStringList>& lines, const PastedColumns& columns)
    : m_table(table),
      m_lines(lines),
      m_columns(columns),
      m_areGiven(isKnownText(table.ColumnByCol(columns.firstColumn()))),
      m_cursor(table.currentRow()),
      m_isInFreeRow(waitsForTyping(table, table.currentRow())),
      m_wentBelow(m_isInFreeRow && table.Modify),
      m_rows(lines.size()) {}

void PastedRows::plan(const RowsOfWindow& window) {
    const bool mayRepeat = !m_areGiven && window.keys.empty(),
               hasGoneThere = m_lines.size() == 1 && window.hasChosenRow && !m_isInFreeRow;
    m_isAtCursor = !findKeys(window.keys) || (mayRepeat && hasGoneThere);
    if (m_isAtCursor) return;
    const int standing = findRows(window);
    const auto corrects = [&] {
        return isMostOf(standing, window) && (window.isCorrected || (!m_wentBelow && areCorrected(window.isStored)));
    };
    if (mayRepeat && window.repeated.isEmpty() && !corrects()) m_rows.assign(m_lines.size(), 0);
    noteReplaced(window.repeated);
}

// True: more than half of the lines stand in the paper; in a stored one half are enough.
bool PastedRows::isMostOf(int standing, const RowsOfWindow& window) const {
    return 2 * standing + window.isStored > std::ssize(m_lines) - std::ranges::count_if(m_lines, isBlank);
}

bool PastedRows::areCorrected(bool isStored) const {
    static constexpr Phrase question{
        u"این‌ها هم‌اکنون در همین برگه است:\n%1\nآیا این فهرست همان‌ها را اصلاح می‌کند؟ «خیر» آن را زیر آن‌ها می‌افزاید.",
        u"These stand in this document already:\n%1\nDoes the list correct them? \"No\" adds it below them.",
        u"هذه موجودة في هذا المستند من قبل:\n%1\nهل تصححها هذه القائمة؟ «لا» تضيفها تحتها."};
    QStringList names;
    for (const int row : m_rows)
        if (row > 0) names << nameOfRow(row);
    const QString text = question.text().arg(shownLines(names));
    return isStored ? confirm(text) : confirmUsual(text);
}

// True: the lines name rows by their codes or names. Lists of figures don't, nor does a single column of codes.
bool PastedRows::findKeys(const std::vector<int>& columns) {
    m_keys.clear();
    std::vector<int> cols;
    for (const int index : columns) cols.push_back(m_table.realCol(index));
    if (cols.empty()) cols = {m_areGiven ? 1 : m_columns.firstColumn()};
    const int width = m_lines.empty() ? 0 : int(m_lines.front().size());
    for (const int col : cols) {
        const TZyColumn* column = m_table.ColumnByCol(col);
        int across = 0;  // the name may stand for the code
        while (across < width && m_columns.likelyPlace(across) < col) ++across;
        if (!column || column->isNumber() || across == width || m_columns.likelyPlace(across) > columnOfNames(col))
            return false;
        m_keys.push_back({col, across});
    }
    const auto isTyped = [this](int col) { return !m_table.ColumnByCol(col)->ReadOnly; };
    return width > 1 &&
           std::ranges::none_of(std::views::iota(1, std::min(cols.front(), m_columns.firstColumn())), isTyped);
}

// The column beside the codes, if it has their names, else the codes themselves.
int PastedRows::columnOfNames(int codes) const {
    return isKnownText(m_table.ColumnByCol(codes + 1)) ? codes + 1 : codes;
}

QString PastedRows::textAt(int col, int row) const {
    return bareName(m_table.cell(m_table.RealToColumn(col), row));
}

QString PastedRows::nameOfLine(const QStringList& texts) const {
    QStringList names;
    for (const Key& key : m_keys) {
        const QString text = bareName(texts.value(key.across));
        names << m_codes.value(text, text);
    }
    return names.join(u'\t');
}

// Finds the rows that the lines name, and answers how many of them have the same notes. Of several rows with one name
// the last ones are taken. Given rows that share a name are taken only if the list has all of them: they are people.
int PastedRows::findRows(const RowsOfWindow& window) {
    QStringList texts;
    for (const QStringList& line : m_lines)
        for (const Key& key : m_keys) texts << line.value(key.across);
    m_codes = window.inBooks(m_table.ColumnByCol(m_keys.front().col), texts);
    QHash<QString, QList<int>> rows;
    QHash<QString, qsizetype> lines;
    for (const int row : m_table.dataRows()) {
        if (m_table.rowState(row).Hidden || waitsForTyping(m_table, row)) continue;
        QStringList codes, names;
        for (const Key& key : m_keys) {
            codes << textAt(key.col, row);
            names << textAt(columnOfNames(key.col), row);
        }
        rows[codes.join(u'\t')] << row;
        if (codes != names) rows[names.join(u'\t')] << row;
    }
    for (const char* nameless : {"", "\t"}) rows.remove(nameless);  // such rows are no line's
    for (const QStringList& line : m_lines) ++lines[nameOfLine(line)];
    m_rows.assign(m_lines.size(), 0);
    QSet<int> taken;
    int same = 0;
    for (const bool needsNotes : {true, false})
        for (size_t line = 0; line < m_lines.size(); ++line) {
            const QString name = nameOfLine(m_lines[line]);
            const QList<int> all = m_rows[line] > 0 ? QList<int>() : rows.value(name),
                             named = all.last(std::min(all.size(), lines[name]));
            const bool isRepeated = m_areGiven && all.size() == 1;
            if (m_areGiven && named != all) continue;
            const auto fits = [&](int row) {
                return (isRepeated || !taken.contains(row)) && !(needsNotes && !hasSameNotes(m_lines[line], row));
            };
            const auto row = std::ranges::find_if(named, fits);
            if (row == named.end()) continue;
            m_rows[line] = *row;
            taken << *row;
            same += needsNotes;
        }
    return same;
}

// True: each note that was typed into the row stands in the line, or the line has no words but those of the row.
bool PastedRows::hasSameNotes(const QStringList& texts, int row) const {
    QSet<QString> line, notes, all;
    for (const QString& text : texts)
        if (!isFigure(text)) line << bareName(text);
    for (const int index : m_table.screenColumns() | std::views::drop(1)) {
        const TZyColumn& column = m_table.column(index);
        const QString text = bareName(m_table.cell(index, row));
        all << text;
        if (column.ColumnType == EtText && !column.ReadOnly && !isFigure(text)) notes << text;
    }
    all << QString();
    notes.remove(QString());
    return line.contains(notes) || all.contains(line);
}

std::optional<int> PastedRows::rowFor(size_t line) {
    const QStringList& texts = m_lines[line];
    if (m_isAtCursor) return rowFromCursor(texts);
    if (m_rows[line] > 0) return m_rows[line];
    return m_areGiven || isBlank(texts) || lacksCode(texts) ? std::nullopt : std::optional(rowBelowAll());
}

// Blank lines between others clear their rows, but add none.
std::optional<int> PastedRows::rowFromCursor(const QStringList& texts) {
    while (m_table.rowState(m_cursor).Hidden) ++m_cursor;  // no row is hidden behind the last one
    const bool isNew = m_cursor == m_table.rowCount() || waitsForTyping(m_table, m_cursor);
    return isNew && isBlank(texts) ? std::nullopt : std::optional(m_cursor++);
}

bool PastedRows::isFoundBy(size_t line, int col) const {
    return m_rows[line] > 0 && std::ranges::find(m_keys, col, &Key::col) != m_keys.end();
}

// True: the line has figures or texts but no code, in a window whose rows need one. It is a sum without a word, a
// second line of titles or a remark.
bool PastedRows::lacksCode(const QStringList& texts) const {
    const TZyColumn& codes = *m_table.ColumnByCol(m_columns.firstColumn());
    return !codes.IsNull && texts.front().trimmed().isEmpty();
}

int PastedRows::rowBelowAll() const {
    const int last = m_table.rowCount() - 1;
    return waitsForTyping(m_table, last) || isUntouched(m_table, last) ? last : last + 1;
}

bool PastedRows::hasFigures(int row) const {
    return std::ranges::any_of(m_table.screenColumns() | std::views::drop(1), [&](int index) {
        const TZyColumn& column = m_table.column(index);
        return column.isNumber() && !amountOrZero(m_table.cell(index, row)).isZero();
    });
}

QString PastedRows::nameOfRow(int row) const {
    return m_table.cell(m_table.RealToColumn(columnOfNames(m_keys.front().col)), row).simplified();
}

// Counts the rows whose figures a list takes the place of, and notes those with figures that it lacks. It takes the
// place of all rows that are only repeated from an older paper: lines for them go below, and whoever writes the list
// takes them away. They are hidden first, so that no total counts them.
void PastedRows::noteReplaced(const QSet<int>& repeated) {
    const QSet<int> listed(m_rows.begin(), m_rows.end());
    m_replaced = 0;
    m_missing.clear();
    if (m_areGiven || m_lines.size() == 1) return;
    for (const int row : m_table.dataRows()) {
        const int id = m_table.rowId(row);
        const bool isRepeated = repeated.contains(id), isListed = listed.contains(row);
        if (m_table.rowState(row).Hidden || !(isRepeated || hasFigures(row))) continue;
        m_replaced += isRepeated || isListed;
        if (!isListed) m_missing << id;
    }
    m_repeated = repeated;
    for (int& row : m_rows)
        if (repeated.contains(m_table.rowId(row))) row = 0;
    for (const int row : m_table.dataRows())
        if (repeated.contains(m_table.rowId(row))) m_table.setRowHidden(row, true);
}
