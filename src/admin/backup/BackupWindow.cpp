/*
 * Lets the user settle the folder, backs the open company up into it, tests the result and shows
 * how it went. The constructor decides whether the user may choose the folder and, with a server
 * in the network, puts a typed field in place of the chooser; later methods read both decisions
 * back from the widgets. backUp() then checks the folder, makes the backup, tests it and notes the
 * day, in this order. The window closes by itself only after a passed test, and done() remembers
 * the folder for next time.
 */
#include "admin/backup/BackupWindow.h"

#include "admin/backup/Backup.h"
#include "admin/backup/ServerBackup.h"
#include "catalog/Options.h"
#include "catalog/OwnQueries.h"
#include "dialogs/FolderChooser.h"
#include "session/Markers.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "session/UserPath.h"
#include "toolkit/values/Texts.h"

#include <QBoxLayout>
#include <QDateTime>
#include <QFileInfo>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>

namespace {

// 1000 * 2^20 = 1,048,576,000 bytes. The cast stands before the shift because in a 32-bit int a
// factor of 2048 or more would overflow.
constexpr qint64 wantedSpace = qint64(1000) << 20;  // in bytes; with less free space the user is warned

constexpr Phrase folderTitle{u"انتخاب مسیر فایل پشتیبان", u"Select Backup Path ....    ", u"حدد مسار النسخ الاحتياطي"};
constexpr Phrase purpose{
    u"دفترهای «%1»، سال %2، در یک فایل در پوشهٔ زیر ذخیره می‌شود؛ بهتر است روی دیسک یا فلش دیگری باشد.",
    u"The books of \"%1\", year %2, go as one file into the folder below. Best choose one on another disk or stick.",
    u"تُحفظ دفاتر «%1» لسنة %2 في ملف واحد في المجلد أدناه، والأفضل أن يكون على قرص آخر."};
constexpr Phrase backUpCaption{u"تهیه پشتیبان", u"Back up", u"نسخ احتياطي"};
constexpr Phrase folderOnServer{u"پوشهٔ پشتیبان روی سرور", u"The backup's folder on the server",
                                u"مجلد النسخة الاحتياطية على الخادم"},
    serversOwn{u"پوشهٔ خود سرور", u"the server's own", u"مجلد الخادم نفسه"};
constexpr Phrase littleSpace{u"فضای درایو جهت پشتیبان گیری مناسب نمیباشد ", u"there is not enough disk space ...",
                             u"لا توجد مساحة قرص كافية"};
constexpr Phrase testPassed{u"فایل پشتیبان ، تست و تایید شد ", u"Backup File Is Tested & OK",
                            u"تم اختبار النسخة الاحتياطية وهي سليمة"};
constexpr Phrase notTested{u"فایل پشتیبان نگه داشته شد، ولی تست نشده است", u"The backup is kept, but was not tested",
                           u"حُفظت النسخة الاحتياطية، لكنها لم تُختبر"};
constexpr Phrase takeOther{
    u"پوشهٔ پشتیبان پیدا نشد: \u2066%1\u2069\nاگر روی فلش یا دیسک جداست، «خیر» بزنید، آن را وصل کنید و دوباره امتحان کنید.\n"
    u"این بار در این پوشه ذخیره شود؟ \u2066%2\u2069",
    u"The backup folder is missing: %1\nIf it lies on a stick or disk, say No, plug it in and try again.\n"
    u"Keep this backup in %2 instead?",
    u"مجلد النسخ الاحتياطي غير موجود: \u2066%1\u2069\nإن كان على قرص خارجي فاختر «لا» وصِله ثم حاول مرة أخرى.\n"
    u"هل تُحفظ هذه النسخة في \u2066%2\u2069 بدلا منه؟"};
constexpr Phrase tryAgain{u"اشکال در فایل پشتیبان ، مجدد سعی شود", u"Error In Backup Process , Please Try Again",
                          u"خطأ في النسخة الاحتياطية، يرجى المحاولة مرة أخرى"};

// Notes when the books were last backed up. The reminder to make backups counts from this day.
void noteDay() {
    // The clock is read once, so that day and time belong together even at midnight.
    const QDateTime now = QDateTime::currentDateTime();
    const QString day = now.date().toString(Qt::ISODate), time = now.time().toString(QStringLiteral("HH:mm:ss"));
    TZyQuery query = companyQuery();
    const int rows =
        query.RunSQL(sql("Update Dictionary Set DicValue=%s, DicValue2=%s where DicName='DateBackup'", day, time));
    // No updated row means that the entry doesn't exist yet. Updating first keeps a second
    // "DateBackup" row from being added with each backup.
    if (rows > 0) return;
    query.RunSQL(sql("Insert Into Dictionary(DicName,DicValue,DicValue2) Values('DateBackup',%s,%s)", day, time));
}

// Both paths go in with a single arg() call, so a folder name that itself contains "%2" isn't
// filled in by mistake.
bool mayTakeOther(const QString& missing, const QString& other) {
    return confirm(takeOther.text().arg(missing, other), {}, BoxIcon::Warning);
}

}  // namespace

