// A stored report from its filter to its pages, in the real window.
#include "catalog/Definition.h"
#include "forms/list/ListRows.h"
#include "forms/list/ListWindow.h"
#include "pickers/filter/FilterView.h"
#include "posting/BookChanges.h"
#include "session/Services.h"
#include "session/Session.h"
#include "support/OpenCompany.h"
#include "support/Widgets.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/values/Texts.h"

#include <QLineEdit>
#include <QScopedValueRollback>
#include <QTimer>

#include <gtest/gtest.h>

namespace {

constexpr int ledger = 5203;

class ListReport : public testing::Test {
protected:
    // Account 1 has a line of 900 before the filtered period and one of 20 within it, account 3
    // has two within it, and account 2 has none. The definition is cut down to the five columns of
    // this table, and SubjectCode becomes the master field, which gives each account a page.
    ListReport() {
        companyQuery().RunSQL(
            "Create Table Lines (SanadYear int, SubjectCode nvarchar(9), SanadDate nvarchar(10), DocNote nvarchar(30), "
            "Bedehkar float, Bestankar float)\n"
            "Insert Into Lines Values (1405,'1','1405/01/02','early',900,0)\n"
            "Insert Into Lines Values (1405,'1','1405/02/02','first',20,0)\n"
            "Insert Into Lines Values (1405,'3','1405/02/03','third',100,0)\n"
            "Insert Into Lines Values (1405,'3','1405/02/04','fourth',9,0)");
        mainQuery().RunSQL(
            sql("Update Objects Set DataSet='Lines', LoadEvent='Execute', LoadEventP1=%s Where ObjectID=%n\n"
                "Delete From ObjectRows Where ObjectID=%n And FieldName Not In "
                "('SubjectCode','SanadDate','DocNote','Bedehkar','Bestankar')\n"
                "Update ObjectRows Set Mahiat='maMaster' Where ObjectID=%n And FieldName='SubjectCode' "
                "And Mahiat='maSearch'",
                "ShowFilter=\rOrderBy=SanadDate\rFillGrid=\rShowModal=", ledger, ledger, ledger));
    }

    // Calls `look` on every page that shows, and closes it.
    void open(const QStringList& codes, const std::function<void()>& look) {
        // The dates have a beginning and no end, which keeps the line called early off the pages.
        // The answers must last as long as showForm runs.
        const AnsweredFilter answered(ledger, {{"SubjectCode", {.values = codes}}, {"SanadDate", {"1405/02/01"}}});
        QTimer watch;
        QObject::connect(&watch, &QTimer::timeout, [&] {
            // The timer goes on through all pages of one showForm, so `look` may run more than
            // once and should gather what it sees rather than set it.
            if (!window.isVisible()) return;
            look();
            window.close();
        });
        watch.start(0);
        window.showForm(ledger, {}, {});
    }
    QStringList column(const char16_t* name) const {
        QStringList cells;
        for (int row = 1; row <= dataRowCount(window.grid().table()); ++row)
            cells << window.grid().table().GetByField(name, row);
        return cells;
    }

