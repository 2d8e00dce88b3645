/*
 * Scrambles texts and restores them with the same key, then checks that bad keys and damaged texts
 * are answered with fixed results instead of wrong letters.
 */
#include "toolkit/values/Scrambler.h"

#include <gtest/gtest.h>

namespace {
const QString key = QStringLiteral("w7r3y9i5p1s8f4h2k6x0vnlb");
}

TEST(Scrambler, GivesEveryTextBack) {
    for (const QString& text : {QString(), QStringLiteral("admin"), QStringLiteral("مدیر فروشگاه ۱۲"),
                                QStringLiteral("a\u0010b"), QStringLiteral("ÿ\u017f\u0180")}) {
        EXPECT_EQ(UnscrambleText(ScrambleText(text, key), key), text) << text.toStdString();
        EXPECT_EQ(UnscrambleText(ScrambleText(text, key, 9, 3), key), text) << text.toStdString();
        EXPECT_EQ(UnscrambleText(ScrambleText(text, key, 200, 300), key), text) << text.toStdString();
    }
}

TEST(Scrambler, LooksDifferentEachTime) {
    // Equal texts can't be found by comparing their scrambled forms; they have to be unscrambled
    // first.
    EXPECT_NE(ScrambleText(QStringLiteral("admin"), key), ScrambleText(QStringLiteral("admin"), key));
}

TEST(Scrambler, RefusesBadKeysAndDamagedTexts) {
    // A marker of its own, since the empty string is a text that can be scrambled and given back.
    const QString undecodable(QChar(1));
    // Too short, one character twice, and a sign that keys may not hold.
    for (const QString& bad : {key.left(15), key.left(16) + key[0], key.left(16) + QStringLiteral("$")}) {
        EXPECT_EQ(ScrambleText(QStringLiteral("admin"), bad), QString());
        EXPECT_EQ(UnscrambleText(QStringLiteral("admin"), bad), undecodable);
    }
    QString damaged = ScrambleText(QStringLiteral("admin"), key);
    for (qsizetype i = 0; i < damaged.size(); ++i) {
        if (!key.contains(damaged[i])) continue;
        damaged.remove(i, 1);
        break;
    }
    EXPECT_EQ(UnscrambleText(damaged, key), undecodable);
}
