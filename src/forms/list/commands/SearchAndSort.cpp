// Searching and sorting in lists. A search may gather the found rows. The memory table is sorted before it is shown; a
// row's colour then stays at its place.
#include "actions/Command.h"
#include "actions/engines/rows/CellSearch.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/SortRows.h"
#include "formbuilder/rows/GridSort.h"
#include "forms/list/ListCall.h"
#include "session/Markers.h"

#include <numeric>

namespace {

void searchList(ListCall& call) {
    call.list.showFoundRows({}, {});
    const auto search = askCellSearch(call, {.mayAskEnglish = true});
    if (!search) return;
    if (!isSet(Marker::ListFindPanel)) return goToFirstHit(call, *search);
    const std::vector<int> rows = rowsWithHit(call.grid(), *search);
    if (!rows.empty()) return call.list.showFoundRows(rows, search->asked.text());
    sayNoHit();
    call.list.focusGrid();
}

void sortMemory(ListCall& call) {
    const std::vector<int> columns = namedSortColumns(call, call.memory());
    if (!columns.empty()) arrangeWholeRows(call.memory(), rowsInOrder(call.memory(), columns, Letters::Code));
}

// The rows whose flag isn't "0" are sorted among their own places; the others don't move.
void sortFlagged(GridTable& table, const Column& flag, const Column& key) {
    std::vector<int> sorted = rowsInOrder(table, {key.index()}, Letters::Code), order;
    std::erase_if(sorted, [&](int row) { return flag.text(row) == u"0"; });
    auto next = sorted.begin();
    for (const int row : table.dataRows()) order.push_back(flag.text(row) == u"0" ? row : *next++);
    arrangeWholeRows(table, order);
}

void sortByTwoFlags(ListCall& call) {
    const Items names = commaItems(call.p1);
    GridTable& table = call.memory();
    const Column key = Column::byName(table, names[0]), source = Column::byName(table, names[1]),
                 flag = Column::byName(table, names[2]), secondFlag = Column::byName(table, names[3]);
    if (names[2].trimmed().isEmpty() || table.rowCount() < 2) return;
    std::vector<int> order(size_t(table.rowCount() - 1));
    std::iota(order.begin(), order.end(), 1);
    const auto isFlagged = [&](int row) { return flag.text(row) != u"0"; };
    for (const int row : order)
        if (isFlagged(row) && (key.text(row).isEmpty() || key.text(row) == u"0")) key.set(row, source.text(row));
    std::stable_partition(order.begin(), order.end(), isFlagged);
    arrangeWholeRows(table, order);
    sortFlagged(table, flag, key);
    sortFlagged(table, secondFlag, source);
}

constexpr const char* sortColumns = "up to four columns, or ? for the user's choice";

}  // namespace

extern const Commands listSearchAndSortCommands = {
    {"FirstSearchAll", In::PlainLists, "",
     "Asks for a text and goes to the first cell that holds it; with the marker c:\\sea.emp it shows all such rows",
     searchList},
    {"BubleSortR", In::PlainLists, sortColumns, "Sorts the memory table upwards", sortMemory},
    {"BubleSort", In::TabbedList, sortColumns, "Sorts the memory table upwards", sortMemory},
    {"FactorSortR", In::List, "key, second key, flag, second flag",
     "Puts the flagged rows of the memory table first, by their key, then orders those with the second flag by the "
     "second key",
     sortByTwoFlags},
    {"NoSorting", In::PlainLists, "", "A click on a title no longer sorts",
     [](ListCall& call) { call.state.NoSorting = sortingOff; }},
};
