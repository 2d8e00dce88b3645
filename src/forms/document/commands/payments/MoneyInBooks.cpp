#include "forms/document/commands/payments/MoneyInBooks.h"

#include "actions/engines/accounts/AccountFacts.h"
#include "actions/engines/rows/Column.h"
#include "admin/update/BooksUpdate.h"
#include "catalog/DmHesab.h"
#include "catalog/DocumentKinds.h"
#include "catalog/OwnQueries.h"
#include "forms/document/commands/payments/OpenToday.h"
#include "forms/document/commands/payments/PaidAmounts.h"
#include "posting/settling/OpenPapers.h"
#include "session/MessageNumbers.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase customerPaidAhead{u"«%1» پیش‌تر %2 پرداخته بود.", u"%1 had paid %2 ahead.",
                                   u"كان «%1» قد دفع %2 مقدما."},
    supplierGotAhead{u"به «%1» پیش‌تر %2 پرداخته شده بود.", u"%1 had got %2 ahead.",
                     u"كان «%1» قد تسلم %2 مقدما."},
    partyIsOwed{u"«%1» از ما %2 طلب دارد.", u"%1 is owed %2.", u"لـ «%1» علينا %2."},
    partyOwes{u"«%1» به ما %2 بدهکار است.", u"%1 owes %2.", u"على «%1» لنا %2."};

// Whether money on the party's account may be meant for goods. Staff, for instance, have their wages there.
bool mayHaveMoneyHere(const DocumentCall& call) {
    const QString party = call.header(u"SubjectCode");
    if (!call.header(u"ExchangeName").isEmpty()) return false;  // money in a currency is worth another amount today
    if (isPurchase(call) ? !isSupplier(party) : !isCustomer(party) || isWalkIn(call)) return false;
    if (isInvoice(call.form, saleReturnKind)) return true;  // he may owe a bounced cheque, whatever his balance
    const QString side = call.header(u"MondehPreT");        // debit or credit, as shown: spares most documents a query
    return side.isEmpty() || side == messageText(isOwedToUs(call) ? messages::credit : messages::debit).trimmed();
}

// What we still owe a customer for goods that he sold to us, or a supplier owes us for goods that he bought. A
// customer's cheque that we pass on counts as a payment of ours.
Amount openTheOtherWay(const DocumentCall& call) {
    const bool sells = isSale(call.form);
    const QString passedOn = sql("(SType=%n And AType=%n)", receivedChequeGroup, passedOnChequeKind);
    const QString paid = sells ? sql("SType In (5,6) Or %c", passedOn) : sql("SType In (2,3) And Not %c", passedOn);
    const Amount balance = balanceOfLines(
        "Documents", sql("SubjectCode=%s And (AType In (%n,%n) Or %c)", call.header(u"SubjectCode"),
                         sells ? purchaseKind : saleKind, sells ? purchaseReturnKind : saleReturnKind, paid));
    return std::max(sells ? -balance : balance, Amount());
}

struct Returned {
    QStringList codes = {};  // codes of the returned goods, quoted for SQL
    QString invoice = {};    // number of the invoice: "17", or "1405/17" if it is last year's
    Amount sum = {};         // taken off the invoice by the stored return, or paid with a cheque that bounced since
};

// Number of the returned goods' invoice, if it is open in these books; "": it was paid. `returned.sum` counts as open.
// The invoice is the one that the return names, or else the newest with such goods. No value: these books have no such
// invoice.
std::optional<QString> openInvoiceIn(sqlserver::Connection& books, const DocumentCall& call, const Returned& returned) {
    const QString party = call.header(u"SubjectCode");
    const int kind = call.form.AType - 1;
    TZyQuery invoice(&books);
    invoice.ExecSQL(sql(
        "Select Top 1 SanadYear,FactorNum,C5 From Factor Where SType=1 And AType=%n And SubjectCode=%s And FactorId In "
        "(Select r.FactorId From FactorRow r Where r.MaterialCode In (%c)) Order By Case When "
        "Cast(FactorNum As nvarchar(20))=%s Then 0 Else 1 End,FactorDate Desc,FactorId Desc",
        kind, party, returned.codes.join(u','), returned.invoice.section(u'/', -1)));
    if (invoice.atEnd()) return {};
    if (amountOrZero(invoice.text(invoiceMoney::onAccount)) <= Amount()) return QString();
    const QString number = invoice.text(u"FactorNum"), year = invoice.text(u"SanadYear");
    const Amount left = OpenPapers(books, year, {party}).find(party, kind, number).value_or(Amount());
    return left + returned.sum > Amount() ? year + u'/' + number : QString();
}

