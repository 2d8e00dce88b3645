/*
 * Checks rows before they are saved or posted, looking for keys that repeat and for codes that may
 * not be used. Both public functions end in the same search for repeats and differ in the rows
 * they give it and in the repeats they excuse. Before posting, rows that would give no line are
 * dropped first, then codes are checked, and repeats are looked for only if no code was refused.
 * The first problem found is reported and ends the check.
 */
#include "forms/entry/engines/CodeChecks.h"

#include "actions/engines/codes/CodeGate.h"
#include "catalog/Definition.h"
#include "formbuilder/layout/ColumnRole.h"
#include "forms/entry/engines/EntryRows.h"
#include "forms/entry/engines/Guards.h"
#include "forms/entry/engines/LoadedState.h"
#include "posting/PostingRules.h"
#include "sqlserver/Collation.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase standsTwice{u"«%1» در ردیف %2 هم هست", u"\"%1\" stands in row %2, too",
                             u"«%1» موجود في السطر %2 أيضا"};

using MayRepeat = std::function<bool(int row, int earlier)>;

bool areUnique(const EntryCall& call, const std::vector<int>& rows, const MayRepeat& mayRepeat) {
    const GridTable& grid = call.grid();
    for (int index = 1; index < grid.columnCount(); ++index) {
        // The columns that form the key together with this one. An empty list means that the
        // column has no such rule, and the loop then runs over no rows.
        const std::vector<int> columns = uniqueColumnsOf(grid.column(index));
        QHash<QString, int> earlier;
        for (const int row : columns.empty() ? std::vector<int>() : rows) {
            QStringList texts;
            for (const int column : columns) texts << sqlserver::withPersianLetters(grid.cell(column, row).trimmed());
            const QString text = grid.cell(index, row).trimmed();
            // The line break keeps the parts apart, so "1" with "23" differs from "12" with "3". A
            // new key starts at 0, which is no data row, and the exchange leaves the present row
            // for the next comparison: with equal keys in rows 2, 5 and 9, row 5 is held against 2
            // and row 9 against 5.
            const int other = text.isEmpty() ? 0 : std::exchange(earlier[texts.join(u'\n')], row);
            if (other == 0 || mayRepeat(row, other)) continue;
            reject(call, Refuse::saveCheck,
                   {standsTwice.text().arg(text).arg(other), grid.column(index).FieldName, row});
            return false;
        }
    }
    return true;
}

// A row whose amounts are all 0 gives no line.
bool givesLines(const GridTable& grid, const std::vector<TDualList>& rules, int row) {
    return std::ranges::any_of(rules, [&](const TDualList& rule) {
        const QString debit = rule.ByName(u"Bedehkar").trimmed();
        const int amount = grid.fieldIndex(debit.isEmpty() ? rule.ByName(u"Bestankar").trimmed() : debit);
        // A rule whose amount field isn't in the grid counts as giving a line, since its amount
        // can't be seen to be zero here.
        return isRowRule(rule) && (amount < 0 || !amountOrZero(grid.cell(amount, row)).isZero());
    });
}

std::vector<int> bookedRows(const EntryCall& call) {
    const std::shared_ptr<const Definition> stored = designOf(call.form);
    std::vector<int> rows = savableRows(call.grid());
    // Without a stored definition there are no rules to judge by, and all savable rows stay.
    if (stored) std::erase_if(rows, [&](int row) { return !givesLines(call.grid(), stored->rules, row); });
    return rows;
}

}  // namespace

bool areKeysUnique(const EntryCall& call) {
    // Both rows must be unchanged. A stored row that meets a new or edited one with the same key
    // is still refused.
    return areUnique(call, savableRows(call.grid()),
                     [&](int row, int earlier) { return isAsStored(call, row) && isAsStored(call, earlier); });
}

bool mayBookCodes(const EntryCall& call, const QString& lines) {
    const std::vector<int> rows = bookedRows(call);
    // Counts the different ColumnNum values under which the document's stored lines hold this
    // code. A new document, or a table other than these two, gives 0.
    const auto linesOf = [&](const QString& table, const QString& code) {
        const bool areCoded = table == u"Subject" || table == u"SubjectFree";
        return lines.isEmpty() || !areCoded
                   ? 0
                   : call.books().ExecSQL(sql("Select Distinct ColumnNum From Documents Where (%c) And %i=%s", lines,
                                              table + "Code", code));
    };
    const auto refused = findRefusedCode(codesInRows(call.form, call.grid(), rows),
                                         [&](const CodeToSave& code) { return linesOf(code.table, code.code) > 0; });
    if (refused) reject(call, Refuse::saveCheck, *refused);
    return !refused && areUnique(call, rows, [&](int row, int) {
        // A repeated account passes if the stored lines already have it under several columns: two
        // columns give 2 and excuse the repeat, one gives 1 and doesn't.
        return linesOf("Subject", call.grid().GetByField(u"SubjectCode", row).trimmed()) > 1;
    });
}
