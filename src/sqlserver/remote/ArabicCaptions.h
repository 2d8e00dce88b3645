// Captions in Arabic as they were written. The server is only given Persian Yeh and Kaf, since it tells them from the
// Arabic ones when it compares. Nothing compares these captions, and whoever reads them misses the dots of a last Yeh.
#pragma once

#include <QString>

namespace sqlserver {

bool holdsArabicCaptions(const QString& column);
QString withArabicLetters(QString text);

}  // namespace sqlserver
