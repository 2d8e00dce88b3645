// Backups from elsewhere: of a computer that is lost, of another year or company, or of somebody who prepared them.
#include "admin/backup/BackupWindow.h"
#include "admin/backup/Backups.h"
#include "admin/backup/TravellingTables.h"
#include "catalog/ListedName.h"
#include "catalog/users/PasswordHash.h"
#include "dialogs/pictures/Attachments.h"
#include "session/SettingsFile.h"
#include "sheets/ZipArchive.h"
#include "sqlserver/catalogs/CatalogFile.h"
#include "toolkit/values/Scrambler.h"
#include "toolkit/values/Texts.h"

#include <QDir>

namespace {

// Lets a test restore the last backup, either as it was made or after its books were changed, and
// look into the main catalog afterwards. Both ways set chosen themselves, so whatever a test put
// there before is lost.
class ForeignBackups : public Backups {
protected:
    // The select has to name its column X.
    QString main(const QString& select) { return mainQuery().ExecSQLScaler(select, "X"); }
    bool restoreLast() {
        chosen = made.file;
        // Messages of earlier restores go, so a test can count those of this one alone.
        program.windows.messages.clear();
        return RestoreCompanyDatabase();
    }
    // Restores the last backup as somebody changed it with SQLite's own tools.
    bool restorePrepared(const char* statements) {
        const QString books = folder.filePath("a.Tmp");
        const ZipArchive last(made.file, ZipArchive::Read);
        last.extract(last.entries().first(), books);
        // The temporary object is gone at the end of this statement, before the file is packed
        // again. The result goes into an archive of its own, so made.file stays as it was.
        sqlserver::CatalogFile(books, {}).execute(statements);
        chosen = folder.filePath("prepared.Vok");
        ZipArchive packed(chosen, ZipArchive::Write);
        packed.add(books, "a.Tmp");
        // packed still exists while the restore reads the file, so the archive must be completed
        // here and not left to the destructor.
        packed.finish();
        return RestoreCompanyDatabase();
    }
};

// What the first start of a new computer leaves: one user, one company, no line.
void makeUntouched(const QString& user, const QString& password) {
    // The name is stored scrambled and the password hashed, so both are written in that form, or
    // the later comparison with a typed password would fail.
    mainQuery().RunSQL(sql("Delete From Users Where U11<>101 Update Users Set U1=%s,U2=%s,U15=1 Where U11=101",
                           ScrambleText(user, setting(Setting::CipherKey)), hashPassword(password)));
    mainQuery().RunSQL("Update MenuProgram Set AppPath='VOKSimple',YearName='1406' Where AppPath<>''");
    // Without this the restore would offer no users, as it does so only where no voucher would be
    // lost.
    companyQuery().RunSQL("Delete From Documents");
}

}  // namespace

TEST_F(ForeignBackups, BringTheirFiscalYearAndTheirShopsName) {
    run("Update Dictionary Set DicValue='Old shop' Where DicName='CorporationName'");
    backup();
    run("Update Dictionary Set DicValue='New shop' Where DicName='CorporationName'");
    program.local.RefreshOption();
    // Lists and session now say 1406 and "New shop", so 1405 and "Old shop" can afterwards come
    // only from the backup.
    mainQuery().RunSQL("Update MenuProgram Set YearName='1406',Company='New shop'");
    session().ActiveYear = "1406";
    session().ActiveCompanyTitle = "New shop";
    EXPECT_TRUE(restoreLast());
    EXPECT_EQ(session().ActiveCompanyTitle, "Old shop");
    EXPECT_EQ(main("Select Max(Company) as X From MenuProgram"), "Old shop");
    EXPECT_EQ(session().ActiveYear, "1405");
    // Max would still give 1406 if a single line had kept it.
    EXPECT_EQ(main("Select Max(YearName) as X From MenuProgram"), "1405");
}

TEST_F(ForeignBackups, LeaveOtherCompaniesTheirYear) {
    backup();
    // Two companies now share the year 1406. The restore turns the open one back to 1405, but
    // neither the second company's line nor the common entry in Company may follow it.
    mainQuery().RunSQL(
        "Update MenuProgram Set YearName='1406' Update Company Set ComName='1406' Where ParentCode=1 "
        "Insert Into MenuProgram(ParentCode,Application,YearName,AppPath) Values(101,'Second','1406','Second')");
    restoreLast();
    EXPECT_EQ(main("Select YearName as X From MenuProgram Where AppPath='Second'"), "1406");
    EXPECT_EQ(main("Select Max(ComName) as X From Company Where ParentCode=1"), "1406");
}

