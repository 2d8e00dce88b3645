// Finds documents that have amounts, but no voucher lines, for example because somebody else held the voucher while the
// document was saved: cash, cheques, invoices, opening stock and shares.
#pragma once

#include <QStringList>

// SQL condition for cash, cheques and invoices. `row`: the statement's alias for the table Factor or Documents.
QString isOfPostedKind(const QString& row);
QString unpostedRecords();        // SQL statement: kinds and numbers of these documents in the active year
QStringList unpostedDocuments();  // up to twenty of the active year, such as "Sale 12"
