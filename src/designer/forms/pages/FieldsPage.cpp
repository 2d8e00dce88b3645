// The rows of ObjectRows: header fields and grid columns, and the groups above the columns. Where a descriptor names
// no editor, the builder's table of column properties gives kind and choices.
#include "designer/forms/pages/Pages.h"
#include "formbuilder/editors/FieldCells.h"

namespace {

// Values for ViewTop: the lines of a panel lie at 6, 34, 62 and so on.
constexpr int firstLine = 6, linePitch = 28;
constexpr Phrase fieldName{u"ستون جدول", u"Column of the table", u"عمود الجدول"}, type{u"نوع", u"Type", u"النوع"};

QString captionOf(const TDualList& row) {
    return shownCaption(row, "RowCaption", "RowCaption2", "RowCaption3");
}

// Empty text and text that is no number give 0, which the layout below takes for "not placed".
int number(const TDualList& row, QStringView column) {
    return row.ByName(column).toInt();
}

// Leaves out the columns that rows of the same class use, so a header field and a grid column may
// still share one. The field itself is among these rows and loses its own column here; fillList()
// puts it back, as it does with any stored value missing from the choices.
Choices freeColumns(const Design& design, const TDualList& field) {
    QStringList columns = tableColumns(design, field);
    for (const TDualList& other : design.rows) {
        if (other.ByName(u"ClassName") == field.ByName(u"ClassName")) columns.removeOne(other.ByName(u"FieldName"));
    }
    return plainChoices(columns);
}

// A column names its group by the group's RowName, so these names are both shown and stored.
Choices groups(const Design& design, const TDualList&) {
    QStringList names;
    for (const TDualList& row : design.rows) {
        if (row.ByName(u"ClassName") == u"Group") names += row.ByName(u"RowName");
    }
    return plainChoices(names);
}

Choices alignments(const Design&, const TDualList&) {
    return {{"taright", Phrase{u"راست", u"Right", u"يمين"}},
            {"tacenter", Phrase{u"وسط", u"Centre", u"وسط"}},
            {"taleft", Phrase{u"چپ", u"Left", u"يسار"}}};
}

// The first text of each pair is what the record stores. An empty value is not taken for "0" here:
// fillList() adds a blank entry in front and selects it.
Choices keyboards(const Design&, const TDualList&) {
    return {{"0", Phrase{u"مانند فرم", u"As the form", u"كالنموذج"}},
            {"1", Phrase{u"انگلیسی", u"English", u"إنجليزي"}},
            {"2", Phrase{u"فارسی", u"Persian", u"فارسي"}}};
}

// Listed in the order of the screen, not of the numbers. Another stored number still appears, as
// an extra entry showing the bare number.
Choices conditionUses(const Design&, const TDualList&) {
    return {{"0", Phrase{u"شرط فهرست", u"Condition of its list", u"شرط قائمته"}},
            {"10", Phrase{u"شرط فهرست، از آغاز خوانده", u"The same, read at opening", u"شرط قائمته، تقرأ عند الفتح"}},
            {"11", Phrase{u"برگه‌هایی که مقدار از آخرینشان می‌آید",
                          u"Documents whose last value it takes", u"المستندات التي يأخذ آخر قيمة منها"}},
            {"4", Phrase{u"ستون مبلغ در فرمول‌ها", u"Amount for formulas", u"مبلغ للمعادلات"}},
            {"6", Phrase{u"فرمول ستون گزارش", u"Formula of a list's column", u"معادلة عمود في قائمة"}}};
}

// The caption counts as well as the width. Editing either moves no field at once; the panels are
// laid out again when a record is added, removed or moved.
int cellsOf(const TDualList& field) {
    return cellsTaken(number(field, u"RowWidth"), field.ByName(u"RowCaption"));
}

// The fields of a panel fill its lines in their order. Where some were placed by hand, the others go below them.
void flowPanel(const QList<TDualList*>& fields, int cellsInLine) {
    // One field with a ViewLeft other than 0 is enough to treat the whole panel as placed by hand.
    const bool byHand = std::ranges::any_of(fields, [](const TDualList* field) { return number(*field, u"ViewLeft"); });
    int top = firstLine, used = 0;
    for (const TDualList* field : fields) {
        // With fields placed at 6 and 34, the ones without a line start at 34 + 28 = 62.
        if (byHand) top = std::max(top, number(*field, u"ViewTop") + linePitch);
    }
    for (TDualList* field : fields) {
        // Placed fields keep their line. In a panel that was not placed by hand every field gets
        // its line anew, so one put in the middle pushes the later ones on.
        if (byHand && number(*field, u"ViewTop") != 0) continue;
        const int taken = cellsInLine > 2 ? cellsOf(*field) : 1;
        // In a line of three cells, fields taking 1, 2 and 1 give two lines: the first two fill
        // the line at 6, and the third would make four, so it goes to 34.
        if (used + taken > cellsInLine) used = 0, top += linePitch;
        used += taken;
        setValue(*field, "ViewTop", QString::number(top));
    }
}

// Works out ViewTop for the header fields after records came, went or moved. It takes the rows in
// the order of the vector, which settle() has just brought in line with the tree. The pointers it
// collects are good because nothing is added to or taken from the rows meanwhile.
void flowPanels(Design& design) {
    QMap<int, QList<TDualList*>> panels;
    // Keyed by panel and ViewTop, which together make up a line. The fullest line found sets the
    // measure for both panels, and it never falls below the two cells it starts with.
    QHash<QPair<int, int>, int> inLine;
    int cellsInLine = 2;
    for (TDualList& field : design.rows) {
        const int panel = number(field, u"RowTops"), top = number(field, u"ViewTop");
        // Panel 0 means that the field has no place above or below the grid. Grid columns, groups
        // and the lists of a quick sale are passed over by their class.
        if (field.ByName(u"ClassName") != u"MainRow" || panel == 0) continue;
        panels[panel] += &field;
        if (top != 0) cellsInLine = std::max(cellsInLine, inLine[{panel, top}] += std::min(cellsOf(field), 1));
    }
    if (inLine.isEmpty()) return;  // no field has a line: the window places them
    for (const auto& fields : std::as_const(panels)) flowPanel(fields, cellsInLine);
}

// The order here is the order in the sheet. FieldName is the first editor, so the focus goes there
// when a field has been added. A fifth value names the follower, which takes each new text as long
// as it equals the old one: with RowVisible and PrintVisible both "1", clearing the first clears
// both, while a PrintVisible that is "0" already stays when RowVisible goes from "1" to "0".
Properties fieldProperties() {
    using enum Editor;
    return {
        heading({u"فیلد", u"Field", u"الحقل"}),
        {"FieldName", fieldName, Offer, freeColumns, "RowName"},
        {"RowCaption", Said::caption},
        {"RowCaption2", Said::english, Code},
        {"RowCaption3", Said::arabic, Words},
        {"RowType", type},
        {"Model", {u"ویرایشگر", u"Editor", u"المحرر"}},
        {"Frame", {u"مقدار", u"Value", u"القيمة"}},
        {"RowWidth", Said::width},
        {"RowVisible", {u"دیده شود", u"Shown", u"ظاهر"}, Editor::OfBuilder, nullptr, "PrintVisible"},
        {"IsNull1", {u"می‌تواند خالی بماند", u"May stay empty", u"يجوز تركه فارغا"}},
        {"ReadOnly", {u"فقط خواندنی", u"Read-only", u"للقراءة فقط"}},
        heading(Said::events),
        {"OnEnter", {u"هنگام ورود", u"On entering", u"عند الدخول"}},
        {"OnExit", {u"هنگام خروج", u"On leaving", u"عند الخروج"}},
        {"OnButton", {u"دکمه", u"Button", u"الزر"}},
        {"ButtonHint", {u"راهنمای دکمه", u"Hint of the button", u"تلميح الزر"}},
        {"OnClick", {u"کلیک", u"Click", u"النقر"}},
        {"OnClickHint", {u"راهنمای کلیک", u"Hint of the click", u"تلميح النقر"}},
        {"HotKey", Said::key, Key},
        heading({u"ورود مقدار", u"Typing", u"الإدخال"}),
        {"DefaultRow", {u"پیش‌فرض یا فهرست", u"Default or list", u"الافتراضي أو القائمة"}, Lines},
        {"DefaultAllowed", {u"پیش‌فرض این شرکت", u"This company's default", u"افتراضي هذه الشركة"}},
        {"MaxLength", {u"بیشترین طول", u"Most letters", u"أقصى طول"}},
        {"Languages", {u"صفحه‌کلید", u"Keyboard", u"لوحة المفاتيح"}, Choice, keyboards},
        {"Shakhes", {u"هشدار تکرار", u"Warn of repeats", u"تنبيه التكرار"}},
        {"SetFocusItem", {u"اولین فیلد سربرگ", u"First in the header", u"الأول في الرأس"}},
        {"SetFocusGrid", {u"اولین ستون جدول", u"First in the grid", u"الأول في الجدول"}},
        {"RowName", {u"نام در دستورها", u"Name in scripts", u"الاسم في الأوامر"}, Code},
        heading({u"فهرست، فیلتر و جمع", u"List, filter and total", u"القائمة والتصفية والمجموع"}),
        {"Mahiat", {u"کاربرد ویژه", u"Special use", u"استخدام خاص"}},
        {"RowCaptionFilter", {u"عنوان در فیلتر", u"Caption in filters", u"العنوان في التصفية"}},
        {"LookupSource", {u"پایگاه فهرست", u"Database of the list", u"قاعدة القائمة"}, Choice, databases},
        {"LookupTable", {u"جدول فهرست", u"Table of the list", u"جدول القائمة"}, Code},
        {"LookupField", {u"ستون‌های فهرست", u"Columns of the list", u"أعمدة القائمة"}, Code},
        {"Style", {u"فقط از فهرست", u"Only from the list", u"من القائمة فقط"}},
        {"DefaultCombo", {u"اولین مورد پیش‌فرض", u"First item by default", u"الأول افتراضي"}},
        {"Extention", {u"شرط یا فرمول", u"Condition or formula", u"شرط أو معادلة"}, Lines},
        {"ExtentionType", {u"کاربرد شرط یا فرمول", u"Use of the condition", u"غرض الشرط"}, Choice, conditionUses},
        {"Footer", {u"پانویس", u"Footer", u"التذييل"}},
        {"Orderbys", {u"نوبت مرتب‌سازی", u"Sort rank", u"رتبة الفرز"}},
        heading({u"جای فیلد", u"Place", u"الموضع"}),
        {"ParentName", {u"گروه ستون", u"Column group", u"مجموعة العمود"}, Offer, groups},
        {"TabName", {u"زبانه", u"Tab", u"التبويب"}},
        {"TitleName", Said::byOption, Code},
        {"RowTops", {u"پنل (1 بالا، 2 پایین)", u"Panel (1 top, 2 bottom)", u"اللوحة (1 أعلى، 2 أسفل)"}},
        {"ViewLeft", {u"فاصله از چپ", u"Left", u"من اليسار"}},
        {"ViewTop", {u"فاصله از بالا", u"Top", u"من الأعلى"}},
        {"PelanVisible", {u"روی پلان", u"On the plan", u"على المخطط"}},
        {"PelanLeft", {u"چپ در پلان", u"Left on the plan", u"اليسار في المخطط"}},
        {"PelanTop", {u"بالا در پلان", u"Top on the plan", u"الأعلى في المخطط"}},
        heading(Said::look),
        {"Alignment", {u"تراز", u"Alignment", u"المحاذاة"}, Choice, alignments},
        {"RowColor", Said::colour},
        {"FontName", Said::font, Code},
        {"FontSize", Said::fontSize},
        {"FontStyle", Said::fontStyle, Choice, fontStyles},
        {"FontColor", Said::fontColour},
        {"TitleColor", {u"زمینه عنوان", u"Caption's background", u"خلفية العنوان"}},
        {"TitleFontColor", {u"رنگ عنوان", u"Caption's colour", u"لون العنوان"}},
        {"TitleFontStyle", {u"شیوه عنوان", u"Caption's style", u"نمط العنوان"}, Choice, fontStyles},
        heading(Said::printing),
        {"PrintVisible", {u"چاپ شود", u"Printed", u"يطبع"}},
        {"PrintOrder", {u"ترتیب چاپ", u"Print order", u"ترتيب الطباعة"}},
        {"PrintWidth", {u"پهنای چاپ", u"Printed width", u"عرض الطباعة"}},
    };
}

// The two tests let a panel win over the plain MainRow section, which has one. A field that comes
// in loses its old place, and the zero in ViewTop makes flowPanel() find it a line among its new
// neighbours.
PageSection panel(const Phrase& title, const char* rowTops) {
    return {title, {{"ClassName", "MainRow"}, {"RowTops", rowTops}}, {{"ViewTop", "0"}, {"ViewLeft", "0"}}};
}

// RowTops goes to "0" so that the field really leaves its panel. Dragged from panel 1 to the
// header values without a control, a MainRow that kept "1" would match the panel better and be
// back there after the next showDraft(). The zero also keeps it out of flowPanels().
PageSection ofClass(const Phrase& title, const char* className) {
    return {title, {{"ClassName", className}}, {{"RowTops", "0"}}};
}

}  // namespace