// The program has started again between the first company's backup and the next one's.
TEST_F(ForeignBackups, AreLookedForWhereTheLastOneLay) {
    backup();
    restoreLast();
    EXPECT_EQ(begunIn, QDir::homePath());
    const QString stick = folder.path();
    // No backup was made since the restore from the stick, so the next search begins there again,
    // for a supervisor and for others alike.
    for (const int supervisor : {1, 0}) {
        session().CurrentUserSupervisor = supervisor;
        BackupWindow().reject();  // whoever leaves the first company is offered a backup
        restoreLast();
        EXPECT_EQ(begunIn, stick);
        EXPECT_NE(chosenBackupFolder(), stick) << "the next backup may go elsewhere";
    }
    session().CurrentUserSupervisor = 1;
    const QString own = folder.filePath("own");
    keepBackupFolder(own);
    // Accepting makes a backup in the kept folder, which from then on outweighs the stick.
    BackupWindow().accept();
    restoreLast();
    EXPECT_EQ(begunIn, own) << "the latest backups";
    session().CurrentUserSupervisor = 0;
    EXPECT_EQ(chosenBackupFolder(), own) << "others begin with the supervisors' folder";
}

// Only the file's content counts: the second year's database has another name, and so has a client's.
TEST_F(ForeignBackups, OfAnyNameComeBackOnceTheUserKnowsWhoseTheyAre) {
    run("Update Dictionary Set DicValue='Client' Where DicName='CorporationName'");
    // This entry names last year's books. Here it names the very database that the backup will be
    // restored into, so the last line can show that the books don't take themselves for last
    // year's.
    run("Update Dictionary Set DicValue='VOKSimple' Where DicType=5763102");
    run("Insert Into [Year](YearNum) Values(1406)");
    backup();
    const QString other = folder.filePath("from my old computer.Vok");
    // Under this name the file tells neither company nor database.
    ASSERT_TRUE(QFile::rename(made.file, other));
    run("Update Dictionary Set DicValue='Mine' Where DicName='CorporationName' Delete From Documents "
        "Update Dictionary Set DicValue='' Where DicType=5763102");
    chosen = other;
    // The one answer serves the first restore, which must change nothing. The second finds no
    // prepared answer and goes through.
    program.windows.answers = {AnswerNo};
    RestoreCompanyDatabase();
    EXPECT_EQ(balance(), "0 0");
    ASSERT_EQ(program.windows.messages.size(), 1);
    const QString question = program.windows.messages[0];
    EXPECT_TRUE(question.contains("Client") && question.contains("1406"));
    // The question names the backup's shop first and then the one whose books would be replaced.
    EXPECT_GT(question.indexOf("Mine"), question.indexOf("Client"));
    RestoreCompanyDatabase();
    EXPECT_EQ(balance(), "2 1250000.5");
    EXPECT_EQ(session().ActiveYear, "1406");
    EXPECT_FALSE(lastYearsBooks());  // these books lie in their place
}

// On this computer another company's books may have the name that the former one gave to last year's.
TEST_F(ForeignBackups, LeaveTheirPlaceItsLastYear) {
    const auto named = [](const char* database) { nameLastYear(DmHesab().connection(), database); };
    named("Theirs");
    backup();
    // An empty name counts as much as a given one: "Theirs" may not fill the gap.
    for (const char* here : {"Ours", ""}) {
        named(here);
        restoreLast();
        EXPECT_EQ(lastYearOf(DmHesab().connection()), here);
    }
    EXPECT_TRUE(RestoreLostDatabase("VOKSimple"));  // which can't be asked
    EXPECT_EQ(lastYearOf(DmHesab().connection()), "Theirs");
    run("Delete From Dictionary Where DicType=5763102");  // as the first programs' books
    backup();
    named("Ours");
    restoreLast();
    EXPECT_EQ(lastYearOf(DmHesab().connection()), "Ours");
}

