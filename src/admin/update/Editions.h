// Edition numbers of the books' tables, views and options, and of the forms (data/edition.txt). A company's books hold
// the number of their last update, and the main catalog the number of the newest forms that a supervisor was told of.
#pragma once

#include "sqlserver/Connection.h"

enum class Edition { Books, Forms };

// Edition number in a company's books or in the main catalog; 0: the update of the books, or the message about newer
// forms, is still due.
int notedEdition(sqlserver::Connection& catalog, Edition edition);
void noteEdition(sqlserver::Connection& catalog, Edition edition, int number);
