// The texts of one stored field definition, before they become a column.
#pragma once

#include "catalog/Definition.h"
#include "formbuilder/layout/DefinitionFields.h"

#include <QStringList>

#include <array>
#include <optional>
#include <vector>

using RawColumn = std::array<QString, definitionFieldCount>;
using RawGroup = std::array<QString, 7>;  // name, title, width, font name, size, colour, style

struct RawDefinition {
    std::vector<RawColumn> masterFields, gridColumns;
    std::vector<RawGroup> groups;
    QStringList missing;  // columns that the definition table lacks
};

// What a definition's rows of the given classes say today: titles in the session's language, visibility by its options.
RawDefinition rawDefinition(const Definition& source, const QString& masterClass = QStringLiteral("MainRow"),
                            const QString& gridClass = QStringLiteral("Row"));

// Whether the option that a field names, as "[UseBatches]", has the field on show.
bool isSwitchedOn(const QString& option);
