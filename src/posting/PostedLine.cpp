/*
 * Turns the exact debit and credit of each line into the amounts in its record and evens out what
 * rounding does to the voucher's balance. storeAmounts() writes the amounts, restoreExactSums()
 * may change the exact amounts and stores them anew, and spreadRounding() afterwards touches just
 * the texts in the records. Hence spreadRounding() comes last: a later storeAmounts() would
 * overwrite its corrections.
 */
#include "posting/PostedLine.h"

#include "posting/RecordItems.h"
#include "session/NumberFormat.h"
#include "toolkit/values/AmountRules.h"

#include <algorithm>
#include <cmath>

namespace {

const QString bedehkar = QStringLiteral("Bedehkar");
const QString bestankar = QStringLiteral("Bestankar");

// Line whose amount may best be changed by one unit to make debit and credit equal.
struct Candidate {
    TDualItem* item = nullptr;
    Amount error;  // exact amount less the written amount
};

// The comparison is strict and `best` starts with an error of 0. So a line without an error in the
// wanted direction isn't chosen, and among equal errors the earlier line stays.
void consider(Candidate& best, PostedLine& line, const QString& side, Amount exact, bool raise) {
    const Amount error = exact - amountOrZero(line.record.ByName(side));
    if (raise ? error > best.error : error < best.error) best = {line.record.ItemByName(side), error};
}

// With roundSanad 0, 10.9 becomes 10, not 11. Positive amounts then have no negative error, and
// spreadRounding() can only raise lines.
QString voucherAmount(Amount amount) {
    const int decimals = numberFormat().roundSanad;
    return (decimals == 0 ? amount.truncated() : amount.rounded(decimals)).text();
}

}  // namespace

bool PostedLine::hasAmounts() const {
    const QStringView names[] = {u"BedehkarEx", u"BestankarEx", bedehkar, bestankar};
    return std::ranges::any_of(names, [this](QStringView name) { return !amountOrZero(record.ByName(name)).isZero(); });
}

void PostedLine::storeAmounts() {
    setItem(record, bedehkar, voucherAmount(debit), ftInteger);
    setItem(record, bestankar, voucherAmount(credit), ftInteger);
}

VoucherTotals ruleTotals(const PostedLines& lines) {
    VoucherTotals totals;
    for (const PostedLine& line : lines) {
        totals.debit += line.debit;
        totals.credit += line.credit;
    }
    return totals;
}

VoucherTotals writtenTotals(const PostedLines& lines) {
    VoucherTotals totals;
    for (const PostedLine& line : lines) {
        if (!line.isWritten()) continue;
        totals.debit += amountOrZero(line.record.ByName(bedehkar));
        totals.credit += amountOrZero(line.record.ByName(bestankar));
    }
    return totals;
}

// All or nothing: the decimals return only if they balance the voucher exactly. Example: rows
// credit 10.4 twice, and a total of 20.8 was rounded to a debit of 21, with -0.2 in roundedOff. 21
// - 0.2 equals 20.8, so the debit is corrected.
void restoreExactSums(PostedLines& lines) {
    VoucherTotals exact = ruleTotals(lines);
    if (exact.balanced()) return;
    for (const PostedLine& line : lines) {
        exact.debit += line.roundedOff.debit;
        exact.credit += line.roundedOff.credit;
    }
    if (!exact.balanced()) return;
    for (PostedLine& line : lines) {
        if (line.roundedOff.debit.isZero() && line.roundedOff.credit.isZero()) continue;
        line.debit += line.roundedOff.debit;
        line.credit += line.roundedOff.credit;
        line.storeAmounts();
        // hasAmounts() reads the record, so storeAmounts() must run first. Lines that are Merged
        // or Refused keep their state.
        if (line.state == LineState::Empty && line.hasAmounts()) line.state = LineState::Written;
        if (line.isWritten() && !line.hasAmounts()) line.state = LineState::Empty;
    }
}

// Example without decimals: debits 10.6 and 10.4 are cut to 10 and 10 against a credit of 21. The
// difference is -1, and the line with error 0.6 is raised to 11. Rules that don't balance by
// themselves are left alone, as that isn't a matter of rounding.
void spreadRounding(PostedLines& lines, int decimals) {
    if (!ruleTotals(lines).balanced()) return;
    const Amount unit(std::pow(10, -decimals));
    const VoucherTotals totals = writtenTotals(lines);
    Amount difference = totals.debit - totals.credit;
    while (difference >= unit || difference <= -unit) {
        const bool debitIsHigh = difference > Amount();
        Candidate lower, raise;  // best line to lower on the side with more, and to raise on the side with less
        for (PostedLine& line : lines) {
            if (!line.isWritten()) continue;
            consider(lower, line, debitIsHigh ? bedehkar : bestankar, debitIsHigh ? line.debit : line.credit, false);
            consider(raise, line, debitIsHigh ? bestankar : bedehkar, debitIsHigh ? line.credit : line.debit, true);
        }
        const bool raises = raise.error >= -lower.error;
        const Candidate& chosen = raises ? raise : lower;
        // Without any candidate both errors are 0, so `raises` is true and `raise` has no item.
        if (!chosen.item) return;  // no line has a rounding error that makes up for the difference
        const Amount written = chosen.item->Value.isEmpty() ? Amount() : *Amount::parse(chosen.item->Value);
        chosen.item->Value = (raises ? written + unit : written - unit).text();
        difference += debitIsHigh ? -unit : unit;
    }
}
