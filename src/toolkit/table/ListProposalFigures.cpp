// Where the columns of a list go. What is certain has its place; other figures and days are open.
#include "toolkit/table/FittingText.h"
#include "toolkit/table/GridTable.h"
#include "toolkit/table/ListProposal.h"
#include "toolkit/table/PastedFigures.h"
#include "toolkit/table/PickItems.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/SameWords.h"
#include "toolkit/values/TitleWords.h"

#include <algorithm>
#include <ranges>
#include <set>

namespace {

constexpr unsigned ofCounts = SaysQuantity | SaysStock | SaysCounted, ofPrices = SaysPurchasePrice | SaysSalePrice,
                   notCodes = SaysNote | SaysUnit | SaysMobile | SaysTelephone,
                   ofGoods = ofCounts | ofPrices | SaysPrice | SaysReorderLevel;

}  // namespace

void ListProposal::propose() {
    m_places = m_given;
    for (const auto& [across, column] : m_chosen.asKeyValueRange()) {
        std::ranges::replace(m_places, column, 0);
        m_places[size_t(across)] = column;
    }
    if (!m_isCopy) placeAll();
    const auto fillsItself = [this](int column) { return column > 0 && std::ranges::count(m_targets, column) == 0; };
    std::ranges::replace_if(m_places, fillsItself, 0);
    m_leftAmounts = -1;
    leaveOwnAmounts();
    proposeVat();
}

void ListProposal::placeAll() {
    offer(m_keyAcross, m_key);
    m_names = findNames();
    if (m_names >= 0 && (m_columns[size_t(m_names)].says != 0 || areNamesOfKey(m_names))) offer(m_names, nameOf(m_key));
    proposeByTitles(m_workedOut);
    proposeByTitles(m_targets);
    if (m_lines.titles.isEmpty()) proposeInOrder();
    proposeProducts();
    proposeNeeded();
    leaveBothSides();
    std::vector<int> open = waiting();
    std::erase_if(open, [this](int across) { return !isOpen(across); });
    for (const int across : open) m_places[size_t(across)] = Open;
    for (int& column : m_places) {  // prices and amounts in currency have columns of their own
        const int own = m_table.fieldIndex(m_table.column(std::max(column, 0)).FieldName + m_currency);
        if (own > 0 && placedAt(own) < 0 && m_table.column(own).Visible()) column = own;
    }
}

// Nothing that has been said before changes.
void ListProposal::offer(int across, int column) {
    if (std::ranges::count(waiting(), across) && placedAt(column) < 0) m_places[size_t(across)] = column;
}

// Columns of the list without a place, but for those that he has left out.
std::vector<int> ListProposal::waiting() const {
    const auto all = std::views::iota(0, int(m_places.size()));
    std::vector<int> columns(all.begin(), all.end());
    std::erase_if(columns, [this](int across) { return placeOf(across) != 0 || m_chosen.contains(across); });
    return columns;
}

// ---- what fits where

int ListProposal::otherSide(int column) const {
    const QMap<int, int> sides{{m_debit, m_credit}, {m_credit, m_debit}};
    return sides.value(column, -1);
}

// A row with its quantity and amount has its price, and a line of a voucher has one side. Words of goods are clear
// where goods are: stock is no reorder level. Elsewhere a "Balance" may be what somebody owes.
bool ListProposal::fits(int across, int target) const {
    const auto& [title, says, holds, amounts] = m_columns[size_t(across)];
    const Column& ours = wanted(target);
    const bool isOfGoods = m_amount >= 0 || (ours.says & ofGoods), isOtherPrice = says & ofPrices & ~ours.says;
    if (placedAt(target) >= 0 || (holds != ours.holds && (target != m_key || holds == Holds::Days)) ||
        haveBoth(across, placedAt(otherSide(target))))
        return false;
    return says == 0 || (holds != Holds::Texts && (!isOfGoods || (areRelated(says, ours.says) && !isOtherPrice)));
}

std::vector<int> ListProposal::freeFor(int across) const {
    std::vector<int> targets = m_targets;
    std::erase_if(targets, [&](int target) { return !fits(across, target); });
    return targets;
}

