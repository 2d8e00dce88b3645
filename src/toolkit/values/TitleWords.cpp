#include "toolkit/values/TitleWords.h"

#include "toolkit/values/SameWords.h"

#include <QHash>
#include <QRegularExpression>
#include <QStringList>

namespace {

struct TitleWords {
    unsigned meaning;
    const char16_t *english, *persian, *arabic;
};

constexpr TitleWords titleWords[] = {
    {SaysCode,
     u"code|item|item code|item no|item number|item id|product|product code|product no|product id|article|article no|"
     u"article code|part no|part number|sku|account|account code|account no|account number|customer code|customer no|"
     u"supplier code|supplier no|id",
     u"کد|کد کالا|شماره کالا|کد محصول|شماره فنی|کد حساب|شماره حساب|حساب|کد مشتری|کد طرف حساب|کد تفصیلی|کالا",
     u"رمز|كود|رمز صنف|كود الصنف|رقم الصنف|رمز المادة|رقم المادة|رمز الحساب|رقم الحساب|حساب|كود العميل|رقم العميل"},
    {SaysBankAccount, u"account no|account number|bank account", u"شماره حساب|شماره حساب بانکی|شماره کارت|شبا",
     u"رقم الحساب|رقم الحساب البنكي"},
    {SaysBank, u"bank|bank name|bank branch|drawee bank", u"بانک|نام بانک|بانک و شعبه|بانک صادرکننده",
     u"بنك|اسم البنك|بنك والفرع|بنك المسحوب عليه"},
    {SaysRowNumber, u"row|row no|line|line no|s n|s no|sr|sr no|pos|#", u"ردیف|شماره ردیف", u"م|ت|تسلسل|مسلسل"},
    {SaysBarcode, u"barcode|bar code|ean|upc|gtin", u"بارکد|بار کد", u"باركود"},
    {SaysItemName | SaysAccountName, u"name|title", u"نام|عنوان", u"اسم"},
    {SaysItemName, u"item|item name|item description|product|product name|product description|description|goods",
     u"نام کالا|شرح کالا|عنوان کالا|نام محصول|شرح محصول|کالا|محصول|شرح",
     u"اسم الصنف|وصف الصنف|صنف|اسم المادة|مادة|منتج|اسم المنتج|بيان|وصف"},
    {SaysAccountName,
     u"account name|account title|cash or bank|customer|customer name|supplier|supplier name|person|party|client",
     u"نام حساب|عنوان حساب|شرح حساب|صندوق یا بانک|مشتری|نام مشتری|فروشنده|نام فروشنده|طرف حساب|نام طرف حساب|شخص|نام شخص|نام و نام خانوادگی",
     u"اسم الحساب|صندوق أو البنك|عميل|اسم العميل|مورد|اسم المورد|زبون|اسم الزبون"},
    {SaysAccountName, u"first name|given name|forename", u"نام کوچک", u"اسم الاول"},
    {SaysAccountName | SaysLastName, u"last name|surname|family name", u"نام خانوادگی|فامیل", u"اسم العائلة|لقب|كنية"},
    {SaysUnit, u"unit|uom|unit of measure", u"واحد|واحد کالا|واحد شمارش|واحد سنجش", u"وحدة|وحدة القياس"},
    {SaysNote, u"note|notes|remark|remarks|comment|comments|description", u"شرح|توضیح|توضیحات|ملاحظات|یادداشت|بابت",
     u"بيان|ملاحظة|ملاحظات"},
    {SaysQuantity, u"quantity|qty|count|pcs|pieces|order qty|total quantity|total qty",
     u"تعداد|مقدار|تعداد مقدار|عدد|تعداد کل|مقدار کل", u"كمية|عدد|كمية الاجمالية"},
    {SaysStock,
     u"stock|current stock|in stock|on hand|balance|stock balance|quantity on hand|qty on hand|stock on hand|"
     u"stock quantity|stock qty|inventory|in the books",
     u"موجودی|موجودی انبار|موجودی کالا|موجودی دفتر|موجودی کل|تعداد موجودی|مانده|مانده کالا|مانده انبار",
     u"رصيد|مخزون|رصيد المخزون|رصيد المخزن|رصيد الدفاتر|كمية المخزون|كمية المتوفرة"},
    {SaysCounted, u"counted|counted quantity|counted qty|actual|actual stock|physical count",
     u"شمارش|شمارش شده|تعداد شمارش|موجودی واقعی|موجودی شمارش شده", u"معدود|كمية المعدودة|كمية الفعلية|جرد"},
    {SaysPrice, u"price|unit price|price each|price per unit|net price|new price|rate|unit rate",
     u"قیمت|قیمت واحد|قیمت جدید|فی|بها|بهای واحد|نرخ|نرخ واحد|مبلغ واحد",
     u"سعر|سعر الوحدة|سعر الجديد|سعر الافرادي|ثمن"},
    {SaysPurchasePrice,
     u"purchase price|purchase cost|buying price|cost|cost price|unit cost|average cost|avg cost|average price|"
     u"last purchase price",
     u"قیمت خرید|نرخ خرید|فی خرید|بهای خرید|آخرین قیمت خرید|میانگین|قیمت میانگین|قیمت تمام شده|بهای تمام شده",
     u"سعر الشراء|ثمن الشراء|تكلفة|تكلفة الوحدة|سعر التكلفة|متوسط السعر|متوسط التكلفة|كلفة|سعر الكلفة"},
    {SaysSalePrice, u"sale price|sales price|selling price|retail price|list price|consumer price",
     u"قیمت فروش|نرخ فروش|فی فروش|بهای فروش|قیمت مصرف کننده", u"سعر البيع|ثمن البيع|سعر المستهلك|سعر المفرق"},
    {SaysTotal,
     u"amount|total|total amount|total price|line total|net amount|net total|amount due|sum|value|fee|fees|tuition|"
     u"gross|gross amount|net|subtotal|payable|amount payable|total after discount|"
     u"amount after discount|to pay|left to pay|net pay",
     u"مبلغ|مبلغ کل|مبلغ ردیف|مبلغ خالص|مبلغ نهایی|خالص|قابل پرداخت|"
     u"مبلغ قابل پرداخت|جمع|جمع کل|جمع ردیف|قیمت کل|بهای کل|ارزش|شهریه|مبلغ ناخالص|مبلغ پس از تخفیف|"
     u"مبلغ کل پس از تخفیف|مبلغ بعد از تخفیف|مبلغ با تخفیف|مبلغ پیش از تخفیف|مبلغ قبل از تخفیف|"
     u"خالص پرداختی|مانده قابل پرداخت",
     u"مبلغ|مجموع|اجمالي|قيمة|مبلغ الاجمالي|مبلغ الصافي|صافي|سعر الاجمالي|رسوم|مستحق|مبلغ بعد الخصم|صافي الراتب|"
     u"واجب الدفع|صافي بعد الخصم|اجمالي بعد الخصم|مجموع بعد الخصم"},
    {SaysTotal | SaysVat,
     u"total incl vat|total with vat|total including vat|amount incl vat|amount with vat|amount including vat",
     u"مبلغ با ارزش افزوده|جمع با ارزش افزوده|مبلغ با مالیات|جمع مبلغ کل بعلاوه جمع مالیات و عوارض",
     u"اجمالي مع الضريبة|اجمالي شامل الضريبة"},
    {SaysVat, u"vat|tax|vat amount", u"ارزش افزوده|مالیات|مالیات و عوارض|جمع مالیات و عوارض",
     u"ضريبة|ضريبة القيمة المضافة"},
    {SaysPaid, u"paid|amount paid|received|amount received|deposited",
     u"پرداختی|پرداخت شده|مبلغ پرداختی|مبلغ پرداخت شده|واریزی|مبلغ واریزی|دریافتی|مبلغ دریافتی",
     u"مدفوع|مبلغ المدفوع|مقبوض|مبلغ المقبوض"},
    {SaysWage, u"wage|wages|salary|basic salary|base salary|monthly salary", u"حقوق|حقوق پایه|حقوق ماهانه|دستمزد",
     u"راتب|راتب الاساسي|راتب الشهري|اجر"},
    {SaysDebit,
     u"debit|dr|debits|debit balance|opening debit|owes|owes us|they owe|receivable|receivables|withdrawal|withdrawals",
     u"بدهکار|بد|بدهکاری|مانده بدهکار|طلب ما|برداشت", u"مدين|رصيد مدين|عليه|لنا|سحب"},
    {SaysCredit, u"credit|cr|credits|credit balance|opening credit|we owe|deposit|deposits",
     u"بستانکار|بس|بستانکاری|طلبکار|مانده بستانکار|بدهی ما|واریز", u"دائن|رصيد دائن|له|علينا|ايداع"},
    {SaysGroup, u"group|category|item group", u"گروه|دسته|گروه کالا|دسته بندی", u"مجموعة|فئة|مجموعة الصنف"},
    {SaysMobile, u"mobile|mobile no|cell|cell phone", u"موبایل|همراه|تلفن همراه|شماره همراه",
     u"جوال|رقم الجوال|موبايل"},
    {SaysTelephone, u"telephone|phone|tel|phone no|phone number", u"تلفن|شماره تلفن|تلفن ثابت", u"هاتف|رقم الهاتف"},
    {SaysReorderLevel, u"reorder level|reorder point|minimum stock|min stock|minimum", u"نقطه سفارش|حداقل موجودی",
     u"حد الطلب|حد الادنى"},
    {SaysPieces, u"pcs|pieces", u"عدد", u"عدد"},
    {SaysReduction, u"discount|reduction", u"تخفیف|مبلغ تخفیف|درصد تخفیف", u"خصم|نسبة الخصم"},
    {SaysOther, u"commission|fax|maximum stock|old price|credit limit",
     u"قیمت قبلی|قیمت قدیم|پورسانت|دورنگار|فکس|حداکثر موجودی|سقف اعتبار",
     u"سعر القديم|سعر السابق|عمولة|فاكس|حد الائتمان"},
};

unsigned generalMeanings(unsigned meanings) {
    constexpr std::pair<unsigned, unsigned> general[] = {{SaysBarcode, SaysCode},
                                                         {SaysStock | SaysCounted, SaysQuantity},
                                                         {SaysPurchasePrice | SaysSalePrice, SaysPrice}};
    unsigned found = 0;
    for (const auto& [special, wider] : general)
        if (meanings & special) found |= wider;
    return found;
}

}  // namespace

