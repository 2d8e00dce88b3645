// Backups of the open company: one ".Vok" file, a zip of a copy of the database and, when asked for, of the attached
// files. Users go on working meanwhile. A backup counts only after it was restored beside the books and read.
#pragma once

#include <QString>

class ZipArchive;
namespace sqlserver {
class Error;
}

struct BackupState {
    QString BackupAttachmentFolder;  // folder of attached files, for the next backup alone
    QString BackupPasswordMode;      // "password": the user is asked for a password
    QString NewDataBaseName;         // the catalog that scripts call "NewDataBase"
    QString backupDir, backupFName;  // folder and file of the last backup
    QString password;                // password of the last backup, kept until the backup is tested
};
BackupState& backupState();

// Backs the open company up. An empty folder means that of the option "FormBackup". Result "Err": no backup was made.
void BackupCompanyDatabase(const QString& folder, QString& result);
// Restores the last backup into the scratch database, where scripts can reach it. The user may break the test off.
enum class BackupTest { Passed, Failed, GivenUp };
BackupTest TestBackupFile();

// The folder for backups. Supervisors share a folder, and all other users share another, since a seller's stick isn't
// the owner's. Until one of these other users has chosen a folder, all use the supervisors'.
QString chosenBackupFolder();
void keepBackupFolder(const QString& folder);

void copyToDisk(const QString& from, const QString& to);  // the copy gets its name once it is safely on the disk

// Template of a temporary folder for copies of the books. Folders that an ended program has left are deleted after a
// day.
QString workFolder();

// Steps that restores share. Each throws an error of storage when the file is no backup or stays locked.
QString unlock(ZipArchive& backup, const QString& file);  // returns the typed password
// Extracts the books and writes them anew into a file of this program, since anybody may have made the file in a
// backup. Nothing else may open that file.
QString extractBooks(const ZipArchive& backup, const QString& folder);
QString nameOfBooks(const ZipArchive& backup);  // "database-day-time-company" if this program made the backup
QString originOf(const ZipArchive& backup);     // name of the database that was backed up; "" if unknown
void restoreScratchDatabase(const QString& books);
// Deletes a scratch database that another account of the computer has left and closed to this account.
void freeScratchDatabase();
void showFailure(const QString& text, const sqlserver::Error& reason);

inline const QString ScratchDatabase = QStringLiteral("VOKTmp");
inline const QString AttachmentsEntry = QStringLiteral("Image0957.zip");
