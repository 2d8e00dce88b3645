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
                   notCodes = SaysNote | SaysUnit | SaysBank | SaysMobile | SaysTelephone,
                   ofGoods = ofCounts | ofPrices | SaysPrice | SaysReorderLevel;

std::vector<int> only(std::vector<int> columns, const std::function<bool(int column)>& such) {
    std::erase_if(columns, std::not_fn(such));
    return columns;
}

std::vector<int> firstColumns(std::vector<int> columns, size_t count) {
    columns.resize(std::min(columns.size(), count));
    return columns;
}

}  // namespace

// What he has chosen places no other column, unless it was the last one that contended for a title. It may leave one
// without its place.
void ListProposal::propose() {
    m_places = m_proposed;
    for (const auto& [across, column] : m_chosen) {
        std::ranges::replace(m_places, column, 0);
        m_places[size_t(across)] = column;
        proposeByTitles(m_targets);
    }
    m_names = findNames();
    for (const int across : only(waiting(), std::bind_front(&ListProposal::isOpen, this)))
        m_places[size_t(across)] = Open;
    const bool isChosen = std::ranges::count(m_chosen, std::pair(placedAt(m_amount), m_amount)) > 0;
    if (m_hasOldAmounts && !isChosen) std::ranges::replace(m_places, m_amount, int(Left));
    proposeVat();
}

void ListProposal::placeAll() {
    offer(m_keyAcross, m_key);
    m_names = findNames();
    if (m_names >= 0 && (m_columns[size_t(m_names)].says != 0 || areNamesOfKey(m_names))) offer(m_names, nameOf(m_key));
    proposeByTitles(m_workedOut);
    proposeByTitles(m_targets);
    proposeProducts();
    if (m_lines.titles.isEmpty()) proposeInOrder();
    proposeNeeded();
    leaveBothSides();
    leavePacks();
    leaveNamesAlone();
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
    std::erase_if(columns, [this](int across) {
        return m_places[size_t(across)] != 0 || std::ranges::count(m_chosen, std::pair(across, 0)) > 0;
    });
    return columns;
}

std::vector<int> ListProposal::waiting(Holds kind) const {
    return only(waiting(), [&](int across) { return m_columns[size_t(across)].holds == kind; });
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
        (m_window.hasOneSide && haveBoth(across, placedAt(otherSide(target)))))
        return false;
    return says == 0 || (holds != Holds::Texts && (!isOfGoods || (areRelated(says, ours.says) && !isOtherPrice)));
}

bool ListProposal::isNeeded(int target) const {
    const TZyColumn& column = m_table.column(target);
    return !column.IsNull && (column.isDate() || column.Default.isEmpty());
}

// What came into an account is a credit of who paid it, and what has left it has a minus: the credit is offered first.
std::vector<int> ListProposal::freeFor(int across) const {
    std::vector<int> free = only(m_targets, [&](int target) { return fits(across, target); });
    const auto isBelow = [](Amount amount) { return amount < Amount(); };
    const bool isMoved = m_window.hasOneSide && std::ranges::any_of(m_columns[size_t(across)].amounts, isBelow);
    std::ranges::stable_partition(free, [side = isMoved * m_credit](int target) { return target == side; });
    return free;
}

// What no place has taken is asked for while there is one. So is what may lessen the amount in front of it.
bool ListProposal::isOpen(int across) const {
    const Holds kind = m_columns[size_t(across)].holds;
    const unsigned says = m_columns[size_t(across)].says;
    const auto isMoney = [this](int column) { return (wanted(column).says & (SaysTotal | SaysPrice)) != 0; };
    const int last = int(m_places.rend() - std::find_if(m_places.rbegin(), m_places.rend(), isMoney)) - 1;
    const unsigned others = says & ~(SaysReduction | (m_window.vat.isZero() ? SaysVat : 0U));
    const auto isPart = [&](size_t at) { return magnitude(figure(across, at)) <= figure(last, at); };
    const bool mayLessen = last < across && others == 0 && inAllLines(across, isPart);
    const auto isAsked = [&](int target) { return kind > Holds::Texts || isNeeded(target); };
    return !m_isCopy && kind != Holds::Nothing && (mayLessen || std::ranges::any_of(freeFor(across), isAsked));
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

bool ListProposal::haveBoth(int one, int other) const {
    const auto hasBoth = [&](size_t at) { return !(figure(one, at) * figure(other, at)).isZero(); };
    return std::ranges::any_of(std::views::iota(size_t(0), m_columns.front().amounts.size()), hasBoth);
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
            std::vector<int> claims = only(free, [&](int across) { return isMeant(m_columns[size_t(across)], ours); });
            const auto leadsOn = [&](int across, const std::vector<int>& others) {
                return std::ranges::any_of(others, [&](int other) { return leadsTo(across, other); });
            };
            const std::vector<int> rivals = claims;
            const std::vector<int> unknown =
                only(waiting(Holds::Figures), [&](int across) { return m_columns[size_t(across)].says == 0; });
            if (std::ranges::any_of(claims, [&](int across) { return leadsOn(across, unknown); })) continue;
            std::erase_if(claims, [&](int across) { return leadsOn(across, rivals); });
            if (claims.size() == 1 || (ours.holds == Holds::Texts && !claims.empty())) offer(claims.front(), target);
        }
}