BackupWindow::BackupWindow(QWidget* parent)
    : DialogFrame(QStringLiteral("cloud-arrow-up"), parent), m_folders(new FolderChooser(this)), m_status(new QLabel) {
    // The text also serves as a heading without its dots: "Select Backup Path ....    " becomes
    // "Select Backup Path".
    setHeading(folderTitle.text().remove(u'.').trimmed());
    resize(460, 520);
    const QString ofSupervisors = optionText(u"FormBackup").trimmed();
    // From here on, the enabled state of the chooser stands for the right to choose a folder.
    // mayUseFolder(), backUp() and done() ask for it, even when the chooser is hidden.
    m_folders->setEnabled(session().CurrentUserSupervisor == 1 || ofSupervisors.isEmpty());
    QString folder = chosenBackupFolder();
    // A user without that right sees the folder of the option, whatever was chosen before.
    if (folder.isEmpty() || !m_folders->isEnabled()) folder = ofSupervisors;
    if (!folder.isEmpty()) m_folders->recall(userPath(folder));  // else the chooser shows the home folder

    const QString shop = optionText(u"CorporationName").trimmed();
    auto* what =
        new QLabel(purpose.text().arg(shop.isEmpty() ? session().CurrentDatabaseName : shop, session().ActiveYear));
    for (QLabel* words : {what, m_status}) {
        // The labels show the shop's name, paths and error texts. As plain text, a "<" in them
        // isn't taken for markup.
        words->setTextFormat(Qt::PlainText);
        words->setWordWrap(true);
    }
    body().addWidget(what);
    body().addWidget(m_folders, 1);
    // m_onServer is set only in this branch, so a null pointer tells the other methods that the
    // folder is on this computer.
    if (booksAreOnServer()) {
        m_onServer = new QLineEdit(ofSupervisors);
        m_onServer->setPlaceholderText(ofSupervisors.isEmpty() ? serversOwn.text() : ofSupervisors);
        m_onServer->setLayoutDirection(Qt::LeftToRight);
        m_onServer->setEnabled(m_folders->isEnabled());
        // Hidden but not deleted, since its enabled state is still needed.
        m_folders->hide();
        body().addWidget(new QLabel(folderOnServer));
        body().addWidget(m_onServer);
        resize(width(), 240);
    }
    body().addWidget(m_status);
    QPushButton* start = addButton(backUpCaption, QStringLiteral("Enter"), [this] { backUp(); });
    addClose();
    start->setFocus();
}

void BackupWindow::setStatus(const QString& text) {
    m_status->setText(text);
    m_status->repaint();  // painted before the work begins
}

// Returns false only if the user refuses the other folder. Too little space brings a warning, but
// the backup may go on.
bool BackupWindow::mayUseFolder(const QString& folder) {
    // If the disk of the chosen folder isn't connected, the user is asked whether the backup may go elsewhere: into the
    // folder on show, or, for users who may not choose one, into the program's own.
    const QString missing = m_folders->missing(),
                  other = m_folders->isEnabled() ? folder : QFileInfo(workFolder()).path();
    if (!missing.isEmpty() && !mayTakeOther(missing, other)) return false;
    // The program's data folder needs room as well as the target. The loop ends at the first
    // shortage, so one warning appears even if both are short.
    for (const QString& place : {dataRoot(), folder}) {
        if (!hasRoom(place, wantedSpace)) {
            ShowInfoBox(littleSpace);
            break;
        }
    }
    return true;
}

void BackupWindow::backUp() {
    const QString folder = m_onServer ? m_onServer->text() : m_folders->folder();
    // A folder on the server can't be looked up or measured from here, so the check is left out
    // for it.
    if (!m_onServer && !mayUseFolder(folder)) return;
    setStatus(messageText(messages::pleaseWait));
    MadeBackup made;
    try {
        // Without the right to choose, an empty folder is passed, and BackupCompanyDatabase()
        // takes the one from the option.
        made = BackupCompanyDatabase(m_folders->isEnabled() ? folder : QString());
    } catch (const sqlserver::Error& error) {
        // The window stays open for another try. m_isSound keeps its value, as it speaks of tests
        // and no test was run.
        return setStatus(messageText(messages::notDone) + u'\n' + reasonOf(error));
    }
    const QString place = u"\u2066"_qs + made.file + u'\u2069';
    const BackupTest test = TestBackupFile(made);
    m_isSound = test == BackupTest::Passed;
    // Neither this outcome nor a failed test notes the day, so the reminder goes on counting from
    // the last backup that passed.
    if (test == BackupTest::GivenUp) return setStatus(notTested + u'\n' + place);
    if (test == BackupTest::Failed) return setStatus(tryAgain);
    try {
        noteDay();
    } catch (const sqlserver::Error& error) {  // the day can't be noted, but the backup is good
        ShowInfoBox(reasonOf(error));
    }
    setStatus(messageText(messages::done));
    if (!quiet) ShowAlert(testPassed + u'\n' + place);
    // Leads to done() with Accepted, which stores the folders.
    accept();
}

// Runs when the window is cancelled, too: a folder picked without making a backup is also
// remembered, unless the recalled one is missing. With a typed folder, or without the right to
// choose, nothing is kept as the choice.
void BackupWindow::done(int result) {
    // If the disk of the chosen folder isn't connected, that folder stays the chosen one. Only a backup into a folder
    // that the user has opened instead changes the choice.
    if (!m_onServer && m_folders->isEnabled() && (result == Accepted || !m_folders->isRecalledMissing()))
        keepBackupFolder(m_folders->folderToKeep());
    // Clears the folder that was noted for restores, as the latest backup is now the one just
    // made.
    if (result == Accepted) keepRestoreFolder({});
    DialogFrame::done(result);
}
