/*
 * Puts the questions of a backup or restore to the user and hands back plain strings. Both
 * password methods share askPassword(), which shows two fields for a new backup and one for an
 * existing file. An empty password is returned both when the user cancels and when nothing was
 * typed, so a caller can't tell the two apart.
 */
#include "admin/backup/BackupPrompts.h"

#include "dialogs/DialogFrame.h"
#include "dialogs/FileChooser.h"
#include "session/Texts.h"
#include "toolkit/look/LookStyle.h"

#include <QFormLayout>
#include <QLabel>
#include <QLineEdit>

namespace {

constexpr Phrase ofBackup{u"رمز عبور فایل پشتیبان", u"Password of the backup", u"كلمة مرور النسخة الاحتياطية"};
constexpr Phrase fileTitle{u"انتخاب فایل پشتیبان", u"Choose the backup", u"اختر النسخة الاحتياطية"};
constexpr Phrase passwordCaption{u"رمز عبور", u"Password", u"كلمة المرور"},
    againCaption{u"تکرار رمز عبور", u"Password again", u"تكرار كلمة المرور"},
    typedOtherwise{u"رمز عبور و تکرار آن یکسان نیست", u"The two passwords differ", u"تكرار كلمة المرور غير مطابق"};

// Asks for a password; `twice` for a new backup, which nobody could open after a typing mistake.
QString askPassword(const QString& title, bool twice) {
    DialogFrame window(QStringLiteral("lock"));
    window.setHeading(title);
    window.setMinimumWidth(320);
    auto* fields = new QFormLayout;
    QList<QLineEdit*> edits;
    for (const Phrase* caption : {&passwordCaption, &againCaption}) {
        // For an existing file the loop stops after one field. first() and last() are then the
        // same edit, and the comparison in mayConfirm holds by itself.
        if (!edits.isEmpty() && !twice) break;
        edits << new QLineEdit;
        edits.last()->setEchoMode(QLineEdit::Password);
        fields->addRow(fieldLabel(*caption), edits.last());
        window.enterWalk << edits.last();
    }
    window.body().addLayout(fields);
    window.addOkAndCancel();
    // Captures by reference, which works because run() returns before `window` and `edits` go out
    // of scope.
    window.mayConfirm = [&] {
        const bool equal = edits.first()->text() == edits.last()->text();
        setRefused(edits.last(), !equal);
        if (!equal) window.refuse(typedOtherwise);
        return equal;
    };
    return window.run(edits.first()) ? edits.first()->text() : QString();
}

}  // namespace

QString BackupPrompts::chooseFile(const QString& title, const QString& folder) {
    const QString shown = title == QLatin1String(".") ? fileTitle.text() : title;  // "." stands for the usual title
    const Phrase backups{u"فایل پشتیبان", u"Backup file", u"ملف النسخة الاحتياطية"};
    // Both spellings are listed, since some platforms heed case when they match file names.
    return chooseExistingFile(shown, folder, backups.text() + QStringLiteral(" (*.Vok *.vok)"));
}

QString BackupPrompts::newPassword() {
    return askPassword(ofBackup, true);
}

QString BackupPrompts::password(const QString& file) {
    return askPassword(file, false);
}
