/*
 * Keeps the list of catalogs in a table of "main" and attaches their files to the engine's
 * connection when a statement needs them. schemaOf is the path of ordinary statements: it looks
 * among the attached catalogs, then in the list, and attaches what is missing, while the least
 * recently used ones make room. Operations that change the list refuse to run in a transaction,
 * let go of the catalog first where it may be attached, and leave work on whole files to
 * CatalogFile. open has to come first, since it makes the table that refresh reads.
 */
#include "sqlserver/catalogs/Catalogs.h"

#include "sqlserver/catalogs/CatalogFile.h"
#include "sqlserver/engine/SqliteError.h"
#include "sqlserver/engine/Statistics.h"

#include <sqlite3.h>

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QScopeGuard>

#include <cstdio>

namespace sqlserver {
namespace {

// A transaction can detach no catalog, but may need further ones: so it begins with some places free.
constexpr int attachedAtOnce = 10, atBeginOfTransaction = 7;
constexpr int refreshMilliseconds = 100;  // how long a change of another program may stay unnoticed

[[noreturn]] void failExists(const QString& name) {
    throw Error(ErrorKind::Constraint, QStringLiteral("The database '%1' exists already").arg(name));
}

// Both hashes use this form, so "Sales" and "SALES" find the same entry.
QString key(const QString& name) {
    return name.toCaseFolded();
}

// A catalog's name becomes part of a file's name, and SQLite's name for the catalog.
void checkName(const QString& name) {
    static const QStringList taken{QStringLiteral("master"), QStringLiteral("main"), QStringLiteral("temp"),
                                   QStringLiteral("tempdb")};
    // standardPath puts the name into a path, so a separator would lead to another folder. The
    // names in the list above belong to SQLite or are answered by schemaOf itself.
    const bool usable = !name.trimmed().isEmpty() && !name.startsWith(u'.') && !name.contains(u'/') &&
                        !name.contains(u'\\') && !name.contains(QChar(0)) && !taken.contains(name.toLower());
    if (!usable) throw Error(ErrorKind::Name, QStringLiteral("'%1' can't be the name of a database").arg(name));
}

void writeLogFile(const QString& path) {
    QFile log(CatalogFile::logPath(path));
    // An existing log file stays as it is, and failing to write one is no error.
    if (log.exists() || !log.open(QIODevice::WriteOnly)) return;
    log.write("Changes of the running server lie in the file that ends in -wal until it closes.\n");
}

// SQLite obeys a trigger whose kind is spelled "TRIGGER", but neither lists nor drops it: somebody hid it there.
void requireSound(const QString& backup, const Settings& settings) {
    // A backup that doesn't exist fails here already, since the file isn't created. The check
    // stops at its first finding and answers "ok" if there is none.
    CatalogFile file(backup, settings);
    if (file.value("PRAGMA quick_check(1)") != u"ok" ||
        file.value("SELECT count(*) FROM sqlite_master WHERE type NOT IN ('table', 'index', 'view', 'trigger')") !=
            u"0")
        throw Error(ErrorKind::Storage, QStringLiteral("The backup '%1' is damaged").arg(backup));
}

}  // namespace

Catalogs::Catalogs(Engine& engine, const QString& dataFolder, const Settings& settings)
    : m_engine(engine), m_folder(dataFolder), m_settings(settings) {}

void Catalogs::open() {
    const auto isNew = [this] { return !m_engine.table(QStringLiteral("master"), u"server_catalogs"); };
    if (!isNew()) return refresh(true);
    m_engine.begin();
    if (isNew()) {  // no other program was quicker
        // AUTOINCREMENT keeps the id of a deleted row from being given out again. refresh relies
        // on that to notice that a name now stands for another catalog.
        m_engine.execute(
            QStringLiteral("CREATE TABLE main.server_catalogs(id INTEGER PRIMARY KEY AUTOINCREMENT, "
                           "name TEXT COLLATE server UNIQUE, file TEXT, online INTEGER DEFAULT 1)"));
        // "Sales_data.mdf" loses these nine characters and is listed as "Sales". The file of
        // master is left out, because it is "main" itself and holds this list. The rows are part
        // of the transaction that makes the table, so no program sees the table half filled.
        const QString ending = QStringLiteral("_data.mdf");
        for (const QFileInfo& file : m_folder.entryInfoList({u'*' + ending}, QDir::Files, QDir::Name)) {
            const QString name = file.fileName().chopped(ending.size());
            if (name != u"master") insert(name, file.filePath());
        }
    }
    m_engine.commit();
    refresh(true);
}

QString Catalogs::schemaOf(const QString& name) {
    const QString wanted = key(name);
    if (wanted == u"master") return QStringLiteral("main");
    if (wanted == u"tempdb" || wanted == u"temp") return QStringLiteral("temp");
    refresh(false);
    const auto attached = m_attached.find(wanted);
    if (attached != m_attached.end()) {
        // The counter grows with each use, and keepLatest lets go of the smallest number first.
        attached->lastUse = ++m_uses;
        return attached->name;
    }
    // The list in memory may be a little old, and another program may just have made this catalog,
    // so the table is read again before the name is refused.
    refresh(true);
    // The reference points into m_catalogs, which the next refresh clears. Nothing between here
    // and the return may refresh.
    const Catalog& catalog = require(name);
    if (!catalog.online) throw Error(ErrorKind::Name, QStringLiteral("The database '%1' is offline").arg(catalog.name));
    attach(catalog);
    return catalog.name;
}

QStringList Catalogs::names() {
    refresh(true);
    QStringList names;
    for (const Catalog& catalog : m_catalogs) names.push_back(catalog.name);
    names.sort(Qt::CaseInsensitive);
    // master has no row in the list. It is added after sorting, so it comes first.
    names.prepend(QStringLiteral("master"));
    return names;
}

// Gives null for an unknown name and for master, which has no row. The pointer holds until the
// next refresh, so copy what is needed for longer.
const Catalog* Catalogs::find(const QString& name) {
    refresh(true);
    const auto found = m_catalogs.constFind(key(name));
    return found == m_catalogs.constEnd() ? nullptr : &*found;
}

void Catalogs::create(const QString& name) {
    refuseInTransaction("CREATE DATABASE");
    checkName(name);
    if (find(name)) failExists(name);
    const QString path = standardPath(name);
    refuseOverwriting(path);
    // The connection closes at the end of this statement. The file is complete before a row leads
    // other programs to it.
    CatalogFile(path, m_settings, CatalogFile::Missing::IsCreated).prepareForUse();
    insert(name, path);
}

void Catalogs::drop(const QString& name) {
    refuseInTransaction("DROP DATABASE");
    // The path has to be read before forget deletes the row. forget also detaches the catalog,
    // otherwise this program itself would count as a user of the file and keep it from being
    // deleted.
    const QString path = absolute(require(name).file);
    forget(name);
    CatalogFile::remove(path, m_settings);
}

void Catalogs::add(const QString& name, const QString& file) {
    refuseInTransaction("sp_attach_db");
    checkName(name);
    if (find(name)) failExists(name);
    const QString path = located(file);
    // The file must exist already and stays where it is, but it is changed: it gets WAL mode and
    // the table for sources.
    CatalogFile(path, m_settings).prepareForUse();
    insert(name, path);
}

void Catalogs::forget(const QString& name) {
    refuseInTransaction("sp_detach_db");
    const qint64 id = require(name).id;
    // Only this program lets go here. Others do so in their next refresh outside a transaction,
    // when they miss the id.
    release(name);
    Statement row = m_engine.prepare(QStringLiteral("DELETE FROM main.server_catalogs WHERE id = ?1"));
    row.bind(1, id);
    row.step();
    refresh(true);
}

void Catalogs::setOnline(const QString& name, bool online) {
    refuseInTransaction("ALTER DATABASE");
    const qint64 id = require(name).id;
    // Going online attaches nothing; the next schemaOf does that.
    if (!online) release(name);
    Statement row = m_engine.prepare(QStringLiteral("UPDATE main.server_catalogs SET online = ?2 WHERE id = ?1"));
    row.bind(1, id);
    row.bind(2, online);
    row.step();
    refresh(true);
}

// A renamed catalog gets a new id, so that other programs let go of the old name, too.
void Catalogs::rename(const QString& name, const QString& newName) {
    refuseInTransaction("ALTER DATABASE");
    checkName(newName);
    const Catalog old = require(name);
    release(name);
    m_engine.begin();
    const auto undo = qScopeGuard([this] { m_engine.rollback(); });  // nothing to do after the commit
    // The old row goes first, so that it can't collide with the new one in the unique name. The
    // file keeps its name on disk.
    for (const char* text : {"DELETE FROM main.server_catalogs WHERE id = ?1",
                             "INSERT INTO main.server_catalogs(name, file, online) VALUES(?2, ?3, ?4)"}) {
        Statement row = m_engine.prepare(QLatin1String(text));
        const QVariant values[] = {old.id, newName, old.file, old.online};
        // SQLite counts up to the highest number used: 1 for the DELETE and 4 for the INSERT,
        // which therefore gets ?1 bound too, though it doesn't use it.
        const int count = sqlite3_bind_parameter_count(row.handle());
        for (int i = 0; i < count; ++i) row.bind(i + 1, values[i]);
        row.step();
    }
    m_engine.commit();
    refresh(true);
}

// The file appears under its name only when it is complete, and takes the place of an older one in one step.
void Catalogs::backup(const QString& name, const QString& file) {
    // master has no row to take a path from, so its file is the one with the standard name.
    const QString source =
        key(name) == u"master" ? standardPath(QStringLiteral("master")) : absolute(require(name).file);
    const QString target = located(file);
    if (isCatalogFile(target)) {
        throw Error(ErrorKind::Storage, QStringLiteral("The file '%1' is a database itself").arg(target));
    }
    QDir().mkpath(QFileInfo(target).path());
    const QString unfinished = target + QStringLiteral(".part");
    // What a broken off backup left would otherwise be opened as the database to copy into.
    QFile::remove(unfinished);
    const auto cleanUp = qScopeGuard([&] { QFile::remove(unfinished); });
    {
        CatalogFile from(source, m_settings);
        CatalogFile to(unfinished, m_settings, CatalogFile::Missing::IsCreated);
        to.copyFrom(from);
        // The copy takes over WAL mode from its source. Without it the backup is a single file
        // that can be renamed and carried away alone.
        to.value("PRAGMA journal_mode=DELETE");
    }
    // Unlike QFile::rename, this replaces an existing file. Both connections are closed by now.
    if (std::rename(QFile::encodeName(unfinished), QFile::encodeName(target)) != 0) {
        throw Error(ErrorKind::Storage, QStringLiteral("The file '%1' can't be written").arg(target));
    }
}

void Catalogs::restore(const QString& name, const QString& file, const QHash<QString, QString>& moves) {
    refuseInTransaction("RESTORE");
    // Without a name the backup is only checked, nothing is restored.
    if (name.isEmpty()) return requireSound(located(file), m_settings);
    checkName(name);
    // A copy, because the calls below refresh the list and would leave a pointer dangling.
    const std::optional<Catalog> old = find(name) ? std::optional(*find(name)) : std::nullopt;
    const QString oldPath = old ? absolute(old->file) : standardPath(name);
    QString target = oldPath;
    // Moving Sales to "new.mdf" and Sales_log to "new.ldf" makes "new.mdf" the target. Log files
    // are passed over, and without a move the catalog stays at its old path.
    for (const QString& moved : moves)
        if (!moved.endsWith(u".ldf", Qt::CaseInsensitive)) target = located(moved);
    const bool inPlace = old && target == oldPath;
    if (!inPlace) refuseOverwriting(target);
    // This program's own attachment has to go before the file under it is overwritten.
    if (old) release(name);
    // Copied before the old catalog is dropped: if the copy to a new place fails, the old one is
    // still listed and has its file.
    copyInto(located(file), target);
    // In place the row and its id stay, so other programs keep their attachment and see the new
    // content.
    if (inPlace) return;
    if (old) drop(name);
    insert(name, target);
}

// A file that exists may be in use: other programs see either all of the copy or nothing. A new one gets its name last,
// so that a copy that was broken off is never taken for a database.
void Catalogs::copyInto(const QString& source, const QString& target) {
    // Checked before anything at the target is touched.
    requireSound(source, m_settings);
    const auto copy = [&](const QString& path) {
        CatalogFile from(source, m_settings);
        CatalogFile to(path, m_settings, CatalogFile::Missing::IsCreated);
        to.copyFrom(from);
        // A backup isn't in WAL mode, see backup, and may lack the table for sources.
        to.prepareForUse();
    };
    if (QFile::exists(target)) return copy(target);
    QDir().mkpath(QFileInfo(target).path());
    CatalogFile::removeUnfinished(target);
    const auto cleanUp = qScopeGuard([&] { CatalogFile::removeUnfinished(target); });  // a full disk keeps parts of it
    // Closing the last connection brings the content of the -wal file into the main one, so
    // renaming that one file is enough.
    copy(CatalogFile::unfinished(target));
    if (std::rename(QFile::encodeName(CatalogFile::unfinished(target)), QFile::encodeName(target)) != 0)
        throw Error(ErrorKind::Storage, QStringLiteral("The file '%1' can't be written").arg(target));
}

// A dropped catalog may have left an empty file, see CatalogFile::remove. Every other file holds somebody's data.
void Catalogs::refuseOverwriting(const QString& path) const {
    // A listed file is refused even if it has no tables, since it belongs to a catalog that is
    // merely empty.
    if (!QFile::exists(path) || (!isCatalogFile(path) && CatalogFile(path, m_settings).isEmpty())) return;
    throw Error(ErrorKind::Storage, QStringLiteral("The file '%1' exists already").arg(path));
}

// Paths are compared as text, so the argument has to be absolute and clean, like the results of
// absolute.
bool Catalogs::isCatalogFile(const QString& path) const {
    return path == standardPath(QStringLiteral("master")) ||
           std::any_of(m_catalogs.begin(), m_catalogs.end(),
                       [&](const Catalog& catalog) { return absolute(catalog.file) == path; });
}

void Catalogs::shrink(const QString& name) {
    refuseInTransaction("DBCC SHRINKDATABASE");
    // This also marks the catalog as the latest used, so that keepLatest lets go of others and not
    // of this one.
    const QString schema = quoted(schemaOf(name));
    keepLatest(attachedAtOnce - 1);  // SQLite attaches the copy that it makes
    m_engine.execute(QStringLiteral("VACUUM %1").arg(schema));
    // In WAL mode VACUUM writes its result to the -wal file. The checkpoint carries it into the
    // main file, which shrinks only then, and cuts the -wal file to nothing.
    Statement checkpoint = m_engine.prepare(QStringLiteral("PRAGMA %1.wal_checkpoint(TRUNCATE)").arg(schema));
    checkpoint.step();
}

const Catalog& Catalogs::require(const QString& name) {
    if (const Catalog* catalog = find(name)) return *catalog;
    throw Error(ErrorKind::Name, QStringLiteral("There is no database '%1'").arg(name));
}

void Catalogs::refuseInTransaction(const char* action) const {
    if (m_engine.transactionDepth() == 0) return;
    throw Error(ErrorKind::Unsupported,
                QStringLiteral("%1 isn't possible inside a transaction").arg(QLatin1String(action)));
}

void Catalogs::refresh(bool now) {
    // 40 ms after the last reading the list is taken as it is, after 100 ms it is read again. An
    // invalid timer, as at the start and after insert, means reading at once.
    if (!now && m_sinceRefresh.isValid() && m_sinceRefresh.elapsed() < refreshMilliseconds) return;
    m_catalogs.clear();
    {
        Statement rows = m_engine.prepare(QStringLiteral("SELECT id, name, file, online FROM main.server_catalogs"));
        while (rows.step()) {
            const Catalog catalog{rows.integer(0), rows.text(1), rows.text(2), rows.integer(3) != 0};
            m_catalogs.insert(key(catalog.name), catalog);
        }
    }
    m_sinceRefresh.start();
    // Nothing can be detached in a transaction, so m_attached may name catalogs that have left the
    // list until a later refresh.
    if (m_engine.transactionDepth() > 0) return;
    // keys() is a copy, so release may erase entries during the loop. Comparing the ids catches a
    // catalog that was dropped and made again under the same name: its attachment still leads to
    // the old file.
    for (const QString& name : m_attached.keys()) {
        const auto catalog = m_catalogs.constFind(name);
        if (catalog == m_catalogs.constEnd() || !catalog->online || catalog->id != m_attached[name].id) release(name);
    }
}

void Catalogs::insert(const QString& name, const QString& path) {
    const QString relative = m_folder.relativeFilePath(path);
    Statement row = m_engine.prepare(QStringLiteral("INSERT INTO main.server_catalogs(name, file) VALUES(?1, ?2)"));
    row.bind(1, name);
    // With the folder /data, "/data/Sales_data.mdf" is stored as "Sales_data.mdf". A file outside
    // would begin with ".." and keeps its full path.
    row.bind(2, relative.startsWith(u"..") ? path : relative);
    try {
        row.step();
    } catch (const Error& error) {
        if (error.kind() == ErrorKind::Constraint) failExists(name);  // another program was quicker
        throw;
    }
    writeLogFile(path);
    // The next schemaOf reads the list anew and doesn't miss the row.
    m_sinceRefresh.invalidate();
}

void Catalogs::attach(const Catalog& catalog) {
    const QString file = absolute(catalog.file);
    // ATTACH could make an empty database in place of the missing file and so hide the loss.
    if (!QFile::exists(file)) {
        throw Error(ErrorKind::Storage,
                    QStringLiteral("The file '%1' of the database '%2' is missing").arg(file, catalog.name));
    }
    const bool inTransaction = m_engine.transactionDepth() > 0;
    if (inTransaction && m_attached.size() >= attachedAtOnce)
        throw Error(ErrorKind::Unsupported, QStringLiteral("Too many databases in one transaction"));
    if (!inTransaction) keepLatest(attachedAtOnce - 1);
    Statement attach = m_engine.prepare(QStringLiteral("ATTACH ?1 AS ?2"));
    attach.bind(1, file);
    attach.bind(2, catalog.name);
    try {
        attach.step();
    } catch (const Error& error) {
        throw ofFile(error, file);
    }
    m_attached.insert(key(catalog.name), {catalog.id, catalog.name, ++m_uses});
    const QString schema = quoted(catalog.name);
    // A negative size counts KiB, here 125 MiB. The setting belongs to the attachment and is lost
    // with it, so it is made each time.
    m_engine.execute(QStringLiteral("PRAGMA %1.cache_size=-128000").arg(schema));
    // Deleted rows are still overwritten, but not every page of a table that is emptied: a new year would take twice as
    // long. What is left in those goes when the database is shrunk.
    m_engine.prepare(QStringLiteral("PRAGMA %1.secure_delete=FAST").arg(schema)).step();
    // 64 MiB, above which SQLite cuts the -wal file back once its content has been carried over.
    m_engine.prepare(QStringLiteral("PRAGMA %1.journal_size_limit=67108864").arg(schema)).step();
    // Columns in the primary key of a table WITHOUT ROWID can't be null, so the DELETE finds no
    // row. It is there to take the write lock.
    if (inTransaction) {
        // Belongs to the transaction like those that were open at its start: nobody else may write from here on.
        m_engine.execute(QStringLiteral("DELETE FROM %1.server_sources WHERE kind IS NULL").arg(schema));
    } else if (!m_settings.durable) {
        m_engine.execute(QStringLiteral("PRAGMA %1.synchronous=OFF").arg(schema));
    }
    if (!inTransaction) refreshStatistics(m_engine, catalog.name, m_settings);
}

// Of 10 places 7 may stay taken, so a transaction can attach at least 3 more catalogs. Beyond that
// attach throws, as nothing can be let go until the end.
void Catalogs::makeRoom() {
    keepLatest(atBeginOfTransaction);
}

void Catalogs::keepLatest(int count) {
    while (m_attached.size() > count) release(std::ranges::min_element(m_attached, {}, &Attached::lastUse)->name);
}

// keepLatest passes a name that lies inside m_attached, so it must not be read after the erase. If
// DETACH throws, the entry stays and still agrees with what SQLite has open.
void Catalogs::release(const QString& name) {
    const auto attached = m_attached.constFind(key(name));
    if (attached == m_attached.constEnd()) return;
    m_engine.execute(QStringLiteral("DETACH %1").arg(quoted(attached->name)));
    m_attached.erase(attached);
    m_engine.noteSchemaChange();
}

QString Catalogs::absolute(const QString& file) const {
    // A path that is absolute already stays so, which makes this right for both kinds of paths in
    // the list.
    return QDir::cleanPath(m_folder.absoluteFilePath(file));
}

QString Catalogs::located(const QString& file) const {
    if (m_settings.locate && !file.startsWith(u'/')) return m_settings.locate(file);
    // With the folder /data, "backup\Sales.bak" becomes "/data/backup/Sales.bak".
    return absolute(QString(file).replace(u'\\', u'/'));
}

QString Catalogs::standardPath(const QString& name) const {
    return m_folder.absoluteFilePath(name + QStringLiteral("_data.mdf"));
}

}  // namespace sqlserver
