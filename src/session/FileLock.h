// One program at a time: held as long as the program lives, whatever ends it. The file goes with the lock, so one that
// is left over tells of a program that was ended.
#pragma once

#include <QString>

class FileLock {
public:
    enum class Others { AreWaitedFor, KeepIt };

    explicit FileLock(const QString& path, Others others = Others::KeepIt);  // an empty path: held, without a file
    ~FileLock();
    FileLock(const FileLock&) = delete;
    FileLock& operator=(const FileLock&) = delete;

    bool isHeld() const { return m_isHeld; }
    void keepFile() { m_isKept = true; }  // the work isn't done

private:
    bool isNamed() const;
    void leave();

    QByteArray m_path;
    int m_file = -1;
    bool m_isHeld = true, m_isKept = false;
};
