#include "forms/document/CardMoney.h"

#include "actions/engines/messages/Refusals.h"
#include "actions/engines/payments/StoredPayments.h"
#include "catalog/DocumentKinds.h"
#include "catalog/OwnQueries.h"
#include "comm/terminal/UnsavedPayments.h"
#include "forms/document/DocumentCall.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase wasGivenBack{
    u"کارت‌خوان برای این برگه %1 گرفته است و اکنون فقط %2 پرداخت با کارت نوشته شده.\rآیا کارت‌خوان %3 را پس داده است؟\rبا «خیر» "
    u"پرداخت با کارت می‌ماند.",
    u"The card terminal took %1 for this document, and only %2 is said to be paid by card now.\rDid the terminal give "
    u"%3 back?\rWith No it stays paid by card.",
    u"أخذ جهاز البطاقات %1 عن هذا المستند، والمكتوب الآن %2 فقط.\rهل أعاد الجهاز %3؟\rمع «لا» يبقى مدفوعا بالبطاقة."};

bool keepsPayments(const DocumentCall& call) {
    return sameName(call.form.BaseTable, u"Factor");
}

}  // namespace

CardMoney CardMoney::read(const QString& column) {
    CardMoney money;
    if (column.isEmpty()) return money;
    money.field = column.section(u' ', 0, 0);
    for (const auto& [id, amount] : paymentsIn(column)) money.payments.push_back({id, amount, true});
    money.taken = money.sum();
    return money;
}

QString CardMoney::column() const {
    QStringList texts;
    for (const Payment& payment : payments) texts << payment.id + u'=' + payment.amount.text();
    return texts.isEmpty() ? QString() : field + u' ' + texts.join(u';');
}

bool CardMoney::has(const QString& id) const {
    return std::ranges::find(payments, id, &Payment::id) != payments.end();
}

Amount CardMoney::sum() const {
    Amount all;
    for (const Payment& payment : payments) all += payment.amount;
    return all;
}

void CardMoney::keepOnly(Amount amount) {
    for (Payment& payment : payments) {
        payment.amount = std::min(payment.amount, amount);
        amount -= payment.amount;
    }
    std::erase_if(payments, [](const Payment& payment) { return payment.amount.isZero(); });
}

bool mayLowerCard(const DocumentCall& call) {
    CardMoney& card = call.state.card;
    if (card.payments.empty() || !call.hasHeader(card.field)) return true;
    const Amount taken = card.sum(), stated = std::max(amountOrZero(call.header(card.field)), Amount());
    if (stated >= taken) return true;
    const auto shown = [](const Amount& amount) { return FormatThousands(amount.text()); };
    if (!confirm(wasGivenBack.text().arg(shown(taken), shown(stated), shown(taken - stated)))) {
        call.setHeader(card.field, taken.text());
        return false;
    }
    const std::vector<CardMoney::Payment> before = card.payments;
    card.keepOnly(stated);
    for (UnsavedPayment& noted : unsavedPayments({})) {
        if (std::ranges::find(before, noted.id, &CardMoney::Payment::id) == before.end()) continue;
        const auto kept = std::ranges::find(card.payments, noted.id, &CardMoney::Payment::id);
        noted.amount = kept == card.payments.end() ? Amount() : kept->amount;
        noted.amount.isZero() ? void(dropPayment(noted.id)) : changeNoted(noted);
    }
    return true;
}

void adoptTypedPayment(DocumentCall& call) {
    CardMoney& card = call.state.card;
    if (!isSale(call.form) || !call.hasHeader(card.field)) return;
    const Amount typed = amountOrZero(call.header(card.field)) - card.inField - card.sinceStored();
    if (typed <= Amount()) return;
    for (const UnsavedPayment& payment : unsavedPayments(call.header(u"SubjectName"))) {
        if (payment.amount != typed || card.has(payment.id) || isOthers(call, payment)) continue;
        card.payments.push_back({payment.id, payment.amount});
        call.state.rest.end(card.field);
        return;
    }
}

void cardMoneyStored(DocumentCall& call) {
    CardMoney& card = call.state.card;
    for (CardMoney::Payment& payment : card.payments) {
        if (!std::exchange(payment.isStored, true)) dropPayment(payment.id);
        payment.held.reset();
    }
    card.inField = amountOrZero(call.header(card.field));
    card.taken = card.sum();
    if (card.denied.isEmpty()) return;
    for (UnsavedPayment& payment : unsavedPayments({})) {
        if (!card.denied.contains(payment.id)) continue;
        payment.isSettled = true;
        changeNoted(payment);
    }
}

void releaseCardMoney(const DocumentCall& call, const QString& documents, bool keepsHeaders) {
    if (keepsPayments(call)) releasePayments(documents, keepsHeaders);
}

bool isOthers(const DocumentCall& call, const UnsavedPayment& payment) {
    if ((payment.isSettled && payment.wasNamed) || PaymentInProgress::is(payment.id)) return true;
    if (!keepsPayments(call) || companyQuery().ExecSQL(sql("Select Top 1 FactorId From Factor Where CardPaid Like %s",
                                                           u'%' + payment.id + u'%')) == 0)
        return false;
    dropPayment(payment.id);  // a stored sale has the payment, so it is no longer an open one
    return true;
}
