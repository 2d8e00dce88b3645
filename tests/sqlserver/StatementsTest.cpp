// Statements of every kind that definitions, scripts and updates send, and what they must give.
#include "SqlTest.h"

#include "sqlserver/language/Lexer.h"

#include <ctime>

namespace {

// Runs tables of statements against a few seeded rows and compares each outcome with a short text.
// Two parameterised tests take every case of the tables: one sends it as written, the other with
// its letter case flipped and its blanks doubled. GoogleTest builds a new fixture, and with it a
// new server, for each run, so a case may change or drop tables without touching the next. The
// tests at the end need other data or a strict server and set these up themselves.
struct Statements : SqlTest, testing::WithParamInterface<SqlCase> {
    // The base constructor has already connected to Company, so names without a database are
    // created there and only Objects and Users go to VOK. The expected results below depend on
    // these rows: a row more in Factor, Subject or m changes many counts, sums and next identity
    // values. Some values are odd on purpose of the cases: the third Factor has an empty
    // SubjectCode and the fourth a null one, '0114' has a leading zero, and the '' given for S13
    // is stored as 0.
    Statements() {
        run(R"(
            create table [VOK].[dbo].[Objects] (ObjectID int IDENTITY(1,1) PRIMARY KEY, Name nvarchar(50), Active bit default 1)
            create table VOK.dbo.Users (U11 int identity(1,1) primary key, UserName nvarchar(50))
            insert into VOK.dbo.Objects(Name) values ('SaleInvoice'),('Subject')
            insert into VOK.dbo.Users(UserName) values ('Ali')

            CREATE TABLE Subject (SubjectId int IDENTITY(1,1) PRIMARY KEY, SubjectCode nvarchar(50), SubjectName nvarchar(255),
                ParentCode nvarchar(50), S13 float, Relation bit)
            CREATE UNIQUE INDEX IX_Subject_0 ON Subject (SubjectCode)
            INSERT INTO Subject (SubjectCode, SubjectName, ParentCode, S13, Relation)
                VALUES ('1','Assets','0',0,1),('103','Banks','1',2.5,0),('103001','Melli','103','',True),('0114','Zero','1',7,False)
            CREATE TABLE Factor (FactorId int IDENTITY(1,1) PRIMARY KEY, FactorNum int, FactorDate nvarchar(10), AType int, SubjectCode nvarchar(50), Price float, SanadYear int)
            INSERT INTO Factor (FactorNum, FactorDate, AType, SubjectCode, Price, SanadYear) VALUES
                (1,'1403/01/05',9,'103001',10.5,1403),(2,'1403/01/05',11,'103',20,'1403'),(3,'1403/02/01',9,'',0.1,1403),(4,'1402/12/29',9,null,0.2,1402)

            create table m(p money, q int, d decimal(18,2), f float, b bit, w nvarchar(5), t datetime)
            insert m values (1000,8,1,null,1,'True','2024-03-01 10:30'),(1000,8,2,null,0,'x',null)
        )");
    }
};

// How names, blanks and comments are read. In the first case a lone carriage return must end the
// comment: the WHERE then counts the two subjects under '1', while a comment running on would
// swallow it and count all four. Objects exists only in VOK, yet is found from Company without a
// prefix. A number ends where a letter begins, so 12Where is 12 and a keyword, and a closing quote
// may touch the next word.
constexpr SqlCase names[] = {
    {"-- note\rselect count(*) from Subject -- all?\rwhere ParentCode='1'", "2"},
    {"select [SubjectName] from [dbo].[Subject] where SubjectCode='1'", "Assets"},
    {"Select  Name  From  [VOK].[dbo].[Objects]  Where  ObjectID=2 ", "Subject"},
    {"select VOK.dbo.Objects.Name from VOK.dbo.Objects where ObjectID=1", "SaleInvoice"},
    {"select Name from Objects where ObjectID=1", "SaleInvoice"},
    {"select subjectname from SUBJECT where subjectcode=N'103' and S13=2.5", "Banks"},
    {"select count(*) from Subject where Relation=True", "2"},
    {"select count(*) from Subject where Relation='True'", "2"},
    {"select SubjectName from Subject where SubjectCode='103'And ParentCode='1'", "Banks"},
    {"select count(*) from Subject where(SubjectCode='103')or(SubjectCode='1')", "2"},
    {"update Factor set Price=12Where FactorNum=3 select Price from Factor where FactorNum=3", "12"},
    {"select max(FactorId) id from Factor", "4"},
    {"Select Max(FactorId)as M from Factor", "4"},
    {"select SubjectName 'All_Names' from Subject where SubjectCode='1'", "Assets"},
    {"select D = CASE WHEN FactorNum=1 THEN 'one' ELSE 'more' END from Factor where FactorNum<3 order by D desc",
     "one|more"},
};

// What happens when types meet. A number compared with a text column compares as a number, so 114
// finds '0114'. An empty text counts as 0 there, so SubjectCode=0 finds the third Factor but not
// the fourth, whose code is null. A CASE with '' and 0 is a number in both branches and gives 0.
// Plus adds when one side is a number, 1+'1' being 2, and joins when both are texts. Only text
// that is no number at all, like 'abc', fails on its way into a float.
constexpr SqlCase values[] = {
    {"select SubjectName from Subject where SubjectCode=114", "Zero"},
    {"select SubjectName from Subject where SubjectCode=103", "Banks"},
    {"select SubjectName from Subject where SubjectCode in (103,'1') order by SubjectName", "Assets|Banks"},
    {"select count(*) from Factor where SubjectCode=0", "1"},
    {"select count(*) from Factor where SubjectCode is null", "1"},
    {"select count(*) from Factor where SanadYear='1403' and AType='9'", "2"},
    {"select count(*) from Factor where Price=''", "0"},
    {"select S13,Relation from Subject where SubjectCode='103001'", "0,True"},
    {"select SubjectCode from Subject where SubjectName='MELLI  '", "103001"},
    {"select Sum(Price) from Factor where FactorNum in (3,4)", "0.3"},
    {"select sum(Price) from Factor where 1=2", "NULL"},
    {"select FactorNum+'1' from Factor where FactorNum=1", "2"},
    {"select SubjectCode+'zz' from Subject where SubjectCode='1'", "1zz"},
    {"select isnull(SubjectCode,'')+'-'+isnull(null,'x') from Factor where FactorNum=4", "-x"},
    {"select case when 1=1 then '' else 0 end", "0"},
    {"select isnull(Price,'') from Factor where FactorNum=2", "20"},
    {"insert into Subject(SubjectCode,S13) values('x','abc')", "! The text 'abc' can't be converted to float."},
};

// Queries that only read. In the ORDER BY with - AType, Factor 4 has the earliest date; 1 and 2
// share the next one, where -11 sorts before -9, so 2 precedes 1; then comes 3. In the correlated
// LIKE, code '1' becomes the pattern '1%' and counts the Factors with '103001' and '103'. A left
// join keeps Factor 4, whose null code matches no Subject, with NULL for the name.
constexpr SqlCase selects[] = {
    {"select TOP 2 FactorNum from Factor ORDER BY FactorNum desc", "4|3"},
    {"select distinct FactorDate from Factor where AType=9 order by FactorDate", "1402/12/29|1403/01/05|1403/02/01"},
    {"select case AType when 9 then 's' when 11 then 'p' end from Factor order by FactorNum", "s|p|s|s"},
    {"select 1 a union all select 2 union select 2 order by a desc", "2|1"},
    {"select count(*) from Factor where ((select max(AType) from Factor)+1>9 and ((select 1)+1)*2=4)", "4"},
    {"select count(*) from ((select 1 a) union all (select 2)) u where a in ((select 2),5)", "1"},
    {"select left(FactorDate,7),count(*) from Factor group by left(FactorDate,7) having count(*)>1", "1403/01,2"},
    {"select x.n from (select FactorNum n from Factor) x where x.n>3", "4"},
    {"select f.FactorNum,s.SubjectName from Factor f inner join (select SubjectCode,SubjectName from Subject) s on "
     "s.SubjectCode=f.SubjectCode order by 1",
     "1,Melli|2,Banks"},
    {"select f.FactorNum,s.SubjectName from Factor f left join Subject s on s.SubjectCode=f.SubjectCode where "
     "f.FactorNum in (1,4) order by f.FactorNum",
     "1,Melli|4,NULL"},
    {"select FactorNum from Factor where FactorId in (select max(FactorId) id from Factor group by FactorDate) order "
     "by FactorNum",
     "2|3|4"},
    {"select FactorNum from Factor where not (FactorNum in (1,2)) order by FactorNum", "3|4"},
    {"select 1 where not 'u' in (select UserName from VOK.dbo.Users)", "1"},
    {"select 0,'u' where not exists(select 1 from Factor where FactorNum=9)", "0,u"},
    {"select * from Factor where 1=2", ""},
    {"select FactorNum from Factor ORDER BY FactorDate, - AType, factorNum*-1", "4|2|1|3"},
    {"select FactorNum from Factor where SubjectCode like '103%' order by FactorNum", "1|2"},
    {"select SubjectCode,(select count(*) from Factor f where f.SubjectCode like s.SubjectCode+'%') from Subject s "
     "order by "
     "SubjectCode",
     "0114,0|1,2|103,2|103001,1"},
    {"select FactorNum from Factor where SubjectCode like '10[0-3]%1' or FactorDate like '%[^0-9]29'", "1|4"},
    {"select FactorNum from Factor where FactorNum between '2' and 3 order by 1", "2|3"},
    {"select SubjectName from Subject where SubjectCode between '103' and '103'+'zz' order by 1", "Banks|Melli"},
};

constexpr SqlCase writes[] = {
    {"INSERT INTO Subject SELECT SubjectCode+'9',SubjectName,ParentCode,S13,Relation FROM Subject where "
     "SubjectCode='1' select SubjectName from Subject where SubjectCode='19'",
     "Assets"},
    {"insert Subject(SubjectCode,SubjectCode) values ('1','2')", "! The column SubjectCode is named twice."},
    {"insert into Subject(SubjectCode) values('1')", "! UNIQUE constraint failed: Subject.SubjectCode"},
    {"create table B(id int identity(1,1),n nvarchar(5)) insert into B DEFAULT VALUES insert into B default values "
     "select * from B",
     "1,NULL|2,NULL"},
    {"create table B(a int,p decimal(18,2) default 0.256) alter table B add q numeric(9,1) default 1.55 insert into B(a) "
     "values(1) select p,q from B",
     "0.26,1.6"},
    {"update Factor SET FactorNum=FactorNum+1 where FactorNum=4 select max(FactorNum) from Factor", "5"},
    {"update Factor SET FactorNum=(select max(FactorNum)+1 from Factor) where AType=9 select FactorNum from Factor "
     "order by FactorId",
     "5|2|5|5"},
    {"update Factor set Price=112,SanadYear=112*AType where FactorNum=1 select Price,SanadYear from Factor where "
     "FactorNum=1",
     "112,1008"},
    {"create table #M(c nvarchar(50),n int) insert into #M select SubjectCode,7 from Subject UPDATE Factor SET "
     "AType=#M.n FROM #M,Factor WHERE Factor.SubjectCode=#M.c select AType from Factor order by FactorId drop table  "
     "#M",
     "7|7|9|9"},
    {"UPDATE Factor SET Factor.Price=Subject.S13 FROM Factor INNER JOIN Subject ON "
     "Subject.SubjectCode=Factor.SubjectCode select Price from Factor order by FactorId",
     "0|2.5|0.1|0.2"},
    {"Delete Factor where FactorNum=1 select count(*) from Factor", "3"},
    {"truncate table [VOK].[dbo].[Users] select count(*) from VOK.dbo.Users", "0"},
    {"insert into VOK.dbo.Users(UserName) values('B') delete from Factor update Subject set S13=9 select (select "
     "count(*) from Factor),sum(S13),(select count(*) from VOK..Users) from Subject",
     "0,36,2"},
    {"SELECT * INTO S101 FROM Factor WHERE 1=2 insert into S101(FactorNum,Price) values('5','') select "
     "FactorId,FactorNum,Price from S101 drop table S101 select * from S101",
     "! There is no table S101."},
    {"SELECT * INTO S101 FROM Factor WHERE 1=2 insert into S101(FactorNum,Price) values('5','') select "
     "FactorId,FactorNum,Price from S101",
     "1,5,0"},
    {"insert into Subject(SubjectId,SubjectCode) values(50,'77')",
     "! The identity column SubjectId of Subject takes no value while IDENTITY_INSERT is off."},
    {"SET IDENTITY_INSERT Subject ON; insert into Subject(SubjectId,SubjectCode) values(50,'77') SET IDENTITY_INSERT "
     "Subject OFF insert into Subject(SubjectCode) values('78') select max(SubjectId),SCOPE_IDENTITY(),@@IDENTITY from "
     "Subject",
     "51,51,51"},
};

// Several statements in one batch: variables, loops, temporary tables, EXEC, transactions. A
// select that assigns runs its assignment once per row, so @s collects three dates and @n counts
// to 3. In the loop with continue, PRINT is skipped at 2 and adds no result set, so just the last
// select shows. GO on a line of its own parts the text into batches. The filtered index is
// accepted for a > '' and refused for a > 'b'. A rolled back delete leaves four rows, a committed
// one none.
constexpr SqlCase batches[] = {
    {"create table T(a nvarchar(9)) create index I on T(a) where a > '' insert T values(''),('x') select a from T where a > ''",
     "x"},
    {"create table T(a nvarchar(9)) create index I on T(a) where a > 'b'",
     "! An index with this WHERE is not supported."},
    {"declare @a nvarchar(15),@b nvarchar(20) set @a='103' select SubjectName from Subject where SubjectCode=@a",
     "Banks"},
    {"declare @a int select top 1 @a=FactorNum from Factor order by FactorNum desc select @a+1", "5"},
    {"declare @s nvarchar(50),@n int select @s='',@n=0 select @s=@s+','+FactorDate,@n=@n+1 from Factor where AType=9 "
     "select @s,@n",
     ",1403/01/05,1403/02/01,1402/12/29,3"},
    {"declare @t table(a int,b nvarchar(9)) insert @t values(1,'x') update @t set a=a+1 select * from @t delete @t "
     "select count(*) from @t",
     "2,x#0"},
    {"declare @i int set @i=0 WHILE @i<3 BEGIN set @i=@i+1 if @i=2 continue print @i END select @i", "3"},
    {"WHILE EXISTS (select * from Factor where FactorNum>2) BEGIN delete Factor where FactorId=(select max(FactorId) "
     "from Factor) END select count(*) from Factor",
     "2"},
    {"declare @s nvarchar(100) set @s='select SubjectName from Subject where SubjectCode=''1''' exec(@s) EXEC ('select "
     "5')",
     "Assets#5"},
    {"create table #R(a int,b nvarchar(9)) insert #R exec('select 1,''x'' union select 2,null') select * from #R",
     "1,x|2,NULL"},
    {"select 1\ngo\nselect 2\nGO  \n", "1#2"},
    {"begin try insert into Subject(SubjectCode) values('1') end try begin catch select 'caught' end catch", "caught"},
    {"if exists(select * from Factor) select 'y' else select 'n'", "y"},
    {"begin tran delete Factor rollback select count(*) from Factor begin tran delete Factor commit select count(*) "
     "from Factor",
     "4#0"},
    {"raiserror('bad %s',16,1,'thing')", "! bad thing"},
};

// Built-in functions and operators through whole statements. Division and remainder follow the
// operand types: 7/2 is 3 but 7/2.0 is 3.5, and sum(Price%3) adds 1.5, 2, 0.1 and 0.2 to 3.8.
// Round goes away from zero, so -2.5 becomes -3. In 7%(FactorNum-1) the first Factor makes the
// divisor 0, which fails the statement. Datediff counts crossed boundaries, so one day over New
// Year is a whole year. Count of a column skips null but keeps the empty text, giving 3 of 4.
constexpr SqlCase functions[] = {
    {"delete from Factor where FactorId=4 select ident_current('Factor')", "4"},
    {"select convert(int,'12'),cast('7' as int),cast(12.5 as nvarchar(255)),cast('2.5' as float),cast('True' as "
     "bit),convert(int,'')",
     "12,7,12.5,2.5,True,0"},
    {"select convert(int,'x1')", "! The text 'x1' can't be converted to int"},
    {"select isnumeric('12'),isnumeric('a'),len('ab  '),left('abc',2),substring('abcd',2,2),ltrim(rtrim('  a "
     "'))+'.',lower('AB')",
     "1,0,2,ab,bc,a.,ab"},
    {"select round(2.5,0),round(-2.5,0),round(2.675,2),nullif('a','A'),nullif(1,0),7/2,7/2.0,7%4",
     "3,-3,2.68,NULL,1,3,3.5,3"},
    {"select 5.5%2,-7%3,12.3%0.1,sum(Price%3) from Factor", "1.5,-1,0,3.8"},
    {"select 7%(FactorNum-1) from Factor", "! Divide by zero error encountered"},
    {"select "
     "datediff(day,'2024-02-28','2024-03-01'),datediff(year,'2023-12-31','2024-01-01'),replace('aXa','x','b'),"
     "charindex('c','abc')",
     "2,1,aba,3"},
    {"select count(*),count(SubjectCode),min(SubjectCode),max(Price),count(distinct SubjectCode) from Factor",
     "4,3,,20,3"},
    {"select row_number() over(order by Price desc) n,FactorNum from Factor where AType=9 order by n", "1,1|2,4|3,3"},
    {"select FactorNum,lead(FactorNum) over(partition by AType order by FactorNum) n from Factor where AType=9",
     "1,3|3,4|4,NULL"},
};

constexpr SqlCase numberTypes[] = {
    {"declare @a float set @a=7 select @a/2", "3.5"},
    {"exec('create proc p1 @a float,@b float as select @a/@b') exec p1 7,2", "3.5"},
    {"select top 1 p/q/2,isnull(f,7)/2,(case when q=8 then 1 else f end)/2,power(d+1,-1) from m", "62.5,3.5,0.5,0.5"},
    {"select avg(d),avg(q+b),sum(d)/2 from m", "1.5,8,1.5"},
    {"select min(x/2) from (select 1 x union all select 2.5) u", "0.5"},
    {"select 7/-1/2,isnull(nullif(1,1),2.5)", "-3,2"},
    {"declare @d decimal(18,2)=10.0/3 select @d,cast(@d*3 as varchar(9)),cast(-@d+1.005 as varchar(9))",
     "3.33,9.99,-2.325"},
    {"select cast(cast(1.56 as money) as int),cast(cast(1.56 as decimal(9,2)) as int)", "2,1"},
    {"select cast(cast(12.5 as decimal(9,2)) as varchar(9)),cast(sum(d) as varchar(9)) from m", "12.50,3.00"},
    {"declare @m money=1234567.5 select convert(varchar(30),@m,1),convert(varchar(30),@m),convert(varchar(30),@m,2)",
     "1,234,567.50,1234567.50,1234567.5000"},
    {"update m set w=d,q=p+cast(0.6 as money) select w,q from m", "1.00,1001|2.00,1001"},
    {"select floor(1.15*100),cast(0.29*100 as int),ceiling(1.1*100),floor(-1.5),ceiling(1.0001)", "115,29,110,-2,2"},
    {"update m set f=1.15 select top 1 floor(f*100),cast(f*100 as int),ceiling((f-0.05)*100) from m", "115,115,110"},
    {"update m set d=0.29,p=100 select count(*) from m where d*p=29 and d+1000000-1000000=0.29", "2"},
    {"exec('select 1.5*1.5') exec('select 1.25*1.25')", "2.25#1.5625"},
    {"declare @m money=1.56,@a int,@b int,@s varchar(9) declare @c int=@m set @a=@m select @b=@m,@s=@m+1.04 "
     "select @a,@b,@c,@s",
     "2,2,2,2.6000"},
    {"declare @i int=0 select @i=@i+p*cast(0.0006 as money) from m select @i", "2"},
    {"exec('create proc p1 @i int,@m money output as set @m=@i+0.6') "
     "declare @m money=1.56,@i int exec p1 @m,@i output select @i",
     "3"},
    {"select top 1 p/7,cast(p/7 as int),cast(avg(p)/7 as varchar(9)) from m group by p", "142.8571,143,142.86"},
    {"exec('select 3000*9/16') exec('select 3000000001*9/16')", "1687#1687500000.5625"},
    {"select cast(123456789012.3456 as money),cast(99999999999999.9 as float)", "123456789012.3456,99999999999999.9"},
    {"select 9007199254740992+1", "9007199254740993"},
    {"update m set b=~b select b from m", "False|True"},
    {"select count(*) from m where b=w select count(*) from m where b in (select w from m)", "1#1"},
    {"declare @c char(3)='a' select cast('ab' as char(5))+'.',@c+'.'", "ab   .,a  ."},
};

// Dates as numbers, texts and parts. A number added to a datetime counts days, so -0.5 turns 10:30
// on March 1 into 22:30 on February 29. A datetime added to another counts from 1900-01-01, so
// '1900-01-02 01:00' adds a day and an hour. A date variable drops the time it is given. In the
// isnull case a text with slashes stands in for the null t, and both rows must count: the
// comparison has to be one of dates, not of characters. The view must hand on the money type, or
// 7/2 would be 3.
constexpr SqlCase dates[] = {
    {"select cast('2024-03-01' as datetime)+1,max(t)-0.5 from m", "2024-03-02 00:00:00.000,2024-02-29 22:30:00.000"},
    {"select t+cast('1900-01-02 01:00' as datetime),cast(t-'2024-02-28' as int) from m where b=1",
     "2024-03-02 11:30:00.000,2"},
    {"select count(*) from m where t<getdate()-30", "1"},
    {"declare @d datetime='2024/03/01' select count(*) from m where t>=@d", "1"},
    {"select count(*) from m where cast(t as date)='2024-03-01' and cast(t as time)='10:30'", "1"},
    {"declare @d date='2024-03-01 10:30' select cast(@d as varchar(30)),dateadd(day,datediff(day,0,@d),0)",
     "2024-03-01,2024-03-01 00:00:00.000"},
    {"select count(*) from m where isnull(t,'2024/03/02')>'2024-03-01' and isnull(t,'2024/03/02')<'2024-03-03'", "2"},
    {"select CAST(t AS DATE),cast(t as time),max(cast(t as date)) from m where b=1 group by t",
     "2024-03-01,10:30:00.000,2024-03-01"},
    {"declare @d date='2024-03-01',@s varchar(30) set @s=@d select @s", "2024-03-01"},
    {"use master exec('create view v as select cast(7 as money) p') select p/2 from v", "3.5"},
    {"declare @d datetime='soon'", "! The text 'soon' is no date"},
};

// Sub-selects as values, the GROUP BY rule and the order of set operators. A sub-select with two
// rows is an error, with none it is NULL. An expression may be grouped as a whole: left(w,1) is
// then allowed but left(w,2) is not, and w and m.w are the same column. The aggregate max(m.d)
// inside a sub-select belongs to the outer query: 3+2 gives 5. INTERSECT binds tighter than UNION,
// so 1 union (2 intersect 2) gives 1 and 2; from left to right only 2 would remain.
constexpr SqlCase groups[] = {
    {"select (select d from m where q=8)", "! A sub-select that stands for a value gave more than one row."},
    {"declare @x int set @x=(select top 2 f from m)", "! A sub-select that stands for a value gave more than one row."},
    {"select (select d from m where d=FactorNum),(select top 1 d from m order by d desc),(select distinct q from m) "
     "from Factor",
     "1,2,8|2,2,8|NULL,2,8|NULL,2,8"},
    {"select q,d from m group by q", "! The column d is neither in GROUP BY nor inside an aggregate."},
    {"select q,sum(d) from m", "! The column q is neither in GROUP BY nor inside an aggregate."},
    {"select * from m group by p", "! The column q is neither in GROUP BY nor inside an aggregate."},
    {"select q from m group by q having d>1", "! The column d is neither in GROUP BY nor inside an aggregate."},
    {"select q from m group by q order by d", "! The column d is neither in GROUP BY nor inside an aggregate."},
    {"select (select count(*) from Factor where FactorNum=m.d) from m group by q",
     "! The column m.d is neither in GROUP BY nor inside an aggregate."},
    {"exec('select left(w,1) from m group by left(w,1)') exec('select left(w,2) from m group by left(w,1)')",
     "! The column w is neither in GROUP BY nor inside an aggregate."},
    {"select m.q+1,left(w,1)+'.',sum(sum(d)) over() from m group by q,left(m.w,1) order by left(w,1)", "9,T.,3|9,x.,3"},
    {"select d,sum(d) over() from m where exists(select * from m group by q having count(*)>1)", "1,3|2,3"},
    {"select q,(select FactorNum+max(m.d) from Factor where FactorId=3) from m group by q", "8,5"},
    {"select 1 union select 2 intersect select 2", "1|2"},
    {"select 1 union select 3 except select 3 intersect select 4 union select 5", "1|3|5"},
};

// What lives how long across procedures, loops and transactions. The procedure's insert gets
// identity 2 in its own scope: outside, scope_identity() stays 5 while @@identity shows 2. A
// DECLARE without a value does not reset its variable on the second pass of a loop, so @s reaches
// 2. Rows in table variables survive a rollback that brings the rows of m back. A raised message
// has the number 50000 even if its text reads like a built-in error. Settings and collations that
// would change results are refused instead of ignored.
constexpr SqlCase scripts[] = {
    {"insert Subject(SubjectCode) values('9') exec('create proc p2 as insert VOK..Users default values select "
     "scope_identity()') exec p2 select scope_identity(),@@identity",
     "2#5,2"},
    {"insert Subject(SubjectCode) values('9') exec('select scope_identity() insert VOK..Users default values') select "
     "scope_identity()",
     "NULL#5"},
    {"declare @i int=0 while @i<2 begin declare @s int set @s=isnull(@s,0)+1 set @i=@i+1 end select @s", "2"},
    {"declare @t table(a int) begin tran insert @t values(1) declare @u table(b nvarchar(5)) insert @u values('x') "
     "delete m rollback select a,b,(select count(*) from m) from @t,@u",
     "1,x,2"},
    {"begin try insert Subject(SubjectCode) values('1') end try begin catch select error_number() end catch", "2627"},
    {"begin try raiserror('Divide by zero',16,1) end try begin catch select error_number() end catch", "50000"},
    {"declare @r int exec @r=sp_executesql N'select 1' select @r", "1#0"},
    {"declare @c int=5 select top 1 @c=@c+FactorNum from Factor order by FactorNum desc select @c", "9"},
    {"declare @s nvarchar(50)='' select @s=@s+case when @s='' then '' else ',' end+cast(sum(FactorNum) as varchar) "
     "from Factor group by FactorDate order by FactorDate desc select @s",
     "3,3,4"},
    {"declare @n int=1 select top 1 @n=FactorNum from Factor where FactorNum>@n order by FactorNum select @n", "2"},
    {"select 1 where 'a'='A' collate Latin1_General_CS_AS", "! COLLATE Latin1_General_CS_AS is not supported."},
    {"set ansi_nulls on set nocount off select 1 where 'a'='A' collate Arabic_CI_AS", "1"},
    {"set ansi_nulls off", "! SET ANSI_NULLS OFF is not supported."},
    {"set nocount,concat_null_yields_null off", "! SET CONCAT_NULL_YIELDS_NULL OFF is not supported."},
};

// Cases run only through such a line, so a new table needs its own. Each line feeds both TEST_P
// bodies, and the index in a test's name is the case's position in its table.
INSTANTIATE_TEST_SUITE_P(NumberTypes, Statements, testing::ValuesIn(numberTypes));
INSTANTIATE_TEST_SUITE_P(Dates, Statements, testing::ValuesIn(dates));
INSTANTIATE_TEST_SUITE_P(Groups, Statements, testing::ValuesIn(groups));
INSTANTIATE_TEST_SUITE_P(Scripts, Statements, testing::ValuesIn(scripts));
INSTANTIATE_TEST_SUITE_P(Names, Statements, testing::ValuesIn(names));
INSTANTIATE_TEST_SUITE_P(Values, Statements, testing::ValuesIn(values));
INSTANTIATE_TEST_SUITE_P(Selects, Statements, testing::ValuesIn(selects));
INSTANTIATE_TEST_SUITE_P(Writes, Statements, testing::ValuesIn(writes));
INSTANTIATE_TEST_SUITE_P(Functions, Statements, testing::ValuesIn(functions));
INSTANTIATE_TEST_SUITE_P(Batches, Statements, testing::ValuesIn(batches));

// The whole string must agree, including the order of rows and, for errors, the full message with
// its full stop if it has one.
TEST_P(Statements, Give) {
    EXPECT_EQ(show(GetParam().statement), GetParam().result);
}

// The same in the other letter case, with every blank doubled and more around it.
QString disguised(const QString& text) {
    // The lexer demands a place for literals; nothing here reads it afterwards.
    sqlserver::Literals literals;
    QString result = QStringLiteral("  ");
    qsizetype end = 0;
    for (const sqlserver::Token& token : sqlserver::tokensOf(text, literals)) {
        // Whatever lies between two tokens is written twice. Tokens that touch have an empty gap
        // and stay joined, so '103'And still tests that the lexer parts them.
        const QString gap = text.mid(end, token.start - end);
        result += gap + gap;
        for (const QChar c : text.mid(token.start, token.end - token.start)) {
            // True for every kind but Text, numbers and signs included; those without letter case
            // pass through unchanged. Quoted text must stay as it is, because results show it:
            // 'one' has to come back as one. So the start of "Select  Name" becomes two blanks,
            // sELECT, four blanks, nAME.
            const bool isWord = token.kind != sqlserver::TokenKind::Text;
            result += !isWord ? c : c.isUpper() ? c.toLower() : c.toUpper();
        }
        end = token.end;
    }
    // Gaps are added only in front of tokens, so these two blanks replace whatever followed the
    // last one.
    return result + QStringLiteral("  ");
}

TEST_P(Statements, IgnoreCaseAndBlanks) {
    const std::string expected = GetParam().result;
    // The case still counts as passed, since returning early is no failure. Statements inside
    // exec('...') are quoted text and run here in their own letter case.
    if (expected.starts_with('!')) return;  // names what stood there
    EXPECT_EQ(show(disguised(QString::fromUtf8(GetParam().statement))), expected);
}

// Uses the plain fixture, because the seed of Statements inserts rows on the same connection and
// would leave an identity behind.
TEST_F(SqlTest, NoIdentityBeforeTheFirstInsert) {
    EXPECT_EQ(show("select @@identity,scope_identity()"), "NULL,NULL");
}

// Reports add up whatever columns there are; only what no parser could take is refused.
TEST_F(SqlTest, LongComputationsWorkEndlessOnesAreRefused) {
    // Builds a first column with the given count of ones and a second with six joined letters, so
    // 300 terms must give 300 and aaaaaa.
    const auto sum = [](int terms) {
        return QStringLiteral("select 1") + QStringLiteral("+1").repeated(terms - 1) + QStringLiteral(",'a'") +
               QStringLiteral("+'a'").repeated(5);
    };
    EXPECT_EQ(show(sum(300)), "300,aaaaaa");
    // The refusal has to arrive as an sqlserver::Error, for show turns nothing else into a text
    // with "! ". Only the start of the message is fixed.
    EXPECT_TRUE(show(sum(50000)).starts_with("! The statement computes with too many values"));
}

TEST_F(SqlTest, ThousandsOfNumbersFindTheirCodesAtOnce) {
    // The numbers below run from 0 to 19999. '114' and '0115' match by value and '' matches 0; 'x'
    // must neither match nor fail, null matches nothing, and 99999 lies outside the list.
    run("create table Subject(SubjectCode nvarchar(50)) insert Subject "
        "values('114'),('0115'),(''),('x'),(null),('99999')");
    QStringList numbers;
    for (int i = 0; i < 20000; ++i) numbers << QString::number(i);
    const std::clock_t start = std::clock();  // a busy machine takes longer, but no more of this
    const QString list = QStringLiteral(" in (%1)").arg(numbers.join(u','));
    // The last "|" is followed by the empty code, which is the third row found. No ORDER BY is
    // given, so the rows are expected in the order of their insertion.
    EXPECT_EQ(show(QStringLiteral("select SubjectCode from Subject where SubjectCode") + list), "114|0115|");
    // The span covers building the list as well as running the statement. Comparing each code with
    // each number through a slow conversion would show up here.
    EXPECT_LT(std::clock() - start, 5 * CLOCKS_PER_SEC);
}

// As one in the network: there such a view would end the update of all books.
TEST(StrictServer, SumsAnOuterColumnOnlyAlone) {
    // The folder is declared before the server so that it is removed after it. The fixture can't
    // serve here, as its server is built with strict off.
    const QTemporaryDir folder;
    sqlserver::Server server{folder.path(), {.durable = false, .strict = true}};
    const auto books = server.connect();
    books->run("create table a(n int) create table b(m int) insert a values(1),(2) insert b values(2)");
    // For n=1 no row of b matches, the sum is NULL and the row drops out; for n=2 the sum is 2.
    // The outer column stands in the WHERE, outside the aggregate, which is allowed.
    EXPECT_EQ(books->select("select n from a where 2=(select sum(b.m) from b where b.m=a.n)").text(0, 0), "2");
    // max(a.n) holds nothing but an outer column, so it belongs to the outer query and folds it
    // into one row with 2. Taken as an inner aggregate it would give a row for each n, the first
    // with 1.
    EXPECT_EQ(books->select("select (select max(a.n) from b) from a").text(0, 0), "2");
    // Here one aggregate mixes a column of b with one of a, which the strict server must refuse.
    EXPECT_THROW(books->run("select n from a where 2=(select sum(case b.m when a.n then 2 end) from b)"),
                 sqlserver::Error);
}

}  // namespace
