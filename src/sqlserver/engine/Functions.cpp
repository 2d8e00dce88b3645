/*
 * Makes the collation and the functions known to a SQLite connection, and finds a function's
 * description by its name. Both work from the same rows, which forEachRow collects from the
 * families. SQLite gets the address of a row along with each function and hands it back to run(),
 * which calls the row's body. The rows must therefore stay in place as long as a connection is
 * open.
 */
#include "sqlserver/engine/Functions.h"

#include "sqlserver/Collation.h"
#include "sqlserver/functions/Call.h"

#include <sqlite3.h>

#include <QHash>

namespace sqlserver {

void registerAggregates(sqlite3* database);

namespace {

// Not marked deterministic: each call gives something else, or reads tables.
constexpr std::string_view changing[] = {"rand", "getdate", "getutcdate", "newid"};

template <class Use>
void forEachRow(Use use) {
    for (auto family : {textFunctions, numberFunctions, dateFunctions, conversionFunctions, systemFunctions})
        for (const FunctionRow& row : family()) use(row);
}

void run(sqlite3_context* context, int count, sqlite3_value** values) {
    const auto& row = *static_cast<const FunctionRow*>(sqlite3_user_data(context));
    Call call(context, count, values);
    if (row.nulls == Nulls::GiveNull) {
        // Returning without setting a result makes SQLite give NULL.
        for (int i = 0; i < count; ++i)
            if (call.isNull(i)) return;
    }
    try {
        row.body(call);
    } catch (const Error& error) {
        // Exceptions must not travel through SQLite's C code, so they become the statement's error
        // here.
        sqlite3_result_error(context, error.message().toUtf8().constData(), -1);
    } catch (const std::bad_alloc&) {
        sqlite3_result_error_nomem(context);
    }
}

// SQLite passes lengths in bytes, and the texts need not end in a zero.
int compare(void*, int leftSize, const void* left, int rightSize, const void* right) {
    return compareTexts({static_cast<const char*>(left), size_t(leftSize)},
                        {static_cast<const char*>(right), size_t(rightSize)});
}

}  // namespace

const FunctionInfo* findFunction(QStringView name) {
    static const QHash<QString, const FunctionInfo*> functions = [] {
        QHash<QString, const FunctionInfo*> all;
        // Insert replaces an entry of the same name, so the later row wins.
        forEachRow([&](const FunctionRow& row) { all.insert(QString::fromLatin1(row.info.name), &row.info); });
        return all;
    }();
    return functions.value(name.toString().toLower());
}

void registerFunctions(sqlite3* database, bool strict) {
    sqlite3_create_collation(database, textCollation, SQLITE_UTF8, nullptr, compare);
    forEachRow([&](const FunctionRow& row) {
        // A row without a body is known to findFunction but not registered here. A strict row is
        // registered only for a strict server, where it replaces an earlier function of the same
        // name and argument count.
        if (!row.body || (row.info.strict && !strict)) return;
        const FunctionInfo& info = row.info;
        const bool constant = std::find(std::begin(changing), std::end(changing), info.name) == std::end(changing);
        const int extra = info.needsCatalog ? 1 : 0;
        // Exactly one argument plus the catalog's schema is registered as 2. With one to three
        // arguments it is -1, and SQLite then accepts any number.
        const int count = info.minArguments == info.maxArguments ? info.minArguments + extra : -1;
        sqlite3_create_function(database, info.name, count, SQLITE_UTF8 | (constant ? SQLITE_DETERMINISTIC : 0),
                                const_cast<FunctionRow*>(&row), run, nullptr, nullptr);
    });
    registerAggregates(database);
}

}  // namespace sqlserver