// The rule is static because RecordPage keeps a reference to it; it is built at the first call and
// shared by later ones.
const PageRule& fieldsPage() {
    static const PageRule rule{
        .table = "ObjectRows",
        .records = &Design::rows,
        .sections = {panel({u"بالای جدول", u"Above the grid", u"فوق الجدول"}, "1"),
                     ofClass({u"ستون‌های جدول", u"Columns of the grid", u"أعمدة الجدول"}, "Row"),
                     panel({u"پایین جدول", u"Below the grid", u"تحت الجدول"}, "2"),
                     ofClass({u"مقادیر پنهان سربرگ", u"Header values without a control", u"قيم الرأس المخفية"},
                             "MainRow"),
                     ofClass({u"فهرست کالاهای فروش سریع", u"Goods of a quick sale", u"أصناف البيع السريع"}, "RowH"),
                     ofClass({u"فهرست گروه‌های فروش سریع", u"Groups of a quick sale",
                              u"مجموعات البيع السريع"},
                             "RowGrp")},
        .columns = {{Said::caption, 170}, {fieldName, 150}, {type, 80}, {Said::width, 50}},
        .cells = [](const TDualList& row) -> QStringList {
            // One text for each entry of .columns, in the same order.
            return {captionOf(row), row.ByName(u"FieldName"), memberCaption(row.ByName(u"RowType")),
                    row.ByName(u"RowWidth")};
        },
        .properties = fieldProperties(),
        .orderColumn = "OrderRow",
        .prepare =
            [](TDualList& field, const Design&) {
                // Just what no section supplies. ClassName, RowTops and the order number follow in
                // settle(), when it is known where the new field stands.
                setValue(field, "RowWidth", "150");
                setValue(field, "Alignment", "taright");
            },
        .arranged = flowPanels};
    return rule;
}

