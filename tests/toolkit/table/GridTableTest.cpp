/*
 * Covers the table model behind the grids: columns and their lookup, rows and their state,
 * footers, sorting, group captions and line breaks, as well as the in-memory copy, the
 * single-record list and the text form of column properties. Row 0 is the heading and column 0 of
 * a GridTable holds the row state, so data starts at row 1 and column 1. Footer results aren't
 * read straight after a change: a test alters cells, calls a calculation and then reads
 * FooterResult. The small helpers above the tests build the columns and move whole columns of
 * values in and out.
 */
#include "toolkit/table/GridTable.h"

#include "session/NumberFormat.h"
#include "support/QtPrinters.h"
#include "toolkit/look/Theme.h"
#include "toolkit/table/ColumnProperties.h"
#include "toolkit/table/RamTable.h"
#include "toolkit/table/ZyColumnList.h"

#include <gtest/gtest.h>

namespace {

// Row state, then the named columns.
void addColumns(GridTable& table, const QStringList& names, TVelmoraEditorType type = EtText) {
    // This unnamed column takes index 0, which makes column(1) the first name in the list.
    table.addColumn();
    for (const QString& name : names) {
        TZyColumn& column = table.addColumn();
        column.FieldName = column.DisplayName = name;
        column.ColumnType = type;
    }
}

QStringList valuesOf(const GridTable& table, const char* name) {
    QStringList values;
    // Row 0 is skipped, so the list's entry 0 is row 1.
    for (int row = 1; row < table.rowCount(); ++row) values << table.GetByField(QString(name), row);
    return values;
}

void setValues(GridTable& table, const char* name, const QStringList& values) {
    // The row count is set for the whole table, so filling a second column with a list of another
    // length would cut off or add rows in the first.
    table.setRowCount(int(values.size()) + 1);
    for (int row = 1; row < table.rowCount(); ++row) table.SetByField(QString(name), row, values[row - 1]);
}

TEST(GridTable, DefaultsGoWhereTheyAreAskedFor) {
    GridTable table(TableKind::RecordGrid);
    addColumns(table, {"Shown", "Hidden"});
    table.ColumnByField(u"Hidden")->setVisible(false);
    for (const char* name : {"Shown", "Hidden"}) {
        table.ColumnByField(QString(name))->Default = "d";
        setValues(table, name, {"1", "2", "3"});
    }
    // Clear1 empties row 1 but gives row 2 its defaults, in hidden columns too. SetDefualt(3)
    // fills only the shown column, so the hidden one keeps its 3, and row 4 doesn't exist and is
    // left alone.
    table.Clear1(1);
    table.Clear1(2);
    table.SetDefualt(3);
    table.SetDefualt(4);
    EXPECT_EQ(valuesOf(table, "Shown"), QStringList({"", "d", "d"}));
    EXPECT_EQ(valuesOf(table, "Hidden"), QStringList({"", "d", "3"}));
}

TEST(GridTable, LongTextsBreakOnceAndBetweenWords) {
    GridTable table(TableKind::RecordGrid);
    addColumns(table, {"Note"});
    table.setRowCount(4);
    table.DefaultBreak = 8;
    // Outer spaces go first. Within the first 8 characters the last space is after "green", and it
    // is replaced by the break. "tea leaves" is longer than 8 too but isn't broken again. A text
    // without spaces is cut after 8 characters, and one of exactly 8 stays whole.
    table.BreakStr(" green tea leaves ", 1, 1);
    table.BreakStr("0123456789", u"Note", 2);
    table.BreakStr("tea cups", u"Note", 3);
    EXPECT_EQ(valuesOf(table, "Note"), QStringList({"green\rtea leaves", "01234567\r89", "tea cups"}));
}

TEST(GridTable, ColumnsAreFoundByNameAndPlace) {
    GridTable table(TableKind::RecordGrid);
    addColumns(table, {"Code", "Hidden", "Header", "Price"});
    table.ColumnByField(u"hidden")->setVisible(false);
    table.ColumnByField(u"HEADER")->setRowTops(1);
    EXPECT_EQ(table.VisibleColumn(), 3);
    // Code is the first place on screen. The hidden column and the one with row tops take none, so
    // the second place is Price, at index 4. A place that doesn't exist gives 0.
    EXPECT_EQ(table.RealToColumn(2), 4);
    EXPECT_EQ(table.RealToColumn(7), 0);
    EXPECT_EQ(table.ColumnByField(u"Header")->RealCol(), 0);
    EXPECT_EQ(table.ColumnByName(u"Nothing"), nullptr);
    // The name is a plain field, so the table isn't told of the change; a lookup must not trust an
    // index it built earlier.
    table.column(4).FieldName = "Cost";  // the form builder renames columns as it goes
    EXPECT_EQ(table.fieldIndex(u"Price"), -1);
    EXPECT_EQ(table.fieldIndex(u"cost"), 4);
    table.moveColumn(4, 1);
    EXPECT_EQ(table.fieldIndex(u"Cost"), 1);
}

TEST(GridTable, ColumnValueIsThatOfTheCurrentRow) {
    GridTable table(TableKind::RecordGrid);
    addColumns(table, {"Code", "Date"});
    setValues(table, "Code", {"a", "b"});
    table.setCurrentRow(2);
    EXPECT_EQ(table.column(1).Value(), "b");
    table.column(1).setValue(" c ");
    EXPECT_EQ(table.GetByField(u"Code", 2), "c");
    // With row tops set, the column has one value for all rows: setValue stores it in Default, and
    // ValueRow returns it whatever the row.
    table.column(2).setRowTops(2);
    table.column(2).setValue("1402/01/05");
    EXPECT_EQ(table.column(2).Default, "1402/01/05");
    EXPECT_EQ(table.column(2).ValueRow(1), "1402/01/05");
}

TEST(GridTable, RowsMoveWithTheirValues) {
    GridTable table(TableKind::RecordGrid);
    addColumns(table, {"Code"});
    table.column(1).Default = "new";
    setValues(table, "Code", {"a", "b", "c"});
    table.setRowColor(1, 0xFF);
    // The new row goes in at place 2 and pushes "b" down. It takes the column defaults and becomes
    // the current row.
    table.AppRow(2);
    EXPECT_EQ(valuesOf(table, "Code"), (QStringList{"a", "new", "b", "c"}));
    EXPECT_EQ(table.rowState(2).Color, 0xFF);  // like the row above
    EXPECT_EQ(table.currentRow(), 2);
    // The two rows change places instead of shifting those between: a, new, b, c becomes b, new,
    // a, c. Only values move; row 1 keeps its colour although "b" came from a row without one.
    table.MoveRow(1, 3);
    EXPECT_EQ(valuesOf(table, "Code"), (QStringList{"b", "new", "a", "c"}));
    EXPECT_EQ(table.rowState(1).Color, 0xFF);
    table.DelRow(1);
    table.AppendRow();
    EXPECT_EQ(valuesOf(table, "Code"), (QStringList{"new", "a", "c", "new"}));
    EXPECT_EQ(table.currentRow(), 4);
    table.setRowCount(2);
    table.SetByField(u"Code", 1, "x");
    // The last remaining row isn't removed but reset: DelRow puts the defaults back, while DelRow1
    // leaves it empty.
    table.DelRow(1);
    EXPECT_EQ(valuesOf(table, "Code"), QStringList{"new"});
    table.DelRow1(1);
    EXPECT_EQ(valuesOf(table, "Code"), QStringList{""});
}

TEST(RowState, IsATextOfThirteenCharacters) {
    GridTable table(TableKind::RecordGrid);
    addColumns(table, {"Code"});
    // Four flags, a dollar sign and eight hex digits make up the text. Below, the first flag
    // follows CanEdit and the third follows hidden. The default colour is 00FFFFFF.
    EXPECT_EQ(table.cell(0, 1), "1000$00FFFFFF");
    table.setRowCanEdit(1, false);
    table.setRowColor(1, 0x0000FF);
    // Colour 0 is taken as no colour given, so the earlier one stays.
    table.setRowColor(1, 0);
    table.setRowHidden(1, true);
    EXPECT_EQ(table.cell(0, 1), "0010$000000FF");
    EXPECT_EQ(RowState::fromText(u"0010$000000FF"), table.rowState(1));
    // A text that is too short gives the default state instead of a partly read one.
    EXPECT_EQ(RowState::fromText(u"01"), RowState());
}

TEST(GridTable, RequiredColumnsDecideWhetherARowIsComplete) {
    GridTable table(TableKind::RecordGrid);
    addColumns(table, {"Name", "Price", "Note"});
    // IsNull set to false makes a column required. Note stays optional, which is why the row can
    // be saved without it.
    table.column(1).IsNull = table.column(2).IsNull = false;
    table.column(2).ColumnType = EtCurency;
    EXPECT_TRUE(table.IsEmptyRow(1));
    table.SetByField(u"Name", 1, "box");
    EXPECT_FALSE(table.IsEmptyRow(1));
    EXPECT_FALSE(table.CanSaveRow(1));
    // For an amount, zero counts as not filled in; only 10 completes the row.
    table.SetByField(u"Price", 1, "0");
    EXPECT_FALSE(table.CanSaveRow(1));
    table.SetByField(u"Price", 1, "10");
    EXPECT_TRUE(table.CanSaveRow(1));
}

// One table column with its footer. The lists hold one entry per row, and a non-empty notSum adds
// a second column with marks that decide which rows are summed.
struct FooterCase {
    const char* name;
    TSummaryKind kind;
    TVelmoraEditorType type;
    QStringList values;
    const char* result;
    QStringList notSum = {};
};

class Footer : public testing::TestWithParam<FooterCase> {};

TEST_P(Footer, OfAColumn) {
    const FooterCase& given = GetParam();
    // The number format is global, so it is set before the footer is calculated and reset at the
    // end. An ASSERT in between would return early and skip that reset.
    numberFormat() = {u',', u'.', 2, 0, 0};
    GridTable table(TableKind::RecordGrid);
    addColumns(table, {"Value"}, given.type);
    if (!given.notSum.isEmpty()) {
        table.addColumn().FieldName = "NotSum";
        setValues(table, "NotSum", given.notSum);
    }
    setValues(table, "Value", given.values);
    table.column(1).FooterKind = given.kind;
    table.CalCulateFooter();
    EXPECT_EQ(table.column(1).FooterResult, given.result);
    numberFormat() = {};
}

// In a decimal column "1,000" isn't read as a number, so 1500 + 2500.5 gives 4,000.5; an amount
// column does read separators. 0.1 + 0.2 - 0.3 must be exactly 0, which binary fractions would
// miss. Times add up past a day: 100:30 + 2:45 = 103:15. A mark "x" takes 2 out of fkSum, leaving
// 5, while fkNotSum leaves out the row marked "1", leaving 3. The average skips empty cells: 3001
// / 2 = 1500.5, shown as 1,501. A maximum starts from 0.
const FooterCase footerCases[] = {
    {"Sum", fkSum, EtDecimal, {"1500", "2500.5", "", "1,000"}, "4,000.5"},
    {"SumOfNumbers", fkSum, EtNumber, {"1500", "2500.5"}, "4000.5"},
    {"SumOfAmounts", fkSum, EtCurency, {"1,500", "2,500", "x"}, "4,000"},
    {"SumIsExact", fkSum, EtDecimal, {"0.1", "0.2", "-0.3"}, "0"},
    {"SumOfTimes", fkSum, EtTime, {"01:30", "02:45", ""}, "4:15"},
    {"SumOfLongTimes", fkSum, EtTime, {"100:30", "02:45", ""}, "103:15"},
    {"SumWithoutMarkedRows", fkSum, EtCurency, {"1", "2", "4"}, "5", {"", "x", ""}},
    {"NotSumLeavesOutOnes", fkNotSum, EtCurency, {"1", "2", "4"}, "3", {"", "x", "1"}},
    {"Average", fkAverage, EtNumber, {"1000", "2001", ""}, "1,501"},
    {"AverageOfNothing", fkAverage, EtNumber, {""}, ""},
    {"Count", fkCount, EtText, {"a", "", "b"}, "2"},
    {"Maximum", fkMaximum, EtNumber, {"9", "10", "2"}, "10"},
    {"MaximumIsNeverNegative", fkMaximum, EtNumber, {"-5", "-2"}, "0"},
    {"Minimum", fkMinimum, EtNumber, {"9", "10", "2"}, "2"},
    {"First", fkFirst, EtCurency, {"12,500.126", "3"}, "12,500.13"},
    {"End", fkEnd, EtText, {"a", "last"}, "last"},
};
// The case's name becomes part of the test's name, so it must be unique and made of letters and
// digits.
INSTANTIATE_TEST_SUITE_P(Kinds, Footer, testing::ValuesIn(footerCases),
                         [](const auto& given) { return given.param.name; });

TEST(Footers, FollowEveryChange) {
    GridTable table(TableKind::RecordGrid);
    addColumns(table, {"Name", "Sum", "Max"}, EtNumber);
    table.column(1).ColumnType = EtText;
    table.column(2).FooterKind = fkSum;
    table.column(3).FooterKind = fkMaximum;
    setValues(table, "Sum", {"1", "2", "4"});
    setValues(table, "Max", {"1", "2", "4"});
    const auto footers = [&] {
        table.CalCulateFooter();
        return table.column(2).FooterResult + ' ' + table.column(3).FooterResult;
    };
    EXPECT_EQ(footers(), "7 4");
    table.SetByField(u"Sum", 2, "20");
    // Emptying the cell that held the maximum forces a new search: 4 is gone and 2 is the highest
    // left. The sum moves from 7 to 25, as 2 became 20.
    table.SetByField(u"Max", 3, "");
    EXPECT_EQ(footers(), "25 2");
    table.AppendRow();
    table.SetByField(u"Sum", 4, "100");
    table.SetByField(u"Max", 4, "8");
    EXPECT_EQ(footers(), "125 8");
    // The deleted row held 1 in both columns, so the sum drops to 124 and the maximum stays 8.
    table.DelRow(1);
    EXPECT_EQ(footers(), "124 8");
    table.SetByField(u"Name", 1, "complete");
    table.column(1).IsNull = false;  // incomplete rows don't count
    // Only row 1 has a name, so the sum is its 20 alone. The maximum still counts the others,
    // hence 8 until they are cut off.
    EXPECT_EQ(footers(), "20 8");
    table.setRowCount(2);
    EXPECT_EQ(footers(), "20 2");
}

// Its first total is made another way than those after a change.
TEST(Footers, OfALongListFollowEveryChange) {
    constexpr int rows = 6'000;
    GridTable table(TableKind::RecordGrid);
    addColumns(table, {"Sum"}, EtNumber);
    table.column(1).FooterKind = fkSum;
    const auto footer = [&] {
        table.CalCulateFooter();
        return table.column(1).FooterResult;
    };
    // This zero is calculated before any row is loaded and must not survive the loading.
    EXPECT_EQ(footer(), "0");  // a list that was empty before it was loaded
    setValues(table, "Sum", QStringList(rows, "1"));
    EXPECT_EQ(footer(), "6000");
    // Asking twice without a change must not add anything a second time.
    EXPECT_EQ(footer(), "6000");
    table.SetByField(u"Sum", 3, "5");
    EXPECT_EQ(footer(), "6004");
    table.SetByField(u"Sum", 3, "2");
    // The sum goes from 6004 to 6001 as 5 becomes 2, and hiding a row that holds 1 takes it to
    // 6000.
    table.setRowHidden(7, true);
    EXPECT_EQ(footer(), "6000");
    table.AppendRow();
    table.SetByField(u"Sum", rows + 1, "100");
    EXPECT_EQ(footer(), "6100");
    table.DelRow(1);
    EXPECT_EQ(footer(), "6099");
    table.AppendRow();
    // The deletion moved every row up, so the appended row is again number 6001.
    table.SetByField(u"Sum", rows + 1, "1");
    EXPECT_EQ(footer(), "6100");
}

// While a row is typed, each step brings the total of one column up to date: a row counts once its last field is there.
TEST(Footers, FollowARowThatIsBeingTyped) {
    GridTable table(TableKind::RecordGrid);
    addColumns(table, {"Count", "Price"}, EtNumber);
    table.column(1).FooterKind = fkSum;
    table.column(2).IsNull = false;
    table.setRowCount(3);
    table.SetByField(u"Count", 1, "36");
    // Price is required and still empty, so the 36 isn't counted yet.
    table.CalculateFooter(table.column(1));
    EXPECT_EQ(table.column(1).FooterResult, "0");
    table.SetByField(u"Price", 1, "500");
    // Only Price has changed, yet the total of Count must change too, because the row is now
    // complete.
    table.CalCulateFooter();
    EXPECT_EQ(table.column(1).FooterResult, "36");
}

TEST(GridTable, SortsNumbersAsNumbersAndKeepsColoursInPlace) {
    GridTable table(TableKind::RecordGrid);
    addColumns(table, {"Number", "Text"}, EtDecimal);
    table.column(2).ColumnType = EtText;
    setValues(table, "Number", {"10", "9.5", "", "x", "9"});
    setValues(table, "Text", {"ten", "nine and a half", "empty", "letter", "nine"});
    table.setRowColor(1, 0xFF);
    // SortIndex 1 sorts upwards and 2 downwards. As numbers 9.5 comes before 10, which a
    // comparison of texts would turn round. Empty cells and texts that are no number stay on top
    // in both directions.
    table.column(1).SortIndex = 1;
    table.Sort(1);
    EXPECT_EQ(valuesOf(table, "Text"), (QStringList{"empty", "letter", "nine", "nine and a half", "ten"}));
    // The colour belongs to the place, not to the values: "ten" has moved to the end, but row 1 is
    // still coloured.
    EXPECT_EQ(table.rowState(1).Color, 0xFF);
    table.column(1).SortIndex = 2;
    table.Sort(1);
    EXPECT_EQ(valuesOf(table, "Number"), (QStringList{"", "x", "10", "9.5", "9"}));
    table.column(2).SortIndex = 1;
    table.Sort(2);
    EXPECT_EQ(valuesOf(table, "Text").first(), "empty");
}

TEST(GridTable, NeighboursOfOneGroupShareACaption) {
    GridTable table(TableKind::RecordGrid);
    addColumns(table, {"a", "b", "c"});
    table.column(1).Width = 70;
    table.column(2).Width = 80;
    table.column(1).GroupName = table.column(2).GroupName = "A";
    // A group name on the columns isn't enough; until a group of that name exists there are no
    // captions.
    EXPECT_TRUE(table.groupSpans(1).empty());
    table.Groups.push_back({});
    table.Groups.back().Name = "a";
    table.Groups.back().Title = "Stock.";
    const auto spans = table.groupSpans(1);
    ASSERT_EQ(spans.size(), 2u);
    // The caption covers both columns and one more: 70 + 80 + 1 = 151. The names "A" and "a"
    // match, and the full stop of the title is dropped. Column c gets a span without a group.
    EXPECT_EQ(spans[0].width, 151);
    EXPECT_EQ(spans[0].lastCol - spans[0].firstCol, 1);
    EXPECT_EQ(spans[0].title, "Stock");
    EXPECT_EQ(spans[1].group, nullptr);
}

TEST(GridTable, TwoLineModeWrapsWhatIsShownOnly) {
    GridTable table(TableKind::RecordGrid);
    addColumns(table, {"Text"});
    table.column(1).Width = 8 + 2 * Measure::cellMargin;
    table.AdvOptions |= ShowTwoLine;
    // Every character measures 1, so exactly 8 fit between the margins and the result doesn't
    // depend on a font. "one two " fills them, and its space stays in front of the break.
    table.measureText = [](const TZyColumn&, QStringView text) { return int(text.size()); };
    table.setCell(1, 1, "one two three");
    EXPECT_EQ(table.twoLines(1, table.cell(1, 1)), "one two \rthree");
    // The break is made for display only; the stored text must stay as it was entered.
    EXPECT_EQ(table.cell(1, 1), "one two three");
}

TEST(TRamTable, CopiesAGridAndFindsByFieldName) {
    GridTable grid(TableKind::RecordGrid);
    addColumns(grid, {"Code", "Price"});
    grid.column(2).DisplayName = "Amount";
    grid.column(2).Default = "0";
    setValues(grid, "Code", {"a", "b", "c"});
    TRamTable table(grid.columnCount(), grid.rowCount());
    table.Assign(grid);
    EXPECT_EQ(table.GetByName(u"code", 2), "b");
    // GetByName goes by the field name, so the display name finds no value, while ColumnByName
    // does find the column by it.
    EXPECT_EQ(table.GetByName(u"Amount", 2), "");
    EXPECT_NE(table.ColumnByName(u"amount"), nullptr);
    // The second argument supplies the defaults: Price has "0" there, and Code has none.
    table.AppRow(2, grid);
    EXPECT_EQ(valuesOf(table, "Code"), (QStringList{"a", "", "b", "c"}));
    EXPECT_EQ(table.GetByName(u"Price", 2), "0");
    table.setColor(2, 0xFF);
    EXPECT_EQ(table.Color(2), 0xFF);
    EXPECT_EQ(table.cell(0, 2), "");  // the row state is no cell here
    table.DelRow(1);
    EXPECT_EQ(table.rowCount(), 4);
    table.copyTo(grid);
    EXPECT_EQ(valuesOf(grid, "Code"), (QStringList{"", "b", "c"}));
    // Deleting row 1 moved the coloured row up from 2 to 1, and copyTo carries the colour into the
    // grid's row state.
    EXPECT_EQ(grid.rowState(1).Color, 0xFF);
    table.setRowCount(2);
    // As in the grid, the last row under the heading is never taken away.
    table.DelRow(1);
    EXPECT_EQ(table.rowCount(), 2);
}

TEST(TZyColumnList, KeepsOneRecord) {
    TZyColumnList list;
    list.AddItem("Code", "Code", "7", EtNumber);
    list.AddItem("Sum", "Total", "9", EtNumber).FieldKind = fkCalculated;
    EXPECT_EQ(list.ItemByField(u"Code"), "7");
    // Field names are compared with their case here, whereas the list made by ToDualList ignores
    // it. Calculated items are included only when asked for.
    EXPECT_EQ(list.ItemByField(u"code"), "");
    EXPECT_EQ(list.ToDualList(false).Count(), 1);
    EXPECT_EQ(list.ToDualList(true).ByName(u"total"), "9");
    list.ClearValues();
    EXPECT_EQ(list.ItemByField(u"Code"), "");
}

TEST(TZyColumn, PropertiesAreReadAndWrittenAsText) {
    TZyColumn source, target;
    source.TextToEditorType(u"EtCurency");
    source.TextToEditorModel(u"EmTrackber");
    source.Title = "Price";
    source.GroupName = "A";
    source.Font.size = 12;
    source.OnExit.Param1 = "sum";
    source.PickList = {"a", "b"};
    // Each property is written to the target as text and read back. A new property is covered as
    // soon as it is in the list, and its two directions must agree.
    for (const ColumnProperty& property : columnProperties()) {
        property.setText(target, property.text(source));
        EXPECT_EQ(property.text(target), property.text(source)) << property.name.toStdString();
    }
    // The word "EmTrackber" stands for EmPtogress, and the round trip has to keep that.
    EXPECT_EQ(target.ColumnModel, EmPtogress);
    EXPECT_EQ(target.OnExit, source.OnExit);
    EXPECT_EQ(defaultText(*columnProperty(u"title")), "MaColumn");

    TZyColumn copy;
    copy.Assign(source);
    EXPECT_EQ(copy.Title, "Price");
    EXPECT_EQ(copy.Font, source.Font);
    // Copying a column with its own font switches ParentFont off, since the parent's font would
    // otherwise be meant. The group name isn't copied.
    EXPECT_FALSE(copy.ParentFont);
    EXPECT_EQ(copy.GroupName, "");
}

TEST(TZyColumn, WordsOfDefinitions) {
    TZyColumn column;
    // Case matters in these words: "etnumber" isn't taken for a number type, and the column ends
    // up as text. The model and Mahiat words tried first below likewise end in their "none"
    // values.
    column.TextToEditorType(u"etnumber");
    EXPECT_EQ(column.ColumnType, EtText);
    column.TextToEditorModel(u"EmDatePic");
    EXPECT_EQ(column.ColumnModel, EmNone);
    column.TextToMahiat(u"maDualList");
    EXPECT_EQ(column.Mahiat, maNone);
    column.TextToMahiat(u"maTChap");
    EXPECT_EQ(column.Mahiat, maTChap);
    // This word has no kind of its own here and is read as an internally calculated field.
    column.TextToFieldKind(u"fkAutoNumber");
    EXPECT_EQ(column.FieldKind, fkInternalCalc);
    column.TextToFooterKind(u"fkNotSum");
    EXPECT_EQ(column.FooterKind, fkNotSum);
}

}  // namespace
