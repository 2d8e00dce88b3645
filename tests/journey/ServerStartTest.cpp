// An installation that names a server in the network: what it says when that can't serve, and its backups there.
#include "admin/backup/Backup.h"
#include "admin/backup/Restore.h"
#include "catalog/DmHesab.h"
#include "session/SettingsFile.h"
#include "support/FakeServices.h"
#include "support/WholeProgram.h"

#include <gmock/gmock.h>

using testing::HasSubstr;

namespace {

std::string refusalAtStart() {
    Program program;
    const FakeServices user;
    return program.opening().prepareServer() ? "started" : user.messages.join(u'\n').toStdString();
}

TEST(Office, AWrongPasswordEndsTheStartWithItsReason) {
    NetworkOffice office;
    office.newInstallation();
    setSetting(Setting::FixedLoginPassword, "guessed");
    EXPECT_THAT(refusalAtStart(), HasSubstr("refuses the login"));
}

TEST(Office, AServerWithoutTheDatabasesSaysHowTheyGetThere) {
    NetworkOffice office;
    if (!office.standIn()) GTEST_SKIP() << "takes a database away";
    sqlserver::Server(office.address()).connect()->run("DROP DATABASE VOK");
    office.newInstallation();
    EXPECT_THAT(refusalAtStart(), HasSubstr("makedata --server"));
}

TEST(Office, TheServerKeepsAndRestoresTheBackup) {
    NetworkOffice office;
    WholeProgram program(office.newInstallation());
    program.openCompany();
    FakeServices user;
    const auto accounts = [] {
        return DmHesab().connection().select("Select Count(*) From Subject").text(0, 0).toInt();
    };
    const int before = accounts();

    QString result;
    BackupCompanyDatabase({}, result);
    ASSERT_TRUE(result.isEmpty() && TestBackupFile());
    DmHesab().connection().run("Delete From Subject");

    user.typed = {"Other-14050131-101010-.bak", backupState().backupFName};
    RestoreCompanyDatabase();
    EXPECT_EQ(accounts(), 0) << "another company's file";
    RestoreCompanyDatabase();
    EXPECT_EQ(accounts(), before);
}

}  // namespace
