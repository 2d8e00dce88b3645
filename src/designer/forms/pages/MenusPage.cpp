// The rows of MenuDesign. A new entry has a code below zero until it is stored.
#include "admin/users/Users.h"
#include "designer/forms/EventEditor.h"
#include "designer/forms/pages/Pages.h"
#include "toolkit/look/Icons.h"

namespace {

// Serves both as the heading of the third column and as the label of the MenuEvent property, so
// the two read alike.
constexpr Phrase action{u"کار", u"Action", u"الإجراء"};

// Offers 0 for no icon, then the icons by number with their names.
Choices pictures(const Design&, const TDualList&) {
    Choices choices{{"0", Phrase{u"هیچ", u"None", u"بلا"}}};
    // The count is not stored anywhere here: the loop stops at the first number without a name.
    // Icon numbers therefore have to run from 1 without a gap, since an icon after a gap would not
    // be offered.
    for (int number = 1; !iconName(number).isEmpty(); ++number) choices += {QString::number(number), iconName(number)};
    return choices;
}

// The captions of 2 and 3 carry their number because they would otherwise read the same.
Choices buttonKinds(const Design&, const TDualList&) {
    return {{"0", Phrase{u"ندارد", u"None", u"بلا"}},
            {"1", Phrase{u"بالای جدول", u"Above the grid", u"فوق الجدول"}},
            {"2", Phrase{u"نوار فروش سریع (2)", u"Quick-sale strip (2)", u"شريط البيع السريع (2)"}},
            {"3", Phrase{u"نوار فروش سریع (3)", u"Quick-sale strip (3)", u"شريط البيع السريع (3)"}}};
}

// Puts 0 for all users first, then the groups in the order listUserGroups() returns them, each
// stored by its id and shown by its name.
Choices userGroups(const Design&, const TDualList&) {
    Choices groups{{"0", Phrase{u"همه", u"All", u"الكل"}}};
    for (const NamedId& group : listUserGroups()) groups += {QString::number(group.id), group.name};
    return groups;
}

// Gives a new entry its provisional code and a default action that suits the window.
void prepareEntry(TDualList& entry, const Design& design) {
    constexpr int startMenuType = 1;
    // Starting from 0 keeps the new code below zero even when each present code is positive. With
    // the codes 12, -1 and -2 the lowest is -2 and the new entry gets -3; with 12 alone it gets
    // -1. Unstored entries thus never share a code.
    int lowest = 0;
    for (const TDualList& other : design.menus) lowest = std::min(lowest, other.ByName(u"MenuCode").toInt());
    setValue(entry, "MenuCode", QString::number(lowest - 1));
    // Only window type 1 starts its entries with ShowObject. Types 2 and 7 are also captioned as
    // menus but get Functions like the other windows.
    setValue(entry, "MenuEvent", design.object.ByName(u"Type").toInt() == startMenuType ? "ShowObject" : "Functions");
}

// The three cells must stay in the order of the rule's columns: caption, key, action.
QStringList cellsOfEntry(const TDualList& entry) {
    const QString caption = shownCaption(entry, "MenuCaption", EnglishCaption, ArabicCaption);
    // An entry whose caption is just "-" is drawn as eight long dashes, so that it looks like a
    // line in the list.
    return {caption == u"-" ? QString(8, u'—') : caption, entry.ByName(u"ShortCut"),
            eventSummary(eventOf(entry, "MenuEvent"))};
}

// Builds the three sections that differ only in MenuType, with ParentCode 0 in the second list.
// The quick-sale section is written out in the rule because it has MenuType and a ParentCode of
// its own together in the first list.
PageSection menuSection(const Phrase& title, const char* type) {
    return {title, {{"MenuType", type}}, {{"ParentCode", "0"}}};
}

}  // namespace

// Ties the functions above to the MenuDesign table: new entries pass through prepareEntry() and
// list rows through cellsOfEntry(), while the property rows name the fields to edit.
const PageRule& menusPage() {
    using enum Editor;
    // Built once, on the first call, and shared by reference afterwards. The designated
    // initialisers have to follow the order in which PageRule declares its members, or the code
    // will not compile.
    static const PageRule rule{
        .table = "MenuDesign",
        .records = &Design::menus,
        .sections = {menuSection({u"منوی اصلی", u"Main menu", u"القائمة الرئيسية"}, "1"),
                     menuSection({u"کلیدها و منوی پنجره", u"Keys and the window's menu", u"المفاتيح وقائمة النافذة"},
                                 "0"),
                     menuSection({u"منوی دوم", u"Second menu", u"القائمة الثانية"}, "2"),
                     {{u"دکمه‌های فروش سریع", u"Buttons of a quick sale", u"أزرار البيع السريع"},
                      {{"MenuType", "0"}, {"ParentCode", "932263313"}}}},
        .columns = {{Said::caption, 220}, {Said::key, 90}, {action, 140}},
        .cells = cellsOfEntry,
        .properties = {heading({u"گزینه منو", u"Menu entry", u"بند القائمة"}),
                       {"MenuCaption", Said::caption, Words},
                       {EnglishCaption, Said::english, Code},
                       {ArabicCaption, Said::arabic, Words},
                       {"MenuEvent", action, Event},
                       {"ShortCut", Said::key, Key},
                       {"MenuShakhes", {u"دکمه", u"Button", u"الزر"}, Choice, buttonKinds},
                       {"MenuHint", {u"راهنما", u"Hint", u"التلميح"}, Words},
                       {"MenuName", Said::byOption, Code},
                       {"UserGroup1", {u"گروه کاربران", u"Group of users", u"مجموعة المستخدمين"}, Choice, userGroups},
                       heading(Said::look),
                       {"MenuImage", {u"نشانه", u"Icon", u"الأيقونة"}, Choice, pictures},
                       {"MenuColor", Said::colour, Colour},
                       {"MenuFont", Said::font, Code},
                       {"MenuFontSize", Said::fontSize, Number},
                       {"MenuFontStyle", Said::fontStyle, Choice, fontStyles},
                       {"BtnStyle", {u"اندازه در نوار", u"Size in the ribbon", u"الحجم في الشريط"}, Number},
                       {"BtnImgPos", {u"جای نشانه در نوار", u"Icon's place in the ribbon", u"موضع الأيقونة"}, Number},
                       heading({u"کاشی", u"Tile", u"البلاطة"}),
                       {"Thumbnail", {u"کاشی دارد", u"Has a tile", u"له بلاطة"}, Flag},
                       {"ThumbnailImage",
                        {u"شماره یا فایل تصویر", u"Picture's number or file", u"رقم الصورة أو ملفها"},
                        Code},
                       {"ThumbnailWidth", Said::width, Number},
                       {"ThumbnailHeight", {u"بلندی", u"Height", u"الارتفاع"}, Number}},
        .orderColumn = "MenuOrder",
        .codeColumn = "MenuCode",
        .parentColumn = "ParentCode",
        .prepare = prepareEntry};
    return rule;
}
