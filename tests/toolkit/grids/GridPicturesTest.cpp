// Pictures of the grids for people to look at, and what a program can check in them.
#include "support/Widgets.h"
#include "toolkit/SampleGrids.h"
#include "toolkit/look/LookStyle.h"
#include "toolkit/look/Theme.h"

#include <gtest/gtest.h>

#include <QApplication>
#include <QLineEdit>

namespace {

// The theme holds for the whole program and not for one grid, so TearDown goes back to the light
// one. Without it a test that ends in the dark theme would hand it on to the next.
class GridPictures : public testing::Test {
protected:
    void SetUp() override { installLook(); }
    void TearDown() override { useTheme(false); }
};

TEST_F(GridPictures, InvoiceBeingTyped) {
    for (const bool isDark : {false, true}) {
        useTheme(isDark);
        TZyStringGrid grid;
        grid.setLayoutDirection(Qt::RightToLeft);
        grid.resize(1366, 406);
        fillInvoice(grid);
        activate(&grid);
        grid.table().select(4, 11);
        // The names differ by theme, or the second turn of the loop would write over the pictures
        // of the first.
        savePicture(&grid, isDark ? "invoice-dark" : "invoice");
        grid.showEditor();
        savePicture(&grid, isDark ? "invoice-editing-dark" : "invoice-editing");
    }
}

// Counts the pixels that differ, where "after" is read "lifted" rows higher: with 1, the pixel
// (10, 12) before is held against (10, 11) after. The frame of three pixels is left out, which
// also keeps y - lifted inside the picture for a lift of up to 3. Both pictures must have the same
// size.
int changedPixels(const QImage& before, const QImage& after, int lifted) {
    int changed = 0;
    for (int y = 3; y < before.height() - 3; ++y)
        for (int x = 3; x < before.width() - 3; ++x) changed += before.pixel(x, y) != after.pixel(x, y - lifted);
    return changed;
}

// Opening the editor adds a caret and nothing else. Only texts with deep letters are lifted by a pixel: QLineEdit does
// that to all of them.
TEST_F(GridPictures, EditorDoesNotJump) {
    TZyStringGrid grid;
    grid.setLayoutDirection(Qt::RightToLeft);
    grid.resize(1366, 406);
    fillInvoice(grid);
    activate(&grid);
    for (const int col : {1, 2, 3, 5, 6}) {  // centred code, Persian text, amounts
        grid.table().select(col, 3);
        const QRect cell = grid.cellRect(col, 3);
        // Taken with the cell already selected, so that the look of the selection is in both
        // pictures and doesn't count as a change.
        const QImage before = grid.grab(cell).toImage();
        grid.showEditor();
        auto* editor = grid.viewport()->findChild<QLineEdit*>();
        // Selected text is drawn on a background of its own, which would count as changed pixels.
        editor->deselect();
        const QImage after = grid.grab(cell).toImage();
        // It depends on the text whether it is lifted, so both places are tried and the better
        // match counts. A text that moves in any other way matches neither.
        const int changed = std::min(changedPixels(before, after, 0), changedPixels(before, after, 1));
        EXPECT_LE(changed, 45) << "column " << col;  // the caret with its direction mark
    }
}

// Beside the three dots of a centred cell, too.
TEST_F(GridPictures, ACodeIsSeenWholeWhileItIsTyped) {
    TZyStringGrid grid;
    fillInvoice(grid);
    TZyColumn& code = grid.table().column(1);
    // Nobody clicks in this test. The handler has to be there so that the cell gets its three
    // dots, which take room from the editor.
    code.OnButtonClick = [](TZyColumn&, int, int) { return QString(); };
    code.Width = 84;
    activate(&grid);
    grid.table().select(1, 3);
    grid.showEditor();
    auto* editor = grid.viewport()->findChild<QLineEdit*>();
    typeText("210001");
    // Measured in the editor's own font. The few pixels more are for the margins inside the line
    // edit: with less room it would scroll, and the first digits would be out of sight.
    EXPECT_GT(editor->width(), editor->fontMetrics().horizontalAdvance("210001") + 4);
}

// The name of the item gives way, as it grows in a wide window.
TEST_F(GridPictures, OnASmallScreenAllFiguresAreSeen) {
    for (const Qt::LayoutDirection direction : {Qt::RightToLeft, Qt::LeftToRight}) {
        TZyStringGrid grid;
        grid.setLayoutDirection(direction);
        grid.resize(1024, 406);
        fillInvoice(grid);
        activate(&grid);
        savePicture(&grid, direction == Qt::RightToLeft ? "invoice-small" : "invoice-small-left");
        // Column 0 is left out. contains() asks for the whole cell, so a column that sticks out by
        // one pixel fails, whichever side the rows begin at.
        for (int col = 1; col < grid.table().VisibleColumn(); ++col)
            EXPECT_TRUE(grid.viewport()->rect().contains(grid.cellRect(col, 1))) << col;
    }
}

// Kinds and numbers of papers keep their size, and so does the row beside a column that shows no figure any more.
TEST_F(GridPictures, ALongAmountShrinksTheAmountsOfItsRowAlone) {
    // Two cells of row 1: "kind" from the centred number column 1, "amount" from the amount column
    // 2. QImage compares by content, so equal rows are drawn alike to the pixel.
    struct Row {
        QImage kind, amount;
        bool operator==(const Row&) const = default;
    };
    // Builds the same small grid each time. Only the text in column 3 of row 1 and the width of
    // that column differ, so a difference between two results comes from this neighbour.
    const auto seen = [](const QString& neighbour, int width) {
        TZyStringGrid grid;
        grid.resize(600, 200);
        grid.table().addColumn().Width = 46;
        for (const auto& [type, room] :
             {std::pair(EtNumber, 100), {EtCurency, 100}, {EtCurency, width}, {EtText, 150}}) {
            TZyColumn& column = grid.table().addColumn();
            column.ColumnType = type;
            column.Alignment = type == EtNumber ? taCenter : taRightJustify;
            column.Width = room;
        }
        grid.table().setRowCount(3);
        for (const int row : {1, 2})
            for (const int column : {1, 2}) grid.table().setCell(column, row, "1250");
        grid.table().setCell(3, 1, neighbour);
        activate(&grid);
        // The cursor goes to row 2, to keep its marking out of the pictures of row 1.
        grid.table().select(1, 2);
        return Row{grid.grab(grid.cellRect(1, 1)).toImage(), grid.grab(grid.cellRect(2, 1)).toImage()};
    };
    // "7" fits easily. Thirteen digits in 90 pixels must be drawn smaller, and the 1250 beside
    // them shrinks too. In 30 pixels the long amount isn't shown at all, so nothing has to shrink
    // and the row looks as usual.
    const Row usual = seen("7", 90), small = seen("1234567890123", 90), unseen = seen("1234567890123", 30);
    EXPECT_EQ(small.kind, usual.kind);
    EXPECT_NE(small.amount, usual.amount);
    EXPECT_EQ(unseen, usual);
}

TEST_F(GridPictures, WhereAListScrollsAnywayItsNamesStayWhole) {
    constexpr int name = 3, whole = 420;
    // In a window of 900 the name column gives way and becomes narrower than 420. In one of 600
    // that wouldn't save the list from scrolling, so the name keeps at least its 420.
    for (const auto& [room, isCut] : {std::pair(900, true), {600, false}}) {
        TZyStringGrid grid;
        grid.resize(room, 300);
        fillLedger(grid);
        grid.table().AdvOptions &= ~EnterNext;
        activate(&grid);
        EXPECT_EQ(grid.cellRect(name, 1).width() < whole, isCut) << room;
    }
}

TEST_F(GridPictures, LedgerInBothDirections) {
    for (const Qt::LayoutDirection direction : {Qt::RightToLeft, Qt::LeftToRight}) {
        TZyStringGrid grid;
        grid.setLayoutDirection(direction);
        grid.resize(1110, 420);
        fillLedger(grid);
        activate(&grid);
        grid.table().select(3, 11);
        savePicture(&grid, direction == Qt::RightToLeft ? "ledger" : "ledger-ltr");
    }
}

// Turned titles, two-line cells, a hidden row, a pick list, ticks and pictures.
TEST_F(GridPictures, SpecialCells) {
    TZyStringGrid grid;
    grid.setLayoutDirection(Qt::RightToLeft);
    grid.resize(760, 330);
    GridTable& table = grid.table();
    addColumns(table, {{"Done", "تأیید شده", 34, EtBoolean, taCenter},
                       {"Shop", "فروشگاه", 34, EtBoolean, taCenter},
                       {"Name", "شرح کالا", 200, EtText, taRightJustify},
                       {"Unit", "واحد", 110, EtNumber, taRightJustify},
                       {"Picture", "عکس", 60, EtImage, taCenter},
                       {"Time", "ساعت", 60, EtTime, taCenter},
                       {"Part", "درصد", 70, EtDecimal, taRightJustify}});
    for (const char* name : {"Done", "Shop"}) {
        TZyColumn* column = table.ColumnByField(QString(name));
        column->ColumnModel = EmCheckbox;
        column->TitleVAlign = VtaCenter;
        column->TitleAngle = 90;
    }
    TZyColumn* unit = table.ColumnByField(u"Unit");
    unit->ColumnModel = EmComboBox;
    unit->PickList = QStringList{"عدد", "بسته", "کارتن", "حلقه"};
    // Goes with PickList entry by entry. The rows below store row % 4 + 1, which stays within 1 to
    // 4: row 3 gets "4", row 4 gets "1".
    unit->IndexList = QStringList{"1", "2", "3", "4"};
    unit->SortIndex = 1;
    table.AdvOptions |= ShowTwoLine;
    table.setRowCount(7);
    for (int row = 1; row < 7; ++row) {
        table.SetByField(u"Done", row, row % 2 ? "-" : "");
        table.SetByField(
            u"Name", row,
            row == 2 ? "دفتر حساب بزرگ با جلد سخت، 200 برگ، مناسب بایگانی" : QString("کالای شماره %1").arg(row));
        table.SetByField(u"Unit", row, QString::number(row % 4 + 1));
        table.SetByField(u"Part", row, row == 3 ? "-2.5" : "0.75");
    }
    table.setRowHidden(4, true);
    table.FirstShow = true;
    activate(&grid);
    // The long name in row 2 needs its second line, which ShowTwoLine allows. The hidden row 4
    // keeps its number but has no height, so the rows after it are still counted as before.
    EXPECT_EQ(grid.cellRect(3, 2).height(), 2 * grid.defaultRowHeight());
    EXPECT_EQ(grid.cellRect(3, 4).height(), 0);
    // Column 4 is the unit, the one with a pick list, so dropDownList() below has something to
    // open.
    table.select(4, 5);
    savePicture(&grid, "special");
    grid.dropDownList();
    savePicture(QApplication::activePopupWidget(), "special-list");
    // Escape closes the list, and the keyboard must come back to the grid, or the next keys would
    // be lost to the user.
    typeKey(Qt::Key_Escape);
    EXPECT_TRUE(grid.hasKeyboard());
}

TEST_F(GridPictures, EmptyList) {
    TZyStringGrid grid;
    grid.setLayoutDirection(Qt::RightToLeft);
    grid.resize(700, 260);
    addColumns(grid.table(), {{"Code", "کد", 100, EtText, taCenter}, {"Name", "نام", 400, EtText, taRightJustify}});
    grid.setEmptyNote("ردیفی در این بازه نیست", "با F3 فیلتر را تغییر دهید");
    savePicture(&grid, "empty");

    TZyStringGrid bare;  // before its definition is loaded
    activate(&bare);
    // There is no column and no row yet, so no key has a cell to go to. The grid has to get
    // through them all, and through the click below, without opening an editor.
    for (const int key : {Qt::Key_Left, Qt::Key_Down, Qt::Key_End, Qt::Key_F2, Qt::Key_A}) typeKey(key);
    typeKey(Qt::Key_Left, Qt::ControlModifier);
    click(bare.viewport(), QPoint(20, 40));
    EXPECT_FALSE(bare.isEditing());
}

}  // namespace
