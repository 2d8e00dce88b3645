// The dialogs by keyboard alone, on the starter lists.
#include "catalog/Definition.h"
#include "dialogs/DialogFrame.h"
#include "formbuilder/layout/FormLayout.h"
#include "pickers/GetDate.h"
#include "pickers/SearchSarfasl.h"
#include "pickers/columns/ColumnOptions.h"
#include "pickers/columns/SelectItem.h"
#include "pickers/filter/FilterGrid.h"
#include "pickers/filter/FilterTags.h"
#include "pickers/filter/FilterView.h"
#include "support/ModalAnswers.h"
#include "support/OpenCompany.h"
#include "support/QtPrinters.h"
#include "support/Widgets.h"
#include "toolkit/look/Theme.h"
#include "toolkit/values/Texts.h"

#include <gtest/gtest.h>
#include <QApplication>
#include <QCheckBox>
#include <QLabel>
#include <QPushButton>

namespace {

constexpr int ledgerId = 5203;

// Without a text it only presses Return, which takes the field as it stands.
void enter(const QString& text = {}) {
    typeText(text);
    typeKey(Qt::Key_Return);
}
void confirm() {
    typeKey(Qt::Key_Return, Qt::ControlModifier);
}
// The cast is to a reference, so a window of another kind throws instead of giving an empty
// refusal.
QString refusal(QWidget& window) {
    return dynamic_cast<DialogFrame&>(window).refusal();
}
QString label(QWidget& window, const char* name) {
    return window.findChild<QLabel*>(name)->text();
}

// What a test wants otherwise than usual. Designated initializers name only the differences, and
// must keep the order of these fields.
struct Wishes {
    bool fromDefaults = true, asks = true;
    int id = ledgerId;
    FilterGroups groups = {};
};

class PickerDialogs : public testing::Test, protected OpenCompany {
protected:
    PickerDialogs() {
        installLook();
        load();
        // Two accounts below 103 share a surname, but the first is written with the Arabic letters
        // ي and ك and a joiner inside the name, the second with the Persian ones. The tests type
        // the Persian form and expect to find both.
        companyQuery().RunSQL(
            "Insert Into Subject(SubjectCode,SubjectName,ParentCode,O1S) Values"
            "('103901',N'علي‌رضا كريمي','103',1),('103902',N'مینا کریمی','103',1)");
    }
    // Reads the definition into the grid again. Tests call it once more after a dialog, to see
    // what was really stored and not just left in the grid.
    void load() { buildColumns(Family::list, readDefinition(Family::list, definition(ledgerId)), nullptr, grid, {}); }
    // Must be called before the dialog is opened, since opening it blocks until the step has run.
    // A step that leaves the window open fails the test, and the window is closed for it, so that
    // the test goes on instead of waiting forever.
    void answer(ModalAnswers::Step step) {
        answers.then("dialog", [step](QWidget& window) {
            activate(&window);
            step(window);
            if (!window.isVisible()) return;
            ADD_FAILURE() << "the dialog stayed open";
            window.close();
        });
    }
    // Conditions, or "cancelled".
    QStringList filter(const Wishes& wishes = {}) {
        form.ObjectId = wishes.id;
        return view
            .ShowSimpleFilter({.form = form,
                               .grid = grid,
                               .title = definition(wishes.id)->object.ByName(u"Caption"),
                               .fixed = "SanadYear=1405",
                               .fromDefaults = wishes.fromDefaults,
                               .asks = wishes.asks,
                               .balances = true,
                               .groups = wishes.groups})
            .value_or(QStringList("cancelled"));
    }
    TZyColumn& column(QStringView name) { return *grid.ColumnByField(name); }

