// The owner changes his program by keys alone, and takes the change to another installation.
#include "admin/definitions/Design.h"
#include "admin/definitions/Package.h"
#include "catalog/Definition.h"
#include "driver/Bookkeeper.h"
#include "driver/Screen.h"
#include "reports/PrintCapture.h"
#include "session/Texts.h"
#include "support/DefinitionRows.h"
#include "support/QtPrinters.h"
#include "toolkit/values/Texts.h"

#include <gtest/gtest.h>
#include <QClipboard>
#include <QGuiApplication>
#include <QTemporaryDir>
#include <QTextBrowser>

namespace {

// The window's caption in a run with default options. Tests that set .language to 2 call the same
// window "Form designer", so a change of caption touches both spellings.
const QString designer = "طراحی فرم";

// The form's page, at the code of its kind or, two fields below, of its variant.
const QString toKind = "Ctrl+1" + QString(" Enter").repeated(16), toVariant = toKind + " Enter Enter";

// Reads one column of the form definitions. ExecSQL picks the column by its name, so the statement
// has to call its result V; no matching row gives an empty list. The list is filled through the
// reference while looks runs, and handed back afterwards.
QStringList catalog(Bookkeeper& she, const QString& statement) {
    QStringList values;
    she.looks([&] { values = mainQuery().ExecSQL(statement, "V"); });
    return values;
}

// Has to run before the other steps of the journey: the printed layout offers this field by its
// caption, the copy of the invoice takes it along, and writesADocument later fills it as
// Master.F3.
void addsAField(Bookkeeper& she) {
    she.opens(designer).enters({"SaleInvoice"}).picture("designer-1-form");
    // Ins starts a new row, and the three entries are its field name, its Persian caption and the
    // second caption that is stored as RowCaption2. The queries below look for that last one.
    she.presses("Ctrl+2 Home Ins").enters({"F3", "شماره بارنامه", "Waybill"}).picture("designer-2-fields");
    // Asked before Ctrl+S on purpose: what is typed in the designer stays out of the catalog until
    // it is saved. The same query after the save has to find the row.
    EXPECT_EQ(catalog(she, "Select RowCaption2 V From ObjectRows Where ObjectID=5101 And FieldName='F3'"),
              QStringList());
    she.presses("Ctrl+S").isIn(designer);
    EXPECT_EQ(catalog(she, "Select RowCaption2 V From ObjectRows Where ObjectID=5101 And FieldName='F3'"),
              QStringList{"Waybill"});
    she.presses("Esc");
}

// The new field is offered under its caption.
void putsItOnThePrintedLayout(Bookkeeper& she) {
    // Types just the second word of the caption "شماره بارنامه", which is enough to get the new
    // field. FormChap1 is a layout of its own, so it is opened and saved apart from SaleInvoice.
    she.opens("طراحی گزارش").enters({"FormChap1"}).presses("Ins").enters({"بارنامه"}).presses("Shift+Left");
    she.picture("designer-report-field").presses("Ctrl+S Esc");
}

// Copies the sale invoice with its new field and makes it reachable from the menu. The copy keeps
// the kind of its source and differs by variant 300, which is how its documents are later told
// from plain invoices that have variant 0.
void givesACopyAMenuEntry(Bookkeeper& she) {
    she.opens(designer)
        .enters({"SaleInvoice"})
        .presses("Ctrl+K")
        .isIn("رونوشت")
        .enters({"Wholesale"})
        .isIn(designer)
        .picture("designer-copy")
        .enters({"فروش عمده", "Wholesale"})
        .presses(toVariant)
        .enters({"300"})
        .presses("Ctrl+S");
    // Down and Ins put the new entry second in the trade menu, which the journey checks with
    // MenuOrder=2. The entry needs an action before it opens anything, so the next line gives it
    // the name of the copy.
    she.presses("Ctrl+F").enters({"TradeMenu"}).presses("Ctrl+4 Down Ins").enters({"فروش عمده", "Wholesale", ""});
    // The action has a window of its own: Ctrl+Enter takes the text back to the designer, and
    // nothing is stored until the Ctrl+S that follows the shortcut Alt+W.
    she.presses("F2").isIn("کار").types("Wholesale").presses("Ctrl+Enter").isIn(designer);
    she.presses("Enter Alt+W").picture("designer-4-menus").presses("Enter Ctrl+S Esc");
}

// Proves the copy at work beside the original: a purchase, a plain sale and a sale with the copy,
// then the print of the last one. It counts on the field, the layout and the menu entry from the
// steps before.
void writesADocument(Bookkeeper& she) {
    // M3 is the price that a sale proposes. The sales below leave the price empty, so the 900 here
    // decides their sums.
    she.books("Insert Into Material (MaterialCode,MaterialName,M3,ParentCode) Values ('100001','Pen',900,'10')");
    // Ten pens come in first, so that the one and the four sold afterwards are in stock.
    she.opens("فاکتور خرید").enters({"103001", "@MaterialCode", "100001", "10", "700", ""}).presses("Ctrl+S Esc");
    she.opens("فاکتور فروش").enters({"103001", "@MaterialCode", "100001", "1", "", ""}).presses("Ctrl+S Esc");
    she.opens("فروش عمده").isIn("فروش عمده");
    // The copy's window must show its own caption. The word sought here belongs to the captions of
    // the purchase and sale invoices, so finding it would mean that the title still came from the
    // source.
    she.looks([] { EXPECT_FALSE(topWindow().windowTitle().contains("فاکتور")); });
    // An entry that begins with @ goes to the field of that name, and the next one is its value.
    // B-771 thus lands in the field that addsAField made, and four pens are sold.
    she.enters({"@Master.F3", "B-771", "100001", "4", "", ""});
    she.presses("Ctrl+S").sees("Master.SanadNum", "1").picture("designer-copy-at-work");
    // Both sales have kind 9 and share one series of numbers, 1 and 2, though their variants
    // differ. The sums are 1 x 900 = 900 and 4 x 900 = 3600, and the plain invoice has nothing in
    // F3.
    EXPECT_EQ(she.books("Select FactorNum,VType,F3,SumFactor From Factor Where AType=9 Order By FactorId"),
              QStringList({"1 | 0 |  | 900", "2 | 300 | B-771 | 3600"}));
    // The capture has to be there before Ctrl+P and go after its text was read. An optional lets
    // it begin in one looks and end in another, with the key press between them.
    std::optional<PrintCapture> paper;
    she.looks([&] { paper.emplace(); });
    she.presses("Ctrl+P").looks([&] {
        // Caption and value have to stand together on the paper: the caption comes from the
        // changed definition, the value from the document, and their place from the layout
        // FormChap1, which the copy uses as well.
        EXPECT_TRUE(paper->last().text().contains("شماره بارنامه: B-771")) << qPrintable(paper->last().text());
        paper.reset();
    });
    she.presses("Ctrl+F10").isIn("مشخصات فرم").reads("1.02").picture("designer-details").presses("Esc Esc");
}

// Lists know only the program's forms, and a voucher line the number that the form had on the computer that posted it.
void findsItAgain(Bookkeeper& she) {
    // Invoice 2 is the one written with the copy. The list of sales has to show it among the plain
    // ones and open it in the copy's window, where its extra field can be seen.
    she.chooses("فهرست فروش").isIn("فهرست").presses("Ctrl+Enter").isIn("فهرست").goesTo("FactorNum", "2");
    she.presses("Enter").isIn("فروش عمده").sees("Master.F3", "B-771").presses("Esc Esc");
    // Puts another form's number into the posted lines of variant 300. Enter on such a line has to
    // come to the copy all the same, so the way back can't rest on ObjectNum.
    she.books("Update Documents Set ObjectNum=5106 Where VType=300");
    she.opens("فروش عمده").presses("Ctrl+End F7").isIn("گردش حساب").goesTo("MadrakNo", "2");
    she.presses("Enter").isIn("فروش عمده").sees("Master.F3", "B-771").presses("Esc Esc Esc");
}

TEST(FormDesigner, AColumnThatIsHiddenIsNotPrinted) {
    Bookkeeper::works({.language = 2}, [](Bookkeeper& she) {
        // Prints the sales list and tells whether the column's heading is on the paper. It also
        // insists on the amount 900, since an empty page would lack the heading too and pass for a
        // hidden column.
        const auto printsCustomers = [&] {
            std::optional<PrintCapture> paper;
            she.looks([&] { paper.emplace(); });
            she.chooses("Sales list").isIn("Sales list").presses("Ctrl+Enter").isIn("Sales list").presses("Ctrl+P Esc");
            QString text;
            // The text is copied out before the capture is dropped. Each call makes a new capture,
            // so the second print can't be mistaken for the first.
            she.looks([&] { text = paper->last().text(), paper.reset(); });
            EXPECT_TRUE(text.contains("900")) << qPrintable(text);
            return text.contains("Account name");
        };
        // One of these is sold at the price in M3, which puts the 900 on the list that
        // printsCustomers looks for.
        she.books("Insert Into Material (MaterialCode,MaterialName,M3,ParentCode) Values ('990001','Repair',900,'99')");
        she.opens("Sale invoice").enters({"103001", "@MaterialCode", "990001", "1", "", ""}).presses("Ctrl+S Esc");
        EXPECT_TRUE(printsCustomers());
        she.opens("Form designer").enters({"SalesList"}).presses("Ctrl+2").types("Account name");
        // Nine Enters in all lead to the setting that Space switches. The way is counted, so a
        // field put in before that setting on the page makes the number wrong.
        she.presses("Enter" + QString(" Enter").repeated(8) + " Space")
            .picture("designer-column")
            .presses("Ctrl+S Esc");
        EXPECT_FALSE(printsCustomers());
    });
}

// The first run makes the change, uses it and writes a package; the second begins without it,
// reads the package, refuses to read it again, and deletes the form. Between the two go just the
// package file and the rows in made.
TEST(FormDesigner, AChangedCopyOfTheInvoiceWorksAndTravels) {
    const QTemporaryDir stick;
    const QString package = stick.filePath("w.dll");
    // The stored rows of both the form and its layout, in one list. It is called in each of the
    // two runs, and equal lists mean that nothing was lost or altered on the way.
    const auto travelling = [] { return definitionRows("Wholesale") + definitionRows("FormChap1"); };
    QStringList made;
    Bookkeeper::works({}, [&](Bookkeeper& she) {
        addsAField(she);
        putsItOnThePrintedLayout(she);
        givesACopyAMenuEntry(she);
        EXPECT_EQ(catalog(she, "Select ShortCut V From MenuDesign Where ParentCode=6100 And MenuOrder=2"),
                  QStringList{"Alt+W"});
        writesADocument(she);
        findsItAgain(she);
        // The package is begun at Wholesale, and FormChap1 is added to it by name. That makes the
        // two forms that the import reports.
        she.opens(designer)
            .enters({"Wholesale"})
            .presses("Ctrl+6")
            .enters({"FormChap1"})
            .picture("designer-6-packages");
        // Ctrl+A selects what the file field already holds, so that the typed path replaces it and
        // isn't added to it.
        she.presses("Ctrl+E").isIn("بسته").presses("Ctrl+A").enters({package}).notices("w.dll").isIn(designer).presses(
            "Esc");
        she.looks([&] { made = travelling(); });
    });
    // Two empty lists would be equal as well. The assertion ends the test here if the first run
    // brought hardly any rows, before the comparison could mean nothing.
    ASSERT_GT(made.size(), 40);
    Bookkeeper::works({}, [&](Bookkeeper& she) {
        she.opens(designer).presses("Ctrl+6 Ctrl+I").isIn("بسته").enters({package});
        // Wholesale is new in this installation, but the layout FormChap1 is there from the start.
        // Hence one question, about the layout, and Y lets the packaged one take its place.
        she.reads("FormChap1").presses("Y").notices("2 فرم").isIn(designer);
        she.looks([&] { EXPECT_EQ(travelling(), made); });
        // The second time both forms exist, so there are two questions. Each is answered with N.
        she.presses("Ctrl+I").isIn("بسته").enters({package}).reads("جایگزین").presses("N").reads("جایگزین").presses(
            "N");
        // Deleting takes the whole definition: the check after it finds no row of Wholesale left.
        she.presses("Ctrl+F").enters({"Wholesale"}).presses("Ctrl+Shift+D").isIn("").presses("Y Esc");
        she.looks([&] { EXPECT_EQ(definitionRows("Wholesale"), QStringList()); });
    });
}

TEST(FormDesigner, AMistakeInAScriptIsNamedBeforeSavingAndReloadingUndoesIt) {
    Bookkeeper::works({.language = 2}, [](Bookkeeper& she) {
        QStringList before;
        // The stored rows as they were, for the comparison at the end. It shows that neither the
        // declined save nor the reload left anything in the catalog.
        she.looks([&] { before = definitionRows("SaleInvoice"); });
        she.opens("Form designer")
            .enters({"SaleInvoice"})
            .presses("Ctrl+Tab Down Down")
            .picture("designer-2-fields-en");
        she.presses("Ctrl+4 Ins")
            .enters({"x", "", ""})
            .presses("F2")
            .isIn("Action")
            .presses("Ctrl+F")
            .enters({"SaveToMaster"});
        // The misspelt command goes on a line of its own below the script that was found. The
        // message has to come while the script is still being written, not just on saving.
        she.presses("End Enter").types("Prnt#;;#").reads("no command \"Prnt\"").picture("designer-script-en");
        // The script window lets the mistake through to the designer, but saving names it again as
        // a question. N keeps the form unsaved, so that there is something for Ctrl+R to drop.
        she.presses("Ctrl+Enter").isIn("Form designer").presses("Ctrl+S").reads("no command \"Prnt\"").presses("N");
        she.presses("Ctrl+R").reads("Drop the changes").presses("Y Esc");
        she.looks([&] { EXPECT_EQ(definitionRows("SaleInvoice"), before); });
    });
}

TEST(FormDesigner, AWrongNameInAPostingRuleIsNamedBeforeSaving) {
    Bookkeeper::works({.language = 2}, [](Bookkeeper& she) {
        she.opens("Form designer")
            .enters({"SaleInvoice"})
            .presses("Ctrl+5 Ins")
            .enters({"[Sandogh]", "Master.SumFactr"});
        // The name lacks the o of SumFactor. N declines the save, the rule stays typed but
        // unsaved, and so Esc has to ask once more before the window closes.
        she.presses("Ctrl+S").reads("nothing is named \"Master.SumFactr\"").picture("designer-wrong-name").presses("N");
        she.presses("Esc").reads("Save").presses("N");
        EXPECT_EQ(catalog(she, "Select Bedehkar V From ObjectDoc Where Bedehkar='Master.SumFactr'"), QStringList());
    });
}

TEST(FormDesigner, TryingTheVoucherTellsWhatIsWrongWithIt) {
    Bookkeeper::works({.language = 2}, [](Bookkeeper& she) {
        she.books("Insert Into Material (MaterialCode,MaterialName,M3,ParentCode) Values ('99001','Repair',900,'99')");
        // Gives the trial a stored invoice to work on: four at 900 each, 3,600 together.
        she.opens("Sale invoice").enters({"103001", "@MaterialCode", "99001", "4", "", ""}).presses("Ctrl+S Esc");
        // The extra rule is wrong twice over. Account 103 has accounts below it, such as 103001,
        // and its debit of Sum(Price), 3,600, has no credit against it, so the trial finds the
        // voucher short by just that amount.
        she.opens("Form designer").enters({"SaleInvoice"}).presses("Ctrl+5 Ins").enters({"103", "Sum(Price)"});
        she.presses("Ctrl+T").reads("Account 103 doesn't exist or has accounts below it").reads("it lacks 3,600");
        she.presses("Esc Esc").reads("Save").presses("N");
    });
}

TEST(FormDesigner, AScriptThatIsCopiedFromTheHelpWorks) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        she.opens(designer).presses("F1").isIn("راهنما");
        // The copy keys act on whatever has the focus, so the help text gets it directly; after
        // that all goes by keys again.
        she.looks([] { topWindow().findChild<QTextBrowser*>()->setFocus(); });
        she.presses("Ctrl+A Ctrl+C").looks([] {
            const QString copied = QGuiApplication::clipboard()->text();
            // The space before the command is part of what is sought. If the test fails, the first
            // 500 characters of the clipboard are shown, enough to see what was copied instead.
            EXPECT_TRUE(copied.contains(" Math#FC18;[Price]")) << qPrintable(copied.left(500));
        });
        she.presses("Esc Esc");
    });
}

