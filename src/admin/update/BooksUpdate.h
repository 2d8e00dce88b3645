// Update of books that an older program made or a backup brought back, and that lack tables, columns, views and
// indexes. The script beside the starter databases adds these once, and touches no row and nothing that a customer has
// added.
#pragma once

#include <QStringList>

#include <memory>

namespace sqlserver {
class Connection;
}

QString starterFolder();  // folder of the starter databases; empty: there is none

// Updates books, unless this program or a newer one has done so. A failure leaves the books as they were, and the user
// reads why.
void updateBooks(const QString& catalog);

// Last year's books, updated: nobody may have opened them with this version yet, and then they lack views that it
// reads. Null: there are none.
std::unique_ptr<sqlserver::Connection> lastYearsUpdatedBooks();

// Updates books from outside, whatever edition they claim: views, triggers and procedures are made anew, and tables get
// missing columns. Returns the names of all these; an empty list if there is no script.
QStringList renewBooks(sqlserver::Connection& books);

// Tells a supervisor once that there are newer forms. The stored forms may have been changed here, so they aren't
// replaced unasked; only the longer limits of fields are taken at once.
void tellOfNewerForms();
void tellAgainOfNewerForms();  // tells again at the next start, since the forms were declined
QString howToTakeNewerForms();
