// The checks of the start menu find nothing in a year of business, and find what is planted in it.
#include "driver/Bookkeeper.h"

#include <QProcess>
#include <QTemporaryDir>

#include <gtest/gtest.h>

// makedata fills a temporary folder with books, and the check commands are run on them through the
// windows. Each has to answer that nothing was found, and the repair in four steps has to leave
// the selected columns of Documents as they were. Only then is a fault written straight into the
// tables, which the first check has to report.
TEST(CheckTheBooks, FindsOnlyThePlantedFault) {
    const QTemporaryDir folder;
    ASSERT_EQ(
        QProcess::execute(SUITE_BUILD_DIR "/bin/makedata", {"--data", folder.filePath("databases"), "--book", "3000"}),
        0);
    Bookkeeper::works({.folder = folder.path()}, [](Bookkeeper& she) {
        const QString lines = "Select DocCode,SanadNum,ObjectNum,SubjectName From Documents Order By 1";
        const QStringList before = she.books(lines);
        she.chooses("فاکتورها و اسناد").isIn("کنترل فاکتورها").reads("موردی یافت نشد").presses("Esc");
        she.chooses("چک‌های تکراری").isIn("").reads("صحت اطلاعات").presses("Esc");
        she.chooses("کد و نام حساب‌ها در اسناد").isIn("").reads("با موفقیت").presses("Esc");
        she.chooses("کنترل و ترمیم اسناد");
        for (const char* step : {"گام ۱", "گام ۲", "گام ۳", "گام ۴", "با موفقیت"})
            she.isIn("").reads(step).presses("Enter");
        EXPECT_TRUE(she.books(lines) == before);

        // The two factors differ, so sums of 100 and 100 become 200 and 300, and neither is the
        // paper's amount any longer.
        she.books("Update Documents Set Bedehkar=Bedehkar*2,Bestankar=Bestankar*3 Where AType=9 And MadrakNo=5");
        she.chooses("فاکتورها و اسناد").isIn("کنترل فاکتورها").reads("تراز نمي باشد").reads("عدم تطابق مبلغ");
        she.picture("check-the-books").presses("Esc").isInMainWindow();
    });
}
