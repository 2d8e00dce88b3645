// The windows that make and delete the books of a company or a fiscal year.
#pragma once

#include <QString>

// `script` and `periodCodes` are explained in NewYear.h.
void showNewYearWindow(const QString& script, const QString& periodCodes);
void showNewCompanyWindow();
bool showDeleteCompanyWindow();  // true: something was deleted