TEST(FormDesigner, AnImportListsNamesThatNobodyKnowsAndGoesOn) {
    const QTemporaryDir stick;
    const QString package = stick.filePath("hire.dll");
    Bookkeeper::works({.language = 2}, [&](Bookkeeper& she) {
        // Makes the package in code, since the designer would ask about the unknown name. The
        // order counts: exportPackage finds the form by its name, so it must be stored first, and
        // it is deleted at the end so that the import meets a form it doesn't have.
        she.looks([&] {
            Design hire = copyOfDesign(*loadDesign("SaleInvoice"), "Hire");
            // Changes the first posting rule, so SaleInvoice has to have at least one. RentDayz is
            // meant to be a name that no field has.
            setValue(hire.rules.front(), "Bedehkar", "Master.RentDayz");
            const int id = storeDesign(hire);
            exportPackage(package, {"Hire"});
            deleteDesign(id);
        });
        she.opens("Form designer").presses("Ctrl+6 Ctrl+I").isIn("Package").enters({package}).isIn("To check");
        she.picture("designer-import-names").presses("Esc").isIn("Form designer").presses("Esc");
        // The list of names is for information: closing it with Esc doesn't take the import back,
        // and the form is stored.
        EXPECT_EQ(catalog(she, "Select Name V From Objects Where Name='Hire'"), QStringList{"Hire"});
    });
}

