// Brings books that an older program made, or a backup brought back, up to date: they may lack tables, columns, views
// and indexes that this program needs. The build makes the SQL script for it from data/schema/company.
#pragma once

#include <QStringList>

#include <memory>

namespace sqlserver {
class Connection;
}

QString starterFolder();  // folder of the starter databases; empty: there is none

// Updates books, unless this program or a newer one has done so. After a failure the user reads why, and the next
// opening tries again.
void updateBooks(const QString& catalog);

// Last year's books, brought up to date: perhaps nobody has opened them since the program was renewed. Null: there are
// none.
std::unique_ptr<sqlserver::Connection> lastYearsUpdatedBooks();

// Updates books from outside, whatever edition they claim: the program's views, triggers and procedures are made anew,
// and tables get missing columns. Returns the names of the program's tables, views, triggers and procedures; an empty
// list if there is no script.
QStringList renewBooks(sqlserver::Connection& books);

// Tells a supervisor once that the program has newer forms. None is installed, since a shop may have changed the stored
// forms.
void tellOfNewerForms();
QString howToTakeNewerForms();
