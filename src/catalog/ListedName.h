// The companies and their years, as the list in the main catalog and their own books have them.
#pragma once

#include <QString>

namespace sqlserver {
class Connection;
}

QString booksOf(const QString& company);  // the database behind what the list names

// Conditions on MenuProgram: the entries that lead to these books, and those of all years of their company. Its name
// tells them; entries without a name belong to the companies of their user. Two companies may have one name.
QString entriesOf(const QString& books);
QString entriesOfCompany(const QString& books);
bool areOfOneCompany(const QString& a, const QString& b);
bool isYearOfOtherBooks(const QString& year, const QString& books);  // the company has that year, but not in these

// The usual name of a company's other year. With "": what such names share.
QString yearDatabaseName(const QString& current, const QString& year);

// The database that books name as their last year's; "" for none.
QString lastYearOf(sqlserver::Connection& books);
void nameLastYear(sqlserver::Connection& books, const QString& database);
bool wasOpenedFrom(const QString& books, const QString& others);  // as their next year

// The first start gave the shop's name to its books, too, and windows and the list of companies show it from there. So
// the company's years follow the option, unless the open books got a name of their own. Other companies keep theirs,
// even if it is the same: somebody may have restored their backup here by mistake.
void followShopName(const QString& before);
