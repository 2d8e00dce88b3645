// The starter company with one voucher, and a user who answers what backups and restores ask.
#pragma once

#include "admin/backup/Backup.h"
#include "admin/backup/Restore.h"
#include "session/Services.h"
#include "support/OpenCompany.h"

#include <gtest/gtest.h>

// The constructor hooks this object in as the one that answers backup questions, so a test steers
// a backup or restore by filling chosen and passwords beforehand, and reads in begunIn where the
// search for a file began. The destructor puts the silent answers back, because services() would
// otherwise keep pointing at a destroyed object.
class Backups : public testing::Test, protected BackupQuestions {
protected:
    Backups() {
        services().backupQuestions = this;
        backupState() = {};
        session().CurrentDatabaseName = session().ActiveAppPath = "VOKSimple";
        session().MessageTexts[12] = "not valid";
        session().MessageTexts[18] = "done";
        run("Insert Into Documents(SanadYear,SanadNum,SubjectCode,Bedehkar,Bestankar) "
            "Values('1405',1,'11',1250000.5,0)");
        run("Insert Into Documents(SanadYear,SanadNum,SubjectCode,Bedehkar,Bestankar) "
            "Values('1405',1,'21',0,1250000.5)");
    }
    ~Backups() override {
        services().backupQuestions = silentServices().backupQuestions;
        backupState() = {};
    }

    void run(const QString& sql) { companyQuery().RunSQL(sql); }
    // Tells the voucher lines and their debit as one text: "2 1250000.5" as built, "0 0" for an
    // empty table, where Sum alone would give null.
    QString balance(const QString& catalog = "VOKSimple") {
        TZyQuery sums = companyQuery();
        sums.ExecSQL("Select Count(*) as Lines, IsNull(Sum(Bedehkar),0) as Debit From " + catalog + ".dbo.Documents");
        return sums.text(u"Lines") + ' ' + sums.text(u"Debit");
    }
    const MadeBackup& backup(const QString& place = {}) {
        return made = BackupCompanyDatabase(place.isEmpty() ? folder.path() : place);
    }

    QString chooseFile(const QString&, const QString& beginning) override {
        begunIn = beginning;
        return chosen;
    }
    QString newPassword() override { return "سخت 1"; }
    // Each question uses up one password; once the list is empty, the answer is an empty text.
    QString password(const QString&) override { return passwords.isEmpty() ? QString() : passwords.takeFirst(); }

    OpenCompany program;
    QTemporaryDir folder;
    MadeBackup made;  // the last one
    QString chosen, begunIn;
    QStringList passwords;
};
