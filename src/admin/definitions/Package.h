// Packages of definitions, which travel between installations. A package is a zip file with a password, and holds the
// definitions (ZYFormExport.xml) and maybe shared scripts. Scripts in reference.txt replace stored scripts of the same
// names. Scripts in scripts.txt are those that the forms call, and come only where they are missing. A package is
// outside input: nothing of it ever becomes a file or a name in a statement.
#pragma once

#include "admin/definitions/Design.h"

#include <functional>
#include <stdexcept>

struct Package {
    std::vector<Design> designs = {};
    std::optional<std::vector<TDualList>> references = {};  // all rows of Reference
    std::vector<TDualList> needed = {};                     // scripts that the forms call, in case they are missing
};

struct NotAPackage : std::runtime_error {  // the file holds no definitions for this program; says so to the user
    NotAPackage();
};

// Origin of a package. The starter's shared scripts replace former versions that a shop has left unchanged; another
// shop's scripts replace none.
enum class PackageOf { Starter, Shop };

struct ImportRule {
    PackageOf whom = PackageOf::Starter;
    // Asked for each definition that exists already, before anything is written; false leaves it out. Without this
    // function all are replaced.
    std::function<bool(const QString& name)> mayReplace = {};
    bool takesReferences = true;
    std::function<void(const QString& file)> kept = {};  // gets the file with the replaced definitions, if any
};

QString installationCode();  // four characters, the setting packages/installationCode; "" where there is none
QString packagePassword();

enum class SharedScripts { None, Replacing, WhereMissing };
void exportPackage(const QString& file, const QStringList& names, SharedScripts scripts = SharedScripts::None);
Package readPackage(const QString& file);  // throws with the reason; changes nothing
// Stores a package's definitions in one transaction, and answers their names. Replaced definitions become a package in
// replacedForms() first. The new definition takes over ObjectID and rights of its namesake. Print choices are rebuilt,
// design versions raised.
QStringList importPackage(const Package& package, const ImportRule& rule = {});
QStringList scriptsCalledBy(const Design& design);  // names of the shared scripts that a definition calls
// The shop's own shared scripts that stay where the package's forms expect others, in the user's words. The starter's
// forms leave it to each shop how amounts and totals are worked out; another shop's may rely on its rule.
QStringList otherScriptsHere(const Package& package, PackageOf whom = PackageOf::Starter);
QString replacedForms();  // folder with packages of replaced definitions
