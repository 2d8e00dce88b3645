// What the pages of the form designer hold, as lists of descriptors.
#pragma once

#include "designer/forms/RecordPage.h"

const Properties& formProperties();
Choices windowTypes();  // the values of Objects.Type

const PageRule& fieldsPage();
const PageRule& groupsPage();
const PageRule& menusPage();
const PageRule& templatesPage();

// The voucher that the draft's rules give for the document in its window, else for the newest one that is stored, a
// sentence a line; nothing is stored. Nothing where there is no document.
std::optional<QStringList> tryTemplates(const Design& design);

// Captions that several pages have.
namespace Said {
inline constexpr Phrase caption{u"عنوان", u"Caption", u"العنوان"},
    english{u"عنوان انگلیسی", u"English caption", u"العنوان الإنجليزي"},
    arabic{u"عنوان عربی", u"Arabic caption", u"العنوان العربي"}, name{u"نام", u"Name", u"الاسم"},
    width{u"پهنا", u"Width", u"العرض"}, look{u"ظاهر", u"Look", u"المظهر"}, events{u"رویدادها", u"Events", u"الأحداث"},
    font{u"قلم", u"Font", u"الخط"}, fontSize{u"اندازه قلم", u"Font size", u"حجم الخط"},
    fontStyle{u"شیوه قلم", u"Font style", u"نمط الخط"}, fontColour{u"رنگ قلم", u"Font colour", u"لون الخط"},
    colour{u"رنگ زمینه", u"Background colour", u"لون الخلفية"}, key{u"کلید", u"Key", u"المفتاح"},
    printing{u"چاپ", u"Printing", u"الطباعة"}, byOption{u"نمایش با تنظیم", u"Shown by option", u"يظهر حسب الخيار"};
}

Choices fontStyles(const Design&, const TDualList&);
Choices sourceTables(const Design&, const TDualList&);
Choices databases(const Design&, const TDualList&);
