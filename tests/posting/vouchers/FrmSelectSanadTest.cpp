// The voucher dialog: keyboard from the first key to the choice, and a picture of it.
#include "posting/vouchers/FrmSelectSanad.h"

#include "posting/Books.h"
#include "session/Session.h"
#include "support/Widgets.h"
#include "toolkit/look/Theme.h"

TEST(FrmSelectSanad, AppendsToTheVoucherThatWasTyped) {
    installLook();
    Books books;
    books.run(
        "Insert Into Sanads (SanadYear,SanadNum,SanadDate,SanadKind) Values "
        "(1405,7,'1405/01/10',0),(1405,8,'1405/01/10',3)");
    VoucherPicker picker(activeVouchers(), QStringLiteral("1405/01/10"), 0, 0);
    picker.remember(VoucherPicker::Append);
    TFrmSelectSanad window(picker);
    activate(window.focusWidget());
    typeText(QStringLiteral("8"));
    typeKey(Qt::Key_Return);
    EXPECT_TRUE(window.isVisible());  // that one is final
    savePicture(&window, QStringLiteral("voucher-picker"));
    typeKey(Qt::Key_Backspace);
    typeText(QStringLiteral("7"));
    window.accept();
    EXPECT_EQ(window.result(), TFrmSelectSanad::Saved);
    EXPECT_EQ(picker.sanadNum(), 7);
}
