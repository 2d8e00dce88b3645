// What a list does with its rows where a case can't look: scripts over ticks, what the windows behind a row are told,
// files and programs outside.
#include "forms/list/ListRows.h"
#include "forms/list/ListWindow.h"
#include "forms/list/panes/FoundPane.h"
#include "session/Markers.h"
#include "session/Session.h"
#include "session/SettingsFile.h"
#include "sheets/GridExport.h"
#include "support/ModalAnswers.h"
#include "support/OpenCompany.h"
#include "support/Widgets.h"
#include "toolkit/grids/ZyStringGrid.h"

#include <QDir>
#include <QLineEdit>
#include <QThread>

#include <gtest/gtest.h>

namespace {

// Runs the actions of one list window and looks at what comes of them. A test fills the grid by
// field name, starts an action through ActionForm or runEvent, and then reads cells, cursor, print
// stamps or exported files. The windows for vouchers and documents are replaced by one recorder,
// which keeps what it was last given. The fixture registers it in the services before the window
// is prepared, and puts the silent ones back at the end.
constexpr int ledger = 5203;

// Both services in one object: each call overwrites what the one before has left, so a test looks
// right after its action.
struct SeenWindows : Vouchers, Documents {
    void ShowForm(const VoucherToShow& shown) override { voucher = shown; }
    void DocumentDetail(const VoucherLine& shown) override {
        line = shown;
        // Plays a document window that has saved under this number. With 0 the row keeps the
        // number it had.
        postingState().LastEditRasidNum = savedAs;
    }
    int RecoverSanad(int number, const QString& date, const QString& time) override {
        recovered = {QString::number(number), date, time};
        return 1;
    }
    bool Visible() const override { return false; }
    void ShowFromSanad(const DocumentToShow& shown) override { document = shown; }
    GridTable* onShow() const override { return nullptr; }
    QString SaveToMaster() override { return {}; }
    void RefreshTop() override {}

    VoucherToShow voucher;
    VoucherLine line{};
    DocumentToShow document;
    QStringList recovered;
    int savedAs = 0;
};

QString contentOf(const QString& path) {
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? QString::fromUtf8(file.readAll()) : QString();
}

class ListRows : public testing::Test {
protected:
    // The members exist by now, so the services already point at a living recorder when prepare
    // runs.
    ListRows() {
        services().vouchers = &seen;
        services().documents = &seen;
        window.prepare(ledger, {}, {});
    }
    // The recorder dies right after this body, and the services would go on pointing at it.
    ~ListRows() override {
        services().vouchers = &noVouchers();
        services().documents = &noDocuments();
    }

    GridTable& grid() { return window.grid().table(); }
    // Adds the column when the grid has none of that field. Row 0 is the heading, so three cells
    // make four rows. The count is set anew by each call: all calls of a test must bring equally
    // many cells.
    void fill(const QString& field, const QStringList& cells) {
        if (grid().fieldIndex(field) < 0) {
            TZyColumn& column = grid().addColumn();
            column.FieldName = column.DisplayName = field;
            grid().columnsChanged();
        }
        grid().setRowCount(int(cells.size()) + 1);
        for (int row = 1; row <= cells.size(); ++row) grid().SetByField(field, row, cells[row - 1]);
    }
    QStringList column(const char16_t* field) {
        QStringList cells;
        for (int row = 1; row < grid().rowCount(); ++row) cells << grid().GetByField(field, row);
        return cells;
    }
    void run(const QString& name, const QString& p1 = {}) {
        QString result;
        window.ActionForm(name, p1, {}, {}, result);
    }

