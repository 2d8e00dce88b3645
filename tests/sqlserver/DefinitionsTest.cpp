// Tables, views, triggers, procedures and catalogs made and changed by statements.
#include "SqlTest.h"

#include <sqlite3.h>

using namespace sqlserver;

namespace {

// As the expectations below read, show puts commas between columns, '|' between rows and '#'
// between result sets, so an empty set leaves nothing before its '#'. A batch that fails gives
// only "! " and the message, even where earlier statements had rows.
struct Definitions : SqlTest {};

// The condition guards only the create statement. Whatever a test appends to this text is a
// statement of its own and runs whether or not the table was there.
constexpr char rss[] =
    "if not exists (select * from sysobjects where name='Rss' and xtype='U') create table [dbo].[Rss] ([ID] [int] "
    "IDENTITY (1, 1) NOT NULL ,"
    "[IDp] [int] NULL ,[Title] [nvarchar] (255) COLLATE Arabic_CI_AS NULL ,[Text] [ntext] COLLATE Arabic_CI_AS NULL ) "
    "ON [PRIMARY] TEXTIMAGE_ON [PRIMARY] ";

}  // namespace

TEST_F(Definitions, ATableIsMadeOnlyOnce) {
    EXPECT_EQ(show(rss), "");
    // On this second run the table exists, so only the insert and the select have an effect. The
    // empty string becomes 0 in the int column IDp, ID starts at 1, and Text, which the insert
    // leaves out, is NULL.
    EXPECT_EQ(show(QLatin1String(rss) + QStringLiteral("insert Rss(IDp,Title) values('',N'خبر') select * from Rss")),
              "1,0,خبر,NULL");
}

TEST_F(Definitions, SystemTablesDescribeThem) {
    run(QLatin1String(rss) + QStringLiteral("create view V as select ID,Title from Rss"));
    EXPECT_EQ(show("select name from dbo.sysobjects where id=OBJECT_ID(N'[dbo].[Rss]') AND "
                   "OBJECTPROPERTY(id,N'IsUserTable')=1"),
              "Rss");
    // The search for 'rss' finds Rss: names in the system tables compare without regard to case,
    // but come back as they were written.
    EXPECT_EQ(show("select name,xtype from sysobjects where name in ('rss','V') order by name"), "Rss,U|V,V");
    EXPECT_EQ(show("select COLUMN_NAME 'All_Columns',DATA_TYPE from INFORMATION_SCHEMA.COLUMNS where TABLE_NAME='Rss' "
                   "and COLUMN_NAME like 'T%'"),
              "Title,nvarchar|Text,ntext");
    // Only the identity column has an autoval that is not null, so this condition picks ID from
    // the four columns.
    EXPECT_EQ(show("select c.name,c.xtype from syscolumns c where c.id=object_id('Rss') and c.autoval is not null"),
              "ID,56");
    EXPECT_EQ(show("select name from [master].[dbo].[sysdatabases] where name='vok'"), "VOK");
    EXPECT_EQ(show("select name from sys.databases where name like 'Comp%'"), "Company");
    EXPECT_EQ(run("SELECT @@VERSION as vq").sets.front().column(0).name, QStringLiteral("vq"));
}

TEST_F(Definitions, AlterTableKeepsRowsAndIndexes) {
    // The delete empties the table but doesn't set the identity back, so the row that remains has
    // id 2. This lets the next test step see whether the counter outlives the changes to the
    // table.
    run("create table T(id int identity(1,1) primary key,a nvarchar(10),b int default 5) create index IX on T(a) "
        "insert T(a) values('1') delete T insert T(a) values('2')");
    // Column a turns from text to int with its value kept, c fills the old row because of "with
    // values", and d stays NULL. The new row gets id 3, so the counter was carried over as well.
    EXPECT_EQ(
        show(
            "alter table T add c float default 0 with values,d bit alter table T alter column a int alter table T drop "
            "column b insert T(a) values('3') select * from T"),
        "2,2,0,NULL|3,3,0,NULL");
    // SQLite's name for an index has the table's name before it, here T.IX in the schema Company.
    // Both spellings of drop index lead to that one name, and the second has nothing left to drop.
    EXPECT_EQ(show("drop index T.IX drop index IX on T"), "! no such index: Company.T.IX");
}

