/*
 * Sets up a company's books for a mark, opens the whole program on them and times work in its
 * windows. An Office asks for the copy that belongs to its number of voucher lines; that copy is
 * filled from a kept book, which is made first when it is missing or older than its sources. Marks
 * then time their work and a bare sum with two Stopwatches, and compared() divides the best laps.
 * The copies last for the whole run, so Offices of one size share what earlier ones saved. Checks
 * that fail end the program instead of giving a figure.
 */
#include "Office.h"
#include "catalog/OwnQueries.h"

#include "admin/update/BooksUpdate.h"
#include "forms/frame/FormFrame.h"
#include "support/Widgets.h"

#include <QDir>
#include <QDirIterator>
#include <QProcess>

#include <unistd.h>

#include <ctime>
#include <map>

namespace {

const QString buildFolder = QStringLiteral(SUITE_BUILD_DIR);

// One file newer than the given time is enough, at any depth below the three folders.
bool hasSourcesChanged(const QDateTime& since) {
    for (const char* folder : {"/data/schema/company", "/data/company", "/tools/makedata"})
        for (QDirIterator files(SUITE_SOURCE_DIR + QString(folder), QDir::Files, QDirIterator::Subdirectories);
             files.hasNext();)
            if (files.nextFileInfo().lastModified() > since) return true;
    return false;
}

// Making the large one takes minutes, so books are kept.
QString keptBook(int voucherLines) {
    const QString lines = QString::number(voucherLines), folder = buildFolder + "/books/" + lines;
    // This empty file stands beside the folder and is written last, after makedata has succeeded.
    // A run that was cut short leaves a folder without it, and the next run starts over. Its time
    // is also what the sources are compared with.
    const QFileInfo made(folder + ".built");
    if (made.exists() && !hasSourcesChanged(made.lastModified())) return folder;
    QFile::remove(made.filePath());
    QDir(folder).removeRecursively();
    require(QProcess::execute(buildFolder + "/bin/makedata",
                              {"--data", folder, "--book", lines, "--items", "2000", "--all-business"}) == 0,
            "makedata made no book");
    QFile(made.filePath()).open(QIODevice::WriteOnly);
    return folder;
}

// One for the whole run, so that what is saved doesn't reach the next.
QString copyOfBook(int voucherLines) {
    static std::map<int, QTemporaryDir> copies;
    // The folder is made only for a size that is asked for the first time. The map is static, so
    // the folders go when the program ends.
    const auto [place, isNew] = copies.try_emplace(voucherLines, buildFolder + "/office-XXXXXX");
    const QTemporaryDir& target = place->second;
    if (!isNew) return target.path();
    const QDir databases(target.filePath("databases"));
    databases.mkpath(".");
    const QDir book(keptBook(voucherLines)), starter(buildFolder + "/data");
    for (const QString& name : book.entryList(QDir::Files)) {
        // Names such as VOKSimple don't match, as their fourth letter isn't an underscore; they
        // come from the kept book.
        const QDir& source = name.startsWith(u"VOK_") ? starter : book;  // with the forms as they are today
        require(QFile::copy(source.filePath(name), databases.filePath(name)), "no room for " + name);
        QFile copy(databases.filePath(name));  // written out now, or the first commits would pay for it
        if (copy.open(QIODevice::ReadOnly)) ::fsync(copy.handle());
    }
    return target.path();
}

double processorMilliseconds() {
    return double(std::clock()) * 1000 / CLOCKS_PER_SEC;
}

}  // namespace

// The copy is ready before the body runs, and the books are updated before the company opens, so
// neither counts in the opening time.
Office::Office(int voucherLines, Stopwatch* opening) : m_program(copyOfBook(voucherLines)) {
    updateBooks(QStringLiteral("VOKSimple"));  // once after each build, not at every start
    Stopwatch unwatched;
    (opening ? *opening : unwatched).time([this] { m_program.openCompany(WholeProgram::owner, "1405/12/29"); });
}

QString Office::value(const QString& statement) {
    TZyQuery query = companyQuery();
    require(query.ExecSQL(statement) > 0, "nothing found by " + statement);
    return query.text(0);
}

// Takes the customer who has the most lines without exceeding the number asked for, the lowest
// code first among equals, and fills him up with lines of others. With 500 asked for and 420
// found, 80 lines change hands. Account 103001 gives none, as the range starts at 103002.
QString Office::customerWith(int lines) {
    TZyQuery query = companyQuery();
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
    m_clock.start();
    m_start = processorMilliseconds();
}

void Stopwatch::stop() {
    // Painting is still waiting in the event queue when the work returns; handled here, it counts
    // in the lap.
    QCoreApplication::processEvents();
    const double lap = processorMilliseconds() - m_start;
    // Zero stands for no lap yet.
    if (m_first == 0) m_first = lap;
    m_best = std::min(m_best, lap);
    m_bestByTheClock = std::min(m_bestByTheClock, double(m_clock.nsecsElapsed()) / 1e6);
}

void Stopwatch::time(const std::function<void()>& work) {
    start();
    work();
    stop();
}

void timeBareSum(Stopwatch& bare) {
    bare.time([] {
        companyQuery().ExecSQL("Select SubjectCode,Sum(Bedehkar),Sum(Bestankar) From Documents Group By SubjectCode");
    });
}

// Both watches need a lap: one without any still holds its starting value of 1e9, which would make
// the ratio meaningless.
double compared(const std::string& what, const Stopwatch& time, const Stopwatch& base) {
    std::printf("%s: %.1f ms against %.1f ms; the first %.1f ms, by the clock %.1f ms\n", what.c_str(),
                time.milliseconds(), base.milliseconds(), time.first(), time.byTheClock());
    return time.milliseconds() / base.milliseconds();
}

void require(bool holds, const QString& otherwise) {
    if (!holds) qFatal("%s", qUtf8Printable(otherwise));
}

FormFrame& formIn(QWidget& window) {
    auto* form = dynamic_cast<FormFrame*>(&window);
    // The picture has to be saved first, because require() doesn't return when the cast has
    // failed.
    if (!form) savePicture(&window, "unexpected");
    require(form, "an unexpected window, see build/pictures/unexpected.png: " + window.windowTitle());
    return *form;
}

void enter(const QString& text) {
    typeText(text);
    typeKey(Qt::Key_Return);
}
