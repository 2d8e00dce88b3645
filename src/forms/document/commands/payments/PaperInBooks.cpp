#include "forms/document/commands/payments/PaperInBooks.h"

#include "actions/engines/accounts/AccountFacts.h"
#include "actions/engines/rows/Column.h"
#include "catalog/DmHesab.h"
#include "catalog/DocumentKinds.h"
#include "catalog/OwnQueries.h"
#include "posting/vouchers/ClosingLines.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase customerPaidAhead{u"«%1» پیش‌تر %2 پرداخته بود.", u"%1 had paid %2 ahead.",
                                   u"كان «%1» قد دفع %2 مقدما."},
    supplierGotAhead{u"به «%1» پیش‌تر %2 پرداخته شده بود.", u"%1 had got %2 ahead.",
                     u"كان «%1» قد تسلم %2 مقدما."},
    partyIsOwed{u"«%1» از ما %2 طلب دارد.", u"%1 is owed %2.", u"لـ «%1» علينا %2."},
    partyOwes{u"«%1» به ما %2 بدهکار است.", u"%1 owes %2.", u"على «%1» لنا %2."},
    didThatPayAll{u"آیا همه این برگه با آن پرداخت شد؟", u"Did that pay for all of this?",
                  u"هل دفع بذلك هذا المستند كله؟"},
    comesAllOff{u"آیا همه این برگه از آن کم می‌شود؟", u"Does all of this come off that?",
                u"هل يخصم هذا المستند كله من ذلك؟"};

}  // namespace

AccountBesides accountBesides(const DocumentCall& call) {
    const QString party = call.header(u"SubjectCode");
    if (isBalanceClosed(party)) return {};
    const TZyQuery sums = companyRecords(
        sql("Select Sum(Bedehkar) As Debits,Sum(Bestankar) As Credits,Sum(Case When SanadDate<>%s Or AType In "
            "(%n,%n,%n) Then 0 When AType In (%n,%n) Then Bestankar-Bedehkar Else -Bedehkar End) As Exchanged From "
            "Documents Where SubjectCode=%s And IsNull(NullIf(RasidNum,0),-1)<>%n And %c",
            call.header(u"FactorDate"), saleReturnKind, purchaseReturnKind, openingKind, saleKind, purchaseKind, party,
            CleanTextToInt64(call.header(u"RasidNum")), countsInBalances()));
    return {amountOrZero(sums.text(u"Debits")) - amountOrZero(sums.text(u"Credits")),
            amountOrZero(sums.text(u"Exchanged"))};
}

const OpenPapers& PaperInBooks::papers() const {
    if (m_papers) return *m_papers;
    return m_papers.emplace(DmHesab().connection(), session().ActiveYear, QStringList{m_call.header(u"SubjectCode")});
}

Amount PaperInBooks::unpaid() const {
    return totalOf(stored) - paidAsStored(m_call, stored);
}

Amount PaperInBooks::paidBefore() const {
    return isReturn(m_call) || isSameParty(m_call, stored) ? paidAsStored(m_call, stored) : Amount();
}

Amount PaperInBooks::openToday() const {
    return papers().find(stored.text(u"SubjectCode"), m_call.form.AType, stored.text(u"FactorNum")).value_or(unpaid());
}

const AccountBesides& PaperInBooks::account() const {
    return m_account ? *m_account : m_account.emplace(accountBesides(m_call));
}

Amount PaperInBooks::owedByPayer(const Amount& balance) const {
    return isOwedToUs(m_call) ? balance : -balance;
}

Amount PaperInBooks::owedBesides() const {
    return owedByPayer(account().balance);
}

Amount PaperInBooks::debts() const {
    const QString party = m_call.header(u"SubjectCode");
    const bool mayCount = isSale(m_call.form) && !isBalanceClosed(party);
    return std::max(owedBesides() + (mayCount ? bouncedChequesOf(party) : Amount()), Amount());
}

PaperInBooks::Since PaperInBooks::since() const {
    const char *came = "Bestankar", *went = "Bedehkar";
    if (!isOwedToUs(m_call)) std::swap(came, went);
    const TZyQuery lines = companyRecords(
        sql("Select Sum(%c) As Came,Sum(%c) As Went From Documents Where SubjectCode=%s And IsNull(NotUse,'')<>'1' And "
            "DocCode>(Select Max(o.DocCode) From Documents o Where o.RasidNum=%n)",
            came, went, stored.text(u"SubjectCode").trimmed(), CleanTextToInt64(stored.text(u"RasidNum"))));
    const Amount sum = amountOrZero(lines.text(u"Came"));
    return {sum > Amount(), sum - amountOrZero(lines.text(u"Went"))};
}

