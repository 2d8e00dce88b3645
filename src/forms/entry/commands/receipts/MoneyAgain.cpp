// Money that a list of payers brings, and that the books have from them already.
#include "actions/Command.h"
#include "actions/engines/messages/CountsTwice.h"
#include "actions/engines/payments/PaidBefore.h"
#include "actions/engines/rows/Column.h"
#include "catalog/DocumentKinds.h"
#include "forms/entry/EntryCall.h"
#include "toolkit/values/Texts.h"

namespace {

// Turns each data row into a payment of party, name and amount, lets paidBefore look them up in
// the books, and leaves the question to askAboutTwice. The mayCountTwice state outlives the call,
// until startReceipt empties it for another receipt.
void askMoneyAgain(EntryCall& call) {
    // The document number on show goes along as ownLines, so that a stored receipt that is saved
    // again can be told from money that came before.
    const PaymentPaper paper{.group = call.form.SType,
                             .isReceipt = call.form.AType == receiptKind,
                             .day = call.value(call.p2).trimmed(),
                             .ownLines = CleanTextToInt64(call.value(QStringLiteral("Master.RasidNum")))};
    const Column party = Column::byField(call.grid(), u"SubjectCode"),
                 name = Column::byField(call.grid(), u"SubjectName"), amount = Column::byField(call.grid(), call.p1);
    std::vector<Payment> payments;
    for (const int row : call.grid().dataRows())
        payments.push_back({party.text(row), name.text(row), amount.amount(row)});
    askAboutTwice(call, paidBefore(paper, payments), call.state.mayCountTwice);
}

}  // namespace

extern const Commands entryMoneyAgainCommands = {
    {"AskMoneyAgain", In::Entry, "amount column; date",
     "Asks before a save receives or pays once more what an invoice of the last ten days has as paid, or each payer's newest "
     "paper of that day, unless he owes as much",
     askMoneyAgain},
};
