// Opens the next fiscal year in a copy of the open books. A script says what happens to the copy, by lines
// "step=value":
//   EmptyTable, CopyTable, CopyTableYear = table
//   CopyNewCodes = table of codes
//   CarryOpening = stock account; result account; accounts closed into it, by commas; account of the closing voucher
//   showobject, adcanbar = window to open, once or for each store
// Further steps that begin with "Carry" stand in CarriedDocuments.h, CarriedLoans.h and CarriedTrades.h.
// The script also renews a year that exists. EmptyTable, CopyTable and CopyTableYear are left out then, lest typed work
// is lost. Only a script with "bazijad" in its second line is made for that case, and runs whole.
// Unless a script of a shop's own has "bazijad" or opens windows, it also runs by itself when the user opens a new year
// whose old one holds something else by now.
#pragma once

#include "admin/years/CompanyDatabases.h"

struct YearOpening {
    NewBooks books;
    QString date, script;
    QString periodCodes = {};  // joined by "-": the new year's lines with these codes are deleted first
    bool bySelf = false;       // nobody has asked for it: what was typed in the new year stays without a question
};

// Database in which the fiscal year `year` follows the open books, or a name for it that no other listed books have.
// `ofOthers`: databases that belong to other companies, as the user has said.
QString databaseOfNextYear(const QString& year, const QStringList& ofOthers = {});
// True: the database counts as the next year only because its company has the same name. It may be another company's.
bool isNextYearByNameOnly(const QString& database, const QString& year);
bool rebuildsYear(const QString& script);
bool runsByItself(const QString& script);
bool openYear(const YearOpening& opening);  // false: the open books have faults, and the user was told
void copyCompany(const NewBooks& books);    // makes a new company as a copy of the open books
