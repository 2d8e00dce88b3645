// Every stored property of a column as one row: name, kind, text form. Definition loader, layout cache, designer and
// Assign read this list, so a new property is a new row here.
#pragma once

#include "toolkit/table/ZyColumn.h"

enum class PropertyKind { Text, Integer, Flag, Color, Choice, Lines };

struct ColumnProperty {
    QString name;  // "FooterKind", "TitleFont.Size", "OnEnter.Param1"
    PropertyKind kind;
    bool assigned;  // copied by TZyColumn::Assign
    QString (*text)(const TZyColumn&);
    // Flags read "True", "1", "-" and "*" as true; choices the member's name or number, anything else is the first.
    void (*setText)(TZyColumn&, const QString&);
    void (*copy)(TZyColumn& to, const TZyColumn& from);
    QStringList (*choices)();  // member names of a Choice, else null
};

const std::vector<ColumnProperty>& columnProperties();
const ColumnProperty* columnProperty(QStringView name);  // in any letter case; null: unknown property
QString defaultText(const ColumnProperty& property);     // the value in a new column

// Member names of the enumerations, in their order.
QStringList editorTypeNames();
QStringList editorModelNames();
QStringList mahiatNames();
QStringList summaryKindNames();
QStringList fieldKindNames();
