// What callers in C++ see: rows that write back, transactions, temporary tables, places of errors.
#include "SqlTest.h"

#include <malloc.h>

using namespace sqlserver;

namespace {

// Each test starts with the rows 1 (a) and 2 (b), both with the default price 7 and with done left
// NULL.
struct Connections : SqlTest {
    Connections() {
        run("create table T(id int identity(1,1) primary key,name nvarchar(20),price float default 7,done bit) insert "
            "T(name) values('a'),('b')");
    }
};

}  // namespace

TEST_F(Connections, RowsOfOneTableWriteBack) {
    ResultSet rows = connection->select(QStringLiteral("Select * From T Where name<>'x'"));
    ASSERT_TRUE(rows.isEditable());
    // Row 1 of the result is the record with id 2. The quote in the name must survive, an empty
    // text becomes 0 in a number column, and DONE finds the column done.
    connection->updateRow(rows, 1,
                          {{QStringLiteral("name"), QStringLiteral("it's")},
                           {QStringLiteral("price"), QString()},
                           {QStringLiteral("DONE"), QStringLiteral("True")}});
    // What was not given is read back into the result: the new id 3 and the default price 7.
    connection->appendRow(rows, {{QStringLiteral("name"), QVariant()}});
    // Deleted last, because the rows behind it move up and the index used above would then mean
    // another record.
    connection->deleteRow(rows, 0);
    EXPECT_EQ(shown(rows), "2,it's,0,True|3,NULL,7,NULL");
    EXPECT_EQ(show("select * from T"), shown(rows));
    // A count or a join has no single record behind a row, so there is nothing to write back to.
    EXPECT_FALSE(connection->select(QStringLiteral("select count(*) from T")).isEditable());
    EXPECT_FALSE(connection->select(QStringLiteral("select a.id from T a,T b")).isEditable());
}

TEST_F(Connections, LongResultsKeepEveryText) {
    run("CREATE TABLE Papers (Id int, Text nvarchar(max), Amount float)");
    QStringList texts;
    // Mixes empty, short and huge texts so that neighbours differ in size. The letter changes from
    // one to the next, so a text taken from the wrong place shows.
    for (const int length : {1, 127, 128, 300'000, 800'000, 0, 3'000'000, 5, 5, 700'000, 700'000, 1}) {
        texts << QString(length, u"abc"[texts.size() % 3]);
        // The size is read after the text was added, so ids start at 1. The cast matters as well:
        // in SQL Server, REPLICATE cuts its result at 8000 bytes unless it is given a max type.
        run(QStringLiteral("INSERT INTO Papers VALUES (%1, REPLICATE(CAST('%2' AS nvarchar(max)), %3), %4)")
                .arg(texts.size())
                .arg(texts.last().left(1))
                .arg(length)
                .arg(texts.size() / 4));
    }
    run("INSERT INTO Papers VALUES (13, NULL, NULL), (14, 'end', 3)");
    const sqlserver::ResultSet papers = run("SELECT Text, Amount, Id FROM Papers ORDER BY Id").sets.at(0);
    ASSERT_EQ(papers.rowCount(), texts.size() + 2);
    for (int row = 0; row < texts.size(); ++row) {
        // Compared inside EXPECT_TRUE, because EXPECT_EQ would print millions of letters on a
        // failure.
        EXPECT_TRUE(papers.text(row, 0) == texts[row]) << "the text of row " << row;
        EXPECT_EQ(papers.text(row, 1), QString::number((row + 1) / 4));
        EXPECT_EQ(papers.text(row, 2), QString::number(row + 1));
    }
    // NULL must stay apart from the empty text, which the sixth row holds.
    EXPECT_TRUE(papers.isNull(12, 0) && papers.isNull(12, 1));
    EXPECT_EQ(papers.text(13, 0) + papers.text(13, 1), "end3");
}

