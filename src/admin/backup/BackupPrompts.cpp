#include "admin/backup/BackupPrompts.h"

#include "dialogs/DialogFrame.h"
#include "dialogs/FileChooser.h"
#include "session/Direction.h"
#include "session/Texts.h"
#include "toolkit/look/LookStyle.h"

#include <QApplication>
#include <QDialog>
#include <QFormLayout>
#include <QLineEdit>
#include <QPushButton>

namespace {

constexpr Phrase ofBackup{u"رمز عبور فایل پشتیبان", u"Password of the backup", u"كلمة مرور النسخة الاحتياطية"};
constexpr Phrase fileTitle{u"انتخاب فایل پشتیبان", u"Choose the backup", u"اختر النسخة الاحتياطية"};
constexpr Phrase passwordCaption{u"رمز عبور", u"Password", u"كلمة المرور"},
    againCaption{u"تکرار رمز عبور", u"Password again", u"تكرار كلمة المرور"};

// Asks for a password; `twice` for a new backup, which nobody could open after a typing mistake.
QString askPassword(const QString& title, bool twice) {
    QDialog window(QApplication::activeWindow());
    window.setWindowTitle(title);
    window.setLayoutDirection(sessionDirection());
    QLineEdit first, second;
    QPushButton take(DialogFrame::okCaption);
    setFirstAction(&take);
    QFormLayout fields(&window);
    fields.addRow(passwordCaption, &first);
    if (twice) fields.addRow(againCaption, &second);
    fields.addRow(&take);
    for (QLineEdit* edit : {&first, &second}) edit->setEchoMode(QLineEdit::Password);
    QObject::connect(&take, &QPushButton::clicked, &window, [&] {
        const bool equal = !twice || first.text() == second.text();
        setRefused(&second, !equal);
        if (equal) window.accept();
    });
    first.setFocus();
    return window.exec() == QDialog::Accepted ? first.text() : QString();
}

}  // namespace

QString BackupPrompts::chooseFile(const QString& title, const QString& folder) {
    const QString shown = title == QLatin1String(".") ? fileTitle.text() : title;  // "." stands for the usual title
    const Phrase backups{u"فایل پشتیبان", u"Backup file", u"ملف النسخة الاحتياطية"};
    return chooseExistingFile(shown, folder, backups.text() + QStringLiteral(" (*.Vok *.vok)"));
}

QString BackupPrompts::newPassword() {
    return askPassword(ofBackup, true);
}

QString BackupPrompts::password(const QString& file) {
    return askPassword(file, false);
}
