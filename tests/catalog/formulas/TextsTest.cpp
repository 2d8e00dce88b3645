// Scripts, templates, words and times: texts in, texts out.
#include "catalog/FormInfo.h"
#include "catalog/formulas/BookTexts.h"
#include "catalog/formulas/RowTemplate.h"
#include "catalog/formulas/Scripts.h"
#include "catalog/tokens/DateParts.h"
#include "session/NumberFormat.h"
#include "session/Session.h"
#include "support/StarterData.h"
#include "toolkit/values/AmountWords.h"
#include "toolkit/values/TextRules.h"

#include <QRegularExpression>
#include <QScopedValueRollback>

#include <gtest/gtest.h>

namespace {

struct Case {
    const char* input;
    const char* expected;
};

// Writes each step as name|parameters with blanks between the steps, so one comparison covers
// number, order and content.
QString joined(const QList<ScriptStep>& steps) {
    QStringList texts;
    for (const ScriptStep& step : steps) texts += step.name + u'|' + step.params;
    return texts.join(u' ');
}

TEST(Scripts, AreCutIntoNamesAndParameters) {
    // A step counts from its first # on, but its parameters only once a second # closes them:
    // Print#A;B gives Print with nothing. An empty name still makes a step. Line breaks vanish
    // from names, as in Save, and stay in parameters.
    const Case cases[] = {
        {"Print#A;B#", "Print|A;B"}, {"Print#A;B", "Print|"}, {"Close#", "Close|"},
        {"A#x##y#", "A|x |y"},       {"no step", ""},         {"A#x#\r\nSa\r\nve#1\r\n2#", "A|x Save|1\r\n2"},
    };
    for (const Case& row : cases) EXPECT_EQ(joined(ParseActionScript(row.input)), QString(row.expected)) << row.input;
    // The closing separator does not start another pair.
    EXPECT_EQ(joined(ParseAlternatingList(u"a:1:b:2:", u':')), "a|1 b|2");
}

// Given a form, the cutting already puts in its AType; [Qty] stays as written.
TEST(Scripts, SeeTheKindOfTheirForm) {
    TFormInfo form;
    form.AType = 9;
    EXPECT_EQ(joined(ParseActionScript("Load#AType=[forminfo.AType]#Next#[Qty]#", &form)), "Load|AType=9 Next|[Qty]");
}

// A line is split at its first equals sign, so where keeps Code=5 whole. Blank lines are skipped,
// and a line without a value stays with an empty one, which keeps names and values paired.
TEST(Scripts, KeepAssignmentsInStep) {
    EXPECT_EQ(joined(SplitAssignments("Qty=5\r\nwhere=Code=5\n\nClose\r\nA=")), "Qty|5 where|Code=5 Close| A|");
    // Unlike blank lines above, the empty piece after the last comma is kept.
    EXPECT_EQ(SplitLinesAndCommas("a,b\r\nc,"), QStringList({"a", "b", "c", ""}));
}

// A part in braces disappears when a field in it is empty or 0, and also when it has no field at
// all, as {none}. Outside braces a missing field simply leaves nothing.
TEST(Templates, DropPartsWithoutValues) {
    TDualList row;
    row.AddItem("FactorNum", "12");
    row.AddItem("ChequeNum", "0");
    row.AddItem("ActiveMonth", "2");
    const QString text = "Invoice [factornum]{, cheque [ChequeNum]} [ActiveMonthN]";
    EXPECT_EQ(ExpandRowTemplate(text, row), "Invoice 12 ارديبهشت");
    // The braces belong to the value and must come out unchanged, not be taken for a part of the
    // template.
    row.SetByName(u"ChequeNum", "8{8}");
    EXPECT_EQ(ExpandRowTemplate(text, row), "Invoice 12, cheque 8{8} ارديبهشت");
    EXPECT_EQ(ExpandRowTemplate("{[ChequeNum][FactorNum]}{none}[Missing]", row), "8{8}12");
    row.SetByName(u"ChequeNum", "0 Or 1=1");
    // In a condition a value that is no number is quoted, while 12 stays bare. The next line has
    // no condition, so the same value goes in as it is.
    EXPECT_EQ(ExpandRowOption("a=[ChequeNum]{ And b=[FactorNum]}{ And c=[Missing]}", row), "a='0 Or 1=1' And b=12");
    EXPECT_EQ(ExpandRowOption("Cheque [ChequeNum]", row), "Cheque 0 Or 1=1");
}

// The last argument asks for an exact match; without it a text column is searched with Like. A
// number column is compared with = either way, its value cleaned from 1/250 to 1250 and an empty
// one taken as 0.
TEST(Templates, BecomeConditions) {
    TZyColumn name, count;
    name.FieldName = "Name";
    count.FieldName = "Qty";
    count.ColumnType = EtNumber;
    EXPECT_EQ(BuildFieldCondition(name, "O'Hara", false), "(Name Like '%O''Hara%')");
    EXPECT_EQ(BuildFieldCondition(name, "Ali", true), "(Name='Ali')");
    EXPECT_EQ(BuildFieldCondition(count, "1/250", false), "(Qty=1250)");
    EXPECT_EQ(BuildFieldCondition(count, "", true), "(Qty=0)");
}

TEST(AmountWords, ReadLikeACheque) {
    // Language and number format are shared by the program, so they are reset before words are
    // compared.
    resetProgramState();
    const Case cases[] = {
        {"", "صفر"},
        {"0", "صفر"},
        {"13", " سيزده"},
        {"105", " صد و پنج"},
        {"1250", " يك هزار و دويست و پنجاه"},
        {"1,000,000", " يك ميليون"},
        {"1001", " يك هزار و يك"},
        {"15000000000000", " پانزده بيليارد"},
        {"12.5", " دوازده [ پنج ]"},
        {"0.25", " [ بيست و پنج ]"},
    };
    for (const Case& row : cases) EXPECT_EQ(NumberToPersianWords(row.input), QString(row.expected)) << row.input;
    // Set only after the loop, because the language changes the words of later calls: 200 is now
    // written in another form.
    session().CurrentLanguageId = 4;
    EXPECT_EQ(NumberToPersianWords("200"), " دوصد");
}

TEST(AmountWords, FollowTheBooksIntoEnglishAndArabic) {
    const struct {
        const char *amount, *english, *arabic;
    } cases[] = {
        {"0", "zero", "صفر"},
        {"41.36", "forty-one and 36/100", "واحد وأربعون و36/100"},
        {"0.5", "zero and 50/100", "صفر و50/100"},
        {"45,000", "forty-five thousand", "خمسة وأربعون ألفا"},
        {"2,003,115", "two million three thousand one hundred fifteen", "مليونان وثلاثة آلاف ومائة وخمسة عشر"},
        {"1,200,000", "one million two hundred thousand", "مليون ومائتا ألف"},
        {"102,010,000,000", "one hundred two billion ten million", "مائة مليار وملياران وعشرة ملايين"},
    };
    // The second argument picks the language: 2 is English, 3 Arabic, and 1 gives the Persian
    // words without their leading blank. The first two write the fraction in hundredths, so 0.5
    // becomes 50/100.
    for (const auto& [amount, english, arabic] : cases) {
        EXPECT_EQ(amountInWords(amount, 2), QString(english));
        EXPECT_EQ(amountInWords(amount, 3), QString(arabic));
        EXPECT_EQ(amountInWords(amount, 1), NumberToPersianWords(amount).trimmed());
    }
}

TEST(AmountWords, TellTenthsFromHundredths) {
    resetProgramState();
    // With two decimals 12.5 has to read as fifty and 12.05 as five; without the padding both
    // would say five. The rollback restores the setting for later tests.
    const QScopedValueRollback decimals(numberFormat().roundFactor, 2);
    EXPECT_EQ(amountInWords("12.5", 1), "دوازده [ پنجاه ]");
    EXPECT_EQ(amountInWords("12.05", 1), "دوازده [ پنج ]");
    EXPECT_EQ(amountInWords("12", 1), "دوازده");
}

// Whatever the starter's forms write between the fields has its words.
TEST(BookTexts, AreThereForAllForms) {
    // Fields are cut out first, since their names may stay Persian. For Arabic only letters that
    // Arabic does not use can reveal an untranslated word, as the two share the rest of the
    // script.
    static const QRegularExpression field(QStringLiteral("\\[[^\\]]*\\]")),
        persian(QStringLiteral("[\\x{600}-\\x{6FF}]")), notArabic(QStringLiteral("[پچژگکی]"));
    StarterData data({QStringLiteral("VOK")});
    const auto rules = data.connect("VOK")->select("Select Distinct DocNote From ObjectDoc Where DocNote>''");
    // Makes sure that the loop has something to check, as an empty result would pass unnoticed.
    EXPECT_GT(rules.rowCount(), 40);
    for (int row = 0; row < rules.rowCount(); ++row) {
        const QString note = rules.text(row, 0);
        EXPECT_EQ(descriptionIn(1, note), note);
        EXPECT_FALSE(descriptionIn(2, note).remove(field).contains(persian))
            << "BookTexts.cpp lacks English words: " << note.toStdString();
        EXPECT_FALSE(descriptionIn(3, note).remove(field).contains(notArabic))
            << "BookTexts.cpp lacks Arabic words: " << note.toStdString();
    }
    // Words between fields are replaced, the same words within brackets are not, and a word
    // without a translation stays.
    EXPECT_EQ(descriptionIn(2, "فاكتور فروش [A] - [فاکتور فروش]{، [B]} بار"),
              "Sale invoice [A] - [فاکتور فروش]{, [B]} بار");
}

// Missing digits are filled up and too large minutes or hours cut to the last valid ones: 07:75
// becomes 07:59 and 24:00 becomes 23:59. A text without a colon or with three digits of hours
// gives 00:00.
TEST(Times, AreRepaired) {
    const Case cases[] = {
        {"8:5", "08:05"}, {"123:45", "00:00"}, {"0830", "00:00"}, {"07:75", "07:59"}, {"24:00", "23:59"}};
    for (const Case& row : cases) {
        EXPECT_EQ(CleanTextToTime(row.input).toString(QStringLiteral("HH:mm")), QString(row.expected)) << row.input;
    }
    // 6000 minutes are 100:00, so hours may pass 24, but the 1000 hours of 60000 minutes fall back
    // to 00:00. 1.5 minutes round up to 2.
    EXPECT_EQ(MinutesToTimeText(75) + MinutesToTimeText(6000) + MinutesToTimeText(60000) + MinutesToTimeText(1.5),
              "01:15100:0000:0000:02");
    // Each part keeps its last digits or is filled with zeros: 12345, 123 and 4 become 2345/23/04.
    EXPECT_EQ(MakeDateText("12345", "123", "4") + MakeDateText("", "", ""), "2345/23/040000/00/00");
    // Padding also shortens: the left variant keeps the end of abc, and a width of 0 leaves
    // nothing.
    EXPECT_EQ(PadLeftText("abc", 2) + PadRightText("a", 3) + PadLeftText("a", 0), "bca  ");
}

}  // namespace
