// Sorting the rows of a grid in place: by the clicked column, by up to four fields, by the order chosen in the columns.
// Whole rows move, with hidden columns, colours and flags. Equal rows keep their order.
#pragma once

#include "toolkit/table/GridTable.h"

void SortGridByColumn(GridTable& grid, int screenColumn, bool ascending);   // letters in dictionary order
void markSorted(GridTable& grid, const TZyColumn& column, bool ascending);  // the arrow in its title, and in no other

// Fields by display name; "?" as the first one takes the columns' SortIndex 1 to 4.
void SortGridByFieldsAsc(GridTable& grid, const QString& field1, const QString& field2 = {}, const QString& field3 = {},
                         const QString& field4 = {});

// Data rows in ascending order of these columns; missing columns don't count.
enum class Letters { Dictionary, Code };
std::vector<int> rowsInOrder(const GridTable& grid, const std::vector<int>& columns, Letters letters);
void arrangeWholeRows(GridTable& grid, const std::vector<int>& order);
