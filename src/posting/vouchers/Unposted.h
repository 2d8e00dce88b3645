// Finds documents whose amounts are missing in the vouchers, for example because somebody else held the voucher while
// the document was saved.
#pragma once

#include <QStringList>

// SQL condition for the kinds of documents that go into vouchers: cash, cheques and invoices. `row`: name of the
// document or voucher line in the statement.
QString isOfPostedKind(const QString& row);
// SQL condition for documents that are missing in the vouchers. The statement has to call their table f.
extern const QString isUnposted;
QStringList unpostedDocuments();  // up to twenty of the active year, such as "Sale 12"
