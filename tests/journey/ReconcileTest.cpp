// A month of a bank account against the bank's statement, by keys alone, with a balance that was worked out by hand;
// and the other layouts in which banks hand their statements out.
#include "catalog/Definition.h"
#include "driver/BankSheet.h"
#include "driver/Screen.h"
#include "forms/reconcile/ReconcileWindow.h"
#include "reports/PrintCapture.h"
#include "session/Markers.h"
#include "sheets/GridExport.h"
#include "support/QtPrinters.h"
#include "toolkit/values/Texts.h"

#include <gmock/gmock.h>
#include <QFile>
#include <QTemporaryDir>
#include <QTimer>
#include <QToolButton>

namespace {

using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;

// Checks the window that matches an account's ledger with the bank's statement. Each test runs the
// application, fills the books by SQL, opens the window and loads a statement from a file in the
// fixture's temporary folder. Results are then read from the ledger on screen, from the bank's
// rows through bank(), or from paper and database. The parameter is the language, 1 for Persian
// and 2 for English, and said() picks the expected wording by it. The tests of other bank layouts
// first change the stored definition of the window, which has to happen before it opens.
class Reconciliation : public testing::TestWithParam<int> {
protected:
    static QString said(const char* persian, const char* english) { return GetParam() == 1 ? persian : english; }
    static QString title() { return said("تطبیق با صورت‌حساب بانک", "Match a bank statement"); }
    // The cast to a reference throws if another window is on top, so call this only while the
    // reconciliation window is.
    static GridTable& bankRows() { return dynamic_cast<ReconcileWindow&>(topWindow()).bankRows(); }

    QString sheetOf(Bookkeeper& she, const QStringList& rows) const {
        return writesStatement(she, m_folder.path(), rows);
    }

    // The bytes are written unchanged, so the \r\n of a text file and the contents of a broken
    // workbook arrive exactly as given. The file closes on return, before the application opens
    // it.
    QString fileOf(const QString& name, const QByteArray& content) const {
        QFile file(m_folder.filePath(name));
        EXPECT_TRUE(file.open(QIODevice::WriteOnly));
        file.write(content);
        return file.fileName();
    }

    static void readsSheet(Bookkeeper& she, const QString& file) {
        readsStatement(she, file, said("ورود اطلاعات", "Import from"));
        she.isIn(title());
    }

    // Statement and marks are gone with the window, so it asks.
    static void leaves(Bookkeeper& she) {
        she.presses("Esc").reads(said("از بین می‌روند", "are gone")).presses("Y");
    }

    // Fields are named with blanks between them, and each row comes back as its cells joined by a
    // bar. Reading starts at row 1. Thousands separators are dropped, so 30,000,000 compares as
    // 30000000, while an empty cell stays empty, as in "90013|".
    static QStringList bank(Bookkeeper& she, const QString& fields) {
        QStringList rows;
        she.looks([&] {
            for (int row = 1; row < bankRows().rowCount(); ++row) {
                QStringList cells;
                for (const QString& field : fields.split(u' ')) cells << bankRows().GetByField(field, row).remove(u',');
                rows << cells.join(u'|');
            }
        });
        return rows;
    }

    // Documents 1 and 2 lie before the statement and make up its opening 60 millions. Document 3
    // also has a line on 103001, which must not show in the ledger of 102002. The numbers 5501 and
    // 7701 are in F8, where the bank's own number is looked for too.
    static void keepsBooks(Bookkeeper& she) {
        she.books(
            "Insert Into Documents (SanadYear,SanadNum,SanadDate,SubjectCode,Bedehkar,Bestankar,F8,DocNote,AvalDoreh) "
            "Values (1405,1,'1405/01/01','102002',50000000,0,'',N'افتتاحیه','15'),"
            "(1405,2,'1405/01/05','102002',10000000,0,'',N'پیش از صورت‌حساب',''),"
            "(1405,3,'1405/01/16','102002',20000000,0,'',N'فروش با کارت',''),"
            "(1405,3,'1405/01/16','103001',0,20000000,'',N'حساب دیگر',''),"
            "(1405,4,'1405/01/18','102002',0,15000000,'',N'حواله به موجر',''),"
            "(1405,5,'1405/01/20','102002',30000000,0,'5501',N'وصول چک رضا احمدی',''),"
            "(1405,6,'1405/01/28','102002',0,8000000,'7701',N'چک پخش مهر',''),"
            "(1405,7,'1405/01/31','102002',4500000,0,'',N'واریز صندوق','')");
    }

