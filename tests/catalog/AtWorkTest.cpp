// Who has the program open, as two accounts of the computer see it that share a data folder.
#include "catalog/users/AtWork.h"
#include "session/Markers.h"
#include "support/AtWorkElsewhere.h"
#include "support/OpenCompany.h"

#include <gtest/gtest.h>
#include <QDir>
#include <QScopeGuard>

#include <linux/capability.h>
#include <sys/syscall.h>
#include <unistd.h>

namespace {

// Root may write into everybody's files. He goes without that for a while.
void mayWriteAnywhere(bool may) {
    __user_cap_header_struct version{_LINUX_CAPABILITY_VERSION_3, 0};
    __user_cap_data_struct rights[2];
    if (syscall(SYS_capget, &version, rights) != 0) return;
    const unsigned overrides = 1U << CAP_DAC_OVERRIDE;
    rights[0].effective = may ? rights[0].permitted : rights[0].effective & ~overrides;
    syscall(SYS_capset, &version, rights);
}

TEST(AtWork, MarksOfAnotherAccountTellTheTruth) {
    const OpenCompany company;
    QDir(dataRoot()).mkpath("at-work");
    QFile mark(dataRoot() + "/at-work/102@voksimple");
    ASSERT_TRUE(holdMark(mark));
    ASSERT_TRUE(mark.setPermissions(QFile::ReadOwner | QFile::ReadOther));
    mayWriteAnywhere(false);
    const auto again = qScopeGuard([] { mayWriteAnywhere(true); });
    ASSERT_FALSE(QFile(mark.fileName()).open(QFile::ReadWrite));
    EXPECT_TRUE(isAtWork(102));
    mark.close();
    EXPECT_FALSE(isAtWork(102));

    // The same user comes back from this account, and others see him.
    signIn(102, "VOKSimple");
    const auto leave = qScopeGuard(signOut);
    QFile seen(mark.fileName());
    ASSERT_TRUE(seen.open(QFile::ReadOnly));
    struct flock wanted = {};
    wanted.l_type = F_WRLCK;
    EXPECT_EQ(fcntl(seen.handle(), F_OFD_GETLK, &wanted), 0);
    EXPECT_NE(wanted.l_type, F_UNLCK);
}

}  // namespace
