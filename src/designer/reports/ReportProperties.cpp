/*
 * Supplies the descriptor lists from which the sheets of the report designer are built: one for a
 * report's own row, one for an element of a layout and one for a printed column. A descriptor
 * joins a column name to a caption and, where needed, to an editor and a function that returns
 * choices. The choice functions here share one signature, so that a descriptor can hold any of
 * them, though only fields() looks at the design it is given. Each list is a local static, built
 * at the first call and handed out by const reference, so that its callers share one object that
 * stays valid until the program ends.
 */
#include "designer/reports/ReportProperties.h"

#include "designer/forms/pages/Pages.h"
#include "designer/reports/Elements.h"
#include "designer/reports/FieldList.h"

namespace {

// The phrases total, english and arabic serve both elements and printed columns, so a new wording
// here shows in both sheets. The report's own row takes its language captions from Said instead.
constexpr Phrase total{u"جمع", u"Total", u"المجموع"}, printed{u"چاپ شود", u"Printed", u"يطبع"},
    english{u"انگلیسی", u"English", u"إنجليزي"}, arabic{u"عربی", u"Arabic", u"عربي"};

// Worked out from the design at each call, because the columns on offer depend on the report's
// data and cannot be a fixed list.
Choices fields(const Design& report, const TDualList&) {
    return plainChoices(reportColumns(report));
}

Choices types(const Design&, const TDualList&) {
    Choices choices;
    // One string is both the value of the choice and the key for memberCaption(). Respelling a
    // name, even "EtCurency", would change the value as well as the lookup.
    for (const char* type : {"EtText", "EtNumber", "EtCurency", "EtDate", "EtImage"})
        choices += {type, memberCaption(type)};
    return choices;
}

// Values for the column Model of an element. The report's own row has a column of that name too,
// which blankDesign() sets to "2"; these words do not belong there.
Choices shapes(const Design&, const TDualList&) {
    return {{"EmNone", memberCaption("EmNone")},
            {"box", Phrase{u"کادر", u"Box", u"إطار"}},
            {"line", Phrase{u"خط", u"Line", u"خط"}},
            {"total", Phrase{u"میان دو خط", u"Between two lines", u"بين خطين"}},
            {"barcode", Phrase{u"بارکد", u"Barcode", u"باركود"}}};
}

// Follows bandKinds, so a band added there is offered here without a change. The value is its
// className, because the choice goes into the element's column ClassName.
Choices bands(const Design&, const TDualList&) {
    Choices choices;
    for (const BandKind& band : bandKinds) choices += {band.className, band.title};
    return choices;
}

// They are stored for a page that is read from the right, and mirrored with it.
Choices sides(const Design&, const TDualList&) {
    // The values name sides of the right-to-left page, the captions name the reading order.
    // "Start" is therefore "taright" in an English program too, and must not be swapped with the
    // language.
    return {{"taright", Phrase{u"ابتدا", u"Start", u"البداية"}},
            {"tacenter", Phrase{u"وسط", u"Centre", u"وسط"}},
            {"taleft", Phrase{u"انتها", u"End", u"النهاية"}}};
}

// Digits as text, for Alignment in the report's own row. An element's Alignment takes its values
// from sides(), so the two functions cannot stand in for each other.
Choices directions(const Design&, const TDualList&) {
    return {{"0", Phrase{u"مانند زبان برنامه", u"Like the program's language", u"حسب اللغة"}},
            {"1", Phrase{u"چپ به راست", u"Left to right", u"من اليسار إلى اليمين"}}};
}

}  // namespace

const Properties& reportProperties() {
    using enum Editor;
    static const Properties properties{
        heading({u"گزارش", u"Report", u"التقرير"}),
        {"Caption", Said::caption, Words},
        {EnglishCaption, Said::english, Code},
        {ArabicCaption, Said::arabic, Words},
        {"Name", Said::name, Code},
        {"Alignment", {u"جهت", u"Direction", u"الاتجاه"}, Choice, directions},
        heading({u"داده‌ها", u"Data", u"البيانات"}),
        {"Source", {u"پایگاه داده", u"Database", u"قاعدة البيانات"}, Choice, databases},
        {"DataSet", {u"جدول", u"Table or view", u"الجدول"}, Offer, sourceTables},
        {"SqlField", {u"یا دستور Select", u"Or a Select statement", u"أو عبارة Select"}, Lines}};
    return properties;
}

const Properties& elementProperties() {
    using enum Editor;
    // Entries that name no editor keep the descriptor's default. FieldName gets its choices from
    // fields() and so follows the report's data, while the lists for type, band, side and shape
    // are the same for every report.
    static const Properties properties{heading({u"محتوا", u"Content", u"المحتوى"}),
                                       {"RowCaption", {u"متن", u"Text", u"النص"}, Words},
                                       {"RowCaption2", english, Code},
                                       {"RowCaption3", arabic, Words},
                                       {"FieldName", {u"فیلد", u"Field", u"الحقل"}, Offer, fields},
                                       {"RowType", {u"نوع", u"Type", u"النوع"}, Choice, types},
                                       {"Footer", total},
                                       heading({u"جا", u"Place", u"الموضع"}),
                                       {"PrintLeft", {u"از ابتدا", u"From the start", u"من البداية"}},
                                       {"PrintTop", {u"از بالا", u"From the top", u"من الأعلى"}},
                                       {"PrintWidth", Said::width},
                                       {"PrintHeight", {u"بلندی", u"Height", u"الارتفاع"}},
                                       {"ClassName", {u"بخش", u"Band", u"القسم"}, Choice, bands},
                                       heading(Said::look),
                                       {"Alignment", {u"تراز", u"Alignment", u"المحاذاة"}, Choice, sides},
                                       {"Model", {u"شکل", u"Shape", u"الشكل"}, Choice, shapes},
                                       {"PrintFieldFontSize", Said::fontSize},
                                       {"PrintFieldFontStyle", Said::fontStyle, Choice, fontStyles},
                                       {"PrintFieldFontColor", Said::fontColour},
                                       {"PrintFieldColor", {u"زمینه", u"Background", u"الخلفية"}},
                                       {"IsNull1", {u"اگر خالی است جا نگیرد", u"Left out if empty", u"يحذف إن فرغ"}},
                                       {"PrintVisible", printed}};
    return properties;
}

const Properties& printColumnProperties() {
    using enum Editor;
    // The column names are those of an element, but a list has no place, band or shape to set.
    // RowCaption keeps the default editor here, whereas an element's text is edited as Words.
    static const Properties properties{heading({u"ستون", u"Column", u"العمود"}),
                                       {"PrintWidth", {u"پهنای چاپ", u"Printed width", u"عرض الطباعة"}},
                                       {"RowCaption", Said::caption},
                                       {"RowCaption2", english, Code},
                                       {"RowCaption3", arabic, Words},
                                       {"Footer", total},
                                       {"PrintFieldFontSize", Said::fontSize}};
    return properties;
}
