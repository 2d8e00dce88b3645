/*
 * Checks the two ways in which forms and menus get at settings: placeholders in brackets, and
 * options compared by name. ResolvePlaceholder draws on the session, the global variables, the
 * user's row and the options. Options come from the Dictionary tables of the main and the company
 * catalog; RefreshOption loads them and sets the number formats and some session values from them.
 */
#include "support/OpenCompany.h"

#include "catalog/Options.h"
#include "toolkit/values/Texts.h"

#include <gtest/gtest.h>

namespace {

TEST(Placeholders, StandForTheWorkingContext) {
    OpenCompany company;
    // The last day of a Solar year, so that tomorrow has to change the year as well: 1406/01/01.
    // Active month and day are set apart from it and give 1405/01/21.
    session().WorkingDate = "1405/12/29";
    session().ActiveMonth = "1";
    session().ActiveDay = "21";
    GlobalVariables().AddItem("Rate", "7");
    mainQuery().RunSQL("Update Users Set sandogh='110001' where U11=101");
    // Only a text that is one bracket as a whole is resolved; Price [Date] passes unchanged. An
    // unknown name comes back without its brackets. The month before 1 is 0 and doesn't wrap to
    // 12.
    const std::pair<const char*, const char*> cases[] = {
        {"Price [Date]", "Price [Date]"},
        {"", ""},
        {"[DateEmrooz]", "1405/12/29"},
        {"[DateFarda]", "1406/01/01"},
        {"[DatePasFarda]", "1406/01/02"},
        {"[DateDirooz]", "1405/12/28"},
        {"[ActiveMonth-1]", "0"},
        {"[ActiveMonthName]", "فروردين"},
        {"[ActiveDayName]", "بيست و يکم"},
        {"[ActiveDate]", "1405/01/21"},
        {"[ActiveDorehCode]", "0"},
        {"[ActiveDoreh]", "نامشخص"},
        {"[ActiveMarkaz]", "1=2"},
        {"[UserID]", "101"},
        {"[Variable.Rate]", "7"},
        {"[Variable.None]", "Variable.None"},
        {"[Sandogh]", "110001"},
        {"[AsnadSee]", "False"},
        {"[sanauto]", "Yes"},  // options in any letter case
        {"[NoSuchThing]", "NoSuchThing"},
    };
    for (const auto& [key, value] : cases) EXPECT_EQ(ResolvePlaceholder(key), QString(value)) << key;

    // His row is still found after U5 has changed.
    mainQuery().RunSQL("Update Users Set U5='renamed' Where U11=101");  // while he works
    EXPECT_EQ(ResolvePlaceholder("[Sandogh]"), "110001");

    session().GregorianDateMode = true;  // the working date is Solar all the same
    EXPECT_EQ(ResolvePlaceholder("[DateFarda]"), "1406/01/01");
    // The year decides the calendar: 1405 was counted as Solar in this same mode, 2026 is
    // Gregorian.
    session().WorkingDate = "2026/12/31";
    EXPECT_EQ(ResolvePlaceholder("[DateFarda]"), "2027/01/01");

    session().ActiveMonth.clear();
    // Both results are joined, so a lone 1 means that one of them is empty.
    EXPECT_EQ(ResolvePlaceholder("[ActiveMonth]") + ResolvePlaceholder("[ActiveMonthName]"), "1");
}

TEST(Options, AreComparedByTheirOwnRule) {
    OpenCompany company;
    struct Case {
        const char *name, *stored, *value;
        bool on;
    };
    // The rule depends on the name. MenuStyle ignores case, SanAuto drops the leading space but
    // minds the case, and for UserControl and UserAccess only the stored side is lowered: a stored
    // YES equals yes, while a stored yes doesn't equal yEs.
    const Case cases[] = {
        {"MenuStyle", "YES", "yes", true},      {"SanAuto", " Yes", "Yes", true},
        {"SanAuto", "yes", "Yes", false},       {"SoftwareKind", " NetWork ", "network", true},
        {"UserControl", "yes", "Yes", false},   {"UserControl", "No", "no", true},
        {"UserAccess", "yes", "yEs", false},    {"UserAccess", "YES", "yes", true},
        {"SanadNotTekrari", "on", "On", false},
    };
    for (const Case& row : cases) {
        // SetOption doesn't replace a value that is already there, so without this the second
        // SanAuto row would still meet the first one's value.
        company.local.OptionList.Clear();
        company.local.SetOption(row.name, row.stored);
        EXPECT_EQ(optionIs(QString(row.name), QString(row.value)), row.on) << row.name << row.stored;
    }
    // A missing option equals neither the empty text nor its own name.
    EXPECT_FALSE(optionIs(u"Missing", u""));
    EXPECT_FALSE(optionIs(u"Missing", u"Missing"));
}

TEST(Options, OfTheMainCatalogWinAndDriveNumberFormats) {
    OpenCompany company;
    // Deletes first, so that the name has one row in that catalog; the query passed in decides
    // which catalog it is.
    const auto store = [](TZyQuery query, const char* name, const char* value) {
        query.RunSQL(sql("Delete From Dictionary Where DicName=%s", name));
        query.RunSQL(sql("Insert Into Dictionary(DicName,DicValue) Values(%s,%s)", name, value));
    };
    store(companyQuery(), "Shared", "company");
    store(mainQuery(), "Shared", "main");
    store(companyQuery(), "ThousandSeparator", ",");
    store(companyQuery(), "RoundFactor", "yes");
    store(companyQuery(), "RoundNumber", "abc");
    store(companyQuery(), "RoundSanad", "2");
    store(companyQuery(), "DateCursorState", "5");
    store(companyQuery(), "FormStyle", "3");
    company.local.RefreshOption();

    EXPECT_EQ(company.local.GetOption("shared"), "main");
    EXPECT_EQ(company.local.GetOption("UserFullName"), "مدیر");
    EXPECT_EQ(numberFormat().thousands, u',');
    // Text that is no number counts as 0. For RoundNumber that is below the 2 of RoundSanad, so it
    // is raised to 2. The 5 of DateCursorState ends as 1.
    EXPECT_EQ(numberFormat().roundFactor, 0);
    EXPECT_EQ(numberFormat().roundSanad, 2);
    EXPECT_EQ(numberFormat().roundNumber, 2);  // never fewer than vouchers have
    EXPECT_EQ(session().DateCursorState, 1);
    EXPECT_EQ(session().StyleColors[1], 0xA0AEFC);

    company.local.SetOption("shared", "late");
    EXPECT_EQ(company.local.GetOption("Shared"), "main");
}

TEST(Options, ListsSplitIntoValuesAndCodes) {
    QStringList values, codes;
    // A line without an equals sign gives a value but no code, so the lists can differ in length
    // and their places needn't match. The line break at the end adds nothing.
    TDmLocal::StrToLists("a=1\r\nb\r\n", values, codes);
    EXPECT_EQ(values, QStringList({"a", "b"}));
    EXPECT_EQ(codes, QStringList("1"));
}

}  // namespace