// What no place has taken is asked for while there is one. So is what may lessen the amount in front of it.
bool ListProposal::isOpen(int across) const {
    const auto& [title, says, holds, amounts] = m_columns[size_t(across)];
    const auto isMoney = [this](int column) { return (wanted(column).says & (SaysTotal | SaysPrice)) != 0; };
    const int last = int(m_places.rend() - std::find_if(m_places.rbegin(), m_places.rend(), isMoney)) - 1;
    const unsigned others = says & ~(SaysReduction | (m_window.vat.isZero() ? SaysVat : 0U));
    const auto isPart = [&](size_t at) { return magnitude(figure(across, at)) <= figure(last, at); };
    const bool mayLessen = last < across && others == 0 && inAllLines(across, isPart);
    return holds > Holds::Texts && (mayLessen || !freeFor(across).empty());
}

// ---- proofs

Amount ListProposal::figure(int across, size_t at) const {
    const bool isFigure = across >= 0 && m_columns[size_t(across)].holds == Holds::Figures;
    return isFigure ? m_columns[size_t(across)].amounts[at] : Amount();
}

// Lines without any figure prove nothing.
bool ListProposal::inAllLines(int shown, const Test& test) const {
    const size_t lines = m_columns.front().amounts.size();
    const auto isEmpty = [&](size_t at) { return figure(shown, at).isZero(); };
    const auto all = std::views::iota(size_t(0), lines);
    return !std::ranges::all_of(all, isEmpty) && std::ranges::all_of(all, test);
}

bool ListProposal::haveBoth(int side, int other) const {
    const auto hasOne = [&](size_t at) { return (figure(side, at) * figure(other, at)).isZero(); };
    return m_window.hasOneSide && other >= 0 && !inAllLines(other, hasOne);
}

bool ListProposal::areProducts(const OfRow& row, Amount vat) const {
    const auto& [count, price, amount] = row;
    const Amount whole(100), share = whole + vat;
    return inAllLines(amount, [&](size_t at) {
        return isRounded(figure(amount, at), figure(count, at) * figure(price, at) * share / whole);
    });
}

// Net amount, less a reduction, with the VAT that this paper adds.
bool ListProposal::isGross(int gross, int net, int less) const {
    const Amount whole(100), share = whole + m_window.vat;
    const auto isSum = [&](size_t at) {
        return isRounded(figure(gross, at), (figure(net, at) - figure(less, at)) * share / whole);
    };
    return !m_window.vat.isZero() && inAllLines(gross, isSum);
}

// Fee − reduction = to pay, and net + VAT = gross. Where the paper adds VAT itself, the net amount counts.
bool ListProposal::leadsTo(int from, int to) const {
    return std::ranges::any_of(waiting(), [&](int by) {
        const bool isVat = m_columns[size_t(by)].says == SaysVat, isInOrder = from < to && by < to;
        const auto [net, gross] = isVat && !m_window.vat.isZero() ? std::pair(to, from) : std::pair(from, to);
        const auto isSum = [&](size_t at) { return figure(net, at) + figure(by, at) == figure(gross, at); };
        const auto isRest = [&](size_t at) {  // an account stands on one side
            return std::max(figure(from, at) - figure(by, at), Amount()) == figure(to, at);
        };
        if (std::set{from, by, to}.size() < 3 || !(isVat || isInOrder)) return false;
        return inAllLines(gross, isSum) ||
               (isInOrder && !isVat &&
                (inAllLines(from, isRest) || (m_columns[size_t(by)].holds == Holds::Figures && isGross(to, from, by))));
    });
}

// ---- proposals

// A title that means a column of the window, if no other one contends: of several amounts the one counts to which the
// others lead. If it leads to a figure that nobody knows, only he knows which counts. Of texts the first one does.
void ListProposal::proposeByTitles(const std::vector<int>& targets) {
    using Meant = bool (*)(const Column& given, const Column& ours);
    static constexpr Meant nearestFirst[] = {
        // A text goes below its own title before another column takes it by a word that means the same.
        [](const Column& given, const Column& ours) { return ours.holds == Holds::Texts && given.title == ours.title; },
        [](const Column& given, const Column& ours) {
            return given.title == ours.title || sayTheSame(given.says, ours.says);
        },
        [](const Column& given, const Column& ours) { return areWider(given.says, ours.says); }};
    for (const Meant isMeant : nearestFirst)
        for (const int target : targets) {
            const Column& ours = wanted(target);
            const std::vector<int> free = waiting();
            std::vector<int> claims = free;
            std::erase_if(claims, [&](int across) { return !isMeant(m_columns[size_t(across)], ours); });
            const auto leadsOn = [&](int across, const std::vector<int>& others) {
                return std::ranges::any_of(others, [&](int other) { return leadsTo(across, other); });
            };
            const std::vector<int> rivals = claims;
            std::vector<int> unknown = free;
            std::erase_if(unknown, [&](int across) {
                return m_columns[size_t(across)].says != 0 || m_columns[size_t(across)].holds != Holds::Figures;
            });
            if (std::ranges::any_of(claims, [&](int across) { return leadsOn(across, unknown); })) continue;
            std::erase_if(claims, [&](int across) { return leadsOn(across, rivals); });
            if (claims.size() == 1 || (ours.holds == Holds::Texts && !claims.empty())) offer(claims.front(), target);
        }
}

