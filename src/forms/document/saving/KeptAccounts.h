// A document stays on the accounts on which it was booked, whatever the default accounts are by now and whoever saves
// it again. A definition asks for this by a hidden header field for each account, with the option of today's account as
// its default, and posting rules that name the field.
#pragma once

#include "forms/document/DocumentCall.h"

#include <optional>

// VAT of purchases that nobody gives back is posted on the account of their goods. In the header VatCost keeps it, and
// no account of VAT.
struct PurchaseVat {
    bool isCost = false;                 // in the document that is being saved
    std::optional<bool> isInvoicesCost;  // where goods of an invoice with VAT go back
};

QStringList keptAccounts(const DocumentCall& call);  // the fields
// Before header and voucher lines are written. An amount that is new in the document gets today's account, and so does
// one whose account is gone.
void fillKeptAccounts(const DocumentCall& call, const QString& idField);
