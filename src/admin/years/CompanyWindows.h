// The windows that make and delete the books of a company or a fiscal year.
#pragma once

#include <QString>

// Asks for the next fiscal year, and creates or renews its books. `script` and `periodCodes` are explained in
// NewYear.h.
void showNewYearWindow(const QString& script, const QString& periodCodes);
void showNewCompanyWindow();
bool showDeleteCompanyWindow();  // true: a company or year was deleted