// A quantity, a price and an amount, whatever stands above them, unless the amount leads to another one.
void ListProposal::proposeProducts() {
    const auto mayBe = [this](int target) { return placedAt(target) < 0 ? waiting() : std::vector{placedAt(target)}; };
    for (const int count : mayBe(m_count))
        for (const int price : mayBe(m_price))
            for (const int amount : mayBe(m_amount)) {
                const OfRow row{count, price, amount};
                if (std::set(row.begin(), row.end()).size() < 3 || m_amount < 0) continue;
                if (!areProducts(row, {}) && !areProducts(row, m_window.vat)) continue;
                offer(count, m_count);
                offer(price, m_price);
                const auto isNext = [&](int other) { return leadsTo(amount, other); };
                if (std::ranges::none_of(waiting(), isNext)) offer(amount, m_amount);
                return;
            }
}

// Without titles a list has the window's own order, as if typed: its texts, and codes among them; and its figures, if
// there are as many as a row has up to the last one that is typed, with the amount or without it, or as it needs. A
// single figure is the first one that is typed.
void ListProposal::proposeInOrder() {
    const std::vector<int>& shown = m_table.screenColumns();
    const auto isNumber = [this](int column) { return takesNumbers(m_table.column(column)); };
    const auto isReadOnly = [this](int column) { return m_table.column(column).ReadOnly; };
    const auto isFree = [this](int column) { return m_table.column(column).IsNull; };
    const auto isFilled = [this](int across) { return m_columns[size_t(across)].holds == Holds::Figures; };
    const bool isForSome = isOfSomeShops(m_table.column(m_key));
    std::vector<int> usual(std::ranges::find(shown, m_key) + 1, shown.end()), behind = waiting();
    std::erase_if(usual, [&](int column) {
        return (isOfSomeShops(m_table.column(column)) && !isForSome) ||
               wanted(column).says == SaysOther;  // credit limits
    });
    std::erase_if(behind, [this](int across) { return across < placedAt(m_key); });
    std::vector<int> numbers = usual, figures = waiting();
    std::erase_if(numbers, std::not_fn(isNumber));
    numbers.erase(std::find_if_not(numbers.rbegin(), numbers.rend(), isReadOnly).base(), numbers.end());
    std::erase_if(figures,
                  [&](int across) { return !isFilled(across) && m_columns[size_t(across)].holds != Holds::Nothing; });
    auto next = usual.begin();
    for (const int across : behind) {
        const bool isCode = isFilled(across) && figures.size() > numbers.size();
        const auto number = std::find_if(next, usual.end(), isNumber),
                   text = std::find_if(next, number, [&](int column) {
                       return !isReadOnly(column) && (isCode ? takesCode(column) : takesText(across, column));
                   });
        if (text != number) offer(across, *text);
        if (text != number || (isFilled(across) && number != usual.end())) next = text + 1;
        std::erase_if(figures, [this](int figure) { return placeOf(figure) > 0; });
    }
    std::vector<int> filled = figures, whole = numbers, typed = numbers, needed;
    std::erase_if(filled, std::not_fn(isFilled));  // blanks keep the place of figures if all are there
    std::erase_if(typed, isReadOnly);
    std::ranges::remove_copy_if(typed, std::back_inserter(needed), isFree);
    typed.resize(std::min(typed.size(), isNumber(m_key) ? filled.size() : 1));
    if (m_amount >= 0) whole.push_back(m_amount);
    for (const std::vector<int>& given : {figures, filled})
        for (const std::vector<int>& taken : {numbers, whole, needed, typed})
            for (size_t at = 0; at < given.size() && given.size() == taken.size(); ++at) offer(given[at], taken[at]);
}

