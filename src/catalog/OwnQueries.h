// Queries that belong to their caller: no other statement closes their rows. They cost no more than a text, and share
// temporary tables and the open transaction.
#pragma once

#include "toolkit/query/ZyQuery.h"

class TFormInfo;

TZyQuery companyQuery();                            // throws while no company is open
TZyQuery companyRecords(const QString& statement);  // has run it
TZyQuery mainQuery();                               // on the main catalog
TZyQuery booksQuery(bool ofSecondDatabase);         // of the company, or the second one; throws when that isn't open
TZyQuery sourceQuery(const TFormInfo& form);        // on the database of the definition's table

// Last year's books as they are. They may lack views of this version: whoever reads one takes lastYearsUpdatedBooks()
// (admin/update/BooksUpdate.h). Null: there are none.
std::unique_ptr<sqlserver::Connection> lastYearsBooks();
