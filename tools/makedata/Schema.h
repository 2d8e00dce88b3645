// Runs the scripts of a folder in the order of their names. "go" ends a batch. A comment "-- @copy NEW = TABLE" makes a
// second table with the columns of one above it; ", plain key" leaves out its numbering, ", A > B" renames the columns
// that begin with A.
#pragma once

#include "SourceText.h"
#include "sqlserver/Connection.h"

struct Batch {
    Place place;
    QString text;
};

std::vector<Batch> batchesOf(const QString& file);
QStringList scriptsOf(const QString& folder);

void runScript(sqlserver::Connection& connection, const QString& file);
void runScripts(sqlserver::Connection& connection, const QString& folder);
