#include "forms/document/commands/payments/PaidAhead.h"

#include "actions/engines/accounts/AccountFacts.h"
#include "catalog/DocumentKinds.h"
#include "catalog/OwnQueries.h"
#include "forms/document/commands/payments/PaidAmounts.h"
#include "posting/vouchers/ClosingLines.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase customerPaidAhead{
    u"«%1» پیش‌تر %2 پرداخته بود. آیا اکنون فقط %3 پرداخت شد؟",
    u"%1 had paid %2 ahead. Were only %3 paid now?", u"كان «%1» قد دفع %2 مقدما. هل دفع الآن %3 فقط؟"},
    customerPaidAll{
        u"«%1» پیش‌تر %2 پرداخته بود. آیا همه این برگه با آن پرداخت شد؟",
        u"%1 had paid %2 ahead. Did that pay for all of this?",
        u"كان «%1» قد دفع %2 مقدما. هل دفع بذلك هذا المستند كله؟"},
    supplierPaidAhead{
        u"به «%1» پیش‌تر %2 پرداخته شده بود. آیا اکنون فقط %3 پرداخت شد؟",
        u"%1 had got %2 ahead. Were only %3 paid now?", u"كان «%1» قد تسلم %2 مقدما. هل دفع الآن %3 فقط؟"},
    supplierPaidAll{
        u"به «%1» پیش‌تر %2 پرداخته شده بود. آیا همه این برگه با آن پرداخت شد؟",
        u"%1 had got %2 ahead. Did that pay for all of this?",
        u"كان «%1» قد تسلم %2 مقدما. هل دفع بذلك هذا المستند كله؟"};

// Staff and others have money on their accounts that was never meant for goods.
bool maySettleAhead(const DocumentCall& call) {
    const QString party = call.header(u"SubjectCode");
    if (!call.header(u"ExchangeName").isEmpty()) return false;  // it is worth another amount than on that day
    return isSale(call.form) ? isCustomer(party) && !isWalkIn(call)
                             : isInvoice(call.form, purchaseKind) && isSupplier(party);
}

// The balance on show spares most documents a question to the books.
bool mayHaveMoneyHere(const DocumentCall& call) {
    const QString side = call.header(u"MondehPreT");
    return side.isEmpty() || side == messageText(isSale(call.form) ? messages::credit : messages::debit).trimmed();
}

// What we owe a customer for goods of his, or a supplier owes for ours, is no advance.
Amount openTheOtherWay(const DocumentCall& call) {
    const bool sells = isSale(call.form);
    const Amount balance =
        balanceOfLines("Documents", sql("SubjectCode=%s And (AType In (%n,%n) Or SType In (%c))",
                                        call.header(u"SubjectCode"), sells ? purchaseKind : saleKind,
                                        sells ? purchaseReturnKind : saleReturnKind, sells ? "5,6" : "2,3"));
    return std::max(sells ? -balance : balance, Amount());
}

Amount paidAhead(const DocumentCall& call) {
    const Amount owed = owedBesides(call), ahead = isSale(call.form) ? -owed : owed;
    if (ahead <= Amount()) return {};
    // Who has paid for a cheque that bounced gets it back later, and only then does his account say so.
    const Amount bounced = isSale(call.form) ? bouncedChequesOf(call.header(u"SubjectCode")) : Amount();
    return ahead - openTheOtherWay(call) - bounced;
}

QString question(const DocumentCall& call, const Amount& ahead, const Amount& due) {
    const bool sells = isSale(call.form);
    const QString party = call.header(u"SubjectName"), before = FormatThousands(ahead.text());
    if (due.isZero()) return (sells ? customerPaidAll : supplierPaidAll).text().arg(party, before);
    return (sells ? customerPaidAhead : supplierPaidAhead).text().arg(party, before, FormatThousands(due.text()));
}

// Amounts that follow the total go on doing so. What was paid ahead for more than this document pays what is added to
// it, too.
void payOnly(DocumentCall& call, const QString& cash, const Amount& ahead, const Amount& due) {
    const QString& card = call.state.card.field;
    RestOfTotal& rest = call.state.rest;
    const bool wasTyped = rest.amount.isEmpty();
    if (wasTyped) rest = {.amount = paidIn(call, cash).isZero() ? card : cash, .total = "C1"};
    if (wasTyped) rest.other = rest.amount == card ? cash : card;
    rest.ahead = due.isZero() ? ahead : paidIn(call, rest.total) - due;
    const Amount least = rest.other == card ? call.state.card.sum() : Amount();
    if (paidIn(call, rest.other) > due) call.setHeader(rest.other, std::max(due, least).text());
    takeRestOrNothing(call);
    if (wasTyped) rest = {.ahead = rest.ahead};  // the card terminal isn't sent what was wholly paid before
}

