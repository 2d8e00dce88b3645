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

DefinitionIds reachableDefinitions(sqlserver::Connection& main, const QStringList& startNames, const NameRule& namesIn);
QStringList definitionsKnownByName();                              // those that the program itself opens
DefinitionIds definitionsThatPosted(sqlserver::Connection& main);  // voucher lines of any company name them

// Both are one transaction over the definitions, their rows, rules and menus, and the companies that start with them.
void keepDefinitions(sqlserver::Connection& main, const DefinitionIds& kept);
void copyDefinitions(sqlserver::Connection& main, const QString& catalog,
                     const DefinitionIds& copied);  // made if missing
