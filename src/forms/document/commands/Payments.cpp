// Commands for what is paid together with an invoice.
#include "actions/Command.h"
#include "actions/Script.h"
#include "actions/engines/messages/Refusals.h"
#include "comm/terminal/UnsavedPayments.h"
#include "forms/document/commands/LookUps.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase wasItPaid{
    u"این برگه به نام مشتری متفرقه بود و اکنون به نام «%1» است.\r«%2» %3: آیا واقعاً پرداخت شده است؟\rبا «خیر» این مبلغ "
    u"در حساب او باز می‌ماند.",
    u"This document was the walk-in customer's and is now that of \"%1\".\r\"%2\" %3: was it really paid?\rWith No the "
    u"amount stays open on the account.",
    u"كان هذا المستند للعميل النقدي وأصبح باسم «%1».\r«%2» %3: هل دفع فعلا؟\rمع «لا» يبقى المبلغ مفتوحا في حسابه."},
    wasItForThis{
        u"کارت‌خوان ساعت %2 مبلغ %1 را از «%3» برای فروشی گرفته که ذخیره نشده است.\rآیا برای همین فروش بود؟\rبا "
        u"«خیر» این مبلغ دوباره به کارت‌خوان فرستاده می‌شود.",
        u"At %2 the card terminal took %1 from \"%3\" for a sale that wasn't saved.\rWas it for this one?\rWith No "
        u"the amount is sent to the terminal again.",
        u"أخذ جهاز البطاقات من «%3» المبلغ %1 في الساعة %2 عن بيع لم يحفظ.\rهل كان عن هذا البيع؟\rمع «لا» يرسل المبلغ "
        u"إلى الجهاز من جديد."};

void holdUntilSaved(DocumentCall& call) {
    auto& held = call.state.untilSaved;
    for (const QString& field : itemsOf(call.p1, u","))
        if (std::ranges::find(held, field, &std::pair<QString, QString>::first) == held.end())
            held.emplace_back(field, call.header(field));
}

Amount paidIn(const DocumentCall& call, const QString& field) {
    return amountOrZero(call.header(field));
}

// Computed as scripts do it, so that it is rounded like the total.
void takeRest(DocumentCall& call, const QString& formula) {
    RestOfTotal& rest = call.state.rest;
    call.run("Math", "Master." + rest.amount, formula);
    rest.paid = paidIn(call, rest.amount);
    rest.byOther = paidIn(call, rest.other);
}

QString remainder(const RestOfTotal& rest) {
    return QStringLiteral("[Master.%1]-[Master.%2]").arg(rest.total, rest.other);
}

// Also of the total that is stored, when rows were corrected since.
bool isAll(const DocumentCall& call, const QString& amount, const QString& total) {
    const Amount paid = paidIn(call, amount);
    if (paid >= paidIn(call, total)) return true;
    if (call.state.FactorMode != FmEditMode || paid.isZero()) return false;
    TZyQuery stored = call.query();
    return stored.ExecSQL(sql("Select * From %c Where FactorId=%n", call.form.BaseTable, call.header(u"FactorId"))) >
               0 &&
           paid == amountOrZero(stored.text(amount)) && paid == amountOrZero(stored.text(total));
}

// Who has paid all of it the other way has changed his mind.
void payRest(DocumentCall& call) {
    RestOfTotal& rest = call.state.rest;
    rest = {
        .amount = call.p1.section(u'.', -1), .other = call.p2.section(u'.', -1), .total = call.p3.section(u'.', -1)};
    if (isAll(call, rest.other, rest.total)) call.run("Math", "Master." + rest.other, "[0]");
    takeRest(call, remainder(rest));
}

void followTotal(DocumentCall& call) {
    RestOfTotal& rest = call.state.rest;
    if (rest.amount.isEmpty()) return;
    const Amount otherChange =
        paidIn(call, rest.other) - rest.byOther;  // a save cuts the fraction of a typed amount off
    if (paidIn(call, rest.amount) != rest.paid || otherChange >= Amount(1) || otherChange <= Amount(-1)) {
        rest = {};
        return;
    }
    takeRest(call, paidIn(call, rest.other) > paidIn(call, rest.total) ? QStringLiteral("[0]") : remainder(rest));
}

// Nothing that is stored tells: a walk-in customer always pays at once.
void askWhetherPaid(DocumentCall& call) {
    const QString field = call.p1.section(u'.', -1), walkIn = call.value(call.p2).trimmed(),
                  party = call.header(u"SubjectCode"), asked = call.header(u"FactorId") + u' ' + party;
    const Amount paid = paidIn(call, field);
    if (call.state.FactorMode != FmEditMode || paid.isZero() || party == walkIn || call.state.paidByWalkIn == asked)
        return;
    TZyQuery stored = call.query();
    stored.ExecSQL(sql("Select SubjectCode From %c Where FactorId=%n", call.form.BaseTable, call.header(u"FactorId")));
    if (stored.text(u"SubjectCode").trimmed() != walkIn) return;
    const TZyColumn* column = call.form.MasterColumn.ColumnByField(field);
    if (confirm(wasItPaid.text().arg(call.header(u"SubjectName"), column ? column->Title.trimmed() : field,
                                     FormatThousands(paid.text()))))
        call.state.paidByWalkIn = asked;
    else
        call.setValue(call.p1, "0");
}

// Between the payment and the save much may happen: a refusal, Esc, the program's end.
void payAtTerminal(DocumentCall& call) {
    const QString field = call.p2.section(u'.', -1), toPay = "Variable.AtTerminal";
    Amount& taken = call.state.takenByCard;
    const Amount due = amountOf(call, call.p1) - taken;
    const QString payer = call.header(u"SubjectName");
    const auto unsaved = taken.isZero() ? unsavedPayment(due, payer) : std::nullopt;
    if (unsaved && confirm(wasItForThis.text().arg(FormatThousands(due.text()), unsaved->time, unsaved->payer))) {
        taken = due;
    } else if (taken.isZero() || !due.isZero()) {
        call.setValue(toPay, due.text());
        call.run("PcPosBeh", toPay);
        if (!documentFlags().ContinueScript) return;
        const Amount before = std::exchange(taken, taken + due);
        if (!before.isZero()) settlePayment(before, payer);
        notePayment(taken, payer);
    }
    std::erase_if(call.state.untilSaved, [&](const auto& held) { return held.first == field; });
}

}  // namespace

extern const Commands documentPaymentCommands = {
    {"UntilSaved", In::Documents, "header fields",
     "What the script writes into them from here on goes back, unless it saves the document", holdUntilSaved},
    {"PayRest", In::Documents, "amount; other amount; total",
     "The amount takes what the other one leaves of the total, or all, and FollowTotal keeps it so", payRest},
    {"FollowTotal", In::Documents, "",
     "The amount of PayRest follows the total, until another is typed or another document comes", followTotal},
    {"PayAtTerminal", In::Documents, "value name of the amount; header field",
     "Takes at the card terminal what it hasn't taken for the document yet; the field keeps its amount, saved or not",
     payAtTerminal},
    {"AskWhetherPaid", In::Documents, "amount; account of walk-in customers",
     "When their stored document is another customer's now, asks whether the amount was paid; else it becomes 0",
     askWhetherPaid},
};