TEST_F(Definitions, AnIndexIsReplacedOnlyOnRequestAndOnlyByOneThatItsRowsAllow) {
    // The rows differ in b but share a=1. An index on (a,b) can therefore be unique and one on a
    // alone can't, which the failing replacement below depends on.
    run("create table R(a int,b int) create unique index IX on R(a,b) insert R values(1,1),(1,2)");
    EXPECT_EQ(show("create index IX on R(a)").substr(0, 1), "!");
    // The replacement breaks on the two rows with a=1 when the old index is already due to go, so
    // the whole statement has to be undone and not just the new index left out.
    EXPECT_EQ(show("create unique index IX on R(a) with (drop_existing=on)").substr(0, 1), "!");
    EXPECT_EQ(show("insert R values(1,2)").substr(0, 1), "!");  // the old one stayed
    // The new index isn't unique, so the second (1,2) that was refused above now goes in and makes
    // three rows. The option also has to be found behind another one in the list.
    EXPECT_EQ(show("create index IX on R(a) with (fillfactor=80, drop_existing=on) insert R values(1,2) "
                   "select count(*) from R"),
              "3");
    // With drop_existing=on there must be an index to replace. With off the statement is a plain
    // create, so the same name succeeds on the next line.
    EXPECT_EQ(show("create index IY on R(a) with (drop_existing=on)"), "! There is no index IY.");
    EXPECT_EQ(show("create index IY on R(a) with (drop_existing=off) select 1"), "1");
}

// Without figures SQLite takes a new index for better than those that it knows, and those of before for better than it
// when the table has grown.
TEST_F(Definitions, ANewIndexOfACountedTableIsCountedToo) {
    // The figures of IX are taken at two rows and the third comes after them. Creating IY must
    // therefore count IX again too, or the two indexes would disagree about the size of the table.
    run("create table M(a int,b int) create index IX on M(a) insert M values(1,1),(2,1) update statistics M "
        "insert M values(3,1) create index IY on M(b)");
    sqlite3* file = nullptr;
    ASSERT_EQ(sqlite3_open((folder.path() + "/Company_data.mdf").toUtf8(), &file), SQLITE_OK);
    int counted = 0;
    // SQLite stops sqlite3_exec when the callback returns anything but 0, so the comma expression
    // counts the row and then yields 0.
    const auto count = [](void* rows, int, char**, char**) { return ++*static_cast<int*>(rows), 0; };
    // In LIKE the underscore stands for one character, so the pattern takes in M.IX and M.IY. The
    // figures begin with the number of rows, hence '3 %'. If the query failed, counted would stay
    // 0 and the test would fail below.
    sqlite3_exec(file, "SELECT 1 FROM sqlite_stat1 WHERE idx LIKE 'M.I_' AND stat LIKE '3 %'", count, &counted,
                 nullptr);
    sqlite3_close(file);
    EXPECT_EQ(counted, 2);
}

TEST_F(Definitions, AnIndexOfMissingValuesStaysThatOfMissingValues) {
    // Both rows have b=1, yet the unique index takes them, because it holds only rows whose a is
    // NULL and here a is 1 and 2.
    run("create table M(a int,b int) create unique index IX on M(b) where a is null insert M values(1,1),(2,1)");
    // The update finds no row with a missing a. The row inserted after it is the first that
    // belongs in the index, and it arrives when the table already has its new column.
    EXPECT_EQ(show("alter table M add c int update M set a=3 where a is null insert M(b) values(5) select a,b from M"),
              "1,1|2,1|NULL,5");
    // A second row with a NULL and b=5 must clash. If the index had lost its condition when the
    // column was added, the rows (1,1) and (2,1) could not have stayed together.
    EXPECT_EQ(show("insert M(b) values(5)").substr(0, 1), "!");
    EXPECT_EQ(show("create index IY on M(b) where a=1").substr(0, 1), "!");
    run("create unique index IZ on M(a) where a is not null");
    // The reverse condition: a=2 is already there among the rows that have a value, so IZ refuses
    // it although b=7 is new.
    EXPECT_EQ(show("insert M values(2,7)").substr(0, 1), "!");
}

