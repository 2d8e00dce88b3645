// The voucher dialog: keyboard from the first key to the choice, and a picture of it.
#include "posting/vouchers/FrmSelectSanad.h"

#include "posting/Books.h"
#include "session/Session.h"
#include "support/Widgets.h"
#include "toolkit/look/Theme.h"

#include <QLineEdit>

// Drives the voucher dialog through its fields and checks when it closes, what it hands back and
// which fields it marks. The dialog works on a VoucherPicker, which is told the last used choice
// before the window is built and holds the chosen number afterwards. Here the final voucher 8
// keeps the window open and the open voucher 7 is taken. The second test goes through refused
// entries and compares the marks.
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
    // The refused 8 is still in the field; without this the number would become 87.
    typeKey(Qt::Key_Backspace);
    typeText(QStringLiteral("7"));
    window.accept();
    EXPECT_EQ(window.result(), TFrmSelectSanad::Saved);
    EXPECT_EQ(picker.sanadNum(), 7);
}

TEST(FrmSelectSanad, MarksWhatMustBeCorrected) {
    Books books;
    books.run("Insert Into Sanads (SanadYear,SanadNum,SanadDate,SanadKind) Values (1405,8,'1405/01/10',3)");
    // The three texts are in the order of the dialog's editable fields, and marked has one entry
    // for each of them.
    const struct {
        const char *number, *numberDate, *date;
        QList<bool> marked;
    } cases[] = {{"", "", "", {false, false, false}},  // the suggested voucher is final
                 {"8", "", "", {true, false, false}},
                 {"9", "14051310", "", {false, true, false}},
                 {"", "14051310", "", {true, false, false}},  // no number yet
                 {"", "", "14050110", {false, false, true}}};
    for (const auto& [number, numberDate, date, marked] : cases) {
        VoucherPicker picker(activeVouchers(), {}, 0, 0);
        picker.remember(VoucherPicker::LastVoucher);
        TFrmSelectSanad window(picker);
        activate(&window);
        // The fields are known by their position alone, once the read-only ones are gone. Another
        // editable line in the dialog would shift the cases or make the lists differ in length.
        QList<QLineEdit*> fields = window.findChildren<QLineEdit*>();
        fields.removeIf([](const QLineEdit* field) { return field->isReadOnly(); });
        const char* const typed[] = {number, numberDate, date};
        for (int i = 0; i < 3; ++i) {
            // An empty text leaves the field and the dialog's choice as they were at the start,
            // which is how the first case tests the suggested voucher.
            if (!*typed[i]) continue;
            fields[i]->setFocus();
            fields[i]->selectAll();
            typeText(typed[i]);
        }
        window.accept();
        EXPECT_TRUE(window.isVisible());
        QList<bool> red;
        // A field that was not refused may lack the property altogether; that reads as false, too.
        for (const QLineEdit* field : fields) red << field->property("lookRefused").toBool();
        EXPECT_EQ(red, marked) << number << " " << numberDate << " " << date;
    }
}
