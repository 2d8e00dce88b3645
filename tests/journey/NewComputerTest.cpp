// The former computer is gone, and its backup is restored on a new one: wherever that is cut off, the next start
// finishes it, or the same restore is offered again. Then users, companies, books and pictures are there, and the
// starter's empty books aren't.
#include "admin/backup/Backup.h"
#include "catalog/DmLocal.h"
#include "catalog/users/PasswordHash.h"
#include "dialogs/pictures/Attachments.h"
#include "driver/Screen.h"
#include "driver/States.h"
#include "driver/Years.h"
#include "session/Session.h"
#include "session/SettingsFile.h"
#include "support/QtPrinters.h"
#include "toolkit/values/Scrambler.h"
#include "toolkit/values/Texts.h"

#include <gtest/gtest.h>
#include <QCoreApplication>
#include <QDir>
#include <QImage>
#include <QPainter>
#include <QPdfWriter>
#include <QProcess>
#include <QTemporaryDir>

namespace {

// These carry the backup's path and the wish to be watched into DISABLED_Restores. That test runs
// in a program of its own, started from this same executable, so its parameters come through the
// environment it inherits.
constexpr char backupVariable[] = "SUITE_FORMER_BACKUP", watchVariable[] = "SUITE_WATCHES";

// Writes name and password straight into the user's row. The name is the same on both computers,
// but the password differs, so a restore that asks for "former" can't be satisfied by the new
// installation's own.
void setPassword(Bookkeeper& she, const char* password) {
    she.looks([=] {
        DmLocal().connection().run(sql("Update Users Set U1=%s,U2=%s Where U11=101",
                                       ScrambleText("owner", setting(Setting::CipherKey)), hashPassword(password)));
    });
}

// Leaves three traces that are looked for later: a receipt of 300, the user Sara and the picture
// scan.png. The function backsUp runs while the program is still open and after all three are
// there. Without it nothing is backed up here, and the caller does that from outside.
void worksOnFormerComputer(const QString& folder, const std::function<void()>& backsUp = {}) {
    Bookkeeper::works({folder}, [&](Bookkeeper& she) {
        she.opens("دریافت نقد").enters({"103001", "@Price", "300"}).presses("Ctrl+S Esc").isInMainWindow();
        setPassword(she, "former");
        she.looks([&] {
            DmLocal().connection().run("Insert Into Users(U5,U2) Values('Sara','x')");
            QDir().mkpath(attachmentFolder());
            QFile picture(attachmentFolder() + "/scan.png");
            ASSERT_TRUE(picture.open(QIODevice::WriteOnly) && picture.write("x") == 1);
            // Closed before the backup, so that the byte is on disk and not just in the file's
            // buffer.
            picture.close();
            if (backsUp) backsUp();
        });
    });
}

// This starts the program on the folder, so it is more than a question: it is also the next start
// that may finish a restore that was cut off. False means that the restore has to be done again.
bool areUsersBack(const QString& folder) {
    bool areBack = false;
    Bookkeeper::works({folder}, [&](Bookkeeper& she) {
        areBack = !she.isInMainWindow().books("Select U5 From VOK.dbo.Users Where U5='Sara'").isEmpty();
    });
    return areBack;
}

void seesBooksAndPictures(Bookkeeper& she) {
    // The whole list is compared, so a second paper beside the receipt would fail too.
    EXPECT_EQ(she.isInMainWindow().books("Select C1 From Factor"), QStringList{"300"});
    she.looks([] { EXPECT_TRUE(QFile::exists(attachmentFolder() + "/scan.png")); });
}

// The prefix keeps this out of ordinary runs. It is started by its full name, with the backup's
// path in the environment, and types the former computer's password.
TEST(NewComputer, DISABLED_Restores) {
    Bookkeeper::works(whereVictimWorks(), [](Bookkeeper& she) {
        she.isInMainWindow().chooses("بازگرداندن پشتیبان").isIn("انتخاب فایل پشتیبان");
        she.presses("Ctrl+A").enters({qEnvironmentVariable(backupVariable)});
        she.reads("کنار این پشتیبان").presses("Y").isIn("رایانهٔ قبلی").types("former");
        // Begun just before the Enter that sets off the restore and ended after its closing
        // message, so the typing before it isn't watched.
        if (qEnvironmentVariableIsSet(watchVariable)) she.looks(watchWrites);
        she.presses("Enter").reads("دسترسی‌ها و فرم‌ها برگشت").looks(endWatch);
    });
}

// Does the restore in a second program on the given folder and waits for it without a time limit.
// The backup's path comes along with the copied environment, so it must be set before.
void restoresAgain(const QString& folder) {
    QProcess program;
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    environment.insert("SUITE_VICTIM_FOLDER", folder);
    program.setProcessEnvironment(environment);
    // Both channels in one, so that a failure below shows all that the program wrote.
    program.setProcessChannelMode(QProcess::MergedChannels);
    program.start(QCoreApplication::applicationFilePath(),
                  {"--gtest_filter=NewComputer.DISABLED_Restores", "--gtest_also_run_disabled_tests"});
    const bool isDone = program.waitForFinished(-1) && program.exitCode() == 0;
    EXPECT_TRUE(isDone) << program.readAll().data();
}

// One watched restore yields the states of the folder in between. Each chosen state is then put
// back and started from, as if the computer had gone off at that moment.
TEST(NewComputer, FinishesARestoreThatWasCutOffAnywhere) {
    // With 10, the states 0, 10, 20 and so on are tried: 3 of 25. SUITE_EVERY=1 tries them all.
    const int every = qEnvironmentVariableIsSet("SUITE_EVERY") ? qEnvironmentVariableIntValue("SUITE_EVERY") : 10;
    const QTemporaryDir place;
    const QString folder = place.filePath("data"), backups = place.filePath("backups");
    QDir().mkpath(backups);
    worksOnFormerComputer(place.filePath("former"), [&] {
        // Its books have another name than those of a new installation.
        DmLocal().connection().run("Update MenuProgram Set AppPath='Former' Where AppPath<>''");
        session().CurrentDatabaseName = "Former";
        BackupCompanyDatabase(backups);
    });
    Bookkeeper::works({folder}, [](Bookkeeper& she) { setPassword(she.isInMainWindow(), "new"); });
    // If no backup was made, value(0) gives an empty path, and the restore fails rather than this
    // line.
    qputenv(backupVariable, QDir(backups).entryInfoList({"*.Vok"}).value(0).filePath().toUtf8());
    qputenv(watchVariable, "1");
    std::vector<std::pair<int, Files>> states;
    int seen = 0;
    const int calls = eachState("NewComputer.DISABLED_Restores", folder, [&](int call, const Files& files) {
        if (seen++ % every == 0) states.emplace_back(call, files);
    });
    // Otherwise the programs that restoresAgain starts below would inherit it and watch as well.
    qunsetenv(watchVariable);
    int repeated = 0;
    for (const auto& [call, files] : states) {
        write(files, folder);
        // The first start after the cut. If it didn't bring Sara back, the restore is chosen anew,
        // and the start below must find her.
        if (!areUsersBack(folder)) {
            ++repeated;
            restoresAgain(folder);
        }
        ASSERT_TRUE(areUsersBack(folder)) << "call " << call << " of " << calls;
        Bookkeeper::works({folder}, [&](Bookkeeper& she) {
            SCOPED_TRACE(call);
            seesBooksAndPictures(she);
            she.looks([] { EXPECT_FALSE(DmLocal().server().hasCatalog("VOKSimple")); });
        });
        // Looked for on disk once the program has closed: neither the starter's database with its
        // companion files nor anything half done may stay behind.
        EXPECT_EQ(QDir(folder + "/databases").entryList({"VOKSimple_data.mdf", "VOKSimple_data.mdf-*", "*.unfinished"}),
                  QStringList())
            << call;
    }
    std::printf("%d calls, %d states, %zu tried, %d repeated\n", calls, seen, states.size(), repeated);
}

// Pages are numbered from 1, and for each one the picture's path is typed into the file dialog. It
// begins and ends in the cheque's window.
void attaches(Bookkeeper& she, const QStringList& scans) {
    she.presses("Alt+S").isIn("اسکن برگه").clicks("Scan", 1).presses("F2").isIn("اسکن");
    for (int page = 0; const QString& scan : scans)
        she.types(QString::number(++page)).presses("F2").isIn("").presses("Ctrl+A").enters({scan}).isIn("اسکن");
    she.presses("Enter").isIn("اسکن برگه").presses("Ctrl+S Esc").isIn("دریافت چک");
}

// Number of scans that can't be shown.
int lackedScans(Bookkeeper& she) {
    // A paper keeps its scans in one field with ^ between them. Joining the rows with the same
    // sign and splitting again gives one flat list: the row a^b counts as two pictures.
    int lacked = 0;
    she.looks([&] {
        for (const QString& scan : inBooks("Select Scan From Factor").join('^').split('^'))
            lacked += loadPicture(attachmentFile(scan)).isNull();
    });
    return lacked;
}

// Whoever takes only the books of his former computer is told that their scans are still missing.
TEST(NewComputer, TellsOfScansUntilTheyAreBack) {
    const QTemporaryDir place;
    const QString former = place.filePath("former"), photo = place.filePath("چک «رضا».png"),
                  bill = place.filePath("فاکتور ۱.PDF");
    ASSERT_TRUE(QImage(40, 30, QImage::Format_RGB32).save(photo));
    {
        // The block ends the writer, so the PDF is complete before it is attached.
        QPdfWriter paper(bill);
        QPainter(&paper).drawText(200, 200, "77");
    }
    QString backup;
    Bookkeeper::works({former}, [&](Bookkeeper& she) {
        she.opens("دریافت چک").enters({"103001", "@FC16", "5501", "14060210", "", "", "500"}).presses("Ctrl+S");
        attaches(she, {photo, bill});
        she.presses("Esc").isInMainWindow();
        EXPECT_EQ(lackedScans(she), 0);
        backup = backsUp(she, place.path());
    });
    // From here on the pictures can come from the backup alone.
    QDir(former).removeRecursively();
    Bookkeeper::works({place.filePath("data")}, [&](Bookkeeper& she) {
        choosesBackup(she.isInMainWindow(), backup).reads("به جای").presses("Y");
        she.reads("2 تصویر").reads("بازگرداندن پیوست").presses("Enter").isInMainWindow();
        // The books name both scans, but their files aren't there until the attachments are
        // restored as well.
        EXPECT_EQ(lackedScans(she), 2);
        she.chooses("بازگرداندن پیوست‌ها")
            .isIn("بازیابی")
            .presses("Ctrl+A")
            .enters({backup})
            .isInMainWindow();
        EXPECT_EQ(lackedScans(she), 0);
        restores(she, backup);
    });
}

// Here a separate program makes the backup from the former data folder, after the bookkeeper has
// left it. The restore and what is expected of it are the same as for a backup made from within.
TEST(NewComputer, RestoresWhatATimerBackedUp) {
    const QTemporaryDir place;
    const QString former = place.filePath("former"), folder = place.filePath("data"), backups = place.filePath("out");
    QDir().mkpath(backups);
    worksOnFormerComputer(former);
    ASSERT_EQ(QProcess::execute(SUITE_BUILD_DIR "/bin/backupbooks", {former, backups}), 0);
    Bookkeeper::works({folder}, [](Bookkeeper& she) { setPassword(she.isInMainWindow(), "new"); });
    qputenv(backupVariable, QDir(backups).entryInfoList({"*.Vok"}).value(0).filePath().toUtf8());
    restoresAgain(folder);
    EXPECT_TRUE(areUsersBack(folder));
    Bookkeeper::works({folder}, seesBooksAndPictures);
}

}  // namespace
