// The texts of one stored field definition, before they become a column. The same list of fields reads the rows of
// ObjectRows and reads and writes the layout cache: a field's place in it is its place in a record of the cache.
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
