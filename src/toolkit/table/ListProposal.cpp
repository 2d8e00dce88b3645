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

#include <algorithm>
#include <cmath>
#include <ranges>

namespace {

constexpr unsigned saysName = SaysItemName | SaysAccountName,
                   notFigures = saysName | SaysLastName | SaysCode | SaysRowNumber | SaysBarcode | SaysBankAccount |
                                SaysBank | SaysNote | SaysUnit | SaysGroup;

// Rows that were copied from the same columns stand as they stood.
bool haveFields(GridTable& table, int first, const QStringList& fields) {
    QStringList here;
    for (int col = first; col < table.VisibleColumn() && here.size() < fields.size(); ++col)
        here << table.ColumnByCol(col)->FieldName;
    return !fields.isEmpty() && here == fields;
}

}  // namespace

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
      m_areGiven(isKnownText(table.ColumnByCol(1)) && isKnownText(table.ColumnByCol(2))),
      m_isFile(cells.isFile) {
    int first = m_isFile ? 1 : table.currentCol();
    while (first > 1 && isKnownText(table.ColumnByCol(first))) --first;
    const bool isInOrder = m_isFile && !cells.fields.isEmpty(),
               isCopy = m_wasSeen = isInOrder || haveFields(table, first, cells.fields);
    std::vector<QStringList> block = readBlock(cells.text);
    if (!isCopy && cells.titles.size() > 1) block.insert(block.begin(), cells.titles);
    m_lines = isInOrder ? linesInOrder(std::move(block)) : readLines(std::move(block), titlesOn(table));
    const qsizetype width = m_lines.all.front().size();
    m_places.resize(size_t(width));
    QStringList titles;
    for (qsizetype across = 0; across < width; ++across) {
        markDecimals(m_lines, int(across));
        titles << bareTitle(m_lines.titles.value(across));
        m_meanings.push_back({titles.back(), meaningsOf(titles.back())});
    }
    const bool beginsRow = m_places.size() > 1 && (m_areGiven || !m_lines.titles.isEmpty());
    const TZyColumn *codes = table.ColumnByCol(first), *names = table.ColumnByCol(first + 1);
    const bool takesNewNames = codes && names && codes->IsNull && !names->IsNull;
    m_key = table.RealToColumn(beginsRow ? 1 : first + (takesNewNames && !holds(0, isWrittenCode)));
    const TZyColumn *price = table.ColumnByField(u"Fi"), *amount = table.ColumnByField(u"Price");
    if (price && price->Visible() && amount && amount->ReadOnly) m_amount = amount->index();
    for (int index = 1; index < table.columnCount(); ++index) {
        const TZyColumn& column = table.column(index);
        const bool isTyped = !column.ReadOnly || index == m_key || index == m_amount;
        if (window.isUntyped || (isTyped && table.realCol(index) > 0 && column.ColumnType != EtImage))
            m_targets.push_back(index);
    }
    m_wentBelow = !m_isFile && window.hasChosenRow && window.keys.empty() && table.Modify &&
                  waitsForTyping(table, table.currentRow());
    if (m_wentBelow) rowsThere = RowsThere::Below;
    if (m_isFile) rowsThere = window.isUntyped ? RowsThere::Replaced : RowsThere::Corrected;
    if (!takesNewNames) readKnown();
    QList<int> given;
    for (const QString& field : isCopy ? cells.fields : QStringList()) {
        const TZyColumn& column = *table.ColumnByField(field);
        given << (column.ReadOnly && column.index() != m_key && !window.isUntyped ? 0 : column.index());
    }
    if (!given.isEmpty()) {
        std::ranges::copy(given | std::views::take(width), m_places.begin());
        leaveOwnAmounts();
        takeRemembered();
        return;
    }
    m_currency = window.moneyIn(m_lines.titles);
    leaveAmountsWithVat();
    const int key = findKey();
    if (key >= 0) m_places[size_t(key)] = m_key;
    proposeByTitles();
    if (m_lines.titles.isEmpty()) proposeInOrder(key);
    leaveBothSides();
    for (int& column : m_places) {  // prices and amounts in currency have columns of their own
        const int own = table.fieldIndex(table.column(column).FieldName + m_currency);
        if (own > 0 && table.column(own).Visible()) column = own;
    }
    proposeAmount();
    leaveOwnAmounts();
    proposeVat();
    m_wasSeen = takeRemembered();
}

