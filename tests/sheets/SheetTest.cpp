// Grids as spreadsheet files and back.
#include "catalog/FormInfo.h"
#include "session/Markers.h"
#include "session/Session.h"
#include "sheets/GridExport.h"
#include "sheets/GridImport.h"
#include "sheets/PlainSheet.h"
#include "sheets/SheetCells.h"
#include "sheets/SheetReader.h"
#include "sheets/StoredResults.h"
#include "sheets/TableText.h"
#include "sheets/Workbook.h"
#include "sheets/ZipArchive.h"
#include "sqlserver/Error.h"
#include "support/FakeServices.h"
#include "support/FullDisk.h"
#include "support/QtPrinters.h"
#include "support/Widgets.h"
#include "support/Workbooks.h"
#include "toolkit/look/Theme.h"
#include "toolkit/table/ListProposal.h"
#include "toolkit/values/Texts.h"

#include <QDir>
#include <QScopedValueRollback>
#include <QTemporaryDir>

#include <gtest/gtest.h>
#include <sys/syscall.h>
#include <unistd.h>
#include <cerrno>

static int answerOfSync = 0;  // error that the disk gives this program; 0: it does as it is told

// Takes the place of the C library's fsync in this test program, so that a test can make the disk
// refuse. The real work goes straight to the kernel, because a call to fsync from here would come
// back to this function.
extern "C" int fsync(int file) {
    if (answerOfSync == 0) return int(syscall(SYS_fsync, file));
    errno = answerOfSync;
    return -1;
}

namespace {

// A column as the tests describe it; one without a type is plain text.
struct ColumnOf {
    QString field, title;
    TVelmoraEditorType type = EtText;
};

// Tests address these columns by position: 0 is the row number and has no field, 2 is Code, 3
// Name, 4 Amount and 5 SDate.
const QList<ColumnOf> invoice = {{"", "#"},
                                 {"Selected", "انتخاب", EtBoolean},
                                 {"Code", "کد"},
                                 {"Name", "شرح کالا"},
                                 {"Amount", "مبلغ", EtCurency},
                                 {"SDate", "تاریخ", EtDate}};

class Sheets : public testing::Test {
protected:
    Sheets() {
        resetProgramState();
        setDataRoot(folder.path());
        define(grid, invoice);
        rows(grid, {{"", "", "0012", "چای «ایرانی»\nدرجه ۱", "1/250/000.5", "1405/01/31"},
                    {"", "-", "13", "Sugar & <salt>", "-300", ""}});
    }

    // As the user takes it; what the books and the columns don't take is in `warnings`.
    bool fill(GridTable& table, const QList<QStringList>& sheet, const QList<int>& columns = {}) {
        // Positions become field names in the order of the sheet's columns. Without positions the
        // order stays empty, and the columns have to be found by the titles in the sheet.
        QStringList order;
        for (const int column : columns) order << table.column(column).FieldName;
        // Cleared first, so that the returned value tells whether this sheet changed the table and
        // not an earlier step.
        table.Modify = false;
        enterSheet(table, sheet, window, order);
        return table.Modify;
    }

    static void define(GridTable& table, const QList<ColumnOf>& columns) {
        for (const ColumnOf& row : columns) {
            TZyColumn& column = table.addColumn();
            column.FieldName = column.DisplayName = row.field;
            column.Title = row.title;
            column.ColumnType = row.type;
            // The mask lets a minus be typed; with an empty mask a negative amount from a sheet is
            // refused.
            if (column.ColumnType == EtCurency) column.Editmask = QStringLiteral("-");
        }
    }
    static void rows(GridTable& table, const QList<QStringList>& values) {
        // Row 0 holds the titles, so two rows of values need a row count of 3.
        table.setRowCount(int(values.size()) + 1);
        for (int row = 0; row < int(values.size()); ++row) {
            // Column 0 is left to the grid. The first value of a row is therefore a placeholder,
            // and values missing at the end of a row become empty text.
            for (int column = 1; column < table.columnCount(); ++column) {
                table.setShown(column, row + 1, values[row].value(column));
            }
        }
    }
    // Leaves out column 0, so the first part of the joined text belongs to column 1.
    static QString row(const GridTable& table, int number) {
        QStringList cells;
        for (int column = 1; column < table.columnCount(); ++column) cells += table.cell(column, number);
        return cells.join('|');
    }
    QString file(const QString& name) const { return folder.filePath(name); }
    // A file that can't be opened gives empty bytes, so a comparison with expected content fails
    // instead of the helper.
    QByteArray content(const QString& name) const {
        QFile stored(file(name));
        return stored.open(QIODevice::ReadOnly) ? stored.readAll() : QByteArray();
    }
    void write(const QString& name, const QByteArray& bytes) {
        QFile stored(file(name));
        ASSERT_TRUE(stored.open(QIODevice::WriteOnly));
        stored.write(bytes);
    }

