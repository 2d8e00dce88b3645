// A month's pay from the menu: a loan, the sheet, and a correction that starts at the sheet's voucher.
#include "driver/Bookkeeper.h"

#include <gtest/gtest.h>

namespace {

TEST(Payroll, IsCorrectedFromItsVoucherAndTakesTheInstalmentOnce) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        she.opens("وام کارکنان").enters({"108", "9000000", "4000000", "2500000", "1"}).presses("Ctrl+S Esc");
        she.opens("لیست حقوق ماهانه").enters({"", "108", "240000000", "10000000"}).presses("Ctrl+S");
        she.seesRows("Tax | Loan | Net", {"5000000 | 4000000 | 241000000"}).presses("Esc").isInMainWindow();

        she.opens("سند حسابداری").presses("Ctrl+End").presses("F4").isIn("لیست حقوق ماهانه");
        she.enters({"", "", "", "70000000"}).presses("Ctrl+S");
        she.seesRows("Tax | Loan | Net", {"12000000 | 4000000 | 294000000"}).presses("Esc Esc").isInMainWindow();
        EXPECT_EQ(she.books("Select SubjectCode,Bedehkar,Bestankar From Documents Order By SanadOrder"),
                  QStringList({"801 | 310000000 | 0", "108 | 0 | 298000000", "305 | 0 | 12000000"}));
        EXPECT_EQ(she.books("Select TMondeh From Vam"), QStringList{"4000000"});
    });
}

}  // namespace
