// What the browser does with things that cases can't set up: copies of the books, other windows' grids, the mouse.
#include "actions/engines/handover/SharedGrid.h"
#include "forms/FormRegistry.h"
#include "forms/accounts/AccountsKind.h"
#include "forms/accounts/browser/BrowserWindow.h"
#include "sheets/GridExport.h"
#include "support/ModalAnswers.h"
#include "support/OpenCompany.h"
#include "support/Widgets.h"
#include "toolkit/grids/ZyRStringGrid.h"
#include "toolkit/grids/ZyStringGrid.h"

#include <QApplication>
#include <QDialog>
#include <QFile>
#include <QKeyEvent>
#include <QToolButton>

#include <gtest/gtest.h>

// Only a key that comes as from the desktop changes which modifiers count as held.
void qt_handleKeyEvent(QWindow*, QEvent::Type, int key, Qt::KeyboardModifiers, const QString&, bool repeats,
                       ushort count);

namespace {

// The number of the accounts, 553, is also written out in the statements below that take rights
// away, so both have to change together.
constexpr int picker = 110, accounts = 553, goods = 5022, prices = 5023;

// The fixture itself plays the documents and vouchers that the browser talks to. Goods that the
// browser hands over land in the grid "document", and vouchers that it opens are noted in
// "vouchersShown", so tests can look at both without the real windows.
class Browser : public testing::Test, Documents, Vouchers {
protected:
    Browser() {
        registerAccountWindows(registry);
        services().documents = this;
        services().vouchers = this;
        // This takes the place of the dialog for a record: it types a name and confirms. Tests
        // that need a refusal put their own function here.
        services().editRecord = [](const QString&, TZyColumnList& lines, TFormMode) {
            lines.ColumnByField(u"SubjectName")->setValue("typed");
            return true;
        };
        // The first column has no field, as in the browser's other grids; the goods are written by
        // field name into the three columns after it.
        document.table().addColumn();
        for (const char* field : {"MaterialCode", "MaterialName", "FCount"}) {
            TZyColumn& column = document.table().addColumn();
            column.FieldName = column.DisplayName = field;
        }
        document.table().columnsChanged();
        // The names are not in alphabetical order and two goods share a parent name, so that
        // sorted and unsorted rows, and ties, can be told apart.
        companyQuery().RunSQL(
            "Insert Into Material (MaterialCode,MaterialName,ParentCode,ParentName) Values "
            "('100001','tea','10','b'),('100002','salt','10','a'),('100003','rice','10','b')");
    }

    // A test that opens a second window has to reset "window" first. The registry is asked before
    // the old window is let go, and it would hand out the very one that is then deleted. The grid
    // returned belongs to the window and ends with it.
    GridTable& open(int objectId, const QString& code, const char* className = "FrmGetSubject") {
        window.reset(static_cast<BrowserWindow*>(registry.instance(className)));
        window->prepare(objectId, {}, {});
        window->runEvent({"ShowSubject", code});
        return window->grid().table();
    }
    // The modifiers stay held until the next call, so each use needs a second one with NoModifier.
    // The window must have been shown before, otherwise it has no handle to send the key to.
    void hold(Qt::KeyboardModifiers modifiers) {
        qt_handleKeyEvent(window->windowHandle(), QEvent::KeyPress, Qt::Key_F24, modifiers, {}, false, 1);
    }
    // Every button whose tooltip contains the hint is clicked. A hint that fits none clicks
    // nothing, which shows only in what the test expects afterwards.
    void pressButton(const QString& hint) {
        for (QToolButton* button : window->findChildren<QToolButton*>())
            if (button->toolTip().contains(hint)) button->click();
    }
    static void addField(GridTable& grid, const QString& field) {
        TZyColumn& column = grid.addColumn();
        column.FieldName = column.DisplayName = field;
        grid.columnsChanged();
    }
    // Row 0 holds the titles and is left out. Empty cells are dropped, so an unused last row
    // doesn't count, but neither does a gap between filled rows.
    static QStringList cells(const GridTable& grid, const char16_t* field) {
        QStringList all;
        for (int row = 1; row < grid.rowCount(); ++row) all << grid.GetByField(field, row);
        all.removeAll(QString());
        return all;
    }
    // The statement has to call its result column V, because that is the column read.
    QStringList values(const QString& statement) { return companyQuery().ExecSQL(statement, "V"); }
    // No test may end with an error shown, even where its own expectations hold.
    void TearDown() override { EXPECT_EQ(company.windows.errors, QStringList()); }

