// Figures and words of a pasted list, by which it is told where its columns go.
#pragma once

#include "toolkit/values/Amount.h"

#include <QStringList>

#include <vector>

class TZyColumn;

bool isFigure(const QString& text);       // also a day, an hour and a telephone
bool isCount(const QString& text);        // "5 pcs" in one cell, too
QString figureText(const QString& text);  // "1,250,000"; other texts stay
Amount amountIn(const QString& text);     // 0 for what is none
QString dayIn(const QString& text);       // as the books write it; other texts stay
bool isZero(const QString& text);         // or blank
bool isDay(const QString& text);          // also one that no column takes
bool isNeverAmount(const QString& text);  // a word, a day or a telephone; "12/5" and "#N/A" stand for amounts

// Of the texts at this place of each row, but for blanks.
bool columnHoldsOnly(const std::vector<QStringList>& rows, qsizetype across, bool (*such)(const QString& text));

bool isKnownText(const TZyColumn* column);    // the row fills the column by itself
bool isOfSomeShops(const TZyColumn& column);  // an option shows it
bool takesNumbers(const TZyColumn& column);
