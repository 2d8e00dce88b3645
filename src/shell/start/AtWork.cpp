/*
 * Marks a user as present by a shared flock on a file named after his number, which isAtWork tests
 * by trying for an exclusive one; several processes can share the mark, and the system drops it
 * when the file is closed.
 */
#include "shell/start/AtWork.h"

#include "session/Markers.h"

#include <QDir>
#include <QFile>

#include <sys/file.h>

#include <cerrno>
#include <memory>

namespace {

struct Sign {
    int user = -1;
    std::unique_ptr<QFile> file = {};
};

Sign& ownSign() {
    static Sign sign;
    return sign;
}

std::unique_ptr<QFile> fileOf(int user) {
    const QDir folder(dataRoot() + QStringLiteral("/at-work"));
    folder.mkpath(QStringLiteral("."));
    auto file = std::make_unique<QFile>(folder.filePath(QString::number(user)));
    return file->open(QIODevice::ReadWrite) ? std::move(file) : nullptr;
}

bool lock(const QFile& file, int how) {
    int answer = 0;
    do {
        answer = flock(file.handle(), how);
    } while (answer != 0 && errno == EINTR);
    return answer == 0;
}

}  // namespace

void signIn(int user) {
    ownSign() = {user, fileOf(user)};
    if (ownSign().file) lock(*ownSign().file, LOCK_SH);
}

void signOut() {
    ownSign() = {};
}

bool isAtWork(int user) {
    const Sign& own = ownSign();
    const bool isOwn = own.file && own.user == user;
    // The file is opened a second time below, and flock sets the two handles against each other
    // even within one process: the own lock would look like another program's.
    if (isOwn) lock(*own.file, LOCK_UN);
    const std::unique_ptr<QFile> file = fileOf(user);
    const bool isFree = file && lock(*file, LOCK_EX | LOCK_NB);
    if (isFree) lock(*file, LOCK_UN);
    if (isOwn) lock(*own.file, LOCK_SH);
    // A file that can't be opened or locked counts as a user at work.
    return !isFree;
}
