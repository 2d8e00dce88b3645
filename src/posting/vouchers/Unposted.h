// Documents of the active year that stand in no voucher, though their amounts belong into the books: while the document
// was saved, somebody else held the voucher, or the program ended.
#pragma once

#include <QStringList>

// SQL condition on a document or voucher line with the name `row`: cash, a cheque or an invoice.
QString isOfPostedKind(const QString& row);
extern const QString isUnposted;  // SQL condition on documents, Factor f
QStringList unpostedDocuments();  // the first twenty, such as "Sale 12"
