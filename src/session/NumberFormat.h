// How numbers are written in this program: never the C locale. Option "ThousandSeparator" and the options for decimals
// change it when a company opens.
#pragma once

#include <QChar>

struct NumberFormat {
    QChar thousands = QLatin1Char('/');
    QChar decimal = QLatin1Char('.');
    int roundNumber = 0;  // general decimals
    int roundFactor = 0;  // invoices
    int roundSanad = 0;   // vouchers
};

NumberFormat& numberFormat();
