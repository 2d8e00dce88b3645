#include "Office.h"

#include "catalog/DmHesab.h"
#include "forms/frame/FormFrame.h"
#include "support/Widgets.h"

#include <QDir>
#include <QProcess>

#include <ctime>

namespace {

const QString buildFolder = QStringLiteral(SUITE_BUILD_DIR);

// A book is kept until the starter databases are built again.
QString keptBook(int voucherLines) {
    const QString lines = QString::number(voucherLines), folder = buildFolder + "/books/" + lines;
    const QFileInfo made(folder + ".built"), starter(buildFolder + "/data.built");
    if (made.exists() && made.lastModified() > starter.lastModified()) return folder;
    QDir(folder).removeRecursively();
    require(
        QProcess::execute(buildFolder + "/bin/makedata", {"--data", folder, "--book", lines, "--items", "2000"}) == 0,
        "makedata made no book");
    QFile(made.filePath()).open(QIODevice::WriteOnly | QIODevice::Truncate);
    return folder;
}

QString copyOfBook(int voucherLines, const QTemporaryDir& target) {
    const QDir databases(target.filePath("databases"));
    databases.mkpath(".");
    for (const QFileInfo& file : QDir(keptBook(voucherLines)).entryInfoList(QDir::Files))
        require(QFile::copy(file.filePath(), databases.filePath(file.fileName())), "no room for " + file.fileName());
    return target.path();
}

double processorMilliseconds() {
    return double(std::clock()) * 1000 / CLOCKS_PER_SEC;
}

}  // namespace

Office::Office(int voucherLines) : m_copy(buildFolder + "/office-XXXXXX"), m_program(copyOfBook(voucherLines, m_copy)) {
    m_program.openCompany(WholeProgram::owner, "1405/12/29");
}

QString Office::value(const QString& statement) {
    TZyQuery query(&DmHesab().connection());
    require(query.ExecSQL(statement) > 0, "nothing found by " + statement);
    return query.text(0);
}

QString Office::customerWith(int lines) {
    TZyQuery query(&DmHesab().connection());
    query.ExecSQL(
        sql("Select Top 1 SubjectCode,Count(*) From Documents Where SubjectCode Like %s Group By SubjectCode "
            "Having Count(*)<=%n Order By 2 Desc,1",
            "103%", lines));
    const QString customer = query.text(0);
    query.RunSQL(
        sql("Update Documents Set SubjectCode=%s Where DocCode In (Select Top %n DocCode From Documents "
            "Where SubjectCode Between '103002' And '103999' And SubjectCode<>%s)",
            customer, lines - query.text(1).toInt(), customer));
    return customer;
}

void Stopwatch::start() {
    m_start = processorMilliseconds();
}

void Stopwatch::stop() {
    QCoreApplication::processEvents();
    m_best = std::min(m_best, processorMilliseconds() - m_start);
}

void Stopwatch::time(const std::function<void()>& work) {
    start();
    work();
    stop();
}

double compared(const std::string& what, const Stopwatch& time, const Stopwatch& base) {
    std::printf("%s: %.1f ms against %.1f ms\n", what.c_str(), time.milliseconds(), base.milliseconds());
    return time.milliseconds() / base.milliseconds();
}

void require(bool holds, const QString& otherwise) {
    if (!holds) qFatal("%s", qUtf8Printable(otherwise));
}

FormFrame& formIn(QWidget& window) {
    auto* form = dynamic_cast<FormFrame*>(&window);
    if (!form) savePicture(&window, "unexpected");
    require(form, "an unexpected window, see build/pictures/unexpected.png: " + window.windowTitle());
    return *form;
}

void enter(const QString& text) {
    typeText(text);
    typeKey(Qt::Key_Return);
}
