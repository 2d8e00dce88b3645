// Which rows of the sheets that banks hand out are movements.
#include "forms/reconcile/Movements.h"

#include <gmock/gmock.h>

#include <random>

namespace {

// Checks which rows of a bank's sheet movementsAmong takes for movements, and that it leaves out
// heads, sums and balances. A sheet is written as lines with bars between the cells; readRows puts
// them into a grid and returns the row numbers found, counted from 1. The first test goes through
// sheets written by hand, the second gives no amount columns, and the third makes up statements by
// chance, which note their own movements while they are written.
struct BankSheet {
    const char* name;
    QStringList rows;  // day | number | withdrawal | deposit | text | balance
    std::vector<int> movements;
};

std::vector<int> readRows(const QStringList& rows, bool tellsAmounts = true) {
    TZyColumn day, amount;
    // Only the day and the two amounts are described to the reader. Number, text and balance are
    // in the cells, but nobody tells it which columns they are.
    day.ColumnType = EtDate;
    amount.ColumnType = EtCurency;
    GridTable sheet(TableKind::RecordGrid);
    // Column 0 stays empty, so that the first part of a line is column 1.
    for (int col = 0; col <= 6; ++col) sheet.addColumn();
    sheet.setRowCount(int(rows.size()) + 1);
    std::vector<int> all;
    for (int row = 1; row <= rows.size(); ++row) {
        // A line may end early: "1405/01/10|1||500" has no fifth and sixth part, and section gives
        // empty text for them.
        for (int col = 1; col <= 6; ++col)
            sheet.setCell(col, row, rows[row - 1].section(u'|', col - 1, col - 1).trimmed());
        all.push_back(row);
    }
    // The columns point at day and amount above, which have to live until the search is done.
    SheetColumns columns{.days = {{1, &day}}, .amounts = {{3, &amount}, {4, &amount}}};
    if (!tellsAmounts) columns.amounts.clear();
    return movementsAmong(all, sheet, columns).movements;
}

TEST(BankMovements, AreToldFromHeadsTitlesAndTotals) {
    // The balance before these was 10000: with 500 in it is 10500, with 300 out 10200. So the
    // totals below them are 300 and 500, and the difference 200.
    const QStringList two{"1405/01/10|1||500|in|10500", "1405/01/11|2|300||out|10200"};
    // Many differ in one detail only. A bare 800 below 500 and 300 is a sum, but 500 below 200 and
    // 300 is a movement when it has a number, a text or a day of its own. Whoever changes a rule
    // for one of them should look at its neighbours.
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
        {"sums of each day and of all, with the balance below",
         {"1405/01/10|1||500|in|10500", "1405/01/10|2|200||out|10300", "||200|500||", "1405/01/11|3||700|in|11000",
          "|||700||", "||200|1200||", "|||11000|closing balance|"},
         {1, 2, 4}},
        {"sums that each page carries to the next",
         {"1405/01/10|1||500", "1405/01/10|2||300", "|||800", "|||800", "1405/01/11|3||700", "|Total||1500"},
         {1, 2, 5}},
        {"the balance before and behind all among the deposits",
         {"|||10000|before|", "1405/01/10|1||500|in|10500", "1405/01/11|2|300||out|10200", "|||10200|behind|"},
         {2, 3}},
        {"a fee like the one before, and all that was left",
         {"1405/01/10||40||fee|960", "||40||fee|920", "||920||out|0"},
         {1, 2, 3}},
        {"two equal movements of a day that is named once",
         {"1405/01/10|||500|Ali", "|||500|Sara", "1405/01/11||7||fee"},
         {1, 2, 3}},
        {"a line that goes on below, and an empty one",
         {"1405/01/10|1||500|from", "||||Ali", "", "1405/01/11|2|300|"},
         {1, 2, 4}},
        {"payments as large as those above, without a number",
         {"1405/01/10|1||300|Ali", "|2||200|Sara", "|||500|cash", "1405/01/11|||1000|cash", "1405/01/12|3||7|fee"},
         {1, 2, 3, 4, 5}},
        {"one that says nothing, but has a day of its own",
         {"1405/01/10|1||300", "1405/01/11|2||200", "1405/01/12|||500", "1405/01/13|3||70"},
         {1, 2, 3, 4}},
        {"one more behind the sum of a page", {"1405/01/10|1||500", "|2||300", "|||800", "|3||40"}, {1, 2, 4}},
        {"a last one with a number, but no day",
         {"1405/01/10|1||500|Ali", "1405/01/10|2||300|Sara", "|3|40||fee"},
         {1, 2, 3}},
        {"a shop that is called Total", {"1405/01/10|1||500|in", "|2|90||Total", "1405/01/11|3|20||fee"}, {1, 2, 3}},
        {"sums that say which",
         {"1405/01/10|1||500|in", "|2||300|in", "|||800|Turnover of the day", "1405/01/11|3||70|in",
          "|||870|Carried forward"},
         {1, 2, 4}},
        {"days that stand above their movements",
         {"1405/01/10", "|1||500", "|2||40", "1405/01/11", "|3|70|"},
         {1, 2, 3, 4, 5}},
        {"days of another order", {"Date|No", "10/04/2026 09:00|1||500", "11.04.2026|2|300|"}, {2, 3}},
        {"days that nobody can read", {"first|1||500", "second|2|300|"}, {}},
    };
    for (const BankSheet& sheet : sheets) EXPECT_EQ(readRows(sheet.rows), sheet.movements) << sheet.name;
}

