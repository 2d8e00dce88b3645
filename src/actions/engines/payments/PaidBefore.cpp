#include "actions/engines/payments/PaidBefore.h"

#include "actions/engines/accounts/AccountFacts.h"
#include "actions/engines/saving/Holdings.h"
#include "catalog/BookLanguage.h"
#include "catalog/DocumentKinds.h"
#include "catalog/LongAgo.h"
#include "catalog/OwnQueries.h"
#include "posting/vouchers/ClosingLines.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

#include <QSet>

namespace {

constexpr Phrase paymentOf{u"پرداخت، %1:", u"Payment, %1:", u"دفعة، %1:"};

// What a paper has booked for one party.
struct Booked {
    int kind, group;
    QString kindText, number, day;
    Amount sum, largest;

    QString name() const { return kindWord(kind, kindText) + u' ' + number; }
};

QString linesOfOthers(const PaymentPaper& paper, const QStringList& parties) {
    const QString lines = sql("SubjectCode In (%c)", quotedList(parties));
    return paper.ownLines == 0 ? lines : lines + sql(" And IsNull(RasidNum,0)<>%n", paper.ownLines);
}

QHash<QString, std::vector<Booked>> bookedFor(const PaymentPaper& paper, const QStringList& parties) {
    const char* paid = paper.isReceipt ? "Bestankar" : "Bedehkar";
    QHash<QString, std::vector<Booked>> papers;
    for (TZyQuery lines = companyRecords(sql(
             "Select SubjectCode,SType,AType,ATypeText,MadrakNo,SanadDate,Sum(%c) As Paid,Max(%c) As Part,"
             "(Select Max(f.SubjectFreeCode) From Factor f Where f.RasidNum=NullIf(Documents.RasidNum,0)) As Centre,"
             "(Select Max(f.SubjectCode) From Factor f Where f.RasidNum=NullIf(Documents.RasidNum,0)) As Above From "
             "Documents Where %c And SanadYear=%n And SanadDate>=%s And IsNull(NotUse,'')<>'1' Group By "
             "SubjectCode,RasidNum,SType,AType,ATypeText,MadrakNo,SanadDate Order By Max(DocCode) Desc",
             paid, paid, linesOfOthers(paper, parties), session().ActiveYear, dayAfter(paper.day, -daysToFollow)));
         !lines.atEnd(); lines.next()) {
        const QString party = lines.text(u"SubjectCode").trimmed();
        const bool isOfAccount =
            paper.above.isEmpty() || isStaff(party) || paper.above == lines.text(u"Above").trimmed();
        if (isOfAccount && mayShareCentre(paper.centre, lines.text(u"Centre").trimmed()))
            papers[party].push_back({lines.integer(u"AType"), lines.integer(u"SType"), lines.text(u"ATypeText"),
                                     lines.text(u"MadrakNo"), lines.text(u"SanadDate"),
                                     amountOrZero(lines.text(u"Paid")), amountOrZero(lines.text(u"Part"))});
    }
    return papers;
}

QString keyOf(const QString& party, const Amount& amount) {
    return party + u' ' + amount.text();
}

// What the paper itself has booked already. The user was asked about it before that save.
QSet<QString> storedPayments(const PaymentPaper& paper) {
    QSet<QString> payments;
    if (paper.ownLines == 0) return payments;
    for (TZyQuery lines = companyRecords(
             sql("Select SubjectCode,Bedehkar+Bestankar From Documents Where RasidNum=%n", paper.ownLines));
         !lines.atEnd(); lines.next())
        payments << keyOf(lines.text(0).trimmed(), amountOrZero(lines.text(1)));
    return payments;
}

bool isCheque(int group) {
    return group == receivedChequeGroup || group == issuedChequeGroup;
}

// All wages are paid by one transfer as money received from the bank, and one by one in cash or by our cheques. A
// customer's cheque is none of it: he may pay cash for it and get it back.
bool isMoney(int group) {
    return group == cashReceivedGroup || group == cashPaidGroup || group == issuedChequeGroup;
}

// Paper whose payment may be repeated. Only the newest one with this sum counts: an invoice of the last days, or a
// payment of the same day that is the party's newest entry. Two cheques are told apart by their numbers. Such a payment
// isn't meant if one of the last days has two payments of this sum: they are usual then.
const Booked* paperWith(const PaymentPaper& paper, const Amount& amount, const std::vector<Booked>& newestFirst) {
    const QList<int> invoices =
        paper.isReceipt ? QList{saleKind, purchaseReturnKind} : QList{purchaseKind, saleReturnKind};
    const Booked* found = nullptr;
    QString paidOn;
    for (const Booked& booked : newestFirst) {
        const bool isInvoice = booked.group == goodsGroup,
                   mayPay = isInvoice ? invoices.contains(booked.kind)
                                      : booked.group == paper.group || (isMoney(booked.group) && isMoney(paper.group));
        if (!mayPay || (booked.sum != amount && booked.largest != amount)) continue;
        const bool isSame = isInvoice ? booked.day <= paper.day
                                      : !(isCheque(booked.group) && isCheque(paper.group)) &&
                                            &booked == &newestFirst.front() && booked.day == paper.day;
        if (!found && !isSame) return nullptr;
        if (!found) found = &booked;
        if (isInvoice) break;
        if (booked.day == paidOn) return nullptr;
        paidOn = booked.day;
    }
    return found;
}

// What each party's payer owes without this paper: the party of a receipt, we of a payment. It is read even if the user
// may not see the balances, since no question tells them.
QHash<QString, Amount> owed(const PaymentPaper& paper, const QStringList& parties) {
    QHash<QString, Amount> balances;
    for (TZyQuery sums = companyRecords(
             sql("Select SubjectCode,Sum(Bedehkar),Sum(Bestankar) From Documents Where %c And %c Group By SubjectCode",
                 linesOfOthers(paper, parties), countsInBalances()));
         !sums.atEnd(); sums.next()) {
        const Amount balance = amountOrZero(sums.text(1)) - amountOrZero(sums.text(2));
        balances[sums.text(0).trimmed()] = paper.isReceipt ? balance : -balance;
    }
    return balances;
}

}  // namespace

