// Questions that backups and restores put to the user: the file, a new password, the password of a file.
#pragma once

#include "session/Services.h"

#include <utility>

class BackupPrompts : public BackupQuestions {
public:
    BackupPrompts() : m_before(std::exchange(services().backupQuestions, this)) {}
    ~BackupPrompts() override { services().backupQuestions = m_before; }

    QString chooseFile(const QString& title, const QString& folder) override;
    QString newPassword() override;
    QString password(const QString& file) override;

private:
    BackupQuestions* m_before;
};