    // The key of the starter form reads with this command from here on.
    static void opensWithImport(Bookkeeper& she, const QString& step, const QString& columnChanges) {
        // Ctrl+O gets another import step, and the columns are changed to suit it, before the
        // window is opened with these settings.
        she.books(sql("Update VOK.dbo.MenuDesign Set MenuEventP1=%s Where ObjectID=5291 And ShortCut='Ctrl+O'", step));
        she.books(columnChanges);
        she.chooses(title()).isIn(title()).presses("Ctrl+Enter").isIn(title());
    }

    // The leading blank lets several changes be joined by + into one batch. The settings go in as
    // SQL text through %c, the field as a value through %s, so their order in the call is the
    // reverse of the parameters.
    static QString change(const char* field, const char* settings) {
        return sql(" Update VOK.dbo.ObjectRows Set %c Where ObjectID=5291 And ClassName='Row' And RowName=%s", settings,
                   field);
    }

    QTemporaryDir m_folder;
};
// A name of its own lets these tests be instantiated for Persian alone.
class BankFiles : public Reconciliation {};

// Our books: 50 + 10 + 20 - 15 + 30 - 8 + 4.5 = 91.5 millions.
// The bank: 60 + 20 - 15 + 30 - 0.025 + 1.2 = 96.175; it has seen neither the cheque of 8 nor the 4.5.
TEST_P(Reconciliation, EndsInTheBalanceOfTheBanksStatement) {
    Bookkeeper::works({.language = GetParam()}, [this](Bookkeeper& she) {
        const QString picture = said("reconcile-fa-", "reconcile-en-");
        keepsBooks(she);
        // Only the first date is given. The ledger then starts with document 3, whose balance is
        // the earlier 60 plus 20 millions.
        she.chooses(title()).isIn(title()).enters({"", "1405/01/10"}).presses("Ctrl+Enter").isIn(title());
        she.seesRows("SanadNum | Mande",
                     {"3 | 80,000,000", "4 | 65,000,000", "5 | 95,000,000", "6 | 87,000,000", "7 | 91,500,000"});
        she.picture(picture + "ledger");
        // The rows differ on purpose in how they are written: amounts with and without separators,
        // the unused side blank or 0, and one Gregorian date, 2026/04/09, which is 1405/01/20.
        // That row must still find document 5.
        readsSheet(she, sheetOf(she, {"1405/01/16 | 90011 |            | 20000000 | کارت‌خوان | 80000000",
                                      "1405/01/18 | 90012 | 15,000,000 |          | حواله پایا | 65000000",
                                      "2026/04/09 | 5501  | 0          | 30000000 | وصول چک | 95000000",
                                      "1405/01/25 | 90013 | 25000      |          | کارمزد | 94975000",
                                      "1405/01/30 | 90014 |            | 1200000  | سود سپرده | 96175000"}));
        // Partners carry the same number on both sides, from 1 to 3. The four lines that only one
        // side knows stay blank.
        she.seesRows("SanadNum | Tag", {"3 | 1", "4 | 2", "5 | 3", "6 |", "7 |"}).picture(picture + "matched");
        EXPECT_THAT(bank(she, "F8 Tag"), ElementsAre("90011|1", "90012|2", "5501|3", "90013|", "90014|"));

        // A file that can't be read and a dialog that is left by Esc must both keep the statement
        // loaded before, hence still five rows.
        she.presses("Ctrl+O").isIn("Excel").enters({fileOf("broken.xlsx", "PK nothing")});
        she.reads("broken.xlsx")
            .presses("Esc")
            .isIn(title())
            .presses("Ctrl+O")
            .isIn("Excel")
            .presses("Esc")
            .isIn(title());
        EXPECT_EQ(bank(she, "F8").size(), 5);

        she.looks([] {  // two clicks on the title put the closing balance on top
            GridTable& ledger = gridOnTop();
            for (int click = 0; click < 2; ++click) ledger.OnTitleClick(*ledger.ColumnByField(u"SanadDate"), 2, 0);
            EXPECT_EQ(ledger.rowState(1).Color, 255);
            EXPECT_NE(ledger.rowState(5).Color, 255);
        });
        she.seesRows("SanadNum", {"7", "6", "5", "4", "3"});
        she.presses("Ctrl+P").isIn(said("صورت مغایرت", "Reconciliation statement")).picture(picture + "statement");
        // From the books to the bank: 91.5 + 8 for the cheque not yet cashed + 1.2 interest - 4.5
        // deposit not yet seen - 0.025 fee = 96.175 millions.
        she.seesRows("F8 | Price | SumPrice",
                     {"| | 91,500,000", "| |", "7701 | 8,000,000 |", "| | 8,000,000", "| |", "90014 | 1,200,000 |",
                      "| | 1,200,000", "| |", "| 4,500,000 |", "| | (4,500,000)", "| |", "90013 | 25,000 |",
                      "| | (25,000)", "| | 96,175,000"});
        std::optional<PrintCapture> printer;
        she.looks([&] { printer.emplace(); });
        she.presses("Ctrl+P").looks([&] {
            EXPECT_THAT(printer->last().text().toStdString(), AllOf(HasSubstr("(4,500,000)"), HasSubstr("96,175,000")));
            printer.reset();
        });
        she.presses("Esc").isIn(title());

        // Three Downs lead to the fourth bank line, 90013. Once it is settled its 25,000 is no
        // longer subtracted, so the last sum rises from 96,175,000 to 96,200,000.
        she.presses("Tab Down Down Down").types("x").presses("F5");  // the fee is settled by hand
        EXPECT_EQ(she.books("Select SumPrice From Verify Order By Id").last(), "96,200,000");
        // A new statement replaces the old one together with its marks: the cheque of document 6
        // gets number 1 again, and the others are blank.
        readsSheet(she, sheetOf(she, {"1405/01/28 | 7701 | 8000000 | | چک"}));
        she.seesRows("SanadNum | Tag", {"7 |", "6 | 1", "5 |", "4 |", "3 |"});
        leaves(she);
        she.isInMainWindow();
    });
}

TEST_P(Reconciliation, TakesOneAccountAndExportsItsLines) {
    Bookkeeper::works({.language = GetParam()}, [](Bookkeeper& she) {
        keepsBooks(she);
        // The account is refused when empty and when it is a group such as 102; 103001 is taken
        // and shows its single credit line.
        she.chooses(title()).isIn(title()).presses("F4 Ctrl+Enter").reads(said("باید پر شود", "must be filled"));
        she.types("102").presses("Ctrl+Enter").reads(said("سرگروه", "group"));
        she.types("103001").presses("Ctrl+Enter").isIn(title()).seesRows("SanadNum | Flag", {said("3 | بس", "3 | Cr")});
        QString file;
        she.looks([&] {
            EXPECT_EQ(gridOnTop().column(0).Title, said("ردیف", "Row"));
            // The name has to be asked for before the export, to know which file to open
            // afterwards.
            GetNewExcelFileName(file);
            // The button is found by its exact tooltip, whose Persian text has an Arabic ye. The
            // click is queued, so looks can return before the export's dialog opens, and the keys
            // below answer that dialog.
            for (QToolButton* button : topWindow().findChildren<QToolButton*>())
                if (button->toolTip() == said("خروجي گزارش به اکسل", "Export to Excel"))
                    QTimer::singleShot(0, button, &QToolButton::click);
        });
        she.isIn(said("ارسال اطلاعات", "Send to")).presses("Ctrl+Enter").reads(".xls").presses("Enter");
        she.isIn(title()).presses("Esc").looks([&] {
            QFile sheet(mappedPath(file));
            ASSERT_TRUE(sheet.open(QIODevice::ReadOnly));
            EXPECT_TRUE(sheet.readAll().contains("1405/01/16"));
        });
    });
}

TEST_P(BankFiles, LinesOfFixedWidth) {
    Bookkeeper::works({}, [this](Bookkeeper& she) {
        opensWithImport(she, "ImportTextFile=Deposit",
                        change("F8", "IsNull1=0,PrintWidth=1,MaxLength=4") +
                            change("Deposit", "IsNull1=0,PrintWidth=5,MaxLength=7,RowType='EtNumber'") +
                            change("Remark", "FieldName='Err'") + change("NoKind", "FieldName='Chk'"));
        const QString file = fileOf("bank.txt", "No.  Amount\r\n0071  1,500\r\n0072000012p\r\n73\r\n");
        she.presses("Ctrl+O").isIn("انتخاب صورت‌حساب").enters({file}).isIn(title());
        EXPECT_THAT(bank(she, "F8 Deposit Bedehkar Err Chk"), ElementsAre("0071|1500|0|0|", "0072|120|0|1|1"));
        leaves(she);
    });
}

TEST_P(BankFiles, SheetOfFourColumns) {
    Bookkeeper::works({}, [this](Bookkeeper& she) {
        opensWithImport(she, "ImportXlsTotal=", change("Remark", "FieldName='F15'"));
        // The third column goes to Bedehkar with its sign turned, the fourth to Bestankar as it
        // stands: -7 and -2 become 7 and -2.
        readsSheet(she,
                   sheetOf(she, {"1405/01/02 | 11 | -5 | 0", "1405/01/03 | 12 | 0 | 6", "1405/01/04 | 13 | -7 | -2"}));
        EXPECT_THAT(bank(she, "F15 F8 Bedehkar Bestankar"),
                    ElementsAre("1405/01/02|11|5|0", "1405/01/03|12|0|6", "1405/01/04|13|7|-2"));
        leaves(she);
    });
}

TEST_P(BankFiles, SheetWithAHeadAndTwoRowsAMovement) {
    Bookkeeper::works({}, [this](Bookkeeper& she) {
        opensWithImport(she,
                        "ImportXlsRefah=", change("Remark", "FieldName='F15'") + change("NoKind", "FieldName='F12'"));
        // Sixteen heading rows are passed over, then the second row of each movement. The third
        // cell goes to Bestankar and the fourth to Bedehkar and F12, so "pay" with 70 in the third
        // leaves both of those empty.
        readsSheet(she, sheetOf(she, QStringList(16, "head | | | | | | | head") +
                                         QStringList{"fee | | 0 | 25 | | 11 | | 1405/01/02", "more | | | | | | |",
                                                     "pay | | 70 | | | 12 | | 1405/01/03", "more | | | | | | |"}));
        EXPECT_THAT(bank(she, "DocNote F15 F8 Bedehkar Bestankar F12"),
                    ElementsAre("fee|1405/01/02|11|25|0|25", "pay|1405/01/03|12||70|"));
        leaves(she);
    });
}

INSTANTIATE_TEST_SUITE_P(Languages, Reconciliation, testing::Values(1, 2));
// These tests start the application in its default language and name a Persian title outright, so
// the parameter must stay 1.
INSTANTIATE_TEST_SUITE_P(InPersian, BankFiles, testing::Values(1));

}  // namespace
