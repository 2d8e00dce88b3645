// Opens the next fiscal year in a copy of the open books, by a script of lines "name=value":
//   EmptyTable, CopyTable, CopyTableYear = table     showobject, adcanbar (once a store) = definition
//   CopyNewCodes = table of codes                    CarryLoans = (nothing)
//   CarryOpening = stock account; result account; accounts that start at 0, by commas; account of the closing voucher
// Run again for a year that exists, the script leaves out EmptyTable, CopyTable and CopyTableYear, so that nothing
// typed there is lost or doubled; only a script whose second line is "bazijad" is written for that case and runs whole.
#pragma once

#include "admin/years/CompanyDatabases.h"

struct YearOpening {
    NewBooks books;
    QString date, script;
    QString periodCodes = {};  // of opening lines that the script writes anew, joined by "-"
};

// Database of the open books' next year, or the name that a new one gets. `ofOthers`: databases that belong to other
// companies, as the user has said.
QString databaseOfNextYear(const QString& year, const QStringList& ofOthers = {});
// True: only the company's name tells that the database is the open books' next year. Two companies may have the same
// name.
bool isNextYearByNameOnly(const QString& database, const QString& year);
bool rebuildsYear(const QString& script);
bool openYear(const YearOpening& opening);  // false: the open books aren't ready, and the user was told
void copyCompany(const NewBooks& books);    // the copy names no books of a year before
