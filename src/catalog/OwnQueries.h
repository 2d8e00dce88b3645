// Query objects that belong to their caller: unlike those of the data modules, no other statement closes their rows.
#pragma once

#include "toolkit/query/ZyQuery.h"

class TFormInfo;

TZyQuery companyQuery();
TZyQuery companyRecords(const QString& statement);  // has run it
TZyQuery sourceQuery(const TFormInfo& form);        // on the database of the definition's table

std::unique_ptr<sqlserver::Connection> lastYearsBooks();  // null: there are none
