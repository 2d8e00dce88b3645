// The one place that knows every kind of window; the kinds don't know each other.
#pragma once

#include "actions/CommandTable.h"
#include "forms/FormRegistry.h"

// Adds their classes under the names of the dispatcher, and installs the interfaces by which they reach each other.
void registerFormKinds(FormRegistry& registry);
std::vector<const CommandTable*> formCommandTables();
