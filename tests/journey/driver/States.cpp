/*
 * Runs one test of this same executable as a child process and copies its folder each time the
 * child announces a write. The two talk through the child's pipes: the child prints a line, the
 * parent takes the files and sends a newline to let it go on, until the line "done". Marks boils
 * each copy down to a number, so that a state is shown once only. The last three functions belong
 * to the child and need the environment that eachState() sets up.
 */
#include "States.h"

#include <gtest/gtest.h>
#include <sqlite3.h>

#include <QCoreApplication>
#include <QDirIterator>
#include <QProcess>
#include <QRegularExpression>
#include <QtEndian>

#include <dlfcn.h>
#include <set>

// Weak, so that the program also links without a sanitizer; the address is then null.
extern "C" [[gnu::weak]] void __sanitizer_set_death_callback(void (*callback)());

namespace {

constexpr char folderVariable[] = "SUITE_VICTIM_FOLDER";

QByteArray partOf(const Files& files, const QString& name) {
    const auto part = files.find(name);
    return part == files.end() ? QByteArray() : part->second;
}

// Without what follows the last commit. After a header of 32 bytes each page has one of 24, whose second number isn't 0
// in the last page of a commit.
QByteArray committed(const QByteArray& wal) {
    // With pages of 4096 bytes a frame takes 4120, so frames begin at 32, 4152 and 8272. If the
    // second is the last to end a commit, 8272 bytes are kept. Without any commit even the header
    // goes, and a half-written last frame is never counted.
    qsizetype end = 0;
    if (wal.size() < 32) return {};
    const qsizetype frame = 24 + qFromBigEndian<qint32>(wal.constData() + 8);
    for (qsizetype next = 32; next + frame <= wal.size(); next += frame)
        if (qFromBigEndian<qint32>(wal.constData() + next + 4) != 0) end = next + frame;
    return wal.left(end);
}

// The database as the next start finds it: committed changes are in it, others are gone.
QByteArray recovered(const Files& parts, const QString& scratch) {
    // The scratch folder is emptied first, so no part of an earlier database can mix in.
    // "database" sorts before its "-journal" and "-wal", so begin() is the main file.
    write(parts, scratch);
    const QString file = scratch + '/' + parts.begin()->first;
    sqlite3* opened = nullptr;
    sqlite3_open_v2(file.toUtf8(), &opened, SQLITE_OPEN_READWRITE, nullptr);
    // The first access rolls back a journal left behind, and the checkpoint brings the log into
    // the main file, which alone is read afterwards.
    sqlite3_exec(opened, "PRAGMA wal_checkpoint(TRUNCATE)", nullptr, nullptr, nullptr);
    sqlite3_close(opened);
    return partOf(filesIn(scratch), parts.begin()->first);
}

// Equal for files that are the same to the next start.
class Marks {
public:
    explicit Marks(const QString& scratch) : m_scratch(scratch) {}

    size_t of(const Files& files) {
        static const QRegularExpression ofMaker("\\.part|/Books-|/NewCo-");  // only the file's maker reads such a file
        size_t mark = 0;
        for (const auto& [name, content] : files) {
            // A log or journal beside its database is already part of that database's mark. One
            // without a database counts by itself.
            if (files.contains(QString(name).remove(journal)) && name.contains(journal)) continue;
            // For a maker's file only being there and being empty matter: its growth makes no new
            // state, its first byte does.
            const size_t own = name.contains(ofMaker) ? content.isEmpty() : ofDatabase(files, name);
            mark = qHashMulti(mark, name, own);
        }
        return mark;
    }

private:
    size_t ofDatabase(const Files& files, const QString& name) {
        Files parts;
        size_t raw = 0;
        for (const char* ending : {"", "-journal", "-wal"}) {
            QByteArray part = partOf(files, name + ending);
            // Changes without a commit are cut off before hashing, so they leave the mark as it
            // was.
            if (ending == QLatin1String("-wal")) part = committed(part);
            if (!part.isEmpty()) parts["database" + QString(ending)] = part;
            raw = qHashMulti(raw, part);
        }
        // A database with nothing beside it needs no recovery; its own bytes are hashed.
        if (parts.size() < 2) return qHash(partOf(files, name));
        // Recovery writes files and opens the database, so each combination of parts goes through
        // it once and the result is kept.
        const auto [known, isNew] = m_recovered.try_emplace(raw);
        if (isNew) known->second = qHash(recovered(parts, m_scratch));
        return known->second;
    }

