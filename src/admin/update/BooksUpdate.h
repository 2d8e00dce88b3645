// Books that an older program made, or a backup brought back, lack tables, columns, views and indexes that this one
// works with. The script beside the starter databases adds them, once; no row, and nothing that a customer added, is
// touched.
#pragma once

#include <QStringList>

namespace sqlserver {
class Connection;
}

QString starterFolder();  // beside the program; empty: there is none

// Does nothing to books that this program or a newer one has brought up to date. A failure leaves them as they were,
// and the user reads why.
void updateBooks(const QString& catalog);

// The same for books from outside, whatever edition they claim: every table, view, trigger and procedure that the
// program knows gets the program's text. Answers the names of all these; none without the script.
QStringList renewBooks(sqlserver::Connection& books);

// A supervisor reads once that there are newer forms. They may have been changed here, so nothing replaces them
// unasked; only longer texts fit into their fields at once.
void tellOfNewerForms();
void tellAgainOfNewerForms();   // at the next start: they were declined
QString howToTakeNewerForms();  // a sentence or two for the user
