// Every company, and every fiscal year that has books of its own, is a database and some rows of MenuProgram. Both come
// and go together: the rows are written last and deleted last, and a copy whose filling fails is dropped again.
#pragma once

#include <QString>

#include <functional>

namespace sqlserver {
class Connection;
}

struct NewBooks {
    QString database, company, year;
    QString companyCode = {};  // code of a new company; "" for a new year
};

bool isDatabaseName(const QString& name);                              // only Latin letters, digits and underscores
QString freeCompanyCode(const QString& current, const QString& year);  // throws if all codes are taken

// Copies the open books, lets `fill` change the copy, and offers it: a new year to all who may open this one, a new
// company to the current user's group.
void createBooks(const NewBooks& books, const std::function<void()>& fill);
// Books that a program has begun to create. Only the user knows whether that program has ended, or another station
// still works on them.
bool areUnfinished(const QString& database);
void dropUnfinished(const QString& database);
void deleteBooks(const QString& database);    // throws for the open books and the main catalog
bool areEmpty(sqlserver::Connection& books);  // the books have no voucher and no document
// Drops empty books together with their main catalog, which `replace` exchanges for another. The new catalog's file
// keeps a note of the books until they are gone.
void dropWithCatalog(const QString& database, const QString& nextCatalog, const std::function<void()>& replace);
// Called at a start: deletes books that an ended program had begun to create or to delete.
void finishBooks();

// Asks for the password of any supervisor. False: it was wrong, and the user was told.
bool supervisorAgrees();
