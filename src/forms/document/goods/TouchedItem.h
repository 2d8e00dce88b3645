// An item that the cashier touched becomes a row, or one more in the last row that has it. While the option CommPort
// switches the scale on, its weight replaces the quantity; a scale that fails leaves the invoice as it was.
#pragma once

#include "forms/document/DocumentCall.h"

bool sellItem(DocumentCall& call, const QString& code);  // false: it is no longer there, and the user was told
