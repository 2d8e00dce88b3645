/*
 * Describes the settings of a table column as a list of named properties, so that code can read,
 * write and copy them by name without knowing their C++ types. Each entry carries functions that
 * turn the value into text, read it back and copy it between columns. Small templates derive these
 * functions from member pointers, and the list is built once, on first use. Enumerations are
 * written as names whose position in their list is the number of the member.
 */
#include "toolkit/table/ColumnProperties.h"

#include "toolkit/values/Texts.h"

#include <algorithm>
#include <type_traits>

namespace {

// Spelled out as an enum so that the long list below reads as words instead of true and false. It
// only sets a flag in the property; the copy function is there either way.
enum Copied : bool { Kept, Assigned };

QString toText(const QString& value) {
    return value;
}
QString toText(int value) {
    return QString::number(value);
}
// Both words must stay readable for the bool version of fromText, which compares in lower case.
QString toText(bool value) {
    return value ? QStringLiteral("True") : QStringLiteral("False");
}
QString toText(const QStringList& value) {
    // A line break is the separator, so an entry that contains one comes back as two.
    return value.join(u'\n');
}

void fromText(QString& value, const QString& text) {
    value = text;
}
void fromText(int& value, const QString& text) {
    value = int(CleanTextToInt64(text));
}
void fromText(bool& value, const QString& text) {
    // Everything outside this list counts as false, the empty text included. Blanks around the
    // text and letter case don't matter.
    static const QStringList yes = {QStringLiteral("true"), QStringLiteral("1"), QStringLiteral("-"),
                                    QStringLiteral("*")};
    value = yes.contains(text.trimmed().toLower());
}
void fromText(QStringList& value, const QString& text) {
    // Splitting an empty text would give one empty entry, so that case is caught to get an empty
    // list.
    value = text.isEmpty() ? QStringList() : text.split(u'\n');
}

template <class Value>
constexpr PropertyKind kindOf() {
    // Whatever is none of the three types becomes Text. A color can't be told by its type, so
    // color() sets that kind afterwards.
    if (std::is_same_v<Value, bool>) return PropertyKind::Flag;
    if (std::is_same_v<Value, int>) return PropertyKind::Integer;
    if (std::is_same_v<Value, QStringList>) return PropertyKind::Lines;
    return PropertyKind::Text;
}

// `path` are member pointers that lead from the column to the value: &TZyColumn::Font, &FontSpec::size.
template <auto... path, class Owner>
auto& follow(Owner& owner) {
    // The fold applies the pointers from left to right: with Font and size it becomes
    // (owner.*Font).*size. Owner may be const, and then the result is const too.
    return (owner.*....*path);
}

template <auto... path>
ColumnProperty plain(const QString& name, Copied copied = Kept) {
    using Value = std::remove_reference_t<decltype(follow<path...>(std::declval<TZyColumn&>()))>;
    // The path is a template argument, so the lambdas need no captures. The copy assigns the value
    // itself instead of going through its text. The last entry stays null because there are no
    // names to choose from.
    return {name,
            kindOf<Value>(),
            copied == Assigned,
            [](const TZyColumn& column) { return toText(follow<path...>(column)); },
            [](TZyColumn& column, const QString& text) { fromText(follow<path...>(column), text); },
            [](TZyColumn& to, const TZyColumn& from) { follow<path...>(to) = follow<path...>(from); },
            nullptr};
}

template <auto... path>
ColumnProperty color(const QString& name, Copied copied = Kept) {
    // Reading, writing and copying stay those of plain(); only the kind differs.
    ColumnProperty property = plain<path...>(name, copied);
    property.kind = PropertyKind::Color;
    return property;
}

// A member's number is read too: some definitions store it.
template <auto member, QStringList (*names)()>
ColumnProperty choice(const QString& name, Copied copied = Kept) {
    using Value = std::remove_reference_t<decltype(std::declval<TZyColumn&>().*member)>;
    // The list of names must follow the order of the enumeration and start at its member 0, since
    // the position is used as the number in both directions. A value outside the list reads as an
    // empty text.
    return {name,
            PropertyKind::Choice,
            copied == Assigned,
            [](const TZyColumn& column) { return names().value(int(column.*member)); },
            [](TZyColumn& column, const QString& text) {
                // Names must match exactly, including letter case. A text that matches none is
                // read as a number.
                const qsizetype index = names().indexOf(text);
                // For alignmentNames "taCenter" gives 2, and so does "2"; "7" is cut down to 2,
                // the last position. Clamping comes before the cast, so the enumeration never gets
                // a number outside its names.
                column.*member =
                    Value(std::clamp<qint64>(index < 0 ? CleanTextToInt64(text) : index, 0, names().size() - 1));
            },
            [](TZyColumn& to, const TZyColumn& from) { to.*member = from.*member; },
            names};
}

template <auto font>
void addFont(std::vector<ColumnProperty>& list, const QString& name, Copied copied = Kept) {
    // Each member of the font becomes a property of its own, such as "Font.Size", and all of them
    // share the same flag.
    list.push_back(plain<font, &FontSpec::name>(name + ".Name", copied));
    list.push_back(plain<font, &FontSpec::size>(name + ".Size", copied));
    list.push_back(color<font, &FontSpec::color>(name + ".Color", copied));
    list.push_back(plain<font, &FontSpec::bold>(name + ".Bold", copied));
    list.push_back(plain<font, &FontSpec::italic>(name + ".Italic", copied));
    list.push_back(plain<font, &FontSpec::underline>(name + ".Underline", copied));
    list.push_back(plain<font, &FontSpec::strikeOut>(name + ".StrikeOut", copied));
}

template <auto event>
void addEvent(std::vector<ColumnProperty>& list, const QString& name, Copied copied = Kept) {
    // The same scheme as for fonts: an event "OnExit" appears as "OnExit.EventName",
    // "OnExit.Param1" and so on.
    list.push_back(plain<event, &TEvents::EventName>(name + ".EventName", copied));
    list.push_back(plain<event, &TEvents::Param1>(name + ".Param1", copied));
    list.push_back(plain<event, &TEvents::Param2>(name + ".Param2", copied));
    list.push_back(plain<event, &TEvents::Param3>(name + ".Param3", copied));
}

QStringList words(const char* text) {
    // Names must be separated by exactly one blank. A second blank would give an empty entry and
    // move every later name to a wrong number.
    return QString::fromLatin1(text).split(u' ');
}

QStringList languageNames() {
    // The position is the stored number, here 0 to 2, so new names belong at the end.
    static const QStringList names = words("LaParent laEnglish laFarsi");
    return names;
}
QStringList alignmentNames() {
    static const QStringList names = words("taLeftJustify taRightJustify taCenter");
    return names;
}
QStringList verticalNames() {
    static const QStringList names = words("VtaNone VtaTop VtaCenter VtaBottom");
    return names;
}

std::vector<ColumnProperty> makeProperties() {
    using C = TZyColumn;
    // The names are what columnProperty() looks up, so renaming an entry cuts off callers that ask
    // for the old name. Most entries name a member directly. Visible and RowTops are written out
    // by hand, because their values are reached through a getter and a setter.
    std::vector<ColumnProperty> list = {
        // binding
        plain<&C::FieldName>("FieldName", Assigned),
        plain<&C::DisplayName>("DisplayName", Assigned),
        choice<&C::FieldKind, fieldKindNames>("FieldKind", Assigned),
        plain<&C::QryIndex>("QryIndex", Assigned),
        // editing
        choice<&C::ColumnType, editorTypeNames>("ColumnType", Assigned),
        choice<&C::ColumnModel, editorModelNames>("ColumnModel", Assigned),
        choice<&C::Mahiat, mahiatNames>("Mahiat"),
        plain<&C::ReadOnly>("ReadOnly", Assigned),
        plain<&C::MoveOnly>("MoveOnly", Assigned),
        plain<&C::IsMove>("IsMove", Assigned),
        plain<&C::IsNull>("IsNull", Assigned),
        plain<&C::Style>("Style", Assigned),
        plain<&C::DefaultCombo>("DefaultCombo", Assigned),
        plain<&C::IsShakhes>("IsShakhes", Assigned),
        plain<&C::IsSetFocus>("IsSetFocus", Assigned),
        plain<&C::IsSetFocusGrid>("IsSetFocusGrid", Assigned),
        plain<&C::Default>("Default", Assigned),
        plain<&C::DefaultAllowed>("DefaultAllowed"),
        plain<&C::Editmask>("Editmask"),
        plain<&C::MaxLength>("MaxLength", Assigned),
        plain<&C::LengthA>("LengthA", Assigned),
        choice<&C::Language, languageNames>("Language", Assigned),
        // lists
        plain<&C::PickList>("PickList", Assigned),
        plain<&C::IndexList>("IndexList", Assigned),
        // footer
        choice<&C::FooterKind, summaryKindNames>("FooterKind"),
        plain<&C::FooterResult>("FooterResult"),
        // titles
        plain<&C::Title>("Title", Assigned),
        plain<&C::TitleFilter>("TitleFilter"),
        plain<&C::TitleName>("TitleName"),
        plain<&C::HotKey>("HotKey"),
        plain<&C::GroupName>("GroupName"),
        choice<&C::TitleVAlign, verticalNames>("TitleVAlign"),
        plain<&C::TitleAngle>("TitleAngle"),
        // look
        color<&C::Color>("Color", Assigned),
        color<&C::TitleColor>("TitleColor"),
        plain<&C::ParentFont>("ParentFont"),
        choice<&C::Alignment, alignmentNames>("Alignment", Assigned),
        plain<&C::BiDiMode>("BiDiMode", Assigned),
        plain<&C::Width>("Width", Assigned),
        plain<&C::Hiden>("Hiden", Assigned),
        {"Visible", PropertyKind::Flag, true, [](const C& column) { return toText(column.Visible()); },
         [](C& column, const QString& text) {
             // fromText needs a variable to write into, so the flag is read here and then given to
             // the setter.
             bool visible = false;
             fromText(visible, text);
             column.setVisible(visible);
         },
         [](C& to, const C& from) { to.setVisible(from.Visible()); }, nullptr},
        // sorting
        plain<&C::SortIndex>("SortIndex"),
        plain<&C::SortKind>("SortKind"),
        // layout and print
        {"RowTops", PropertyKind::Integer, false, [](const C& column) { return toText(column.RowTops()); },
         [](C& column, const QString& text) { column.setRowTops(int(CleanTextToInt64(text))); },
         [](C& to, const C& from) { to.setRowTops(from.RowTops()); }, nullptr},
        plain<&C::ColumnCode>("ColumnCode"),
        color<&C::PrintColor>("PrintColor"),
        color<&C::PrintTitleColor>("PrintTitleColor"),
        plain<&C::PrintWidth>("PrintWidth"),
        plain<&C::PrintLeft>("PrintLeft"),
        plain<&C::PrintTop>("PrintTop"),
        plain<&C::PrintHeight>("PrintHeight"),
        plain<&C::PrintOrder>("PrintOrder"),
        plain<&C::PrintVisible>("PrintVisible"),
        plain<&C::PelanVisible>("PelanVisible"),
        plain<&C::ViewLeft>("ViewLeft"),
        plain<&C::ViewTop>("ViewTop"),
        plain<&C::FilterLeft>("FilterLeft"),
        plain<&C::FilterTop>("FilterTop"),
        plain<&C::PelanLeft>("PelanLeft"),
        plain<&C::PelanTop>("PelanTop"),
        plain<&C::TabOrderF>("TabOrderF"),
        plain<&C::TabOrderT>("TabOrderT"),
        plain<&C::ImageIndex>("ImageIndex"),
        plain<&C::TabName>("TabName"),
        // look-ups and extras
        plain<&C::LookupSource>("LookupSource", Assigned),
        plain<&C::LookupTable>("LookupTable", Assigned),
        plain<&C::LookupFiledName>("LookupFiledName", Assigned),
        plain<&C::ExtentionType>("ExtentionType"),
        plain<&C::Extention>("Extention"),
        plain<&C::Tag>("Tag"),
        plain<&C::ButtonHint>("ButtonHint"),
        plain<&C::ClickHint>("ClickHint"),
    };
    // These can't stand in the list above, as each call adds several entries. The fonts for
    // display are marked as assigned, those for print and PelanTitleFont are not.
    addFont<&C::Font>(list, "Font", Assigned);
    addFont<&C::TitleFont>(list, "TitleFont", Assigned);
    addFont<&C::PrintFont>(list, "PrintFont");
    addFont<&C::PrintTitleFont>(list, "PrintTitleFont");
    addFont<&C::PelanTitleFont>(list, "PelanTitleFont");
    // OnCalculet, OnSave and OnShowImg keep the default flag, while the five events before them
    // are assigned.
    addEvent<&C::OnEnter>(list, "OnEnter", Assigned);
    addEvent<&C::OnExit>(list, "OnExit", Assigned);
    addEvent<&C::OnDraw>(list, "OnDraw", Assigned);
    addEvent<&C::OnButton>(list, "OnButton", Assigned);
    addEvent<&C::OnClick>(list, "OnClick", Assigned);
    addEvent<&C::OnCalculet>(list, "OnCalculet");
    addEvent<&C::OnSave>(list, "OnSave");
    addEvent<&C::OnShowImg>(list, "OnShowImg");
    return list;
}

}  // namespace

