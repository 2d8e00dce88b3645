/*
 * Turns the Persian wording of voucher descriptions into the language of the books while the
 * fields stay as they are. descriptionIn() cuts a description into fields, braces and the runs of
 * words between them, and joins the pieces again in their old order. wordsIn() looks up each run
 * in the table of phrases, through a hash that the first call builds. A run is translated only as
 * a whole: one word more or less than in the table, and it stays Persian.
 */
#include "catalog/formulas/BookTexts.h"

#include "session/Texts.h"
#include "sqlserver/Collation.h"

#include <QHash>
#include <QRegularExpression>

namespace {

// clang-format off
constexpr Phrase bookTexts[] = {
    {u"،", u",", u"،"},
    {u"فاکتور فروش", u"Sale invoice", u"فاتورة بيع"},
    {u"تخفیف فاکتور فروش", u"Discount on sale invoice", u"خصم فاتورة بيع"},
    {u"ارزش افزوده فاکتور فروش", u"VAT on sale invoice", u"ضريبة فاتورة بيع"},
    {u"دریافت نقد فاکتور فروش", u"Cash received for sale invoice", u"قبض نقدي لفاتورة بيع"},
    {u"دریافت با کارت فاکتور فروش", u"Card payment for sale invoice", u"قبض بالبطاقة لفاتورة بيع"},
    {u"برگشت از فروش", u"Sales return", u"مرتجع مبيعات"},
    {u"تخفیف برگشت از فروش", u"Discount on sales return", u"خصم مرتجع مبيعات"},
    {u"ارزش افزوده برگشت از فروش", u"VAT on sales return", u"ضريبة مرتجع مبيعات"},
    {u"پرداخت نقد برگشت از فروش", u"Cash paid for sales return", u"دفع نقدي لمرتجع مبيعات"},
    {u"پرداخت از بانک برگشت از فروش", u"Bank payment for sales return", u"دفع من البنك لمرتجع مبيعات"},
    {u"فاکتور خرید", u"Purchase invoice", u"فاتورة شراء"},
    {u"تخفیف فاکتور خرید", u"Discount on purchase invoice", u"خصم فاتورة شراء"},
    {u"ارزش افزوده فاکتور خرید", u"VAT on purchase invoice", u"ضريبة فاتورة شراء"},
    {u"پرداخت نقد فاکتور خرید", u"Cash paid for purchase invoice", u"دفع نقدي لفاتورة شراء"},
    {u"پرداخت از بانک فاکتور خرید", u"Bank payment for purchase invoice", u"دفع من البنك لفاتورة شراء"},
    {u"برگشت از خرید", u"Purchase return", u"مرتجع مشتريات"},
    {u"تخفیف برگشت از خرید", u"Discount on purchase return", u"خصم مرتجع مشتريات"},
    {u"ارزش افزوده برگشت از خرید", u"VAT on purchase return", u"ضريبة مرتجع مشتريات"},
    {u"دریافت نقد برگشت از خرید", u"Cash received for purchase return", u"قبض نقدي لمرتجع مشتريات"},
    {u"دریافت به بانک برگشت از خرید", u"Bank receipt for purchase return", u"قبض في البنك لمرتجع مشتريات"},
    {u"رسید دریافت", u"Receipt", u"إيصال قبض"},
    {u"دریافت گروهی", u"Group receipt", u"قبض جماعي"},
    {u"برگه پرداخت", u"Payment", u"سند دفع"},
    {u"چک", u"cheque", u"شيك"},
    {u"سررسید", u"due", u"استحقاق"},
    {u"وصول چک", u"Collected cheque", u"تحصيل شيك"},
    {u"پاس شدن چک", u"Cleared cheque", u"صرف شيك"},
    {u"دریافت چک", u"Received cheque", u"قبض شيك"},
    {u"صدور چک", u"Issued cheque", u"إصدار شيك"},
    {u"خرج چک", u"Passed on cheque", u"تظهير شيك"},
    {u"پس دادن چک", u"Gave back cheque", u"إعادة شيك"},
    {u"برگشت خوردن چک", u"Bounced cheque", u"ارتجاع شيك"},
    {u"حقوق ماه", u"Wages of month", u"راتب شهر"},
    {u"مالیات حقوق ماه", u"Tax on wages of month", u"ضريبة راتب شهر"},
    {u"پس از کسر مالیات", u"after tax", u"بعد الضريبة"},
    {u"عیدی", u"Staff bonus", u"مكافأة الموظفين"},
    {u"مالیات عیدی", u"Tax on staff bonus", u"ضريبة مكافأة الموظفين"},
    {u"تسویه حساب", u"Final pay", u"تسوية حساب"},
    {u"خرید سهام", u"Shares bought", u"شراء أسهم"},
    {u"بازپرداخت سهام", u"Shares paid back", u"استرداد أسهم"},
    {u"موجودی اول دوره", u"Opening stock", u"مخزون أول المدة"},
    {u"مانده اول دوره", u"Opening balance", u"رصيد أول المدة"},
    {u"مانده‌های بدهکار اول دوره", u"Opening debit balances", u"أرصدة أول المدة المدينة"},
    {u"مانده‌های بستانکار اول دوره", u"Opening credit balances", u"أرصدة أول المدة الدائنة"},
};
// clang-format on

QString wordsIn(int language, const QString& text) {
    // The keys are the Persian phrases after withPersianLetters(), and the lookup below passes its
    // text through the same function. Both sides need it, or spellings that differ only in such
    // letters would not meet. The values may be plain pointers because the table lives as long as
    // the program.
    static const QHash<QString, const Phrase*> known = [] {
        QHash<QString, const Phrase*> phrases;
        for (const Phrase& phrase : bookTexts)
            phrases.insert(sqlserver::withPersianLetters(phraseIn(1, phrase)), &phrase);
        return phrases;
    }();
    // The blanks around the words are no part of the key, but they separate the words from the
    // fields and must survive. So the phrase is replaced inside the untrimmed text: "فاکتور فروش "
    // becomes "Sale invoice " with its last blank.
    const QString words = text.trimmed();
    const Phrase* phrase = known.value(sqlserver::withPersianLetters(words));
    return phrase ? QString(text).replace(words, phraseIn(language, *phrase)) : text;
}

}  // namespace

QString descriptionIn(int language, const QString& description) {
    // Stored descriptions are Persian already.
    if (language == 1) return description;
    // The three alternatives together match every character, so joining the matches loses nothing.
    // A "[" without its "]" takes the rest of the text as a field, which keeps it from being
    // translated. Braces are pieces of their own, so that words inside an optional part are found
    // as well.
    static const QRegularExpression fieldOrWords(QStringLiteral(R"(\[[^\]]*\]?|[{}]|[^\[{}]+)"));
    QString result;
    for (const QRegularExpressionMatch& part : fieldOrWords.globalMatch(description))
        result += part.capturedView().startsWith(u'[') ? part.captured() : wordsIn(language, part.captured());
    return result;
}
