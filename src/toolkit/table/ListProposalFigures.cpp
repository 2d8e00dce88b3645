// Where figures and days of a list go. What is certain has its place, and the rest is open.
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

namespace {

constexpr unsigned ofGoods = SaysQuantity | SaysStock | SaysCounted | SaysPrice | SaysPurchasePrice | SaysSalePrice |
                             SaysReorderLevel,
                   ofPrices = SaysPurchasePrice | SaysSalePrice;

}  // namespace

void ListProposal::propose() {
    m_places = m_given.empty() ? std::vector<int>(m_columns.size()) : m_given;
    m_leftAmounts = -1;
    for (const auto& [across, column] : m_chosen.asKeyValueRange()) {
        std::ranges::replace(m_places, column, 0);
        m_places[size_t(across)] = column;
    }
    if (m_given.empty()) {
        if (m_keyAcross >= 0 && mayGo(m_keyAcross) && isFree(m_key)) m_places[size_t(m_keyAcross)] = m_key;
        proposeTexts();
        if (m_debit > 0 && m_credit > 0) proposeClosing();
        proposeByTitles();
        proposeProducts();
        if (m_lines.titles.isEmpty()) proposeInOrder();
        proposeNeeded();
        leaveDoubtful();
        for (int& column : m_places) {  // prices and amounts in currency have columns of their own
            const int own = m_table.fieldIndex(m_table.column(column).FieldName + m_currency);
            if (own > 0 && m_table.column(own).Visible() && placedAt(own) < 0) column = own;
        }
    }
    leaveOwnAmounts();
    proposeVat();
    std::vector<int> open;
    for (int across = 0; across < int(m_places.size()) && m_given.empty(); ++across)
        if (isOpen(across)) open.push_back(across);
    for (const int across : open) m_places[size_t(across)] = Open;
    m_names = findNames();
}

// ---- what may go where

bool ListProposal::mayGo(int across) const {
    return placeOf(across) == 0 && !m_chosen.contains(across) && across != m_leftAmounts;
}

bool ListProposal::isFree(int target) const {
    return placedAt(target) < 0 && std::ranges::count(m_targets, target) > 0;
}

// A line of a voucher has one side.
bool ListProposal::takesOtherSide(int across, int target) const {
    const int other = placedAt(target == m_debit ? m_credit : m_debit);
    const auto isAlone = [&](size_t at) { return (figure(across, at) * figure(other, at)).isZero(); };
    return m_window.hasOneSide && (target == m_debit || target == m_credit) && other >= 0 && other != across &&
           !inAllLines(across, isAlone);
}

// Words of goods are clear where goods are: stock is no reorder level. Elsewhere a "Balance" may be what somebody owes.
bool ListProposal::fits(int across, int target) const {
    if (takesOtherSide(across, target)) return false;
    const auto& [title, says, holds, amounts, areZeros, isOurs] = m_columns[size_t(across)];
    const TZyColumn& column = m_table.column(target);
    const unsigned ours = wanted(target).says;
    const bool isOfGoods = target == m_amount || (ours & ofGoods),
               isWeight = says == SaysOther && (ours & SaysQuantity);
    if (!takesNumbers(column)) return holds == (column.isDate() ? Holds::Days : Holds::Texts) && says == 0;
    return holds == Holds::Figures && !isOfSomeShops(column) &&
           (!isOfGoods || says == 0 || isWeight || areRelated(says, ours));
}

// A row that has its quantity and amount has its price.
std::vector<int> ListProposal::freeFor(int across) const {
    const int price = m_table.fieldIndex("Fi" + m_currency);
    const bool hasPrice = placedAt(m_table.fieldIndex(u"FCount")) >= 0 && placedAt(m_amount) >= 0;
    std::vector<int> targets = m_targets;
    std::erase_if(targets, [&](int target) {
        return !isFree(target) || !fits(across, target) || (target == price && hasPrice) ||
               (m_columns[size_t(across)].isOurs && m_table.column(target).IsNull);
    });
    return targets;
}

// What no place has taken is asked for while there is one. So is what would change the amounts with which the list
// ends.
bool ListProposal::isOpen(int across) const {
    const auto& [title, says, holds, amounts, areZeros, isOurs] = m_columns[size_t(across)];
    const auto isMoney = [this](int column) { return column > 0 && (wanted(column).says & (SaysTotal | SaysPrice)); };
    const int last = int(std::find_if(m_places.rbegin(), m_places.rend(), isMoney).base() - m_places.begin()) - 1;
    const bool changesAmounts = (says == SaysReduction || (says == SaysVat && m_window.vat.isZero())) && last >= 0 &&
                                last < across && !m_chosen.contains(last);
    return mayGo(across) && (holds == Holds::Figures || holds == Holds::Days) && !areZeros &&
           (changesAmounts || !freeFor(across).empty());
}

