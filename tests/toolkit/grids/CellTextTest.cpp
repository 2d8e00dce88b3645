#include "session/Session.h"
#include "toolkit/grids/CellPainter.h"

#include <gtest/gtest.h>
#include <QScopedValueRollback>

TEST(CellText, NumbersWithADashStayWholeInASentence) {
    const char* cases[][2] = {{"تلفن 021-5555 و مانده -500", "تلفن \u2066021-5555\u2069 و مانده \u2066-500\u2069"},
                              {"تلفن ۰۲۱-۵۵", "تلفن \u2066۰۲۱-۵۵\u2069"},
                              {"کاغذ A4-80", "کاغذ A4-80"},
                              {"فاکتور 5 - رضا", "فاکتور 5 - رضا"}};
    for (const auto& [text, shown] : cases) EXPECT_EQ(withWholeNumbers(text), shown);
}

TEST(CellText, ANumberBehindALatinWordHasTheDigitsOfTheSentence) {
    QScopedValueRollback language(session().CurrentLanguageId, 1);
    EXPECT_EQ(withSentenceDigits("گوشی Nova 45"), "گوشی Nova ۴۵");
    session().CurrentLanguageId = 3;
    EXPECT_EQ(withSentenceDigits("هاتف Nova 45"), "هاتف Nova ٤٥");
}

TEST(CellText, InAnEnglishWindowTheFirstLetterSaysWhereToRead) {
    const char* started = "Instalment 1 رضا";
    EXPECT_EQ(readingDirection(QString(started)), Qt::RightToLeft);
    QScopedValueRollback direction(session().BiDiModeText, QString("LeftToRight"));
    EXPECT_EQ(readingDirection(QString(started)), Qt::LeftToRight);
    EXPECT_EQ(withSentenceDigits(started), started);
    EXPECT_EQ(readingDirection(QString("21 - فاکتور A4")), Qt::RightToLeft);
}
