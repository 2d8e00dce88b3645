// Update of books that an older program made or a backup brought back, and that lack tables, columns, views and
// indexes. The script beside the starter databases adds these once, and touches no row and nothing that a customer has
// added.
#pragma once

#include <QStringList>

namespace sqlserver {
class Connection;
}

QString starterFolder();  // folder of the starter databases; empty: there is none

// Updates books, unless this program or a newer one has done so. A failure leaves the books as they were, and the user
// reads why.
void updateBooks(const QString& catalog);

// Updates books from outside, whatever edition they claim: every table, view, trigger and procedure that the program
// knows gets the program's text. Returns the names of all these; an empty list if there is no script.
QStringList renewBooks(sqlserver::Connection& books);

// Tells a supervisor once that there are newer forms. The stored forms may have been changed here, so they aren't
// replaced unasked; only the longer limits of fields are taken at once.
void tellOfNewerForms();
void tellAgainOfNewerForms();  // tells again at the next start, since the forms were declined
QString howToTakeNewerForms();