    QTemporaryDir folder;
    FakeServices windows;
    GridTable grid{TableKind::RecordGrid};
    QStringList warnings;
    bool accept = true;
    // Called with the list before it goes into the grid. It keeps the warnings for the test and
    // answers with accept; false is the user who declines, and the grid then stays as it was.
    const PastedInto window{.show = [this](ListProposal& list) {
        warnings = list.warnings();
        return accept;
    }};
};

TEST_F(Sheets, HaveThePlainFormat) {
    GridTable titles(TableKind::RecordGrid);
    define(titles, {{"", "#"}, {"A", "abc"}, {"B", "گچی"}});
    titles.setRowCount(1);
    ExportGridToXls(titles, file("plain.xls"));
    const QByteArray expected = QByteArray::fromHex(
        "09080800 000010000000 0000"
        "42000200 e804"
        "04020b00 0000 0000 0000 0300 616263"
        "04020b00 0000 0100 0000 0300 908ded"
        "0a000000");
    // Compared as hex digits, so that a difference can be read in the output.
    EXPECT_EQ(content("plain.xls").toHex(), expected.toHex());
}

TEST_F(Sheets, KeepNumbersThatOtherProgramsCanAddUp) {
    GridTable amounts(TableKind::RecordGrid);
    define(amounts, {{"", "#"}, {"A", "a", EtCurency}, {"B", "b"}, {"C", "c", EtNumber}});
    // 1/250 is an amount with a thousands separator and becomes the number 1250. The 7 stands in a
    // column without a type and stays text, and 007 would lose its zeros as a number.
    rows(amounts, {{"", "1/250", "7", "007"}});
    ExportGridToXls(amounts, file("plain.xls"));
    const QByteArray number = QByteArray::fromHex("03020e00 0100 0000 0000 000000000088 9340"),
                     text = QByteArray::fromHex("04020900 0100 0100 0000 0100 37");
    EXPECT_TRUE(content("plain.xls").contains(number)) << content("plain.xls").toHex().toStdString();
    EXPECT_TRUE(content("plain.xls").contains(text));
    EXPECT_EQ(readSheet(file("plain.xls"), 1).value(1), QStringList({"1250", "7", "007"}));
}

// Other programs guess one kind for a column, and drop what is of another.
TEST_F(Sheets, HaveOneKindOfCellInAColumn) {
    GridTable mixed(TableKind::RecordGrid);
    define(mixed, {{"", "#"},
                   {"A", "cheque", EtNumber},
                   {"B", "series", EtNumber},
                   {"C", "count", EtNumber},
                   {"D", "sum", EtCurency}});
    // One value decides for its whole column: 0107 would lose its zero and 12/3 is no number, so
    // 107 and 5 above them become text as well.
    rows(mixed, {{"", "107", "5", "0.333333333333", "12345.666666666667"},
                 {"", "0107", "12/3", "", "1234567890123456"},
                 {"", "6037991234567890", "1405/01/31", "4", "0"}});
    ExportGridToXls(mixed, file("plain.xls"));
    ExportGridToExcelApp(mixed, "sheet", file("book.xlsx"));
    const QByteArray plain = content("plain.xls");
    EXPECT_EQ(plain.count(QByteArray::fromHex("03020e00")), 4);
    for (const QString& name : {file("plain.xls"), file("book.xlsx")}) {
        const int first = name.endsWith('x') ? 1 : 0;  // the number of the row
        EXPECT_EQ(readSheet(name, 1).value(1).mid(first),
                  QStringList({"107", "5", "0.333333333333", "12345.6666666667"}));
        EXPECT_EQ(readSheet(name, 1).value(2).mid(first), QStringList({"0107", "12/3", "", "1234567890123456"}));
        EXPECT_EQ(readSheet(name, 1).value(3).mid(first), QStringList({"6037991234567890", "1405/01/31", "4", "0"}));
    }
}

TEST_F(Sheets, HaveTitlesAloneWhereAListIsEmpty) {
    // Going down to the title row drops the old values; going up again leaves one blank row, as an
    // empty list shows it. That row must not be exported.
    grid.setRowCount(1);
    grid.setRowCount(2);
    grid.Readonly = true;
    ExportGridToXls(grid, file("plain.xls"));
    EXPECT_EQ(readSheet(file("plain.xls"), 1).size(), 1);
    EXPECT_EQ(tabbedText(grid, {2, 3}), "کد\tشرح کالا\r\n");
}

TEST_F(Sheets, DifferInTheirColumns) {
    const QString note(150, 'x');
    grid.setCell(3, 2, note);
    // The marked export takes the columns that are filled in the row of the cursor, so SDate falls
    // out there although row 1 has a date.
    grid.placeCursor(1, 2);  // has no date
    EXPECT_TRUE(ExportGridToXls(grid, file("all.xls")));
    // The plain format holds one byte a letter: the Persian yeh comes back as the Arabic one and
    // the digit ۱ as 1. The column Selected is not exported.
    EXPECT_EQ(readSheet(file("all.xls"), 1).value(1),
              QStringList({"0012", "چاي «ايراني»\nدرجه 1", "1250000.5", "1405/01/31"}));
    EXPECT_TRUE(ExportGridToXlsMarked(grid, file("marked.xls")));
    EXPECT_EQ(readSheet(file("marked.xls"), 1).value(0), QStringList({"کد", "شرح کالا", "مبلغ"}));
    // Name keeps its column because the note fills it in this row, but the 150 letters themselves
    // come back as an empty cell.
    EXPECT_EQ(readSheet(file("marked.xls"), 1).value(2), QStringList({"13", "", "-300"}));
    // The columns come in the order asked for, and the unknown name None holds its place with an
    // empty column.
    EXPECT_TRUE(ExportGridFieldsToXls(grid, file("fields.xls"), "Amount,None,Code"));
    EXPECT_EQ(readSheet(file("fields.xls"), 1).value(2), QStringList({"-300", "", "13"}));

    TFormInfo form;
    grid.addColumn();  // without a field
    // A hidden second column with the field Amount; the chosen export must still give the amount
    // once.
    TZyColumn& ofFilter = grid.addColumn();
    ofFilter.FieldName = "Amount";
    ofFilter.setVisible(false);
    // Nothing is chosen here, so there is no file, no message and no error.
    EXPECT_FALSE(ExportGridToXlsChosen(form, grid, file("chosen.xls")));
    // The choice comes as field names with a hyphen after each. SubjectCode is not in this grid
    // and is passed over without an empty column.
    services().chooseColumns = [](TFormInfo&, GridTable&) { return QString("Amount-SubjectCode-"); };
    EXPECT_TRUE(ExportGridToXlsChosen(form, grid, file("chosen.xls")));
    EXPECT_EQ(readSheet(file("chosen.xls"), 1).value(2), QStringList("-300"));
    EXPECT_EQ(windows.messages.size(), 1);
    EXPECT_THROW(ExportGridToXlsChosen(form, grid, "/proc/no.xls"), sqlserver::Error);
    EXPECT_EQ(windows.messages.size(), 1);  // only a saved file is reported
    // The services are shared, so the choice made for this test is taken back.
    services().chooseColumns = silentServices().chooseColumns;
}

TEST_F(Sheets, OfALongListAreWorkbooks) {
    constexpr int rows = 65'536;  // one more than a plain sheet holds below its titles
    // With the titles this makes 65,537 rows, one more than the 65,536 of a plain sheet.
    grid.setRowCount(rows + 1);
    grid.setShown(grid.fieldIndex(u"Code"), rows, "last");
    TFormInfo form;
    services().chooseColumns = [](TFormInfo&, GridTable&) { return QString("Code"); };
    EXPECT_TRUE(ExportGridToXlsChosen(form, grid, file("long.xls")));
    // The export turns to the workbook format by itself, and the message has to name the file that
    // was really written, long.xlsx and not long.xls.
    EXPECT_TRUE(windows.messages.value(0).contains("long.xlsx"));
    // The titles are at index 0, so the last of the 65,536 rows is found at index 65,536.
    EXPECT_EQ(readSheet(file("long.xlsx"), 1).value(rows), QStringList("last"));
    services().chooseColumns = silentServices().chooseColumns;
}

TEST_F(Sheets, LeaveOutTheRowThatWaitsForTyping) {
    grid.AdvOptions |= CanExtend;
    grid.column(2).Default = "1";
    grid.AppendRow();
    // The new row holds just the default of its column, so it counts as not yet typed, and the
    // files keep three rows: the titles and two goods.
    grid.setCell(2, 3, "1");
    ExportGridToXls(grid, file("plain.xls"));
    ExportGridToExcelApp(grid, "a", file("book.xlsx"));
    for (const QString& sheet : {file("plain.xls"), file("book.xlsx")}) EXPECT_EQ(readSheet(sheet, 1).size(), 3);
    EXPECT_EQ(tabbedText(grid, {2}).count("\r\n"), 3);
    EXPECT_EQ(htmlPage(grid, {2}, {}).count("<tr>"), 3);
}

// As the screen does. In a price list a 0 would be a gift; but the choice with the code 0 is one.
TEST_F(Sheets, LeaveOutWhatNobodyGave) {
    TZyColumn& price = grid.column(grid.fieldIndex(u"Amount"));
    // With this mask a 0 is shown as an empty cell, and the exported text has to agree, whether or
    // not the column can be edited.
    price.Editmask = u'?';
    grid.setShown(price.index(), 2, "0");
    for (const bool readOnly : {false, true}) {
        price.ReadOnly = readOnly;
        EXPECT_EQ(tabbedText(grid, {price.index()}), "مبلغ\r\n1/250/000.5\r\n\r\n");
    }
    // Now the 0 is a code: it is looked up in IndexList and the text at the same place in PickList
    // is exported.
    price.ColumnType = EtNumber;
    price.ColumnModel = EmComboBox;
    price.PickList = QStringList("none");
    price.IndexList = QStringList("0");
    EXPECT_EQ(exportedText(grid, price.index(), 2), "none");
}

TEST_F(Sheets, LeaveOutHiddenRows) {
    // Row 1 is the one with the code 0012, so what is left are the titles and the row with 13.
    grid.setRowHidden(1, true);
    ExportGridToXls(grid, file("plain.xls"));
    ExportGridToExcelApp(grid, "a", file("book.xlsx"));
    for (const QString& sheet : {file("plain.xls"), file("book.xlsx")}) {
        EXPECT_EQ(readSheet(sheet, 1).size(), 2);
        EXPECT_TRUE(readSheet(sheet, 1).value(1).contains("13"));
    }
    for (const QString& text : {tabbedText(grid, {2}), htmlPage(grid, {2}, {})})
        EXPECT_TRUE(text.contains("13") && !text.contains("0012"));
}

TEST_F(Sheets, ComeBackFromAWorkbookInAnyOrderOfColumns) {
    // The name asked for ends in xls, but the file is written as book.xlsx.
    ASSERT_TRUE(ExportGridToExcelApp(grid, "فاکتور", file("book.xls")));
    const QList<QStringList> cells = readSheet(file("book.xlsx"), 1);
    // Unlike the plain format, the workbook has the row number in front, a column for Selected,
    // and keeps the Persian letters and digits of the name.
    EXPECT_EQ(cells.value(1), QStringList({"1", "", "0012", "چای «ایرانی»\nدرجه ۱", "1250000.5", "1405/01/31"}));

    GridTable target(TableKind::RecordGrid);
    // The titles decide which column goes where. The title of the date is spelled with the Arabic
    // yeh here and with the Persian one in the sheet, and the two still match. New has no
    // counterpart and stays empty.
    define(target,
           {{"", "#"}, {"SDate", "تاريخ", EtDate}, {"New", "جدید"}, {"Amount", "مبلغ", EtCurency}, {"Code", "کد"}});
    // Three old rows against two in the sheet: the import replaces the list and doesn't add to it,
    // which leaves a row count of 3 with the titles.
    rows(target, {{"", "", "old"}, {"", "", "old"}, {"", "", "old"}});
    ImportExcelSheetToGrid(1, file("book.xlsx"), target, window);
    EXPECT_EQ(target.rowCount(), 3);
    EXPECT_EQ(row(target, 1), "1405/01/31||1/250/000.5|0012");
    EXPECT_EQ(row(target, 2), "||-300|13");
}

TEST_F(Sheets, AreShownWithWhatDoesNotFit) {
    GridTable source(TableKind::RecordGrid);
    // Amount has no type here, so the word five can be exported as text and meets a currency
    // column on its way back.
    define(source, {{"", "#"}, {"Code", "کد"}, {"Amount", "مبلغ"}});
    rows(source, {{"", "1", "5"}, {"", "2", "five"}});
    ExportGridToXls(source, file("bad.xls"));
    const QString before = row(grid, 1);
    accept = false;
    ImportExcelSheetToGrid(1, file("bad.xls"), grid, window);
    EXPECT_EQ(row(grid, 1), before);
    EXPECT_TRUE(warnings.value(0).contains("five"));
    // The file has one sheet, and a number beyond the last is an error, not an empty list.
    EXPECT_THROW(ImportExcelSheetToGrid(2, file("bad.xls"), grid, window), sqlserver::Error);
    accept = true;
    ImportExcelSheetToGrid(1, file("bad.xls"), grid, window);
    // The whole row is replaced: the sheet has no name and no date, so the old ones are gone.
    EXPECT_EQ(row(grid, 1), "|1||5|");
    // A value that doesn't fit leaves its cell empty and the rest of its row is still taken, here
    // the code 2.
    EXPECT_EQ(row(grid, 2), "|2|||");
}

TEST_F(Sheets, RefuseValuesThatWouldChangeOnTheWay) {
    // A text longer than this is refused as a whole and not cut to fit.
    grid.column(3).MaxLength = 100;
    // With nullptr the cell stays empty and a warning is given. A separator counts only between
    // proper groups of thousands: -1,250.5 is taken, while 12/5 and 1,5 would turn into 125 and 15
    // if it were just dropped.
    const std::tuple<int, QString, const char*> cases[] = {
        {4, "12/5", nullptr},
        {4, "1,5", nullptr},
        {4, "2026/03/21", nullptr},
        {4, "0,125", nullptr},
        {4, "#DIV/0!", nullptr},
        {3, "#N/A", nullptr},
        {3, QString(150, 'x'), nullptr},
        {4, "-1,250.5", "-1/250.5"},
        {4, "۱/۲۵۰/۰۰۰", "1/250/000"},
        {4, "1.5E+3", "1/500"},
    };
    for (const auto& [column, text, stored] : cases) {
        // The result is true for refused values as well, because the old rows have been replaced
        // either way.
        EXPECT_TRUE(fill(grid, {{"title"}, {text}}, {column}));
        EXPECT_EQ(warnings.isEmpty(), stored != nullptr) << qPrintable(text);
        EXPECT_EQ(grid.cell(column, 1), stored ? stored : "");
    }
}

TEST_F(Sheets, BeginAtTheirFirstFilledRow) {
    PlainSheetWriter sheet(file("low.xls"));
    // The column comes before the row, so these two texts stand below each other in rows 2 and 3.
    // The title is the field name Amount and not the title of the grid's column, and it is found
    // all the same.
    sheet.WriteXlsLabel(0, 2, "Amount");
    sheet.WriteXlsLabel(0, 3, "7");
    sheet.finish();
    ImportExcelSheetToGrid(1, file("low.xls"), grid, window);
    EXPECT_EQ(grid.rowCount(), 2);
    EXPECT_EQ(row(grid, 1), "|||7|");
}

TEST_F(Sheets, AreWholeOrAnError) {
    // A line break inside a cell has to survive with both of its characters.
    grid.setShown(3, 1, "line1\r\nline2");
    ExportGridToExcelApp(grid, "a", file("lines.xlsx"));
    EXPECT_EQ(readSheet(file("lines.xlsx"), 1).value(1).value(3), "line1\r\nline2");
    // No file can be made under /proc, not even by root.
    EXPECT_THROW(ExportGridToExcelApp(grid, "a", "/proc/no.xlsx"), sqlserver::Error);
    EXPECT_THROW(ExportGridToExcelBooks(grid, "a", "/proc/no.xlsx", false), sqlserver::Error);

    // Enough rows that the disk can become full at different moments of the writing.
    grid.setRowCount(5000);
    for (int row = 1; row < grid.rowCount(); ++row)
        if (row % 7 != 0) grid.setCell(3, row, QString::number(row));  // some rows are empty
    ExportGridToExcelApp(grid, "a", file("full.xlsx"));
    const QByteArray before = content("full.xlsx");
    // Less room stops an early file, more room a later one. In each case the export has to report
    // it, and the workbook saved before must stay as it was, without a partial file beside it.
    for (const int room : {2'000, 30'000, 100'000}) {  // for each file, also the library's own
        const FullDisk full(room);
        EXPECT_THROW(ExportGridToExcelApp(grid, "a", file("full.xlsx")), sqlserver::Error) << room;
    }
    EXPECT_EQ(content("full.xlsx"), before);
    EXPECT_FALSE(QFile::exists(file("full.xlsx.part")));
    grid.setRowCount(2);

    ExportGridToXls(grid, file("list.xls"));
    const QByteArray whole = content("list.xls");
    // 60 percent of a file still holds readable rows; giving those back would pass off a part as
    // the whole list.
    write("cut.xls", whole.left(whole.size() * 6 / 10));
    EXPECT_THROW(readSheet(file("cut.xls"), 1), sqlserver::Error);
    // This export keeps to the plain format, so a list that is too long is an error here, and the
    // file from before is left alone.
    grid.setRowCount(70000);
    EXPECT_THROW(ExportGridToXls(grid, file("list.xls")), sqlserver::Error);
    EXPECT_EQ(content("list.xls"), whole);

    PlainSheetWriter sparse(file("sparse.xls"));
    // One cell in the last of 16,384 columns, in 5,000 rows, asks for almost 82 million cells from
    // a small file.
    for (int row = 0; row < 5000; ++row) sparse.WriteXlsLabel(16383, row, "x");
    sparse.finish();
    EXPECT_THROW(readSheet(file("sparse.xls"), 1), sqlserver::Error);
}

// The library that writes workbooks makes a temporary file for each sheet, and leaves the sheet out when it can't.
TEST_F(Sheets, TellWhyTheyCannotBeWritten) {
    rlimit handles{};
    getrlimit(RLIMIT_NOFILE, &handles);
    const auto reason = [&](const QString& path) {
        try {
            ExportGridToExcelApp(grid, "a", path);
        } catch (const sqlserver::Error& error) {
            return error.message();
        }
        return QString();
    };
    // With a soft limit of 0 no further file can be opened. It holds just for the one export, and
    // is lifted before the check, which may need files itself.
    const rlimit none{0, handles.rlim_max};
    setrlimit(RLIMIT_NOFILE, &none);
    const QString withoutHandles = reason(file("list.xlsx"));
    setrlimit(RLIMIT_NOFILE, &handles);
    // The message has to carry the system's own reason, too many open files, and not just say that
    // the export failed.
    EXPECT_TRUE(withoutHandles.contains(qt_error_string(EMFILE))) << withoutHandles.toStdString();
    EXPECT_EQ(reason("/proc/list.xlsx"), "/proc/list.xlsx: " + qt_error_string(ENOENT));
}

TEST_F(Sheets, AreSavedInFoldersThatCannotSync) {
    // EINVAL is what fsync answers where a file can't be synced at all, so the export counts as
    // saved. The rollback sets the answer back to 0 at the end of the test, also after the change
    // to EIO below.
    const QScopedValueRollback network(answerOfSync, EINVAL);
    ExportGridToExcelApp(grid, "a", file("network.xlsx"));
    EXPECT_EQ(readSheet(file("network.xlsx"), 1).size(), 3);
    // EIO means that the data may not have reached the disk, so this export must fail and leave no
    // file under the final name.
    answerOfSync = EIO;
    EXPECT_THROW(ExportGridToExcelApp(grid, "a", file("broken.xlsx")), sqlserver::Error);
    EXPECT_FALSE(QFile::exists(file("broken.xlsx")));
}

TEST(OldWorkbooks, GiveTheResultsOfTheirFormulas) {
    const QByteArray file = containerAround(
        QByteArray::fromHex("09080400 00060500 85000400 1c000000 85000400 28000000 0a000000"  // two sheets
                            "09080400 00061000 0a000000 09080400 00061000"
                            "06000e00 0000 0000 0000 0000000000408f40"
                            "06000e00 0000 0100 0000 000000000000ffff 07020700 0200 01 2206 2806"
                            "06000e00 0000 0200 0000 020007000000ffff 05020800 0000 0300 0000 2a01 0a000000"));
    SheetCells first, second;
    // Sheets are counted from 1. The first one is empty, and its reading must not pick up cells of
    // the second.
    readStoredResults(file, 1, first);
    readStoredResults(file, 2, second);
    EXPECT_TRUE(first.take().isEmpty());
    // The stored results are taken and no formula is calculated; a result can be a number, a text
    // or an error, and errors come as their usual text.
    EXPECT_EQ(second.take().value(0), QStringList({"1000", "آب", "#DIV/0!", "#N/A"}));
    // A file that ends too early is an error, not a shorter sheet.
    EXPECT_THROW(readStoredResults(file.left(2100), 2, second), sqlserver::Error);
}

TEST(OldWorkbooks, RepeatWhatIsMergedInLists) {
    const QByteArray file = containerAround(
        QByteArray::fromHex("09080400 00061000 06000e00 0000 0000 0000 000000000000ffff 07020700 0200 01 2206 2806"
                            "06000e00 0100 0100 0000 0000000000408f40 e5000a00 0100 0000 0100 0000 0000 0a000000"));
    // Once leaves the cell below a merged text empty; InEachRow repeats the text there. The number
    // beside it is the same in both.
    for (const auto& [merged, below] : {std::pair{MergedText::Once, ""}, std::pair{MergedText::InEachRow, "آب"}}) {
        SheetCells cells;
        readStoredResults(file, 1, cells, merged);
        EXPECT_EQ(cells.take().value(1), QStringList({below, "1000"}));
    }
}

TEST_F(Sheets, AreCutIntoBooksAndSheets) {
    GridTable wide(TableKind::RecordGrid), high(TableKind::RecordGrid);
    for (int column = 0; column < 300; ++column) wide.addColumn().FieldName = QString::number(column);
    // Two rows, so that the text in row 1 has the titles above it.
    wide.setRowCount(2);
    wide.setCell(299, 1, "last");
    ASSERT_TRUE(ExportGridToExcelBooks(wide, "List", file("wide.xlsx"), false));
    // A sheet takes 256 columns here, so column 299 is in the second sheet at 299 - 256 = 43.
    EXPECT_EQ(readSheet(file("wide.xlsx"), 2).value(1).value(299 - 256), "last");

    define(high, {{"", "#"}, {"Code", "کد"}});
    high.setRowCount(65540);
    high.setCell(1, 65539, "last");
    ASSERT_TRUE(ExportGridToExcelBooks(high, "List", file("high.xlsx"), false));
    // A book takes 65,536 rows and the titles are not repeated in the next one, so row 65,539 is
    // at 65,539 - 65,536 = 3 in the second file.
    EXPECT_EQ(readSheet(file("high (2).xlsx"), 1).value(3).value(1), "last");
}

// What other programs write: shared texts in several runs, dates as numbers with a format, cells left out.
TEST_F(Sheets, OfOtherProgramsAreRead) {
    zipped(file("other.xlsx"), sampleWorkbook());
    EXPECT_EQ(readSheet(file("other.xlsx"), 1).value(1),
              QStringList({"b c", "", "2026/04/20", "2026/04/20 12:00:00", "06:00:00", "1000", "#N/A", "h"}));

    GridTable dates(TableKind::RecordGrid);
    define(dates, {{"", "#"}, {"A", "x", EtDate}});
    // Completes years of two digits: 05/1/31 is read as 1405/01/31.
    session().ActiveYear = "1405";
    for (const char* day :
         {"2026/04/20", "2026-4-20", "2026/04/20 12:00:00", "1405/1/31 14:05", "14050131", "05/1/31", "۰۵/۰۱/۳۱"}) {
        // The same day in seven spellings: Gregorian or Persian calendar, with or without a time,
        // without separators, with a short year, and in Persian digits.
        EXPECT_TRUE(fill(dates, {{"x"}, {day}}, {1})) << day;
        EXPECT_EQ(dates.cell(1, 1), "1405/01/31") << day;
    }
    // This could also have its day in front, so the cell is left empty.
    EXPECT_TRUE(fill(dates, {{"x"}, {"20/04/26"}}, {1}));
    EXPECT_EQ(dates.cell(1, 1), "");

    GridTable amounts(TableKind::RecordGrid);
    define(amounts, {{"", "#"}, {"A", "x", EtCurency}});
    // A lone dash is an empty amount, while brackets and a minus at the end both mark a negative
    // one: (1,250) and 1,250- become -1250.
    EXPECT_TRUE(fill(amounts, {{"x"}, {"-"}, {"(1,250)"}, {"1,250-"}, {"1,250.00"}}, {1}));
    EXPECT_EQ(StripSeparators(amounts.cell(1, 1)), "");
    for (const int row : {2, 3}) EXPECT_EQ(StripSeparators(amounts.cell(1, row)), "-1250");

    // An old sheet without container: one text, one number.
    write("old.xls", QByteArray::fromHex("09000400 0200 1000 42000200 e404"
                                         "04000900 0000 0000 000000 01 41"
                                         "03000f00 0000 0100 000000 000000000000f83f 0a000000"));
    EXPECT_EQ(readSheet(file("old.xls"), 1).value(0), QStringList({"A", "1.5"}));
    write("formula.xls", QByteArray::fromHex("09000400 0200 1000 42000200 e404 04000900 0000 0000 000000 01 41"
                                             "06001400 0000 0100 000000 0000000000408f40 00 03 1ee803 0a000000"));
    EXPECT_EQ(readSheet(file("formula.xls"), 1).value(0), QStringList({"A", "1000"}));
    // Neither a container nor a sheet: the name alone doesn't make it one.
    write("none.xls", "no sheet");
    EXPECT_THROW(readSheet(file("none.xls"), 1), sqlserver::Error);
}

// A tenth is a rate of 10, and a telephone whose zero only its format shows would be called in vain.
TEST_F(Sheets, NumbersAreReadAsTheirFormatShowsThem) {
    WorkbookParts parts = sampleWorkbook();
    // The s of a cell counts the entries of cellXfs from 0: 1 is the built-in percent format 9, 2
    // the format of eleven zeros and 3 the percent with one decimal.
    parts["xl/styles.xml"] =
        "<styleSheet><numFmts><numFmt numFmtId='170' formatCode='00000000000'/>"
        "<numFmt numFmtId='171' formatCode='0.0%'/></numFmts><cellXfs><xf numFmtId='0'/><xf numFmtId='9'/>"
        "<xf numFmtId='170'/><xf numFmtId='171'/></cellXfs></styleSheet>";
    parts["xl/s.xml"] =
        "<worksheet><sheetData><row><c><v>0.1</v></c><c s='1'><v>0.07</v></c><c s='2'><v>9121234567</v></c>"
        "<c s='2'><v>-5</v></c><c s='3'><v>0.125</v></c></row></sheetData></worksheet>";
    zipped(file("formats.xlsx"), parts);
    // The ten digits 9121234567 are filled up to eleven with a zero in front. 0.07 is shown as 7%,
    // and 0.1 without a format stays a fraction.
    EXPECT_EQ(readSheet(file("formats.xlsx"), 1).value(0), QStringList({"0.1", "7%", "09121234567", "-5", "12.5%"}));

    GridTable rates(TableKind::RecordGrid);
    define(rates, {{"", "#"}, {"Rate", "Rate", EtDecimal}, {"Price", "Price", EtCurency}});
    // In a decimal column the percent sign is dropped and the shown number kept, 12.5 and not
    // 0.125; the Persian sign and digits work alike.
    EXPECT_TRUE(fill(rates, {{"Rate"}, {"12.5%"}, {"۷ ٪"}}, {1}));
    EXPECT_EQ(rates.cell(1, 1), "12.5");
    EXPECT_EQ(rates.cell(1, 2), "7");
    // A percentage can't be a price, so the currency column gives a warning.
    EXPECT_TRUE(fill(rates, {{"Price"}, {"7%"}}, {2}));
    EXPECT_FALSE(warnings.isEmpty());
}

// Where typing refuses a minus, a refund would be booked as a receipt below zero. And 2/125 of a kilo is typed so.
TEST_F(Sheets, TakeNumbersAsTypingDoes) {
    numberFormat().thousands = u',';
    GridTable goods(TableKind::RecordGrid);
    define(goods,
           {{"", "#"}, {"Count", "Count", EtDecimal}, {"Price", "Price", EtCurency}, {"Rest", "Rest", EtDecimal}});
    // Takes away the mask that define gave, so a negative price is refused.
    goods.column(2).Editmask.clear();
    // Nobody types into a read-only column, so the rule against a minus doesn't hold there and -3
    // is taken.
    goods.column(3).ReadOnly = true;
    // One slash means a decimal point in a decimal column, so 2/125 is 2.125, but a thousands
    // separator in a currency column, where it becomes 2,125. Two slashes, as in 1/250/000,
    // separate thousands in both.
    const std::tuple<int, const char*, const char*> cases[] = {{1, "-3", nullptr},          {1, "2/125", "2.125"},
                                                               {1, "1/250/000", "1250000"}, {2, "(50)", nullptr},
                                                               {2, "2/125", "2,125"},       {3, "-3", "-3"}};
    for (const auto& [column, text, stored] : cases) {
        goods.setRowCount(1);
        EXPECT_TRUE(fill(goods, {{"title"}, {text}}, {column}));
        EXPECT_EQ(goods.cell(column, 1), stored ? stored : "") << column << text;
    }
    goods.setCell(1, 1, "-3");  // as the books brought it: its sheet comes back with a corrected price
    // -4 is refused as if typed. -3.0 equals a value that the column held before the import, so it
    // passes, although it comes in another row.
    EXPECT_TRUE(fill(goods, {{"title"}, {"-4"}, {"-3.0"}}, {1}));
    EXPECT_EQ(goods.cell(1, 1), "");
    EXPECT_EQ(goods.cell(1, 2), "-3.0");
}

// Its writer sees the list first; what he has hidden in front of it is there for his formulas.
TEST_F(Sheets, HiddenInFrontAreNotTheFirstOne) {
    WorkbookParts parts = sampleWorkbook();
    // Hidden sheets are not counted: list is number 1, and there is no number 2.
    parts["xl/workbook.xml"] =
        "<workbook xmlns:r='r'><sheets><sheet name='rates' state='veryHidden' r:id='none'/>"
        "<sheet name='list' state='visible' r:id='x'/></sheets></workbook>";
    zipped(file("hidden.xlsx"), parts);
    EXPECT_EQ(readSheet(file("hidden.xlsx"), 1).value(1).value(0), "b c");
    EXPECT_THROW(readSheet(file("hidden.xlsx"), 2), sqlserver::Error);
}

// A shop's own list: its name above the titles, a group beside several goods, titles again on the next page.
TEST_F(Sheets, MadeByHandAreReadAsTheyAreMeant) {
    WorkbookParts parts = sampleWorkbook();
    // Puts the text into the cell itself, without the list of shared texts.
    const auto cell = [](const char* text) { return QByteArray("<c t='inlineStr'><is><t>") + text + "</t></is></c>"; };
    const QByteArray titles = "<row>" + cell("Group") + cell("No") + cell("Name") + "</row>";
    // Rows 1 to 6 are the shop's name, the titles, tea, milk, the titles again and salt. Of the
    // merged ranges, A3:A4 gives milk its group, A6:A1048576 runs on to the last possible row and
    // must not create rows, and ZZ9:A1 ends before it begins.
    parts["xl/s.xml"] = "<worksheet><sheetData><row>" + cell("Shop") + "</row>" + titles + "<row>" + cell("Drinks") +
                        cell("1") + cell("tea") + "</row><row><c/>" + cell("2") + cell("milk") + "</row>" + titles +
                        "<row>" + cell("Food") + cell("3") + cell("salt") +
                        "</row></sheetData><mergeCells><mergeCell ref='A1:C1'/><mergeCell ref='A3:A4'/>"
                        "<mergeCell ref='A6:A1048576'/><mergeCell ref='ZZ9:A1'/></mergeCells></worksheet>";
    zipped(file("hand.xlsx"), parts);
    GridTable goods(TableKind::RecordGrid);
    // The titles are found in row 2, below the shop's name. No has no column here and is left out.
    define(goods, {{"", "#"}, {"Name", "Name"}, {"ParentCode", "Group"}});
    EXPECT_TRUE(fill(goods, readSheet(file("hand.xlsx"), 1, MergedText::InEachRow)));
    // The titles and three goods: neither the shop's name nor the repeated titles have become
    // rows.
    EXPECT_EQ(goods.rowCount(), 4);
    EXPECT_EQ(row(goods, 1), "tea|Drinks");
    EXPECT_EQ(row(goods, 2), "milk|Drinks");
    EXPECT_EQ(row(goods, 3), "salt|Food");
    // Without InEachRow the cell beside milk stays empty, as it is stored.
    EXPECT_EQ(readSheet(file("hand.xlsx"), 1).value(3).value(0), "");
}

}  // namespace