TEST_F(Definitions, OldRowsGetTheDefaultOfANewColumnOnlyIfTheyMust) {
    // The old row stays NULL in d and f, which may be NULL, but gets 9 in e, which may not, and 7
    // in g because of "with values". The new row gets the defaults 8, 9 and 7, while its explicit
    // NULL for f isn't replaced by getdate().
    EXPECT_EQ(
        show("create table N(a int) insert N values(1) alter table N add d int default 8,e int not null default 9 "
             "alter table N add f datetime default getdate(),g int default 7 with values insert N(a,f) values(2,null) "
             "select * from N"),
        "1,NULL,9,NULL,7|2,8,9,NULL,7");
}

// The condition is worked out before the sums where that makes no difference, and only there.
TEST_F(Definitions, AConditionOnAViewLeavesItsRunningSumsAlone) {
    // 'A' and 'a ' are equal to the server, so rows 1, 2 and 4 share one running sum: 1, 3, 11.
    // The row number n starts anew for each kind as well, so row 2 has n=1 and row 4 has n=2.
    run(R"(create table L(id int,code nvarchar(9),kind nvarchar(9),amount int)
        insert L values(1,'A','x',1),(2,'a ','y',2),(3,'B','x',4),(4,'A','x',8)
        go
        create view Running as select id,code as account,kind,total,row_number() over(partition by code,kind order by id) n
        from (select id,code,kind,sum(amount) over(partition by code order by id) total from L) s)");
    const char* all = "select id,total,n from Running where %1 order by id";
    // The sum is partitioned by code alone. A condition on account may go inside, since it takes
    // or leaves whole partitions; one on kind may not. With kind='x' applied first, row 4 would
    // show 1+8=9 instead of 11. The "or" ties both columns together, and n exists only after the
    // numbering.
    for (const auto& [condition, rows] : {std::pair{"account='a'", "1,1,1|2,3,1|4,11,2"},
                                          {"kind='x'", "1,1,1|3,4,1|4,11,2"},
                                          {"account='A' and kind='x'", "1,1,1|4,11,2"},
                                          {"account='a' or kind='x'", "1,1,1|2,3,1|3,4,1|4,11,2"},
                                          {"Running.account='B' and n=1", "3,4,1"}})
        EXPECT_EQ(show(QString(all).arg(condition)), rows) << condition;
    // The condition on r belongs to the join, so rows 1, 2 and 4 of L stay and get NULL where the
    // view has no row of account B. Treated as a filter on the result, it would remove them all.
    EXPECT_EQ(show("select l.id,r.total from L l left join Running r on r.id=l.id and r.account='B' where l.code='A'"),
              "1,NULL|2,NULL|4,NULL");
}

TEST_F(Definitions, AViewCanBeDroppedAfterItsTable) {
    run("create table Z(a int)\ngo\ncreate view V as select a from Z");
    // Once Z is gone V can't be read any more, but dropping it needs only its name. The first
    // select has no rows, which is why the text starts with '#'.
    EXPECT_EQ(show("select * from V drop table Z drop view V select count(*) from sysobjects where name='V'"), "#0");
}

TEST_F(Definitions, ATriggerNeedNotReadItsRows) {
    run("create table G(a int) create table L(n int)\ngo\ncreate trigger T on G after insert,update,delete as insert L "
        "values(1)");
    // Three statements fire the trigger, each on two rows, so L gets 3 rows and not 6. The trigger
    // names neither inserted nor deleted, and must still run once for each statement.
    EXPECT_EQ(show("insert G values(1),(2) update G set a=3 delete G select count(*) from L"), "3");
}

TEST_F(Definitions, ViewsKnowTheTypesOfTheirColumns) {
    run("create table T(id int identity(1,1) primary key,code nvarchar(10),n int,done bit) insert T(code,n,done) "
        "values('7',3,1),('07',null,0)");
    // Each column is an expression whose type must be worked out: code stays text, n is a float in
    // which the missing value becomes 0, and done stays a bit, which is why it shows as True and
    // not 1.
    run("create view V as select top 100 percent id,code+'' as code,cast(isnull(n,'') as float) as n,case when n=3 "
        "then done end done from T order by id desc");
    EXPECT_EQ(show("select * from V"), "2,07,0,NULL|1,7,3,True");
    // Against the number 7 the text is converted, so '7' and '07' both match, and n='' means n=0,
    // which leaves row 2. Against '07 ' it is compared as text with the trailing blank ignored, so
    // '7' doesn't match.
    EXPECT_EQ(show("select id from V where code=7 and n='' select id from V where code='07 ' and done is null"), "2#2");
    EXPECT_EQ(show("create view V as select 1 a"), "! There is already a table V.");
    EXPECT_EQ(show("alter view V as select 1 a select a from V drop view V select a from V"), "! There is no table V.");
}