bool isStoredForParty(const DocumentCall& call, const TZyQuery& stored) {
    return !stored.atEnd() && stored.text(u"SubjectCode").trimmed() == call.header(u"SubjectCode");
}

// What was saved as paid, or what the terminal took, isn't doubted.
Amount paidForCertain(const DocumentCall& call, const TZyQuery& stored, const QString& cash) {
    const CardMoney& card = call.state.card;
    if (!isStoredForParty(call, stored)) return card.sum();
    return std::max(card.sum(), amountOrZero(stored.text(cash)) + amountOrZero(stored.text(card.field)));
}

// Who types what he was handed, and not what stays in the till, has given change. A part that is typed beside an
// advance for all of it is meant so, and suppliers are often paid further ahead.
bool mayHoldChange(const DocumentCall& call, const QString& cash, const Amount& ahead) {
    return isSale(call.form) && !paidIn(call, cash).isZero() && ahead < paidIn(call, "C1");
}

// "All" means all again when the document becomes another party's.
void forgetFormerParty(DocumentCall& call) {
    RestOfTotal& rest = call.state.rest;
    if (rest.ahead.isZero() || rest.amount.isEmpty()) return;
    const TZyQuery stored = storedHeader(call);
    if (stored.atEnd() || isStoredForParty(call, stored)) return;
    rest.ahead = {};
    takeRestOrNothing(call);
}

// Money that stays where it is, until more comes or some goes.
QString depositOf(const DocumentCall& call, const Amount& ahead) {
    const QString party = call.header(u"SubjectCode");
    const TZyQuery others = companyRecords(
        sql("Select Count(*) As Lines From Documents Where SubjectCode=%s And %c>0 And AType<>%n And %c", party,
            isSale(call.form) ? "Bestankar" : "Bedehkar", call.form.AType, countsInBalances("Documents")));
    return QStringList{party, others.text(u"Lines"), ahead.text()}.join(u' ');
}

// As long as the document that was paid beside it is that party's: the wrong one's deposit was never in question.
bool isKept(const DocumentCall& call, const QString& deposit) {
    const QString paidBeside =
        sql("%c And SubjectCode=%s", inActiveYear(kindCondition(call.form.SType, call.form.AType, call.form.VType)),
            call.header(u"SubjectCode"));
    return !companyRecords(sql("Select DicId From Dictionary Where DicName='KeptAdvance' And DicValue=%s And "
                               "(DicValue2=%s Or DicValue2 In (Select Cast(FactorNum As nvarchar(20)) From Factor "
                               "Where %c))",
                               deposit, call.header(u"FactorNum"), paidBeside))
                .atEnd();
}

void keep(const DocumentCall& call, const QString& deposit) {
    companyQuery().RunSQL(sql("Insert Into Dictionary (DicName,DicValue,DicValue2) Values ('KeptAdvance',%s,%s)",
                              deposit, call.header(u"FactorNum")));
}

}  // namespace

void askAboutAdvance(DocumentCall& call, const QString& cash) {
    forgetFormerParty(call);
    const Amount total = paidIn(call, "C1"), now = paidIn(call, cash) + paidIn(call, call.state.card.field);
    if (total <= Amount() || now <= Amount() || call.state.rest.besidesOthers) return;
    if (!maySettleAhead(call) || !mayHaveMoneyHere(call)) return;
    const Amount ahead = paidAhead(call);
    if (ahead <= Amount()) return;
    const TZyQuery stored = storedHeader(call);
    // Who had paid all that was left before a correction has paid no others with what it leaves.
    const bool hadPaidAll = isStoredForParty(call, stored) && now + ahead == amountOrZero(stored.text(u"C1"));
    const bool saysAll = now >= total || hadPaidAll;
    if (!saysAll && !mayHoldChange(call, cash, ahead)) return;
    const Amount certain = hadPaidAll ? call.state.card.sum() : paidForCertain(call, stored, cash);
    const Amount due = std::max(total - ahead, certain);
    if (due >= now) return;
    const QString deposit = depositOf(call, ahead);
    if (isKept(call, deposit)) return;
    const QString text = question(call, ahead, due);
    (saysAll ? confirmUsual(text) : confirm(text)) ? payOnly(call, cash, ahead, due) : keep(call, deposit);
}
