/*
 * Works out how a column of a definition is edited and which values are offered for it. For a
 * column left to the builder, editorOf looks up the builder's own property and derives the editor
 * from its kind, so both agree on the type. choicesOf then takes the descriptor's own function,
 * the colours, or the builder's members, and memberCaption puts members into the user's words.
 * tableColumns stands apart: it asks the database for the columns of the field's table.
 */
#include "designer/forms/Property.h"

#include "catalog/SourceQueries.h"
#include "formbuilder/layout/DefinitionFields.h"
#include "toolkit/query/ZyQuery.h"
#include "toolkit/table/ColumnProperties.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase none{u"هیچ", u"None", u"بلا"};

// The names are compared letter for letter with the builder's members, so their spelling must not
// be changed here alone. The table also decides what is offered: choicesOf leaves out a member
// without an entry, so a new member needs one to be selectable.
constexpr std::pair<const char*, Phrase> memberWords[] = {
    {"EtText", {u"متن", u"Text", u"نص"}},
    {"EtNumber", {u"عدد", u"Number", u"رقم"}},
    {"EtBoolean", {u"بله یا خیر", u"Yes or no", u"نعم أو لا"}},
    {"EtDecimal", {u"عدد اعشاری", u"Decimal", u"عدد عشري"}},
    {"EtCurency", {u"مبلغ", u"Amount", u"مبلغ"}},
    {"EtDate", {u"تاریخ", u"Date", u"تاريخ"}},
    {"EtMasterDate", {u"تاریخ در سال مالی", u"Date in the fiscal year", u"تاريخ في السنة المالية"}},
    {"EtTime", {u"ساعت", u"Time", u"وقت"}},
    {"EtImage", {u"تصویر", u"Picture", u"صورة"}},
    {"EtTasvir", {u"تصویر در خود خانه", u"Picture in the cell", u"صورة في الخلية"}},
    {"EtBotton", {u"دکمه", u"Button", u"زر"}},
    {"EtMultiMedia", {u"صدا و فیلم", u"Sound and film", u"صوت وفيلم"}},
    {"EmNone", {u"ساده", u"Plain", u"عادي"}},
    {"EmButton", {u"با دکمه", u"With a button", u"مع زر"}},
    {"EmMemo", {u"چند سطری", u"Several lines", u"عدة أسطر"}},
    {"EmDateBox", {u"تقویم", u"Calendar", u"تقويم"}},
    {"EmCheckbox", {u"تیک", u"Tick", u"علامة"}},
    {"EmComboBox", {u"فهرست بازشو", u"Drop-down list", u"قائمة منسدلة"}},
    {"EmComboBoxCheck", {u"فهرست بازشو با تیک", u"Drop-down list with ticks", u"قائمة منسدلة بعلامات"}},
    {"EmComboBoxRadio", {u"فهرست بازشو، یک گزینه", u"Drop-down list, one choice", u"قائمة منسدلة، خيار واحد"}},
    {"EmListbox", {u"فقط از فهرست", u"Only from a list", u"من قائمة فقط"}},
    {"EmTreeCheckBox", {u"درخت با تیک", u"Tree with ticks", u"شجرة بعلامات"}},
    {"EmTreeRadioButton", {u"درخت، یک گزینه", u"Tree, one choice", u"شجرة، خيار واحد"}},
    {"EmFont", {u"فهرست قلم‌ها", u"List of fonts", u"قائمة الخطوط"}},
    {"EmAlignment", {u"فهرست ترازها", u"List of alignments", u"قائمة المحاذاة"}},
    {"EmFace", {u"بدون کادر", u"Without a frame", u"بلا إطار"}},
    {"fkData", {u"در جدول ذخیره می‌شود", u"Stored in the table", u"يحفظ في الجدول"}},
    {"fkCalculated", {u"محاسبه‌ای", u"Calculated", u"محسوب"}},
    {"fkInternalCalc", {u"محاسبه‌ای و ذخیره‌شونده", u"Calculated and stored", u"محسوب ومحفوظ"}},
    {"maNone", none},
    {"maSearch",
     {u"فیلتر: یک مقدار یا بخشی از متن", u"Filter: a value or part of a text", u"تصفية: قيمة أو جزء من نص"}},
    {"maSearchUD", {u"فیلتر: از و تا", u"Filter: from and to", u"تصفية: من وإلى"}},
    {"maSearchTo", {u"فیلتر: تا", u"Filter: up to", u"تصفية: حتى"}},
    {"maMaster", {u"فیلتر: برای هر مقدار یک صفحه", u"Filter: a page for each value", u"تصفية: صفحة لكل قيمة"}},
    {"maLastSearch", {u"فیلتر: فقط برای دستورها", u"Filter: for scripts only", u"تصفية: للأوامر فقط"}},
    {"maMax", {u"شماره بعدی", u"Next number", u"الرقم التالي"}},
    {"maAutoNum", {u"شماره بعدی در سطر اول", u"Next number in the first row", u"الرقم التالي في السطر الأول"}},
    {"maVerify",
     {u"در مغایرت‌گیری مقایسه می‌شود", u"Compared when reconciling", u"يقارن عند المطابقة"}},
    {"maList", {u"فهرست", u"List", u"قائمة"}},
    {"maDualList", {u"فهرست با کد", u"List with codes", u"قائمة برموز"}},
    {"maTChap", {u"گزینه چاپ", u"Print choice", u"خيار طباعة"}},
    {"fkNone", none},
    {"fkSum", {u"جمع", u"Sum", u"المجموع"}},
    {"fkNotSum", {u"جمع، بدون سطرهای NotSum=1", u"Sum, without rows of NotSum=1", u"المجموع، بلا أسطر NotSum=1"}},
    {"fkResult", {u"دستورها می‌نویسند", u"Written by scripts", u"تكتبه الأوامر"}},
    {"fkAverage", {u"میانگین", u"Average", u"المتوسط"}},
    {"fkCount", {u"تعداد", u"Count", u"العدد"}},
    {"fkMaximum", {u"بیشترین", u"Largest", u"الأكبر"}},
    {"fkMinimum", {u"کمترین", u"Smallest", u"الأصغر"}},
    {"fkFirst", {u"اولین", u"First", u"الأول"}},
    {"fkEnd", {u"آخرین", u"Last", u"الأخير"}},
};

