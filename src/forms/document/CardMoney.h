// Payments that the card terminal took for the document on show. The header's column CardPaid stores them.
#pragma once

#include "catalog/PaperFields.h"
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
        // Lock that keeps other sales from taking the same payment.
        std::shared_ptr<PaymentInProgress> held = {};
    };

    QString field = invoiceMoney::byBank;  // header field with the amount paid by card
    std::vector<Payment> payments = {};
    // `inField`: stored card amount, which counts as paid. `taken`: sum of `payments` when they were stored last.
    Amount inField = {}, taken = {};
    // Amount that the last card payment left open, to be paid in cash or later; nothing: not known.
    std::optional<Amount> left = {};
    // Ids of payments that the cashier cancelled or called failed. The terminal may have taken the money all the same.
    QStringList denied = {};
    int takenBy = 0;  // number of the script run in which PayAtTerminal last added to `payments`; 0: none

    static CardMoney read(const QString& column);
    QString column() const;

    bool has(const QString& id) const;
    Amount sum() const;
    // Taken since the last save; below 0: the terminal gave money back.
    Amount sinceStored() const { return sum() - taken; }
    void keepOnly(Amount amount);  // lowers the payments to this sum, since the terminal gave back the rest
};

struct DocumentCall;
struct UnsavedPayment;

// If the card amount is lower than what the terminal took, asks whether the terminal gave back the rest. False: it
// didn't, and the card amount is again what it took.
bool mayLowerCard(const DocumentCall& call);

// A card amount that the user typed may be a payment that the terminal took before. If isOthers() doesn't object, it
// becomes this sale's.
void adoptTypedPayment(DocumentCall& call);

void cardMoneyStored(DocumentCall& call);  // marks the card payments as stored, after the document's save

// Makes the card payments of documents free for another sale, before the documents are deleted, voided or replaced.
// `documents`: SQL condition. `keepsHeaders`: takes the payments out of the stored headers, too.
void releaseCardMoney(const DocumentCall& call, const QString& documents, bool keepsHeaders);

// Whether the payment isn't offered to this sale: another sale has it, or the cashier was asked about it often enough.
bool isOthers(const DocumentCall& call, const UnsavedPayment& payment);
