// "10 % off": an amount that is typed as a percentage becomes that share of a sum, which is what is stored and printed.
// It goes on following the sum, since the goods may still be corrected, until the document is saved or somebody types
// into its field again.
#include "actions/Command.h"
#include "actions/engines/rows/Column.h"
#include "catalog/PaperFields.h"
#include "forms/document/commands/LookUps.h"
#include "forms/document/commands/payments/PaidAmounts.h"
#include "session/Services.h"
#include "toolkit/table/TypedKeys.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/TypedNumber.h"

namespace {

constexpr Phrase nothingYet{u"نخست کالاها را وارد کنید، سپس درصد را: %1",
                            u"Enter the goods first, and then the percentage: %1", u"أدخل الأصناف أولا ثم النسبة: %1"},
    isInPrices{u"کالای برگشتی به قیمتی است که پرداخت شده؛ تخفیف فاکتورش در این قیمت هست",
               u"Goods that come back cost what was paid for them: the discount of their bill is in the price already",
               u"سعر المرتجع هو ما دفع فيه: خصم فاتورته محسوب في السعر"};

// A return that names no invoice proposes for each piece what it came to on its bill.
bool hasPaidPrices(const DocumentCall& call) {
    const Column invoice = Column::byField(call.grid(), goodsFrom::invoice);
    for (const int row : call.grid().dataRows())
        if (isReturn(call) && invoice.text(row).isEmpty()) return true;
    return false;
}

void takeShare(DocumentCall& call) {
    const QString field = call.p1.section(u'.', -1), typed = call.header(field);
    QHash<QString, Amount>& percentages = call.state.typed.percentages;
    const Amount sum = amountOf(call, call.p2);
    if (isPercentage(typed) && sum.isZero()) {
        call.setHeader(field, typedKeys().entered);
        return ShowInfoBox(nothingYet.text().arg(typed));
    }
    if (isPercentage(typed) && hasPaidPrices(call)) ShowAlert(isInPrices);
    if (isPercentage(typed)) percentages[field.toLower()] = amountOrZero(typed.chopped(1));
    const auto percentage = percentages.constFind(field.toLower());
    if (percentage != percentages.cend())
        call.run("Math", call.p1, QStringLiteral("[%1]*[%2]/[100]").arg(call.p2, percentage->text()));
}

}  // namespace

extern const Commands documentPercentageCommands = {
    {"TakePercentage", In::Documents, "Master.amount; sum",
     "An amount that was typed as a percentage is that share of the sum, and follows it until the save", takeShare},
};
