// The rules between a stored definition and a column. A mistake in one field is noted and the next rule goes on, so a
// broken definition still opens and says what is wrong where the field stands.
#include "formbuilder/layout/ColumnBuilder.h"

#include "catalog/DmLocal.h"
#include "catalog/FormInfo.h"
#include "catalog/OwnKinds.h"
#include "catalog/OwnQueries.h"
#include "formbuilder/layout/Captions.h"
#include "formbuilder/lookup/LookupList.h"
#include "session/Services.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "sqlserver/Error.h"
#include "toolkit/table/ColumnProperties.h"
#include "toolkit/values/Texts.h"

#include <QFontDatabase>
#include <QTime>

namespace {

TEventEdit cellDetailEditor(CellDetail kind) {
    return [kind](TZyColumn& column, int col, int row) { return services().editCell(kind, column, col, row); };
}

// Properties that the fields of a definition set. They are looked up by name only once.
const std::array<const ColumnProperty*, definitionFieldCount>& setters() {
    // Filled on the first call and indexed like the raw fields. An entry stays null where the
    // definition field names no property, and setProperties skips it.
    static const auto found = [] {
        std::array<const ColumnProperty*, definitionFieldCount> result{};
        for (int field = 0; field < definitionFieldCount; ++field)
            if (const char* name = definitionFields[field].property)
                result[field] = columnProperty(QString::fromLatin1(name));
        return result;
    }();
    return found;
}

bool isDate(const TZyColumn& column) {
    return column.ColumnType == EtDate || column.ColumnType == EtMasterDate;
}

// For these models the stored DefaultRow is the pick list itself and not a starting value, which
// is why setDefault and changesWithTime treat them apart.
bool isListModel(TVelmoraEditorModel model) {
    return model == EmComboBox || model == EmListbox || model == EmComboBoxCheck || model == EmComboBoxRadio ||
           model == EmTreeCheckBox || model == EmTreeRadioButton;
}

constexpr std::pair<Raw::Place, FontSpec TZyColumn::*> fontStyles[] = {
    {Raw::FontStyle, &TZyColumn::Font},
    {Raw::PlanFontStyle, &TZyColumn::PelanTitleFont},
    {Raw::TitleFontStyle, &TZyColumn::TitleFont},
    {Raw::PrintFontStyle, &TZyColumn::PrintFont},
    {Raw::PrintTitleFontStyle, &TZyColumn::PrintTitleFont},
};

// Pairs the reader that turns a stored word into a column's value with the list of words that
// count as known, so that a misspelt word can be reported.
struct WordRule {
    Raw::Place place;
    void (TZyColumn::*read)(QStringView);
    QStringList (*names)();
};
constexpr WordRule wordRules[] = {
    {Raw::RowType, &TZyColumn::TextToEditorType, editorTypeNames},
    {Raw::Model, &TZyColumn::TextToEditorModel, editorModelNames},
    {Raw::Frame, &TZyColumn::TextToFieldKind, fieldKindNames},
    {Raw::Nature, &TZyColumn::TextToMahiat, mahiatNames},
    {Raw::Footer, &TZyColumn::TextToFooterKind, summaryKindNames},
};

bool isKnown(const QString& word, const QStringList& names) {
    // An empty word is no mistake. The two words named here are accepted whether or not the name
    // lists hold them; setList acts on "maDualList" by its raw text.
    return word.isEmpty() || names.contains(word) || word == QLatin1String("maDualList") ||
           word == QLatin1String("fkAutoNumber");
}

// With an option in its name, a field filters only while that is on, and one that does nothing else stands in no grid.
void settleFilter(TZyColumn& column, const RawColumn& raw) {
    const bool filters = column.Mahiat == maSearch || column.Mahiat == maSearchUD || column.Mahiat == maSearchTo;
    if (!filters || !raw[Raw::TitleName].contains(u'[')) return;
    // Visibility has to be tested before the next line changes it: a calculated field that is
    // visible at this point keeps its filter and merely leaves the grid. The other way round, each
    // calculated one would lose its filter.
    if (!column.Visible()) column.Mahiat = maNone;
    if (column.FieldKind == fkCalculated) column.setVisible(false);
}

}  // namespace

