// Arabic texts as they were written. The server is only given Persian Yeh and Kaf, since it tells them from the Arabic
// ones when it compares, and whoever reads Arabic misses the dots of a last Yeh. So captions in Arabic get Arabic
// letters as they arrive, and while the program speaks Arabic all texts of the books do. The main catalog's other texts
// stay: forms, scripts and the names of files in them are compared with those of packages and of this computer.
#pragma once

#include <QString>

#include <atomic>

namespace sqlserver {

inline std::atomic<bool> readerIsArabic = false;

// While it lives, the books' texts arrive as the server has them: their checksums are compared with those of a day on
// which the program spoke another language.
class LettersOfServer {
public:
    LettersOfServer() : m_before(readerIsArabic.exchange(false)) {}
    ~LettersOfServer() { readerIsArabic = m_before; }
    LettersOfServer(const LettersOfServer&) = delete;
    LettersOfServer& operator=(const LettersOfServer&) = delete;

private:
    const bool m_before;
};

enum class Spelling { OfServer, Arabic, ArabicCaption };
Spelling spellingOf(const QString& catalog, const QString& column);
void spell(std::string& text, Spelling spelling);

}  // namespace sqlserver
