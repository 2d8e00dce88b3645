// One call of an SQL function: reads arguments by the rules of values and returns one result. A body may throw Error;
// the statement then fails with its message.
#pragma once

#include "sqlserver/Error.h"
#include "sqlserver/Number.h"
#include "sqlserver/engine/Functions.h"

#include <memory>
#include <span>
#include <string_view>

struct sqlite3_context;
struct sqlite3_value;

namespace sqlserver {

class Call {
public:
    Call(sqlite3_context* context, int count, sqlite3_value** values)
        : m_context(context), m_count(count), m_values(values) {}

    int count() const { return m_count; }
    bool isNull(int index) const;
    bool isText(int index) const;
    bool isInteger(int index) const;
    std::string_view text(int index);                // UTF-8; a number as its shortest text
    double number(int index) const;                  // '' is 0; throws when a text is no number
    qint64 integer(int index) const;                 // cuts the decimals of numbers off
    std::optional<bool> truthWord(int index) const;  // "True" and "False"
    sqlite3_value* value(int index) const { return m_values[index]; }
    sqlite3_context* context() const { return m_context; }

    void returnNull();
    void returnText(std::string_view text);
    void returnText(const QString& text) { returnText(std::string_view(text.toUtf8())); }
    void returnInteger(qint64 number);
    void returnNumber(double number);
    void returnArgument(int index);  // as it is

private:
    sqlite3_context* m_context;
    int m_count;
    sqlite3_value** m_values;
    std::array<NumberBuffer, 3> m_numbers;
    int m_usedNumbers = 0;
};

enum class Nulls { GiveNull, Count };  // whether one null argument makes the result null

struct FunctionRow {
    FunctionInfo info;
    void (*body)(Call&);  // nullptr: SQLite has it
    Nulls nulls = Nulls::GiveNull;
};

std::span<const FunctionRow> textFunctions();
std::span<const FunctionRow> numberFunctions();
std::span<const FunctionRow> dateFunctions();
std::span<const FunctionRow> conversionFunctions();
std::span<const FunctionRow> systemFunctions();

}  // namespace sqlserver
