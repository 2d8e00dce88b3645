// The driver for a server in the network, with the real client library against the stand-in.
#include "SqlTest.h"
#include "sqlserver/LongReading.h"
#include "support/network/ServerPeer.h"

#include <QElapsedTimer>

#include <gmock/gmock.h>

#include <fcntl.h>
#include <net/if.h>
#include <sched.h>
#include <sys/ioctl.h>

using sqlserver::Error;
using sqlserver::ErrorKind;
using sqlserver::Transaction;
using testing::HasSubstr;

namespace {

// Gives the kind of the Error, or nothing if the work went through. So EXPECT_TRUE on the result
// means that the work has to fail, and EXPECT_FALSE that it has to succeed.
std::optional<ErrorKind> failureOf(const std::function<void()>& work) {
    try {
        work();
    } catch (const Error& error) {
        return error.kind();
    }
    return {};
}

}  // namespace

// `connection` goes through the network, `direct` reads the same files.
struct Network : SqlTest {
    // The order of these members matters: the peer must exist before its address is used, and the
    // remote server before it can connect.
    ServerPeer peer{folder.path()};
    sqlserver::Server remote{peer.address(), {.busyTimeout = std::chrono::seconds(2)}};
    // The inherited connection is swapped for the one through the network, so the helpers of the
    // base class use that one, while the old one lives on here.
    std::unique_ptr<sqlserver::Connection> direct = std::exchange(connection, remote.connect(u"Company"_qs));

    Network() { run("CREATE TABLE Lines (Id int IDENTITY(1,1) PRIMARY KEY, Name nvarchar(10), Amount float)"); }
    // The connection belongs to the base class, which is destroyed after the members here. Without
    // the reset it would outlive its server and the peer.
    ~Network() override { connection.reset(); }

    // Reads past the network connection, so a test sees what is committed in the files and not
    // what an open transaction sees.
    std::string stored() { return shown(direct->select(u"SELECT Name FROM Lines ORDER BY Id"_qs)); }
};

TEST_F(Network, EveryTypeReadsAsOnTheEmbeddedServer) {
    // 9007199254740993 is 2^53 + 1, which a double can't hold, so a bigint that took a detour
    // through one would show. The other rows cover zero, empty texts and NULL in each column.
    run("CREATE TABLE T (a int, b bigint, c float, d money, e decimal(18,3), f bit, g datetime, h nvarchar(20), "
        "i ntext, j image)\ngo\n"
        "INSERT INTO T VALUES (-7, 9007199254740993, 0.1, -12345678901.5, 2.50, 1, '2026-03-01 10:30:00', N'سلام 😀', "
        "REPLICATE(N'ن', 3000), 0x00ff10), (0, 0, 123456789012345, 0.0001, -100, 0, '1999-12-31', '', '', 0x01), "
        "(NULL, NULL, NULL, NULL, NULL, NULL, NULL, NULL, NULL, NULL)");
    const QString select = u"SELECT *, c + 0.2 AS sum FROM T"_qs;
    const sqlserver::ResultSet far = connection->select(select), near = direct->select(select);
    EXPECT_EQ(shown(far), shown(near));
    // Equal text doesn't prove equal types, so these are compared column by column, the computed
    // one included.
    for (int column = 0; column < near.columnCount(); ++column)
        EXPECT_EQ(far.column(column).type, near.column(column).type) << column;
    EXPECT_EQ(far.column(7).declaredType, u"nvarchar(20)");
}

TEST_F(Network, LiteralsTravelAsUnicodeWithOneYehAndKaf) {
    run("INSERT INTO Lines (Name) VALUES ('علي'), (N'كار''م') -- it's a remark");
    // The Arabic yeh and kaf have become the Persian letters and the first literal has gained its
    // N. The doubled quote stays as it is, and the apostrophe in the remark must not be taken for
    // the start of a literal.
    EXPECT_THAT(peer.batches().last().toStdString(), HasSubstr("(N'علی'), (N'کار''م')"));
    EXPECT_EQ(show("SELECT Name AS 'n' FROM Lines WHERE Name LIKE'ع%'"), "علی");
}

