// What the forms of a package rely on and this installation lacks.
#pragma once

#include "admin/definitions/Package.h"

// Tables and columns that they write, pictures, shared scripts; each with its form. `takesReferences`: the package's
// own shared scripts come along.
QStringList missingHere(const Package& package, bool takesReferences);
