// Long statements that the user ends.
#include "SqlTest.h"
#include "sqlserver/LongReading.h"
#include "support/network/ServerPeer.h"

using sqlserver::GivenUp;

namespace {

// The constructor below puts 100 rows into T, so the join counts 100 * 100 * 100.
constexpr char slow[] = "SELECT COUNT(*) FROM T a, T b, T c";  // a million rows

int questions = 0;

}  // namespace

struct GivingUp : SqlTest {
    GivingUp() {
        run("CREATE TABLE T (x int)");
        for (int row = 0; row < 100; ++row) run("INSERT INTO T VALUES (1)");
        questions = 0;
        // The first question makes the count 1 and is answered with yes, the second makes it 2 and
        // is answered with no.
        sqlserver::mayReadOn = [] { return ++questions < 2; };
    }
    ~GivingUp() override {
        // The hook is shared by the whole program, so tests that run later would otherwise still
        // be cut short by it.
        sqlserver::mayReadOn = [] { return true; };
    }
};

TEST_F(GivingUp, EndsWhatOnlyReads) {
    EXPECT_THROW(run(slow), GivenUp);
    EXPECT_EQ(questions, 2);
    EXPECT_EQ(show("SELECT COUNT(*) FROM T"), "100");
}

TEST_F(GivingUp, LeavesWritesAndTransactionsAlone) {
    run("CREATE TABLE Sums (x int)");
    run(QStringLiteral("INSERT INTO Sums ") + slow);
    {
        sqlserver::Transaction open(*connection);
        EXPECT_EQ(show(slow), "1000000");
        open.commit();
    }
    EXPECT_EQ(show("SELECT x FROM Sums"), "1000000");
    // Neither the long INSERT nor the long SELECT inside the open transaction may have asked even
    // once.
    EXPECT_EQ(questions, 0);
}

// Its answer could only come from the statement that is still running.
TEST_F(GivingUp, RefusesStatementsWhileTheUserIsAsked) {
    static SqlTest* asked;
    static std::string answer;
    asked = this;
    // The comma keeps the inner answer and then returns true, so that the outer statement runs on
    // to its full count.
    sqlserver::mayReadOn = [] { return answer = asked->show("SELECT 1"), true; };
    EXPECT_EQ(show(slow), "1000000");
    EXPECT_EQ(answer, "! The database is busy with another statement of this program");
}

// It would end up inside the one that waits, and undo that.
TEST_F(GivingUp, RefusesTransactionsWhileTheUserSeesThatAWriteWaits) {
    static sqlserver::Connection* busy;
    static int refused;
    ServerPeer peer(folder.path());
    sqlserver::Server remote(peer.address());
    const auto far = remote.connect(QStringLiteral("Company"));
    busy = far.get();
    refused = 0;
    sqlserver::mayReadOn = [] {
        // The refusal is caught here, because this code runs in the middle of the wait for another
        // statement.
        try {
            const sqlserver::Transaction second(*busy);
        } catch (const sqlserver::Error&) {
            ++refused;
        }
        return true;
    };
    // The late answer makes the wait long enough for the hook to be called.
    peer.answerLate(QStringLiteral("INSERT"), 200);
    sqlserver::Transaction first(*far);
    far->run(QStringLiteral("INSERT INTO T VALUES (2)"));
    first.commit();
    EXPECT_GT(refused, 0);
    // 100 rows from the constructor and the new one: the refused transactions didn't undo the
    // first.
    EXPECT_EQ(show("SELECT COUNT(*) FROM T"), "101");
}

TEST_F(GivingUp, CancelsItOnAServerInTheNetwork) {
    ServerPeer peer(folder.path());
    sqlserver::Server remote(peer.address());
    const auto far = remote.connect(QStringLiteral("Company"));
    far->run(QStringLiteral("SELECT 1"));
    peer.keepSilentAt(QStringLiteral("COUNT"));
    EXPECT_THROW(far->run(QStringLiteral("SELECT COUNT(*) FROM T")), GivenUp);
    // The counting hook would go on answering no, and the next statement has to finish.
    sqlserver::mayReadOn = [] { return true; };
    EXPECT_EQ(shown(far->select(QStringLiteral("SELECT COUNT(*) FROM T"))), "100");  // on the same line
    EXPECT_EQ(peer.logins(), 1);
}
