// Waiting behind other stations: their tickets come and go by timers, which fire only while events are handled.
#include "posting/vouchers/SaveQueue.h"

#include "posting/Books.h"

#include "catalog/users/AtWork.h"
#include "session/Markers.h"
#include "support/AtWorkElsewhere.h"

#include <QTimer>

using namespace std::chrono_literals;

// Checks how a save waits its turn in a queue table, where a row is a ticket and the lowest Id is
// served first. The fixture puts a ticket of user 5 at the front and holds his mark file, which
// shows that he is at work; then user 101 signs in as the one who saves. A SaveQueueTicket waits
// in its constructor, answers hasTurn() and gives its row back when it is destroyed. What others
// do during the wait is set up beforehand with meanwhile().
struct SaveQueueTest : testing::Test {
    Books books;
    QObject timers;
    const SaveQueue hasty{.table = u"SafS", .patience = 1s};
    QFile colleague{dataRoot() + "/at-work/5@voksimple"};

    SaveQueueTest() {
        books.setOption("SoftwareKind", "network");
        books.run("Insert Into SafS (UserId,UserCode) Values (5,5)");
        signIn(101, "VOKSimple");  // makes the folder
        // Has to come after signIn, as the file can't be created without its folder.
        EXPECT_TRUE(holdMark(colleague));
    }
    ~SaveQueueTest() override { signOut(); }
    void meanwhile(const QString& statement) {
        // Nothing runs at this point: the statement waits for the first handling of events, which
        // is inside the ticket's wait. It must therefore be called before the ticket is made.
        QTimer::singleShot(0, &timers, [this, statement] { books.run(statement); });
    }
    QStringList waiting() { return books.all("Select UserCode From SafS Order By Id"); }
};

TEST_F(SaveQueueTest, TheTurnComesWhenTheOneInFrontLeaves) {
    EXPECT_TRUE(SaveQueueTicket(postingQueue).hasTurn());  // another queue
    meanwhile("Delete From SafS Where UserCode=5");
    // Has a name so that it lives to the end of the test; a temporary one would have taken its row
    // away before waiting() looks.
    const SaveQueueTicket ticket(voucherQueue);
    EXPECT_TRUE(ticket.hasTurn());
    EXPECT_EQ(waiting(), QStringList{"101"});
    EXPECT_EQ(books.services.waitBoxes, 0);
}

TEST_F(SaveQueueTest, ATicketLeftBehindBlocksTheQueueOnlyOnce) {
    EXPECT_FALSE(SaveQueueTicket(hasty).hasTurn());
    EXPECT_EQ(books.services.messages.size(), 1);
    // The ticket of user 5 stood in front for the whole second of the first try and was removed
    // then, so this try finds the queue free.
    EXPECT_TRUE(SaveQueueTicket(hasty).hasTurn());
    EXPECT_EQ(waiting(), QStringList());
}

TEST_F(SaveQueueTest, NobodyWaitsForAProgramThatIsGone) {
    // Releases the mark, so user 5 no longer counts as at work and his tickets are dropped without
    // a wait or a message.
    colleague.close();
    for (const SaveQueue& queue : {postingQueue, entryQueue, voucherQueue, documentQueue}) {
        const QString table = queue.table.toString();
        books.run("Delete From " + table);
        books.run("Insert Into " + table + " (UserId,UserCode) Values (5,5)");
        EXPECT_TRUE(SaveQueueTicket(queue).hasTurn()) << qPrintable(table);
        EXPECT_EQ(books.all("Select UserCode From " + table), QStringList()) << qPrintable(table);
    }
    EXPECT_EQ(books.services.messages, QStringList());
}

TEST_F(SaveQueueTest, ASaveThatJustGotItsTurnKeepsIt) {
    books.run("Insert Into SafS (UserId,UserCode) Values (6,5)");
    meanwhile("Delete From SafS Where UserId=5");
    EXPECT_FALSE(SaveQueueTicket(hasty).hasTurn());
    // The front changed during the wait, so the second ticket of user 5 had not been there for the
    // full second and stays. Compare the test above where one ticket blocks all the time.
    EXPECT_EQ(waiting(), QStringList{"5"});
}

TEST_F(SaveQueueTest, AUsersOwnLeftoverDoesNotHoldUpHisInvoice) {
    books.run("Insert Into SafF (UserId,UserCode) Values (5,101)");
    // No other station holds a mark for 101, so the old row can't belong to a running save. It
    // goes, and the new ticket follows it when the statement ends.
    EXPECT_TRUE(SaveQueueTicket(documentQueue).hasTurn());
    EXPECT_EQ(books.ask("Select Count(*) From SafF"), u"0");
}

TEST_F(SaveQueueTest, TheSameLoginAtAnotherStationKeepsItsPlace) {
    QFile station(dataRoot() + "/at-work/101@voksimple");
    ASSERT_TRUE(holdMark(station));
    books.run("Insert Into SafF (UserId,UserCode) Values (5,101)");
    QString inQueue;
    // Looks into the queue during the wait: two rows mean that the other station's ticket was kept
    // and the new one stands behind it. Then it lets the new one through.
    QTimer::singleShot(0, &timers, [&] {
        inQueue = books.ask("Select Count(*) From SafF");
        books.run("Delete From SafF Where UserId=5");
    });
    EXPECT_TRUE(SaveQueueTicket(documentQueue).hasTurn());
    EXPECT_EQ(inQueue, u"2");
}

// As on a full disk, where one try after the other leaves a ticket.
TEST_F(SaveQueueTest, TicketsThatCouldNotBeGivenBackGoWithTheNextSave) {
    books.run("Create Trigger Full On Saf After Delete As RAISERROR('The disk is full', 16, 1)");
    EXPECT_TRUE(SaveQueueTicket(postingQueue).hasTurn());
    books.run("Drop Trigger Full");
    // The ticket is gone as an object but its row stayed, since the trigger made the delete fail.
    EXPECT_EQ(books.ask("Select Count(*) From Saf"), u"1");
    EXPECT_TRUE(SaveQueueTicket({.table = u"Saf", .patience = 300ms}).hasTurn());
    EXPECT_EQ(books.ask("Select Count(*) From Saf"), u"0");
}