    OpenCompany company;
    ListWindow window{listProfile};
};

TEST_F(ListReport, PagesFollowTheKeysAndEmptyOnesArePassedOver) {
    // One step is used up on each page. The empty one leads from 1 to 3, since 2 has no lines; n
    // goes round from the last page to the first, and p from the first back to the last. Then
    // MasterClose ends it.
    QStringList seen, ways{"", "n", "p"};
    open({"1", "2", "3"}, [&] {
        seen << window.state.titleValues.value(0).text + ":" + column(u"DocNote").join(u',');
        window.runEvent(ways.isEmpty() ? Step{"MasterClose"} : Step{"PageMoror", ways.takeFirst()});
    });
    EXPECT_EQ(seen, QStringList({"1:first", "3:third,fourth", "1:first", "3:third,fourth"}));
}

TEST_F(ListReport, ATitleHasNoArrowOnceTheRowsComeInAnotherOrder) {
    TZyStringGrid& grid = window.grid();
    const auto titles = [&] { return grid.grab(QRect(0, 0, grid.width(), grid.titlesHeight())).toImage(); };
    open({"1"}, [&] {
        // Just the strip of titles is compared, so the rows below have no part in it. The click
        // must change the picture, and loading in another order must bring back the first one
        // exactly.
        const QImage before = titles();
        grid.table().OnTitleClick(*grid.table().ColumnByField(u"DocNote"), 0, 0);
        EXPECT_NE(titles(), before);
        window.runEvent({"Execute", "OrderBy=SanadDate\rFillSGrid="});
        EXPECT_EQ(titles(), before);
    });
}

TEST_F(ListReport, EachPageBringsItsOwnBalanceForward) {
    // ShowForm comes before FillSGrid here, so the window is already visible while it has no rows.
    // That is when the fields for the balance are set below.
    mainQuery().RunSQL(sql("Update Objects Set LoadEventP1=%s Where ObjectID=%n",
                           "ShowFilter=\rShowForm=\rFillSGrid=\rShowModal=", ledger));
    QStringList seen;
    open({"1", "3"}, [&] {
        // Assigning through the base resets this part of the state and leaves the rest of it
        // alone.
        static_cast<BroughtForward&>(window.state) = {};
        window.state.Flag2Here = 1;
        window.state.BedField2H = "Bedehkar";
        window.state.BesField2H = "Bestankar";
        window.state.DateField = "SanadDate";
        // The first pass can find the grid still empty, and then there is nothing to note.
        if (!column(u"Bedehkar").isEmpty()) seen << column(u"SanadDate")[0] + " " + column(u"Bedehkar").join(u',');
    });
    // Account 1 opens with a line of 900 dated on the first day of the filter, the sum of what
    // lies before it. Account 3 has nothing earlier and begins with its own first line.
    EXPECT_EQ(seen, QStringList({"1405/02/01 900,20", "1405/02/03 100,9"}));
}

TEST_F(ListReport, ClicksOnATitleSortUpAndDown) {
    open({"3"}, [&] {
        GridTable& rows = window.grid().table();
        TZyColumn& amounts = *rows.ColumnByField(u"Bedehkar");
        rows.OnTitleClick(amounts, amounts.RealCol(), 0);
        // Sorted as numbers: as texts, 100 would come before 9.
        EXPECT_EQ(column(u"Bedehkar"), QStringList({"9", "100"}));
        rows.OnTitleClick(amounts, amounts.RealCol(), 0);
        EXPECT_EQ(column(u"Bedehkar"), QStringList({"100", "9"}));
    });
    EXPECT_TRUE(window.state.FlagSorting);
}

TEST_F(ListReport, APageShowsWhatWasChangedFromIt) {
    // Stands in for the voucher window. It changes every line, counts up bookChanges, and then
    // runs another filter for the same form on a grid of its own. The page that is refreshed
    // afterwards must still go by its own filter.
    struct Editor : Vouchers {
        void ShowForm(const VoucherToShow&) override {}
        void DocumentDetail(const VoucherLine&) override {
            companyQuery().RunSQL("Update Lines Set Bedehkar=Bedehkar+1");
            ++bookChanges;
            const AnsweredFilter answered(ledger, {});
            TFormInfo above;
            above.ObjectId = ledger;
            frmFilterView().ShowSimpleFilter({.form = above, .grid = other, .fromDefaults = true});
        }
        bool Visible() const override { return false; }
        GridTable other{TableKind::RecordGrid};
    } editor;
    // Puts the former service back when the test ends. It is declared after the editor and so is
    // undone first, which leaves no pointer to a destroyed object.
    const QScopedValueRollback<Vouchers*> instead(services().vouchers, &editor);
    QStringList seen;
    open({"3", "1"}, [&] {
        GridTable& rows = window.grid().table();
        TZyColumn& amounts = *rows.ColumnByField(u"Bedehkar");
        rows.OnTitleClick(amounts, amounts.RealCol(), 0);
        rows.placeCursor(1, 2);
        window.runEvent({"EditDoc"});
        seen << column(u"Bedehkar").join(u',') + " " + QString::number(rows.currentRow());
    });
    // Page 3 was sorted to 9, 100 with the cursor on row 2; after the edit it shows 10, 101, with
    // order and row kept. Page 1 comes second, so its 20 has been raised twice, and with a single
    // line its cursor is on row 1.
    EXPECT_EQ(seen, QStringList({"10,101 2", "22 1"}));
}

TEST_F(ListReport, ASearchKeepsTheOrderOfTheLastLoad) {
    open({"3"}, [&] {
        GridTable& rows = window.grid().table();
        TZyColumn& amounts = *rows.ColumnByField(u"Bedehkar");
        rows.OnTitleClick(amounts, amounts.RealCol(), 0);
        // The click had put 9 first; this load by date puts 100 first again, and from here on that
        // is the order to keep.
        window.runEvent({"FunctionsSelect", "OrderBy#SanadDate;;#FillSGrid#;;#"});
        auto* box = window.findChild<QLineEdit*>(QStringLiteral("EdtSearch"));
        box->setText(QStringLiteral("1405"));
        // Typing and then clearing brings all rows back. They must come in the order of the load,
        // not in that of the earlier click.
        box->clear();
        EXPECT_EQ(column(u"Bedehkar"), QStringList({"100", "9"}));
    });
}

}  // namespace