TEST_F(Network, ABatchTellsCountIdentityAndPrints) {
    run("INSERT INTO Lines (Name) VALUES ('a')");
    // The first row took identity 1, so these two take 2 and 3, and the last one is what the
    // result tells.
    const sqlserver::BatchResult result = run("PRINT 'two' INSERT INTO Lines (Name) VALUES ('b'), ('c')");
    EXPECT_EQ(result.rowsAffected, 2);
    EXPECT_EQ(result.identity, 3);
    EXPECT_EQ(result.messages, QStringList{"two"});
    EXPECT_TRUE(result.sets.empty());
    EXPECT_EQ(run("UPDATE Lines SET Amount = 1 WHERE Id > 9").rowsAffected, 0);
    // '#' stands between result sets, so the two in a row show that an empty set in the middle is
    // kept.
    EXPECT_EQ(show("SELECT 1 SELECT Name FROM Lines WHERE Id = 0 SELECT 2"), "1##2");
}

TEST_F(Network, ConnectionsKeepTheirCatalogAndShareTemporaryTables) {
    const auto main = remote.connect(u"VOK"_qs);
    main->run(u"CREATE TABLE Lines (x int) CREATE TABLE #shared (x int) INSERT INTO #shared VALUES (5)"_qs);
    // Both catalogs have a table Lines. The empty first set and the 5 behind it show that the
    // connection stays in its own catalog but sees the temporary table of the other.
    EXPECT_EQ(show("SELECT Name FROM Lines SELECT x FROM #shared"), "#5");
    main->run(u"USE Company"_qs);
    EXPECT_EQ(main->catalog(), u"Company");
    EXPECT_EQ(failureOf([&] { remote.connect(u"Nobody"_qs); }), ErrorKind::Name);
}

TEST_F(Network, ErrorsHaveTheirKindAndLine) {
    const std::pair<const char*, ErrorKind> cases[] = {
        {"SELECT * FROM Nothing", ErrorKind::Name},
        {"SELECT 1 / 0", ErrorKind::Conversion},
        {"INSERT INTO Lines (Name) VALUES ('far too long a name')", ErrorKind::Conversion},
        {"RAISERROR('no', 16, 1)", ErrorKind::Raised},
        {"SELECT FROM", ErrorKind::Syntax}};
    // The copy `text = text` is there because a lambda can't portably capture a structured binding
    // by itself.
    for (const auto& [text, kind] : cases) EXPECT_EQ(failureOf([&, text = text] { run(text); }), kind) << text;
    try {
        run("SELECT 1\ngo\nSELECT 2\nSELECT Nothing FROM Lines");
        FAIL();
    } catch (const Error& error) {
        // The line counts from the start of the whole text: two lines come before the second
        // batch, and the mistake is on the second line of that batch.
        EXPECT_EQ(error.line(), 4);
    }
}

TEST_F(Network, RowsAreWrittenBackByTheirKey) {
    run("CREATE TABLE Pairs (a int NOT NULL, b nvarchar(5) NOT NULL, c int DEFAULT 7, PRIMARY KEY (a, b)) "
        "CREATE TABLE Heap (x int) INSERT INTO Heap VALUES (1) INSERT INTO Pairs VALUES (1, 'x', 0), (1, 'y', 0)");
    sqlserver::ResultSet pairs = connection->select(u"SELECT * FROM Pairs ORDER BY b"_qs);
    // This changes a part of the key itself, so the row has to be found by its old values (1,
    // 'y').
    connection->updateRow(pairs, 1, {{"b", "z"}, {"c", 3}});
    // Column c is left out, and its default 7 has to appear in the result set as well as in the
    // table.
    connection->appendRow(pairs, {{"a", 2}, {"b", "o'n"}});
    connection->deleteRow(pairs, 0);
    EXPECT_EQ(shown(pairs), "1,z,3|2,o'n,7");
    EXPECT_EQ(show("SELECT * FROM Pairs ORDER BY a"), shown(pairs));

    sqlserver::ResultSet lines = connection->select(u"SELECT * FROM Lines"_qs);
    connection->appendRow(lines, {{"Name", "new"}});
    EXPECT_EQ(shown(lines), "1,new,NULL");

    sqlserver::ResultSet heap = connection->select(u"SELECT * FROM Heap"_qs);
    // A table without a key offers nothing to find the row by, so the change is refused with an
    // error that names the table.
    EXPECT_THAT([&] { connection->deleteRow(heap, 0); }, testing::ThrowsMessage<Error>(HasSubstr("[Heap]")));
}

TEST_F(Network, OnlyTheOutermostTransactionBeginsAndLocks) {
    Transaction outer(*connection);
    Transaction inner(*connection);
    run("INSERT INTO Lines (Name) VALUES ('a')");
    inner.commit();
    // The commit of the inner transaction writes nothing for others to see; only the outer one
    // does.
    EXPECT_EQ(stored(), "");
    outer.commit();
    EXPECT_EQ(stored(), "a");
    EXPECT_EQ(peer.batches().filter(u"sp_getapplock").size(), 1);
}

