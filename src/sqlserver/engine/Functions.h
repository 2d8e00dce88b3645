// What the engine adds to SQLite's dialect: the collation and the functions that Engine.h names. A new function is one
// row in one of the families in functions/.
#pragma once

#include "sqlserver/ResultSet.h"

#include <optional>

struct sqlite3;

namespace sqlserver {

// The collation of every text column. An expression without a column compares byte by byte unless it ends in
// "COLLATE server".
inline constexpr char textCollation[] = "server";

enum class Returns { Text, Integer, Float, Bit, DateTime, LikeFirstArgument };

struct FunctionInfo {
    const char* name;  // lower case, the same in both languages; a part of a date arrives as a text: 'day'
    int minArguments;
    int maxArguments;  // -1: any number
    Returns returns;
    bool aggregate = false;
    bool needsCatalog = false;  // SQLite's form has the schema of the current catalog as an additional first argument
    bool strict = false;        // takes the place of the one before it in a strict server
};

const FunctionInfo* findFunction(QStringView name);  // nullptr: the server doesn't know the function

struct DeclaredType {
    QString base;  // lower case, without length: "nvarchar"
    Type type = Type::Text;
    int length = -1;  // of texts: -1 unlimited or not given; of decimals the precision
    int scale = 0;

    bool isMoney() const { return base.endsWith(u"money"); }
    bool hasScale() const { return base == u"decimal" || base == u"numeric" || isMoney(); }
    bool isPadded() const { return base == u"char" || base == u"nchar"; }
};

// Reads "nvarchar(50)", "[int]", "decimal (18, 2)"; nothing for an unknown type.
std::optional<DeclaredType> parseType(QStringView declared);

// CAST and CONVERT: `expression` is SQLite's dialect, so is the result, which has the type's affinity and collation.
QString castExpression(const QString& expression, const DeclaredType& type, const QString& style = {});

// What is written into a column of the type: '' becomes 0, "True" 1, a number its text.
QString assignExpression(const QString& expression, const DeclaredType& type);

void registerFunctions(sqlite3* database, bool strict = false);  // collation, functions, aggregates

}  // namespace sqlserver
