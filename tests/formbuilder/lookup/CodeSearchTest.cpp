// Typed texts become codes of the starter company's accounts and of a few items.
#include "formbuilder/editors/ZyMultiEdit.h"
#include "formbuilder/lookup/CodeSearch.h"
#include "session/Services.h"
#include "support/OpenCompany.h"
#include "support/QtPrinters.h"

#include <gtest/gtest.h>

namespace {

class CodeSearches : public testing::Test {
protected:
    CodeSearches() {
        run("Insert Into Subject(SubjectCode,SubjectName,FullName,ParentCode,Mokhafaf,Tel) Values"
            "('981','گروه','','0','',''),('981001','گاوصندوق','','981','sf','11'),"
            "('981002','بانک ملی','ملی مرکزی','981','bm','22'),('981003','بانک ملت','','981','bm','33')");
        run("Update Subject Set O1S=0,O1P=1,FirstNote='' Where SubjectCode='981003'");
        run("Update Subject Set FirstNote='بدهکار است' Where SubjectCode='981002'");
        run("Insert Into Material(MaterialCode,MaterialName,ParentCode,Mokhafaf,Mokhafaf1,Mokhafaf5,M3,Price1,Price2) "
            "Values('801','چای','0','','','',0,0,0),('80101','چای ایرانی','801','t','','',100,10,20),"
            "('80102','چای هندی','801','','t','',200,30,40),('80103','قند','801','','','q',300,50,60)");
    }
    void run(const QString& sql) { companyQuery().RunSQL(sql); }
    QStringList& opened() { return program.windows.opened; }

