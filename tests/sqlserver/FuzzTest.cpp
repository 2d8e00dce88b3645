// Whatever arrives is read or refused with an Error, never a crash. FUZZ_SECONDS=600 keeps looking for that long.
#include "SqlTest.h"

#include "sqlserver/language/Parser.h"

#include <QElapsedTimer>

#include <random>

using namespace sqlserver;

namespace {

// These batches are the raw material of mutated(). They spread over queries, writes, control flow,
// table definitions, nested remarks and backup statements, so that a few edits land close to many
// different rules of the grammar.
const char* const seeds[] = {
    "select top 10 a.x, sum(b.y) as [n n] from [VOK].dbo.T a left join (select * from B where z like N'%a[^b-c]_') b "
    "on a.i=b.i where not a.x in (1,'2',null) group by a.x having count(*)>1 order by 2 desc, -a.x",
    "insert into T(a,b) values ('it''s',0x1F),(default,-1.5e3) insert T default values delete T from T inner join B on "
    "T.i=B.i",
    "update T set a=a+1,T.b=case when a is null then '' else cast(b as nvarchar(10)) end from T,#M where exists(select "
    "1) and a between 1 and 2",
    "declare @a nvarchar(15)='x',@b int set @a='..' while @b<3 begin set @b=@b+1 if @b=2 break else continue end "
    "select @a=x from T",
    "begin try exec('select 1') exec P @x='1',y end try begin catch raiserror('a %s',16,1,@a) end catch",
    "if not exists (select * from sysobjects where name='R' and xtype='U') create table R(i int IDENTITY (1, 1) NOT "
    "NULL PRIMARY KEY,t ntext COLLATE Arabic_CI_AS default ('')) ON [PRIMARY] TEXTIMAGE_ON [PRIMARY]",
    "create view V as select top 100 percent *,x as y from T union all select * from B order by 1\ngo\ncreate trigger "
    "G on T after insert,update as begin update T set a=1 where i in (select i from inserted union select i from "
    "deleted) end",
    "alter table T disable trigger G alter table T add c float default 0 create unique index X on T(a desc,b) /* c /* "
    "d */ */ -- e\ndrop table #M",
    "backup database [x] to disk='f' restore database x from disk='f' with move 'a' to 'b',replace alter database x "
    "set offline with rollback immediate dbcc shrinkdatabase(x,10) use master",
};
// Many pieces open something without closing it, such as a quote, a bracket, a remark or the start
// of a number, so one insertion can change how the whole rest of the text is split. They are read
// as UTF-8, which makes \xd9\x84 a single character.
const char* const pieces[] = {
    "(",    ")",    "'",   "[",     "]",        "\"",  ",",          ".",     "*",    "=",   "select", "from", "where",
    "case", "when", "end", "begin", "go\n",     "@a",  "@@rowcount", "1",     "0x",   "1e",  "N'x'",   "/*",   "*/",
    "--",   "\n",   " ",   "and",   "or",       "not", "in",         "null",  "like", "as",  "join",   "on",   ";",
    "exec", "T",    "#M",  "\x01",  "\xd9\x84", "-",   "+",          "union", "top",  "set", "over(",  "cast("};

// The text depends on the generator alone. Plain remainders are used rather than the standard
// distributions, whose results differ between libraries, so a seed gives the same texts
// everywhere.
QString mutated(std::mt19937& random) {
    // The result lies between 0 and limit - 1. The limit is raised to 1 because a text can become
    // empty on the way, and a remainder by zero is undefined; below(0) is therefore 0.
    const auto below = [&](qsizetype limit) { return qsizetype(random() % quint32(std::max<qsizetype>(limit, 1))); };
    QString text = QString::fromUtf8(seeds[below(std::size(seeds))]);
    for (qsizetype changes = below(6) + 1; changes > 0; --changes) {
        const qsizetype at = below(text.size());
        const qsizetype length = below(20);
        switch (below(5)) {
            case 0:
                text.remove(at, length);
                break;
            case 1:
                text.insert(at, QString::fromUtf8(pieces[below(std::size(pieces))]));
                break;
            case 2:
                text.insert(at, text.mid(below(text.size()), length));
                break;
            case 3:
                text.truncate(at);
                break;
            default:
                // Three times out of four this is a character from 32 to 127, otherwise nearly any
                // UTF-16 unit, including half of a surrogate pair.
                text.replace(at, 1, QChar(char16_t(below(4) ? 32 + below(96) : below(0xFFFF))));
                break;
        }
    }
    return text;
}

// Counted, so that a fast machine tries the same texts as a slow one.
void tryTexts(int times, unsigned seed, const std::function<void(const QString& text)>& read) {
    // An unset variable reads as 0, and then the number of texts decides. With a value above 0 the
    // clock decides and `times` is ignored.
    const int seconds = qEnvironmentVariableIntValue("FUZZ_SECONDS");
    std::mt19937 random(seed);
    QElapsedTimer timer;
    timer.start();
    for (int done = 0; seconds > 0 ? timer.elapsed() < 1000 * seconds : done < times; ++done) {
        try {
            read(mutated(random));
        } catch (const Error&) {
        }
        // A failed ASSERT inside `read` only leaves that function, so the loop has to look for
        // itself. It stops at the first text that fails.
        if (testing::Test::HasFailure()) return;
    }
}

}  // namespace

// Both ways through a text must count its literals alike, or a cached statement gets the wrong values.
TEST(Fuzz, TextsAreReadOrRefused) {
    tryTexts(50'000, 1, [](const QString& text) {
        Literals fast, slow;
        skeletonOf(text, fast);
        tokensOf(text, slow);
        // The form with four iterators also fails when one list is longer than the other.
        ASSERT_TRUE(std::equal(fast.begin(), fast.end(), slow.begin(), slow.end())) << text.toStdString();
        Parser(text).parse();
    });
}

struct FuzzServer : SqlTest {};

TEST_F(FuzzServer, StatementsRunOrAreRefused) {
    // The tables carry the names that the seeds use, so that statements get past the lookup of
    // names and really run. They are made once, so what one text changes stays for the texts after
    // it.
    run("create table T(i int identity(1,1) primary key,a int,b nvarchar(50),x nvarchar(9),c float) create table B(i "
        "int,y float,z nvarchar(9)) create table #M(i int)");
    tryTexts(20'000, 2, [&](const QString& text) {
        if (!text.contains(u"while", Qt::CaseInsensitive)) run(text);  // that may run for ever
    });
}
