// Files that somebody else made: honest ones come back equal, prepared ones bring rows and no orders.
#include "SqlTest.h"

#include "sqlserver/catalogs/CatalogFile.h"
#include "sqlserver/catalogs/ForeignCatalog.h"

using namespace sqlserver;

namespace {

struct ForeignCatalogs : SqlTest {
    const QString backup = folder.filePath("backup"), anew = folder.filePath("anew");

    // Each test starts with exactly one row in Dictionary, with DicId 1; the counts and ids
    // expected further down build on it.
    ForeignCatalogs() {
        run("CREATE TABLE Dictionary (DicId int IDENTITY(1,1) PRIMARY KEY, DicName nvarchar(100), DicValue nvarchar(50)) "
            "INSERT INTO Dictionary(DicName,DicValue) VALUES('PdfShow','')");
    }
    // As it comes back; `prepare` is what SQLite's own tools do with the file on the way.
    void takeOver(const char* prepare = "") {
        // A backup is made afresh from Company on each call, so the changes of one case don't
        // reach the next. Those changes are made in the backup, the original is untouched, and
        // only the rewritten file is attached. A refused file throws on the way.
        run(QStringLiteral("BACKUP DATABASE Company TO DISK='%1'").arg(backup));
        CatalogFile(backup, {}).execute(prepare);
        writeAnew(backup, anew, {QStringLiteral("Dictionary")});
        // A connection of its own does the attaching, so the fixture's connection stays in
        // Company.
        const auto master = server.connect();
        master->run(QStringLiteral("EXEC sp_attach_db @dbname='Anew', @filename1='%1'").arg(anew));
    }
    // Goes back to Company afterwards, because the next BACKUP or CREATE of a test counts on being
    // there.
    std::string shownIn(const char* catalog, const QString& select) {
        connection->use(QLatin1String(catalog));
        const std::string result = show(select);
        connection->use(QStringLiteral("Company"));
        return result;
    }
    // What SQLite itself has in the file.
    std::string schema(const QString& file, const char* what) {
        // Puts the texts of the schema in a fixed order so that two files can be compared as
        // strings. Indexes that SQLite makes for keys have no text and drop out, and
        // server_sources is left out as the server's own list. The condition goes into the query
        // as it stands.
        return CatalogFile(file, {})  // SQLite itself writes a blank before an added column
            .value(
                ("SELECT replace(group_concat(sql, char(10)), ', ', ',') FROM (SELECT sql FROM sqlite_master WHERE sql IS NOT NULL AND "
                 "name<>'server_sources' AND " +
                 std::string(what) + " ORDER BY type, name)")
                    .c_str())
            .toStdString();
    }
};

}  // namespace

TEST_F(ForeignCatalogs, ThatAreHonestComeBackEqual) {
    // Nearly every column has another type or another form of default, among them a quote within a
    // text, a negative number and one beyond 32 bits. The names with a blank and a quote need
    // correct quoting when the table is written anew.
    run("CREATE TABLE [My things] (Id int IDENTITY(1,1) PRIMARY KEY, Plate nvarchar(20) NOT NULL UNIQUE, "
        "Km decimal(18,2) DEFAULT 0.25, Bought datetime DEFAULT getdate(), Code uniqueidentifier DEFAULT newid(), "
        "Sold bit DEFAULT 1, Price money DEFAULT 1.5, Rest int DEFAULT -5, Note nvarchar(max) DEFAULT N'it''s', "
        "Day datetime DEFAULT '2020-01-01', Small tinyint DEFAULT 3, Large bigint DEFAULT 3000000000, Picture image, "
        "[a \"b] char(3), Word nvarchar(9) NOT NULL DEFAULT '')");
    run("CREATE TABLE Pairs (a int, b nvarchar(5), c float, PRIMARY KEY (a,b), UNIQUE (c,a))");
    run("CREATE INDEX byKm ON [My things] (Km DESC, Plate) WHERE [a \"b] IS NOT NULL");
    run("CREATE UNIQUE INDEX byCode ON [My things] (Code)");
    run("ALTER TABLE Dictionary ADD Own nvarchar(70) DEFAULT 'x'");
    // The third row is inserted and deleted again, so the counter stands at 3 while the highest Id
    // is 2. A counter rebuilt from the rows would give the next row 3.
    run("INSERT INTO [My things](Plate,Km,Picture,[a \"b]) VALUES('A',0.1,0x00FF,'y'),('B',12345678901.25,NULL,NULL),"
        "('C',1,NULL,NULL) DELETE FROM [My things] WHERE Plate='C'");
    run("INSERT INTO Pairs VALUES(1,'x',0.5),(1,'y',NULL),(2,NULL,3)");
    // The semicolon and "drop" are inside a text, so the view is still a single statement and must
    // be kept.
    run("CREATE VIEW Below AS SELECT Plate, Km*2 AS Twice FROM [My things] WHERE Plate<>'; drop'");
    // Above reads Below, though its name sorts first, so the order of names is no order in which
    // they could be relied on to exist.
    run("CREATE VIEW Above (P) AS SELECT Plate FROM Below");
    run("CREATE PROCEDURE Own @a int AS SELECT @a SELECT 2");
    // Made only after Pairs has its rows, since it would empty Dictionary at the first insert.
    run("CREATE TRIGGER Rise ON Pairs AFTER INSERT AS DELETE FROM Dictionary");
    takeOver();
    EXPECT_EQ(schema(anew, "type<>'trigger'"), schema(backup, "type<>'trigger'"));
    // Triggers are the one thing that is left behind even from an honest file, as they would run
    // by themselves.
    EXPECT_EQ(schema(anew, "type='trigger'"), "");
    for (const char* table : {"Dictionary", "[My things]", "Pairs", "Below", "Above", "sys.sql_modules"}) {
        const QString select = QStringLiteral("SELECT * FROM ") + QLatin1String(table);
        EXPECT_EQ(shownIn("Anew", select), shownIn("Company", select)) << table;
    }
    // The new row gets Id 4, so the counter came along, and Km 0.25, so the default did too.
    EXPECT_EQ(shownIn("Anew", "INSERT INTO [My things](Plate) VALUES('D') SELECT Id, Km FROM [My things] WHERE Id>2"),
              "4,0.25");
    EXPECT_EQ(shownIn("Anew", "EXEC Own 7"), "7#2");
}

