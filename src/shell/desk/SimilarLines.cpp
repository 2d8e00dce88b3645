/*
 * Ranks lines by the threes of letters that they share with what was typed. The constructor cuts
 * each line with threesOf and notes which lines hold which three. like() cuts the typed text the
 * same way, adds up weights for each line and answers the places of those that reach leastShare.
 */
#include "shell/desk/SimilarLines.h"

#include "sqlserver/Collation.h"
#include "toolkit/values/TypedWords.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double leastShare = 0.4,  // of what was typed, rare threes counting most
    lengthCounts = 0.2;             // a long line has some threes of everything

constexpr int letterBits = 21;  // hold any character

// Of each word, with the blanks around it: beginnings and endings count as letters do.
std::vector<quint64> threesOf(QString text) {
    for (QChar& letter : text)
        if (letter.isPunct() || letter.isSymbol()) letter = u' ';
    const std::u32string blank(1, sqlserver::blankWeight), letters = blank + typedWeights(text) + blank;
    std::vector<quint64> threes;
    for (size_t middle = 1; middle + 1 < letters.size(); ++middle)
        if (letters[middle] != sqlserver::blankWeight)
            threes.push_back((quint64(letters[middle - 1]) << letterBits | letters[middle]) << letterBits |
                             letters[middle + 1]);
    std::ranges::sort(threes);
    threes.erase(std::unique(threes.begin(), threes.end()), threes.end());
    return threes;
}

}  // namespace

SimilarLines::SimilarLines(const QStringList& lines) {
    for (const QString& line : lines) {
        const std::vector<quint64> threes = threesOf(line);
        // m_sizes still lacks this line, so its size is the line's place; the push has to come
        // after the loop.
        for (const quint64 three : threes) m_linesWith[three].push_back(m_sizes.size());
        m_sizes.push_back(threes.size());
    }
}

QList<qsizetype> SimilarLines::like(const QString& typed) const {
    std::vector<double> shared(m_sizes.size());
    double all = 0;
    for (const quint64 three : threesOf(typed)) {
        const QList<size_t> lines = m_linesWith.value(three);
        // With nine lines, a three in one of them weighs ln(10/1.5), about 1.9, and one in all
        // nine about 0.05. One that no line has weighs 3.0 and only raises the bar through all.
        const double weight = std::log((double(m_sizes.size()) + 1) / (double(lines.size()) + 0.5));
        all += weight;
        for (const size_t line : lines) shared[line] += weight;
    }
    QList<qsizetype> similar;
    // Without the first test, text that yields no threes would let every line pass, as 0 >= 0.
    for (size_t line = 0; line < shared.size(); ++line)
        if (shared[line] > 0 && shared[line] >= all * leastShare) similar << qsizetype(line);
    std::ranges::stable_sort(similar, std::ranges::greater(), [&](qsizetype line) {
        return shared[size_t(line)] / std::pow(double(m_sizes[size_t(line)]), lengthCounts);
    });
    return similar;
}
