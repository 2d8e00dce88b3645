// The row of Objects.
#include "catalog/DmHesab.h"
#include "catalog/OwnQueries.h"
#include "catalog/SourceQueries.h"
#include "designer/forms/pages/Pages.h"
#include "toolkit/values/Texts.h"

namespace {

// Each phrase gives the Persian, English and Arabic text in that order. The captions stand apart
// from the table below because one can serve several type numbers, as entry does for 0, 20, 22 and
// 28.
constexpr Phrase document{u"برگه", u"Document", u"مستند"}, list{u"فهرست و گزارش", u"List", u"قائمة"},
    entry{u"ورود اطلاعات", u"Data entry", u"إدخال بيانات"},
    accounts{u"حساب‌ها و کدها", u"Accounts and codes", u"حسابات ورموز"},
    choice{u"انتخاب و جستجو", u"Choice and search", u"اختيار وبحث"}, menu{u"منو", u"Menu", u"قائمة أوامر"},
    quickSale{u"فروش سریع", u"Quick sale", u"بيع سريع"}, chart{u"نمودار", u"Chart", u"مخطط"},
    reconcile{u"مغایرت‌گیری", u"Reconciliation", u"مطابقة"},
    fixed{u"پنجره ثابت", u"Fixed window", u"نافذة ثابتة"};

// Pairs the number stored in Type with its caption. The numbers 0 to 28 occur once each, and the
// pairs are grouped by caption rather than sorted by number. windowTypes() keeps this sequence, so
// moving a pair moves the choice in the list. A new window type needs a pair here to be offered at
// all.
constexpr std::pair<int, Phrase> types[] = {
    {11, document},  {19, document}, {25, quickSale}, {27, quickSale}, {0, entry},     {20, entry},
    {22, entry},     {28, entry},    {6, list},       {15, list},      {16, list},     {17, list},
    {18, list},      {23, list},     {24, chart},     {9, accounts},   {12, accounts}, {26, accounts},
    {3, accounts},   {14, accounts}, {4, choice},     {10, choice},    {8, choice},    {21, choice},
    {13, reconcile}, {1, menu},      {2, menu},       {7, menu},       {5, fixed}};

// Makes the choices for Type distinguishable, since captions repeat: 11 and 19 both read
// "Document" and become "Document (11)" and "Document (19)". Both parameters go unused, but the
// signature must match that of the other providers in the property table.
Choices numberedTypes(const Design&, const TDualList&) {
    Choices choices = windowTypes();
    // The loop changes the captions in the local list, so other callers of windowTypes() still get
    // them without the number.
    for (PropertyChoice& type : choices) type.caption += QStringLiteral(" (%1)").arg(type.value);
    return choices;
}

// Lists the names stored in Objects for one model. The model is a template parameter, not an
// argument, so that each instance has the plain provider signature that a property row takes.
template <int model>
Choices definitions(const Design&, const TDualList&) {
    TZyQuery query = mainQuery();
    // The query runs at each call and nothing is cached, so a definition stored meanwhile is
    // offered the next time.
    return plainChoices(query.ExecSQL(sql("Select Name From Objects Where Model=%n Order By Name", model), "Name"));
}

// The values are compared as numbers elsewhere: checkPictures() looks for a background file only
// when this field is 2, so renumbering here would change what a package check reports.
Choices backgroundKinds(const Design&, const TDualList&) {
    return {{"0", Phrase{u"بدون تصویر", u"No picture", u"بلا صورة"}},
            {"1", Phrase{u"تصویر آماده", u"Stock picture", u"صورة جاهزة"}},
            {"2", Phrase{u"فایل", u"File", u"ملف"}}};
}

// Offers the numbers 1 to 18, the upper bound included. The same Background field holds a file
// name when BackgroundKind is 2; this provider does not look at the kind and offers the numbers
// either way.
Choices stockPictures(const Design&, const TDualList&) {
    Choices numbers;
    for (int number = 1; number <= 18; ++number) numbers += PropertyChoice{QString::number(number)};
    return numbers;
}

}  // namespace

// Turns the table into choices with the number as text, in table order. It returns a new list each
// time, which lets numberedTypes() extend the captions freely.
Choices windowTypes() {
    Choices choices;
    for (const auto& [type, caption] : types) choices += {QString::number(type), caption};
    return choices;
}

