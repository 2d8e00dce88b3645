// The backup window over the starter company.
#include "admin/backup/AutoBackupWindow.h"
#include "admin/backup/Backup.h"
#include "admin/backup/BackupPrompts.h"
#include "admin/backup/BackupWindow.h"
#include "dialogs/FolderChooser.h"
#include "sqlserver/BatchWatcher.h"
#include "support/ImpatientUser.h"
#include "support/ModalAnswers.h"
#include "support/OpenCompany.h"
#include "support/QtPrinters.h"
#include "support/Widgets.h"
#include "toolkit/look/Theme.h"

#include <QComboBox>
#include <QDeadlineTimer>
#include <QDir>
#include <QLabel>
#include <QSpinBox>
#include <QThread>

#include <gtest/gtest.h>

// The Return key alone must be enough for the whole round: the backup is made and tested, the day
// noted, the folder remembered and the window closed.
TEST(BackupWindow, BacksUpTestsAndNotesTheDay) {
    installLook();
    OpenCompany program;
    session().CurrentDatabaseName = "VOKSimple";
    session().MessageTexts[17] = "failed";
    QTemporaryDir folder;
    // A folder of an earlier year lies in the chosen one. The backup must go into the chosen
    // folder itself, where it is looked for below.
    QDir(folder.path()).mkpath("پشتیبان/1405");
    // The note is removed first, so that the day found later can only come from this backup.
    companyQuery().RunSQL("Delete From Dictionary Where DicName='DateBackup'");

    BackupWindow window;
    window.folders()->setFolder(folder.filePath("پشتیبان"));
    activate(&window);
    savePicture(&window, "backup-window");
    typeKey(Qt::Key_Return);
    EXPECT_FALSE(window.isVisible());
    const QFileInfoList made = QDir(folder.filePath("پشتیبان")).entryInfoList({"VOKSimple-*.Vok"});
    ASSERT_EQ(made.size(), 1);
    EXPECT_EQ(program.books.DicValue("DateBackup"), QDate::currentDate().toString(Qt::ISODate));
    ASSERT_EQ(program.windows.alerts.size(), 1);
    EXPECT_TRUE(program.windows.alerts[0].contains(made[0].filePath()));
    EXPECT_EQ(chosenBackupFolder(), folder.filePath("پشتیبان"));

    // A company that can't be read is reported, and the window stays.
    program.windows.alerts.clear();
    // The books now point to a database that doesn't exist, so the second backup must fail without
    // a message of success.
    program.books.ServerDatabase = "nothing";
    window.show();
    window.backUp();
    EXPECT_TRUE(window.isVisible());
    EXPECT_EQ(program.windows.alerts, QStringList());
}

// The server's backup waits until the window has handled an event. If the window's own thread were
// busy with the backup, that event could never arrive.
TEST(BackupWindow, IsPaintedWhileTheBackupIsMade) {
    OpenCompany program;
    session().CurrentDatabaseName = "VOKSimple";
    const QTemporaryDir folder;
    BackupWindow window;
    window.folders()->setFolder(folder.path());
    window.show();
    // It is set in the thread of the window and read in the one that waits, hence atomic.
    std::atomic_bool isServed = false;
    sqlserver::batchWatcher = [&](const QString& batch) {
        if (!batch.startsWith("BACKUP DATABASE")) return;
        QMetaObject::invokeMethod(&window, [&] { isServed = true; }, Qt::QueuedConnection);
        // The wait ends after five seconds at the latest, so a blocked window makes the test fail
        // rather than hang.
        for (QDeadlineTimer patience(5000); !isServed && !patience.hasExpired();) QThread::msleep(1);
    };
    window.backUp();
    // The watcher refers to variables of this test and must be gone before they are.
    sqlserver::batchWatcher = {};
    EXPECT_TRUE(isServed);
    EXPECT_EQ(QDir(folder.path()).entryList({"*.Vok"}).size(), 1);
}