TEST(BankMovements, OfALayoutWithoutAmountsAreAllRowsWithADay) {
    // The last row has no day, but belongs to the one named above it. The heading has none above
    // it and is left out.
    EXPECT_EQ(readRows({"Day|No", "1405/01/10|1", "|2"}, false), std::vector<int>({2, 3}));
}

// A month as some bank might print it: which columns it has, and where it puts sums and balances, is left to chance.
struct RandomStatement {
    // Draws the layout first and then the rows. Every draw moves the generator on, so one more or
    // one less gives each seed another statement.
    explicit RandomStatement(unsigned seed) : random(seed) {
        // Without balances there are always texts, and sums of the days always bring a sum of all.
        const bool namesDaysOnce = chance(3), hasNumbers = !chance(3), hasBalances = !chance(3),
                   hasTexts = !hasBalances || chance(2), sumsDays = chance(2), sumsAll = sumsDays || chance(2);
        qint64 balance = 100 * below(99), sums[] = {0, 0};
        // An amount among the deposits that is no movement, so its row isn't noted.
        if (chance(3)) write({}, {}, {0, balance}, "brought forward", {});
        for (int day = 1; day <= 4; ++day) {
            qint64 ofDay[] = {0, 0};
            for (int left = 1 + below(4), isFirst = 1; left > 0; --left, isFirst = 0) {
                const int side = below(2);
                // One in four is 40, the others are 50 to 1500 in steps of 50. So equal movements
                // come up often, and also sums that equal a single amount.
                const qint64 amount = chance(4) ? 40 : 50 * (1 + below(30));
                balance += side == 0 ? -amount : amount;
                sums[side] += amount;
                ofDay[side] += amount;
                // The running number is the count of rows above, sums included, so it may begin
                // with 0 and leave gaps. Now and then it is missing.
                write(namesDaysOnce && !isFirst ? QString() : QStringLiteral("1405/01/0%1").arg(day),
                      hasNumbers && !chance(12) ? QString::number(rows.size()) : QString(),
                      {side == 0 ? amount : 0, side == 0 ? 0 : amount}, hasTexts ? "text" : "",
                      hasBalances ? QString::number(balance) : QString());
                // The row is already written, so the size is its number, counted from 1.
                movements.push_back(int(rows.size()));
            }
            if (sumsDays) write({}, {}, {ofDay[0], ofDay[1]}, {}, {});
        }
        if (sumsAll) write({}, {}, {sums[0], sums[1]}, {}, {});
        // When both sides are equal, the difference is 0 and leaves an empty row.
        if (sumsAll && chance(2)) write({}, {}, {0, std::abs(sums[1] - sums[0])}, {}, {});
        if (hasBalances && chance(2)) write({}, {}, {0, balance}, "closing balance", {});
    }

    QStringList rows;
    std::vector<int> movements;

private:
    // Gives 0 to end - 1. The standard fixes what mt19937 returns, but not what its distributions
    // make of it; with the plain remainder a seed means the same statement everywhere.
    int below(int end) { return int(random() % unsigned(end)); }
    bool chance(int oneIn) { return below(oneIn) == 0; }
    void write(const QString& day, const QString& number, std::pair<qint64, qint64> amounts, const QString& text,
               const QString& balance) {
        // An amount of 0 is left blank, as for the side that a movement isn't on.
        const auto written = [](qint64 amount) { return amount == 0 ? QString() : QString::number(amount); };
        rows << QStringList{day, number, written(amounts.first), written(amounts.second), text, balance}.join(u'|');
    }

    std::mt19937 random;
};

TEST(BankMovements, OfAnyBankAreFound) {
    for (unsigned seed = 1; seed <= 500; ++seed) {
        const RandomStatement month(seed);
        // The seed and the whole sheet are printed, so that a failing one can be copied to the
        // list above.
        EXPECT_EQ(readRows(month.rows), month.movements) << seed << '\n' << month.rows.join(u'\n').toStdString();
    }
}

}  // namespace
