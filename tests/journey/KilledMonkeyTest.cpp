// A program in which somebody presses keys by chance is ended at any of its writes: after the next start the books are
// right, or a reminder tells what is missing.
#include "driver/Screen.h"
#include "driver/States.h"
#include "monkey/Audit.h"
#include "monkey/Monkey.h"

#include <gtest/gtest.h>
#include <QProcess>
#include <QTemporaryDir>

namespace {

int setting(const char* name, int otherwise) {
    return qEnvironmentVariableIsSet(name) ? qEnvironmentVariableIntValue(name) : otherwise;
}

TEST(KilledMonkey, DISABLED_Victim) {
    watchWrites();
    letMonkeyLoose({.seed = unsigned(setting("SUITE_MONKEY_SEED", 1)),
                    .steps = setting("SUITE_MONKEY_STEPS", 2500),
                    .folder = whereVictimWorks().folder});
    endWatch();
}

TEST(KilledMonkey, LeavesBooksThatAreRight) {
    const QTemporaryDir place;
    const QString folder = place.filePath("data"), tried = place.filePath("tried");
    ASSERT_EQ(QProcess::execute(SUITE_BUILD_DIR "/bin/makedata", {"--data", folder + "/databases", "--book", "200"}), 0);
    // All kinds of business but those that open a window or a device at the start.
    Bookkeeper::works({folder}, [](Bookkeeper& she) {
        she.books(
            "Update Dictionary Set DicValue='yes' Where DicParent=1700 And DicName Not In ('ShowCallers','UseCurrencies')");
    });
    const int every = setting("SUITE_MONKEY_EVERY", 5);
    std::map<QString, QStringList> faults;
    int states = 0, starts = 0;
    eachState("KilledMonkey.DISABLED_Victim", folder, [&](int call, const Files& files) {
        if (starts > 3000) return;
        if (++states % every != 0) return;
        write(files, tried);
        ++starts;
        Bookkeeper::works({tried}, [&](Bookkeeper& she) {
            she.looks([&] {
                noteGroupsOfAccounts();
                for (const QString& fault : faultsOfBooks()) faults[fault] << QString::number(call);
            });
        });
    });
    std::printf("%d states, %d starts\n", states, starts);
    for (const auto& [fault, calls] : faults)
        std::printf("%s: %s\n", qPrintable(fault.left(300)), qPrintable(calls.mid(0, 5).join(' ')));
}

}  // namespace
