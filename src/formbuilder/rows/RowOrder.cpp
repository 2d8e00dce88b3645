/*
 * Works out the order of a table's data rows by one column after another. rowOrder starts with the
 * row numbers 1, 2, 3 … as a single tie; breakTies sorts each tie by the column's SortKey, digit
 * by digit, and answers the groups that are still equal for the next column. SortKey turns
 * numbers, dictionary places or plain texts into unsigned 64-bit digits, so one sorting routine
 * serves them all. The ties are spans into the order vector and are rewritten in place, so that
 * vector must not be resized meanwhile.
 */
#include "formbuilder/rows/RowOrder.h"

#include "toolkit/table/GridTable.h"
#include "toolkit/values/AmountRules.h"

#include <QCollator>

#include <algorithm>
#include <array>
#include <bit>
#include <numeric>
#include <span>

namespace {

// The values of one column, each as a series of 64-bit digits that compare as the values do.
class SortKey {
public:
    SortKey(const GridTable& table, int column, const OrderRule& rule) : m_rule(rule) {
        if (table.column(column).isNumber())
            readNumbers(table, column);
        else if (rule.letters == Letters::Dictionary)
            readPlacesInDictionary(table, column);
        else
            readTexts(table, column);
    }

    // Digit of a text: three letters, and how many letters are left, up to four.
    quint64 digit(int row, int depth) const {
        if (m_starts.empty()) return m_numbers[size_t(row)][size_t(depth)];
        // The depth must not pass the end of the text. goesOn sees to that, as it allows another
        // digit only when more letters follow.
        const QStringView rest = text(row).sliced(depth * lettersOfDigit);
        quint64 letters = 0;
        for (qsizetype at = 0; at < lettersOfDigit; ++at)
            letters = (letters | (at < rest.size() ? rest[at].unicode() : 0)) << 16;
        // The count fills the low 16 bits that the shifts left free. "abc" and "abcd" share their
        // letters but end in 3 and 4, so the shorter comes first.
        return directed(letters | quint64(std::min(rest.size(), lettersOfDigit + 1)));
    }

    // Numbers have exactly two digits. For texts one row can speak for a whole tie: equal digits
    // mean equal counts, and a count of 4 says that each has more letters, while a smaller one
    // says that the texts are equal to their ends.
    bool goesOn(int row, int depth) const {
        return m_starts.empty() ? depth == 0 : text(row).size() > (depth + 1) * lettersOfDigit;
    }

private:
    static constexpr qsizetype lettersOfDigit = 3, usualLength = 40;

    // Inverting all bits reverses the order but keeps equal digits equal, so tied rows stay in
    // their order in a descending sort, too.
    quint64 directed(quint64 digit) const { return m_rule.ascending ? digit : ~digit; }

    std::array<quint64, 2> digitsOf(Amount number) const {
        constexpr quint64 sign = quint64(1) << 63;
        const auto units = std::bit_cast<__int128>(number);  // an amount is one whole number
        // Flipping the sign bit puts negative numbers first in an unsigned comparison: the high
        // half of -1 becomes 0x7FFF…, that of 0 becomes 0x8000….
        return {directed(quint64(units >> 64) ^ sign), directed(quint64(units))};
    }

    void readNumbers(const GridTable& table, int column) {
        m_numbers.resize(size_t(table.rowCount()));
        for (const int row : table.dataRows()) m_numbers[size_t(row)] = digitsOf(amountOrZero(table.cell(column, row)));
    }

    void readTexts(const GridTable& table, int column) {  // side by side: each is read again for every digit
        m_starts.reserve(size_t(table.rowCount()) + 1);
        // Two zeros, for the empty title row and for the start of row 1. Each later entry ends one
        // row and starts the next, so the rows must be read in ascending order without gaps.
        m_starts = {0, 0};  // the title row has none
        // Only an estimate from the middle row, to spare reallocations; it is capped so that one
        // long text can't inflate it.
        m_letters.reserve(table.rowCount() * table.cell(column, table.rowCount() / 2).left(usualLength).size());
        for (const int row : table.dataRows()) {
            m_letters += table.cell(column, row);
            m_starts.push_back(m_letters.size());
        }
    }

    QStringView text(int row) const {
        return {m_letters.constData() + m_starts[size_t(row)], m_letters.constData() + m_starts[size_t(row) + 1]};
    }

