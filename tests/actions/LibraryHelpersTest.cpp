// Functions of the library whose work a text case can't set up or see: files, currencies, column titles, the window of
// findings.
#include "actions/library/Library.h"
#include "admin/backup/Backup.h"
#include "catalog/Definition.h"
#include "reports/layout/ReportText.h"
#include "support/ModalAnswers.h"
#include "support/OpenCompany.h"
#include "support/QtPrinters.h"
#include "support/Widgets.h"
#include "toolkit/table/GridTable.h"
#include "toolkit/values/Texts.h"

#include <QDir>
#include <QFile>

#include <gtest/gtest.h>

namespace {

// Each test gets a company of its own, with a window and a grid to run library actions on. The
// actions see the grid only after addColumns() has put it into FormInfo.
class LibraryHelpers : public testing::Test, public OpenCompany {
protected:
    CommandWindow window;
    GridTable grid{TableKind::RecordGrid};

    // The first column stays without a name, so the named ones begin at index 1, as the loops and
    // setCell calls of the tests expect.
    void addColumns(const QStringList& names) {
        grid.clearColumns();
        grid.addColumn();
        for (const QString& name : names) {
            TZyColumn& column = grid.addColumn();
            column.FieldName = column.DisplayName = column.Title = name;
        }
        grid.columnsChanged();
        window.FormInfo.Grid = &grid;
    }
    void run(const QString& name, const QString& first = {}) {
        QString result;
        RunAction(window, name, first, {}, {}, result);
    }
    // Writes the layout where LoadReport looks for it and confirms the proposed file with Return.
    // The answer must be queued before the action runs, because the action waits in that window.
    // Errors of the action pass through to the caller, which some tests rely on.
    void loadReport(const QString& text) {
        QFile file(mappedPath("layout.rpt"));
        QDir().mkpath(QFileInfo(file).path());
        // A failed assertion leaves only this helper; the test itself goes on.
        ASSERT_TRUE(file.open(QIODevice::WriteOnly));
        file.write(text.toUtf8());
        file.close();
        ModalAnswers answers;
        answers.then("the proposed file", [](QWidget&) { typeKey(Qt::Key_Return); });
        run("LoadReport", "layout");
    }
    QString inMain(const QString& select) { return local.connection().select(select).text(0, 0); }
};

}  // namespace

TEST_F(LibraryHelpers, CurrenciesTitleTheirColumns) {
    // Currencies are now called c1, c2 and so on, and only those with an odd number are active.
    books.connection().run("Update ExchangeBasic Set ExchangeName='c'+Cast(Sorting As nvarchar(9)), Active=Sorting%2");
    // A "-" stands for a hidden column. The inactive c2 is hidden by ArzTitle, named all the same
    // by ArzTitle1, and gets a general title from ArzTitleSanad. ArzTitle2 leaves A1 to A4 alone
    // and works on A11 and A21. With "3, A" the others stop after A3, so A4 keeps its title.
    const std::pair<const char*, const char*> cases[] = {
        {"ArzTitle", "c1,-,c3,A4,A11,A21"},          {"ArzTitle1", "c1,c2,c3,A4,A11,A21"},
        {"ArzTitleTop", "نرخ,نرخ,ارز 3,A4,A11,A21"}, {"ArzTitleSanad", "c1,ارز 2,c3,A4,A11,A21"},
        {"ArzTitle2", "A1,A2,A3,A4,c1,-"},
    };
    for (const auto& [name, titles] : cases) {
        addColumns({"A1", "A2", "A3", "A4", "A11", "A21"});
        run(name, "3, A");
        QStringList shown;
        for (int index = 1; index < grid.columnCount(); ++index)
            shown += grid.column(index).Visible() ? grid.column(index).Title : QStringLiteral("-");
        EXPECT_EQ(shown.join(u','), QString(titles)) << name;
    }
}

