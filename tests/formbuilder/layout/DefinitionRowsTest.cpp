// Single rules between a stored definition and its columns, on small definitions of the test's own.
#include "formbuilder/PanelWindow.h"

#include "formbuilder/editors/PanelWalk.h"
#include "formbuilder/editors/ZyComboBox.h"
#include "formbuilder/layout/Captions.h"
#include "formbuilder/layout/ColumnRole.h"
#include "formbuilder/rows/GridSort.h"
#include "support/Widgets.h"

#include <QApplication>
#include <QInputMethodEvent>
#include <QLabel>
#include <QLineEdit>

#include <gtest/gtest.h>

namespace {

// The SQL texts in define have this number written out, so they must change together with it.
constexpr int own = 9001;

using Row = QList<std::pair<const char*, QString>>;

// Each test writes its rows with define and then builds a PanelWindow from them. Settings of the
// session and the options are also made first, because the window reads them while it is built.
class DefinitionRowsTest : public testing::Test {
protected:
    // Replaces the whole definition, so a test can call it again and again for the same id.
    // Windows built earlier don't follow; build a new one after each call.
    void define(const QList<Row>& rows) {
        TZyQuery query = mainQuery();
        query.RunSQL(QStringLiteral("Delete From Objects Where ObjectID=9001"));
        query.RunSQL(QStringLiteral("Delete From ObjectRows Where ObjectID=9001"));
        // SQL Server numbers this column itself and takes a given id only while Identity_Insert is
        // on. It is on for one table at a time, so it is switched off at once.
        query.RunSQL(
            QStringLiteral("Set Identity_Insert Objects On; Insert Into Objects(ObjectID,Name,Type,Model) "
                           "Values (9001,'Own',11,1); Set Identity_Insert Objects Off"));
        // Counted from 1 in the order of the list. As the grid puts its own column of row numbers
        // at 0, the first grid column defined here is column 1.
        int order = 0;
        for (const Row& row : rows) {
            // A name that comes twice keeps its place and takes the later value: RowWidth 150 from
            // header followed by 320 gives 320. Two entries would name the same column twice in
            // the insert.
            TDualList record;
            record.AddItem(QStringLiteral("ObjectID"), QString::number(own), ftInteger);
            record.AddItem(QStringLiteral("OrderRow"), QString::number(++order), ftInteger);
            for (const auto& [name, value] : row)
                if (TDualItem* known = record.ItemByName(QString::fromLatin1(name)))
                    known->Value = value;
                else
                    record.AddItem(QString::fromLatin1(name), value);
            query.ProInsert({}, QStringLiteral("ObjectRows"), record, {});
        }
    }

    OpenCompany company;
};

// A field of the header with the usual settings. What is given in more stands behind them, so it
// wins in define.
Row header(const char* name, const Row& more = {}) {
    return Row{{"ClassName", "MainRow"}, {"RowName", name}, {"FieldName", name},
               {"RowCaption", name},     {"RowTops", "1"},  {"RowWidth", "150"}} +
           more;
}

// A column of the grid. Without RowTops it stands in the grid itself; with "1" it moves to the
// panel above.
Row gridColumn(const char* name, const Row& more = {}) {
    return Row{{"ClassName", "Row"}, {"RowName", name}, {"FieldName", name}, {"RowCaption", name}} + more;
}

}  // namespace

