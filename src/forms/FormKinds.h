// The one place that knows every kind of window; the kinds don't know each other.
#pragma once

#include "actions/CommandTable.h"
#include "forms/FormRegistry.h"

class FormFrame;

// Adds their classes under the names of the dispatcher, and installs the interfaces by which they reach each other.
void registerFormKinds(FormRegistry& registry);
std::vector<const CommandTable*> formCommandTables();
bool isCommandOfAnyWindow(const QString& name);  // true for commands of the library, too

// The newest document that the fiscal year has of a definition, in a window that isn't shown. Null: there is none, the
// user may not see it, or that kind of window stores none.
std::unique_ptr<FormFrame> newestDocument(int objectId);
