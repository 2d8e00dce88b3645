// Saving and posting invoices through the real window under duress: the program is killed at random moments, others
// work at the same time, the line to the server is cut. Other programs are this one again, running a disabled test.
#include "catalog/DmLocal.h"
#include "driver/Bookkeeper.h"
#include "driver/Screen.h"
#include "session/Prompts.h"
#include "sqlserver/Embedded.h"
#include "sqlserver/engine/Engine.h"
#include "support/QtPrinters.h"
#include "support/network/NetworkOffice.h"

#include <gtest/gtest.h>
#include <QCoreApplication>
#include <QElapsedTimer>
#include <QProcess>
#include <QRandomGenerator>
#include <QTemporaryDir>
#include <QThread>

#include <span>

namespace {

// Disturbs the saving of invoices and then counts in the books what is left. Child processes run
// the disabled tests, find their folder in an environment variable and report their progress word
// by word on standard output; the parent listens, kills them at a chosen moment and opens the same
// folder with a new Bookkeeper. Other tests fill the disk, let two machines work at once or cut
// the line to the server. An invoice and its voucher are stored one after the other, so a document
// may be found without its voucher, and a later save has to add it once.
constexpr char folderVariable[] = "SUITE_VICTIM_FOLDER";
// The loop ends early only when six kills have been made and two of them fell between saving and
// posting; after sixty it gives up.
constexpr int fewestKills = 6, mostKills = 60;

// Standard output to a pipe is buffered. Without the flush the parent would hear the word too
// late, and a kill would swallow it.
void say(const char* word) {
    std::printf("%s\n", word);
    std::fflush(stdout);
}

// 6,000 in all, paid in cash: four voucher lines.
void typesThreeRows(Bookkeeper& she) {
    // The last digit of the code is the quantity: 1, 2 and 3 pieces at 1000 each give 1000 + 2000
    // + 3000.
    for (const char* code : {"991", "992", "993"}) she.enters({"@MaterialCode", code, QString(code).last(1)});
}

TEST(Killed, DISABLED_Victim) {
    Bookkeeper::works({.folder = qEnvironmentVariable(folderVariable)}, [](Bookkeeper& she) {
        she.isInMainWindow().presses("Ctrl+F").isIn("فاکتور فروش");
        say("ready");
        // Waits until the parent closes the write channel, which getchar sees as the end of the
        // input. That lets a parent start several programs and release them together.
        std::getchar();
        for (int invoice = 0; invoice < 5; ++invoice) {
            typesThreeRows(she);
            say("saving");
            she.presses("Ctrl+S");
            say("saved");
            she.presses("Ctrl+N");
        }
        she.presses("Esc");
    });
}

// Reads line by line until the word comes, and returns false when nothing arrives for a minute or
// the program has ended. A new line is read before the comparison, so a word heard by an earlier
// call doesn't count again. What was said is kept for the message of a failure.
bool hears(QProcess& victim, const QByteArray& word, QByteArray& said) {
    while (victim.canReadLine() || victim.waitForReadyRead(60'000)) {
        if (!victim.canReadLine()) continue;
        said += victim.readLine();
        if (said.endsWith(word + '\n')) return true;
    }
    return false;
}

void start(QProcess& victim, const QString& folder, const QString& test = "Killed.DISABLED_Victim") {
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    environment.insert(folderVariable, folder);
    victim.setProcessEnvironment(environment);
    // Failures of the child come through the same channel as its words and so reach the parent's
    // messages.
    victim.setProcessChannelMode(QProcess::MergedChannels);
    victim.start(QCoreApplication::applicationFilePath(),
                 {"--gtest_filter=" + test, "--gtest_also_run_disabled_tests"});
}

// The first save warms up, the second tells how long one takes, the third is cut off after that share of the time.
void killWhileSaving(const QString& folder, double share) {
    QProcess victim;
    start(victim, folder);
    victim.closeWriteChannel();
    QByteArray said;
    QElapsedTimer clock;
    // Hears the end of the first save and the start of the second, so that the clock runs from one
    // word to the next.
    ASSERT_TRUE(hears(victim, "saved", said) && hears(victim, "saving", said)) << said.data();
    clock.start();
    ASSERT_TRUE(hears(victim, "saved", said)) << said.data();
    const double microseconds = double(clock.nsecsElapsed()) / 1000;
    ASSERT_TRUE(hears(victim, "saving", said)) << said.data();
    // If the second save took 40 ms, a share of 0.5 kills the program 20 ms into the third.
    QThread::usleep(ulong(microseconds * share));
    victim.kill();
    // The next program opens the same folder, so this one has to be gone first.
    victim.waitForFinished();
}

const QString invoices =
    "Select C1,(Select Count(*) From FactorRow r Where r.FactorId=f.FactorId),"
    "(Select Sum(Price) From FactorRow r Where r.FactorId=f.FactorId),"
    "(Select Count(*) From Documents d Where d.MadrakNo=f.FactorNum),"
    "(Select Count(*) From Documents d Where d.RasidNum=f.RasidNum And d.SanadNum=f.SanadNum) "
    "From Factor f Order By FactorNum";
// After the amount, the rows and their sum come two counts of voucher lines, one found by the
// invoice number and one by RasidNum and SanadNum. Both are 4 for a posted invoice and 0 for one
// that is only saved.
const QString posted = "6000 | 3 | 6000 | 4 | 4", onlySaved = "6000 | 3 | 6000 | 0 | 0";

// The rows and lines are also counted without their invoice, so that leftovers belonging to none
// are noticed. An invoice has three rows and four lines with 12,000 on either side; ten make 30
// rows, 40 lines and 120,000.
void expectAllPostedOnce(Bookkeeper& she, qsizetype count) {
    EXPECT_EQ(she.books(invoices), QStringList(count, posted));
    EXPECT_EQ(she.books("Select Count(*) From FactorRow").first().toInt(), 3 * count);
    EXPECT_EQ(she.books("Select Count(*),Sum(Bedehkar),Sum(Bestankar) From Documents").first(),
              QString("%1 | %2 | %2").arg(4 * count).arg(12'000 * count));
}

void addGoods(Bookkeeper& she) {
    she.books(
        "Insert Into Material (MaterialCode,MaterialName,M3,ParentCode) "
        "Values ('991','a',1000,'99'),('992','b',1000,'99'),('993','c',1000,'99')");
}

TEST(Killed, NoInvoiceIsHalfSavedOrPostedTwice) {
    const QTemporaryDir folder;
    Bookkeeper::works({folder.path()}, addGoods);
    int kills = 0, gaps = 0;
    qsizetype before = 0;
    double aim = 0.5;  // follows the gap: later after a kill that came too early, earlier after one too late
    for (; (kills < fewestKills || gaps < 2) && kills < mostKills && !HasFailure(); ++kills) {
        const double chance = QRandomGenerator::global()->generateDouble();
        // Even kills fall anywhere within the save, odd ones near the aim: 0.5 gives a share
        // between 0.4 and 0.6.
        killWhileSaving(folder.path(), kills % 2 == 0 ? chance : aim * (0.8 + 0.4 * chance));
        Bookkeeper::works({folder.path()}, [&](Bookkeeper& she) {
            const QStringList found = she.books(invoices);
            // The victim has reported two saves before it is killed in the third, so at least two
            // invoices must have been added.
            ASSERT_GE(found.size(), before + 2) << "an invoice that was reported saved is gone";
            // Two new invoices mean that the third wasn't stored yet, and the aim moves from 0.5
            // to 0.65. Three that are posted mean that the kill came too late, and it moves to
            // 0.35. Random kills leave the aim alone.
            if (kills % 2 != 0 && found.last() != onlySaved) aim *= found.size() == before + 2 ? 1.3 : 0.7;
            before = found.size();
            if (found.last() == onlySaved) {
                ++gaps;
                // The program tells of the invoice without a voucher. Ctrl+End opens it as the
                // last one, and saving it again adds the voucher. Afterwards no open warning may
                // end in its number, which equals the count of invoices.
                she.chooses("فاکتور فروش").reads("فاقد سند").presses("Enter").isIn("فاکتور فروش");
                she.presses("Ctrl+End").sees("Master.C1", "6,000").presses("Ctrl+S Esc");
                EXPECT_EQ(she.books(QString("Select Sharh From Warning Where Tik=0 And Sharh Like '% %1'").arg(before)),
                          QStringList());
            }
            expectAllPostedOnce(she, found.size());
        });
    }
    std::printf("%d kills, %d of them between saving and posting\n", kills, gaps);
    // Without a single kill in the gap the run would have shown nothing about an invoice that
    // waits for its voucher.
    EXPECT_GT(gaps, 0);
}

// The window may tell first of documents that wait for their voucher: a killed program's, or a colleague's.
void comesTo(Bookkeeper& she, const QString& title) {
    // Notice and title are read in the same look, and the loop goes on after a notice is answered,
    // so several in a row are dealt with. A notice that stands while the title already fits is
    // answered too.
    for (bool isOpen = false; !isOpen;) {
        bool tells = false;
        she.looks([&] {
            tells = wordsIn(topWindow()).contains("فاقد سند");
            isOpen = topWindow().windowTitle().contains(title);
        });
        if (tells) she.reads("فاقد سند").presses("Enter");
    }
    she.isIn(title);
}

// Where the shop chooses vouchers itself, Enter takes the proposed one.
void saves(Bookkeeper& she) {
    const QString question = "صدور سند";
    bool asks = false;
    // The question is looked for, not expected, so the same steps serve shops with automatic and
    // with chosen vouchers.
    she.presses("Ctrl+S").looks([&] { asks = topWindow().windowTitle().contains(question); });
    if (asks) she.isIn(question).presses("Enter");
}

// Sells, receives cash and deletes a sale, until it is killed.
TEST(Killed, DISABLED_Till) {
    Bookkeeper::works({.folder = qEnvironmentVariable(folderVariable)}, [](Bookkeeper& she) {
        she.isInMainWindow();
        for (int round = 0;; ++round) {
            she.isInMainWindow().presses("Ctrl+F");
            comesTo(she, "فاکتور فروش");
            typesThreeRows(she);
            say("saving");
            saves(she);
            say("saved");
            // Rounds 2, 5, 8 and so on delete the sale just saved. The word is said only after the
            // window is back, so a kill in between leaves a deletion that nobody counted.
            if (round % 3 == 2) {
                she.presses("Shift+Del").reads("حذف شود").presses("Y");
                comesTo(she, "فاکتور فروش");
                say("deleted");
            }
            she.presses("Esc").isInMainWindow().presses("Ctrl+D");
            comesTo(she, "دریافت نقد");
            she.enters({"103001", "@Price", "500"});
            say("saving");
            saves(she);
            say("received");
            she.presses("Esc");
        }
    });
}

// What one of the tills has reported.
struct Till {
    // The counts run on over the restarts of the program, while works starts anew with each.
    QProcess program;
    int saved = 0, deleted = 0, received = 0;
    bool works = false;

    void begin(const QString& folder) {
        works = false;
        start(program, folder, "Killed.DISABLED_Till");
    }
    void end() {
        program.kill();
        program.waitForFinished();
        // Words said shortly before the kill are still in the pipe and are counted here.
        listen();
    }
    void listen() {
        while (program.canReadLine()) {
            const QByteArray line = program.readLine();
            // A sale and a receipt both announce themselves with this word, so either makes the
            // till ready to be killed.
            works = works || line == "saving\n";
            saved += line == "saved\n";
            deleted += line == "deleted\n";
            received += line == "received\n";
            if (line.contains("Failure")) ADD_FAILURE() << line.data() << program.readAll().data();
        }
    }
};

// Picks tills by chance until one has announced a save since its start. One that has ended by
// itself is returned too, or the loop might wait for it without end.
Till& oneAtWork(std::span<Till> tills) {
    for (;;) {
        Till& till = tills[size_t(QRandomGenerator::global()->bounded(int(tills.size())))];
        till.program.waitForReadyRead(1);
        till.listen();
        if (till.works || till.program.state() == QProcess::NotRunning) return till;
    }
}

// A document is whole, and posted whole or remembered; a voucher line belongs to one.
const QString harmed =
    "Select 'sale',FactorNum From Factor f Where SType=1 And ((Select Count(*) From FactorRow r Where "
    "r.FactorId=f.FactorId)<>3 Or Not ((Select Count(*) From Documents d Where d.RasidNum=f.RasidNum And "
    "d.SanadNum=f.SanadNum And d.MadrakNo=f.FactorNum)=4 Or IsNull(f.RasidNum,0)=0 And Exists (Select 1 From Warning w "
    "Where w.FactorId=f.FactorId And w.SType=1 And w.Tik=0))) Union All "
    "Select 'cash',FactorNum From Factor f Where SType=2 And ((Select Count(*) From FactorRow r Where "
    "r.FactorId=f.FactorId)<>1 Or Not ((Select Count(*) From Documents d Where d.RasidNum=f.RasidNum And "
    "d.SanadNum=f.SanadNum And d.MadrakNo=f.FactorNum)=2 Or IsNull(f.RasidNum,0)=0 And Exists (Select 1 From Warning w "
    "Where w.FactorId=f.FactorId And w.SType=2 And w.Tik=0))) Union All "
    "Select 'row',FactorNum From FactorRow r Where Not Exists (Select 1 From Factor f Where f.FactorId=r.FactorId) Union All "
    "Select 'line',MadrakNo From Documents d Where Not Exists (Select 1 From Factor f Where f.RasidNum=d.RasidNum) Union All "
    "Select 'voucher',SanadNum From Documents Group By SanadNum Having Sum(Bedehkar)<>Sum(Bestankar) Union All "
    "Select 'number',FactorNum From Factor Group By SType,FactorNum Having Count(*)>1";

enum class Vouchers { Automatic, Chosen };

// Lets four tills work, kills and restarts them one at a time, and checks the books after each
// batch. Four equal folders make tills that share one folder; different ones are installations of
// an office. The goods are added and the way of choosing vouchers is set before the first till
// starts.
void killTills(const std::array<QString, 4>& folders, Vouchers vouchers = Vouchers::Automatic) {
    const int kills = qEnvironmentVariableIsSet("SUITE_KILLS") ? qEnvironmentVariableIntValue("SUITE_KILLS") : 8;
    constexpr int betweenChecks = 50, longestSave = 200;  // milliseconds
    Bookkeeper::works({folders[0]}, [&](Bookkeeper& she) {
        addGoods(she);
        if (vouchers == Vouchers::Chosen) she.books("Update Dictionary Set DicValue='No' Where DicName='SanAuto'");
    });
    Till tills[4];
    int done = 0;
    while (done < kills && !testing::Test::HasFailure()) {
        for (size_t each = 0; each < folders.size(); ++each) tills[each].begin(folders[each]);
        // 120 kills would be done in batches of 50, 50 and 20, with the books checked after each.
        for (int soon = std::min(kills, done + betweenChecks); done < soon && !testing::Test::HasFailure(); ++done) {
            Till& till = oneAtWork(tills);
            // The kill comes 0 to 199 ms after the till was chosen, so it may hit the save, the
            // posting or a later step.
            QThread::msleep(QRandomGenerator::global()->bounded(longestSave));
            till.end();
            // The position of the till in the array tells which folder is its own.
            till.begin(folders[size_t(&till - tills)]);
        }
        int saved = 0, deleted = 0, received = 0;
        for (Till& till : tills) {
            // The books are checked only after all four have stopped, as a till at work could have
            // a document half way between saving and posting.
            till.end();
            saved += till.saved;
            deleted += till.deleted;
            received += till.received;
        }
        Bookkeeper::works({folders[0]}, [&](Bookkeeper& she) {
            EXPECT_EQ(she.books(harmed), QStringList());
            const int sales = she.books("Select Count(*) From Factor Where SType=1").first().toInt(),
                      receipts = she.books("Select Count(*) From Factor Where SType=2").first().toInt();
            // The tills don't delete receipts, so there must be at least as many as were reported.
            // More are possible, where a kill came after the save but before the word.
            EXPECT_GE(receipts, received) << "a receipt that was reported saved is gone";
            // A kill may fall between a deletion and its report, so one sale is allowed for each
            // kill and one for each of the four tills stopped at the end. With 40 saved, 10
            // deleted and 8 kills, at least 18 must be left.
            EXPECT_GE(sales, saved - deleted - done - 4) << "sales that were reported saved are gone";
            std::printf("%d kills: %d sales, %d receipts, %s documents await their voucher\n", done, sales, receipts,
                        qPrintable(she.books("Select Count(*) From Warning Where Tik=0").first()));
            std::fflush(stdout);
        });
    }
}

TEST(Killed, FourTillsOnOneFolderHarmNothing) {
    const QTemporaryDir folder;
    killTills({folder.path(), folder.path(), folder.path(), folder.path()});
}

TEST(Killed, FourTillsThatChooseTheirVouchersHarmNothing) {
    const QTemporaryDir folder;
    killTills({folder.path(), folder.path(), folder.path(), folder.path()}, Vouchers::Chosen);
}

// Each till has an installation of its own here, and what they share is the office's server.
TEST(Killed, FourTillsOnAServerHarmNothing) {
    NetworkOffice office;
    killTills({office.newInstallation(), office.newInstallation(), office.newInstallation(), office.newInstallation()});
}

// The books may grow by no page, as on a full disk.
void setDiskFull(bool full) {
    // The cast to a reference throws if the books aren't in the embedded engine, so this works
    // only with a local folder.
    sqlserver::Engine& engine = dynamic_cast<sqlserver::Embedded&>(DmLocal().server().backend()).engine();
    // SQLite doesn't set the limit below the present size, so 1 means that the file keeps its
    // pages and gets no new ones.
    engine.prepare(QStringLiteral("PRAGMA VOKSimple.max_page_count=%1").arg(full ? 1 : 1'000'000)).step();
}

TEST(FullDisk, LeavesTheInvoiceOnTheScreenForTheNextSave) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        addGoods(she);
        she.opens("فاکتور فروش");
        // Twenty rows, because a few might still fit into the pages that are already there.
        for (int row = 0; row < 20; ++row) she.enters({"@MaterialCode", "991", "2"});
        she.looks([] { setDiskFull(true); });
        she.presses("Ctrl+S").reads("جا نمانده").looks([] { EXPECT_EQ(wordsIn(topWindow()).count("جا نمانده"), 1); });
        she.presses("Esc").isIn("فاکتور فروش");
        // A row stored before the room ran out must have been taken back with the rest.
        EXPECT_EQ(she.books("Select Count(*) From FactorRow"), QStringList{"0"});
        she.looks([] { setDiskFull(false); });
        she.presses("Ctrl+S Esc").isInMainWindow();
        // The invoice was not typed again: 20 rows of 2 pieces at 1000 make 40000, and the voucher
        // has that sum twice on either side.
        EXPECT_EQ(she.books("Select Count(*),Sum(Price) From FactorRow"), QStringList{"20 | 40000"});
        EXPECT_EQ(she.books("Select Count(*),Sum(Bedehkar),Sum(Bestankar) From Documents"),
                  QStringList{"4 | 80000 | 80000"});
    });
}

// Texts of Qt come in Persian, too. By those of a full disk the program knows that no backup is at fault.
TEST(FullDisk, IsKnownInEveryLanguage) {
    for (const int language : {1, 2, 3})
        Bookkeeper::works({.language = language}, [](Bookkeeper& she) {
            she.isInMainWindow().looks([] {
                QFile disk("/dev/full");
                // Writing one byte succeeds because it only reaches the buffer of QFile; /dev/full
                // refuses it at the flush, and errorString then gives the text in the language of
                // the program.
                EXPECT_TRUE(disk.open(QIODevice::WriteOnly) && disk.write("x") == 1 && !disk.flush());
                const std::string told = disk.errorString().toStdString();
                EXPECT_TRUE(lacksRoom(std::runtime_error(told))) << told;
            });
        });
}

TEST(Office, TwoMachinesPostAtOnce) {
    NetworkOffice office;
    const QString own = office.newInstallation();
    Bookkeeper::works({own}, addGoods);
    QProcess machines[2];
    for (QProcess& machine : machines) {
        const QString folder = office.newInstallation();
        start(machine, folder);
    }
    QByteArray said;
    // Both must be ready before either is released, or the first could be done while the second is
    // still starting.
    for (QProcess& machine : machines) ASSERT_TRUE(hears(machine, "ready", said)) << said.data();
    for (QProcess& machine : machines) machine.closeWriteChannel();
    for (QProcess& machine : machines)
        EXPECT_TRUE(machine.waitForFinished(200'000) && machine.exitCode() == 0) << machine.readAll().data();
    Bookkeeper::works({own}, [](Bookkeeper& she) {
        expectAllPostedOnce(she, 10);
        // Two machines save five invoices each. A number given out twice would make the first
        // count smaller than 10.
        EXPECT_EQ(
            she.books("Select Count(Distinct FactorNum),Count(Distinct RasidNum) From Factor").first().toStdString(),
            "10 | 10");
    });
}

TEST(Office, ALineThatIsCutWhileSavingOrPostingLeavesNothingHalfOrTwice) {
    NetworkOffice office;
    if (!office.standIn()) GTEST_SKIP() << "only the stand-in cuts its line";
    Bookkeeper::works({office.newInstallation()}, [&](Bookkeeper& she) {
        addGoods(she);
        she.isInMainWindow();
        for (const char* words : {"Into Documents", "COMMIT"}) {  // of the voucher; the first one is the invoice's
            // The second round starts with empty books, so the expectations for a single invoice
            // hold in both.
            she.books("Delete From Factor Delete From FactorRow Delete From Documents");
            she.presses("Ctrl+F").isIn("فاکتور فروش");
            typesThreeRows(she);
            office.standIn()->cutLineAt(words, ServerPeer::Cut::After);
            office.standIn()->refuseLogins(qstrcmp(words, "COMMIT") == 0);  // else the program finds out itself
            she.presses("Ctrl+S").reads("was lost");
            office.standIn()->refuseLogins(false);
            she.presses("Esc").isIn("فاکتور فروش");
            // In both rounds the invoice is stored and its voucher is not: one cut comes before
            // the voucher is committed, the other right after the invoice is.
            EXPECT_EQ(she.books(invoices), QStringList{onlySaved}) << words;
            // The window still holds the invoice. Saving it again has to recognise the stored one
            // and add the voucher, not a second invoice.
            she.presses("Ctrl+S Esc").isInMainWindow();
            expectAllPostedOnce(she, 1);
        }
    });
}

// The purchase was stored all the same, and gets another price before it is saved again.
TEST(Office, AnItemCostsWhatItsPurchaseSaysThatWasCorrectedBehindALostAnswer) {
    NetworkOffice office;
    if (!office.standIn()) GTEST_SKIP() << "only the stand-in cuts its line";
    Bookkeeper::works({office.newInstallation()}, [&](Bookkeeper& she) {
        she.books(
            "Insert Into Material (MaterialCode,MaterialName,M1,M2,M3,ParentCode) Values ('100001','a','b',500,900,'10') "
            "Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('301001','c','301')");
        she.isInMainWindow().opens("فاکتور خرید").enters({"301001", "@MaterialCode", "100001", "90", "700", ""});
        office.standIn()->cutLineAt("COMMIT", ServerPeer::Cut::After);
        office.standIn()->refuseLogins(true);
        she.presses("Ctrl+S").reads("was lost");
        office.standIn()->refuseLogins(false);
        // The stored purchase says 90 pieces at 700, that is 63000. With the price changed to 800
        // it has to become 72000 in the same single row, and M2 of the item has to follow to 800.
        she.presses("Esc").isIn("فاکتور خرید").clicks("Fi", 1).enters({"800"}).presses("Ctrl+S Esc").isInMainWindow();
        EXPECT_EQ(
            she.books("Select C1,M2,(Select Count(*) From FactorRow) From Factor,Material Where MaterialCode='100001'"),
            QStringList{"72000 | 800 | 1"});
    });
}

TEST(Office, AVoucherWhoseAnswerIsLostIsSavedOnce) {
    NetworkOffice office;
    if (!office.standIn()) GTEST_SKIP() << "only the stand-in cuts its line";
    Bookkeeper::works({office.newInstallation()}, [&](Bookkeeper& she) {
        she.isInMainWindow().opens("سند حسابداری");
        she.enters({"@SubjectCode", "103001", "rent", "500", "@SubjectCode", "601", "rent", "@Bestankar", "500"});
        // The cut comes after the commit, so the voucher is stored although the program is told of
        // a lost line. Refused logins keep it from finding that out by itself.
        office.standIn()->cutLineAt("COMMIT", ServerPeer::Cut::After);
        office.standIn()->refuseLogins(true);
        she.presses("Ctrl+S").reads("was lost");
        office.standIn()->refuseLogins(false);
        she.presses("Esc").isIn("سند حسابداری").presses("Ctrl+S Esc");
        // A second save that took the voucher for a new one would leave four lines here instead of
        // two.
        EXPECT_EQ(she.books("Select SanadNum,SubjectCode,Bedehkar,Bestankar From Documents Order By DocCode"),
                  (QStringList{"1 | 103001 | 500 | 0", "1 | 601 | 0 | 500"}));
    });
}

}  // namespace