ListProposal::Meaning ListProposal::meaningOf(const TZyColumn& column) const {
    const QString title = bareTitle(column.Title);
    const unsigned says = meaningsOf(title) | meaningsOf(bareTitle(column.Tag));
    const bool isMoney = !column.ReadOnly && (says & SaysTotal);
    return {title, isMoney ? says | SaysPaid : says};
}

QStringList ListProposal::textsOf(int across) const {
    QStringList texts;
    for (const size_t line : m_lines.rows) texts << m_lines.all[line][across].trimmed();
    texts.removeAll(QString());
    return texts;
}

bool ListProposal::holds(int across, bool (*such)(const QString& text)) const {
    const QStringList texts = textsOf(across);
    return !texts.isEmpty() && 2 * std::ranges::count_if(texts, such) >= texts.size();
}

bool ListProposal::holdsAmounts(int across) const {
    return holds(across,
                 [](const QString& text) { return isNoAmount(text) || (isCount(text) && !isNeverAmount(text)); });
}

int ListProposal::placedAt(int column) const {
    const auto found = std::ranges::find(m_places, column);
    return found == m_places.end() ? -1 : int(found - m_places.begin());
}

// Arrows pass other columns on their way, which get their places back.
void ListProposal::place(int across, int column) {
    if (std::exchange(m_changed, across) != across) m_before = m_places;
    m_places = m_before;
    std::ranges::replace(m_places, column, 0);
    m_places[size_t(across)] = column;
}

// ---- whom or what the lines name

QString ListProposal::codeOf(const QString& text) const {
    return m_known.codes.value(bareName(text));
}

// Asks the books, or the rows on show where no others can be, whom or what the list names.
void ListProposal::readKnown() {
    QStringList texts;
    for (int across = 0; across < int(m_places.size()); ++across)
        if ((m_meanings[size_t(across)].says & ~notFigures) == 0) texts << textsOf(across);
    if (!m_areGiven) {
        m_known = m_window.inBooks(&m_table.column(m_key), texts);
        return;
    }
    m_known = {.areCodes = true};
    QHash<QString, int> named;  // how many have each name
    for (const int row : m_table.dataRows()) {
        const QString code = m_table.cell(m_key, row);
        m_known.names[code] = m_table.cell(m_table.RealToColumn(2), row);
        const QString name = bareName(m_known.names[code]);
        ++named[name];
        m_known.codes[name] = m_known.codes[bareName(code)] = code;
    }
    m_known.codes.removeIf([&](const auto& text) { return named.value(text.key()) > 1; });
}

// Flats, classes and staff numbers may be codes of accounts, too. Then the names beside them mean somebody else.
bool ListProposal::areOthers(int across) const {
    int balance = 0;
    for (const size_t line : m_lines.rows)
        for (const QString& text : m_lines.all[line])
            if (const QString named = codeOf(text); !named.isEmpty() && !isWrittenCode(text))
                balance += named == codeOf(m_lines.all[line][across]) ? 1 : -1;
    return balance < 0;
}

// The list has codes, and their names beside them.
bool ListProposal::areNamesOfKey(int across) const {
    const int key = placedAt(m_key);
    return std::ranges::any_of(m_lines.rows, [&](size_t line) {
        const QString code = codeOf(m_lines.all[line][across]);
        return !code.isEmpty() && code == codeOf(m_lines.all[line].value(key));
    });
}

// The list's column that says whom or what a line is for: half of its texts or more are in the books. If none is, names
// are searched for. -1: the titles tell.
int ListProposal::findKey() const {
    const auto rank = [&](int across) {
        const unsigned says = m_meanings[size_t(across)].says;
        const QStringList texts = textsOf(across);
        const auto known = std::ranges::count_if(texts, [&](const QString& text) { return !codeOf(text).isEmpty(); });
        if ((says & ~notFigures) || countsLines(m_lines, across) || areOthers(across)) return 0;
        if (known > 0 && 2 * known >= texts.size()) return 3 + int(known);
        return says & saysName ? 3 : 1;
    };
    const auto own = std::ranges::find(m_meanings, bareTitle(m_table.column(m_key).Title), &Meaning::title);
    if (m_isFile && own != m_meanings.end()) return int(own - m_meanings.begin());  // it comes back as it left
    const bool isNamed = !m_known.areCodes && !m_lines.titles.isEmpty();
    return isNamed ? -1 : std::ranges::max(std::views::iota(0, int(m_places.size())), {}, rank);
}

