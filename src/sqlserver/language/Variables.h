// Variables of a batch. Most statements get their values as parameters; SELECT @a = @a + x must see what it assigned
// one row before, so there the statement itself reads and writes them through two functions.
#pragma once

#include "sqlserver/engine/Functions.h"

#include <QVariant>

struct sqlite3;
struct sqlite3_value;

namespace sqlserver {

struct Variable {
    DeclaredType type;
    QVariant value;
    const void* declaration = nullptr;  // met again in a loop, it leaves the value
};

using VariableTable = QHash<QString, Variable>;  // by name in small letters, with its @

QVariant convertedTo(const DeclaredType& type, const QVariant& value);  // what a variable of the type keeps
QVariant valueOf(sqlite3_value* value);

// "variable"(name) and "assign"(name, value) work on `table`, which must be set while a statement with them runs.
class VariableFunctions {
public:
    explicit VariableFunctions(sqlite3* database);
    VariableFunctions(const VariableFunctions&) = delete;
    VariableFunctions& operator=(const VariableFunctions&) = delete;

    VariableTable* table = nullptr;
};

}  // namespace sqlserver
