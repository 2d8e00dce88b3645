#include "toolkit/table/PastedList.h"

#include "toolkit/table/FittingText.h"
#include "toolkit/table/GridClipboard.h"
#include "toolkit/table/OtherNames.h"
#include "toolkit/table/PastedColumns.h"
#include "toolkit/table/SelectionProtocol.h"
#include "toolkit/table/UntouchedRow.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/SameWords.h"
#include "toolkit/values/WrittenNumber.h"

#include <QSet>

#include <algorithm>
#include <ranges>

namespace {

// Key of the code in the row where the last pasted list begins, and where its paste has left the cursor. No line begins
// with a tab.
const QString lastList = QStringLiteral("\t");

bool readsAlike(const QString& one, const QString& other) {
    return sqlserver::compareTexts(one.toStdString(), other.toStdString()) == 0;
}

class PastedList {
public:
    PastedList(GridTable& table, SelectionProtocol& protocol, const QString& text, const QStringList& fields,
               OtherNames& others, PastedCodes& codes)
        : m_table(table),
          m_protocol(protocol),
          m_others(others),
          m_codes(codes),
          m_rows(readBlock(text)),
          m_columns(table, m_rows, fields),
          m_hasKnownRows(isKnownText(table.ColumnByCol(m_columns.firstColumn()))) {}

    Pasted write();

private:
    // False when the list can't go on.
    bool writeRow(const QStringList& texts);
    bool writeCell(int col, const QString& text);
    bool compareName(int col, const QString& before, const QString& name);

    QString textAt(int col, int row) const;
    QSet<QString> ownWords() const;
    bool standsAt(int row) const;
    int firstRow() const;
    bool reachRow();
    bool isOfOtherRow(const QStringList& texts) const;
    std::optional<QString> shown(int col);
    bool isBesideOther() const;

    GridTable& m_table;
    SelectionProtocol& m_protocol;
    OtherNames& m_others;
    PastedCodes& m_codes;
    std::vector<QStringList> m_rows;
    PastedColumns m_columns;
    const bool m_hasKnownRows;  // lines belong to given rows
    const std::weak_ptr<const void> m_life = m_table.life();