TEST_F(Network, ATransactionThatAScriptBeginsLocksToo) {
    run("IF 1 = 0 BEGIN TRAN ELSE BEGIN TRANSACTION named INSERT INTO Lines (Name) VALUES ('a') ROLLBACK "
        "BEGIN TRAN INSERT INTO Lines (Name) VALUES ('b') COMMIT");
    // The lock is put in at each of the three places where the text begins a transaction, even in
    // the branch that doesn't run.
    EXPECT_EQ(peer.batches().last().count(u"sp_getapplock"), 3);
    EXPECT_EQ(stored(), "b");
}

TEST_F(Network, NothingIsWrittenBehindAnErrorOrALostLineUntilTheTransactionEnds) {
    // The first round fails by an ordinary error, the second by a broken line. After either,
    // further writes and the commit must fail too, or the transaction would be saved without its
    // first part.
    for (const bool cut : {false, true}) {
        Transaction transaction(*connection);
        run("INSERT INTO Lines (Name) VALUES ('a')");
        if (cut) peer.cutLineAt(u"Nothing"_qs);
        EXPECT_EQ(failureOf([&] { run("DELETE FROM Nothing"); }), cut ? ErrorKind::Unreachable : ErrorKind::Name);
        EXPECT_TRUE(failureOf([&] { run("INSERT INTO Lines (Name) VALUES ('b')"); }));
        EXPECT_TRUE(failureOf([&] { transaction.commit(); }));
    }
    // Both transactions have ended with their scope, so the connection must write again, and
    // neither 'a' nor 'b' may have stayed.
    run("INSERT INTO Lines (Name) VALUES ('c')");
    EXPECT_EQ(stored(), "c");
}

TEST_F(Network, ASwitchCanBeSetBackInAFailedTransaction) {
    {
        Transaction transaction(*connection);
        run("SET IDENTITY_INSERT Lines ON");
        EXPECT_TRUE(failureOf([&] { run("INSERT INTO Lines (Id, Name) VALUES (1, 'far too long a name')"); }));
        // A switch set back on its own is let through although the transaction has failed. The
        // next line shows that a text that merely starts with SET, but also writes, is still
        // refused.
        EXPECT_FALSE(failureOf([&] { run("SET IDENTITY_INSERT Lines OFF"); }));
        EXPECT_TRUE(failureOf([&] { run("SET NOCOUNT OFF INSERT INTO Lines (Name) VALUES ('a')"); }));
    }
    run("INSERT INTO Lines (Name) VALUES ('b')");
    EXPECT_EQ(stored(), "b");
}

TEST_F(Network, AfterARestartOfTheServerReadingAndSavingGoOnAtOnce) {
    run("INSERT INTO Lines (Name) VALUES ('a')");
    // A read changes nothing, so it can be repeated on a new line without the caller noticing.
    peer.cutLineAt(u"SELECT"_qs);
    EXPECT_EQ(show("SELECT Name FROM Lines"), "a");
    // When the line breaks at the beginning of a transaction, nothing has been written in it yet,
    // so it can begin again.
    peer.cutLineAt(u"BEGIN"_qs);
    {
        Transaction transaction(*connection);
        run("INSERT INTO Lines (Name) VALUES ('b')");
        transaction.commit();
    }
    EXPECT_EQ(stored(), "a|b");
    run("SELECT Name INTO #kept FROM Lines");
    // A temporary table ends with its session. A silent repeat on a new line would report a
    // missing name and hide the real cause.
    peer.cutLineAt(u"#kept"_qs);
    EXPECT_EQ(failureOf([&] { run("SELECT * FROM #kept"); }), ErrorKind::Unreachable);  // not "no such table"
}

// A pulled cable, in a network of its own, which takes the rights of an administrator.
struct SilentLine : testing::Test {
    void SetUp() override {
        // From here on new sockets belong to an empty network. If the user may not do this, the
        // skip leaves SetUp and the pointers stay null, which the destructor has to cope with.
        if (unshare(CLONE_NEWNET) != 0) GTEST_SKIP() << "this user can't make a network";
        m_control = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
        // The loopback of a new network is down at first, so the peer couldn't be reached without
        // this.
        loopback(IFF_UP);
        peer = std::make_unique<ServerPeer>(m_folder.path());
        remote = std::make_unique<sqlserver::Server>(peer->address());
        connection = remote->connect();
        connection->run(u"SELECT 1"_qs);
        // Without IFF_UP the interface goes down and packets vanish, but neither end is told that
        // the connection is over.
        loopback(0);
        time.start();
    }
    ~SilentLine() override {
        // First the connection, then the server object, then the peer it talks to. Only afterwards
        // does the thread return to the network it came from, so that later tests aren't left in
        // the dead one.
        connection.reset();
        remote.reset();
        peer.reset();
        close(m_control);
        setns(m_before, CLONE_NEWNET);
        close(m_before);
    }

