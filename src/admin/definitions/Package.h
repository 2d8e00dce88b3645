// Packages carry definitions, and maybe shared scripts, from one installation to another. A package is a zip file with
// a password: ZYFormExport.xml has the definitions, reference.txt shared scripts that replace stored ones, and
// scripts.txt shared scripts that the forms call, which replace none that the shop has changed. Anybody may have made a
// package, so reading it is guarded against hostile files (PackageXml.h).
#pragma once

#include "admin/definitions/Design.h"

#include <functional>
#include <stdexcept>

struct Package {
    std::vector<Design> designs = {};
    std::optional<std::vector<TDualList>> references = {};  // shared scripts that replace stored ones, if any
    std::vector<TDualList> needed = {};  // shared scripts that the forms call; the shop's changed ones stay as they are
};

struct NotAPackage : std::runtime_error {  // a zip file without this program's definitions
    NotAPackage();
};

// Who made a package: the program's makers, or a shop.
enum class PackageOf { Starter, Shop };

struct ImportRule {
    PackageOf whom = PackageOf::Starter;
    // Asked for each definition that exists already, before anything is written; false leaves it out. Without this
    // function all are replaced.
    std::function<bool(const QString& name)> mayReplace = {};
    bool takesReferences = true;
    // Called with the package of the replaced definitions, if any were replaced.
    std::function<void(const QString& file)> kept = {};
};

QString installationCode();  // code of this installation for packages and updates; "": it has none
QString packagePassword();

enum class SharedScripts { None, Replacing, WhereMissing };
void exportPackage(const QString& file, const QStringList& names, SharedScripts scripts = SharedScripts::None);
Package readPackage(const QString& file);  // throws with the reason; changes nothing
// Stores a package's definitions in one transaction of the main catalog, and returns their names. Definitions that get
// replaced are first kept as a package in replacedForms(), and the new ones take over the rights on them.
QStringList importPackage(const Package& package, const ImportRule& rule = {});
QStringList scriptsCalledBy(const Design& design);
// Warnings about shared scripts that stay as the shop has them, though the package's forms call them for something
// else. The shared scripts for amounts and totals differ from shop to shop, so they are only compared with another
// shop's.
QStringList otherScriptsHere(const Package& package, PackageOf whom = PackageOf::Starter);
QString replacedForms();  // folder with packages of replaced definitions
