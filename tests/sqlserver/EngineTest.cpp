// The storage below the language: texts here are SQLite's dialect.
#include "sqlserver/engine/Engine.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>

using namespace sqlserver;

namespace {

const Settings fast{.durable = false};

class EngineTest : public testing::Test {
protected:
    // Runs one query and strings its cells together row by row. Rows and columns have the same
    // separator, so two rows of four cells read like one row of eight.
    QString first(const char* query) {
        Statement statement = engine->prepare(QString::fromUtf8(query));
        const ResultSet rows = statement.readAll();
        QStringList cells;
        for (int row = 0; row < rows.rowCount(); ++row)
            for (int column = 0; column < rows.columnCount(); ++column)
                cells.push_back(rows.isNull(row, column) ? QStringLiteral("NULL") : rows.text(row, column));
        return cells.join(u'|');
    }
    void run(const char* text) { engine->execute(QString::fromUtf8(text)); }
    // The old engine has to be gone before the new one opens the same folder. The assignment alone
    // would build the new one first, while the old still had the files. Afterwards a test asks for
    // schemaOf again before its SQL names the catalog.
    void reopen() {
        engine.reset();
        engine = std::make_unique<Engine>(folder.path(), fast);
    }

    // The folder must stand before the engine: its path is needed to build the engine, and members
    // are destroyed in reverse, so the files are closed before the folder is removed.
    QTemporaryDir folder;
    std::unique_ptr<Engine> engine = std::make_unique<Engine>(folder.path(), fast);
};

}  // namespace

TEST_F(EngineTest, CatalogsSurviveARestart) {
    engine->createCatalog(QStringLiteral("VOK"));
    // The name may come in any case; what comes back is the spelling used at creation, which the
    // statements then use as SQLite's schema name.
    const QString schema = engine->schemaOf(QStringLiteral("vok"));
    EXPECT_EQ(schema, QStringLiteral("VOK"));
    run("CREATE TABLE VOK.T(id INTEGER PRIMARY KEY AUTOINCREMENT, name nvarchar(50) COLLATE server, done bit, price "
        "float)");
    run("INSERT INTO VOK.T(name, done, price) VALUES('علي', 1, 0.1), (NULL, 0, 2)");
    reopen();
    EXPECT_TRUE(engine->hasCatalog(QStringLiteral("VOK")));
    engine->schemaOf(QStringLiteral("VOK"));
    // The stored name ends in the Arabic yeh, the searched one in the Persian yeh and a blank. The
    // collation "server" has to treat them as equal, also after the restart. The bit comes back as
    // True and False, by its declared type.
    EXPECT_EQ(first("SELECT * FROM VOK.T WHERE name = 'علی ' OR name IS NULL"),
              QStringLiteral("1|علي|True|0.1|2|NULL|False|2"));
}

TEST_F(EngineTest, DescribesTables) {
    engine->createCatalog(QStringLiteral("VOK"));
    engine->schemaOf(QStringLiteral("VOK"));
    // The table is asked for before it exists, so that the same question after its creation also
    // shows that the first answer isn't kept.
    EXPECT_EQ(engine->table(QStringLiteral("VOK"), u"t"), nullptr);
    run("CREATE TABLE VOK.T(id INTEGER PRIMARY KEY AUTOINCREMENT, name nvarchar(50) COLLATE server, done bit)");
    const TableInfo* table = engine->table(QStringLiteral("VOK"), u"t");
    ASSERT_NE(table, nullptr);
    EXPECT_EQ(table->identityColumn, 0);
    EXPECT_EQ(table->columns[1].declaredType, QStringLiteral("nvarchar(50)"));
    EXPECT_EQ(table->columns[size_t(table->columnIndex(u"DONE"))].type, Type::Bit);
}

