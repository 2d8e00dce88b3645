// One sort; the routines differ in keys and comparison.
#include "formbuilder/rows/GridSort.h"

#include "toolkit/values/Amount.h"
#include "toolkit/values/Texts.h"

#include <QCollator>

#include <algorithm>
#include <numeric>

namespace {

enum class EmptyNumbers { AreZero, ComeFirst };

// The values of one column, ready to be compared.
class SortKey {
public:
    SortKey(const GridTable& grid, int column, Letters letters, EmptyNumbers empties) : m_empties(empties) {
        const int rows = grid.rowCount();
        m_isNumber = grid.column(column).isNumber();
        if (m_isNumber) {
            for (int row = 0; row < rows; ++row)
                m_numbers.push_back(Amount::parse(StripSeparators(grid.cell(column, row))));
        } else if (letters == Letters::Dictionary) {
            QCollator collator{QLocale(QLocale::Persian)};
            collator.setCaseSensitivity(Qt::CaseInsensitive);
            for (int row = 0; row < rows; ++row) m_words.push_back(collator.sortKey(grid.cell(column, row)));
        } else {
            for (int row = 0; row < rows; ++row) m_texts << grid.cell(column, row);
        }
    }

    // Below 0: row a comes before row b.
    int compare(int a, int b, bool ascending) const {
        if (m_isNumber && m_empties == EmptyNumbers::ComeFirst && bool(m_numbers[a]) != bool(m_numbers[b]))
            return m_numbers[a] ? 1 : -1;
        const int order = m_isNumber        ? compareNumbers(a, b)
                          : m_words.empty() ? m_texts[a].compare(m_texts[b])
                                            : m_words[size_t(a)].compare(m_words[size_t(b)]);
        return ascending ? order : -order;
    }

private:
    int compareNumbers(int a, int b) const {
        const Amount left = m_numbers[a].value_or(Amount()), right = m_numbers[b].value_or(Amount());
        return left < right ? -1 : right < left ? 1 : 0;
    }

    bool m_isNumber;
    EmptyNumbers m_empties;
    QList<std::optional<Amount>> m_numbers;
    std::vector<QCollatorSortKey> m_words;
    QStringList m_texts;
};

std::vector<int> orderOf(const GridTable& grid, const std::vector<SortKey>& keys, bool ascending) {
    std::vector<int> order(size_t(std::max(0, grid.rowCount() - 1)));
    std::iota(order.begin(), order.end(), 1);
    std::stable_sort(order.begin(), order.end(), [&](int a, int b) {
        for (const SortKey& key : keys)
            if (const int result = key.compare(a, b, ascending)) return result < 0;
        return false;
    });
    return order;
}

void sortRows(GridTable& grid, const std::vector<SortKey>& keys, bool ascending) {
    grid.arrangeRows(orderOf(grid, keys, ascending));
}

std::array<QString, 4> chosenFields(const GridTable& grid) {
    std::array<QString, 4> fields;
    for (int index = 1; index < grid.columnCount(); ++index) {
        const TZyColumn& column = grid.column(index);
        if (column.SortIndex >= 1 && column.SortIndex <= 4) fields[size_t(column.SortIndex) - 1] = column.nameShown();
    }
    return fields;
}

void sortByFields(GridTable& grid, std::array<QString, 4> fields, bool ascending) {
    grid.SortKind = ascending ? 0 : 1;
    const QString first = fields[0].trimmed();
    if (first == QLatin1String("?") || first == QStringLiteral("؟")) fields = chosenFields(grid);
    if (fields[0].trimmed().isEmpty()) return;
    std::vector<SortKey> keys;
    for (const QString& field : fields) {
        const int column = grid.nameIndex(field.trimmed());
        if (column > 0) keys.emplace_back(grid, column, Letters::Code, EmptyNumbers::AreZero);
    }
    if (!keys.empty()) sortRows(grid, keys, ascending);
}

}  // namespace

void SortGridByColumn(GridTable& grid, int screenColumn, bool ascending) {
    const int column = grid.RealToColumn(screenColumn);
    if (column < 1) return;
    sortRows(grid, {SortKey(grid, column, Letters::Dictionary, EmptyNumbers::AreZero)}, ascending);
    grid.RowMove(1);
}

void SortGridByFieldType(int column, GridTable& grid, bool ascending) {
    if (column < 1 || column >= grid.columnCount()) return;
    sortRows(grid, {SortKey(grid, column, Letters::Code, EmptyNumbers::ComeFirst)}, ascending);
}

void SortGridByFieldsAsc(GridTable& grid, const QString& field1, const QString& field2, const QString& field3,
                         const QString& field4) {
    sortByFields(grid, {field1, field2, field3, field4}, true);
}

void SortGridByFieldsDesc(GridTable& grid, const QString& field1, const QString& field2, const QString& field3,
                          const QString& field4) {
    sortByFields(grid, {field1, field2, field3, field4}, false);
}

std::vector<int> rowsInOrder(const GridTable& grid, const std::vector<int>& columns, Letters letters) {
    std::vector<SortKey> keys;
    for (const int column : columns)
        if (column > 0) keys.emplace_back(grid, column, letters, EmptyNumbers::AreZero);
    return orderOf(grid, keys, true);
}

void arrangeWholeRows(GridTable& grid, const std::vector<int>& order) {
    std::vector<RowState> states;
    for (const int row : order) states.push_back(grid.rowState(row));
    grid.arrangeRows(order);
    for (int row = 1; row <= int(states.size()); ++row)
        if (const RowState& state = states[size_t(row) - 1]; state != grid.rowState(row)) grid.setRowState(row, state);
}
