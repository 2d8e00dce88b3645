/*
 * Builds a definition in memory from constant tables, in the same shape as one with stored
 * columns. standIn fills the record of the window itself and adds a row for each entry of the
 * field table, which rowOf translates into the column names of definitionFields. The keys aren't
 * part of the definition and are handed out separately by standInKeys.
 */
#include "forms/voucher/StandIn.h"

#include "catalog/Definition.h"
#include "formbuilder/layout/DefinitionFields.h"

namespace {

// Bits that are combined in Field::marks, so each new one must be the next power of two.
enum Mark { InHeader = 1, Required = 2, ReadOnly = 4 };

// One field in short form; what is left out falls back to an optional, editable field of the
// lines. choices holds one "text=value" per line of the string, and null means that the field is
// no combo box.
struct Field {
    const char *name, *type;
    int width;
    Phrase title;
    int marks = 0;
    const char* choices = nullptr;
    const char* shownBy = "";  // an option
};

// Only those on show: the sheet adds the hidden ones.
constexpr Field fields[] = {
    {"SanadNum", "EtNumber", 90, {u"سند", u"Voucher", u"القيد"}, InHeader | Required | ReadOnly},
    {"SanadDate", "EtDate", 120, {u"تاریخ", u"Date", u"التاريخ"}, InHeader | Required},
    {.name = "SanadKind",
     .type = "EtNumber",
     .width = 120,
     .title = {u"وضعیت", u"State", u"الحالة"},
     .marks = InHeader,
     .choices = "موقت=0\nیادداشت=1\nبررسی شده=2\nقطعی=3"},
    {"SanadNote", "EtText", 320, {u"شرح سند", u"Note", u"البيان"}, InHeader},
    {"SubjectCode", "EtText", 95, {u"کد حساب", u"Account", u"رمز الحساب"}, Required},
    {"SubjectName", "EtText", 240, {u"نام حساب", u"Name", u"اسم الحساب"}, ReadOnly},
    {"DocNote", "EtText", 360, {u"شرح", u"Description", u"البيان"}, Required},
    {"Bedehkar", "EtCurency", 110, {u"بدهکار", u"Debit", u"مدين"}},
    {"Bestankar", "EtCurency", 110, {u"بستانکار", u"Credit", u"دائن"}},
    {.name = "SubjectFreeCode",
     .type = "EtText",
     .width = 95,
     .title = {u"مرکز هزینه", u"Cost centre", u"مركز التكلفة"},
     .shownBy = "[ShowTafsil]"},
};

constexpr StandInKey keys[] = {
    {u"Ctrl+N", "NewSanad", {u"سند جدید", u"New", u"قيد جديد"}},
    {u"Ctrl+S", "SaveSanad", {u"ذخیره", u"Save", u"حفظ"}},
    {u"Ctrl+G", "GoToSanad", {u"برو به سند", u"Go to", u"انتقال إلى"}},
    {u"F8", "CopyNote", {u"تکرار شرح", u"Repeat description", u"تكرار البيان"}},
    {u"F4", "DocumentDetail", {u"برگه", u"Document", u"المستند"}},
    {u"Ctrl+P", "Print", {u"چاپ", u"Print", u"طباعة"}},
    {u"Ctrl+PgUp", "PriorSanad"},
    {u"Ctrl+PgDn", "NextSanad"},
    {u"Ctrl+Home", "FirstSanad"},
    {u"Ctrl+End", "LastSanad"},
    {u"Ctrl+Ins", "InsertLine"},
    {u"Ctrl+Del", "DelRow"},
    {u"Alt+C", "CopyLineAzTa"},
    {u"Alt+X", "CutLineAzTa"},
    {u"Alt+V", "PasteLine"},
    {u"Ctrl+F", "FirstSearchAll"},
    {u"F3", "NextSearchAll"},
    {u"Ctrl+H", "EarlierStates"},
    {u"Shift+Del", "DelSanad"},
};

TDualList rowOf(const Field& field) {
    const bool isAmount = qstrcmp(field.type, "EtCurency") == 0;
    // IsNull1 is the reverse of Required: it is "1" where the field may stay empty. SanadDate has
    // InHeader | Required, which gives RowTops 1, IsNull1 0 and ReadOnly 0; Bedehkar has no marks,
    // which gives 0, 1 and 0, and its type brings the sum in the footer.
    const QHash<QString, QString> values{
        {"FieldName", field.name},
        {"RowName", field.name},
        {"RowCaption", field.title.text()},
        {"RowType", field.type},
        {"RowWidth", QString::number(field.width)},
        {"RowTops", field.marks & InHeader ? "1" : "0"},
        {"IsNull1", field.marks & Required ? "0" : "1"},
        {"ReadOnly", field.marks & ReadOnly ? "1" : "0"},
        {"Model", field.choices ? "EmComboBox" : "EmNone"},
        {"DefaultRow", field.choices},
        {"DefaultCombo", "1"},
        {"Footer", isAmount ? "fkSum" : "fkNone"},
        {"TitleName", field.shownBy},
        {"Alignment", "taright"},
        {"RowVisible", "1"},
        {"PrintVisible", "1"},
    };
    TDualList row;
    row.AddItem("ClassName", field.marks & InHeader ? "MainRow" : "Row");
    // definitionFields decides which columns the row gets and in what order. A column without an
    // entry in values is added empty, and an entry that definitionFields doesn't know is dropped
    // without notice, so a new name must match a rowColumn exactly.
    for (const DefinitionField& stored : definitionFields)
        if (stored.rowColumn) row.AddItem(stored.rowColumn, values.value(stored.rowColumn));
    return row;
}

}  // namespace

// Each call makes a new definition, with the captions as plain text. One that was made earlier
// therefore keeps its captions, even if Phrase::text() would now give others.
std::shared_ptr<const Definition> standIn() {
    auto made = std::make_shared<Definition>(standInId);
    made->object.AddItem("ObjectID", QString::number(standInId));
    made->object.AddItem("Caption", Phrase{u"سند حسابداری", u"Voucher", u"قيد محاسبي"}.text());
    // DataSet and BaseTable are the tables that StoredVouchers.cpp reads and writes: Documents for
    // the lines, Sanads for the headers.
    for (const auto& [column, value] : {std::pair{"Name", "Sanad"},
                                        {"DataSet", "Documents"},
                                        {"BaseTable", "Sanads"},
                                        {"RowHeight", "28"},
                                        {"InsertRow", "Detail"},
                                        {"InsertRowP1", "SubjectCode"},
                                        {"InsertRowP2", "Subject"},
                                        {"InsertRowP3", "SubjectMondeh"}})
        made->object.AddItem(column, value);
    // The rows keep the order of the field table, so moving an entry there moves it in the
    // definition.
    for (const Field& field : fields) made->rows.push_back(rowOf(field));
    return made;
}

// The span points to the constant table itself. Nothing is copied, and it stays valid as long as
// the program runs.
std::span<const StandInKey> standInKeys() {
    return keys;
}