QString presetOf(const TZyColumn& column, const QString& rule, const FilterAnswer& filter) {
    // A date ignores its rule except for "-", which leaves it empty. A time whose rule resolves to
    // nothing or to "Time" gets the present time, such as "14:05"; other values are returned as
    // resolved.
    if (isDate(column)) return rule.trimmed() == u"-" ? QString() : session().WorkingDate;
    const QString value = ResolvePlaceholder(rule, filter);
    const bool isNow = column.ColumnType == EtTime && (value.isEmpty() || value == u"Time");
    return isNow ? QTime::currentTime().toString(QStringLiteral("HH:mm")) : value;
}

// Tells whether a preset may differ when it is worked out again later: dates, times and rules with
// a "[" placeholder do, a fixed text doesn't. List models are out, as their rule is a list.
bool changesWithTime(const TZyColumn& column, const QString& rule) {
    return !isListModel(column.ColumnModel) && (isDate(column) || column.ColumnType == EtTime || rule.contains(u'['));
}

// The form may be null: a column is then built with noFilter, and its lookup condition is taken
// unexpanded.
ColumnBuilder::ColumnBuilder(TFormInfo* form, TEventEdit handler) : m_form(form), m_handler(std::move(handler)) {}

// Returns the problems one per line, or an empty text when there were none. The properties come
// first because the later steps read the type, model and nature that they set. The default comes
// before the list, since it can turn a model into a combo box and fill the pick list that setList
// goes on with.
QString ColumnBuilder::build(TZyColumn& column, const RawColumn& raw) {
    m_problems.clear();
    setProperties(column, raw);
    settleFilter(column, raw);
    const std::pair<void (ColumnBuilder::*)(TZyColumn&, const RawColumn&), Phrase> steps[] = {
        {&ColumnBuilder::setDefault, {u"مقدار پیش‌فرض", u"default value", u"القيمة الافتراضية"}},
        {&ColumnBuilder::setList, {u"فهرست انتخاب", u"pick list", u"قائمة الاختيار"}},
        {&ColumnBuilder::setEvents, {u"رویداد", u"event", u"الحدث"}},
    };
    // The try stands inside the loop, so a step that throws is noted under its name and the steps
    // after it still run.
    for (const auto& [step, name] : steps) try {
            (this->*step)(column, raw);
        } catch (const std::exception& error) {
            m_problems << name.text() + QStringLiteral(": ") + QString::fromUtf8(error.what());
        }
    return m_problems.join(QLatin1Char('\n'));
}

void ColumnBuilder::setProperties(TZyColumn& column, const RawColumn& raw) {
    const auto doubt = [&](int field, const Phrase& what) {
        // Both values go into one arg call, so a "%2" within the stored text isn't taken for a
        // place to fill.
        m_problems << what.text().arg(raw[field], QLatin1String(definitionFields[field].rowColumn));
    };
    for (int field = 0; field < definitionFieldCount; ++field) {
        const ColumnProperty* property = setters()[field];
        const QString& text = raw[field];
        // An empty optional field leaves the column's own value alone; an empty field of another
        // kind is written, and so replaces it.
        if (!property || (text.isEmpty() && definitionFields[field].kind == DefinitionField::Optional)) continue;
        property->setText(column, text);
        if (text.isEmpty() || (property->kind != PropertyKind::Integer && property->kind != PropertyKind::Color))
            continue;
        // The text has already been handed to the property; this check merely reports it. Colours
        // are expected as decimal numbers too: "255" passes, "12a" is noted.
        bool isNumber = false;
        text.toInt(&isNumber);
        if (!isNumber) doubt(field, {u"«%1» در «%2» عدد نیست", u"%2: \"%1\" is not a number", u"%2: «%1» ليس رقما"});
    }
    for (const WordRule& rule : wordRules) {
        (column.*rule.read)(raw[rule.place]);
        if (!isKnown(raw[rule.place], rule.names()))
            doubt(rule.place, {u"«%1» در «%2» شناخته نیست", u"%2: \"%1\" is unknown", u"%2: «%1» غير معروف"});
    }
    for (const auto& [place, font] : fontStyles) setFontStyle(column.*font, raw[place]);
    // Other spellings, and an empty text, leave the alignment that the column already has.
    const QString& alignment = raw[Raw::Alignment];
    if (alignment == QLatin1String("tacenter")) column.Alignment = taCenter;
    if (alignment == QLatin1String("taleft")) column.Alignment = taLeftJustify;
    if (alignment == QLatin1String("taright")) column.Alignment = taRightJustify;
    // One definition serves all languages: words stand where reading begins, numbers stay at the right.
    const bool words = column.ColumnType == EtText || column.isCombo();
    if (words && column.Alignment == taRightJustify && session().BiDiModeText == QLatin1String("LeftToRight"))
        column.Alignment = taLeftJustify;
}

