/*
 * Finds the columns of withdrawals, deposits and dates by the words in their titles, in the sheet
 * and in the grid alike, and corrects the given assignment to suit. Both sides must be clear in
 * both places, or the assignment stays as it was.
 */
#include "forms/reconcile/BankSides.h"

#include "toolkit/table/GridTable.h"
#include "toolkit/values/Texts.h"

#include <QRegularExpression>

namespace {

struct Sides {
    qsizetype out, in, day;  // -1: no title names it, or several do
};

// A title with words of both sides, such as "Debit/Credit", counts for neither. A second fitting
// title makes the answer -1, because a guess could swap the sides.
qsizetype placeOf(const QStringList& titles, const QRegularExpression& side, const QRegularExpression& other) {
    qsizetype place = -1;
    for (qsizetype col = 0; col < titles.size(); ++col) {
        const QString title = persianLetters(titles[col]).simplified();
        if (!title.contains(side) || title.contains(other)) continue;
        if (place >= 0) return -1;
        place = col;
    }
    return place;
}

Sides sidesOf(const QStringList& titles) {
    // Without Unicode properties \b would not see Persian and Arabic letters as parts of words.
    constexpr auto options = QRegularExpression::CaseInsensitiveOption | QRegularExpression::UseUnicodePropertiesOption;
    // "Out" and "in" alone are too common inside other titles, so they count only as the whole
    // title.
    static const QRegularExpression out(
        QStringLiteral(R"(\b(withdrawals?|debits?|(paid|money)\s+out|برداشت|بدهکار|سحب|مد[یي]ن)\b|\Aout\z)"), options),
        in(QStringLiteral(R"(\b(deposits?|credits?|(paid|money)\s+in|وار[یي]ز|بستانکار|[إا][یي]داع|دائن)\b|\Ain\z)"),
           options),
        day(QStringLiteral(R"(\b(date|(ال)?تار[یي]خ)\b)"), options);
    return {placeOf(titles, out, in), placeOf(titles, in, out), placeOf(titles, day, out)};
}

}  // namespace

bool takeSides(const GridTable& grid, const QStringList& titles, QList<int>& columns) {
    QStringList own;
    for (int index = 0; index < grid.columnCount(); ++index) own << grid.column(index).Title;
    const Sides theirs = sidesOf(titles), ours = sidesOf(own);
    if (std::min({theirs.out, theirs.in, ours.out, ours.in}) < 0) return false;
    // Checked before the first change, so that false leaves the columns untouched.
    if (std::max(theirs.out, theirs.in) >= columns.size()) return false;
    // With the columns 0, 3, 4 and own column 3 wanted at place 2, the result is 0, 4, 3. An own
    // column not yet in use fills only a place that has none.
    const auto put = [&](qsizetype place, int ownColumn) {  // two columns of the list change places
        if (const qsizetype other = columns.indexOf(ownColumn); other >= 0)
            columns.swapItemsAt(place, other);
        else if (columns[place] == 0)
            columns[place] = ownColumn;
    };
    put(theirs.out, int(ours.out));
    put(theirs.in, int(ours.in));
    if (theirs.day >= 0 && theirs.day < columns.size() && ours.day >= 0) put(theirs.day, int(ours.day));
    return true;
}
