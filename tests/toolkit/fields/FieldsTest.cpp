// The small controls: date edit, calendar, combos with codes, gradient panel, transposed grid.
#include "support/Widgets.h"
#include "toolkit/SampleGrids.h"
#include "toolkit/fields/DateEdit.h"
#include "toolkit/fields/FarsiCalendar.h"
#include "toolkit/fields/ZyComboBoxes.h"
#include "toolkit/fields/ZyPanel.h"
#include "toolkit/grids/ZyRStringGrid.h"
#include "toolkit/look/LookStyle.h"
#include "toolkit/look/StoredColors.h"
#include "toolkit/look/Theme.h"

#include <gtest/gtest.h>

#include <QApplication>
#include <QLabel>

namespace {

class Fields : public testing::Test {
protected:
    void SetUp() override { installLook(); }
};

// A digit replaces the one at the caret, and an impossible result is mended. If the digit can't
// lead the number, it becomes its last: 5 on the month 03 would give 53, so it is 05. If it can,
// the number is cut to the highest allowed: 1 on the month 33 would give 13, so it is 12, and 3 on
// the day 35 gives 30, as the eighth month has no 31st.
TEST_F(Fields, DateEditCorrectsWhatIsTyped) {
    const struct {
        const char* text;
        int caret;
        char digit;
        const char* expected;
    } cases[] = {{"1402/03/10", 5, '5', "1402/05/10"}, {"1402/33/10", 5, '1', "1402/12/10"},
                 {"1402/08/35", 8, '3', "1402/08/30"}, {"1402/08/35", 8, '4', "1402/08/04"},
                 {"1402/10/10", 6, '5', "1402/05/10"}, {"1402/01/30", 9, '9', "1402/01/09"},
                 {"1402/01/10", 9, '0', "1402/01/10"}, {"1402/03/10", 2, '1', "1412/03/10"}};
    for (const auto& each : cases)
        EXPECT_EQ(typeIntoDate({each.text, each.caret}, QLatin1Char(each.digit)).text, each.expected)
            << each.text << " " << each.digit;
    // A step stays within its own part of the date: after day 30 comes 01 of the same month. A
    // step of the month cuts a day that the new month lacks, 31 to 30, and the year 1300 goes no
    // lower.
    EXPECT_EQ(stepDate("1402/08/30", 8, true), "1402/08/01");
    EXPECT_EQ(stepDate("1402/06/31", 5, true), "1402/07/30");
    EXPECT_EQ(stepDate("1402/01/01", 9, false), "1402/01/31");
    EXPECT_EQ(stepDate("1300/01/01", 0, false), "1300/01/01");
}

TEST_F(Fields, DateEditTypesAWholeDate) {
    RURDateEdit edit;
    EXPECT_EQ(edit.text(), dateText(shamsiDay(QDate::currentDate())));
    activate(&edit);
    edit.setText("1400/01/01");
    typeKey(Qt::Key_Home);
    // The slashes are stepped over, so seven digits reach the first digit of the day; Backspace
    // takes that one back and 25 goes in its place.
    typeText("1403121");
    typeKey(Qt::Key_Backspace);
    typeText("25");
    EXPECT_EQ(edit.text(), "1403/12/25");
    typeText("x");
    typeKey(Qt::Key_Delete);
    EXPECT_EQ(edit.text(), "1403/12/25");
    // What isn't typed comes from the date before, so the order of these pairs matters: "2/5"
    // takes its year from 1405/01/06, and "12" also takes the month from 1405/02/05.
    for (const auto& [typed, date] : {std::pair{"14040620", "1404/06/20"},
                                      {"1405/1/6", "1405/01/06"},
                                      {"2/5", "1405/02/05"},
                                      {"12", "1405/02/12"}}) {
        typeKey(Qt::Key_Home);
        edit.selectAll();  // as the date stands when its window opens
        // A digit typed over the selection and taken back must leave no trace in the date that
        // follows.
        typeText("3");
        typeKey(Qt::Key_Backspace);
        typeText(typed);
        EXPECT_EQ(edit.text(), date);
    }
}

TEST_F(Fields, CalendarWalksThroughMonths) {
    TfrmFarsiCalendar calendar;
    // The first day of the year 1403 was a Wednesday, the fifth day of a week that begins on
    // Saturday. That year is a leap year, hence the 30th of its last month a year later.
    EXPECT_EQ(calendar.FarsiToday(QDate(2024, 3, 20)), "1403/1/1");
    EXPECT_EQ(calendar.DayOfWeek(), 5);
    EXPECT_EQ(calendar.FarsiToday(QDate(2025, 3, 20)), "1403/12/30");
    activate(&calendar);  // shows today again
    calendar.setYear(1403);
    calendar.setMonth(12);
    calendar.setDay(30);
    typeKey(Qt::Key_Left);  // it is read from the right
    EXPECT_EQ(calendar.FarsiDate(), "1404/01/01");
    typeKey(Qt::Key_Right);
    EXPECT_EQ(calendar.FarsiDate(), "1403/12/30");
    // 1404 isn't a leap year, so the day is cut from 30 to 29.
    calendar.setYear(1404);
    EXPECT_EQ(calendar.FarsiDate(), "1404/12/29");
    calendar.setMonth(13);
    EXPECT_EQ(calendar.Month(), 12);
    const auto* days = calendar.findChild<MonthDays*>();
    calendar.setMonth(1);  // begins on a Friday
    // Friday ends the week in the leftmost column, so the 2nd, a Saturday, stands at the far
    // right.
    EXPECT_GT(days->cellOf(2).left(), days->cellOf(1).left());
    savePicture(&calendar, "calendar");
    calendar.setMonth(12);
    // Enter closes the window, and the chosen date can still be read from it.
    typeKey(Qt::Key_Return);
    EXPECT_FALSE(calendar.isVisible());
    EXPECT_EQ(calendar.FarsiDate(), "1404/12/29");
}

TEST_F(Fields, CombosAnswerCodes) {
    TZyDualComboBox combo;
    EXPECT_EQ(combo.Code(), "0");
    combo.AddItems("ریال", "R1");
    combo.AddItems("دلار", "D2");
    // Codes are found whatever their case; an unknown one leaves the choice as it was.
    combo.setCode("d2");
    EXPECT_EQ(combo.currentText(), "دلار");
    combo.setCode("none");
    EXPECT_EQ(combo.Code(), "D2");

    TZyRadioComboBox radio;
    radio.AddItems("نقد", "1");
    radio.AddItems("چک", "2");
    activate(&radio);
    typeKey(Qt::Key_Down);
    // The arrow moves through the list without choosing; Space chooses.
    EXPECT_FALSE(radio.Selected(1));
    typeKey(Qt::Key_Space);
    EXPECT_TRUE(radio.Selected(1));
}

TEST_F(Fields, PanelPaintsItsBands) {
    QWidget parent;
    parent.resize(300, 200);
    TZyPanel panel(&parent);
    PanelSettings settings;
    settings.GradientShow = settings.CenterShow = true;
    settings.OneColor = GetFormStyleColors(2)[0];
    settings.TwoColor = GetFormStyleColors(2)[1];
    settings.Style = GsBottomToTop;
    panel.setSettings(settings);
    // Centred in a parent 300 wide, (300 - 401) / 2 gives -50, rounded towards zero. The odd width
    // is there to hold that rounding in place.
    panel.resize(401, 100);
    const QImage picture = savePicture(&panel, "panel");
    EXPECT_EQ(panel.pos(), QPoint(-50, 50));
    EXPECT_EQ(picture.pixelColor(5, 0), formStyleLook(2).stripTop);
    EXPECT_EQ(picture.pixelColor(5, 99), formStyleLook(2).stripBottom);
    settings.Step = 1;  // one band of the start colour, the rest in the end colour
    panel.setSettings(settings);
    const QImage halves = panel.grab().toImage();
    // The panel is 100 high, so rows 40 and 60 lie on either side of the middle, where the colour
    // changes.
    EXPECT_EQ(halves.pixelColor(5, 40), formStyleLook(2).stripTop);
    EXPECT_EQ(halves.pixelColor(5, 60), formStyleLook(2).stripBottom);
}

TEST_F(Fields, TransposedGridEditsOneRecord) {
    TZyRStringGrid grid;
    GridTable& table = grid.table();
    const char* fields[][2] = {{"Header", "مشخصات"}, {"Code", "کد"},     {"Name", "نام طرف حساب"},
                               {"Date", "تاریخ"},    {"Active", "فعال"}, {"Credit", "سقف اعتبار"}};
    const TVelmoraEditorType types[] = {EtText, EtText, EtText, EtDate, EtBoolean, EtCurency};
    // In this grid a column of the table is shown as a line and the record takes the place of a
    // row; the first column holds the headings.
    for (int index = 0; index < 6; ++index) {
        TZyColumn& column = table.addColumn();
        column.FieldName = fields[index][0];
        column.Title = fields[index][1];
        column.ColumnType = types[index];
        column.Alignment = taRightJustify;
    }
    table.column(4).ColumnModel = EmCheckbox;
    table.column(1).IsNull = false;
    table.AdvOptions |= EnterNext | ShowImportant;
    table.FirstShow = true;
    grid.setLayoutDirection(Qt::RightToLeft);
    grid.resize(420, 200);
    activate(&grid);
    // Enter leads from Code to Name, two steps down pass over the date to Active, Space ticks it,
    // and one more step reaches Credit. A change in the order of the fields would send the keys to
    // the wrong cells.
    typeText("103");
    typeKey(Qt::Key_Return);
    typeText("فروشگاه سپهر");
    typeKey(Qt::Key_Down);
    typeKey(Qt::Key_Down);
    typeKey(Qt::Key_Space);
    typeKey(Qt::Key_Down);
    typeText("5000");
    savePicture(&grid, "record");
    // Leaves Credit before the values are read, so that its editing is over and 5000 has got its
    // separator.
    typeKey(Qt::Key_Up);
    EXPECT_EQ(table.GetByField(u"Code", 1), "103");
    EXPECT_EQ(table.GetByField(u"Name", 1), "فروشگاه سپهر");
    EXPECT_EQ(table.GetByField(u"Active", 1), "-");
    EXPECT_EQ(table.GetByField(u"Credit", 1), "5/000");
}

}  // namespace