void ColumnBuilder::setDefault(TZyColumn& column, const RawColumn& raw) {
    // Remembered up front because the model is overwritten below. These two models become plain
    // combo boxes with a built-in list, so their DefaultRow isn't read as a list.
    const bool converted = column.ColumnModel == EmAlignment || column.ColumnModel == EmFont;
    if (column.ColumnModel == EmAlignment)
        column.PickList << QStringLiteral("tacenter") << QStringLiteral("taleft") << QStringLiteral("taright");
    if (column.ColumnModel == EmFont) column.PickList = QFontDatabase::families();
    const bool hasList = converted || isListModel(column.ColumnModel);
    if (converted)
        column.ColumnModel = EmComboBox;
    else if (hasList)
        TDmLocal::StrToLists(raw[Raw::DefaultRow], column.PickList, column.IndexList);

    // A date never starts at its stored default: the working date is what people type all day. "-": it starts empty.
    if (isDate(column)) {
        column.Default = presetOf(column, raw[Raw::DefaultRow], noFilter);
    } else if (!hasList) {
        column.Default = presetOf(column, raw[Raw::DefaultRow], m_form ? m_form->filter : noFilter);
    }
    // Matters for a time with a pick list, which took no preset above; without a list, presetOf
    // has already done this.
    if (column.ColumnType == EtTime && (column.Default.isEmpty() || column.Default == QLatin1String("Time")))
        column.Default = QTime::currentTime().toString(QStringLiteral("HH:mm"));
    if (!raw[Raw::EditMask].isEmpty()) column.Editmask = ResolvePlaceholder(raw[Raw::EditMask]);
}

void ColumnBuilder::setList(TZyColumn& column, const RawColumn& raw) {
    const QString& nature = raw[Raw::Nature];
    // Passed on as a handler, so the list is read when the column calls it and not while the form
    // is being built.
    const TEventEdit readList = [](TZyColumn& target, int col, int row) {
        return DmLocal().ListColumn(target, col, row);
    };
    if (nature == QLatin1String("maMax"))
        column.OnEnterColumn = [](TZyColumn& target, int col, int row) {
            return DmLocal().MaxColumn(target, col, row);
        };
    if (nature == QLatin1String("maList")) column.OnDrawClick = readList;
    // Unlike the two handlers above, this runs at once, during the build.
    if (nature == QLatin1String("maDualList")) DmLocal().DualListColumn(column, column.RealCol(), 0);

    if (!isListModel(column.ColumnModel) || column.LookupTable.isEmpty() || column.LookupFiledName.isEmpty()) return;
    // This kind gets its list now and no handler, so opening it doesn't read the table again.
    if (column.ExtentionType == 10) return fillLookup(column);
    column.OnDrawClick = readList;
    // A numeric column has its list read now as well, ahead of the first click.
    if (column.ColumnType == EtNumber) readList(column, 0, 0);
}

