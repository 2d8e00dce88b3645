#include "actions/engines/rows/Ticks.h"

#include "actions/Parameters.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/TickPass.h"
#include "toolkit/values/AmountRules.h"

namespace {

bool isTicked(const GridTable& grid, int row) {
    return !grid.GetByName(u"Selected", row).trimmed().isEmpty();
}

// 0 when the row is gone.
int rowWithId(const GridTable& grid, int id, int likelyRow) {
    if (likelyRow >= 1 && likelyRow < grid.rowCount() && grid.rowId(likelyRow) == id) return likelyRow;
    for (const int row : grid.dataRows())
        if (grid.rowId(row) == id) return row;
    return 0;
}

TickPass* innermostPass = nullptr;

}  // namespace

TickPass::TickPass(const GridTable& rows) : m_rows(rows), m_outer(std::exchange(innermostPass, this)) {}

TickPass::~TickPass() {
    innermostPass = m_outer;
}

TickPass* TickPass::over(const GridTable& rows) {
    TickPass* found = nullptr;
    for (TickPass* pass = innermostPass; pass; pass = pass->m_outer)
        if (&pass->m_rows == &rows) found = pass;
    return found;
}

bool TickPass::wasServed(const GridTable& rows) {
    TickPass* pass = over(rows);
    return pass && std::exchange(pass->m_isServed, true);
}

std::vector<int> tickedRows(const GridTable& grid, Ticked which) {
    std::vector<int> rows;
    for (const int row : grid.dataRows())
        if (isTicked(grid, row) && (which == Ticked::AlsoHidden || !grid.rowState(row).Hidden)) rows.push_back(row);
    return rows;
}

bool forTickedRows(GridTable& grid, const std::function<void(int row)>& visit, Ticked which) {
    std::vector<std::pair<int, int>> ticked;
    for (const int row : tickedRows(grid, which)) ticked.emplace_back(grid.rowId(row), row);
    const int countAtStart = grid.rowCount();
    TickPass pass(grid);
    for (const auto& [id, rowAtStart] : ticked) {
        const int row = rowWithId(grid, id, rowAtStart + grid.rowCount() - countAtStart);
        if (row == 0 || !isTicked(grid, row)) continue;
        grid.placeCursor(grid.currentCol(), row);
        visit(row);
    }
    return !ticked.empty();
}

TickedSum sumOfTicked(GridTable& grid, const QString& columns) {
    const Items names = commaItems(columns);
    const Column box = Column::byName(grid, names[0]), amount = Column::byName(grid, names[1]);
    TickedSum sum;
    for (const int row : grid.dataRows()) {
        if (box.text(row) != u"-") continue;
        sum.total += amountOrError(amount.text(row), row);
        ++sum.count;
    }
    return sum;
}
