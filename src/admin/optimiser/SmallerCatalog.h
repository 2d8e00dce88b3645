// Makes the main catalog smaller: a copy without the definitions that nobody can reach takes its place. The former
// catalog is kept as a file, and can be brought back. All functions throw with the reason.
#pragma once

#include "sqlserver/Connection.h"

#include <functional>

inline const QString SmallerCatalog = QStringLiteral("VOK0");

struct CopyRequest {
    QStringList startForms;
    // Required: a company's database. The forms that made its documents stay, even if MenuProgram lacks this company.
    QString relatedDatabase;
    std::function<void(int percent)> progress = [](int) {};
};

struct CopySize {
    int kept, ofAll;  // definitions in the copy and in the main catalog
};

// Makes the smaller copy beside the main catalog, and lists the copy's definitions in the main catalog's table
// SelectObjects.
CopySize makeSmallerCatalog(sqlserver::Connection& main, const CopyRequest& request);
// The entries of companies that the copy lacks, since it lacks their start forms: "company year (start form)".
QStringList companiesLeftOut(sqlserver::Connection& main);

// Replaces the main catalog by the smaller copy, and returns the file that keeps the replaced one. Throws if the main
// catalog's rows that belong into the copy have changed since it was made.
QString putSmallerCatalogInPlace(sqlserver::Connection& main);
// Replaces the main catalog by one that was kept earlier, and returns the file that keeps the replaced one.
QString putCatalogBack(sqlserver::Connection& main, const QString& keptFile);
QString lastReplacedCatalog(sqlserver::Connection& main);  // file of the last replaced catalog; "": none
