#include "toolkit/table/ListProposal.h"

#include "toolkit/table/FittingText.h"
#include "toolkit/table/GridClipboard.h"
#include "toolkit/table/GridTable.h"
#include "toolkit/table/OtherNames.h"
#include "toolkit/table/PastedFigures.h"
#include "toolkit/table/UntouchedRow.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/SameWords.h"
#include "toolkit/values/Texts.h"
#include "toolkit/values/TitleWords.h"

#include <QSet>

#include <algorithm>
#include <cmath>
#include <ranges>

namespace {

constexpr unsigned saysName = SaysItemName | SaysAccountName,
                   notFigures = saysName | SaysLastName | SaysCode | SaysRowNumber | SaysBarcode | SaysBankAccount |
                                SaysBank | SaysNote | SaysUnit | SaysGroup;

// Of the columns on the screen, with that of the rows' numbers.
QStringList textsOnScreen(const GridTable& table, QString TZyColumn::* text) {
    return textsFrom(table.screenColumns(), [&](int index) { return (table.column(index).*text).simplified(); });
}

// Screen column with which the texts and figures of a row begin: a tick may stand in front.
int firstCell(const GridTable& table) {
    return 1 + (table.column(table.RealToColumn(1)).ColumnType == EtBoolean);
}

}  // namespace

QStringList titlesOn(const GridTable& table) {
    return textsOnScreen(table, &TZyColumn::Title);
}

bool isRounded(Amount listed, Amount exact) {
    const auto decimals = double(listed.text().section(u'.', 1).size());
    return magnitude(listed - exact) < Amount(std::pow(10, -decimals));
}

bool amountsFollow(GridTable& table, const QString& currency) {
    const TZyColumn *price = table.ColumnByField("Fi" + currency), *amount = table.ColumnByField(u"Price");
    return price && amount && amount->ReadOnly && !price->OnExit.EventName.isEmpty();
}

