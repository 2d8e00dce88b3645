// The companies and their years, as the list in the main catalog has them.
#pragma once

#include <QString>

QString booksOf(const QString& company);  // the database behind what the list names
// Those of a company's years are named alike but for the year. With "": what they share.
QString yearDatabaseName(const QString& current, const QString& year);

// The first start gave the shop's name to its books, too, and windows and the list of companies show it from there. So
// they follow the option, unless the open books got a name of their own. Other companies keep theirs, even if it is the
// same: somebody may have restored their backup here by mistake.
void followShopName(const QString& before);
