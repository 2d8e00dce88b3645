#include "actions/engines/rows/RowRuns.h"

#include "formbuilder/rows/GridSort.h"

std::vector<RowRun> rowRuns(const std::vector<Column>& keys, int lastRow) {
    std::vector<RowRun> runs;
    for (int row = 1; row <= lastRow; ++row) {
        const auto repeats = [row](const Column& key) { return key.text(row) == key.text(row - 1); };
        if (row > 1 && std::ranges::all_of(keys, repeats))
            runs.back().last = row;
        else
            runs.push_back({row, row});
    }
    return runs;
}

Amount sumOfRun(const Column& column, RowRun run) {
    Amount sum;
    for (int row = run.first; row <= run.last; ++row) sum += column.amount(row);
    return sum;
}

NewRows::NewRows(GridTable& table, const GridTable& defaults)
    : m_table(table), m_defaults(defaults), m_oldCount(std::max(1, table.rowCount())) {}

int NewRows::before(int row) {
    const int added = std::max(1, m_table.rowCount());
    m_table.setRowCount(added + 1);
    for (int index = 1; index < m_defaults.columnCount(); ++index)
        if (const QString& text = m_defaults.column(index).Default; !text.isEmpty())
            m_table.setCell(index, added, text);
    m_waiting.emplace_back(std::clamp(row, 1, m_oldCount), added);
    return added;
}

void NewRows::place() {
    if (m_waiting.empty()) return;
    std::ranges::sort(m_waiting);
    std::vector<int> order;
    auto next = m_waiting.begin();
    for (int row = 1; row <= m_oldCount; ++row) {
        for (; next != m_waiting.end() && next->first == row; ++next) order.push_back(next->second);
        if (row < m_oldCount) order.push_back(row);
    }
    arrangeWholeRows(m_table, order);
    m_waiting.clear();
    m_oldCount = m_table.rowCount();
}
