#include "forms/document/commands/payments/MoneyBefore.h"

#include "actions/engines/accounts/AccountFacts.h"
#include "actions/engines/rows/Column.h"
#include "catalog/DmHesab.h"
#include "catalog/DocumentKinds.h"
#include "catalog/OwnQueries.h"
#include "forms/document/NextParty.h"
#include "forms/document/commands/payments/OpenToday.h"
#include "forms/document/commands/payments/PaidAmounts.h"
#include "posting/settling/OpenPapers.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase customerPaidAhead{u"«%1» پیش‌تر %2 پرداخته بود.", u"%1 had paid %2 ahead.",
                                   u"كان «%1» قد دفع %2 مقدما."},
    supplierGotAhead{u"به «%1» پیش‌تر %2 پرداخته شده بود.", u"%1 had got %2 ahead.",
                     u"كان «%1» قد تسلم %2 مقدما."},
    partyIsOwed{u"«%1» از ما %2 طلب دارد.", u"%1 is owed %2.", u"لـ «%1» علينا %2."},
    partyOwes{u"«%1» به ما %2 بدهکار است.", u"%1 owes %2.", u"على «%1» لنا %2."},
    wasOnlyRestPaid{u"آیا اکنون فقط %1 پرداخت شد؟", u"Were only %1 paid now?", u"هل دفع الآن %1 فقط؟"},
    didThatPayAll{u"آیا همه این برگه با آن پرداخت شد؟", u"Did that pay for all of this?",
                  u"هل دفع بذلك هذا المستند كله؟"},
    comesAllOff{u"آیا همه این برگه از آن کم می‌شود؟", u"Does all of this come off that?",
                u"هل يخصم هذا المستند كله من ذلك؟"},
    wasPaidSince{
        u"هنگام ذخیره این برگه %1 از آن باز بود و امروز %2 باز است: از آن پس پرداخت شده یا کالا برگشته است.\rآیا باز هم %1 همراه "
        u"خود برگه پرداخت شده است؟",
        u"When this document was saved, %1 of it was open. Today it is %2: money or goods came since.\rWas %1 paid with the "
        u"document all the same?",
        u"عند حفظ هذا المستند كان %1 منه مفتوحا، واليوم %2: وصل مال أو بضاعة منذ ذلك الحين.\rهل دفع %1 مع المستند رغم ذلك؟"},
    countsNow{u"با «خیر» اکنون %1 پرداخت می‌شود.", u"With No %1 counts as paid now.",
              u"مع «لا» يحسب %1 مدفوعا الآن."},
    nothingCounts{u"با «خیر» اکنون چیزی پرداخت نمی‌شود.",
                  u"With No nothing counts as paid now.", u"مع «لا» لا يحسب شيء مدفوعا الآن."};

// Whether the party owes us for the document: a sale, or goods that go back to their supplier.
bool isOwedToUs(const DocumentCall& call) {
    return isSale(call.form) || isInvoice(call.form, purchaseReturnKind);
}

bool isReturn(const DocumentCall& call) {
    return isInvoice(call.form, saleReturnKind) || isInvoice(call.form, purchaseReturnKind);
}

// Staff and others have money on their accounts that was never meant for goods.
bool mayHaveMoneyHere(const DocumentCall& call) {
    const QString party = call.header(u"SubjectCode");
    if (!call.header(u"ExchangeName").isEmpty()) return false;  // money in a currency is worth another amount today
    if (isPurchase(call) ? !isSupplier(party) : !isCustomer(party) || isWalkIn(call)) return false;
    const QString side = call.header(u"MondehPreT");  // debit or credit, as on show: spares most documents a query
    return side.isEmpty() || side == messageText(isOwedToUs(call) ? messages::credit : messages::debit).trimmed();
}

// What is open for goods that went the other way: those that a customer sold to us, or a supplier bought from us. Our
// payments for a customer's goods are cash, cheques of our own and customers' cheques that we pass on.
Amount openTheOtherWay(const DocumentCall& call) {
    const bool sells = isSale(call.form);
    const char* passedOn = "(SType=3 And AType=6)";
    const QString paid = sells ? sql("SType In (5,6) Or %c", passedOn) : sql("SType In (2,3) And Not %c", passedOn);
    const Amount balance = balanceOfLines(
        "Documents", sql("SubjectCode=%s And (AType In (%n,%n) Or %c)", call.header(u"SubjectCode"),
                         sells ? purchaseKind : saleKind, sells ? purchaseReturnKind : saleReturnKind, paid));
    return std::max(sells ? -balance : balance, Amount());
}

