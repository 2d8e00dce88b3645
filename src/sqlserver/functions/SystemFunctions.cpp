// Functions that tell about the server and its tables.
#include "sqlserver/functions/Call.h"

#include <QUuid>

namespace sqlserver {
namespace {

void newid(Call& call) {
    call.returnText(QUuid::createUuid().toString(QUuid::WithoutBraces).toUpper());
}

constexpr FunctionRow rows[] = {
    {{"newid", 0, 0, Returns::Text}, newid, Nulls::Count},
};

}  // namespace

std::span<const FunctionRow> systemFunctions() {
    return rows;
}

void registerSystemTables(sqlite3*) {}

}  // namespace sqlserver
