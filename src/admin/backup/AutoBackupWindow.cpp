/*
 * Lets the user set a folder and a number of minutes and keeps both as two lines of one marker.
 * The constructor fills the fields from the marker, and done() writes them back before the frame
 * closes. Both places rely on the same order, the folder first and the minutes second.
 */
#include "admin/backup/AutoBackupWindow.h"

#include "dialogs/FolderChooser.h"
#include "session/Markers.h"
#include "session/Services.h"

#include <QFormLayout>
#include <QSpinBox>

namespace {

constexpr int usualMinutes = 120, mostMinutes = 100000;
constexpr Phrase folderCaption{u"تنظيم مسير پشتيبان گيري", u"Folder of the automatic backup",
                               u"مجلد النسخ الاحتياطي التلقائي"},
    timeCaption{u"تنظيم زمان پشتيبان گيري (مدت زمان به دقيقه)", u"Minutes between backups",
                u"الدقائق بين النسخ الاحتياطية"},
    restartNote{u"جهت اعمال تغییرات لطفاَ سیستم خود را ریستارت نمائید",
                u"Saved for the separate backup program. This program itself makes no automatic backups",
                u"تم الحفظ لبرنامج النسخ المستقل. هذا البرنامج نفسه لا ينسخ تلقائيا"};

}  // namespace

AutoBackupWindow::AutoBackupWindow(QWidget* parent)
    : DialogFrame(QStringLiteral("cloud-arrow-up"), parent),
      m_folders(new FolderChooser(this)),
      m_minutes(new QSpinBox(this)) {
    setHeading(folderCaption);
    resize(460, 520);
    const QStringList stored = markerLines(Marker::AutomaticBackup);
    m_folders->recall(stored.value(0));
    // The range comes before the value, because a spin box starts with 0 to 99 and would cut 120
    // down to 99.
    m_minutes->setRange(1, mostMinutes);
    // The stored minutes count only if there are exactly two lines, else it is 120. Text that is
    // no number gives 0, which the spin box raises to 1.
    m_minutes->setValue(stored.size() == 2 ? stored[1].toInt() : usualMinutes);
    auto* interval = new QFormLayout;
    interval->addRow(timeCaption, m_minutes);
    body().addWidget(m_folders, 1);
    body().addLayout(interval);
    addOkAndCancel();
}

// Stores folder and interval when the user confirms, and the first time even if he cancels.
void AutoBackupWindow::done(int result) {
    if (result == Accepted || !isSet(Marker::AutomaticBackup)) {
        setMarker(Marker::AutomaticBackup, m_folders->folderToKeep() + u'\n' + m_minutes->text());
    }
    if (result == Accepted) ShowInfoBox(restartNote);
    DialogFrame::done(result);
}