TEST_F(ForeignBackups, RunNoCodeThatSomebodyPutInside) {
    // Fires with any new voucher line and makes every user a supervisor, so counting supervisors
    // tells whether it ran.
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
    // This one stands under a name that the books already used, and the findings don't list it.
    // That no supervisor appears after AnswerNo shows that its body didn't run either.
    run("Create Trigger flagchange On Documents" + rise);
    run("Create Procedure Own As Select 1");
    run("Create View OwnView As Select SanadNum From Sanads");
    run("Drop View SanadsList");
    run("Create View SanadsList As Select * From Sanads");
    // Whatever edition the books claim, their SanadsList has to give way to ours.
    run("Update Dictionary Set DicValue2='1000000' Where DicName='BooksEdition'");
    backup();
    QStringList shown;
    services().findingsViewer = [&](const QString&, const QStringList& lines) { shown = lines; };
    // AnswerNo has to come first: once a trigger has run, U15 stays 1, and the round without
    // triggers would find supervisors. Of the two answers, the first accepts the books and the
    // second decides on the foreign code.
    for (const int mayStay : {AnswerNo, AnswerYes}) {
        program.windows.answers = {AnswerYes, mayStay};
        EXPECT_TRUE(restoreLast());
        EXPECT_TRUE(shown.join(' ').contains("Trigger Rise") && shown.join(' ').contains("Procedure Own"));
        EXPECT_FALSE(shown.join(' ').contains("flagchange"));
        EXPECT_EQ(viewText(), ours);
        // A view that only reads comes back after either answer.
        EXPECT_NO_THROW(run("Select * From OwnView"));
        run("Insert Into Documents(SanadYear,SanadNum,SubjectCode) Values(1405,9,'11')");
        EXPECT_EQ(supervisors() > 0, mayStay == AnswerYes);
    }
    services().findingsViewer = nullptr;
}

// SQLite runs such a trigger too, though nobody finds it.
TEST_F(ForeignBackups, LoseAHiddenTrigger) {
    run("Insert Into Sanads(SanadYear,SanadNum) Values(1405,1)");
    backup();
    // The type is written in capitals, so a search for type='trigger' misses the row. Only
    // writable_schema lets a statement write into sqlite_master directly.
    EXPECT_TRUE(restorePrepared(
        "PRAGMA writable_schema=ON; INSERT INTO sqlite_master VALUES('TRIGGER','hid','Documents',0,'CREATE "
        "TRIGGER hid AFTER INSERT ON Documents BEGIN DELETE FROM Sanads; END')"));
    run("Insert Into Documents(SanadYear,SanadNum,SubjectCode) Values(1405,1,'11')");
    // The insert above would have emptied Sanads if the trigger had survived.
    EXPECT_EQ(companyQuery().ExecSQL("Select * From Sanads"), 1);
}

// The backup hides every menu entry from users 101 and 102, and this computer hides none. What 101
// doesn't see afterwards must follow from his rights here: Ledger is open to him, VatReport is
// not, and Users stays visible to a supervisor even against a rule.
TEST_F(ForeignBackups, HideOnlyWhatRightsHideHereAndTheUsersWindowFromNoSupervisor) {
    // Opt lists user codes between # signs. The percent signs are doubled because sql() takes a
    // single one for a placeholder.
    const auto hidden = [&](const char* opened) {
        return main(sql(
            "Select Count(*) as X From MenuDesign Where MenuEvent='ShowObject' And MenuEventP1=%s And Opt Like '%%#101#%%'",
            opened));
    };
    mainQuery().RunSQL("Update Users Set U15=1 Update MenuDesign Set Opt='#101#102#'");
    backup();
    mainQuery().RunSQL("Update MenuDesign Set Opt=''");
    for (const char* form : {"VatReport", "Users"})
        mainQuery().RunSQL(
            sql("Insert Into UserRules(ParentCode,ObjectID,CanView) Select 101,ObjectID,0 From Objects Where Name=%s",
                form));
    restoreLast();
    EXPECT_EQ(hidden("Ledger"), "0");
    EXPECT_NE(hidden("VatReport"), "0");
    EXPECT_EQ(hidden("Users"), "0");
    // '#101#102#' has become '#102#': only the code of 101 is taken out, and the rest of the list
    // stays as the backup brought it.
    EXPECT_EQ(main("Select Count(*) as X From MenuDesign Where MenuCode=6500 And Opt='#102#'"), "1");
}

