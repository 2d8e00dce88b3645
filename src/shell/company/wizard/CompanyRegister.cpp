#include "shell/company/wizard/CompanyRegister.h"

#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "catalog/OwnQueries.h"
#include "session/FileLock.h"
#include "session/Markers.h"
#include "session/Texts.h"
#include "toolkit/values/Texts.h"

#include <QDir>
#include <QRegularExpression>
#include <QScopeGuard>

namespace {

constexpr int longestCode = 15;
constexpr Phrase badFolder{u"«%1» نمی‌تواند نام یک پوشه باشد.",
                           u"\"%1\" can't be the name of a folder.", u"«%1» لا يصلح اسما لمجلد."},
    folderTaken{u"پوشهٔ \u2066%1\u2069 از قبل وجود دارد.", u"The folder %1 exists already.",
                u"المجلد \u2066%1\u2069 موجود من قبل."},
    folderFailed{u"پوشهٔ \u2066%1\u2069 را نمی‌توان تغییر داد.",
                 u"The folder %1 can't be changed.", u"تعذر تغيير المجلد \u2066%1\u2069."};

void require(bool holds, const Phrase& reason, const QString& name) {
    if (!holds) throw sqlserver::Error(sqlserver::ErrorKind::Storage, reason.text().arg(name));
}

bool isFolderName(const QString& name) {
    static const QRegularExpression plain(QStringLiteral("\\A[\\p{L}\\p{N}_][\\p{L}\\p{N}_ -]*\\z"));
    return plain.match(name).hasMatch();
}

QString allFolders() {
    return dataRoot() + "/Data/";
}

QString folderOf(const QString& shortName) {
    require(isFolderName(shortName), badFolder, shortName);
    return allFolders() + shortName;
}

// Folder and row can't change at once. Meanwhile a file tells which folder is on its way: "NEW.OLD.moving", without OLD
// for a new one. No folder's name has a dot.
const QString moving = QStringLiteral(".moving");

void putBack(const QString& after, const QString& before) {
    if (before.isEmpty())
        QDir().rmdir(allFolders() + after);  // rmdir() removes only an empty folder
    else
        QDir().rename(allFolders() + after, allFolders() + before);
}

QString storedField(int id, const QString& field) {
    return mainQuery().ExecSQLScaler(sql("Select %i From Company Where ComID=%n", field, id), field).trimmed();
}

}  // namespace

QList<RegisteredCompany> registeredBelow(int parent) {
    TZyQuery rows = mainQuery();
    QList<RegisteredCompany> found;
    for (rows.ExecSQL(sql("Select * From Company Where ParentCode=%n Order By ComID", parent)); !rows.atEnd();
         rows.next())
        found += {rows.integer(u"ComID"), rows.text(u"ComName"), rows.text(u"ComAddress"), rows.boolean(u"ComActive")};
    return found;
}

// Refuses a folder that exists already: it belongs to something else, and would be deleted with the company.
int saveCompany(const RegisteredCompany& company) {
    const QString folder = folderOf(company.shortName), before = storedField(company.id, "ComAddress");
    const bool moves = before != company.shortName;
    require(!moves || !QFileInfo::exists(folder), folderTaken, folder);
    const QString old = isFolderName(before) && QFileInfo(folderOf(before)).isDir() ? before : QString();
    require(QDir().mkpath(allFolders()), folderFailed, folder);
    const FileLock move(moves ? allFolders() + company.shortName + u'.' + old + moving : QString());
    require(move.isHeld(), folderFailed, folder);
    auto undo = qScopeGuard([&] {
        if (moves) putBack(company.shortName, old);
    });
    sqlserver::Transaction transaction(DmLocal().connection());
    const qint64 newId =
        DmLocal()
            .connection()
            .run(company.id == 0
                     ? sql("Insert Into Company(ComName,ComAddress,ComActive,ParentCode) Values(%u,%u,%n,0)",
                           company.name, company.shortName, int(company.active))
                     : sql("Update Company Set ComName=%u, ComAddress=%u, ComActive=%n Where ComID=%n", company.name,
                           company.shortName, int(company.active), company.id))
            .identity;
    if (moves && !old.isEmpty()) {  // the folder moves with the databases of all years
        require(QDir().rename(folderOf(old), folder), folderFailed, folder);
        DmLocal().connection().run(sql("Update Company Set ComAddress=Replace(ComAddress,%u,%u) Where ParentCode=%n",
                                       folderOf(old) + u'/', folder + u'/', company.id));
    }
    require(QDir().mkpath(folder), folderFailed, folder);
    transaction.commit();
    undo.dismiss();
    return company.id == 0 ? int(newId) : company.id;
}

void finishFolders() {
    for (const QString& file : QDir(allFolders()).entryList({u'*' + moving}, QDir::Files)) {
        const FileLock lock(allFolders() + file);
        const QString after = file.section(u'.', 0, 0), before = file.section(u'.', 1, 1);
        const QStringList registered =
            mainQuery().ExecSQL("Select ComAddress From Company Where ParentCode=0", "ComAddress");
        if (lock.isHeld() && !registered.contains(after)) putBack(after, before);
    }
}

void deleteCompany(int id) {
    if (storedField(id, "ParentCode").toInt() == 0) {
        const QString folder = folderOf(storedField(id, "ComAddress"));
        require(QFileInfo(folder).isSymLink() ? QFile::remove(folder) : QDir(folder).removeRecursively(), folderFailed,
                folder);
    }
    DmLocal().connection().run(sql("Delete From Company Where ComID=%n", id));
}

void addCompanyYear(int company, const QString& year, bool active) {
    require(isFolderName(year), badFolder, year);
    const QString folder = folderOf(storedField(company, "ComAddress")) + u'/' + year;
    require(QDir().mkpath(folder), folderFailed, folder);
    DmLocal().connection().run(sql("Insert Into Company(ComName,ParentCode,ComActive,ComAddress) Values(%u,%n,%n,%u)",
                                   u"سال مالی "_qs + year, company, int(active), folder + u'/'));
}

QList<CodeLevel> codeLevels(const QString& model) {
    TZyQuery rows = companyQuery();
    QList<CodeLevel> levels;
    for (rows.ExecSQL(sql("Select * From Dictionary Where DicModel=%s Order By DicCode", model)); !rows.atEnd();
         rows.next())
        levels += {rows.text(u"DicCode"), rows.text(u"DicName"), rows.text(u"DicValue"), rows.text(u"DicValue2")};
    return levels;
}

bool saveCodeLevels(const QString& model, const QList<CodeLevel>& levels) {
    int length = 0;
    for (const CodeLevel& level : levels) length += level.length.toInt();
    if (length > longestCode) return false;
    TZyQuery query = companyQuery();
    sqlserver::Transaction transaction(DmHesab().connection());
    for (const CodeLevel& level : levels) {
        if (!level.code.isEmpty()) {
            query.RunSQL(sql("Update Dictionary Set DicValue2='0', DicName=%u Where DicModel=%s And DicCode=%s",
                             level.name, model, level.code));
        } else if (level.length.toInt() > 0) {
            const int code =
                query.ExecSQLScaler("Select Max(DicCode) As Highest From Dictionary", "Highest").toInt() + 1;
            query.RunSQL(
                sql("Insert Into Dictionary(DicCode,DicParent,DicType,DicState,DicModel,DicName,DicValue,DicValue2) "
                    "Values(%n,0,0,0,%s,%u,%s,%s)",
                    code, model, level.name, level.length, QString::number(level.groups.toInt())));
        }
    }
    transaction.commit();
    return true;
}