TEST(FormDesigner, AnOlderFormThatComesBackNamesWhatGoesWithIt) {
    const QTemporaryDir stick;
    const QString package = stick.filePath("old.dll");
    Bookkeeper::works({.language = 2}, [&](Bookkeeper& she) {
        const auto fields = [&] {
            return catalog(she, "Select RowCaption2 V From ObjectRows Where ObjectID=5101 And FieldName='F3'");
        };
        // Exported before the field is added, so the package holds the invoice without F3.
        // Exported later, it would have nothing to take away.
        she.looks([&] { exportPackage(package, {"SaleInvoice"}, SharedScripts::WhereMissing); });
        she.opens("Form designer").enters({"SaleInvoice"}).presses("Ctrl+2 Home Ins").enters({"F3", "x", "Waybill"});
        she.presses("Ctrl+S Ctrl+6 Ctrl+I").isIn("Package").enters({package});
        // The question names what would be lost by its caption, Waybill. N has to leave the field
        // alone, and the second import, answered with Y, has to remove it.
        she.reads("Replace it?").reads("Fields: Waybill").picture("designer-losses").presses("N");
        EXPECT_EQ(fields(), QStringList{"Waybill"});
        she.presses("Ctrl+I").isIn("Package").enters({package}).reads("Waybill").presses("Y Esc");
        EXPECT_EQ(fields(), QStringList());
    });
}

