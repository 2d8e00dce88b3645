// For statements that come from outside and are only to give rows.
#pragma once

#include <QStringView>

namespace sqlserver {

// One SELECT that makes no table. Comments don't pass either, nor names with an apostrophe: whoever puts a condition
// into the text might take them for the start or end of a text.
bool onlyReads(QStringView statement);

}  // namespace sqlserver
