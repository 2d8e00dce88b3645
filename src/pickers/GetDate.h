// Asks for a period, and can show which invoices fall into it. Opens with the dates of its last use; their order is the
// caller's business.
#pragma once

#include <QString>

class TFrmGetDate {
public:
    enum Invoices { NoInvoices, Sales, MovedSales, SaleReturns };  // MovedSales: those of the catalog voktmp

    int ShowForm();  // 6 after OK, 7 after cancel

    int Tag = NoInvoices;  // callers put it back
    QString EdtT1, EdtT2;  // what the fields show; today while empty
    QString TT1, TT2;      // the dates of the last OK
};

TFrmGetDate& FrmGetDate();
