// Backups of the starter company, there and back.
#include "admin/backup/Backups.h"
#include "admin/backup/SecondDatabase.h"
#include "admin/years/CompanyDatabases.h"
#include "catalog/users/AtWork.h"
#include "dialogs/pictures/Attachments.h"
#include "sheets/ZipArchive.h"
#include "support/AtWorkElsewhere.h"
#include "support/FullDisk.h"
#include "support/QtPrinters.h"
#include "toolkit/values/Texts.h"

#include <QCoreApplication>
#include <QDir>
#include <QProcess>
#include <QScopeGuard>
#include <QScopedValueRollback>

#include <filesystem>
#include <optional>

namespace {

// Two folders are put beside the work folder, and age alone tells them apart: the one last written
// 25 hours ago goes with the next backup, the fresh one stays.
TEST_F(Backups, RemoveTheCopyThatABrokenOffProgramLeftBehind) {
    const QDir place(QFileInfo(workFolder()).path());
    for (const char* left : {"Books-oldone", "Books-recent"}) ASSERT_TRUE(place.mkpath(left));
    // The time is set once both folders exist, because making something inside the folder later
    // would renew it.
    std::filesystem::last_write_time(place.filePath("Books-oldone").toStdString(),
                                     std::filesystem::file_time_type::clock::now() - std::chrono::hours(25));
    backup();
    EXPECT_EQ(place.entryList({"Books-*"}), QStringList{"Books-recent"});
}

// The data file is first missing and then filled with 9000 bytes of rubbish. Both times the lost
// database must come back from the backup with the balance it had.
TEST_F(Backups, ReplaceBooksThatCannotBeOpened) {
    const QString before = balance();
    backup();
    chosen = made.file;
    const QDir data(program.data.folder());
    // The file of VOK gets rights of its own here, so that the comparison at the end shows whose
    // rights the restored files take on.
    QFile::setPermissions(fileOfDatabase("VOK"), QFile::ReadOwner | QFile::WriteOwner);
    for (const bool damaged : {false, true}) {
        mainQuery().RunSQL("Alter Database VOKSimple Set Offline Alter Database VOKSimple Set Online");
        QFile file(data.filePath("VOKSimple_data.mdf"));
        ASSERT_TRUE(file.remove());
        // In the first pass the file is never opened and so stays absent; the close that follows
        // does nothing then.
        if (damaged && file.open(QIODevice::WriteOnly)) file.write(QByteArray(9000, 'x'));
        file.close();
        // The books must really be out of reach before the restore, or its success would prove
        // nothing.
        EXPECT_THROW(balance(), sqlserver::Error);
        passwords = QStringList{"سخت 1"};
        EXPECT_TRUE(RestoreLostDatabase("VOKSimple"));
        EXPECT_EQ(balance(), before);
        // The bool counts as 0 or 1: a missing file leaves nothing to put aside, a damaged one is
        // kept under a name with ".damaged-".
        EXPECT_EQ(data.entryList({"*.damaged-*"}).size(), damaged);
    }
    passwords = QStringList{"سخت 1"};
    EXPECT_TRUE(RestoreLostDatabase("OtherYear"));  // a new computer never had it
    EXPECT_EQ(balance("OtherYear"), before);
    for (const char* books : {"VOKSimple", "OtherYear"})
        EXPECT_EQ(QFile::permissions(fileOfDatabase(books)), QFile::permissions(fileOfDatabase("VOK"))) << books;
}

// Whoever takes the wrong one, here of the year before, zips the books of today that are kept, and restores them.
TEST_F(Backups, KeepTheBooksThatTheyReplace) {
    // The year is read from the menu in the main database, not from the books, so it shows that a
    // restore brings the menu into line as well.
    const auto listedYear = [&] {
        return mainQuery().ExecSQL(
            "Select Distinct YearName From MenuProgram Where "
            "AppPath='VOKSimple' And Application<>'-'",
            "YearName");
    };
    run("Update [Year] Set YearNum=1404");
    backup();
    const QString wrong = chosen = made.file;
    // Rows are deleted along with the change of year, so that the balance of today differs from
    // that of the backup and each restore can be told by it.
    run("Update [Year] Set YearNum=1405 Delete From Documents Where Bedehkar=0");
    const QString today = balance(), file = fileOfDatabase("VOKSimple");
    // The rights of the books are narrowed before the restore, so that it shows whether the kept
    // copy and the new file both carry them on.
    QFile::setPermissions(file, QFile::ReadOwner | QFile::WriteOwner);
    RestoreCompanyDatabase();
    EXPECT_NE(balance(), today);
    EXPECT_EQ(listedYear(), QStringList("1404"));
    const QFileInfoList kept = QFileInfo(file).dir().entryInfoList({"VOKSimple*.damaged-*"});
    ASSERT_EQ(kept.size(), 1);
    EXPECT_EQ(kept[0].permissions(), QFile::permissions(file));
    // The kept file is packed as the one entry of a new archive, under a name that ends in .Tmp
    // like the other books in these tests. That is enough for a restore to accept it.
    chosen = folder.filePath("former.Vok");
    ZipArchive former(chosen, ZipArchive::Write);
    former.add(kept[0].filePath(), "former.Tmp");
    // The archive has to be finished before the restore reads it, as it is still open for writing
    // here.
    former.finish();
    RestoreCompanyDatabase();
    EXPECT_EQ(balance(), today);
    EXPECT_EQ(listedYear(), QStringList("1405"));

    chosen = wrong;
    const QString longest(225, u'a');  // a copy's name would be too long
    // The server takes the kept copy as it is, without the archive around it, and makes the books
    // with the long name from it.
    run(sql("Restore Database %i From Disk=%s", longest, kept[0].filePath()));
    // From here on the long name is the open company, so the restores below replace that database
    // and not VOKSimple.
    DmHesab().OpenDataBase(longest);
    for (const int answer : {AnswerNo, AnswerYes}) {
        // Two questions come in this case. After Yes and No the books stay as they were; after Yes
        // twice they are replaced, though no copy of them can be kept.
        program.windows.answers = {AnswerYes, answer};
        RestoreCompanyDatabase();
        EXPECT_EQ(balance(longest) == today, answer == AnswerNo);
    }
}

// He tries a fresh backup, and restores twice to be sure.
TEST_F(Backups, LeaveNoCopyOfWhatTheyHold) {
    backup();
    chosen = made.file;
    const QDir data(program.data.folder());
    // One restore and then the number of copies kept so far. Each call leaves the books equal to
    // the backup again, so the next change starts from the same state.
    const auto copies = [&] {
        EXPECT_TRUE(RestoreCompanyDatabase());
        return data.entryList({"*.damaged-*"}).size();
    };
    // The noted day of the last backup differs from the file in both passes, but such a note is no
    // reason to keep a copy.
    for (const char* day : {"2026-12-30", "2026-12-31"}) {
        run(sql("Insert Into Dictionary(DicName,DicValue) Values('DateBackup',%s)", day));  // as the window notes it
        EXPECT_EQ(copies(), 0);
    }
    // One changed name in one row is enough for a copy. The second restore finds the books equal
    // to the file again and the count stays at 1.
    run("Update Subject Set SubjectName='Laura' Where SubjectCode='103001'");
    EXPECT_EQ(copies(), 1);
    EXPECT_EQ(copies(), 1);
    // A view has no rows of its own, so this shows that definitions are compared too, and not just
    // the contents of tables.
    run("Create View OwnView As Select SanadNum From Sanads");
    EXPECT_EQ(copies(), 2);
    // A table that the backup doesn't know at all counts as a difference as well: the third copy.
    run("Create Table Own (Name nvarchar(20)) Insert Into Own Values('Laura')");
    EXPECT_EQ(copies(), 3);
    EXPECT_EQ(copies(), 3);
}

// The disk is full from the moment when he has agreed, once the former books are kept.
TEST_F(Backups, LeaveNoCopyOfBooksThatTheyCouldNotReplace) {
    // This message box takes the place of the usual one. It fills the disk at the moment of the
    // question and then agrees, so that whatever comes before the question still has room.
    struct LastQuestion : MessageBoxes {
        explicit LastQuestion(qint64 bytes) : room(bytes) {}
        int show(const QString&, const QString&, BoxIcon, BoxButtons, int) override {
            full.emplace(room);
            return AnswerYes;
        }
        const qint64 room;
        // It is empty until the question comes, which lets the test check that it was asked. The
        // disk is freed together with this object.
        std::optional<FullDisk> full;
    };
    backup();
    chosen = made.file;
    // The file is shrunk after the rows are gone, and before its size is taken, because the room
    // that is left on the disk is reckoned from that size.
    run("Delete From Documents Where Bedehkar=0 DBCC SHRINKDATABASE (VOKSimple, 10)");
    const QString today = balance();
    const QFileInfo file(fileOfDatabase("VOKSimple"));
    {
        // The server notes each page with a few bytes before it replaces it.
        LastQuestion question(file.size() + 4096);
        // It is declared after the question and therefore undone before it: the services never
        // point to a message box that is gone.
        const QScopedValueRollback asks(services().messages, static_cast<MessageBoxes*>(&question));
        EXPECT_THROW(RestoreCompanyDatabase(), sqlserver::Error);
        EXPECT_TRUE(question.full);
    }
    // The block above has ended, so the disk has room again when the books are read. They must be
    // those of before, with their own balance.
    EXPECT_EQ(balance(), today);
    // As nothing was replaced, the copy that was put aside has no use and must not stay behind.
    EXPECT_EQ(file.dir().entryList({"*.damaged-*"}), QStringList());
}

// A backup carries three things: the books, the menu options from the main database and the
// attachment folder. Each is changed after the backup and must come back, the attachments by a
// call of their own.
TEST_F(Backups, ComeBackWholeWithMenuOptionsAndAttachments) {
    QDir().mkpath(folder.filePath("files/a"));
    // The name has a blank, a colon and letters beyond ASCII, all of which have to survive the way
    // into the archive and back.
    QFile picture(folder.filePath("files/a/فاکتور 10:15.txt"));
    ASSERT_TRUE(picture.open(QIODevice::WriteOnly));
    picture.write("paper");
    picture.close();
    mainQuery().RunSQL("Update MenuDesign Set Opt='old' Where MenuCode=6506");

    const QString before = balance();
    backupState().BackupAttachmentFolder = folder.filePath("files");
    backup();
    EXPECT_TRUE(QFileInfo(made.file).fileName().startsWith("VOKSimple-14"));
    // The test restores the file into VOKTmp, where the next line reads the balance. Without a
    // pass there would be nothing to read, so the test ends here if it fails.
    ASSERT_EQ(TestBackupFile(made), BackupTest::Passed);
    EXPECT_EQ(balance("VOKTmp"), before);
    OpenNewDatabaseConnection("NewDataBase");
    EXPECT_EQ(booksQuery(true).ExecSQL("Select * From Documents"), 2);

    run("Delete From Documents");
    mainQuery().RunSQL("Update MenuDesign Set Opt='new' Where MenuCode=6506");
    picture.remove();
    chosen = made.file;
    // There is one refusal in the list, for the first restore. It must leave the books as empty as
    // they are, "0 0"; the second restore then goes through.
    program.windows.answers = {AnswerNo};
    EXPECT_FALSE(RestoreCompanyDatabase());
    EXPECT_EQ(balance(), "0 0");
    EXPECT_TRUE(RestoreCompanyDatabase());
    EXPECT_EQ(balance(), before);
    EXPECT_EQ(mainQuery().ExecSQLScaler("Select Opt From MenuDesign Where MenuCode=6506", "Opt"), "old");

    program.local.OptionList.SetByName(u"FormVideo", folder.filePath("files"));
    // A file that can't be opened gives the same empty result as an empty one, so a missing
    // picture fails the comparison with "paper".
    const auto content = [](const QString& path) {
        QFile file(path);
        return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
    };
    // The picture is absent, then the same as in the backup, then different. It always ends as
    // "paper", and only in the last case is there something to save, which moves to a name with
    // (2).
    for (const char* present : {"", "paper", "newer paper"}) {  // "": no file of that name
        if (*present && picture.open(QIODevice::WriteOnly)) picture.write(present);
        picture.close();
        EXPECT_TRUE(RestoreAttachmentFiles());
        EXPECT_EQ(content(picture.fileName()), "paper");
    }
    const QString kept = folder.filePath("files/a/فاکتور 10:15 (2).txt");
    EXPECT_EQ(content(kept), "newer paper");
    // Beside the two dots there are the picture and one copy. A second copy would mean that the
    // pass with the same content had kept one needlessly.
    EXPECT_EQ(QDir(folder.filePath("files/a")).count(), 4u);  // with "." and ".."
    EXPECT_TRUE(program.windows.messages.last().contains(kept));
    // One message is from the company that was restored and three are from the passes of the loop.
    // The refused restore adds none.
    EXPECT_EQ(program.windows.alerts, QStringList({"done", "done", "done", "done"}));
    EXPECT_EQ(program.windows.waitBoxes, 0);
}

// Here no folder is set in the state of the backup itself; the option FormVideo alone says where
// the attachments are, both for packing and for bringing them back.
TEST_F(Backups, TakeTheFolderThatTheSettingsName) {
    program.local.OptionList.SetByName(u"FormVideo", folder.filePath("files"));
    QDir().mkpath(folder.filePath("files"));
    QFile paper(folder.filePath("files/paper.txt"));
    ASSERT_TRUE(paper.open(QIODevice::WriteOnly));
    paper.close();
    backup();
    paper.remove();
    chosen = made.file;
    RestoreAttachmentFiles();
    EXPECT_TRUE(paper.exists());
}

TEST_F(Backups, TakeTheAttachmentsOfAnInstallationThatNamesNoFolder) {
    QFile paper(folder.filePath("paper.txt"));
    ASSERT_TRUE(paper.open(QIODevice::WriteOnly));
    paper.close();
    // The returned path lies inside the attachment folder. That whole folder is removed below, so
    // the restore has to make it anew before the file can be there again.
    const QString kept = keepAttachment(paper.fileName(), "invoice");
    backup();
    ASSERT_TRUE(QDir(attachmentFolder()).removeRecursively());
    chosen = made.file;
    RestoreAttachmentFiles();
    EXPECT_TRUE(QFileInfo::exists(kept));
}

// A bureau's clients share the folder, and each may take his backup home.
TEST_F(Backups, HoldOnlyTheirCompanysFilesWhereOthersHaveSomeThere) {
    const QDir files(attachmentFolder());
    ASSERT_TRUE(files.mkpath("."));
    // The names stand in sorted order, the hyphen coming before the dot, since they are compared
    // with a sorted list of entries.
    const QStringList ours{"alpha-1404.png", "alpha.png", "both.png", "deleted.png", "logo.png"};
    for (const QString& name : ours + QStringList{"beta.png", "of-nobody.png"})
        ASSERT_TRUE(QFile(files.filePath(name)).open(QIODevice::WriteOnly));
    // Makes a backup and lists the attachments in it. They are an archive within the archive, so
    // the inner one has to be taken out to a file before its entries can be read.
    const auto packed = [&] {
        // Only the messages of the latest backup shall remain, as the checks below look at them by
        // position.
        program.windows.messages.clear();
        backup();
        const QString inner = folder.filePath("files.zip");
        ZipArchive(made.file, ZipArchive::Read).extract(AttachmentsEntry, inner);
        QStringList entries = ZipArchive(inner, ZipArchive::Read).entries();
        entries.sort();
        return entries;
    };
    // As long as no other company is listed, everything in the folder goes along: the five files
    // of ours and the two others.
    EXPECT_EQ(packed().size(), 7) << "alone";

    // Alpha now has two years, in VOKSimple and Alpha1404, and Beta is somebody else's. The files
    // of both years belong in Alpha's backup.
    mainQuery().RunSQL(
        "Update MenuProgram Set Company='Alpha' Insert Into MenuProgram(ParentCode,Company,YearName,AppPath) Values "
        "(101,'Alpha','1404','Alpha1404'),(101,'Beta','1405','Beta')");
    // The picture is named in the main database and has a note after the "#". It must be packed as
    // logo.png, without the note.
    mainQuery().RunSQL(
        sql("Insert Into ObjectRows(ObjectID,ClassName,RowType,RowCaption) Select ObjectID,'RepTitle',"
            "'EtImage',%s From Objects Where Name='FormChap1'",
            files.filePath("logo.png#a note")));
    // Both databases are made from the same backup, so they have the tables of the starter company
    // and differ only in what is added below.
    run("Backup Database VOKSimple To Disk='a.bak' Restore Database Beta From Disk='a.bak' "
        "Restore Database Alpha1404 From Disk='a.bak'");
    // Puts one item with its pictures into the given books. A cell may hold several paths with "^"
    // between them.
    const auto names = [&](const char* books, const QString& cell) {
        run(sql("Insert Into %i.dbo.Material(MaterialCode,Image) Values('100001',%s)", books, cell));
    };
    names("VOKSimple", files.filePath("alpha.png") + u'^' + files.filePath("both.png"));
    // The path is from another computer, with its backslashes; the file is found by its bare name
    // in the folder here.
    names("Alpha1404", "C:\\elsewhere\\alpha-1404.png");
    // Beta names both.png as Alpha does. A shared file stays in Alpha's backup, while beta.png is
    // left out.
    names("Beta", files.filePath("beta.png") + u'^' + files.filePath("both.png"));
    // A scan of a deleted invoice still counts as the company's own.
    run(sql("Insert Into FactorDel(FactorId,Scan) Values(1,%s)", files.filePath("deleted.png")));
    EXPECT_EQ(packed(), ours);
    EXPECT_EQ(program.windows.messages, QStringList());
    // With its books gone, nothing tells any more that beta.png is Beta's, and yet it must not
    // slip into Alpha's backup.
    deleteBooks("Beta");
    EXPECT_EQ(packed(), ours) << "its files are still there";

    // Alpha has a picture elsewhere whose name is that of Beta's.
    QFile elsewhere(folder.filePath("beta.png"));
    // One byte is written so that this picture differs from the empty file of the same name in the
    // folder.
    ASSERT_TRUE(elsewhere.open(QIODevice::WriteOnly) && elsewhere.write("x") == 1);
    elsewhere.close();
    run(sql("Update Material Set Image=%s Where MaterialCode='100001'", elsewhere.fileName()));
    // Neither picture is packed: the one in the folder isn't Alpha's, and the user is told of the
    // name instead.
    EXPECT_FALSE(packed().contains("beta.png"));
    EXPECT_TRUE(program.windows.messages.value(0).contains("beta.png"));
}

// As a timer makes them, also for the companies of others.
TEST_F(Backups, FindTheirAttachmentsInTheFolderThatTheyName) {
    const QDir here(attachmentFolder()), stick(folder.path());
    const auto write = [](const QString& file, const char* content) {
        QFile written(file);
        EXPECT_TRUE(QDir().mkpath(QFileInfo(file).path()) && written.open(QIODevice::WriteOnly));
        written.write(content);
    };
    // The records name three files under paths of a former place, so only the bare names can lead
    // to them. In bill#2.png the "#" belongs to the name, and others.png is named nowhere.
    run("Insert Into Factor(FactorNum,Scan) Values(1,'/former/Attachments/bill.png') "
        "Insert Into FactorDel(FactorId,Scan) Values(2,'/former/Attachments/bill#2.png^/former/changed.png')");
    const QString books = folder.filePath("a.Tmp");
    run(sql("Backup Database VOKSimple To Disk=%s", books));
    for (const char* name : {"bill.png", "bill#2.png", "changed.png", "others.png"})
        write(stick.filePath(QStringLiteral("Scans/") + name), "x");
    // This file lies beside the archive but outside Scans, and must not be drawn in by any of the
    // folder names below.
    write(stick.filePath("secret.png"), "x");
    write(here.filePath("changed.png"), "newer");
    const auto pack = [&](const QByteArray& named) {
        chosen = folder.filePath("timer.Vok");
        ZipArchive packed(chosen, ZipArchive::Write);
        packed.add(books, "a.Tmp");
        packed.addContent(named, "Attachments.txt");
        packed.finish();
    };
    // Only a folder below the place of the archive is accepted. Names that lead to that place
    // itself, above it or to the root make the restore fail.
    for (const char* outside : {"..", ".", "Scans/..", "/", ""}) {
        pack(outside);
        EXPECT_FALSE(RestoreAttachmentFiles()) << outside;
    }
    // The name ends with a line break, as a text file may, and must still be found.
    pack("Scans\n");
    program.windows.messages.clear();
    EXPECT_TRUE(RestoreCompanyDatabase());
    // The one message is the question before the restore; a second one would report missing files.
    EXPECT_EQ(program.windows.messages.size(), 1) << "no file is missing";
    EXPECT_EQ(here.entryList(QDir::Files), QStringList({"bill#2.png", "bill.png", "changed.png"}));
    // The file with "newer", five bytes, was there already and is left alone by the company
    // restore.
    EXPECT_EQ(QFileInfo(here.filePath("changed.png")).size(), 5);

    EXPECT_TRUE(RestoreAttachmentFiles());
    // Now everything in Scans is taken. The file with five bytes moves to "changed (2).png", and
    // changed.png becomes the single byte from the stick.
    EXPECT_EQ(here.entryList(QDir::Files),
              QStringList({"bill#2.png", "bill.png", "changed (2).png", "changed.png", "others.png"}));
    EXPECT_EQ(QFileInfo(here.filePath("changed.png")).size(), 1);
}

TEST_F(Backups, AreMadeWhileAnotherUserWritesWhateverTheNameAndWithoutAttachments) {
    // In UTF-8 these are 240 bytes, close to the 255 that common Linux file systems allow for a
    // name, before the database and the rest are added. The file can bear only a part of it.
    program.local.OptionList.SetByName(u"CorporationName", QString(120, u'ش'));
    QDir().mkpath(backupState().BackupAttachmentFolder = folder.filePath("empty"));
    run("Create Database VOKTmp");  // as the first start does
    sqlserver::Server station(program.data.folder());
    const auto other = station.connect("VOKSimple");
    // The deletion stays uncommitted until the test ends, so the backup must neither wait for it
    // nor take it over: both documents are still in the copy.
    const sqlserver::Transaction open(*other);
    other->run("Delete From Documents");
    backup();
    ASSERT_EQ(TestBackupFile(made), BackupTest::Passed);
    EXPECT_TRUE(made.file.contains("ششش"));
    EXPECT_EQ(balance("VOKTmp"), "2 1250000.5");
    // The intersection gives the users that a catalog shares with VOK. For VOK itself these are
    // all of them, so equal lists mean that no user is missing from the copy.
    const auto users = [&](const QString& catalog) {
        return mainQuery().ExecSQL("Select U11,U5,U6 From " + catalog +
                                   ".dbo.Users Intersect Select U11,U5,U6 From VOK.dbo.Users");
    };
    EXPECT_EQ(users("VOKTmp"), users("VOK"));
    chosen = made.file;
    RestoreAttachmentFiles();
    // The text after the check is only worked out if it fails, so the first element is there
    // whenever it is read.
    EXPECT_TRUE(program.windows.alerts.isEmpty()) << program.windows.alerts[0].toStdString();
}

TEST_F(Backups, HoldNoPasswords) {
    mainQuery().RunSQL("Update Users Set U2='hash'");
    run("Create Table Users(U11 int, U2 nvarchar(256))");  // as an older program's backup brings it back
    // Twenty characters ten times are 200, which fits the column of 256. With a hundred such rows
    // the table fills far more than one page.
    const QString former = QString("hash of former days ").repeated(10);
    for (int user = 0; user < 100; ++user) run(sql("Insert Into Users Values(%n,%s)", user, former));
    made = BackupCompanyDatabase({});
    ASSERT_EQ(TestBackupFile(made), BackupTest::Passed);
    const ZipArchive packed(made.file, ZipArchive::Read);
    EXPECT_FALSE(packed.read(packed.entries().first()).contains("hash of former days"));
    // The users travel along, but what stood in U2 comes back empty.
    EXPECT_EQ(mainQuery().ExecSQL("Select U2 From VOKTmp.dbo.Users", "U2"), QStringList{""});
}

// What somebody made for the shop may have the name of the list that travels along.
TEST_F(Backups, BringATableBackThatTheShopItselfCalledUsers) {
    // Its one column Nam sets it apart from the program's own list, which has U11, U5 and U6. The
    // name of a table alone must not decide what is dropped.
    run("Create Table Users(Nam nvarchar(30)) Insert Into Users Values('guest')");
    backup();
    run("Drop Table Users");
    chosen = made.file;
    RestoreCompanyDatabase();
    EXPECT_EQ(mainQuery().ExecSQL("Select Nam From VOKSimple.dbo.Users", "Nam"), QStringList{"guest"});
}

TEST_F(Backups, LeaveTheScratchDatabaseFreeForOtherUsers) {
    backup();
    ASSERT_EQ(TestBackupFile(made), BackupTest::Passed);
    const QString copy = folder.filePath("copy.bak");
    run(sql("Backup Database VOKSimple To Disk=%s", copy));
    // The connection of the books is kept busy on purpose. If it had stayed in VOKTmp after the
    // test, the other station could not restore over that database.
    const sqlserver::Transaction open(program.books.connection());
    sqlserver::Server station(program.data.folder());
    EXPECT_NO_THROW(station.connect()->run(sql("Restore Database VOKTmp From Disk=%s", copy)));
}

TEST_F(Backups, FailTheirTestWhenAttachmentsCouldNotComeBack) {
    QDir().mkpath(backupState().BackupAttachmentFolder = folder.filePath("files"));
    // On Linux the backslash is an ordinary letter of the name, so the file lies in the folder.
    // Read as a Windows path, the same name leads out of it.
    ASSERT_TRUE(QFile(folder.filePath("files/..\\up.txt")).open(QIODevice::WriteOnly));
    for (const char* given : {"first", "second"}) {  // another try takes the same files
        backup();
        EXPECT_EQ(TestBackupFile(made), BackupTest::Failed) << given;
    }
    EXPECT_TRUE(program.windows.messages.join('|').contains("up.txt"));
}

TEST_F(Backups, OfAnOlderProgramComeBackWithWhatThisOneNeeds) {
    // Without the view and the noted edition the books look like those of an older program. The
    // restore has to add the view again before anyone asks for it.
    run("Drop View ChequesMoved Delete From Dictionary Where DicName='BooksEdition'");
    backup();
    chosen = made.file;
    EXPECT_TRUE(RestoreCompanyDatabase());
    EXPECT_NO_THROW(run("Select * From ChequesMoved"));
    EXPECT_EQ(balance(), "2 1250000.5");
}

TEST_F(Backups, OpenWithTheirPasswordAlone) {
    backupState().BackupPasswordMode = "password";
    backup();
    ASSERT_EQ(TestBackupFile(made), BackupTest::Passed);
    chosen = made.file;
    run("Delete From Documents");
    // The first password is refused and the empty one ends the asking. The books stay empty and no
    // message follows, not even the question whether to replace them.
    passwords = {"wrong", ""};
    program.windows.messages.clear();
    EXPECT_FALSE(RestoreCompanyDatabase());
    EXPECT_EQ(balance(), "0 0");
    EXPECT_EQ(program.windows.messages, QStringList()) << "he knows that he gave up";
    // The keys s, o and j give the first three letters on a Persian layout, so both texts come
    // from the same keys. A wrong try before them does no harm.
    for (const char* sameKeys : {"سخت 1", "soj 1"}) {  // whatever the keyboard writes on that day
        run("Delete From Documents");
        passwords = {"wrong", sameKeys};
        RestoreCompanyDatabase();
        EXPECT_EQ(balance(), "2 1250000.5");
    }
}

// Neither a foreign file nor a damaged one comes near the books.
TEST_F(Backups, RefuseWhatHoldsNoBooks) {
    backup();
    const QString good = made.file;
    const QString place = folder.path() + '/';
    QFile::copy(good, place + "VOKSimple-cut.Vok");
    // A zip archive has its list of entries at the end, which is lost with the second half.
    QFile::resize(place + "VOKSimple-cut.Vok", QFileInfo(good).size() / 2);
    {
        ZipArchive foreign(place + "VOKSimple-foreign.Vok", ZipArchive::Write);
        // The entry has the right ending but holds another archive instead of a database.
        foreign.add(good, "x.Tmp");
        foreign.finish();
        ZipArchive escaping(place + "escaping.zip", ZipArchive::Write);
        escaping.add(good, "fine.txt");
        // The bad entry comes second, so that a check made only while unpacking would already have
        // written the first.
        escaping.add(good, "../../escaped.txt");
        escaping.finish();
    }
    run("Create Database Fake");
    // The tables have the names of real ones but just one column, so looking for the names is not
    // enough to accept these books.
    for (const QString table : {"Dictionary", "Subject", "Sanads"}) run("Create Table Fake.dbo." + table + "(a int)");
    run(sql("Backup Database Fake To Disk=%s", place + "fake.Tmp"));
    ZipArchive fake(place + "VOKSimple-fake.Vok", ZipArchive::Write);
    fake.add(place + "fake.Tmp", "fake.Tmp");
    fake.finish();
    // The backup holds two documents and the books now one. A balance that begins with 1 shows
    // that nothing was restored.
    run("Delete From Documents Where Bedehkar=0");
    for (const char* name : {"VOKSimple-cut.Vok", "VOKSimple-foreign.Vok", "VOKSimple-fake.Vok"}) {
        program.windows.messages.clear();
        chosen = place + name;
        EXPECT_FALSE(RestoreCompanyDatabase()) << name;
        EXPECT_TRUE(program.windows.messages.join('|').contains("|not valid")) << name;
        EXPECT_EQ(balance(), "1 1250000.5") << name;
        EXPECT_EQ(program.windows.waitBoxes, 0);
    }
    const QString target = place + "a/b/c";
    EXPECT_THROW(ZipArchive(place + "escaping.zip", ZipArchive::Read).extractAll(target), sqlserver::Error);
    // From a/b/c two steps up lead to a/escaped.txt. The harmless entry must be absent as well: an
    // archive with one bad name is refused as a whole.
    EXPECT_FALSE(QFileInfo::exists(place + "a/escaped.txt") || QFileInfo::exists(target + "/fine.txt"));
}

TEST_F(Backups, SayWhereTheyAreAndFailATestWithoutFile) {
    // A file stands where the folder should be, so no folder can be made there and the backup has
    // to go to another place, which the message names.
    QFile blocked(folder.filePath("blocked"));
    ASSERT_TRUE(blocked.open(QIODevice::WriteOnly));
    backup(folder.filePath("blocked"));
    EXPECT_TRUE(QFileInfo::exists(made.file));
    EXPECT_TRUE(program.windows.messages.value(0).contains(QFileInfo(made.file).path()));

    backup(folder.filePath("usb0/disk/backups"));
    EXPECT_TRUE(program.windows.messages.value(1).contains(QFileInfo(made.file).path()));

    backup();  // twice in a second: both stay
    backup();
    // Only the last two are here. The backups before them went elsewhere, and their messages said
    // where.
    EXPECT_EQ(QDir(folder.path()).entryList({"*.Vok"}).size(), 2);

    QFile::remove(made.file);
    EXPECT_EQ(TestBackupFile(made), BackupTest::Failed);
}

TEST_F(Backups, NamePicturesOfItemsThatTheyLack) {
    // Makes an empty file outside the attachment folder and gives its path; it is closed when the
    // function returns.
    const auto picture = [&](const char* name) {
        QFile file(folder.filePath(name));
        EXPECT_TRUE(file.open(QIODevice::WriteOnly));
        return file.fileName();
    };
    const QString kept = keepAttachment(picture("lamp.png"), "lamp");
    companyQuery().RunSQL(
        sql("Insert Into Material(MaterialCode,MaterialName,Image) Values"
            "('991','lamp',%s),('992','clock',%s),('993','phone','/gone/phone.png')",
            kept, picture("clock.png")));
    // Of the two files of this invoice the first is kept, so the message must name only the
    // second, with the number 77.
    run(sql("Insert Into Factor(FactorNum,Scan) Values(77,%s)", kept + "^/gone/bill.pdf"));
    backup();
    const QString told = program.windows.messages.join('|');
    // The character before the path starts a left-to-right run, which keeps the path legible
    // within a right-to-left text.
    EXPECT_TRUE(told.contains("clock.png") && told.contains("phone: \u2066/gone/phone.png")) << told.toStdString();
    EXPECT_TRUE(told.contains("77: \u2066/gone/bill.pdf")) << told.toStdString();
    EXPECT_FALSE(told.contains("lamp"));
    // The item with the lamp stays, so the silence of the next backup also shows that a kept
    // picture gives no message.
    run("Delete From Material Where MaterialCode In ('992','993') Delete From Factor");
    program.windows.messages.clear();
    backup();
    EXPECT_EQ(program.windows.messages, QStringList());
}

// In a program of its own, which has a small disk.
TEST_F(Backups, DISABLED_GoToTheStickWithoutScansThatAreTooLarge) {
    const QDir attachments(attachmentFolder());
    ASSERT_TRUE(attachments.mkpath("."));
    QByteArray film(2'000'000, 0);
    // Random bytes can't be packed any smaller. Zeros would shrink to almost nothing and fit on
    // the disk together with the books.
    for (char& byte : film) byte = char(rand());
    QFile file(attachments.filePath("film.mp4"));
    ASSERT_TRUE(file.open(QIODevice::WriteOnly) && file.write(film) == film.size());
    file.close();
    const QString stick = qEnvironmentVariable("SUITE_SMALL_DISK");
    backup(stick);
    EXPECT_TRUE(made.file.startsWith(stick)) << made.file.toStdString();
    EXPECT_EQ(TestBackupFile(made), BackupTest::Passed);
    ASSERT_EQ(program.windows.messages.size(), 1);
    // The path stands between the two marks that set it off from the text around it. There lies
    // the whole backup with its attachments, under the same file name as the one on the stick.
    const QString whole = program.windows.messages[0].section(u'\u2066', 1).section(u'\u2069', 0, 0);
    const QString packed = QDir(whole).filePath(QFileInfo(made.file).fileName());
    EXPECT_TRUE(ZipArchive(packed, ZipArchive::Read).entries().contains(AttachmentsEntry));
}

TEST(SmallStick, HasTheBooksAtLeast) {
    const QTemporaryDir stick;
    QProcess program;
    program.setProcessChannelMode(QProcess::MergedChannels);
    // The disk is mounted in a namespace of its own, which needs no administrator and vanishes
    // with the process. There "$0" is the folder and "$1" this test program, which replaces the
    // shell so that its exit code arrives here.
    program.start(
        "unshare",
        {"--user", "--map-root-user", "--mount", "bash", "-c",
         "mount -t tmpfs -o size=2M stick \"$0\" || exit 77\n"
         "SUITE_SMALL_DISK=$0 exec \"$1\" --gtest_filter='*ScansThatAreTooLarge' --gtest_also_run_disabled_tests",
         stick.path(), QCoreApplication::applicationFilePath()});
    program.waitForFinished(-1);
    // The code 77 is given only when the mount fails. A computer without unshare is skipped as
    // well.
    if (program.exitCode() == 77 || program.error() == QProcess::FailedToStart)
        GTEST_SKIP() << "no small disk can be made";
    EXPECT_EQ(program.exitCode(), 0) << program.readAll().data();
}

// Where the backup is restored, a record gets the file of its name in the folder, which may be another picture.
TEST_F(Backups, NamePicturesWhoseNameAnotherFileHas) {
    const QDir attachments(attachmentFolder()), elsewhere(folder.path());
    ASSERT_TRUE(attachments.mkpath("."));
    const auto write = [](const QString& path, const char* content) {
        QFile file(path);
        EXPECT_TRUE(file.open(QIODevice::WriteOnly) && file.write(content) > 0);
        return path;
    };
    // All contents have three letters, so a comparison of sizes would miss the clock: "one" in the
    // folder and "two" elsewhere. The lamp is the same in both places and needs no warning.
    for (const char* name : {"lamp.png", "clock.png"}) write(attachments.filePath(name), "one");
    companyQuery().RunSQL(
        sql("Insert Into Material(MaterialCode,MaterialName,Image) Values('991','lamp',%s),('992','clock',%s)",
            write(elsewhere.filePath("lamp.png"), "one"), write(elsewhere.filePath("clock.png"), "two")));
    backup();
    const QString told = program.windows.messages.join('|');
    EXPECT_TRUE(told.contains("clock") && !told.contains("lamp")) << told.toStdString();
}

// Neither those in other companies nor whoever restores.
TEST_F(Backups, AskWithTheNamesOfThoseWhoAreAtWorkInTheBooks) {
    mainQuery().RunSQL("Insert Into Users(U5) Values('Sara'),('Reza')");
    // The descending order makes the first id that of the user whose mark is set for these books;
    // the second is marked in another database.
    const QStringList ids =
        mainQuery().ExecSQL("Select U11 From Users Where U5 In ('Sara','Reza') Order By U5 Desc", "U11");
    signIn(101, "VOKSimple");
    // The guard also signs out when one of the assertions below ends the test early.
    const auto leave = qScopeGuard(signOut);
    QFile sara(dataRoot() + "/at-work/" + ids[0] + "@voksimple"), reza(dataRoot() + "/at-work/" + ids[1] + "@other");
    for (QFile* mark : {&sara, &reza}) ASSERT_TRUE(holdMark(*mark));
    backup();
    chosen = made.file;
    // Both restores are refused, so they stop at the question, and its text is what the checks
    // read.
    program.windows.answers = {AnswerNo, AnswerNo};
    RestoreCompanyDatabase();
    // Closing the file gives up the mark, so the second question finds nobody else at work.
    sara.close();
    RestoreCompanyDatabase();
    ASSERT_EQ(program.windows.messages.size(), 2);
    const QString atWork = program.windows.messages[0], alone = program.windows.messages[1];
    EXPECT_TRUE(atWork.contains("Sara") && !atWork.contains("Reza") && !atWork.contains("مدیر"))
        << atWork.toStdString();
    EXPECT_FALSE(alone.contains("Sara"));
}

}  // namespace
