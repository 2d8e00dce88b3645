#include "admin/backup/LeftOutFiles.h"

#include "admin/backup/AttachmentsBeside.h"
#include "admin/backup/Backup.h"
#include "admin/backup/ServerBackup.h"
#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "catalog/ListedName.h"
#include "catalog/OwnQueries.h"
#include "dialogs/pictures/Attachments.h"
#include "session/Services.h"
#include "session/Texts.h"
#include "session/UserPath.h"
#include "toolkit/values/Texts.h"

#include <QDir>

#include <functional>

namespace {

constexpr Phrase leftOut{
    u"این پشتیبان تصویر یا فایل‌هایی را که کالاها یا برگه‌ها دارند کم دارد، چون در پوشهٔ پیوست‌ها نیست (%1):\n%2",
    u"This backup lacks pictures or files that items or documents name, since they are not in the folder of attachments "
    u"(%1):\n%2",
    u"تنقص هذه النسخة صور أو ملفات تشير إليها الأصناف أو المستندات لأنها ليست في مجلد المرفقات (%1):\n%2"};
constexpr Phrase absent{
    u"%1 تصویر یا فایل پیوست این دفاتر در این رایانه نیست. «بازگرداندن پیوست‌ها» (تنظیمات، نگهداری) آن‌ها را از پشتیبان برمی‌گرداند.",
    u"Pictures or files that the restored books name are not on this computer (%1). Settings, Maintenance, Restore "
    u"attachments brings them back from a backup.",
    u"صور أو ملفات تشير إليها الدفاتر المستعادة ليست في هذا الحاسوب (%1). تعيدها «استعادة المرفقات» (الإعدادات، الصيانة) من "
    u"نسخة احتياطية."};
constexpr Phrase notOnServer{
    u"سرور فقط حساب‌ها را پشتیبان می‌گیرد. تصویرها و فایل‌های کالاها و برگه‌ها (%1) در آن نیست؛ پوشهٔ آن‌ها را جداگانه کپی کنید: "
    u"\u2066%2\u2069",
    u"The server backs up the books alone. Copy the pictures and files of items and documents (%1) yourself, from their "
    u"folder: %2",
    u"ينسخ الخادم الحسابات فقط. انسخ صور الأصناف والمستندات وملفاتها (%1) بنفسك من مجلدها: \u2066%2\u2069"};

// Column that names a record in messages. A record is named by the first of these columns that its table has: a
// document has its party's name, too.
struct Name {
    const char* column;
    Phrase words;
};
constexpr Name recordNames[] = {{"MaterialName", {u"کالای %1", u"item %1", u"الصنف %1"}},
                                {"FactorNum", {u"برگهٔ %1", u"document %1", u"المستند %1"}},
                                {"SanadNum", {u"سند %1", u"voucher %1", u"القيد %1"}},
                                {"SubjectName", {u"حساب %1", u"account %1", u"الحساب %1"}}};

struct Place {
    QString table, column;
};

// Columns of the books in which forms show pictures and files, also forms of the shop's own. Views are left out, since
// they only repeat the tables.
std::vector<Place> placesOfFiles(sqlserver::Connection& books) {
    std::vector<Place> places;
    TZyQuery forms = mainQuery();
    for (forms.ExecSQL("Select Distinct Case When r.ClassName='MainRow' Then o.BaseTable Else o.DataSet End As Source,"
                       "r.FieldName From ObjectRows r Join Objects o On o.ObjectID=r.ObjectID "
                       "Where r.RowType In ('EtImage','EtMultiMedia','EtTasvir')");
         !forms.atEnd(); forms.next()) {
        const QString table = forms.text(u"Source").trimmed(), column = forms.text(u"FieldName").trimmed();
        if (TZyQuery(&books).ExecSQL(sql("Select o.name From sysobjects o Join syscolumns c On c.id=o.id Where "
                                         "o.xtype='U' And o.name=%s And c.name=%s",
                                         table, column)) > 0)
            places.push_back({table, column});
    }
    return places;
}

const Name* nameIn(sqlserver::Connection& books, const QString& table) {
    const QStringList columns = TZyQuery(&books).ExecSQL(
        sql("Select c.name From sysobjects o Join syscolumns c On c.id=o.id Where o.name=%s", table), "name");
    const auto* name = std::ranges::find_if(recordNames, [&](const Name& each) {
        return columns.contains(QLatin1String(each.column), Qt::CaseInsensitive);
    });
    return name == std::end(recordNames) ? nullptr : name;
}

bool liesIn(const QString& folder, const QString& file) {
    const QString place = QFileInfo(folder).canonicalFilePath();
    return !place.isEmpty() && QFileInfo(file).canonicalFilePath().startsWith(place + u'/');
}

// Canonical path of the file in `folder` that a record shows, or would show on a new computer, where attachmentFile()
// finds files by their names. "": `folder` has no file of that name, or one with other content.
QString fileIn(const QString& folder, const QString& stored) {
    if (folder.isEmpty()) return {};
    const QFileInfo file(attachmentFile(stored)), namesake(QDir(folder).filePath(file.fileName()));
    if (file.isFile() && liesIn(folder, file.filePath())) return file.canonicalFilePath();
    const bool isIt = namesake.isFile() && (!file.isFile() || haveSameContent(file, namesake));
    return isIt ? namesake.canonicalFilePath() : QString();
}

// Tables that have the column, as a text. Archives, such as that of deleted documents, repeat the columns of the tables
// that forms show.
QStringList tablesWith(const QString& column, sqlserver::Connection& books) {
    constexpr char texts[] = "35,99,167,231";  // types
    return TZyQuery(&books).ExecSQL(sql("Select o.name From sysobjects o Join syscolumns c On c.id=o.id Where "
                                        "o.xtype='U' And c.name=%s And c.xtype In (%c)",
                                        column, texts),
                                    "name");
}

// The file without the note that may stand behind a "#". A file's own name may have a "#", too.
QString withoutNote(const QString& stored) {
    return stored.section(u'#', 0, 0);
}

// Files that a cell may name, which "^" joins.
QStringList filesIn(const QString& cell) {
    QStringList files;
    for (const QString& stored : cell.split(u'^', Qt::SkipEmptyParts)) files << stored << withoutNote(stored);
    files.removeDuplicates();
    return files;
}

// Files that records or options name.
QStringList filesNamedIn(sqlserver::Connection& books) {
    QSet<QString> columns{QStringLiteral("DicValue")};
    for (const Place& place : placesOfFiles(books)) columns += place.column;
    QStringList files;
    for (const QString& column : std::as_const(columns))
        for (const QString& table : tablesWith(column, books))
            for (const QString& cell : TZyQuery(&books).ExecSQL(
                     sql("Select Distinct %i As Stored From %i Where %i<>''", column, table, column), "Stored"))
                files += filesIn(cell);
    return files;
}

// Books in the list of companies. `entries`: condition on what leads to them there.
QStringList listedBooks(const QString& entries) {
    return mainQuery().ExecSQL(sql("Select Distinct AppPath From MenuProgram Where AppPath<>'' And %c", entries),
                               "AppPath");
}

// Files that any of these listed books name. Those that can't be read have backups of their own.
QStringList filesNamedIn(const QStringList& listed) {
    QStringList files;
    for (const QString& path : listed) {
        try {
            files += filesNamedIn(*DmLocal().server().connect(booksOf(path.trimmed())));
        } catch (const sqlserver::Error&) {
        }
    }
    return files;
}

// Pictures that papers show by themselves, whatever their records name.
QStringList filesNamedInPapers() {
    QStringList selects;
    for (const char* caption : {"RowCaption", "RowCaption2", "RowCaption3", "RowCaption4", "RowCaption5"})
        selects += sql("Select %i As Stored From ObjectRows Where RowType='EtImage'", caption);
    QStringList files;
    for (const QString& caption : mainQuery().ExecSQL(selects.join(QStringLiteral(" Union ")), "Stored"))
        files += filesIn(caption);
    return files;
}

bool hasFilesIn(const QString& folder, sqlserver::Connection& books, const QSet<QString>& but = {}) {
    const QString own = attachmentFolderOf(books);
    return std::ranges::any_of(filesNamedIn(books), [&](const QString& stored) {
        return !but.contains(stored) && liesIn(folder, attachmentFile(stored, own));
    });
}

// Tells whether another company has files in the folder, or had some when its books were deleted. `own`: condition on
// the open company's entries in the list of companies.
bool isShared(const QString& folder, const QString& own) {
    if (mainQuery().ExecSQL(sql("Select DicValue From Dictionary Where DicName=%s And DicValue Not In (Select "
                                "IsNull(Company,'') From MenuProgram Where %c)",
                                companyWithDeletedBooks, own)) > 0)
        return true;
    const QStringList others =
        listedBooks(sql("AppPath Not In (Select AppPath From MenuProgram Where AppPath<>'' And %c)", own));
    return std::ranges::any_of(others, [&](const QString& company) {
        try {
            const auto books = DmLocal().server().connect(booksOf(company.trimmed()));
            return QDir(attachmentFolderOf(*books)) == QDir(folder) || hasFilesIn(folder, *books);
        } catch (const sqlserver::Error&) {  // its backup is yet to be restored, or it can't be read now
            return true;
        }
    });
}

struct Missing {
    qsizetype count = 0;
    QString names;  // lines for the user: the first of the files, with their records
};

// Files that records name, but for those that `isThere` finds.
Missing missingFiles(sqlserver::Connection& books, const std::function<bool(const QString& stored)>& isThere) {
    QSet<QString> missing;
    QStringList lines;
    for (const auto& [table, column] : placesOfFiles(books)) {
        const Name* name = nameIn(books, table);
        TZyQuery records(&books);
        for (records.ExecSQL(sql("Select %i As Stored,%c As Name From %i Where %i<>''", column,
                                 name ? QLatin1String(name->column) : QLatin1String("''"), table, column));
             !records.atEnd(); records.next()) {
            for (const QString& stored : records.text(u"Stored").split(u'^', Qt::SkipEmptyParts)) {
                if (stored.trimmed().isEmpty() || missing.contains(stored)) continue;
                if (isThere(stored) || isThere(withoutNote(stored))) continue;
                missing.insert(stored);
                if (lines.size() < mostNamed)
                    lines << (name ? name->words.text().arg(records.text(u"Name").trimmed()) + u": "_qs : QString()) +
                                 u'\u2066' + stored.trimmed() + u'\u2069';
            }
        }
    }
    if (missing.size() > lines.size()) lines << QStringLiteral("…");
    return {missing.size(), lines.join(u'\n')};
}

}  // namespace

