#include "admin/backup/AutoBackupWindow.h"

#include "dialogs/FolderChooser.h"
#include "session/Markers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/look/LookStyle.h"

#include <QFormLayout>
#include <QPushButton>
#include <QSpinBox>

namespace {

constexpr int usualMinutes = 120, mostMinutes = 100000;
const QString folderCaption = QStringLiteral("تنظيم مسير پشتيبان گيري");
const QString timeCaption = QStringLiteral("تنظيم زمان پشتيبان گيري");
const QString minutesCaption = QStringLiteral(" (مدت زمان به دقيقه)");
const QString restartNote = QStringLiteral("جهت اعمال تغییرات لطفاَ سیستم خود را ریستارت نمائید");

}  // namespace

AutoBackupWindow::AutoBackupWindow(QWidget* parent)
    : QDialog(parent), m_folders(new FolderChooser(this)), m_minutes(new QSpinBox(this)) {
    setWindowTitle(folderCaption);
    setLayoutDirection(Qt::RightToLeft);
    resize(420, 440);
    const QStringList stored = markerLines(Marker::AutomaticBackup);
    m_folders->setFolder(stored.value(0));
    m_minutes->setRange(1, mostMinutes);  // never without a pause
    m_minutes->setValue(stored.size() == 2 ? stored[1].toInt() : usualMinutes);

    auto* take = new QPushButton(QStringLiteral("تائيد"), this);
    setFirstAction(take);
    connect(take, &QPushButton::clicked, this, &QDialog::accept);
    auto* fields = new QFormLayout(this);
    fields->addRow(m_folders);
    fields->addRow(timeCaption + minutesCaption, m_minutes);
    fields->addRow(take);
}

// Left without a choice, the window still leaves a first setting behind.
void AutoBackupWindow::done(int result) {
    if (result == Accepted || !isSet(Marker::AutomaticBackup)) {
        setMarker(Marker::AutomaticBackup, m_folders->folder() + u'\n' + m_minutes->text());
    }
    if (result == Accepted) ShowInfoBox(restartNote);
    QDialog::done(result);
}