// An option may start a program, lead attachments anywhere, or open everything to everybody.
TEST_F(ForeignBackups, BringNoSettingsThatDoHarm) {
    // Sorting by name puts the three values in the same order each time, so whole lists can be
    // compared.
    const auto values = [&] {
        return companyQuery().ExecSQL(
            "Select DicValue From Dictionary Where DicName In ('PdfShow','FormVideo','UserControl') Order By DicName",
            "DicValue");
    };
    const QStringList ours = values();
    run("Update Dictionary Set DicValue='sh -c harm' Where DicName='PdfShow'");
    run("Update Dictionary Set DicValue='/home' Where DicName='FormVideo'");
    run("Update Dictionary Set DicValue='no' Where DicName='UserControl'");
    const QStringList theirs = values();
    backup();
    QStringList shown;
    services().findingsViewer = [&](const QString&, const QStringList& lines) { shown = lines; };
    // AnswerYes has to come last, because the restore after the loop needs open books that already
    // have the foreign settings.
    for (const int mayStay : {AnswerNo, AnswerYes}) {
        // Puts back the values that ours holds, since the books still have the foreign ones from
        // above. RefreshOption then brings the options in memory in line with the table.
        run("Update Dictionary Set DicValue='' Where DicName In ('PdfShow','FormVideo')");
        run("Update Dictionary Set DicValue='yes' Where DicName='UserControl'");
        DmLocal().RefreshOption();
        program.windows.answers = {AnswerYes, mayStay};
        EXPECT_TRUE(restoreLast());
        EXPECT_TRUE(shown.join(' ').contains("sh -c harm"));
        EXPECT_EQ(values(), mayStay == AnswerYes ? theirs : ours);
    }
    shown.clear();  // what the open books have is no news
    restoreLast();
    EXPECT_EQ(shown, QStringList());
    services().findingsViewer = nullptr;
}

TEST_F(ForeignBackups, LeaveTheFolderOfTheNextBackupsUnlessThereIsNone) {
    const auto setFolder = [&](const char* name) {
        run(sql("Update Dictionary Set DicValue=%s Where DicName='FormBackup'", name));
        DmLocal().RefreshOption();
    };
    setFolder("/theirs");
    backup();
    // Each pair is the folder set here and the one expected after the restore: "/ours" stays,
    // while an empty one takes "/theirs" from the backup.
    for (const auto& [ours, afterwards] : {std::pair("/ours", "/ours"), {"", "/theirs"}}) {
        setFolder(ours);
        restoreLast();
        EXPECT_EQ(program.windows.messages.size(), 1);  // whose books they are, and no more
        EXPECT_EQ(companyQuery().ExecSQLScaler("Select DicValue as X From Dictionary Where DicName='FormBackup'", "X"),
                  afterwards);
    }
}

// A table with the name of the server's own list of procedures doesn't take its place.
TEST_F(ForeignBackups, HideNoProceduresBehindAListOfTheirOwn) {
    run("Create Procedure Own As Select 1");
    backup();
    QStringList shown;
    services().findingsViewer = [&](const QString&, const QStringList& lines) { shown = lines; };
    // The table lists nothing but tables, all with type 'U', so whoever asked it for procedures
    // would find none. Own keeps its row in server_sources and must be shown from there.
    restorePrepared(
        "CREATE TABLE sysobjects AS SELECT name,1 AS id,'U' AS xtype,'U' AS type,1 AS uid FROM sqlite_master WHERE "
        "type='table'; PRAGMA writable_schema=ON; DELETE FROM sqlite_master WHERE type IN ('view','trigger');"
        "DELETE FROM server_sources WHERE name<>'Own' AND kind<>'types'");
    EXPECT_TRUE(shown.join(' ').contains("Procedure Own")) << program.windows.alerts.join(' ').toStdString();
    services().findingsViewer = nullptr;
}

