// Tables, views and options have a number, and so have the forms: data/edition.txt. A company's books keep the one that
// they are up to, and the main catalog that of the forms that somebody was told of.
#pragma once

#include "sqlserver/Connection.h"

enum class Edition { Books, Forms };

int notedEdition(sqlserver::Connection& catalog, Edition edition);  // 0: none, or that of a program without numbers
void noteEdition(sqlserver::Connection& catalog, Edition edition, int number);