// Lines on the party's account after those of the stored document: whether money or goods came, and the sum of these
// lines.
struct Since {
    bool came = false;
    Amount sum = {};
};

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

Amount paidAsStored(const DocumentCall& call, const TZyQuery& stored) {
    return storedAs(stored, "C2") + storedAs(stored, call.state.card.field);
}

struct Returned {
    QStringList codes = {};  // of the goods
    QString invoice = {};    // as the return names it: "17", or "1405/17" for an invoice of last year
    Amount sum = {};         // what the stored return has taken off the invoice already
};

// Whether something is open in these books of the invoice that the return names, or else of the newest with these
// goods. Nothing: the books have no such invoice.
std::optional<bool> isOpenIn(sqlserver::Connection& books, const DocumentCall& call, const Returned& returned) {
    const QString party = call.header(u"SubjectCode");
    const int kind = call.form.AType - 1;
    TZyQuery invoice(&books);
    invoice.ExecSQL(sql(
        "Select Top 1 SanadYear,FactorNum,C5 From Factor Where SType=1 And AType=%n And SubjectCode=%s And FactorId In "
        "(Select r.FactorId From FactorRow r Where r.MaterialCode In (%c)) Order By Case When "
        "Cast(FactorNum As nvarchar(20))=%s Then 0 Else 1 End,FactorDate Desc,FactorId Desc",
        kind, party, returned.codes.join(u','), returned.invoice.section(u'/', -1)));
    if (invoice.atEnd()) return {};
    if (amountOrZero(invoice.text(u"C5")) <= Amount()) return false;
    const OpenPapers papers(books, invoice.text(u"SanadYear"), {party});
    return papers.find(party, kind, invoice.text(u"FactorNum")).value_or(Amount()) + returned.sum > Amount();
}

// Whether returned goods come off an open invoice. If the invoice was paid, even a customer with an account gets cash
// for them. Goods that were sold at the end of last year have their invoice in last year's books.
bool wasLeftOpen(const DocumentCall& call, const TZyQuery& stored) {
    const Column items = Column::byField(call.grid(), u"MaterialCode"),
                 invoices = Column::byField(call.grid(), u"FC17");
    Returned returned{.invoice = call.header(u"F37"), .sum = storedAs(stored, "C1") - paidAsStored(call, stored)};
    for (const int row : call.grid().dataRows()) {
        returned.codes << sql("%s", items.text(row).trimmed());
        if (returned.invoice.isEmpty()) returned.invoice = invoices.text(row).trimmed();
    }
    if (returned.codes.isEmpty()) return false;
    if (!returned.invoice.contains(u'/'))
        if (const auto isOpen = isOpenIn(DmHesab().connection(), call, returned)) return *isOpen;
    returned.sum = {};  // last year's books don't have this return
    const auto lastYear = lastYearsBooks();
    return lastYear && isOpenIn(*lastYear, call, returned).value_or(false);
}

// The party's money that may pay the document, with the words for it.
struct Found {
    Amount amount = {};
    const Phrase* says = nullptr;
};

Found moneyInBooks(const DocumentCall& call, const TZyQuery& stored, const Amount& paid) {
    if (!mayHaveMoneyHere(call)) return {};
    const Amount owed = owedBesides(call), balance = isOwedToUs(call) ? -owed : owed;
    if (balance <= Amount()) return {};
    if (isReturn(call))
        return wasLeftOpen(call, stored) ? Found{balance, isOwedToUs(call) ? &partyIsOwed : &partyOwes} : Found();
    const bool sells = isSale(call.form);
    // A customer's payment for a bounced cheque stays on his account until he gets the cheque back, and isn't meant for
    // goods.
    const Amount here = balance - (sells ? bouncedChequesOf(call.header(u"SubjectCode")) : Amount()),
                 forGoods = openTheOtherWay(call);
    // A customer's old car is a part of the price of his new one. But a farmer who sells us milk gets his money for it,
    // whatever he buys here.
    if (sells && !forGoods.isZero() && paidIn(call, "C1") - paid > here) return {here, &partyIsOwed};
    return {here - forGoods, sells ? &customerPaidAhead : &supplierGotAhead};
}

struct Proposal {
    MoneyBefore money;
    const Phrase* says = nullptr;
};

// Proposes how much money from before pays the document. If the stored document was paid in full, money that was on the
// account then is for something else, so only money that came since may pay more of it.
Proposal proposedMoney(const DocumentCall& call) {
    const TZyQuery stored = storedHeader(call);
    const bool isHis = isSameParty(call, stored);
    const Amount paid = isHis ? paidAsStored(call, stored) : Amount();
    Found found = moneyInBooks(call, stored, paid);
    if (found.amount > Amount() && !paid.isZero() && paid >= storedAs(stored, "C1"))
        found.amount = std::min(found.amount, sinceStored(call, stored).sum);
    return {{call.header(u"SubjectCode"), std::max(found.amount, Amount()), paid}, found.says};
}