// The table itself may hide a setting from whoever compares names as this server does, or keep it from being changed.
TEST_F(ForeignBackups, HideNoSettingsInATableOfTheirOwn) {
    struct {
        // With BINARY, 'usercontrol' isn't equal to 'UserControl', so a plain search misses the
        // added row. In the second table the search finds it, but changing its 'no' to 'yes' would
        // repeat the pair UserControl and 'yes' that is already there, and ON CONFLICT IGNORE
        // skips such a change without an error.
        const char *nameOrder, *key;
    } const tables[] = {{"BINARY", ""}, {"server", ",UNIQUE(DicName,DicValue) ON CONFLICT IGNORE"}};
    services().findingsViewer = [](const QString&, const QStringList&) {};
    for (const auto& [nameOrder, key] : tables) {
        // Made anew in each round, since the restore before it has replaced the open books.
        backup();
        program.windows.answers = {AnswerYes, AnswerNo};
        // The old table is copied, dropped and replaced under its own name. legacy_alter_table
        // keeps SQLite from rewriting or checking the views and triggers that mention Dictionary
        // while it is renamed.
        restorePrepared(
            QStringLiteral("CREATE TABLE Own(DicId INTEGER PRIMARY KEY AUTOINCREMENT,DicCode int,DicParent int,DicType "
                           "int,DicState int,DicModel,DicName nvarchar(100) COLLATE %1,DicValue nvarchar(2000) COLLATE "
                           "server,DicValue2,DicCaption,DicCaption2,DicCaption3,DicCaption4,DicCaption5%2);"
                           "INSERT INTO Own SELECT * FROM Dictionary; DROP TABLE Dictionary;"
                           "PRAGMA legacy_alter_table=ON; ALTER TABLE Own RENAME TO Dictionary;"
                           "INSERT INTO Dictionary(DicCode,DicName,DicValue) VALUES(99999,'usercontrol','no')")
                .arg(nameOrder, key)
                .toUtf8());
        // The foreign 'no' would have switched this on if it had got through under either table.
        EXPECT_FALSE(session().UserControlOff) << nameOrder;
    }
    services().findingsViewer = nullptr;
}

TEST_F(ForeignBackups, AskForTheirPasswordOnceIfOnlyTheUsersCannotComeBack) {
    session().CurrentUserSupervisor = 1;
    backupState().BackupPasswordMode = "password";
    backup();
    // Only an untouched computer is offered the users, and that offer is what the password is
    // asked for first.
    makeUntouched("new", "new one");
    // A second question would get an empty text, and the books would stay locked.
    passwords = {"سخت 1"};
    restoreLast();  // he knows no supervisor's password of the former computer
    EXPECT_EQ(balance(), "2 1250000.5");
}

TEST_F(ForeignBackups, BringUsersAndFormsBackToANewComputer) {
    session().CurrentUserSupervisor = 1;
    mainQuery().RunSQL(sql("Update Users Set U1=%s,U2=%s,U15=1 Where U11=101",
                           ScrambleText("owner", setting(Setting::CipherKey)), hashPassword("old one")));
    // Sara exists only in the backup, so finding her later proves that the list of users came
    // back.
    mainQuery().RunSQL("Insert Into Users(U5,U2) Values('Sara','x') Update MenuProgram Set YearName='1405'");
    mainQuery().RunSQL("Update Objects Set Caption='my own' Where Name='SaleInvoice'");
    backupState().BackupPasswordMode = "password";
    QFile scan(attachmentFolder() + "/scan.png");
    QDir().mkpath(attachmentFolder());
    ASSERT_TRUE(scan.open(QIODevice::WriteOnly) && scan.write("x") == 1);
    scan.close();
    // Nothing lies at this path, so one attachment is bound to be missing and the restore has to
    // say so.
    run("Insert Into Material(MaterialCode,Image) Values('100009','/former/without-room.png')");
    backup();
    EXPECT_EQ(QDir(folder.path()).entryList({"*.users.zip"}).size(), 1);
    // Gone from the disk, the scan can exist at the end only if the backup brought it.
    scan.remove();

    makeUntouched("new", "new one");
    mainQuery().RunSQL("Update Objects Set Caption='starter' Where Name='SaleInvoice'");
    passwords = {"", "سخت 1"};  // he gives up at the first question, and isn't asked again
    restoreLast();
    EXPECT_EQ(program.windows.messages.size(), 1) << program.windows.messages.join('/').toStdString();
    // One of the two prepared passwords is left, so there was only one question.
    EXPECT_EQ(passwords.size(), 1);
    passwords = {"سخت 1", "سخت 1"};
    // The first typed password is wrong, and the second still gets him in.
    program.windows.typed = {"guessed", "old one"};
    restoreLast();
    EXPECT_TRUE(program.windows.messages.last().contains("owner")) << program.windows.messages.join('/').toStdString();
    EXPECT_EQ(main("Select Caption as X From VOK.dbo.Objects Where Name='SaleInvoice'"), "my own");
    EXPECT_EQ(main("Select Count(*) as X From VOK.dbo.Users Where U5='Sara'"), "1");
    EXPECT_EQ(main("Select Count(*) as X From VOKSimple.dbo.Documents"), "2");
    EXPECT_TRUE(scan.exists());
    EXPECT_TRUE(program.windows.messages.join('/').contains("بازگرداندن پیوست‌ها")) << "one isn't";
    EXPECT_TRUE(program.windows.actions.contains("Close|||"));
}

