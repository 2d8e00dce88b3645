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

// The start forms, what the program opens itself, what the books, their settings and the shared scripts name, and all
// that these reach.
DefinitionIds neededDefinitions(sqlserver::Connection& main, const QStringList& startNames, const NameRule& namesIn);
QStringList definitionNames(sqlserver::Connection& main, const DefinitionIds& ids);
// The other definitions that open it, print with it or link to its menu; for a shared script or a setting, their
// window.
QStringList placesThatName(sqlserver::Connection& main, const QString& name);

QStringList definitionsKnownByName();                                // those that the program itself opens
bool opensByName(sqlserver::Connection& main, const QString& name);  // one of those, or a company's start form
DefinitionIds definitionsInBooks(sqlserver::Connection& books);      // its voucher lines or stored documents name them
DefinitionIds definitionsThatPosted(sqlserver::Connection& main);    // the same of all companies

// Both are one transaction over the definitions, their rows, rules and menus, and the companies that start with them.
void keepDefinitions(sqlserver::Connection& main, const DefinitionIds& kept);
void copyDefinitions(sqlserver::Connection& main, const QString& catalog,
                     const DefinitionIds& copied);  // made if missing
