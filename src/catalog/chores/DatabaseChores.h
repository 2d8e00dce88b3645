// Small jobs that scripts ask of the databases. Tables and conditions are SQL of the definitions.
#pragma once

#include <QString>

// Source "-1" is the main catalog, "0" the company's, anything else the second company database.
void RunDeleteFrom(const QString& source, const QString& table, const QString& where);
void ClearFieldValues(const QString& table, const QString& field, const QString& where);
void ReopenDatabases();  // with the options of the company read again
