// What a case can't reach in a data-entry window: refusals by their rules, the mouse, the clock.
#include "catalog/Definition.h"
#include "dialogs/pictures/PictureWindows.h"
#include "formbuilder/editors/PanelWalk.h"
#include "forms/entry/EntryWindow.h"
#include "forms/entry/engines/EntryRows.h"
#include "forms/entry/engines/Guards.h"
#include "forms/entry/engines/Splits.h"
#include "session/Session.h"
#include "support/OpenCompany.h"
#include "support/WebPeer.h"
#include "support/Widgets.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/look/Theme.h"
#include "toolkit/values/Texts.h"

#include <QApplication>
#include <QDialog>
#include <QDirIterator>
#include <QPushButton>
#include <QSpinBox>
#include <QThread>
#include <QToolButton>

#include <gtest/gtest.h>

namespace {

constexpr int sharedScripts = 4469;  // its first column is required

void refuseSeven(EntryCall& call) {
    if (call.field(u"ReferenceName") == u"7") reject(call, Refuse::duplicate, {"taken"});
}

const CommandTable& testCommands() {
    static const Command rows[] = {{"NotSeven", In::Entries, "", "", refuseSeven},
                                   {"Count", In::Entries, "", "", [](EntryCall& call) { ++call.state.CtrlSave; }}};
    static const CommandTable table("", In::Entries, {{"", rows}});
    return table;
}

class Entry : public testing::Test {
protected:
    void open(const EntryProfile& like = entryProfile) {
        profile = like;
        profile.commands = testCommands;
        window.emplace(profile);
        ASSERT_TRUE(window->openUnseen(sharedScripts));
        window->showWindow(FormFrame::Showing::OnTop);
        activate(&window->grid());
    }
    GridTable& rows() { return window->grid().table(); }
    void fill(const QStringList& names) {
        rows().setRowCount(int(names.size()) + 1);
        for (int row = 1; row <= names.size(); ++row) rows().setCell(1, row, names[row - 1]);
    }
    QString sortedByClick() {
        rows().OnTitleClick(rows().column(1), 1, 0);
        QStringList names;
        for (int row = 1; row < rows().rowCount(); ++row) names << rows().cell(1, row);
        return names.join(u',');
    }