const std::vector<ColumnProperty>& columnProperties() {
    // Built on the first call and constant from then on, so references and pointers to its entries
    // stay valid while the program runs.
    static const std::vector<ColumnProperty> properties = makeProperties();
    return properties;
}

const ColumnProperty* columnProperty(QStringView name) {
    // A plain search through the list, so a caller that needs a property repeatedly can keep the
    // pointer. An unknown name gives null and must be checked for.
    for (const ColumnProperty& property : columnProperties())
        if (sameName(property.name, name)) return &property;
    return nullptr;
}

QString defaultText(const ColumnProperty& property) {
    // The default is whatever a newly constructed column holds, so changing an initial value in
    // TZyColumn changes the answer here without further work.
    static const TZyColumn fresh;
    return property.text(fresh);
}

QStringList editorTypeNames() {
    // Adjacent literals are joined without a gap, so each piece but the last must end in a blank.
    // Without it "EtTasvir" and "EtMasterDate" would merge into one name. Counting starts at 0,
    // which makes EtDate number 5.
    static const QStringList names = words(
        "EtText EtNumber EtBoolean EtDecimal EtCurency EtDate EtTime EtImage EtBotton EtMultiMedia EtVisible EtTasvir "
        "EtMasterDate");
    return names;
}

QStringList editorModelNames() {
    // The spelling is part of the data: choice() compares texts exactly, so a changed name would
    // no longer be found in texts written before. EmLink is 9, and the count goes on in the next
    // piece with EmPtogress as 10.
    static const QStringList names = words(
        "EmNone EmButton EmMemo EmDateBox EmCheckbox EmComboBox EmComboBoxList EmComboBoxCheck EmListbox EmLink "
        "EmPtogress EmUpdown EmTrackber EmFont EmAlignment EmDatePic EmPassPic EmFace EmGroupBox EmTreeCheckBox "
        "EmTreeRadioButton EmComboBoxRadio EmSelectLevel EmSelectBasic EmSelectCode");
    return names;
}

QStringList mahiatNames() {
    // Inserting a name in the middle would shift the numbers behind it; maLastSearch is 10 and
    // maSearchUD 11.
    static const QStringList names = words(
        "maNone maSearch maMax maList maDualList maLookup maCalculat maMaster maAutoNum maVerify maLastSearch "
        "maSearchUD maSearchTo maTChap");
    return names;
}

QStringList summaryKindNames() {
    // Used for FooterKind, where fkSum is number 6. The shared prefix doesn't tie these names to
    // those of fieldKindNames, which has a numbering of its own.
    static const QStringList names =
        words("fkNone fkResult fkAverage fkCount fkMaximum fkMinimum fkSum fkFirst fkEnd fkNotSum");
    return names;
}

QStringList fieldKindNames() {
    // Used for FieldKind, from fkData as 0 to fkAggregate as 4; a larger stored number is read as
    // fkAggregate.
    static const QStringList names = words("fkData fkCalculated fkLookup fkInternalCalc fkAggregate");
    return names;
}
