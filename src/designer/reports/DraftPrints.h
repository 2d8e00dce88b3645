// What a draft would print, with the data of the window that the designer was opened from where that is at hand.
#pragma once

#include "admin/definitions/Design.h"
#include "reports/Printing.h"

bool isListLayout(const std::vector<TDualList>& elements);  // true: a place "*" stands for the columns of a grid

// A layout with the caller's document; without one, with the last document of its data.
PrintJob layoutJob(const Design& report, int callerId);
// A form's printed columns with the first rows of its window; without one, with made-up rows.
PrintJob columnsJob(const Design& form, int mostRows);
// The open window of the form prints as the stored draft says, without being opened again.
void passColumnsToWindow(const Design& before, const Design& after);
