/*
 * Holds the widths from WordWidths against those that QFontMetrics measures with the column's
 * present font; one object lives through every change of style, size, type and language, so a
 * width kept from an earlier font is found out.
 */
#include "toolkit/grids/WordWidths.h"

#include "session/Session.h"
#include "toolkit/look/Fonts.h"

#include <gtest/gtest.h>
#include <QScopedValueRollback>

// Also of numbers, which share one width as long as our fonts draw all digits alike.
TEST(WordWidths, AreThoseOfTheFontThatTheColumnHasNow) {
    QStringList words{"فاکتور ", "شماره ", "1405/01/31", "(12.75)", "A4-80 ", "x"};
    // Gives 1, 10, 37, 118 and so on, numbers of one to six digits.
    for (int number = 1; number < 1'000'000; number = number * 3 + 7) words << QString::number(number) + u' ';
    WordWidths widths;
    TZyColumn column;
    const auto compare = [&](const char* when) {
        // The second time each word has been asked for before, so a remembered width is checked as
        // well as a fresh one.
        for (int time = 0; time < 2; ++time)
            for (const QString& word : std::as_const(words))
                EXPECT_EQ(widths.of(column, word), QFontMetrics(columnFont(column)).horizontalAdvance(word))
                    << when << ": " << qPrintable(word);
    };
    compare("at first");
    column.Font.bold = true;
    compare("bold");
    column.Font.size = 12;
    compare("larger");
    column.ColumnType = EtCurency;
    compare("amounts");
    // The session outlives the test. The rollback also undoes the change to 3 further down.
    const QScopedValueRollback language(session().CurrentLanguageId, 2);
    compare("in English");
    column.Language = laEnglish;
    compare("an English column");
    session().CurrentLanguageId = 3;
    compare("in Arabic");
}
