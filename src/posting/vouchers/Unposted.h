// Finds documents whose amounts are missing in the vouchers. This happens if somebody else held the voucher while the
// document was saved, or if the program ended before it wrote the voucher.
#pragma once

#include <QStringList>

// SQL condition for the kinds of documents that belong into vouchers: cash, cheques and invoices. `row`: name of the
// document or voucher line in the statement.
QString isOfPostedKind(const QString& row);
// SQL condition for documents that are missing in the vouchers. The statement has to call their table f.
extern const QString isUnposted;
QStringList unpostedDocuments();  // up to twenty of the active year, such as "Sale 12"
