/*
 * Lets the user walk through folders and remembers one that may lie on a disk that isn't
 * connected. Every move, whether by the drive box, a double click or a key, ends in setFolder(),
 * which alone changes m_folder and refills the list. recall() keeps a missing folder in m_recalled
 * and clears m_isChosen; the next successful setFolder() sets it again. The answers of folder(),
 * missing() and folderToKeep() follow from these three fields and from a fresh look at the disk at
 * each call.
 */
#include "dialogs/FolderChooser.h"

#include "session/Texts.h"
#include "toolkit/fields/Keys.h"
#include "toolkit/look/Icons.h"

#include <QComboBox>
#include <QDir>
#include <QKeyEvent>
#include <QLabel>
#include <QListWidget>
#include <QStorageInfo>
#include <QVBoxLayout>

namespace {

constexpr Phrase isMissing{u"پوشهٔ پیشین پیدا نشد: \u2066%1\u2069\nاگر روی فلش یا دیسک جداست، آن را وصل کنید.",
                           u"The former folder is missing: %1\nIf it lies on a stick or disk, plug it in.",
                           u"المجلد السابق غير موجود: \u2066%1\u2069\nإن كان على قرص خارجي فصِله."};
constexpr Phrase ownFolder{u"پوشه کاربر", u"Home folder", u"مجلد المستخدم"};
const QString parentFolder = QStringLiteral("..");

// Places where a user keeps files, not those of the system.
bool isForUsers(const QStorageInfo& drive) {
    // Read-only volumes are left out. The slash at the end of each prefix means that only mounts
    // below these folders count; "/" itself is added by fillDrives().
    if (!drive.isValid() || !drive.isReady() || drive.isReadOnly()) return false;
    const QString path = drive.rootPath();
    return path.startsWith(u"/media/") || path.startsWith(u"/run/media/") || path.startsWith(u"/mnt/");
}

}  // namespace

FolderChooser::FolderChooser(QWidget* parent)
    : QWidget(parent),
      m_drives(new QComboBox(this)),
      m_path(new QLabel(this)),
      m_notice(new QLabel(this)),
      m_folders(new QListWidget(this)) {
    fillDrives();
    m_path->setTextFormat(Qt::PlainText);
    m_path->setLayoutDirection(Qt::LeftToRight);
    m_notice->setTextFormat(Qt::PlainText);
    m_notice->setWordWrap(true);
    m_notice->hide();
    m_folders->setIconSize({16, 16});
    m_folders->installEventFilter(this);
    m_folders->setLayoutDirection(Qt::LeftToRight);  // names of folders and their paths
    connect(m_drives, &QComboBox::activated, this, [this] { setFolder(m_drives->currentData().toString()); });
    connect(m_folders, &QListWidget::itemDoubleClicked, this, [this] { openCurrent(); });

    auto* all = new QVBoxLayout(this);
    all->setContentsMargins(0, 0, 0, 0);
    all->addWidget(m_drives);
    all->addWidget(m_notice);
    all->addWidget(m_path);
    all->addWidget(m_folders, 1);
    setFolder(QDir::homePath());
}

void FolderChooser::fillDrives() {
    m_drives->addItem(ownFolder, QDir::homePath());
    m_drives->addItem(QStringLiteral("/"), QStringLiteral("/"));
    for (const QStorageInfo& drive : QStorageInfo::mountedVolumes()) {
        if (isForUsers(drive)) m_drives->addItem(drive.displayName(), drive.rootPath());
    }
}

// An existing folder is simply opened. For a missing one setFolder() changes nothing, so the list
// stays where it was while the notice names the folder that is awaited.
void FolderChooser::recall(const QString& folder) {
    setFolder(folder);
    if (folder.isEmpty() || QDir(folder).exists()) return;
    m_recalled = folder;
    m_isChosen = false;
    m_notice->setText(isMissing.text().arg(folder));
    m_notice->show();
}

bool FolderChooser::isRecalledMissing() const {
    return !m_recalled.isEmpty() && !QDir(m_recalled).exists();
}

QString FolderChooser::missing() const {
    return !m_isChosen && isRecalledMissing() ? m_recalled : QString();
}

// The disk is looked at on each call: with /media/a/b recalled and the home folder on show, this
// gives the home folder until /media/a/b exists, and from then on /media/a/b, although the list
// hasn't moved.
QString FolderChooser::folder() const {
    return !m_isChosen && QDir(m_recalled).exists() ? m_recalled : m_folder;
}

// A folder on a disconnected disk is kept for the next time, unless the user has opened another
// one since.
QString FolderChooser::folderToKeep() const {
    return missing().isEmpty() ? folder() : m_recalled;
}

void FolderChooser::setFolder(const QString& folder) {
    const QDir place(folder);
    // The test for an empty name is needed because QDir takes "" for the current directory, which
    // exists.
    if (folder.isEmpty() || !place.exists()) return;
    // Both values describe the folder being left, so they must be taken before m_folder changes.
    // Going from /home/a/docs to /home/a gives "docs" and true, and the row "docs" is selected
    // below. If no row has that name, the first one is.
    const QString before = QDir(m_folder).dirName();
    const bool wentUp = QDir(m_folder).absolutePath().startsWith(place.absolutePath());
    m_folder = place.absolutePath();
    m_isChosen = true;
    m_path->setText(m_folder);
    m_folders->clear();
    if (!place.isRoot()) m_folders->addItem(parentFolder);
    for (const QString& name : place.entryList(QDir::Dirs | QDir::NoDotAndDotDot, QDir::Name | QDir::LocaleAware)) {
        m_folders->addItem(new QListWidgetItem(icon(QStringLiteral("folder2-open")), name));
    }
    const QList<QListWidgetItem*> left =
        wentUp ? m_folders->findItems(before, Qt::MatchExactly) : QList<QListWidgetItem*>();
    m_folders->setCurrentItem(left.isEmpty() ? m_folders->item(0) : left.first());
}

void FolderChooser::openCurrent() {
    // The path is put together before setFolder() clears the list and deletes the item. The row
    // ".." needs no case of its own, as absolutePath() resolves it.
    if (const QListWidgetItem* item = m_folders->currentItem()) setFolder(QDir(m_folder).filePath(item->text()));
}

bool FolderChooser::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() != QEvent::KeyPress) return QWidget::eventFilter(watched, event);
    const int key = static_cast<QKeyEvent*>(event)->key();
    if (isEnterKey(key)) {
        openCurrent();
        // The key ends here; otherwise Enter could go on to the default button of the dialog
        // around the list.
        return true;
    }
    if (key == Qt::Key_Backspace) {
        setFolder(QDir(m_folder).filePath(parentFolder));
        return true;
    }
    return QWidget::eventFilter(watched, event);
}
