// Tools of the desktop, such as its screen keyboard, have another name on each.
#pragma once

#include <QProcess>
#include <QStandardPaths>

inline bool startFirstOf(const QStringList& programs) {  // false: none is installed
    return std::ranges::any_of(programs, [](const QString& program) {
        const QString path = QStandardPaths::findExecutable(program);
        return !path.isEmpty() && QProcess::startDetached(path, {});
    });
}