TEST_F(Definitions, ViewsOfOneTableTakeUpdates) {
    run("create table M(id int identity(1,1) primary key,code nvarchar(9),name nvarchar(9)) insert M(code,name) "
        "values('1','a'),('2','b') create table R(code nvarchar(9),n float) insert R values('1',2),('1',3)");
    // twin is a plain column under another name and can be traced back to code. total comes from a
    // subquery, so it can be read in a condition but not written.
    run("create view V as select m.*,m.code as twin,isnull((select sum(n) from R where R.code=m.code),0) as total from "
        "M m");
    // For code '1' the total is 2+3=5, so the computed column helps to choose the row although
    // only name is written.
    EXPECT_EQ(show("update V set name='x' where twin='1' and total=5 select name from M"), "x|b");
    EXPECT_EQ(show("delete V where twin='2' insert V(code,name) values('3','c') select code from M"), "1|3");
    EXPECT_EQ(show("update V set total=1"), "! The column total of V is computed.");
}

// inserted and deleted hold all rows of the statement; what a trigger writes fires none.
TEST_F(Definitions, TriggersRunOnceAStatement) {
    // The trigger G updates its own table. If that update fired G again, mark would rise by more
    // than 1 a statement and L would get further rows.
    run("create table T(id int identity(1,1) primary key,code nvarchar(9),mark int default 0) create table L(what "
        "nvarchar(20),n int)\ngo\n"
        "create trigger G on T after insert,update as begin update T set mark=mark+1 where code in (select code from "
        "inserted union select code from deleted) "
        "insert L select 'changed',count(*) from inserted end;\ngo\n"
        "create trigger D on T after delete as insert L select 'deleted '+max(code),count(*) from deleted");
    // The count is that of the insert alone; the three updates and the row in L that the trigger
    // adds are left out.
    EXPECT_EQ(run("insert T(code) values('a'),('a'),('b')").rowsAffected, 3);
    EXPECT_EQ(show("select mark from T select * from L"), "1|1|1#changed,3");
    // Row 1 goes from 'a' to 'b', so deleted holds 'a' and inserted holds 'b'. Together they reach
    // all three rows, and each mark goes from 1 to 2.
    EXPECT_EQ(show("update T set code='b' where id=1 select mark from T"), "2|2|2");
    // With G off the marks stay at 0 and L keeps its two rows, one from the insert and one from
    // the update before. The names of table and trigger are found in either case.
    EXPECT_EQ(show("ALTER TABLE t DISABLE TRIGGER g update T set mark=0 ALTER TABLE t ENABLE TRIGGER g select mark "
                   "from T select count(*) from L"),
              "0|0|0#2");
    EXPECT_EQ(show("delete T where code='b' select top 1 * from L where what like 'del%'"), "deleted b,2");
    EXPECT_EQ(show("alter table T disable trigger nothing"), "! The table T has no trigger nothing.");
}

TEST_F(Definitions, TriggersReadTheirRowsAlsoOnceTheTableHasOtherColumns) {
    run("create table T(a int) create table L(n int)\ngo\ncreate trigger G on T after insert as insert L select a from "
        "(select * from inserted) i");
    // The star in the trigger stands for the columns that T has when it fires. After the added and
    // the dropped column, a must still be found by its name.
    EXPECT_EQ(show("alter table T add b int insert T(a) values(7),(8) select n from L"), "7|8");
    EXPECT_EQ(show("alter table T drop column b insert T values(9) select n from L"), "7|8|9");
    // A change of the table must not switch a disabled trigger on again, so the 1 never reaches L.
    EXPECT_EQ(show("alter table T disable trigger G alter table T add c int insert T(a) values(1) select n from L"),
              "7|8|9");
    EXPECT_EQ(show("create table #T(a int) alter table #T add b int insert #T values(1,2) select * from #T"), "1,2");
}

