// A statement in SQLite's dialect with the places of its literals and variables. It serves every text that differs only
// in literals, until a table changes.
#pragma once

#include "sqlserver/engine/Engine.h"
#include "sqlserver/language/Lexer.h"

#include <vector>

namespace sqlserver {

// One parameter: a literal or a variable, and what it must become to be compared or stored right.
struct Binding {
    enum As : quint8 {
        Plain,
        Number,   // for comparing: a text as its number, blank as 0; a text that is no number equals none
        Integer,  // for storing from here on: '' is 0, a text that is no number is an error
        Float,
        Bit,
        Text
    };

    int literal = -1;
    QString variable = {};  // with its @, when it is no literal
    bool negative = false;  // a sign stands before the literal
    As as = Plain;

    bool operator==(const Binding&) const = default;
};

// A binding's value as SQLite gets it. A text lies in the buffer given to valueOf().
struct BoundValue {
    enum Kind : quint8 { Null, Integer, Float, Text, Blob } kind = Null;
    qint64 integer = 0;
    double number = 0;
    std::string_view text = {};
};

using ValueBuffer = QVarLengthArray<char, 512>;

// Throws Error when a text can't be stored in a column of numbers.
BoundValue valueOf(const Binding& binding, const Literal& literal, ValueBuffer& buffer);
BoundValue valueOf(const Binding& binding, const QVariant& variable, ValueBuffer& buffer);
void bindValue(sqlite3_stmt* statement, int index, const BoundValue& value);

struct Translation {
    qint64 generation = -1;  // of the schema it was made for
    QString catalog;
    QString sql;  // empty: nothing to do
    std::vector<Binding> bindings;
    ResultShape shape;
    bool returnsRows = false;
    QStringList variables;     // SELECT @a = …: the variable of each column
    bool accumulates = false;  // SELECT @a = @a + …: the statement assigns them itself, row by row
    QStringList catalogs;      // catalogs that must be attached while the statement runs
    QString writtenCatalog, writtenTable;
    bool firesTriggers = false;
    bool inserts = false;
    bool insertsIdentity = false;  // SCOPE_IDENTITY() changes
    bool identityInsert = false;   // made while IDENTITY_INSERT was on
};

}  // namespace sqlserver
