// Commands that add up the rows of a document: by unit, into variables, of ticked rows and of gifts.
#include "actions/Command.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/Ticks.h"
#include "forms/document/DocumentCall.h"
#include "session/Texts.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/SameWords.h"
#include "toolkit/values/Texts.h"

#include <algorithm>

namespace {

// Each handler walks the data rows of the call's grid, adds up amounts and hands the result over
// as text: to a value, to a variable or to the tool strip. Which columns and values are meant
// comes from the call's parameters. The table at the end ties command names to handlers, and
// several commands share one handler that a small rule struct adjusts. No handler keeps a sum for
// the next call, so each run starts from zero.
constexpr Phrase andWord{u" و ", u" and ", u" و "};

struct UnitRule {
    // goods have three units, whose names stand in the columns that the second parameter lists; false: two units
    bool threeLevels = false;
    int longest = 100;  // most letters of the text, which is cut at its beginning; 0: any length
};

// The order in a list of levels matters: sumByUnit takes the last one as the main unit.
struct UnitLevel {
    Column count, unit;
};

// Columns for the quantity and the name of each unit of an item, the main unit last.
std::vector<UnitLevel> unitLevels(const Call& call, const UnitRule& rule) {
    const auto level = [&](QStringView count, QStringView unit) {
        return UnitLevel{Column::byName(call.grid(), count), Column::byName(call.grid(), unit)};
    };
    // The quantity columns are fixed; only with three levels do the unit names come from columns
    // that the call lists.
    if (!rule.threeLevels) return {level(u"FCountK", u"MaterialUnit2"), level(u"FCountJ", u"MaterialUnit")};
    const Items units = itemsOf(call.p2, u"-");
    return {level(u"FCountK", units[0]), level(u"FCountB", units[1]), level(u"FCountJ", units[2])};
}

// With 2 box and 3 piece in one row and 1 box in the next, the value becomes "3 box and 3 piece".
void sumByUnit(Call& call, const UnitRule& rule) {
    const std::vector<UnitLevel> levels = unitLevels(call, rule);
    const Column whole = Column::byName(call.grid(), u"FCount");
    // Keeps the units in the order in which they first appear, as the hash has no order of its
    // own.
    QStringList units;
    QHash<QString, Amount> sums;
    const auto add = [&](const QString& unit, Amount count) {
        // Without this, a unit that a row doesn't use would get an entry of its own.
        if (count.isZero()) return;
        if (!sums.contains(unit)) units << unit;
        sums[unit] += count;
    };
    for (const int row : call.grid().dataRows()) {
        Amount parts;
        for (const UnitLevel& level : levels) parts += level.count.amount(row);
        // A row without quantities by unit counts with FCount under its main unit. In other rows
        // FCount is left out, or the goods would be counted twice.
        if (parts.isZero())
            add(levels.back().unit.text(row), whole.amount(row));
        else
            for (const UnitLevel& level : levels) add(level.unit.text(row), level.count.amount(row));
    }
    QStringList entries;
    for (const QString& unit : units) entries << sums[unit].text() + u' ' + unit;
    const QString summary = entries.join(andWord.text());
    // The end of the text is kept. The test for 0 is needed because right(0) would give an empty
    // text.
    call.setValue(call.p3, rule.longest > 0 ? summary.right(rule.longest) : summary);
}

struct VariableRule {
    bool byKey = true;
    bool ticksOnly = false;  // rows without a tick in Fc19 don't count; at most three columns are summed, not four
};

void sumIntoVariables(Call& call, const VariableRule& rule) {
    const Items names = itemsOf(call.p1, u"-");
    const Column key = Column::byName(call.grid(), call.p2), tick = Column::byName(call.grid(), u"Fc19");
    const QString wanted = rule.byKey ? call.value(call.p3) : QString();
    // A fourth column counts only if exactly four are listed: of five names, just the first three
    // are summed.
    for (const QString& name : names.all().mid(0, names.size() == 4 && !rule.ticksOnly ? 4 : 3)) {
        const Column column = Column::byName(call.grid(), name);
        // The variable of a skipped name keeps its former value.
        if (name.isEmpty() || !column.exists()) continue;
        Amount sum;
        for (const int row : call.grid().dataRows())
            if ((!rule.byKey || sameWords(key.text(row), wanted)) && (!rule.ticksOnly || tick.text(row) == u"-"))
                sum += column.amount(row);
        // Also runs when no row matched, so a sum of zero replaces the former value.
        call.setValue("Variable." + name, FormatRoundNumber(WithDecimals, sum.toDouble()));
    }
}

void showTickedTotal(DocumentCall& call) {
    static constexpr Phrase summary{u"جمع کل :  %1/%2", u"Total:  %1/%2", u"المجموع:  %1/%2"};
    // A total of 12 over 3 ticked rows shows as "Total:  12/3"; the slash doesn't mean a division.
    const auto [total, count] = sumOfTicked(call.grid(), call.p1);
    call.view.showBalanceNote(summary.text().arg(total.rounded(4).text()).arg(count));
}

void listGifts(Call& call) {
    const Column discount = Column::byName(call.grid(), call.p3), price = Column::byName(call.grid(), u"Price");
    QStringList rows;
    Amount total;
    for (const int row : call.grid().dataRows()) {
        // Compares text, not numbers: a cell with "100.0" is no gift here.
        if (discount.text(row) != u"100") continue;
        total += amountOrError(price.text(row), row);
        // Gifts in rows 2 and 5 give " 2 and 5".
        rows << QString::number(row);
    }
    // The list begins with a space, so that a report can set it right behind a word.
    call.setValue(call.p1, rows.isEmpty() ? QString() : QString(u' ' + rows.join(andWord.text())));
    call.setValue(call.p2, total.text());
}

}  // namespace

// Fields that an entry doesn't name keep the defaults of the rule struct, so changing a default
// changes these commands too. ExecUnit3V thus still cuts at 100 letters, and SetVarisbleSumTik
// asks for the key as well as the tick.
extern const Commands documentColumnSumCommands = {
    {"ExecUnit", In::Document, "(unused); (unused); value",
     "The value takes the total of each unit, as a text of up to 100 letters", with(sumByUnit, {})},
    {"ExecUnit", In::Document2, "(unused); (unused); value", "The value takes the total of each unit, as a text",
     with(sumByUnit, {.longest = 0})},
    {"ExecUnit3V", In::Document, "(unused); columns of the large-middle-main unit; value",
     "The value takes the total of each unit, for goods with three", with(sumByUnit, {.threeLevels = true})},
    {"SetVarisbleSum", In::Document, "column-column-column[-column]; key column; value of the key",
     "Sums each column over the rows with that key, into the variable of its name", with(sumIntoVariables, {})},
    {"SetVarisbleSumNoAnbar", In::Document, "column-column-column[-column]",
     "Sums each column into the variable of its name", with(sumIntoVariables, {.byKey = false})},
    {"SetVarisbleSumTik", In::Document, "column-column-column; key column; value of the key",
     "Sums each column over the rows with that key and a tick in Fc19, into the variable of its name",
     with(sumIntoVariables, {.ticksOnly = true})},
    {"showTick", In::Document, "column of ticks, column of amounts",
     "Shows total and number of the ticked rows in the tool strip", showTickedTotal},
    {"Hedie", In::Document, "value for the row numbers; value for the total; column of the discount",
     "Lists the rows that are given away at 100 percent, and sums their Price", listGifts},
};
