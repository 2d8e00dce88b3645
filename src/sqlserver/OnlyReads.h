// For statements that come from outside and are only to give rows.
#pragma once

#include <QString>

namespace sqlserver {

bool onlyReads(QStringView statement);  // a single SELECT, without INTO

// Without comments and the semicolon at its end, behind which a condition would be lost.
QString bareStatement(const QString& statement);

}  // namespace sqlserver
