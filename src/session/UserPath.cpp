#include "session/UserPath.h"

#include "session/Markers.h"

#include <QDir>
#include <QFileInfo>

#include <filesystem>

QString userPath(const QString& path) {
    const QString plain = path.trimmed();
    const bool ofThisMachine = plain.startsWith(u'/');  // also when its disk is absent: then writing must fail
    return ofThisMachine ? QDir::cleanPath(plain) : mappedPath(plain);
}

QString freeFileName(const QString& folder, const QString& name, const QString& ending) {
    const QDir place(folder);
    QString file = place.filePath(name + ending);
    for (int number = 2; QFileInfo::exists(file); ++number) {
        file = place.filePath(QStringLiteral("%1 (%2)%3").arg(name).arg(number).arg(ending));
    }
    return file;
}

bool hasRoom(const QString& folder, qint64 bytes) {
    std::error_code unknown;
    const std::filesystem::space_info space = std::filesystem::space(folder.toStdString(), unknown);
    return unknown || space.available > std::uintmax_t(bytes);
}
