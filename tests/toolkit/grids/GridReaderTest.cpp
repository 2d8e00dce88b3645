// What a screen reader learns of the grids.
#include "support/Widgets.h"
#include "toolkit/SampleGrids.h"
#include "toolkit/grids/ZyRStringGrid.h"

#include <QAccessible>

#include <gtest/gtest.h>

namespace {

// A part that is missing becomes a word, so that the test shows a readable difference instead of
// reading through a null pointer.
QString nameOf(const QAccessibleInterface* part) {
    return part ? part->text(QAccessible::Name) : "nothing";
}

// As a reader puts it: row, column, text.
QString spoken(const QAccessibleInterface& table) {
    // The child with the focus is the cell at the grid's cursor, which is how a reader follows it.
    QAccessibleInterface* cell = table.focusChild();
    if (!cell || !cell->tableCellInterface()) return "nothing";
    const QAccessibleTableCellInterface& place = *cell->tableCellInterface();
    // value(0) gives null for an empty list, and nameOf() makes "nothing" of it. A missing column
    // title is left out instead, so such a cell is told in two parts.
    QStringList words{nameOf(place.rowHeaderCells().value(0))};
    if (!place.columnHeaderCells().isEmpty()) words << nameOf(place.columnHeaderCells()[0]);
    return (words << nameOf(cell)).join(" | ");
}

TEST(GridReader, TellsRowTitleAndTextAndFollowsTheCursor) {
    TZyStringGrid grid;
    fillInvoice(grid);
    grid.table().setCell(4, 2, "17");
    activate(&grid);
    const QAccessibleInterface* table = QAccessible::queryAccessibleInterface(&grid);
    ASSERT_TRUE(table && const_cast<QAccessibleInterface*>(table)->tableInterface());

    grid.table().placeCursor(4, 2);
    EXPECT_EQ(spoken(*table), "2 | تعداد | 17");
    grid.table().setCell(4, 2, "18");
    EXPECT_EQ(spoken(*table), "2 | تعداد | 18");
    // Row 0 holds the titles, so a count of 2 leaves row 1 alone. The cursor stood in row 2 and
    // has to move up.
    grid.table().setRowCount(2);
    EXPECT_EQ(spoken(*table).section(" | ", 0, 0), "1") << "the row has gone, and its cell with it";
}

TEST(GridReader, FindsTheCellUnderThePointerInALongList) {
    TZyStringGrid grid;
    fillInvoice(grid);
    grid.table().setRowCount(50'000);
    activate(&grid);
    // Asks as a pointer would, by a place on the screen. The reader counts cells from 0 without
    // the titles, hence the + 1: a column title has row index -1 and comes back as row 0. Where no
    // cell is found the answer is (-1, -1).
    const auto under = [&](int col, int row) {
        const QPoint place = grid.viewport()->mapToGlobal(grid.cellRect(col, row).center());
        const QAccessibleInterface* cell = QAccessible::queryAccessibleInterface(&grid)->childAt(place.x(), place.y());
        const auto* asked = cell ? const_cast<QAccessibleInterface*>(cell)->tableCellInterface() : nullptr;
        return asked ? QPoint(asked->columnIndex() + 1, asked->rowIndex() + 1) : QPoint(-1, -1);
    };
    for (const QPoint place : {QPoint(2, 0), QPoint(0, 1), QPoint(3, 4)}) EXPECT_EQ(under(place.x(), place.y()), place);
    // A cell must be in view to lie under a pointer, so the cursor goes there first.
    grid.table().placeCursor(4, 40'000);
    EXPECT_EQ(under(4, 40'000), QPoint(4, 40'000));
}

TEST(GridReader, ARecordAsAListHasItsTitlesBeside) {
    TZyRStringGrid grid;
    addColumns(grid.table(),
               {{"Name", "نام", 100, EtText, taRightJustify}, {"City", "شهر", 100, EtText, taRightJustify}});
    grid.table().SetByField(u"City", 1, "تبریز");
    activate(&grid);
    // Fields stand below each other here: City is the second, so row 2, with its value in column
    // 1. Its title belongs to the row and there is none above, so two parts are spoken.
    grid.table().placeCursor(1, 2);
    EXPECT_EQ(spoken(*QAccessible::queryAccessibleInterface(&grid)), "شهر | تبریز");
}

}  // namespace
