// The windows that make and delete the books of a company or a fiscal year.
#pragma once

#include <QString>

void showNewYearWindow(const QString& script, const QString& periodCodes);  // see NewYear.h
void showNewCompanyWindow();
bool showDeleteCompanyWindow();  // true: something was deleted
