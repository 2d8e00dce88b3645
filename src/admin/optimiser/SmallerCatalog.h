// A smaller copy of the main catalog, without the definitions that nobody can reach. It replaces the main catalog in
// one step, also for other programs that have the catalog open, and the former catalog is kept as a file. All functions
// throw with the reason.
#pragma once

#include "sqlserver/Connection.h"

#include <functional>

inline const QString SmallerCatalog = QStringLiteral("VOK0");

struct CopyRequest {
    QStringList startForms;
    QString relatedDatabase;  // forms that made this database's documents stay
    std::function<void(int percent)> progress = [](int) {};
};

struct CopySize {
    int kept, ofAll;  // numbers of definitions
};

// Makes the copy. The table SelectObjects then lists the definitions that stay, and where their names were found.
CopySize makeSmallerCatalog(sqlserver::Connection& main, const CopyRequest& request);
// The entries of companies that the copy lacks, since it lacks their start forms: "company year (start form)".
QStringList companiesLeftOut(sqlserver::Connection& main);

// Replace the main catalog by the copy or by a kept catalog, and return the file that keeps the replaced one. A copy
// that lacks more than unneeded definitions is refused, also if it is older than the last change.
QString putSmallerCatalogInPlace(sqlserver::Connection& main);
QString putCatalogBack(sqlserver::Connection& main, const QString& keptFile);
QString lastReplacedCatalog(sqlserver::Connection& main);  // file of the last replaced catalog; "": none
