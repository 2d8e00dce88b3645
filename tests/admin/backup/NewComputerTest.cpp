// Backups from elsewhere: of a computer that is lost, of another year or company, or of somebody who prepared them.
#include "admin/backup/Backups.h"
#include "catalog/users/PasswordHash.h"
#include "session/SettingsFile.h"
#include "toolkit/values/Scrambler.h"
#include "toolkit/values/Texts.h"

#include <QDir>

namespace {

class ForeignBackups : public Backups {
protected:
    QString main(const QString& select) { return mainQuery().ExecSQLScaler(select, "X"); }
    void restoreLast() {
        chosen = lastFile();
        program.windows.messages.clear();
        RestoreCompanyDatabase();
    }
};

// What the first start of a new computer leaves: one user, one company, no line.
void makeUntouched(const QString& user, const QString& password) {
    mainQuery().RunSQL(sql("Delete From Users Where U11<>101 Update Users Set U1=%s,U2=%s,U15=1 Where U11=101",
                           ScrambleText(user, setting(Setting::CipherKey)), hashPassword(password)));
    mainQuery().RunSQL("Update MenuProgram Set AppPath='VOKSimple',YearName='1406' Where AppPath<>''");
    companyQuery().RunSQL("Delete From Documents");
}

}  // namespace

TEST_F(ForeignBackups, BringTheirFiscalYear) {
    ASSERT_EQ(backup(), "");
    mainQuery().RunSQL("Update MenuProgram Set YearName='1406',Company='New shop'");
    session().ActiveYear = "1406";
    restoreLast();
    EXPECT_TRUE(scriptState().ScriptContinue);
    EXPECT_EQ(session().ActiveYear, "1405");
    EXPECT_EQ(main("Select Max(YearName) as X From MenuProgram"), "1405");
}

// Only the file's content counts: the second year's database has another name, and so has a client's.
TEST_F(ForeignBackups, OfAnyNameComeBackOnceTheUserKnowsWhoseTheyAre) {
    run("Update Dictionary Set DicValue='Client' Where DicName='CorporationName'");
    run("Update Dictionary Set DicValue='VOKSimple' Where DicType=5763102");
    run("Insert Into [Year](YearNum) Values(1406)");
    ASSERT_EQ(backup(), "");
    const QString other = folder.filePath("from my old computer.Vok");
    ASSERT_TRUE(QFile::rename(lastFile(), other));
    run("Update Dictionary Set DicValue='Mine' Where DicName='CorporationName' Delete From Documents");
    chosen = other;
    program.windows.answers = {AnswerNo};
    RestoreCompanyDatabase();
    EXPECT_EQ(balance(), "0 0");
    ASSERT_EQ(program.windows.messages.size(), 1);
    const QString question = program.windows.messages[0];
    EXPECT_TRUE(question.contains("Client") && question.contains("1406"));
    EXPECT_GT(question.indexOf("Mine"), question.indexOf("Client"));
    RestoreCompanyDatabase();
    EXPECT_EQ(balance(), "2 1250000.5");
    EXPECT_EQ(session().ActiveYear, "1406");
    EXPECT_FALSE(lastYearsBooks());  // these books lie in their place
}