bool ListProposal::takesCode(int target) const {
    return m_table.column(target).ColumnType == EtText && !(wanted(target).says & notCodes);
}

// A word is no telephone, and in a list to choose from only its items are.
bool ListProposal::takesText(int across, int target) const {
    const TZyColumn& column = m_table.column(target);
    const bool isOther = (column.isCombo() && itemLike(column.PickList, textsOf(across).value(0)) < 0) ||
                         ((wanted(target).says & (SaysMobile | SaysTelephone)) && !holds(across, isFigure));
    return !isOther && fits(across, target);
}

// What each row needs takes the only column that fits it, whatever its title: "Dues", «شارژ», "Weight".
void ListProposal::proposeNeeded() {
    std::vector<int> needed = m_targets;
    std::erase_if(needed, [this](int target) { return m_table.column(target).IsNull; });
    for (const int target : needed) {
        std::vector<int> fitting = waiting();
        std::erase_if(fitting, [&](int across) { return !fits(across, target); });
        const auto isToo = [&](int other) { return fits(fitting.front(), other); };
        if (fitting.size() == 1 && target != m_amount && std::ranges::count_if(needed, isToo) == 1)
            offer(fitting.front(), target);
    }
}

// Lines with both sides of a voucher, such as a balance behind what was paid, and balances that aren't debit less
// credit, since they began with another one: only he knows which figures count.
void ListProposal::leaveBothSides() {
    const int debit = placedAt(m_debit), credit = placedAt(m_credit);
    const auto isRest = [&](int across) {
        return inAllLines(across, [&](size_t at) {
            return magnitude(figure(across, at)) == magnitude(figure(debit, at) - figure(credit, at));
        });
    };
    std::vector<int> behind = waiting();
    std::erase_if(behind, [&](int across) {
        const auto& [title, says, holds, amounts] = m_columns[size_t(across)];
        return holds != Holds::Figures || (says & ~SaysStock) || across < std::max(debit, credit) || isRest(across);
    });
    const bool isOther = !m_window.hasOneSide && std::min(debit, credit) >= 0 && !behind.empty();
    for (const int across : isOther || haveBoth(debit, credit) ? std::vector{debit, credit} : std::vector<int>())
        if (!m_chosen.contains(across)) m_places[size_t(across)] = 0;
}

// A list with all titles of this window, or with none but these, has come from here. Its amounts were worked out before
// somebody changed quantities and prices in the spreadsheet.
void ListProposal::leaveOwnAmounts() {
    const int amount = m_table.fieldIndex(u"Price");
    const bool isChosen = m_chosen.values().contains(amount);
    if (!m_isOwn || placedRow()[1] < 0 || isChosen || !amountsFollow(m_table, m_currency)) return;
    m_leftAmounts = placedAt(amount);
    std::ranges::replace(m_places, amount, 0);
}

// ---- VAT

bool ListProposal::asksForVat() const {
    return !m_window.vat.isZero() && placedAt(m_amount) >= 0;
}

void ListProposal::sayVat(bool isIncluded) {
    m_includesVat = isIncluded;
    m_isVatSaid = true;
    propose();
}

// Quantity and price tell whether the amounts include VAT, or a column of VAT or of net amounts does. If the list has
// VAT, and nothing tells, he must look.
void ListProposal::proposeVat() {
    const OfRow row = placedRow();
    const std::vector<int> others = waiting();
    const Amount whole(100), share = whole + m_window.vat;
    std::vector<int> vats = others;
    std::erase_if(vats, [this](int across) { return m_columns[size_t(across)].says != SaysVat; });
    const auto isPart = [&](Amount of) {
        return std::ranges::any_of(vats, [&, of](int across) {
            return inAllLines(across, [&, of](size_t at) {
                return isRounded(figure(across, at), figure(row[2], at) * m_window.vat / of);
            });
        });
    };
    const auto isGrossOf = [&](int net) {
        return std::ranges::any_of(others, [&](int less) { return isGross(row[2], net, less); });
    };
    m_isVatOpen = false;
    if (!asksForVat() || m_isVatSaid) return;
    const bool areNet = areProducts(row, {}) || isPart(whole), isTitled = m_columns[size_t(row[2])].says & SaysVat;
    m_includesVat =
        isTitled ||
        (!areNet && (areProducts(row, m_window.vat) || isPart(share) || std::ranges::any_of(others, isGrossOf)));
    m_isVatOpen = !areNet && !m_includesVat && !vats.empty();
}
