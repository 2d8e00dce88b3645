// Several programs on one data folder. Each test forks before it opens anything: SQLite's files don't survive a fork.
#include "sqlserver/engine/Engine.h"

#include <gtest/gtest.h>
#include <signal.h>
#include <sqlite3.h>
#include <sys/wait.h>
#include <unistd.h>

#include <QTemporaryDir>

#include <thread>

using namespace sqlserver;

namespace {

const QString catalog = QStringLiteral("VOK");

// Runs `work` in a forked process that never returns from the constructor, so the rest of the test
// is carried out by the parent alone. Whoever owns the object also owns the process: it is killed
// if need be and waited for at the end.
class Child {
public:
    // `work` gets the end of a pipe that it can report to; its result is the exit code.
    explicit Child(const std::function<int(int)>& work) {
        int ends[2];
        if (pipe(ends) != 0) throw std::runtime_error("no pipe");
        m_process = fork();
        if (m_process == 0) {
            close(ends[0]);
            // This code remains if `work` throws an Error, so that the parent's check for 0 fails.
            int code = 99;
            try {
                code = work(ends[1]);
            } catch (const Error& error) {
                fprintf(stderr, "child: %s\n", qPrintable(error.message()));
            }
            // Ends the process without the destructors and exit handlers that it inherited from
            // the test program.
            _exit(code);
        }
        // The parent must give up its copy of the writing end. Otherwise report() would wait for
        // ever after the child has died, instead of seeing the end of the pipe.
        close(ends[1]);
        m_reports = ends[0];
    }
    ~Child() {
        close(m_reports);
        // Only a child that hasn't been waited for is killed, since its process number may belong
        // to another process afterwards.
        if (m_running) kill();
        wait();
    }
    Child(const Child&) = delete;
    Child& operator=(const Child&) = delete;

    // Waits until a number arrives, and gives nothing once the child has ended and the pipe is
    // empty. Numbers sent before its death can still be read.
    std::optional<int> report() const {
        int value = 0;
        if (read(m_reports, &value, sizeof value) != sizeof value) return {};
        return value;
    }
    void kill() const { ::kill(m_process, SIGKILL); }
    // Gives the exit code, or -1 if a signal ended the child or if it has been waited for already.
    int wait() {
        if (!std::exchange(m_running, false)) return -1;
        int status = 0;
        waitpid(m_process, &status, 0);
        return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
    }

private:
    pid_t m_process = 0;
    int m_reports = 0;
    bool m_running = true;
};

void send(int pipe, int value) {
    if (write(pipe, &value, sizeof value) != sizeof value) _exit(98);
}

// The first column of the first row, or -1 if there is no row.
int number(Engine& engine, const char* query) {
    Statement row = engine.prepare(QString::fromLatin1(query));
    return row.step() ? sqlite3_column_int(row.handle(), 0) : -1;
}

class Processes : public testing::Test {
protected:
    // In a process of its own, so that the test itself has nothing open.
    void create(const char* tables) {
        Child maker([&](int) {
            Engine engine(folder.path(), {});
            engine.createCatalog(catalog);
            engine.schemaOf(catalog);
            // The text is cut at each semicolon, so none may stand inside a statement.
            for (const QString& text : QString::fromLatin1(tables).split(u';')) engine.execute(text);
            return 0;
        });
        ASSERT_EQ(maker.wait(), 0);
    }

    QTemporaryDir folder;
};

}  // namespace

TEST_F(Processes, CountersNeverCollide) {
    constexpr int programs = 3;
    constexpr int draws = 100;
    create("CREATE TABLE VOK.Counter(n int)");
    std::vector<std::unique_ptr<Child>> children;
    for (int i = 0; i < programs; ++i) {
        children.push_back(std::make_unique<Child>([&](int) {
            Engine engine(folder.path(), {});
            engine.schemaOf(catalog);
            for (int draw = 0; draw < draws; ++draw) {
                // The transaction has to begin before the highest number is read. If the lock came
                // only with the INSERT, two programs could read the same number and store it
                // twice.
                engine.begin();
                const int next = number(engine, "SELECT coalesce(max(n), 0) + 1 FROM VOK.Counter");
                engine.execute(QStringLiteral("INSERT INTO VOK.Counter VALUES(%1)").arg(next));
                engine.commit();
            }
            return 0;
        }));
    }
    for (const auto& child : children) EXPECT_EQ(child->wait(), 0);
    Engine engine(folder.path(), {});
    engine.schemaOf(catalog);
    // 3 programs with 100 draws each make 300 different numbers. That the highest is 300 too shows
    // that none was left out.
    EXPECT_EQ(number(engine, "SELECT count(DISTINCT n) FROM VOK.Counter"), programs * draws);
    EXPECT_EQ(number(engine, "SELECT max(n) FROM VOK.Counter"), programs * draws);
}

TEST_F(Processes, ATransactionLocksCatalogsThatWereOpenedSinceTheLastOne) {
    create("CREATE TABLE VOK.Counter(n int)");
    Engine engine(folder.path(), {}), other(folder.path(), {.busyTimeout = std::chrono::milliseconds(0)});
    // This transaction ends before VOK is opened, so the second begin() has to take in a catalog
    // that the first one didn't know.
    engine.begin();
    engine.commit();
    for (Engine* opened : {&engine, &other}) opened->schemaOf(catalog);
    engine.begin();
    // Nothing has been written yet: begin() alone must keep the other engine out, which fails at
    // once because it has no time to wait.
    EXPECT_THROW(other.execute(QStringLiteral("INSERT INTO VOK.Counter VALUES(1)")), Error);
    engine.commit();
    EXPECT_NO_THROW(other.execute(QStringLiteral("INSERT INTO VOK.Counter VALUES(1)")));
}

