// What backups and restores ask of the user: the file, a new password, the password of a file.
#pragma once

#include "admin/backup/Backup.h"

class BackupPrompts : public BackupQuestions {
public:
    BackupPrompts() { installBackupQuestions(this); }
    ~BackupPrompts() override { installBackupQuestions(nullptr); }

    QString chooseFile(const QString& title, const QString& folder) override;
    QString newPassword() override;
    QString password(const QString& file) override;
};
