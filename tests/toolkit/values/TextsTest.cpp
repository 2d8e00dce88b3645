/*
 * Pins how number texts are read, grouped and rounded, how lists are split, and how sql fills a
 * statement so that a value stays a value. Reading and formatting depend on the shared
 * numberFormat, which the fixture sets before each of its tests and resets afterwards, so a test
 * may change it midway. Amount is tested apart from the fixture, as the exact decimal type behind
 * amountOrZero and amountOrError.
 */
#include "toolkit/values/Texts.h"

#include "sqlserver/Error.h"
#include "support/QtPrinters.h"
#include "toolkit/values/AmountRules.h"

#include <gtest/gtest.h>

namespace {

class Texts : public testing::Test {
protected:
    Texts() { numberFormat() = {u',', u'.', 2, 0, 0}; }
    ~Texts() override { numberFormat() = {}; }
};

TEST_F(Texts, NumbersAreReadWithoutSeparators) {
    // A fraction isn't cut off for the whole number: " 1,000.5 " gives 0 there, not 1000. A blank
    // between digits spoils the number, while commas and slashes drop out.
    const struct {
        const char* text;
        double real;
        qint64 whole;
    } cases[] = {{"1,250,000", 1250000, 1250000},
                 {" 1,000.5 ", 1000.5, 0},
                 {"1402/05/01", 14020501, 14020501},
                 {"", 0, 0},
                 {"abc", 0, 0},
                 {"-12", -12, -12},
                 {"+7", 7, 7},
                 {"12 5", 0, 0},
                 {"nan", 0, 0}};
    for (const auto& [text, real, whole] : cases) {
        EXPECT_EQ(CleanTextToReal(QString(text)), real) << text;
        EXPECT_EQ(CleanTextToInt64(QString(text)), whole) << text;
    }
    // Just the digits count here; sign and point are lost too, so -12.5 becomes 125.
    EXPECT_EQ(DigitsToFloat(u"A-12.5"), 125);
    EXPECT_EQ(StripSeparators(u"12.5"), "12.5");
    EXPECT_EQ(StripChar(u"a-b-c", u"-"), "abc");
}

TEST_F(Texts, AmountsAreReadToTheLastDigit) {
    // The first amount is 2^53 + 1 with a fraction, which a double can't hold. The empty text is
    // zero even for amountOrError, whereas a lone blank below throws.
    const struct {
        const char *text, *amount;
    } cases[] = {{"9,007,199,254,740,993.25", "9007199254740993.25"},
                 {" -1250 ", "-1250"},
                 {"1.25E+6", "1250000"},
                 {"2.5e-3", "0.0025"},
                 {"2.3283064365387e-10", "0"},  // 0.3-0.2-0.1 on a server, in larger numbers
                 {"", "0"}};
    for (const auto& [text, amount] : cases) {
        EXPECT_EQ(amountOrZero(QString(text)).text(), amount) << text;
        EXPECT_EQ(amountOrError(text).text(), amount) << text;
    }
    for (const char* noNumber : {"abc", "12 5", "1e", "-", " "}) {
        EXPECT_EQ(amountOrZero(QString(noNumber)), Amount()) << noNumber;
        EXPECT_THROW(amountOrError(noNumber), ConversionError) << noNumber;
    }
}

TEST_F(Texts, ThousandsAreGrouped) {
    // Pairs of input and result. The sign isn't counted as a digit, or "-999" would become
    // "-,999", and the last zero of "-7654321.50" stays.
    const QStringList cases = {"987",  "987",   "9876",   "9,876",       "9876.5",        "9,876.5", "-999",
                               "-999", "-9876", "-9,876", "-7654321.50", "-7,654,321.50", "",        ""};
    for (int i = 0; i < cases.size(); i += 2) EXPECT_EQ(FormatThousands(cases[i]), cases[i + 1]);
    numberFormat().thousands = u'\'';
    EXPECT_EQ(FormatThousands("9876"), "9'876");
    // Keeps the comma whatever separator the options name.
    EXPECT_EQ(FormatThousandsComma("9876"), "9,876");
}

TEST_F(Texts, RoundingFollowsTheDecimalsOfTheOptions) {
    EXPECT_EQ(FormatRoundNumber(WithDecimals, 12.345), "12.35");
    EXPECT_EQ(FormatRoundNumber(WithDecimals, 1.005), "1.01");  // as written, not as stored in binary
    EXPECT_EQ(FormatRoundNumber(WithDecimals, 12.5), "12.5");
    EXPECT_EQ(FormatRoundNumber(WithDecimals, 12), "12");
    EXPECT_EQ(FormatRoundNumber(WholeNumber, 12.5), "13");
    EXPECT_EQ(FormatRoundNumber(WithDecimals, 1e15), "1000000000000000");
    // These two cut off instead of rounding, and towards zero: 12.7 gives 12 and -12.7 gives -12.
    EXPECT_EQ(FormatRoundFactor(WithDecimals, 12.7), "12");
    EXPECT_EQ(FormatRoundSanad(WholeNumber, -12.7), "-12");
    numberFormat().roundNumber = 0;
    EXPECT_EQ(FormatRoundNumber(WithDecimals, 12.7), "13");
}

TEST_F(Texts, SplittingKeepsEmptyPieces) {
    EXPECT_EQ(SplitText(u"a | b |c", u"|"), (QStringList{"a", "b", "c"}));
    EXPECT_EQ(SplitText(u"a$$b", u"$$"), (QStringList{"a", "b"}));
    EXPECT_EQ(SplitText(u"a,,", u","), (QStringList{"a", "", ""}));
    // An empty text is one empty piece, not an empty list.
    EXPECT_EQ(SplitText(u"", u","), QStringList{""});
}

TEST_F(Texts, ValuesNeverBecomePartOfAStatement) {
    EXPECT_EQ(sql("Select * From [Goods] Where Id=%n And Name=%s And Rate Like '5%%'", 7, "O'Brien"),
              "Select * From [Goods] Where Id=7 And Name='O''Brien' And Rate Like '5%'");
    EXPECT_EQ(sql("%n", "1,250"), "1250");
    EXPECT_EQ(sql("%n", ""), "0");
    // What isn't a number becomes a quoted literal, so its words can't act as SQL.
    EXPECT_EQ(sql("%n", "1 Or 1=1"), "'1 Or 1=1'");
    // Without the blank the two minus signs would start a remark and swallow the rest of the line.
    EXPECT_EQ(sql("a-%n", -5), "a- -5");
    EXPECT_EQ(sql("%i (%c)", "a]b", "x=1"), "[a]]b] (x=1)");
}

// Of what shops have in their books, conditions with remarks and names in brackets go on working.
TEST_F(Texts, NoStatementBeginsInWhatIsSqlAlready) {
    // Words such as Update, Set or Drop are harmless inside quotes, brackets and remarks, and "go"
    // is an alias unless it has a line to itself.
    for (const char* condition :
         {"ParentCode='301' And Not Name Like 'Update%'", "a=1 /* these; and those */ And b=2", "a=1 -- set\n And b=2",
          "Enable=1", "(Select [Set],\"Go\" From Goods Where Name='Drop') x", "Case When a=1 Then 2 End", "Goods go"})
        EXPECT_EQ(sql("Select * From %c", condition), QString("Select * From ") + condition);
    EXPECT_EQ(sql("(%c) And b=2", "a=1 -- or 3"), "(a=1 -- or 3\n) And b=2");  // nor is the rest of the line lost
    // An unclosed quote or remark is refused as well, because it would take in whatever follows
    // the condition.
    for (const char* order :
         {"Goods Update Users Set a=1", "Goods;sp_who", "Goods\nGo\nsp_who", "a=1)delete[Users]where(1=1", "1=1 /*",
          "1=1 -- x\nDrop Table Users", "Name='x", "Goods Disable Trigger t On Users", "a Into b", "x/**/EXEC/**/y"})
        EXPECT_THROW(sql("Select * From %c", order), sqlserver::Error) << order;
}

TEST(Amount, IsExact) {
    Amount sum;
    // Ten times 0.1 added up as doubles gives 0.9999999999999999.
    for (int i = 0; i < 10; ++i) sum += *Amount::parse(u"0.1");
    EXPECT_EQ(sum.text(), "1");
    EXPECT_EQ(Amount::parse(u" -7654321.50 ")->text(), "-7654321.5");
    // Half a unit of the twelfth decimal is rounded up.
    EXPECT_EQ(Amount::parse(u"0.0000000000005")->text(), "0.000000000001");
    EXPECT_EQ(Amount::parse(u"123456789012.34")->toDouble(), 123456789012.34);
    for (const char* noNumber : {"", "-", ".", "1,5", "1.2.3", "x"}) EXPECT_FALSE(Amount::parse(QString(noNumber)));
    // Too many digits give no value instead of an overflowed one.
    EXPECT_FALSE(Amount::parse(QString(40, u'9')));
}

}  // namespace
