// In an office each statement is a round trip to the server: no window may ask once for each item or customer.
#include "driver/Bookkeeper.h"
#include "driver/Screen.h"
#include "support/network/NetworkOffice.h"

#include <gtest/gtest.h>
#include <QProcess>
#include <QTemporaryDir>

TEST(RoundTrips, NoWindowAsksOnceARow) {
    constexpr int items = 200, atMost = 100;
    const QTemporaryDir shop;
    ASSERT_EQ(QProcess::execute(SUITE_BUILD_DIR "/bin/makedata", {"--data", shop.path() + "/databases", "--book",
                                                                  "5000", "--items", QString::number(items)}),
              0);
    sqlserver::Server(shop.path() + "/databases")
        .connect("VOKSimple")
        ->run(
            "Update Dictionary Set DicValue='yes' Where DicParent=1700 And DicName Not In ('ShowCallers','CommPort')");
    NetworkOffice office(shop.path() + "/databases");
    if (!office.standIn()) GTEST_SKIP() << "only the stand-in counts";
    const auto sent = [&] { return office.standIn()->batches().size(); };
    Bookkeeper::works({.folder = office.newInstallation(), .language = 2}, [&](Bookkeeper& she) {
        ASSERT_GE(
            she.books("Select MaterialCode From Material Where MaterialCode In (Select MaterialCode From FactorRow)")
                .size(),
            items);
        const QWidget* start = nullptr;
        she.isInMainWindow().looks([&] { start = &topWindow(); });
        for (const QString& entry : she.menuEntries()) {
            if (QStringList{"New fiscal year", "Change company or year", "Close"}.contains(entry)) continue;
            const qsizetype before = sent();
            she.chooses(entry);
            for (const char* key : {"Ctrl+Enter", "Esc", "Esc", "Esc", "Esc", "Esc"}) {  // through a filter and back
                bool isBack = false;
                she.looks([&] { isBack = &topWindow() == start; });
                if (isBack) break;
                she.isIn("").presses(key);
            }
            EXPECT_LE(sent() - before, atMost) << entry.toStdString();
            she.isInMainWindow();
        }
    });
}
