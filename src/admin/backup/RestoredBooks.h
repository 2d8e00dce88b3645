// Finds out which company's books a backup holds, and fits restored books into this installation. The names of file and
// database tell nothing, since each new computer gives its first database the same name.
#pragma once

#include "sqlserver/Connection.h"

#include <optional>

struct BooksOwner {
    QString shop, year = {}, lastVoucher = {};  // each is "" if the books have none
    bool isRead = false;                        // false: the books are lost, and the list of companies tells of them

    QString text() const;  // shop, year and last voucher, as questions show them
};
BooksOwner ownerOf(sqlserver::Connection& books);
BooksOwner listedOwner(const QString& database);

// Adapts restored books to this program, and the list of companies to the books' fiscal year. `lastYear`: database of
// the year before, as the replaced books have named it, since the name in a backup may belong to another company here.
// Nothing: the replaced books can't be read.
void takeRestoredBooks(const QString& database, const std::optional<QString>& lastYear = {});