    // The order counts: the company is open before the window is built, and closes after it is
    // gone.
    OpenCompany company;
    SeenWindows seen;
    ListWindow window{listProfile};
};

TEST_F(ListRows, WithItsMarkerTheSearchGathersTheRowsThatItFinds) {
    window.show();
    fill("DocNote", {"tea", "salt", "green tea"});
    setMarker(Marker::ListFindPanel);
    ModalAnswers answers;
    // Laid ready beforehand, since the dialog opens while runEvent is still running.
    answers.then("search", [](QWidget& dialog) {
        auto* text = dialog.findChild<QLineEdit*>();
        text->setText("tea");
        activate(text);
        typeKey(Qt::Key_Return);
    });
    window.runEvent({"FirstSearchAll"});
    clearMarker(Marker::ListFindPanel);

    const FoundPane* pane = nullptr;
    for (QWidget* part : window.findChildren<QWidget*>())
        if (!pane) pane = dynamic_cast<FoundPane*>(part);
    ASSERT_TRUE(pane);
    // "tea" is in rows 1 and 3. The pane shows these two, and the list itself keeps its three.
    EXPECT_EQ(dataRowCount(pane->SgMainT->table()), 2);
    EXPECT_EQ(pane->SgMainT->table().GetByField(u"DocNote", 2), "green tea");
    EXPECT_EQ(dataRowCount(grid()), 3);
    activate(&window);
    // One step leads from row 1 to row 3, past "salt": the list's own cursor follows the rows of
    // the pane.
    typeKey(Qt::Key_Down);
    EXPECT_EQ(grid().GetByField(u"DocNote", grid().currentRow()), "green tea");  // for keys
    EXPECT_TRUE(pane->isVisible());
    grid().DelRow(grid().currentRow());
    EXPECT_FALSE(pane->isVisible());  // the next key would work on a row that nobody sees
}

TEST_F(ListRows, AStopEndsOnlyTheStepsOfItsTickedRow) {
    fill("SanadNum", {"0", "2", "3", "4"});
    // Both "*" and "-" count as ticks, an empty cell doesn't. So rows 1, 3 and 4 are worked on.
    // The 0 of row 1 stops at IDCheck before its note is set, and rows 3 and 4 still get theirs.
    fill("Selected", {"*", "", "-", "*"});
    run("FunctionsSelect", "IDCheck#SanadNum;;#SetVariable#Main.DocNote;SanadNum;#");
    EXPECT_EQ(column(u"DocNote"), QStringList({"", "", "3", "4"}));
    EXPECT_EQ(grid().currentRow(), 4);
}

TEST_F(ListRows, NoTickedRowIsMissedWhenTheScriptDropsRows) {
    fill("SanadNum", {"1", "2", "3", "4"});
    fill("Selected", {"*", "*", "*", ""});
    // Each ticked row is marked and dropped at once. If the walk just counted on, row 2 would move
    // up to 1 when the first is dropped, and the next step, to row 2, would miss it.
    run("FunctionsSelect", "SetVariable#Main.DocNote;gone;#DeletingZeroS#DocNote,=,gone;;#");
    EXPECT_EQ(column(u"SanadNum"), QStringList({"4"}));
}

TEST_F(ListRows, ARowLeadsToItsVoucherAndItsDocument) {
    fill("SanadNum", {"1", "12"});
    fill("DocCode", {"1", "340"});
    fill("SanadYear", {"1405", "1404"});
    fill("ObjectNum", {"0", "5101"});
    fill("MadrakNo", {"", "7"});
    fill("RasidNum", {"", "55"});
    // The second row differs from the first in every field, so a value from the wrong row shows.
    grid().placeCursor(1, 2);

    run("GoToArtikl", "Sanad,SanadNum,True-SanadYear");
    EXPECT_EQ(QStringList({seen.voucher.SanadNum, seen.voucher.DocCode, seen.voucher.Sal}),
              QStringList({"12", "340", "1404"}));
    EXPECT_TRUE(seen.voucher.CanEdit);

    run("ViewForm");
    EXPECT_EQ(seen.document.ObjectId, 5101);
    EXPECT_EQ(seen.document.RasidNum, 55);
    EXPECT_EQ(seen.document.MadrakNo, "7");

    run("EditDoc", "SanadYear");
    EXPECT_EQ(seen.line.Row, 2);
    EXPECT_EQ(seen.line.Sal, "1404");
    // Nothing was saved under a new number yet, so 55 stays. With 56 the same action writes the
    // new number into the row.
    EXPECT_EQ(column(u"RasidNum")[1], "55");
    seen.savedAs = 56;
    run("EditDoc", "SanadYear");
    EXPECT_EQ(column(u"RasidNum")[1], "56");
}

TEST_F(ListRows, AnEarlierStateNeedsItsVoucherNumber) {
    fill("SanadNum", {"", "12"});
    fill("SaveDate", {"", "1405/01/02"});
    fill("SaveTime", {"", "10:30:00"});
    QString result;
    // The first row has no number, and the action has to throw instead of asking for voucher 0.
    EXPECT_ANY_THROW(window.ActionForm("RecoverSanad", "SanadNum", "SaveDate", "SaveTime", result));
    grid().placeCursor(1, 2);
    window.ActionForm("RecoverSanad", "SanadNum", "SaveDate", "SaveTime", result);
    EXPECT_EQ(seen.recovered, QStringList({"12", "1405/01/02", "10:30:00"}));
}

TEST_F(ListRows, StampsFollowTheOptions) {
    run("ShowDate", "On");
    // Each run builds the stamps anew: two, then one, then none. If they were added to the earlier
    // ones, the sizes would grow.
    EXPECT_EQ(window.state.stamps.size(), 2);
    company.local.OptionList.SetByName(u"PrintDateTime", "No");
    run("ShowDate", "On");
    ASSERT_EQ(window.state.stamps.size(), 1);
    EXPECT_EQ(window.state.stamps[0].fieldName, "EdtUserName");
    company.local.OptionList.SetByName(u"PrintOpt", "No");
    run("ShowDate", "On");
    EXPECT_TRUE(window.state.stamps.isEmpty());
    EXPECT_FALSE(printState().ShowDateOnReports);
}

TEST_F(ListRows, ExportsHoldTheShownColumnsAndNoMarkup) {
    // A tab within a cell would begin a new column in the text, so it has to come out as a space.
    // The tag stays as it is in the text, but is escaped in the page.
    fill("DocNote", {"<b>\tسود"});
    fill("DocCode", {"hidden"});
    fill("Selected", {"*"});
    const QString text = contentOf(exportShownColumns(grid(), ExportFormat::Text, {}));
    EXPECT_TRUE(text.contains("\t<b> سود\t")) << text.toStdString();
    EXPECT_FALSE(text.contains("hidden") || text.contains('*'));
    EXPECT_TRUE(contentOf(exportShownColumns(grid(), ExportFormat::Page, {})).contains("<td>&lt;b&gt; سود</td>"));
}

TEST_F(ListRows, TheTaxClientGetsEachArgumentWhole) {
    const QString program = mappedPath("Moadi\\Moadiapp.exe");
    QDir().mkpath(QFileInfo(program).path());
    QFile script(program);
    ASSERT_TRUE(script.open(QIODevice::WriteOnly));
    // Drops the first two arguments and writes the others with a bar behind each, so an argument
    // that was split or joined on the way shows at once.
    script.write("#!/bin/sh\nshift 2; printf '%s|' \"$@\" > \"$0.out\"\n");
    script.setPermissions(QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    script.close();
    setSetting(Setting::ServerPassword, "secret");
    // A quote, blanks and a semicolon: pasted into one command line, they would break it up.
    fill("inno", {"7\" ; x"});
    fill("bid", {"1"});
    fill("tinb", {"1"});
    // An empty value must not turn into an argument: it would add one more bar to the expected
    // text.
    fill("crn", {""});
    run("ShellExec", "two words");
    // The action doesn't wait for the program, so its output is awaited here, for 500 times 10 ms,
    // about five seconds at most.
    for (int wait = 0; wait < 500 && contentOf(program + ".out").isEmpty(); ++wait) QThread::msleep(10);
    EXPECT_EQ(contentOf(program + ".out"), "sa|secret|two words|7\" ; x|1|1|");
}

}  // namespace
