/*
 * Checks how passwords are stored and compared, and how a login moves a scrambled value to a hash.
 * Hashing and matching work on the keys pressed and not on the letters, so the keyboard layout
 * doesn't matter. Only acceptPassword reads the scrambled form.
 */
#include "catalog/users/PasswordHash.h"

#include "session/Session.h"
#include "session/SettingsFile.h"
#include "toolkit/values/Scrambler.h"

#include <QScopedValueRollback>

#include <gtest/gtest.h>

TEST(PasswordHash, AcceptsOnlyThePassword) {
    const QString password = QStringLiteral("رمز'123");
    const QString stored = hashPassword(password);
    EXPECT_TRUE(passwordMatches(password, stored));
    EXPECT_FALSE(passwordMatches(QStringLiteral("رمز'124"), stored));
    EXPECT_FALSE(passwordMatches(QString(), stored));
    // Two hashes of one password differ, so stored values can't be compared as text;
    // passwordMatches has to do it.
    EXPECT_NE(hashPassword(password), stored);
    EXPECT_LE(stored.size(), 256);  // Users.U2
}

TEST(PasswordHash, PersianDigitsAreTheLatinOnes) {
    EXPECT_TRUE(passwordMatches(QStringLiteral("1405"), hashPassword(QStringLiteral("۱۴۰۵"))));
    EXPECT_TRUE(passwordMatches(QStringLiteral("۱۴۰۵"), hashPassword(QStringLiteral("1405"))));
}

// He typed it behind his Persian name, and logs in with the other layout.
TEST(PasswordHash, TheKeysCountAndNotTheLettersThatTheyWrite) {
    EXPECT_TRUE(passwordMatches("sara@1405;S", hashPassword("سشقش٬۱۴۰۵کئ")));
    EXPECT_TRUE(passwordMatches("سشقش٬۱۴۰۵کئ", hashPassword("sara@1405;S")));
    // The layout of language 3 differs from that of 1. The rollback gives the session its language
    // back for the tests that follow.
    const QScopedValueRollback language(session().CurrentLanguageId, 3);
    EXPECT_EQ(keysOfPassword("لاىزئ١٤"), "bn.z14");
    EXPECT_TRUE(passwordMatches("سلام", hashPassword("سلام")));
    const QString ofArabs = hashPassword("سلامة");  // two keys or one: the text is the same
    session().CurrentLanguageId = 1;
    EXPECT_TRUE(passwordMatches("سلامة", ofArabs));
}

TEST(PasswordHash, KnowsValuesOfOlderVersions) {
    // Scrambled text isn't taken for a hash: here even the right password fails.
    const QString old = ScrambleText(QStringLiteral("secret"), QStringLiteral("w7r3y9i5p1s8f4h2k6x0vnlb"));
    EXPECT_FALSE(isPasswordHash(old));
    EXPECT_FALSE(passwordMatches(QStringLiteral("secret"), old));
    EXPECT_FALSE(passwordMatches(QString(), QString()));
}

TEST(PasswordHash, ReplacesThemAtTheNextLogin) {
    // The stored text is passed in and replaced only on success. A wrong password leaves it
    // untouched; the second login already goes by the hash.
    QString stored = ScrambleText(QStringLiteral("secret"), setting(Setting::CipherKey));
    const QString before = stored;
    EXPECT_FALSE(acceptPassword(QStringLiteral("other"), stored));
    EXPECT_EQ(stored, before);
    EXPECT_TRUE(acceptPassword(QStringLiteral("secret"), stored));
    EXPECT_TRUE(isPasswordHash(stored));
    EXPECT_TRUE(acceptPassword(QStringLiteral("secret"), stored));
    stored.clear();
    EXPECT_FALSE(acceptPassword(QString(), stored));
}
