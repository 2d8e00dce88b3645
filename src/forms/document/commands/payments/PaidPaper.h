// An invoice or return that is being paid, for the tables of PaymentRules.cpp: the questions about it, and what follows
// from each answer. `field` is the header field with the payment that a question is about.
#pragma once

#include "forms/document/commands/payments/PaperInBooks.h"

// A question to the user; no text: there is nothing to ask.
struct PaymentQuestion {
    QString text = {};
    Amount amount = {};  // what it is about
};

class PaidPaper {
public:
    PaidPaper(DocumentCall& call, const QString& cash, const QString& walkIn = {})
        : cash(cash), card(call.state.card.field), books(call), m_call(call), m_walkIn(walkIn) {}

    const QString cash, card;  // header fields of both payments
    const PaperInBooks books;

    // Before a save
    PaymentQuestion typedOverPart(const QString& field) const;    // on a later day, over a stored payment
    PaymentQuestion paidWithoutName(const QString& field) const;  // the walk-in customer's invoice gets another's name
    PaymentQuestion paidAllThoughAhead(const QString& field) const;  // he has money on the account, and pays all now
    PaymentQuestion walkInPaysLess(const QString& field) const;
    PaymentQuestion correctedBelowPaid(const QString& field) const;  // all was paid, and less is due now
    PaymentQuestion moreThanHeOwes(const QString& field) const;

    // When a key is pressed
    PaymentQuestion walkInsCash(const QString& field) const;  // he was saved as paid in cash, and pays more by card now
    PaymentQuestion settledSince(const QString& field) const;  // money or goods came since the save

    void addsToStored(const QString& field, const Amount& typed);
    void replacesStored(const QString& field, const Amount& typed);
    void staysPaid(const QString& field, const Amount& paid);
    void staysOpen(const QString& field, const Amount& paid);
    void paysOnlyRest(const QString& field, const Amount& rest);
    void paysAll(const QString& field, const Amount& rest);  // the money on the account is for something else
    void countsAsCash(const QString& field, const Amount& missing);
    void stopsSave(const QString& field, const Amount& missing);
    void followsTotal(const QString& field, const Amount& change);
    void comesBack(const QString& field, const Amount& change);
    void staysOnAccount(const QString& field, const Amount& change);
    void wasCash(const QString& field, const Amount& paid);
    void wasNoCash(const QString& field, const Amount& paid);
    void paysWhatIsOpen(const QString& field, const Amount& settled);

    // What was paid before a key is pressed, and isn't only an amount that the program has written.
    PaidBeforeKey paidBeforeKey(const QStringList& fields) const;
    // Notes money on the account that the books explain, so that nobody is asked: the rest of a stored document that
    // was paid in part and is closed, or what was paid beyond its total and is no longer there.
    void noteKnownAhead();

private:
    Amount now(const QString& field) const { return headerAmount(m_call, field); }
    Amount stored(const QString& field) const { return storedAs(books.stored, field); }
    bool isAsStored(const QString& field) const;
    Amount aheadOf(const QString& field) const;
    Amount tooMuch(const QString& field) const;
    PaidAhead proposedAhead() const;
    QString changeText(const QString& field, const Amount& change) const;

    DocumentCall& m_call;
    const QString m_walkIn;
};