    // The window is declared after the company, the registry and the document, so it is destroyed
    // before all three, while what it works with is still there.
    OpenCompany company;
    FormRegistry registry;
    TZyStringGrid document;
    std::unique_ptr<BrowserWindow> window;
    QStringList vouchersShown;

private:
    void ShowFromSanad(const DocumentToShow&) override {}
    // The interface asks from a const method for a grid that will be written to, hence the cast.
    GridTable* onShow() const override { return &const_cast<TZyStringGrid&>(document).table(); }
    QString SaveToMaster() override { return {}; }
    void RefreshTop() override {}
    void ShowForm(const VoucherToShow& voucher) override { vouchersShown << voucher.SanadNum + '/' + voucher.Sal; }
    void DocumentDetail(const VoucherLine&) override {}
    bool Visible() const override { return false; }
};

TEST_F(Browser, TheRemoteCopyGetsANewBankAfterTheCommitAndNothingOfOneThatFailed) {
    companyQuery().RunSQL("Update Dictionary Set DicValue='on' Where DicName='WSModel'");
    // The options are read again here, else the changed entry in the dictionary would go
    // unnoticed.
    company.books.SetOptions();
    QStringList sent;
    services().sendToMirror = [&](const QString& statement) { sent << statement; };
    open(accounts, "102");
    window->runEvent({"Insert", "SubjectCode"});
    // The filter finds any statement that contains this text, so tables whose names merely begin
    // with Subject are counted too.
    EXPECT_EQ(sent.filter("Insert Into Subject", Qt::CaseInsensitive).size(), 3);
    EXPECT_EQ(sent.filter("SubjectF ").size(), 0);

    sent.clear();
    // Without this table the insert can't be completed, and nothing of it may reach the mirror.
    companyQuery().RunSQL("Drop Table Log");
    // The dialog is confirmed once and refused the second time. A function that kept saying yes
    // could be asked again after each failure without end.
    services().editRecord = [asked = 0](const QString&, TZyColumnList&, TFormMode) mutable { return ++asked == 1; };
    window->runEvent({"Insert", "SubjectCode"});
    EXPECT_EQ(std::exchange(company.windows.messages, {}).size(), 1);
    EXPECT_EQ(sent, QStringList());
}

TEST_F(Browser, TheLocalCopyGetsAndLosesACode) {
    companyQuery().RunSQL("Create Database VOKSimpleLocal");
    // The copy is made before the company is opened again with the marker set, so the local
    // database already has its accounts when the first change arrives.
    companyQuery().RunSQL("Select * Into VOKSimpleLocal.dbo.Subject From Subject");
    setMarker(Marker::LocalServer);
    company.books.OpenDataBase("VOKSimple");
    // Group 103 has 103001 already, so the new account gets 103002. Its name is the one typed by
    // the fixture's dialog.
    const QString copied = "Select SubjectName As V From VOKSimpleLocal.dbo.Subject Where SubjectCode='103002'";
    open(accounts, "103");
    window->runEvent({"Insert", "SubjectCode"});
    EXPECT_EQ(values(copied), QStringList{"typed"});
    window->runEvent({"Delete", "SubjectCode", "Documents"});
    EXPECT_EQ(values(copied), QStringList());
}

TEST_F(Browser, AltWithALetterWorksFromThePersianKeyboard) {
    open(prices, "10", "FrmGetSubjectNew");
    window->showWindow(BrowserWindow::Showing::OnTop);
    activate(window.get());
    const auto buttons = window->findChildren<QToolButton*>();
    const auto group = std::ranges::find_if(buttons, [](auto* button) { return button->toolTip().contains("Alt+G"); });
    // The iterator is dereferenced at the end, so the test stops here if no button has this
    // shortcut.
    ASSERT_NE(group, buttons.end());
    // With the Persian layout the key of G sends the letter lam, U+0644, and not G. The event goes
    // to the widget with the focus, which is why the window is shown and activated first.
    QKeyEvent press(QEvent::KeyPress, 0x644, Qt::AltModifier, "ل");  // on the key of G
    QApplication::sendEvent(QApplication::focusWidget(), &press);
    EXPECT_TRUE((*group)->isChecked());
}

TEST_F(Browser, TheSheetButtonWritesAFile) {
    QString file;
    // The name is asked for before the button is pressed, while no such file has been written yet;
    // the export is expected to arrive at the same name.
    GetNewExcelFileName(file);
    open(prices, "10", "FrmGetSubjectNew");
    pressButton("اکسل");
    EXPECT_TRUE(QFile::exists(file));
}

TEST_F(Browser, WhileTheLookIsChosenATitleOpensItsDialogAndDoesNotSort) {
    session().CurrentUserSupervisor = 1;
    companyQuery().RunSQL("Update Dictionary Set DicValue='yes' Where DicName='DesignFormKey'");
    company.books.SetOptions();
    GridTable& grid = open(goods, "10");
    pressButton("فونت");
    ModalAnswers answers;
    answers.then("font and colour", [](QWidget& dialog) { static_cast<QDialog&>(dialog).accept(); });
    // A sort by name would give rice, salt, tea. The order of the inserts has to remain, as the
    // click only opens the dialog.
    grid.OnTitleClick(*grid.ColumnByField(u"MaterialName"), 0, 0);
    window->close();
    EXPECT_EQ(cells(grid, u"MaterialName"), QStringList({"tea", "salt", "rice"}));
}

TEST_F(Browser, TheCurrentItemGoesIntoTheSharedSale) {
    SharedBodyGrid().share(document.table());
    open(goods, "10");
    // The event holds the same step twice, so the current item, tea in the first row, arrives
    // twice.
    window->runEvent({"Functions", "SelectKala#;;#SelectKala#;;#"});
    EXPECT_EQ(cells(document.table(), u"MaterialName"), QStringList({"tea", "tea"}));
}

TEST_F(Browser, OnlyTheUsersOwnMarkedGoodsGoIntoTheDocument) {
    companyQuery().RunSQL(
        "Update Material Set Entekhab='101-a',M6='4' Where MaterialName='salt'\n"
        "Update Material Set Entekhab='102-b' Where MaterialName='rice'");
    GridTable& grid = open(goods, "10");
    // The fields are added after the first opening, so the group is shown once more below to fill
    // them.
    for (const char* field : {"Entekhab", "M6", "MaterialId"}) addField(grid, field);
    window->runEvent({"ShowSubject", "10", "", "^*"});
    // "Fcount:M6" takes the quantity from another column: salt arrives with the 4 from its M6.
    window->runEvent({"MaterialF2", "MaterialCode", "MaterialName", "Fcount:M6"});
    EXPECT_EQ(cells(document.table(), u"MaterialName"), QStringList{"salt"});
    EXPECT_EQ(cells(document.table(), u"FCount"), QStringList{"4"});
    // The mark of salt is gone once it has been handed over, while the other user's mark on rice
    // stays.
    EXPECT_EQ(values("Select MaterialName As V From Material Where Entekhab<>''"), QStringList{"rice"});
}

TEST_F(Browser, TheComponentsOfTickedProductsGoIntoTheDocument) {
    companyQuery().RunSQL(
        "Create Table Kit (KitId int, MahsoulCode nvarchar(9))\n"
        "Create Table KitRow (KitId int, MaterialCode nvarchar(9))\n"
        "Insert Into Kit Values (1,'100001'),(2,'100002')\n"
        "Insert Into KitRow Values (1,'7'),(2,'8'),(2,'9')");
    GridTable& grid = open(goods, "10");
    addField(grid, "Selected");
    // Row 2 is salt, code 100002. It leads to kit 2 and so to the components 8 and 9; component 7
    // of the unticked tea stays out.
    grid.SetByField(u"Selected", 2, "-");
    window->runEvent({"SearchMahsoul", "MaterialCode", "Kit", "KitId"});
    EXPECT_EQ(cells(document.table(), u"MaterialCode"), QStringList({"8", "9"}));
}

TEST_F(Browser, TheNumbersOfCallersAreAddedOneToTheOther) {
    open(accounts, "103");
    // The letter before the digits leads to the column Mobile. The first number fills the empty
    // field and the second is put after it with the Persian "and", not over it.
    for (const char* line : {"M0912\n", "M0935\n"}) {
        setMarker(Marker::CallerToAdd, line);
        window->runEvent({"AddCallIDTel"});
    }
    EXPECT_EQ(values("Select Mobile As V From Subject Where SubjectCode='103001'"), QStringList{"0912 و 0935"});
    // The right is taken from the accounts, but the window opened next is the picker, which has
    // another number. It may not write to an account either.
    companyQuery().RunSQL("Update VOK.dbo.UserRules Set CanEdit=0 Where ObjectID=553");
    window.reset();  // else the registry would hand out the same one
    open(picker, "102");
    window->runEvent({"AddCallIDTel"});
    EXPECT_EQ(values("Select Mobile As V From Subject Where ParentCode='102' And Mobile<>''"), QStringList());
}

TEST_F(Browser, ALineOfTheHistoryOpensItsVoucherInItsYear) {
    companyQuery().RunSQL("Insert Into Documents (SanadYear,SanadNum,SubjectCode) Values (1404,17,'103001')");
    open(accounts, "103");
    activate(window.get());
    // One event shows the history and then follows its current line. The voucher is known by
    // number and year together, so 17 of 1404 must not open a 17 of another year.
    window->runEvent({"Functions", "ShowHistory#;;#GoToArtiklR#Sanad;SanadNum;True-SanadYear#"});
    EXPECT_EQ(vouchersShown, QStringList{"17/1404"});
}

TEST_F(Browser, ACashierSeesDetailsOfCustomersOnly) {
    companyQuery().RunSQL(
        "Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('108009','clerk','108')\n"
        "Update Subject Set S4='0012345679' Where SubjectCode In ('103001','108009')\n"
        "Update VOK.dbo.UserRules Set CanView=0,CanInsert=0 Where ObjectID=553");
    // The old window is let go first so that the registry makes a new one. The details are then
    // searched column by column for the number, wherever it stands.
    const auto sees = [&](const char* group) {
        window.reset();
        open(picker, group);
        window->showWindow(BrowserWindow::Showing::OnTop);
        activate(window.get());
        window->runEvent({"ShowDetail"});
        const GridTable& fields = window->findChild<TZyRStringGrid*>()->table();
        for (int index = 0; index < fields.columnCount(); ++index)
            if (fields.column(index).Value() == u"0012345679") return true;
        return false;
    };
    EXPECT_TRUE(sees("103"));
    EXPECT_FALSE(sees("108"));
}

TEST_F(Browser, AClickWithCtrlSortsWithinTheColumnBefore) {
    GridTable& grid = open(prices, "10", "FrmGetSubjectNew");
    activate(window.get());
    const auto clickTitle = [&](const char16_t* field) { grid.OnTitleClick(*grid.ColumnByField(field), 0, 0); };
    clickTitle(u"ParentName");
    // The second click turns the order round: both goods of "b" come before the one of "a", and
    // tea stays before rice as they were.
    clickTitle(u"ParentName");
    EXPECT_EQ(cells(grid, u"MaterialMojodiName"), QStringList({"tea", "rice", "salt"}));
    hold(Qt::ControlModifier);
    // With Ctrl the names are sorted only among equal parents. Rice goes before tea, but salt
    // stays last, though by name alone it would stand between them.
    clickTitle(u"MaterialMojodiName");
    // The held key belongs to the whole application and would change the clicks of later tests.
    hold(Qt::NoModifier);
    EXPECT_EQ(cells(grid, u"MaterialMojodiName"), QStringList({"rice", "tea", "salt"}));
}

}  // namespace