// Shared with the menu page. A field holds one style at a time, as the list has no combined value
// such as bold italic.
Choices fontStyles(const Design&, const TDualList&) {
    return {{"", Phrase{u"معمولی", u"Regular", u"عادي"}},
            {"Bold", Phrase{u"پررنگ", u"Bold", u"غامق"}},
            {"Italic", Phrase{u"کج", u"Italic", u"مائل"}},
            {"Underline", Phrase{u"زیرخط‌دار", u"Underlined", u"مسطر"}}};
}

// Offers the tables of whichever database the form's own Source names, so the result depends on
// another row of the same page and is read again at each call.
Choices sourceTables(const Design& design, const TDualList&) {
    // A Source that is not a number converts to 0, which is the value databases() offers for the
    // company.
    const int source = design.object.ByName(u"Source").toInt();
    // The company's tables can be listed only while its database is open. Until then the list is
    // empty and no query is sent.
    if (isCompanySource(source) && !DmHesab().isOpen()) return {};
    // In sysobjects the type U is a user table and V a view, so both are offered while system
    // tables, procedures and keys are left out.
    return plainChoices(
        GetSourceQuery(source).ExecSQL("Select name From sysobjects Where xtype In ('U','V') Order By name", "name"));
}

// The values are database numbers, not positions in the list: 0 is followed by 3. sourceTables()
// and checkTables() pass the stored number to isCompanySource() to decide whether the company's
// database must be open.
Choices databases(const Design&, const TDualList&) {
    return {{"0", Phrase{u"شرکت", u"Company", u"الشركة"}}, {"3", Phrase{u"برنامه", u"Program", u"البرنامج"}}};
}

