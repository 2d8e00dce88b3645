// Two programs save receipts into the same books at once, each through its window and the queue.
#include "catalog/users/AtWork.h"
#include "forms/entry/EntryWindow.h"
#include "support/OpenCompany.h"
#include "toolkit/grids/ZyStringGrid.h"

#include <QCoreApplication>
#include <QProcess>

#include <gtest/gtest.h>

namespace {

constexpr int groupReceipt = 5181, receiptsEach = 200;

void saveReceipts(const FakeServices& windows) {
    DmLocal().OptionList.SetByName(u"SoftwareKind", QStringLiteral("network"));
    EntryWindow window(entryProfile);
    ASSERT_TRUE(window.openUnseen(groupReceipt));
    GridTable& rows = window.grid().table();
    const QString kind = QStringLiteral("SType=2 And AType=1 And VType=1");
    for (int count = 1; count <= receiptsEach; ++count) {
        QString result;
        window.ActionForm("NewResid", kind, "BedF31", "F31", result);
        rows.SetByField(u"SubjectCode", 1, "103001");
        rows.SetByField(u"Price", 1, QString::number(count));
        window.ActionForm("Functions",
                          "UpdateGrid#;;#ControlNetWork#on;" + kind +
                              " And SanadYear=[ActiveYear] And F31=;BedF31#SaveToSanad#;;[Main.BedF31]#"
                              "ControlNetWork#off;;#",
                          {}, {}, result);
        ASSERT_EQ((windows.messages + windows.errors).join(u'\n').toStdString(), "") << count;
    }
}

// What the programs do that the test below starts; on its own it has no books.
TEST(ReceiptStation, SavesReceipts) {
    if (!qEnvironmentVariableIsSet("SUITE_BOOKS")) return;
    sqlserver::Server server(qEnvironmentVariable("SUITE_BOOKS"));
    FakeServices windows;
    resetProgramState();
    setDataRoot(server.dataFolder());
    TDmLocal local(server);
    TDmHesab books(server);
    installDmLocal(&local);
    installDmHesab(&books);
    session().CurrentUserId = 101;
    session().ActiveYear = QStringLiteral("1405");
    session().WorkingDate = QStringLiteral("1405/01/31");
    local.SetSysOptions();
    books.OpenDataBase(QStringLiteral("VOKSimple"));
    signIn(101, "VOKSimple");  // else a save that takes long counts as left behind
    saveReceipts(windows);
}

TEST(TwoStations, UseEveryReceiptNumberOnce) {
    OpenCompany company;
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    environment.insert("SUITE_BOOKS", company.data.folder());
    QProcess stations[2];
    for (QProcess& station : stations) {
        station.setProcessEnvironment(environment);
        station.setProcessChannelMode(QProcess::MergedChannels);
        station.start(QCoreApplication::applicationFilePath(), {"--gtest_filter=ReceiptStation.*"});
    }
    for (QProcess& station : stations) {
        ASSERT_TRUE(station.waitForFinished(-1));
        EXPECT_EQ(station.exitCode(), 0) << station.readAll().toStdString();
    }
    const auto rowsOf = [&](const char* statement) { return companyQuery().ExecSQL(QString(statement)); };
    EXPECT_EQ(rowsOf("Select DocCode From Documents"), 4 * receiptsEach);
    EXPECT_EQ(rowsOf("Select Distinct F31 From Documents"), 2 * receiptsEach);
    EXPECT_EQ(rowsOf("Select SanadNum From Documents Group By SanadNum Having Sum(Bedehkar)<>Sum(Bestankar)"), 0);
    EXPECT_EQ(rowsOf("Select Id From SafA"), 0);
}

}  // namespace
