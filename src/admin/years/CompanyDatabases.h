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
    QString companyCode = {};  // only a new company has one
};

bool isDatabaseName(const QString& name);                              // letters, digits and underscores
QString freeCompanyCode(const QString& current, const QString& year);  // throws when all are taken

// Copies the open books, lets `fill` change the copy, and offers it: a new year to all who may open this one, a new
// company to the current user's group.
void createBooks(const NewBooks& books, const std::function<void()>& fill);
// Books that a program began to make. Only the user knows whether that program has ended, or another station still
// works on them.
bool areUnfinished(const QString& database);
void dropUnfinished(const QString& database);
void deleteBooks(const QString& database);    // never the open ones or the main catalog
bool areEmpty(sqlserver::Connection& books);  // as the first start leaves them
// Drops empty books together with their main catalog, which `replace` exchanges for another. The new catalog's file
// keeps a note of the books until they are gone.
void dropWithCatalog(const QString& database, const QString& nextCatalog, const std::function<void()>& replace);
// At a start: what programs that were ended had begun to make is taken away, what they had begun to delete is deleted.
void finishBooks();

// Asks for the password of any supervisor. False: it was wrong, and the user was told.
bool supervisorAgrees();
