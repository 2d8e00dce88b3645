// Documents of the active year whose amounts belong into the books and are in no voucher: somebody else held the
// voucher as they were saved, or the program ended.
#pragma once

#include <QStringList>

QString isOfPostedKind(const QString& row);  // money, cheques and invoices; `row`: the name of a Factor or voucher line
extern const QString isUnposted;             // a condition on Factor f
QStringList unpostedDocuments();             // "Sale 12", the first twenty