    OpenCompany company;
    EntryProfile profile = entryProfile;
    std::optional<EntryWindow> window;
};

TEST_F(Entry, ARefusedValueGoesAndTheCaretStaysUntilAGoodOneIsTyped) {
    open();
    rows().column(1).OnExit = {"NotSeven", {}, {}, {}};
    rows().column(1).OnExitColumn = [this](TZyColumn& column, int col, int row) {
        struct Hook : EntryWindow {
            using EntryWindow::runColumnEvent;
        };
        return (*window.*&Hook::runColumnEvent)(column, col, row);
    };
    typeText("7");
    typeKey(Qt::Key_Return);
    EXPECT_EQ(company.windows.messages, QStringList{"|taken"});
    EXPECT_EQ(rows().cell(1, 1), "");
    EXPECT_EQ(rows().currentCol(), 1);
    EXPECT_TRUE(window->FormInfo.ActionActive);
    typeText("8");
    typeKey(Qt::Key_Return);
    EXPECT_EQ(rows().cell(1, 1), "8");
    EXPECT_EQ(rows().currentCol(), 2);
}

TEST_F(Entry, OnlyTheLastRowMayBeIncomplete) {
    open();
    fill({"a", "b", ""});
    EXPECT_EQ(savableRows(rows()), (std::vector{1, 2}));
    window->withCall<EntryCall>([](EntryCall& call) { EXPECT_TRUE(rowsCanBeSaved(call)); });
    fill({"a", "", "c"});
    window->withCall<EntryCall>([](EntryCall& call) { EXPECT_FALSE(rowsCanBeSaved(call)); });
    EXPECT_EQ(rows().currentRow(), 2);
    EXPECT_FALSE(scriptState().ScriptContinue);
}

TEST_F(Entry, TitlesSortUpThenDownAndTheWaitingRowStaysLast) {
    open();
    fill({"b", "c", "a", ""});
    rows().setRowColor(2, 0xFF);
    EXPECT_EQ(sortedByClick(), "a,b,c,");
    EXPECT_EQ(rows().rowState(3).Color, 0xFF);
    EXPECT_EQ(sortedByClick(), "c,b,a,");
}

TEST_F(Entry, BesideThePicturePaneTheySortDownFirst) {
    open(pictureEntryProfile);
    fill({"b", "c", "a"});
    EXPECT_EQ(sortedByClick(), "c,b,a");
}

TEST_F(Entry, AClickOnARowsNumberMarksIt) {
    open();
    for (const TColor wanted : {rows().HighColor, 0xFFFFFF}) {
        click(window->grid().viewport(), window->grid().cellRect(0, 1).center());
        EXPECT_EQ(rows().rowState(1).Color, wanted);
    }
}

TEST_F(Entry, BehindAClickNoEnterIsLeftOverFromTheRowBefore) {
    open();
    fill({"a", "b", "c"});
    window->typist().rowEndedEarly(1, 1);
    click(window->grid().viewport(), window->grid().cellRect(1, 2).center());
    typeKey(Qt::Key_Return);
    EXPECT_EQ(rows().currentCol(), 2);
}

TEST_F(Entry, TheTimerWaitsWhileACellIsTyped) {
    open();
    const auto turnsAfterAWhile = [this] {
        QThread::msleep(20);
        QApplication::processEvents();
        return window->state.CtrlSave;
    };
    typeText("1");
    window->repeat({"Count"}, 1);
    EXPECT_EQ(turnsAfterAWhile(), 0);
    typeKey(Qt::Key_Return);
    EXPECT_GT(turnsAfterAWhile(), 0);
}

// Stored definitions with the real commands, changed by a statement before they open.
class EntryForms : public testing::Test {
protected:
    void change(const QString& statement) { DmLocal().connection().run(statement); }
    void open(int objectId, const EntryProfile& profile = entryProfile) {
        installLook();
        window.emplace(profile);
        ASSERT_TRUE(window->openUnseen(objectId));
        window->showWindow(FormFrame::Showing::OnTop);
        activate(window->focusWidget());
    }
    QString pictureFile(const QString& name, QSize size) {
        QImage picture(size, QImage::Format_RGB32);
        picture.fill(QColor(214, 196, 160));
        const QString file = company.data.folder() + u'/' + name;
        EXPECT_TRUE(picture.save(file));
        return file;
    }
    QSize shownPicture() {
        for (QWidget* child : window->findChildren<QWidget*>())
            if (auto* view = dynamic_cast<PictureView*>(child)) return view->picture().size();
        return {};
    }
    GridTable& rows() { return window->grid().table(); }