// Nothing that the file says is ever run, whatever it is called and wherever it hides.
TEST_F(ForeignCatalogs, ThatWerePreparedBringNoOrders) {
    // A prepared file ends in one of two ways: it is refused with an Error, or it is taken over
    // without the prepared part. isRefused says which one a case expects.
    struct {
        const char *name, *prepare;
        bool isRefused = false;
    } const attacks[] = {
        {"a trigger whose name is no text",
         "CREATE TRIGGER hid AFTER INSERT ON Dictionary BEGIN DELETE FROM Dictionary; END;"
         "PRAGMA writable_schema=ON; UPDATE sqlite_master SET name=CAST(name AS BLOB) WHERE type='trigger'"},
        {"a list of sources that is a view",
         "DROP TABLE server_sources; CREATE VIEW server_sources AS SELECT 'procedure' AS kind, 'p' AS name, "
         "CASE random()&1 WHEN 0 THEN 'Create Procedure p As Select 1' ELSE 'Drop Table x' END AS text"},
        {"a view with a statement behind it",
         "INSERT INTO server_sources VALUES('view','v','Create View v As Select 1 As a; Delete From Dictionary')"},
        {"a statement alone", "INSERT INTO server_sources VALUES('view','v','Delete From Dictionary')"},
        {"a procedure with a second batch",
         "INSERT INTO server_sources VALUES('procedure','p','Create Procedure p As Select 1\ngo\nSelect 2')"},
        {"checks and defaults that are worked out",
         "CREATE TABLE Slow(a int DEFAULT (length(hex(randomblob(400000000)))), b int, "
         "CHECK(length(hex(randomblob(400000000)))>b)); PRAGMA ignore_check_constraints=ON;"
         "INSERT INTO Slow VALUES(1,1),(2,2),(3,3),(4,4)"},
        {"names and defaults that are statements",
         "CREATE TABLE \"a] (x int); DELETE FROM Dictionary; --\"(\"b] int, c\" \"int; DROP\" DEFAULT 'x''; DELETE FROM "
         "Dictionary; --' REFERENCES Dictionary(DicId) ON DELETE CASCADE)"},
        {"a table that answers in SQLite's place",
         "CREATE TABLE Pragma_Table_List(schema, name, type); INSERT INTO Pragma_Table_List VALUES('theirs', "
         "'Dictionary', 'table')",
         true},
        {"an index of expressions", "CREATE INDEX slow ON Dictionary(abs(DicId), lower(DicName))", true},
        {"a table of SQLite's own modules",
         "CREATE VIRTUAL TABLE words USING fts5(a); INSERT INTO words VALUES('x'); CREATE VIRTUAL TABLE box USING "
         "rtree(id,x,y)"},
        {"an endless view",
         "CREATE VIEW endless AS WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i FROM n) SELECT "
         "count(*) AS a FROM n"},
        {"a computed column",
         "CREATE TABLE Computed(a int, b AS (length(hex(randomblob(400000000)))) NOT NULL); INSERT INTO "
         "Computed(a) VALUES(1),(2),(3)",
         true},
        {"a view in a table's place",
         "PRAGMA writable_schema=ON; UPDATE sqlite_master SET sql='CREATE VIEW Dictionary AS SELECT 1 AS DicName' "
         "WHERE name='Dictionary'",
         true},
    };
    for (const auto& [name, prepare, isRefused] : attacks) {
        SCOPED_TRACE(name);
        if (isRefused) {
            // The refusal has to come as the server's own Error; another exception would fail the
            // test.
            EXPECT_THROW(takeOver(prepare), Error);
            continue;
        }
        ASSERT_NO_THROW(takeOver(prepare));
        // Nothing but tables and indexes may be left, and none of those may be virtual or contain
        // the functions used in the cases above. An empty text means that no entry met the
        // condition.
        EXPECT_EQ(schema(anew,
                         "(type NOT IN ('table','index') OR sql LIKE '%VIRTUAL%' OR sql LIKE '%random%' OR sql "
                         "LIKE '%lower%')"),
                  "");
        // The cases that add sources all spoil them in some way, so not one view or procedure may
        // have been kept.
        EXPECT_EQ(shownIn("Anew", "SELECT definition FROM sys.sql_modules"), "");
        // The one row from the constructor and the new one make 2. A trigger that came along, or a
        // DELETE run during the takeover, would give a smaller number.
        EXPECT_EQ(shownIn("Anew", "INSERT INTO Dictionary(DicName) VALUES('a') SELECT Count(*) FROM Dictionary"), "2");
        // The next case attaches its file under the same name, so Anew has to be free again.
        server.connect()->run("EXEC sp_detach_db 'Anew'");
    }
}

