// Each kind of data-entry window opens on the document behind a voucher line, or on a new one.
#include "actions/engines/handover/EntryFromLine.h"
#include "forms/entry/EntryKind.h"
#include "forms/entry/EntryWindow.h"
#include "support/ModalAnswers.h"
#include "support/OpenCompany.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/table/RamTable.h"

#include <gtest/gtest.h>

namespace {

constexpr int groupReceipt = 5181;

class FromVoucher : public testing::Test {
protected:
    FromVoucher() {
        run("Insert Into Documents (SanadYear,SanadNum,RasidNum,ColumnNum,SubjectCode,Bedehkar,STypeTarkibi) "
            "Values (1405,3,12,1,'110001',700,5)");
        line.addColumn();  // for the states of rows
        TZyColumn& id = line.addColumn();
        id.FieldName = id.DisplayName = "RasidNum";
        line.columnsChanged();
        line.setRowCount(2);
        line.SetByName(u"RasidNum", 1, "12");
    }

    void run(const QString& statement) { companyQuery().RunSQL(statement); }

    // Voucher, id, amount and kind of the first row, as the window showed them.
    std::string shown(const EntryToShow& document) {
        QStringList seen;
        ModalAnswers answers;
        answers.then("the document", [&](QWidget& widget) {
            auto& window = dynamic_cast<EntryWindow&>(widget);
            const GridTable& rows = window.grid().table();
            seen << QString::number(window.state.SanadNum) << window.FormInfo.GetValue("Master.RasidNum")
                 << rows.GetByField(u"Price", 1) << rows.GetByField(u"STypeTarkibi", 1);
            window.close();
        });
        ShowFromSanad(document);
        EXPECT_EQ(company.windows.messages + company.windows.errors, QStringList());
        return seen.join(u'|').toStdString();
    }

    OpenCompany company;
    TRamTable line;
};

TEST_F(FromVoucher, ANewDocumentIsEmptyAndKnowsItsVoucher) {
    EXPECT_EQ(shown({.ObjectId = groupReceipt, .SanadNum = 3}), "3|0||");
}

TEST_F(FromVoucher, TheWindowWithAPictureShowsTheStoredOne) {
    run("Update VOK.dbo.Objects Set Type=28 Where ObjectID=5181");
    EXPECT_EQ(shown({.ObjectId = groupReceipt, .SanadNum = 3, .Grid = &line, .Row = 1}), "3|12|700|");
}

TEST_F(FromVoucher, ATabShowsItWithTheKindsOfItsRows) {
    constexpr int tabs = 5172;
    run("Update VOK.dbo.Objects Set Type=22 Where ObjectID=5172 "
        "Delete From VOK.dbo.ObjectRows Where ObjectID=5172 "
        "Insert Into VOK.dbo.ObjectRows (ObjectID,ClassName,FieldName,RowName,RowCaption) "
        "Values (5172,'Row','GroupReceipt,2,1,1','Tab','Cash'),(5181,'Row','STypeTarkibi','STypeTarkibi','Kind')");
    EXPECT_EQ(shown({.ObjectId = tabs, .SanadNum = 3, .Grid = &line, .Row = 1}), "3|12|700|5");
}

}  // namespace