    // The request goes through a socket that was made in the new network, so the loopback of the
    // machine itself isn't touched.
    void loopback(short flags) {
        ifreq request{.ifr_ifrn = {"lo"}, .ifr_ifru = {}};
        request.ifr_flags = flags;
        ASSERT_EQ(ioctl(m_control, SIOCSIFFLAGS, &request), 0);
    }

    std::unique_ptr<ServerPeer> peer;
    std::unique_ptr<sqlserver::Server> remote;
    std::unique_ptr<sqlserver::Connection> connection;
    QElapsedTimer time;  // since the cable was pulled

private:
    const QTemporaryDir m_folder;
    // Opened while the object is constructed, before SetUp leaves this network; later the same
    // path would lead to the new one.
    const int m_before = open("/proc/self/ns/net", O_RDONLY | O_CLOEXEC);
    int m_control = -1;
};

TEST_F(SilentLine, EndsAfterHalfAMinuteAndShowsThatAWriteWaits) {
    static int asked = 0;
    // The answer is no from the first question on, yet a write isn't given up by it. It ends as
    // Unreachable, and the count shows that the hook was called all the while.
    sqlserver::mayReadOn = [] { return ++asked < 0; };
    EXPECT_EQ(failureOf([&] { connection->run(u"CREATE TABLE T (x int)"_qs); }), ErrorKind::Unreachable);
    sqlserver::mayReadOn = [] { return true; };
    EXPECT_LT(time.elapsed(), 45000);
    EXPECT_GT(asked, 100);
}

TEST_F(SilentLine, LetsTheUserGiveUpAtOnceAndIsRenewed) {
    sqlserver::mayReadOn = [] { return false; };
    EXPECT_THROW(connection->run(u"SELECT 1"_qs), sqlserver::GivenUp);
    sqlserver::mayReadOn = [] { return true; };
    // Far below the half minute that a silent line is otherwise given, so it was the answer of the
    // hook that ended the wait.
    EXPECT_LT(time.elapsed(), 10000);
    loopback(IFF_UP);
    EXPECT_FALSE(failureOf([&] { connection->run(u"CREATE DATABASE Shop"_qs); }));
}

TEST_F(Network, AWriteWhoseAnswerIsLostIsNotRepeated) {
    // The server has carried out the INSERT and only its answer is lost. A repeat would store a
    // second row, so the error says that it may have been saved, and exactly one row is there.
    peer.cutLineAt(u"INSERT"_qs, ServerPeer::Cut::After);
    EXPECT_THAT(show("INSERT INTO Lines (Name) VALUES ('a')"), HasSubstr("may have been saved"));
    EXPECT_EQ(show("SELECT Name FROM Lines"), "a");
}