// What a line is for: its code or, in a file that has none there, the name beside it.
QString ListProposal::keyOf(size_t line) const {
    const QString text = m_lines.all[line].value(placedAt(m_key));
    return text.trimmed().isEmpty() ? m_lines.all[line].value(placedAt(nameOf(m_key))) : text;
}

QStringList ListProposal::notFound() const {
    return said(
        [this](size_t line) { return m_known.areCodes && codeOf(keyOf(line)).isEmpty() ? keyOf(line) : QString(); });
}

// "103002 Sara (Reza)", where the list has another name beside the code.
QStringList ListProposal::namedOtherwise() const {
    const int key = placedAt(m_key), own = placedAt(nameOf(m_key)), names = own < 0 || own == key ? key + 1 : own;
    if (names == int(m_places.size()) || (names != own && placeOf(names) > 0) ||
        (m_meanings[size_t(names)].says & ~saysName))
        return {};
    return said([&](size_t line) {
        const QString text = m_lines.all[line].value(key), code = codeOf(text), name = m_known.names.value(code),
                      beside = m_lines.all[line][names];
        const bool isOther = isWrittenCode(text) && areOtherNames(name, beside);
        return isOther ? QStringLiteral("%1 %2 (%3)").arg(code, name, beside.trimmed()) : QString();
    });
}

// ---- where the columns go

// In front of a column of VAT stands the net amount. Behind it VAT is in the total.
void ListProposal::leaveAmountsWithVat() {
    const auto says = [](unsigned what) {
        return [what](const Meaning& meaning) { return (meaning.says & what) != 0; };
    };
    const auto vat = std::ranges::find_if(m_meanings, says(SaysVat));
    if (m_window.vat.isZero() || std::none_of(m_meanings.begin(), vat, says(SaysTotal))) return;
    std::fill(vat, m_meanings.end(), Meaning{{}, SaysOther});
}

void ListProposal::proposeByTitles() {
    using Meant = bool (*)(const Meaning& given, const Meaning& wanted);
    static constexpr auto isOwn = [](const Meaning& given, const Meaning& wanted) {
        return given.title == wanted.title;
    };
    static constexpr Meant nearestFirst[] = {
        isOwn,
        [](const Meaning& given, const Meaning& wanted) {
            return isOwn(given, wanted) || sayTheSame(given.says, wanted.says);
        },
        [](const Meaning& given, const Meaning& wanted) {
            return areRelated(given.says & ~SaysSalePrice, wanted.says);  // what things cost counts before
        },
        [](const Meaning& given, const Meaning& wanted) { return areRelated(given.says, wanted.says); }};
    const int width = int(m_places.size());
    // Names beside codes are no notes: the row has them by itself.
    const bool haveCodes = m_known.areCodes && !m_isFile && holds(placedAt(m_key), isWrittenCode);
    const unsigned saysKey = meaningsOf(bareTitle(m_table.column(nameOf(m_key)).Title)),
                   saysKnown = haveCodes ? saysKey & saysName : 0;
    for (const Meant isMeant : nearestFirst)
        for (const int target : m_targets) {
            const TZyColumn& column = m_table.column(target);
            const Meaning own = meaningOf(column);
            const bool isNumber = takesNumbers(column);
            if (isMeant == nearestFirst[0] && isNumber && !m_isFile) continue;
            for (int at = 0; at < width && placedAt(target) < 0; ++at) {
                const int across = isNumber ? width - 1 - at : at;
                const Meaning& given = m_meanings[size_t(across)];
                if (placeOf(across) == 0 && !given.title.isEmpty() && isMeant(given, own) && !(given.says & saysKnown))
                    m_places[size_t(across)] = target;
            }
        }
}

