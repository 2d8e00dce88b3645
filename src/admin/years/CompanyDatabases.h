// Creates and deletes the databases of companies and fiscal years, with their entries in MenuProgram, the list of
// companies. New books are listed only when they are complete.
#pragma once

#include <QString>

#include <functional>

namespace sqlserver {
class Connection;
}

struct NewBooks {
    QString database, company, year;
    QString companyCode = {};  // code of the company, if it is a new one; "": a new year of the open company
};

bool isDatabaseName(const QString& name);                              // 1 to 100 Latin letters, digits and underscores
QString freeCompanyCode(const QString& current, const QString& year);  // code of a new company; throws if none is free

// Copies the open books, lets `fill` change the copy, and adds it to the list of companies: a new year for all who may
// open the present one, a new company for the current user's group.
void createBooks(const NewBooks& books, const std::function<void()>& fill);
// True: these books aren't complete. The program that makes them may have ended, or be at work at another station.
bool areUnfinished(const QString& database);
void dropUnfinished(const QString& database);
void deleteBooks(const QString& database);    // throws for the open books and the main catalog
bool areEmpty(sqlserver::Connection& books);  // the books have no voucher and no document
// Deletes a new installation's books, which must be empty, once `replace` has put the backup `nextCatalog` in place of
// the main catalog. `nextCatalog` gets a mark first, by which the next start finishes a deletion that was broken off.
void dropWithCatalog(const QString& database, const QString& nextCatalog, const std::function<void()>& replace);
// Called at the start of the program: deletes local books whose creation or deletion was broken off.
void finishBooks();

// Asks for the password of any supervisor. False: it was wrong or missing, and the user was told.
bool supervisorAgrees();
