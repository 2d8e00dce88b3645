// Books that nobody tampered with come back from a backup as they were, with all that a shop has added to them.
#include "admin/backup/Backups.h"
#include "sheets/ZipArchive.h"
#include "sqlserver/catalogs/CatalogFile.h"

namespace {

// Every name that SQLite tells, quoted.
QStringList names(sqlserver::CatalogFile& file, const QString& from) {
    return file.value(("SELECT group_concat('\"' || name || '\"', char(10)) FROM " + from).toUtf8()).split('\n');
}

// Tables whose rows, to the letter and with their types, aren't the same in both.
QStringList differences(const QString& file, const QString& other) {
    // One connection holds both files, the second attached as "other", so that a single statement
    // can compare them.
    sqlserver::CatalogFile books(file, {});
    books.execute(("ATTACH '" + other + "' AS other").toUtf8());
    QStringList differ;
    for (const QString& table : names(books, "other.sqlite_master WHERE type='table' AND name<>'server_sources'")) {
        const QStringList columns = names(books, "pragma_table_info('" + table.mid(1).chopped(1) + "','other')");
        // quote() keeps the type visible: the number 1 gives 1 and the text gives '1', so they
        // count as different. The rowid is compared too, except in SQLite's own tables.
        const QString number = table.startsWith("\"sqlite_") ? "" : "rowid,",
                      values = number + "quote(" + columns.join("),quote(") + ')';
        // EXCEPT finds only rows that the left side has and the right side lacks, so each table is
        // compared both ways; one that differs both ways is listed twice.
        for (const char* pair : {"main other", "other main"}) {
            const QStringList sides = QString(pair).split(' ');
            const QString rows = "SELECT count(*) FROM (SELECT %1 FROM %2.%4 EXCEPT SELECT %1 FROM %3.%4)";
            if (books.value(rows.arg(values, sides[0], sides[1], table).toUtf8()) != "0") differ += table;
        }
    }
    return differ;
}

// What made each table, index and view. SQLite itself writes a blank before an added column.
QSet<QString> schemaOf(const QString& file) {
    // The statements contain commas and may contain line breaks, so they are joined and split at
    // character 31.
    const QStringList made = sqlserver::CatalogFile(file, {})
                                 .value(
                                     "SELECT replace(group_concat(sql, char(31)), ', ', ',') FROM sqlite_master "
                                     "WHERE type<>'trigger'")
                                 .split(QChar(31));
    return {made.begin(), made.end()};
}

}  // namespace

TEST_F(Backups, OfHonestBooksComeBackRowByRow) {
    run("Delete From Documents");
    program.data.addBook(3000);
    run("Create Table Trucks(Id int identity(1,1) primary key, Plate nvarchar(20) not null unique, Km decimal(18,2) "
        "default 0, Bought datetime default getdate())");
    run("Create Index byKm On Trucks(Km)");
    // 'C' gets Id 3 and is deleted, so the highest row is 2 while the counter stands at 3. The row
    // added after the restore must get 4; a 3 would mean that the counter was lost.
    run("Insert Into Trucks(Plate,Km) Values('A',0.1),('B',5),('C',7) Delete From Trucks Where Plate='C'");
    run("Alter Table FactorRow Add RentDays int");
    run("Update FactorRow Set RentDays=3");
    run("Create View RentedGoods As Select f.FactorNum,r.RentDays From Factor f Join FactorRow r On r.FactorId=f.FactorId");
    run("Create Procedure Own As Select 1");
    run("Drop View ChequesMoved Drop Index Subject.UX_Subject");  // an older edition lacked them
    backup();
    ZipArchive packed(made.file, ZipArchive::Read);
    const QString before = folder.filePath("before");
    // The first entry, taken out as it was packed, is the measure for what extractBooks makes of
    // the same archive.
    packed.extract(packed.entries().first(), before);
    const QString books = extractBooks(packed, folder.path());
    EXPECT_EQ(differences(books, before), QStringList());
    // Subtracting both ways tells a lost statement from an added one, and a failure prints the
    // statement itself.
    EXPECT_EQ((schemaOf(before) - schemaOf(books)).values(), QStringList());
    EXPECT_EQ((schemaOf(books) - schemaOf(before)).values(), QStringList());
    chosen = made.file;
    services().findingsViewer = [](const QString&, const QStringList&) {};
    RestoreCompanyDatabase();
    services().findingsViewer = nullptr;
    // Every row of FactorRow got 3, so the view must find as many rows as the table has.
    EXPECT_EQ(companyQuery().ExecSQL("Select RentDays From RentedGoods Where RentDays=3", "RentDays").size(),
              companyQuery().ExecSQL("Select RentDays From FactorRow", "RentDays").size());
    run("Insert Into Trucks(Plate) Values('D')");
    EXPECT_EQ(companyQuery().ExecSQLScaler("Select Max(Id) as X From Trucks", "X"), "4");
}