// ---- proofs

// Lines without any figure prove nothing.
bool ListProposal::inAllLines(int shown, const Test& test) const {
    const std::vector<Amount>& amounts = m_columns[size_t(shown)].amounts;
    return !std::ranges::all_of(amounts, &Amount::isZero) &&
           std::ranges::all_of(std::views::iota(size_t(0), amounts.size()), test);
}

Amount ListProposal::figure(int across, size_t at) const {
    return across < 0 ? Amount() : m_columns[size_t(across)].amounts[at];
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
    return !m_window.vat.isZero() && inAllLines(gross, [&](size_t at) {
        return isRounded(figure(gross, at), (figure(net, at) - figure(less, at)) * share / whole);
    });
}

// Fee − reduction = to pay, and net + VAT = gross. Where the paper adds VAT itself, the net amount counts.
bool ListProposal::leadsTo(int from, int to) const {
    const bool addsVat = !m_window.vat.isZero();
    if (isGross(from, to) || isGross(to, from)) return isGross(from, to);
    return std::ranges::any_of(std::views::iota(0, int(m_columns.size())), [&](int by) {
        const bool isVat = m_columns[size_t(by)].says == SaysVat, isForward = from < to && by < to;
        const auto [net, gross] = isVat && addsVat ? std::pair(to, from) : std::pair(from, to);
        if (by == from || by == to || placeOf(by) > 0 || m_columns[size_t(by)].holds != Holds::Figures) return false;
        const auto isSum = [&](size_t at) { return figure(net, at) + figure(by, at) == figure(gross, at); };
        const auto isRest = [&](size_t at) { return figure(from, at) - figure(by, at) == figure(to, at); };
        return ((isVat || isForward) && inAllLines(gross, isSum)) ||
               (isForward && !isVat && (inAllLines(to, isRest) || isGross(to, from, by)));
    });
}

// ---- proposals

// A title that means one column of the window, and none but this one does. Of several amounts the one counts to which
// the others lead. In a list from this window, and for days, the very titles count.
void ListProposal::proposeByTitles() {
    static constexpr Meant nearestFirst[] = {
        [](const Column& given, const Column& ours) { return given.title == ours.title; },
        [](const Column& given, const Column& ours) {
            return given.title == ours.title || sayTheSame(given.says, ours.says);
        },
        [](const Column& given, const Column& ours) { return areWider(given.says, ours.says); }};
    const auto all = std::views::iota(0, int(m_columns.size()));
    m_isContended = false;
    QSet<int> contended;
    for (const Meant isMeant : nearestFirst)
        for (const int target : m_targets) {
            const auto means = [&](int across, int place) {
                const TZyColumn& column = m_table.column(place);
                const Column& given = m_columns[size_t(across)];
                const bool isOwn = isMeant == nearestFirst[0] && takesNumbers(column) && !m_isOwn;
                return (takesNumbers(column) || column.isDate()) && !isOwn && isFree(place) && mayGo(across) &&
                       !given.title.isEmpty() && isMeant(given, wanted(place));
            };
            std::vector<int> claims;
            std::ranges::copy_if(all, std::back_inserter(claims), [&](int across) {
                return means(across, target) &&
                       std::ranges::count_if(m_targets, [&](int place) { return means(across, place); }) == 1;
            });
            const std::vector<int> rivals = claims;
            std::erase_if(claims, [&](int across) {
                return std::ranges::any_of(rivals,
                                           [&](int other) { return other != across && leadsTo(across, other); });
            });
            if (claims.size() == 1 && !contended.contains(target)) m_places[size_t(claims.front())] = target;
            if (claims.size() > 1) contended << target;
        }
    m_isContended = contended.contains(m_amount);
}

