// What the other window families make of the same rows: plans, tabbed lists, item grids, grids to compare.
#include "formbuilder/PanelWindow.h"

#include "formbuilder/editors/PanelWalk.h"
#include "formbuilder/layout/PlanLayout.h"
#include "support/Widgets.h"

#include <QPushButton>
#include <QTabWidget>

#include <gtest/gtest.h>

namespace {

class FamiliesTest : public testing::Test {
protected:
    FamiliesTest() {
        form.ObjectId = 5101;
        form.Grid = &grid;
    }
    void set(const char* change) {
        mainQuery().RunSQL(QStringLiteral("Update ObjectRows Set %1").arg(QString::fromLatin1(change)));
        takeDesign(form, definition(form.ObjectId));
    }
    static QString handler(TZyColumn& column, int, int) { return column.Value(); }

    OpenCompany company;
    TFormInfo form;
    GridTable grid{TableKind::RecordGrid};
};

}  // namespace

TEST_F(FamiliesTest, PlansShowFieldsOnAPictureAndOnPages) {
    installLook();
    QImage picture(640, 240, QImage::Format_RGB32);
    picture.fill(theme().soft);
    QDir().mkpath(programFilesRoot());
    ASSERT_TRUE(picture.save(mappedPath(QStringLiteral("plan.png"))));
    set("PelanLeft=60, PelanTop=40, TabName='Second^1^2^3' Where ObjectID=5101 And FieldName='FC3'");
    set("PelanLeft=200, PelanTop=80 Where ObjectID=5101 And FieldName='FCount'");
    set("PelanVisible=0 Where ObjectID=5101 And FieldName Not In ('FC3','FCount')");

    QWidget window;
    window.setLayoutDirection(Qt::RightToLeft);
    window.resize(900, 400);
    QWidget plan(&window);
    plan.resize(900, 300);
    form.Pelan = QStringLiteral("plan.png");
    form.OnDetail = {QStringLiteral("Button"), QStringLiteral("10"), QStringLiteral("20"), {}};
    BuildDataEntryLayout(form, {.plan = &plan}, handler);

    EXPECT_EQ(FindControlByName(&plan, QStringLiteral("ImgPelan"))->pos(), QPoint(130, 5));
    EXPECT_EQ(FindControlByName(&plan, QStringLiteral("TxtFCount"))->pos(), QPoint(200, 80));
    EXPECT_EQ(FindControlByName(&plan, QStringLiteral("TxtPrice")), nullptr);
    EXPECT_EQ(FindControlByName(&plan, QStringLiteral("BtnInsert"))->pos(), QPoint(10, 20));
    const auto* pages = plan.findChild<QTabWidget*>();
    ASSERT_TRUE(pages);
    EXPECT_EQ(pages->tabText(0), QStringLiteral("Second"));
    EXPECT_EQ(form.HelpKeyword, QStringLiteral("Second^1^2^3"));

    window.show();
    BuildDataEntryLayout(form, {.plan = &plan}, handler);
    EXPECT_TRUE(FindControlByName(&plan, QStringLiteral("TxtFCount"))->isVisible());

    form.OnDetail.EventName = QStringLiteral("NoButton");
    BuildDataEntryLayout(form, {.plan = &plan}, handler);
    EXPECT_EQ(FindControlByName(&plan, QStringLiteral("BtnInsert")), nullptr);
}

TEST_F(FamiliesTest, TabbedListsHaveTicksAnOrderAndHiddenColumns) {
    set("Model='EmPtogress' Where ObjectID=5101 And FieldName='FC3'");
    set("Orderbys='2' Where ObjectID=5101 And FieldName='FCount'");
    set("RowWidth=0 Where ObjectID=5101 And FieldName='Fi'");
    EXPECT_TRUE(BuildTabFormLayout(form, {}, handler).descending);
    EXPECT_EQ(grid.column(0).Width, 20);
    EXPECT_EQ(grid.ColumnByName(u"FC3")->ColumnModel, EmCheckbox);
    EXPECT_FALSE(grid.ColumnByName(u"Fi")->Visible());
}

TEST_F(FamiliesTest, ListsAndComparedGrids) {
    BuildListGridColumns(form, handler);
    EXPECT_EQ(form.MasterColumn.columnCount(), 0);
    EXPECT_EQ(grid.column(0).Width, 35);

    set("Mahiat='maVerify' Where ObjectID=5101 And FieldName In ('FactorNum','FactorDate','FCount','Price')");
    GridTable right(TableKind::RecordGrid);
    EXPECT_EQ(BuildVerifyGridColumns(grid, right, form, handler), QStringLiteral("[مبلغ]  [تعداد]  [شماره] [تاریخ]"));
}

TEST_F(FamiliesTest, InEnglishWordsStandAtTheLeftAndAmountsAtTheRight) {
    session().CurrentLanguageId = 2;
    session().BiDiModeText = QStringLiteral("LeftToRight");
    buildColumns(Family::list, readDefinition(Family::list, designOf(form)), &form, grid, handler);
    EXPECT_EQ(grid.ColumnByField(u"MaterialName")->Alignment, taLeftJustify);
    EXPECT_EQ(grid.ColumnByField(u"Price")->Alignment, taRightJustify);
}
