// Makes the main catalog smaller: a copy without the definitions that nobody can reach takes its place. The former
// catalog is kept as a file, and can be brought back. All functions throw with the reason.
#pragma once

#include "sqlserver/Connection.h"

#include <functional>

inline const QString SmallerCatalog = QStringLiteral("VOK0");

struct CopyRequest {
    QStringList startForms;
    QString relatedDatabase;  // database of a company; forms that made its documents stay
    std::function<void(int percent)> progress = [](int) {};
};

struct CopySize {
    int kept, ofAll;  // definitions in the copy and in the main catalog
};

// Makes the smaller copy beside the main catalog. The table SelectObjects lists its definitions, with the places that
// name them.
CopySize makeSmallerCatalog(sqlserver::Connection& main, const CopyRequest& request);
// The entries of companies that the copy lacks, since it lacks their start forms: "company year (start form)".
QStringList companiesLeftOut(sqlserver::Connection& main);

// Replace the main catalog by the smaller copy or by a catalog that was kept earlier, and return the file that keeps
// the replaced one. The copy is refused if what it should hold has changed meanwhile.
QString putSmallerCatalogInPlace(sqlserver::Connection& main);
QString putCatalogBack(sqlserver::Connection& main, const QString& keptFile);
QString lastReplacedCatalog(sqlserver::Connection& main);  // file of the last replaced catalog; "": none
