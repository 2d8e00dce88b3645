// What a case can't reach in a data-entry window: refusals by their rules, the mouse, the clock.
#include "forms/entry/EntryWindow.h"
#include "forms/entry/engines/EntryRows.h"
#include "forms/entry/engines/Guards.h"
#include "forms/entry/engines/Splits.h"
#include "session/Session.h"
#include "support/OpenCompany.h"
#include "support/WebPeer.h"
#include "support/Widgets.h"
#include "toolkit/grids/ZyStringGrid.h"

#include <QApplication>
#include <QThread>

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
    window->withCall([](EntryCall& call) { EXPECT_TRUE(rowsCanBeSaved(call)); });
    fill({"a", "", "c"});
    window->withCall([](EntryCall& call) { EXPECT_FALSE(rowsCanBeSaved(call)); });
    EXPECT_EQ(rows().currentRow(), 2);
    EXPECT_FALSE(scriptState().ScriptContinue);
}

TEST_F(Entry, TitlesSortUpThenDownAndTheWaitingRowStaysLast) {
    open();
    fill({"b", "c", "a", ""});
    EXPECT_EQ(sortedByClick(), "a,b,c,");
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

// On the rates of the three foreign currencies.
class EntryCommands : public testing::Test {
protected:
    EntryCommands() {
        window.emplace(entryProfile);
        window->openUnseen(5172);
        setMarker(Marker::WebService, "wsdl\n" + service.address() + "\nservice\nport\n");
    }
    void run(const QString& name, const QString& first = {}) {
        window->withCall([&](EntryCall& call) { call.run(name, first); });
    }
    GridTable& rows() { return window->grid().table(); }

    OpenCompany company;
    WebPeer service;
    std::optional<EntryWindow> window;
};

TEST_F(EntryCommands, TheServiceGivesAsManyRowsAsItAnswers) {
    service.answers = {WebPeer::result("a^1^2^7^&#13;\nb^3^4^8^&#13;\n")};
    run("FillSGridWS");
    ASSERT_EQ(rows().rowCount(), 3);
    EXPECT_EQ(rows().GetByField(u"ExchangeName", 2), "b");
    EXPECT_EQ(rows().GetByField(u"ExchangeID", 2), "8");
}

TEST_F(EntryCommands, SavedRowsGoToTheRemoteCopyUnlessTheGridHasMarks) {
    service.lastingAnswer = WebPeer::result("1");
    DmLocal().OptionList.SetByName(u"WSModel", "On");
    rows().SetByField(editMarkField, 1, editMark.toString());
    run("SaveRecord", "ExchangeID");
    EXPECT_TRUE(service.requests.isEmpty());
    rows().removeColumn(rows().fieldIndex(editMarkField));
    run("SaveRecord", "ExchangeID");
    ASSERT_EQ(service.requests.size(), 3);
    EXPECT_TRUE(service.requests[0].body.contains("RunSqlExec"));
    EXPECT_TRUE(service.requests[0].body.contains("ExchangeBasic"));
}

TEST_F(EntryCommands, TheWorkTableStartsWithTheSumsBeforeThePeriod) {
    filterState().FilterBeforeCondition = "BaseCurrency=1";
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