    void readPlacesInDictionary(const GridTable& table, int column) {
        QCollator collator{QLocale(QLocale::Persian)};
        collator.setCaseSensitivity(Qt::CaseInsensitive);
        std::vector<std::pair<QCollatorSortKey, int>> words;
        for (int row = 0; row < table.rowCount(); ++row)
            words.emplace_back(collator.sortKey(table.cell(column, row)), row);
        std::sort(words.begin(), words.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
        m_numbers.resize(words.size());
        // Equal words share the place of the first of them: a, a, b get 0, 0, 2. The title row
        // takes a place as well, which doesn't change how the others compare.
        for (size_t at = 0, place = 0; at < words.size(); ++at) {
            if (words[place].first < words[at].first) place = at;
            m_numbers[size_t(words[at].second)] = {directed(place), 0};
        }
    }

    OrderRule m_rule;
    std::vector<std::array<quint64, 2>> m_numbers;
    QString m_letters;
    std::vector<qsizetype> m_starts;
};

// Compared by digit and then by row, so that std::sort, which isn't stable, still keeps equal rows
// in order.
struct Place {
    quint64 digit = 0;
    int row = 0;
    auto operator<=>(const Place&) const = default;
};

// The places come in the order of their rows, and equal digits keep it. A byte that all have alike costs nothing.
void sortByDigit(std::vector<Place>& places, quint64 differing, std::vector<Place>& spare) {
    constexpr size_t worthCounting = 64;
    if (places.size() < worthCounting) return std::sort(places.begin(), places.end());
    spare.resize(places.size());
    // From the lowest byte to the highest. Each pass keeps the order of the one before among equal
    // bytes, so the last pass leaves the whole digit sorted.
    for (int shift = 0; shift < 64; shift += 8) {
        if (quint8(differing >> shift) == 0) continue;
        std::array<size_t, 256> starts{};
        for (const Place& place : places) ++starts[quint8(place.digit >> shift)];
        // Turns counts into first positions: 2, 0, 3 become 0, 2, 2.
        std::exclusive_scan(starts.begin(), starts.end(), starts.begin(), size_t(0));
        for (const Place& place : places) spare[starts[quint8(place.digit >> shift)]++] = place;
        places.swap(spare);
    }
}

struct Tie {  // rows that are equal before this digit
    std::span<int> rows;
    int depth = 0;
};

// Answers the rows that this key can't tell apart either.
std::vector<Tie> breakTies(std::vector<Tie> ties, const SortKey& key) {
    std::vector<Tie> left;
    std::vector<Place> places, spare;
    const auto keepTied = [&](std::span<int> rows, int depth) {
        // A single row has found its place. A tie with further digits goes back on the stack; one
        // without is left to the next column.
        if (rows.size() > 1) key.goesOn(rows[0], depth) ? ties.push_back({rows, depth + 1}) : left.push_back({rows});
    };
    while (!ties.empty()) {
        // A copy, since the entry is popped and keepTied may make the vector reallocate.
        const auto [rows, depth] = ties.back();
        ties.pop_back();
        places.resize(rows.size());
        quint64 differing = 0;
        for (size_t at = 0; at < rows.size(); ++at) {
            places[at] = {key.digit(rows[at], depth), rows[at]};
            // Collects each bit in which some digit differs from the first; zero means that all
            // are equal and needs no sorting.
            differing |= places[at].digit ^ places[0].digit;
        }
        if (differing == 0) {
            keepTied(rows, depth);
            continue;
        }
        sortByDigit(places, differing, spare);
        for (size_t first = 0, end = 0; first < rows.size(); first = end) {
            // Overwriting the rows is harmless here, as places holds their numbers. Each group
            // comes out in ascending row order, which sortByDigit relies on at the next depth.
            for (; end < rows.size() && places[end].digit == places[first].digit; ++end) rows[end] = places[end].row;
            keepTied(rows.subspan(first, end - first), depth);
        }
    }
    return left;
}

}  // namespace

std::vector<int> rowOrder(const GridTable& table, const std::vector<int>& columns, const OrderRule& rule) {
    std::vector<int> order(size_t(std::max(0, table.rowCount() - 1)));
    std::iota(order.begin(), order.end(), 1);
    std::vector<Tie> ties{{order}};
    // A further key is built only while ties are left, so later columns often aren't read at all.
    for (const int column : columns)
        if (column > 0 && !ties.empty()) ties = breakTies(std::move(ties), SortKey(table, column, rule));
    return order;
}