    static constexpr int rates = 5172, goodsPictures = 5391;
    OpenCompany company;
    std::optional<EntryWindow> window;
};

TEST_F(EntryForms, ThePaneShowsTheRowsPictureWhileOtherCellsAreTyped) {
    company.books.connection().run(
        sql("Insert Into Material (MaterialCode,MaterialName,ParentCode,M3,Image) "
            "Values ('10001',N'چای سیاه','10',1850000,%u),('10002',N'برنج هاشمی','10',14500000,'')",
            pictureFile("tea.png", {400, 300})));
    open(goodsPictures, pictureEntryProfile);
    typeText("19");
    EXPECT_EQ(shownPicture(), QSize(400, 300));
    savePicture(&*window, "goods-pictures");
    typeKey(Qt::Key_Down);
    EXPECT_TRUE(shownPicture().isEmpty());
    // The window in which he chooses a picture writes it into the cell.
    rows().ColumnByField(u"Image")->setValueRow(2, pictureFile("rice.png", {300, 200}));
    EXPECT_EQ(shownPicture(), QSize(300, 200));
}

TEST_F(EntryForms, AnotherTabOfColumnsComesAfterTheTypedTextIsInItsCell) {
    change(
        "Update ObjectRows Set ReadOnly=1 Where ObjectID=5172 And FieldName<>'ExchangeCodeNow' "
        "Insert Into ObjectRows (ObjectID,ClassName,OrderRow,RowName,RowCaption,DefaultRow) "
        "Values (5172,'Group',1,'G1','**Today','ExchangeCodeNow'),(5172,'Group',2,'G2','**Use','Active,BaseCurrency')");
    open(rates);
    typeText("950");
    typeKey(Qt::Key_Tab, Qt::ControlModifier);
    EXPECT_FALSE(rows().ColumnByField(u"ExchangeCodeNow")->Visible());
    window->grid().finishEdit();
    EXPECT_EQ(rows().GetByField(u"ExchangeCodeNow", 1), "950");
    EXPECT_NE(rows().GetByField(u"Active", 1), "950");
}

TEST_F(EntryForms, ThePlansButtonKeepsTheRecordAndStartsTheNext) {
    change(sql("Update Objects Set Pelan=%u,LoadEvent='' Where ObjectID=4469", pictureFile("plan.png", {500, 120})));
    change("Update ObjectRows Set PelanVisible=Case When OrderRow<3 Then 1 Else 0 End Where ObjectID=4469");
    open(sharedScripts);
    EXPECT_TRUE(window->rect().contains(window->focusWidget()->geometry()));
    typeText("7");
    EXPECT_TRUE(rows().Modify);
    typeKey(Qt::Key_Return);
    typeText("seven");
    savePicture(&*window, "entry-plan");
    auto* button = window->findChild<QPushButton*>("BtnInsert");
    click(button, button->rect().center());
    typeText("8");
    typeKey(Qt::Key_Return);
    EXPECT_EQ(rows().GetByField(u"ReferenceName", 1), "7");
    EXPECT_EQ(rows().GetByField(u"ReferenceDesc", 1), "seven");
    EXPECT_EQ(rows().GetByField(u"ReferenceName", 2), "8");
    EXPECT_EQ(rows().GetByField(u"ReferenceDesc", 2), "");
}

TEST_F(EntryForms, APlanWhosePictureIsMissingShowsItsFields) {
    change(
        "Update Objects Set Pelan='gone.png' Where ObjectID=4469 Update ObjectRows Set PelanVisible=1 Where ObjectID=4469");
    open(sharedScripts);
    EXPECT_TRUE(window->panels().plan->rect().contains(window->focusWidget()->geometry()));
}

TEST_F(EntryForms, InEnglishTheFirstFieldStandsAtTheLeft) {
    session().CurrentLanguageId = 2;
    session().BiDiModeText = "LeftToRight";
    change("Update ObjectRows Set ViewTop=0 Where ObjectID=5181");
    open(5181);
    EXPECT_LT(FindControlByName(&*window, "TxtBedF31")->x(), FindControlByName(&*window, "TxtBedF27")->x());
}

TEST_F(EntryForms, TimerRunsItsCommandWithTheValuesOfItsStart) {
    open(rates);
    window->FormInfo.SetValue("Variable.Order", "Tarikh");
    window->runEvent({"Timer", "1,OrderBy,Variable.Order"});
    window->FormInfo.SetValue("Variable.Order", "later");
    QThread::msleep(20);
    QApplication::processEvents();
    EXPECT_EQ(window->state.OrderByField, "Tarikh");
}

TEST_F(EntryForms, GroupsTakeTheNamesOfThePricesAndColumnsTheCompanysDefaults) {
    company.books.connection().run(
        "Insert Into MaterialDetail (FTitle,FTitle4,Sorting) Values ('Trade','FiQuvren',2),('Retail','FiQuvren',1) "
        "Insert Into DefaultAllowed (ObjectID,FieldName,DefaultAllowed) Values (5172,'ExchangeCodeNow','x')");
    change(
        "Insert Into ObjectRows (ObjectID,ClassName,OrderRow,RowName) Values (5172,'Group',1,'G1'),(5172,'Group',2,'G3')");
    DmLocal().OptionList.SetByName(u"ShowDefault", "yes");
    open(rates);
    window->runEvent({"GroupTitle"});
    EXPECT_EQ(rows().Groups.at(1).Title, "Retail");
    EXPECT_EQ(rows().Groups.at(2).Title, "Trade");
    EXPECT_EQ(rows().ColumnByField(u"ExchangeCodeNow")->DefaultAllowed, "x");
}

TEST_F(EntryForms, AFontThatIsChosenByATitleIsStoredAtTheClosing) {
    session().CurrentUserSupervisor = 1;
    DmLocal().OptionList.SetByName(u"DesignFormKey", "yes");
    open(rates);
    for (QToolButton* button : window->toolStrip().findChildren<QToolButton*>())
        if (button->isCheckable()) button->click();
    QTimer::singleShot(0, [] {
        auto* dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget());
        dialog->findChild<QSpinBox*>()->setValue(12);
        dialog->accept();
    });
    rows().OnTitleClick(rows().column(1), 1, 0);
    window->close();
    open(rates);
    EXPECT_EQ(rows().column(1).TitleFont.size, 12);
    EXPECT_EQ(rows().column(1).SortIndex, 0);
}

