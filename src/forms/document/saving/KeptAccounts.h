// A document stays on the accounts on which it was booked, whatever the default accounts are by now and whoever saves
// it again. A definition asks for this by a hidden header field for each account, with the option of today's account as
// its default, and posting rules that name the field.
#pragma once

#include "forms/document/DocumentCall.h"

#include <optional>

// VAT on purchases that the shop can't reclaim is posted on the account of the goods. The header keeps this VAT in
// VatCost, and no account of VAT.
struct PurchaseVat {
    bool isCost = false;                 // the VAT is a cost in the document that is being saved
    std::optional<bool> isInvoicesCost;  // of returned goods: whether the VAT was a cost in their invoice
};

QStringList keptAccounts(const DocumentCall& call);  // header fields that keep an account
// Fills these fields before header and voucher lines are written. A new amount in the document is booked on today's
// account, and so is an amount whose account was deleted.
void fillKeptAccounts(const DocumentCall& call, const QString& idField);
