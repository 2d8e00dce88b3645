// Asking for an order, and putting the rows on show into it.
#pragma once

#include "actions/Call.h"

#include <optional>

enum class SortDialog { OneColumn, Priorities };

// The dialog stores the choice in the definition. Field names joined by ","; nothing when it is cancelled.
std::optional<QString> askOrder(const Call& call, SortDialog dialog);

// "?" in a parameter stands for the stored fields that the user chose, joined by ","; any other text for itself.
// The next load comes in this order, so the titles keep their arrows for "?" alone.
QString orderFields(const QString& parameter, GridTable& grid);

// The table's columns that the first parameter names, up to four; "?" stands for those that the user chose.
std::vector<int> namedSortColumns(const Call& call, const GridTable& table);

// These sort upwards. Colours and flags go with their rows; an empty last row, which waits for typing, stays the last.
void sortAsAsked(Call& call, const SortDialog& dialog);  // letters as in a dictionary; the cursor goes to the top
void SortGridByFieldType(GridTable& grid,
                         const QString& field);  // as in a dictionary; a missing column changes nothing
void sortAsNamed(Call& call);                    // letters by their codes, so that only equal texts are a run
