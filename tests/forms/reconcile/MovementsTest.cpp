// Which rows of the sheets that banks hand out are movements.
#include "forms/reconcile/Movements.h"

#include <gmock/gmock.h>

namespace {

struct BankSheet {
    const char* name;
    QStringList rows;  // day | number | withdrawal | deposit | text | balance
    std::vector<int> movements;
};

std::vector<int> readRows(const QStringList& rows, bool tellsAmounts = true) {
    TZyColumn day, amount;
    day.ColumnType = EtDate;
    amount.ColumnType = EtCurency;
    GridTable sheet(TableKind::RecordGrid);
    for (int col = 0; col <= 6; ++col) sheet.addColumn();
    sheet.setRowCount(int(rows.size()) + 1);
    std::vector<int> all;
    for (int row = 1; row <= rows.size(); ++row) {
        for (int col = 1; col <= 6; ++col)
            sheet.setCell(col, row, rows[row - 1].section(u'|', col - 1, col - 1).trimmed());
        all.push_back(row);
    }
    SheetColumns columns{.days = {{1, &day}}, .amounts = {{3, &amount}, {4, &amount}}};
    if (!tellsAmounts) columns.amounts.clear();
    return movementsAmong(all, sheet, columns).movements;
}

TEST(BankMovements, AreToldFromHeadsTitlesAndTotals) {
    const QStringList two{"1405/01/10|1||500|in|10500", "1405/01/11|2|300||out|10200"};
    const std::vector<BankSheet> sheets{
        {"a day as banks write it",
         {"14050110|1||500", "1405/01/11 12:33|2|300|", "2026/04/01|3|7|", "1405/01/12-09:00|4|1|",
          "10:22:31 1405/01/12|5|1|"},
         {1, 2, 3, 4, 5}},
        {"a total below a title", QStringList(two) << "Total||300|500||", {1, 2}},
        {"a total whose title stands elsewhere", QStringList(two) << "|Total|300|500||", {1, 2}},
        {"a total without any title, with the last balance", QStringList(two) << "||300|500||10200", {1, 2}},
        {"a total with the difference below it",
         QStringList(two) << "||300|500||"
                          << "|||200||",
         {1, 2}},
        {"a total with a day", {"1405/01/10|1||1,500", "1405/01/11|2||300", "1405/01/31|||1800"}, {1, 2}},
        {"a head of several lines, one with a day and one beside the first column",
         {"Account 4105", "1405/01/01 to 1405/01/31", "||Mill Street||", "Day|No|Out|In", "1405/01/10|1||500",
          "|2|30|"},
         {5, 6}},
        {"what was there before", {"1405/01/01||||brought forward|10000", "1405/01/10|1||500|in|10500"}, {2}},
        {"each day named once", {"1405/01/10|1||500", "|2||50", "1405/01/11|3|300|", "|4|7|"}, {1, 2, 3, 4}},
        {"a last movement like the only other one", {"1405/01/10|1||500", "|2||500"}, {1, 2}},
        {"a last movement as large as the others", {"1405/01/10|1||200", "1405/01/11|2||300", "|3||500"}, {1, 2, 3}},
        {"a last movement without a number", {"1405/01/10|1|500|", "1405/01/31||500||fee"}, {1, 2}},
        {"a line that goes on below, and an empty one",
         {"1405/01/10|1||500|from", "||||Ali", "", "1405/01/11|2|300|"},
         {1, 2, 4}},
        {"days of another order", {"Date|No", "10/04/2026 09:00|1||500", "11.04.2026|2|300|"}, {2, 3}},
        {"days that nobody can read", {"first|1||500", "second|2|300|"}, {}},
    };
    for (const BankSheet& sheet : sheets) EXPECT_EQ(readRows(sheet.rows), sheet.movements) << sheet.name;
}

TEST(BankMovements, OfALayoutWithoutAmountsAreAllRowsWithADay) {
    EXPECT_EQ(readRows({"Day|No", "1405/01/10|1", "|2"}, false), std::vector<int>({2, 3}));
}

}  // namespace