// A list of a million lines has room beside others.
TEST_F(Connections, LongResultsHoldLittleMoreThanTheirTexts) {
    QStringList rows;
    for (int row = 0; row < 1000; ++row)
        rows << QStringLiteral("('1405/01/%1',N'بابت فاکتور شماره %2',%3,NULL)")
                    .arg(10 + row % 20)
                    .arg(row)
                    .arg(row / 4.0);
    run("CREATE TABLE Lines (Day nvarchar(10), Note nvarchar(255), Amount float, Extra nvarchar(255))");
    for (int round = 0; round < 10; ++round) run("INSERT INTO Lines VALUES " + rows.join(u','));
    const auto read = [&] { return connection->select(QStringLiteral("SELECT * FROM Lines")); };
    // Large blocks are mapped outside the ordinary heap and counted in hblkhd, so without that
    // part a big result could seem to take no room.
    const auto inUse = [] {
        const auto heap = mallinfo2();
        return heap.uordblks + heap.hblkhd;
    };
    read();  // statements and pages are kept
    const size_t before = inUse();
    const sqlserver::ResultSet lines = read();
    const size_t held = inUse() - before;
    size_t letters = 0;
    for (int row = 0; row < lines.rowCount(); ++row)
        for (int column = 0; column < lines.columnCount(); ++column) letters += size_t(lines.text(row, column).size());
    EXPECT_GT(letters, 300'000);
    // Allows two bytes for each UTF-16 letter and four for each field. The 10,000 rows of four
    // columns may thus take 160,000 bytes beyond their letters.
    EXPECT_LE(held, 2 * letters + 4 * size_t(lines.rowCount() * lines.columnCount()));
}

TEST_F(Connections, TemporaryTablesBelongToTheProcess) {
    run("create table #M(n int) insert #M values(3)");
    // Made on one connection and found from another one, under a name in small letters.
    EXPECT_TRUE(server.connect(QStringLiteral("VOK"))->select(QStringLiteral("select * from #m")).isEditable());
}

TEST_F(Connections, TransactionsRollBackUnlessCommitted) {
    {
        Transaction outer(*connection);
        run("delete T where id=1");
        Transaction inner(*connection);
        // The second insert fails, but the first one of the same batch stays: the 2 below counts b
        // and c, as a is deleted at this point.
        EXPECT_THROW(run("insert T(name) values('c') insert T(price) values('x')"), Error);
        EXPECT_EQ(show("select count(*) from T"), "2");
        inner.commit();
    }
    // Again 2, but now a and b. The inner commit counts for nothing, because the outer transaction
    // ends without one.
    EXPECT_EQ(show("select count(*) from T"), "2");
    // A batch that fails after its own begin tran must not leave the transaction open, or later
    // work would silently belong to it.
    EXPECT_THROW(run("begin tran delete T select * from Nothing"), Error);
    EXPECT_EQ(show("select count(*),@@trancount from T"), "2,0");
}

// Also of a statement that came from the cache with longer values.
TEST_F(Connections, ErrorsKnowTheirPlace) {
    struct Case {
        const char* text;
        ErrorKind kind;
        int line;
        const char* at;
    };
    // The first two differ only in the length of a literal, which moves the place by five letters.
    // In the fourth line, wher is read as an alias of T, so the error is at x. A value that can't
    // be converted is reported at the start of its statement.
    const Case cases[] = {
        {"select 1\nselect 'a' x from T where\nnme='b'", ErrorKind::Name, 3, "nme"},
        {"select 1\nselect 'longer' x from T where\nnme='b'", ErrorKind::Name, 3, "nme"},
        {"select *\nfrom T wher x", ErrorKind::Syntax, 2, "x"},
        {"select 1\n\nupdate T set price='abc'", ErrorKind::Conversion, 3, "update"},
        {"select 1\nselect * from Nothing", ErrorKind::Name, 2, "Nothing"},
        {"select 'a", ErrorKind::Syntax, 1, "'a"},
        {"select soundslike(1)", ErrorKind::Unsupported, 1, "soundslike"},
        {"merge T using B", ErrorKind::Unsupported, 1, "merge"},
    };
    for (const Case& item : cases) {
        try {
            run(QLatin1String(item.text));
            // Records the failure without leaving the loop, so the remaining cases still run.
            ADD_FAILURE() << item.text;
        } catch (const Error& error) {
            EXPECT_EQ(error.kind(), item.kind) << item.text << ": " << error.what();
            EXPECT_EQ(error.line(), item.line) << item.text;
            // Positions count from 0 over the whole batch, while lines count from 1.
            EXPECT_EQ(error.position(), QString::fromLatin1(item.text).indexOf(QLatin1String(item.at))) << item.text;
        }
    }
}
