// Backups of the open company: one ".Vok" file, a zip of a copy of the database and, when asked for, of the attached
// files. Nobody has to stop working for it. A backup counts once its copy has been restored beside the books and read.
#pragma once

#include <QString>

class ZipArchive;
namespace sqlserver {
class Error;
}

struct BackupState {
    QString BackupAttachmentFolder;  // for the next backup alone
    QString BackupPasswordMode;      // "password" asks for one
    QString NewDataBaseName;         // the catalog that scripts call "NewDataBase"
    QString backupDir, backupFName;  // where the last backup lies
    QString password;                // of the last backup, until it was tested
};
BackupState& backupState();

// An empty folder is that of the option "FormBackup". Result "Err": there is no backup.
void BackupCompanyDatabase(const QString& folder, QString& result);
// Restores the last backup into the scratch database, where scripts can reach it. The user may give the test up.
enum class BackupTest { Passed, Failed, GivenUp };
BackupTest TestBackupFile();

// The folder for backups. Supervisors share one, and so do all others, since a seller's stick isn't the owner's. Until
// somebody else has chosen a folder, all use the supervisors'.
QString chosenBackupFolder();
void keepBackupFolder(const QString& folder);

void copyToDisk(const QString& from, const QString& to);  // the copy gets its name once it is safely on the disk

// Template of a temporary folder for copies of the books. Folders that an ended program has left are deleted after a
// day.
QString workFolder();

// Steps that restores share. Each throws an error of storage when the file is no backup or stays locked.
QString unlock(ZipArchive& backup, const QString& file);  // the typed password
// The books, written anew: the file in a backup may be made by anybody, and nothing but this may open it.
QString extractBooks(const ZipArchive& backup, const QString& folder);
QString nameOfBooks(const ZipArchive& backup);  // "database-day-time-company", unless somebody else made it
QString originOf(const ZipArchive& backup);     // the name of the database that was backed up; "" where it isn't told
void restoreScratchDatabase(const QString& books);
void freeScratchDatabase();  // from an account of the computer that shares the folder and has closed it to this one
void showFailure(const QString& text, const sqlserver::Error& reason);

inline const QString ScratchDatabase = QStringLiteral("VOKTmp");
inline const QString AttachmentsEntry = QStringLiteral("Image0957.zip");