void noteFilesOfDeletedBooks(const QString& database) {
    try {
        const auto books = DmLocal().server().connect(database);
        // A company that was only tried out began as a copy of another one, and names the same files.
        const QStringList kept = filesNamedIn(listedBooks(sql("Not (%c)", entriesOf(database))));
        if (!hasFilesIn(attachmentFolderOf(*books), *books, {kept.begin(), kept.end()})) return;
    } catch (const sqlserver::Error&) {  // damaged books may have had some
    }
    const QString company = mainQuery().ExecSQLScaler(
        sql("Select Company From MenuProgram Where Company<>'' And %c", entriesOf(database)), "Company");
    mainQuery().RunSQL(
        sql("If Not Exists(Select * From Dictionary Where DicName=%s And DicValue=%u) Insert Into "
            "Dictionary(DicName,DicValue) Values(%s,%u)",
            companyWithDeletedBooks, company, companyWithDeletedBooks, company));
}

std::optional<QSet<QString>> filesOfCompany() {
    const QString folder = attachmentFolder(), own = entriesOfCompany(DmHesab().ServerDatabase);
    const QStringList years = listedBooks(own);
    if (years.isEmpty() || !isShared(folder, own)) return {};  // the list knows no company of these books
    QSet<QString> files;
    for (const QString& stored : filesNamedInPapers() + filesNamedIn(years)) files += fileIn(folder, stored);
    files.remove(QString());
    return files;
}

