/*
 * Checks the form definitions kept in the main catalog and the languages that translate their
 * captions. The definition tests share object 90001 and a grid over its rows: they save the grid
 * or change the tables by statements, then read the definition again to see what was stored. One
 * of them holds a window's copy against later changes, where the order matters: the window reads
 * its design and menu first, and the tables change afterwards. The language tests compare what the
 * program shows with what the tables hold.
 */
#include "support/OpenCompany.h"

#include "catalog/Definition.h"
#include "catalog/Languages.h"
#include "catalog/menus/Menus.h"
#include "toolkit/values/Texts.h"

#include <gtest/gtest.h>

namespace {

class StoredDefinitions : public testing::Test {
protected:
    // Qty stands both in the header (MainRow) and in the grid (Row), so a save that looked for the
    // field name alone would hit the wrong row. The grid says 111 for Qty where 60 is stored, and
    // 70 for Price as stored. Its first column has no field.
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
    }
    // The width serves as the order too, so the rows come back as 50, 60, 70 and the joined texts
    // of stored() have a fixed sequence: header Qty, grid Qty, Price.
    void row(const char* className, const char* field, int width) {
        mainQuery().RunSQL(
            sql("Insert Into ObjectRows(ObjectID,ClassName,FieldName,RowName,OrderRow,RowWidth,Orderbys) "
                "Values(90001,%s,%s,%s,%n,%n,'1')",
                className, field, field, width, width));
    }
    // Asks for the definition anew at each call, so it shows what the last save left in the
    // tables, and joins one column over the header and grid rows.
    QString stored(const char* column) {
        QStringList values;
        const auto now = definition(90001);
        for (const TDualList& fields : now->rows) values += fields.ByName(QString(column));
        return values.join(u' ');
    }

    OpenCompany company;
    GridTable grid{TableKind::RecordGrid};
};

TEST_F(StoredDefinitions, AreFoundInAnyLetterCase) {
    const auto found = definition(QStringLiteral("testform"));
    ASSERT_TRUE(found);
    EXPECT_EQ(found->object.ByName(u"Caption"), "T");
    EXPECT_EQ(stored("FieldName"), "Qty Qty Price");
    EXPECT_FALSE(definition(QStringLiteral("None")));
}

TEST_F(StoredDefinitions, KeepTheWidthsThatUsersGiveTheirGrids) {
    company.local.SaveColumnGrid(grid, 90001, 30);
    EXPECT_EQ(stored("RowWidth"), "50 111 70");  // the header field of the same name keeps its own

    // With this marker the users' widths are no longer kept: the 5 set next doesn't replace the
    // stored 111.
    setMarker(Marker::KeepColumnWidths);
    grid.column(1).Width = 5;
    company.local.SaveColumnGrid(grid, 90001, 30);
    EXPECT_EQ(stored("RowWidth"), "50 111 70");
}

TEST_F(StoredDefinitions, KeepOrderAndLookOfTheirGrids) {
    grid.column(2).SortIndex = 2;
    grid.column(2).setVisible(false);
    // The apostrophe would end an SQL text early if the name went into the statement unquoted.
    grid.column(2).Font.name = "O'Font";
    company.local.SaveGridColumns(grid, 90001);
    EXPECT_EQ(stored("RowVisible").section(u' ', -1), "False");
    EXPECT_EQ(stored("FontName").section(u' ', -1), "O'Font");
    EXPECT_EQ(company.windows.waitBoxes, 0);
    EXPECT_NE(definition(90001)->object.ByName(u"DesignDate"), "") << "newer forms would replace it unasked";
    // The rows began with 1 in Orderbys. Saving the sort writes the whole order anew, so the two
    // rows without a sort index fall to 0 and Price gets its 2.
    company.local.SaveGridColumnsSort(grid, 90001);
    EXPECT_EQ(stored("Orderbys"), "0 0 2");
}

