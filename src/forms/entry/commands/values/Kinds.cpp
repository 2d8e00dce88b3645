// Cells that follow from the kind or state of their row, by small tables that stand in the parameters.
#include "actions/Command.h"
#include "actions/engines/rows/Column.h"
#include "forms/entry/engines/EntryRows.h"
#include "forms/entry/engines/Guards.h"
#include "forms/entry/engines/Splits.h"
#include "sqlserver/Collation.h"

namespace {

void copyCell(GridTable& grid, int row, const QString& target, const QString& source) {
    grid.SetByName(target, row, grid.GetByName(source, row));
}

// A source written as "0" isn't a column: "Rest:0" puts the text "0" into Rest, while "Rest:Sum"
// copies Sum. Rows of other kinds keep their cells.
void copyForKinds(EntryCall& call) {
    GridTable& grid = call.grid();
    const Column kind = Column::byName(grid, call.p1);
    const Items names = itemsOf(call.p3, u":");
    for (int row = 1, last = lastRowToFill(call); row <= last; ++row)
        if (kindIsIn(call.p2, kind.text(row)))
            grid.SetByName(names[0], row, names[1] == u"0" ? names[1] : grid.GetByName(names[1], row));
}

void swapSidesForKinds(EntryCall& call) {
    GridTable& grid = call.grid();
    const Column kind = Column::byName(grid, call.p1);
    // Eight names are needed, target and source by turns: targets stand at the even places, and
    // each one's own source right behind it.
    const Items names = itemsOf(call.p3, u"-");
    for (int row = 1, last = lastRowToFill(call); row <= last; ++row) {
        // Moving the source by 4 places exchanges the halves. Target 0 normally takes name 1 and
        // target 4 takes name 5; with the shift, target 0 takes 5 and target 4 takes (4+1+4) % 8 =
        // 1. Likewise target 2 takes 7 and target 6 takes 3.
        const int across = kindIsIn(call.p2, kind.text(row)) ? 4 : 0;
        // Copies run one after the other, so a column that is both a target and a later source
        // would hand on its new text.
        for (int target = 0; target < 8; target += 2)
            copyCell(grid, row, names[target], names[(target + 1 + across) % 8]);
    }
}

struct RestoreRule {
    bool everyRow = false;  // false: only rows whose state is empty, "sent", or still the name of its field
};

void restoreStates(EntryCall& call, const RestoreRule& rule) {
    // Arabic and Persian keyboards write some letters with different characters. This text and the
    // cell's state both go through the same conversion, or equal words could fail to match.
    static const QString sent = sqlserver::withPersianLetters(QStringLiteral("ارسالي"));
    GridTable& grid = call.grid();
    const Items pairs[] = {itemsOf(call.p1, u":"), itemsOf(call.p2, u":"), itemsOf(call.p3, u":")};
    // The third pair has two uses: its target is the state that decides about the row, and it is
    // itself restored with the others.
    const Column state = Column::byName(grid, pairs[2][0]);
    for (int row = 1, last = lastRowToFill(call); row <= last; ++row) {
        const QString now = sqlserver::withPersianLetters(state.text(row));
        if (!rule.everyRow && !now.isEmpty() && now != sent && now != u"BedF20") continue;
        // The state was read before these copies, so overwriting it can't affect the decision for
        // this row. In the selective form, a row that gets back another state is passed over by
        // the next run.
        for (const Items& pair : pairs) copyCell(grid, row, pair[0], pair[1]);
    }
}

struct TranslationRule {
    bool everyRow = false;  // all rows with a code; false: the current row
};

// Code, group and targets are matched by position. With "Code-X-Y", groups "a:b-c:d" and codes
// "1-2", a row with code 2 finds place 1, takes the group "c:d", and gets c in X and d in Y.
void translateCodes(EntryCall& call, const TranslationRule& rule) {
    static constexpr Phrase wrongCode{u"اطلاعات وارد شده صحیح نمی باشد", u"This value is not in the list",
                                      u"البيانات المدخلة غير صحيحة"},
        error{u"خطا", u"Error", u"خطأ"};
    GridTable& grid = call.grid();
    if (TZyColumn* held = call.entry.eventColumn()) held->IsMove = true;
    // Set before the lookup, so the script gets the current cell's text even if the code is
    // refused.
    call.result = grid.Cell(grid.currentCol(), call.row()).AsString();
    const Items names = itemsOf(call.p1, u"-"), groups = itemsOf(call.p2, u"-"), codes = itemsOf(call.p3, u"-");
    const Column key = Column::byName(grid, names[0]);
    const int first = rule.everyRow ? 1 : call.row(), last = rule.everyRow ? lastRowToFill(call) : first;
    for (int row = first; row <= last; ++row) {
        // Rows without a code are passed over only when all rows are worked. For the single row,
        // an empty code is looked up like any other.
        if (rule.everyRow && key.text(row).isEmpty()) continue;
        const qsizetype at = placeOf(codes.all(), key.text(row));
        // The first unknown code ends the loop. Rows above it have already been filled and keep
        // their new values.
        if (at < 0)
            return reject(call, Refuse::holdAndStop,
                          {.text = wrongCode, .row = rule.everyRow ? row : 0, .title = error});
        const Items values = itemsOf(groups[at], u":");
        // Four names mean a code column and three targets; otherwise two targets are filled. Each
        // group must have a value for every target.
        for (int target = 1; target < (names.size() == 4 ? 4 : 3); ++target)
            grid.SetByName(names[target], row, values[target - 1]);
    }
}

constexpr auto threePairs = "target:source; target:source; state:source";
constexpr auto translation = "code column-target-target[-target]; a:b[:c] for each code, joined by \"-\"; code[-code…]";

}  // namespace

// The ReplaceLastV and SetType pairs share their functions; only the rule given here decides
// between selected rows and all of them.
extern const Commands entryKindCommands = {
    {"CopyResid", In::PlainEntries, "kind column; kind[-kind…]; target:source or target:0",
     "Copies a column in the rows of these kinds", copyForKinds, threePacked},
    {"ChangeCode", In::PlainEntries, "kind column; kind[-kind…]; four times target-source",
     "Each target takes its source; in rows of these kinds the first two and the last two change over",
     swapSidesForKinds, threePacked},
    {"ReplaceLastV", In::PlainEntries, threePairs,
     "Rows whose state is empty or \"sent\" take their earlier values again", with(restoreStates, {})},
    {"ReplaceLastV", In::TabbedEntry, threePairs, "All rows take their earlier values again",
     with(restoreStates, {.everyRow = true})},
    {"SetType", In::PlainEntries, translation, "The row's code fills the targets; an unknown one is refused",
     with(translateCodes, {})},
    {"SetTypeGrid", In::PlainEntries, translation,
     "In every row that has a code, it fills the targets; an unknown one is refused",
     with(translateCodes, {.everyRow = true}), threePacked},
};