ListProposal::ListProposal(GridTable& table, const CopiedCells& cells, const PastedInto& window)
    : m_table(table),
      m_window(window),
      m_text(cells.text),
      m_areGiven(isKnownText(table.ColumnByCol(firstCell(table))) &&
                 isKnownText(table.ColumnByCol(firstCell(table) + 1))),
      m_isFile(cells.isFile),
      m_debit(table.fieldIndex(u"Bedehkar")),
      m_credit(table.fieldIndex(u"Bestankar")),
      m_count(table.fieldIndex(u"FCount")),
      m_price(std::max(table.fieldIndex(u"Fi"), table.fieldIndex(u"M3"))) {
    int first = std::max(table.currentCol(), 1);
    while (first > 1 && (m_isFile || isKnownText(table.ColumnByCol(first)))) --first;
    const bool isInOrder = m_isFile && !cells.fields.isEmpty();
    // Rows that were copied from the same columns stand as they stood.
    const QStringList here = textsOnScreen(table, &TZyColumn::FieldName).mid(first, cells.fields.size());
    m_isCopy = isInOrder || (!here.isEmpty() && here == cells.fields);
    std::vector<QStringList> block = readBlock(cells.text);
    if (!m_isCopy && cells.titles.size() > 1) block.insert(block.begin(), cells.titles);
    m_lines = readLines(std::move(block), titlesOn(table));
    if (isInOrder || (m_isFile && m_lines.titles.isEmpty())) m_lines = linesInOrder(std::move(m_lines.all));
    const int width = int(m_lines.all.front().size());
    for (int across = 0; across < width; ++across) {
        markDecimals(m_lines, across);
        dropSigns(m_lines, across);
        const QString title = bareTitle(m_lines.titles.value(across, QStringLiteral("?")));
        m_columns.push_back({title, meaningsOf(title)});
    }
    const bool beginsRow = width > 1 && (m_areGiven || !m_lines.titles.isEmpty());
    const TZyColumn *codes = table.ColumnByCol(first), *names = table.ColumnByCol(first + 1);
    const bool takesNewNames = codes && names && codes->IsNull && !names->IsNull;
    m_isNamedAnew = takesNewNames && (!m_lines.titles.isEmpty() || !holds(0, isWrittenCode));
    const int from = beginsRow ? firstCell(table) : first;
    m_areRows = from == firstCell(table);
    m_key = table.RealToColumn(from + m_isNamedAnew);
    m_keys = window.keys.empty() ? std::vector{m_key} : window.keys;
    if (amountsFollow(table, {})) m_amount = table.fieldIndex(u"Price");
    if (!takesNewNames) readKnown();
    // A shop's own window may have columns that only its sheets fill.
    const bool takesAll = window.isUntyped || (m_isFile && !takesNewNames && !m_known.areCodes);
    for (int index = 1; index < table.columnCount(); ++index) {
        const TZyColumn& column = table.column(index);
        m_ours.push_back(meaningOf(column));
        const bool isTyped = !column.ReadOnly || index == m_key || index == m_amount;
        if (takesAll || (isTyped && table.realCol(index) > 0 && column.ColumnType != EtImage))
            m_targets.push_back(index);
        else if (m_ours.back().holds == Holds::Figures && table.realCol(index) > 0) {
            m_workedOut.push_back(index);
            m_ours.back().says = 0;  // its title alone tells
        }
    }
    m_wentBelow = !m_isFile && window.hasChosenRow && window.keys.empty() && table.Modify &&
                  waitsForTyping(table, table.currentRow());
    if (m_wentBelow) rowsThere = RowsThere::Below;
    for (const QString& field : m_isCopy ? cells.fields : QStringList())
        m_places.push_back(std::max(table.fieldIndex(field), 0));
    m_places.resize(size_t(width));
    m_currency = window.moneyIn(m_lines.titles);
    const auto isOurs = [this](const Column& column) {
        return std::ranges::find(m_ours, column.title, &Column::title) != m_ours.end();
    };
    const auto isListed = [this](int column) {
        return std::ranges::find(m_columns, wanted(column).title, &Column::title) != m_columns.end();
    };
    // A list from here may lack columns, and have others that the shop has added.
    const bool areOurs = std::ranges::all_of(m_columns, isOurs),
               hasRows = std::ranges::all_of(std::array{m_key, nameOf(m_key), m_count, m_price, m_amount}, isListed);
    m_keyAcross = findKey();
    readAmounts();
    if (!m_isCopy) placeAll();
    m_hasOldAmounts = (m_isCopy || areOurs || hasRows) && placedRow()[1] >= 0;
    m_proposed = m_places;
    recall();
    // If a file brings rows and lacks others, somebody may have corrected a code in it. Then both would stay.
    if (m_isFile && std::ranges::count(rowsNamed(), 0) == 0) rowsThere = RowsThere::Corrected;
}

// What only some shops have waits for no figure. Goods have one price for customers.
ListProposal::Column ListProposal::meaningOf(const TZyColumn& column) const {
    const QString title = bareTitle(column.Title);
    unsigned says = meaningsOf(title) | meaningsOf(bareTitle(column.Tag));
    if (!column.ReadOnly && (says & SaysTotal)) says |= SaysPaid;
    const Holds kind = takesNumbers(column) ? Holds::Figures : column.isDate() ? Holds::Days : Holds::Texts;
    const bool isThere = isOfSomeShops(m_table.column(m_key));
    return {title, says, kind == Holds::Figures && !isThere && isOfSomeShops(column) ? Holds::Nothing : kind};
}

ListProposal::OfRow ListProposal::placedRow() const {
    const int price = std::max(placedAt(m_price), placedAt(m_table.fieldIndex("Fi" + m_currency)));
    return {placedAt(m_count), price, placedAt(m_amount)};
}

QStringList ListProposal::textsOf(int across) const {
    QStringList texts = textsFrom(m_lines.rows, [&](size_t line) { return m_lines.all[line].value(across).trimmed(); });
    texts.removeAll(QString());
    return texts;
}

