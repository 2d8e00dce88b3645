// The script that brings a company database of an older version up to the tables, views, triggers and procedures of
// this one. It adds what is missing and keeps every row; running it again changes nothing. Its first line names the
// edition, the moment of the build, which the books keep: a program takes them on from older ones, never back to its
// own. What stands before the line "-- Indexes" has to happen as a whole.
#pragma once

#include "sqlserver/Connection.h"

QString updateScript(const QString& schemaFolder, sqlserver::Connection& starter, const QString& edition);
QString noteEdition(const QString& edition);
