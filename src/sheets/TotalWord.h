#pragma once

#include <QString>

// "Total", "Grand total:" and so on, in all languages, as sheets name the row of their sums.
bool namesTotal(const QString& text);