bool ListProposal::holds(int across, const std::function<bool(const QString& text)>& such) const {
    const QStringList texts = textsOf(across);
    return !texts.isEmpty() && 2 * std::ranges::count_if(texts, such) >= texts.size();
}

int ListProposal::placedAt(int column) const {
    const auto found = std::ranges::find(m_places, column);
    return column <= 0 || found == m_places.end() ? -1 : int(found - m_places.begin());
}

int ListProposal::placeOf(int across) const {
    const int column = m_places[size_t(across)];
    return column == Open || std::ranges::count(m_targets, column) > 0 ? column : 0;
}

// The last choice counts. Arrows pass other columns on their way, which get their places back.
void ListProposal::place(int across, int column) {
    std::erase_if(m_chosen, [&](const auto& chosen) { return chosen.first == across; });
    m_chosen.emplace_back(across, column);
    propose();
}

// ---- whom or what the lines name

QString ListProposal::codeOf(const QString& text) const {
    return m_known.codes.value(bareName(text));
}

// Asks the books, or the rows on show where no others can be, whom or what the list names.
void ListProposal::readKnown() {
    const auto mayName = [this](int across) { return (m_columns[size_t(across)].says & ~notFigures) == 0; };
    const QStringList texts = textsFrom(std::views::iota(0, int(m_columns.size())) | std::views::filter(mayName),
                                        std::bind_front(&ListProposal::textsOf, this)) +
                              m_lines.titles;
    if (!m_areGiven) {
        m_known = m_window.inBooks(&m_table.column(m_key), texts);
        return;
    }
    m_known = {.areCodes = m_columns.size() > 1};
    QHash<QString, int> named;  // how many have each name
    for (const int row : m_table.dataRows()) {
        const QString code = m_table.cell(m_key, row);
        m_known.names[code] = m_table.cell(nameOf(m_key), row);
        const Amount price = amountOrZero(m_table.cell(m_price, row));
        m_known.prices[code] = {price, price};
        const QString name = bareName(m_known.names[code]);
        ++named[name];
        m_known.codes[name] = m_known.codes[bareName(code)] = code;
    }
    m_known.codes.removeIf([&](const auto& text) { return named.value(text.key()) > 1; });
}

// Flats, classes and staff numbers may be codes of accounts, too. Then the names beside them mean somebody else. What
// stands beside several codes names none of them, unless its title says so: «اجاره» is an account, but also what a
// voucher is about.
bool ListProposal::areOthers(int across) const {
    const auto different = [this](int column) {
        const QStringList texts = textsOf(column);
        return QSet(texts.begin(), texts.end()).size();
    };
    const unsigned ours = wanted(nameOf(m_key)).says & saysName;
    const auto all = std::views::iota(0, int(m_columns.size()));
    std::vector<int> names(all.begin(), all.end());
    std::erase_if(names, [&, codes = different(across)](int column) {
        return !(m_columns[size_t(column)].says & ours) && 2 * different(column) <= codes;
    });
    const auto namesOther = [&](size_t line) {
        const QStringList& texts = m_lines.all[line];
        return std::ranges::any_of(names, [&](int column) {
            const QString named = codeOf(texts[column]);
            return !named.isEmpty() && !isWrittenCode(texts[column]) && named != codeOf(texts[across]);
        });
    };
    return 2 * std::ranges::count_if(m_lines.rows, namesOther) > std::ssize(m_lines.rows);
}

// The list has codes, and their names beside them.
bool ListProposal::areNamesOfKey(int across) const {
    return std::ranges::any_of(m_lines.rows, [&](size_t line) {
        const QString code = codeOf(m_lines.all[line][across]);
        return !code.isEmpty() && code == codeOf(m_lines.all[line].value(m_keyAcross));
    });
}

