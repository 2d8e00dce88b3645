/*
 * Gets a picture from a chosen file, from the clipboard or a drop, from a scanner or from a
 * camera, and returns the path of a file. Scanner and camera share one way: a command-line tool
 * writes the picture into a fresh file while DeviceWindow keeps a modal loop running until the
 * tool ends or the user cancels. The search for a scanner runs in the background instead and
 * reports through a callback.
 */
#include "dialogs/pictures/ImageSources.h"

#include "catalog/OwnQueries.h"
#include "dialogs/DialogFrame.h"
#include "dialogs/FileChooser.h"
#include "dialogs/pictures/Attachments.h"
#include "session/Session.h"
#include "session/UserPath.h"

#include <QBoxLayout>
#include <QCoreApplication>
#include <QDir>
#include <QLabel>
#include <QMimeData>
#include <QProcess>
#include <QStandardPaths>

namespace {

constexpr Phrase chooseFile{u"انتخاب فایل", u"Choose a file", u"اختيار ملف"},
    scanning{u"در حال اسکن ...", u"Scanning ...", u"جار المسح ..."},
    photographing{u"در حال گرفتن عکس ...", u"Taking the picture ...", u"جار التقاط الصورة ..."},
    noPicture{u"تصویری دریافت نشد.", u"No picture was received.", u"لم تصل أي صورة."};

QString tool(const char* name) {
    return QStandardPaths::findExecutable(QLatin1String(name));
}

[[noreturn]] void failWith(const QString& reason) {
    throw std::runtime_error((noPicture.text() + u'\n' + reason).toStdString());
}

// On show while a device works, so that one that hangs can be given up.
class DeviceWindow : public DialogFrame {
public:
    explicit DeviceWindow(const QString& heading) : DialogFrame(QStringLiteral("image")) {
        setHeading(heading);
        setMinimumWidth(340);
        addButton(Phrase{u"انصراف", u"Cancel", u"إلغاء"}, QStringLiteral("Esc"), [this] { reject(); });
    }

    // The tool writes the picture to its output.
    QString take(const QString& program, const QStringList& arguments, const QString& file) {
        QProcess process;
        // Only the picture goes to the file; the error output stays with the process and supplies
        // the reason if the tool fails.
        process.setStandardOutputFile(file);
        connect(&process, &QProcess::finished, this, &QDialog::accept);
        process.start(program, arguments);
        // This has to come before exec(): a tool that can't start never sends finished(), and the
        // window would wait until cancelled. A tool that isn't installed ends here too, since its
        // path is empty.
        if (!process.waitForStarted()) failWith(process.errorString());
        // Accepted comes from finished(), whatever the exit code; anything else means that the
        // user gave up.
        if (exec() != Accepted) {
            process.terminate();  // lets the scanner park its head
            // A tool that hasn't ended after this second is killed when the QProcess is destroyed.
            process.waitForFinished(1000);
            return {};
        }
        // The exit code isn't enough: a tool may end normally and still leave no readable picture.
        if (process.exitCode() != 0 || QImage(file).isNull())
            failWith(QString::fromLocal8Bit(process.readAllStandardError()).trimmed());
        return file;
    }
};

QString chosenCamera() {
    const QString stored =
        mainQuery().ExecSQLScaler(QStringLiteral("Select Source From Webcam"), QStringLiteral("Source"));
    const QStringList devices = cameras();
    // The stored camera counts only while it is plugged in. With "/dev/video2" stored and just
    // video0 and video1 present, "/dev/video0" is taken; without any camera the result is empty.
    return devices.contains(stored.trimmed()) ? stored.trimmed() : devices.value(0);
}

}  // namespace

QString takeFromFile(const QString& patterns) {
    const QString start = session().PictureFolder.isEmpty() ? QDir::homePath() : userPath(session().PictureFolder);
    return chooseExistingFile(chooseFile, start, patterns);
}

QString takeFromData(const QMimeData* data, const QString& folder) {
    if (!data) return {};
    const QUrl first = data->urls().value(0);
    // A local file goes first and is returned where it lies, without a copy. An empty list gives
    // an empty URL, which isn't local, so bare picture data and links to the web go on to the
    // picture below.
    if (first.isLocalFile()) return first.toLocalFile();
    const auto picture = data->imageData().value<QImage>();
    if (picture.isNull()) return {};
    const QString file = freeFileName(folder, QStringLiteral("pasted"), QStringLiteral(".png"));
    if (!savePicture(picture, file)) failWith(file);
    return file;
}

QString takeFromScanner(const QString& folder) {
    // Without a file name scanimage writes to its standard output, which take() sends to the file.
    return DeviceWindow(scanning).take(tool("scanimage"),
                                       {QStringLiteral("--format=jpeg"), QStringLiteral("--resolution=200")},
                                       freeFileName(folder, QStringLiteral("scan"), QStringLiteral(".jpg")));
}

// The first frames of a camera are dark: both tools are told to let some pass.
QString takeFromCamera(const QString& folder) {
    const bool simple = !tool("fswebcam").isEmpty();
    // Both lines end in "-", which sends the picture to standard output. -S 15 drops fifteen
    // frames; -ss 1, placed behind the input, drops the first second.
    const QString line = simple ? QStringLiteral("-q --no-banner -S 15 -r 1280x720 -d %1 -")
                                : QStringLiteral("-loglevel error -f v4l2 -i %1 -ss 1 -frames:v 1 -f mjpeg -");
    return DeviceWindow(photographing)
        .take(tool(simple ? "fswebcam" : "ffmpeg"), line.arg(chosenCamera()).split(u' '),
              freeFileName(folder, QStringLiteral("photo"), QStringLiteral(".jpg")));
}

QStringList cameras() {
    // Device nodes are neither plain files nor folders: without QDir::System they would not be
    // listed.
    QStringList devices = QDir(QStringLiteral("/dev")).entryList({QStringLiteral("video*")}, QDir::System);
    for (QString& device : devices) device.prepend(QLatin1String("/dev/"));
    return devices;
}

bool hasCamera() {
    return !cameras().isEmpty() && !(tool("fswebcam").isEmpty() && tool("ffmpeg").isEmpty());
}

void whenScannerFound(QObject* receiver, std::function<void()> found) {
    const QString program = tool("scanimage");
    if (program.isEmpty()) return;
    auto* search = new QProcess(QCoreApplication::instance());  // may outlast the window that asked
    // The receiver is the context of this connection: if it is destroyed during the search, the
    // callback isn't called. The cleanup below hangs on the process itself and still takes place.
    QObject::connect(search, &QProcess::finished, receiver, [search, tell = std::move(found)] {
        if (!search->readAllStandardOutput().trimmed().isEmpty()) tell();
    });
    QObject::connect(search, &QProcess::finished, search, &QObject::deleteLater);
    // One device is printed per line, so empty output means that no scanner was found, and then
    // nobody is told.
    search->start(program, {QStringLiteral("--formatted-device-list=%d%n")});
}