void tellOfLeftOutFiles(const QString& folder) {
    const Missing missing =
        missingFiles(DmHesab().connection(), [&](const QString& stored) { return !fileIn(folder, stored).isEmpty(); });
    if (missing.count == 0) return;
    if (booksAreOnServer()) return ShowInfoBox(notOnServer.text().arg(missing.count).arg(attachmentFolder()));
    ShowInfoBox(leftOut.text().arg(missing.count).arg(missing.names));
}

void bringAbsentFiles(const QString& database, const QString& beside) {
    const auto books = DmLocal().server().connect(database);
    const QString folder = attachmentFolderOf(*books);
    if (!QDir().mkpath(folder)) return;  // its disk may not be connected
    for (const QString& stored : filesNamedIn(*books) + filesNamedInPapers()) {
        const QFileInfo there(QDir(beside).filePath(QFileInfo(userPath(stored)).fileName()));
        if (there.isFile() && !QFileInfo(attachmentFile(stored, folder)).isFile())
            copyToDisk(there.filePath(), QDir(folder).filePath(there.fileName()));
    }
}

void tellOfAbsentFiles(const QString& database) {
    const auto books = DmLocal().server().connect(database);
    const QString folder = attachmentFolderOf(*books);
    const Missing missing =
        missingFiles(*books, [&](const QString& stored) { return QFileInfo(attachmentFile(stored, folder)).isFile(); });
    if (missing.count > 0) ShowInfoBox(absent.text().arg(missing.count));
}
