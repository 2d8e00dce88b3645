// What the rows of a definition said, as one text file a definition (and user): opening a window from it needs no
// query. forgetDefinition() deletes it; a file of another language or period counts as none.
#pragma once

#include "formbuilder/layout/RawColumn.h"

std::optional<RawDefinition> readLayoutCache(int objectId);  // a damaged file is deleted and answers nothing
void writeLayoutCache(int objectId, const RawDefinition& definition);
