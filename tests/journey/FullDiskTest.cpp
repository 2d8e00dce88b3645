// The disk fills up while a paper is saved. She reads that, makes some room and saves again: the books are as if
// nothing had been. The program that works on such a disk is this one again, running a disabled test.
#include "driver/Screen.h"
#include "driver/States.h"
#include "driver/Work.h"
#include "session/Prompts.h"
#include "sqlserver/Server.h"
#include "support/QtPrinters.h"

#include <gtest/gtest.h>
#include <QCoreApplication>
#include <QDir>
#include <QProcess>
#include <QRegularExpression>
#include <QTemporaryDir>

#include <dlfcn.h>
#include <climits>

namespace {

// The outer test hands its choice to the victim through the environment, as the two are separate
// processes.
constexpr char workVariable[] = "SUITE_VICTIM_WORK", roomVariable[] = "SUITE_VICTIM_ROOM";
const QString isFull = "روی دیسک جا نمانده";

// The function is in the preloaded library, so it is looked up while running. Only the victims may
// call this: without that library there is no address to call.
void leaveRoomFor(int writes) {
    reinterpret_cast<void (*)(int)>(dlsym(RTLD_DEFAULT, "leaveRoomFor"))(writes);
}

Work workNamed(const QString& name) {
    for (const std::vector<Work>* works : {&worksOfTrades(), &worksOfOffice()})
        for (const Work& work : *works)
            if (name == QLatin1String(work.name)) return work;
    throw std::runtime_error("no such work");
}

// Lines that the disabled test has printed behind "> ".
QStringList saidOnFullDisk(const QString& test, const QString& folder, const QString& work = {}, int room = 0) {
    QProcess victim;
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    // Set for the child alone, so the disk of the calling test stays as it is.
    environment.insert("LD_PRELOAD", SUITE_BUILD_DIR "/test-libraries/NoRoom.so");
    environment.insert("SUITE_VICTIM_FOLDER", folder);
    environment.insert(workVariable, work);
    environment.insert(roomVariable, QString::number(room));
    victim.setProcessEnvironment(environment);
    victim.setProcessChannelMode(QProcess::MergedChannels);
    victim.start(QCoreApplication::applicationFilePath(),
                 {"--gtest_filter=FullDiskVictim." + test, "--gtest_also_run_disabled_tests"});
    victim.waitForFinished(-1);
    const QString said = QString::fromUtf8(victim.readAll());
    // A victim that breaks off halfway never gets to "done", and all it printed is then shown with
    // the failure.
    EXPECT_TRUE(said.contains("\ndone")) << said.toStdString();
    return said.split(u'\n').filter(QRegularExpression("^> "));
}

// The line break in front keeps "> " at the start of a line, even behind unfinished output.
// Otherwise the filter of saidOnFullDisk() would miss it.
void say(const QString& line) {
    std::printf("\n> %s\n", qUtf8Printable(line));
}

TEST(FullDiskVictim, DISABLED_SavesAgain) {
    const Work work = workNamed(qEnvironmentVariable(workVariable));
    Bookkeeper::works(whereVictimWorks(), [&](Bookkeeper& she) {
        // Everything up to the paper happens with room enough, so that only the writing of it
        // meets the full disk.
        work.leadsTo(she);
        she.looks([] { leaveRoomFor(qEnvironmentVariableIntValue(roomVariable)); });
        work.writes(she);
        QString words, window;
        she.looks([&] {
            words = wordsIn(topWindow());
            // Room is back before she goes on, so saving again and reading the books can't fail
            // for the same reason.
            leaveRoomFor(INT_MAX);
        });
        if (words.contains(isFull)) {
            she.reads(isFull).presses("Esc").looks([&] { window = topWindow().windowTitle(); });
            work.writes(she.isIn(window));
        }
        say(words.contains(isFull) ? "told" : "saved at once");
        // Counts and sums over all papers: one saved twice or by halves would change them.
        say(she.books(
                   "Select Count(*),Sum(Bedehkar),Sum(Bestankar),(Select Count(*) From Sanads),(Select Count(*) "
                   "From Factor),(Select Count(*) From FactorRow),(Select Sum(Price) From FactorRow),(Select Count(*) "
                   "From Warning Where Tik=0) From Documents")
                .join(u'/'));
        she.looks(endWatch);
    });
}

class OnAFullDisk : public testing::TestWithParam<const char*> {};

TEST_P(OnAFullDisk, IsToldAndSavedOnceBehindIt) {
    const Work work = workNamed(GetParam());
    const QTemporaryDir place;
    const QString folder = place.filePath("data");
    QDir().mkpath(folder);
    Bookkeeper::works({folder}, switchesTradesOn);
    Bookkeeper::works({folder}, work.before);
    const Files start = filesIn(folder);
    const auto saved = [&](int room) {
        // Each run starts from the same files, or the papers of earlier runs would be counted
        // along.
        write(start, folder);
        return saidOnFullDisk("DISABLED_SavesAgain", folder, work.name, room);
    };
    const QStringList undisturbed = saved(INT_MAX);
    int full = 0;
    // Room grows as 0, 1, 3, 7, 15 and so on, until a run is just like the undisturbed one, "saved
    // at once" included. Only the runs before that count as full.
    for (int room = 0; !HasFailure(); room = 2 * room + 1, ++full) {
        const QStringList found = saved(room);
        EXPECT_EQ(found.value(1).toStdString(), undisturbed.value(1).toStdString()) << room;
        if (found == undisturbed) break;
    }
    // If fewer runs had met a full disk, the test would have shown little.
    EXPECT_GT(full, 2);
}

INSTANTIATE_TEST_SUITE_P(Of, OnAFullDisk,
                         testing::Values("PaidSale", "Count", "Production", "SpentCheque", "GroupReceipt", "Voucher"),
                         [](const auto& work) { return work.param; });

// Whoever opens books there isn't told that the disk fails, or that he needs a backup.
TEST(FullDiskVictim, DISABLED_OpensBooks) {
    // One more write is allowed each time, in a new folder, until the books open. An error that
    // isn't about room adds a line, and the caller, which expects "> 1" alone, fails.
    for (int room = 0, failures = 0;; ++room) {
        const QTemporaryDir folder;
        leaveRoomFor(room);
        try {
            sqlserver::Server(folder.path()).connect()->run("Create Database Shop");
            say(QString::number(failures > 2));
            endWatch();
        } catch (const sqlserver::Error& error) {
            ++failures;
            if (!lacksRoom(error)) say(reasonOf(error));
        }
    }
}

TEST(FullDisk, IsNoFailingOneToWhoOpensBooks) {
    EXPECT_EQ(saidOnFullDisk("DISABLED_OpensBooks", {}).join(u'\n').toStdString(), "> 1");
}

}  // namespace