QString bareTitle(const QString& title) {
    static const QRegularExpression aside(QStringLiteral(R"([(\[].*[)\]])")),
        marks(QStringLiteral(R"([\p{P}\p{Cf}\p{Sc}]+|\b\d{4}\b)"), QRegularExpression::UseUnicodePropertiesOption),
        alef(QStringLiteral("[أإآ]")),
        article(QStringLiteral(R"(\bال(?=\w{2}))"), QRegularExpression::UseUnicodePropertiesOption);
    const QString words = comparableText(QString(title).replace(alef, QStringLiteral("ا")));
    const QString bare = QString(words).remove(aside).replace(marks, QStringLiteral(" ")).remove(article).simplified();
    return bare.isEmpty() ? words : bare;
}

unsigned meaningsOf(const QString& bareTitleText) {
    static const QHash<QString, unsigned> meanings = [] {
        QHash<QString, unsigned> all;
        for (const TitleWords& words : titleWords)
            for (const char16_t* language : {words.english, words.persian, words.arabic})
                for (const QString& word : QString::fromUtf16(language).split(u'|'))
                    all[bareTitle(word)] |= words.meaning;
        return all;
    }();
    return meanings.value(bareTitleText);
}

bool sayTheSame(unsigned meanings, unsigned others) {
    return (meanings & others & ~SaysOther) != 0;
}

bool areWider(unsigned meanings, unsigned special) {
    return sayTheSame(meanings, special) || (meanings & generalMeanings(special));
}

bool areRelated(unsigned meanings, unsigned others) {
    return areWider(meanings, others) || areWider(others, meanings);
}