    GridTable grid{TableKind::RecordGrid};
    // The view is reached through a function and outlives the test, so a new one is assigned
    // first: words remembered from an earlier test would change the proposals.
    TfrmFilterView& view = frmFilterView() = TfrmFilterView();
    TFormInfo form;
    ModalAnswers answers;
};

TEST_F(PickerDialogs, TheLedgerIsFilteredByNameAndMonthAndRemembersIt) {
    // The name is typed without the joiner and still finds 103901. 13/40 is no date in either
    // order and is refused; after F5, Returns alone are enough to fill both ends of the month.
    answer([](QWidget& window) {
        enter("علیرضا");
        enter("۱۳/۴۰");
        EXPECT_TRUE(refusal(window).contains("تاریخ نیست"));
        savePicture(&window, "filter-refused");
        typeKey(Qt::Key_F5);
        enter();
        enter();
        savePicture(&window, "filter");
        enter();
        enter();
    });
    const QStringList lines = filter();
    // The fixed condition stands first, and each filled field adds a bracket of its own. The
    // account appears by its code, though it was typed by name.
    EXPECT_EQ(lines, QStringList{"(SanadYear=1405) And (SubjectCode='103901') And (SanadDate>='1405/01/01') And "
                                 "(SanadDate<='1405/01/31')"});
    // The line is also run on the books, to show that the database accepts it; it matches no entry
    // there.
    EXPECT_EQ(companyQuery().ExecSQL("Select * From AccLine Where " + lines[0]), 0);
    QStringList filled;
    for (const FilterWords& words : form.filter.words) filled += words.fieldName;
    // The order counts below: the tag at place 2 is the third of these, the upper date.
    EXPECT_EQ(filled, (QStringList{"SubjectCode", "AASFrSanadDate", "AASToSanadDate"}));
    EXPECT_EQ(companyQuery().ExecSQLScaler("Select DicValue2 From Dictionary Where DicCode=712", "DicValue2"),
              "1405/01/31");
    EXPECT_EQ(GlobalVariables().ByName(u"Var99"), "101");

    FilterTags tags;
    tags.setLayoutDirection(Qt::RightToLeft);
    tags.setWords(form.filter.words);
    tags.resize(700, tags.height());
    QObject::connect(&tags, &FilterTags::chosen, [&](const QString& name) { view.startAt(name); });
    savePicture(&tags, "filter-tags");
    tags.show();
    // The click sends the field's name to startAt, and the next dialog must open with the focus in
    // that field.
    click(&tags, tags.tagPlace(2).center());
    answer([](QWidget& window) {
        EXPECT_EQ(window.focusWidget()->objectName(), "FarToSanadDate");
        confirm();
    });
    // Nothing is typed this time: the remembered words alone must give the same condition.
    EXPECT_EQ(filter({.fromDefaults = false}), lines);

    answer([](QWidget&) { typeKey(Qt::Key_Escape); });
    EXPECT_EQ(filter(), QStringList("cancelled"));
    // Escape leaves the form's filter as the last confirmed dialog made it.
    EXPECT_EQ(form.filter.FilterUpperDate, "1405/01/31");
}

TEST_F(PickerDialogs, ANameOfSeveralAccountsGoesToThePickerAndNeverIntoTheCondition) {
    session().CurrentLanguageId = 2;
    session().BiDiModeText = "LeftToRight";
    // The name fits two accounts, so the first confirmation opens the picker with the typed text.
    // Nothing is picked yet, and the dialog stays open; the second confirmation finds 103902
    // waiting and ends it.
    answer([&](QWidget& window) {
        typeText("کریمی");
        confirm();
        EXPECT_EQ(windows.opened, QStringList{"subject|کریمی|False"});
        savePicture(&window, "filter-english");
        windows.picked << "103902";
        confirm();
    });
    EXPECT_EQ(filter(), QStringList{"(SanadYear=1405) And (SubjectCode='103902')"});
}

TEST_F(PickerDialogs, WithoutADialogTheFixedConditionStillHolds) {
    EXPECT_EQ(filter({.asks = false}), QStringList{"(SanadYear=1405)"});
    EXPECT_EQ(filter({.id = 5274}), QStringList{"(SanadYear=1405)"});  // has no fields
}

// Who looks behind a figure has not chosen what the filter proposes to him the next time.
TEST_F(PickerDialogs, AnAnsweredFilterAsksNothingAndLeavesTheProposals) {
    answer([](QWidget&) { typeText("103902"), confirm(); });
    // Leaves 103902 as the remembered account, against which the rest of the test is measured.
    filter({.fromDefaults = false});
    {
        // The answer holds while this object lives, and no dialog is expected inside the block.
        // 103 has accounts below it and so becomes Like '103%', while 103902 is compared with an
        // equals sign.
        const AnsweredFilter answered(ledgerId, {{"SubjectCode", {"103"}}});
        EXPECT_EQ(filter({.fromDefaults = false}), QStringList{"(SanadYear=1405) And (SubjectCode Like '103%')"});
    }
    // The dialog asks again after the block and still proposes 103902, not the 103 of the answered
    // filter.
    answer([](QWidget&) { confirm(); });
    EXPECT_EQ(filter({.fromDefaults = false}), QStringList{"(SanadYear=1405) And (SubjectCode='103902')"});
}

TEST_F(PickerDialogs, ListsAndGroupsAreTicked) {
    // Turns the search field DocNote into a list to tick, with one option on each line: the word
    // before the equals sign is shown, the value after it goes into the condition.
    mainQuery().RunSQL(
        "Update ObjectRows Set Mahiat='maMaster',Model='EmComboBoxCheck',DefaultRow="
        "'One=a'+Char(13)+Char(10)+'Two=b'+Char(13)+Char(10)+'Three=c' "
        "Where ObjectID=5203 And FieldName='DocNote' And Mahiat='maSearch'");
    companyQuery().RunSQL("Create Table Zones(Zone int); Insert Into Zones Values(1),(2),(2),(3)");
    view.startAt("DocNote");
    // Space ticks One, "th" moves on to Three and the next Space ticks it. Return leads to the
    // groups, where Down and Space tick the zone 2.
    answer([](QWidget& window) {
        typeKey(Qt::Key_Space);
        typeText("th");
        typeKey(Qt::Key_Space);
        enter();
        typeKey(Qt::Key_Down);
        typeKey(Qt::Key_Space);
        savePicture(&window, "filter-groups");
        confirm();
    });
    // Each ticked value gets a condition of its own, combined with each ticked group: two notes
    // and one zone make two lines.
    EXPECT_EQ(filter({.groups = {"Zones", "Zone"}}),
              (QStringList{"(SanadYear=1405) And (DocNote='a') And (Zone='2')",
                           "(SanadYear=1405) And (DocNote='c') And (Zone='2')"}));
}

TEST_F(PickerDialogs, AnAdvancedFilterIsSavedAndLoadedByItsUserAlone) {
    // "x" is refused as a date, while ۲/۱ is read as month 2, day 1 and completed to 1405/02/01.
    // The condition with 9 is removed again by Ctrl+Delete and must not show up in the result. F2,
    // a name and F5 then store the filter.
    answer([](QWidget& window) {
        enter();
        enter();
        enter("x");
        EXPECT_FALSE(refusal(window).isEmpty());
        enter("۲/۱");
        for (int i = 0; i < 2; ++i) typeKey(Qt::Key_Down);
        enter();
        enter();
        enter("چک");
        typeKey(Qt::Key_Return);
        typeKey(Qt::Key_Return);
        typeText("9");
        typeKey(Qt::Key_Delete, Qt::ControlModifier);
        typeKey(Qt::Key_F2);
        typeText("چک‌ها");
        typeKey(Qt::Key_F5);
        savePicture(&window, "filter-advanced");
        confirm();
    });
    const std::optional<QString> condition = view.ShowAdvancedFilter(grid, ledgerId);
    EXPECT_EQ(condition, "((IsNull(SanadDate,'')='1405/02/01') And (IsNull(DocNote,'') Like N'%چک%'))");
    // F2 and Down bring the stored filter back, and nothing is typed, so an equal condition can
    // only come from what was saved.
    answer([](QWidget&) {
        typeKey(Qt::Key_F2);
        typeKey(Qt::Key_Down);
        confirm();
    });
    EXPECT_EQ(view.ShowAdvancedFilter(grid, ledgerId), condition);
    answer([](QWidget&) { typeKey(Qt::Key_Escape); });
    EXPECT_EQ(view.ShowAdvancedFilter(grid, ledgerId), std::nullopt);
    // Another user has no filters for the same list.
    session().CurrentUserId = 102;
    EXPECT_TRUE(savedFilters(ledgerId).isEmpty());
}

TEST_F(PickerDialogs, TheGridFilterHidesRowsAndGivesThemBack) {
    grid.setRowCount(3);
    grid.SetByField(u"SanadDate", 1, "1405/01/01");
    grid.SetByField(u"SanadDate", 2, "1405/01/02");
    TFrmFilterGrid rows;
    // 1/2 is completed to 1405/01/02, so row 1 is hidden and the current row moves to 2, which is
    // still visible.
    answer([](QWidget&) {
        enter();
        enter();
        typeText("1/2");
        confirm();
    });
    ASSERT_TRUE(rows.ShowForm(grid));
    EXPECT_TRUE(grid.rowState(1).Hidden);
    EXPECT_EQ(grid.currentRow(), 2);
    // The same object is shown again and still has its condition; with that deleted, an empty
    // filter brings row 1 back.
    answer([](QWidget&) {
        typeKey(Qt::Key_Delete, Qt::ControlModifier);
        confirm();
    });
    ASSERT_TRUE(rows.ShowForm(grid));
    EXPECT_FALSE(grid.rowState(1).Hidden);
}

TEST_F(PickerDialogs, TheSearchTextCannotChangeItsStatement) {
    TFrmSearchSarfasl search;
    // The plus asks for both words in any order, which only the first account has. The last two
    // would find every account if the quote ended the text or the percent sign worked as a
    // wildcard.
    const std::pair<QString, int> cases[] = {{"کریمی", 2}, {"کریمی + علیرضا", 1}, {"x' Or 1=1 --", 0}, {"%", 0}};
    for (const auto& [typed, found] : cases) {
        answer([text = typed](QWidget& window) {
            typeText(text);
            savePicture(&window, "search");
            enter();
        });
        EXPECT_EQ(companyQuery().ExecSQL(search.ShowForm(grid, "Subject", "SubjectName", "Show")), found);
        // The search is also applied to a text outside the database, and must agree with the
        // statement about the first account.
        EXPECT_EQ(search.finds("علي‌رضا كريمي"), found > 0);
    }
    // The keys after the number narrow the search to some columns: SanadDate is searched
    // afterwards, DocNote is not.
    answer([](QWidget&) {
        typeText("۱۲۵۰");
        typeKey(Qt::Key_Tab);
        typeKey(Qt::Key_Tab);
        typeKey(Qt::Key_Space);
        enter();
    });
    EXPECT_EQ(search.ShowForm(grid, "T", "F", "Show", "0"), "Select * From T where F like '%1250%");
    EXPECT_TRUE(search.searches(column(u"SanadDate")));
    EXPECT_FALSE(search.searches(column(u"DocNote")));
    // The typed 1250 is found although a thousands separator stands between its digits.
    EXPECT_TRUE(search.finds(FormatThousands("1250000")));
    // No answer is prepared, because NoShow opens no dialog: it uses the last text again and adds
    // the condition on O1S.
    EXPECT_EQ(search.ShowForm(grid, "T", "G", "NoShow"), "Select * From T where G like '%1250%' And O1S=1");
    answer([](QWidget&) { typeKey(Qt::Key_Escape); });
    EXPECT_EQ(search.ShowForm(grid, "T", "F", "Show", "0"), "");
    EXPECT_FALSE(search.searches(column(u"SanadDate")));
    answer([](QWidget&) {
        typeText("31.250");
        enter();
    });
    search.ShowForm(grid, "T", "F", "Show", "0");
    // 31.250 finds 31,250 although the separators differ. It must not shrink to 31.25, which
    // 131.25 contains.
    EXPECT_TRUE(search.finds("31,250", true));
    EXPECT_FALSE(search.finds("131.25", true));
}

TEST_F(PickerDialogs, SortOrdersAreStored) {
    TFrmSortOption single;
    answer([](QWidget& window) {
        typeText("شرح");
        savePicture(&window, "sort");
        enter();
    });
    EXPECT_EQ(single.ShowOption(grid, ledgerId), 1);
    EXPECT_EQ(single.SortSQL, "DocNote");

    TFrmSortOptionSp several;
    // SanadDate gets place 3, and 21 is refused for SanadNum, which then gets 2. DocNote is given
    // no number here and comes first, as chosen in the single sort above.
    answer([](QWidget& window) {
        enter("۳");
        typeText("21");
        confirm();
        EXPECT_FALSE(refusal(window).isEmpty());
        savePicture(&window, "sort-priorities");
        typeKey(Qt::Key_Up);
        enter();
        typeText("2");
        confirm();
    });
    EXPECT_EQ(several.ShowOption(grid, ledgerId), 1);
    EXPECT_EQ(several.SortSQL, "DocNote,SanadNum,SanadDate");
    load();
    EXPECT_EQ(column(u"SanadDate").SortIndex, 3);
}

TEST_F(PickerDialogs, SavedColumnsKeepThoseThatAreAlsoFilterFields) {
    // Return passes over SanadDate, so Space unticks SanadNum, and F5 saves and closes.
    answer([](QWidget& window) {
        enter();
        typeKey(Qt::Key_Space);
        savePicture(&window, "grid-options");
        typeKey(Qt::Key_F5);
    });
    EXPECT_EQ(TfrmGridOption().ShowOption(grid, ledgerId), 1);
    load();
    EXPECT_FALSE(column(u"SanadNum").Visible());
    EXPECT_TRUE(column(u"SanadDate").Visible());

    // Escape has to come first, while SanadDate is still printed; after the confirmed round the
    // column would be off already, and a cancelled change couldn't be told from a stored one.
    for (const bool confirmed : {false, true}) {
        answer([=](QWidget&) {
            typeKey(Qt::Key_Space);
            confirmed ? confirm() : typeKey(Qt::Key_Escape);
        });
        EXPECT_EQ(TFrmPrintOption().ShowOption(grid, ledgerId), confirmed ? 1 : 2);
        EXPECT_EQ(column(u"SanadDate").PrintVisible, !confirmed);
    }
}

TEST_F(PickerDialogs, TheKeysChooseWhereAReportGoes) {
    answer([](QWidget& window) {
        // The way starts at the OK button and leads backwards to the choices, where Down takes the
        // one numbered 1.
        dynamic_cast<DialogFrame&>(window).okButton().setFocus();
        for (int steps = 0; steps < 3; ++steps) typeKey(Qt::Key_Backtab, Qt::ShiftModifier);  // over two boxes
        typeKey(Qt::Key_Down);
        confirm();
    });
    filter();
    EXPECT_EQ(form.filter.RdbOptions, 1);
}

TEST_F(PickerDialogs, ColumnsAreTickedForGroupsAndSheets) {
    const auto tickTwo = [](QWidget& window) {
        typeKey(Qt::Key_Space);
        typeKey(Qt::Key_Down);
        typeKey(Qt::Key_Space);
        savePicture(&window, "select-item");
        enter();
    };
    answer(tickTwo);
    EXPECT_EQ(TFrmSelectItem::ShowForm(grid), "SanadDate:SanadNum");
    // For a sheet the columns are ticked from the start, so Return alone gives the whole list,
    // with ATypeText in front.
    answer([](QWidget&) { enter(); });
    EXPECT_TRUE(TFrmSelectItem::ShowFormExecl(grid).startsWith("ATypeText-SanadDate-SanadNum-DocNote-"));
    // With nothing ticked, Return is refused and the window stays. The same two ticks as before
    // now fall on ATypeText and SanadDate, the first two rows of this list.
    answer([&](QWidget& window) {
        window.findChild<QCheckBox*>()->click();  // no column is ticked any more
        enter();
        EXPECT_TRUE(window.isVisible());
        tickTwo(window);
    });
    EXPECT_EQ(TFrmSelectItem::ShowFormExecl(grid), "ATypeText-SanadDate-");  // no hidden ones without a title
}

TEST_F(PickerDialogs, APeriodShowsItsInvoices) {
    companyQuery().RunSQL(
        "Insert Into Factor(FactorNum,AType,FactorDate) Values(4,9,'1405/01/01'),(5,9,'1405/02/02'),"
        "(6,9,'1405/02/03'),(7,10,'1405/02/04'),(8,9,'1405/03/01')");
    TFrmGetDate period;
    period.Tag = TFrmGetDate::Sales;
    // Both dates are typed without slashes, the second in Persian digits. Of the invoices of type
    // 9 only 5 and 6 lie between them: 4 is earlier, 8 later, and 7 is of type 10. The two labels
    // are joined, hence "56".
    answer([](QWidget& window) {
        enter("14050201");
        enter("۱۴۰۵۰۲۲۰");
        EXPECT_EQ(label(window, "FirstInvoice") + label(window, "LastInvoice"), "56");
        savePicture(&window, "period");
        enter();
    });
    EXPECT_EQ(period.ShowForm(), 6);
    // A new first date followed by Escape gives 7 instead of 6, and neither the file nor TT1 may
    // take it over.
    answer([](QWidget&) {
        enter("14040101");
        typeKey(Qt::Key_Escape);
    });
    EXPECT_EQ(period.ShowForm(), 7);
    QFile file(mappedPath("C:\\Tarikh.txt"));
    ASSERT_TRUE(file.open(QIODevice::ReadOnly));
    EXPECT_EQ(QString(file.readAll()), "1405/02/01\r\n1405/02/20\r\n");
    EXPECT_EQ(period.TT1, "1405/02/01");
}

}  // namespace