TEST_F(Processes, AKilledWriterLosesNothingCommitted) {
    create("CREATE TABLE VOK.Debit(n int);CREATE TABLE VOK.Credit(n int);CREATE INDEX VOK.I ON Credit(n)");
    int committed = 0;
    for (const int milliseconds : {1, 3, 10, 30, 60, 100}) {
        Child writer([&](int reports) {
            Engine engine(folder.path(), {});
            engine.schemaOf(catalog);
            // The numbers go on from what is stored, so the count of rows equals the highest
            // number. The report comes after the commit, so each number reported is a promise that
            // the row is there.
            for (int n = committed + 1;; ++n) {
                engine.begin();
                engine.execute(QStringLiteral("INSERT INTO VOK.Debit VALUES(%1)").arg(n));
                engine.execute(QStringLiteral("INSERT INTO VOK.Credit VALUES(%1)").arg(n));
                engine.commit();
                send(reports, n);
            }
            return 0;
        });
        // The first report shows that the writer is at work. Only then does the delay start, so
        // even 1 ms doesn't merely hit the opening of the files.
        committed = writer.report().value_or(committed);
        std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
        writer.kill();
        while (const auto next = writer.report()) committed = *next;
        writer.wait();

        // The check also runs in a process of its own, so that the test has nothing open when it
        // forks the next writer. Its three reports are read below in the order in which they are
        // sent.
        Child checker([&](int reports) {
            Engine engine(folder.path(), {});
            engine.schemaOf(catalog);
            Statement check = engine.prepare(QStringLiteral("PRAGMA VOK.integrity_check"));
            check.step();
            send(reports, qstrcmp(reinterpret_cast<const char*>(sqlite3_column_text(check.handle(), 0)), "ok") == 0);
            send(reports, number(engine, "SELECT count(*) FROM VOK.Debit"));
            send(reports, number(engine, "SELECT count(*) FROM VOK.Credit"));
            return 0;
        });
        EXPECT_EQ(checker.report(), 1);
        const int debits = checker.report().value_or(-1);
        EXPECT_EQ(checker.report(), debits);
        EXPECT_GE(debits, committed);
        EXPECT_LE(debits, committed + 1);  // the last one may have died between its commit and its report
        // Goes on from what is really stored, which can be one more than was reported.
        committed = debits;
    }
}

TEST_F(Processes, ABackupHoldsOneStateWhileOthersWrite) {
    create("CREATE TABLE VOK.Debit(n int);CREATE TABLE VOK.Credit(n int)");
    Child writer([&](int reports) {
        Engine engine(folder.path(), {.durable = false});
        engine.schemaOf(catalog);
        for (int n = 1;; ++n) {
            engine.begin();
            for (const char* table : {"Debit", "Credit"})
                for (int i = 0; i < 50; ++i)
                    engine.execute(QStringLiteral("INSERT INTO VOK.%1 VALUES(%2)").arg(QLatin1String(table)).arg(n));
            engine.commit();
            // Only the first commit is reported. Nobody reads the pipe after that, and a full pipe
            // would bring the writer to a halt.
            if (n == 1) send(reports, n);
        }
        return 0;
    });
    ASSERT_EQ(writer.report(), 1);
    Engine engine(folder.path(), {.durable = false});
    int before = 0;
    for (int i = 0; i < 5; ++i) {
        engine.backup(catalog, QStringLiteral("VOK.bak"));
        engine.restore(QStringLiteral("Copy"), QStringLiteral("VOK.bak"), {});
        engine.schemaOf(QStringLiteral("Copy"));
        const int debits = number(engine, "SELECT count(*) FROM Copy.Debit");
        // Each transaction adds 50 rows to both tables. Equal counts that divide by 50 mean that
        // the copy holds only whole transactions, and a later backup may not hold fewer than the
        // one before.
        EXPECT_EQ(number(engine, "SELECT count(*) FROM Copy.Credit"), debits);
        EXPECT_EQ(debits % 50, 0);
        EXPECT_GE(debits, before);
        before = debits;
    }
    EXPECT_GT(before, 0);
}

TEST_F(Processes, ABusyCatalogIsAClearError) {
    create("CREATE TABLE VOK.T(n int)");
    Child holder([&](int reports) {
        Engine engine(folder.path(), {});
        engine.schemaOf(catalog);
        engine.begin();
        engine.execute(QStringLiteral("INSERT INTO VOK.T VALUES(1)"));
        send(reports, 1);
        // Keeps the transaction open until the destructor of the parent's object kills this
        // process.
        pause();
        return 0;
    });
    ASSERT_EQ(holder.report(), 1);
    {
        Engine engine(folder.path(), {.busyTimeout = std::chrono::milliseconds(100)});
        engine.schemaOf(catalog);
        // The row of the holder isn't committed, so the count is still 0.
        EXPECT_EQ(number(engine, "SELECT count(*) FROM VOK.T"), 0);  // reading doesn't wait
        try {
            engine.execute(QStringLiteral("INSERT INTO VOK.T VALUES(2)"));
            FAIL() << "two writers at once";
        } catch (const Error& error) {
            EXPECT_EQ(error.kind(), ErrorKind::Busy);
        }
    }
}
