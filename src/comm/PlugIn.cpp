/*
 * Finds a library through its setting, loads it and hands out the address of an export.
 * RunDllProcedure builds on that and shows a failed search as a message.
 */
#include "comm/PlugIn.h"

#include "session/Markers.h"
#include "session/Services.h"
#include "session/SettingsFile.h"
#include "session/Texts.h"

#include <QDir>
#include <QLibrary>

namespace {

constexpr Phrase whereItIsSet{
    u"جای این فایل را وارد کنید: پیام و دستگاه‌ها، کارت‌خوان و فکس.",
    u"Enter where this file lies: Messages and devices, Card terminal and fax.",
    u"أدخل مكان هذا الملف: الرسائل والأجهزة، جهاز البطاقات والفاكس."};

}  // namespace

QFunctionPointer libraryExport(const QString& libraryName, const char* exportName) {
    const QString stored = setting("libraries", libraryName).trimmed();
    // Only a stored path that begins with a slash is used as it stands; other paths, and the bare
    // name when none is stored, go through mappedPath.
    QLibrary library(stored.startsWith(u'/') ? stored : mappedPath(stored.isEmpty() ? libraryName : stored));
    if (!library.load()) throw DeviceError(libraryName + " dll file not found\n" + whereItIsSet.text());
    const QFunctionPointer found = library.resolve(exportName);
    if (!found) throw DeviceError("Method not Found in dll . : " + QString::fromLatin1(exportName));
    // The destructor of QLibrary doesn't unload, so the address outlives the local object.
    return found;
}

void RunDllProcedure(const QString& libraryName, const char* exportName) {
    try {
        const QFunctionPointer procedure = libraryExport(libraryName, exportName);
        // The current folder belongs to the whole process, so it is put back after the call.
        const QString before = QDir::currentPath();
        QDir::setCurrent(programFilesRoot());
        procedure();
        QDir::setCurrent(before);
    } catch (const DeviceError& error) {
        ShowInfoBox(error.reason());
    }
}
