// Finds cash, cheques and invoices whose amounts are missing in the vouchers, for example because somebody else held
// the voucher while the document was saved.
#pragma once

#include <QStringList>

// SQL condition for cash, cheques and invoices. `row`: the statement's alias for the table Factor or Documents.
QString isOfPostedKind(const QString& row);
// Condition for cash, cheques and invoices that are missing in the vouchers. The statement has to call their table f.
extern const QString isUnposted;
QStringList unpostedDocuments();  // up to twenty of the active year, such as "Sale 12"