TEST_F(EntryForms, PrintSettingsThatWereSortedByATitleKeepTheOrderOfTheColumns) {
    constexpr int printSettings = 5008;
    const auto columns = [] {
        return mainQuery().ExecSQL(
            "Select FieldName From ObjectRows Where ObjectID=5172 And ClassName='Row' Order By OrderRow", "FieldName");
    };
    const QStringList before = columns();
    TFormInfo().SetValue("Variable.SavedObjectId", QString::number(rates));
    open(printSettings);
    for (int click = 0; click < 2; ++click) rows().OnTitleClick(rows().column(1), 1, 0);
    ASSERT_EQ(rows().rowCount(), before.size() + 1);
    window->runEvent({"SavePageSize"});
    EXPECT_EQ(columns(), before);
    EXPECT_NE(definition(rates)->object.ByName(u"DesignDate"), "") << "newer forms would replace them unasked";
}

TEST_F(EntryForms, TheSpreadsheetButtonWritesTheRows) {
    DmLocal().OptionList.SetByName(u"ExportExcel", "yes");
    open(rates);
    services().chooseColumns = [](TFormInfo&, GridTable&) { return QStringLiteral("ExchangeName"); };
    window->toolStrip().findChildren<QToolButton*>().last()->click();
    EXPECT_TRUE(QDirIterator(company.data.folder(), {"*.xls*"}, QDir::Files, QDirIterator::Subdirectories).hasNext());
}

TEST_F(EntryForms, ATabsPictureFloatsUntilTheWindowCloses) {
    company.books.connection().run(sql("Update Subject Set Address=%u", pictureFile("shop.png", {40, 30})));
    change("Update ObjectRows Set RowType='EtImage' Where ObjectID=5393 And FieldName='Address'");
    open(5392, tabbedEntryProfile);
    EXPECT_TRUE(FrmShowPicture().isVisible());
    window->close();
    EXPECT_FALSE(FrmShowPicture().isVisible());
}

// On the rates of the four currencies.
class EntryCommands : public testing::Test {
protected:
    EntryCommands() {
        window.emplace(entryProfile);
        window->openUnseen(5172);
        setMarker(Marker::WebService, "wsdl\n" + service.address() + "\nservice\nport\n");
    }
    void run(const QString& name, const QString& first = {}) {
        window->withCall<EntryCall>([&](EntryCall& call) { call.run(name, first); });
    }
    GridTable& rows() { return window->grid().table(); }

