// Turns what a user typed into the code of an account, a detail account, an item: by abbreviation, code or name. One
// visible row is taken at once; for none or several the table's picker opens, and is told of the search so that it
// offers the same rows.
#pragma once

#include <QString>

class GridTable;
class TFormInfo;

// What was typed for the search that runs, or for the last one where its picker had nothing: that stays where it was
// typed, to be mended.
struct TypedCode {
    QString text;
    bool isUnknown = false;
};
TypedCode& typedCode();

struct FoundCode {
    QString code;  // "" when nothing was chosen
    QString info;  // the row's name, or what the flags ask for
    int id = 0;
};

// table: "Subject" or "Subject,condition". picker: name of its definition; with "-" behind it names are searched too.
// flags: "True", "CodeHesab" (info is the code) or "@" with a list of fields (info is "value#value,name") take only
// codes without children; any other text takes every code, and "NewCondition" with nothing typed a table's only row.
FoundCode SearchTableCode(const QString& picker, const QString& table, const QString& typed, const QString& flags);

// The same for items, in their five abbreviations. The map "target=source,…" then fills the current row and the header
// of the form from the item; after a search without result it empties the targets. Two pickers are joined by "-".
QString SearchMaterialCode(const QString& picker, const QString& table, const QString& typed, const QString& flags,
                           GridTable& grid, const QString& fieldMap, TFormInfo& form);
