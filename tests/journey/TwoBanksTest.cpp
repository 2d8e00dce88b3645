// A day with two banks, and with cheques of one number.
#include "driver/Bookkeeper.h"

#include <gtest/gtest.h>

TEST(TwoBanks, PayAndCollectTheirOwnCheques) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        she.books(
            "Insert Into Subject (SubjectCode,SubjectName,ParentCode,AsnadD,AsnadP) Values "
            "('102003',N'بانک دوم','102','105003','302003'),('105003',N'در جریان وصول بانک دوم','105','',''),"
            "('302003',N'پرداختنی بانک دوم','302','',''),('103002',N'رضا احمدی','103','',''),"
            "('103003',N'سارا کریمی','103','',''),('301001',N'پخش مهر','301','','')");
        she.opens("صدور چک").enters({"301001", "@FC16", "1001", "14050210", "", "", "500000", "@FC7", "302003"});
        she.presses("Ctrl+S Esc").isInMainWindow();
        she.opens("پاس شدن چک ما").enters({"1001"}).notices("بانک دوم").sees("Master.SubjectCode", "102003");
        she.presses("Ctrl+S Esc").isInMainWindow();

        she.opens("دریافت چک").enters({"103002", "@FC16", "551", "14050210", "", "", "300000"}).presses("Ctrl+S Esc");
        she.opens("دریافت چک").enters({"103003", "@FC16", "551", "14050210", "", "", "300000"}).presses("Ctrl+S Esc");
        she.opens("پس دادن چک").enters({"103003", "@Master.ChequeNo", "551"}).isIn("کدام").picture("which-cheque");
        she.presses("Down Enter").isIn("پس دادن چک").seesRows("FC16 | FC11", {"551 | سارا کریمی"});
        she.presses("Ctrl+S Esc").isInMainWindow();
        EXPECT_EQ(she.books("Select SubjectCode,Sum(Bedehkar-Bestankar) From Documents Group By SubjectCode Having "
                            "Sum(Bedehkar-Bestankar)<>0 Order By 1"),
                  QStringList({"102003 | -500000", "103002 | -300000", "104001 | 300000", "301001 | 500000"}));
    });
}