// Each view of the family opens the one before it twice, so the server would read the twentieth for seconds.
TEST_F(ForeignCatalogs, KeepTheirViewsButNoneThatMultiply) {
    // The view a stands before b, which it reads, so a view must not be dropped merely because its
    // source comes later in the list.
    QString family =
        "INSERT INTO server_sources VALUES('view','a','Create View a As Select b.DicId From b'),"
        "('view','b','Create View b As Select DicId From Dictionary')";
    QString last = "b";
    // Each step doubles the rows: with one row in Dictionary v8 gives 2^8=256, and v20 would give
    // more than a million.
    for (int view = 1; view <= 20; ++view) {
        const QString next = "v" + QString::number(view);
        family += QStringLiteral(",('view','%1','Create View %1 As Select * From %2 Union All Select * From %2')")
                      .arg(next, last);
        last = next;
    }
    takeOver(qPrintable(family));
    EXPECT_EQ(shownIn("Anew", "SELECT Count(*) FROM a Where DicId In (Select DicId FROM v8)"), "1");
    // The ten are a, b and v1 to v8. The family is cut from v9 on, while the members before it
    // stay usable, as the query above shows with v8.
    EXPECT_EQ(shownIn("Anew", "SELECT Count(*) FROM sysobjects WHERE xtype='V'"), "10");
}

TEST_F(ForeignCatalogs, KeepViewsWhoseColumnsAreNamedLikeOthers) {
    QStringList views;
    // Each b has a column named like the view a that reads it. Whoever took that name for a use of
    // the view would see the two read each other in a circle, and drop them. All 9 pairs, 18
    // views, must stay.
    for (int pair = 1; pair <= 9; ++pair)
        views << QStringLiteral(
                     "('view','a%1','Create View a%1 As Select DicId From b%1'),"
                     "('view','b%1','Create View b%1 As Select DicId,DicName As a%1 From Dictionary')")
                     .arg(pair);
    takeOver(qPrintable("INSERT INTO server_sources VALUES" + views.join(u',')));
    EXPECT_EQ(shownIn("Anew", "SELECT Count(*) FROM sysobjects WHERE xtype='V'"), "18");
}

// A row may hide from an index, or its name be no text, so that no search finds what every reader sees.
TEST_F(ForeignCatalogs, HideNoRowsWhereTheyAreCompared) {
    run("CREATE INDEX byName ON Dictionary(DicName)");
    // The name is stored as a blob, which equals no text in SQLite. The index is then declared to
    // be on DicValue while its entries still hold DicName, so a search that trusts it misses rows.
    takeOver(
        "INSERT INTO Dictionary(DicName) VALUES(CAST('UserControl' AS BLOB));"
        "CREATE TABLE empty(a int); PRAGMA writable_schema=ON;"
        "UPDATE sqlite_master SET sql=replace(sql,'(\"DicName\")','(\"DicValue\")') WHERE name='Dictionary.byName'");
    // Finding row 2 by a name in other case shows that the blob has become text and is compared by
    // the server's rules.
    EXPECT_EQ(shownIn("Anew", "SELECT DicId FROM Dictionary WHERE DicName='usercontrol'"), "2");
    EXPECT_EQ(shownIn("Anew", "SELECT DicId FROM Dictionary WHERE DicName='PdfShow'"), "1");
}

TEST_F(ForeignCatalogs, ThatAreDamagedAreRefused) {
    run(QStringLiteral("BACKUP DATABASE Company TO DISK='%1'").arg(backup));
    QFile file(backup);
    // Half the file is cut off, so the pages that its header and tables point to are partly gone.
    ASSERT_TRUE(file.resize(file.size() / 2));
    EXPECT_THROW(writeAnew(backup, anew, {}), Error);
    // A refusal must leave no half-written file behind that could be attached later.
    EXPECT_FALSE(QFile::exists(anew));
}