// An update, the designer or another machine may change one while a window of it is open.
TEST_F(StoredDefinitions, StayAsTheyWereForAWindowUntilItCloses) {
    const auto change = [](const char* statement) { mainQuery().RunSQL(QString::fromLatin1(statement)); };
    change(
        "Insert Into ObjectDoc(ObjectID,SubjectCode) Values(90001,'601')\n"
        "Insert Into MenuDesign(ObjectID,MenuCaption,ShortCut,MenuEvent) Values(90001,'Print','Ctrl+P','Print')");
    // One change for each part that a window works with: its account rules, its menu keys, its
    // fields and its events. Each must make an open window outdated.
    const char* const changes[] = {"Update ObjectDoc Set SubjectCode='609' Where ObjectID=90001",
                                   "Update MenuDesign Set ShortCut='Ctrl+B' Where ObjectID=90001",
                                   "Update ObjectRows Set ReadOnly='1' Where ObjectID=90001 And FieldName='Price'",
                                   "Update Objects Set LoadEvent='Sorting' Where ObjectID=90001"};
    for (const char* statement : changes) {
        // A new window in each round starts from the tables as the earlier rounds left them.
        // Account and key are read here, before the change, to be compared with what the window
        // says after it.
        TFormInfo open;
        open.ObjectId = 90001;
        const QString account = designOf(open)->rules[0].ByName(u"SubjectCode");
        const QString key = menuEntries(open, MenuKind::Popup)[0].ShortCut;
        // Widths, skin, row order and the other columns written here change as well, but they
        // don't make the window outdated.
        company.local.SaveColumnGrid(grid, 90001, ++grid.column(1).Width);
        change(
            "Update Objects Set SkinName=IsNull(SkinName,'')+'x',CancelNotes=1 Where ObjectID=90001\n"
            "Update ObjectRows Set OrderRow=OrderRow+1,DefaultAllowed='5' Where ObjectID=90001");
        EXPECT_FALSE(isOutdated(open));
        change(statement);
        EXPECT_TRUE(isOutdated(open)) << statement;
        EXPECT_EQ(designOf(open)->rules[0].ByName(u"SubjectCode"), account);
        // In the second round the table already says Ctrl+B, and the open window still answers to
        // the key that it read before.
        EXPECT_TRUE(keyEvent(open, key));
    }
    TFormInfo next;
    next.ObjectId = 90001;
    EXPECT_EQ(designOf(next)->rules[0].ByName(u"SubjectCode"), "609");
    EXPECT_TRUE(keyEvent(next, "Ctrl+B"));
}

TEST(Languages, TranslateCaptionsForThisProgramOnly) {
    OpenCompany company;
    const auto stored = [] {
        return mainQuery().ExecSQL("Select Caption c From Objects Union All Select MenuCaption From MenuDesign", "c");
    };
    // A caption that differs from the supplied one is the user's own. The language leaves it
    // alone: 5102 stays Ours while 5101 becomes Help.
    mainQuery().RunSQL("Update MenuDesign Set MenuCaption='Ours' Where MenuCode=5102");
    const QStringList before = stored();
    chooseLanguage(programLanguages()[1]);
    // The translation lives in the program only; had it been written to the tables, other users
    // would get it too.
    EXPECT_EQ(stored(), before);
    EXPECT_EQ(menuEvent(5101)->Caption, "Help");
    EXPECT_EQ(menuEvent(5102)->Caption, "Ours");
    EXPECT_EQ(CaptionTable(u"Objects").shown(5001, "برنامه"), "Program");
}

TEST(Languages, AreOfferedAsEachAccountChoseLast) {
    OpenCompany company;
    // The choice is kept by the name in USER, so the test plays two accounts by changing it. The
    // last line puts the real value back, or removes the variable if it was missing or empty.
    const QByteArray account = qgetenv("USER");
    qputenv("USER", "sara");
    chooseLanguage(programLanguages()[0]);
    qputenv("USER", "john");
    chooseLanguage(programLanguages()[1]);
    // The answer is a place in the list, not a language number: john gets 1 and sara 0, although
    // his choice came later.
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

    // No language is chosen again after the reset. Once the marker is set, number 2 comes back
    // from what the first choice stored.
    resetProgramState();
    setMarker(Marker::LanguageChosen);
    EXPECT_TRUE(useStoredLanguage());
    EXPECT_EQ(session().CurrentLanguageId, 2);
}

}  // namespace