    OpenCompany company;
    WebPeer service;
    std::optional<EntryWindow> window;
};

TEST_F(EntryCommands, TheServiceGivesAsManyRowsAsItAnswers) {
    service.answers = {WebPeer::result("a^2^7^&#13;\nb^4^8^&#13;\n")};
    run("FillSGridWS");
    ASSERT_EQ(rows().rowCount(), 3);
    EXPECT_EQ(rows().GetByField(u"ExchangeName", 2), "b");
    EXPECT_EQ(rows().GetByField(u"ExchangeID", 2), "8");
}

TEST_F(EntryCommands, SavedRowsGoToTheRemoteCopyUnlessTheGridHasMarks) {
    service.lastingAnswer = WebPeer::result("1");
    DmLocal().OptionList.SetByName(u"WSModel", "On");
    TZyColumn& marks = rows().addColumn();
    marks.FieldName = editMarkField.toString();
    marks.FieldKind = fkCalculated;
    rows().SetByField(editMarkField, 1, editMark.toString());
    run("SaveRecord", "ExchangeID");
    EXPECT_TRUE(service.requests.isEmpty());
    rows().removeColumn(rows().fieldIndex(editMarkField));
    run("SaveRecord", "ExchangeID");
    ASSERT_EQ(service.requests.size(), 4);
    EXPECT_TRUE(service.requests[0].body.contains("RunSqlExec"));
    EXPECT_TRUE(service.requests[0].body.contains("ExchangeBasic"));

    setMarker(Marker::WebService, "incomplete");  // the rows are stored all the same
    GlobalVariables().Clear();
    run("SaveRecord", "ExchangeID");
    EXPECT_EQ(GlobalVariables().ByName(u"SetFlag"), "1");
}

TEST_F(EntryCommands, TheWorkTableStartsWithTheSumsBeforeThePeriod) {
    window->FormInfo.filter.FilterBeforeCondition = "BaseCurrency=1";
    run("ToHere", "ExchangeCode,ExchangeCodeNow,ExchangeName:before");
    run("FillRGrid", "Sorting:3");
    ASSERT_EQ(entryWorkTable().rowCount(), 3);
    EXPECT_EQ(entryWorkTable().GetByField(u"ExchangeName", 1), "before");
    EXPECT_EQ(entryWorkTable().GetByField(u"ExchangeID", 2), "3");
}

TEST_F(EntryCommands, RowsOfOneAccountStandBelowItsTitles) {
    company.books.connection().run(
        "Insert Into SubjectDetail (ParentCode,FieldName,FTitle,FormatType,ShowInTitle) "
        "Values ('103','SubjectName','Who',0,1) Update ExchangeBasic Set Kind='103001' Where Sorting<4");
    window->FormInfo.OnDetail = {"None", "ExchangeName", "Subject", {}};
    rows().ColumnByField(u"ExchangeName")->FieldName = "Kind";  // under its old display name
    run("ShowDetail", "on");
    run("FillSGrid");
    EXPECT_FALSE(window->state.ShowSubjectTitles);
    run("FillSGrid", "Sorting<4");
    EXPECT_TRUE(window->state.ShowSubjectTitles);
    EXPECT_EQ(window->state.SubjectCode, "103001");
}

TEST_F(EntryCommands, AWindowThatOnlyShowsPostsNothingAndLetsTheScriptGoOn) {
    window->CanViewOnly = true;
    postingState().PostingDate = "1405/01/02";
    run("SaveToSanad");
    EXPECT_EQ(company.windows.messages.size(), 1);
    EXPECT_TRUE(scriptState().ScriptContinue);
    EXPECT_EQ(postingState().PostingDate, "");
}

TEST(EntrySplits, KindsMatchWhole) {
    EXPECT_TRUE(kindIsIn("1-12-4", "12"));
    EXPECT_FALSE(kindIsIn("1-12-4", "2"));
    EXPECT_FALSE(kindIsIn("-1-", ""));
}

}  // namespace
