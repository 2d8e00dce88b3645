// A field above the grid has a value of its own and a copy in every row; the copies are what is saved.
#pragma once

#include "forms/entry/EntryCall.h"

// Writes a value by its name, and where that is such a field its copies too. The panel then shows the current row.
void setValueOfAllRows(const EntryCall& call, const QString& name, const QString& text);

// For the row of another document: where its cell is empty a field starts anew, and doesn't keep the last one's value.
void showOtherRowOnPanel(const EntryCall& call);
