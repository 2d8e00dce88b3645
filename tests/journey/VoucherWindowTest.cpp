// The ways to and from the voucher window that other windows take, and the rights of other users.
#include "catalog/DmHesab.h"
#include "catalog/OwnQueries.h"
#include "forms/voucher/VoucherWindow.h"
#include "session/Services.h"
#include "support/FakeServices.h"
#include "support/ModalAnswers.h"
#include "support/WholeProgram.h"
#include "support/Widgets.h"

#include <QCoreApplication>
#include <QProcess>

#include <gtest/gtest.h>

namespace {

// Opens the voucher window in a whole program with faked services and checks what it shows, where
// it leads and who may write. The fixture opens the company before it puts the fakes in place,
// then books voucher 3 in two years. A test queues with windows.then what happens in a coming
// window, and has to do so before the call that opens it. The test of the stations does without
// the fixture: it runs the program in two further processes on one folder.
class VoucherWindowTest : public testing::Test {
protected:
    VoucherWindowTest() {
        program.openCompany();
        fake.emplace();
        // Voucher 3 exists in 1404 and in 1405, but only the one of 1404 has lines. Its second
        // line and the Factor row agree in year, SType 1, AType 22 and number 4, which is how the
        // line can lead to that document.
        companyQuery().RunSQL(
            "Insert Into Sanads (SanadYear,SanadNum,SanadDate) Values (1404,3,'1404/02/01'),(1405,3,'1405/01/02') "
            "Insert Into Documents (SanadYear,SanadNum,SanadOrder,DocNote,ObjectNum,AType,SType,MadrakNo) "
            "Values (1404,3,1,'by hand',0,0,0,0),(1404,3,2,'4 receipt',5105,22,1,4) "
            "Insert Into Factor (SanadYear,SType,AType,VType,FactorNum,FactorNote) Values (1404,1,22,0,4,'found')");
    }

