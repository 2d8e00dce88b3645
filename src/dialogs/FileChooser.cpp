#include "dialogs/FileChooser.h"

#include "dialogs/DialogFrame.h"
#include "session/Services.h"
#include "session/Texts.h"
#include "toolkit/look/LookStyle.h"

#include <QApplication>
#include <QDialogButtonBox>
#include <QDir>
#include <QFileDialog>
#include <QFocusEvent>
#include <QGridLayout>
#include <QListView>
#include <QPushButton>
#include <QSplitter>

namespace {

constexpr std::pair<QFileDialog::DialogLabel, Phrase> fileLabels[] = {
    {QFileDialog::LookIn, {u"پوشه:", u"Folder:", u"المجلد:"}},
    {QFileDialog::FileName, {u"نام فایل:", u"File name:", u"اسم الملف:"}},
    {QFileDialog::FileType, {u"نوع فایل:", u"File type:", u"نوع الملف:"}},
    {QFileDialog::Accept, {u"باز کردن", u"Open", u"فتح"}},
    {QFileDialog::Reject, DialogFrame::cancelCaption},
};

constexpr Phrase replaceFile{u"فایل «\u2066%1\u2069» وجود دارد. آیا جایگزین شود؟",
                             u"The file \"%1\" exists. Do you want to replace it?",
                             u"الملف «\u2066%1\u2069» موجود. هل تريد استبداله؟"},
    noSuchFile{u"فایل «\u2066%1\u2069» پیدا نشد", u"There is no file \"%1\"", u"لا يوجد ملف «\u2066%1\u2069»"};

// Qt would ask and refuse in English. A desktop's own window would let users rename and delete files.
class FileWindow : public QFileDialog {
public:
    FileWindow(const QString& title, const QString& start, const QString& filter)
        : QFileDialog(QApplication::activeWindow(), title, start, filter) {
        setOptions(DontUseNativeDialog | ReadOnly | DontConfirmOverwrite);
    }

    // A new one ends as the window offers: the name of no database or setting does.
    QString chosen() const {
        const QString file = selectedFiles().value(0), ending = u'.' + defaultSuffix();
        const bool isWhole = defaultSuffix().isEmpty() || file.endsWith(ending, Qt::CaseInsensitive);
        return acceptMode() == AcceptOpen || isWhole ? file : file + ending;
    }

protected:
    // Qt leaves the list without a chosen file; the arrows then never reach an only one.
    bool eventFilter(QObject* watched, QEvent* event) override {
        auto* files = qobject_cast<QListView*>(watched);
        if (files && event->type() == QEvent::FocusIn && !files->selectionModel()->hasSelection()) {
            const Qt::FocusReason reason = static_cast<QFocusEvent*>(event)->reason();
            if (reason == Qt::TabFocusReason || reason == Qt::BacktabFocusReason)
                files->setCurrentIndex(files->model()->index(0, 0, files->rootIndex()));
        }
        return QFileDialog::eventFilter(watched, event);
    }

    void accept() override {
        const QFileInfo file(chosen());
        const bool saves = acceptMode() == AcceptSave;
        if (saves && file.isFile() && !confirm(replaceFile.text().arg(file.fileName()), {}, BoxIcon::Warning)) return;
        if (!saves && !file.filePath().isEmpty() && !file.exists())
            return ShowInfoBox(noSuchFile.text().arg(file.fileName()));
        QFileDialog::accept();
    }
};

// In a row below, as in all windows. Qt has them in a column beside the file's name.
void placeButtons(QFileDialog& window) {
    auto* buttons = window.findChild<QDialogButtonBox*>();
    auto* places = qobject_cast<QGridLayout*>(window.layout());
    if (!buttons || !places) return;
    buttons->setOrientation(Qt::Horizontal);
    places->removeWidget(buttons);
    const QString beside[] = {QStringLiteral("fileNameEdit"), QStringLiteral("fileTypeCombo")};
    for (int row = 2; const QString& name : beside) {  // the column of the buttons is theirs now
        auto* field = window.findChild<QWidget*>(name);
        places->removeWidget(field);
        places->addWidget(field, row++, 1, 1, -1);
    }
    places->addWidget(buttons, places->rowCount(), 0, 1, -1, Qt::AlignLeading);
    places->setColumnStretch(1, 1);  // else the buttons widen the column of the labels
    for (QAbstractButton* button : buttons->buttons()) {
        const bool takesFile = buttons->buttonRole(button) == QDialogButtonBox::AcceptRole;
        setKeyName(button, takesFile ? QStringLiteral("Enter") : QStringLiteral("Esc"));
        if (takesFile) setFirstAction(qobject_cast<QPushButton*>(button));
    }
}

// Paths and file names are read from the left. The plain list has no column titles, which Qt has only in English.
void dress(QFileDialog& window) {
    for (const auto& [place, words] : fileLabels) window.setLabelText(place, words);
    placeButtons(window);
    window.setViewMode(QFileDialog::List);
    for (QWidget* part : window.findChildren<QWidget*>())
        if (part->inherits("QComboBox") || part->inherits("QAbstractItemView"))
            part->setLayoutDirection(Qt::LeftToRight);
    if (auto* halves = window.findChild<QSplitter*>()) halves->setSizes({130, 430});  // room for the names of places
    if (auto* files = window.findChild<QListView*>(QStringLiteral("listView"))) files->installEventFilter(&window);
}

// Of a folder that isn't there Qt would make a file's name, or go to where the program was started.
QString folderThere(QString folder) {
    while (!folder.isEmpty() && !QFileInfo::exists(folder)) folder = QFileInfo(folder).path();
    return folder.isEmpty() || folder == u"." ? QDir::homePath() : folder;
}

QStringList chooseFiles(QFileDialog::FileMode mode, const QString& title, const QString& folder,
                        const QString& filter) {
    FileWindow window(title, folderThere(folder), filter);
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
    const QFileInfo file(offered);
    FileWindow window(title, QDir(folderThere(file.path())).filePath(file.fileName()), filter);
    window.setAcceptMode(QFileDialog::AcceptSave);
    window.setDefaultSuffix(file.suffix());
    dress(window);
    window.setLabelText(QFileDialog::Accept, Phrase{u"ذخیره", u"Save", u"حفظ"});
    return window.exec() == QDialog::Accepted ? window.chosen() : QString();
}
