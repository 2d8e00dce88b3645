/*
 * Picks the columns that belong in a filter and describes each as a FilterField. Both filterFields
 * functions let kindOf decide whether a column takes part, one on columns it builds from a stored
 * definition, the other on those of an existing grid. fieldOf then fills the field step by step,
 * and the order matters: the choices depend on the kind of value, and the defaults on both. The
 * results hold copies of texts and no pointers to columns.
 */
#include "pickers/filter/FilterField.h"

#include "catalog/Definition.h"
#include "catalog/FormInfo.h"
#include "formbuilder/layout/ColumnBuilder.h"
#include "pickers/TypedText.h"
#include "pickers/filter/FilterCodes.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/values/Texts.h"
#include "toolkit/values/TypingRules.h"

namespace {

// Empty for a column that is no part of the filter; callers use this as the test for membership.
std::optional<FilterKind> kindOf(const TZyColumn& column) {
    static const QHash<int, FilterKind> kinds{{maSearch, FilterKind::Equal},
                                              {maSearchUD, FilterKind::Range},
                                              {maSearchTo, FilterKind::UpTo},
                                              {maMaster, FilterKind::Pages},
                                              {maLastSearch, FilterKind::Aside}};
    // On a picture column the same Mahiat chooses its editor.
    if (!kinds.contains(column.Mahiat) || column.ColumnType == EtImage || column.FieldName.isEmpty()) return {};
    // The name outranks the Mahiat here: a search column with "_Last" in its name is set aside
    // even if it is marked as a range.
    if (column.FieldName.contains(u"_Last") || sameName(column.FieldName, u"StepChart")) return FilterKind::Aside;
    return kinds[column.Mahiat];
}

// The filter's own caption is stored in the first language alone.
QString captionOf(const TZyColumn& column) {
    // Under languages 1 and 4 the filter's caption wins unless it is empty or one of two marker
    // words; the column's title serves in every other case.
    const QString own = column.TitleFilter.trimmed();
    const bool persian = session().CurrentLanguageId == 1 || session().CurrentLanguageId == 4;
    return persian && !own.isEmpty() && own != u"MaColumn" && !sameName(own, u"novisible") ? own : column.Title;
}

// Fills the names the user sees and, at the same positions, the values that stand for them.
void readChoices(TZyColumn& column, FilterField& field) {
    if (field.value == FilterValue::Flag) {
        field.choiceNames = {Phrase{u"بله", u"Yes", u"نعم"}, Phrase{u"خیر", u"No", u"لا"}};
        field.choiceValues = {QStringLiteral("1"), QStringLiteral("0")};
        return;
    }
    // A list may be filled only on demand, so the column's handler gets a chance to do it before
    // the list is judged empty.
    if (column.PickList.isEmpty() && column.OnDrawClick) column.OnDrawClick(column, 0, 0);
    field.ticks =
        !column.PickList.isEmpty() && (column.ColumnModel == EmComboBoxCheck || column.ColumnModel == EmTreeCheckBox);
    // Codes replace names only if the two lists are equally long. With names Open, Closed and
    // codes 1, 2, a number field gets the value 1 for Open, while a text field without ticks gets
    // "Open" itself.
    const bool coded =
        column.IndexList.size() == column.PickList.size() && (field.ticks || field.value != FilterValue::Text);
    field.choiceNames = column.PickList;
    field.choiceValues = coded ? column.IndexList : column.PickList;
}

// "a;b" are the two ends of a range, or several values.
FilterEntry defaultsOf(const FilterField& field, const QString& text, const FilterAnswer& before) {
    // A field with a list of choices starts without defaults.
    if (!field.choiceNames.isEmpty() || text.trimmed().isEmpty()) return {};
    QStringList parts = SplitText(text, u";");
    for (QString& part : parts) {
        part = ResolvePlaceholder(part, before).trimmed();
        if (field.value == FilterValue::Date) part = typedDate(part);
        if (isFigure(field.value) && CleanTextToReal(part) == 0) part.clear();  // as in an empty cell
    }
    if (field.kind == FilterKind::UpTo) return {.to = parts[0]};
    // "10;20" gives a range from 10 to 20, and "10" a range with an open end. A field of one value
    // takes the 10 and drops the rest.
    if (!field.takesSeveral()) return {parts[0], field.kind == FilterKind::Range ? parts.value(1) : QString()};
    // Parts emptied above must not count as values: "3;0;5" in a number field with pages leaves 3
    // and 5.
    parts.removeAll(QString());
    return {.values = parts};
}

FilterField fieldOf(TZyColumn& column, FilterKind kind, const QString& defaultText,
                    const FilterAnswer& before = noFilter) {
    FilterField field{.column = column.FieldName, .caption = captionOf(column), .kind = kind};
    field.value = filterValueOf(column);
    // Ranges and upper bounds are typed, so they get no list, and their defaults aren't held back
    // by one.
    if (kind != FilterKind::Range && kind != FilterKind::UpTo) readChoices(column, field);
    if (field.value == FilterValue::Code) field.codeTable = codeTableOf(column.FieldName, column.LookupTable);
    // For a coded table this is, for example, SubjectName; otherwise the column's own look-up name
    // is used.
    field.nameColumn = field.codeTable.isEmpty() ? column.LookupFiledName : field.codeTable + QStringLiteral("Name");
    // A column that may not be null is demanded only if it exists just for the filter; one that is
    // also shown in the grid may stay empty.
    field.required = !column.IsNull && isFilterOnly(column);
    field.defaults = defaultsOf(field, defaultText, before);
    return field;
}

}  // namespace

