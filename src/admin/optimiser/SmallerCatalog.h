// A copy of the main catalog without the definitions that nobody can reach, and its way into that catalog's place.
// The place is never empty: the content changes in one step, also for other programs that have the catalog open, and
// what was there before is kept as a file. All of it throws with the reason.
#pragma once

#include "sqlserver/Connection.h"

#include <functional>

inline const QString SmallerCatalog = QStringLiteral("VOK0");

struct CopyRequest {
    QStringList startForms;
    QString relatedDatabase;  // the forms that made its documents stay
    std::function<void(int percent)> progress = [](int) {};
};

struct CopySize {
    int kept, ofAll;  // definitions
};

// The table SelectObjects lists afterwards what stays, and where its name was found.
CopySize makeSmallerCatalog(sqlserver::Connection& main, const CopyRequest& request);
// The entries of companies that the copy lacks, since it lacks their start forms: "company year (start form)".
QStringList companiesLeftOut(sqlserver::Connection& main);

// Refuses a copy that lacks anything but unneeded definitions, so also one that is older than the last change.
// Both answer the file that keeps the replaced catalog.
QString putSmallerCatalogInPlace(sqlserver::Connection& main);
QString putCatalogBack(sqlserver::Connection& main, const QString& keptFile);
QString lastReplacedCatalog(sqlserver::Connection& main);  // "" when there is none
