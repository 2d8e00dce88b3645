// Pictures of the grids for people to look at, and what a program can check in them.
#include "support/Widgets.h"
#include "toolkit/SampleGrids.h"
#include "toolkit/look/LookStyle.h"
#include "toolkit/look/Theme.h"

#include <gtest/gtest.h>

namespace {

// The theme outlives a test, so TearDown goes back to the light one even if a test ends in the
// dark.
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
        // Column 4 of row 11 is the count in the last, unfinished line of the invoice.
        grid.table().select(4, 11);
        savePicture(&grid, isDark ? "invoice-dark" : "invoice");
        // The editor opens after the first picture, so the pair shows the same cell at rest and
        // being edited.
        grid.showEditor();
        savePicture(&grid, isDark ? "invoice-editing-dark" : "invoice-editing");
    }
}

TEST_F(GridPictures, LedgerInBothDirections) {
    // A new grid for each direction, so nothing of the first layout is carried into the second.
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

}  // namespace
