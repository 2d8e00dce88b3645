// Documents of the active year that stand in no voucher, though their amounts belong into the books: while the document
// was saved, somebody else held the voucher, or the program ended.
#pragma once

#include <QStringList>

extern const QString isUnposted;  // SQL condition on documents, Factor f
QStringList unpostedDocuments();  // the first twenty, such as "Sale 12"
