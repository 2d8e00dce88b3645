// What the detail panels show for codes of the starter company.
#include "formbuilder/PanelWindow.h"

#include "formbuilder/lookup/AccountDetail.h"
#include "session/Services.h"
#include "toolkit/grids/CellPainter.h"

#include <gtest/gtest.h>

namespace {

class AccountDetailTest : public testing::Test {
protected:
    AccountDetailTest() { form.OnDetail = {{}, QStringLiteral("SubjectCode"), QStringLiteral("Subject"), {}}; }

    QStringList titles(const GridTable& grid) {
        QStringList result;
        for (int index = 0; index < grid.columnCount(); ++index) result << grid.column(index).Title;
        return result;
    }

    OpenCompany company;
    TFormInfo form;
};

}  // namespace

TEST_F(AccountDetailTest, ShowsTheFieldsOfTheGroup) {
    GridTable grid(TableKind::Transposed);
    FillDetailGrid(form, QStringLiteral("103001"), grid);
    EXPECT_TRUE(titles(grid).contains(QStringLiteral("موبایل")));
    EXPECT_EQ(grid.column(1).Value(), QStringLiteral("اشخاص"));
    EXPECT_TRUE(titles(grid).contains(QStringLiteral("كـــــد")));

    form.OnDetail.Param3 = QStringLiteral("Mobile,Tel");
    FillDetailGrid(form, QStringLiteral("103001"), grid);
    EXPECT_EQ(grid.columnCount(), 6);
    FillDetailGrid(form, QStringLiteral("no'such"), grid);
    EXPECT_EQ(grid.columnCount(), 1);
}

TEST_F(AccountDetailTest, ALimitThatNobodyGaveIsNotOneOfZero) {
    GridTable grid(TableKind::Transposed);
    const auto limit = [&] {
        FillDetailGrid(form, QStringLiteral("103001"), grid);
        const TZyColumn& line = grid.column(int(titles(grid).indexOf(QStringLiteral("سقف اعتبار"))));
        return shownText(line, line.Value());
    };
    EXPECT_EQ(limit(), QString());
    companyQuery().RunSQL(QStringLiteral("Update Subject Set S13=1500000 Where SubjectCode='103001'"));
    EXPECT_EQ(limit(), QStringLiteral("1500000"));
}

TEST_F(AccountDetailTest, NamesTheLevelsOfACode) {
    GridTable high(TableKind::RecordGrid), low(TableKind::RecordGrid);
    for (GridTable* grid : {&high, &low})
        for (const char* field : {"", "SubjectCode", "SubjectName"})
            grid->addColumn().FieldName = QString::fromLatin1(field);
    EXPECT_EQ(ShowSubjectLevels(form, QStringLiteral("103001"), high, low), QStringLiteral("0 --"));
    EXPECT_EQ(high.cell(1, 1), QStringLiteral("1"));
    EXPECT_EQ(high.cell(2, 2), QStringLiteral("اشخاص"));
    EXPECT_EQ(low.cell(1, 1), QStringLiteral("103001"));
}

TEST_F(AccountDetailTest, EditedPropertiesGoIntoTheRow) {
    companyQuery().RunSQL(
        QStringLiteral("Insert Into SubjectDetail(ParentCode,FormatType,Sorting,FieldName,FTitle,ColumnType) Values "
                       "(103,1,1,'S12','شهر','متني')"));
    services().editRecord = [](const QString&, TZyColumnList& record, TFormMode) {
        record.column(1).setValue(record.column(1).Value() + QStringLiteral("!"));
        return true;
    };
    GridTable grid(TableKind::RecordGrid);
    grid.addColumn();
    grid.addColumn().FieldName = QStringLiteral("S12");
    grid.setRowCount(2);
    grid.placeCursor(1, 1);
    grid.setCell(1, 1, QStringLiteral("یزد"));
    EditSubjectProperties(form, grid, QStringLiteral("103001"));
    EXPECT_EQ(grid.cell(1, 1), QStringLiteral("یزد!"));
    EXPECT_EQ(company.windows.alerts.size(), 1);
    services().editRecord = silentServices().editRecord;
}