QString standsIn(const QString& what, const Amount& figure, const QString& paper) {
    return QStringLiteral("%1 %2 (%3)").arg(what, FormatThousands(figure.text()), paper);
}

QStringList paidBefore(const PaymentPaper& paper, const std::vector<Payment>& payments) {
    const QSet<QString> stored = storedPayments(paper);
    const auto isNew = [&](const Payment& payment) {
        return !payment.amount.isZero() && !stored.contains(keyOf(payment.party, payment.amount));
    };
    QStringList parties;
    for (const Payment& payment : payments)
        if (isPerson(payment.party) && !isManyPeople(payment.party) && isNew(payment)) parties << payment.party;
    if (parties.isEmpty() || dayAfter(paper.day, 0).isEmpty()) return {};
    const QHash<QString, std::vector<Booked>> papers = bookedFor(paper, parties);
    std::vector<std::pair<const Payment*, const Booked*>> repeated;
    parties.clear();
    for (const Payment& paid : payments)
        if (const auto booked = papers.constFind(paid.party); booked != papers.constEnd() && isNew(paid))
            if (const Booked* found = paperWith(paper, paid.amount, *booked)) {
                repeated.emplace_back(&paid, found);
                parties << paid.party;
            }
    if (parties.isEmpty()) return {};
    const QHash<QString, Amount> debts = owed(paper, parties);
    QStringList lines;
    for (const auto& [paid, found] : repeated)
        if (debts.value(paid->party) < paid->amount)
            lines << standsIn(paymentOf.text().arg(paid->name), paid->amount, found->name());
    return lines;
}
