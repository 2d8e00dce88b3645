// The numbers that are missing among invoices or vouchers, a row each.
#include "actions/ScriptError.h"
#include "forms/list/engines/Figures.h"

namespace {

// Without `first` the series begins with its lowest number.
std::vector<qint64> gapsOf(TZyQuery numbers, std::optional<qint64> first) {
    static constexpr Phrase tooMany{u"پیش از شماره %1 بیش از یک میلیون شماره جا افتاده است",
                                    u"More than a million numbers are missing before %1",
                                    u"أكثر من مليون رقم ناقص قبل الرقم %1"};
    // Bounds the result as a whole and not a single gap, because the test below includes the gaps
    // already found.
    constexpr qint64 mostGaps = 1'000'000;
    std::vector<qint64> gaps;
    // The numbers must come in ascending order. For 3, 5, 8 without `first`, expected starts at 3
    // and the gaps are 4, 6 and 7; with `first` 1 they are 1, 2, 4, 6 and 7.
    for (qint64 expected = first.value_or(CleanTextToInt64(numbers.text(0))); !numbers.atEnd(); numbers.next()) {
        const qint64 number = CleanTextToInt64(numbers.text(0));
        // Tests the size that the list is about to reach, before the loop below fills it. With 2
        // gaps so far, expected 8 and number 10, that is 4.
        if (qint64(gaps.size()) + number - expected > mostGaps) throw ScriptError(tooMany.text().arg(number));
        while (expected < number) gaps.push_back(expected++);
        // A number below the start, such as 0 when the series begins at 1, must not pull expected
        // back.
        expected = std::max(expected, number + 1);
    }
    return gaps;
}

void listGaps(GridTable& grid, const QString& field, const QString& table, const QString& condition,
              std::optional<qint64> first) {
    // The brackets round the condition keep an Or inside it from getting round the test for Null.
    const std::vector<qint64> gaps =
        gapsOf(companyRecords(sql("Select Distinct %c From %c Where (%c) And %c Is Not Null Order By %c", field, table,
                                  condition, field, field)),
               first);
    const Column target = Column::byField(grid, field);
    const BulkWrite writing(grid);
    // A rowCount of 2 means a single data row, which is overwritten. Otherwise the gaps go behind
    // the last row: with a rowCount of 6, three gaps fill rows 6 to 8.
    int row = grid.rowCount() == 2 ? 1 : grid.rowCount();
    growTo(grid, row + int(gaps.size()) - 1);
    for (const qint64 number : gaps) target.set(row++, QString::number(number));
}

void listInvoiceGaps(ListCall& call) {
    // What a script or the filter has stored is a condition; what somebody typed stays a text.
    const QString condition = ResolveFormTokensInSql(call.form, u'[' + call.p2.trimmed() + u']');
    listGaps(call.grid(), "FactorNum", sql("%i", call.value(call.p1).trimmed()),
             call.form.ExpandSqlText(condition, true), std::nullopt);
}

struct VoucherGapRule {
    const char* table = "Sanads";
};

// The series starts at 1, so numbers missing before the year's first voucher are listed too.
// Invoices start at their lowest number instead.
void listVoucherGaps(ListCall& call, const VoucherGapRule& rule) {
    listGaps(call.grid(), "SanadNum", rule.table, inActiveYear(), 1);
}

}  // namespace

extern const Commands listNumberGapCommands = {
    {"EmptyFactor",
     In::PlainLists,
     "value with the table; value with the condition",
     "Lists the numbers missing between the first invoice and the last",
     listInvoiceGaps,
     {.least = 2, .most = 2, .trims = true}},
    {"EmptyAsnad", In::List, "", "Lists the year's numbers that no voucher has", with(listVoucherGaps, {})},
    {"EmptyDoc", In::List, "", "Lists the year's voucher numbers that have no lines",
     with(listVoucherGaps, {.table = "Documents"})},
};