// Whether returned goods come off an open invoice. If their invoice was paid, even a customer with an account gets cash
// for them. Goods that were sold at the end of last year have their invoice in last year's books. `bounced`: cheques
// that haven't paid what they were for.
bool wasLeftOpen(const DocumentCall& call, const TZyQuery& stored, const Amount& bounced) {
    const Column items = Column::byField(call.grid(), u"MaterialCode"),
                 invoices = Column::byField(call.grid(), goodsFrom::invoice);
    const Amount own = isSameParty(call, stored) ? totalOf(stored) - paidAsStored(call, stored) : Amount();
    Returned returned{.invoice = call.header(u"F37"), .sum = own};
    for (const int row : call.grid().dataRows()) {
        returned.codes << sql("%s", items.text(row).trimmed());
        if (returned.invoice.isEmpty()) returned.invoice = invoices.text(row).trimmed();
    }
    if (returned.codes.isEmpty()) return false;
    if (!returned.invoice.contains(u'/'))
        if (const auto open = openInvoiceIn(DmHesab().connection(), call, returned)) return !open->isEmpty();
    // Last year's books don't have this return, and a cheque that bounced since counts as paid there.
    const Amount ownPart = std::exchange(returned.sum, bounced);
    const auto lastYear = lastYearsUpdatedBooks();
    const QString invoice = lastYear ? openInvoiceIn(*lastYear, call, returned).value_or(QString()) : QString();
    if (invoice.isEmpty()) return false;
    // Last year's invoice may have been paid this year. Invoices that this year's books don't know by number are part
    // of one sum, fromBefore().
    const QString party = call.header(u"SubjectCode");
    const OpenPapers papers(DmHesab().connection(), session().ActiveYear, {party});
    const Amount before = papers.fromBefore(party);
    return papers.find(party, call.form.AType - 1, invoice).value_or(isOwedToUs(call) ? -before : before) + ownPart >
           Amount();
}

// The party's money that may pay the document, and the sentence that tells the user of it.
struct Found {
    Amount amount = {};
    const Phrase* says = nullptr;
};

Found moneyInBooks(const DocumentCall& call, const TZyQuery& stored, const Amount& paid) {
    if (!mayHaveMoneyHere(call)) return {};
    // Bounced cheques are owed besides the balance. A payment for one stays on the customer's account until he gets the
    // cheque back, and isn't meant for goods.
    const Amount bounced = isPurchase(call) ? Amount() : bouncedChequesOf(call.header(u"SubjectCode")),
                 owed = owedBesides(call), balance = isOwedToUs(call) ? -owed : owed + bounced;
    if (balance <= Amount()) return {};
    if (isReturn(call))
        return wasLeftOpen(call, stored, bounced) ? Found{balance, isOwedToUs(call) ? &partyIsOwed : &partyOwes}
                                                  : Found();
    const bool sells = isSale(call.form);
    const Amount here = balance - bounced, forGoods = openTheOtherWay(call);
    // What we owe a customer for his own goods pays for this sale only if the sale costs more, as when he gives his old
    // car for a new one. If the sale costs less, he gets money for his goods, as a farmer does for his milk.
    if (sells && !forGoods.isZero() && totalOf(call) - paid > here) return {here, &partyIsOwed};
    return {here - forGoods, sells ? &customerPaidAhead : &supplierGotAhead};
}

// Part of the surplus that has gone back to the party, or (if it was cash) has settled other debts, as an amount below
// 0. `surplus`: what was paid beyond the stored document's total.
MoneyBefore paidElsewhere(const DocumentCall& call, const TZyQuery& stored, const Amount& surplus) {
    const Amount given = -sinceStored(call, stored).sum,
                 owed = isOwedToUs(call) ? owedBesides(call) : -owedBesides(call);
    // Cash may be typed above the total, to settle other debts. A card amount above the total shows that the total has
    // come down since.
    const bool wasTyped = storedAs(stored, call.state.card.field) <= totalOf(stored);
    const Amount gone = std::clamp(wasTyped ? std::max(given, owed) : given, Amount(), surplus);
    return {call.header(u"SubjectCode"), -gone, wasTyped ? Amount() : paidAsStored(call, stored)};
}

}  // namespace

Since sinceStored(const DocumentCall& call, const TZyQuery& stored) {
    const char* came = isOwedToUs(call) ? "Bestankar" : "Bedehkar";
    const char* went = isOwedToUs(call) ? "Bedehkar" : "Bestankar";
    const TZyQuery lines = companyRecords(
        sql("Select Sum(%c) As Came,Sum(%c) As Went From Documents Where SubjectCode=%s And IsNull(NotUse,'')<>'1' And "
            "DocCode>(Select Max(o.DocCode) From Documents o Where o.RasidNum=%n)",
            came, went, stored.text(u"SubjectCode").trimmed(), CleanTextToInt64(stored.text(u"RasidNum"))));
    const Amount sum = amountOrZero(lines.text(u"Came"));
    return {sum > Amount(), sum - amountOrZero(lines.text(u"Went"))};
}

// Proposes how much money from before pays the document. If the stored document was paid in full, the money that was on
// the account then is for something else, and only money that came since may pay more of it. What a stored return has
// paid out is gone, also if the return turns out to be another party's.
MoneyProposal proposedMoney(const DocumentCall& call) {
    const TZyQuery stored = storedHeader(call);
    const Amount paid = isReturn(call) || isSameParty(call, stored) ? paidAsStored(call, stored) : Amount();
    Found found = moneyInBooks(call, stored, paid);
    if (found.amount > Amount() && !paid.isZero() && paid >= totalOf(stored))
        found.amount = std::min(found.amount, sinceStored(call, stored).sum);
    return {{call.header(u"SubjectCode"), std::max(found.amount, Amount()), paid}, found.says};
}

MoneyBefore knownMoney(const DocumentCall& call, const TZyQuery& stored) {
    const QString party = call.header(u"SubjectCode");
    const Amount total = totalOf(stored), paid = paidAsStored(call, stored), left = total - paid;
    if (left < Amount()) return paidElsewhere(call, stored, -left);
    const bool wasPaidAhead = !left.isZero() && !paid.isZero() && totalOf(call) < total &&
                              !sinceStored(call, stored).came &&
                              openToday(call, call.form.AType, stored.text(u"FactorNum"), left).isZero();
    return {party, wasPaidAhead ? left : Amount()};
}