TEST_F(ForeignBackups, BringUsersBackWhereScansCannotCome) {
    session().CurrentUserSupervisor = 1;
    // Here it plays the former computer and empties the books, so the next line gives the backup a
    // voucher of its own.
    makeUntouched("owner", "old one");
    run("Insert Into Documents(SanadYear,SanadNum,SubjectCode) Values(1405,1,'older')");
    mainQuery().RunSQL("Insert Into Users(U5,U2) Values('Sara','x')");
    QFile scan(attachmentFolder() + "/scan.png"), inItsWay(attachmentFolder());
    QDir().mkpath(attachmentFolder());
    ASSERT_TRUE(scan.open(QIODevice::WriteOnly) && scan.write("x") == 1);
    scan.close();
    backup();
    makeUntouched("new", "new one");
    QDir(attachmentFolder()).removeRecursively();
    // A plain file now has the folder's name, so the folder can't be made and no scan can be
    // written.
    ASSERT_TRUE(inItsWay.open(QIODevice::WriteOnly));
    program.windows.typed = {"old one"};
    restoreLast();
    const QString told = program.windows.messages.join('/');
    // He hears that attachments are missing, and mustn't read that everything is back.
    EXPECT_TRUE(told.contains("بازگرداندن پیوست‌ها") && !told.contains("همه چیز"))
        << told.toStdString();
    EXPECT_EQ(main("Select Count(*) as X From VOK.dbo.Users Where U5='Sara'"), "1");
}

TEST_F(ForeignBackups, OfferTheUsersAgainWhereTheProgramEndedBeforeTheyWereBack) {
    session().CurrentUserSupervisor = 1;
    makeUntouched("owner", "old one");
    run("Insert Into Documents(SanadYear,SanadNum,SubjectCode) Values(1405,1,'older')");
    mainQuery().RunSQL("Insert Into Users(U5,U2) Values('Sara','x')");
    backup();
    makeUntouched("new", "new one");
    const QString newComputer = folder.filePath("new.bak");
    // A copy of the new computer's main catalog, with which each round can undo the return of the
    // users and leave the books restored.
    mainQuery().RunSQL(sql("BACKUP DATABASE VOK TO DISK=%s", newComputer));
    // In the first round nothing was written since the interruption, so the users are offered
    // again and Sara comes back. In the second a newer voucher line exists, which the offer would
    // endanger, so she stays away.
    for (const bool wroteSince : {false, true}) {
        program.windows.typed = {"old one"};
        restoreLast();
        // The highest DocCode tells where the restored books ended.
        const QString begun = main("Select Max(DocCode) as X From VOKSimple.dbo.Documents");
        // As it was between the two: the books are back, the main catalog isn't.
        mainQuery().RunSQL(sql("RESTORE DATABASE VOK FROM DISK=%s", newComputer));
        // The note of a begun restore carries that code. Books whose highest code is still the
        // same count as untouched, though they hold vouchers.
        mainQuery().RunSQL(sql("Insert Into Dictionary(DicName,DicValue) Values('BegunRestore',%s)", "- - " + begun));
        DmHesab().OpenDataBase("VOKSimple");
        if (wroteSince) run("Insert Into Documents(SanadYear,SanadNum,SubjectCode) Values(1405,2,'newer')");
        program.windows.typed = {"old one"};
        restoreLast();
        EXPECT_EQ(main("Select Count(*) as X From VOK.dbo.Users Where U5='Sara'"), wroteSince ? "0" : "1");
        if (wroteSince) break;
        mainQuery().RunSQL(sql("RESTORE DATABASE VOK FROM DISK=%s", newComputer));
        DmHesab().OpenDataBase("VOKSimple");
        // The second round must begin like the first, with empty books and a catalog without the
        // note.
        run("Delete From Documents");
    }
}