TEST(FormDesigner, EntriesAndRulesMoveAndGo) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        // Ctrl+Down moves the first entry, 6101, behind 6102, and Ctrl+Ins puts a new one beneath
        // it instead of beside it.
        she.opens(designer).enters({"TradeMenu"}).presses("Ctrl+4 Down Ctrl+Down Ctrl+Ins").types("below");
        she.presses("Ctrl+4 Down Down Down Ctrl+D Ctrl+S")  // the quick sales, with all below them
            .reads("نام فرمی که باز می‌کند خالی است")
            .presses("Y");
        EXPECT_EQ(catalog(she, "Select MenuCode V From MenuDesign Where ParentCode=6100 Order By MenuOrder").mid(0, 5),
                  QStringList({"6102", "6101", "6103", "6104", "6105"}));
        // Asks for the entries under both parents at once. The new one is all that may be found;
        // anything else would be left over from what was deleted.
        EXPECT_EQ(catalog(she, "Select MenuCaption V From MenuDesign Where ParentCode In (6101,6150)"),
                  QStringList{"below"});
        // Here the save comes from the question on closing, not from Ctrl+S. The rules are read by
        // ObjectDocId, so the moved rule has to show in the order of those numbers.
        she.presses("Ctrl+F").enters({"SaleInvoice"}).presses("Ctrl+5 Ctrl+Down Esc").reads("ذخیره").presses("Y");
        EXPECT_EQ(catalog(she, "Select Bedehkar V From ObjectDoc Where ObjectID=5101 Order By ObjectDocId").mid(0, 2),
                  QStringList({"Master.T0", "Master.C1"}));
    });
}

