// The companies and their years, as the list in the main catalog and their own books have them.
#pragma once

#include <QString>

namespace sqlserver {
class Connection;
}

QString booksOf(const QString& company);  // the database behind what the list names

// Conditions on MenuProgram: entries that lead to these books, and entries of all years of their company. A company's
// name tells its entries; entries without a name belong to the companies of their user. Two companies may share a name.
QString entriesOf(const QString& books);
QString entriesOfCompany(const QString& books);
bool areOfOneCompany(const QString& a, const QString& b);
bool isYearOfOtherBooks(const QString& year, const QString& books);  // the company has that year, but not in these

// The usual database name of another year of the company. With an empty year: the part that all years' names share.
QString yearDatabaseName(const QString& current, const QString& year);

// The database that books name as their last year's; "" for none.
QString lastYearOf(sqlserver::Connection& books);
void nameLastYear(sqlserver::Connection& books, const QString& database);
bool wasOpenedFrom(const QString& books, const QString& others);  // true: `books` are the next year of `others`

// Renames the company's years in the list of companies when the option with the shop's name changes, unless the open
// books have got a name of their own. Other companies of the same name keep it: somebody may have restored their backup
// here by mistake.
void followShopName(const QString& before);

// DicName of rows in the main catalog's Dictionary: a company with deleted books, whose files are still in their
// folder.
inline constexpr char companyWithDeletedBooks[] = "FilesOfDeletedBooks";

// The option for rights per user as the newest year of the books' company has it. It counts in all its years: those
// before have the same wages and purchase prices.
QString rightsOfNewestYear(const QString& books);
void leaveRightsBehind(const QString& books);  // to the year before, when a company's newest one is deleted
// Books that everybody may change get these rights; others keep their own.
void setRights(sqlserver::Connection& books, const QString& rights);
