/*
 * Follows a user from the typed name and password to the open books. findUser() gives his number,
 * logIn() loads him into the session and marks him as logged on, and openBooks() sets the working
 * date and month. The tests rewrite user 101 in the database and then read the outcome from the
 * session or from his row.
 */
#include "shell/start/Login.h"

#include "catalog/users/PasswordHash.h"
#include "session/SettingsFile.h"
#include "shell/company/Companies.h"
#include "support/OpenCompany.h"
#include "toolkit/values/Scrambler.h"
#include "toolkit/values/Texts.h"

#include <gtest/gtest.h>

namespace {

class LoginTest : public testing::Test {
protected:
    // The name is stored scrambled with the key from the settings. The password is written just as
    // it is passed, so a test can store it scrambled, hashed or empty.
    void setUser(const QString& storedPassword) {
        users.RunSQL(sql("Update Users Set U1=%s, U2=%s, PID=0, S2=1 Where U11=101",
                         ScrambleText(name, setting(Setting::CipherKey)), storedPassword));
    }

    OpenCompany company;
    TZyQuery users = mainQuery();
    const QString name = QStringLiteral("علی"), password = QStringLiteral("Pa'ss1");
};

}  // namespace

TEST_F(LoginTest, ReplacesAnOldScrambledPasswordOnce) {
    setUser(ScrambleText(password, setting(Setting::CipherKey)));
    // The case of one letter differs, so this must fail even against the old scrambled form.
    EXPECT_FALSE(findUser(name, QStringLiteral("pa'ss1")));
    EXPECT_EQ(findUser(QStringLiteral("علي"), password), 101);  // an Arabic keyboard writes another Yeh
    const QString stored =
        users.ExecSQLScaler(QStringLiteral("Select U2 From Users Where U11=101"), QStringLiteral("U2"));
    EXPECT_TRUE(isPasswordHash(stored));
    // The same password now has to match the hash that the log-in before has stored.
    EXPECT_EQ(findUser(name, password), 101);
}

// The window before it has left the keyboard in Persian.
TEST_F(LoginTest, KnowsWhoTypesWithTheOtherLayout) {
    setUser(hashPassword("till-5"));
    users.RunSQL(sql("Update Users Set U1=%s Where U11=101", ScrambleText("sara", setting(Setting::CipherKey))));
    // On a Persian keyboard the keys of "sara" and "till-5" write these texts, digit included. The
    // last digit alone makes the second try fail.
    EXPECT_EQ(findUser("سشقش", "فهمم-۵"), 101);
    EXPECT_FALSE(findUser("سشقش", "فهمم-۶"));
}

TEST_F(LoginTest, LoadsTheUserAndMarksHimAsLoggedOn) {
    setUser(hashPassword(password));
    ASSERT_TRUE(logIn(101));
    EXPECT_EQ(session().CurrentUserName, name);
    EXPECT_EQ(session().CurrentUserProfile, 1);  // none stored
    EXPECT_EQ(session().CurrentUserVoucherLevel, 2);
    // Asks the database each time, since other programs read the mark there.
    const auto loggedOn = [&] {
        return users.ExecSQLScaler(QStringLiteral("Select U9 From Users Where U11=101"), QStringLiteral("U9"));
    };
    EXPECT_EQ(loggedOn(), QStringLiteral("True"));
    logOff();
    EXPECT_EQ(loggedOn(), QStringLiteral("False"));
    openBooks(QStringLiteral("VOKSimple"));  // he left one company for another
    EXPECT_EQ(loggedOn(), QStringLiteral("True"));
    EXPECT_FALSE(logIn(999));
}

TEST_F(LoginTest, TheWorkingMonthIsThatOfTheWorkingDate) {
    // 2026/12/26 falls on the fifth day of the tenth Solar month of 1405.
    for (const auto& [date, month] : {std::pair{"1405/03/31", "03"}, {"2026/12/26", "10"}}) {
        session().StartWorkingDate = date;
        openBooks(QStringLiteral("VOKSimple"));
        EXPECT_EQ(session().ActiveMonth, month);
        EXPECT_TRUE(session().WorkingDate.startsWith("1405/" + QString::fromLatin1(month)));  // as the books store it
    }
}

TEST_F(LoginTest, NobodyEntersWithoutAPassword) {
    setUser(QString());
    // An empty password typed must not match an empty one stored.
    EXPECT_FALSE(findUser(name, QString()));
    EXPECT_FALSE(anyUserHasPassword());
}

TEST_F(LoginTest, AWorkingDateOfAnotherYearIsTold) {
    session().ActiveYear = QStringLiteral("1405");
    // The first date lies in the active year and raises no alert, so the first of the two alerts
    // is about 1401.
    for (const char* date : {"1405/02/21", "1401/02/21", "1500/01/01"}) {
        session().StartWorkingDate = QString::fromLatin1(date);
        openBooks(QStringLiteral("VOKSimple"));
        tellOfOtherYear(session().WorkingDate);
    }
    ASSERT_EQ(company.windows.alerts.size(), 2);
    EXPECT_TRUE(company.windows.alerts[0].contains(u"1401/02/21"));
}
