/*
 * Finds the folder of attachments that a backup names and copies its files into another folder.
 * attachmentsBeside() reads the name from an entry of the archive and accepts only a folder next
 * to the archive itself. copyAttachments() then brings over what differs by content, sets replaced
 * files aside first and goes on after a failure.
 */
#include "admin/backup/AttachmentsBeside.h"

#include "admin/backup/Backup.h"
#include "sheets/ZipArchive.h"

#include <QCryptographicHash>
#include <QDir>
#include <QDirIterator>

namespace {

const QString entryWithFolder = QStringLiteral("Attachments.txt");
constexpr qint64 longestName = 1000;  // in bytes

}  // namespace

QString attachmentsBeside(const ZipArchive& backup) {
    if (!backup.entries().contains(entryWithFolder)) return {};
    const QString name = QString::fromUtf8(backup.read(entryWithFolder, longestName)).trimmed();
    const QFileInfo folder(QFileInfo(backup.path()).dir().filePath(name));
    // "../Files" has the file name Files, which differs, so a name with a path in it is refused.
    const bool isBeside = folder.fileName() == name && name != u"." && name != u"..";  // the name comes from outside
    return isBeside && folder.isDir() ? folder.filePath() : QString();
}

std::optional<sqlserver::Error> copyAttachments(const QString& beside, const QString& folder, QStringList& kept) {
    std::optional<sqlserver::Error> failure;
    QDirIterator files(beside, QDir::Files | QDir::Hidden | QDir::NoSymLinks, QDirIterator::Subdirectories);
    while (files.hasNext()) {
        const QString from = files.next();
        const QFileInfo to(QDir(folder).filePath(QDir(beside).relativeFilePath(from)));
        if (haveSameContent(QFileInfo(from), to)) continue;
        try {
            QDir().mkpath(to.path());
            if (to.isFile()) kept += copyAside(to.filePath());
            copyToDisk(from, to.filePath());
        } catch (const sqlserver::Error& error) {
            if (!failure) failure = error;
        }
    }
    return failure;
}

bool haveSameContent(const QFileInfo& one, const QFileInfo& other) {
    const auto checksum = [](const QFileInfo& info) {
        QFile file(info.filePath());
        QCryptographicHash hash(QCryptographicHash::Sha256);
        // An unreadable file gives an empty checksum, which counts as different, so two unreadable
        // files don't pass as the same.
        return file.open(QIODevice::ReadOnly) && hash.addData(&file) ? hash.result() : QByteArray();
    };
    return one.size() == other.size() && !checksum(one).isEmpty() && checksum(one) == checksum(other);
}
