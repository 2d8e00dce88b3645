// What this program's card terminal took for the document on show. It stands in the header's column CardPaid, and stays
// paid by card whatever becomes of the total, until somebody says that the terminal gave it back.
#pragma once

#include "toolkit/values/Amount.h"

#include <QStringList>

#include <memory>
#include <optional>
#include <vector>

class PaymentInProgress;

struct CardMoney {
    struct Payment {
        QString id;
        Amount amount;
        bool isStored = false;
        std::shared_ptr<PaymentInProgress> held = {};  // until the document is stored, no other sale is asked about it
    };

    QString field = QStringLiteral("C3");  // of the header: the amount that is paid by card
    std::vector<Payment> payments = {};
    Amount inField = {}, taken = {};  // stored card amount, and the terminal's share of it
    std::optional<Amount> left = {};  // of the total behind the last payment; empty since the document was opened
    QStringList denied = {};          // payments sent for it that the cashier says weren't paid
    int takenBy = 0;                  // the script that took some last

    static CardMoney read(const QString& column);
    QString column() const;

    bool has(const QString& id) const;
    Amount sum() const;
    Amount sinceStored() const { return sum() - taken; }  // below zero: given back
    void keepOnly(Amount amount);                         // the rest was given back
};

struct DocumentCall;
struct UnsavedPayment;

// Whether the document may say that less was paid by card than the terminal took. A No puts the amount back.
bool mayLowerCard(const DocumentCall& call);

// Before a sale is stored. What is newly said to be paid by card, as with a terminal beside the program, is the payment
// of that amount that no sale has yet.
void adoptTypedPayment(DocumentCall& call);

void cardMoneyStored(DocumentCall& call);  // with the document

// Deleted or cancelled documents leave their payments to a sale that is entered again.
void releaseCardMoney(const DocumentCall& call, const QString& documents, bool keepsHeaders);

// Whether a sale has it: a stored one, when the program ended before the payment was taken off the list, or one at
// another till.
bool isOthers(const DocumentCall& call, const UnsavedPayment& payment);
