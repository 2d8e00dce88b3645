// The texts that make up one stored field definition.
#pragma once

#include <iterator>
#include <stdexcept>
#include <string_view>

// Ties a text of the stored definition to the column property that it sets. With both names the
// text goes to the property; with only the first, a rule has to interpret it; with only the
// second, no stored column supplies it. An entry's position in the list below is the number by
// which Raw finds it.
struct DefinitionField {
    const char* rowColumn;  // of ObjectRows; null where the program says the value
    const char* property;   // of the column, as toolkit/ColumnProperties.h names it; null where a rule reads the text
    // Entries that name no kind are Plain. In the list, Optional stands only with font names and
    // sizes, so a definition that leaves them empty keeps the font that the column already has;
    // font colours are Plain.
    enum Kind {
        Plain,
        Flag,
        Optional
    } kind = Plain;  // flags are kept as "1" or "0"; an empty optional changes nothing
};

// The order is the numbering: FieldName is the ninth entry, so its place is 8. A new entry in the
// middle shifts all later places, which Raw works out again when compiled, while a number written
// by hand would go wrong. A stored column may appear twice with different uses, as Mahiat and
// ParentName do, but a pair of both names must stay unique, because the search stops at the first
// match. Each event takes four entries in a row, its name and then three parameters, and Raw names
// just the first of them.
inline constexpr DefinitionField definitionFields[] = {
    {"RowCaption", "Title"},
    {"MaxLength", "MaxLength"},
    {"LengthA", "LengthA"},
    {nullptr, "IsMove"},
    {"TitleName", "TitleName"},
    {"HotKey", "HotKey"},
    {"RowCaptionFilter", "TitleFilter"},
    {"RowName", "DisplayName"},
    {"FieldName", "FieldName"},
    {"ParentName", "GroupName"},
    {"IsNull1", "IsNull", DefinitionField::Flag},
    {"Style", "Style", DefinitionField::Flag},
    {"SetFocusItem", "IsSetFocus", DefinitionField::Flag},
    {"SetFocusGrid", "IsSetFocusGrid", DefinitionField::Flag},
    {"RowWidth", "Width"},
    {"RowTops", "RowTops"},
    {"LookupSource", "LookupSource"},
    {"DefaultCombo", "DefaultCombo", DefinitionField::Flag},
    {"LookupTable", "LookupTable"},
    {"LookupField", "LookupFiledName"},
    {"RowType", "ColumnType"},
    {"Model", "ColumnModel"},
    {"Frame", "FieldKind"},
    {"Mahiat", "Mahiat"},
    {"Footer", "FooterKind"},
    {"FooterResult", "FooterResult"},
    {"Languages", "Language"},
    {"ExtentionType", "ExtentionType"},
    {"Extention", "Extention"},
    {"PrintLeft", "PrintLeft"},
    {"PrintTop", "PrintTop"},
    {"PrintWidth", "PrintWidth"},
    {"PrintHeight", "PrintHeight"},
    {"ViewLeft", "ViewLeft"},
    {"ViewTop", "ViewTop"},
    {"PelanLeft", "PelanLeft"},
    {"PelanTop", "PelanTop"},
    {"TabOrderF", "TabOrderF"},
    {"TabOrderT", "TabOrderT"},
    {"ReadOnly", "ReadOnly", DefinitionField::Flag},
    {nullptr, "MoveOnly"},
    {"RowVisible", "Visible", DefinitionField::Flag},
    {"PelanVisible", "PelanVisible", DefinitionField::Flag},
    {"PrintVisible", "PrintVisible", DefinitionField::Flag},
    {"TitleAngle", "TitleAngle"},
    {"PrintOrder", "PrintOrder"},
    {"Orderbys", "SortIndex"},
    {nullptr, "SortKind"},
    {"ButtonHint", "ButtonHint"},
    {"RowColor", "Color"},
    {"FontName", "Font.Name", DefinitionField::Optional},
    {"FontSize", "Font.Size", DefinitionField::Optional},
    {"FontColor", "Font.Color"},
    {nullptr, nullptr},  // the character set, which nothing needs any more
    {"FontStyle", nullptr},
    {"PelanTitleFontName", "PelanTitleFont.Name", DefinitionField::Optional},
    {"PelanTitleFontSize", "PelanTitleFont.Size", DefinitionField::Optional},
    {"PelanTitleFontColor", "PelanTitleFont.Color"},
    {"PelanTitleFontStyle", nullptr},
    {"TitleColor", "TitleColor"},
    {"TitleFontName", "TitleFont.Name", DefinitionField::Optional},
    {"TitleFontSize", "TitleFont.Size", DefinitionField::Optional},
    {"TitleFontStyle", nullptr},
    {"TitleFontColor", "TitleFont.Color"},
    {"PrintFieldColor", "PrintColor"},
    {"PrintFieldFontName", "PrintFont.Name", DefinitionField::Optional},
    {"PrintFieldFontSize", "PrintFont.Size", DefinitionField::Optional},
    {"PrintFieldFontStyle", nullptr},
    {"PrintFieldFontColor", "PrintFont.Color"},
    {"PrintTitleColor", "PrintTitleColor"},
    {"PrintTitleFontName", "PrintTitleFont.Name", DefinitionField::Optional},
    {"PrintTitleFontSize", "PrintTitleFont.Size", DefinitionField::Optional},
    {"PrintTitleFontStyle", nullptr},
    {"PrintTitleFontColor", "PrintTitleFont.Color"},
    {"DefaultRow", nullptr},
    {"Alignment", nullptr},
    {"Mahiat", nullptr},
    {"OnButton", "OnButton.EventName"},
    {"OnButtonP1", "OnButton.Param1"},
    {"OnButtonP2", "OnButton.Param2"},
    {"OnButtonP3", "OnButton.Param3"},
    {"OnEnter", "OnEnter.EventName"},
    {"OnEnterP1", "OnEnter.Param1"},
    {"OnEnterP2", "OnEnter.Param2"},
    {"OnEnterP3", "OnEnter.Param3"},
    {"OnExit", "OnExit.EventName"},
    {"OnExitP1", "OnExit.Param1"},
    {"OnExitP2", "OnExit.Param2"},
    {"OnExitP3", "OnExit.Param3"},
    {"ParentName", nullptr},
    {"OnClick", "OnClick.EventName"},
    {"OnClickP1", "OnClick.Param1"},
    {"OnClickP2", "OnClick.Param2"},
    {"OnClickP3", "OnClick.Param3"},
    {"OnClickHint", "ClickHint"},
    {"DefaultAllowed", "DefaultAllowed"},
    {"Shakhes", "IsShakhes", DefinitionField::Flag},
    {"TabName", "TabName"},
};
// Taken from the list itself, so it grows with it; an int, to suit the places.
inline constexpr int definitionFieldCount = int(std::size(definitionFields));

