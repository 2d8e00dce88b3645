#include "dialogs/FileChooser.h"

#include "session/Texts.h"

#include <QApplication>
#include <QDir>
#include <QFileDialog>

namespace {

constexpr std::pair<QFileDialog::DialogLabel, Phrase> fileLabels[] = {
    {QFileDialog::LookIn, {u"پوشه:", u"Folder:", u"المجلد:"}},
    {QFileDialog::FileName, {u"نام فایل:", u"File name:", u"اسم الملف:"}},
    {QFileDialog::FileType, {u"نوع فایل:", u"File type:", u"نوع الملف:"}},
    {QFileDialog::Accept, {u"باز کردن", u"Open", u"فتح"}},
    {QFileDialog::Reject, {u"انصراف", u"Cancel", u"إلغاء"}},
};

// Paths and file names are read from the left. The plain list has no column titles, which Qt has only in English.
void dress(QFileDialog& window) {
    for (const auto& [place, words] : fileLabels) window.setLabelText(place, words);
    window.setViewMode(QFileDialog::List);
    for (QWidget* part : window.findChildren<QWidget*>())
        if (part->inherits("QComboBox") || part->inherits("QAbstractItemView"))
            part->setLayoutDirection(Qt::LeftToRight);
}

QStringList chooseFiles(QFileDialog::FileMode mode, const QString& title, const QString& folder,
                        const QString& filter) {
    QString start = folder;  // one that isn't there would be offered as the file's name
    while (!start.isEmpty() && !QFileInfo::exists(start)) start = QFileInfo(start).path();
    if (start.isEmpty() || start == u".") start = QDir::homePath();  // not where the program was started
    QFileDialog window(QApplication::activeWindow(), title, start, filter);
    window.setFileMode(mode);
    dress(window);
    return window.exec() == QDialog::Accepted ? window.selectedFiles() : QStringList();
}

}  // namespace

QString chooseExistingFile(const QString& title, const QString& folder, const QString& filter) {
    return chooseFiles(QFileDialog::ExistingFile, title, folder, filter).value(0);
}

QStringList chooseExistingFiles(const QString& title, const QString& folder, const QString& filter) {
    return chooseFiles(QFileDialog::ExistingFiles, title, folder, filter);
}

QString chooseNewFile(const QString& title, const QString& offered, const QString& filter) {
    QFileDialog window(QApplication::activeWindow(), title, offered, filter);
    window.setAcceptMode(QFileDialog::AcceptSave);
    window.setDefaultSuffix(QFileInfo(offered).suffix());
    dress(window);
    window.setLabelText(QFileDialog::Accept, Phrase{u"ذخیره", u"Save", u"حفظ"});
    return window.exec() == QDialog::Accepted ? window.selectedFiles().value(0) : QString();
}