    WholeProgram program;
    // Optional, so that the fakes can be built after openCompany has run and not along with the
    // other members.
    std::optional<FakeServices> fake;
    ModalAnswers windows;
};

TEST_F(VoucherWindowTest, ColoursTellDocumentsAndRetiredLinesApart) {
    DmHesab().connection().run(
        "Insert Into Documents (SanadYear,SanadNum,SanadOrder,DocNote,ObjectNum,RasIdNum,NotUse) Values "
        "(1405,3,1,'a',5105,7,''),(1405,3,2,'a',5105,7,''),(1405,3,3,'b',5105,8,''),(1405,3,4,'c',5105,9,''),"
        "(1405,3,5,'retired',5105,9,'1'),(1405,3,6,'by hand',0,0,'')");
    windows.then("the voucher", [](QWidget& window) {
        savePicture(&window, "voucher-colours");
        const auto colour = [&](int row) {
            return dynamic_cast<FormFrame&>(window).FormInfo.Grid->rowState(row).Color;
        };
        EXPECT_EQ(colour(1), colour(2));
        // Document 9 has the colour of document 7 again: two colours take turns, and only
        // neighbours have to differ.
        EXPECT_EQ(colour(1), colour(4));
        // A set drops equal values, so a size of 4 means that both document colours, the retired
        // line and the line by hand all differ.
        EXPECT_EQ(QSet({colour(2), colour(3), colour(5), colour(6)}).size(), 4);
        window.close();
    });
    services().vouchers->ShowForm({.FormName = "Sanad", .SanadNum = "3"});
}

TEST_F(VoucherWindowTest, ALineOfAnotherYearLeadsToItsDocumentAndTheYearComesBack) {
    windows.then("the voucher", [](QWidget& window) {
        EXPECT_TRUE(services().vouchers->Visible());
        dynamic_cast<VoucherWindow&>(window).runEvent({"DocumentDetail"});
        window.close();
    });
    windows.then("the document", [](QWidget& window) {
        EXPECT_EQ(dynamic_cast<FormFrame&>(window).FormInfo.GetValue(u"Master.FactorNote"), "found");
        EXPECT_EQ(postingState().DocumentDetailSanadNum, 3);
        window.close();
    });
    // Asks for 1404 while the session is in 1405. The year must be back when the call returns.
    services().vouchers->ShowForm({.FormName = "Sanad", .SanadNum = "3", .DocCode = "4 receipt", .Sal = "1404"});
    EXPECT_EQ(session().ActiveYear, "1405");
    EXPECT_FALSE(services().vouchers->Visible());
    EXPECT_TRUE(fake->messages.isEmpty());
}

TEST_F(VoucherWindowTest, AnEarlierStateIsShownAndNotSavedWithoutTheRight) {
    companyQuery().RunSQL(
        "Insert Into AllDocuments (DocCode,SanadYear,SanadNum,SubjectCode,DocNote,Bedehkar,SaveDate,SaveTime) "
        "Values (9,1405,3,'501','old',5,'1405/01/02','10:00:00')");
    windows.then("the voucher", [this](QWidget& window) {
        auto& voucher = dynamic_cast<VoucherWindow&>(window);
        EXPECT_EQ(voucher.sheet().text(u"DocNote", 1), "old");
        // Both rights are taken away after the window has opened, so the check has to happen at
        // the moment of saving or deleting. Each refusal gives message 13, hence two.
        voucher.UserAccess.CanEdit = voucher.UserAccess.CanDelete = false;
        voucher.runEvent({"SaveSanad"});
        voucher.runEvent({"DelSanad"});
        EXPECT_EQ(fake->messages.filter(messageText(13)).size(), 2);
        window.close();
    });
    EXPECT_EQ(services().vouchers->RecoverSanad(3, "1405/01/02", "10:00:00"), 1);
    // The earlier state was only on show: voucher 3 of the active year still has no lines.
    EXPECT_EQ(readVoucherLines(3).recordCount(), 0);
}

TEST_F(VoucherWindowTest, WithoutADefinitionOnlyASupervisorWrites) {
    mainQuery().RunSQL("Delete From Objects Where Name='Sanad'");
    for (const int supervisor : {0, 1}) {
        session().CurrentUserSupervisor = supervisor;
        windows.then("the voucher", [supervisor](QWidget& window) {
            EXPECT_EQ(dynamic_cast<VoucherWindow&>(window).sheet().whyReadOnly().isEmpty(), supervisor == 1);
            savePicture(&window, "voucher-stand-in");
            window.close();
        });
        // CanEdit is asked for both times, yet the sheet stays read-only for the user who is no
        // supervisor.
        services().vouchers->ShowForm({.FormName = "Sanad", .SanadNum = "3", .CanEdit = true});
    }
}

constexpr int vouchersEach = 25;
constexpr const char* folderVariable = "VOUCHER_STATION_FOLDER";

void writeVouchers(VoucherWindow& window, const QString& note) {
    VoucherSheet& sheet = window.sheet();
    for (int count = 0; count < vouchersEach; ++count) {
        // 100 on each side, so that the voucher balances.
        for (const auto& [account, side] : {std::pair{"110001", "Bedehkar"}, {"501", "Bestankar"}}) {
            TDualList line;
            line.AddItem("SubjectCode", account);
            line.AddItem("DocNote", note);
            line.AddItem(side, "100");
            sheet.insertLine(1, line);
        }
        window.runEvent({"SaveSanad"});
        window.runEvent({"NewSanad"});
    }
    window.close();
}

// Starts itself twice; each of the two is a station on the same books.
TEST(VoucherStations, TwoProcessesNeverShareANumber) {
    if (const QString folder = qEnvironmentVariable(folderVariable); !folder.isEmpty()) {
        WholeProgram station(folder);
        station.openCompany();
        FakeServices fake;
        ModalAnswers windows;
        windows.then("the voucher", [](QWidget& window) {
            // The process number becomes the note of each line, which later tells whose line it
            // is.
            writeVouchers(dynamic_cast<VoucherWindow&>(window), QString::number(QCoreApplication::applicationPid()));
        });
        services().vouchers->ShowForm({.FormName = "Sanad", .SanadNum = {}, .CanEdit = true});
        EXPECT_EQ(fake.messages.join(u'\n').toStdString(), "");
        return;
    }
    const QTemporaryDir folder;
    WholeProgram program(folder.path());
    // The books must exist before the stations start, as both open the same folder.
    program.openCompany();
    QProcess stations[2];
    for (QProcess& station : stations) {
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        environment.insert(folderVariable, folder.path());
        station.setProcessEnvironment(environment);
        station.setProcessChannelMode(QProcess::MergedChannels);
        // The filter picks this very test. In the child the variable is set, so it takes the
        // branch above and starts no more processes.
        station.start(QCoreApplication::applicationFilePath(), {"--gtest_filter=VoucherStations.*"});
    }
    // Both are running before the first wait begins; waiting inside the loop above would let them
    // work one after the other.
    for (QProcess& station : stations)
        EXPECT_TRUE(station.waitForFinished(-1) && station.exitCode() == 0) << station.readAll().toStdString();
    TZyQuery books = companyQuery();
    EXPECT_EQ(books.ExecSQL("Select SanadNum From Sanads"), 2 * vouchersEach);
    // A shared number would show here as four lines or two different notes under one SanadNum. 50
    // groups of two balanced lines by one writer must remain.
    EXPECT_EQ(books.ExecSQL("Select SanadNum From Documents Group By SanadNum Having Count(*)=2 And "
                            "Min(DocNote)=Max(DocNote) And Sum(Bedehkar)=Sum(Bestankar)"),
              2 * vouchersEach);
}

}  // namespace
