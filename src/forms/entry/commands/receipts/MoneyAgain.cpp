// Money that a list of payers brings, and that the books have from them already.
#include "actions/Command.h"
#include "actions/engines/messages/CountsTwice.h"
#include "actions/engines/payments/PaidBefore.h"
#include "actions/engines/rows/Column.h"
#include "catalog/DocumentKinds.h"
#include "catalog/OwnQueries.h"
#include "forms/entry/EntryCall.h"
#include "toolkit/values/Texts.h"

#include <QSet>

namespace {

QString keyOf(const QString& party, const Amount& amount) {
    return party + u' ' + amount.text();
}

// What the stored receipt has from its payers. It was asked about before.
QSet<QString> storedPayments(qint64 ownLines) {
    QSet<QString> payments;
    if (ownLines == 0) return payments;
    for (TZyQuery lines =
             companyRecords(sql("Select SubjectCode,Bedehkar+Bestankar From Documents Where RasidNum=%n", ownLines));
         !lines.atEnd(); lines.next())
        payments << keyOf(lines.text(0).trimmed(), amountOrZero(lines.text(1)));
    return payments;
}

void askMoneyAgain(EntryCall& call) {
    const PaymentPaper paper{.group = call.form.SType,
                             .isReceipt = call.form.AType == receiptKind,
                             .day = call.value(call.p2).trimmed(),
                             .ownLines = CleanTextToInt64(call.value(QStringLiteral("Master.RasidNum")))};
    const QSet<QString> stored = storedPayments(paper.ownLines);
    const Column party = Column::byField(call.grid(), u"SubjectCode"),
                 name = Column::byField(call.grid(), u"SubjectName"), amount = Column::byField(call.grid(), call.p1);
    std::vector<Payment> payments;
    for (const int row : call.grid().dataRows())
        if (!stored.contains(keyOf(party.text(row), amount.amount(row))))
            payments.push_back({party.text(row), name.text(row), amount.amount(row)});
    askAboutTwice(call, paidBefore(paper, payments), call.state.mayCountTwice);
}

}  // namespace

extern const Commands entryMoneyAgainCommands = {
    {"AskMoneyAgain", In::Entry, "amount column; date",
     "Asks before a save receives or pays once more what an invoice of the last ten days has as paid, or each payer's newest "
     "paper of that day, unless he owes something",
     askMoneyAgain},
};
