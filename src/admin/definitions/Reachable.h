// Finds the definitions of the main catalog that can be reached from others, and keeps or copies only these. How a
// definition names another is the caller's rule.
#pragma once

#include "catalog/Definition.h"
#include "sqlserver/Connection.h"

#include <QSet>

#include <functional>

using DefinitionIds = QSet<int>;

// Rule that finds the names of other definitions in a definition's rows of Objects, ObjectRows and MenuDesign. Words
// that name no definition do no harm.
using NameRule = std::function<QStringList(const TDualList& object, const std::vector<TDualList>& fields,
                                           const std::vector<TDualList>& menus)>;

// Definitions that an installation needs: start forms, windows that the program opens itself, names in the books, their
// settings and the shared scripts, and everything that can be reached from these.
DefinitionIds neededDefinitions(sqlserver::Connection& main, const QStringList& startNames, const NameRule& namesIn);
QStringList definitionNames(sqlserver::Connection& main, const DefinitionIds& ids);
// Definitions that open the named one, print with it or link to its menu. If a shared script or a setting names it, the
// window that edits scripts or settings is among them.
QStringList placesThatName(sqlserver::Connection& main, const QString& name);

QStringList definitionsKnownByName();  // definitions that the program's code opens
// True: the program's code opens the definition, or it is a company's start form.
bool opensByName(sqlserver::Connection& main, const QString& name);
DefinitionIds definitionsInBooks(sqlserver::Connection& books);    // definitions named in vouchers and documents
DefinitionIds definitionsThatPosted(sqlserver::Connection& main);  // definitions named in the books of any company

// Keep or copy definitions in one transaction, with their rows, rules and menus, and with the companies that start with
// them.
void keepDefinitions(sqlserver::Connection& main, const DefinitionIds& kept);
void copyDefinitions(sqlserver::Connection& main, const QString& catalog,
                     const DefinitionIds& copied);  // the catalog is created if missing