TEST_F(Network, WhateverBecameOfACommitWhoseLineBrokeIsFoundOut) {
    using Cut = ServerPeer::Cut;
    // Runs the text in a transaction whose line breaks at `at`, and tells what the caller would
    // learn: "saved" without an error, otherwise "unknown" or "undone" by the wording of the
    // message.
    const auto commits = [&](const char* text, Cut cut, const char* at = "COMMIT") -> std::string {
        try {
            Transaction transaction(*connection);
            peer.cutLineAt(QString::fromUtf8(at), cut);
            run(text);
            transaction.commit();
            return "saved";
        } catch (const Error& error) {
            EXPECT_THAT(error.message().toStdString(), HasSubstr("was lost"));
            return error.message().contains(u"may have been saved") ? "unknown" : "undone";
        }
    };
    run("CREATE TABLE Plain (x int) INSERT INTO Plain VALUES (1) INSERT INTO Lines (Name) VALUES ('a')");
    commits("UPDATE Plain SET x = 1", Cut::No);  // the first one makes room for the notes
    for (const char* text :
         {"INSERT INTO Lines (Name) VALUES ('b')", "UPDATE Plain SET x = x + 1", "DELETE FROM Lines WHERE Name = 'b'",
          "IF 1 = 0 INSERT INTO Lines (Name) VALUES ('c') ELSE INSERT INTO Plain VALUES (5)",
          "SET IDENTITY_INSERT Lines ON DELETE FROM Lines INSERT INTO Lines (Id, Name) VALUES (1, 'x') "
          "SET IDENTITY_INSERT Lines OFF"}) {
        // Takes in both tables, since some of the texts change only one of them.
        const auto all = [&] { return show("SELECT * FROM Lines ORDER BY Id SELECT SUM(x) FROM Plain"); };
        const std::string before = all();
        // The commit didn't reach the server, so the data must be as before and the error must say
        // so plainly.
        EXPECT_EQ(commits(text, Cut::Before), "undone") << text;
        EXPECT_EQ(all(), before) << text;
        // In these cases the commit took effect, so it has to count as saved although the line
        // broke. The data is compared with the state before the first round, because a repeated
        // text may find nothing more to do: the DELETE removes its rows only once.
        for (const Cut cut : {Cut::After, Cut::InAnswer, Cut::Meanwhile}) {
            EXPECT_EQ(commits(text, cut), "saved") << text << int(cut);
            EXPECT_NE(all(), before) << text;
        }
    }
    // The server did run this INSERT, but without a commit it is undone, and that can be told for
    // certain.
    EXPECT_EQ(commits("INSERT INTO Lines (Name) VALUES ('lost')", Cut::After, "INSERT"), "undone");
    EXPECT_THAT(stored(), testing::Not(HasSubstr("lost")));
    show("SELECT 1");  // connects again
    // Without a new login there is no way to ask what became of the commit, so the answer has to
    // stay open, although the row turns out to be stored.
    peer.refuseLogins(true);
    EXPECT_EQ(commits("INSERT INTO Lines (Name) VALUES ('z')", Cut::After), "unknown");
    peer.refuseLogins(false);
    EXPECT_THAT(stored(), testing::EndsWith("z"));
}

// As when a backup from before is restored, and another program makes room for the notes again.
TEST_F(Network, ACommitWhoseNoteIsGoneIsNotTakenForUndone) {
    const auto saves = [&] {
        Transaction transaction(*connection);
        run("INSERT INTO Lines (Name) VALUES ('a')");
        transaction.commit();
    };
    // The first save makes the table LastCommits, which the trigger below needs.
    saves();
    // The trigger removes each note as soon as it is written. The commit succeeds all the same, so
    // a missing note must not be read as proof that it was undone.
    run("CREATE TRIGGER Gone ON LastCommits AFTER INSERT AS DELETE FROM LastCommits");
    peer.cutLineAt(u"COMMIT"_qs, ServerPeer::Cut::After);
    EXPECT_THAT(saves, testing::ThrowsMessage<Error>(HasSubstr("may have been saved")));
    EXPECT_EQ(stored(), "a|a");
}

TEST_F(Network, ALoginThatMayOnlyReadTheNotesSavesWithoutThem) {
    // The table is there and can be read, but the trigger lets each INSERT into it fail.
    run("CREATE TABLE LastCommits (Program nvarchar(36) PRIMARY KEY, Number int, Since datetime)\ngo\n"
        "CREATE TRIGGER Denied ON LastCommits AFTER INSERT AS RAISERROR('no right', 16, 1)");
    const auto saves = [&] {
        Transaction transaction(*connection);
        run("INSERT INTO Lines (Name) VALUES ('a')");
        transaction.commit();
    };
    saves();
    saves();
    EXPECT_EQ(stored(), "a|a");
    // Without a note nothing can be found out after a broken line, so the error must leave the
    // result open.
    peer.cutLineAt(u"COMMIT"_qs, ServerPeer::Cut::After);
    EXPECT_THAT(saves, testing::ThrowsMessage<Error>(HasSubstr("may have been saved")));
}

TEST_F(Network, ALoginThatLosesTheRightToWriteNotesIsHeldUpOnce) {
    const auto saves = [&] {
        Transaction transaction(*connection);
        run("INSERT INTO Lines (Name) VALUES ('a')");
        transaction.commit();
    };
    saves();
    run("CREATE TRIGGER Denied ON LastCommits AFTER INSERT AS RAISERROR('no right', 16, 1)");
    // The save that first meets the refusal is undone as a whole, with its row. The ones after it
    // do without the note and go through.
    EXPECT_THROW(saves(), Error);
    EXPECT_EQ(stored(), "a");
    saves();
    saves();
    EXPECT_EQ(stored(), "a|a|a");
}

