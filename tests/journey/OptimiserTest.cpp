// The owner makes the main catalog smaller; the program ends, starts again and works as before.
#include "catalog/DmLocal.h"
#include "driver/Bookkeeper.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "shell/window/MainWindow.h"
#include "support/QtPrinters.h"
#include "support/StarterData.h"

#include <gtest/gtest.h>
#include <QApplication>

namespace {

// The names are read in a fixed order, so a test can keep the whole list and compare it after the
// catalog was replaced, refused or brought back. One name more or less is enough to fail.
const QString entry = "بهینه سازی نرم افزار", window = "عمليات بهينه سازي",
              definitions = "Select Name From VOK.dbo.Objects Order By Name";

// The journey goes on behind the program's end.
struct EndOfProgram : QObject {
    // Installed on the application itself, so it sees the events of every window. Qt takes it out
    // again when the object is destroyed.
    EndOfProgram() { qApp->installEventFilter(this); }
    // Lets the main window close but shows it again, and swallows the quit, so the test's process
    // lives on. All other events pass untouched.
    bool eventFilter(QObject* watched, QEvent* event) override {
        // The call is queued because the window is still open at this moment. Shown at once, it
        // would be hidden again by the close that is under way.
        if (event->type() == QEvent::Close && dynamic_cast<MainWindow*>(watched))
            QMetaObject::invokeMethod(watched, "show", Qt::QueuedConnection);
        // Once true it stays true, whatever events follow. Returning true for the quit keeps it
        // from the application.
        came |= event->type() == QEvent::Quit;
        return event->type() == QEvent::Quit;
    }
    bool came = false;
};

// The filter must be in place before Enter, as the end follows from that key. The caller's window
// has to be waiting for it.
void seesTheProgramEnd(Bookkeeper& she) {
    std::unique_ptr<EndOfProgram> end;
    she.looks([&] { end = std::make_unique<EndOfProgram>(); });
    she.presses("Enter");
    // The exchange empties end, but the filter lives until the statement is over. So came is read
    // first, and the filter is destroyed within looks, where it was made.
    she.looks([&] { EXPECT_TRUE(std::exchange(end, nullptr)->came); });
}

TEST(Optimiser, TheCopyOpensAndWorks) {
    if (qEnvironmentVariableIsSet("SUITE_THROUGH_NETWORK")) GTEST_SKIP() << "only for databases on this computer";
    StarterData data;
    QStringList installed, entries;
    Bookkeeper::works({data.folder()}, [&](Bookkeeper& she) {
        // Both lists are taken before the forgotten name goes in, so they describe what the
        // smaller catalog should hold.
        installed = she.books(definitions);
        entries = she.menuEntries();
        she.books("Insert Into VOK.dbo.Objects (Name) Values ('Forgotten')");
        she.chooses(entry)
            .isIn(window)
            .picture("optimiser")
            .presses("Enter")
            .isIn("بانک مرتبط")
            .picture("optimiser-related");
        she.presses("Ctrl+Enter").reads("الحاق بانک بهینه انجام شد").picture("optimiser-done");
        seesTheProgramEnd(she);
    });
    // The same data folder is used again, so this start works on the catalog that the first one
    // left.
    Bookkeeper::works({data.folder()}, [&](Bookkeeper& she) {
        // The forgotten name didn't come into the copy, and nothing that was installed got lost.
        EXPECT_EQ(she.books(definitions), installed);
        EXPECT_EQ(she.menuEntries(), entries);
        she.books("Insert Into Material (MaterialCode,MaterialName,M3,ParentCode) Values ('100001','Pen',900,'10')");
        she.opens("فاکتور خرید").enters({"103001", "@MaterialCode", "100001", "10", "700", ""}).presses("Ctrl+S Esc");
        // Ten at 700 come to 7000. The paper posts twice that on each side, and the two sides
        // agree.
        EXPECT_EQ(she.books("Select Sum(Bedehkar),Sum(Bestankar) From Documents"), QStringList{"14000 | 14000"});

        // F7 brings back the catalog from before. The forgotten name proves it, as only that one
        // had it.
        she.chooses(entry).isIn(window).presses("F7").reads("بازگردانده شود").presses("Y").reads("بازگردانده شد");
        seesTheProgramEnd(she);
        EXPECT_TRUE(she.books(definitions).contains("Forgotten"));
    });
}

// The extra name belongs to a menu of another company, so the question must name that company.
// Enter alone has to mean no, and the entry must still be there.
TEST(Optimiser, AsksBeforeAnotherCompanyLosesItsEntry) {
    if (qEnvironmentVariableIsSet("SUITE_THROUGH_NETWORK")) GTEST_SKIP() << "only for databases on this computer";
    Bookkeeper::works({.language = 2}, [](Bookkeeper& she) {
        she.books(
            "Insert Into VOK.dbo.Objects (Name,Type) Values ('FarmMenu',1) "
            "Insert Into VOK.dbo.MenuProgram (AppForm,Company,AppPath) Values ('FarmMenu','The farm','Farm')");
        she.opens("Optimise the program").presses("Enter").isIn("Related").presses("Ctrl+Enter");
        she.reads("The farm").picture("optimiser-companies-en").presses("Enter").reads("Cancelled").presses("Esc");
        EXPECT_TRUE(she.books(definitions).contains("FarmMenu"));
    });
}

TEST(Optimiser, RefusesWithItsReason) {
    Bookkeeper::works({.language = 2}, [](Bookkeeper& she) {
        // Every step below is refused or cancelled, so one comparison at the end covers them all.
        const QStringList before = she.books(definitions);
        // The names must be written with apostrophes. TradeMenu without them is refused on the
        // first page, while 'About' gets through to the second.
        she.opens("Optimise the program").enters({"TradeMenu"}).reads("between apostrophes");
        she.presses("Ctrl+A").enters({"'About'"}).isIn("Related").presses("Esc").reads("Cancelled");
        she.presses("Enter").isIn("Related").presses("Del Ctrl+Enter").reads("can't be empty");
        // Only these steps need databases on this computer; the others are tried through a
        // network, too.
        if (!qEnvironmentVariableIsSet("SUITE_THROUGH_NETWORK")) {
            she.presses("Enter")
                .isIn("Related")
                .presses("Ctrl+Enter")
                .reads("No company opens")
                .picture("optimiser-en");
            // Nothing was replaced in this test, so there's nothing to bring back.
            she.presses("F7").reads("No catalog was replaced");
        }
        // The right is taken from the running session after the window has closed, so the entry
        // itself must refuse when it's chosen next.
        she.presses("Esc").looks([] { session().CurrentUserSupervisor = 0; });
        EXPECT_EQ(she.books(definitions), before);
        she.chooses("Optimise the program").reads(messageText(13).simplified()).presses("Esc");
    });
}

}  // namespace
