/*
 * Turns the file names that installations use for their switches into paths below one data folder,
 * and tests, writes, removes and reads those files. A marker's row in the table gives the stored
 * name, markerPath() looks it up and mappedPath() translates it, so a change in the mapping
 * reaches all the marker functions. They share the folder kept in root(). setDataRoot() replaces
 * it and has to run before paths are asked for, because a path made earlier still points into the
 * old folder.
 */
#include "session/Markers.h"

#include "session/WholeFile.h"

#include <QDir>
#include <QFile>
#include <QStandardPaths>

#include <sys/stat.h>

namespace {

struct MarkerFile {
    Marker marker;
    const char* path;  // as other installations name it; relative paths lie in the program's folder
};

// One row a marker. "\x" is the root of the drive that the program runs from.
constexpr MarkerFile markerFiles[] = {
    {Marker::MsdeServer, "C:\\MSDE.ini"},
    {Marker::FixedLogin, "C:\\Null1.ini"},
    {Marker::LocalServer, "C:\\Local.ini"},
    {Marker::ServerInstance, "multisoftware.dll"},
    {Marker::NetworkClient, "netcfgs.dll"},
    {Marker::NetworkServer, "C:\\windows\\system32\\netcfgl.dll"},
    {Marker::BackupServer, "C:\\windows\\system32\\netcfgl.dll"},
    {Marker::ClientLibrary, "client.dll"},
    {Marker::Sql2008, "sql2008.ini"},
    {Marker::SecondPassword, "\\sanew.dll"},
    {Marker::DatabasesAttached, "CashFiles\\AttachDB.ini"},
    {Marker::MissingDatabases, "CashFiles\\DB.ini"},
    {Marker::WebService, "WebService.dll"},
    {Marker::LanguageChosen, "Language.ini"},
    {Marker::FirstLanguageCaptions, "C:\\Lng.Bin"},
    {Marker::NoKeyboardSwitch, "CashFiles\\NoFarsi.ini"},
    {Marker::GregorianDates, "C:\\Date.dll"},
    {Marker::UserLayouts, "usermyform.dll"},
    {Marker::KeepColumnWidths, "C:\\Save.bin"},
    {Marker::EmptyDateShown, "C:\\NotShow.bin"},
    {Marker::OpenDatabaseNote, "C:\\SDatabase.bin"},
    {Marker::NoCallerId, "C:\\NoCallerId.sym"},
    {Marker::NoDailyForms, "c:\\chekNBin.dll"},
    {Marker::DailyFormsDay, "CashFiles\\ShowLstChk.bin"},
    {Marker::SearchHistory, "SearchInGrid.txt"},
    {Marker::ActionLog, "CashFiles\\Log.ini"},
    {Marker::DesignChecks, "z:\\design.sym"},
    {Marker::MaintenanceOff, "z:\\zesign.sym"},
    {Marker::MaintenanceOffDrive, "c:\\zesign.sym"},
    {Marker::NoStockLookups, "C:\\Null.ini"},
    {Marker::NoLastPrice, "C:\\List.bin"},
    {Marker::GroupsAsGoods, "C:\\Material.bin"},
    {Marker::NoVoucherWarning, "C:\\NOFA.dll"},
    {Marker::NoVerification, "C:\\verify.Bin"},
    {Marker::NoHistoryCopy, "C:\\AllDocuments.bin"},
    {Marker::VoucherChoice, "Sanad.Bin"},
    {Marker::PriceCover, "C:\\ShowPrice.bin"},
    {Marker::RenumberRange, "C:\\SortingFactor.bin"},
    {Marker::ListFindPanel, "c:\\sea.emp"},
    {Marker::FilterDates, "CashFiles\\DBdate.ini"},
    {Marker::BackupFolder, "CashFiles\\Backup.ini"},
    {Marker::AutomaticBackup, "C:\\ABackup.ini"},
    {Marker::LastBackup, "c:\\lastBackup.dat"},
    {Marker::CompanyTemplate, "CashFiles\\NewCo.Bak"},
    {Marker::LastTableMove, "CashFiles\\1.txt"},
    {Marker::CommonMessage, "C:\\Sms.txt"},
    {Marker::PhoneList, "C:\\Tel.txt"},
    {Marker::CallLog, "tlst"},
    {Marker::CallerToAdd, "x1"},
    {Marker::LabelFont, "C:\\Barcode.txt"},
};

// The default holds until setDataRoot() assigns another folder through this reference. Paths are
// built from it at each call and not cached.
QString& root() {
    static QString folder = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation) + "/business-suite";
    return folder;
}

