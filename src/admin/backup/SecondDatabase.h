// A second company database beside the open one: scripts take rows from it or move rows into it.
#pragma once

#include <QString>

// "NewDataBase" is the catalog that the last test or restore of a backup made.
void OpenNewDatabaseConnection(const QString& catalog);
void ScanLeafCodes(const QString& table);  // leaves the table's rows open in QryNewTable, behind the last one

// The options between the company's two query objects; equal catalogs hold the same rows already.
void CopyDictionaryIntoReportQuery();
void CopyDictionaryFromReportQuery();