TEST_F(Network, AWrongPasswordIsRefusedAndNotShown) {
    sqlserver::NetworkAddress address = peer.address();
    address.password = u"guessed"_qs;
    EXPECT_THAT([&] { sqlserver::Server(address).catalogs(); },
                testing::ThrowsMessage<Error>(AllOf(HasSubstr("refuses the login"), Not(HasSubstr("guessed")))));
}

TEST_F(Network, NoPasswordGoesToAServerThatCannotEncrypt) {
    sqlserver::NetworkAddress address = peer.address();
    address.encrypted = true;
    // The count of logins is taken first and must be the same afterwards: the refusal has to come
    // before the password is sent.
    const int logins = peer.logins();
    EXPECT_EQ(failureOf([&] { sqlserver::Server(address).catalogs(); }), ErrorKind::Unreachable);
    EXPECT_EQ(peer.logins(), logins);
}

TEST_F(Network, TheStrictServerRefusesWhatOnlyTheEmbeddedOneForgives) {
    // nvarchar(500) can take 1000 bytes, more than the 900 that an index key traditionally may
    // have, which is why the index below is refused.
    run("CREATE TABLE Wide (a nvarchar(500), b bit)\ngo\n"
        "CREATE VIEW Sorted AS SELECT TOP 100 PERCENT * FROM Lines ORDER BY Name");
    for (const char* text : {"SELECT * FROM Wide WHERE b = True", "SELECT * FROM Wide WHERE a = 114",
                             "SELECT * FROM Wide WHERE a IN (1, 2)", "INSERT INTO Lines (Name) VALUES ('12345678901')",
                             "SELECT * FROM Sorted", "CREATE INDEX Long ON Wide (a)"}) {
        EXPECT_TRUE(failureOf([&] { run(text); })) << text;
        EXPECT_FALSE(failureOf([&] { direct->run(QString::fromUtf8(text)); })) << text;
    }
}

TEST_F(Network, TheStrictServerAnswersAsOneInTheNetwork) {
    run("INSERT INTO Lines (Amount) VALUES (12345678)");
    const char* text =
        "SELECT ISNUMERIC('-'), ISNUMERIC('1,000'), ISNUMERIC('1.5'), ISNUMERIC('a'), CAST(Amount AS nvarchar(20)), "
        "CAST(Amount / 1000000000 AS nvarchar(20)), CAST(12345678.5 AS nvarchar(20)) FROM Lines";
    // A float becomes text with six significant digits, so 12345678 turns into 1.23457e+007. The
    // literal 12345678.5 is a decimal and keeps all its digits on both servers.
    EXPECT_EQ(show(text), "1,1,1,0,1.23457e+007,0.0123457,12345678.5");
    EXPECT_EQ(shown(direct->select(QString::fromUtf8(text))), "0,0,1,0,12345678,0.012345678,12345678.5");
}

TEST_F(Network, AUniqueIndexTakesOneRowWithoutAValue) {
    // NULL counts as a value here, so these four pairs all differ, but a second (1, NULL)
    // collides. Once the index is dropped it goes in as the fifth row.
    run("CREATE TABLE Pairs (a int, b nvarchar(5)) CREATE UNIQUE INDEX UX ON Pairs (a, b) "
        "INSERT INTO Pairs VALUES (1, NULL), (NULL, 'x'), (2, NULL), (NULL, NULL)");
    EXPECT_EQ(failureOf([&] { run("INSERT INTO Pairs VALUES (1, NULL)"); }), ErrorKind::Constraint);
    run("DROP INDEX Pairs.UX INSERT INTO Pairs VALUES (1, NULL)");
    EXPECT_EQ(show("SELECT COUNT(*) FROM Pairs"), "5");
}

TEST_F(Network, TriggersFireOtherTriggersButNotThemselves) {
    // Deleting 'a' fires Renamed, whose update of 'b' fires Counted, and that raises the amount
    // from 0 to 1. If the update inside Counted fired it again, the amount would be higher.
    run("CREATE TRIGGER Counted ON Lines AFTER UPDATE AS UPDATE Lines SET Amount = Amount + 1\ngo\n"
        "CREATE TRIGGER Renamed ON Lines AFTER DELETE AS UPDATE Lines SET Name = 'left'\ngo\n"
        "INSERT INTO Lines VALUES ('a', 0), ('b', 0) DELETE FROM Lines WHERE Name = 'a'");
    EXPECT_EQ(show("SELECT Name, Amount FROM Lines"), "left,1");
}
