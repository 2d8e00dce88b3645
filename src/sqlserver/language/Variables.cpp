/*
 * Lets SQL text read and set variables through two functions, `variable` and `assign`. Both look
 * up the name in the table that the VariableFunctions object points to at that moment; without a
 * table, or for an unknown name, they set no result, which SQLite takes as NULL. Values come in
 * through valueOf() and go out through giveBack(), and `assign` converts them to the declared type
 * in between.
 */
#include "sqlserver/language/Variables.h"

#include "sqlserver/Number.h"
#include "sqlserver/functions/DateTime.h"
#include "sqlserver/language/Translation.h"

#include <sqlite3.h>

namespace sqlserver {
namespace {

Variable* variableNamed(sqlite3_context* context, sqlite3_value* name) {
    VariableTable* const table = static_cast<VariableFunctions*>(sqlite3_user_data(context))->table;
    if (!table) return nullptr;
    const auto found = table->find(valueOf(name).toString());
    return found == table->end() ? nullptr : &*found;
}

void giveBack(sqlite3_context* context, const QVariant& value) {
    ValueBuffer buffer;
    const BoundValue result = valueOf(Binding(), value, buffer);
    switch (result.kind) {
        case BoundValue::Null:
            return sqlite3_result_null(context);
        case BoundValue::Integer:
            return sqlite3_result_int64(context, result.integer);
        case BoundValue::Float:
            return sqlite3_result_double(context, result.number);
        case BoundValue::Text:
        case BoundValue::Blob:
            // The text may lie in the local buffer, so SQLite is told to make its own copy.
            sqlite3_result_text64(context, result.text.data(), result.text.size(), SQLITE_TRANSIENT, SQLITE_UTF8);
    }
}

void readVariable(sqlite3_context* context, int, sqlite3_value** values) {
    if (const Variable* variable = variableNamed(context, values[0])) giveBack(context, variable->value);
}

void assignVariable(sqlite3_context* context, int, sqlite3_value** values) {
    Variable* const variable = variableNamed(context, values[0]);
    if (!variable) return;
    try {
        // A failed conversion throws before the assignment, so the variable keeps its old value.
        // The error is caught here because it mustn't pass through SQLite's C code.
        variable->value = convertedTo(variable->type, valueOf(values[1]));
        giveBack(context, variable->value);
    } catch (const Error& error) {
        sqlite3_result_error(context, error.message().toUtf8().constData(), -1);
    }
}

}  // namespace

QVariant valueOf(sqlite3_value* value) {
    switch (sqlite3_value_type(value)) {
        case SQLITE_NULL:
            return {};
        case SQLITE_INTEGER:
            return qlonglong(sqlite3_value_int64(value));
        case SQLITE_FLOAT:
            return sqlite3_value_double(value);
        default:
            return QString::fromUtf8(reinterpret_cast<const char*>(sqlite3_value_text(value)),
                                     sqlite3_value_bytes(value));
    }
}

QVariant convertedTo(const DeclaredType& type, const QVariant& value) {
    // NULL stays NULL, whatever the type.
    if (!value.isValid() || type.type == Type::Binary) return value;
    if (type.type == Type::DateTime) return storedDateTime(keptBy(type.base, timeOf(value)));
    static constexpr Binding::As kinds[] = {Binding::Text, Binding::Integer, Binding::Float, Binding::Bit};
    Binding binding;
    // Indexed by the number of the Type, so the order of `kinds` has to follow the enum. Binary
    // and DateTime have returned by now and need no entry.
    binding.as = kinds[int(type.type)];
    ValueBuffer buffer;
    const BoundValue converted = valueOf(binding, value, buffer);
    if (converted.kind == BoundValue::Integer) return converted.integer;
    if (converted.kind == BoundValue::Float)
        return type.hasScale() ? roundDecimal(converted.number, type.scale) : converted.number;
    QString text = QString::fromUtf8(converted.text.data(), qsizetype(converted.text.size()));
    // Cut first, then filled up: with length 5, `abcdefg` becomes `abcde`, and `ab` in a padded
    // type gets three blanks.
    if (type.length >= 0) text.truncate(type.length);
    return type.isPadded() ? text.leftJustified(type.length) : text;
}

VariableFunctions::VariableFunctions(sqlite3* database) {
    // Not marked as deterministic, so SQLite doesn't take two calls with the same name for one
    // value. `this` is handed over as a bare pointer and must outlive the use of the functions.
    sqlite3_create_function(database, "variable", 1, SQLITE_UTF8, this, readVariable, nullptr, nullptr);
    sqlite3_create_function(database, "assign", 2, SQLITE_UTF8, this, assignVariable, nullptr, nullptr);
}

}  // namespace sqlserver
