// From entries to conditions and the values they leave, and free rules in the database against the same in memory.
#include "pickers/filter/FilterModel.h"

#include "pickers/TypedText.h"
#include "pickers/filter/FilterRules.h"
#include "support/OpenCompany.h"
#include "support/QtPrinters.h"
#include "toolkit/values/Texts.h"

#include <gtest/gtest.h>

namespace {

using enum FilterKind;

// Fields are addressed by their place in ledger(): 0 account, 1 date, 2 note, 3 price, 4 the one
// set aside, 5 weight. The tables below use these numbers, so a new field belongs at the end or
// every index after it shifts.
class FilterModelTest : public testing::Test, protected OpenCompany {
protected:
    FilterModel ledger(FilterKind account = Equal) {
        return FilterModel({{"SubjectCode", "Account", account, FilterValue::Code, {}, "Subject", "SubjectName"},
                            {"SanadDate", "Date", Range, FilterValue::Date},
                            {"DocNote", "Note"},
                            {"Price", "Price", Range, FilterValue::Money},
                            {"Key_Last", "Key", Aside},
                            {"Weight", "Weight", Range, FilterValue::Number}});
    }
    // Accounts with Nsub=0, in order of code. The tests need real ones because a code of this sort
    // is compared exactly, while "103" becomes a Like on everything that starts with it. The
    // three-page test takes indexes 0 to 2, so the company must hold at least three.
    QString leaf(int index = 0) {
        return companyQuery().ExecSQL("Select SubjectCode From Subject Where Nsub=0 Order By SubjectCode",
                                      "SubjectCode")[index];
    }
};

TEST_F(FilterModelTest, EntriesBecomeConditions) {
    // Short dates are completed: "2/1" gets the year 1405, "050201" becomes 1405/02/01, "991229"
    // goes back to 1399, and in "13/2/1405" the 13 can only be the day. A dot depends on the
    // field: "250.000" is 250000 as money, but "1.500" is 1.5 as a number. In the note the quote
    // is doubled, the line break becomes a space, and % and [ are bracketed so that Like takes
    // them literally.
    const struct {
        int field;
        FilterEntry entry;
        // The second text selects what lies before the period. Only a lower date gives one; an
        // upper date alone leaves 1=1.
        QString condition, before;
    } cases[] = {
        {0, {}, "(Y=1)", "1=1"},
        {0, {"۱۰۳"}, "(Y=1) And (SubjectCode Like '103%')", "1=1"},
        {0, {leaf()}, "(Y=1) And (SubjectCode='" + leaf() + "')", "1=1"},
        {1,
         {"2/1", "14050231"},
         "(Y=1) And (SanadDate>='1405/02/01') And (SanadDate<='1405/02/31')",
         "(Y=1) And (SanadDate<'1405/02/01')"},
        {1, {"050201"}, "(Y=1) And (SanadDate>='1405/02/01')", "(Y=1) And (SanadDate<'1405/02/01')"},
        {1, {"", "1405/2/3"}, "(Y=1) And (SanadDate<='1405/02/03')", "1=1"},
        {1, {"", "۰۵۰۲۰۳"}, "(Y=1) And (SanadDate<='1405/02/03')", "1=1"},
        {1, {"", "13/2/1405"}, "(Y=1) And (SanadDate<='1405/02/13')", "1=1"},
        {1, {"", "991229"}, "(Y=1) And (SanadDate<='1399/12/29')", "1=1"},
        {2, {"a' Or 5%\r["}, "(Y=1) And (DocNote Like '%a'' Or 5[%] [[]%')", "1=1"},
        {3, {"۱٬۲۵۰", "9,000"}, "(Y=1) And (Price>=1250) And (Price<=9000)", "1=1"},
        {3, {"250.000"}, "(Y=1) And (Price>=250000)", "1=1"},
        {5, {"1.500"}, "(Y=1) And (Weight>=1.5)", "1=1"},
        {4, {"7"}, "(Y=1)", "1=1"},
    };
    // A fresh model for each case, so no entry of an earlier one adds its condition.
    for (const auto& each : cases) {
        FilterModel model = ledger();
        model.setEntry(each.field, each.entry);
        EXPECT_FALSE(model.check());
        EXPECT_EQ(model.result("Y=1").conditions, QStringList{each.condition});
        EXPECT_EQ(model.result("Y=1").before, each.before);
    }
    // Without fields or a base condition there is still one condition, true for every row, so it
    // can stand after a Where. The spaces around it are part of the expected text.
    EXPECT_EQ(FilterModel().result().conditions, QStringList{" 1=1 "});
}

TEST_F(FilterModelTest, EveryKindOfFieldFindsItsRowsWhateverIsTyped) {
    // Row 1 is spelled with the Arabic ye and a zero-width non-joiner, unlike the name typed
    // below. Row 2 holds the hostile text itself, row 3 has wildcards in its code and name, and
    // row 4 is mostly Null.
    companyQuery().RunSQL(
        "Create Table Few(Id int, Code nvarchar(20), Name nvarchar(50), Price float, Day nvarchar(10), Done bit); "
        "Insert Into Few Values (1,'10',N'علي‌رضا',-5,'1405/01/01',1),(2,'1001',N'x''; Delete From Few --',0.5,"
        "'1405/01/31',0),(3,'1_','5% [a]',1250,'1405/02/01',Null),(4,'20',Null,Null,Null,1)");
    // Stored as a name too, so finding row 2 shows that it was compared as a value; the cases
    // after it still find their rows, which they couldn't if the Delete had run.
    const QString hostile = "x'; Delete From Few --";
    const QHash<QString, FilterValue> values{{"Code", FilterValue::Code},
                                             {"Price", FilterValue::Money},
                                             {"Day", FilterValue::Date},
                                             {"Done", FilterValue::Flag}};
    // The last text is the Ids found, run together. Code "10" finds 10 and 1001, and a range from
    // 10 to 10 does the same because its upper end takes in the longer codes. "1_" finds row 3
    // alone; as a wildcard it would also match rows 1 and 2. A flag of 0 counts Null as off, hence
    // 23.
    const std::tuple<QString, FilterKind, FilterEntry, QString> cases[] = {
        {"Name", Equal, {"علیرضا"}, "1"},    {"Name", Equal, {hostile}, "2"},
        {"Name", Equal, {"% ["}, "3"},       {"Name", Pages, {.values = {hostile, "5%", "5% [a]"}}, "23"},
        {"Code", Equal, {"۱۰"}, "12"},       {"Code", Equal, {"1_"}, "3"},
        {"Code", Range, {"10", "10"}, "12"}, {"Code", UpTo, {.to = "' Or 1=1 --"}, ""},
        {"Price", Equal, {"۰٫۵"}, "2"},      {"Price", Range, {"-5", "1,249.99"}, "12"},
        {"Day", Equal, {"1/31"}, "2"},       {"Day", UpTo, {.to = "۱۴۰۵۰۱۳۱"}, "12"},
        {"Done", Equal, {"1"}, "14"},        {"Done", Equal, {"0"}, "23"},
    };
    for (const auto& [column, kind, entry, ids] : cases) {
        FilterModel model({{column, column, kind, values.value(column, FilterValue::Text)}});
        model.setEntry(0, entry);
        EXPECT_FALSE(model.check());
        // Pages give one condition for each value. Joined with Or they make one Where, and a row
        // that fits two of them is still listed once.
        const QString condition = model.result().conditions.join(" Or ");
        EXPECT_EQ(companyQuery().ExecSQL("Select Id From Few Where " + condition + " Order By Id", "Id").join(""), ids)
            << condition.toStdString();
    }
}

TEST_F(FilterModelTest, WhatCannotBeReadIsRefusedAtItsField) {
    // "5/6/1405" is refused because either number could be the month. "7/31" fails since the
    // seventh month has 30 days. Bounds in the wrong order are reported at the upper end, and 10
    // to 9 shows that prices are compared as numbers: as texts, "10" would sort before "9" and
    // pass.
    for (const auto& [field, entry, upperEnd] : {std::tuple{1, FilterEntry{"1405/13/01"}, false},
                                                 {1, {"5/6/1405"}, false},
                                                 {1, {"", "7/31"}, true},
                                                 {1, {"2/2", "2/1"}, true},
                                                 {3, {"1 Or 1=1"}, false},
                                                 {3, {"10", "9"}, true}}) {
        FilterModel model = ledger();
        model.setEntry(field, entry);
        // Has to stop the test here, as the next lines read through the result.
        ASSERT_TRUE(model.check());
        EXPECT_EQ(model.check()->field, field);
        EXPECT_EQ(model.check()->upperEnd, upperEnd);
    }
    FilterModel codes({{"SubjectCode", "Account", Range, FilterValue::Code}});
    codes.setEntry(0, {"601", "103"});
    EXPECT_TRUE(codes.check());
    // Not reversed, though 103 sorts before 103001: as an upper end 103 covers the codes that
    // start with it.
    codes.setEntry(0, {"103001", "103"});
    EXPECT_FALSE(codes.check());
}

TEST_F(FilterModelTest, ThreeAccountsGiveThreePagesThatBringForwardOnlyWithAPeriod) {
    FilterModel model = ledger(Pages);
    model.setEntry(0, {.values = {leaf(0), leaf(1), leaf(2)}});
    model.setEntry(4, {"7"});
    // Without a start date there is nothing earlier to bring forward, so each page has an empty
    // condition, but the list keeps one place for each page.
    EXPECT_EQ(model.result().pageConditions, (QStringList{"", "", ""}));

    model.setEntry(1, {"2/1"});
    const FilterResult result = model.result();
    ASSERT_EQ(result.conditions.size(), 3);
    EXPECT_EQ(result.conditions[1], "(SubjectCode='" + leaf(1) + "') And (SanadDate>='1405/02/01')");
    EXPECT_FALSE(result.pageNames[2].isEmpty());
    FilterAnswer state;
    model.leaveValues(result, state);
    // The page condition carries the account without the date, and the date's opposite stands
    // alone in FilterBeforeCondition. Joined with And they select what the account had before the
    // period.
    EXPECT_EQ(state.FilterPageConditions[2], "(SubjectCode='" + leaf(2) + "')");
    EXPECT_EQ(state.FilterBeforeCondition, "(SanadDate<'1405/02/01')");
    EXPECT_EQ(state.FilterCheckedCodes, sql("%s;%s;%s", leaf(0), leaf(1), leaf(2)));
    EXPECT_EQ(state.FilterLastValue, "7");
    EXPECT_EQ(state.FilterStartDate, "1405/02/01");
    // No end was typed, so an end is filled in that sorts after any date of 1405 as text;
    // FilterUpperDate stays empty and so still tells that none was given.
    EXPECT_EQ(state.FilterDateTo, "1999/01/01");
    EXPECT_EQ(state.FilterUpperDate, "");
}

// Both fields are set aside and none is a Range, yet their two dates must fill the pair
// FilterDate1 and FilterDate2 as well as the period from and to.
TEST_F(FilterModelTest, TwoReportDatesAreThePeriod) {
    FilterModel model({{"tarr", "", Aside, FilterValue::Date}, {"tarr1", "", Aside, FilterValue::Date}});
    model.setEntry(0, {"1/1"});
    model.setEntry(1, {"3/3"});
    FilterAnswer state;
    model.leaveValues(model.result(), state);
    EXPECT_EQ((QStringList{state.FilterDate1, state.FilterDate2, state.FilterDateFrom, state.FilterDateTo}),
              (QStringList{"1405/01/01", "1405/03/03", "1405/01/01", "1405/03/03"}));
}

TEST_F(FilterModelTest, RulesFindTheSameRowsInTheDatabaseAndInAGrid) {
    companyQuery().RunSQL(
        "Create Table Few(Id int, Name nvarchar(50), Price float, Kind int); Insert Into Few Values"
        "(1,N'علي‌رضا',900,9),(2,N'علیرضا 5%',1000,10),(3,N'O''Hara',-5,10),(4,Null,Null,Null)");
    GridTable grid(TableKind::RecordGrid);
    // Keeps column 0 free of data, so the Id lands in column 1, where the loop at the end reads
    // it.
    if (grid.columnCount() == 0) grid.addColumn();
    for (const auto& [name, type] :
         {std::pair{"Id", EtNumber}, {"Name", EtText}, {"Price", EtCurency}, {"Kind", EtNumber}}) {
        TZyColumn& column = grid.addColumn();
        column.FieldName = column.DisplayName = name;
        column.ColumnType = type;
    }
    // The two lists pair by position: 9 shows the first name and 10 the second, and rules on this
    // column are typed with names.
    TZyColumn& kind = *grid.ColumnByField(u"Kind");  // keeps codes and shows their names
    kind.ColumnModel = EmComboBox;
    kind.PickList = QStringList{"فروش", "برگشت از فروش"};
    kind.IndexList = QStringList{"9", "10"};
    TZyColumn& id = *grid.ColumnByField(u"Id");  // only offers names: its numbers are shown
    id.ColumnModel = EmComboBox;
    id.PickList = QStringList{"first"};
    grid.columnsChanged();
    TZyQuery few = companyRecords("Select * From Few Order By Id");
    grid.FillGrid(few, true);

    using enum Comparison;
    // A true at the end of a rule starts a new alternative, and And binds tighter than Or. A rule
    // with no text, or with a field the grid lacks, drops out but still starts its alternative:
    // Id<=1 Or (Id>=4) gives 14, where a plain And would find nothing. Null passes NotEqual and
    // Lacks, and a Null price contains "0".
    const std::pair<QList<FilterRule>, QString> cases[] = {
        {{{"Name", Contains, "علیرضا"}}, "12"},
        {{{"Name", Contains, "۵%"}}, "2"},
        {{{"Name", StartsWith, "o'h"}}, "3"},
        {{{"Name", Lacks, "رضا"}}, "34"},
        {{{"Name", Empty}}, "4"},
        {{{"Price", Greater, "۹۵۰"}}, "2"},
        {{{"Price", NotEqual, "1,000"}}, "134"},
        {{{"Id", AtMost, "1"}, {"Price", Less, "0", true}, {"Name", NotEmpty}}, "13"},
        {{{"Id", AtMost, "1"}, {"Name", Contains, "", true}, {"Id", AtLeast, "4"}}, "14"},
        {{{"Id", AtMost, "1"}, {"Gone", Equal, "5", true}, {"Id", AtLeast, "4"}}, "14"},
        {{{"Price", StartsWith, "1,0"}}, "2"},
        {{{"Price", Contains, "0"}}, "124"},
        {{{"Kind", Equal, "فروش"}}, "1"},
        {{{"Kind", Contains, "فروش"}}, "123"},
        {{{"Kind", Lacks, "برگشت"}}, "14"},
        {{{"Kind", Empty}}, "4"},
    };
    for (const auto& [rules, ids] : cases) {
        FilterRules model(grid, FilterRules::ShownColumns);
        model.rules = rules;
        EXPECT_EQ(companyQuery().ExecSQL("Select Id From Few Where " + model.condition(), "Id").join(""), ids);
        QString passed;
        // Row 0 is the heading, so rows and their places in passing() count from 1.
        for (int row = 1; row <= 4; ++row)
            if (model.passing(grid)[size_t(row)]) passed += grid.cell(1, row);
        EXPECT_EQ(passed, ids) << model.condition().toStdString();
    }
}

}  // namespace
