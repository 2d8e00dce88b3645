/*
 * Copies files into the attachment folder under new names, finds them again from a stored path,
 * and reads, writes or opens them. keepAttachment() returns the path for a cell; attachmentFile()
 * later turns such a path into a file for loadPicture() or openAttachment(). Copying and opening
 * throw when they fail, while a picture that can't be read comes back null.
 */
#include "dialogs/pictures/Attachments.h"

#include "catalog/Options.h"
#include "session/Markers.h"
#include "session/Texts.h"
#include "session/UserPath.h"
#include "session/WholeFile.h"
#include "sqlserver/Connection.h"

#include <QDateTime>
#include <QDesktopServices>
#include <QDir>
#include <QImageReader>
#include <QMimeDatabase>
#include <QProcess>
#include <QRegularExpression>
#include <QUrl>

namespace {

constexpr int pdfPatience = 5000;  // milliseconds

constexpr Phrase notCopied{u"فایل در پوشه پیوست‌ها ذخیره نشد: \u2066%1\u2069",
                           u"The file was not saved with the attachments: %1",
                           u"لم يحفظ الملف في مجلد المرفقات: \u2066%1\u2069"},
    notOpened{u"این فایل باز نمی‌شود: \u2066%1\u2069", u"This file can't be opened: %1",
              u"تعذر فتح الملف: \u2066%1\u2069"};

[[noreturn]] void fail(const Phrase& what, const QString& detail) {
    throw std::runtime_error(what.text().arg(detail).toStdString());
}

// Only letters and digits: "^" joins paths in a cell, and "/" would lead out of the folder.
QString plain(QString name) {
    static const QRegularExpression others(QStringLiteral("[^\\p{L}\\p{N}]"));
    return name.remove(others);
}

bool isProgram(const QString& file) {
    // inherits() is true for the type itself and for types derived from it, so the list needs just
    // the base types.
    const QMimeType type = QMimeDatabase().mimeTypeForFile(file);
    for (const char* name : {"application/x-executable", "application/x-desktop", "application/x-sharedlib",
                             "application/x-ms-dos-executable", "application/x-java-archive"})
        if (type.inherits(QLatin1String(name))) return true;
    return false;
}

QImage firstPage(const QString& file) {
    QProcess renderer;
    // Without a name for the output, pdftoppm writes the page to its standard output, the longer
    // side scaled to 1600 pixels. The path is absolute so that a file name beginning with a dash
    // isn't taken for an option.
    renderer.start(QStringLiteral("pdftoppm"), {QStringLiteral("-singlefile"), QStringLiteral("-scale-to"),
                                                QStringLiteral("1600"), QFileInfo(file).absoluteFilePath()});
    // The caller is blocked meanwhile. A missing tool or one that runs out of time gives a null
    // image, and the destructor of QProcess ends a tool still at work.
    return renderer.waitForFinished(pdfPatience) ? QImage::fromData(renderer.readAllStandardOutput()) : QImage();
}

QString folderNamed(const QString& option) {
    return option.isEmpty() ? mappedPath(QStringLiteral("Attachments")) : userPath(option);
}

}  // namespace

QString attachmentFolder() {
    return folderNamed(optionText(u"FormVideo"));
}

QString attachmentFolderOf(sqlserver::Connection& books) {
    // A missing row counts like an empty option: both lead to the default folder.
    const sqlserver::ResultSet option = books.select("Select DicValue From Dictionary Where DicName='FormVideo'");
    return folderNamed(option.rowCount() == 0 ? QString() : option.text(0, 0).trimmed());
}

QString attachmentFile(const QString& stored, const QString& folder) {
    if (stored.trimmed().isEmpty()) return {};
    const QString file = userPath(stored);
    if (QFileInfo::exists(file)) return file;
    // Only the file name is kept: a path ending in old/a.jpg is looked for as a.jpg in the folder
    // given. isFile() matters for a path without a file name, which would otherwise match the
    // folder itself. If nothing is found, the first path is returned, so that a message can name
    // it.
    const QString moved = QDir(folder).filePath(QFileInfo(file).fileName());
    return QFileInfo(moved).isFile() ? moved : file;
}

QString keepAttachment(const QString& file, const QString& name) {
    const QString folder = attachmentFolder(), ending = plain(QFileInfo(file).suffix().toLower());
    if (!QDir().mkpath(folder)) fail(notCopied, folder);
    const QString stamp = QDateTime::currentDateTime().toString(QStringLiteral("-yyyyMMdd-hhmmss-zzz"));
    // Name "A/12" and file photo.JPG give "A12", the stamp and ".jpg". A file without an ending
    // gets no dot.
    const QString copy = freeFileName(folder, plain(name) + stamp, ending.isEmpty() ? ending : u'.' + ending);
    QFile source(file);
    if (!source.copy(copy)) fail(notCopied, copy + u'\n' + source.errorString());
    // QFile::copy() takes over the permissions of the source, so a read-only or executable
    // original would pass them on.
    QFile::setPermissions(copy, QFile::ReadOwner | QFile::WriteOwner | QFile::ReadGroup | QFile::ReadOther);
    return copy;
}

bool isPdf(const QString& file) {
    return file.endsWith(QLatin1String(".pdf"), Qt::CaseInsensitive);
}

bool isPicture(const QString& file) {
    // PDF is ruled out first, since an image plugin of Qt may read it too. Otherwise the content
    // decides, not the ending.
    return !isPdf(file) && !QImageReader::imageFormat(file).isEmpty();
}

bool savePicture(const QImage& picture, const QString& file) {
    WholeFile saved(file);  // QImage::save() calls a picture saved that a full disk has cut
    // The ending names the format, which QImage can't tell from a device. commit() is reached only
    // once the picture has been written.
    return saved.open(QIODevice::WriteOnly) && picture.save(&saved, QFileInfo(file).suffix().toLatin1()) &&
           saved.commit();
}

QImage loadPicture(const QString& file) {
    if (!QFileInfo(file).isFile()) return {};
    if (isPdf(file)) return firstPage(file);
    QImageReader reader(file);
    reader.setAutoTransform(true);  // photos of a telephone lie on their side
    return reader.read();
}

void openAttachment(const QString& file) {
    // The order counts: a program is refused before the desktop is asked to open it.
    if (!QFileInfo(file).isFile() || isProgram(file) || !QDesktopServices::openUrl(QUrl::fromLocalFile(file)))
        fail(notOpened, file);
}
