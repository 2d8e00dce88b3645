// Arabic texts as they were written. The server is only given Persian Yeh and Kaf, since it tells them from the Arabic
// ones when it compares, and whoever reads Arabic misses the dots of a last Yeh. So texts get Arabic letters as they
// arrive: captions in Arabic always, all others but paths while the program speaks Arabic.
#pragma once

#include <QString>

#include <atomic>

namespace sqlserver {

inline std::atomic<bool> readerIsArabic = false;

bool holdsArabicCaptions(const QString& column);
void spellInArabic(std::string& text, bool isCaption);

}  // namespace sqlserver
