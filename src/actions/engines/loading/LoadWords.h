// Words that come with loaded rows: the stamps of time and user above them, and the note of the brought-forward row.
#pragma once

#include "pickers/filter/FilterModel.h"

// "On", "Short", "OnlyDate" or "OnlyUser"; any other kind has none. Reports print the date while there are stamps.
QList<FilterWords> takeStamps(const QString& kind);

QString noteInLanguage(const QString& note);  // of "Persian|English|Arabic"; any other text as it is
