// A document stays on the accounts on which it was booked, whatever the default accounts are by now and whoever saves
// it again. A definition asks for this by a hidden header field for each account, with the option of today's account as
// its default, and posting rules that name the field.
#pragma once

#include "forms/document/DocumentCall.h"

QStringList keptAccounts(const DocumentCall& call);  // the fields
// Before header and voucher lines are written. An amount that is new in the document gets today's account, and so does
// one whose account is gone. VAT of purchases that nobody gives back belongs to their goods, and VatCost gets it.
void fillKeptAccounts(const DocumentCall& call, const QString& idField);