TEST(FormDesigner, ANewFormNeedsAFreeNameAndNamedFields) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        // Written small on purpose: the name is taken by the form Ledger, and a difference in case
        // doesn't make it free.
        she.opens(designer).presses("Ctrl+N").isIn("فرم جدید").enters({"ledger"}).reads("وجود دارد");
        she.presses("Ctrl+N")
            .isIn("فرم جدید")
            .enters({"Notes"})
            .isIn(designer)
            .presses("Ctrl+3 Ins")
            .enters({"G", "گروه"});
        // A field without a name stops the save. The entries that follow go straight into the name
        // that is lacking, and the next Ctrl+S goes through.
        she.presses("Ctrl+2 Ins Ctrl+S").reads("نام ندارد").enters({"A"}).presses("Ctrl+Down Ctrl+S Esc");
        // Groups and fields come from two pages of the designer but lie in the same table, where
        // ClassName tells them apart.
        EXPECT_EQ(
            catalog(
                she,
                "Select ClassName+' '+RowName V From ObjectRows Where ObjectID In (Select ObjectID From Objects Where Name='Notes') Order By 1"),
            QStringList({"Group G", "Row A"}));
    });
}

TEST(FormDesigner, TemplatesOpenFromADocumentAndAreTriedOnIt) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        she.books("Insert Into Material (MaterialCode,MaterialName,M3,ParentCode) Values ('100001','Pen',900,'10')");
        // Gives the purchase invoice a shortcut of its own by a row in the menu table, before the
        // invoice is opened. Ctrl+W then leads from the document to the designer, at the form of
        // that document.
        she.looks([] {
            DmLocal().connection().run(
                "Insert Into MenuDesign (ObjectID,MenuCaption,ShortCut,MenuEvent,MenuEventP3) "
                "Select ObjectID,'rules','Ctrl+W','ShowForm','5' From Objects Where Name='PurchaseInvoice'");
        });
        she.opens("فاکتور خرید")
            .enters({"103001", "@MaterialCode", "100001", "10", "700", ""})
            .presses("Ctrl+W")
            .isIn("PurchaseInvoice");
        // The invoice is typed but not saved, and the trial reckons with it as it stands: 10 x 700
        // = 7,000 on both sides.
        she.picture("designer-5-templates")
            .presses("Ctrl+T")
            .reads("جمع بدهکار 7,000، جمع بستانکار 7,000")
            .picture("designer-trial");
        she.presses("Esc Esc Esc").reads("ذخیره").presses("Y");
        // A trial only shows its voucher. No line may have reached the books, neither from it nor
        // from closing the windows.
        EXPECT_EQ(she.books("Select Count(*) From Documents"), QStringList{"0"});
    });
}

