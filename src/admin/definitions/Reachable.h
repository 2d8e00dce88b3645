// Which definitions of the main catalog can be reached from some others, and keeping or copying only those. How a
// definition names another is the caller's rule.
#pragma once

#include "catalog/Definition.h"
#include "sqlserver/Connection.h"

#include <QSet>

#include <functional>

using DefinitionIds = QSet<int>;

// Gets the rows of one definition in Objects, ObjectRows and MenuDesign. Words that name nothing do no harm.
using NameRule = std::function<QStringList(const TDualList& object, const std::vector<TDualList>& fields,
                                           const std::vector<TDualList>& menus)>;

// Definitions that an installation needs: start forms, windows that the program opens itself, names in the books, their
// settings and the shared scripts, and everything that can be reached from these.
DefinitionIds neededDefinitions(sqlserver::Connection& main, const QStringList& startNames, const NameRule& namesIn);
QStringList definitionNames(sqlserver::Connection& main, const DefinitionIds& ids);
// The other definitions that open it, print with it or link to its menu; for a shared script or a setting, their
// window.
QStringList placesThatName(sqlserver::Connection& main, const QString& name);

QStringList definitionsKnownByName();                                // definitions that the program's code opens
bool opensByName(sqlserver::Connection& main, const QString& name);  // the code opens it, or it is a start form
DefinitionIds definitionsInBooks(sqlserver::Connection& books);      // named in voucher lines and stored documents
DefinitionIds definitionsThatPosted(sqlserver::Connection& main);    // named in the books of any company

// Both are one transaction over the definitions, their rows, rules and menus, and the companies that start with them.
void keepDefinitions(sqlserver::Connection& main, const DefinitionIds& kept);
void copyDefinitions(sqlserver::Connection& main, const QString& catalog,
                     const DefinitionIds& copied);  // made if missing