// Five columns, each with its own mix of words that are replaced by settings: A by the current
// date, B by a message and an option, C by the year's code, D and E by lists.
TEST_F(DefinitionRowsTest, WordsAndOptionsDecideWhatAColumnIs) {
    // Takes the place of the plus sign, so that "Subject+" becomes the table Subject3.
    session().ActiveDorehCode = QStringLiteral("3");
    // The word in B's caption is exchanged for this text, although it is written with an Arabic
    // kaf there.
    session().MessageTexts[82] = QStringLiteral("Debit");
    company.local.OptionList.AddItem(QStringLiteral("ShowIt"), QStringLiteral("yes"));
    define({
        gridColumn("A", {{"RowType", "EtDate"}, {"DefaultRow", "ClearDate"}, {"Orderbys", "Name"}}),
        gridColumn("B",
                   {{"RowCaption", "مبلغ بدهكار"}, {"TitleName", "[ShowIt]"}, {"RowVisible", "0"}, {"Orderbys", "2"}}),
        gridColumn("C", {{"TitleName", "[NoSuchOption]"}, {"LookupTable", "Subject+"}, {"Alignment", "tacenter"}}),
        gridColumn("D", {{"Model", "EmAlignment"}, {"FontStyle", "Bold"}}),
        gridColumn("E", {{"Model", "EmComboBox"}, {"RowType", "EtNumber"}, {"DefaultRow", "نقد=1\rچک=2"}}),
    });
    PanelWindow window(own);
    EXPECT_EQ(window.layout.problems, QStringList());
    GridTable& grid = window.grid->table();
    const auto column = [&](const char* name) -> TZyColumn& { return *grid.ColumnByName(QString::fromLatin1(name)); };

    // Not among the defined rows: the grid brings this column itself.
    EXPECT_EQ(grid.column(0).Title, QStringLiteral("ردیف"));
    EXPECT_EQ(column("A").Default, QStringLiteral("1405/01/31"));
    // "Name" counts as the first place in the order, while B's "2" is taken as the number it is.
    EXPECT_EQ(column("A").SortIndex, 1);
    EXPECT_EQ(column("A").MaxLength, 100);
    EXPECT_EQ(column("B").Title, QStringLiteral("مبلغ Debit"));
    EXPECT_EQ(column("B").SortIndex, 2);
    // The option has the last word: B is shown in spite of RowVisible 0, and C is hidden because
    // its option doesn't exist.
    EXPECT_TRUE(column("B").Visible());
    EXPECT_FALSE(column("C").Visible());
    EXPECT_EQ(column("C").LookupTable, QStringLiteral("Subject3"));
    EXPECT_EQ(column("C").Alignment, taCenter);
    EXPECT_EQ(column("D").PickList.size(), 3);
    EXPECT_TRUE(column("D").Font.bold);
    // Entries are parted by a carriage return. What stands behind the equals sign is the code, and
    // goes into IndexList at the same position as its word in PickList.
    EXPECT_EQ(column("E").IndexList, QStringList({QStringLiteral("1"), QStringLiteral("2")}));
}

// The same table read in four ways. What differs is the writing of LookupField, which decides
// whether codes or mere positions are kept, and where condition and order stand.
TEST_F(DefinitionRowsTest, ListsComeFromTables) {
    // Shared by the first three columns; the last one writes its table in the older way.
    const Row list = {{"Model", "EmComboBox"}, {"ExtentionType", "10"}, {"LookupTable", "Subject"}};
    define({
        gridColumn("Pair", list + Row{{"LookupField", "SubjectName,SubjectCode$SubjectCode Desc"},
                                      {"Extention", "ParentCode='1' And SubjectCode<'105'"}}),
        gridColumn("Numbered",
                   list + Row{{"LookupField", "SubjectCode"}, {"Extention", "SubjectCode In ('102','103')"}}),
        gridColumn("Same", list + Row{{"LookupField", "SubjectCode;x"}, {"Extention", "SubjectCode In ('102','103')"}}),
        gridColumn("Older", {{"Model", "EmComboBox"},  // with condition and order behind the table's name
                             {"RowType", "EtNumber"},
                             {"LookupTable", "Subject Where SubjectCode In ('102','103') Order By SubjectCode Desc"},
                             {"LookupField", "SubjectCode"}}),
    });
    PanelWindow window(own);
    EXPECT_EQ(window.layout.problems, QStringList());
    GridTable& grid = window.grid->table();
    // The field before the comma is shown, the one behind it is the code, and the order follows
    // the dollar sign. Descending below 105, this gives 104, 103, 102.
    EXPECT_EQ(grid.column(1).IndexList, QStringList({"104", "103", "102"}));
    EXPECT_EQ(grid.column(1).PickList.value(1), QStringLiteral("اشخاص"));
    // With a single field there is no code to keep, so the entries are numbered from 0.
    EXPECT_EQ(grid.column(2).IndexList, QStringList({"0", "1"}));
    // The semicolon makes the one field serve as word and as code, so 102 and 103 are kept instead
    // of 0 and 1.
    EXPECT_EQ(grid.column(3).IndexList, QStringList({"102", "103"}));
    EXPECT_EQ(grid.column(4).PickList, QStringList({"103", "102"}));
}

