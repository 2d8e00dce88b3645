// Windows that decide about other people's rights and screens: users, options, designers, shared scripts. These windows
// serve all companies, so no single company's option opens them.
#pragma once

#include <QSet>
#include <QStringList>

const QStringList& administrationWindows();  // by the names of their definitions
bool isAdministration(const QString& definition);

// Closes these windows whatever the user's rights say, while nobody has proved to be him.
void closeAdministration(bool closed);

// The small names of all definitions that the user may not view, by one statement: a menu has more than a hundred
// entries.
QSet<QString> closedDefinitions();