QString question(const DocumentCall& call, const Proposal& proposal, const Amount& now) {
    const auto shown = [](const Amount& amount) { return FormatThousands(amount.text()); };
    const QString before = proposal.says->text().arg(call.header(u"SubjectName"), shown(proposal.money.amount)) + u' ';
    if (now > Amount()) return before + wasOnlyRestPaid.text().arg(shown(now));
    return before + (isReturn(call) ? comesAllOff : didThatPayAll);
}

// Money from before about which nobody is asked. Either the party was owed money for the stored document and has got it
// since. Or it had paid a part of the document ahead, and this part also counts if the total has come down.
MoneyBefore knownMoney(const DocumentCall& call, const TZyQuery& stored) {
    const QString party = call.header(u"SubjectCode");
    const Amount total = storedAs(stored, "C1"), paid = paidAsStored(call, stored), left = total - paid;
    if (left < Amount()) return {party, std::max(left, std::min(sinceStored(call, stored).sum, Amount())), paid};
    const bool wasPaidAhead = !left.isZero() && !paid.isZero() && paidIn(call, "C1") < total &&
                              !sinceStored(call, stored).came &&
                              openToday(call, call.form.AType, stored.text(u"FactorNum"), left).isZero();
    return {party, wasPaidAhead ? left : Amount()};
}

// Lowers cash or card amount to what is still due, so that the card terminal isn't asked for money that was paid
// before. An amount that follows the total still follows it afterwards; a typed amount stays typed.
void payOnly(DocumentCall& call, const QString& cash, const Amount& due) {
    RestOfTotal& rest = call.state.rest;
    const bool wasTyped = rest.amount.isEmpty();
    if (wasTyped) {
        const QString& card = call.state.card.field;
        const bool byCard = paidIn(call, cash).isZero();
        rest.amount = byCard ? card : cash;
        rest.other = byCard ? cash : card;
        rest.total = QStringLiteral("C1");
    }
    if (paidIn(call, rest.other) > due) call.setHeader(rest.other, due.text());
    takeRest(call);
    if (wasTyped) rest.amount.clear();
}

}  // namespace

MoneyBefore moneyBefore(const DocumentCall& call) {
    const MoneyBefore answer = answeredMoney(call);
    return answer.party.isEmpty() ? proposedMoney(call).money : answer;
}

void askAboutMoneyBefore(DocumentCall& call, const QString& cash) {
    const Amount total = paidIn(call, "C1"), now = paidIn(call, cash) + paidIn(call, call.state.card.field);
    if (total <= Amount() || now < total || !answeredMoney(call).party.isEmpty()) return;
    Proposal proposal = proposedMoney(call);
    MoneyBefore& money = proposal.money;
    const Amount due = std::max(money.due(total), call.state.card.sum());
    if (money.amount.isZero() || due >= now || now <= money.paid) return;
    const bool isUsed = confirmUsual(question(call, proposal, due - money.paid));
    if (!isUsed) money.amount = {};
    call.state.rest.before = money;
    if (isUsed) payOnly(call, cash, due);
}

void askAboutMoneySince(DocumentCall& call, const Amount& paid) {
    const Amount total = paidIn(call, "C1");
    const TZyQuery stored = storedHeader(call);
    if (!isSameParty(call, stored) || !answeredMoney(call).party.isEmpty()) return;
    if (const MoneyBefore known = knownMoney(call, stored); !known.amount.isZero()) {
        call.state.rest.before = known;
        return;
    }
    if (paid >= total) return;
    const Amount left = storedAs(stored, "C1") - paidAsStored(call, stored);
    const Amount open = openToday(call, call.form.AType, stored.text(u"FactorNum"), left);
    if (open >= left || !sinceStored(call, stored).came) return;
    if (isClosed(call) && meantByChanges(call) == Meant::NextPaper) return;  // the next paper gets the money
    MoneyBefore money = proposedMoney(call).money;
    money.amount = std::max(money.amount, left - open);
    const auto shown = [](const Amount& amount) { return FormatThousands(amount.text()); };
    const Amount now = money.due(total) - money.paid;
    const QString text = wasPaidSince.text().arg(shown(left), shown(open)) + u'\r' +
                         (now > Amount() ? countsNow.text().arg(shown(now)) : nothingCounts.text());
    if (confirm(text)) money.amount = {};
    call.state.rest.before = money;
}
