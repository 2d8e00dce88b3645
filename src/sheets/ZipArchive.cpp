/*
 * Writes and reads zip archives through libzip and turns failures into storage errors that name
 * the file and the reason. A written archive collects sources through addSource(), and nothing
 * reaches the disk before finish() has them all read and stored. Everything that looks inside an
 * entry goes through readParts(), so memory holds one part at a time unless read() gathers them.
 * Entry names pass placeBelow() before extractAll() turns them into paths. After finish() the
 * handle is null, so the object is good for nothing but path() and destruction.
 */
#include "sheets/ZipArchive.h"

#include "session/Texts.h"
#include "session/UserPath.h"
#include "session/WholeFile.h"
#include "sqlserver/Error.h"

#include <zip.h>

#include <QDir>
#include <QDirIterator>

namespace {

constexpr int fastest = 1;  // the databases shrink nearly as well as with the slow levels
constexpr Phrase unreadable{u"فایل «\u2066%1\u2069» قابل خواندن نیست: %2", u"The file \"%1\" can't be read: %2",
                            u"تعذرت قراءة الملف «\u2066%1\u2069»: %2"};
constexpr Phrase unwritable{u"فایل «\u2066%1\u2069» ذخیره نشد: %2", u"The file \"%1\" can't be written: %2",
                            u"تعذر حفظ الملف «\u2066%1\u2069»: %2"};
constexpr Phrase entryTooLarge{u"بیش از اندازه بزرگ است", u"it is too large", u"حجمه أكبر من المسموح"};

[[noreturn]] void failEntry(const Phrase& text, const QString& file, const QString& reason) {
    // Both values go into one arg() call: in two calls, a file name that holds "%2" would swallow
    // the reason.
    throw sqlserver::Error(sqlserver::ErrorKind::Storage, text.text().arg(file, reason));
}

QString reasonOf(zip* archive) {
    return QString::fromUtf8(zip_strerror(archive));
}

// The path of an entry below the folder; "" when it would lead out of it.
QString placeBelow(const QString& folder, QString entry) {
    // Backslashes become slashes before cleaning, so that ".." is found with either separator:
    // "a\..\..\x" turns into "../x" and is refused, while "a/../b.txt" turns into "b.txt" and
    // stays below the folder.
    entry = QDir::cleanPath(entry.replace(u'\\', u'/'));
    const bool namesDrive = entry.mid(1, 2) == u":/" || entry.mid(1) == u":";
    const bool leaves = entry.startsWith(u'/') || entry == u".." || entry.startsWith(u"../") || namesDrive;
    return leaves ? QString() : folder + u'/' + entry;
}

}  // namespace

ZipArchive::ZipArchive(const QString& file, Purpose purpose) : m_file(file) {
    // zip_open() leaves no archive to ask when it fails, so the reason has to be made from the
    // code.
    int code = 0;
    m_zip = zip_open(QFile::encodeName(file), purpose == Read ? ZIP_RDONLY : ZIP_CREATE | ZIP_TRUNCATE, &code);
    if (m_zip) return;
    zip_error_t error;
    zip_error_init_with_code(&error, code);
    const QString reason = QString::fromUtf8(zip_error_strerror(&error));
    zip_error_fini(&error);
    failEntry(purpose == Read ? unreadable : unwritable, file, reason);
}

ZipArchive::~ZipArchive() {
    // Discarding drops what was added without writing it. That is also the way out when finish()
    // has failed, since the handle then stays open.
    if (m_zip) zip_discard(m_zip);
}

void ZipArchive::setPassword(const QString& password) {
    m_password = password.toUtf8();
}

void ZipArchive::add(const QString& file, const QString& entry) {
    // The length -1 means up to the end of the file. libzip reads the file in finish(), so it must
    // still be there then.
    addSource(zip_source_file(m_zip, QFile::encodeName(file), 0, -1), entry);
}

void ZipArchive::addContent(const QByteArray& content, const QString& entry) {
    addSource(zip_source_buffer(m_zip, content.constData(), zip_uint64_t(content.size()), 0), entry);
}

void ZipArchive::addSource(zip_source* source, const QString& entry) {
    const zip_int64_t index = source ? zip_file_add(m_zip, entry.toUtf8(), source, ZIP_FL_ENC_UTF_8) : -1;
    if (index < 0) {
        // libzip owns a source only once zip_file_add() has succeeded; until then it must be freed
        // here, and afterwards it must not be.
        zip_source_free(source);
        failEntry(unwritable, m_file, reasonOf(m_zip));
    }
    zip_set_file_compression(m_zip, zip_uint64_t(index), ZIP_CM_DEFLATE, fastest);
    // Encryption is set entry by entry with the password of this moment, so entries added before
    // setPassword() would stay open to all.
    if (!m_password.isEmpty() && zip_file_set_encryption(m_zip, zip_uint64_t(index), ZIP_EM_AES_256, m_password) != 0) {
        failEntry(unwritable, m_file, reasonOf(m_zip));
    }
}

QStringList ZipArchive::addFolder(const QString& folder, const std::optional<QSet<QString>>& only) {
    const QDir base(folder);
    QStringList unreadable;
    if (!QFileInfo(folder).isReadable()) unreadable += folder;
    QDirIterator files(folder, QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot, QDirIterator::Subdirectories);
    while (files.hasNext()) {
        const QString file = files.next();
        const QFileInfo facts = files.fileInfo();
        // Canonical paths have links resolved, so `only` must hold them in that form too.
        if (only && !only->contains(facts.canonicalFilePath())) continue;
        if (!facts.isReadable())
            unreadable += file;
        else if (facts.isFile())
            add(file, base.relativeFilePath(file));
    }
    return unreadable;
}