    OpenCompany program;
};

TEST_F(CodeSearches, TakeTheOnlyVisibleRow) {
    struct Case {
        QString picker, table, typed, flags, code, info;
    };
    const Case cases[] = {
        {"List", "Subject", "sf", "True", "981001", "گاوصندوق"},
        {"List", "Subject", "bm", "True", "981002", "بانک ملی"},  // the other one is hidden from this user
        {"List", "Subject", "981001", "CodeHesab", "981001", "981001"},
        {"List", "Subject", "981", "False", "981", "گروه"},  // a group is fine here
        {"List-", "Subject", "گاوص", "0", "981001", "گاوصندوق"},
        {"List-", "Subject", "ملی م", "0", "981002", "بانک ملی"},
        {"List", "Subject,SubjectCode in ('981001','981002')", "sf", "0", "981001", "گاوصندوق"},
        {"List", "Subject", "981002", "@S.SubjectCode-%S.Tel", "981002", "981002#22,بانک ملی"},
    };
    for (const Case& row : cases) {
        const FoundCode found = SearchTableCode(row.picker, row.table, row.typed, row.flags);
        EXPECT_EQ(found.code, row.code) << row.typed.toStdString();
        EXPECT_EQ(found.info, row.info) << row.typed.toStdString();
    }
    EXPECT_EQ(opened(), QStringList());
    EXPECT_EQ(program.windows.messages.size(), 3);  // the note of account 981002
}

TEST_F(CodeSearches, AskThePickerOtherwise) {
    struct Case {
        QString table, typed, picked, code, opened;
    };
    const Case cases[] = {
        {"Subject", "", "981001", "981001", "List||0"},
        {"Subject", "  ", "981001", "981001", "List|  |0"},
        {"Subject", "nobody", "", "", "List|nobody|0"},
        {"Subject", "981", "981001", "981001", "List|981|0"},        // a group
        {"Subject,Tel='5'", "sf", "981001", "981001", "List|sf|0"},  // outside the condition
        {"Subject", "x' or '1'='1", "", "", "List|x' or '1'='1|0"},  // a text, never SQL
    };
    for (const Case& row : cases) {
        opened().clear();
        program.windows.picked = {row.picked};
        EXPECT_EQ(SearchTableCode("List", row.table, row.typed, "True").code, row.code) << row.typed.toStdString();
        EXPECT_EQ(opened(), QStringList(row.opened));
        const OpenedFor& told = program.windows.told;
        EXPECT_TRUE(told.SubjectSearchActive);
        EXPECT_EQ(told.SearchTextGiven, !row.typed.trimmed().isEmpty());
        EXPECT_EQ(told.SearchCondition, row.table.section(u',', 1));
    }

    // Documents offer what the profile's pickers may show.
    program.local.OptionList.SetByName(u"SrchAll", "on");
    struct : Vouchers {
        void ShowForm(const VoucherToShow&) override {}
        void DocumentDetail(const VoucherLine&) override {}
        bool Visible() const override { return true; }
    } onShow;
    services().vouchers = &onShow;
    opened().clear();
    EXPECT_EQ(SearchTableCode("List", "Subject", "bm", "0").code, "");
    EXPECT_EQ(opened().size(), 1);
    services().vouchers = &noVouchers();
}

TEST_F(CodeSearches, TakeTheOnlyRowOfANewCondition) {
    EXPECT_EQ(SearchTableCode("List", "Subject,Tel='11'", "", "NewCondition").code, "981001");
    EXPECT_EQ(opened(), QStringList());
}

TEST_F(CodeSearches, FindItemsByEachAbbreviationInTurn) {
    GridTable grid(TableKind::RecordGrid);
    TFormInfo form;
    const auto search = [&](const QString& typed) {
        return SearchMaterialCode("Items-Stock", "Material", typed, "True", grid, {}, form);
    };
    EXPECT_EQ(search("t"), "80101");  // the first abbreviation counts before the second
    EXPECT_EQ(search("q"), "80103");
    EXPECT_EQ(search("80102"), "80102");
    program.windows.picked = {"80103"};
    EXPECT_EQ(search("801"), "80103");
    EXPECT_EQ(opened(), QStringList("Items|801|0"));
}

// To the server it is "".
TEST_F(CodeSearches, TakeNothingForTheKeyThatJoinsLetters) {
    run("Update Material Set Mokhafaf='x' Where MaterialCode<>'80103'");
    run("Update Subject Set Mokhafaf='x' Where SubjectCode<>'981001'");
    run("Update Subject Set Mokhafaf='' Where SubjectCode='981001'");
    GridTable grid(TableKind::RecordGrid);
    TFormInfo form;
    EXPECT_EQ(SearchMaterialCode("Items", "Material", "\u200C", "True", grid, {}, form), "");
    EXPECT_EQ(SearchTableCode("List", "Subject", "\u200C", "True").code, "");
    EXPECT_EQ(opened().size(), 2);
}

TEST_F(CodeSearches, FillTheRowFromTheItem) {
    GridTable grid(TableKind::RecordGrid);
    for (const char* field : {"", "Code", "Name", "Fi", "Note", "Price", "PriceKind"})
        grid.addColumn().FieldName = field;
    grid.setRowCount(3);
    grid.placeCursor(1, 1);
    TFormInfo form;
    form.MasterColumn.AddItem("", "Kind", "1", EtText);
    form.MasterColumn.AddItem("", "Last", "", EtText);
    const QString map =
        "Name=MaterialName,Fi@=M3,Note$=MaterialName,Master.Last=MaterialCode,Control=Kind;Price:Price;PriceKind,"
        "Top.Code=MaterialCode";
    const auto choose = [&](const QString& typed) {
        SearchMaterialCode("Items", "Material", typed, "True", grid, map, form);
        QStringList cells;
        for (int column = 1; column < grid.columnCount(); ++column) cells += grid.cell(column, 1);
        return cells.join('|');
    };
    grid.column(1).setRowTops(1);
    const TZyMultiEdit onTop(grid.column(1), nullptr);
    EXPECT_EQ(choose("80101"), "80101|چای ایرانی|100|چای ایرانی|10|1");
    EXPECT_EQ(onTop.text(), "80101");
    EXPECT_EQ(grid.GetByField(u"Code", 2), "80101");
    EXPECT_EQ(form.MasterColumn.ItemByField(u"Last"), "80101");

    grid.SetByField(u"Fi", 1, "95");
    grid.SetByField(u"Price", 1, "9");
    EXPECT_EQ(choose("80101"), "80101|چای ایرانی|95|چای ایرانی|9|1");  // the same item: typed prices stay
    form.MasterColumn.setItemByField(u"Kind", "2");
    EXPECT_EQ(choose("80102"), "80102|چای هندی|200|چای ایرانی|40|2");
    EXPECT_EQ(choose("nothing"), "80102||200|چای ایرانی|40|2");
}

}  // namespace