// Walks the parts below `folder`, taking at each step the entry that differs in case only.
QString withoutCase(const QString& folder, const QStringList& parts) {
    // `folder` itself is taken as spelled; the search without case starts below it.
    QString path = folder;
    for (const QString& part : parts) {
        QString found = part;
        // An exact name wins without a listing of the folder. Otherwise "Lng.Bin" finds "lng.bin",
        // and of several such entries the last one listed is taken. Without a match the name stays
        // as given, so the result can serve to make a new file.
        if (!QFileInfo::exists(path + QLatin1Char('/') + part)) {
            const QStringList entries = QDir(path).entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot);
            for (const QString& entry : entries) {
                if (entry.compare(part, Qt::CaseInsensitive) == 0) found = entry;
            }
        }
        path += QLatin1Char('/') + found;
    }
    return path;
}

}  // namespace

// A folder that its group may not write to is closed to the group, and one that others may not
// write to is closed to others. With mode 0755 both apply and 0700 is left; 02775 becomes 02770,
// and 0777 stays.
void setDataRoot(const QString& folder) {
    root() = QDir(folder).absolutePath();
    QDir().mkpath(root());
    const QByteArray path = QFile::encodeName(root());
    struct stat now{};
    if (stat(path.constData(), &now) != 0) return;
    const bool isShared = (now.st_mode & S_IWGRP) != 0;
    const mode_t strangers = (isShared ? 0 : S_IRWXG) | ((now.st_mode & S_IWOTH) != 0 ? 0 : S_IRWXO);
    // QFile::setPermissions would take the mark by which new files belong to the folder's group. Where the folder is
    // somebody else's, he closes it.
    if ((now.st_mode & strangers) != 0) chmod(path.constData(), now.st_mode & 07777 & ~strangers);
    // In a shared folder, new files must be open to the group too: a mask of 022 becomes 002.
    // umask() tells the old mask only by setting another, hence the inner call. The mask holds for
    // the whole process.
    if (isShared) umask(umask(0) & ~S_IRWXG);
}
QString dataRoot() {
    return root();
}
QString programFilesRoot() {
    return root() + QStringLiteral("/program");
}

// "C:\Bin\a.bmp" gives drive-c/Bin/a.bmp below the data folder, "\x" gives drive-c/x, and
// "CashFiles\y" gives program/CashFiles/y. Nothing has to exist yet.
QString mappedPath(const QString& storedPath) {
    QString path = storedPath;
    path.replace(QLatin1Char('\\'), QLatin1Char('/'));
    QString base = programFilesRoot();
    // This test must come first: a mapped path also starts with "/" and would else be put below
    // drive-c a second time.
    if (path.startsWith(root() + QLatin1Char('/'))) {  // mapped already
        path = path.mid(root().size());
        base = root();
    } else if (path.size() > 1 && path[1] == QLatin1Char(':')) {
        // The letter is lowered here because withoutCase() doesn't search for the base: "C:" and
        // "c:" have to give the same folder.
        base = root() + QStringLiteral("/drive-") + path[0].toLower();
        path = path.mid(2);
    } else if (path.startsWith(QLatin1Char('/'))) {
        base = root() + QStringLiteral("/drive-c");
    }
    QStringList parts;
    // Empty parts are dropped, so doubled slashes do no harm. "C:\a\..\..\b" empties the list at
    // the first "..", passes over the second and ends as drive-c/b.
    for (const QString& part : path.split(QLatin1Char('/'), Qt::SkipEmptyParts)) {
        if (part == QLatin1String("..")) {
            if (!parts.isEmpty()) parts.removeLast();  // never above the folder that stands for the drive
        } else if (part != QLatin1String(".")) {
            parts.append(part);
        }
    }
    return withoutCase(base, parts);
}

// Each Marker needs a row in the table, as the end of this function must not be reached.
// NetworkServer and BackupServer name the same file, so setting or clearing one does it to both.
QString markerPath(Marker marker) {
    for (const MarkerFile& file : markerFiles) {
        if (file.marker == marker) return mappedPath(QString::fromLatin1(file.path));
    }
    Q_UNREACHABLE();
}

bool isSet(Marker marker) {
    return QFileInfo::exists(markerPath(marker));
}

// The path found may be that of an existing file in other letter case, which is then written
// instead of a second one beside it. The folder is made first, since a drive's folder may not
// exist yet.
void setMarker(Marker marker, const QString& content) {
    const QString path = markerPath(marker);
    QDir().mkpath(QFileInfo(path).path());
    WholeFile file(path);
    if (file.open(QIODevice::WriteOnly)) {
        file.write(content.toUtf8());
        file.commit();
    }
}

void clearMarker(Marker marker) {
    QFile::remove(markerPath(marker));
}

// "a\r\nb\r\n" gives two lines, "a" and "b". Just one line end is taken off the end, so blank
// lines elsewhere keep their place in the list. An empty file and a missing one both give an empty
// list; isSet() tells them apart.
QStringList markerLines(Marker marker) {
    QFile file(markerPath(marker));
    if (!file.open(QIODevice::ReadOnly)) return {};
    QString text = QString::fromUtf8(file.readAll());
    text.remove(QLatin1Char('\r'));
    if (text.endsWith(QLatin1Char('\n'))) text.chop(1);
    return text.isEmpty() ? QStringList() : text.split(QLatin1Char('\n'));
}
