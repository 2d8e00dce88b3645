// In an office each statement is a round trip to the server: no window may ask once for each item or customer.
#include "catalog/OwnQueries.h"
#include "driver/Bookkeeper.h"
#include "driver/Screen.h"
#include "forms/document/DocumentWindow.h"
#include "session/Services.h"
#include "support/ModalAnswers.h"
#include "support/WholeProgram.h"
#include "support/Widgets.h"
#include "support/network/NetworkOffice.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/values/Texts.h"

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

namespace {

struct Paper {
    const char* form;
    QString party;                   // "": the one that is proposed
    QStringList row;                 // "*" is another item in each
    int typingRow, saving, opening;  // round trips that each may take
};

// Keys follow each other at once: in a pause pickers look ahead, which would count, too.
void enter(const QString& text) {
    typeText(text);
    typeKey(Qt::Key_Return);
}

}  // namespace

// An account or item that each cell, or each row of a save, asked the server for once more would be felt in every row.
TEST(RoundTrips, OfPapersWithManyRows) {
    constexpr int rows = 20, firstItem = 990'000;
    const Paper papers[] = {
        {"SaleInvoice", "103001", {"*", "1", "125000"}, 5, 56, 10},
        {"SaleInvoice", "", {"*", "2", "125000"}, 5, 56, 10},
        {"PurchaseInvoice", "103001", {"*", "1", "125000"}, 4, 56, 10},
        {"CashOut", "803", {"102002", "125000"}, 4, 94, 10},
    };
    NetworkOffice office;
    if (!office.standIn()) GTEST_SKIP() << "only the stand-in counts";
    const auto countedIn = [&](const std::function<void()>& work) {
        const qsizetype before = office.standIn()->batches().size();
        work();
        return int(office.standIn()->batches().size() - before);
    };
    WholeProgram program(office.newInstallation());
    program.openCompany();
    for (int row = 1; row <= rows; ++row)
        companyQuery().RunSQL(sql("Insert Into Material (MaterialCode,MaterialName,ParentCode) Values (%s,'a','99')",
                                  QString::number(firstItem + row)));
    for (const Paper& paper : papers) {
        SCOPED_TRACE(paper.form);
        ModalAnswers windows;
        windows.then("the new paper", [&](QWidget& window) {
            auto& form = dynamic_cast<DocumentWindow&>(window);
            const auto typeRow = [&](int row) {
                for (const QString& text : paper.row) enter(text == u"*" ? QString::number(firstItem + row) : text);
                while (form.grid().table().currentRow() == row) typeKey(Qt::Key_Return);
            };
            enter(paper.party);
            while (!form.grid().hasKeyboard()) typeKey(Qt::Key_Return);
            std::vector<int> typing;
            for (int row = 1; row <= rows; ++row) typing.push_back(countedIn([&] { typeRow(row); }));
            std::ranges::sort(typing);  // the first row also asks for what all of them need
            EXPECT_LE(typing[rows / 2], paper.typingRow);
            EXPECT_LE(countedIn([] { typeKey(Qt::Key_S, Qt::ControlModifier); }), paper.saving);
            EXPECT_FALSE(form.FormInfo.GetValue(u"Master.RasidNum").isEmpty());
            window.close();
        });
        ShowObject(paper.form);
        windows.then("the stored paper", [&](QWidget& window) {
            EXPECT_LE(countedIn([] { typeKey(Qt::Key_End, Qt::ControlModifier); }), paper.opening);
            EXPECT_GT(dynamic_cast<DocumentWindow&>(window).grid().table().rowCount(), rows);
            window.close();
        });
        ShowObject(paper.form);
    }
}

// Over a line of 10 ms each question more is felt by whoever opens the company in the morning.
TEST(RoundTrips, AnOpeningAsksNothingOverAndOver) {
    constexpr int atMost = 5;
    NetworkOffice office;
    if (!office.standIn()) GTEST_SKIP() << "only the stand-in counts";
    const QString folder = office.newInstallation();
    sqlserver::Server(office.address())
        .connect("VOKSimple")
        ->run("Insert Into Factor (SanadYear,AType,FactorDate) Values (1405,9,'1405/01/02')");  // for the dashboard
    const qsizetype before = office.standIn()->batches().size();
    Bookkeeper::works({.folder = folder, .language = 2}, [&](Bookkeeper& she) { she.isInMainWindow(); });
    std::map<QString, int> asked;
    for (const QString& batch : office.standIn()->batches().sliced(before)) ++asked[batch];
    for (const auto& [batch, times] : asked) EXPECT_LE(times, atMost) << batch.toStdString();
}