void ZipArchive::finish() {
    if (zip_close(m_zip) != 0) failEntry(unwritable, m_file, reasonOf(m_zip));
    m_zip = nullptr;
}

QStringList ZipArchive::entries() const {
    QStringList names;
    for (zip_int64_t index = 0; index < zip_get_num_entries(m_zip, 0); ++index) {
        names += QString::fromUtf8(zip_get_name(m_zip, zip_uint64_t(index), 0));
    }
    return names;
}

bool ZipArchive::isLocked() const {
    for (zip_int64_t index = 0; index < zip_get_num_entries(m_zip, 0); ++index) {
        zip_stat_t entry;
        if (zip_stat_index(m_zip, zip_uint64_t(index), 0, &entry) != 0) continue;
        // Entries without encryption say nothing about the password. The first encrypted one
        // decides for the whole archive, and without any the answer is false.
        if (!(entry.valid & ZIP_STAT_ENCRYPTION_METHOD) || entry.encryption_method == ZIP_EM_NONE) continue;
        zip_file_t* file =
            m_password.isEmpty() ? nullptr : zip_fopen_index_encrypted(m_zip, zip_uint64_t(index), 0, m_password);
        if (!file) return true;
        zip_fclose(file);
        return false;
    }
    return false;
}

void ZipArchive::readParts(const QString& entry, const std::function<void(const char*, qint64)>& take) const {
    const QByteArray name = entry.toUtf8();
    zip_file_t* file =
        m_password.isEmpty() ? zip_fopen(m_zip, name, 0) : zip_fopen_encrypted(m_zip, name, 0, m_password);
    if (!file) failEntry(unreadable, m_file, reasonOf(m_zip));
    // `take` may throw, as read() does for a large entry, and the entry must be closed then too.
    const auto closing = qScopeGuard([file] { zip_fclose(file); });
    QByteArray part(1 << 18, Qt::Uninitialized);
    zip_int64_t size;
    while ((size = zip_fread(file, part.data(), zip_uint64_t(part.size()))) > 0) take(part.constData(), size);
    if (size < 0) failEntry(unreadable, m_file, QString::fromUtf8(zip_file_strerror(file)));
}

QByteArray ZipArchive::read(const QString& entry, qint64 largest) const {
    QByteArray content;
    readParts(entry, [&](const char* part, qint64 size) {
        content.append(part, size);
        // The test follows the append, so a limit of 1000 lets exactly 1000 bytes pass, and the
        // content can exceed it by at most one part of 262144 bytes before this throws. A negative
        // limit means none.
        if (largest >= 0 && content.size() > largest) failEntry(unreadable, m_file, entryTooLarge);
    });
    return content;
}

void ZipArchive::extract(const QString& entry, const QString& path) const {
    WholeFile file(path);  // appears under its name only when it is complete
    if (!file.open(QIODevice::WriteOnly)) failEntry(unwritable, path, file.errorString());
    readParts(entry, [&](const char* part, qint64 size) { file.write(part, size); });
    if (!file.commit()) failEntry(unwritable, path, file.errorString());
}

void ZipArchive::checkNames() const {
    for (const QString& name : entries()) {
        if (placeBelow(QStringLiteral("."), name).isEmpty()) failEntry(unreadable, m_file, name);
    }
}

void ZipArchive::check() const {
    checkNames();
    // The content is thrown away, but reading to the end makes libzip compare the checksum, so
    // damage shows here.
    for (const QString& name : entries()) readParts(name, [](const char*, qint64) {});
}

bool ZipArchive::isCopy(const QString& path, const QString& entry) const {
    QFile file(path);
    bool isSame = file.open(QIODevice::ReadOnly);
    readParts(entry, [&](const char* part, qint64 size) {
        // After the first difference the rest is still read, but no longer compared. A file that
        // is too short gives fewer bytes and so differs.
        isSame = isSame && file.read(size) == QByteArray::fromRawData(part, size);
    });
    // The file must end with the entry: "abcd" begins like an entry "abc" but isn't its copy.
    return isSame && file.atEnd();
}

QStringList ZipArchive::extractAll(const QString& folder) const {
    checkNames();  // first, so that a bad archive leaves nothing behind
    QStringList kept;
    const QStringList names = entries();
    for (const QString& name : names) {
        const QString place = placeBelow(folder, name);
        const QFileInfo present(place);
        QDir().mkpath(name.endsWith(u'/') ? place : present.path());
        // A file with the same content is left untouched, so extracting twice makes no further
        // copies.
        if (name.endsWith(u'/') || (present.isFile() && isCopy(place, name))) continue;
        // The copy has to come before extract(), which replaces the file under this name.
        if (present.isFile()) kept += copyAside(place);
        extract(name, place);
    }
    return kept;
}

QString copyAside(const QString& file) {
    const QFileInfo info(file);
    // The ending is split off at the last dot and put back after the free name: "a.tar.gz" gives
    // "a.tar" and ".gz".
    const QString ending = info.suffix().isEmpty() ? QString() : u'.' + info.suffix(),
                  copy = freeFileName(info.path(), info.completeBaseName(), ending);
    if (QFile source(file); !source.copy(copy)) failEntry(unwritable, copy, source.errorString());
    return copy;
}
