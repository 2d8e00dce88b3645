// A stationer's first month on a new installation, by keys alone, with figures that were worked out by hand.
#include "driver/Bookkeeper.h"
#include "reports/PrintCapture.h"
#include "support/QtPrinters.h"
#include "support/network/NetworkOffice.h"

#include <gmock/gmock.h>
#include <QLocale>
#include <QTemporaryDir>

namespace {

using testing::AllOf;
using testing::HasSubstr;

// The columns are account, debit, credit and text. Wherever rows are read by them, the debits and
// credits have to come to the same sum.
const QString voucherLine = "SubjectCode | Bedehkar | Bestankar | DocNote";

// Leaves the VAT rate, two goods and two parties that the later steps count on. The program itself
// gives the codes 200001, 200002, 301001 and 103002, and later steps name them outright, so an
// item or account added in between would move them.
void setsUpTheShop(Bookkeeper& she) {
    she.isInMainWindow().picture("01-main-window");
    she.opens("تنظیمات برنامه").enters({"نوشت‌افزار سپهر", "تهران، خیابان انقلاب، پلاک 12", "66401234"});
    // The 10 is the VAT percentage. The tax figures below rest on it, such as 16,500,000 on a
    // purchase of 165,000,000.
    she.presses("Ctrl+Up Down Enter").enters({"10"}).picture("02-options");
    she.presses("Ctrl+S").reads("ذخیره تغییرات").presses("Y Esc");

    she.opens("تعریف کالا")
        .presses("Ctrl+G")
        .isIn("گروه کالا")
        .presses("Up")
        .enters({"20"})
        .types("نوشت‌افزار")
        .presses("Ctrl+S");
    // The group just saved is the current line, so Enter goes into it and Ins begins an item
    // there. That is why the codes of the goods begin with 20.
    she.isIn("تعریف کالا").sees("MaterialCode", "20").presses("Enter Ins").isIn("مشخصات کالا");
    she.enters({"کاغذ A4", "بسته", "1900000"}).picture("03-new-item").presses("Ctrl+S");
    she.presses("Ins").isIn("مشخصات کالا").enters({"خودکار آبی", "", "110000"}).presses("Ctrl+S");
    she.seesRows("MaterialCode | MaterialName | M1 | M3",
                 {"200001 | کاغذ A4 | بسته | 1,900,000", "200002 | خودکار آبی | عدد | 110,000"});
    she.picture("04-goods").presses("Esc");

    she.opens("حساب‌ها")
        .goesTo("SubjectCode", "3")
        .presses("Enter")
        .goesTo("SubjectCode", "301")
        .presses("Enter Ins");
    she.isIn("مشخصات حساب").types("پخش مهر").presses("Ctrl+S").sees("SubjectCode", "301001");
    // Two steps up from 301 to the top, then down to 103. The walk-in customer already has 103001,
    // so the first one added gets 103002.
    she.presses("Ctrl+Up Ctrl+Up").goesTo("SubjectCode", "1").presses("Enter").goesTo("SubjectCode", "103");
    she.presses("Enter Ins").isIn("مشخصات حساب").enters({"رضا احمدی", "09121234567"}).picture("05-new-customer");
    she.presses("Ctrl+S").sees("SubjectCode", "103002").picture("06-accounts").presses("Esc");
}

// 150,000,000 for paper and 16,000,000 for pens are 166,000,000. The discount comes off before the
// tax: 10 percent of 165,000,000 is 16,500,000, and the supplier is owed 181,500,000.
void buys(Bookkeeper& she) {
    // Up goes back to the date, where the day alone has to become 1405/01/15, as the voucher shows
    // below. Part of the supplier's name is enough to find him.
    she.opens("فاکتور خرید").presses("Up").enters({"15", "پخش", "@MaterialCode"});
    she.enters({"200001", "100", "@Fi", "1500000", "@MaterialCode"});
    // The item was saved with the Persian letter, so the search has to take both for the same.
    she.enters({"خودكار"}).isIn("قیمت و موجودی").seesRows("MaterialCode", {"200002"});  // with an Arabic Kaf
    // Persian digits have to count as 200, or the total would not come to 166,000,000.
    she.presses("Enter").isAt("FCount").enters({"۲۰۰", "@Fi", "80000"});
    she.presses("F8").enters({"1000000"}).sees("Master.SumArzesh", "16,500,000").sees("Master.C1", "181,500,000");
    she.presses("Ctrl+S").sees("Master.SanadNum", "1").picture("07-purchase");
    she.presses("F6").isIn("سند حسابداری").sees("Master.SanadDate", "1405/01/15");
    // The goods are booked before the discount, which has a line of its own, so each side comes to
    // 182,500,000.
    she.seesRows(voucherLine, {"701    | 166,000,000 |             | فاکتور خرید 1 - پخش مهر",
                               "107    | 16,500,000  |             | ارزش افزوده فاکتور خرید 1",
                               "703    |             | 1,000,000   | تخفیف فاکتور خرید 1",
                               "301001 |             | 181,500,000 | فاکتور خرید 1 - پخش مهر"});
    she.presses("Esc Esc");
}

// 30 x 1,900,000 is 57,000,000, less 500,000 is 56,500,000, and with 5,650,000 tax 62,150,000.
// 20,000,000 of it is paid by card, so 42,150,000 is left.
void sells(Bookkeeper& she) {
    she.opens("فاکتور فروش").presses("Up").enters({"1405/01/16", "رضا"});
    she.enters({"@MaterialCode", "A4"}).isIn("قیمت و موجودی").presses("Enter");
    she.sees("Fi", "1,900,000").sees("Mojodi", "100").enters({"30"});
    she.presses("F8").enters({"500000", "@Master.C3", "20000000"});
    she.sees("Master.C1", "62,150,000").sees("Master.C5", "42,150,000");
    she.presses("Ctrl+S").sees("Master.MondehPos", "42,150,000").picture("08-sale");
    // The sum in words is that of the whole invoice, not of what is left to pay.
    she.sees("Master.F36", "شصت و دو ميليون و صد و پنجاه هزار");
    she.presses("Ctrl+S F6").isIn("سند حسابداری").sees("Master.SanadNum", "2");  // saved twice, posted once
    // The card payment goes through the customer's account, so 103002 has two lines: charged with
    // the whole, then credited with 20,000,000. Each side comes to 82,650,000.
    she.seesRows(voucherLine, {"103002 | 62,150,000 |            | فاکتور فروش 1 - رضا احمدی",
                               "603    | 500,000    |            | تخفیف فاکتور فروش 1",
                               "601    |            | 57,000,000 | فاکتور فروش 1 - رضا احمدی",
                               "304    |            | 5,650,000  | ارزش افزوده فاکتور فروش 1",
                               "102002 | 20,000,000 |            | دریافت با کارت فاکتور فروش 1",
                               "103002 |            | 20,000,000 | دریافت با کارت فاکتور فروش 1"});
    she.picture("09-voucher-of-the-sale").presses("Esc Esc");
}

void readsTheBooks(Bookkeeper& she) {
    she.chooses("ارزش موجودی").isIn("").picture("10-filter").presses("Ctrl+Enter").isIn("ارزش موجودی");
    // The purchase discount lowers the worth of both goods in proportion: 150,000,000 x 165 / 166
    // / 100 is 1,490,963.86 a pack. 70 of these are 104,367,470, while the rounded 1,490,964 would
    // give 104,367,480, so the worth must not be reckoned from the rounded average.
    she.seesRows("MaterialCode | SumBed | SumBes | Mojodi | FiAvg | Arzesh",
                 {"200001 | 100 | 30 | 70 | 1,490,964 | 104,367,470", "200002 | 200 | 0 | 200 | 79,518 | 15,903,614"});
    she.sees("Bottom.Arzesh", "120,271,084").picture("11-stock-value").presses("Esc");

    she.chooses("کل").isIn("").presses("Ctrl+Enter").isIn("تراز آزمایشی");
    she.seesRows(
        "AccCode | SumBed      | SumBes      | BedRest     | BesRest",
        {"102    | 20,000,000  | 0           | 20,000,000  | 0", "103    | 62,150,000  | 20,000,000  | 42,150,000  | 0",
         "107    | 16,500,000  | 0           | 16,500,000  | 0",
         "301    | 0           | 181,500,000 | 0           | 181,500,000",
         "304    | 0           | 5,650,000   | 0           | 5,650,000",
         "601    | 0           | 57,000,000  | 0           | 57,000,000",
         "603    | 500,000     | 0           | 500,000     | 0", "701    | 166,000,000 | 0           | 166,000,000 | 0",
         "703    | 0           | 1,000,000   | 0           | 1,000,000"});
    // The two sums differ by the 20,000,000 that 103 has on both sides: turnover counts it, the
    // balance doesn't.
    she.sees("Bottom.SumBed", "265,150,000").sees("Bottom.BesRest", "245,150,000");
    she.picture("12-trial-balance").presses("Esc");

    she.opens("مانده اشخاص");
    she.seesRows("SubjectName | BedRest | BesRest", {"پخش مهر | 0 | 181,500,000", "رضا احمدی | 42,150,000 | 0"});
    she.picture("13-balances").presses("Esc");
}

// 40 packs are 76,000,000, less 500,000 is 75,500,000, and with tax 83,050,000. Less the card
// payment he owes 63,050,000. The voucher keeps number 2, as saving again has to replace its lines
// and not add to them.
void correctsTheSale(Bookkeeper& she) {
    she.opens("فاکتور فروش").presses("Ctrl+End").sees("Master.FactorNum", "1");
    she.enters({"@FCount"}).enters({"40"}).sees("Master.C1", "83,050,000");
    // N has to stay in the invoice with the 40 still in it, since the next Ctrl+S saves just that.
    she.presses("Esc").reads("ذخیره").picture("14-not-saved-yet").presses("N");
    she.presses("Ctrl+S").sees("Master.MondehPos", "63,050,000").presses("F6").isIn("سند حسابداری");
    she.sees("Master.SanadNum", "2");
    she.seesRows("SubjectCode | Bedehkar | Bestankar",
                 {"103002 | 83,050,000 |", "603 | 500,000 |", "601 | | 76,000,000", "304 | | 7,550,000",
                  "102002 | 20,000,000 |", "103002 | | 20,000,000"});
    she.presses("Esc Esc");
}

// No price is typed. 5 of the 40 packs are an eighth of the sale: 9,500,000, less 62,500 as their
// share of the discount, plus 943,750 tax, is 10,381,250. That leaves 52,668,750 of the
// 63,050,000.
void takesGoodsBack(Bookkeeper& she) {
    she.opens("برگشت از فروش").enters({"103002", "@Master.FactorNote", "پنج بسته نم‌دیده"});
    she.enters({"@MaterialCode", "200001", "5"});
    she.presses("Ctrl+S").sees("Master.C1", "10,381,250").sees("Master.MondehPos", "52,668,750");
    she.picture("15-return").presses("Esc");
}

// Cheques come off the customer's debt when they are received: 52,668,750 - 42,000,000 =
// 10,668,750. The bounced one moves to 104002 and not back to his account, so his ledger still
// ends with 10,668,750 later on.
void handlesCheques(Bookkeeper& she) {
    she.opens("دریافت چک").enters({"103002"});
    // One due date is typed without slashes and one with them. The list below has to show both
    // alike.
    she.enters({"@FC16", "5501", "14050210", "@FC12", "ملت ونک", "@Price", "30000000"});
    she.enters({"@FC16", "5502", "1405/02/20", "@FC12", "ملت ونک", "@Price", "12000000"});
    she.presses("Ctrl+S").sees("Master.MondehPos", "10,668,750").picture("16-cheques-received").presses("Esc");
    she.opens("چک‌های در دست");
    she.seesRows("FC16 | FC14 | FC11 | Price",
                 {"5501 | 1405/02/10 | رضا احمدی | 30,000,000", "5502 | 1405/02/20 | رضا احمدی | 12,000,000"});
    she.picture("17-cheques-in-hand").presses("Esc");

    she.opens("وصول چک").enters({"5501"}).sees("Master.C1", "30,000,000");
    // This balance is the bank's: 20,000,000 from the card and 30,000,000 from the cheque.
    she.presses("Ctrl+S").sees("Master.MondehPos", "50,000,000").picture("18-cheque-collected").presses("Esc");
    she.opens("برگشت خوردن چک").enters({"5502"});
    she.presses("Ctrl+S").sees("Master.MondehPos", "12,000,000").picture("19-cheque-bounced").presses("Esc");
    she.opens("چک‌های در دست").seesRows("FC16 | FC7", {"5502 | 104002"}).presses("Esc");
}

void booksTheRent(Bookkeeper& she) {
    she.opens("سند حسابداری").enters({"@Master.SanadNote", "اجاره فروردین"});
    she.enters({"@SubjectCode", "اجاره", "@DocNote", "اجاره مغازه", "15000000"});
    she.enters({"@SubjectCode", "102002", "@DocNote", "حواله به موجر", "@Bestankar", ""})
        .presses("Ctrl+S")
        .notices("سند 4 ذخیره شد");
    she.seesRows(voucherLine, {"803 | 15,000,000 | | اجاره مغازه", "102002 | | 15,000,000 | حواله به موجر"});
    she.picture("20-voucher-by-hand").presses("Esc");
}

void followsAFigureToItsSource(Bookkeeper& she) {
    she.chooses("کل").isIn("تراز آزمایشی").presses("Ctrl+Enter").isIn("تراز آزمایشی");
    // The debit balances are 35,000,000 in the bank, 10,668,750 from the customer, 12,000,000
    // bounced, 16,500,000 tax on purchases, 9,937,500 for returns and discounts on sales,
    // 166,000,000 purchases and 15,000,000 rent. A step added before this one changes the sum.
    she.sees("Bottom.BedRest", "265,106,250").sees("Bottom.BesRest", "265,106,250");
    she.goesTo("AccCode", "103").presses("Enter").isIn("دفتر حساب");
    she.seesRows("Bedehkar   | Bestankar  | Mande",
                 {"83,050,000 | 0          | 83,050,000", "0          | 20,000,000 | 63,050,000",
                  "0          | 10,381,250 | 52,668,750", "0          | 30,000,000 | 22,668,750",
                  "0          | 12,000,000 | 10,668,750"});
    // The running balance picks the line of the return, as 52,668,750 stands in one row only.
    she.picture("21-ledger").goesTo("Mande", "52,668,750").presses("Enter").isIn("برگشت از فروش");
    she.sees("Master.C1", "10,381,250").picture("22-document-behind-the-line");
    she.presses("F6").isIn("سند حسابداری").sees("Master.SanadNum", "3").picture("23-voucher-behind-the-document");
    // Each Esc uncovers the window below, which must still stand on the line she left it from.
    she.presses("Esc").isIn("برگشت از فروش").presses("Esc").isIn("دفتر حساب").sees("Mande", "52,668,750");
    she.presses("Esc").isIn("تراز آزمایشی").sees("AccCode", "103").presses("Esc");
}

// 45 rows of 2 pens are 9,900,000, with tax 10,890,000. While one row has 3, there are 91 pens,
// which make 11,011,000.
void printsALongInvoice(Bookkeeper& she) {
    she.opens("فاکتور فروش").enters({"103002", "@MaterialCode", "200002", "2", "@FC3", "نام (ABC 12)"});
    for (int row = 2; row <= 45; ++row) she.enters({"@MaterialCode", "200002", "2"});
    // The arrows leave the unfinished row before the save, so the refusal has to name it and lead
    // back to its quantity.
    she.enters({"@MaterialCode", "200001"}).presses("Up Up Ctrl+S").reads("ردیف 46").picture("24-row-without-quantity");
    she.presses("Enter").isAt("FCount").sees("MaterialCode", "200001").presses("Ctrl+Del").reads("حذف").presses("Y");
    she.presses("Up Enter")
        .types("3")
        .presses("Up")
        .sees("Master.C1", "11,011,000");  // an arrow counts as much as Enter
    she.presses("Down").types("2").presses("Ctrl+S").sees("Master.C1", "10,890,000").picture("25-long-invoice");
    she.presses("Ctrl+R").isIn("").picture("26-preview").presses("Esc");

    std::optional<PrintCapture> printer;
    she.looks([&] { printer.emplace(); });
    she.presses("Ctrl+P").looks([&] {
        // The pages are taken and the capture is ended first, because a failing ASSERT leaves this
        // lambda at once.
        const Printout paper = printer->last();
        printer.reset();
        ASSERT_EQ(paper.pageCount(), 2);
        // A row is 220,000 before tax, so the rows on the first page give the sum to carry over:
        // 30 rows would make 6,600,000. Counting them keeps the test independent of where the page
        // breaks.
        const QString carried = QLocale(QLocale::English).toString(paper.text(0).count("خودکار آبی") * 220'000);
        for (const int page : {0, 1}) {
            EXPECT_THAT(paper.text(page).toStdString(), HasSubstr(carried.toStdString()));
            EXPECT_THAT(paper.text(page).toStdString(),
                        AllOf(HasSubstr("سپهر"), HasSubstr("رضا احمدی"), HasSubstr("قیمت واحد")));
            paper.picture(page).save(QString(SUITE_SOURCE_DIR "/build/pictures/26-printed-page-%1.png").arg(page + 1));
        }
        // Counted over both pages, so a row lost or printed twice at the break would show.
        EXPECT_EQ(paper.text().count("خودکار آبی"), 45);
        EXPECT_THAT(paper.text(1).toStdString(), HasSubstr("10,890,000"));
    });
    she.presses("Esc");
}

// Both windows offer number 3. The one that saves later takes the next.
void writesOneInvoiceOverAnother(Bookkeeper& she) {
    she.opens("فاکتور فروش").sees("Master.FactorNum", "3").enters({"103002", "@MaterialCode", "200001", "1"});
    // The unsaved invoice stays open underneath. 83,050,000 is the balance after the first sale,
    // so Enter on that line brings up invoice 1, and Ctrl+N then begins a new one in that upper
    // window.
    she.presses("F7").isIn("گردش حساب").goesTo("Mande", "83,050,000").presses("Enter").isIn("فاکتور فروش");
    she.presses("Ctrl+N").sees("Master.FactorNum", "3").enters({"@MaterialCode", "200002", "10"});
    she.presses("Ctrl+S").sees("Master.C2", "1,210,000").picture("27-upper-invoice").presses("Esc Esc");
    she.isIn("فاکتور فروش").seesRows("MaterialCode | FCount", {"200001 | 1"});
    she.presses("Ctrl+S")
        .notices("تغییر شماره برگه به 4")
        .sees("Master.FactorNum", "4")
        .picture("28-lower-invoice")
        .presses("Esc");

    she.chooses("فهرست فروش").isIn("فهرست").presses("Ctrl+Enter").isIn("فهرست");
    she.seesRows("FactorNum | SubjectName | C1", {"1 | رضا احمدی | 83,050,000", "2 | رضا احمدی | 10,890,000",
                                                  "3 | مشتری متفرقه | 1,210,000", "4 | رضا احمدی | 2,090,000"});
    she.picture("29-sales").presses("Esc");
    she.opens("مانده اشخاص");  // the walk-in customer owes nothing
    // 10,668,750 + 10,890,000 + 2,090,000 = 23,648,750. The 1,210,000 of invoice 3 is not in it.
    she.seesRows("SubjectName | BedRest | BesRest", {"پخش مهر | 0 | 181,500,000", "رضا احمدی | 23,648,750 | 0"});
    she.presses("Esc");
}

void takesOnACashier(Bookkeeper& she) {
    she.opens("کاربران").presses("Ctrl+N").enters({"sara", "سارا کریمی", "s3cret", "s3cret"});
    she.presses("Ctrl+S").notices("با موفقیت").picture("30-cashier").presses("Esc");
    she.books("Update Dictionary Set DicValue='yes' Where DicName='UseCurrencies'");  // she isn't asked for the rates
}

void sellsAndIsRefusedTheRest(Bookkeeper& cashier) {
    EXPECT_FALSE(cashier.menuEntries().contains("سند حسابداری"));
    cashier.opens("فاکتور فروش").enters({"@MaterialCode", "200002", "1"}).presses("F5 Ctrl+S");
    cashier.sees("Master.FactorNum", "5").sees("Master.C3", "121,000");
    cashier.presses("F6").isIn("فاکتور فروش");  // no key leads to the voucher

    // Taken after her own sale, so that only the refused change could make a difference.
    const QStringList before = cashier.books("Select * From Documents");
    cashier.presses("Ctrl+Home").sees("Master.FactorNum", "1").presses("F8").enters({"9000000"});
    cashier.presses("Ctrl+S").picture("32-not-hers-to-change").reads("مسئول سیستم").presses("Enter");
    cashier.presses("Esc").reads("ذخیره نشده").presses("Y");
    EXPECT_EQ(cashier.books("Select * From Documents"), before);
    // The discount that sells gave must still be in the invoice itself, which the vouchers alone
    // would not prove.
    EXPECT_EQ(cashier.books("Select T0 From Factor Where SType=1 And AType=9 And FactorNum=1"), QStringList{"500000"});
}

// The order is fixed, as each step starts from the balances left before it. The customer owes
// 42,150,000, then 63,050,000, 52,668,750, 10,668,750 and in the end 23,648,750.
void worksTheFirstMonth(const QString& folder) {
    Bookkeeper::works({folder}, [](Bookkeeper& she) {
        setsUpTheShop(she);
        buys(she);
        sells(she);
        readsTheBooks(she);
        correctsTheSale(she);
        takesGoodsBack(she);
        handlesCheques(she);
        booksTheRent(she);
        followsAFigureToItsSource(she);
        printsALongInvoice(she);
        writesOneInvoiceOverAnother(she);
        takesOnACashier(she);
    });
    // The cashier goes on in the same folder with what the first session has left, so after a
    // failure there her part would mostly report its consequences.
    if (!testing::Test::HasFailure()) Bookkeeper::works({.folder = folder, .user = 102}, sellsAndIsRefusedTheRest);
}

TEST(Journey, TheFirstMonth) {
    // The temporary directory lives until this statement ends, so it is removed only after both
    // sessions.
    worksTheFirstMonth(QTemporaryDir().path());
}

TEST(Journey, TheFirstMonthOnAServerInTheNetwork) {
    NetworkOffice office;
    worksTheFirstMonth(office.newInstallation());
}

}  // namespace
