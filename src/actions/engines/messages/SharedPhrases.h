// Texts that several families of commands, or several kinds of window, show. Every other text stands beside its code.
#pragma once

#include "session/Texts.h"

namespace phrases {

// Each phrase holds its Persian, English and Arabic text in this order. A placeholder such as %1
// must stand in all three, or the value would be lost in one language.
inline constexpr Phrase recomputed{u"تجدید محاسبات انجام گردید", u"The invoices were recalculated",
                                   u"أعيد حساب الفواتير"};
inline constexpr Phrase noNewYear{u"سال مالی جدید مشخص نشده است", u"The new fiscal year has not been specified",
                                  u"لم تحدد السنة المالية الجديدة"};
// %1 is the fiscal year that the date was checked against, not the date.
inline constexpr Phrase outsideYear{u"تاریخ خارج از سال مالی %1 است", u"The date lies outside the fiscal year %1",
                                    u"التاريخ خارج السنة المالية %1"};
// Also says that nothing was saved, so it fits only where the columns are checked before anything
// is written.
inline constexpr Phrase noSuchColumn{u"ستون %1 در فرم نیست؛ چیزی ذخیره نشد.",
                                     u"The form has no column %1; nothing was saved.",
                                     u"ليس في النموذج عمود %1؛ لم يحفظ شيء."};
// mayChange() shows this instead of the message about a missing right when the window is for
// viewing only.
inline constexpr Phrase onlyShows{u"فرم در حالت نمایش می باشد", u"The form is open for viewing only",
                                  u"النموذج مفتوح للعرض فقط"};
// The carriage return starts a new line in the message box; %1 is the document's number.
inline constexpr Phrase documentIsHeld{
    u"امکان مشاهده برگه وجود ندارد.\rکاربر دیگری در حال بررسی برگه شماره %1 می باشد.",
    u"The document can't be shown.\rAnother user is working on document %1.",
    u"لا يمكن عرض المستند.\rمستخدم آخر يعمل على المستند رقم %1."};
inline constexpr Phrase exportToSheet{u"خروجي گزارش به اکسل", u"Export Report to Excel", u"تصدير التقرير إلى Excel"};
// U+2066 and U+2069 isolate the path from left to right. Without them, its slashes and drive
// letter could change places within the right-to-left text. The English text needs no such marks.
inline constexpr Phrase sheetSaved{u"فایل Excel در مسیر \u2066%1\u2069 ذخیره گردید", u"The Excel file was saved as %1",
                                   u"تم حفظ ملف Excel في \u2066%1\u2069"};
inline constexpr Phrase nextReceipt{u"تغییر شماره رسید به %1", u"The receipt number is now %1",
                                    u"تغيير رقم الإيصال إلى %1"};
inline constexpr Phrase printSettings{u"تنظيمات چاپ گزارش", u"Report Print Settings", u"إعدادات التقارير"};
inline constexpr Phrase formNotDefined{u"فرم تعریف نشده است", u"The form is not defined", u"النموذج غير معرف"};
inline constexpr Phrase wrongSerialCount{u"تعداد سریال وارد شده اشتباه می باشد",
                                         u"The number of serial numbers doesn't match the quantity",
                                         u"عدد الأرقام التسلسلية لا يطابق الكمية"};
// Only a warning: the text says that the calculation goes on with zero for %1, so it doesn't suit
// a place that stops.
inline constexpr Phrase rateIsMissing{u"هشدار: نرخ ارز %1 تعیین نشده است ، صفر محاسبه میشود",
                                      u"Warning: %1 has no rate and counts as zero",
                                      u"تنبيه: لم يُحدَّد سعر %1 ويُحسب صفرا"};
// Unlike noSuchColumn, this is about a list and says nothing about saving.
inline constexpr Phrase noListColumn{u"ستون «%1» در فهرست نیست", u"The list has no column \"%1\"",
                                     u"لا يوجد العمود «%1» في القائمة"};
// One text for two causes, a missing phone number and an account that isn't set to receive
// messages, so the user has to check both.
inline constexpr Phrase unreachable{
    u"امکان ارسال پیام کوتاه نمی باشد، شماره موبایل تعریف نشده است یا شخص در قسمت تنظیم حساب ها جهت ارسال پیام کوتاه مشخص نشده است",
    u"Cannot Send SMS, the phone number is not defined or the person is not specified in accounts setting section to sending SMS",
    u"لا يمكن إرسال الرسالة: لم يدخل رقم الجوال أو لم يُحدد الحساب لاستلام الرسائل"};
// Doesn't repeat the code, so it takes no argument.
inline constexpr Phrase noSuchCode{u"کد وارد شده معتبر نمی باشد", u"Entered code is incorrect",
                                   u"الرمز المدخل غير صحيح"};
// %1 is the code and %2 its present owner. The code has to be given first, because arg() fills the
// lowest number first.
inline constexpr Phrase isAnothers{u"کد «%1» اکنون از آنِ «%2» است. دوباره انتخاب کنید",
                                   u"\"%1\" is the code of \"%2\" by now. Choose again",
                                   u"الرمز «%1» صار الآن لـ«%2». اختر من جديد"};
// askAboutTwice() fills %1 with the lines in question, and the line breaks around it set them
// apart. "Yes" must mean saving, since that answer is kept as accepted.
inline constexpr Phrase countsTwice{
    u"این‌ها با همین مقدار پیش از این ثبت شده‌اند:\n%1\nاگر اینجا هم بمانند، دو بار به حساب می‌آیند. ذخیره شود؟",
    u"These were entered before, with the same figures:\n%1\nSaved here, too, they count twice. Save anyway?",
    u"هذه سجلت من قبل بالأرقام نفسها:\n%1\nإن بقيت هنا أيضا حسبت مرتين. هل تحفظ؟"};
// %1 is the text that couldn't be taken as a time, shown in quotes so that blanks or an empty
// entry can be seen.
inline constexpr Phrase noTime{u"«%1» ساعت نیست", u"\"%1\" is not a time of day", u"«%1» ليس وقتا"};

}  // namespace phrases
