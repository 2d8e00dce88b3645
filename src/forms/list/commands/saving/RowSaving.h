// What the commands share that write a list's rows into tables.
#pragma once

#include "actions/Call.h"

QString fourthItem(const Call& call);  // of a packed first parameter; "" when it wasn't packed
QString storedText(GridTable& grid, const QString& name, int row);  // by display name or field; numbers ungrouped

// By the first parameter: 0 is the definition's source, any other number the second database.
sqlserver::Connection& databaseBySwitch(const Call& call);
void insertIntoBaseTable(Call& call);
