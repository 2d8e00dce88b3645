// The storage below the language: texts here are SQLite's dialect.
#include "sqlserver/Engine.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>

using namespace sqlserver;

namespace {

class EngineTest : public testing::Test {
protected:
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
    void reopen() {
        engine.reset();
        engine = std::make_unique<Engine>(folder.path(), Settings{});
    }

    QTemporaryDir folder;
    std::unique_ptr<Engine> engine = std::make_unique<Engine>(folder.path(), Settings{});
};

}  // namespace

TEST_F(EngineTest, CatalogsSurviveARestart) {
    engine->createCatalog(QStringLiteral("VOK"));
    const QString schema = engine->schemaOf(QStringLiteral("vok"));
    EXPECT_EQ(schema, QStringLiteral("VOK"));
    run("CREATE TABLE VOK.T(id INTEGER PRIMARY KEY AUTOINCREMENT, name nvarchar(50) COLLATE server, done bit, price "
        "float)");
    run("INSERT INTO VOK.T(name, done, price) VALUES('علي', 1, 0.1), (NULL, 0, 2)");
    reopen();
    EXPECT_TRUE(engine->hasCatalog(QStringLiteral("VOK")));
    engine->schemaOf(QStringLiteral("VOK"));
    EXPECT_EQ(first("SELECT * FROM VOK.T WHERE name = 'علی ' OR name IS NULL"),
              QStringLiteral("1|علي|True|0.1|2|NULL|False|2"));
}

TEST_F(EngineTest, DescribesTables) {
    engine->createCatalog(QStringLiteral("VOK"));
    engine->schemaOf(QStringLiteral("VOK"));
    EXPECT_EQ(engine->table(QStringLiteral("VOK"), u"t"), nullptr);
    run("CREATE TABLE VOK.T(id INTEGER PRIMARY KEY AUTOINCREMENT, name nvarchar(50) COLLATE server, done bit)");
    const TableInfo* table = engine->table(QStringLiteral("VOK"), u"t");
    ASSERT_NE(table, nullptr);
    EXPECT_EQ(table->identityColumn, 0);
    EXPECT_EQ(table->columns[1].declaredType, QStringLiteral("nvarchar(50)"));
    EXPECT_EQ(table->columns[size_t(table->columnIndex(u"DONE"))].type, Type::Bit);
}
