// A document stays on the accounts on which it was booked, whatever the default accounts are by now and whoever saves
// it again. A form asks for this with a hidden header field for each account. The field's default is the option with
// today's account, and the posting rules name the field.
#pragma once

#include "forms/document/DocumentCall.h"

#include <optional>

// VAT that the shop can't reclaim on a purchase is a part of what the goods cost, so it is posted on their account. The
// header notes the amount in VatCost.
struct PurchaseVat {
    bool isCost = false;                 // the VAT of the document being saved is a part of its goods' cost
    std::optional<bool> isInvoicesCost;  // in a return: whether the VAT was a cost on its bill; no value: unknown
};

QStringList keptAccounts(const DocumentCall& call);  // header fields whose accounts a document keeps
// Fills the fields of kept accounts before a save or posting: with the account on which the stored document was booked,
// or with today's for an amount that is new. Today's also replaces a deleted account. If nothing is booked on a field's
// account, the field becomes empty.
void fillKeptAccounts(const DocumentCall& call, const QString& idField);
