// Opens the next fiscal year in a copy of the open books, by a script of lines "name=value":
//   EmptyTable, CopyTable, CopyTableYear = table     showobject, adcanbar (once a store) = definition
//   CopyNewCodes = table of codes                    CarryLoans = (nothing)
//   CarryOpening = stock account; result account; accounts that start at 0, by commas; account of the closing voucher
// Run again on a year that exists, it leaves the first three out, so that nothing typed there is lost or doubled;
// only a script whose second line is "bazijad" is written for that case and runs whole.
#pragma once

#include "admin/years/CompanyDatabases.h"

struct YearOpening {
    NewBooks books;
    QString date, script;
    QString periodCodes = {};  // joined by "-": voucher lines of the new year that the script writes anew
};

// The open books' next year, whatever its name, or the name that it gets. `ofOthers` are other companies', as the user
// has said.
QString databaseOfNextYear(const QString& year, const QStringList& ofOthers = {});
// Only the company's name tells that these books are the open ones' next year. Two clients may have one name.
bool isTiedByName(const QString& database, const QString& year);
bool rebuildsYear(const QString& script);
bool openYear(const YearOpening& opening);  // false: the open books aren't ready for it, and the user was told
void copyCompany(const NewBooks& books);    // the copy is nobody's next year, also when the open books are
