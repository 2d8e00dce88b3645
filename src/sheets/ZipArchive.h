// A zip file: written whole or not at all, and read entry by entry. Names inside an archive come from outside: they
// never decide where a file goes, except below the folder that extractAll() is given.
#pragma once

#include <QSet>
#include <QStringList>

#include <functional>
#include <optional>

struct zip;
struct zip_source;

class ZipArchive {
public:
    enum Purpose { Read, Write };
    ZipArchive(const QString& file, Purpose purpose);  // errors are those of storage (sqlserver::Error)
    ~ZipArchive();                                     // without finish() a written archive leaves no file
    ZipArchive(const ZipArchive&) = delete;
    ZipArchive& operator=(const ZipArchive&) = delete;

    void setPassword(const QString& password);  // "" for none; before adding or reading

    void add(const QString& file, const QString& entry);
    void addContent(const QByteArray& content, const QString& entry);  // `content` must live until finish()
    // Adds the folder's files under their relative names, or only those whose canonical paths `only` has. Returns the
    // files and folders that this account of the computer can't read: finish() would fail for such a file.
    QStringList addFolder(const QString& folder, const std::optional<QSet<QString>>& only = {});
    void finish();

    QString path() const { return m_file; }
    QStringList entries() const;
    bool isLocked() const;                                             // its files don't open with the password
    QByteArray read(const QString& entry, qint64 largest = -1) const;  // throws when it is larger
    // For entries that memory may not hold: one part after the other.
    void readParts(const QString& entry, const std::function<void(const char* part, qint64 size)>& take) const;
    void extract(const QString& entry, const QString& file) const;
    // Of files there that have an entry's name, but other content, copies are kept. Returns their paths.
    QStringList extractAll(const QString& folder) const;
    void check() const;  // throws where extractAll() would, without writing anything

private:
    void addSource(zip_source* source, const QString& entry);
    void checkNames() const;
    bool isCopy(const QString& file, const QString& entry) const;

    QString m_file;
    QByteArray m_password;
    zip* m_zip;
};

QString copyAside(const QString& file);  // keeps a copy under a free name beside it, and returns its path
