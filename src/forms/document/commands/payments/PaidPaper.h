// An invoice or return that is being paid: the situations and answers in the tables of PaymentRules.cpp, in their
// order. `field` is the header field with the payment that a question is about.
#pragma once

#include "forms/document/commands/payments/PaperInBooks.h"
#include "forms/document/commands/payments/RestOfTotal.h"

// A question to the user; no text: there is nothing to ask.
struct PaymentQuestion {
    QString text = {};
    Amount amount = {};  // what it is about; the answers get it, too
};

class PaidPaper {
public:
    PaidPaper(DocumentCall& call, const QString& cash, const QString& walkIn = {})
        : cash(cash), card(call.state.card.field), books(call), m_call(call), m_walkIn(walkIn) {}

    const QString cash, card;  // header fields of both payments
    const PaperInBooks books;

    PaymentQuestion walkInsCash(const QString& field) const;
    void wasPaid(const QString& field, const Amount& cash);
    void wasNotPaid(const QString& field, const Amount& cash);

    PaymentQuestion settledSince(const QString& field) const;
    void paysAll(const QString& field, const Amount& settled);
    void paysWhatIsOpen(const QString& field, const Amount& settled);

    PaymentQuestion typedOverPart(const QString& field) const;
    void addsToStored(const QString& field, const Amount& typed);
    void replacesStored(const QString& field, const Amount& typed);

    PaymentQuestion getsName(const QString& field) const;
    void staysPaid(const QString& field, const Amount& paid);
    void staysOpen(const QString& field, const Amount& paid);

    PaymentQuestion paysAllThoughAhead(const QString& field) const;
    void paysOnlyRest(const QString& field, const Amount& due);

    PaymentQuestion walkInPaysLess(const QString& field) const;
    void restIsCash(const QString& field, const Amount& due);
    void stopsSave(const QString& field, const Amount& due);

    PaymentQuestion correctedBelowPaid(const QString& field) const;
    void followsTotal(const QString& field, const Amount& change);
    void staysOnAccount(const QString& field, const Amount& change);

    PaymentQuestion paidAtTerminal(const QString& field) const;

    PaymentQuestion moreThanHeOwes(const QString& field) const;
    void comesBack(const QString& field, const Amount& change);

    // Whether this is a walk-in customer's stored cash, and perhaps nobody has paid it yet: his saves count all as
    // paid, but at a restaurant's table he pays at the end. Scans show that he stood at a till, and so do
    // payments at the card terminal.
    bool isUnsure(const QString& field) const;
    // Notes what the books explain, so that nobody is asked: money from before has paid the rest of a part payment, and
    // the total is lower now; or what was paid beyond the total has settled other debts.
    void noteKnownAhead();

private:
    Amount now(const QString& field) const { return headerAmount(m_call, field); }
    Amount stored(const QString& field) const { return storedAs(books.stored, field); }
    bool isAsStored(const QString& field) const;  // the amount, for the same party
    bool isAheadKnown() const { return !paidAhead(m_call).party.isEmpty(); }
    Amount aheadOf(const QString& field) const;
    Amount tooMuch(const QString& field) const;
    bool isAllAtTerminal() const;
    PaymentQuestion beyondDebts(const QString& field) const;
    PaidAhead proposedAhead() const;
    QString changeText(const QString& field, const Amount& change) const;
    QString idAndParty() const;

    DocumentCall& m_call;
    const QString m_walkIn;
};
