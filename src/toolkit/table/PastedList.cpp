#include "toolkit/table/PastedList.h"

#include "session/Services.h"
#include "toolkit/table/FittingText.h"
#include "toolkit/table/GridClipboard.h"
#include "toolkit/table/OtherNames.h"
#include "toolkit/table/PastedColumns.h"
#include "toolkit/table/PastedFigures.h"
#include "toolkit/table/SelectionProtocol.h"
#include "toolkit/table/UntouchedRow.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/SameWords.h"
#include "toolkit/values/ShownLines.h"
#include "toolkit/values/WrittenNumber.h"

#include <QSet>

#include <algorithm>
#include <cmath>
#include <map>
#include <ranges>

namespace {

constexpr Phrase tookPlace{u"این فهرست جای %1 سطر را گرفت", u"The list has taken the place of %1 rows",
                           u"حلت القائمة محل %1 من الأسطر"},
    notInList{u"این‌ها در فهرست نیست و همان که بود ماند:",
              u"Not in the list, and still here:", u"ليست في القائمة وبقيت كما هي:"},
    notRepeated{u"این‌ها در فهرست نیست و برای روز تازه کنار گذاشته شد:",
                u"Not in the list, and left out for the new day:", u"ليست في القائمة وتركت لليوم الجديد:"};

bool readsAlike(const QString& one, const QString& other) {
    return sqlserver::compareTexts(one.toStdString(), other.toStdString()) == 0;
}

const Amount whole = amountOrZero(u"100");

// Value of the last digit that either amount has, to which VAT is rounded: 0.01 in 9.5 and 10.25.
Amount lastDigit(Amount one, Amount other) {
    const auto decimals = [](Amount amount) { return double(amount.text().section(u'.', 1).size()); };
    return Amount(std::pow(10, -std::max(decimals(one), decimals(other))));
}

// Price of a unit, a little higher where it can't be exact: amounts are cut, and 3 for 333.33 would come to 999.
Amount priceOf(Amount amount, Amount quantity) {
    static const Amount least = amountOrZero(u"0.000000001");
    const Amount price = (amount / quantity).rounded(9);
    return price * quantity < amount ? price + least : price;
}

class PastedList {
public:
    PastedList(GridTable& table, SelectionProtocol& protocol, const QString& text, const QStringList& fields,
               OtherNames& others, const std::function<RowsOfWindow()>& window)
        : m_table(table),
          m_protocol(protocol),
          m_others(others),
          m_before(window()),
          m_rows(readBlock(text)),
          m_columns(table, m_rows, fields, m_before.inBooks),
          m_places(table, m_rows, m_columns),
          m_currency(m_before.moneyIn(m_columns.titles())) {}

    Pasted write();

private:
    // False when the list can't go on.
    bool writeRows();
    bool writeRow(size_t line);
    int ownColumn(int col) const;
    bool writeCell(int col, const QString& text);
    bool compareName(int col, const QString& before, const QString& name);

    void nameLeftOut();
    void tellReplaced();
    bool reachRow();
    std::optional<QString> shown(int col);
    bool isBesideOther() const;
    Amount withVat(Amount bare) const;
    std::vector<Amount>::const_iterator bareAmount(const std::vector<Amount>& amounts) const;
    void takeOwnAmounts();

    GridTable& m_table;
    SelectionProtocol& m_protocol;
    OtherNames& m_others;
    const RowsOfWindow m_before;
    std::vector<QStringList> m_rows;
    PastedColumns m_columns;
    PastedRows m_places;
    const QString m_currency;  // ending of its fields
    const std::weak_ptr<const void> m_life = m_table.life();

