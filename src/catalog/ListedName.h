// The companies and their years, as the list in the main catalog and their own books have them.
#pragma once

#include <QString>

namespace sqlserver {
class Connection;
}

QString booksOf(const QString& company);  // the database behind what the list names
// The usual name of a company's other year. With "": what such names share.
QString yearDatabaseName(const QString& current, const QString& year);

// The database that books name as their last year's; "" for none.
QString lastYearOf(sqlserver::Connection& books);
void nameLastYear(sqlserver::Connection& books, const QString& database);

// The first start gave the shop's name to its books, too, and windows and the list of companies show it from there. So
// the company's years follow the option, unless the open books got a name of their own. Other companies keep theirs,
// even if it is the same: somebody may have restored their backup here by mistake.
void followShopName(const QString& before);
