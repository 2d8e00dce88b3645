/*
 * Matches what a user typed against texts in memory. Comparisons of parts fold both sides with
 * lettersLike() and turn them into weights, so a plain string search does the rest. Whole texts
 * are compared without that folding, by the collation alone. linesWithTyped() builds on both: it
 * picks lines by parts and ranks them by whole words, while likeEscaped() puts the same letter
 * groups into a pattern for the database.
 */
#include "toolkit/values/TypedWords.h"

#include "sqlserver/Collation.h"
#include "toolkit/values/LatinKeys.h"

#include <QRegularExpression>

#include <algorithm>
#include <functional>

namespace {

// In a hurry nobody types a Hamza or the dots of a final Heh: "ارز" means "أرز", "موسسه" "مؤسسه", and "فاطمه" "فاطمة".
constexpr QStringView typedAlike[] = {u"اأإآ", u"هةۀ", u"وؤ", u"یيىئ"};

QStringView lettersLike(QChar letter) {
    for (const QStringView letters : typedAlike)
        if (letters.contains(letter)) return letters;
    return {};
}

}  // namespace

std::u32string typedWeights(QString text) {
    for (QChar& letter : text)
        if (const QStringView letters = lettersLike(letter); !letters.isEmpty()) letter = letters.front();
    std::u32string weights;
    sqlserver::readWeights(text.toStdString(), weights);
    return weights;
}

bool containsTyped(const QString& text, const QString& typed) {
    return typedWeights(text).find(typedWeights(typed)) != std::u32string::npos;
}

bool startsWithTyped(const QString& text, const QString& typed) {
    return typedWeights(text).starts_with(typedWeights(typed));
}

int compareTyped(const QString& left, const QString& right) {
    return sqlserver::compareTexts(left.toStdString(), right.toStdString());
}

QString bareText(QString text) {
    return text.removeIf([](QChar letter) { return letter.isSpace() || letter.isPunct(); });
}

bool hasTypedWords(const QString& text, const QString& typed, TypedMatch has) {
    // A hyphen parts words as a blank does. If nothing is left, the list is empty and every text
    // matches.
    const QStringList words = QString(typed).replace(u'-', u' ').split(u' ', Qt::SkipEmptyParts);
    return std::ranges::all_of(words, [&](const QString& word) {
        const QString bare = bareText(word);
        // The bare word comes first, so "client?" finds "client". The word with its signs is tried
        // only then, because the bare "OBrien" isn't in "O'Brien".
        return has(text, bare) || (word != bare && has(text, word));
    });
}

qsizetype wholeTypedWords(const QString& text, const QString& typed) {
    static const QRegularExpression between(QStringLiteral("[^\\p{L}\\p{N}]+"));
    const QStringList words = text.split(between, Qt::SkipEmptyParts);
    return std::ranges::count_if(typed.split(between, Qt::SkipEmptyParts), [&](const QString& whole) {
        return std::ranges::any_of(words, [&](const QString& word) { return compareTyped(word, whole) == 0; });
    });
}

QList<int> linesWithTyped(const QStringList& lines, const QString& typed) {
    constexpr qsizetype fewestKeys = 3;  // two letters of a Persian name lie on the keys of many Latin ones
    QList<int> found;
    // The first reading that finds a line ends the search, so guesses about the keyboard never mix
    // with lines that have the text as typed.
    for (const QString& meant : {typed, latinKeys(typed, false), latinKeys(typed, true)}) {
        const auto isMeant = [&](const QString& line) {
            if (meant == typed) return hasTypedWords(line, typed);
            // The blank before both lets a guessed name match only where a word begins, the line's
            // start included.
            return meant.size() >= fewestKeys && containsTyped(u' ' + line, u' ' + meant);
        };
        for (int line = 0; line < lines.size(); ++line)
            if (isMeant(lines[line])) found << line;
        // The sort is stable: lines with equal counts keep their order.
        std::ranges::stable_sort(found, std::ranges::greater(),
                                 [&](int line) { return wholeTypedWords(lines[line], meant); });
        if (!found.isEmpty()) break;
    }
    return found;
}

QString likeEscaped(const QString& typed) {
    QString result;
    for (const QChar letter : typed) {
        const QStringView letters = lettersLike(letter);
        const bool wildcard = letter == u'%' || letter == u'_' || letter == u'[';
        // "5%" becomes "5[%]", and an Alef becomes a set of all its forms.
        if (letters.isEmpty() && !wildcard)
            result += letter;
        else
            result += u'[' + (wildcard ? QString(letter) : letters.toString()) + u']';
    }
    return result;
}