// The places that rules ask for by name. A pair that the list lacks doesn't compile.
namespace Raw {

// Runs only while compiling, so a search through the list costs nothing later. Both names have to
// match, since either alone can be ambiguous: "Mahiat" with "Mahiat" finds the entry that sets the
// property, "Mahiat" with "" the later one that a rule reads.
consteval int placeOf(std::string_view rowColumn, std::string_view property) {
    // A null name counts as empty, which is how a caller asks for an entry that lacks one: "" with
    // "IsMove" finds the entry without a stored column. A string_view made from the null pointer
    // itself would be undefined.
    const auto is = [](const char* name, std::string_view wanted) { return wanted == (name ? name : ""); };
    for (int place = 0; place < definitionFieldCount; ++place) {
        const DefinitionField& field = definitionFields[place];
        if (is(field.rowColumn, rowColumn) && is(field.property, property)) return place;
    }
    // Reached only when nothing matched. A throw can't be part of a constant, so it stops the
    // compiler and never happens at run time.
    throw std::logic_error("no such definition field");
}

// An unscoped enum, so a place serves as an index without a cast, while the namespace keeps common
// words such as Title and Visible apart from other names. Only places that are asked for by name
// need an entry here.
enum Place {
    Title = placeOf("RowCaption", "Title"),
    MaxLength = placeOf("MaxLength", "MaxLength"),
    IsMove = placeOf("", "IsMove"),
    TitleName = placeOf("TitleName", "TitleName"),
    FieldName = placeOf("FieldName", "FieldName"),
    LookupTable = placeOf("LookupTable", "LookupTable"),
    RowType = placeOf("RowType", "ColumnType"),
    Model = placeOf("Model", "ColumnModel"),
    Frame = placeOf("Frame", "FieldKind"),
    Nature = placeOf("Mahiat", "Mahiat"),
    Footer = placeOf("Footer", "FooterKind"),
    MoveOnly = placeOf("", "MoveOnly"),
    Visible = placeOf("RowVisible", "Visible"),
    TitleAngle = placeOf("TitleAngle", "TitleAngle"),
    SortIndex = placeOf("Orderbys", "SortIndex"),
    SortKind = placeOf("", "SortKind"),
    // Two empty names find the one entry that has neither; a second entry of that sort would be
    // out of reach.
    Charset = placeOf("", ""),
    FontStyle = placeOf("FontStyle", ""),
    PlanFontStyle = placeOf("PelanTitleFontStyle", ""),
    TitleFontStyle = placeOf("TitleFontStyle", ""),
    PrintFontStyle = placeOf("PrintFieldFontStyle", ""),
    PrintTitleFontStyle = placeOf("PrintTitleFontStyle", ""),
    DefaultRow = placeOf("DefaultRow", ""),
    Alignment = placeOf("Alignment", ""),
    OnButton = placeOf("OnButton", "OnButton.EventName"),
    OnEnter = placeOf("OnEnter", "OnEnter.EventName"),
    OnExit = placeOf("OnExit", "OnExit.EventName"),
    // The second ParentName, behind the exit event. The first one, near the start of the list,
    // sets GroupName.
    EditMask = placeOf("ParentName", ""),
    OnClick = placeOf("OnClick", "OnClick.EventName"),
};

}  // namespace Raw
