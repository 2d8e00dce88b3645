// The user rewrites many cells at once: one text for another, a range of rows, dates in the other calendar. Rows that
// the search box hides are left alone by the first two. Nothing is stored until he saves.
#include "actions/Command.h"
#include "actions/engines/rows/Column.h"
#include "dialogs/ReplaceWindow.h"
#include "forms/entry/EntryCall.h"
#include "forms/entry/engines/EntryRows.h"
#include "session/Services.h"
#include "sqlserver/Collation.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

#include <QRegularExpression>

namespace {

using sqlserver::withPersianLetters;

// Without a column under the cursor nothing is asked, and the outcome is the same as for a
// cancelled question: no replacement and an empty result.
std::optional<Replacement> askFor(EntryCall& call) {
    const TZyColumn* column = call.grid().ColumnByCol(call.grid().currentCol());
    const auto wanted =
        column ? askReplacement(column->Title, call.grid().cell(column->index(), call.row())) : std::nullopt;
    call.result = wanted ? wanted->asAnswer() : QString();
    return wanted;
}

// Columns are given as places in the grid's current order and turned into real columns for each
// access. To leave a cell alone, newText returns it unchanged.
void rewrite(GridTable& grid, int firstCol, int lastCol, const std::function<QString(const QString& cell)>& newText) {
    static constexpr Phrase changed{u"%1 رکورد تغییر یافت", u"Changed: %1", u"تم تغيير %1"};
    int count = 0;
    for (const int row : grid.dataRows()) {
        if (grid.rowState(row).Hidden || grid.isLocked(row)) continue;
        for (int col = firstCol; col <= lastCol; ++col) {
            const QString before = grid.cell(grid.RealToColumn(col), row), after = newText(before);
            // Only a real change marks the row as edited. The count is of cells, so a row changed
            // in two columns adds 2.
            if (after == before) continue;
            grid.setCell(grid.RealToColumn(col), row, after);
            markEdited(grid, row);
            ++count;
        }
    }
    if (count > 0) ShowInfoBox(changed.text().arg(count));
}

void replaceInColumn(EntryCall& call) {
    const auto wanted = askFor(call);
    // An empty search text is contained in every cell and would overwrite the whole column. It is
    // allowed only for an exact match, where it finds the empty cells.
    if (!wanted || (wanted->from.isEmpty() && !wanted->exact)) return;
    const QString from = withPersianLetters(wanted->from);
    const int col = call.grid().currentCol();
    rewrite(call.grid(), col, col, [&](const QString& cell) {
        const QString text = withPersianLetters(cell);
        // A hit replaces the whole cell, not just the part that was found: with "12" to "7", the
        // cell "A12B" becomes "7". The exact match minds upper and lower case, the other doesn't.
        // Cells without a hit return their own text, not the converted one, so they don't count as
        // changed.
        return (wanted->exact ? text == from : text.contains(from, Qt::CaseInsensitive)) ? wanted->to : cell;
    });
}

struct WordRule {
    bool firstOnly = false;  // replaces only the first of several equal words in a cell
};

void replaceWord(EntryCall& call, const WordRule& rule) {
    const auto wanted = askFor(call);
    if (!wanted || wanted->from.trimmed().isEmpty()) return;
    // Only a space or the end of the cell bounds a word: "12" is found in "12 5" but not in "112"
    // or "12,5". Escaping makes signs such as a dot stand for themselves.
    const QRegularExpression word(
        "(?<![^ ])" + QRegularExpression::escape(withPersianLetters(wanted->from)) + "(?![^ ])",
        QRegularExpression::CaseInsensitiveOption);
    rewrite(call.grid(), 1, call.grid().VisibleColumn() - 1, [&](const QString& cell) {
        QString text = cell;
        for (const QRegularExpressionMatch& hit : word.globalMatch(withPersianLetters(cell))) {
            // Hits are places in the original cell, so they are moved by what the text has grown
            // or shrunk so far. In "a b a" with "a" to "xyz", the second hit is at 4; the text has
            // grown from 5 to 7, so it is replaced at 6. This needs a letter conversion that keeps
            // the length.
            text.replace(hit.capturedStart() + text.size() - cell.size(), hit.capturedLength(), wanted->to);
            if (rule.firstOnly) break;
        }
        return text;
    });
}

void setInRange(Call& call) {
    const auto ask = [](const Phrase& label) {
        // Digits typed in Persian or Arabic form become Latin before they are compared as numbers.
        return latinDigits(askValue(Phrase{u"انتخاب شماره سند", u"Voucher numbers", u"أرقام القيود"}, label)).trimmed();
    };
    const QString from = ask({u"از شماره", u"From number", u"من رقم"});
    // An empty first answer skips the second question and, being copied here, ends the command
    // below.
    const QString to = from.isEmpty() ? from : ask({u"تا شماره", u"To number", u"إلى رقم"});
    if (to.isEmpty()) return;
    GridTable& grid = call.grid();
    const Column number = Column::byName(grid, call.p1), target = Column::byName(grid, call.p2);
    for (const int row : grid.dataRows()) {
        const qint64 own = CleanTextToInt64(number.text(row));
        // Both ends belong to the range: 10 to 20 takes rows 10 and 20 too. Rows without a number
        // are left out explicitly instead of being compared.
        if (number.text(row).isEmpty() || own < CleanTextToInt64(from) || own > CleanTextToInt64(to)) continue;
        if (grid.rowState(row).Hidden || grid.isLocked(row)) continue;
        target.set(row, call.p3);
        markEdited(grid, row);
    }
}

void toGregorian(Call& call) {
    GridTable& grid = call.grid();
    const int column = grid.RealToColumn(grid.currentCol());
    for (const int row : grid.dataRows()) {
        const QString date = grid.cell(column, row);
        // Solar Hijri years in use, such as 1403, start with 1. Gregorian dates from 2000 on start
        // with 2 and are left alone, so a converted date of that time isn't converted again.
        if (!HasDateTextShape(date) || !date.startsWith(u'1')) continue;  // the cursor may stand on amounts or codes
        grid.setCell(column, row, ShamsiTextToMiladiText(date));
        markEdited(grid, row);
    }
}

}  // namespace

extern const Commands entryReplaceCommands = {
    {"ChangeCode1", In::PlainEntries, "",
     "Asks for two texts; cells of the current column that hold the first take the second", replaceInColumn},
    {"ChangeCodeTotal", In::Entry, "",
     "Asks for two texts; in any column the second replaces the first where that is a whole word",
     with(replaceWord, {})},
    {"ChangeCodeTotal", In::Picture | In::Entry2, "",
     "Asks for two texts; in any column the second replaces the first where that is a whole word, once a cell",
     with(replaceWord, {.firstOnly = true})},
    {"ChangeKind", In::PlainEntries, "column of numbers; column; text",
     "Asks for a range of numbers; its rows take the text", setInRange},
    {"Changetomiladi", In::Entry, "", "The Solar Hijri dates of the current column become Gregorian", toGregorian},
};