// The lowest byte is red and the highest blue: 0x0000FF is red, 0xFF0000 blue. backColours writes
// the values as decimal text, so red is offered as "255" and blue as "16711680".
constexpr std::pair<TColor, Phrase> colourNames[] = {
    {0xFFFFFF, {u"سفید", u"White", u"أبيض"}},
    {0x000000, {u"سیاه", u"Black", u"أسود"}},
    {0xC0C0C0, {u"خاکستری", u"Grey", u"رمادي"}},
    {0x0000FF, {u"قرمز", u"Red", u"أحمر"}},
    {0x008000, {u"سبز", u"Green", u"أخضر"}},
    {0xFF0000, {u"آبی", u"Blue", u"أزرق"}},
    {0xC0FFFF, {u"زرد روشن", u"Light yellow", u"أصفر فاتح"}},
    {0xC0DCC0, {u"سبز روشن", u"Light green", u"أخضر فاتح"}},
    {0xF0CAA6, {u"آبی روشن", u"Light blue", u"أزرق فاتح"}},
    {0xD8D0FF, {u"صورتی", u"Pink", u"وردي"}},
};

const ColumnProperty* builderProperty(const QString& column) {
    for (const DefinitionField& field : definitionFields) {
        // Entries lacking either name are passed over before the column is compared, because a
        // null pointer means that the field has no such column or property. The first match wins.
        if (field.rowColumn && field.property && column == QLatin1String(field.rowColumn))
            return columnProperty(QString::fromLatin1(field.property));
    }
    return nullptr;
}

}  // namespace

Editor editorOf(const Property& property) {
    // An editor named in the descriptor wins, and its column needn't be known to the builder.
    if (property.editor != Editor::OfBuilder) return property.editor;
    const ColumnProperty* built = builderProperty(property.column);
    // A column that the builder doesn't know is a mistake in a page's list, so it throws instead
    // of showing an editor whose value would have no effect.
    if (!built) throw std::logic_error("the builder reads no column " + property.column.toStdString());
    switch (built->kind) {
        case PropertyKind::Integer:
            return Editor::Number;
        case PropertyKind::Flag:
            return Editor::Flag;
        case PropertyKind::Color:
            return Editor::Colour;
        case PropertyKind::Choice:
            return Editor::Choice;
        case PropertyKind::Lines:
            return Editor::Lines;
        case PropertyKind::Text:
            // Text alone leaves the switch, as its editor depends on the name too: one that ends
            // with ".EventName" gets the event editor, any other a plain field.
            break;
    }
    return built->name.endsWith(u".EventName") ? Editor::Event : Editor::Words;
}

Choices choicesOf(const Property& property, const Design& design, const TDualList& record) {
    // The descriptor's own function comes first and sees the draft and the record, so its choices
    // can depend on other columns.
    if (property.choices) return property.choices(design, record);
    if (editorOf(property) == Editor::Colour) return backColours();
    Choices members;
    // Whoever gets here must name a column of the builder. A property with an editor of its own
    // therefore brings its own choices, unless it is a colour.
    for (const QString& member : builderProperty(property.column)->choices())
        if (const QString caption = memberCaption(member); caption != member) members += {member, caption};
    return members;
}

QString choiceCaption(const Choices& choices, const QString& value) {
    const auto found = std::ranges::find(choices, value, &PropertyChoice::value);
    // A stored value that isn't among the choices is shown as it is, so it stays visible though it
    // can't be chosen from them.
    return found == choices.end() || found->caption.isEmpty() ? value : found->caption;
}

// Members that older definitions may still have, though they do nothing any more, keep their stored name.
QString memberCaption(const QString& member) {
    for (const auto& [name, words] : memberWords) {
        if (member == QLatin1String(name)) return words;
    }
    return member;
}

Choices backColours() {
    // The empty value stands for no colour and differs from black, which is "0".
    Choices colours{{{}, none}};
    for (const auto& [colour, name] : colourNames) colours += {QString::number(colour), name};
    return colours;
}

Choices plainChoices(const QStringList& values) {
    Choices choices;
    for (const QString& value : values) choices += PropertyChoice{value};
    return choices;
}

QStringList tableColumns(const Design& design, const TDualList& field) {
    // Rows of the class "MainRow" belong to the form's base table, those of any other class to its
    // data set.
    const QString table = design.object.ByName(field.ByName(u"ClassName") == u"MainRow" ? u"BaseTable" : u"DataSet");
    QStringList columns;
    try {
        TZyQuery query = GetSourceQuery(design.object.ByName(u"Source").toInt());
        // The condition never holds, so the server returns the column names without a single row.
        query.ExecSQL(sql("Select * From %i Where 1=2", table.trimmed()));
        for (int index = 0; index < query.fieldCount(); ++index) columns += query.fieldName(index);
    } catch (
        const sqlserver::Error&) {  // no company is open, no plain name of a table, or one that a script makes later
    }
    return columns;
}