// A quantity, a price and an amount, whatever stands above them, unless the amount leads to another one.
void ListProposal::proposeProducts() {
    const std::array vats{Amount(), m_window.vat};
    const auto mayBe = [this](int target) { return placedAt(target) < 0 ? waiting() : std::vector{placedAt(target)}; };
    for (const int count : mayBe(m_count))
        for (const int price : mayBe(m_price))
            for (const int amount : mayBe(m_amount)) {
                const OfRow row{count, price, amount};
                const size_t columns = std::set(row.begin(), row.end()).size();
                const auto isProduct = [&](Amount vat) { return areProducts(row, vat); };
                if (columns < 3 || m_amount < 0 || std::ranges::none_of(vats, isProduct)) continue;
                offer(count, m_count);
                offer(price, m_price);
                const auto isNext = [&](int other) { return leadsTo(amount, other); };
                if (std::ranges::none_of(waiting(), isNext)) offer(amount, m_amount);
                return;
            }
}

// A list without titles is certain where it lies as the window's columns do, with those that a row fills by itself or
// without them, and where it has all figures that are typed in a row, or one. Behind a new name each text has the next
// column that takes it.
void ListProposal::proposeInOrder() {
    const auto isTyped = [this](int column) { return !m_table.column(column).ReadOnly; };
    const auto isNumber = [this](int column) { return takesNumbers(m_table.column(column)); };
    const auto isNoName = [this](int column) { return column != nameOf(m_key); };
    const auto isFree = [this, isForSome = isOfSomeShops(m_table.column(m_key))](int column) {
        return placedAt(column) < 0 && (isForSome || !isOfSomeShops(m_table.column(column))) &&
               wanted(column).says != SaysOther;  // credit limits
    };
    const auto isBehind = [this](int across) { return across > placedAt(m_key); };
    const auto isFigure = [this](int across) { return m_columns[size_t(across)].holds == Holds::Figures; };
    const auto isNoText = [this](int across) {
        return std::set{Holds::Nothing, Holds::Figures}.contains(m_columns[size_t(across)].holds);
    };
    const auto isNewName = [this](int across) {
        return !m_known.areCodes && m_columns[size_t(across)].holds == Holds::Texts;
    };
    const std::vector<int>& shown = m_table.screenColumns();
    std::vector<int> all = only({std::ranges::find(shown, m_key), shown.end()}, isFree);
    const std::vector<int> typed = only(all, isTyped), numbers = only(typed, isNumber),
                           listed = only(waiting(), isBehind), figures = only(listed, isNoText);
    // Behind the amount, or the last figure that is typed, stand those that a list from elsewhere doesn't have.
    std::vector<int> ends = firstColumns(typed, 1);
    ends.insert(ends.end(), numbers.begin(), numbers.end());
    ends.push_back(m_amount);
    const auto last = std::ranges::find_first_of(all | std::views::reverse, ends).base();
    all.erase(std::remove_if(last, all.end(), std::not_fn(isTyped)), all.end());
    for (const std::vector<int>& columns : {all, only(all, isNoName), typed})
        offerInOrder(listed, firstColumns(columns, listed.size()));
    offerInOrder(figures, numbers);
    offerInOrder(only(figures, isFigure), numbers);
    offerInOrder(only(waiting(), isFigure), firstColumns(numbers, 1));
    for (const int across : only(waiting(), isNewName))
        for (const int column : only(typed, std::bind_front(&ListProposal::mayLieAt, this, across)))
            offer(across, column);
}

// Each column of the list goes to the one in its place, or none does.
void ListProposal::offerInOrder(const std::vector<int>& listed, const std::vector<int>& columns) {
    const bool isAlike = std::ranges::equal(listed, columns, std::bind_front(&ListProposal::mayLieAt, this));
    for (size_t at = 0; isAlike && at < listed.size(); ++at) offer(listed[at], columns[at]);
}