// Without titles a list has the window's own order, as if typed. Figures are no notes, and where a row takes only one
// of them, the last one is left to pay.
void ListProposal::proposeInOrder(int first) {
    const auto column = [this](int index) -> const TZyColumn& { return m_table.column(index); };
    const auto isTypedNumber = [&](int index) { return takesNumbers(column(index)) && !column(index).ReadOnly; };
    const auto hasFigures = [&](int across) { return holdsAmounts(across) && !areNamesOfKey(across); };
    const int width = int(m_places.size());
    std::vector<int> usual;
    for (int col = m_table.realCol(m_key) + 1; col < m_table.VisibleColumn(); ++col)
        if (const TZyColumn& next = *m_table.ColumnByCol(col); !isOfSomeShops(next) || isOfSomeShops(column(m_key)))
            usual.push_back(next.index());
    const auto taken = std::ranges::count_if(usual, isTypedNumber);
    auto figures = std::ranges::count_if(std::views::iota(first + 1, width), hasFigures);
    if (m_areGiven && taken > 0 && figures > taken) return;
    auto next = usual.begin();
    for (int across = first + 1; across < width; ++across) {
        const bool isEmpty = textsOf(across).isEmpty(), areNames = areNamesOfKey(across), isAmount = hasFigures(across);
        figures -= isAmount;
        const auto to = std::find_if(next, usual.end(), [&](int index) {
            const bool isRare = column(index).ReadOnly || (meaningOf(column(index)).says & SaysNote);
            return isEmpty || areNames || !(isKnownText(&column(index)) || (isRare && holds(across, isFigure)));
        });
        if (to == usual.end()) break;
        if (!isEmpty && takesNumbers(column(*to)) && (!isAmount || (taken == 1 && figures > 0))) continue;
        if (!column(*to).ReadOnly && !areNames) m_places[size_t(across)] = *to;
        next = to + 1;
    }
}

// Quantity times price of a line, with so much VAT. Of prices in two currencies the last one is that of the amounts.
Amount ListProposal::productOf(size_t line, Amount vat) const {
    const auto figure = [&](const QString& field) {
        const auto last = std::find(m_places.rbegin(), m_places.rend(), m_table.fieldIndex(field));
        return amountIn(m_lines.all[line].value(m_places.rend() - last - 1));
    };
    const Amount bare = figure("FCount") * figure("Fi" + m_currency);
    return bare + bare * vat / Amount(100);
}

// True: somewhere the column is quantity times price.
bool ListProposal::areProducts(int across, Amount vat) const {
    return std::ranges::any_of(m_lines.rows, [&](size_t line) {
        const Amount product = productOf(line, vat);
        return !product.isZero() && isRounded(amountIn(m_lines.all[line][across]), product);
    });
}

// The amount of a line without titles is the last figure that is quantity times price somewhere.
void ListProposal::proposeAmount() {
    for (int across = int(m_places.size()) - 1; across >= 0 && placedAt(m_amount) < 0; --across)
        if (placeOf(across) == 0 && m_meanings[size_t(across)].says == 0 && areProducts(across, {}))
            m_places[size_t(across)] = m_amount;
}

// A voucher's line has a debit or a credit. Where a list has both, such as a balance behind what was paid, only he
// knows which one counts.
void ListProposal::leaveBothSides() {
    const int debit = placedAt(m_table.fieldIndex(u"Bedehkar")), credit = placedAt(m_table.fieldIndex(u"Bestankar"));
    const auto hasBoth = [&](size_t line) {
        const QStringList& texts = m_lines.all[line];
        return !(amountIn(texts.value(debit)) * amountIn(texts.value(credit))).isZero();
    };
    if (m_window.hasOneSide && std::ranges::any_of(m_lines.rows, hasBoth))
        m_places[size_t(debit)] = m_places[size_t(credit)] = 0;
}

// A list with all titles of this window, or with none but these, has come from here. Its amounts were worked out before
// somebody changed quantities and prices in the spreadsheet.
void ListProposal::leaveOwnAmounts() {
    const auto comparable = [](QStringList titles) {
        std::ranges::transform(titles, titles.begin(), comparableText);
        titles.removeAll(QString());
        return QSet<QString>(titles.begin(), titles.end());
    };
    const QSet<QString> listed = comparable(m_lines.titles), shown = comparable(titlesOn(m_table).mid(1));
    const int price = placedAt(m_table.fieldIndex("Fi" + m_currency));
    const bool isOwn = shown.contains(listed) || listed.contains(shown);
    if (!isOwn || listed.isEmpty() || price < 0 || !amountsFollow(m_table, m_currency)) return;
    m_leftAmounts = placedAt(m_table.fieldIndex(u"Price"));
    std::ranges::replace(m_places, m_table.fieldIndex(u"Price"), 0);
}

bool ListProposal::asksForVat() const {
    return !m_window.vat.isZero() && placedAt(m_amount) >= 0;
}

void ListProposal::proposeVat() {
    const int amounts = placedAt(m_amount);
    const auto isVat = [](const Meaning& meaning) { return (meaning.says & SaysVat) != 0; };
    includesVat = asksForVat() && (std::any_of(m_meanings.begin(), m_meanings.begin() + amounts + 1, isVat) ||
                                   areProducts(amounts, m_window.vat));
}