TEST(FormDesigner, RulesAreTriedOnTheNewestStoredDocument) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        // The return type is written out because a lambda with plain deduction would return a copy
        // of the Bookkeeper, and the calls chained to it would go to that copy.
        const auto tries = [&](const QString& form) -> Bookkeeper& {
            return she.opens(designer).enters({form}).presses("Ctrl+5 Ctrl+T");
        };
        she.books("Insert Into Material (MaterialCode,MaterialName,M3,ParentCode) Values ('100001','Pen',900,'10')");
        tries("PurchaseInvoice").reads("هنوز برگه‌ای با این فرم ثبت نشده").presses("Esc");
        she.opens("فاکتور خرید").enters({"103001", "@MaterialCode", "100001", "10", "700", ""}).presses("Ctrl+S Esc");
        she.opens("دریافت گروهی").enters({"@SubjectCode", "103001", "@Price", "500000"}).presses("Ctrl+S Esc");
        // Counted after both documents are stored and before they are tried, so that any
        // difference at the end can come from the trials alone.
        const QStringList before = she.books("Select Count(*) From Documents");
        tries("PurchaseInvoice")
            .reads("فاکتور خرید 1")
            .reads("جمع بدهکار 14,000، جمع بستانکار 14,000")
            .picture("designer-trial-stored")
            .presses("Esc Esc");
        // Nothing was changed in the form, so closing it leads to the main window without a
        // question about saving.
        tries("GroupReceipt").reads("جمع بدهکار 500,000، جمع بستانکار 500,000").presses("Esc Esc").isInMainWindow();
        EXPECT_EQ(she.books("Select Count(*) From Documents"), before);
    });
}