    int m_row = 0;
    bool m_isNewRow = false, m_fits = true;
    std::vector<std::pair<int, int>> m_figures;  // pasted figures by column and row
};

Pasted PastedList::write() {
    if (!m_columns.areAgreed() || m_life.expired()) return Pasted::All;
    const int first = firstRow();
    m_row = first - 1;
    const bool isWhole = std::ranges::all_of(m_rows, [this](const QStringList& texts) { return writeRow(texts); });
    if (m_life.expired()) return Pasted::All;
    if (!isWhole) return Pasted::NotAllRows;
    m_codes[lastList] = textAt(m_columns.firstColumn(), first);
    m_protocol.select(m_columns.firstColumn(), first);
    return m_life.expired() || (m_fits && !isBesideOther()) ? Pasted::All : Pasted::NotAllCells;
}

bool PastedList::writeRow(const QStringList& texts) {
    const int last = m_row;
    do ++m_row;
    while (m_table.rowState(m_row).Hidden);  // no row is hidden behind the last one
    if (isBlank(texts) && (m_hasKnownRows || m_row == m_table.rowCount() || waitsForTyping(m_table, m_row))) {
        m_row = last;
        return true;
    }
    if (!reachRow()) return false;
    if (isOfOtherRow(texts)) {
        m_fits = false;
        return true;
    }
    m_isNewRow = waitsForTyping(m_table, m_row);
    for (int across = 0; across < texts.size(); ++across) {
        const std::optional<int> col = m_columns.place(across, texts[across], [this](int at) { return shown(at); });
        if (!col) return false;
        const bool isName = across > 0 && isKnownText(m_table.ColumnByCol(*col));
        if (isName && !compareName(*col, texts[across - 1], texts[across])) return false;
        if (!writeCell(*col, texts[across])) return false;
    }
    if (m_life.expired()) return false;
    m_codes[comparableText(texts.front())] = textAt(m_columns.firstColumn(), m_row);
    return true;
}

bool PastedList::writeCell(int col, const QString& text) {
    if (col == 0 && !text.trimmed().isEmpty()) m_fits = false;
    const TZyColumn* column = m_table.ColumnByCol(col);
    if (!column || column->ReadOnly) return true;
    if (!m_protocol.select(col, m_row)) return false;
    column = m_table.ColumnByCol(m_table.currentCol());
    if (!column || !(m_protocol.canTick() || m_protocol.canEdit())) return true;
    std::optional<QString> value = fittingText(*column, text);
    if (value && refusesSign(*column, *value)) value.reset();
    if (!value) m_fits = false;
    if (value == QString() && m_hasKnownRows && column->isNumber()) return true;  // an empty text leaves the figure
    if (value || m_isNewRow) m_protocol.changeCell(value.value_or(QString()));    // a new row loses its preset
    if (value && column->isNumber() && !amountOrZero(*value).isZero()) m_figures.emplace_back(column->index(), m_row);
    return true;
}

// Compares the name beside a pasted code with the name that the code has here, since the code may belong to somebody
// else.
bool PastedList::compareName(int col, const QString& before, const QString& name) {
    const TZyColumn* code = m_table.ColumnByCol(col - 1);
    if (!code || (code->ReadOnly && code->IsNull) || name.trimmed().isEmpty() || !isCode(before)) return true;
    const std::optional<QString> own = shown(col);
    if (!own) return false;
    if (!readsAlike(before.trimmed(), *own) && areOtherNames(*own, name))
        m_others.add(m_table.cell(code->index(), m_row), *own, name);
    return true;
}

QString PastedList::textAt(int col, int row) const {
    return comparableText(m_table.cell(m_table.RealToColumn(col), row));
}

// Codes or names of the list's lines as they would stand here, alone and with each figure of the line, or "" if it has
// none.
QSet<QString> PastedList::ownWords() const {
    QSet<QString> words;
    for (const QStringList& texts : m_rows) {
        const QString first = comparableText(texts.front());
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
bool PastedList::standsAt(int row) const {
    const QSet<QString> words = ownWords();
    // In the last row only the code was typed, and the figures come now. A single line corrects the row of its code.
    const bool isCodeEnough = row == m_table.rowCount() - 1 || m_rows.size() == 1;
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
    for (; row < m_table.rowCount() && covered < m_rows.size(); ++row) {
        if (m_table.rowState(row).Hidden || waitsForTyping(m_table, row)) continue;
        ++covered;
        own += isOwn(col) || isOwn(col + 1);  // the code, or the name beside it
    }
    return 2 * own >= covered;
}

// Row of the list's first line. A list with titles may begin in front of the cursor, and after a paste the cursor
// stands on the first pasted row. Rows with other codes stay there, and the list goes below all rows: it may be the
// bill's next page. A single line takes another row's place only where the user has gone to that row.
int PastedList::firstRow() const {
    const int row = m_table.currentRow(), last = m_table.rowCount() - 1, col = m_columns.firstColumn();
    const TZyColumn* key = m_table.ColumnByCol(col);
    if (m_hasKnownRows || m_rows.empty() || !key || key->isNumber()) return row;
    const auto isTyped = [this](int at) { return m_table.ColumnByCol(at) && !m_table.ColumnByCol(at)->ReadOnly; };
    const bool mayGoOn = m_rows.size() > 1 || textAt(col, row) == m_codes.value(lastList),
               areWholeRows =
                   mayGoOn && m_rows.front().size() > 1 && std::ranges::none_of(std::views::iota(1, col), isTyped);
    if (col >= m_table.currentCol() && !areWholeRows) return row;
    if (m_table.cell(key->index(), row).trimmed().isEmpty() || standsAt(row)) return row;
    return waitsForTyping(m_table, last) ? last : last + 1;
}

// Goes to the next row. If there is none yet, it is opened as Enter opens it.
bool PastedList::reachRow() {
    if (m_row < m_table.rowCount()) return true;
    if (m_table.Readonly) return false;
    if (!m_table.OnEndRow) {
        if (!m_protocol.finishEdit()) return false;
        m_table.AppendRow();
    } else if (m_protocol.select(m_table.VisibleColumn() - 1, m_row - 1)) {
        m_protocol.enter();
    }
    return !m_life.expired() && m_row < m_table.rowCount();
}

// True: the line belongs to another row. A list that was sorted in a spreadsheet would give an item the figures of
// another one.
bool PastedList::isOfOtherRow(const QStringList& texts) const {
    for (int across = 0; across < texts.size(); ++across) {
        const TZyColumn* key = m_table.ColumnByCol(m_columns.likelyPlace(across));
        if (!key || key->isNumber() || (key->IsNull && !key->ReadOnly)) continue;
        if (!key->ReadOnly) return false;  // the pasted key replaces the row's
        const QString known = m_table.cell(key->index(), m_row), pasted = texts[across].trimmed();
        if (!known.trimmed().isEmpty() && !pasted.isEmpty())
            return !readsAlike(fittingText(*key, pasted).value_or(pasted), known);
    }
    return false;
}

// Text of a cell after the code's cell is left, whose script fills it. Nothing: the code's cell can't be left.
std::optional<QString> PastedList::shown(int col) {
    return m_protocol.select(col, m_row) ? std::optional(m_table.cell(m_table.RealToColumn(col), m_row)) : std::nullopt;
}

// True: a pasted figure was cleared by another one, as a line's debit is by its credit.
bool PastedList::isBesideOther() const {
    return std::ranges::any_of(m_figures,
                               [this](const auto& place) { return m_table.cell(place.first, place.second).isEmpty(); });
}

}  // namespace

Pasted pasteList(GridTable& table, SelectionProtocol& protocol, const QString& text, const QStringList& fields,
                 OtherNames& others, PastedCodes& codes) {
    return PastedList(table, protocol, text, fields, others, codes).write();
}
