// Rows that nobody has looked at yet behave as any others.
#include "support/QtPrinters.h"
#include "toolkit/table/GridStore.h"
#include "toolkit/table/RamTable.h"

#include <gtest/gtest.h>

#include <random>

namespace {

constexpr int columns = 5;

// Both grids take their texts from here, so they can differ only by how they keep their rows.
// Column 1 holds 919 for record 1 and 838 for record 2 and repeats after 1000 records; column 3
// has ten names. Sorting thus meets equal values, whose order must agree too.
QString textOf(int record, int column) {
    switch (column) {
        case 1:
            return QString::number(record * 7919 % 1000);
        case 2:
            return record % 3 == 0 ? QString() : QStringLiteral("%1.25").arg(record);
        case 3:
            return QStringLiteral("name %1").arg(record % 10);
        default:
            return {};
    }
}

class Records : public RowSource {
public:
    QString text(int record, int column) override { return textOf(record, column); }
    // Worked out from the same text, so the two answers cannot disagree. Empty cells, names and
    // 1.25 give no number.
    std::optional<double> wholeNumber(int record, int column) override {
        bool isWhole = false;
        const int number = textOf(record, column).toInt(&isWhole);
        return isWhole ? std::optional<double>(number) : std::nullopt;
    }
};

void addColumns(GridTable& table) {
    for (int index = 0; index < columns; ++index) {
        TZyColumn& column = table.addColumn();
        column.FieldName = column.DisplayName = QStringLiteral("C%1").arg(index);
        column.ColumnType = index == 1 || index == 2 ? EtCurency : EtText;
        // Column 2 has a gap in every third record, so its average also shows whether empty cells
        // are treated alike in both grids.
        column.FooterKind = index == 1 ? fkSum : index == 2 ? fkAverage : index == 3 ? fkCount : fkNone;
    }
}

QStringList contentOf(GridTable& table) {
    // FooterResult is read next, so the totals have to be brought up to date first.
    table.updateTotals();
    QStringList lines;
    for (int index = 1; index < table.columnCount(); ++index) lines << table.column(index).FooterResult;
    for (int row = 1; row < table.rowCount(); ++row) {
        lines << table.rowState(row).text();
        for (int index = 1; index < table.columnCount(); ++index) lines.last() += u'|' + table.cell(index, row);
    }
    return lines;
}

}  // namespace

TEST(RowSource, WhateverIsDoneWithItsRowsTheyStandAsWrittenOnesWould) {
    using Step = void (*)(GridTable& table, int row, int other);
    // Lambdas without captures turn into plain function pointers. A failure names its step by the
    // place here, counted from 0. 1 + other % 3 picks column 1, 2 or 3.
    constexpr Step steps[] = {
        [](GridTable& table, int row, int other) { table.setCell(1 + other % 3, row, QString::number(other)); },
        [](GridTable& table, int row, int) { table.DelRow(row); },
        [](GridTable& table, int row, int) { table.AppRow(row); },
        [](GridTable& table, int row, int other) { table.MoveRow(row, other); },
        [](GridTable& table, int, int other) { table.Sort(1 + other % 3); },
        [](GridTable& table, int row, int) { table.ClearAll(row); },
        [](GridTable& table, int row, int) { table.setRowHidden(row, true); },
        [](GridTable& table, int, int) { table.setRowCount(table.rowCount() - 2); },
        [](GridTable& table, int, int) { table.moveColumn(2, 3); },
        [](GridTable& table, int, int) { table.addColumn().FieldName = "New"; },
        [](GridTable& table, int, int) { table.removeColumn(2); },
        [](GridTable& table, int row, int) {  // put aside and shown again, with one change there
            TRamTable aside;
            aside.Assign(table);
            aside.setCell(1, row, "3");
            // Cut down to row 1 before copying, so the rows have to come back from aside and not
            // from what the grid still held.
            table.setRowCount(2);
            table.copyRows(aside, true);
        },
    };
    for (const int records : {40, 6'000}) {  // short and long lists have their totals made in two ways
        for (unsigned seed = 1; seed <= 30; ++seed) {
            GridTable late(TableKind::RecordGrid), written(TableKind::RecordGrid);
            for (GridTable* table : {&late, &written}) {
                addColumns(*table);
                table->setCell(3, 1, "carried forward");
            }
            // Row 1 is written by hand in both grids, so the records start at row 2, and record +
            // 2 finds the same row in the written grid.
            showSource(late, 2, records, std::make_shared<Records>());
            written.setRowCount(records + 2);
            for (int record = 0; record < records; ++record)
                for (int index = 1; index < columns; ++index)
                    written.setShown(index, record + 2, textOf(record, index));
            std::mt19937 random(seed);
            for (int round = 0; round < 6; ++round) {
                const size_t step = random() % std::size(steps);
                // Drawn once and used for both grids. Even six cuts of two rows leave 30 of the
                // short list's 42 rows, so the remainder never divides by zero.
                const int row = 1 + int(random() % unsigned(late.rowCount() - 1));
                const int other = 1 + int(random() % unsigned(late.rowCount() - 1));
                for (GridTable* table : {&late, &written}) steps[step](*table, row, other);
                if (round % 2 == 0) continue;  // some steps follow each other without anybody looking
                // contentOf() reads the cells of all rows, so comparing only after rounds 1, 3 and
                // 5 lets the first two steps run before that.
                ASSERT_EQ(contentOf(late), contentOf(written)) << "step " << step << " of seed " << seed;
            }
        }
    }
}