// Codes and cheques' numbers are texts, but no bank or unit is written in figures, and no telephone in words. In a list
// to choose from only its items are. A blank column has the place of what no row needs.
bool ListProposal::mayLieAt(int across, int column) const {
    const TZyColumn& there = m_table.column(column);
    const unsigned says = wanted(column).says;
    const int names = nameOf(m_key);
    const Holds kind = m_columns[size_t(across)].holds;
    const bool isCode = kind == Holds::Figures && there.ColumnType == EtText && !there.ReadOnly && !(says & notCodes),
               isNoItem = kind == Holds::Texts && there.isCombo() && itemLike(there.PickList, textsOf(across)[0]) < 0,
               isNoName =
                   isKnownText(&there) && (holds(across, isWrittenCode) || (column == names && across != m_names)),
               isWord = (says & (SaysMobile | SaysTelephone)) && !holds(across, isFigure);
    if (column == m_key || kind == Holds::Nothing) return column == m_key || there.IsNull;
    return (isCode || fits(across, column)) && !isNoItem && !isNoName && !isWord;
}

// What each row needs takes the only column that fits it, whatever its title: "Dues", «شارژ», "Weight". Only a debit
// may be the wrong side: "Withdrawal" among receipts. A description takes the first text or day that is left.
void ListProposal::proposeNeeded() {
    std::vector<int> needed = only(m_targets, std::bind_front(&ListProposal::isNeeded, this));
    std::erase(needed, m_amount);  // a calculation or a title tells it from the price
    const auto isText = [this](int across) {
        return std::set{Holds::Texts, Holds::Days}.contains(m_columns[size_t(across)].holds);
    };
    for (const int target : needed) {
        const bool isNote = wanted(target).says & SaysNote;
        const std::vector<int> fitting = isNote ? firstColumns(only(waiting(), isText), 1)
                                                : only(waiting(), [&](int across) { return fits(across, target); });
        const auto isCertain = [&](int across) {
            const auto isToo = [&](int other) { return fits(across, other); };
            const bool isDebit = m_columns[size_t(across)].says & SaysDebit,
                       mayBeAmount = target == m_price && isToo(m_amount);
            return isNote || (!isDebit && !mayBeAmount && std::ranges::count_if(needed, isToo) == 1);
        };
        if (fitting.size() == 1 && isCertain(fitting.front())) offer(fitting.front(), target);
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
    const std::vector<int> behind = only(waiting(), [&](int across) {
        const auto& [title, says, holds, amounts] = m_columns[size_t(across)];
        return holds == Holds::Figures && !(says & ~SaysStock) && across > std::max(debit, credit) && !isRest(across);
    });
    const bool areOther =
        m_window.hasOneSide ? haveBoth(debit, credit) : std::min(debit, credit) >= 0 && !behind.empty();
    for (const int side : areOther ? std::vector{m_debit, m_credit} : std::vector<int>())
        std::ranges::replace(m_places, side, 0);
}

// "Pieces" beside cartons may be all of them or the loose ones, unless the amounts tell. What looks like a quantity, a
// price and an amount, but was pasted among cartons and packs, may be those.
void ListProposal::leavePacks() {
    const auto holding = [this](const char* field) { return placedAt(m_table.fieldIndex(QString(field))); };
    const int pieces = std::max(placedAt(m_count), 0);
    const bool arePieces = m_columns[size_t(pieces)].says & ~wanted(m_count).says & SaysPieces;
    const auto areBeside = [&](const char* packs) { return haveBoth(pieces, holding(packs)); };
    if (arePieces && std::ranges::any_of(std::array{"FCountK", "FCountB"}, areBeside) && holding("FCountJ") < 0 &&
        !areProducts(placedRow(), {}))
        std::ranges::replace(m_places, m_count, 0);
    if (m_lines.titles.isEmpty() && placedAt(m_key) < 0 && isOfSomeShops(m_table.column(m_key)))
        m_places.assign(m_places.size(), 0);
}

// Figures that a row works out by itself, such as the net pay, are open where the list would bring names alone.
void ListProposal::leaveNamesAlone() {
    const auto isFigure = [this](int column) { return takesNumbers(m_table.column(column)); };
    const auto isWorkedOut = [this](int column) { return std::ranges::count(m_workedOut, column) > 0; };
    if (std::ranges::none_of(filled(), isFigure)) std::ranges::replace_if(m_places, isWorkedOut, 0);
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
    const std::vector<int> vats =
        only(others, [this](int across) { return m_columns[size_t(across)].says == SaysVat; });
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
