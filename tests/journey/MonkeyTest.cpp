// No user can hurt the program or the books. Longer runs and other seeds: tests/README.md.
#include "monkey/Monkey.h"

#include <gtest/gtest.h>

namespace {

constexpr int shortRun = 2500;

int setting(const char* name, int otherwise) {
    return qEnvironmentVariableIsSet(name) ? qEnvironmentVariableIntValue(name) : otherwise;
}

void pressesKeys(Role role, int language) {
    const Outing outing{.role = role,
                        .language = language,
                        .inNetwork = language != 1,
                        .seed = unsigned(setting("SUITE_MONKEY_SEED", 1)),
                        .steps = setting("SUITE_MONKEY_STEPS", shortRun),
                        .entry = setting("SUITE_MONKEY_ENTRY", 0),
                        .aloud = setting("SUITE_MONKEY_ALOUD", 0) != 0};
    const Harvest harvest = letMonkeyLoose(outing);
    std::printf("seed %u: %d visits to %d menu entries; %d documents saved, %d voucher lines written\n", outing.seed,
                harvest.visits, harvest.entries, harvest.documents, harvest.lines);
    if (outing.entry == 0) {
        EXPECT_GT(harvest.documents, 0) << "a monkey that saves nothing proves nothing";
    }
}

TEST(Monkey, OwnerInPersian) {
    pressesKeys(Role::Owner, 1);
}
TEST(Monkey, OwnerInEnglish) {
    pressesKeys(Role::Owner, 2);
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
    pressesKeys(Role::Cashier, 2);
}

}  // namespace
