// A month's pay from the menu: a loan, the sheet, and a correction that starts at the sheet's voucher.
#include "driver/AnyPaper.h"
#include "driver/ByChance.h"

#include <gtest/gtest.h>

#include <QClipboard>
#include <QGuiApplication>
#include <QTemporaryDir>

#include <array>
#include <random>

namespace {

// The sheet is saved twice, first as new and then reached from its voucher, and the books must
// hold the second state alone. First 240000000 + 10000000 - 5000000 - 4000000 = 241000000. The
// correction puts 70000000 in place of the 10000000, so 310000000 - 12000000 - 4000000 =
// 294000000.
TEST(Payroll, IsCorrectedFromItsVoucherAndTakesTheInstalmentOnce) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        she.opens("وام کارکنان").enters({"108", "9000000", "4000000", "2500000", "1"}).presses("Ctrl+S Esc");
        she.opens("لیست حقوق ماهانه").enters({"", "108", "240000000", "10000000"}).presses("Ctrl+S");
        she.seesRows("Tax | Loan | Net", {"5000000 | 4000000 | 241000000"}).presses("Esc").isInMainWindow();

        she.opens("سند حسابداری").presses("Ctrl+End").presses("F4").isIn("لیست حقوق ماهانه");
        she.enters({"", "", "", "70000000"}).presses("Ctrl+S");
        she.seesRows("Tax | Loan | Net", {"12000000 | 4000000 | 294000000"}).presses("Esc Esc").isInMainWindow();
        // The wage account has the whole 310000000. The employee's 298000000 is the net 294000000
        // with the instalment of 4000000 still in it, and the tax goes to 305.
        EXPECT_EQ(she.books("Select SubjectCode,Bedehkar,Bestankar From Documents Order By SanadOrder"),
                  QStringList({"801 | 310000000 | 0", "108 | 0 | 298000000", "305 | 0 | 12000000"}));
        // Two saves have gone by, and the loan's figure must not show a second instalment.
        EXPECT_EQ(she.books("Select TMondeh From Vam"), QStringList{"4000000"});
    });
}

// A month of a clock's stamps by chance: each day has a reckoning of its own here.
TEST(Payroll, PaysAndListsTheSameHoursOfAClock) {
    // Arrival, departure and the minutes expected. 22:00 to 06:00 goes past midnight and is 480;
    // an arrival without a departure counts nothing.
    static constexpr std::array<std::array<const char*, 3>, 7> days{
        {{"08:00", "16:30", "510"},
         {"22:00", "06:00", "480"},
         {"16:00", "00:00", "480"},
         {"14:10", "24:00", "590"},
         {"07:58", "07:58", "0"},  // one stamp, written twice
         {"09:00", "", "0"},
         {"00:00", "00:00", "0"}}};
    const int seed = wanted("SUITE_CLOCK_SEED", 1);
    std::mt19937 dice{unsigned(seed)};
    constexpr int people = 9;
    QStringList stamps, wages, hours;
    for (int person = 1; person <= people; ++person) {
        // The last one gets 24 in S8 below instead of 8, and equal stamps mean a whole day for
        // that person.
        const bool isWatchman = person == people;
        const QString code = QStringLiteral("10800%1").arg(person);
        int minutes = 0;
        for (int day = 1; day <= 31; ++day) {
            const auto& [came, went, worked] = days[dice() % days.size()];
            // At 07:58 twice the watchman has 1440 minutes and the others 0. Midnight twice is
            // nothing for anybody.
            const bool wholeDay = isWatchman && QString(came) == went && QString(came) != "00:00";
            minutes += wholeDay ? 24 * 60 : QString(worked).toInt();
            const QString date = QStringLiteral("1405/01/%1").arg(day, 2, 10, QChar(u'0'));
            stamps << QStringList{code, "", date, came, went}.join(u'\t');
        }
        hours << QStringLiteral("%1 | %2:%3")
                     .arg(code)
                     .arg(minutes / 60, 2, 10, QChar(u'0'))
                     .arg(minutes % 60, 2, 10, QChar(u'0'));
        // 6000 an hour in S7 is 100 a minute, so 510 minutes are 51000. Who has no minutes has no
        // row in the list.
        if (minutes) wages << QStringLiteral("%1 | %2").arg(code).arg(minutes * 100);
    }
    // Both runs share this folder: the first writes the setting and the accounts, the second works
    // with them.
    const QTemporaryDir folder;
    Bookkeeper::works({folder.path()}, [&](Bookkeeper& she) {
        she.books("Update Dictionary Set DicValue='yes' Where DicName='UseAttendance'");
        for (int person = 1; person <= people; ++person)
            she.books(
                QStringLiteral("Insert Into Subject (SubjectCode,SubjectName,ParentCode,SubjectType,S7,S8) Values "
                               "('10800%1','%1','108',2,'6000','%2')")
                    .arg(person)
                    .arg(person == people ? 24 : 8));
    });
    Bookkeeper::works({folder.path()}, [&](Bookkeeper& she) {
        she.looks([&] { QGuiApplication::clipboard()->setText(stamps.join(u'\n')); });
        she.opens("حضور و مرخصی").presses("F4").isIn("ورود و خروج ماه").presses("Ctrl+V");
        takesList(she);
        she.isIn("ورود و خروج ماه").presses("Ctrl+S Esc");
        she.isIn("حضور و مرخصی").presses("F5").isIn("کارکرد ماه").seesRows("OtherFreeCode | F9", hours);
        // Among 279 draws from seven kinds of day an arrival alone is as good as certain, so the
        // message is expected with whatever seed.
        she.presses("Esc Esc").opens("لیست حقوق ماهانه").presses("F5").reads("فقط ساعت ورود یا خروج");
        she.presses("Enter").seesRows("SubjectCode | Wage", wages);
        she.presses("Esc");
    });
}

}  // namespace