// The data type goes before the name: a numeric column called SubjectCode is a Number, and only
// columns left over after the type tests can become a Code.
FilterValue filterValueOf(const TZyColumn& column) {
    if (column.isDate()) return FilterValue::Date;
    if (column.isNumber()) return numberPlace(column).isMoney ? FilterValue::Money : FilterValue::Number;
    if (column.ColumnType == EtBoolean) return FilterValue::Flag;
    const bool code =
        column.FieldName.endsWith(u"Code", Qt::CaseInsensitive) || !codeTableOf(column.FieldName).isEmpty();
    return code ? FilterValue::Code : FilterValue::Text;
}

bool isFilterOnly(const TZyColumn& column) {
    return column.FieldKind == fkCalculated && !column.Visible() && kindOf(column);
}

// Works on a local column list, which may vanish at the end because the fields copy what they
// need.
QList<FilterField> filterFields(const TFormInfo& form) {
    const auto stored = designOf(form);
    if (!stored) return {};
    QList<FilterField> fields;
    ColumnBuilder builder(nullptr, {});
    TZyColumnList columns;
    for (const RawColumn& raw : rawDefinition(*stored).gridColumns) {
        TZyColumn& column = columns.addColumn();
        // Name and Mahiat are enough for a first test. kindOf is asked again after the build, as
        // it also looks at the column type, which can still rule a picture column out.
        column.FieldName = raw[Raw::FieldName];
        column.TextToMahiat(raw[Raw::Nature]);
        if (!kindOf(column)) continue;  // leaves out the column before its look-up lists are read for nothing
        builder.build(column, raw);
        if (const auto kind = kindOf(column)) fields += fieldOf(column, *kind, raw[Raw::DefaultRow], form.filter);
    }
    return fields;
}

// The columns are not const because reading the choices may run a column's handler, which can fill
// its list.
QList<FilterField> filterFields(GridTable& columns) {
    QList<FilterField> fields;
    for (int index = 0; index < columns.columnCount(); ++index) {
        TZyColumn& column = columns.column(index);
        if (const auto kind = kindOf(column))
            fields += fieldOf(column, *kind, column.isDate() ? QString() : column.Default);
    }
    return fields;
}
