// A bank's statement, as the bank hands it out, in the window that matches it.
#pragma once

#include "Bookkeeper.h"

// Rows of cells between bars, below a row of titles. Answers the file.
QString writesStatement(Bookkeeper& she, const QString& folder, const QStringList& rows);
void readsStatement(Bookkeeper& she, const QString& file, const QString& importWindow = "ورود اطلاعات");