TEST(FormDesigner, PagesAnswerTheirKeysAfterASave) {
    Bookkeeper::works({.language = 2}, [](Bookkeeper& she) {
        she.opens("Form designer").enters({"SaleInvoice"}).presses("Ctrl+4 Ins").enters({"mine"});
        // Each Ctrl+S is followed at once by the key of another page. If the save took the focus
        // away, the group or the voucher lines wouldn't be reached.
        she.presses("Ctrl+S Ctrl+3 Ins").enters({"G"}).presses("Ctrl+S Ctrl+5").reads("Voucher line");
        she.presses("Esc").isInMainWindow();
    });
}

TEST(FormDesigner, AReceiptIsReadBackAfterItsFormWasChanged) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        // Pages back to the receipt and checks its cash account and its row. It runs after each of
        // the two changes, since both touch what links posted lines to the form's rules.
        const auto readsItBack = [&] {
            she.opens("دریافت گروهی").presses("Ctrl+PgUp").sees("Main.FC7", "110001");
            she.seesRows("SubjectCode | Price", {"103001 | 500000"}).presses("Esc");
        };
        she.opens("دریافت گروهی").enters({"@SubjectCode", "103001", "@Price", "500000"}).presses("Ctrl+S Esc");
        // Swaps the first two posting rules after the receipt was booked. Its lines were written
        // under the former order and must still be read into the right fields.
        she.opens(designer).enters({"GroupReceipt"}).presses("Ctrl+5 Ctrl+Down Ctrl+S Esc");
        readsItBack();
        // Gives all lines the same RowName, so that it no longer says which rule a line came from.
        she.books("Update Documents Set RowName='1'");  // as in a company that wasn't open
        readsItBack();
    });
}

TEST(FormDesigner, AsksBeforeItOverwritesAnothersWorkAndKeepsAFormWithDocuments) {
    Bookkeeper::works({.language = 2}, [](Bookkeeper& she) {
        she.opens("Form designer").enters({"SaleReturn", "mine"}).picture("designer-1-form-en");
        // Stores another caption while hers is typed but unsaved. This goes past the window, as a
        // colleague's save would, and her Ctrl+S has to notice it.
        she.looks([] {
            Design others = *loadDesign("SaleReturn");
            setValue(others.object, "Caption", "theirs");
            storeDesign(others);
        });
        she.presses("Ctrl+S").reads("meanwhile").presses("N");
        EXPECT_EQ(catalog(she, "Select Caption V From Objects Where Name='SaleReturn'"), QStringList{"theirs"});
        // The statement runs in the books, so the form's table is named with its database. One
        // document of the same type and kind is enough to keep the form from being deleted.
        she.books("Insert Into Factor (SType,AType) Select SType,AType From VOK.dbo.Objects Where Name='SaleReturn'");
        she.presses("Ctrl+Shift+D").reads("can't be deleted").presses("Ctrl+R").isIn("").presses("Y Esc");
    });
}