TEST(BackupWindow, KeepsABackupWhoseTestIsGivenUp) {
    OpenCompany program;
    session().CurrentDatabaseName = "VOKSimple";
    const QTemporaryDir folder;
    companyQuery().RunSQL("Delete From Dictionary Where DicName='DateBackup'");
    BackupWindow window;
    window.folders()->setFolder(folder.path());
    window.show();
    // The user loses patience when the test restores the file, which is after the backup itself
    // has been written.
    const ImpatientUser impatient("RESTORE DATABASE");
    window.backUp();
    EXPECT_TRUE(window.isVisible());
    EXPECT_EQ(QDir(folder.path()).entryList({"*.Vok"}).size(), 1);
    QStringList words;
    for (const QLabel* label : window.findChildren<QLabel*>()) words << label->text();
    // The window says in its own words that the backup is not tested, instead of closing as it
    // does after success.
    EXPECT_TRUE(words.join('|').contains("تست نشده"));
    EXPECT_EQ(program.books.DicValue("DateBackup"), "");  // it is no backup to rely on
}

// The disk of the backups is missing for one evening: nothing goes elsewhere unasked, and it isn't forgotten.
TEST(BackupWindow, KeepsTheFolderOfADiskThatIsAbsent) {
    OpenCompany program;
    session().CurrentDatabaseName = "VOKSimple";
    QTemporaryDir places;
    const QString stick = places.filePath("stick"), home = places.filePath("home");
    QDir().mkpath(home);
    // The home folder is what the window offers in place of the missing one, so it is moved to an
    // empty folder where every file can be noticed.
    qputenv("HOME", home.toUtf8());
    setMarker(Marker::BackupFolder, stick);
    {
        BackupWindow window;
        program.windows.answers = {AnswerNo};
        // After No nothing is written anywhere. The list holds only this answer, so the second try
        // below is not refused.
        window.backUp();
        EXPECT_TRUE(program.windows.messages.value(0).contains(stick));
        EXPECT_TRUE(QDir(home).isEmpty());
        window.backUp();  // into the other folder, for this once
        EXPECT_FALSE(QDir(home).isEmpty());
    }
    EXPECT_EQ(markerLines(Marker::BackupFolder), QStringList(stick));
    {
        BackupWindow window;
        window.folders()->setFolder(places.path());  // he looks for it, and gives up
        // Looking at another folder and leaving doesn't make it the remembered one.
        window.reject();
    }
    EXPECT_EQ(markerLines(Marker::BackupFolder), QStringList(stick));
    BackupWindow window;
    // The window was built while the folder was absent, so it has to look again when the backup
    // starts and not rely on what it found at first.
    QDir().mkpath(stick);  // plugged in while the window is open
    window.backUp();
    EXPECT_EQ(QDir(stick).entryList({"*.Vok"}).size(), 1);
    EXPECT_EQ(markerLines(Marker::BackupFolder), QStringList(stick));

    QDir(stick).removeRecursively();
    BackupWindow other;
    other.folders()->setFolder(places.path());
    other.backUp();
    // A folder that was picked by hand and then used does replace the absent one, unlike the
    // stopgap above.
    EXPECT_EQ(chosenBackupFolder(), places.path());
}

// Who has lost his stick opens the folder that is on show already.
TEST(BackupWindow, TakesTheHomeFolderInPlaceOfADiskThatIsAbsent) {
    OpenCompany program;
    session().CurrentDatabaseName = "VOKSimple";
    const QTemporaryDir home;
    qputenv("HOME", home.path().toUtf8());
    setMarker(Marker::BackupFolder, home.filePath("stick"));
    BackupWindow window;
    // Qt sends this signal also when the entry that is already shown is picked. A change of the
    // entry would never be reported here, and the choice would be lost.
    window.findChild<QComboBox*>()->activated(0);
    // Should a question come after all, the refusal would keep the backup from being made. The
    // empty list of messages shows that none came.
    program.windows.answers = {AnswerNo};
    window.backUp();
    EXPECT_EQ(program.windows.messages, QStringList());
    EXPECT_EQ(chosenBackupFolder(), home.path());
}

TEST(BackupWindow, LeavesOnlySupervisorsTheChoiceWhereTheSettingsNameAFolder) {
    OpenCompany program;
    session().CurrentDatabaseName = "VOKSimple";
    const QTemporaryDir ofShop, ofSeller;
    program.local.OptionList.SetByName(u"FormBackup", ofShop.path());
    setMarker(Marker::BackupFolder, ofSeller.path());
    // Without the rights the folder set in the window is passed over and the backup goes to the
    // shop's. With them it goes to the seller's, so the shop's still has one file after both
    // passes.
    for (const bool supervisor : {false, true}) {
        session().CurrentUserSupervisor = supervisor;
        BackupWindow window;
        window.folders()->setFolder(ofSeller.path());
        window.backUp();
        EXPECT_EQ(QDir(ofShop.path()).entryList({"*.Vok"}).size(), 1);
        EXPECT_EQ(QDir(ofSeller.path()).entryList({"*.Vok"}).size(), int(supervisor));
        EXPECT_EQ(markerLines(Marker::BackupFolder), QStringList(ofSeller.path()));
    }
}

