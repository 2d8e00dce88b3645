// Finds the code of an account, a detail account, a store or an item by a typed abbreviation, else by a code, else by a
// name. A single match is taken at once. Without a match, or with several, the table's picker opens and offers the rows
// of the same search. So it does when the text begins one name and is a word of another: "farms" may be Anna Farms. A
// name that was typed in full is meant, unless another one begins with it: "Karim Ahmadi" beside "Karim".
#pragma once

#include <QString>

class GridTable;
class TFormInfo;

// The text of the running search. It stays after a search that has brought nothing: the user has left the picker, or it
// was empty.
struct TypedCode {
    QString place = {}, before = {};  // title of the cell or field, and the code to which Esc leads back
    QString group = {};               // from which its button chooses
    QString text = {};
    bool isUnknown = false;  // the picker was empty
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

// Searches items, also by their five abbreviations. The map "target=source,…" then fills the current row and the header
// of the form from the item; after a search without result it empties the targets. Two pickers are joined by "-".
QString SearchMaterialCode(const QString& picker, const QString& table, const QString& typed, const QString& flags,
                           GridTable& grid, const QString& fieldMap, TFormInfo& form);
