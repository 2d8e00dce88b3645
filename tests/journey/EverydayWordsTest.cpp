// Words that shopkeepers use, typed in the main window: Enter and a digit, or Enter again, lead to the window or to the
// sentence of the help that they mean. Whoever renames a window or a column sees here who won't find it any more.
#include "driver/Bookkeeper.h"
#include "driver/Screen.h"
#include "toolkit/table/GridTable.h"

#include <QListWidget>

#include <gtest/gtest.h>

namespace {

// Types words into the main window and looks at the lines that its list then offers. The tables
// pair what is typed with a part of the line it should lead to, by language: 1 is Persian, 2
// English, 3 Arabic. The tests with a parameter start the program once for each language and go
// through a whole table, clearing the words with Esc in between; those after them, in English,
// also press the keys that choose a line and check which window opens. Where a language has fewer
// words than its table has room, the rest are null, and the loops stop there.
struct Word {
    const char *typed, *leadsTo;  // a part of the line
};

// One row for each idea, with a word in each language, so a new row needs all three: the test
// reads every row and doesn't stop at a null. The same word may stand in two rows with different
// lines, as "صندوق" does in Persian and Arabic. An ending such as ": " or " (" asks for a line
// that goes on after the name of the window.
constexpr Word everydayWords[][3] = {
    // Persian, English, Arabic
    {{"طلب", "مانده اشخاص"}, {"owe", "Debtors and creditors"}, {"دين", "أعمار الديون"}},
    {{"بدهکار", "مانده اشخاص"}, {"owes", "Debtors and creditors"}, {"مدين", "أرصدة الأشخاص"}},
    {{"پرداخت نشده", "سن بدهی‌ها"}, {"unpaid", "Aging of debts"}, {"غير مدفوع", "أعمار الديون"}},
    {{"تخفیف", "فاکتور فروش: تخفیف"}, {"discount", "Sale invoice: Discount"}, {"خصم", "فاتورة بيع: الخصم"}},
    {{"چکهای برگشتی", "مانده اشخاص: چک‌های برگشتی"},
     {"bounced", "Cheque bounced"},
     {"الخصم", "فاتورة بيع: الخصم"}},
    {{"لیست قیمت", "لیست قیمت: "}, {"price list", "Price lists: "}, {"قوائم الأسعار", "قوائم الأسعار: "}},
    {{"بارکد", "تعریف کالا"}, {"barcode", "Edit goods"}, {"باركود", "تعريف الأصناف"}},
    {{"جنس", "تعریف کالا"}, {"product", "Edit goods"}, {"منتج", "تعريف الأصناف"}},
    {{"کالای جدید", "تعریف کالا"}, {"new item", "Edit goods"}, {"صنف جديد", "تعريف الأصناف"}},
    {{"مرجوعی", "برگشت از فروش"}, {"returned", "Sales return"}, {"مرتجع", "مرتجع مبيعات"}},
    {{"برگشتی", "برگشت خوردن چک"}, {"bounced", "Cheque bounced"}, {"شيك مرتجع", "شيك مرتجع"}},
    {{"چاپ", "Ctrl+P"}, {"print", "Ctrl+P"}, {"طباعة", "Ctrl+P"}},
    {{"ماه گذشته", "F6"}, {"last month", "F6"}, {"الشهر الماضي", "F6"}},
    {{"فصل", "روز اول و آخر"}, {"quarter", "its first and its last day"}, {"ربع", "أول يوم"}},
    {{"مالیات", "گزارش مالیات ارزش افزوده"}, {"tax", "Tax report (VAT)"}, {"ضريبة", "تقرير ضريبة"}},
    {{"ارزش افزوده", "گزارش مالیات ارزش افزوده"}, {"VAT", "Tax report (VAT)"}, {"القيمة المضافة", "تقرير ضريبة"}},
    {{"حقوق", "لیست حقوق ماهانه"}, {"salary", "Payments and expenses"}, {"راتب", "كشف الرواتب الشهري"}},
    {{"دستمزد", "پرداخت و هزینه"}, {"wages", "payroll sheet"}, {"أجور", "المدفوعات والمصاريف"}},
    {{"عیدی", "عیدی و پاداش کارکنان"}, {"bonus", "Staff bonus"}, {"مكافأة", "مكافأة الموظفين"}},
    {{"استعفا", "تسویه حساب کارکنان"}, {"severance", "Final pay of a leaver"}, {"نهاية الخدمة", "تسوية حساب موظف"}},
    {{"موجودی", "قیمت و موجودی"}, {"stock", "Prices and stock"}, {"مخزون", "قيمة المخزون"}},
    {{"قیمت", "قیمت و موجودی"}, {"price", "Prices and stock"}, {"سعر", "الأسعار والرصيد"}},
    {{"مشتری", "مشتریان"}, {"customer", "Customers"}, {"عميل", "العملاء"}},
    {{"تامین کننده", "فروشندگان"}, {"supplier", "Suppliers"}, {"مورد", "الموردون"}},
    {{"چک", "دریافت چک"}, {"cheque", "Cheque received"}, {"شيك", "استلام شيك"}},
    {{"بکاپ", "Ctrl+B"}, {"backup", "Backup"}, {"نسخة احتياطية", "Ctrl+B"}},
    {{"رمز", "کاربران"}, {"password", "Users"}, {"كلمة السر", "المستخدمون"}},
    {{"سود", "سود و زیان"}, {"profit", "Profit and loss"}, {"ربح", "ربح الأصناف"}},
    {{"صندوق", "صندوق امروز"}, {"till", "The till today"}, {"صندوق", "صندوق اليوم"}},
    {{"حذف", "Shift+Del"}, {"delete", "Shift+Del"}, {"حذف", "Shift+Del"}},
    {{"اصلاح", "برای اصلاح برگه"}, {"correct", "To correct a saved document"}, {"تصحيح", "لتصحيح مستند"}},
    {{"شمارش", "انبارگردانی: F3"}, {"count", "Count of the stock ("}, {"جرد", "جرد المخزون: "}},
    {{"انتقال", "انتقال بین انبارها"}, {"transfer", "Transfer between stores"}, {"تحويل", "تحويل بين المخازن"}},
    {{"بدهی", "سن بدهی‌ها"}, {"debt", "Debtors and creditors"}, {"ديون", "أعمار الديون"}},
    {{"دستگاه", "خرید دستگاه"}, {"machine", "buy a machine"}, {"آلة", "أشتري آلة"}},
    {{"آنلاین", "درگاه پرداخت"}, {"online", "a payment provider"}, {"أونلاين", "بمزود دفع"}},
    {{"درگاه", "درگاه پرداخت"}, {"provider", "a payment provider"}, {"مزود", "بمزود دفع"}},
    {{"پیک", "درگاه پرداخت"}, {"courier", "a payment provider"}, {"توصيل", "بمزود دفع"}},
    {{"ضایعات", "حواله انبار"}, {"waste", "Stock issue"}, {"هدر", "إذن صرف"}},
    {{"آسیب دیده", "حواله انبار"}, {"damaged", "Stock issue"}, {"تالف", "إذن صرف"}},
    {{"تاریخ گذشته", "حواله انبار"}, {"expired", "Stock issue"}, {"منتهي الصلاحية", "إذن صرف"}},
    {{"گم شده", "حواله انبار"}, {"lost", "Stock issue"}, {"مفقود", "إذن صرف"}},
    {{"خراب", "حواله انبار"}, {"stolen", "Stock issue"}, {"مسروق", "إذن صرف"}},
    {{"نمونه", "حواله انبار"}, {"samples", "Stock issue"}, {"عينات", "إذن صرف"}},
    {{"سفارش مجدد", "زیر نقطه سفارش"}, {"reorder", "Goods to reorder"}, {"حد الطلب", "أصناف تحت حد الطلب"}},
    {{"آخرین قیمت", "آخرین قیمت‌ها"}, {"last price", "last prices"}, {"آخر سعر", "آخر سعر"}},
    {{"اسکن", "اسکن فاکتورها"}, {"scan", "Scans of bills"}, {"مسح", "صور الفواتير"}},
    {{"جا افتاده", "شماره‌های جاافتاده"},
     {"missing", "Missing numbers"},
     {"ناقص", "الأرقام الناقصة"}},
    {{"راس چک", "راس چک"}, {"average due", "average due date"}, {"متوسط استحقاق", "متوسط استحقاق"}},
    {{"دستور پخت", "مواد محصولات"}, {"recipe", "Bills of materials"}, {"وصفة", "مكونات المنتجات"}},
};

// What the user can see and reach: the first ten lines of each visible list in the top window, in
// their order on the screen. The tests rely on this order when they take the first three or the
// first one. If nothing is offered, the result is empty.
QStringList linesWithDigit() {
    QStringList lines;
    for (const auto* list : topWindow().findChildren<QListWidget*>())
        for (int row = 0; list->isVisible() && row < std::min(list->count(), 10); ++row)
            lines << list->item(row)->text();
    return lines;
}

// The parameter is the language number with which the program starts. The tables begin at 0, so
// they are read at the parameter less one.
class EverydayWords : public testing::TestWithParam<int> {};

// Here a word may lead to any of the lines with a digit; the tests of other programs' words and of
// phrases ask for the first three.
TEST_P(EverydayWords, LeadWhereTheyMean) {
    Bookkeeper::works({.language = GetParam()}, [](Bookkeeper& she) {
        for (const auto& languages : everydayWords) {
            // For language 2 this takes the middle word of the row: "owe" and "Debtors and
            // creditors" from the first.
            const auto& [typed, leadsTo] = languages[GetParam() - 1];
            she.isInMainWindow().types(typed).looks([&] {
                const QStringList lines = linesWithDigit();
                // filter looks for the text anywhere in a line and minds capitals, so "Sale
                // invoice: Discount" is found but "sale invoice: discount" wouldn't be. EXPECT
                // goes on after a failure, so one run tells all words that have lost their line,
                // each with the lines that were offered.
                EXPECT_FALSE(lines.filter(leadsTo).isEmpty()) << typed << "\n" << qPrintable(lines.join(u'\n'));
            });
            // Takes back the word, so that the next one is typed into an empty main window and not
            // added to it.
            she.presses("Esc");
        }
    });
}

// Whoever comes from another program types its words. His line is among the first three.
constexpr Word wordsOfOtherPrograms[][27] = {{{"دفتر روزنامه", "فهرست اسناد"},
                                              {"دفتر کل", "دفتر حساب"},
                                              {"گردش حساب", "دفتر حساب"},
                                              {"کدینگ", "حساب‌ها"},
                                              {"سرفصل", "حساب‌ها"},
                                              {"دارایی ثابت", "حساب‌ها"},
                                              {"کاردکس", "گردش کالا"},
                                              {"پیش فاکتور", "سفارش فروش"},
                                              {"لیست قیمت", "قیمت و موجودی"},
                                              {"بستن سال", "سال مالی جدید"},
                                              {"اختتامیه", "سال مالی جدید"},
                                              {"استهلاک", "سند حسابداری"},
                                              {"ویزیتور", "بازاریابان"},
                                              {"پروژه", "مراکز هزینه"},
                                              {"کسری", "819"},
                                              {"اضافه صندوق", "610"},
                                              {"ثبت سند", "سند حسابداری"},
                                              {"بدهکاران", "مانده اشخاص"},
                                              {"ابطال", "Shift+Del"}},
                                             {{"journal entry", "Voucher"},
                                              {"depreciation", "Voucher"},
                                              {"general ledger", "Account ledger"},
                                              {"chart of accounts", "Accounts"},
                                              {"fixed assets", "Accounts"},
                                              {"accounts payable", "Debtors and creditors"},
                                              {"overdue", "Aging of debts"},
                                              {"vendor", "Suppliers"},
                                              {"clients", "Customers"},
                                              {"import", "Goods from a sheet"},
                                              {"excel", "Goods from a sheet"},
                                              {"quote", "Sale order"},
                                              {"estimate", "Sale order"},
                                              {"warehouse", "Stores"},
                                              {"projects", "Cost centres"},
                                              {"margin", "Profit by item"},
                                              {"reconcile", "Match a bank statement"},
                                              {"year end", "New fiscal year"},
                                              {"drawings", "502"},
                                              {"undo", "Shift+Del"},
                                              {"short", "819"},
                                              {"difference", "819"},
                                              {"surplus", "610"},
                                              {"journal entries", "Voucher"},
                                              {"year-end", "New fiscal year"},
                                              {"income statement", "Profit and loss"}},
                                             {{"دفتر اليومية", "قائمة القيود"},
                                              {"دفتر الأستاذ", "كشف حساب"},
                                              {"دليل الحسابات", "الحسابات"},
                                              {"الذمم المدينة", "أرصدة الأشخاص"},
                                              {"الزبائن", "العملاء"},
                                              {"سند قبض", "قبض نقدي"},
                                              {"سند صرف", "المدفوعات والمصاريف"},
                                              {"مردودات", "مرتجع مبيعات"},
                                              {"عرض سعر", "طلب بيع"},
                                              {"مستودع", "المخازن"},
                                              {"إهلاك", "قيد محاسبي"},
                                              {"إقفال السنة", "سنة مالية جديدة"},
                                              {"إكسل", "أصناف من جدول"},
                                              {"فرق الصندوق", "819"},
                                              {"عجز", "819"},
                                              {"مصروفات", "المدفوعات والمصاريف"},
                                              {"قائمة الدخل", "الأرباح والخسائر"}}};

// Stricter than the test before it: the line must be among the first three. Someone who knows
// another program's name for a window doesn't read down a long list for it.
TEST_P(EverydayWords, OfOtherProgramsLeadToTheirNameHere) {
    Bookkeeper::works({.language = GetParam()}, [](Bookkeeper& she) {
        // The table has room for 27 words in each language. English fills 26 of them, Persian 19
        // and Arabic 17, so each language ends with at least one null.
        for (const auto& [typed, leadsTo] : wordsOfOtherPrograms[GetParam() - 1]) {
            // Persian stops at its twentieth entry. Without this a null would be typed as a word.
            if (!typed) break;
            she.isInMainWindow().types(typed).looks([&] {
                // mid gives fewer than three if fewer are offered, and none for an empty list,
                // which then fails the check.
                const QStringList first = linesWithDigit().mid(0, 3);
                EXPECT_FALSE(first.filter(leadsTo).isEmpty()) << typed << "\n" << qPrintable(first.join(u'\n'));
            });
            // The word must be gone before the next round, which begins by asking for the main
            // window.
            she.presses("Esc");
        }
    });
}

// Nobody types the words of a menu. With an ending, a slip or a word that no line has, his line still is among the
// first three.
constexpr Word phrases[][5] = {
    {{"چه کسی به من بدهکار است", "مانده اشخاص"},
     {"تغییر رمز عبور", "تغییر رمز"},
     {"انبار گردانی سالانه", "انبارگردانی"},
     {"چقدر پول دارم", "ترازنامه"}},
    {{"trial balence", "Trial balance"},
     {"forgot my password", "Users"},
     {"weighing goods", "scale"},
     {"goods that never sell", "Stock value"},
     {"overtime hours", "payroll sheet"}},
    {{"العمل الإضافي للموظف", "كشف الرواتب"}, {"تغيير كلمة المرور", "كلمة المرور"}, {"جرد المخزن", "جرد المخزون"}}};

// The phrases here aren't expected to match a line word for word: "trial balence" has a slip and
// should still bring "Trial balance" among the first three. Which words may be wrong or
// superfluous is seen only from the table, so a change to the search for similar lines should be
// tried against all of it.
TEST_P(EverydayWords, OfAPhraseFindTheMostSimilarLines) {
    Bookkeeper::works({.language = GetParam()}, [](Bookkeeper& she) {
        for (const auto& [typed, leadsTo] : phrases[GetParam() - 1]) {
            // Persian has four phrases and Arabic three. English fills all five, so there the loop
            // ends with the table and not with a null.
            if (!typed) break;
            she.isInMainWindow().types(typed).looks([&] {
                const QStringList first = linesWithDigit().mid(0, 3);
                EXPECT_FALSE(first.filter(leadsTo).isEmpty()) << typed << "\n" << qPrintable(first.join(u'\n'));
            });
            she.presses("Esc");
        }
    });
}

// Enter twice opens the first line. A sentence comes first that begins with the word, not one that only mentions it.
TEST(EverydayWordOfTheHelp, IsWhatItsFirstLineIsAbout) {
    // Only the first line counts here, because Enter twice takes it without a look at the others.
    // "returned" shows the difference: the table above is content with "Sales return" anywhere
    // among the lines, while here the sentence on taking returned goods must stand first.
    Bookkeeper::works({.language = 2}, [](Bookkeeper& she) {
        // The first entry names its type, from which the type of the list follows; the others can
        // then be plain braces.
        for (const auto& [typed, first] : {Word{"returned", "take returned goods"},
                                           {"count", "Count of the stock ("},
                                           {"rent", "pay rent"},
                                           {"tax", "VAT"},
                                           {"delete", "Shift+Del"}}) {
            she.isInMainWindow().types(typed).looks([&] {
                // value gives an empty text if there is no line, so the check fails instead of
                // reaching beyond the list.
                EXPECT_TRUE(linesWithDigit().value(0).contains(first)) << qPrintable(linesWithDigit().value(0));
            });
            she.presses("Esc");
        }
    });
}

// Runs each of the three tests above in each language. Without names of their own, the tests are
// numbered from 0: one that ends in /0 is Persian, /1 English, /2 Arabic. Another language needs
// its words in all three tables first, as the number is also the place in them.
INSTANTIATE_TEST_SUITE_P(Languages, EverydayWords, testing::Values(1, 2, 3));

// Who types ahead of the screen believes that a sale is open. What is only similar would open in its place, and take
// the price.
TEST(EverydayPhrase, OpensNoSimilarLineUnlessItIsChosen) {
    // Tells apart two ways to a line: Enter alone takes only what the words really name, while a
    // similar line must be chosen with Down. Each step types ahead as someone would who doesn't
    // look at the screen.
    Bookkeeper::works({.language = 2}, [](Bookkeeper& she) {
        she.isInMainWindow().types("profitt and loss").picture("similar-line").presses("Enter");
        // The "2" typed after the refused phrase must not pick the second similar line. It counts
        // as new words, and the message names it and not the phrase.
        she.reads("The menu has no \"profitt and loss\"").types("2").presses("Enter").reads("The menu has no \"2\"");
        // The same words as at first, but Down goes to the similar line, and now Enter opens it.
        she.isInMainWindow().types("profitt and loss").presses("Down Enter").isIn("Profit and loss").presses("Esc");
        // Tab ends a cell, too, and "orange" begins as "Options" does.
        she.isInMainWindow().types("colour of the forms").presses("Tab").types("2").presses("Enter");
        // Had Tab left the phrase in place, the 2 could have chosen a line of it. The message
        // shows that it stood alone.
        she.reads("The menu has no \"2\"").presses("Esc");
        // "price" is a word with a line of its own, so the first Enter accepts it. What is typed
        // after it must not start another search that ends in Options: the second Enter still
        // leads to the window for prices.
        she.isInMainWindow().types("price").presses("Enter").types("orange").presses("Enter");
        she.isIn("Prices and stock").presses("Esc");
        // Only an option has these words.
        she.isInMainWindow()
            .types("colour of the forms")
            .picture("option-line")
            .presses("Enter")
            .reads("The menu has no \"colour of the forms\"");
        // The phrase isn't typed again. After the refusal its line must still be there, so that
        // Down can reach it.
        she.isInMainWindow().presses("Down Enter").isIn("Options").presses("Esc");
    });
}

// What an option brings into the menus is found before it is switched on.
TEST(EverydayWordOfAnOption, OpensItsPageAtItsRow) {
    // Checks not only that the window of options opens but also that it stands at the right one,
    // as the user would otherwise have to search the page for the words just typed.
    Bookkeeper::works({.language = 2}, [](Bookkeeper& she) {
        for (const auto& [typed, option] : {Word{"several units", "UseUnits"}, {"stock valuation", "FiExecute"}}) {
            // End goes to the last line, where the option is expected behind any similar lines of
            // the menu. If a line came to stand after it, the test would open that one instead.
            she.isInMainWindow().types(typed).presses("Down End Enter").isIn("Options").looks([&] {
                GridTable& options = gridOnTop();
                // In this window each option has a row, so the number of the current row is what
                // finds its field: for "several units" that must be UseUnits.
                EXPECT_EQ(options.ColumnByCol(options.currentRow())->FieldName, option);
            });
            she.presses("Esc");
        }
    });
}

// A column leads to the window that has it, in both ways: "discount" with a second Enter,
// "barcode" with a digit.
TEST(EverydayWordOfAColumn, OpensItsWindow) {
    Bookkeeper::works({.language = 2}, [](Bookkeeper& she) {
        she.isInMainWindow().types("discount").presses("Enter Enter").isIn("Sale invoice").presses("Esc");
        // No Enter follows the 1, so the digit alone must open the line. It works only after the
        // first Enter; before that it would be part of the words.
        she.isInMainWindow().types("barcode").picture("everyday-word").presses("Enter").types("1").isIn("Edit goods");
        // Closes the window of the goods, so that the program ends from its main window.
        she.presses("Esc");
    });
}

}  // namespace
