// Whose books a backup holds, and what the program does with them once they are in their place. Neither the name of the
// file nor that of the database tells: a new computer names its first database like every other.
#pragma once

#include "sqlserver/Connection.h"

#include <optional>

struct BooksOwner {
    QString shop, year = {}, lastVoucher = {};  // "" for none
    bool isRead = false;                        // else the books are lost: only the list of companies tells of them

    QString text() const;  // as a question says it
};
BooksOwner ownerOf(sqlserver::Connection& books);
BooksOwner listedOwner(const QString& database);

// Brings them up to this program, and the list of companies to their fiscal year. `lastYear` is what the replaced books
// named as theirs: a name that comes with a backup may be another company's here. Lost books can't be asked.
void takeRestoredBooks(const QString& database, const std::optional<QString>& lastYear = {});