// The place of a currency in CurrencyNames picks the column: dollar is second, so its amounts go
// to ArzMab2 and ArzMabEx2.
TEST_F(LibraryHelpers, EachCurrencyHasItsColumnsAndACreditWins) {
    session().CurrencyNames = {"rial", "dollar"};
    // The first row has only Bedehkar and gives -250. The second has both, and Bestankar wins with
    // 100; the blank before its currency doesn't matter. Yen isn't in the list and gives 0. The 7
    // in ArzMab1 is an old value that must be cleared.
    books.connection().run(
        "Insert Into Documents(ExchangeName, Bedehkar, Bestankar, BedehkarEx, BestankarEx, ArzMab1) "
        "Values ('dollar', 250, 0, 2.5, 0, 7), (' dollar', 250, 100, 0, 1, 7), ('yen', 9, 0, 9, 0, 7)");
    run("LoadArz");
    const auto column = [&](const char* name) {
        return TZyQuery(&books.connection()).ExecSQL("Select * From Documents Order By DocCode", name).join(u' ');
    };
    EXPECT_EQ(column("ArzMab2"), QStringLiteral("-250 100 0"));
    EXPECT_EQ(column("ArzMabEx2"), QStringLiteral("-2.5 1 0"));
    for (const char* other : {"ArzMab1", "ArzMab3"}) EXPECT_EQ(column(other), QStringLiteral("0 0 0"));
}

TEST_F(LibraryHelpers, MissingSerialsAreListed) {
    // Row 0 holds the titles, so six rows take five serials. They are unsorted, 12 comes twice,
    // and 40 lies outside the range from 10 to 15 that is typed below. Neither the double nor the
    // outsider may change the list of gaps.
    addColumns({"Serial"});
    grid.setRowCount(6);
    for (int row = 1; const char* serial : {"40", "12", "10", "15", "12"}) grid.setCell(1, row++, serial);
    QStringList found;
    // Takes the place of the window of findings, so the lines can be compared.
    services().findingsViewer = [&](const QString&, const QStringList& lines) { found = lines; };
    windows.typed = {"10", "15"};
    run("ShowSerialEmpty", "Serial");
    EXPECT_EQ(found, QStringList({"11", "13", "14"}));
}

TEST_F(LibraryHelpers, LayoutUnderTheIdOfAWindowBecomesANewDefinition) {
    // Number and row count are kept from before the load, to show afterwards that the invoice
    // window lost nothing.
    const int invoice = definition("SaleInvoice")->ObjectId;
    const size_t fields = definition(invoice)->rows.size();
    // Every %1 becomes the invoice's id, so the header, the menu entry and the row all refer to a
    // window that exists. The name Label is new, and decides that a definition is added.
    loadReport(QStringLiteral("%1\r\nReportHeader\r\nObjectID~%1|Name~Label|Model~2|\r\nMainMenu\r\n"
                              "MenuCode~7|ObjectID~%1|MenuName~top\r\nMenuCode~8|ParentCode~7|MenuName~below\r\n"
                              "ReportDetail\r\nObjectID~%1|FieldName~کد|PrintVisible~True\r\n")
                   .arg(invoice));
    ASSERT_TRUE(definition("Label"));
    ASSERT_EQ(definition("Label")->rows.size(), 1u);
    EXPECT_EQ(definition("Label")->rows[0].ByName(u"FieldName"), QStringLiteral("کد"));
    EXPECT_EQ(definition(invoice)->rows.size(), fields);
    // Joins through the parent's code instead of asking for 7, so the entries may get other codes
    // as long as "below" still hangs under "top".
    EXPECT_EQ(inMain("Select p.MenuName From MenuDesign m Join MenuDesign p On p.MenuCode=m.ParentCode "
                     "Where m.MenuName='below'"),
              QStringLiteral("top"));
}

TEST_F(LibraryHelpers, LayoutUnderTheIdOfAnotherLayoutLeavesThatAloneAndMayBeOpened) {
    const int other = definition("TransferPaper")->ObjectId;
    // The id belongs to TransferPaper but the name doesn't, so the file must not replace that
    // layout.
    loadReport(QString::number(other) + "\nReportHeader\nName~Label|Model~2\n");
    ASSERT_TRUE(definition("TransferPaper") && definition("Label"));
    EXPECT_FALSE(definition(other)->rows.empty());
    // A new layout would be out of reach without rules that let users view it.
    EXPECT_EQ(
        inMain(sql("Select Count(*) From UserRules Where CanView=1 And ObjectID=%n", definition("Label")->ObjectId)),
        QStringLiteral("2"));
}

