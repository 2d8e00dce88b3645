// What the forms of a package rely on and this installation lacks.
#pragma once

#include "admin/definitions/Package.h"

// Tables, columns, pictures and shared scripts that the package's forms need and this installation lacks, each with its
// form. `takesReferences`: the package brings its own shared scripts.
QStringList missingHere(const Package& package, bool takesReferences);
