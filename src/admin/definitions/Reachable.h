// Finds the definitions of the main catalog that can be reached from others, and keeps or copies only these.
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

// Definitions that an installation needs: those that the program, the books, settings, shared scripts or `startNames`
// name, and all that can be reached from these.
DefinitionIds neededDefinitions(sqlserver::Connection& main, const QStringList& startNames, const NameRule& namesIn);
QStringList definitionNames(sqlserver::Connection& main, const DefinitionIds& ids);
// Names of the definitions that may open or print the definition `name`, since they hold this word, or that link to its
// menu. If a shared script or a setting holds the word, the window that edits scripts or settings is among them.
QStringList placesThatName(sqlserver::Connection& main, const QString& name);

QStringList definitionsKnownByName();  // names of definitions that the program's code opens
// True: the program's code opens the definition, or it is a company's start form.
bool opensByName(sqlserver::Connection& main, const QString& name);
// Forms that made these books' vouchers, or that their view KindForm names for the documents' kinds.
DefinitionIds definitionsInBooks(sqlserver::Connection& books);
DefinitionIds definitionsThatPosted(sqlserver::Connection& main);  // forms that any company's stored documents need

// Deletes all definitions but `kept` in one transaction, with their rows, rules and menus. The list of companies loses
// the entries that start with a deleted definition.
void keepDefinitions(sqlserver::Connection& main, const DefinitionIds& kept);
// Copies definitions, with their rows, rules and menus, into another catalog, which is created if missing.
void copyDefinitions(sqlserver::Connection& main, const QString& catalog, const DefinitionIds& copied);