TEST_F(DefinitionRowsTest, SharedScriptsStandBehindReferences) {
    // The doubled quote is how SQL writes the name it's. Looking it up needs the same doubling, or
    // the quote would end the text too early.
    mainQuery().RunSQL(QStringLiteral(
        "Insert Into Reference(ReferenceName,OnExit,OnExitParam1) Values ('it''s','Functions','Math#A;[B]+[0];#')"));
    define({gridColumn("A", {{"OnExit", "Reference"}, {"OnExitP1", "it's"}, {"OnExitP2", "Price"}}),
            gridColumn("B", {{"OnExit", "Reference"}, {"OnExitP1", "none"}})});
    PanelWindow window(own);
    // The column's own parameters come first as a step of their own, then the shared steps. So
    // Price stays known to a script that many columns use.
    EXPECT_EQ(window.grid->table().column(1).OnExit.Param1, QStringLiteral("Reference#Price; ; #\rMath#A;[B]+[0];#"));
    // A reference that isn't found leaves the column without an exit script and is reported as one
    // problem.
    EXPECT_EQ(window.grid->table().column(2).OnExit, TEvents());
    EXPECT_EQ(window.layout.problems.size(), 1);
}

// However its steps are written. The first shared script names itself and the second one.
TEST_F(DefinitionRowsTest, AColumnHoldsWhatItsStepsFind) {
    // Script 100 calls itself before it calls 101, so following references has to stop at one
    // already visited or it would never end.
    mainQuery().RunSQL(
        QStringLiteral("Insert Into Reference(ReferenceName,OnExit,OnExitParam1) Values "
                       "('100','Functions','ReferenceGo#Reference;100;A#ReferenceGo#Reference;101;A#'),"
                       "('101','Functions','SearchHesab#Main.A;B;Subject,subject-n,True#')"));
    // Each entry pairs an exit script with the table it should give. A, Main.A and Top.A all mean
    // the column itself, while Master.A is a field of the header and gives none. Two steps that
    // find different things for A cancel each other.
    const std::pair<Row, QString> ways[] = {
        {{{"OnExit", "Functions"}, {"OnExitP1", "SearchHesab#A;B;Subject,subject-n,True#"}}, "Subject"},
        {{{"OnExit", "functions"}, {"OnExitP1", "Math#B;[C]+[0];#\rSearchHesab#Main.A;B;#"}}, "Subject"},
        {{{"OnExit", "SearchHesab"}, {"OnExitP1", "A"}, {"OnExitP2", "B"}}, "Subject"},
        {{{"OnExit", "SearchHesab"}, {"OnExitP1", "Top.A"}, {"OnExitP2", "Top.B"}}, "Subject"},
        {{{"OnExit", "Functions"}, {"OnExitP1", "ReferenceGo#Reference;100;A#"}}, "Subject"},
        {{{"OnExit", "Reference"}, {"OnExitP1", "100"}, {"OnExitP2", "A"}}, "Subject"},
        {{{"OnExit", "Functions"}, {"OnExitP1", "SearchHesab#Master.A;B;#SearchFree#B;;#"}}, ""},      // other fields
        {{{"OnExit", "Functions"}, {"OnExitP1", "ReferenceGo#Reference;100;A#SearchFree#A;;#"}}, ""},  // one of two
    };
    for (const auto& [exit, table] : ways) {
        define({gridColumn("A", exit)});
        PanelWindow window(own);
        // The message names the last parameter of the entry, which tells the ways apart.
        EXPECT_EQ(roleOf(window.grid->table().column(1)).table, table) << exit.last().second.toStdString();
    }
}

