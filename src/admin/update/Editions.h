// Edition numbers of the books' tables, views and options, and of the forms (data/edition.txt). A company's books hold
// the number of their last update, and the main catalog the number of the newest forms that a supervisor was told of.
#pragma once

#include "sqlserver/Connection.h"

enum class Edition { Books, Forms };

int notedEdition(sqlserver::Connection& catalog, Edition edition);  // 0: none noted yet, or only by an earlier program
void noteEdition(sqlserver::Connection& catalog, Edition edition, int number);
