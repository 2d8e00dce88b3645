#include "actions/engines/rows/KeepRows.h"

#include "actions/engines/rows/Column.h"
#include "toolkit/values/SameWords.h"

int keepRows(GridTable& table, const std::function<bool(int row)>& keeps) {
    std::vector<int> order, dropped;
    order.reserve(size_t(table.rowCount()));
    dropped.reserve(size_t(table.rowCount()));
    for (int row = 1; row < table.rowCount(); ++row) (keeps(row) ? order : dropped).push_back(row);
    if (dropped.empty()) return 0;

    const int kept = int(order.size());
    // Each row comes from below, so no row's state is overwritten before the row has moved.
    for (int row = 1; row <= kept; ++row) table.setRowState(row, table.rowState(order[size_t(row - 1)]));
    order.insert(order.end(), dropped.begin(), dropped.end());
    table.arrangeRows(order);

    const bool needsRow = kept == 0 && table.kind() == TableKind::RecordGrid;
    table.setRowCount(needsRow ? 2 : kept + 1);
    if (needsRow) {
        table.Clear(1);
        table.setRowState(1, {});
    }
    return int(dropped.size());
}

int dropTagged(GridTable& table, QStringView mark) {
    const Column tag = Column::byField(table, u"Tag");
    return tag.exists() ? keepRows(table, [&](int row) { return tag.text(row) != mark; }) : 0;
}

int dropMatching(GridTable& table, const RowMatch& match) {
    const QString join = match.join.trimmed().toLower();
    const bool alone = match.secondColumn.trimmed().isEmpty();
    const Column first = Column::byName(table, match.column), second = Column::byName(table, match.secondColumn);
    const auto matches = [&](int row) {
        const bool one = sameWords(first.text(row), match.value) != match.differs;
        if (alone) return one;
        const bool other = sameWords(second.text(row), match.secondValue) != match.differs;
        return join == u"or" ? one || other : join == u"and" && one && other;
    };
    return keepRows(table, [&](int row) { return !matches(row); });
}
