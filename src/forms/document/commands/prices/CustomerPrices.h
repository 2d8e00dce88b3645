// What a customer pays for an item by his price list.
#pragma once

#include "forms/document/DocumentCall.h"

// The usual price where the shop has no price lists, or his list lacks the item.
Amount customerPrice(const QString& customer, const QString& item);

// The rows of a sale go along to the next customer. Prices from the former one's list are marked, so that they follow.
void notePricesOf(const DocumentCall& call, const QString& formerCustomer);
