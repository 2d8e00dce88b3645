#include "admin/backup/LeftOutFiles.h"

#include "admin/backup/ServerBackup.h"
#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "catalog/ListedName.h"
#include "catalog/OwnQueries.h"
#include "dialogs/pictures/Attachments.h"
#include "session/Services.h"
#include "session/Texts.h"
#include "toolkit/values/Texts.h"

#include <QCryptographicHash>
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

// Rows of the main catalog's Dictionary: a company, and the files that deleted books of it named, joined as in a cell.
// Each opening of a company reads that table, so a deletion adds one row at most.
constexpr char ofDeletedBooks[] = "FilesOfDeletedBooks";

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
                       "Where r.RowType In ('EtImage','EtMultiMedia')");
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

bool haveSameContent(const QFileInfo& one, const QFileInfo& other) {
    const auto checksum = [](const QFileInfo& info) {
        QFile file(info.filePath());
        QCryptographicHash hash(QCryptographicHash::Sha256);
        return file.open(QIODevice::ReadOnly) && hash.addData(&file) ? hash.result() : QByteArray();
    };
    return one.size() == other.size() && !checksum(one).isEmpty() && checksum(one) == checksum(other);
}

// Canonical path of the file in `folder` that a record shows, or would show on a new computer, where attachmentFile()
// finds files by their names. "": `folder` has no file of that name, or one with other content.
QString fileIn(const QString& folder, const QString& stored) {
    const QString place = QFileInfo(folder).canonicalFilePath();
    if (place.isEmpty()) return {};
    const QFileInfo file(attachmentFile(stored)), namesake(QDir(place).filePath(file.fileName()));
    if (file.isFile() && file.canonicalFilePath().startsWith(place + u'/')) return file.canonicalFilePath();
    const bool isIt = namesake.isFile() && (!file.isFile() || haveSameContent(file, namesake));
    return isIt ? namesake.canonicalFilePath() : QString();
}

QStringList filesNamedIn(sqlserver::Connection& books) {
    QStringList files;
    for (const auto& [table, column] : placesOfFiles(books))
        for (const QString& cell : TZyQuery(&books).ExecSQL(
                 sql("Select Distinct %i As Stored From %i Where %i<>''", column, table, column), "Stored"))
            files += cell.split(u'^', Qt::SkipEmptyParts);
    return files;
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
                if (stored.trimmed().isEmpty() || missing.contains(stored) || isThere(stored)) continue;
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
    QStringList files;
    try {
        files = filesNamedIn(*DmLocal().server().connect(database));
    } catch (const sqlserver::Error&) {  // damaged books name none
    }
    const QString company = mainQuery().ExecSQLScaler(
        sql("Select Company From MenuProgram Where Company<>'' And %c", entriesOf(database)), "Company");
    QSet<QString> unknown(files.begin(), files.end());
    for (const QString& known : mainQuery().ExecSQL(
             sql("Select DicValue2 From Dictionary Where DicName=%s And DicValue=%u", ofDeletedBooks, company),
             "DicValue2"))
        for (const QString& stored : known.split(u'^')) unknown.remove(stored);
    if (unknown.isEmpty()) return;
    mainQuery().RunSQL(sql("Insert Into Dictionary(DicName,DicValue,DicValue2) Values(%s,%u,%u)", ofDeletedBooks,
                           company, unknown.values().join(u'^')));
}

QSet<QString> filesOfOtherCompanies() {
    const QString folder = attachmentFolder(), ownEntries = entriesOfCompany(DmHesab().ServerDatabase);
    QSet<QString> theirs, ours;
    TZyQuery deleted = mainQuery();
    for (deleted.ExecSQL(sql("Select DicValue2,Case When DicValue In (Select IsNull(Company,'') From MenuProgram Where "
                             "%c) Then 1 Else 0 End As IsOurs From Dictionary Where DicName=%s",
                             ownEntries, ofDeletedBooks));
         !deleted.atEnd(); deleted.next())
        for (const QString& stored : deleted.text(u"DicValue2").split(u'^'))
            (deleted.integer(u"IsOurs") == 1 ? ours : theirs) += fileIn(folder, stored);
    TZyQuery list = mainQuery();
    for (list.ExecSQL(sql("Select Distinct AppPath,Case When AppPath In (Select AppPath From MenuProgram Where %c) "
                          "Then 1 Else 0 End As IsOurs From MenuProgram Where AppPath<>'' Order By IsOurs",
                          ownEntries));
         !list.atEnd(); list.next()) {
        const bool isOurs = list.integer(u"IsOurs") == 1;
        if (isOurs && theirs.isEmpty()) return {};  // no other company names files, so none are left out
        try {
            const auto books = DmLocal().server().connect(booksOf(list.text(u"AppPath").trimmed()));
            for (const QString& stored : filesNamedIn(*books)) (isOurs ? ours : theirs) += fileIn(folder, stored);
        } catch (const sqlserver::Error&) {  // books can't be read: files that only they name are backed up
        }
    }
    return theirs - ours;
}

void tellOfLeftOutFiles(const QString& folder) {
    const Missing missing =
        missingFiles(DmHesab().connection(), [&](const QString& stored) { return !fileIn(folder, stored).isEmpty(); });
    if (missing.count == 0) return;
    if (booksAreOnServer()) return ShowInfoBox(notOnServer.text().arg(missing.count).arg(attachmentFolder()));
    ShowInfoBox(leftOut.text().arg(missing.count).arg(missing.names));
}

void tellOfAbsentFiles(const QString& database) {
    const auto books = DmLocal().server().connect(database);
    const QString folder = attachmentFolderOf(*books);
    const Missing missing =
        missingFiles(*books, [&](const QString& stored) { return QFileInfo(attachmentFile(stored, folder)).isFile(); });
    if (missing.count > 0) ShowInfoBox(absent.text().arg(missing.count));
}
