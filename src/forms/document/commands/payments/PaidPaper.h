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
};

class PaidPaper {
public:
    PaidPaper(DocumentCall& call, const QString& cashField, const QString& walkIn = {})
        : cash(cashField), card(call.state.card.field), books(call), m_call(call), m_walkIn(walkIn) {}

    const QString cash, card;  // header fields of both payments
    const PaperInBooks books;

    PaymentQuestion walkInsCash() const;
    void wasPaid(const PaymentQuestion& asked);
    void wasNotPaid(const PaymentQuestion& asked);

    PaymentQuestion settledSince() const;
    void paysAll(const PaymentQuestion& asked);
    void paysWhatIsOpen(const PaymentQuestion& asked);

    PaymentQuestion typedOverPart() const;
    void addsToStored(const PaymentQuestion& asked);
    void replacesStored(const PaymentQuestion& asked);

    PaymentQuestion getsName() const;
    void staysPaid(const PaymentQuestion& asked);
    void staysOpen(const PaymentQuestion& asked);

    PaymentQuestion paysAllThoughAhead() const;
    void paysOnlyRest(const PaymentQuestion& asked);

    PaymentQuestion walkInPaysLess() const;
    void restIsCash(const PaymentQuestion& asked);
    void stopsSave(const PaymentQuestion& asked);

    PaymentQuestion cardBeyondDebts() const;

    PaymentQuestion correctedBelowPaid() const;
    void followsTotal(const PaymentQuestion& asked);
    void staysOnAccount(const PaymentQuestion& asked);

    PaymentQuestion paidAtTerminal() const;

    PaymentQuestion moreThanHeOwes() const;
    void comesBack(const PaymentQuestion& asked);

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
    bool isPartTypedOver(const QString& payment) const;
    Amount ahead() const;  // money from the account that pays for the document, or may be meant for it
    Amount cashBeyondDue() const;
    bool isAskedAboutMore() const;  // a payment that is more than all that is owed is asked about
    bool isAllAtTerminal() const;
    PaymentQuestion cashBeyondDebts() const;
    PaymentQuestion asksForChange(const Amount& change) const;
    void notesAhead(const Amount& amount, const Amount& paid = {});

    DocumentCall& m_call;
    const QString m_walkIn;
};