// The list's column that says whom or what a line is for: half of its texts or more are in the books. If none is, names
// are searched for. -1: the titles tell.
int ListProposal::findKey() const {
    const auto rank = [&](int across) {
        const unsigned says = m_columns[size_t(across)].says;
        const QStringList texts = textsOf(across);
        const auto known = std::ranges::count_if(texts, [&](const QString& text) { return !codeOf(text).isEmpty(); });
        if ((says & ~notFigures) || countsLines(m_lines, across) || areOthers(across)) return 0;
        if (known > 0 && 2 * known >= texts.size()) return 3 + int(known);
        return says & saysName ? 3 : 1;
    };
    const auto own = std::ranges::find(m_columns, bareTitle(m_table.column(m_key).Title), &Column::title);
    if (m_isFile && own != m_columns.end()) return int(own - m_columns.begin());  // it comes back as it left
    return m_known.areCodes ? std::ranges::max(std::views::iota(0, int(m_columns.size())), {}, rank) : -1;
}

// What a line is for: its code or, if it has none there, the name beside it.
QString ListProposal::keyOf(size_t line) const {
    const QString text = m_lines.all[line].value(placedAt(m_key));
    return text.trimmed().isEmpty() ? m_lines.all[line].value(m_names) : text;
}

// The list's column with the names of its codes, whatever stands above it; -1: there is none. Another column of texts
// may say for whom a line is, so the titles and what the books know count.
int ListProposal::findNames() const {
    const int key = placedAt(m_key);
    const unsigned ours = wanted(nameOf(m_key)).says & saysName;
    const auto rank = [&](int across) {
        const auto& [title, says, holds, amounts] = m_columns[size_t(across)];
        const auto isName = [&](size_t line) {
            const QString code = codeOf(m_lines.all[line].value(key));
            return !code.isEmpty() && !areOtherNames(m_known.names[code], m_lines.all[line][across]);
        };
        if (across == key || holds != Holds::Texts || (says != 0 && !(says & (ours | SaysCode)))) return -1;
        return int((says & ours) != 0) + 2 * int(std::ranges::count_if(m_lines.rows, isName));
    };
    const int best = std::ranges::max(std::views::iota(0, int(m_columns.size())), {}, rank);
    const bool areNames = holds(key, isWrittenCode) || (m_columns[size_t(best)].says & ours);
    return key < 0 || rank(best) < 0 || !areNames ? -1 : best;
}

// ---- what the columns hold

// Goods are counted in "10 pcs", too; where there are none, "5 lamps" is a note.
bool ListProposal::holdsAmounts(int across) const {
    return holds(across, [isNumber = m_amount >= 0 ? isCount : isFigure](const QString& text) {
        return isNoAmount(text) || (isNumber(text) && !isNeverAmount(text));
    });
}

ListProposal::Holds ListProposal::kindOf(int across) const {
    const unsigned says = m_columns[size_t(across)].says;
    const bool isNumbered = says != 0 && !(says & ~notFigures);
    const auto isCode = [this, size = textsOf(m_keyAcross).value(0).size()](const QString& text) {
        return text.size() == size && codeOf(text) == text;  // of the parts of a product, say
    };
    if (std::ranges::all_of(textsOf(across), isZero) || countsLines(m_lines, across)) return Holds::Nothing;
    if (isNumbered || areNamesOfKey(across) || std::ranges::all_of(textsOf(across), isCode)) return Holds::Texts;
    return holdsAmounts(across) ? Holds::Figures : holds(across, isDay) ? Holds::Days : Holds::Texts;
}

// Sums without a word and remarks name nobody, and prove nothing.
void ListProposal::readAmounts() {
    std::vector<size_t> judged = m_lines.rows;
    std::erase_if(judged, [this](size_t line) {
        return m_lines.all[line].value(m_keyAcross, QStringLiteral("-")).trimmed().isEmpty();
    });
    for (int across = 0; across < int(m_columns.size()); ++across) {
        Column& column = m_columns[size_t(across)];
        column.holds = kindOf(across);
        for (const size_t line : judged) column.amounts.push_back(amountIn(m_lines.all[line][across]));
    }
}
