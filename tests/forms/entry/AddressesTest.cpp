// The generated mail addresses, which would fill nearly two million rows if nobody cancelled.
#include "forms/entry/EntryWindow.h"
#include "session/SettingsFile.h"
#include "support/OpenCompany.h"
#include "toolkit/grids/ZyStringGrid.h"

#include <QProgressDialog>

#include <gtest/gtest.h>

TEST(Addresses, AreMadeInOrderUntilTheUserCancels) {
    constexpr int sharedScripts = 4469;
    OpenCompany company;
    setSetting("Mail", "Domain", "example.org");
    EntryWindow window(pictureEntryProfile);
    ASSERT_TRUE(window.openUnseen(sharedScripts));
    GridTable& rows = window.grid().table();
    rows.column(1).DisplayName = "mobile";
    rows.columnsChanged();
    rows.setRowCount(2);
    rows.placeCursor(1, 1);
    QTimer::singleShot(0, [&] { window.findChild<QProgressDialog*>()->cancel(); });
    window.runEvent({"AutoEmail"});

    EXPECT_EQ(rows.cell(1, 1), "aaaa@example.org");
    EXPECT_EQ(rows.cell(1, 37), "aaa.@example.org");
    EXPECT_EQ(rows.cell(1, 38), "aaba@example.org");
    EXPECT_LT(rows.rowCount(), 100'000);
    EXPECT_EQ(rows.cell(1, rows.rowCount() - 1), "");
}
