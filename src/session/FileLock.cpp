#include "session/FileLock.h"

#include <QFile>

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

FileLock::FileLock(const QString& path, Others others) : m_path(QFile::encodeName(path)) {
    if (path.isEmpty()) return;
    const int how = others == Others::KeepIt ? LOCK_EX | LOCK_NB : LOCK_EX;
    do {
        leave();
        m_file = open(m_path.constData(), O_RDWR | O_CREAT | O_CLOEXEC, S_IRUSR | S_IWUSR);
        m_isHeld = m_file >= 0 && flock(m_file, how) == 0;
    } while (m_isHeld && !isNamed());
}

FileLock::~FileLock() {
    if (m_isHeld && !m_isKept && m_file >= 0) unlink(m_path.constData());
    leave();
}

// False: the former holder of the lock has just removed its file, and this program has opened a nameless one.
bool FileLock::isNamed() const {
    struct stat opened, named;
    return fstat(m_file, &opened) == 0 && stat(m_path.constData(), &named) == 0 && opened.st_ino == named.st_ino;
}

void FileLock::leave() {
    if (m_file >= 0) close(m_file);
    m_file = -1;
}
