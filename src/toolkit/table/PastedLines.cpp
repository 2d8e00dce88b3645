/*
 * Decides where a pasted list lands and which of its lines are data. firstColumn picks the grid
 * column and leaves the lines alone, so it copes with titles still in place. takeTitles cuts
 * headings off the top, and dropSums cuts blanks and a total off the bottom, both in the caller's
 * own vector. isOfOtherRow compares a line with one row, text n against column firstCol + n. The
 * columns' IsNull and ReadOnly flags steer these choices.
 */
#include "toolkit/table/PastedLines.h"

#include "toolkit/table/GridClipboard.h"
#include "toolkit/table/GridTable.h"
#include "toolkit/table/PastedColumns.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/SameWords.h"
#include "toolkit/values/Texts.h"
#include "toolkit/values/TotalWord.h"

#include <QRegularExpression>
#include <QSet>

#include <algorithm>
#include <ranges>

namespace {

bool isWide(const QStringList& texts) {
    return std::ranges::count_if(texts, [](const QString& text) { return !text.trimmed().isEmpty(); }) > 1;
}

// With no figure beside them, they stand above codes or say what a column here says, too.
bool areTitles(GridTable& table, int firstCol, const QStringList& texts, const QStringList& below) {
    if (std::ranges::any_of(texts, isCode)) return false;
    const TZyColumn* first = table.ColumnByCol(firstCol);
    const QString title = comparableText(texts[0]);
    if (!first || title.isEmpty()) return false;
    if (texts.size() == 1) return first->isNumber() && comparableText(first->Title).contains(title);
    if (first->IsNull && !first->ReadOnly) return false;  // a row needs no code: each line's place may be what counts
    if (!first->IsNull && isCode(below[0])) return true;
    for (int col = firstCol; col < table.VisibleColumn(); ++col)
        if (const TZyColumn* column = table.ColumnByCol(col);
            column && std::ranges::any_of(texts, [&](const QString& text) {
                return comparableText(text) == comparableText(column->Title);
            }))
            return true;
    return false;
}

// A word says so, or nothing but figures stands there.
bool isSumOf(const std::vector<QStringList>& lines, const QStringList& last) {
    if (std::ranges::any_of(last, beginsWithTotal)) return true;
    const auto hasLetters = [](const QString& text) {
        return std::ranges::any_of(text, [](QChar letter) { return letter.isLetter(); });
    };
    if (std::ranges::any_of(last, hasLetters)) return false;
    // Place 0 is the codes' own, so sums start behind it, and one column that adds up is enough.
    // Lines with 3 and 4 above a 7 match, but a sum of zero proves nothing.
    for (int across = 1; across < last.size(); ++across) {
        Amount sum;
        for (const QStringList& texts : lines) sum += amountOrZero(latinDigits(texts.value(across)));
        if (sum != Amount() && sum == amountOrZero(latinDigits(last[across]))) return true;
    }
    return false;
}

}  // namespace

bool isCode(const QString& text) {
    // Spaces and letters of other scripts are outside the range, so A-12 is a code while Tea 5
    // isn't.
    static const QRegularExpression code(QStringLiteral("\\A[!-~]*[0-9][!-~]*\\z"));
    return code.match(latinDigits(text.trimmed())).hasMatch();
}

bool isBlank(const QStringList& texts) {
    return std::ranges::all_of(texts, [](const QString& text) { return text.trimmed().isEmpty(); });
}

bool readsAlike(const QString& one, const QString& other) {
    return sqlserver::compareTexts(one.toStdString(), other.toStdString()) == 0;
}

int firstColumn(GridTable& table, const std::vector<QStringList>& lines) {
    const int col = table.currentCol();
    const TZyColumn* first = table.ColumnByCol(1);
    // Where the grid starts with a read-only column, the known texts left of the cursor are
    // searched, and the leftmost column that shows the first text of some line wins. A line of one
    // text doesn't count.
    for (int left = 1; left < col && first && first->ReadOnly; ++left) {
        const TZyColumn* column = table.ColumnByCol(left);
        if (!isKnownText(column)) continue;
        QSet<QString> known;
        for (const int row : table.dataRows()) known << comparableText(table.cell(column->index(), row));
        const auto begins = [&](const QStringList& texts) {
            return texts.size() > 1 && !texts[0].trimmed().isEmpty() &&
                   known.contains(comparableText(latinDigits(texts[0])));
        };
        if (std::ranges::any_of(lines, begins)) return left;
    }
    const TZyColumn *codes = table.ColumnByCol(col), *names = table.ColumnByCol(col + 1);
    // With optional codes and needed names, a list that begins with names moves one column on: Tea
    // pasted at column 2 lands in 3.
    const bool needsNoCode = codes && names && codes->IsNull && !names->IsNull && codes->FieldName.endsWith(u"Code") &&
                             names->FieldName.endsWith(u"Name");
    const auto isName = [](const QStringList& row) { return !row.front().trimmed().isEmpty() && !isCode(row.front()); };
    const auto start = lines.begin() + (lines.size() > 1 ? 1 : 0);  // behind what may be titles
    return needsNoCode && std::any_of(start, lines.end(), isName) ? col + 1 : col;
}

QStringList takeTitles(GridTable& table, int firstCol, std::vector<QStringList>& lines) {
    const bool hasColumns = std::ranges::any_of(lines, isWide);
    // If some line has two filled cells, the lines before the first such one are headings: Price
    // list is passed over, and Code and Name below it are tried as titles.
    const auto top =
        std::ranges::find_if(lines, [&](const QStringList& texts) { return !hasColumns || isWide(texts); });
    if (top == lines.end()) return {};
    const auto below = std::find_if_not(top + 1, lines.end(), isBlank);
    // Titles are taken only with a filled line below them, so the list is never emptied here.
    if (below == lines.end() || !areTitles(table, firstCol, *top, *below)) return {};
    const QStringList titles = *top;
    lines.erase(lines.begin(), top + 1);  // with the heading above them
    return titles;
}

void dropSums(GridTable& table, int firstCol, std::vector<QStringList>& lines) {
    const TZyColumn* codes = table.ColumnByCol(firstCol);
    while (lines.size() > 1 && isBlank(lines.back())) lines.pop_back();
    if (!codes || codes->IsNull || codes->isNumber() || lines.size() < 2) return;
    const QStringList last = lines.back();
    if (!isWide(last) || !(last[0].trimmed().isEmpty() || beginsWithTotal(last[0]))) return;
    // The last line comes off first, so that it isn't added into the sum it is compared with, and
    // goes back if it proves to be data.
    lines.pop_back();
    if (!isSumOf(lines, last)) lines.push_back(last);
}

bool isOfOtherRow(GridTable& table, int row, int firstCol, const QStringList& texts) {
    for (int across = 0; across < texts.size(); ++across) {
        const TZyColumn* key = table.ColumnByCol(firstCol + across);
        // Numbers and optional typed columns identify nothing. The first other column decides at
        // once if it is typed; a read-only one decides only when both texts are filled, else the
        // next is tried.
        if (!key || key->isNumber() || (key->IsNull && !key->ReadOnly)) continue;
        if (!key->ReadOnly) return false;  // it becomes another one
        const QString known = table.cell(key->index(), row), pasted = texts[across].trimmed();
        if (!known.trimmed().isEmpty() && !pasted.isEmpty())
            return !readsAlike(fittingText(*key, pasted).value_or(pasted), known);
    }
    return false;
}