// Whoever sends a layout gets no statement run, no window and no entry in a menu.
TEST_F(LibraryHelpers, LayoutFromAFileOnlyReads) {
    for (const char* header :
         {"SqlField~Select 1 As One; Delete From Factor", "SqlField~Select * Into Made From Factor",
          "SqlField~Select 1 As One|SqlField~Select 1 Delete From Factor", "SqlField~Delete From Factor",
          "SqlField~Select 1 As One /* ' */ ; Delete From Factor --' As Two",
          "SqlField~Select * From OpenQuery(far,'x')", "DataSet~Factor; Delete From Factor",
          "DataSet~Select 1 As One Exec ('x')", "Model~1", "Model~2|Model~1"}) {
        // Cleared for each header, so that the count of one message belongs to this header.
        windows.messages.clear();
        loadReport(QStringLiteral("1\nReportHeader\nName~Label|%1\n").arg(header));
        EXPECT_EQ(windows.messages.size(), 1) << header;
        EXPECT_FALSE(definition("Label")) << header;
    }
    const int sales = definition("SaleInvoice")->ObjectId;
    // Here the second Name is one that exists already. The database refuses it, and the invoice
    // window keeps its id.
    EXPECT_THROW(loadReport("1\nReportHeader\nName~Label|Name~SaleInvoice\n"), sqlserver::Error);
    EXPECT_EQ(inMain("Select Count(*) From Objects Where Name='SaleInvoice'"), "1");
    EXPECT_EQ(definition("SaleInvoice")->ObjectId, sales);

    const QString settings = inMain("Select MenuCode From MenuDesign Where MenuCode=6500");
    // The opposite case: a semicolon in a string, an apostrophe in a bracketed name or a comment,
    // and a closing semicolon with nothing but a comment after it are all part of one Select and
    // must be accepted.
    loadReport(
        "1\nReportHeader\nName~Label|SqlField~Select 'a; b' As [it's] /* isn't it? */ From (Select 1 As Two) x; --\nMainMenu\n"
        "MenuCode~7|ParentCode~" +
        settings + "|MenuName~inside\n");
    ASSERT_TRUE(definition("Label"));
    // The file names no model, and the layout becomes one of model 2.
    EXPECT_EQ(definition("Label")->object.ByName(u"Model"), "2");
    // The file asked for a place under an existing menu, but the entry ends up under 0.
    EXPECT_EQ(inMain("Select ParentCode From MenuDesign Where MenuName='inside'"), "0");

    // The layouts that are in the catalog already must pass the same check, or a saved one could
    // not be loaded again.
    const QStringList stored =
        TZyQuery(&local.connection()).ExecSQL("Select ObjectID From Objects Where Model=2", "ObjectID");
    for (const QString& id : stored)
        EXPECT_EQ(reasonAgainst(storedReportText(local.connection(), id.toInt())), "") << id.toStdString();
    // Without this, an empty list would let the loop above pass unnoticed.
    EXPECT_GT(stored.size(), 10);
}

// The next backup may be the one on leaving.
TEST_F(LibraryHelpers, BackupTakesTheScriptsFolderOnlyWhileItsWindowIsOpen) {
    // The state outlives the window, so it is looked at twice: while the window is open, from
    // within the answer, and after Escape has closed it.
    BackupState& state = backupState();
    QString result;
    ModalAnswers answers;
    answers.then("the backup window", [&](QWidget&) {
        EXPECT_EQ(state.BackupAttachmentFolder, "/scans");
        EXPECT_EQ(state.BackupPasswordMode, "password");
        typeKey(Qt::Key_Escape);
    });
    RunAction(window, "Backup", "/scans", "Password", {}, result);
    EXPECT_EQ(state.BackupAttachmentFolder + state.BackupPasswordMode, "");
}

TEST_F(LibraryHelpers, BadLayoutFileLeavesTheOldLayout) {
    const int id = definition("FormChap1")->ObjectId;
    const QString count = sql("Select Count(*) From ObjectRows Where ObjectID=%n", id), before = inMain(count);
    // Has the layout's own id and name, so it replaces the layout. It ends within the rows: a line
    // added to it becomes a second row, and an error there comes after a good row.
    const QString start = QString::number(id) + "\nReportHeader\nName~FormChap1\nMainMenu\nReportDetail\nFieldName~A\n";
    // A file without the expected parts is turned down without an exception; the next three fail
    // with one.
    loadReport("a letter\nto a friend\n");
    EXPECT_THROW(loadReport(start + "Nothing~1\n"), sqlserver::Error);
    EXPECT_THROW(loadReport(start + "PrintVisible~perhaps\n"), std::exception);
    EXPECT_THROW(loadReport("1\nReportHeader\nName~SaleInvoice|Model~2\n"), sqlserver::Error);
    EXPECT_FALSE(definition("SaleInvoice")->rows.empty());
    EXPECT_EQ(inMain(count), before);
    // The same start without a bad line loads and leaves one row, so the failures above were due
    // to the added lines.
    loadReport(start);
    EXPECT_EQ(inMain(count), QStringLiteral("1"));
}
