#include "comm/PlugIn.h"

#include "session/Markers.h"
#include "session/Services.h"
#include "session/SettingsFile.h"

#include <QDir>
#include <QLibrary>

QFunctionPointer libraryExport(const QString& libraryName, const char* exportName) {
    const QString stored = setting("libraries", libraryName).trimmed();
    QLibrary library(stored.startsWith(u'/') ? stored : mappedPath(stored.isEmpty() ? libraryName : stored));
    if (!library.load()) throw DeviceError(libraryName + " dll file not found");
    const QFunctionPointer found = library.resolve(exportName);
    if (!found) throw DeviceError("Method not Found in dll . : " + QString::fromLatin1(exportName));
    return found;
}

void RunDllProcedure(const QString& libraryName, const char* exportName) {
    try {
        const QFunctionPointer procedure = libraryExport(libraryName, exportName);
        const QString before = QDir::currentPath();
        QDir::setCurrent(programFilesRoot());
        procedure();
        QDir::setCurrent(before);
    } catch (const DeviceError& error) {
        ShowInfoBox(error.reason());
    }
}
