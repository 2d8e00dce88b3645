// Finds the lines that are most like typed words, by the threes of letters that both have. So an ending, a slip or a
// word that no line has does no harm, and no list of words of the same meaning is needed.
#pragma once

#include <QHash>
#include <QStringList>

#include <vector>

class SimilarLines {
public:
    explicit SimilarLines(const QStringList& lines);
    QList<qsizetype> like(const QString& typed) const;  // their places, the most similar first

private:
    std::vector<size_t> m_sizes;  // of each line, in threes
    QHash<quint64, QList<size_t>> m_linesWith;
};
