// Amounts in Persian words, as cheques and invoices carry them.
#pragma once

#include <QString>

QString NumberToPersianWords(const QString& text);  // begins with a blank; without digits or for 0 "صفر"