TEST_F(EngineTest, AnswersSystemTables) {
    engine->createCatalog(QStringLiteral("VOK"));
    engine->schemaOf(QStringLiteral("VOK"));
    run("CREATE TABLE VOK.T(id INTEGER PRIMARY KEY AUTOINCREMENT, name nvarchar(50) COLLATE server NOT NULL, price "
        "float)");
    run("CREATE VIEW VOK.V AS SELECT price * 2 AS twice FROM T");
    // SQLite has no declared type for an expression such as price * 2. The type of the view's
    // column comes from this stored text, and is expected as float below.
    engine->storeSource(QStringLiteral("VOK"), QStringLiteral("types"), QStringLiteral("V"), QStringLiteral("float"));
    engine->storeSource(QStringLiteral("VOK"), QStringLiteral("procedure"), QStringLiteral("P"),
                        QStringLiteral("create procedure P as select 1"));
    // A system table is described by a query of its own, which is put in place of %1 as a
    // subquery.
    const auto rows = [&](const char* table, const char* rest) {
        const TableInfo* info = engine->table(QStringLiteral("VOK"), QString::fromLatin1(table));
        return first(QString::fromUtf8(rest).arg(info->query).toUtf8());
    };
    EXPECT_EQ(rows("sysobjects",
                   "SELECT name, xtype FROM (%1) WHERE id = object_id('VOK', '[dbo].[t]') AND objectproperty('VOK', "
                   "id, 'IsUserTable') = 1"),
              QStringLiteral("T|U"));
    // V is known from SQLite's schema, but P exists only as a stored source; the list has to join
    // both.
    EXPECT_EQ(rows("sysobjects", "SELECT name, xtype FROM (%1) WHERE xtype <> 'U' ORDER BY name"),
              QStringLiteral("P|P|V|V"));
    EXPECT_EQ(rows("syscolumns", "SELECT name FROM (%1) WHERE status & 128"), QStringLiteral("id"));
    EXPECT_EQ(rows("INFORMATION_SCHEMA.COLUMNS",
                   "SELECT TABLE_NAME, COLUMN_NAME, DATA_TYPE, CHARACTER_MAXIMUM_LENGTH, IS_NULLABLE FROM (%1) WHERE "
                   "ORDINAL_POSITION = 2 OR TABLE_NAME = 'v' ORDER BY 1"),
              QStringLiteral("T|name|nvarchar|50|NO|V|twice|float|NULL|YES"));
    EXPECT_EQ(rows("sys.databases", "SELECT name FROM (%1) WHERE name <> 'master'"), QStringLiteral("VOK"));
    EXPECT_EQ(rows("sysdatabases", "SELECT filename FROM (%1) WHERE name = 'VOK'"),
              folder.filePath(QStringLiteral("VOK_data.mdf")));
    EXPECT_EQ(first("SELECT object_id('VOK', 'dbo.nothing')"), QStringLiteral("NULL"));
}

// A database of one year: nearly every statement names the year, and the other condition must choose the index.
TEST_F(EngineTest, ConditionsThatAllRowsMeetDontChooseTheIndex) {
    engine->createCatalog(QStringLiteral("VOK"));
    engine->schemaOf(QStringLiteral("VOK"));
    run("CREATE TABLE VOK.Lines(id INTEGER PRIMARY KEY AUTOINCREMENT, year int, date nvarchar(10), document int, note "
        "nvarchar(255))");
    run("CREATE INDEX VOK.ByDocument ON Lines(document, date, id)");
    run("CREATE INDEX VOK.ByYear ON Lines(year, date)");
    // All rows have the same year and date, while i / 5 is a whole number that gives each document
    // five rows: 77 belongs to i from 385 to 389. The long note makes reading a row costly.
    run("WITH RECURSIVE n(i) AS (VALUES(1) UNION ALL SELECT i + 1 FROM n WHERE i < 30000) "
        "INSERT INTO VOK.Lines SELECT i, 1403, '1403/01/01', i / 5, printf('%0200d', i) FROM n");
    // The fourth column of EXPLAIN QUERY PLAN has the text that names the chosen index.
    const auto plan = [&] {
        return engine
            ->prepare(QStringLiteral("EXPLAIN QUERY PLAN SELECT * FROM VOK.Lines WHERE year = 1403 AND document = 77"))
            .readAll()
            .text(0, 3);
    };
    // Without figures SQLite prefers the wrong index. If it ever stopped doing so, the check after
    // reopening would pass without proving anything.
    EXPECT_TRUE(plan().contains(u"ByYear")) << "the test shows nothing any more";
    reopen();
    engine->schemaOf(QStringLiteral("VOK"));
    EXPECT_TRUE(plan().contains(u"ByDocument")) << plan().toStdString();
}

// A book is counted before its first cheque. Its list of cheques looks for each of them by number.
TEST_F(EngineTest, AnIndexThatHeldOneValueFindsTheNext) {
    engine->createCatalog(QStringLiteral("VOK"));
    engine->schemaOf(QStringLiteral("VOK"));
    run("CREATE TABLE VOK.Lines(id INTEGER PRIMARY KEY AUTOINCREMENT, cheque nvarchar(50))");
    run("CREATE INDEX VOK.ByCheque ON Lines(cheque)");
    // With 5000 equal values the honest figures are '5000 5000', which tell SQLite that a search
    // would return the whole table and a scan is as good.
    run("WITH RECURSIVE n(i) AS (VALUES(1) UNION ALL SELECT i + 1 FROM n WHERE i < 5000) "
        "INSERT INTO VOK.Lines SELECT i, '' FROM n");
    const char* figuresOfOlderVersions = "UPDATE VOK.sqlite_stat1 SET stat = '5000 5000'";
    // The first round leaves the file as it is; the second puts in the honest figures, as in a
    // file counted before. Both must come to '5000 2500' after reopening.
    for (const char* before : {"SELECT 1", figuresOfOlderVersions}) {
        run(before);
        reopen();
        engine->schemaOf(QStringLiteral("VOK"));
        EXPECT_EQ(first("SELECT stat FROM VOK.sqlite_stat1"), QStringLiteral("5000 2500"));
        // The index holds cheque and id, so even a scan might go through it and name it. Only the
        // word SEARCH shows that the value is looked up.
        EXPECT_NE(first("EXPLAIN QUERY PLAN SELECT id + 1 FROM VOK.Lines WHERE cheque = '17'").indexOf(u"SEARCH"), -1);
    }
}
