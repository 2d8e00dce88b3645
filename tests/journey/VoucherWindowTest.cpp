// The ways to and from the voucher window that other windows take, and the rights of other users.
#include "catalog/DmHesab.h"
#include "forms/voucher/VoucherWindow.h"
#include "session/Services.h"
#include "support/FakeServices.h"
#include "support/ModalAnswers.h"
#include "support/WholeProgram.h"

#include <gtest/gtest.h>

namespace {

class VoucherWindowTest : public testing::Test {
protected:
    VoucherWindowTest() {
        program.openCompany();
        fake.emplace();
        TZyQuery(&DmHesab().connection())
            .RunSQL(
                "Insert Into Sanads (SanadYear,SanadNum,SanadDate) Values (1404,3,'1404/02/01'),(1405,3,'1405/01/02') "
                "Insert Into Documents (SanadYear,SanadNum,SanadOrder,DocNote,ObjectNum,AType,SType,MadrakNo) "
                "Values (1404,3,1,'by hand',0,0,0,0),(1404,3,2,'4 receipt',5105,22,1,4) "
                "Insert Into Factor (SanadYear,SType,AType,VType,FactorNum,FactorNote) Values (1404,1,22,0,4,'found')");
    }

    WholeProgram program;
    std::optional<FakeServices> fake;
    ModalAnswers windows;
};

TEST_F(VoucherWindowTest, ALineOfAnotherYearLeadsToItsDocumentAndTheYearComesBack) {
    windows.then("the voucher", [](QWidget& window) {
        EXPECT_TRUE(services().vouchers->Visible());
        dynamic_cast<VoucherWindow&>(window).runEvent({"DocumentDetail"});
        window.close();
    });
    windows.then("the document", [](QWidget& window) {
        EXPECT_EQ(dynamic_cast<FormFrame&>(window).FormInfo.GetValue(u"Master.FactorNote"), "found");
        EXPECT_EQ(postingState().DocumentDetailSanadNum, 3);
        window.close();
    });
    services().vouchers->ShowForm({.FormName = "Sanad", .SanadNum = "3", .DocCode = "4 receipt", .Sal = "1404"});
    EXPECT_EQ(session().ActiveYear, "1405");
    EXPECT_FALSE(services().vouchers->Visible());
    EXPECT_TRUE(fake->messages.isEmpty());
}

TEST_F(VoucherWindowTest, AnEarlierStateIsShownAndNotSavedWithoutTheRight) {
    TZyQuery(&DmHesab().connection())
        .RunSQL(
            "Insert Into AllDocuments (DocCode,SanadYear,SanadNum,SubjectCode,DocNote,Bedehkar,SaveDate,SaveTime) "
            "Values (9,1405,3,'501','old',5,'1405/01/02','10:00:00')");
    windows.then("the voucher", [this](QWidget& window) {
        auto& voucher = dynamic_cast<VoucherWindow&>(window);
        EXPECT_EQ(voucher.sheet().text(u"DocNote", 1), "old");
        voucher.UserAccess.CanEdit = voucher.UserAccess.CanDelete = false;
        voucher.runEvent({"SaveSanad"});
        voucher.runEvent({"DelSanad"});
        EXPECT_EQ(fake->messages.filter(messageText(13)).size(), 2);
        window.close();
    });
    EXPECT_EQ(services().vouchers->RecoverSanad(3, "1405/01/02", "10:00:00"), 1);
    EXPECT_EQ(readVoucherLines(3).recordCount(), 0);
}

}  // namespace
