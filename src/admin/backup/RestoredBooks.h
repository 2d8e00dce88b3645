// Tells which company's books a backup holds, and fits restored books into this installation. The database's name
// doesn't tell the company, since each new computer gives its first database the same name.
#pragma once

#include "sqlserver/Connection.h"

#include <optional>

struct BooksOwner {
    QString shop, year = {}, lastVoucher = {};  // shop's name, fiscal year, last voucher's date; "": unknown or none
    bool isRead = false;                        // true: read from the books; false: from the list of companies

    QString text() const;  // shop, year and last voucher, as questions show them
};
BooksOwner ownerOf(sqlserver::Connection& books);
BooksOwner listedOwner(const QString& database);

// Updates restored books, and gives their entry in the list of companies their fiscal year. `lastYear`: database of the
// year before as the replaced books named it, since the name in a backup may be another company's here; nothing:
// unknown.
void takeRestoredBooks(const QString& database, const std::optional<QString>& lastYear = {});
