/*
 * Checks what a cell shows for a stored text: first the text itself, with its marks, digits,
 * separators and reading direction, then its drawing, by painting into an image and counting dark
 * pixels. The language, the direction and the number format are shared by the whole program, so
 * the tests that change them do it through a rollback that restores the old value at the end, even
 * after a failure.
 */
#include "session/NumberFormat.h"
#include "session/Session.h"
#include "toolkit/grids/CellPainter.h"
#include "toolkit/look/Fonts.h"

#include <gtest/gtest.h>
#include <QPainter>
#include <QScopedValueRollback>

// U+2066 and U+2069 enclose a number that is to run from left to right as a whole, so its dash
// can't move to the other end. A dash within a Latin word, or with spaces around it, gets no
// marks.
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
    // Language 3 has Arabic digits, which are other characters than the Persian ones of language 1
    // even where they look alike. The rollback above undoes this change too.
    session().CurrentLanguageId = 3;
    EXPECT_EQ(withSentenceDigits("هاتف Nova 45"), "هاتف Nova ٤٥");
}

TEST(CellText, InAnEnglishWindowTheFirstLetterSaysWhereToRead) {
    const char* started = "Instalment 1 رضا";
    EXPECT_EQ(readingDirection(QString(started)), Qt::RightToLeft);
    QScopedValueRollback direction(session().BiDiModeText, QString("LeftToRight"));
    EXPECT_EQ(readingDirection(QString(started)), Qt::LeftToRight);
    EXPECT_EQ(withSentenceDigits(started), started);
    // Digits and signs don't decide the direction: the first letter here is Persian, and the Latin
    // one after it no longer counts.
    EXPECT_EQ(readingDirection(QString("21 - فاکتور A4")), Qt::RightToLeft);
}

// Half a number is another one.
TEST(CellText, AFigureThatIsALittleTooWideGetsSmaller) {
    // An 8 has ink across its whole width, so each digit makes one unbroken run of columns.
    const QString figure(12, u'8');
    const QFont font = latinFont(24);
    // Counts the digits by their runs: a column with ink starts a digit if the one before it had
    // none. The threshold of 4 pixels leaves out the low dots of "…", so a figure that was given
    // up counts as 0.
    const auto digitsIn = [&](int room, const QRect& view = {}) {
        QImage image(800, 80, QImage::Format_Grayscale8);
        image.fill(Qt::white);
        QPainter painter(&image);
        drawCellText(painter, {0, 0, room, 80}, figure,
                     {font, Qt::black, Qt::white, Qt::AlignLeft, Qt::LeftToRight, view});
        painter.end();
        int digits = 0;
        for (int x = 0, before = 0; x < image.width(); ++x) {
            int ink = 0;
            for (int y = 0; y < image.height(); ++y) ink += qGray(image.pixel(x, y)) < 128;
            const bool isDigit = ink > 4, follows = std::exchange(before, isDigit);  // higher than a dot
            digits += isDigit && !follows;
        }
        return digits;
    };
    const int whole = QFontMetrics(font).horizontalAdvance(figure) + 2;
    EXPECT_EQ(digitsIn(whole), 12);
    // At eight tenths of the width the digits shrink and all twelve remain; at half of it none is
    // drawn rather than a part of them.
    EXPECT_EQ(digitsIn(whole * 8 / 10), 12);
    EXPECT_EQ(digitsIn(whole / 2), 0);  // "…"
    EXPECT_EQ(digitsIn(whole, {0, 0, whole, 80}), 12);
    EXPECT_EQ(digitsIn(whole, {0, 0, whole * 8 / 10, 80}), 0);  // the edge of the grid cuts it
    // The same holds when the cell is wide enough but its left edge is out of view.
    EXPECT_EQ(digitsIn(whole, {whole / 10, 0, whole, 80}), 0);
}

// Where a letter would join the next one, the shortened text has a sign more than was left of the whole.
TEST(CellText, AShortenedNameStaysInItsCell) {
    const QFont font = latinFont(24);
    for (const QString name : {"شرکت پخش البرز", "نفیسی5"}) {
        // Goes through each width down to 41, since the fault would show at single widths. The
        // image is 200 pixels wider than the cell to catch what spills over, and the first 3
        // beyond the edge are allowed for.
        for (int room = QFontMetrics(font).horizontalAdvance(name); room > 40; --room) {
            QImage image(room + 200, 80, QImage::Format_Grayscale8);
            image.fill(Qt::white);
            QPainter painter(&image);
            drawCellText(painter, {0, 0, room, 80}, name, {font, Qt::black, Qt::white, Qt::AlignLeft, Qt::RightToLeft});
            painter.end();
            int outside = 0;
            for (int x = room + 3; x < image.width(); ++x)
                for (int y = 0; y < image.height(); ++y) outside += qGray(image.pixel(x, y)) < 128;
            ASSERT_EQ(outside, 0) << qPrintable(name) << " in " << room;
        }
    }
}

// Money is filled up to two decimals but never cut, so a price of 1.2345 keeps all four. Brackets
// stay around the number, and an empty text or "12 %" is shown as stored. A quantity isn't filled
// up.
TEST(CellText, MoneyKeepsItsCentsAsItIsDrawn) {
    const QScopedValueRollback format(numberFormat(), NumberFormat{u',', u'.', 4, 2, 2});
    TZyColumn money, quantity;
    money.ColumnType = EtCurency;
    quantity.ColumnType = EtDecimal;
    for (const auto& [stored, shown] : {std::pair("1250.5", "1,250.50"),
                                        {"-29", "-29.00"},
                                        {"0", "0.00"},
                                        {"1.2345", "1.2345"},  // a price
                                        {"(29.9)", "(29.90)"},
                                        {"", ""},
                                        {"12 %", "12 %"}})
        EXPECT_EQ(shownText(money, stored), shown);
    EXPECT_EQ(shownText(quantity, "1.5"), "1.5");
    // Without decimals in the format, money gets no cents; the rollback holds the whole format and
    // restores this field as well.
    numberFormat().roundFactor = 0;
    EXPECT_EQ(shownText(money, "1250"), "1,250");
}

TEST(CellText, QuantitiesHaveSeparatorsNumbersOfDocumentsNone) {
    QScopedValueRollback separator(numberFormat().thousands, QChar(u','));
    TZyColumn column;
    column.ColumnType = EtNumber;
    // The alignment tells the two apart: a centred number is that of a document and stays 12000.
    for (const auto& [alignment, shown] : {std::pair(taRightJustify, "12,000"), {taCenter, "12000"}}) {
        column.Alignment = alignment;
        EXPECT_EQ(shownText(column, "12000"), shown);
    }
    column.ColumnType = EtDate;
    // A day of 00 is no date, so the cell looks empty.
    EXPECT_EQ(shownText(column, "1405/12/00"), "");
    EXPECT_EQ(shownText(column, "1405/12/10"), "1405/12/10");
}
