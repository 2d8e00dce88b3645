// Money that the party's papers have already: paid in the invoice and then received once more, or typed by two people.
#include "actions/Command.h"
#include "actions/engines/accounts/AccountFacts.h"
#include "catalog/BookLanguage.h"
#include "catalog/DocumentKinds.h"
#include "forms/document/commands/LookUps.h"
#include "forms/document/commands/again/CountsTwice.h"
#include "forms/document/commands/payments/PaidAmounts.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

namespace {

// How many days before the document's date are searched: too few to find last month's equal fee.
constexpr int days = 10;

constexpr Phrase payment{u"پرداخت، %1:", u"Payment, %1:", u"دفعة، %1:"},
    paidAlready{
        u"فروش به «%1» با ذخیره فاکتور پرداخت شده است. اگر این دریافت بابت چنین فروشی است، دو بار به حساب می‌آید: حذفش کنید، یا اگر "
        u"نقد نبود، در فاکتور مشتری را نام ببرید.",
        u"Sales to \"%1\" are paid when they are saved. If this receipt is for one of them, it counts twice: delete it, or "
        u"name the customer in the sale when that wasn't paid in cash.",
        u"المبيعات إلى «%1» مدفوعة عند حفظها. إذا كان هذا القبض عن إحداها فهو محسوب مرتين: احذفه، أو سم العميل في الفاتورة إن لم "
        u"تدفع نقدا."};

bool isReceipt(const DocumentCall& call) {
    return call.form.AType == receiptKind;
}

// SQL condition for the party's voucher lines, without those of the document itself. Its RasidNum is read from the
// books, since another window may have posted it anew.
QString linesOfOthers(const DocumentCall& call, const TZyQuery& stored) {
    const int own = stored.atEnd() ? 0 : stored.integer(u"RasidNum");
    const QString lines = sql("SubjectCode=%s", call.header(u"SubjectCode"));
    return own == 0 ? lines : lines + sql(" And IsNull(RasidNum,0)<>%n", own);
}

// Paper whose payment this one may repeat, such as "Sale 1"; "": none. Only the newest paper with this sum counts: an
// invoice of the last days, or a payment of the same day that is the party's newest entry. Such a payment isn't named
// if one of the last days has two payments of this sum: they are usual then.
QString paperWithPayment(const DocumentCall& call, const QString& lines, const Amount& amount) {
    const QString day = call.header(u"FactorDate");
    const QDate date = HasDateTextShape(day) ? ShamsiTextToDate(day) : QDate();
    if (!date.isValid()) return {};
    const QList<int> invoices =
        isReceipt(call) ? QList{saleKind, purchaseReturnKind} : QList{purchaseKind, saleReturnKind};
    // Cheque papers are compared with invoices alone, since cheques have numbers.
    const bool hasNumbers = call.grid().fieldIndex(u"FC16") >= 0;
    const char* paid = isReceipt(call) ? "Bestankar" : "Bedehkar";
    TZyQuery papers = companyRecords(
        sql("Select SType,AType,ATypeText,MadrakNo,SanadDate,Sum(%c) As Paid,Max(%c) As Part From Documents "
            "Where %c And SanadYear=%n And SanadDate>=%s And IsNull(NotUse,'')<>'1' "
            "Group By RasidNum,SType,AType,ATypeText,MadrakNo,SanadDate Order By Max(DocCode) Desc",
            paid, paid, lines, session().ActiveYear, dateText(shamsiDay(date.addDays(-days)))));
    QString found, receivedOn;
    for (; !papers.atEnd(); papers.next()) {
        const int kind = papers.integer(u"AType"), group = papers.integer(u"SType");
        const bool isInvoice = group == 1, mayPay = isInvoice ? invoices.contains(kind) : group == call.form.SType;
        if (!mayPay) continue;
        if (amountOrZero(papers.text(u"Paid")) != amount && amountOrZero(papers.text(u"Part")) != amount) continue;
        const QString paidOn = papers.text(u"SanadDate");
        const bool isSame = isInvoice ? paidOn <= day : !hasNumbers && papers.recNo() == 1 && paidOn == day;
        if (found.isEmpty() && !isSame) return {};
        if (found.isEmpty()) found = kindWord(kind, papers.text(u"ATypeText")) + u' ' + papers.text(u"MadrakNo");
        if (isInvoice) break;
        if (paidOn == receivedOn) return {};
        receivedOn = paidOn;
    }
    return found;
}

// Whether the payer still owes money: the party in a receipt, we in a payment. Then equal sums may be instalments. The
// balance is read even if the user may not see it, since no question tells it.
bool isOwed(const DocumentCall& call, const QString& lines) {
    const Amount owed = balanceOfLines(QStringLiteral("Documents"), lines);
    return isReceipt(call) ? owed > Amount() : owed < Amount();
}

void askMoneyAgain(DocumentCall& call) {
    const QString party = call.header(u"SubjectCode");
    const Amount amount = amountOf(call, call.p1);
    if (amount.isZero() || isOfWalkIn(call) || !(isCustomer(party) || isSupplier(party))) return;
    const TZyQuery stored = storedHeader(call);
    const bool wasAsked = !stored.atEnd() && stored.text(u"SubjectCode").trimmed() == party &&
                          amountOrZero(stored.text(call.p1.section(u'.', -1))) == amount;
    if (wasAsked) return;
    const QString lines = linesOfOthers(call, stored), paper = paperWithPayment(call, lines, amount);
    if (!paper.isEmpty() && !isOwed(call, lines))
        askAboutTwice(call, {standsIn(payment.text().arg(call.header(u"SubjectName")), amount, paper)});
}

// Tells the user that the walk-in customer pays more than he owes. This is no question, since he may pay ahead.
void tellPaidAlready(DocumentCall& call) {
    if (isReceipt(call) && isOfWalkIn(call) && amountOf(call, call.p1) > owedBesides(call))
        ShowAlert(paidAlready.text().arg(call.header(u"SubjectName")));
}

}  // namespace

extern const Commands documentMoneyAgainCommands = {
    {"AskMoneyAgain", In::Documents, "amount",
     "Asks before a save receives or pays once more what an invoice of the last ten days has as paid, or the newest paper of "
     "that day, unless the customer or supplier has something open",
     askMoneyAgain},
    {"TellPaidAlready", In::Documents, "amount",
     "Tells in passing when a receipt from the walk-in customer brings more than he owes", tellPaidAlready},
};
