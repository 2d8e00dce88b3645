// The counting sort against a plain one, on enough rows and ties to take all its ways.
#include "formbuilder/rows/RowOrder.h"

#include "toolkit/table/RamTable.h"
#include "toolkit/values/Amount.h"

#include <gtest/gtest.h>

#include <numeric>
#include <random>

TEST(RowOrder, AgreesWithComparingRowByRow) {
    constexpr int rows = 3000, text = 1, number = 2, place = 3;
    const QStringList numbers{"", "0", "-5", "3", "12.5", "100", "1,000", "-0.001", "x", "90000000000000000.5"};
    const QStringList pieces{"", "a", "ab", "abc", "B", "فاکتور ", "ی"};
    TRamTable table(4, rows + 1);
    table.column(text).ColumnType = EtText;
    table.column(number).ColumnType = EtCurency;
    std::mt19937 random(1);
    const auto oneOf = [&](const QStringList& all) { return all[qsizetype(random() % size_t(all.size()))]; };
    for (int row = 1; row <= rows; ++row) {
        table.setShown(text, row, oneOf(pieces) + oneOf(pieces));
        table.setShown(number, row, oneOf(numbers));
        table.setShown(place, row, QString::number(row));
    }
    const auto amountOf = [&](int row) { return Amount::parseGrouped(table.cell(number, row)).value_or(Amount()); };
    const auto textFirst = [&](int row) { return std::pair(table.cell(text, row), amountOf(row)); };
    const auto numberFirst = [&](int row) { return std::pair(amountOf(row), table.cell(text, row)); };
    const auto plainOrder = [&](const auto& key, bool ascending) {
        std::vector<int> order(rows);
        std::iota(order.begin(), order.end(), 1);
        std::ranges::stable_sort(order, [&](int a, int b) { return ascending ? key(a) < key(b) : key(b) < key(a); });
        return order;
    };
    for (const bool ascending : {true, false}) {
        EXPECT_EQ(rowOrder(table, {text, number}, {.ascending = ascending}), plainOrder(textFirst, ascending));
        EXPECT_EQ(rowOrder(table, {number, text}, {.ascending = ascending}), plainOrder(numberFirst, ascending));
    }

    const std::vector<int> order = plainOrder(textFirst, true);
    table.arrangeRows(order);
    for (int row = 1; row <= rows; ++row) ASSERT_EQ(table.cell(place, row).toInt(), order[size_t(row - 1)]);
}
