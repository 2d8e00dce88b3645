// The script that brings a company database of an older version up to the tables, views, triggers and procedures of
// this one. It adds what is missing and keeps every row; running it again changes nothing. What stands before the line
// "-- Indexes" has to happen as a whole.
#pragma once

#include "sqlserver/Connection.h"

QString updateScript(const QString& schemaFolder, sqlserver::Connection& starter);