// Whether money on the party's account may be meant for goods. Staff, for instance, have their wages there, and money
// in a currency is worth another amount today.
bool PaperInBooks::mayHaveMoneyHere() const {
    const QString party = m_call.header(u"SubjectCode");
    const bool mayHave = isPurchase(m_call) ? isSupplier(party) : isCustomer(party) && !isWalkIn(m_call);
    return mayHave && m_call.header(u"ExchangeName").isEmpty();
}

// Whether returned goods come off an open invoice: the one that the return names, or else the newest with such goods,
// perhaps in last year's books. If that was paid, even a customer with an account gets cash for them.
bool PaperInBooks::comesOffInvoice() const {
    const QString party = m_call.header(u"SubjectCode");
    const int kind = m_call.form.AType - 1;
    const Column items = Column::byField(m_call.grid(), u"MaterialCode"),
                 invoices = Column::byField(m_call.grid(), goodsFrom::invoice);
    QString named = m_call.header(u"F37");
    QStringList codes;
    for (const int row : m_call.grid().dataRows()) {
        codes << sql("%s", items.text(row).trimmed());
        if (named.isEmpty()) named = invoices.text(row).trimmed();
    }
    if (codes.isEmpty()) return false;
    const auto isOpenIn = [&](sqlserver::Connection& year, bool isLastYear) -> std::optional<bool> {
        TZyQuery invoice(&year);
        invoice.ExecSQL(
            sql("Select Top 1 SanadYear,FactorNum,C5 From Factor Where SType=1 And AType=%n And SubjectCode=%s And "
                "FactorId In (Select r.FactorId From FactorRow r Where r.MaterialCode In (%c)) Order By Case When "
                "Cast(FactorNum As nvarchar(20))=%s Then 0 Else 1 End,FactorDate Desc,FactorId Desc",
                kind, party, codes.join(u','), named.section(u'/', -1)));
        if (invoice.atEnd()) return std::nullopt;
        if (amountOrZero(invoice.text(invoiceMoney::onAccount)) <= Amount()) return false;
        // Invoices of last year that this year's books don't know by number are part of one sum, fromBefore().
        const QString number = invoice.text(u"FactorNum"),
                      ofYear = isLastYear ? invoice.text(u"SanadYear") + u'/' : QString();
        return papers().find(party, kind, ofYear + number).value_or(-owedByPayer(papers().fromBefore(party))) >
               Amount();
    };
    const std::optional<bool> isOpen = named.contains(u'/') ? std::nullopt : isOpenIn(DmHesab().connection(), false);
    const auto lastYear = isOpen ? nullptr : lastYearsBooks();
    return isOpen.value_or(lastYear && isOpenIn(*lastYear, true).value_or(false));
}

Amount PaperInBooks::settledSince() const {
    const Amount left = isSameParty(m_call, stored) ? unpaid() : Amount();
    return left > Amount() && since().came ? std::max(left - openToday(), Amount()) : Amount();
}

PaperInBooks::Ahead PaperInBooks::readAhead() const {
    const bool isReceived = isOwedToUs(m_call), sells = isSale(m_call.form);
    const Ahead came{settledSince(), isReceived ? &customerPaidAhead : &supplierGotAhead, &didThatPayAll};
    if (!mayHaveMoneyHere()) return came;
    // Bounced cheques are owed besides the balance. A payment for one stays on the customer's account until he gets the
    // cheque back, and isn't meant for goods.
    const QString party = m_call.header(u"SubjectCode");
    const Amount owed = owedBesides(), exchanged = account().exchanged;
    const bool mayCount = !isPurchase(m_call) && (!isReceived || owed < Amount());
    const Amount bounced = mayCount ? std::max(bouncedChequesOf(party), Amount()) : Amount(),
                 there = -owed - owedByPayer(bounced);
    // What a customer gives in exchange pays for this sale only if the sale costs more, as when he gives his old car
    // for a new one. If the sale costs less, he gets money for his goods, as a farmer does for his milk.
    if (sells && exchanged > std::max(there, Amount()) && totalOf(m_call) > exchanged)
        return {exchanged, &partyIsOwed, &didThatPayAll};
    if (there <= Amount()) return came;
    if (isReturn(m_call))
        return comesOffInvoice() ? Ahead{there, isReceived ? &partyIsOwed : &partyOwes, &comesAllOff} : came;
    const Amount forGoods = papers().openOf(party, sells ? purchaseKind : saleKind);
    if (sells && !forGoods.isZero() && totalOf(m_call) > there) return {there, &partyIsOwed, &didThatPayAll};
    return {std::max(there - forGoods, came.amount), came.says, came.asks};
}

const PaperInBooks::Ahead& PaperInBooks::ahead() const {
    if (m_ahead) return *m_ahead;
    Ahead found = readAhead();
    // What was on the account when the document was paid in full is for something else.
    const bool wasPaid = !paidBefore().isZero() && unpaid() <= Amount();
    if (wasPaid && found.amount > Amount()) found.amount = std::clamp(since().sum, Amount(), found.amount);
    return m_ahead.emplace(found);
}