// A seller's stick isn't where the owner's backup should go, nor the other way round.
TEST(BackupWindow, SupervisorsAndOthersEachKeepAFolder) {
    OpenCompany program;
    const QTemporaryDir disk, stick;
    // Opens the window as one kind of user and gives the folder it proposes. That is read before
    // the new one is set, so a choice shows only in a later call.
    const auto proposed = [](int supervisor, const QString& chosen = {}) {
        session().CurrentUserSupervisor = supervisor;
        BackupWindow window;
        const QString folder = window.folders()->folder();
        window.folders()->setFolder(chosen);
        window.reject();
        return folder;
    };
    proposed(1, disk.path());
    // The first call stored the disk for supervisors. Others are offered it too until this call
    // stores the stick for them, after which the two no longer meet.
    EXPECT_EQ(proposed(0, stick.path()), disk.path()) << "until he has chosen one himself";
    EXPECT_EQ(proposed(1), disk.path());
    EXPECT_EQ(proposed(0), stick.path());
}

TEST(AutoBackupWindow, KeepsTheFolderOfADiskThatIsAbsent) {
    resetProgramState();
    const QTemporaryDir data;
    setDataRoot(data.path());
    const FakeServices windows;
    const QString stick = data.filePath("stick");
    // The marker has the folder in its first line and the minutes in its second. Accepting new
    // minutes must not drop a folder just because it can't be found now.
    setMarker(Marker::AutomaticBackup, stick + "\n30");
    AutoBackupWindow window;
    window.minutes()->setValue(60);
    window.accept();
    EXPECT_EQ(markerLines(Marker::AutomaticBackup), QStringList({stick, "60"}));
}

TEST(AutoBackupWindow, KeepsFolderAndMinutes) {
    resetProgramState();
    QTemporaryDir folder;
    setDataRoot(folder.path());
    FakeServices windows;
    {
        AutoBackupWindow window;
        window.folders()->setFolder(folder.path());
        // The box doesn't go below one minute, so 0 becomes 1, and this is what the marker holds
        // afterwards.
        window.minutes()->setValue(0);
        window.reject();
    }
    EXPECT_EQ(markerLines(Marker::AutomaticBackup), QStringList({folder.path(), "1"}));
    AutoBackupWindow window;
    EXPECT_EQ(window.folders()->folder(), folder.path());
    window.minutes()->setValue(30);
    // New minutes are dropped when the window is left this way, so the marker still says 1; only
    // accepting writes the 30.
    window.reject();
    EXPECT_EQ(markerLines(Marker::AutomaticBackup).value(1), "1");
    window.accept();
    EXPECT_EQ(markerLines(Marker::AutomaticBackup).value(1), "30");
}

TEST(BackupWindow, APasswordThatIsTypedInTwoWaysIsAskedAgain) {
    installLook();
    OpenCompany program;
    ModalAnswers answers;
    // The answer is laid ready before the window opens, because the call that opens it returns
    // only after it has closed.
    answers.then("typed", [](QWidget& window) {
        typeText("secret");
        typeKey(Qt::Key_Return);
        // Two letters are swapped, so the entries differ and the window has to stay open.
        typeText("sceret");
        typeKey(Qt::Key_Return);
        savePicture(&window, "backup-password");
        EXPECT_TRUE(window.isVisible());
        // Six strokes take away the six letters of the second entry. The first still stands, so
        // typing the word once more is enough.
        for (int i = 0; i < 6; ++i) typeKey(Qt::Key_Backspace);
        typeText("secret");
        typeKey(Qt::Key_Return);
    });
    EXPECT_EQ(BackupPrompts().newPassword(), "secret");
    answers.then("left", [](QWidget& window) {
        savePicture(&window, "backup-file-password");
        typeKey(Qt::Key_Escape);
    });
    // Leaving with Escape gives an empty password, which the restore takes as giving up.
    EXPECT_EQ(BackupPrompts().password("VOKSimple-1405.Vok"), "");
}