// A mistake in one field is shown where the field stands; the rest of the window works.
TEST_F(DefinitionRowsTest, BrokenDefinitionsOpen) {
    define({
        header("Good"),
        header("BadType", {{"RowType", "EtNothing"}}),
        header(
            "BadList",
            {{"Model", "EmComboBox"}, {"ExtentionType", "10"}, {"LookupTable", "NoSuchTable"}, {"LookupField", "X"}}),
        gridColumn("Fine"),
    });
    PanelWindow window(own, {700, 300});
    // One for the unknown type and one for the missing table; the good fields add none.
    EXPECT_EQ(window.layout.problems.size(), 2);
    EXPECT_TRUE(FindControlByName(&window, QStringLiteral("TxtGood"))->toolTip().isEmpty());
    EXPECT_FALSE(FindControlByName(&window, QStringLiteral("TxtBadType"))->toolTip().isEmpty());
    EXPECT_FALSE(FindControlByName(&window, QStringLiteral("CboBadList"))->toolTip().isEmpty());
    activate(&window);
    savePicture(&window, QStringLiteral("broken-definition"));

    // This id isn't written by define. The window opens nevertheless, without a grid.
    PanelWindow nothing(9002);
    EXPECT_FALSE(nothing.layout.gridShown);
}

TEST_F(DefinitionRowsTest, WindowsFollowLanguageAndOptions) {
    define({gridColumn("A", {{"RowCaption", "نام"}, {"RowCaption2", "Name"}, {"TitleName", "[ShowIt]"}})});
    // Builds a new window on every call, because title and visibility are settled while building.
    // A window kept open would go on showing the old state.
    const auto column = [] {
        PanelWindow window(own);
        const TZyColumn& shown = window.grid->table().column(1);
        return shown.Title + (shown.Visible() ? QStringLiteral(" shown") : QStringLiteral(" hidden"));
    };
    EXPECT_EQ(column(), QStringLiteral("نام hidden"));
    // The definition is unchanged: the option alone turns the column from hidden to shown.
    company.local.OptionList.AddItem(QStringLiteral("ShowIt"), QStringLiteral("yes"));
    EXPECT_EQ(column(), QStringLiteral("نام shown"));
    session().CurrentLanguageId = 2;
    EXPECT_EQ(column(), QStringLiteral("Name shown"));
}

// Fields fill two columns from the right, row by row, unless ViewLeft and ViewTop fix their place.
// Each RowTops value chooses another panel, and 0 gives a header field no control.
TEST_F(DefinitionRowsTest, FieldsTakeTheirPlaces) {
    define({header("F0"), header("F1"), header("F2"), header("F3"), header("F4", {{"RowWidth", "320"}}),
            header("F5", {{"IsNull1", "0"}}),
            header("Bottom", {{"RowTops", "2"}, {"ViewLeft", "50"}, {"ViewTop", "40"}}),
            header("Kept", {{"RowTops", "0"}}), gridColumn("Above", {{"RowTops", "1"}})});
    PanelWindow window(own, {860, 400});
    const auto place = [&](const char* name) {
        return FindControlByName(&window, QString::fromLatin1(name))->geometry();
    };
    // 860 - 300 = 560 for the right column; the left one begins 440 further left, at 120. Rows are
    // 25 apart, so F2 stands at 5 + 25 = 30.
    EXPECT_EQ(place("TxtF0").topLeft(), QPoint(560, 5));
    EXPECT_EQ(place("TxtF1").topLeft(), QPoint(120, 5));
    EXPECT_EQ(place("TxtF2").topLeft(), QPoint(560, 30));
    // A wider field keeps its right edge and grows to the left, so the labels stay in line.
    EXPECT_EQ(place("TxtF4").right(), place("TxtF2").right());
    // QRect::right() is the last pixel inside, so 6 more leaves a gap of 5 pixels between field
    // and label.
    EXPECT_EQ(place("LblF4").left(), place("TxtF4").right() + 6);
    EXPECT_EQ(place("TxtBottom").topLeft(), QPoint(50, 40));
    // IsNull1 of 0 means that the field must be filled, and the star on its label says so.
    EXPECT_TRUE(qobject_cast<QLabel*>(FindControlByName(&window, QStringLiteral("LblF5")))->text().endsWith(u'*'));
    EXPECT_EQ(FindControlByName(&window, QStringLiteral("TxtKept")), nullptr);
    // The third row begins at 5 + 2 * 25 = 55, and the panel ends 27 below it. Likewise the lower
    // panel: 40 + 27 = 67.
    EXPECT_EQ(window.panels.masterTop->height(), 82);
    EXPECT_EQ(window.panels.masterBottom->height(), 67);
    EXPECT_FALSE(window.panels.gridTop->isHidden());
    EXPECT_TRUE(window.panels.gridBottom->isHidden());
    EXPECT_FALSE(window.layout.gridShown);  // its only column stands above it

    // Fields keep their distance from the right edge: 300 pixels, as before with 860.
    window.resize(1200, 400);
    activate(&window);
    EXPECT_EQ(FindControlByName(&window, QStringLiteral("TxtF0"))->mapTo(&window, QPoint()).x(), 1200 - 300);
}