TEST(FormDesigner, AsksAlsoWhenAnotherOneHasSavedWhatHeOpenedBeforeHer) {
    Bookkeeper::works({.language = 2}, [](Bookkeeper& she) {
        std::optional<Design> others;
        // Loaded before her first save and stored after it, so his copy is older than her work.
        // Her own save must not make the designer overlook his.
        she.looks([&] { others = loadDesign("SaleReturn"); });
        she.opens("Form designer").enters({"SaleReturn", "mine"}).presses("Ctrl+S");
        she.looks([&] {
            setValue(others->object, "Caption", "theirs");
            storeDesign(*others);
        });
        she.presses("Ctrl+1").types("mine again").presses("Ctrl+S").reads("meanwhile").presses("N");
        EXPECT_EQ(catalog(she, "Select Caption V From Objects Where Name='SaleReturn'"), QStringList{"theirs"});
        she.presses("Esc").reads("Save").presses("N");
    });
}

// Nothing would open them, and sales would no longer take goods out of the stock.
TEST(FormDesigner, AFormWithDocumentsKeepsItsKindAndACopyTakesAVariant) {
    Bookkeeper::works({.language = 2}, [](Bookkeeper& she) {
        // Kind and variant of a form as one text, such as "9 0" for the sale invoice.
        const auto kindOf = [&](const char* form) {
            return catalog(
                she, sql("Select Cast(AType As varchar(9))+' '+Cast(VType As varchar(9)) V From Objects Where Name=%s",
                         form));
        };
        // One document of kind 9 and variant 0, the pair of the sale invoice, so that changing the
        // kind would cut it off from its form.
        she.books("Insert Into Factor (SType,AType,VType) Values (1,9,0)");
        she.opens("Form designer").enters({"SaleInvoice"}).presses(toKind).enters({"310"}).picture("designer-kind");
        she.presses("Ctrl+S").reads("nothing would open them").isIn("Form designer");
        EXPECT_EQ(kindOf("SaleInvoice"), QStringList{"9 0"});
        she.presses("Ctrl+R").isIn("").presses("Y Ctrl+K").isIn("Copy").enters({"Rentals"}).isIn("Form designer");
        // The same number that the invoice was refused is allowed for a copy without documents,
        // but the save still asks, as the program doesn't know kind 310. N leaves it unstored.
        she.reads("from 300 to 399").presses(toKind).enters({"310"}).presses("Ctrl+S").reads("doesn't know the kind");
        // Starts at the kind and passes the field between with an empty entry: 9 is the kind
        // again, and 300 the variant two fields below.
        she.presses("N").presses(toKind).enters({"9", "", "300"}).presses("Ctrl+S");
        EXPECT_EQ(kindOf("Rentals"), QStringList{"9 300"});

        // Known by its variant: rows of another one would be booked again by each save.
        she.presses("Ctrl+F").enters({"PayrollSheet"}).presses("Ctrl+K").isIn("Copy").enters({"Wages"});
        she.isIn("Form designer").presses(toVariant).enters({"300"}).presses("Ctrl+S").reads("keeps both");
        she.presses(toVariant).enters({"1"}).presses("Ctrl+S Esc");
        EXPECT_EQ(kindOf("Wages"), QStringList{"131 1"});
    });
}

TEST(FormDesigner, NeedsTheRightToOpenAndToStore) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        // Takes an assignment such as CanEdit=0. It goes in by %c as it is, while %s, as in
        // kindOf, makes a quoted value.
        const auto grants = [&](const char* rights) {
            she.looks([&] { DmLocal().connection().run(sql("Update UserRules Set %c Where ObjectID=53", rights)); });
        };
        grants("CanEdit=0");
        // Without the right to edit, the form can still be opened and typed in; the refusal comes
        // on saving. The message is simplified because its line breaks needn't match those on the
        // screen.
        she.opens(designer).enters({"Ledger", "mine"}).presses("Ctrl+S").reads(messageText(13).simplified());
        she.presses("Esc").reads("ذخیره").presses("N");
        EXPECT_EQ(catalog(she, "Select Name V From Objects Where Caption='mine'"), QStringList());
        grants("CanView=0");
        // Uses chooses and not opens, since no designer is expected to come up, just the message.
        she.chooses(designer).reads(messageText(13).simplified()).presses("Esc");
    });
}

}  // namespace