    int m_row = 0, m_first = 0;  // the list's first row
    bool m_isNewRow = false, m_fits = true;
    QSet<std::pair<int, int>> m_figures;           // pasted figures by column and row
    std::map<int, std::vector<Amount>> m_amounts;  // the lines' own ones by row
};

Pasted PastedList::write() {
    if (!m_columns.areAgreed()) return {};
    nameLeftOut();
    m_places.plan(m_before);
    const bool isWhole = writeRows();
    if (m_life.expired()) return {};
    if (!isWhole) {
        settleLeftOut(m_table, false);
        return {Pasted::NotAllRows};
    }
    // Amounts follow a price only when the cursor has left it.
    if (m_first > 0 && m_protocol.select(m_columns.firstColumn(), m_first)) takeOwnAmounts();
    if (m_life.expired()) return {};
    const QStringList& leftOut = m_columns.leftOut();
    const bool isAll = m_fits && leftOut.isEmpty() && !isBesideOther();
    if (m_places.replaced() > 0) tellReplaced();
    return {isAll ? Pasted::All : Pasted::NotAllCells, leftOut};
}

bool PastedList::writeRows() {
    for (size_t line = 0; line < m_rows.size(); ++line)
        if (!writeRow(line)) return false;
    return true;
}

bool PastedList::writeRow(size_t line) {
    const QStringList& texts = m_rows[line];
    const std::optional<int> row = m_places.rowFor(line);
    if (!row) {
        m_fits &= isBlank(texts);
        return true;
    }
    m_row = *row;
    if (!reachRow()) return false;
    m_first = m_first == 0 ? m_row : std::min(m_first, m_row);
    m_isNewRow = waitsForTyping(m_table, m_row);
    for (int across = 0; across < texts.size(); ++across) {
        const std::optional<int> col = m_columns.place(across, texts[across], [this](int at) { return shown(at); });
        if (!col) return false;
        const bool isName = across > 0 && isKnownText(m_table.ColumnByCol(*col));
        if (isName && !compareName(*col, texts[across - 1], texts[across])) return false;
        if (!m_places.isFoundBy(line, *col) && !writeCell(ownColumn(*col), texts[across])) return false;
    }
    return !m_life.expired();
}

// Prices and amounts in currency have columns of their own. A list may fill both.
int PastedList::ownColumn(int col) const {
    const QString field = m_table.column(m_table.RealToColumn(col)).FieldName;
    const int own = m_table.realCol(m_table.fieldIndex(field + m_currency));
    return own > 0 && m_columns.countFor(own) == 0 ? own : col;
}

bool PastedList::writeCell(int col, const QString& text) {
    m_fits &= col > 0;
    const TZyColumn* column = m_table.ColumnByCol(col);
    if (!column) return true;
    if (column->FieldName == u"Price" && !isBlank({text})) {
        const std::optional<QString> own = fittingText(*column, text);
        m_fits &= own.has_value();
        if (own) m_amounts[m_row].push_back(amountOrZero(*own));
    }
    if (column->ReadOnly) return true;
    if (!m_protocol.select(col, m_row)) return false;
    if (!m_protocol.canTick() && !m_protocol.canEdit()) return true;
    column = m_table.ColumnByCol(m_table.currentCol());
    std::optional<QString> value = fittingText(*column, text);
    if (value && refusesSign(*column, *value)) value.reset();
    m_fits &= value.has_value();
    if (value == QString() && m_places.areGiven()) return true;                 // it says nothing of a known row
    if (value || m_isNewRow) m_protocol.changeCell(value.value_or(QString()));  // a new row loses its preset
    if (!amountOrZero(value.value_or(QString())).isZero()) m_figures << std::pair(column->index(), m_row);
    return true;
}

Amount PastedList::withVat(Amount bare) const {
    return bare * (whole + m_before.vat) / whole;
}

// The line comes to its last amount. If another one is the same without VAT, that one counts.
std::vector<Amount>::const_iterator PastedList::bareAmount(const std::vector<Amount>& amounts) const {
    const Amount& last = amounts.back();
    const auto isBare = [&](const Amount& other) {
        return other == last || magnitude(last - withVat(other)) < lastDigit(last, other);
    };
    return std::ranges::find_if(amounts.begin(), amounts.end() - 1, isBare);
}

// Takes the lines' own amounts where the window works out others from quantity and price, as for a discount or a free
// line: the prices follow. Beside a price, an amount may hold the paper's VAT. Of others only the user knows whether
// VAT is in them, unless the line has them without it, too.
void PastedList::takeOwnAmounts() {
    static constexpr Phrase question{
        u"مبلغ این سطرها در فهرست چیز دیگری است:\n%1\nآیا همان مبلغ‌ها گرفته شود؟ قیمت‌ها با آن‌ها جور می‌شود.",
        u"The list has other amounts for these lines:\n%1\nTake them? The prices follow.",
        u"مبالغ هذه الأسطر في القائمة مختلفة:\n%1\nهل تؤخذ؟ ستتبعها الأسعار."},
        vatQuestion{
            u"مبلغ این سطرها در فهرست چیز دیگری است:\n%1\nآیا ارزش افزوده %2٪ در این مبلغ‌ها هست؟ با «خیر» به آن‌ها "
            u"افزوده می‌شود.",
            u"The list has other amounts for these lines:\n%1\nDo they hold the VAT of %2%? With No it is added to them.",
            u"مبالغ هذه الأسطر في القائمة مختلفة:\n%1\nهل تشمل ضريبة %2٪؟ عند اختيار «لا» تضاف إليها."},
        line{u"%1: %2 (اینجا %3)", u"%1: %2 (here %3)", u"%1: %2 (هنا %3)"};
    const int price = m_table.fieldIndex("Fi" + m_currency), quantity = m_table.fieldIndex(u"FCount"),
              converted = m_table.fieldIndex(u"Price"), amount = m_table.fieldIndex("Price" + m_currency),
              code = m_table.RealToColumn(m_columns.firstColumn());
    const Amount& vat = m_before.vat;
    std::map<int, Amount> owns, open;  // by row; open: only the user knows
    QStringList lines;
    for (const auto& [row, amounts] : m_amounts) {
        const auto bare = bareAmount(amounts);
        const Amount own = *bare, here = amountOrZero(m_table.cell(amount, row));
        const bool isUncounted = amountOrZero(m_table.cell(quantity, row)).isZero(),
                   isWithVat =
                       !vat.isZero() && own + lastDigit(own, here) > withVat(here) && m_figures.contains({price, row});
        const bool isHere = own == here || own == amountOrZero(m_table.cell(converted, row));
        if (isHere || isUncounted || isWithVat) continue;
        (bare == amounts.end() - 1 ? open : owns)[row] = own;
    }
    for (const auto& [row, own] : open)
        lines << line.text().arg(m_table.cell(code, row), own.text(), m_table.cell(amount, row));
    const QString shown = shownLines(lines);
    const bool isYes = !lines.isEmpty() && (vat.isZero() ? confirmUsual(question.text().arg(shown))
                                                         : confirm(vatQuestion.text().arg(shown, vat.text())));
    const Amount share = isYes ? whole + vat : whole;
    for (auto& [row, own] : open) own = own * whole / share;
    if (isYes || !vat.isZero()) owns.merge(open);
    for (const auto& [row, own] : owns) {
        if (!m_protocol.select(m_table.realCol(price), row)) return;
        m_protocol.changeCell(priceOf(own, amountOrZero(m_table.cell(quantity, row))).text());
    }
    m_protocol.select(m_columns.firstColumn(), m_first);
}

// Compares the name beside a pasted code with the name that the code has here, since the code may belong to somebody
// else.
bool PastedList::compareName(int col, const QString& before, const QString& name) {
    const TZyColumn* code = m_table.ColumnByCol(col - 1);
    if (!code || code->IsNull || !isCode(before)) return true;
    const std::optional<QString> own = shown(col);
    if (!own) return false;
    if (!readsAlike(before.trimmed(), *own) && areOtherNames(*own, name))
        m_others.add(m_table.cell(code->index(), m_row), *own, name);
    return true;
}

// Names the people of the list who aren't the paper's party, since all rows are the party's.
void PastedList::nameLeftOut() {
    const std::optional<QStringList>& party = m_before.party;
    if (!party || m_columns.people().size() < 2) return;
    for (const QString& person : m_columns.people())
        if (std::ranges::none_of(*party, [&](const QString& name) { return bareName(name) == bareName(person); }))
            m_others.leaveOut(person);
}

// Names the rows that the list lacks. Those that a paper with a new day only repeats from an older one go.
void PastedList::tellReplaced() {
    QStringList stay, go;
    for (int row = m_table.rowCount() - 1; row > 0; --row) {
        const int id = m_table.rowId(row);
        const bool isRepeated = m_places.repeated().contains(id), isMissing = m_places.missing().contains(id);
        if (isMissing) (isRepeated ? go : stay).prepend(m_places.nameOfRow(row));
        if (isRepeated && !isMissing) m_table.DelRow(row);
    }
    QStringList lines{tookPlace.text().arg(m_places.replaced())};
    for (const auto& [title, names] : {std::pair(notInList, stay), {notRepeated, go}})
        if (!names.isEmpty()) lines << title.text() << shownLines(names);
    ShowAlert(lines.join(u'\n'));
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
                 OtherNames& others, const std::function<RowsOfWindow()>& window) {
    return PastedList(table, protocol, text, fields, others, window).write();
}
