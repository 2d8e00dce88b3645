// Backups of the open company, while other users go on working. A ".Vok" file is a zip of the database and the attached
// files; with a server in the network, see ServerBackup.h. A supervisor's backup has a second file, see
// catalogBeside().
#pragma once

#include "sqlserver/Error.h"

class ZipArchive;

struct BackupState {
    // Folder whose files a backup takes, if a script has opened the backup window; "": the company's folder.
    QString BackupAttachmentFolder;
    QString BackupPasswordMode;  // "password": the user is asked for a new backup's password
    QString NewDataBaseName;     // the catalog that scripts call "NewDataBase"
};
BackupState& backupState();

struct MadeBackup {
    QString file;  // with a server in the network, what backUpOnServer() returned
    QString password = {};
};
// Backs the open company up. With an empty `folder`, the option "FormBackup" names the folder. Throws if no backup was
// made.
MadeBackup BackupCompanyDatabase(const QString& folder);

enum class BackupTest { Passed, Failed, GivenUp };  // GivenUp: the user has broken the test off
// Tests a backup by restoring it into the scratch database. A server in the network checks the file by itself.
BackupTest TestBackupFile(const MadeBackup& made);

// Folder for backups that was chosen last. Supervisors share one, and all other users another, since a seller's stick
// isn't the owner's. Other users begin with the supervisors' folder.
QString chosenBackupFolder();
void keepBackupFolder(const QString& folder);
// Folder in which a restore begins: that of the latest backup that was made or restored; else the home folder.
QString folderOfLatestBackup();
void keepRestoreFolder(const QString& folder);

void copyToDisk(const QString& from, const QString& to);  // the file gets its name only when it is complete

// Template for the name of a temporary folder for copies of the books. Deletes such folders that are a day old, as a
// killed program leaves them.
QString workFolder();

// Thrown when the user doesn't type the password of a backup. showFailure() doesn't report it.
struct PasswordGivenUp : sqlserver::Error {
    PasswordGivenUp() : Error(sqlserver::ErrorKind::Raised, QString()) {}
};

// Asks for the backup's password until it fits, and returns it; "": the backup has none, or already got it by
// setPassword(). Throws PasswordGivenUp.
QString unlock(ZipArchive& backup, const QString& file);
// Unpacks the books and returns their file. Somebody may have prepared the database in the backup, so it isn't opened
// as it is, but written anew.
QString extractBooks(const ZipArchive& backup, const QString& folder);
QString nameOfBooks(const ZipArchive& backup);  // name of the packed database file, as "database-day-time-company"
QString originOf(const ZipArchive& backup);     // name of the database that was backed up; "" if unknown
void restoreScratchDatabase(const QString& books);
// Deletes the scratch database if another account of the computer has made it and this account can't use it.
void freeScratchDatabase();
void showFailure(const QString& text, const sqlserver::Error& reason);

inline const QString ScratchDatabase = QStringLiteral("VOKTmp");
inline const QString AttachmentsEntry = QStringLiteral("Image0957.zip");
