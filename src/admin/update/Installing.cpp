#include "admin/update/Installing.h"

#include "admin/definitions/NameCheck.h"
#include "admin/update/ScriptGuard.h"
#include "catalog/Definition.h"
#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "dialogs/BackgroundWait.h"
#include "session/Markers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "session/WholeFile.h"

#include <QApplication>
#include <QStringDecoder>

#include <unistd.h>

#include <list>

namespace {

constexpr Phrase notWritten{u"فایل \u2066%1\u2069 نوشته نشد: %2", u"%1 could not be written: %2",
                            u"تعذرت كتابة الملف \u2066%1\u2069: %2"},
    inLine{u"سطر %1: %2", u"Line %1: %2", u"السطر %1: %2"},
    unevenTransactions{
        u"تراکنش‌هایی که دستورها آغاز می‌کنند با آنچه پایان می‌دهند برابر نیست.",
        u"The script doesn't end as many transactions as it begins.",
        u"عدد المعاملات التي تبدأها الأوامر لا يساوي ما تنهيه."};
const QString oldEnding = QStringLiteral(".old");

// Name of the last definition that an update has brought since the program started; "": none. runUpdateScript() raises
// its design version.
QString lastImported;
bool startsAgain = false;

[[noreturn]] void failToWrite(const QFileDevice& file) {
    throw std::runtime_error(notWritten.text().arg(file.fileName(), file.errorString()).toStdString());
}

// Writes a file under a temporary name, until commit() renames it.
void stage(WholeFile& file, const QByteArray& content) {
    QDir().mkpath(QFileInfo(file.fileName()).path());
    if (!file.open(QIODevice::WriteOnly) || file.write(content) != content.size() || !file.flush()) failToWrite(file);
}

bool holds(const QString& path, const QByteArray& content) {
    QFile file(path);
    return file.size() == content.size() && file.open(QIODevice::ReadOnly) && file.readAll() == content;
}

void keepOld(const QString& path) {
    QFile::remove(path + oldEnding);
    if (QFile file(path); file.exists() && !file.copy(path + oldEnding)) failToWrite(file);
}

void putBack(const QString& path) {
    QFile::remove(path);
    QFile::rename(path + oldEnding, path);
}

// Text of a script file: Unicode if it has a byte order mark, else UTF-8, else the Persian code page.
QString scriptText(const QByteArray& bytes) {
    QStringDecoder unicode(QStringConverter::encodingForData(bytes).value_or(QStringConverter::Utf8));
    const QString text = unicode(bytes);
    return unicode.hasError() ? QString(QStringDecoder("windows-1256")(bytes)) : text;
}

// Runs a script as one transaction. It gets a connection of its own, since it may change the database (USE).
void runWhole(const QString& script) {
    const auto connection = DmLocal().server().connect(DmLocal().connection().catalog());
    const auto openTransactions = [&] { return connection->select("Select @@TRANCOUNT").text(0, 0); };
    sqlserver::Transaction whole(*connection);
    const QString before = openTransactions(), guarded = withTransactionHeld(script, before.toInt());
    waitForWork([&] { connection->run(guarded); });
    if (openTransactions() != before) throw std::runtime_error(unevenTransactions.text().toStdString());
    whole.commit();
}

}  // namespace

QString keepDownload(const QString& name, const QByteArray& content) {
    WholeFile file(mappedPath("MyDesign\\" + name));
    stage(file, content);
    if (!file.commit()) failToWrite(file);
    return file.fileName();
}

// Whoever made the package, its `needed` scripts are stored by the starter's rule: an unchanged script of the starter
// is renewed, and the shop's own stay.
QStringList installPackage(const QString& file, PackageOf whom, const QStringList& staying) {
    const Package package = readPackage(file);
    const QStringList names =
        importPackage(package, {.mayReplace = [&](const QString& name) { return !staying.contains(name); }});
    if (!names.isEmpty()) lastImported = names.last();
    // The forms are stored by now, so a check that breaks off is a finding, and no failure of the import.
    QStringList findings;
    try {
        findings += otherScriptsHere(package, whom);
        findings += nameProblems(names);
    } catch (const std::exception& error) {
        findings += QString::fromUtf8(error.what());
    }
    return findings;
}

void runUpdateScript(const QByteArray& script) {
    try {
        runWhole(scriptText(script));
    } catch (const sqlserver::Error& error) {
        if (error.line() == 0) throw;
        throw std::runtime_error(inLine.text().arg(QString::number(error.line()), error.message()).toStdString());
    }
    if (const int last = lastImported.isEmpty() ? 0 : definitionId(lastImported))
        UpdateDetail(last, ChangedBy::Package);
    if (DmHesab().isOpen()) DmLocal().RefreshOption();
}

QString placeOfProgramFile(const QString& name) {
    const QString running = QCoreApplication::applicationFilePath();
    return name == QFileInfo(running).fileName() ? running : mappedPath(name);
}

bool swapProgramFiles(const QMap<QString, QByteArray>& files) {
    std::list<WholeFile> staged;
    for (auto file = files.begin(); file != files.end(); ++file) {
        const QString place = placeOfProgramFile(file.key());
        if (!holds(place, file.value())) stage(staged.emplace_back(place), file.value());
    }
    for (const WholeFile& file : staged) keepOld(file.fileName());
    for (auto file = staged.begin(); file != staged.end(); ++file) {
        if (file->commit()) continue;
        for (auto swapped = staged.begin(); swapped != file; ++swapped) putBack(swapped->fileName());
        failToWrite(*file);
    }
    return !staged.empty();
}

void closeAndStartAgain() {
    services().definitions->run("Close", {}, {}, {});
    startsAgain = std::ranges::none_of(QApplication::topLevelWidgets(), [](const QWidget* window) {
        return window->isVisible() && window->windowType() == Qt::Window;
    });
}

bool isToStartAgain() {
    return startsAgain;
}

void startAgain(const QString& program) {
    const QByteArray path = QFile::encodeName(program), data = QFile::encodeName(dataRoot());
    execl(path.constData(), path.constData(), "--data", data.constData(), nullptr);
}