// A trial balance ends with the sides on which the accounts stand: what they come to by all columns in front.
void ListProposal::proposeClosing() {
    std::vector<int> debits, credits;
    for (int across = 0; across < int(m_columns.size()); ++across) {
        if (mayGo(across) && (m_columns[size_t(across)].says & SaysDebit)) debits.push_back(across);
        if (mayGo(across) && (m_columns[size_t(across)].says & SaysCredit)) credits.push_back(across);
    }
    const size_t last = debits.size() - 1;
    if (debits.size() < 2 || credits.size() != debits.size() || !isFree(m_debit) || !isFree(m_credit)) return;
    for (size_t at = 0; at < m_columns.front().amounts.size(); ++at) {
        Amount rest;
        for (size_t pair = 0; pair <= last; ++pair) {
            const Amount balance = figure(debits[pair], at) - figure(credits[pair], at);
            rest += pair == last ? -balance : balance;
        }
        if (!rest.isZero()) return;
    }
    m_places[size_t(debits[last])] = m_debit;
    m_places[size_t(credits[last])] = m_credit;
}

// A quantity, a price and an amount, whatever stands above them.
void ListProposal::proposeProducts() {
    const int ours[] = {m_table.fieldIndex(u"FCount"), m_table.fieldIndex("Fi" + m_currency), m_amount};
    const int width = int(m_columns.size());
    const auto mayBe = [&](int across, int target) {
        return m_columns[size_t(across)].holds == Holds::Figures &&
               (placeOf(across) == target || (mayGo(across) && placedAt(target) < 0));
    };
    std::vector<OfRow> found;
    for (int place = 0; place < width * width * width && m_amount >= 0; ++place) {
        const OfRow of{place / width / width, place / width % width, place % width};
        const bool isInOrder = of[0] < of[1] || placeOf(of[0]) > 0 || placeOf(of[1]) > 0;
        if (of[0] != of[1] && of[1] != of[2] && of[0] != of[2] && isInOrder && mayBe(of[0], ours[0]) &&
            mayBe(of[1], ours[1]) && mayBe(of[2], ours[2]) && (areProducts(of, {}) || areProducts(of, m_window.vat)))
            found.push_back(of);
    }
    for (size_t part = 0; part < (m_isContended ? 2 : 3) && found.size() == 1; ++part)
        m_places[size_t(found[0][part])] = ours[part];
}

// Without titles a list has the window's own order, as if typed: its texts, and its figures if there are as many as a
// row has up to the last one that is typed, with the amount or without it. A single figure is the first one that is
// typed.
void ListProposal::proposeInOrder() {
    const auto column = [this](int index) -> const TZyColumn& { return m_table.column(index); };
    const auto isNumber = [&](int index) { return index > 0 && takesNumbers(column(index)); };
    const auto isFigure = [this](int across) { return m_columns[size_t(across)].holds == Holds::Figures; };
    const int width = int(m_columns.size()), first = placedAt(m_key);
    const auto behind = std::views::iota(first + 1, width);
    std::vector<int> usual, numbers, places(size_t(width), 0);
    for (int col = m_table.realCol(m_key) + 1; col < m_table.VisibleColumn(); ++col)
        if (const TZyColumn& next = *m_table.ColumnByCol(col);
            next.ColumnType != EtImage && (!isOfSomeShops(next) || isOfSomeShops(column(m_key))))
            usual.push_back(next.index());
    std::ranges::copy_if(usual, std::back_inserter(numbers), isNumber);
    const auto figures = std::ranges::count_if(behind, isFigure);
    auto next = usual.begin();
    for (const int across : behind) {
        const bool isEmpty = textsOf(across).isEmpty(), areNames = areNamesOfKey(across),
                   isDigits = holds(across, ::isFigure);
        const auto takes = [&](int index) {
            const unsigned says = wanted(index).says;
            const bool isOther = says & (isDigits ? SaysNote | SaysUnit : SaysMobile | SaysTelephone),
                       isCode = isFigure(across) && figures > std::ssize(numbers),  // of a group, say
                isNoItem = column(index).isCombo() && !isCode &&
                           itemLike(column(index).PickList, textsOf(across).value(0)) < 0,
                       isPassed = isNoItem || (figures == 1 && isNumber(index) && column(index).ReadOnly);
            return isEmpty || areNames || !(isKnownText(&column(index)) || isOther || isPassed);
        };
        const auto to = std::find_if(next, usual.end(), takes);
        if (to == usual.end()) break;
        if (!isEmpty && isNumber(*to) && !isFigure(across)) continue;
        places[size_t(across)] = areNames ? 0 : *to;
        next = to + 1;
    }
    const auto isTyped = [&](int index) { return !column(index).ReadOnly; };
    const auto takes = std::find_if(numbers.rbegin(), numbers.rend(), isTyped).base() - numbers.begin();
    const auto given = std::ranges::count_if(std::views::iota(0, width), [&](int across) {
        return isFigure(across) && (places[size_t(across)] == 0 || isNumber(places[size_t(across)]));
    });
    const auto placed =
        std::ranges::count_if(behind, [&](int across) { return isFigure(across) && isNumber(places[size_t(across)]); });
    const bool haveOrder = given == placed && (given == 1 || given == takes || (m_amount >= 0 && given == takes + 1));
    for (const int across : behind)
        if (const int to = places[size_t(across)];
            to > 0 && isFree(to) && mayGo(across) && (haveOrder || !isNumber(to)))
            m_places[size_t(across)] = to;
}