TEST_F(DefinitionRowsTest, EveryKindOfFieldAsPicture) {
    // Choices without an equals sign have no codes, so the word itself is the value.
    const Row list = {{"Model", "EmComboBox"}, {"DefaultRow", "نقدی\rچک 45 روزه"}};
    define({header("Code", {{"RowCaption", "کد"}, {"OnButton", "ShowObject"}, {"DefaultRow", "PO-7731"}}),
            header("Date", {{"RowCaption", "تاریخ"}, {"RowType", "EtDate"}, {"IsNull1", "0"}}),
            header("Amount", {{"RowCaption", "مبلغ"}, {"RowType", "EtCurency"}, {"DefaultRow", "-1250000"}}),
            header("Time", {{"RowCaption", "ساعت"}, {"RowType", "EtTime"}, {"DefaultRow", "09:30"}}),
            header("Free", list + Row{{"RowCaption", "نحوه تسویه"}}),
            header("Fixed", list + Row{{"RowCaption", "نوع فروش"}, {"Style", "1"}}),
            header("Tick", {{"RowCaption", "با جزئیات"}, {"Model", "EmCheckbox"}, {"DefaultRow", "1"}}),
            header("Locked", {{"RowCaption", "جمع"}, {"ReadOnly", "1"}, {"DefaultRow", "ثبت شده"}}),
            header("Colour",
                   {{"RowCaption", "یادداشت"}, {"TitleColor", "8454143"}, {"FontColor", "255"}, {"DefaultRow", "مهم"}}),
            header("Link", {{"RowCaption", "پرونده"}, {"OnClick", "ShowObject"}, {"DefaultRow", "1284"}}),
            gridColumn("Fine", {{"RowCaption", "شرح"}}), gridColumn("Odd", {{"RowType", "EtOdd"}})});
    PanelWindow window(own, {900, 240});
    activate(FindControlByName(&window, QStringLiteral("CboFree")));
    savePicture(&window, QStringLiteral("fields"));
    EXPECT_EQ(window.form.GetValue(QStringLiteral("Master.Tick")), QStringLiteral("1"));
    // DefaultRow holds the choices here, not a value. A list that allows no other text starts with
    // its first choice.
    EXPECT_EQ(window.form.GetValue(QStringLiteral("Master.Fixed")), QStringLiteral("نقدی"));
}

TEST_F(DefinitionRowsTest, CombosOfNumbersKeepCodes) {
    define({header("Kind", {{"Model", "EmComboBox"}, {"RowType", "EtNumber"}, {"DefaultRow", "نقد=10\rچک=20"}}),
            header("Free", {{"Model", "EmComboBox"}, {"DefaultRow", "الف\rب"}}), gridColumn("Fine")});
    PanelWindow window(own);
    auto* kind = qobject_cast<TZyComboBox*>(FindControlByName(&window, QStringLiteral("CboKind")));
    // Stops the test here, since all that follows goes through this pointer.
    ASSERT_TRUE(kind);
    kind->setShownText(QStringLiteral("چک"));
    EXPECT_EQ(kind->column().Value(), QStringLiteral("20"));
    kind->setShownText(QStringLiteral("برات"));
    // A word outside the list has no code. The column gets -1, and neither the word nor the code
    // 20 from before.
    EXPECT_EQ(kind->column().Value(), QStringLiteral("-1"));
    kind->column().setValue(QStringLiteral("10"));
    // Writing to the column doesn't reach the control by itself; refresh turns the code 10 back
    // into its word.
    kind->refresh();
    EXPECT_EQ(kind->shownText(), QStringLiteral("نقد"));

    auto* free = qobject_cast<TZyComboBox*>(FindControlByName(&window, QStringLiteral("CboFree")));
    // Without a number type there are no codes to look for, so a word that isn't in the list is
    // kept as it is.
    free->setShownText(QStringLiteral("ج"));
    EXPECT_EQ(free->column().Value(), QStringLiteral("ج"));
}

