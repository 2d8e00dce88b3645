// Words that come with loaded rows: the stamps of time and user above them, and the note of the brought-forward row.
#pragma once

#include "pickers/filter/FilterModel.h"

// Takes the stamps with date and user: "On", "Short", "OnlyDate" or "OnlyUser"; any other kind gives none. Reports
// print the date while a list has stamps.
QList<FilterWords> takeStamps(const QString& kind);

QString noteInLanguage(const QString& note);  // takes a part of "Persian|English|Arabic"; other texts stay whole