// What each row needs takes the only column that fits it, whatever its title: "Dues", «شارژ», "Weight". What the window
// works out itself, such as the stock, comes last.
void ListProposal::proposeNeeded() {
    const auto all = std::views::iota(0, int(m_columns.size()));
    const auto takes = [this](int target, int across) {
        const bool isOtherPrice = m_columns[size_t(across)].says & ofPrices & ~wanted(target).says;
        return !m_table.column(target).IsNull && isFree(target) && mayGo(across) && !isOtherPrice &&
               fits(across, target);
    };
    for (const int target : m_targets) {
        std::vector<int> fitting;
        std::ranges::copy_if(all, std::back_inserter(fitting), [&](int across) { return takes(target, across); });
        const auto others =
            std::ranges::stable_partition(fitting, [this](int across) { return !m_columns[size_t(across)].isOurs; });
        if (others.size() < fitting.size()) fitting.erase(others.begin(), others.end());
        if (fitting.size() == 1 &&
            std::ranges::count_if(m_targets, [&](int place) { return takes(place, fitting.front()); }) == 1)
            m_places[size_t(fitting.front())] = target;
    }
}

// Where money leads to a figure that nobody knows, only he knows which of them counts. So it is where lines have both
// sides of a voucher, such as a balance behind what was paid.
void ListProposal::leaveDoubtful() {
    const auto all = std::views::iota(0, int(m_columns.size()));
    const auto isDoubtful = [&](int across) {
        const bool isMoney = !(wanted(placeOf(across)).says & (SaysQuantity | SaysStock | SaysCounted));
        return takesOtherSide(across, placeOf(across)) ||
               (isMoney && std::ranges::any_of(all, [&](int other) {
                    return m_columns[size_t(other)].says == 0 && !m_columns[size_t(other)].isOurs && mayGo(other) &&
                           m_columns[size_t(other)].holds == Holds::Figures && leadsTo(across, other);
                }));
    };
    std::vector<int> doubtful;
    std::ranges::copy_if(all, std::back_inserter(doubtful), [&](int across) {
        return m_columns[size_t(across)].holds == Holds::Figures && placeOf(across) > 0 && !m_chosen.contains(across) &&
               isDoubtful(across);
    });
    for (const int across : doubtful) m_places[size_t(across)] = 0;
}

// A list with all titles of this window, or with none but these, has come from here. Its amounts were worked out before
// somebody changed quantities and prices in the spreadsheet.
void ListProposal::leaveOwnAmounts() {
    const int price = placedAt(m_table.fieldIndex("Fi" + m_currency)), amount = m_table.fieldIndex(u"Price");
    if (!m_isOwn || price < 0 || m_chosen.values().contains(amount) || !amountsFollow(m_table, m_currency)) return;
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
    const int amount = placedAt(m_amount);
    const OfRow row{placedAt(m_table.fieldIndex(u"FCount")), placedAt(m_table.fieldIndex("Fi" + m_currency)), amount};
    const auto all = std::views::iota(0, int(m_columns.size()));
    const Amount whole(100), share = whole + m_window.vat;
    const auto vat = std::ranges::find(m_columns, unsigned(SaysVat), &Column::says);
    m_isVatOpen = false;
    if (!asksForVat() || m_isVatSaid) return;
    const auto isPart = [&](Amount of) {
        return vat != m_columns.end() && inAllLines(int(vat - m_columns.begin()), [&, of](size_t at) {
                   return isRounded(vat->amounts[at], figure(amount, at) * m_window.vat / of);
               });
    };
    const auto isGrossOf = [&](int net) {
        return mayGo(net) &&
               std::ranges::any_of(all, [&](int less) { return mayGo(less) && isGross(amount, net, less); });
    };
    m_includesVat = (m_columns[size_t(amount)].says & SaysVat) || areProducts(row, m_window.vat) || isPart(share) ||
                    std::ranges::any_of(all, isGrossOf);
    m_isVatOpen = vat != m_columns.end() && !m_includesVat && !areProducts(row, {}) && !isPart(whole);
}