    const QRegularExpression journal{"-(wal|journal)$"};
    QString m_scratch;
    std::map<size_t, size_t> m_recovered;  // by all parts of a database
};

}  // namespace

// Shared memory files are left out because SQLite builds them again from the log. Files that can't
// be opened are passed over.
Files filesIn(const QString& folder) {
    Files files;
    for (QDirIterator each(folder, QDir::Files | QDir::Hidden, QDirIterator::Subdirectories); each.hasNext();) {
        QFile file(each.next());
        if (file.fileName().endsWith("-shm") || !file.open(QFile::ReadOnly)) continue;
        files[QDir(folder).relativeFilePath(file.fileName())] = file.readAll();
    }
    return files;
}

// Deletes the whole folder first, so it must be one that holds nothing else of value. A file that
// can't be written in full throws.
void write(const Files& files, const QString& folder) {
    QDir(folder).removeRecursively();
    for (const auto& [name, content] : files) {
        QFile file(folder + '/' + name);
        QDir().mkpath(QFileInfo(file).path());
        if (!file.open(QFile::WriteOnly) || file.write(content) != content.size())
            throw std::runtime_error(file.errorString().toStdString());
    }
}

int eachState(const char* test, const QString& folder, const std::function<void(int call, const Files&)>& look) {
    QProcess victim;
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    Dl_info sanitizer{};  // its library must be loaded first, where there is one
    // Without a sanitizer no library is found, and the list to preload begins with an empty entry.
    dladdr(reinterpret_cast<void*>(__sanitizer_set_death_callback), &sanitizer);
    environment.insert("LD_PRELOAD", QString(sanitizer.dli_fname) + ":" SUITE_BUILD_DIR "/test-libraries/EachWrite.so");
    environment.insert("TMPDIR", QFileInfo(folder).path());  // files that the victim leaves behind go with this folder
    environment.insert(folderVariable, folder);
    victim.setProcessEnvironment(environment);
    victim.setProcessChannelMode(QProcess::MergedChannels);
    victim.start(QCoreApplication::applicationFilePath(),
                 {"--gtest_filter=" + QString(test), "--gtest_also_run_disabled_tests"});
    std::set<size_t> known;
    Marks marks(folder + "-scratch");
    QByteArray said;
    // Lines already received are used up before waiting, since they bring no new signal. Two
    // minutes of silence or an early end of the child leave the loop, and what it said becomes the
    // error.
    for (int calls = 0; victim.canReadLine() || victim.waitForReadyRead(120'000);) {
        if (!victim.canReadLine()) continue;
        const QByteArray line = victim.readLine();
        const bool isDone = line == "done\n";
        if (!isDone && line != "about to write\n") {
            said += line;
            continue;
        }
        // The end counts too: after three announced writes, "done" is call 4 and 4 is returned.
        ++calls;
        const Files files = filesIn(folder);
        // The files are read before the newline goes out, while the child stands still. The end is
        // shown even if its state is known.
        if (known.insert(marks.of(files)).second || isDone) look(calls, files);
        if (isDone) {
            victim.waitForFinished();
            return calls;
        }
        victim.write("\n");
    }
    throw std::runtime_error(said.toStdString());
}

Workplace whereVictimWorks() {
    // The child stands still while the parent copies and compares files, hence the long patience.
    return {.folder = qEnvironmentVariable(folderVariable), .patience = std::chrono::minutes(10)};
}

void watchWrites() {
    // The function comes from the preloaded library, so this works only in a child started by
    // eachState().
    reinterpret_cast<void (*)()>(dlsym(RTLD_DEFAULT, "watchEachWrite"))();
}

void endWatch() {
    // The leading newline gives "done" a line of its own after unfinished output. _Exit() flushes
    // nothing and runs no destructors, so the flush is needed and no further write follows.
    std::puts("\ndone");
    std::fflush(stdout);
    std::_Exit(0);
}
