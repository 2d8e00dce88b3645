// Amounts in words, as cheques and invoices carry them.
#pragma once

#include <QString>

QString NumberToPersianWords(const QString& text);         // begins with a blank; without digits or for 0 "صفر"
QString amountInWords(const QString& text, int language);  // 1 Persian, 2 English, 3 Arabic