void ColumnBuilder::fillLookup(TZyColumn& column) {
    // setDefault may have filled both lists from DefaultRow; the rows of the table replace these.
    column.PickList.clear();
    column.IndexList.clear();
    const QString condition = (m_form ? m_form->ExpandSqlText(column.Extention, false) : column.Extention).trimmed();
    // A condition that was written but expands to nothing leaves the list empty, since an empty
    // condition would otherwise pass for none and not narrow the list. With no condition written,
    // the list is filled without one.
    if (column.Extention.trimmed().isEmpty() || !condition.isEmpty()) fillLookupList(column, condition);
    // Comes after the fill, so these names are added even when the condition left the list empty.
    if (sameName(column.LookupTable.trimmed(), u"KindWords") && sameName(column.FieldName, u"AType"))
        addNamesOfOwnKinds(column.PickList, column.IndexList);
}

void ColumnBuilder::setEvents(TZyColumn& column, const RawColumn& raw) {
    const auto isUsed = [](const TEvents& event) { return !event.EventName.trimmed().isEmpty(); };

    if (column.OnButton.EventName.trimmed() == QLatin1String("ShowDetail")) {
        // "ShowDetail" is a reserved word and no event for the handler, so the name is cleared and
        // the built-in editor takes its place.
        column.OnButton.EventName.clear();
        column.OnButtonClick = cellDetailEditor(CellDetail::OneValue);
    } else if (isUsed(column.OnButton)) {
        column.OnButtonClick = m_handler;
    } else if (column.ColumnType == EtImage || column.ColumnType == EtMultiMedia) {
        const bool isImage = column.ColumnType == EtImage;
        // Nature matters for images alone: maList opens ten pictures, maSearch ten files.
        // Multimedia and the remaining images edit one value.
        column.OnButtonClick = cellDetailEditor(isImage && column.Mahiat == maList     ? CellDetail::TenPictures
                                                : isImage && column.Mahiat == maSearch ? CellDetail::TenFiles
                                                                                       : CellDetail::OneValue);
    }
    // Runs after setList, so an enter event of the definition replaces the handler that "maMax"
    // put there.
    if (isUsed(column.OnEnter)) column.OnEnterColumn = m_handler;
    if (isUsed(column.OnClick)) column.OnClickColumn = m_handler;
    if (!isUsed(column.OnExit)) return;
    column.OnExitColumn = m_handler;
    if (raw[Raw::OnExit].trimmed().compare(QLatin1String("reference"), Qt::CaseInsensitive) == 0)
        column.OnExit = reference(column.OnExit);
}

// An exit event named "Reference" runs a script that several fields share; the first step tells it whose turn it is.
TEvents ColumnBuilder::reference(const TEvents& exit) {
    const QString name = exit.Param1.trimmed();
    // Each name is queried once per builder. A name that isn't found is stored too, as an empty
    // event, so its problem is reported for the first field that uses it and not again.
    if (!m_references.contains(name)) {
        TZyQuery query = mainQuery();
        TEvents shared;
        if (query.ExecSQL(sql("Select * From Reference Where ReferenceName=%s", name)) > 0)
            shared = {query.text(u"OnExit").trimmed(), query.text(u"OnExitParam1").trimmed(),
                      query.text(u"OnExitParam2").trimmed(), query.text(u"OnExitParam3").trimmed()};
        else
            m_problems
                << Phrase{u"مرجع «%1» پیدا نشد", u"there is no reference \"%1\"", u"لا يوجد المرجع «%1»"}.text().arg(
                       name);
        m_references.insert(name, shared);
    }
    // A copy, so the line put before Param1 below stays out of the stored event and the next field
    // starts from the shared text.
    TEvents event = m_references.value(name);
    if (event == TEvents{}) return event;
    const bool isScript = event.EventName.compare(QLatin1String("functions"), Qt::CaseInsensitive) == 0;
    // The field's own Param2 goes in as the first line. With "Qty" a script gets "Reference#Qty; ;
    // #" and any other event "Reference=Qty", then a carriage return and the shared Param1.
    event.Param1 = (isScript ? QStringLiteral("Reference#%1; ; #") : QStringLiteral("Reference=%1")).arg(exit.Param2) +
                   QLatin1Char('\r') + event.Param1;
    return event;
}
