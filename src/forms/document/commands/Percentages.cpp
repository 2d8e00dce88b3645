/*
 * Keeps header amounts that were typed as percentages equal to that share of their sum.
 * findPercentages pairs each such amount with its percentage column, its sum and its editor in
 * call.state.percentages, and the later calls work on that list, so it has to run first.
 * readPercentages and copyPercentages decide from stored numbers whether a percentage really made
 * the amount, while takeTypedPercentage takes the user's word for it. followSums then recalculates
 * an amount when the text of its sum has changed.
 */
#include "forms/document/commands/Percentages.h"

#include "actions/Command.h"
#include "actions/engines/rows/Column.h"
#include "catalog/PaperFields.h"
#include "catalog/formulas/Formula.h"
#include "formbuilder/editors/PanelWalk.h"
#include "formbuilder/editors/ZyMultiEdit.h"
#include "formbuilder/layout/ColumnRole.h"
#include "formbuilder/layout/FormBuilders.h"
#include "forms/document/DocumentLoading.h"
#include "forms/document/commands/payments/PaidAmounts.h"
#include "session/Services.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"
#include "toolkit/values/TypedNumber.h"

namespace {

constexpr Phrase percent{u"%1٪", u"%1%", u"%1٪"},
    isInPrices{u"کالای برگشتی به قیمتی است که پرداخت شده؛ تخفیف فاکتورش در این قیمت هست",
               u"Goods that come back cost what was paid for them: the discount of their bill is in the price already",
               u"سعر المرتجع هو ما دفع فيه: خصم فاتورته محسوب في السعر"};

// A shop's own form that is older than percentages doesn't say that its discount takes one. A form that has the
// discount's percentage as a field of its own adds both up.
bool takesPercentage(const DocumentCall& call, const TZyColumn& field) {
    if (field.ColumnType != EtCurency || field.RowTops() == 0 || field.ReadOnly) return false;
    const bool isDiscount = sameName(field.FieldName, u"T0") && call.hasHeader(u"SumFactor");
    return field.Editmask.contains(u'%') ||
           (isDiscount && !call.hasHeader(u"T0D") && !call.hasHeader(u"T0DR") && !call.hasHeader(u"Takhfif"));
}

// Column of the books with the percentage of a discount or charge: T0D, H0D, DT1, DH1.
QString percentageField(const QString& amount) {
    return amount.endsWith(u'0') ? amount + u'D' : u'D' + amount.mid(1);
}

// Finds the percentage column in the header or adds a hidden one, so the list has a place for the
// percentage even on forms without that field. If the base table lacks the column too, it is
// marked as calculated.
TZyColumn& percentageOf(const DocumentCall& call, const QString& amount) {
    const QString name = percentageField(amount);
    if (TZyColumn* known = call.headerField(name)) return *known;
    TZyColumn& added = call.form.MasterColumn.AddItem(name, name, {}, EtNumber);
    added.DisplayName = name;
    added.setVisible(false);
    if (!hasColumn(call, call.form.BaseTable, name)) added.FieldKind = fkCalculated;
    return added;
}

// 10 percent of 250000 is 25000 before asInvoiced. Checking and recalculating both go through
// here, so they agree on how a share is rounded.
Amount shareOf(const Amount& sum, const Amount& percentage) {
    return asInvoiced(sum * percentage / Amount(100));
}

// Decimals may have been cut off by the settings of another day.
bool isShare(const Amount& amount, const Amount& sum, const Amount& percentage) {
    // A difference below 1 is accepted: 10 percent of 1234 is 123.4, and a stored 123 still counts
    // as that share. A percentage of zero is refused first, or else an amount of 0 would pass as
    // its share.
    return !percentage.isZero() && magnitude(amount - shareOf(sum, percentage)) < Amount(1);
}

Amount amountIn(const TZyColumn* field) {
    return amountOrZero(field->Value());
}

// Both halves are needed: a typed plain amount leaves isAmounts true but the percentage empty, and
// a stored percentage that doesn't fit the amount leaves isAmounts false.
bool isInForce(const PercentageOfSum& known) {
    return known.isAmounts && !amountIn(known.percentage).isZero();
}

// Notes the sum as text, which followSums compares to tell whether the amount is out of date. The
// text beside the editor is emptied when the percentage has no effect, so an old one doesn't
// linger.
void show(PercentageOfSum& known) {
    known.computedFor = known.sum->Value();
    const QString typed = known.percentage->Value().trimmed();
    if (known.field) known.field->setBeside(isInForce(known) ? percent.text().arg(typed) : QString());
}

// Overwrites the amount only while the percentage is in force; an amount typed as such stays
// untouched when its sum changes.
void follow(PercentageOfSum& known) {
    if (isInForce(known)) known.amount->setValue(shareOf(amountIn(known.sum), amountIn(known.percentage)).text());
    show(known);
}

// Null if no panel has a ZyMultiEdit for the field; show() then leaves out the text beside it.
TZyMultiEdit* editorOf(const DocumentCall& call, const TZyColumn& field) {
    TZyMultiEdit* found = nullptr;
    const auto isElse = [&](ColumnEditor& editor) {
        if (&editor.column() == &field) found = dynamic_cast<TZyMultiEdit*>(&editor);
        return !found;
    };
    forEachEditor(call.window.panels().masterTop, isElse) && forEachEditor(call.window.panels().masterBottom, isElse);
    return found;
}

// A return that names no invoice proposes for each piece what it came to on its bill.
bool hasPaidPrices(const DocumentCall& call) {
    const Column invoice = Column::byField(call.grid(), goodsFrom::invoice);
    for (const int row : call.grid().dataRows())
        if (isReturn(call) && invoice.text(row).isEmpty()) return true;
    return false;
}

}  // namespace

