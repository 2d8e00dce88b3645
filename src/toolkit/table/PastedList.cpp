#include "toolkit/table/PastedList.h"

#include "session/Services.h"
#include "toolkit/table/FittingText.h"
#include "toolkit/table/GridClipboard.h"
#include "toolkit/table/OtherNames.h"
#include "toolkit/table/PastedColumns.h"
#include "toolkit/table/SelectionProtocol.h"
#include "toolkit/table/UntouchedRow.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/SameWords.h"
#include "toolkit/values/ShownLines.h"
#include "toolkit/values/WrittenNumber.h"

#include <QSet>

#include <algorithm>
#include <ranges>

namespace {

constexpr Phrase tookPlace{u"این فهرست جای %1 سطر را گرفت", u"The list has taken the place of %1 rows",
                           u"حلت القائمة محل %1 من الأسطر"},
    notInList{u"این‌ها در فهرست نیست و همان که بود ماند:",
              u"Not in the list, and still here:", u"ليست في القائمة وبقيت كما هي:"};

bool readsAlike(const QString& one, const QString& other) {
    return sqlserver::compareTexts(one.toStdString(), other.toStdString()) == 0;
}

class PastedList {
public:
    PastedList(GridTable& table, SelectionProtocol& protocol, const QString& text, const QStringList& fields,
               OtherNames& others, PastedBefore& before, const std::function<RowsOfWindow()>& window)
        : m_table(table),
          m_protocol(protocol),
          m_others(others),
          m_before(before),
          m_rows(readBlock(text)),
          m_columns(table, m_rows, fields),
          m_window(window),
          m_places(table, m_rows, m_columns, before, window()) {}

    Pasted write();

private:
    // False when the list can't go on.
    bool writeRows();
    bool writeRow(const QStringList& texts);
    bool writeCell(int col, const QString& text);
    bool compareName(int col, const QString& before, const QString& name);

    void nameLeftOut();
    void tellReplaced() const;
    bool reachRow();
    std::optional<QString> shown(int col);
    bool isBesideOther() const;

    GridTable& m_table;
    SelectionProtocol& m_protocol;
    OtherNames& m_others;
    PastedBefore& m_before;
    std::vector<QStringList> m_rows;
    PastedColumns m_columns;
    const std::function<RowsOfWindow()>& m_window;
    PastedRows m_places;
    const std::weak_ptr<const void> m_life = m_table.life();

    int m_row = 0, m_first = 0, m_replaced = 0;
    bool m_isNewRow = false, m_fits = true;
    std::vector<std::pair<int, int>> m_figures;  // pasted figures by column and row
};

Pasted PastedList::write() {
    if (!m_columns.areAgreed() || m_life.expired()) return Pasted::All;
    nameLeftOut();
    const bool isWhole = writeRows();
    if (m_life.expired()) return Pasted::All;
    if (m_replaced > 0) tellReplaced();
    if (!isWhole) return Pasted::NotAllRows;
    if (m_first > 0) {
        m_before.first = bareName(m_table.cell(m_table.RealToColumn(m_columns.firstColumn()), m_first));
        m_before.rows = m_row - m_first + 1;
        m_protocol.select(m_columns.firstColumn(), m_first);
    }
    return m_life.expired() || (m_fits && !isBesideOther()) ? Pasted::All : Pasted::NotAllCells;
}

bool PastedList::writeRows() {
    for (const QStringList& texts : m_rows) {
        if (!writeRow(texts)) return false;
        if (&texts != &m_rows.front() || !m_places.beginsAnew(m_window())) continue;
        m_table.DelRow(std::exchange(m_first, 0));
        m_figures.clear();
        if (!writeRow(texts)) return false;
    }
    return true;
}

bool PastedList::writeRow(const QStringList& texts) {
    const std::optional<int> row = m_places.next(texts);
    if (!row) {
        m_fits = m_fits && isBlank(texts);
        return true;
    }
    m_row = *row;
    m_replaced += m_places.replaces(m_row);
    if (!reachRow()) return false;
    if (m_first == 0) m_first = m_row;
    m_isNewRow = waitsForTyping(m_table, m_row);
    for (int across = 0; across < texts.size(); ++across) {
        const std::optional<int> col = m_columns.place(across, texts[across], [this](int at) { return shown(at); });
        if (!col) return false;
        const bool isName = across > 0 && isKnownText(m_table.ColumnByCol(*col));
        if (isName && !compareName(*col, texts[across - 1], texts[across])) return false;
        if (!m_places.isFoundBy(*col) && !writeCell(*col, texts[across])) return false;
    }
    if (m_life.expired()) return false;
    const TZyColumn* codes = m_table.ColumnByCol(m_columns.firstColumn());
    if (codes && codes->ColumnType != EtBoolean && !codes->isNumber())  // a refused figure names no row
        m_before.codes[bareName(texts.front())] = bareName(m_table.cell(codes->index(), m_row));
    return true;
}

bool PastedList::writeCell(int col, const QString& text) {
    if (col == 0 && !text.trimmed().isEmpty()) m_fits = false;
    const TZyColumn* column = m_table.ColumnByCol(col);
    if (!column || column->ReadOnly) return true;
    if (!m_protocol.select(col, m_row)) return false;
    column = m_table.ColumnByCol(m_table.currentCol());
    if (!column || !(m_protocol.canTick() || m_protocol.canEdit())) return true;
    // A barcode that has found the row's item before is no other item.
    const QString own = m_table.cell(column->index(), m_row);
    const bool isOwn = col == m_columns.firstColumn() && bareName(own) == m_before.codeOf(bareName(text));
    std::optional<QString> value = fittingText(*column, isOwn ? own : text);
    if (value && refusesSign(*column, *value)) value.reset();
    if (!value) m_fits = false;
    const bool leavesFigure = value == QString() && m_places.areGiven() && column->isNumber();
    if (leavesFigure) return true;
    if (value || m_isNewRow) m_protocol.changeCell(value.value_or(QString()));  // a new row loses its preset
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

// Names the people of the list who aren't the paper's party, since all rows are the party's.
void PastedList::nameLeftOut() {
    const std::optional<QStringList> party = m_window().party;
    if (!party || m_columns.people().size() < 2) return;
    for (const QString& person : m_columns.people())
        if (std::ranges::none_of(*party, [&](const QString& name) { return bareName(name) == bareName(person); }))
            m_others.leaveOut(person);
}

void PastedList::tellReplaced() const {
    const QStringList missing = m_places.missing(m_row);
    ShowAlert(tookPlace.text().arg(m_replaced) +
              (missing.isEmpty() ? QString() : u'\n' + notInList + u'\n' + shownLines(missing)));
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
                 OtherNames& others, PastedBefore& before, const std::function<RowsOfWindow()>& window) {
    return PastedList(table, protocol, text, fields, others, before, window).write();
}