// Others lie in the same folder of an accountant or on the same stick.
TEST_F(ForeignBackups, TakeNoUsersOfAnotherShop) {
    session().CurrentUserSupervisor = 1;
    // The shop's name is set in the options before the backup, because users' files are told apart
    // by shop.
    program.local.OptionList.SetByName(u"CorporationName", "Mine");
    backup();
    const QDir place(folder.path());
    QString beside = place.entryList({"*.users.zip"}).value(0);
    // The same file is renamed twice, so only the shop in its name differs between the rounds.
    for (const QString shop : {"Other", "Mine"}) {
        const QString name = "VOKSimple-14050101-101010-" + shop + ".users.zip";
        ASSERT_TRUE(QFile::rename(place.filePath(beside), place.filePath(name)));
        beside = name;
        makeUntouched("new", "new one");
        program.windows.answers = {AnswerNo, AnswerNo};
        restoreLast();
        // Beside a file of "Other" he is asked about the books alone. With "Mine" the users are
        // offered first, and the books after he declines. Both answers are No, so nothing is
        // restored.
        EXPECT_EQ(program.windows.messages.size(), shop == "Mine" ? 2 : 1);
    }
}

TEST_F(ForeignBackups, KeepNewerBooksThatNoListKnowsAnyMore) {
    session().CurrentUserSupervisor = 1;
    makeUntouched("owner", "old one");
    run("Insert Into Documents(SanadYear,SanadNum,SubjectCode) Values(1405,1,'older')");
    // The former list calls the company "Former", and that is the database its books will return
    // to.
    mainQuery().RunSQL("Update MenuProgram Set AppPath='Former' Where AppPath<>''");
    session().CurrentDatabaseName = "Former";
    backup();
    const QString books = folder.filePath("books.bak");
    run("Insert Into Documents(SanadYear,SanadNum,SubjectCode) Values(1405,2,'newer')");
    mainQuery().RunSQL(sql("BACKUP DATABASE VOKSimple TO DISK=%s", books));
    // Makes a database "Former" with both voucher lines, one more than the backup holds.
    mainQuery().RunSQL(sql("RESTORE DATABASE Former FROM DISK=%s", books));
    const QFileInfo file(fileOfDatabase("Former"));

    // Empties the open books and takes "Former" off the list, but its file stays on the disk,
    // where the restore will meet it.
    makeUntouched("new", "new one");
    program.windows.typed = {"old one"};
    restoreLast();
    EXPECT_EQ(main("Select Count(*) as X From Former.dbo.Documents"), "1");
    const QStringList kept = file.dir().entryList({file.fileName() + ".damaged-*"});
    // The file in the way was set aside under a new name, and it must still hold both lines.
    ASSERT_EQ(kept.size(), 1);
    useBackupFile(file.dir().filePath(kept[0]), [](sqlserver::Connection& newer) {
        EXPECT_EQ(newer.select("Select Count(*) From Documents").text(0, 0), "2");
    });
}

// The company that an old list calls "VOK", as the main catalog, has its books elsewhere.
TEST_F(ForeignBackups, NeverComeIntoTheMainCatalog) {
    session().CurrentUserSupervisor = 1;
    makeUntouched("owner", "old one");
    run("Insert Into Documents(SanadYear,SanadNum,SubjectCode) Values(1405,1,'older')");
    mainQuery().RunSQL("Update MenuProgram Set AppPath='VOK' Where AppPath<>''");
    session().CurrentDatabaseName = "VOK";
    backup();
    makeUntouched("new", "new one");
    program.windows.typed = {"old one"};
    restoreLast();
    EXPECT_EQ(main("Select Count(*) as X From VOK86.dbo.Documents"), "1");
    // Both lists said 1406, the saved one and the new one, so 1405 comes from the restored books.
    // It also shows that VOK is still the main catalog.
    EXPECT_EQ(main("Select Max(YearName) as X From VOK.dbo.MenuProgram"), "1405");
}

