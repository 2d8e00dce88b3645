// Sorting moves the values of the rows; colours and flags stay at their places on the screen.
#include "toolkit/table/GridStore.h"
#include "toolkit/values/Texts.h"

#include <algorithm>

namespace {

// Holds a row's key ready beside its number, so that comparisons neither read the cell nor parse
// it again.
template <class Key>
struct Keyed {
    Key key;
    int row;
};

// Descending order swaps the operands instead of reversing the result. Rows with equal keys thus
// keep their present order in both directions.
template <class Key>
void sortKeys(std::vector<Keyed<Key>>& keys, bool ascending) {
    if (ascending)
        std::stable_sort(keys.begin(), keys.end(), [](const auto& a, const auto& b) { return a.key < b.key; });
    else
        std::stable_sort(keys.begin(), keys.end(), [](const auto& a, const auto& b) { return b.key < a.key; });
}

// Rows without a number come first, whatever the direction.
std::vector<int> orderByNumber(const GridTable& table, int column, bool ascending) {
    // Rows that fail to parse go straight into the result, the others follow once sorted. Cells
    // "30", "", "4" in rows 1 to 3 give 2, 3, 1 ascending and 2, 1, 3 descending.
    std::vector<int> order;
    std::vector<Keyed<Amount>> keys;
    order.reserve(size_t(table.rowCount()));
    keys.reserve(size_t(table.rowCount()));
    for (const int row : table.dataRows()) {
        if (const auto number = Amount::parseGrouped(table.cell(column, row)))
            keys.push_back({*number, row});
        else
            order.push_back(row);
    }
    sortKeys(keys, ascending);
    for (const auto& key : keys) order.push_back(key.row);
    return order;
}

// Compares texts character by character, so "10" comes before "9".
std::vector<int> orderByText(const GridTable& table, int column, bool ascending) {
    std::vector<Keyed<QString>> keys;
    keys.reserve(size_t(table.rowCount()));
    for (const int row : table.dataRows()) keys.push_back({table.cell(column, row), row});
    sortKeys(keys, ascending);
    std::vector<int> order;
    order.reserve(keys.size());
    for (const auto& key : keys) order.push_back(key.row);
    return order;
}

}  // namespace

void GridTable::Sort(int column) {
    if (ownValues() || column < 1 || column >= columnCount() || rowCount() < 3) return;
    // Closing the editor can run a script that removes columns or destroys the table. Hence the
    // column is checked again, and only after closeEditor has returned true.
    if (!closeEditor(true) || column >= columnCount()) return;
    // Direction and kind of comparison come from the column that fieldIndex finds for this field
    // name; the compared values still come from the column asked for.
    const int sameField = fieldIndex(this->column(column).FieldName);
    const TZyColumn& rule = this->column(sameField < 0 ? column : sameField);
    const bool ascending = rule.SortIndex == 1;
    arrangeRows(rule.isNumber() ? orderByNumber(*this, column, ascending) : orderByText(*this, column, ascending));
}

// order[i - 1] names the row whose values go to place i, and must hold each data row once. With
// order 3, 1, 2 the values A, B, C become C, B, A after the first swap and C, A, B after the
// second; then the ring is closed. Index 0 of placed stays unused, as the title row does not move.
void GridTable::arrangeRows(const std::vector<int>& order) {
    std::vector<TableRow>& rows = m_store->rows;
    std::vector<bool> placed(order.size() + 1);
    for (size_t first = 1; first <= order.size(); ++first) {  // rows that take each other's places form rings
        for (size_t place = first; !placed[place];) {
            placed[place] = true;
            const size_t from = size_t(order[place - 1]);
            if (placed[from]) break;
            rows[place].swapValues(rows[from]);
            place = from;
        }
    }
    // Footer shares are kept by row number, so a new order makes them useless and a new epoch
    // starts. The cursor keeps its row number and may now stand on other values.
    m_store->rowsMoved();
    notifyRows();
}
