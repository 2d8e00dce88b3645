// A company that trades in foreign currencies is asked for the day's rates when it opens, once a day.
#include "driver/Bookkeeper.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

TEST(Currencies, TheRatesAreAskedOnceADay) {
    const QTemporaryDir folder;
    const auto opens = [&](const std::function<void(Bookkeeper&)>& journey) {
        Bookkeeper::works({.folder = folder.path()}, journey);
    };
    opens([](Bookkeeper& she) {
        she.isInMainWindow();
        she.books("Update Dictionary Set DicValue='yes' Where DicName='UseCurrencies'");
        she.books("Update ExchangeBasic Set Active=1 Where Sorting=2");
    });
    opens([](Bookkeeper& she) {
        she.isIn("نرخ امروز ارزها").picture("rates-of-the-day").presses("Ctrl+S Esc").isInMainWindow();
        she.opens("نرخ ارزها").presses("Esc").isInMainWindow();
    });
    // A currency that was added since is booked without a warning.
    opens([](Bookkeeper& she) {
        she.isInMainWindow();
        she.books(
            "Insert Into ExchangeBasic (ExchangeName,Active,BaseCurrency,ExchangeCodeNow,Sorting) Values "
            "(N'لیر',1,0,9000,6)");
        she.opens("پرداخت و هزینه").enters({"701", "@Master.ExchangeName", "لیر", "@PriceEx", "20", ""});
        she.sees("Master.C1", "180,000").presses("Ctrl+S Esc").isInMainWindow();
    });
}

// The cell with the list of currencies keeps its editor open; the one that a refused save goes to doesn't.
TEST(Currencies, EscLeavesAVoucherWhoseSaveWasRefused) {
    const QTemporaryDir folder;
    Bookkeeper::works({.folder = folder.path()}, [](Bookkeeper& she) {
        she.isInMainWindow().books("Update Dictionary Set DicValue='yes' Where DicName='UseCurrencies'");
    });
    Bookkeeper::works({.folder = folder.path()}, [](Bookkeeper& she) {
        she.opens("سند حسابداری").enters({"@SubjectCode", "110001", "x", "", "", "@ExchangeName"}).presses("Ctrl+S");
        she.isIn("").presses("Esc").isIn("سند").isAt("Bedehkar").presses("Esc").isIn("").presses("Y").isInMainWindow();
    });
}
