// The script that brings a company database of an older version up to the tables, views, triggers and procedures of
// this one. It adds what is missing and keeps every row; running it again changes nothing. What stands before the line
// "-- Indexes" has to happen as a whole.
#pragma once

#include "sqlserver/Connection.h"

// Databases keep which build they are up to: a program takes them on from older ones, never back to its own.
struct Edition {
    QString moment;   // of the build
    QString content;  // the same for builds that bring the same
};

QString updateScript(const QString& schemaFolder, sqlserver::Connection& starter);
QString noteEdition(const QString& name, const Edition& edition);
