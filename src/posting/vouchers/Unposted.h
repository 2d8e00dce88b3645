// Documents of the active year whose amounts belong into the books and are in no voucher: somebody else held the
// voucher as they were saved, or the program ended.
#pragma once

#include <QStringList>

extern const QString isUnposted;  // a condition on Factor f
QStringList unpostedDocuments();  // "Sale 12", the first twenty
