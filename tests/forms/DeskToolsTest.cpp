// The small tools, by keys; and a printed label under an outside reader.
#include "catalog/DmLocal.h"
#include "dialogs/DialogFrame.h"
#include "dialogs/tools/DeskTools.h"
#include "dialogs/tools/DueDate.h"
#include "pickers/columns/ColumnOptions.h"
#include "reports/PrintCapture.h"
#include "reports/labels/Labels.h"
#include "reports/pages/ReportPages.h"
#include "support/ModalAnswers.h"
#include "support/OpenCompany.h"
#include "support/QtPrinters.h"
#include "support/Widgets.h"
#include "toolkit/table/GridTable.h"

#include <gtest/gtest.h>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QProcess>

namespace {

// The name must belong to a QLineEdit somewhere below the window, as the pointer found is used
// without a check.
QString box(QWidget& window, const char* name) {
    return window.findChild<QLineEdit*>(name)->text();
}

// Column 0 goes to the state of the rows and row 0 to the titles, so the first field is column 1
// and the first data row is row 1. Three rows of data make a row count of 4.
void fill(GridTable& grid, const QStringList& fields, const QList<QStringList>& rows) {
    grid.addColumn();  // the rows' state
    for (const QString& field : fields) {
        TZyColumn& column = grid.addColumn();
        column.FieldName = column.Title = field;
    }
    grid.setRowCount(int(rows.size()) + 1);
    for (int row = 0; row < rows.size(); ++row)
        for (int field = 0; field < fields.size(); ++field) grid.SetByField(fields[field], row + 1, rows[row][field]);
}

// Members are destroyed from the last to the first, so the grid goes before the answers to
// windows, and the company goes last.
struct DeskTools : testing::Test {
    OpenCompany company;
    ModalAnswers windows;
    GridTable grid{TableKind::RecordGrid};
};

// Only rows marked "x" count. The debits of 100 on 01/01 and 100 on 01/11 meet in the middle, on
// 1402/01/06; the row with two zeros weighs nothing, and the 900 marked "y" stays out. The credit
// of 1,500 falls due on 1402/12/29 and two days more make 1403/01/02, because that Esfand has 29
// days. The balance is 1,500 - 200 = 1,300.
TEST_F(DeskTools, TheDueDateWeighsTheMarkedRowsOfEachSide) {
    fill(grid, {"Tarikh", "Tick", "Bedehkar", "Bestankar"},
         {{"1402/01/11", "x", "100", "0"},
          {"1402/01/01", "x", "100", ""},
          {"1401/01/01", "x", "0", "0"},
          {"1400/01/01", "y", "900", "0"},
          {"1402/12/29", "x", "0", "1,500"}});
    // The answer is handed over before the call that opens the window, since the keys have to be
    // typed while that call is still running.
    windows.then("the due date", [](QWidget& window) {
        typeText("x");
        // Each pass leaves the field before with Return and then types. The debit side thus gets
        // no delay and the credit side gets 2 days.
        for (const char* delay : {"", "2"}) typeKey(Qt::Key_Return), typeText(delay);
        typeKey(Qt::Key_Return);
        typeKey(Qt::Key_Return);
        EXPECT_EQ(QStringList({box(window, "EdtDBed"), box(window, "EdtDBes"), box(window, "EdtMMondeh")}),
                  QStringList({"1402/01/06", "1403/01/02", "1,300"}));
        savePicture(&window, "due-date");
        typeKey(Qt::Key_Escape);
    });
    showDueDates(grid, "Tarikh");
}

// Rows 1 and 3 are chosen and the 700 of row 2 is left out. From 03/01 to 05/01 are 62 days, as
// both months have 31, so two equal sums meet after 31 days, on 04/01. Ten days to settle make it
// 04/11.
TEST_F(DeskTools, TheDueDateOfChosenChequesIsThereAtOnceAndFollowsTheDaysToSettle) {
    fill(grid, {"FC14", "Price"}, {{"1405/03/01", "1,000"}, {"1405/12/01", "700"}, {"1405/05/01", "1000"}});
    windows.then("the due date", [](QWidget& window) {
        EXPECT_EQ(QStringList(
                      {box(window, "EdtTik"), box(window, "EdtWhose"), box(window, "EdtDBed"), box(window, "EdtMBed")}),
                  QStringList({"2", "Laura", "1405/04/01", "2,000"}));
        savePicture(&window, "due-date-of-cheques");
        typeText("10");
        typeKey(Qt::Key_Return);
        typeKey(Qt::Key_Return);
        EXPECT_EQ(box(window, "EdtDBed"), "1405/04/11");
        typeKey(Qt::Key_Escape);
    });
    showDueDate(grid, "FC14", "Price", {1, 3}, {"Drawer", "Laura"});
}

// "ab" finds itself before the longer "abc" and "abd". "ca" finds "cab" by its beginning, "bc"
// finds "abc" by its inside, and "a" gets "ab". The meanings 1, 3, 2, 1 joined together are the
// expected text.
TEST_F(DeskTools, TheDictionaryPrefersTheWholeWordAndTakesSignsAsTheyAre) {
    DmLocal().connection().run(
        "Insert Into Words (English,Persian) Values ('cab','3'),('abc','2'),('ab','1'),('abd','4')");
    windows.then("the dictionary", [](QWidget& window) {
        const auto meaning = [&](const char* word) {
            window.findChild<QLineEdit*>()->setText(word);
            typeKey(Qt::Key_Return);
            return window.findChild<QPlainTextEdit*>()->toPlainText();
        };
        EXPECT_EQ(QStringList({meaning("ab"), meaning("ca"), meaning("bc"), meaning("a")}).join(""), "1321");
        typeKey(Qt::Key_Down);
        EXPECT_EQ(window.findChild<QLineEdit*>()->text(), "abc");
        savePicture(&window, "dictionary");
        // A percent sign would match everything in a Like, and an apostrophe would end the text in
        // the statement. Taken as plain signs they match no word.
        EXPECT_EQ(meaning("%'"), "موردي پيدا نشد");
        typeKey(Qt::Key_Escape);
    });
    showDictionary();
}

TEST_F(DeskTools, DatesConvertAndAnImpossibleOneGivesNone) {
    windows.then("the converter", [](QWidget& window) {
        typeText("14030101");
        typeKey(Qt::Key_Return);
        EXPECT_EQ(box(window, "Eng1"), "2024/03/20");
        savePicture(&window, "convert-date");
        // Esfand of 1402 has no 30th day, so the result is a date without its parts and the
        // refusal names the day.
        typeText("14021230");
        typeKey(Qt::Key_Return);
        EXPECT_EQ(box(window, "Eng1"), "//");
        EXPECT_EQ(dynamic_cast<DialogFrame&>(window).refusal(), "تاریخ 1402/12/30 وجود ندارد");
        typeKey(Qt::Key_Escape);
    });
    showDateConverter();
}

// Columns 1 and 2 both have the title "A", so a chooser that went by titles would hide both or the
// wrong one. Home and Space change the first line only, and Ctrl+Return accepts.
TEST_F(DeskTools, TheColumnChooserHidesTheChosenOfTwoWithOneTitle) {
    fill(grid, {"A", "B", "C"}, {});
    grid.column(2).Title = "A";
    grid.column(3).TitleFilter = "NoVisible";
    windows.then("the chooser", [](QWidget& window) {
        typeKey(Qt::Key_Home);
        typeKey(Qt::Key_Space);
        savePicture(&window, "column-chooser");
        typeKey(Qt::Key_Return, Qt::ControlModifier);
    });
    TfrmGridOptionCol().ShowOption(grid, 0);
    EXPECT_EQ(QList({grid.column(1).Visible(), grid.column(2).Visible(), grid.column(3).Visible()}),
              QList({false, true, true}));
}

TEST_F(DeskTools, AReaderReadsThePrintedLabels) {
    const PrintCapture paper;
    const QTemporaryDir folder;
    const auto read = [&](const char* name) {
        // The page is drawn at 203 dots to the inch instead of 96, about 2.1 times as large, so
        // that the bars are as coarse as on the real label.
        const QImage page = paper.last().picture(0, 203.0 / 96);  // the dots of a label printer
        page.save(folder.filePath("label.png"));
        page.save(QStringLiteral(SUITE_BUILD_DIR "/../pictures/%1.png").arg(name));
        QProcess reader;
        reader.start("zbarimg", {"--quiet", "--raw", folder.filePath("label.png")});
        reader.waitForFinished(-1);
        QStringList codes = QString(reader.readAllStandardOutput()).split(u'\n', Qt::SkipEmptyParts);
        // The reader gives one code to a line in the order it comes upon them. Sorting makes the
        // comparison independent of where a label lies on the page.
        codes.sort();
        return codes;
    };
    // The second code is written in Persian digits and has to come out of the bars as 200001.
    printLabelStrip({{"چای سبز ممتاز لاهیجان ۵۰۰ گرمی", "6260100300417", "ویرا"}, {"Salt", "۲۰۰۰۰۱", {}}}, false);
    EXPECT_EQ(read("label-strip"), QStringList({"200001", "6260100300417"}));
    printLabelSheet({"خودکار آبی", "AB-17", "ویرا"}, {.BarCodeCount = 5, .PaperWidth = 100, .MarginLeft = 5}, false);
    EXPECT_EQ(read("label-sheet").first(), "AB-17");
    EXPECT_EQ(paper.last().pageCount(), 3);
    printLabelStrip({{"گوشی A54 با 128 گیگ حافظه و رنگ مشکی براق", "3", "ویرا"}}, false);
    const Page label = paper.last().pages->page(0);
    // A long name of mixed scripts may take more lines, but no mark may reach below the lower edge
    // of the label.
    for (const Mark& mark : label.marks) EXPECT_LE(label.onPaper(mark.place).bottom(), label.size.height());
}

}  // namespace
