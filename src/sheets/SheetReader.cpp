/*
 * Reads a sheet in a second process of the same program and turns that process's output back into
 * rows. readSheet starts it with the file, sheet number, language and merging as arguments; there
 * runAsSheetReader recognizes them, limits the process and lets answer write to standard output.
 * The parent collects the bytes, judges how the process ended, and only then parses them in
 * readAnswer. An exit code of 0 means a complete answer, which may itself be an error message.
 */
#include "sheets/SheetReader.h"

#include "session/Services.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "sheets/ForeignSheet.h"
#include "sheets/SheetCells.h"
#include "sqlserver/Error.h"

#include <QCoreApplication>
#include <QDataStream>
#include <QFile>
#include <QProcess>

#include <sys/resource.h>

#include <csignal>
#include <exception>

namespace {

constexpr char readerArgument[] = "--read-sheet";
constexpr rlim_t mostMemory = rlim_t(3) << 30, mostSeconds = 120;  // ten million cells need half of it
constexpr qint64 longestAnswer = qint64(2) << 30;
constexpr int tooLargeResult = 3, patienceMs = 2000;  // time until the user is told that reading goes on
bool knowsReader = false;

constexpr Phrase fileTooLarge{
    u"این فایل بزرگ‌تر از آن است که خوانده شود. آن را به چند فایل تقسیم کنید",
    u"The file is too large to be read. Divide it into several files", u"الملف أكبر من أن يُقرأ. قسّمه إلى عدة ملفات"},
    noReader{u"فایل خوانده نشد؛ رایانه حافظهٔ آزاد ندارد. چند برنامه را ببندید و دوباره امتحان کنید",
             u"The file was not read: the computer has no memory left. Close some programs and try again",
             u"لم يُقرأ الملف لأن ذاكرة الحاسوب ممتلئة. أغلق بعض البرامج وحاول مرة أخرى"};

// Soft and hard limit both end at the smallest of the three values, so a stricter limit that was
// set before stays in force.
void limit(__rlimit_resource_t resource, rlim_t most) {
    rlimit now{};
    getrlimit(resource, &now);
    now.rlim_cur = now.rlim_max = std::min({most, now.rlim_cur, now.rlim_max});
    setrlimit(resource, &now);
}

void limitThisProcess() {
#ifndef __SANITIZE_ADDRESS__  // the address sanitizer reserves more memory than any limit allows
    limit(RLIMIT_AS, mostMemory);
#endif
    limit(RLIMIT_CPU, mostSeconds);
    // A crash on a damaged file leaves no memory dump behind.
    limit(RLIMIT_CORE, 0);
    std::set_terminate([] { std::_Exit(tooLargeResult); });  // no memory, where that can't be caught
    // When memory runs out, the system ends this reading process before the program that waits for it.
    QFile preferred(QStringLiteral("/proc/self/oom_score_adj"));
    if (preferred.open(QIODevice::WriteOnly)) preferred.write("1000");
}

// An error is a message alone; else each row begins with the number of its cells.
void answer(QDataStream& out, const QString& file, int number, MergedText merged) {
    try {
        // The whole sheet is read before the first write. An error found in the last row can
        // therefore still stand at the start of the answer, where readAnswer looks for it.
        const QList<QStringList> rows = readForeignSheet(file, number, merged);
        out << QString();
        for (const QStringList& cells : rows) {
            out << qint32(cells.size());
            for (const QString& cell : cells) out << cell;
        }
    } catch (const sqlserver::Error& error) {
        out << error.message();
    }
}

QList<QStringList> readAnswer(const QByteArray& answer) {
    QDataStream in(answer);
    QString failure;
    in >> failure;
    if (!failure.isEmpty()) failSheet(failure);
    QList<QStringList> rows;
    while (!in.atEnd()) {
        qint32 count = 0;
        in >> count;
        QStringList& cells = rows.emplaceBack();
        // Ends at the first failed read, so a large count in a cut answer doesn't create that many
        // cells.
        for (; count > 0 && in.status() == QDataStream::Ok; --count) in >> cells.emplaceBack();
    }
    if (in.status() != QDataStream::Ok) failDamagedSheet();
    return rows;
}

}  // namespace

QList<QStringList> readSheet(const QString& file, int number, MergedText merged) {
    // The reader's process would start the whole program instead.
    if (!knowsReader) qFatal("main() doesn't call runAsSheetReader()");
    const QString itself = QStringLiteral("/proc/self/exe");  // right also while an update replaces the program's file
    QProcess reader;
    reader.setStandardErrorFile(QProcess::nullDevice());
    // The order must match runAsSheetReader, which expects six arguments with the program's name.
    // The language goes along so that error messages, which are made in the other process, come in
    // the user's language.
    reader.start(QFile::exists(itself) ? itself : QCoreApplication::applicationFilePath(),
                 {QLatin1String(readerArgument), file, QString::number(number),
                  QString::number(session().CurrentLanguageId), QString::number(int(merged))});
    if (!reader.waitForStarted(-1)) failSheet(noReader);
    QByteArray answer;
    for (std::optional<WaitBoxGuard> waiting;;) {
        // The first waits last two seconds each. When one passes without output while the process
        // still runs, the wait box opens and later waits have no end of their own; a failed one
        // then means that no more output comes.
        if (reader.waitForReadyRead(waiting ? -1 : patienceMs)) {
            answer += reader.readAllStandardOutput();
            // The kill shows up below as SIGKILL, so an answer that is too long is reported as a
            // file that is too large.
            if (answer.size() > longestAnswer) reader.kill();
        } else if (waiting || reader.state() == QProcess::NotRunning) {
            break;
        } else {
            waiting.emplace(1);
        }
    }
    reader.waitForFinished(-1);
    answer += reader.readAllStandardOutput();
    const bool crashed = reader.exitStatus() == QProcess::CrashExit;
    // After a crash exitCode is the number of the signal, else it is what the process returned.
    // Used-up processor time and the system's shortage of memory arrive as signals, a failed
    // allocation as tooLargeResult.
    const bool ranOut =
        crashed ? reader.exitCode() == SIGKILL || reader.exitCode() == SIGXCPU : reader.exitCode() == tooLargeResult;
    if (ranOut) failSheet(fileTooLarge);
    if (crashed || reader.exitCode() != 0) failDamagedSheet();
    return readAnswer(answer);
}

std::optional<int> runAsSheetReader(int argc, char** argv) {
    // Set on an ordinary start too, where nullopt then lets main() go on; readSheet refuses to
    // work without it.
    knowsReader = true;
    if (argc != 6 || qstrcmp(argv[1], readerArgument) != 0) return std::nullopt;
    limitThisProcess();
    session().CurrentLanguageId = QByteArray(argv[4]).toInt();
    QFile output;
    if (!output.open(stdout, QIODevice::WriteOnly)) return 1;
    QDataStream out(&output);
    try {
        answer(out, QFile::decodeName(argv[2]), QByteArray(argv[3]).toInt(), MergedText(QByteArray(argv[5]).toInt()));
    } catch (const std::bad_alloc&) {
        return tooLargeResult;
    }
    // Output that couldn't be written in full must not end with 0, or the parent would parse it as
    // a complete answer.
    return output.flush() && out.status() == QDataStream::Ok ? 0 : 1;
}
