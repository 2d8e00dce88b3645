// The texts of one stored field definition, before they become a column. The same list of fields reads the rows of
// ObjectRows and reads and writes the layout cache: a field's place in it is its place in a record of the cache.
#pragma once

#include "catalog/Definition.h"

#include <QStringList>

#include <array>
#include <optional>
#include <vector>

struct DefinitionField {
    const char* rowColumn;  // of ObjectRows; null where the program says the value
    const char* property;   // of the column, as toolkit/ColumnProperties.h names it; null where a rule reads the text
    enum Kind {
        Plain,
        Flag,
        Optional
    } kind = Plain;  // flags are kept as "1" or "0"; an empty optional changes nothing
};

inline constexpr int definitionFieldCount = 98;
extern const std::array<DefinitionField, definitionFieldCount> definitionFields;

// The places that rules ask for by name.
namespace Raw {
enum Place {
    Title = 0,
    MaxLength = 1,
    IsMove = 3,
    TitleName = 4,
    FieldName = 8,
    LookupTable = 18,
    RowType = 20,
    Model = 21,
    Frame = 22,
    Nature = 23,
    Footer = 24,
    MoveOnly = 40,
    Visible = 41,
    TitleAngle = 44,
    SortIndex = 46,
    SortKind = 47,
    Charset = 53,
    FontStyle = 54,
    PlanFontStyle = 58,
    TitleFontStyle = 62,
    PrintFontStyle = 67,
    PrintTitleFontStyle = 72,
    DefaultRow = 74,
    Alignment = 75,
    OnButton = 77,
    OnEnter = 81,
    OnExit = 85,
    EditMask = 89,
    OnClick = 90
};
}

using RawColumn = std::array<QString, definitionFieldCount>;
using RawGroup = std::array<QString, 7>;  // name, title, width, font name, size, colour, style

struct RawDefinition {
    std::vector<RawColumn> masterFields, gridColumns;
    std::vector<RawGroup> groups;
    QStringList missing;  // columns that the definition table lacks
    bool fromCache = false;
};

// What a definition's rows of the given classes say today: titles in the session's language, visibility by its options.
RawDefinition rawDefinition(const Definition& source, const QString& masterClass = QStringLiteral("MainRow"),
                            const QString& gridClass = QStringLiteral("Row"));

// What of the session stands in the texts of a definition: its language, period, and the names of goods. A definition
// that was kept under another state has to be read again.
QString definitionState();
// Options decide, too, which fields are shown; these may change at any time.
void settleVisibility(RawColumn& raw);
