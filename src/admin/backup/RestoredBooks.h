// Finds out which company's books a backup holds, and fits restored books into this installation. The names of file and
// database tell nothing, since each new computer gives its first database the same name.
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
