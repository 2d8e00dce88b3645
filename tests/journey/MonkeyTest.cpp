// No user can hurt the program or the books. Longer runs and other seeds: tests/README.md.
#include "driver/Screen.h"
#include "driver/States.h"
#include "monkey/Audit.h"
#include "monkey/Monkey.h"

#include <gtest/gtest.h>
#include <QCoreApplication>
#include <QProcess>
#include <QRegularExpression>
#include <QScopeGuard>
#include <QTemporaryDir>

namespace {

// Steps of a run when SUITE_MONKEY_STEPS is not set: for a monkey alone, for each of two on one
// book, and for the one that is killed.
constexpr int shortRun = 2500, runOfTwo = 500, runOfVictim = 500;

// A variable that is set wins even with the value 0, and text that is no number counts as 0. The
// default serves only when the variable is absent.
int setting(const char* name, int otherwise) {
    return qEnvironmentVariableIsSet(name) ? qEnvironmentVariableIntValue(name) : otherwise;
}

// Language 1 runs without the network and the others with it, so the pairs of tests below cover
// both ways. Seed, steps and entry come from the environment, role and language from the test.
void pressesKeys(Role role, int language, bool allKinds = false) {
    const Outing outing{.role = role,
                        .language = language,
                        .inNetwork = language != 1,
                        .seed = unsigned(setting("SUITE_MONKEY_SEED", 1)),
                        .steps = setting("SUITE_MONKEY_STEPS", shortRun),
                        .entry = setting("SUITE_MONKEY_ENTRY", 0),
                        .allKinds = allKinds,
                        .aloud = setting("SUITE_MONKEY_ALOUD", 0) != 0};
    const Harvest harvest = letMonkeyLoose(outing);
    // Printed before the checks, so that a run that fails them has already told its seed, with
    // which it can be repeated.
    std::printf("seed %u: %d visits to %d menu entries; %d documents saved, %d voucher lines written\n", outing.seed,
                harvest.visits, harvest.entries, harvest.documents, harvest.lines);
    EXPECT_TRUE(harvest.missed.isEmpty()) << "he never saw entry " << harvest.missed.value(0);
    // A run held to one entry by SUITE_MONKEY_ENTRY need not save anything, and neither need the
    // auditor. For the rest, zero documents would mean that the books were hardly tried.
    if (outing.entry == 0 && role != Role::Auditor) {
        EXPECT_GT(harvest.documents, 0) << "a monkey that saves nothing proves nothing";
    }
}

TEST(Monkey, OwnerInPersian) {
    pressesKeys(Role::Owner, 1);
}
TEST(Monkey, OwnerInEnglish) {
    pressesKeys(Role::Owner, 2);
}
TEST(Monkey, OwnerOfEveryKindOfBusiness) {
    pressesKeys(Role::Owner, 2, true);
}
TEST(Monkey, ClerkInPersian) {
    pressesKeys(Role::Clerk, 1);
}
TEST(Monkey, ClerkInEnglish) {
    pressesKeys(Role::Clerk, 2);
}
TEST(Monkey, CashierInPersian) {
    pressesKeys(Role::Cashier, 1);
}
TEST(Monkey, CashierInEnglish) {
    pressesKeys(Role::Cashier, 2, true);
}

TEST(Monkey, SellerWithReturns) {
    pressesKeys(Role::Returner, 2, true);
}
TEST(Monkey, StorekeeperWithoutPrices) {
    pressesKeys(Role::Storekeeper, 2, true);
}
TEST(Monkey, AccountantWithoutDeletion) {
    pressesKeys(Role::Accountant, 2, true);
}
// This role is exempt from the demand for saved documents; it still has to see its entries.
TEST(Monkey, AuditorWhoOnlyLooks) {
    pressesKeys(Role::Auditor, 2, true);
}

// One of two who work on a book at the same time: a program of its own, which runs only this test.
TEST(Monkeys, DISABLED_OneOfTwo) {
    // What shareABook puts into the environment arrives here: the role as a number, the network as
    // 0 or 1, and the common folder. The DISABLED_ prefix keeps the test out of ordinary runs.
    const Harvest harvest = letMonkeyLoose({.role = Role(setting("SUITE_MONKEY_ROLE", 0)),
                                            .inNetwork = setting("SUITE_MONKEY_NETWORK", 0) != 0,
                                            .seed = unsigned(setting("SUITE_MONKEY_SEED", 1)),
                                            .steps = setting("SUITE_MONKEY_STEPS", runOfTwo),
                                            .aloud = setting("SUITE_MONKEY_ALOUD", 0) != 0,
                                            .folder = qEnvironmentVariable("SUITE_MONKEY_FOLDER")});
    EXPECT_GT(harvest.documents, 0) << "nothing was saved in " << harvest.visits << " visits";
}

// Waits for makedata to end. A program that cannot start or crashes gives a negative result, so it
// fails here like a nonzero exit code. ASSERT_EQ needs a function that returns void.
void makeBook(const QString& folder) {
    ASSERT_EQ(QProcess::execute(SUITE_BUILD_DIR "/bin/makedata", {"--data", folder + "/databases", "--book", "200"}),
              0);
}

// Both processes are started before either is waited for, so that they work on the book at the
// same time. The folder is declared before them and is removed after they are gone.
void shareABook(bool inNetwork) {
    const QTemporaryDir folder;
    makeBook(folder.path());
    QProcess monkeys[2];
    for (const Role role : {Role::Owner, Role::Cashier}) {
        // A copy of the own environment, so a seed or a number of steps set from outside reaches
        // both monkeys.
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        environment.insert("SUITE_MONKEY_FOLDER", folder.path());
        environment.insert("SUITE_MONKEY_ROLE", QString::number(int(role)));
        environment.insert("SUITE_MONKEY_NETWORK", QString::number(inNetwork));
        // The comparison serves as index: false puts the owner at 0, true the cashier at 1.
        QProcess& monkey = monkeys[role == Role::Cashier];
        monkey.setProcessEnvironment(environment);
        // Errors and ordinary output come in one stream, so readAll below shows all that a failed
        // monkey said.
        monkey.setProcessChannelMode(QProcess::MergedChannels);
        // The same test program again, narrowed to one test, which runs only because disabled
        // tests are asked for as well.
        monkey.start(QCoreApplication::applicationFilePath(),
                     {"--gtest_filter=Monkeys.DISABLED_OneOfTwo", "--gtest_also_run_disabled_tests"});
    }
    // -1 waits without limit, since the steps may be set to any length.
    for (QProcess& monkey : monkeys)
        EXPECT_TRUE(monkey.waitForFinished(-1) && monkey.exitCode() == 0) << monkey.readAll().data();
}

TEST(Monkeys, OwnerAndCashier) {
    shareABook(false);
}
TEST(Monkeys, OwnerAndCashierInANetwork) {
    shareABook(true);
}

TEST(KilledMonkey, DISABLED_Victim) {
    // Watching begins before the monkey touches the books and ends after its last step, so the
    // writes of the whole run lie in between.
    watchWrites();
    letMonkeyLoose({.seed = unsigned(setting("SUITE_MONKEY_SEED", 1)),
                    .steps = setting("SUITE_MONKEY_STEPS", runOfVictim),
                    .onlySettings = setting("SUITE_MONKEY_SETTINGS", 0) != 0,
                    .patience = whereVictimWorks().patience,
                    .folder = whereVictimWorks().folder});
    endWatch();
}

// A reminder has the number of the document whose voucher or cost is missing or old.
QStringList faultsWithoutReminder() {
    noteGroups();
    QStringList faults = faultsOfBooks();
    for (const QString& reminder : inBooks("Select Sharh From Warning Where Tik=0")) {
        const QString number = QRegularExpression("[0-9]+").match(reminder).captured();
        // The word boundaries keep numbers apart: a reminder with 12 takes away a fault about 12
        // but leaves one about 112.
        faults.removeIf(
            [ofIt = QRegularExpression("\\b" + number + "\\b")](const QString& fault) { return fault.contains(ofIt); });
    }
    return faults;
}

// In front of one write after the other, as often as SUITE_MONKEY_EVERY says.
void killsMonkey(const QString& folder, const std::function<void(int call, const Files&)>& look) {
    const int every = setting("SUITE_MONKEY_EVERY", 10);
    int states = 0;
    // With the default of 10, look gets the 10th, 20th and 30th state and so on. Of 57 states it
    // sees 5, which is what states / every prints.
    const int calls = eachState("KilledMonkey.DISABLED_Victim", folder, [&](int call, const Files& files) {
        if (++states % every == 0) look(call, files);
    });
    std::printf("%d calls, %d states, %d tried\n", calls, states, states / every);
}

TEST(KilledMonkey, LeavesBooksThatAreRightOrAReminder) {
    const QTemporaryDir place;
    // The victim works in one folder, and each state that is looked at is written to the other.
    // Opening a state there leaves the victim's own data as they were.
    const QString folder = place.filePath("data"), tried = place.filePath("tried");
    makeBook(folder);
    // All kinds of business but those that open a window or a device at the start.
    Bookkeeper::works({folder}, [](Bookkeeper& she) {
        // Set before the victim starts, so that it works with these kinds of business from its
        // first step.
        she.books(
            "Update Dictionary Set DicValue='yes' Where DicParent=1700 And DicName Not In ('ShowCallers','UseCurrencies')");
    });
    killsMonkey(folder, [&](int call, const Files& files) {
        write(files, tried);
        Bookkeeper::works({tried}, [&](Bookkeeper& she) {
            // Starting the program on the state comes first, so what it does at the start is done
            // before the faults are counted. They are compared as text, so that a failure lists
            // them.
            she.looks([&] { EXPECT_EQ(faultsWithoutReminder().join('\n').toStdString(), "") << "call " << call; });
        });
    });
}

// What he has set may show windows at the next start, so another monkey opens the books and looks at them.
TEST(KilledMonkey, LeavesBooksThatOpenWhateverHeWasSetting) {
    const QTemporaryDir place;
    const QString folder = place.filePath("data"), tried = place.filePath("tried");
    makeBook(folder);
    qputenv("SUITE_MONKEY_SETTINGS", "1");
    // The victim reads the variable and then only changes settings. The guard removes it however
    // this test is left, so that later tests in the same process do not inherit it.
    const auto others = qScopeGuard([] { qunsetenv("SUITE_MONKEY_SETTINGS"); });
    killsMonkey(folder, [&](int call, const Files& files) {
        // Failures noted inside letMonkeyLoose carry the number of the call, without which the
        // state could not be found again.
        SCOPED_TRACE(call);
        write(files, tried);
        letMonkeyLoose({.folder = tried});
    });
}

}  // namespace
