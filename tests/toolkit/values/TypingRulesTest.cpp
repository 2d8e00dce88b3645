/*
 * Replays keystrokes into date, time and amount fields and compares the text, and often the caret,
 * that they leave behind. typeCharacter and pressKey change a FieldText in place, one key at a
 * time; DigitRun also remembers the keys typed in a row, so that a later digit can give the
 * earlier ones another meaning. An amount finally goes through readTypedNumber, which returns
 * either the number or a fault. The number format and the session's working date are shared state,
 * and tests that change them reset them.
 */
#include "toolkit/values/TypingRules.h"

#include "session/NumberFormat.h"
#include "session/Session.h"
#include "support/QtPrinters.h"
#include "toolkit/values/Dates.h"

#include <QScopedValueRollback>

#include <gtest/gtest.h>

namespace {

// One run of keys: the field as it stood, the keys, and the text and caret expected afterwards.
struct TypingCase {
    const char* name;
    TypedField field;
    FieldText before;
    const char* keys;
    const char* text;
    int caret;
    // Whether the field must also tell the user something. Only Esfand30 expects this, where the
    // 30th was cut to the 29th because 1404 is no leap year.
    bool message = false;
};

class Typing : public testing::TestWithParam<TypingCase> {};

// Each key has to be accepted, even one that changes nothing, such as the dropped letter "x".
TEST_P(Typing, ChangesTheField) {
    numberFormat().thousands = u',';
    const TypingCase& given = GetParam();
    FieldText state = given.before;
    // Going through QString makes each Persian digit one QChar; as bytes of the char array it
    // would be several keys.
    for (const QChar key : QString(given.keys)) EXPECT_TRUE(typeCharacter(given.field, state, key));
    EXPECT_EQ(state.text, given.text);
    EXPECT_EQ(state.caret, given.caret);
    EXPECT_EQ(!state.message.isEmpty(), given.message);
    numberFormat() = {};
}

constexpr TypedField Solar = TypedField::ShamsiDate, Western = TypedField::MiladiDate;
// A digit that can't begin a month, day or hour fills both places and moves on: "5" on the month
// gives 05 with the caret on the day. An impossible second digit is corrected, so month 15 becomes
// 10 and day 35 becomes 30. When month or year changes, the day shrinks to fit: 1403/12/30 with
// the year 1404 becomes 1404/12/29. In amounts the caret counts separators: "7" at 3 in
// "1,250,000" follows the 2 and gives 12,750,000, with the caret at 4.
const TypingCase typingCases[] = {
    {"EmptyStartsAtTheMonth", Solar, {emptySolarDate, 10}, "0415", "13  /04/15", 9},
    {"PersianDigits", Solar, {emptySolarDate, 10}, "۰۴۱۵", "13  /04/15", 9},
    {"WholeDate", Solar, {emptySolarDate, 0}, "14020731", "1402/07/30", 9},
    {"FiveAloneIsTheMonth", Solar, {"1402/12/16", 5}, "5", "1402/05/16", 8},
    {"FiveAndADayInOneGo", Solar, {"1402/12/31", 5}, "912", "1402/09/12", 9},
    {"EightAloneIsTheDay", Solar, {"1402/07/16", 8}, "8", "1402/07/08", 8},
    {"EightAloneInFebruary", Western, {"2024/02/16", 8}, "8", "2024/02/08", 8},
    {"MonthFifteen", Solar, {"1402/  /  ", 5}, "15", "1402/10/  ", 6},
    {"LongMonth31", Solar, {"1402/02/  ", 8}, "31", "1402/02/31", 9},
    {"LongMonth35", Solar, {"1402/02/  ", 8}, "35", "1402/02/30", 9},
    {"ShortMonth35", Solar, {"1402/07/  ", 8}, "35", "1402/07/30", 9},
    {"Esfand30", Solar, {"1404/12/  ", 8}, "30", "1404/12/29", 9, true},
    {"Esfand30OfLeapYear", Solar, {"1403/12/  ", 8}, "30", "1403/12/30", 9},
    {"MonthStillBlank", Solar, {"1402/  /  ", 8}, "31", "1402/  /31", 9},
    {"FromBehindTheDate", Solar, {"1402/05/10", 10}, "06", "1402/06/10", 8},
    {"ShorterMonth", Solar, {"1403/06/31", 5}, "07", "1403/07/30", 8},
    {"YearWithoutLeapDay", Solar, {"1403/12/30", 0}, "1404", "1404/12/29", 5},
    {"LetterIsDropped", Solar, {"1402/05/10", 8}, "x", "1402/05/10", 8},
    {"February29", Western, {"2023/02/  ", 8}, "29", "2023/02/28", 9},
    {"February29OfLeapYear", Western, {"2024/02/  ", 8}, "29", "2024/02/29", 9},
    {"February3", Western, {"2024/02/  ", 8}, "3", "2024/02/2 ", 9},
    {"MonthChangeKeepsTheDay", Western, {"2023/01/31", 5}, "12", "2023/12/31", 8},
    {"MonthChangeShortensTheDay", Western, {"2023/01/31", 5}, "04", "2023/04/30", 8},
    {"Time", TypedField::Time, {"", 0}, "0915", "09:15", 4},
    {"SevenAloneIsTheHour", TypedField::Time, {"18:00", 0}, "7", "07:00", 1},
    {"ThousandsByBlank", TypedField::Currency, {"1,250", 5}, " ", "1,250,000", 9},
    {"FirstKeyReplaces", TypedField::Currency, {"1,250", 5, true}, "75", "75", 2},
    {"BackspaceOfAmount", TypedField::Currency, {"1,250", 5}, "\b", "125", 3},
    {"DigitWithinAmount", TypedField::Currency, {"1,250,000", 3}, "7", "12,750,000", 4},
    {"BackspaceWithinAmount", TypedField::Currency, {"1,250,000", 3}, "\b", "150,000", 1},
    {"SelectedDigits", TypedField::Currency, {.text = "1,250,000", .caret = 2, .selected = 3}, "9", "19,000", 3},
    {"BackspaceBeforeTheSign", TypedField::SignedCurrency, {"-500", 0}, "\b", "-500", 1},
    {"BehindTheSign", TypedField::SignedCurrency, {"-500", 0}, "2", "-2,500", 3},
};
// The name becomes part of the test's name, so a new case needs a unique one made of letters,
// digits or underscores.
INSTANTIATE_TEST_SUITE_P(Keys, Typing, testing::ValuesIn(typingCases),
                         [](const auto& given) { return given.param.name; });

TEST(TypingKeys, CaretStepsOverSeparators) {
    // Position 3 is the last digit of the year and 4 the slash, so one step to the right has to
    // land on 5. On the last digit the key is still accepted but the caret stays.
    FieldText date{"1402/05/10", 3};
    EXPECT_TRUE(pressKey(TypedField::ShamsiDate, date, Qt::Key_Right));
    EXPECT_EQ(date.caret, 5);
    EXPECT_TRUE(pressKey(TypedField::ShamsiDate, date, Qt::Key_Left));
    EXPECT_EQ(date.caret, 3);
    date.caret = 9;
    EXPECT_TRUE(pressKey(TypedField::ShamsiDate, date, Qt::Key_Right));
    EXPECT_EQ(date.caret, 9);
    // A refused key leaves the caller free to use it for something else.
    EXPECT_FALSE(pressKey(TypedField::ShamsiDate, date, Qt::Key_Down));
}

// The number of digits decides what they mean: two are a day, four a month and day, six have a
// year of two digits in front, eight a full year at either end. With slashes the parts may be
// single digits. Parts that weren't typed keep their old value, so "1406/7" gives 1406/07/05.
TEST(TypingKeys, DigitsInARowReachMonthAndYearFromTheDay) {
    // What can't be settled is never guessed. "05/06/2026" could be either order and leaves an
    // empty date, while "05/13/2026" has only one month in it and is read. "112" might be 1/12 or
    // 11/2 and stays as typed, as do "45" and "1405/13/05". So after a run the field may hold bare
    // digits instead of a date, and its text has to be checked before use.
    for (const auto& [keys, date] : {std::pair{"20", "1405/10/20"},
                                     {"1120", "1405/11/20"},
                                     {"۱۱۲۰", "1405/11/20"},
                                     {"060215", "1406/02/15"},
                                     {"140604", "1406/04/05"},
                                     {"14060215", "1406/02/15"},
                                     {"1406/02/15", "1406/02/15"},
                                     {"1406/2/5", "1406/02/05"},
                                     {"06/2/15", "1406/02/15"},
                                     {"۱/۶", "1405/01/06"},
                                     {"1/1", "1405/01/01"},
                                     {"11/20", "1405/11/20"},
                                     {"1406/7", "1406/07/05"},
                                     {"15/02/1406", "1406/02/15"},
                                     {"5/5/1406", "1406/05/05"},
                                     {"7/1406", "1406/07/05"},
                                     {"25/05/2026", "2026/05/25"},
                                     {"05/06/2026", "13  /  /  "},
                                     {"15021406", "1406/02/15"},
                                     {"14021406", "1406/02/14"},
                                     {"20122026", "2026/12/20"},
                                     {"05061406", "13  /  /  "},
                                     {"05/13/2026", "2026/05/13"},
                                     {"14041230", "1404/12/29"},
                                     {"1230", "1405/12/29"},
                                     {"14051331", "14051331"},
                                     {"112", "112"},
                                     {"1450301", "1450301"},
                                     {"50301", "50301"},
                                     {"103002", "103002"},
                                     {"45", "45"},
                                     {"1405/13/05", "1405/13/05"},
                                     {"13311010", "1331/10/10"},
                                     {"13/14/2026", "13  /  /  "},
                                     {"12/31/20", "12/31/20"},
                                     {"31/12/20", "31/12/20"},
                                     {"301001", "301001"},
                                     {"150215", "1415/02/15"},
                                     {"980501", "1398/05/01"},
                                     {"98/5/1", "1398/05/01"}}) {
        // Each row needs a fresh run, since the digits of the row before would be counted in.
        // Caret 7 is the slash before the day, so typing starts with the day.
        FieldText state{"1405/10/05", 7};
        DigitRun run;
        for (const QChar key : QString(keys)) run.type(TypedField::ShamsiDate, state, key);
        EXPECT_EQ(state.text, date) << keys;

        // The same keys once more, with a wrong 8 typed and taken back before each. The result can
        // match only if takeBack restores the run along with the text. With nothing typed yet it
        // has nothing to undo and returns false.
        FieldText corrected{"1405/10/05", 7};
        DigitRun slips;
        EXPECT_FALSE(slips.takeBack(corrected));
        for (const QChar key : QString(keys)) {
            slips.type(TypedField::ShamsiDate, corrected, u'8');
            EXPECT_TRUE(slips.takeBack(corrected));
            slips.type(TypedField::ShamsiDate, corrected, key);
        }
        EXPECT_EQ(corrected.text, date) << keys << " with a slip before each";
    }
}

// On the 31st "2" would else be the 21st, and "3" on the 5th the 30th.
TEST(TypingKeys, TheFirstDigitIsAllOfADayMonthOrHourUntilTheNextComes) {
    // The first digit is written with a zero before it, and the second joins it: "3" gives the
    // 3rd, then "1" the 31st, or the 30th in a month without a 31st.
    const struct {
        TypedField field;
        FieldText before;
        const char *keys, *text;
    } cases[] = {
        {Solar, {"1405/01/31", 8}, "2", "1405/01/02"},   {Solar, {"1405/01/05", 8}, "3", "1405/01/03"},
        {Solar, {"1405/01/05", 8}, "31", "1405/01/31"},  {Solar, {"1405/07/05", 8}, "31", "1405/07/30"},
        {Solar, {"1405/12/05", 5}, "1", "1405/01/05"},   {Solar, {"1405/12/05", 5}, "11", "1405/11/05"},
        {Western, {"2026/02/16", 8}, "1", "2026/02/01"}, {TypedField::Time, {"18:00", 0}, "1", "01:00"},
    };
    for (const auto& [field, before, keys, text] : cases) {
        FieldText state = before;
        DigitRun run;
        for (const QChar key : QString(keys)) run.type(field, state, key);
        EXPECT_EQ(state.text, text) << keys;
    }
    FieldText corrected{"1405/01/16", 8};
    DigitRun run;
    // Once the run has ended, a key replaces just the digit under the caret: 2 on the 16th gives
    // the 26th, not the 2nd.
    run.end();  // the caret was brought to the digit
    run.type(Solar, corrected, u'2');
    EXPECT_EQ(corrected.text, "1405/01/26");
}

TEST(TypingKeys, ThreeDigitsInARowAreHourAndMinutes) {
    // Digits are regrouped as they come: "130" is 01:30, and a 5 after it turns that into 13:05.
    // "930" can't begin with hour 93, so it is 09:30. "17" leaves the minutes as they were.
    for (const auto& [keys, time] : std::vector<std::pair<const char*, const char*>>{{"930", "09:30"},
                                                                                     {"9:30", "09:30"},
                                                                                     {"130", "01:30"},
                                                                                     {"1305", "13:05"},
                                                                                     {"0930", "09:30"},
                                                                                     {"0215", "02:15"},
                                                                                     {"17", "17:00"},
                                                                                     {"1759", "17:59"}}) {
        FieldText state{"08:00", 0};
        DigitRun run;
        for (const QChar key : QString(keys)) run.type(TypedField::Time, state, key);
        EXPECT_EQ(state.text, time) << keys;
    }
    // Started on the minutes, the run has no hour to find: "45" fills them and the third digit
    // changes nothing.
    FieldText minutes{"08:00", 3};
    DigitRun run;
    for (const QChar key : QString("455")) run.type(TypedField::Time, minutes, key);
    EXPECT_EQ(minutes.text, "08:45");
}

TEST(TypingKeys, OfTwoYearsSixDigitsMeanTheNearerOne) {
    // "200504" could be 2020/05/04 or April 2005, and 2020 is nearer to the 2026 in the field.
    // "202504" can't have a month 25, so it is April 2025 and the day stays 5. The century comes
    // from the text, although the field is a ShamsiDate.
    for (const auto& [keys, date] :
         {std::pair{"200504", "2020/05/04"}, {"202504", "2025/04/05"}, {"201504", "2015/04/05"}}) {
        FieldText state{"2026/10/05", 8};
        DigitRun run;
        for (const QChar key : QString(keys)) run.type(Solar, state, key);
        EXPECT_EQ(state.text, date) << keys;
    }
}

TEST(TypingKeys, FromTheMonthOnThreeDigitsAreADayWhereTheyAreOnlyOne) {
    // Caret 5 is the month. "301" can only be month 3 and day 1, since there is no month 30. "112"
    // fits both 1/12 and 11/2, and "13" is no month, so they stay as typed.
    for (const auto& [keys, date] :
         {std::pair{"301", "1405/03/01"}, {"112", "112"}, {"13", "13"}, {"12", "1405/12/05"}}) {
        FieldText state{"1405/10/05", 5};
        DigitRun run;
        for (const QChar key : QString(keys)) run.type(TypedField::ShamsiDate, state, key);
        EXPECT_EQ(state.text, date) << keys;
    }
}

TEST(TypingKeys, FourDigitsFromTheYearOnAreYearAndMonth) {
    // Caret 2 lies within the year, so "06" is the year and "07" the month, and the day stays.
    // Typed from the day on, four digits would be month and day.
    FieldText state{"1405/10/05", 2};
    DigitRun run;
    for (const QChar key : QStringLiteral("0607")) run.type(TypedField::ShamsiDate, state, key);
    EXPECT_EQ(state.text, "1406/07/05");
}

TEST(TypingKeys, AnEmptyDateTakesTheYearOfTheWorkingDate) {
    // A year of two digits takes the century that brings it nearest to the working date: "00"
    // beside 1399 is 1400, not 1300. With four digits the working year itself is used.
    for (const auto& [working, keys, date] : {std::tuple{"1405/10/05", "0215", "1405/02/15"},
                                              {"1405/10/05", "060215", "1406/02/15"},
                                              {"1399/10/05", "000215", "1400/02/15"},
                                              {"2026/10/05", "0215", "2026/02/15"},
                                              {"2026/10/05", "270215", "2027/02/15"}}) {
        const QScopedValueRollback today(session().WorkingDate, QString(working));
        const bool isGregorian = session().WorkingDate.startsWith(u'2');
        // The caret starts behind the last character, where no part of the date is under it.
        FieldText state{isGregorian ? emptyGregorianDate : emptySolarDate, int(emptySolarDate.size())};
        DigitRun run;
        for (const QChar key : QString(keys)) run.type(isGregorian ? Western : Solar, state, key);
        EXPECT_EQ(state.text, date) << working << ' ' << keys;
    }
}

TEST(TypingKeys, DeleteTakesTheNextDigitOfAnAmount) {
    numberFormat().thousands = u',';
    // The caret stands before the comma. Delete passes over it to the 2, so 1250000 becomes
    // 150000, which is then grouped anew.
    FieldText amount{"1,250,000", 1};
    EXPECT_TRUE(pressKey(TypedField::Currency, amount, Qt::Key_Delete));
    EXPECT_EQ(amount.text, "150,000");
    EXPECT_EQ(amount.caret, 1);
    numberFormat() = {};
}

TEST(TypingKeys, BackspaceWritesZeroInPlace) {
    // typeCharacter declines Backspace in a date, though it takes it in an amount, so a caller has
    // to go on to pressKey. The digit becomes 0 and the text keeps its length; month 00 may stand
    // there for the moment, but IsValidDateText refuses it.
    FieldText date{"1402/05/10", 6};
    EXPECT_FALSE(typeCharacter(TypedField::ShamsiDate, date, u'\b'));
    EXPECT_TRUE(pressKey(TypedField::ShamsiDate, date, Qt::Key_Backspace));
    EXPECT_EQ(date.text, "1402/00/10");
    EXPECT_EQ(date.caret, 6);
}

// What somebody types into an amount, and what its cell then holds: nothing is cleaned into another figure.
TEST(TypingKeys, AnAmountIsWhatWasMeantOrIsRefused) {
    // One text can mean different things by place: "12/500" is 12.500 as a price but 12500 as
    // money, while "0/500" stays a fraction in both because thousands can't follow a lone zero.
    constexpr NumberPlace price, whole{.decimals = 0}, signedCents{.takesMinus = true, .decimals = 2},
        money{.isMoney = true};
    // A blank writes three zeros at once, and digits typed after it take their place: "5 " and "5
    // 000" are both 5000, and only another blank makes it 5000000. Decimals that a place can't
    // keep are refused rather than rounded, as "12.755" with two decimals, while "12.00" passes
    // for a whole amount because nothing is lost.
    const struct {
        const char *keys, *text;  // "": refused
        NumberPlace place = price;
    } cases[] = {
        {"1250000", "1250000"},
        {"1.250.000", "1250000"},
        {"1.250.000.000", "1250000000"},
        {"1,250,000", "1250000"},
        {"1/250/000", "1250000"},
        {"۱۲۵۰", "1250"},
        {"2/5", "2.5"},
        {"2.5", "2.5"},
        {"12/500", "12.500"},
        {"12/500", "12500", money},
        {"0/500", "0.500", money},
        {"2/5", "2.5", money},
        {"1.250", "1.250"},
        {"1.250", "", whole},
        {"12.75", "", whole},
        {"12.00", "12.00", whole},
        {"5 000", "5000"},
        {"5 000 000", "5000000"},
        {"5 ", "5000"},
        {"5 000 ", "5000000"},
        {"5o00", ""},
        {"2,5", ""},
        {"0,594", ""},
        {"0.594", "0.594"},
        {"0500", "0500"},
        {"1.25.000", ""},
        {"-500", ""},
        {"-500", "-500", signedCents},
        {"12.755", "", signedCents},
        {"1234567890123456", ""},
        {".", ""},
    };
    numberFormat().thousands = u',';
    for (const auto& [keys, text, place] : cases) {
        FieldText state;
        DigitRun run;
        // The field has to match the place, because the minus sign belongs to SignedCurrency; in
        // the other field "-500" ends as refused.
        const TypedField field = place.takesMinus ? TypedField::SignedCurrency : TypedField::Currency;
        for (const QChar key : QString(keys)) run.type(field, state, key);
        const TypedNumber number = readTypedNumber(state.text, place);
        EXPECT_EQ(number.text, text) << keys << " stands there as " << qPrintable(state.text);
        // Number and fault exclude each other: a refused text is empty and has a fault, an
        // accepted one has none.
        EXPECT_EQ(number.fault.isEmpty(), *text != 0) << keys;
    }
    numberFormat() = {};
}

}  // namespace
