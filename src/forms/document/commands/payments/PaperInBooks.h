// What the books say of a document and of its party, read once for each command that asks. In all of this the
// document's payer is who owes its total: the customer of a sale, and we for a purchase.
#pragma once

#include "forms/document/commands/payments/PaidAmounts.h"
#include "posting/settling/OpenPapers.h"

struct Phrase;

// The party's account without the document on show. All is 0 if the user may not see the balance.
struct AccountBesides {
    Amount balance = {};  // what the party owes; below 0: we owe it
    // What is left of goods that a customer gave on the document's day, less what he bought or was paid on it.
    Amount exchanged = {};
};
AccountBesides accountBesides(const DocumentCall& call);

class PaperInBooks {
public:
    explicit PaperInBooks(const DocumentCall& call) : stored(storedHeader(call)), m_call(call) {}

    const TZyQuery stored;  // the document's header; no record while it is new

    Amount unpaid() const;      // what the stored document left open when it was saved; below 0: more was paid
    Amount paidBefore() const;  // stored payments; 0 if another party made them, but what a return has paid out is gone
    Amount openToday() const;   // what is open of the stored document today
    Amount owedBesides() const;  // what the payer owes without this document; below 0: he has money there
    Amount debts() const;        // the same with his bounced cheques, which lie on an account of their own; 0: none

    // Lines on the party's account since the document was posted. `came`: some of them pay. `sum`: the paying lines
    // less the others.
    struct Since {
        bool came = false;
        Amount sum = {};
    };
    Since since() const;

    // The payer's money on the account that may be meant for this document, and the sentence that tells the user of it.
    // For returned goods, it is the open debt that they reduce, and none if their invoice was paid. Once the document
    // was stored as paid in full, only money that came since counts. What is owed for a customer's own goods counts if
    // this sale costs more than they do. What a supplier owes for goods that he bought, staff's wages, bounced cheques
    // and money in a currency never count.
    struct Ahead {
        Amount amount = {};
        const Phrase* says = nullptr;
        const Phrase* asks = nullptr;  // whether all of the document is paid with it
    };
    const Ahead& ahead() const;

private:
    const OpenPapers& papers() const;
    const AccountBesides& account() const;
    Ahead readAhead() const;
    Amount owedByPayer(const Amount& balance) const;  // of what the party owes; below 0: the payer has money there
    Amount settledSince() const;  // what money or goods have settled of the stored document since its save
    bool mayHaveMoneyHere() const;
    bool comesOffInvoice() const;

    const DocumentCall& m_call;
    mutable std::optional<OpenPapers> m_papers;
    mutable std::optional<AccountBesides> m_account;
    mutable std::optional<Ahead> m_ahead;
};