// Describes the form's property rows, in sequence, under their headings. The first text of a row
// is the field name under which other code reads the record, such as Type, Source, DataSet or
// Background, so renaming one here alone would separate the editor from its readers. Rows with
// choices hold the provider function and not its result, which lets the choices follow the current
// design.
const Properties& formProperties() {
    using enum Editor;
    // Names the two instances of the template: model 1 lists forms and model 2 lists reports.
    // Giving a row the wrong one would offer reports where a form is expected.
    constexpr auto forms = definitions<1>, reports = definitions<2>;
    // Built on the first call and kept until the program ends, so the returned reference stays
    // valid and callers share one table.
    static const Properties properties{
        heading({u"فرم", u"Form", u"النموذج"}),
        {"Caption", Said::caption, Words},
        {EnglishCaption, Said::english, Code},
        {ArabicCaption, Said::arabic, Words},
        {"Name", Said::name, Code},
        {"Type", {u"نوع پنجره", u"Kind of window", u"نوع النافذة"}, Choice, numberedTypes},
        heading({u"جدول‌ها", u"Tables", u"الجداول"}),
        {"Source", {u"پایگاه داده", u"Database", u"قاعدة البيانات"}, Choice, databases},
        {"DataSet", {u"جدول سطرها", u"Table of the rows", u"جدول السطور"}, Offer, sourceTables},
        {"BaseTable", {u"جدول پایه", u"Base table", u"الجدول الأساسي"}, Offer, sourceTables},
        {"DataType",
         {u"آغاز نام ستون‌های کد", u"Code columns begin with", u"بداية أسماء أعمدة الرمز"},
         Code},
        {"OnlineSaveField", {u"پهنای قاب تصویر", u"Width of the picture pane", u"عرض إطار الصورة"}, Code},
        heading(Said::events),
        {"LoadEvent", {u"هنگام باز شدن", u"On opening", u"عند الفتح"}, Event},
        {"CloseEvent", {u"هنگام بستن", u"On closing", u"عند الإغلاق"}, Event},
        {"InsertRow", {u"رویداد سطر", u"Row event", u"حدث السطر"}, Event},
        {"EditRow", {u"هنگام اصلاح سطر", u"On editing a row", u"عند تعديل السطر"}, Event},
        heading({u"نوع برگه", u"Kind of document", u"نوع المستند"}),
        {"SType", {u"کد گروه", u"Code of the group", u"رمز المجموعة"}, Number},
        {"STypeText", {u"نام گروه", u"Name of the group", u"اسم المجموعة"}, Words},
        {"AType", {u"کد نوع", u"Code of the kind", u"رمز النوع"}, Number},
        {"ATypeText", {u"نام نوع", u"Name of the kind", u"اسم النوع"}, Words},
        {"VType", {u"کد گونه", u"Code of the variant", u"رمز الصنف"}, Number},
        {"VTypeText", {u"نام گونه", u"Name of the variant", u"اسم الصنف"}, Words},
        {"VSType", {u"گروه دوم در سند", u"2nd group in vouchers", u"المجموعة الثانية في القيد"}, Number},
        {"ASType", {u"نوع دوم در سند", u"2nd kind in vouchers", u"النوع الثاني في القيد"}, Number},
        {"VVType", {u"گونه دوم در سند", u"2nd variant in vouchers", u"الصنف الثاني في القيد"}, Number},
        heading(Said::printing),
        {"PrintName", {u"گزارش چاپی", u"Report", u"التقرير"}, Offer, reports},
        {"PrintM", {u"گزارش با تیک", u"Report when ticked", u"التقرير مع العلامة"}, Offer, reports},
        {"PrintBM", {u"گزارش بدون تیک", u"Report when not ticked", u"التقرير بلا علامة"}, Offer, reports},
        {"PrintHeight", {u"بلندی سطر چاپ", u"Height of a printed row", u"ارتفاع السطر المطبوع"}, Number},
        heading(Said::look),
        {"RowHeight", {u"بلندی سطر", u"Height of a row", u"ارتفاع السطر"}, Number},
        {"BackgroundKind", {u"زمینه", u"Background", u"الخلفية"}, Choice, backgroundKinds},
        {"Background",
         {u"شماره یا فایل تصویر", u"Number or file of the picture", u"رقم الصورة أو ملفها"},
         Offer,
         stockPictures},
        {"BackColor", Said::colour, Colour},
        {"Pelan", {u"تصویر پلان", u"Plan picture", u"صورة المخطط"}, Code},
        heading({u"دستورهای SQL", u"Statements", u"عبارات SQL"}),
        {"SqlField", {u"کالاها یا سابقه", u"Goods or history", u"الأصناف أو السجل"}, Lines},
        {"SqlFieldGrp", {u"گروه‌های کالا", u"Groups of goods", u"مجموعات الأصناف"}, Lines},
        heading({u"منوی آغاز", u"Start menu", u"قائمة البدء"}),
        {"SanadName", {u"فرم سند", u"Voucher form", u"نموذج القيد"}, Offer, forms},
        {"FFrosh", {u"فرم فروش", u"Sale form", u"نموذج البيع"}, Offer, forms},
        {"FKharid", {u"فرم خرید", u"Purchase form", u"نموذج الشراء"}, Offer, forms},
        {"FND", {u"دریافت نقد", u"Cash received", u"قبض نقدي"}, Offer, forms},
        {"FNP", {u"پرداخت نقد", u"Cash paid", u"دفع نقدي"}, Offer, forms},
        {"FCD", {u"دریافت چک", u"Cheque received", u"استلام شيك"}, Offer, forms},
        {"FCP", {u"صدور چک", u"Cheque issued", u"إصدار شيك"}, Offer, forms},
        {"FKala", {u"فرم کالاها", u"Goods form", u"نموذج الأصناف"}, Offer, forms},
        {"FHesab", {u"فرم حساب‌ها", u"Accounts form", u"نموذج الحسابات"}, Offer, forms},
        {"AsnadDName", {u"یادآوری اسناد دریافتنی", u"Reminder of receivables", u"تذكير أوراق القبض"}, Offer, forms},
        {"AsnadPName", {u"یادآوری اسناد پرداختنی", u"Reminder of payables", u"تذكير أوراق الدفع"}, Offer, forms},
        {"PortraitName", {u"قالب چاپ عمودی", u"Portrait layout", u"قالب طولي"}, Offer, reports},
        {"LandscapeName", {u"قالب چاپ افقی", u"Landscape layout", u"قالب عرضي"}, Offer, reports},
        {"LockSanad", {u"قفل اسناد پس از (روز)", u"Lock vouchers after (days)", u"قفل القيود بعد (أيام)"}, Number},
        {"ChkWarning", {u"نمایش هشدارها", u"Show warnings", u"عرض التنبيهات"}, Flag},
        {"ChkUser", {u"نمایش کاربران", u"Show users", u"عرض المستخدمين"}, Flag},
        {"Matn", {u"متن پشتیبانی", u"Support text", u"نص الدعم"}, Words},
    };
    return properties;
}