TEST_F(ForeignBackups, RunNoCodeThatSomebodyPutInside) {
    const QString rise = " After Insert As Update VOK.dbo.Users Set U15=1";
    const auto supervisors = [&] { return main("Select Count(*) as X From VOK.dbo.Users Where U15=1").toInt(); };
    const auto viewText = [&] {
        return companyQuery().ExecSQLScaler(
            "Select m.definition as X From sysobjects o Join sys.sql_modules m On m.object_id=o.id Where "
            "o.name='SanadsList'",
            "X");
    };
    const QString ours = viewText();
    mainQuery().RunSQL("Update Users Set U15=0");
    run("Create Trigger Rise On Documents" + rise);
    run("Drop Trigger flagchange");
    run("Create Trigger flagchange On Documents" + rise);
    run("Create Procedure Own As Select 1");
    run("Create View OwnView As Select SanadNum From Sanads");
    run("Drop View SanadsList");
    run("Create View SanadsList As Select * From Sanads");
    run("Update Dictionary Set DicValue='2999-01-01T00:00:00Z' Where DicName='BooksEdition'");
    ASSERT_EQ(backup(), "");
    QStringList shown;
    services().findingsViewer = [&](const QString&, const QStringList& lines) { shown = lines; };
    for (const int mayStay : {AnswerNo, AnswerYes}) {
        program.windows.answers = {AnswerYes, mayStay};
        restoreLast();
        EXPECT_TRUE(scriptState().ScriptContinue);
        EXPECT_TRUE(shown.join(' ').contains("Trigger Rise") && shown.join(' ').contains("Procedure Own"));
        EXPECT_FALSE(shown.join(' ').contains("flagchange"));
        EXPECT_EQ(viewText(), ours);
        EXPECT_NO_THROW(run("Select * From OwnView"));
        run("Insert Into Documents(SanadYear,SanadNum,SubjectCode) Values(1405,9,'11')");
        EXPECT_EQ(supervisors() > 0, mayStay == AnswerYes);
    }
    services().findingsViewer = nullptr;
}

TEST_F(ForeignBackups, BringUsersAndFormsBackToANewComputer) {
    session().CurrentUserSupervisor = 1;
    mainQuery().RunSQL(sql("Update Users Set U1=%s,U2=%s,U15=1 Where U11=101",
                           ScrambleText("owner", setting(Setting::CipherKey)), hashPassword("old one")));
    mainQuery().RunSQL("Insert Into Users(U5,U2) Values('Sara','x') Update MenuProgram Set YearName='1405'");
    mainQuery().RunSQL("Update Objects Set Caption='my own' Where Name='SaleInvoice'");
    backupState().BackupPasswordMode = "password";
    ASSERT_EQ(backup(), "");
    EXPECT_EQ(QDir(folder.path()).entryList({"*.users.zip"}).size(), 1);

    makeUntouched("new", "new one");
    mainQuery().RunSQL("Update Objects Set Caption='starter' Where Name='SaleInvoice'");
    passwords = {"سخت 1", "سخت 1"};
    program.windows.typed = {"guessed", "old one"};
    restoreLast();
    EXPECT_TRUE(program.windows.messages.last().contains("owner")) << program.windows.messages.join('/').toStdString();
    EXPECT_EQ(main("Select Caption as X From VOK.dbo.Objects Where Name='SaleInvoice'"), "my own");
    EXPECT_EQ(main("Select Count(*) as X From VOK.dbo.Users Where U5='Sara'"), "1");
    EXPECT_EQ(main("Select Count(*) as X From VOKSimple.dbo.Documents"), "2");
    EXPECT_TRUE(program.windows.actions.contains("Close|||"));
}

TEST_F(ForeignBackups, OfferUsersOnlyWhereNothingWouldBeLost) {
    session().CurrentUserSupervisor = 1;
    ASSERT_EQ(backup(), "");
    restoreLast();  // the books hold a voucher
    EXPECT_EQ(program.windows.messages.size(), 1);
    makeUntouched("new", "new one");
    program.windows.answers = {AnswerNo, AnswerYes};
    restoreLast();
    EXPECT_EQ(program.windows.messages.size(), 2);
    EXPECT_EQ(balance(), "2 1250000.5");

    makeUntouched("new", "new one");
    for (const QString& users : QDir(folder.path()).entryList({"*.users.zip"}))
        QFile::resize(folder.filePath(users), 5000);
    restoreLast();  // a damaged list of users doesn't keep the books away
    EXPECT_EQ(balance(), "2 1250000.5");
    EXPECT_TRUE(passwordMatches("new one", main("Select U2 as X From Users Where U11=101")));
}
