/*
 * Measures words in pixels for a column and remembers the results. A word first has its Latin
 * digits turned into zeros; then the cache of its column is fetched, which starts anew when font,
 * languages or the figure state have changed, and only a word not found there is shaped. The font
 * metrics lie beside the widths they produced, so both are replaced together and never disagree.
 */
#include "toolkit/grids/WordWidths.h"

#include "session/Session.h"
#include "toolkit/look/Fonts.h"
#include "toolkit/values/Texts.h"

#include <QVarLengthArray>

WordWidths::Known& WordWidths::knownOf(const TZyColumn& column) {
    const size_t index = size_t(std::max(column.index(), 0));
    if (index >= m_columns.size()) m_columns.resize(index + 1);
    Known& known = m_columns[index];
    const int language = session().CurrentLanguageId;
    const bool isFigure = isAmount(column) && !column.isCombo();
    if (known.language != language || known.isFigure != isFigure || known.columnLanguage != column.Language ||
        known.font != column.Font)
        known = {column.Font, column.Language, language, isFigure, QFontMetrics(columnFont(column)), {}};
    return known;
}

// Our fonts have all digits as wide as a zero, so the numbers of a thousand invoices are one word.
int WordWidths::of(const TZyColumn& column, QStringView word) {
    constexpr qsizetype mostWords = 5000;
    QVarLengthArray<QChar, 64> letters(word.begin(), word.end());
    for (QChar& letter : letters)
        if (isLatinDigit(letter)) letter = u'0';
    Known& known = knownOf(column);
    const QString key = QString::fromRawData(letters.constData(), letters.size());
    if (const auto found = known.widths.constFind(key); found != known.widths.cend()) return *found;
    if (known.widths.size() >= mostWords) known.widths.clear();
    // The search key only borrows the letters of the local array. The stored key has to own a
    // copy, or it would point into memory that is gone after the return.
    return known.widths[QString(letters.constData(), letters.size())] = known.metrics.horizontalAdvance(key);
}
