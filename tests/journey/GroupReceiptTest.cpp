// A receipt of several rows, which stands in its voucher lines only: one bookkeeper, and two programs at once.
#include "catalog/OwnQueries.h"
#include "driver/Bookkeeper.h"
#include "forms/entry/EntryWindow.h"
#include "support/FakeServices.h"
#include "support/WholeProgram.h"
#include "support/Widgets.h"
#include "toolkit/grids/ZyStringGrid.h"

#include <QCoreApplication>
#include <QProcess>

#include <gtest/gtest.h>

namespace {

// Tries the receipt with several payers in two ways. One bookkeeper types rows, changes a price
// and opens the receipt again from its voucher, and the lines in Documents are compared after both
// changes. For the second way the test program starts itself twice as a child process; environment
// variables hand each child the folder of the shared books and its own number, and with these
// SavesReceipts saves its 200 receipts. The parent waits for both and only then counts in the same
// books.
const QString lines = "Select SanadNum,F31,SubjectCode,Bedehkar,Bestankar From Documents Order By SanadOrder";

TEST(GroupReceipt, IsTypedChangedAndOpenedFromItsVoucherLine) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        she.opens("دریافت گروهی").sees("Main.BedF31", "1");
        she.enters({"@SubjectCode", "103001", "@Price", "500000", "قسط اول"});
        she.enters({"@SubjectCode", "109", "@Price", "70000"}).presses("Ctrl+S");
        she.seesRows("SubjectCode | Price", {"103001 | 500000", "109 | 70000"}).picture("group-receipt");
        she.goesTo("SubjectCode", "109").enters({"", "80000"}).presses("Ctrl+S Esc").isInMainWindow();
        // A row becomes a pair of lines, the amount in Bedehkar on 110001 and in Bestankar on the
        // row's own account. Two rows make four lines, and the change from 70000 to 80000 has to
        // replace its pair, not add a third.
        EXPECT_EQ(she.books(lines), QStringList({"1 | 1 | 110001 | 500000 | 0", "1 | 1 | 103001 | 0 | 500000",
                                                 "1 | 1 | 110001 | 80000 | 0", "1 | 1 | 109 | 0 | 80000"}));

        // Ctrl+End goes to the last line of the voucher, and F4 opens the receipt from there. Esc
        // then leads back to the voucher, not to the main window.
        she.opens("سند حسابداری").presses("Ctrl+End").presses("F4").isIn("دریافت گروهی").sees("Main.FC7", "110001");
        she.seesRows("SubjectCode | Price | FC3", {"103001 | 500000 | قسط اول", "109 | 80000 | "});
        she.enters({"@Price", "450000"}).presses("Ctrl+S Esc").isIn("سند حسابداری");
        she.seesRows("SubjectCode", {"110001", "103001", "110001", "109"}).presses("Esc").isInMainWindow();
        EXPECT_EQ(she.books(lines), QStringList({"1 | 1 | 110001 | 450000 | 0", "1 | 1 | 103001 | 0 | 450000",
                                                 "1 | 1 | 110001 | 80000 | 0", "1 | 1 | 109 | 0 | 80000"}));
    });
}

TEST(GroupReceipt, InEnglish) {
    Bookkeeper::works({.language = 2}, [](Bookkeeper& she) {
        she.opens("Receipt from several payers")
            .enters({"@SubjectCode", "103001", "@Price", "500000", "First instalment"});
        she.presses("Ctrl+S")
            .picture("group-receipt-english")
            .presses("Ctrl+N")
            .sees("Main.BedF31", "2")
            .presses("Esc");
    });
}

// The 400 in the first query of the parent is 2 * receiptsEach written out, so it has to change
// along with this number.
constexpr int groupReceipt = 5181, receiptsEach = 200;

// What each of the two programs does; on its own it has no books.
TEST(GroupReceiptProcess, SavesReceipts) {
    // In an ordinary run the variable is missing, and the test passes without doing anything.
    if (!qEnvironmentVariableIsSet("SUITE_BOOKS")) return;
    WholeProgram program(qEnvironmentVariable("SUITE_BOOKS"));
    program.openCompany();
    FakeServices fake;
    DmLocal().OptionList.SetByName(u"SoftwareKind", "network");
    EntryWindow window(entryProfile);
    ASSERT_TRUE(window.openUnseen(groupReceipt));
    const int station = session().CurrentUserId = qEnvironmentVariableIntValue("SUITE_STATION");
    session().UserControlOff = true;  // the books know nobody of that number
    window.showWindow(FormFrame::Showing::OnTop);
    activate(&window.grid());
    GridTable& rows = window.grid().table();
    for (int receipt = 1; receipt <= receiptsEach; ++receipt) {
        rows.setRowCount(3);
        for (const int row : {1, 2}) {
            rows.SetByField(u"SubjectCode", row, row == 1 ? "103001" : "109");
            // Station 1 uses the prices 1001 to 1200, station 2 those from 2001 to 2200, so none
            // occurs in both. The ranges would meet if receiptsEach went beyond 1000.
            rows.SetByField(u"Price", row, QString::number(station * 1000 + receipt));
        }
        typeKey(Qt::Key_S, Qt::ControlModifier);
        typeKey(Qt::Key_N, Qt::ControlModifier);
        ASSERT_EQ(fake.messages + fake.errors, QStringList()) << receipt;
    }
}

TEST(GroupReceipt, TwoProgramsSaveIntoTheSameBooks) {
    WholeProgram program;
    QProcess stations[2];
    for (int number = 1; QProcess & station : stations) {
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        environment.insert("SUITE_BOOKS", dataRoot());
        environment.insert("SUITE_STATION", QString::number(number++));
        station.setProcessEnvironment(environment);
        station.setProcessChannelMode(QProcess::MergedChannels);
        // Both are started before either is waited for, so that they save at the same time.
        // Without the filter a child would run the parent's test as well and start children of its
        // own.
        station.start(QCoreApplication::applicationFilePath(), {"--gtest_filter=GroupReceiptProcess.*"});
    }
    for (QProcess& station : stations) {
        ASSERT_TRUE(station.waitForFinished(240'000));
        EXPECT_EQ(station.exitCode(), 0) << station.readAll().toStdString();
    }

    program.openCompany();
    const auto count = [](const QString& rows) { return companyQuery().ExecSQL(rows); };
    // A number given to two receipts would have eight lines instead of four and drop out of the
    // result, as would one whose lines carry different RasidNum.
    EXPECT_EQ(count("Select F31 From Documents Where F31 Between 1 And 400 Group By F31 "
                    "Having Count(*)=4 And Count(Distinct RasidNum)=1"),
              2 * receiptsEach);
    // Two rows make four lines, and two stations save 200 receipts each: 1600.
    EXPECT_EQ(count("Select DocCode From Documents"), 8 * receiptsEach);
    // Both rows of a receipt have the same price, so a receipt adds one distinct amount, and 400
    // amounts mean that the receipts of both stations are there.
    EXPECT_EQ(count("Select Distinct Bedehkar From Documents Where Bedehkar>0"), 2 * receiptsEach);
    EXPECT_EQ(count("Select SanadNum From Documents Group By SanadNum Having Sum(Bedehkar)<>Sum(Bestankar)"), 0);
    EXPECT_EQ(count("Select SanadNum From Sanads Group By SanadNum Having Count(*)>1"), 0);
}

}  // namespace