// Works on the same vector as fieldsPage() but has a section for the class Group alone. The other
// rows match nothing, get no item and keep their slots when groups are moved, since settle()
// trades places among siblings only. The groups are numbered from 1 by themselves. No layout step
// is named, because flowPanels() deals with MainRow fields. FieldName follows RowName here, the
// other way round from the fields' page.
const PageRule& groupsPage() {
    static const PageRule rule{
        .table = "ObjectRows",
        .records = &Design::rows,
        .sections = {ofClass({u"گروه‌های ستون", u"Column groups", u"مجموعات الأعمدة"}, "Group")},
        .columns = {{Said::caption, 240}, {Said::name, 150}},
        .cells = [](const TDualList& row) -> QStringList { return {captionOf(row), row.ByName(u"RowName")}; },
        .properties = {heading({u"گروه", u"Group", u"المجموعة"}),
                       {"RowName", Said::name, Editor::Code, nullptr, "FieldName"},
                       {"RowCaption", Said::caption},
                       {"RowWidth", Said::width},
                       heading(Said::look),
                       {"FontName", Said::font, Editor::Code},
                       {"FontSize", Said::fontSize},
                       {"FontStyle", Said::fontStyle, Editor::Choice, fontStyles},
                       {"FontColor", Said::fontColour}},
        .orderColumn = "OrderRow"};
    return rule;
}
