// Payments that the card terminal took for the document on show, kept in the header's column CardPaid. They stay paid
// by card, whatever becomes of the total, until the user says that the terminal gave them back.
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
        // Keeps other sales from claiming the payment until the document is stored.
        std::shared_ptr<PaymentInProgress> held = {};
    };

    QString field = QStringLiteral("C3");  // header field of the amount that is paid by card
    std::vector<Payment> payments = {};
    Amount inField = {}, taken = {};  // stored card amount, and the terminal's share of it
    // Open rest of the total after the last card payment; empty: none since the document was opened.
    std::optional<Amount> left = {};
    // Ids of payments without a clear answer, of which the cashier says that they weren't paid.
    QStringList denied = {};
    int takenBy = 0;  // number of the script that took the last payment

    static CardMoney read(const QString& column);
    QString column() const;

    bool has(const QString& id) const;
    Amount sum() const;
    Amount sinceStored() const { return sum() - taken; }  // below zero: the terminal gave money back
    void keepOnly(Amount amount);                         // payments beyond this amount were given back
};

struct DocumentCall;
struct UnsavedPayment;

// Asks the user before a document says that less was paid by card than the terminal took. After a "No" the terminal's
// amount is back in the document.
bool mayLowerCard(const DocumentCall& call);

// Links a card amount that the user has typed to the terminal's payment of the same amount, if no sale has that payment
// yet. Called before a sale is stored.
void adoptTypedPayment(DocumentCall& call);

void cardMoneyStored(DocumentCall& call);  // marks the card payments as stored, after the document's save

// Frees the card payments of deleted or cancelled documents, for the sale that is entered in their place.
void releaseCardMoney(const DocumentCall& call, const QString& documents, bool keepsHeaders);

// Whether the payment is another sale's, or was settled without one. Even a stored sale's payment may be on the list of
// open ones, if the program ended in between.
bool isOthers(const DocumentCall& call, const UnsavedPayment& payment);
