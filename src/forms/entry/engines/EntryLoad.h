// The stored rows of the definition's table into the grid, or into the work table. A load that finds nothing leaves
// the grid as it is, so that an empty table opens with the row that waits for typing.
#pragma once

#include "forms/entry/EntryCall.h"

enum class LoadedFrom { Database, WebService };

// Builds the statement from the state and loads by its flags. True: rows came, and the account's titles were looked
// for.
bool FillSGrid(const EntryCall& call, const QString& condition, LoadedFrom source = LoadedFrom::Database);