TEST_F(Definitions, ATriggerThatFailsUndoesItsStatement) {
    run("create table T(a int) create table U(a int primary key) insert U values(1)\ngo\ncreate trigger G on T after "
        "insert as insert U select a from inserted");
    // The message names the trigger and counts the line within its text, not within the batch that
    // made the insert.
    EXPECT_TRUE(show("insert T values(1)").starts_with("! Trigger G, line 1: "));
    EXPECT_EQ(show("select count(*) from T"), "0");
    // After the failure the connection must work as before: other tables take rows, and the
    // trigger adds 5 to the 1 in U.
    EXPECT_EQ(show("create table X(a int primary key) insert X values(1) insert T values(5) select count(*) from U"),
              "2");
    EXPECT_TRUE(show("insert T select 6 union all select 'x'").starts_with('!'));  // fails after its first row
    // Had the 6 of the failed insert stayed among the rows kept for the trigger, it would come
    // into U here beside the 7.
    EXPECT_EQ(show("insert T values(7) select a from U where a>5"), "7");
}

TEST_F(Definitions, Procedures) {
    run("create procedure P @a nvarchar(20)='d',@b int=2,@c int=0 output as begin set @c=@b*2 select @a,@b return 7 "
        "end\ngo\ncreate proc Q as return");
    // Missing arguments take their defaults, named ones may come in any order, and '5' becomes an
    // int. The bare word selectsale is a text, although it begins like a statement.
    EXPECT_EQ(show("exec P exec  p @b= '5' ,@a='x' Exec P selectsale,1"), "d,2#x,5#selectsale,1");
    // @c is worked out as 4*2=8 and comes back in @x because of "output" at the call, while @r
    // takes the returned 7.
    EXPECT_EQ(show("declare @x int,@r int exec @r=P 'q',4,@x output select @x,@r"), "q,4#8,7");
    EXPECT_EQ(show("exec P @no=1"), "! P has no parameter @no.");
    EXPECT_EQ(show("exec Nothing"), "! There is no procedure Nothing.");
    // A native procedure gets its arguments in the declared order, so @b is arguments[1] even when
    // the call names only @b.
    server.registerProcedure(QStringLiteral("Native"), {QStringLiteral("@a"), QStringLiteral("@b")},
                             [](Connection& caller, const QVariantList& arguments) {
                                 return caller.run(QStringLiteral("select ") + literal(arguments[1].toString()));
                             });
    EXPECT_EQ(show("exec native @b='two'"), "two");
}

TEST_F(Definitions, Catalogs) {
    const QString file = folder.filePath(QStringLiteral("c.bak"));
    // The backup is made between the two inserts, so the file has one row and the live table two.
    // That tells the restored catalog from the original below.
    run(QStringLiteral(
            "create table T(a int) insert T values(1) BACKUP DATABASE Company TO DISK='%1' insert T values(2)")
            .arg(file));
    run(QStringLiteral(
            "RESTORE DATABASE [VOKTmp] FROM DISK = '%1' WITH MOVE 'Company' TO '%2', MOVE 'Company_log' TO '%3'")
            .arg(file, folder.filePath(QStringLiteral("VOKTmp_data.mdf")),
                 folder.filePath(QStringLiteral("VOKTmp_log.ldf"))));
    EXPECT_EQ(show("select count(*) from VOKTmp.dbo.T select count(*) from T"), "1#2");
    run("Use Master ALTER DATABASE VOKTmp SET OFFLINE WITH ROLLBACK IMMEDIATE");
    EXPECT_TRUE(show("select * from VOKTmp.dbo.T").starts_with('!'));
    // The connection has to leave VOKTmp before it is detached, hence the second "Use Master".
    run("ALTER DATABASE VOKTmp SET ONLINE ALTER DATABASE VOKTmp MODIFY FILE (NAME=Company,NEWNAME=VOKTmp) DBCC "
        "SHRINKDATABASE (VOKTmp, 10) "
        "Use VOKTmp Dbcc Shrinkfile(1,1) Use Master exec sp_detach_db 'VOKTmp'");
    EXPECT_FALSE(server.hasCatalog(QStringLiteral("VOKTmp")));
    // Detaching leaves the data file in the folder, so it can be attached under a name that it
    // never had.
    run(QStringLiteral("EXEC sp_attach_db @dbname = N'Again', @filename1 = N'%1'")
            .arg(folder.filePath(QStringLiteral("VOKTmp_data.mdf"))));
    EXPECT_EQ(show("select a from Again..T DROP DATABASE [Again]"), "1");
    EXPECT_EQ(connection->catalog().toLower(), QStringLiteral("master"));
}