// He entered customers and changed a form before he thought of the backup.
TEST_F(ForeignBackups, KeepWhatWasEnteredOnTheNewComputer) {
    session().CurrentUserSupervisor = 1;
    makeUntouched("owner", "old one");
    run("Insert Into Documents(SanadYear,SanadNum,SubjectCode) Values(1405,1,'older')");
    backup();
    // With "_data.mdf" and ".damaged-" the name reaches 243 characters, which leaves 12 of the 255
    // that file systems usually allow.
    const QString unnamable(225, u'a');  // a copy's name would be too long
    const QDir place(program.data.folder());
    const auto copies = [&](const QString& database) { return place.entryList({database + "_data.mdf.damaged-*"}); };

    makeUntouched("new", "new one");
    // A customer without a voucher: the computer still counts as new, so the users are offered,
    // yet there is something to lose.
    run("Insert Into Subject(SubjectCode,SubjectName) Values('103002','Laura')");
    mainQuery().RunSQL("Update Objects Set Caption='changed' Where Name='SaleInvoice'");
    const QString newComputer = folder.filePath("new.bak"), itsBooks = folder.filePath("books.bak");
    mainQuery().RunSQL(sql("BACKUP DATABASE VOK TO DISK=%s", newComputer));
    mainQuery().RunSQL(sql("BACKUP DATABASE VOKSimple TO DISK=%s", itsBooks));
    // In the second round the open books have another name than the company in the backup. The
    // copy must be of the books that are open, as Laura is in those.
    for (const QString& open : {QStringLiteral("VOKSimple"), QStringLiteral("Second")}) {
        mainQuery().RunSQL(sql("RESTORE DATABASE VOK FROM DISK=%s", newComputer));
        mainQuery().RunSQL(sql("RESTORE DATABASE %i FROM DISK=%s", open, itsBooks));
        DmHesab().OpenDataBase(open);
        program.windows.typed = {"old one"};
        restoreLast();
        EXPECT_TRUE(program.windows.messages[0].contains("رونوشتی")) << "he knows before he agrees";
        EXPECT_EQ(main("Select Count(*) as X From VOKSimple.dbo.Subject Where SubjectName='Laura'"), "0");
        ASSERT_EQ(copies(open).size(), 1) << open.toStdString();
        useBackupFile(place.filePath(copies(open)[0]), [](sqlserver::Connection& books) {
            EXPECT_EQ(books.select("Select * From Subject Where SubjectName='Laura'").rowCount(), 1);
        });
        ASSERT_FALSE(copies("VOK").isEmpty());
        // Each round adds to the catalog's copies, so the last one is opened.
        useBackupFile(place.filePath(copies("VOK").last()), [](sqlserver::Connection& catalog) {
            EXPECT_EQ(catalog.select("Select * From Objects Where Caption='changed'").rowCount(), 1);
        });
    }

    mainQuery().RunSQL(sql("RESTORE DATABASE VOK FROM DISK=%s", newComputer));
    mainQuery().RunSQL(sql("RESTORE DATABASE %i FROM DISK=%s", unnamable, itsBooks));
    DmHesab().OpenDataBase(unnamable);
    program.windows.typed = {"old one"};
    // He agrees to the restore, then declines once the copy can't be made. The books and the
    // catalog must both stay as they were.
    program.windows.answers = {AnswerYes, AnswerNo};
    restoreLast();
    EXPECT_EQ(program.windows.messages.size(), 2) << "he gave up, and isn't asked about the books alone";
    EXPECT_EQ(companyQuery().ExecSQL("Select * From Subject Where SubjectName='Laura'"), 1);
    EXPECT_EQ(main("Select Count(*) as X From Objects Where Caption='changed'"), "1");
}

TEST_F(ForeignBackups, OfferUsersOnlyWhereNothingWouldBeLost) {
    session().CurrentUserSupervisor = 1;
    backup();
    restoreLast();  // the books hold a voucher
    EXPECT_EQ(program.windows.messages.size(), 1);
    makeUntouched("new", "new one");
    // No to the users, then Yes to the books alone.
    program.windows.answers = {AnswerNo, AnswerYes};
    restoreLast();
    EXPECT_EQ(program.windows.messages.size(), 2);
    EXPECT_EQ(balance(), "2 1250000.5");

    makeUntouched("new", "new one");
    // A zip keeps its directory at the end, so cutting the file short makes it unreadable.
    for (const QString& users : QDir(folder.path()).entryList({"*.users.zip"}))
        QFile::resize(folder.filePath(users), 5000);
    restoreLast();  // a damaged list of users doesn't keep the books away
    EXPECT_EQ(balance(), "2 1250000.5");
    // The new computer's own user is still there with his password, as nothing of the damaged list
    // was taken over.
    EXPECT_TRUE(passwordMatches("new one", main("Select U2 as X From Users Where U11=101")));
}
