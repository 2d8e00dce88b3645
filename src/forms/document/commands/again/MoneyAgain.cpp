// Money that the party's papers have already: paid in the invoice and then received once more, or typed by two people.
#include "actions/Command.h"
#include "actions/engines/accounts/AccountFacts.h"
#include "actions/engines/messages/CountsTwice.h"
#include "actions/engines/payments/PaidBefore.h"
#include "actions/engines/rows/Column.h"
#include "catalog/DocumentKinds.h"
#include "forms/document/commands/LookUps.h"
#include "forms/document/commands/again/BookedAsCost.h"
#include "forms/document/commands/payments/PaperInBooks.h"
#include "session/Services.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase salesArePaid{
    u"فروش به «%1» با ذخیره فاکتور پرداخت شده است. اگر این دریافت بابت چنین فروشی است، دو بار به حساب می‌آید: حذفش کنید، یا اگر "
    u"نقد نبود، در فاکتور مشتری را نام ببرید. بیعانه فروش بعدی را از حساب 303 دریافت کنید.",
    u"Sales to \"%1\" are paid when they are saved. If this receipt is for one of them, it counts twice: delete it, or "
    u"name the customer in the sale when that wasn't paid in cash. A deposit for a later sale is received from account "
    u"303.",
    u"المبيعات إلى «%1» مدفوعة عند حفظها. إذا كان هذا القبض عن إحداها فهو محسوب مرتين: احذفه، أو سم العميل في الفاتورة إن لم "
    u"تدفع نقدا. يقبض عربون بيع لاحق من الحساب 303."},
    purchasesArePaid{
        u"خرید و برگشت از «%1» با ذخیره فاکتور پرداخت شده است. اگر این پرداخت بابت چنین فاکتوری است، دو بار به حساب می‌آید: حذفش "
        u"کنید، یا اگر نقد نبود، در فاکتور فروشنده را نام ببرید.",
        u"What \"%1\" sells or brings back is paid when that is saved. If this payment is for it, it counts twice: delete "
        u"the payment, or name the party in the invoice when that wasn't paid in cash.",
        u"ما يبيعه «%1» أو يرجعه مدفوع عند حفظه. إذا كانت هذه الدفعة عنه فهي محسوبة مرتين: احذفها، أو سم الطرف في الفاتورة إن لم "
        u"تدفع نقدا."};

bool isReceipt(const DocumentCall& call) {
    return call.form.AType == receiptKind;
}

// People in place of cash boxes: one transfer pays all wages as money received from the bank, and a month's fees are
// charged as money received from what they are for.
std::vector<Payment> peopleInRows(const DocumentCall& call) {
    const Column party = Column::byField(call.grid(), u"FC7"), name = Column::byField(call.grid(), u"FC8"),
                 amount = Column::byField(call.grid(), u"Price");
    std::vector<Payment> payments;
    for (const int row : call.grid().dataRows())
        payments.push_back({party.text(row), name.text(row), amount.amount(row)});
    return payments;
}

// RasidNum is read from the books, since another window may have posted the document anew.
void askMoneyAgain(DocumentCall& call) {
    const Payment payment{call.header(u"SubjectCode"), call.header(u"SubjectName"), amountOf(call, call.p1)};
    if (payment.amount.isZero()) return;
    const TZyQuery stored = storedHeader(call);
    const bool wasAsked = !stored.atEnd() && stored.text(u"SubjectCode").trimmed() == payment.party &&
                          amountOrZero(stored.text(call.p1.section(u'.', -1))) == payment.amount;
    if (wasAsked) return;
    const QString centre = call.header(u"SubjectFreeCode").trimmed();
    PaymentPaper paper{.group = call.form.SType,
                       .isReceipt = isReceipt(call),
                       .day = call.header(u"FactorDate"),
                       .centre = centre,
                       .ownLines = stored.atEnd() ? 0 : stored.integer(u"RasidNum")};
    QStringList lines = paidBefore(paper, {payment});
    paper.isReceipt = !paper.isReceipt;
    paper.above = payment.party;
    lines += paidBefore(paper, peopleInRows(call));
    if (!isReceipt(call) && !isPerson(payment.party)) lines += bookedAsCost(payment, centre);
    askAboutTwice(call, lines, call.state.mayCountTwice);
}

// Tells the user that the walk-in customer pays or gets more than is owed. This is no question, since it may be right.
void tellPaidAlready(DocumentCall& call) {
    const bool isReceived = isReceipt(call), isMoney = isReceived || call.form.AType == paymentKind;
    if (!isMoney || !isManyPeople(call.header(u"SubjectCode"))) return;
    const Amount balance = accountBesides(call).balance;
    if (amountOf(call, call.p1) > (isReceived ? balance : -balance))
        ShowAlert((isReceived ? salesArePaid : purchasesArePaid).text().arg(call.header(u"SubjectName")));
}

}  // namespace

extern const Commands documentMoneyAgainCommands = {
    {"AskMoneyAgain", In::Documents, "amount",
     "Asks before a save receives or pays once more what an invoice of the last ten days has as paid, or the newest paper of "
     "that day, unless the payer owes as much; and before a payment books the cost of a bill or wage again that is still "
     "owed",
     askMoneyAgain},
    {"TellPaidAlready", In::Documents, "amount",
     "Tells in passing when a receipt from the walk-in customer, or a payment to him, is more than is owed",
     tellPaidAlready},
};