// Dead keys of some desktops show the accent first, and then the whole letter in its place.
TEST_F(DefinitionRowsTest, CombosShowAComposedLetterOnce) {
    define({header("Free", {{"Model", "EmComboBox"}, {"DefaultRow", "a"}}), gridColumn("Fine")});
    PanelWindow window(own);
    auto* free = qobject_cast<TZyComboBox*>(FindControlByName(&window, QStringLiteral("CboFree")));
    activate(free);
    // The accent is a preview and commits nothing. The second event commits the letter, and its
    // empty preview takes the accent away.
    QInputMethodEvent accent(QStringLiteral("´"), {}), letter;
    letter.setCommitString(QStringLiteral("é"));
    for (QInputMethodEvent* event : {&accent, &letter}) QApplication::sendEvent(free, event);
    EXPECT_EQ(free->column().Value(), QStringLiteral("é"));
    // Taken before the letter is typed again in the plain way. An accent left on the screen
    // wouldn't show in the value, but makes the two pictures differ.
    const QPixmap composed = free->grab();
    free->lineEdit()->selectAll();
    typeText(QStringLiteral("é"));
    EXPECT_EQ(composed.toImage(), free->grab().toImage());
}

TEST(GridSort, OrdersRowsByValue) {
    GridTable grid(TableKind::RecordGrid);
    // Column 0 is left for the row numbers, so Word is 1 and Amount is 2.
    grid.addColumn();
    for (const char* name : {"Word", "Amount"}) grid.addColumn().DisplayName = QString::fromLatin1(name);
    grid.column(2).ColumnType = EtCurency;
    // The slash parts thousands here: 1/200 is sorted as 1200, behind 300. Read as text or as a
    // fraction it would come before it.
    const QList<QStringList> rows = {{"b", "1/200"}, {"a", "300"}, {"B", ""}, {"a", "-12.5"}};
    grid.setRowCount(5);
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 2; ++column) grid.setCell(column + 1, row + 1, rows[row][column]);
    const auto column = [&](int index) {
        QStringList texts;
        for (int row = 1; row < 5; ++row) texts << grid.cell(index, row);
        // Joined by one space, so an empty cell shows as two spaces in a row, or as one at the
        // beginning or end.
        return texts.join(u' ');
    };

    SortGridByColumn(grid, 2, true);
    EXPECT_EQ(column(2), QStringLiteral("-12.5  300 1/200"));  // an empty amount is 0
    SortGridByColumn(grid, 2, false);
    EXPECT_EQ(column(2), QStringLiteral("1/200 300  -12.5"));
    SortGridByFieldsAsc(grid, QStringLiteral("Word"), QStringLiteral("Amount"));
    // Capitals come before small letters, so B is first and not beside b. The two rows with a are
    // then ordered by amount, -12.5 before 300.
    EXPECT_EQ(column(1), QStringLiteral("B a a b"));
    EXPECT_EQ(column(2), QStringLiteral(" -12.5 300 1/200"));
    // With "?" the order is taken from the columns' SortIndex. Amount is the one that has it, so
    // the result is the same as sorting by it upwards.
    grid.column(2).SortIndex = 1;
    SortGridByFieldsAsc(grid, QStringLiteral("?"));
    EXPECT_EQ(column(2), QStringLiteral("-12.5  300 1/200"));
}

TEST(Captions, DesignersWordsAreRead) {
    // The whole caption counts: the last one begins with the word for a date, and still has a type
    // of its own. The words are written with the Arabic yeh.
    for (const auto& [caption, type] :
         std::vector<std::pair<QString, TVelmoraEditorType>>{{"متني", EtText},
                                                             {"عددي", EtNumber},
                                                             {"ريالي", EtCurency},
                                                             {"تاريخ", EtDate},
                                                             {"تاريخ مرجع", EtMasterDate}})
        EXPECT_EQ(EditorTypeFromCaption(caption), type);
    EXPECT_EQ(EditorModelFromCaption(QStringLiteral("کشويي")), EmComboBox);
    // An unknown word gives EmNone instead of an error.
    EXPECT_EQ(EditorModelFromCaption(QStringLiteral("چیزی")), EmNone);
}
