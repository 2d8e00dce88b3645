#include "support/OpenCompany.h"

#include "catalog/Definition.h"
#include "catalog/Languages.h"
#include "catalog/menus/Menus.h"
#include "toolkit/values/Texts.h"

#include <QDir>
#include <QFile>

#include <gtest/gtest.h>

namespace {

class StoredDefinitions : public testing::Test {
protected:
    StoredDefinitions() {
        mainQuery().RunSQL(
            "Set Identity_Insert Objects On\n"
            "Insert Into Objects(ObjectID,Name,Caption) Values(90001,'TestForm','T')\n"
            "Set Identity_Insert Objects Off\n");
        row("MainRow", "Qty", 50);
        row("Row", "Qty", 60);
        row("Row", "Price", 70);
        for (const char* name : {"", "Qty", "Price"}) grid.addColumn().FieldName = name;
        grid.columnsChanged();
        grid.column(1).Width = 111;
        grid.column(2).Width = 70;
        QDir().mkpath(QFileInfo(layoutCacheFile(90001)).path());
    }
    void row(const char* className, const char* field, int width) {
        mainQuery().RunSQL(
            sql("Insert Into ObjectRows(ObjectID,ClassName,FieldName,RowName,OrderRow,RowWidth,Orderbys) "
                "Values(90001,%s,%s,%s,%n,%n,'1')",
                className, field, field, width, width));
    }
    QString stored(const char* column) {
        QStringList values;
        for (const TDualList& fields : definition(90001)->rows) values += fields.ByName(QString(column));
        return values.join(u' ');
    }
    bool writeCache() { return QFile(layoutCacheFile(90001)).open(QIODevice::WriteOnly); }

    OpenCompany company;
    GridTable grid{TableKind::RecordGrid};
};

TEST_F(StoredDefinitions, AreReadOnceAndFoundInAnyLetterCase) {
    const auto first = definition(QStringLiteral("testform"));
    ASSERT_TRUE(first);
    EXPECT_EQ(first, definition(90001));
    EXPECT_EQ(first->object.ByName(u"Caption"), "T");
    EXPECT_EQ(stored("FieldName"), "Qty Qty Price");
    EXPECT_FALSE(definition(QStringLiteral("None")));
}

TEST_F(StoredDefinitions, KeepTheWidthsThatUsersGiveTheirGrids) {
    ASSERT_TRUE(writeCache());
    company.local.SaveColumnGrid(grid, 90001, 30);
    EXPECT_EQ(stored("RowWidth"), "50 111 70");  // the header field of the same name keeps its own
    EXPECT_FALSE(QFile::exists(layoutCacheFile(90001)));

    setMarker(Marker::KeepColumnWidths);
    grid.column(1).Width = 5;
    company.local.SaveColumnGrid(grid, 90001, 30);
    EXPECT_EQ(stored("RowWidth"), "50 111 70");
}

TEST_F(StoredDefinitions, KeepOrderAndLookOfTheirGrids) {
    grid.column(2).SortIndex = 2;
    grid.column(2).setVisible(false);
    grid.column(2).Font.name = "O'Font";
    company.local.SaveGridColumns(grid, 90001);
    EXPECT_EQ(stored("RowVisible").section(u' ', -1), "False");
    EXPECT_EQ(stored("FontName").section(u' ', -1), "O'Font");
    EXPECT_EQ(company.windows.waitBoxes, 0);
    company.local.SaveGridColumnsSort(grid, 90001);
    EXPECT_EQ(stored("Orderbys"), "0 0 2");
}

TEST(Languages, TranslateCaptionsForThisProgramOnly) {
    OpenCompany company;
    const auto stored = [] {
        return mainQuery().ExecSQL("Select Caption c From Objects Union All Select MenuCaption From MenuDesign", "c");
    };
    mainQuery().RunSQL("Update MenuDesign Set MenuCaption='Ours' Where MenuCode=5102");
    const QStringList before = stored();
    chooseLanguage(programLanguages()[1]);
    EXPECT_EQ(stored(), before);
    EXPECT_EQ(menuEvent(5101)->Caption, "Help");
    EXPECT_EQ(menuEvent(5102)->Caption, "Ours");
    EXPECT_EQ(CaptionTable(u"Objects").shown(5001, "برنامه"), "Program");
}

TEST(Languages, AreOfferedAsEachAccountChoseLast) {
    OpenCompany company;
    const QByteArray account = qgetenv("USER");
    qputenv("USER", "sara");
    chooseLanguage(programLanguages()[0]);
    qputenv("USER", "john");
    chooseLanguage(programLanguages()[1]);
    EXPECT_EQ(offeredLanguage(programLanguages()), 1);
    qputenv("USER", "sara");
    EXPECT_EQ(offeredLanguage(programLanguages()), 0);
    account.isEmpty() ? qunsetenv("USER") : qputenv("USER", account);
}

TEST(Languages, BringTheirMessageTexts) {
    OpenCompany company;
    EXPECT_FALSE(useStoredLanguage());
    const auto languages = programLanguages();
    ASSERT_GE(languages.size(), 3);
    chooseLanguage(languages[1]);
    EXPECT_EQ(session().CurrentLanguageId, 2);
    EXPECT_EQ(session().BiDiModeText, "LeftToRight");
    EXPECT_EQ(session().MessageTexts[5], "Error");
    EXPECT_EQ(session().MessageTexts[119], "User Name");

    resetProgramState();
    setMarker(Marker::LanguageChosen);
    EXPECT_TRUE(useStoredLanguage());
    EXPECT_EQ(session().CurrentLanguageId, 2);
}

}  // namespace