// Starts the list afresh. Its entries point to columns of the form, so these must stay in place
// for as long as the list is used.
void findPercentages(const DocumentCall& call) {
    call.state.percentages.clear();
    TZyColumnList& header = call.form.MasterColumn;
    // The count is taken before the loop because percentageOf may add columns to this same list;
    // the added ones are not visited.
    for (int index = 0, count = header.columnCount(); index < count; ++index) {
        TZyColumn& amount = header.column(index);
        if (!takesPercentage(call, amount)) continue;
        const QString named = roleOf(amount).shareOf;
        TZyColumn* sum = call.headerField(named.isEmpty() ? QStringLiteral("SumFactor") : named);
        if (!sum) continue;
        // The mark in the mask also makes takesPercentage recognise the field by its mask from now
        // on.
        if (!amount.Editmask.contains(u'%')) amount.Editmask += u'%';
        call.state.percentages.push_back({&amount, &percentageOf(call, amount.FieldName), sum, editorOf(call, amount)});
    }
}

void readPercentages(const DocumentCall& call) {
    for (PercentageOfSum& known : call.state.percentages) {
        // With a sum of 200000 and a percentage of 10, a stored 20000 is in force and 15000 is
        // not. Only show() follows, so reading a document never changes its amounts.
        known.isAmounts = isShare(amountIn(known.amount), amountIn(known.sum), amountIn(known.percentage));
        show(known);
    }
}

// "10%" stores 10 as the percentage and lets follow() work out the amount. "5000" empties the
// percentage, so follow() leaves the typed amount alone.
void takeTypedPercentage(const DocumentCall& call, const TZyColumn& field) {
    const auto known = std::ranges::find(call.state.percentages, &field, &PercentageOfSum::amount);
    if (known == call.state.percentages.end()) return;
    const QString typed = field.Value().trimmed();
    if (isPercentage(typed) && hasPaidPrices(call)) ShowAlert(isInPrices);
    known->isAmounts = true;
    known->percentage->setValue(isPercentage(typed) ? amountOrZero(typed.chopped(1)).text() : QString());
    if (isPercentage(typed)) known->amount->setValue({});  // "0%" is no discount
    call.state.typed.add(*known->percentage);
    follow(*known);
}

void copyPercentages(const DocumentCall& call, const TZyQuery& header, const QStringList& fields) {
    for (PercentageOfSum& known : call.state.percentages) {
        const QString percentage = known.percentage->FieldName;
        if (!fields.contains(known.amount->FieldName, Qt::CaseInsensitive) || !header.hasField(percentage)) continue;
        const auto stored = [&](const QString& name) { return amountOrZero(header.text(name)); };
        // Checked against the other header's own sum, since this document's may differ. If 20000
        // was 10 percent of 200000 there, a sum of 50000 here makes the amount 5000.
        known.isAmounts = isShare(stored(known.amount->FieldName), stored(known.sum->FieldName), stored(percentage));
        known.percentage->setValue(known.isAmounts ? header.text(percentage) : QString());
        follow(known);
    }
}

void followSums(const DocumentCall& call) {
    for (PercentageOfSum& known : call.state.percentages)
        if (known.sum->Value() != known.computedFor) follow(known);
}

bool followsSum(const DocumentCall& call, QStringView amount) {
    return std::ranges::any_of(call.state.percentages, [&](const PercentageOfSum& known) {
        return sameName(known.amount->FieldName, amount) && isInForce(known);
    });
}

// The step does nothing when the script runs. findPercentages gets the name of the sum through
// roleOf.
extern const Commands documentPercentageCommands = {
    {"TakePercentage", In::Documents, "Master.amount; sum",
     "As a step of an amount's exit script it names the sum that a percentage typed there is a share of. Without one that "
     "is SumFactor",
     [](Call&) {}},
};
