// An invoice or return that is being paid: the situations and answers in the tables of PaymentRules.cpp, in their
// order.
#pragma once

#include "forms/document/commands/payments/PaperInBooks.h"
#include "forms/document/commands/payments/RestOfTotal.h"

// A question to the user; no text: there is nothing to ask. Its answers get it, too.
struct PaymentQuestion {
    QString text = {};
    Amount amount = {};    // what it is about
    QString payment = {};  // header field that it is about, where that may be cash or card amount
    bool isUsual = false;  // the usual answer is "Yes", which Enter gives
};

class PaidPaper {
public:
    PaidPaper(DocumentCall& call, const QString& cashField, const QString& walkIn = {})
        : cash(cashField), card(call.state.card.field), books(call), m_call(call), m_walkIn(walkIn) {}

    const QString cash, card;  // header fields of both payments
    const PaperInBooks books;

    PaymentQuestion cashOverStored() const { return typedOverStored(cash); }
    PaymentQuestion cardOverStored() const { return typedOverStored(card); }
    void addsToStored(const PaymentQuestion& asked);

    PaymentQuestion getsName() const;
    void staysOpen(const PaymentQuestion& asked);

    PaymentQuestion cardBeyondDebts() const;

    // Whoever types less than the total isn't asked. Nor is anybody about a return that was saved as paid, also when it
    // gets another party: that money is out.
    PaymentQuestion paysAllThoughAhead() const;
    void paysOnlyRest(const PaymentQuestion& asked);
    void paysAll(const PaymentQuestion& asked);

    PaymentQuestion walkInPaysLess() const;

    PaymentQuestion cashBeyondDue() const;
    void comesBack(const PaymentQuestion& asked);

    void staysAsTyped(const PaymentQuestion&) {}
    void stopsSave(const PaymentQuestion& asked);

    // Whether stored cash is a walk-in customer's, and perhaps nobody has paid it yet: his saves count all as paid, but
    // at a restaurant's table he pays at the end. Scans show that he stood at a till, and so do payments at the card
    // terminal.
    bool isCashUnsure() const;
    // Notes what the books explain, so that nobody is asked: what was paid beyond the total has stayed on the account;
    // or money from before has paid the rest of a part payment, and the total is lower now.
    void noteKnownAhead();

private:
    Amount now(const QString& payment) const { return headerAmount(m_call, payment); }
    Amount stored(const QString& payment) const { return storedAs(books.stored, payment); }
    const QString& otherWay(const QString& payment) const { return payment == card ? cash : card; }
    bool isCashAsStored() const;  // the amount, for the same party
    bool isAheadKnown() const { return !paidAhead(m_call).party.isEmpty(); }
    PaymentQuestion typedOverStored(const QString& payment) const;
    Amount ahead() const;  // money from the account that pays for the document, or may be meant for it
    // A payment that is more than all that is owed is asked about, but not in purchases, since whoever sells to us may
    // be paid ahead, nor in a currency, whose rate may have risen.
    bool isAskedAboutMore() const;
    bool isOnlyCorrected() const;  // the stored payments stand as they were
    Amount cashTooMuch() const;
    void notesAhead(const Amount& amount, const Amount& paid = {});

    DocumentCall& m_call;
    const QString m_walkIn;
};
